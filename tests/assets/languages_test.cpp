/*
 * Checks which language the game starts in, how that is read from the system, and that texts and
 * fonts follow each switch. The tests share one LocaleManager, the local store and the device
 * profile. The choice is made when the manager is initialised, so a test first changes the store,
 * the profile or the environment and then calls begin() or Init() again. From there the language
 * decides the text of localised labels and the default font.
 */
#include "assets/font_loader.h"
#include "assets/locale_manager.h"
#include "assets/locale_rich_text.h"
#include "assets/locale_text.h"
#include "assets/table_manager.h"
#include "foundation/local_storage.h"
#include "packed_tables.h"
#include "test_world.h"

namespace {

/// The game's own texts and fonts.
class Languages : public TestWorld {
 protected:
  using L = LocaleManager;

  // begin() comes last, when the base fixture and the packed tables are already in place.
  void SetUp() override {
    TestWorld::SetUp();
    usePackedTables();
    begin();
  }
  // Starts the manager over, which lets a test go through several starts of the game in one run.
  static void begin() {
    TableManager::resetLocaleList();
    L::Instance().Init();
    L::Instance().ResetTexts();
  }
};

// A stored language wins if it is a known one, then the device's, then English. In the row {16,
// Thai, Thai} the stored 16 is no language, so the device decides, yet the 16 stays in the store
// untouched.
TEST_F(Languages, TheChosenLanguageComesBeforeTheDevicesAndEnglishLast) {
  struct {
    int stored, device, used;
  } const cases[] = {{-1, L::French, L::French},
                     {L::French, L::German, L::French},
                     {16, L::Thai, L::Thai},
                     {L::Chinese, L::Thai, L::Chinese},
                     {-1, 16, L::English}};
  for (const auto& [stored, device, used] : cases) {
    // The store is emptied for each row, so that a row with -1 really has no stored choice instead
    // of the one from the row before.
    store().removeAll();
    if (stored >= 0) LocalStorage::SetInt(L::STORAGE_KEY, stored);
    deviceProfile().language = device;
    begin();
    EXPECT_EQ(L::Instance().CurrentLanguage(), used) << stored << ", " << device;
    EXPECT_EQ(LocalStorage::GetInt(L::STORAGE_KEY, -1), stored) << "only the player's choice is kept";
  }
  L::Instance().SetLanguage(7);
  EXPECT_EQ(LocalStorage::GetInt(L::STORAGE_KEY), L::English) << "there is no language 7";
}

// LC_ALL goes before LC_MESSAGES, and that before LANG; the region comes from the same value.
// LANGUAGE is a list of wishes that can replace the language but not the region: nl_NL with
// "nl:de:en" skips the unsupported nl and gives German in NL. With C, C.UTF-8 or no locale at all
// the wishes are ignored, and the result is English in US.
TEST_F(Languages, APlayerStartsInThatOfTheSystem) {
  struct {
    const char *all, *messages, *lang, *wishes;
    int language;
    const char* region;
  } const cases[] = {{"", "", "de_DE.UTF-8", "", L::German, "DE"},
                     {"", "", "pt_BR", "", L::Portuguese, "BR"},
                     {"", "", "zh_TW.UTF-8", "", L::ChineseTraditional, "TW"},
                     {"", "", "zh_CN.UTF-8", "", L::ChineseSimplified, "CN"},
                     {"", "", "ko", "", L::Korean, "US"},
                     {"", "fr_CA.UTF-8", "en_US.UTF-8", "", L::French, "CA"},
                     {"ja_JP.UTF-8", "fr_FR", "en_US.UTF-8", "", L::Japanese, "JP"},
                     {"", "", "nl_NL.UTF-8", "", L::English, "NL"},
                     {"", "", "nl_NL.UTF-8", "nl:de:en", L::German, "NL"},
                     {"", "", "en_GB.UTF-8", "zh_HK:en", L::ChineseTraditional, "GB"},
                     {"", "", "sr_RS@latin", "ru", L::Russian, "RS"},
                     {"C", "", "de_DE.UTF-8", "fr", L::English, "US"},
                     {"C.UTF-8", "", "de_DE.UTF-8", "fr", L::English, "US"},
                     {"", "", "", "fr", L::English, "US"},
                     {"", "", "::_.@", ":", L::English, "US"}};
  // The environment belongs to the whole process, so its values are kept here and put back at the
  // end. A variable that was unset is kept as an empty text and is unset again. The keys compare
  // by address, which is enough for walking through them.
  const std::map<const char*, std::string> before = [] {
    std::map<const char*, std::string> values;
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG", "LANGUAGE"}) {
      const char* value = std::getenv(name);
      values[name] = value ? value : "";
    }
    return values;
  }();
  for (const auto& [all, messages, lang, wishes, language, region] : cases) {
    SCOPED_TRACE(format("{0} {1} {2} {3}", all, messages, lang, wishes));
    setenv("LC_ALL", all, 1), setenv("LC_MESSAGES", messages, 1), setenv("LANG", lang, 1);
    setenv("LANGUAGE", wishes, 1);
    // A fresh profile keeps the language and region of the row before from showing through.
    deviceProfile() = DeviceProfile();
    askSystem();
    L::Instance().Init();
    EXPECT_EQ(L::Instance().CurrentLanguage(), language);
    EXPECT_EQ(deviceProfile().region, region);
  }
  for (const auto& [name, value] : before) value.empty() ? unsetenv(name) : setenv(name, value.c_str(), 1);
}

TEST_F(Languages, LabelsFollowEachOfTheLanguages) {
  Object& object = world().create("label");
  auto& label = object.add<Label>();
  object.add<LocaleRichText>().UpdateKey(EnumTextKey::common_ok);
  auto& other = world().create("other").add<Label>();
  other.setText("as it was");
  other.object().add<LocaleText>().key = "nobody knows this key";
  auto& plain = world().create("plain").add<Label>();  // names no font
  plain.setText("One line\nand another");
  // The text has two lines, so its first and last letters lie one line step apart. The letters are
  // asked for anew at each call, because the step changes with the font of the language.
  auto lineStep = [&] { return plain.letters().front().baseline - plain.letters().back().baseline; };
  auto& switcher = world().create("switcher").add<SwitchLanguageController>();
  step();

  std::set<std::string> texts;
  std::vector<int> seen;
  const size_t count = SwitchLanguageController::languages().size();
  // No step() runs between a switch and the checks, so labels, default font and line spacing have
  // to change at once.
  for (size_t i = 0; i < count; ++i) {
    seen.push_back(L::Instance().CurrentLanguage());
    texts.insert(label.text());
    EXPECT_EQ(label.text(), L::L(EnumTextKey::common_ok));
    const std::string name = L::Instance().CurrentLanguageName();
    EXPECT_TRUE(FontLoader::Instance()->GetFontAsset(name)) << seen.back();
    EXPECT_EQ(defaultFont(), FontLoader::Instance()->GetFontAsset(name));
    EXPECT_NEAR(lineStep(),
                plain.size() * (Font::LineHeight + FontLoader::Instance()->GetSpacingOption(name).Line / 100), 0.1)
        << name;
    EXPECT_NE(L::LFormat(EnumTextKey::level_number, 47).find("47"), std::string::npos) << seen.back();
    switcher.SwitchToNextLanguage();
  }
  EXPECT_EQ(L::Instance().CurrentLanguage(), L::English) << "once round";
  EXPECT_EQ(std::set<int>(seen.begin(), seen.end()).size(), count);
  // Languages may share the same word for this key, so only more than four different texts are
  // asked for.
  EXPECT_GT(texts.size(), 4u);
  EXPECT_EQ(other.text(), "as it was");
  switcher.SwitchToPreviousLanguage();
  EXPECT_EQ(L::Instance().CurrentLanguage(), SwitchLanguageController::languages().back());
  L::Instance().ChangeLanguage(L::Chinese);
  EXPECT_TRUE(L::Instance().IsSelecting(L::ChineseSimplified));
  switcher.SwitchToNextLanguage();
  EXPECT_EQ(L::Instance().CurrentLanguage(), L::English);
  // Without a fallback an unknown key answers with a notice that names it; with one, the fallback
  // is given back, even when it is empty.
  EXPECT_EQ(L::L("gone") + L::L("gone", "") + L::L("gone", "?"), "gone is not found?");
  EXPECT_EQ(logged(), std::vector<std::string>());
}

}  // namespace
