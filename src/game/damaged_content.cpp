/*
 * Tells the player when the game's files are damaged or progress can't be saved, even before the
 * game has a font or a language. watchContent sets a handler that reports the first damaged bundle
 * and makes loading it fail. watchProgress starts a routine that keeps asking the store, and
 * refuseToPlay prepares just enough to show why the game won't start. All notices go through
 * tellPlayer, and damage keeps the reason for contentDamage.
 */
#include "game/damaged_content.h"

#include "ads/ad_manager.h"
#include "assets/encrypt_util.h"
#include "assets/font_loader.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "engine/bundles/bundle.h"
#include "engine/files/files.h"
#include "engine/format/format.h"
#include "engine/frame/frame.h"
#include "engine/log/log.h"
#include "engine/store/store.h"
#include "engine/text/font.h"
#include "engine/time/clock.h"
#include "engine/time/routine.h"
#include "game/components.h"
#include "services/device_services.h"

namespace {

// Empty as long as nothing is wrong.
std::string damage;

/// The player may have to be told before the game has chosen its letters.
bool findFont() {
  if (defaultFont()) return true;
  guarded("letters for a notice", [] {
    auto bundle = Bundle::open(ResUtil::DataPath() + "UI/font.ab");
    if (!bundle) return;
    for (const auto& [kind, name] : bundle->list()) {
      // The first font in the bundle is taken; later ones are passed over because a default is
      // then set.
      if (kind == AssetKind<Font>::name && !defaultFont()) setDefaultFont(bundle->find<Font>(name));
    }
  });
  return defaultFont() != nullptr;
}

/// In English until the game has chosen its letters: then it knows the player's language as well.
std::string inPlayersLanguage(const char* key, const char* english) {
  return defaultFont() ? LocaleManager::L(key, english) : english;
}

void tellPlayer(const std::string& text, const std::function<void()>& then) {
  // Must be chosen before findFont, which may set a default font and so make inPlayersLanguage ask
  // for texts that aren't loaded yet.
  const std::string close = inPlayersLanguage("system_close", "Close");
  // The follow-up still runs when nothing can be shown, so a quit that was asked for isn't lost.
  if (!findFont()) return then();  // not even this can be written
  deviceServices().showAlert("Spindlewick", text, {close}, [then](int) { then(); });
}

Routine askDisk() {
  constexpr double BetweenTries = 1, BetweenNotices = 3600;
  constexpr int Told = 2;  // the first refusal may be a moment's trouble
  double quietUntil = 0;
  // The wait stands in the loop's head, so the continue below also passes through it and the store
  // is asked about once a second.
  for (int refusals = 0;; co_await realSeconds(BetweenTries)) {
    refusals = store().isKept() ? 0 : refusals + 1;
    // Every refusal leads to a new try, so progress is saved soon after space is free. A first
    // refusal stays silent, a second one a second later is told, and then there is an hour's quiet
    // even if saving fails again.
    if (refusals > 0) store().save();
    const double now = gameClock().realSeconds();
    if (refusals < Told || now < quietUntil) continue;
    quietUntil = now + BetweenNotices;
    if (AdManager::InstanceExists()) AdManager::Instance().ForBidBackgroundAd = true;  // he comes back from no break
    tellPlayer(
        inPlayersLanguage("system_not_kept_now",
                          "Your progress can't be saved right now. Please free up some space on this device, and "
                          "the game will save it by itself."),
        [] {});
  }
}

}  // namespace

void watchContent() {
  damage.clear();
  onDamagedBundle = [](const std::string& bundle) {
    const std::string& folder = ResUtil::DataPath();
    // Bundles outside the content folder, or met before ResManager exists, are left to whoever
    // opened them.
    if (!ResManager::InstanceExists() || !bundle.starts_with(folder)) return;  // levels can be fetched again
    // Later damage shows no further notice but throws the first one's text again.
    const bool isFirst = damage.empty();
    if (isFirst) {
      constexpr const char* English = "The game's file {0} is missing or damaged. Please install the game again.";
      const std::string file = bundle.substr(folder.size());
      damage = format(English, file);
      tellPlayer(format(inPlayersLanguage("system_damaged_file", English), file), requestQuit);
    }
    throw std::runtime_error(damage);
  };
}

void watchProgress() { run(askDisk()); }

void refuseToPlay(const std::string& contentFolder, const std::string& why) {
  registerComponents();
  ResUtil::SetDataPath(contentFolder);
  // The cipher settings are read before the language and the font are loaded. This step serves
  // only the notice, which falls back to English if no font gets set.
  guarded("the player's language", [&] {
    readCipher(contentFolder);
    LocaleManager::Instance().Init();
    LocaleManager::Instance().ResetTexts();
    FontLoader::Instance()->Init();
  });
  // Set after the step above, since readCipher may call the damage handler, which writes its own
  // text here.
  damage = why;
  tellPlayer(
      inPlayersLanguage("system_not_kept", "Your progress can't be saved, so the game doesn't start.") + "\n\n" + why,
      requestQuit);
}

void readCipher(const std::string& contentFolder) {
  auto settings = readRecord<CipherSettings>(readFile(contentFolder + "/cipher.json").value_or(""));
  // If the handler throws, the settings stay as they were; if it returns, the defaults are used.
  if (!settings) onDamagedBundle(ResUtil::DataPath() + "cipher.json");
  EncryptUtil::setSettings(settings.value_or(CipherSettings()));
}

const std::string& contentDamage() { return damage; }
