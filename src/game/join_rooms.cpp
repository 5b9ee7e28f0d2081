#include "game/join_rooms.h"

#include "activities/activity_hooks.h"
#include "activities/activity_manager.h"
#include "ads/ad_manager.h"
#include "analytics/firebase_manager.h"
#include "analytics/gdpr_manager.h"
#include "analytics/log_manager.h"
#include "foundation/happenings.h"
#include "foundation/time_util.h"
#include "home/game_controller.h"
#include "home/home_ui_controller.h"
#include "home/rate_us.h"
#include "home/settings.h"
#include "puzzle/leave_level.h"
#include "shop/banner_plate.h"
#include "shop/energy_supple_controller.h"
#include "shop/store_popup_controller.h"
#include "tools/auto_play.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/coin_controller.h"
#include "zorbel/api/report_services.h"
#include "zorbel/api/zorbel_api.h"

namespace {

/// Who hears of what. Each line: a happening in a lower room, and what a higher one does about it.
void joinHappenings() {
  hear<PlayerRead>([](const PlayerRead&) { AdManager::Instance().initAdDaily(); });
  hear<PlayerCreated>([](const PlayerCreated&) { LogManager::Instance().LogUserCreate(); });
  hear<WalletChanged>([](const WalletChanged& change) {
    LogManager::Instance().logItemChange(itemTypeName(change.itemType), change.reason, change.left, change.change,
                                         change.param);
  });
  hear<PurchaseCounted>([](const PurchaseCounted&) {
    FirebaseManager::Instance().updateIapInfo();
    AdManager::Instance().addIapInfo();
  });
  hear<BannerAllowed>([](const BannerAllowed& banner) {
    banner.allowed ? AdManager::Instance().showBanner() : AdManager::Instance().hideBanner();
  });
  hear<BannerChanged>([](const BannerChanged&) { BannerPlate::Instance().refresh(); });
  hear<AdTookOver>([](const AdTookOver&) { GameController::Instance()->updateHideTime(TimeUtil::getTimeStamp()); });
  hear<LevelGivenUp>([](const LevelGivenUp&) { ActivityManager::Instance().handleLevelQuit(); });
  hear<LevelReportDue>([](const LevelReportDue& won) {
    Zorbel::Api::Core::ZorbelApi::ProgressService().SendLevelCompleteEventAsync(won.level);
  });
  hear<LevelRevived>([](const LevelRevived&) { ActivityManager::Instance().addReviveTimes(); });
  hear<QuestTaskDone>(
      [](const QuestTaskDone& done) { ActivityManager::Instance().DealWeeklyQuest({{done.task, done.amount}}); });
  hear<ShopLeft>([](const ShopLeft&) { GameController::Instance()->homeUIController->onClickMain(); });
  hear<RatingDue>([](const RatingDue& due) { RateusController::createAndPopup(due.level, {}); });
  hear<MergePieceGranted>([](const MergePieceGranted& piece) { activityHooks().addMergePiece(piece.itemId); });
  EventManager::Instance().AddListener(EventKeys::AutoPlaySwitch, &switchTool);
}

/// The ways up that need an answer at once.
void joinWaysUp() {
  privacySettings().openPrivacyPopup = [](std::function<void()> agreed) {
    GDPRPopController::createAndPopup(std::move(agreed));
  };
  leaveLevel = [](const LevelEnd& end) {
    auto game = GameController::Instance();
    switch (end.way) {
      case LevelEnd::Way::Won:
        return game->onFinishLevel(end.keyCount);
      case LevelEnd::Way::NotRestored:
        return game->RecoverFailEnterHome();
      default:
        return game->onHome(end.way == LevelEnd::Way::Failed);
    }
  };
  CoinController::askForCoins = [] {
    auto home = GameController::Instance()->homeUIController;
    int tab = home ? home->BottomIndex() : HomeUIController::MainPageIndex;
    if (tab == HomeUIController::ShopPageIndex) return;
    if (tab == HomeUIController::LeaderboardPageIndex) return home->onClickShop();
    StorePopupController::createAndPopup({});
  };
  CoinController::askForEnergy = [] {
    if (!UIManager::Instance()->ExistsUI<EnergySuppleController>()) EnergySuppleController::createAndPopup({});
  };
}

}  // namespace

void joinRooms() {
  joinHappenings();
  joinWaysUp();
}
