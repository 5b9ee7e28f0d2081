/*
 * Fills in the hooks by which lower rooms reach higher ones, so that the lower ones needn't
 * include them. Happenings are one-way: a room announces something and the handler here passes it
 * on. The ways up and the event products are functions that give an answer or open a popup for
 * their caller. Handlers look up their managers, activities and screens when they are called, not
 * when they are joined, so joining can come before any of these is ready. What may be absent at
 * that moment is mostly tested by the handler itself.
 */
#include "game/join_rooms.h"

#include "activities/activity_manager.h"
#include "activities/merge/merge_offers.h"
#include "activities/pass/level_has_extra_box.h"
#include "activities/pass/pass_entrance.h"
#include "activities/pass/pass_main_popup.h"
#include "activities/pass/pass_popups.h"
#include "activities/pinball/pinball_activity.h"
#include "activities/tiers/multi_tier_activity.h"
#include "activities/weekly_quest/weekly_quest_activity.h"
#include "ads/ad_manager.h"
#include "analytics/firebase_manager.h"
#include "analytics/gdpr_manager.h"
#include "analytics/log_manager.h"
#include "assets/game_util.h"
#include "assets/locale_manager.h"
#include "foundation/event_manager.h"
#include "foundation/happenings.h"
#include "foundation/local_storage.h"
#include "foundation/time_util.h"
#include "game/remote_settings.h"
#include "home/game_controller.h"
#include "home/home_ui_controller.h"
#include "home/rate_us.h"
#include "home/settings.h"
#include "profile/profile_manager.h"
#include "puzzle/leave_level.h"
#include "puzzle/screw_game.h"
#include "server_calls/http_manager.h"
#include "services/system_form.h"
#include "shop/banner_plate.h"
#include "shop/energy_supple_controller.h"
#include "shop/product_families.h"
#include "shop/store_popup_controller.h"
#include "tools/auto_play.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/coin_controller.h"
#include "zorbel/api/report_services.h"
#include "zorbel/api/zorbel_api.h"

namespace {

/// Who hears of what. Each line: a happening in a lower room, and what a higher one does about it.
void joinHappenings() {
  hear<DayBegins>([](const DayBegins&) {
    AdManager::Instance().initAdDaily();
    // There may be no weekly quest at present; then there is no login to check.
    if (auto* quest = WeeklyQuestActivity::getCurrent()) quest->CheckLogin();
    // In a game that stays open the others would stand still; one that starts asks by itself.
    if (!ProfileManager::Instance().getGlobalRank().empty()) HttpManager::Instance()->GetPlayerRank();
  });
  hear<PlayerCreated>([](const PlayerCreated&) { LogManager::Instance().LogUserCreate(); });
  hear<WalletChanged>([](const WalletChanged& change) {
    LogManager::Instance().logItemChange(itemTypeName(change.itemType), change.reason, change.left, change.change,
                                         change.param);
  });
  hear<PurchaseCounted>([](const PurchaseCounted&) {
    FirebaseManager::Instance().updateIapInfo();
    AdManager::Instance().addIapInfo();
  });
  hear<PrivacyChanged>([](const PrivacyChanged&) { AdManager::Instance().privacyChanged(); });
  hear<BannerAllowed>([](const BannerAllowed& banner) {
    // One happening serves both directions, so whoever sends it only has to state the present
    // permission.
    banner.allowed ? AdManager::Instance().showBanner() : AdManager::Instance().hideBanner();
  });
  hear<BannerChanged>([](const BannerChanged&) { BannerPlate::Instance().refresh(); });
  hear<AdTookOver>([](const AdTookOver&) { GameController::Instance()->updateHideTime(TimeUtil::getTimeStamp()); });
  hear<LevelReportDue>([](const LevelReportDue& won) {
    Zorbel::Api::Core::ZorbelApi::ProgressService().SendLevelCompleteEventAsync(won.level);
  });
  hear<ActivityIconGone>([](const ActivityIconGone& icon) {
    // The home screen may be absent, as during a level. The icon's removal is then skipped and not
    // remembered for later.
    if (auto home = GameController::Instance()->homeUIController) home->eventIcons.deleteActivityIcon(icon.activityId);
  });
  hear<PlayWanted>([](const PlayWanted&) {
    if (auto home = GameController::Instance()->homeUIController) home->onClickPlay();
  });
  // The activity manager takes a list of task and amount pairs; a single task is handed over as a
  // list of one.
  hear<QuestTaskDone>(
      [](const QuestTaskDone& done) { ActivityManager::Instance().DealWeeklyQuest({{done.task, done.amount}}); });
  hear<ShopLeft>([](const ShopLeft&) { GameController::Instance()->homeUIController->onClickMain(); });
  hear<RatingDue>([](const RatingDue& due) { RateusController::createAndPopup(due.level, {}); });
  hear<MergePieceGranted>([](const MergePieceGranted& piece) {
    if (auto merge = MergeActivity::getActivity()) merge->PushOneItemInPackage(MergePackageElement(piece.itemId));
  });
  hear<PinballsGranted>([](const PinballsGranted&) {
    if (auto* pinball = PinballActivity::getActivity()) pinball->takeGrantedBalls();
  });
  EventManager::Instance().AddListener(EventKeys::AutoPlaySwitch, &switchTool);
}

/// The ways up that need an answer at once.
void joinWaysUp() {
  systemWords = [](const std::string& key) { return LocaleManager::L(key); };
  privacySettings().openPrivacyPopup = [](std::function<void()> agreed) {
    GDPRPopController::createAndPopup(std::move(agreed));
  };
  leaveLevel = [](LevelEnd how) {
    auto game = GameController::Instance();
    // Each case returns at once, so exactly one way home is taken. The default covers the
    // remaining ends, and `onHome` gets true only for a failed level.
    switch (how) {
      case LevelEnd::Won:
        return game->onFinishLevel();
      case LevelEnd::NotRestored:
        return game->RecoverFailEnterHome();
      default:
        return game->onHome(how == LevelEnd::Failed);
    }
  };
  CoinController::askForCoins = [] {
    auto home = GameController::Instance()->homeUIController;
    // Without a home screen the tab counts as the main page, so the store popup opens. In the shop
    // nothing happens, since the player is already where coins are sold. From the leaderboard the
    // game goes over to the shop's tab instead of opening a popup.
    int tab = home ? home->BottomIndex() : HomeUIController::MainPageIndex;
    if (tab == HomeUIController::ShopPageIndex) return;
    if (tab == HomeUIController::LeaderboardPageIndex) return home->onClickShop();
    StorePopupController::createAndPopup({});
  };
  CoinController::askForEnergy = [] {
    // Several things may ask for energy in a row; an open popup is left alone instead of getting a
    // second one on top.
    if (!UIManager::Instance()->ExistsUI<EnergySuppleController>()) EnergySuppleController::createAndPopup({});
  };
}

/// An open pile of parcels shows and gives those that it holds.
template <class Pile>
bool isGivenBy(const std::string& productId) {
  // Only a pile that is open now can give its parcel by itself. If none is found the answer is
  // false, and `holds` isn't asked.
  const Ref<Pile> pile = UIManager::Instance()->FindUI<Pile>();
  return pile && pile->holds(productId);
}

/// What events do about the products that the shop sells for them.
void joinEventProducts() {
  using Grant = EventProducts::Grant;
  // An order may arrive when its month has just ended: then it counts for what is still to be paid of that pass.
  static constexpr auto BoughtPass = [] {
    // A running pass comes first; a finished one is looked up only when there is none. Null means
    // that neither exists.
    BattlePassActivity* pass = BattlePassActivity::getBattlePassActivity();
    return pass ? pass : BattlePassActivity::getFinishActivity();
  };
  EventProducts& pass = eventProducts()[ProductFamily::Pass];
  // Offering asks `showBattlePassPurchaseItem`, while granting uses `BoughtPass`. The two differ
  // on purpose of time: an order for a pass that is no longer offered can still be granted.
  pass.isOffered = [](const std::string&) { return BattlePassActivity::showBattlePassPurchaseItem() != nullptr; };
  pass.grant = [] {
    // The same order may be handed in twice. The check for an active pass comes before anything is
    // changed, so the second time gives `GrantedBefore` and neither activates nor saves again.
    // `NotRunning` is told apart from it, because then nothing was given at all.
    BattlePassActivity* bought = BoughtPass();
    if (!bought) return Grant::NotRunning;
    if (bought->isPassActive()) return Grant::GrantedBefore;
    BattlePassActivity::buyBattlePass = 1;
    bought->activatePass(BattlePassActivity::passBuyPlace);
    // Saved before `Granted` is returned, so the caller hears of success only after the save has
    // been asked for.
    LocalStorage::Save();
    return Grant::Granted;
  };
  pass.celebrate = [] {
    // The pass is looked up again, since this is called apart from the grant. If there is no pass
    // by now, no popup appears.
    if (BattlePassActivity* bought = BoughtPass())
      BattlePassPurchaseOverController::createAndPopup(*bought, BattlePassActivity::passBuyPlace);
  };
  pass.showReward = [] { BattlePassMainController::celebratePurchase(); };
  pass.createBottomView = [](Object& parent, UIPopupBase&, const std::string& place) {
    BattlePassActivity* offered = BattlePassActivity::showBattlePassPurchaseItem();
    // An empty reference tells the caller that there is no pass to show, so it must be tested
    // before use.
    return offered ? BattlePassLevelBottom::createBottomView(*offered, place, parent) : Ref<Object>();
  };
  pass.openOffer = [](const std::string& place) {
    if (BattlePassActivity* offered = BattlePassActivity::showBattlePassPurchaseItem())
      BattlePassBuyController::createAndPopup(*offered, place);
  };

  eventProducts()[ProductFamily::Pinballs].isOffered = [](const std::string&) {
    const PinballActivity* event = PinballActivity::getActivity();
    // All three must hold: the event exists, its time isn't over and the player hasn't finished
    // it.
    return event && !event->isTimeOut() && !event->isFinished();
  };
  EventProducts& parcels = eventProducts()[ProductFamily::EndlessTier];
  parcels.isOffered = [](const std::string& productKey) {
    const MultiTierActivity* event = MultiTierActivity::getActivity();
    // Parcels are sold in order, so only the next one is on offer. The shop asks with a product
    // key, which is turned into a product id first; `isGivenByPopup` below gets the id itself.
    return event && event->isNextParcel(productIdOf(productKey));
  };
  parcels.isGivenByPopup = &isGivenBy<MultiTierMainPopup>;

  EventProducts& mergeParcels = eventProducts()[ProductFamily::MergeTier];
  mergeParcels.isOffered = [](const std::string& productKey) {
    Ref<MergeActivity> event = MergeActivity::getActivity();
    // The key is turned into an id here too, as for the other parcels.
    return event && event->offers().sellsParcel(productIdOf(productKey));
  };
  mergeParcels.isGivenByPopup = &isGivenBy<MergeMultiTierMainController>;
  EventProducts& mergePass = eventProducts()[ProductFamily::MergePass];
  mergePass.isOffered = [](const std::string&) {
    Ref<MergeActivity> event = MergeActivity::getActivity();
    return event && event->offers().sellsPass();
  };
  mergePass.grant = [] {
    Ref<MergeActivity> event = MergeActivity::getActivity();
    // Without an event or a pass in it there is nothing to grant. After that `buyPass` decides:
    // true means that it was bought just now, false that the player had it already.
    if (!event || !event->offers().hasPass()) return Grant::NotRunning;
    return event->offers().buyPass() ? Grant::Granted : Grant::GrantedBefore;
  };
  GameUtil::mergePiece = [](int itemId) {
    auto merge = MergeActivity::getActivity();
    // Null when no merge event runs, so callers must do without an icon.
    return merge ? merge->getMergeIcon(itemId) : nullptr;
  };
  levelHasExtraBox = [] {
    // Outside a level there may be no game instance; the answer is then false.
    auto level = ScrewGame::Instance();
    return level && level->HasExtraBox();
  };
}

}  // namespace

// Called once from `startGame`, before the content's folder is set. Nothing joined here may
// therefore load content at once; it has to wait until its hook is called.
void joinRooms() {
  joinHappenings();
  joinWaysUp();
  joinEventProducts();
  joinRemoteSettings();
}
