#include "game/join_rooms.h"

#include "ads/ad_manager.h"
#include "analytics/adjust_helper.h"
#include "analytics/gdpr_manager.h"
#include "analytics/log_manager.h"
#include "analytics/report_hooks.h"
#include "assets/font_loader.h"
#include "assets/locale_manager.h"
#include "foundation/hooks.h"
#include "foundation/time_util.h"
#include "home/game_controller.h"
#include "profile/profile_manager.h"
#include "puzzle/screens/encourage_tips.h"
#include "puzzle/screw_game.h"
#include "puzzle/screw_level.h"
#include "rules/dda.h"
#include "shop/shop_hooks.h"
#include "ui/core/audio_manager.h"
#include "ui/core/effect_manager.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/coin_controller.h"
#include "ui/widgets/tips.h"

namespace {

void joinFoundation() {
  FoundationHooks& hooks = foundationHooks();
  hooks.isVibrateOn = [] { return AudioManager::Instance().getVibrateOn(); };
  hooks.forbidInteract = [](bool forbid) { UIManager::Instance()->ForbidInteract(forbid); };
  hooks.currentLevel = [] { return ProfileManager::Instance().getCurLevel(); };
  hooks.purchaseCount = [] { return ProfileManager::Instance().getIapCount(); };
  hooks.attributionId = &AdjustHelper::AdjustAdId;
  hooks.forbidBackgroundAd = [] { AdManager::Instance().setInterForbid(true); };
  hooks.text = [](const std::string& key) { return LocaleManager::L(key); };
  hooks.languageName = &LocaleManager::GetLanguageText;
  hooks.currentLanguageName = [] { return LocaleManager::Instance().CurrentLanguageText(); };
  auto spriteOf = [](const char* atlasName) {
    return [atlasName](const std::string& name) {
      auto atlas = AtlasLoader::Instance()->GetAtlas(atlasName);
      return atlas ? atlas->find(name) : nullptr;
    };
  };
  hooks.commonSprite = spriteOf(AtlasLoader::AtlasName::Common);
  hooks.avatarSprite = spriteOf(AtlasLoader::AtlasName::Avatar);
}

void joinReports() {
  ReportHooks& hooks = reportHooks();
  hooks.screws = [] {
    auto game = ScrewGame::Instance();
    auto level = game ? game->GetScrewLevel() : nullptr;
    if (!level) return ReportHooks::ScrewCount();
    return ReportHooks::ScrewCount{level->getScrewTotal() - level->GetScrewLeft(), level->getScrewTotal()};
  };
  hooks.highestCombo = [] { return EncourageTipsController::totalNum; };
  hooks.difficulty = &DDA::Level;
}

void joinAds() {
  AdHooks& hooks = adHooks();
  hooks.openLoading = [] { LoadingController::createAndPopup(); };
  hooks.closeLoading = &LoadingController::closeLoading;
  hooks.showBannerNode = [] { UIManager::Instance()->showBannerNode(); };
  hooks.hideBannerNode = [] { UIManager::Instance()->hideBannerNode(); };
  hooks.leaveGame = [] { GameController::Instance()->updateHideTime(TimeUtil::getTimeStamp()); };
  hooks.pauseMusic = [] { AudioManager::Instance().pauseMusic(); };
  hooks.resumeMusic = [] { AudioManager::Instance().resumeMusic(); };
  hooks.flyAdBreakCoins = [](int coins) {
    CoinController::CreateAdBreakCoinNode();
    EffectManager::Instance()->coinFlyEffect(coins, 0, {}, "ad_break", "");
  };
}

/// There is no shop and there are no settings yet: whoever asks for them reads that they are coming.
void joinShop() {
  auto comingSoon = [] { TipsController::showBlackTips(LocaleManager::L(EnumTextKey::coming_soon)); };
  shopHooks().openStore = [comingSoon](ShopHooks::Done closed) {
    comingSoon();
    if (closed) closed();
  };
  shopHooks().openSettings = [comingSoon](const std::string&) { comingSoon(); };
}

}  // namespace

void joinRooms() {
  joinFoundation();
  joinReports();
  joinAds();
  joinShop();
}
