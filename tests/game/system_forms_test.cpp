/*
 * Takes the forms that the device shows by itself, for consent, for a download over cellular data,
 * for a link that cannot be opened and for a refused start, through sixteen languages. Each
 * language begins with a quit, an emptied store and a new start, so that consent is asked for
 * again. Each form is closed before the next one is called up.
 */
#include "assets/locale_manager.h"
#include "engine/object/world.h"
#include "engine/text/label.h"
#include "game/damaged_content.h"
#include "game/photographed_world.h"
#include "services/device_services.h"
#include "services/pack_delivery.h"

namespace {

/// What the device asks, before the game has said a word or in the middle of it.
using SystemForms = PhotographedWorld<>;

TEST_F(SystemForms, SpeakThePlayersLanguage) {
  using L = LocaleManager;
  // Holds the pixels of the forms shown so far, in whatever language. An insert that fails means
  // that two of them look alike, as when a language shows the text of another.
  std::set<std::vector<uint8_t>> read;
  const auto show = [&](const std::string& form) {
    photograph(form);
    EXPECT_TRUE(read.insert(cutOut(lastPicture(), {{100, 500}, {620, 780}}).levels[0]).second) << form;
  };
  for (int language :
       {L::Arabic, L::English, L::French, L::German, L::Indonesian, L::Italian, L::Japanese, L::Korean, L::Polish,
        L::Portuguese, L::Russian, L::Spanish, L::Thai, L::Turkish, L::ChineseSimplified, L::ChineseTraditional}) {
    const std::string code = L::GetLanguageNameShort(language);
    quitNow();
    scriptSystemScreens({});
    store().removeAll();
    deviceProfile().language = language;
    start();
    ASSERT_TRUE(until([] { return isSystemScreenOpen(); }, 5));
    step(3);
    show("consent_" + code);
    // Two truths are compared: English has to say "Agree", and no other language may.
    EXPECT_EQ(L::L("system_consent_agree") == "Agree", language == L::English) << code;
    closeSystemScreen("decline");
    step(3);
    auto asked = packDelivery().showCellularDataConfirmation();
    step(3);
    show("download_" + code);
    closeSystemScreen("0");
    step(3);
    deviceServices().openLink("social-app://page/" + code);
    EXPECT_FALSE(logged().empty()) << "the log tells it, too";
    step(3);
    photograph("unopened_" + code);
    closeSystemScreen("0");
    step(3);
    quitNow();
    refuseToPlay(PACKED_CONTENT, "Another game already runs on this data folder.");
    step(3);
    show("refused_" + code);
    closeSystemScreen("0");
    step(3);
  }
}

}  // namespace
