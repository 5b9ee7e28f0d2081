/*
 * Runs the home screen: it fits the page to the device, keeps coins, level strip, energy and event
 * icons current, and switches between the main page, the shop and the rankings. init hooks the
 * page to the events and then draws everything once through refreshUI; later events redraw their
 * own part. firstEnter, finishLevel and showReturnHomeCheck each start a run of HomeQueues, and
 * onClickPlay leads out to a level. Hiding the page stops the run at work, so no further check of
 * it begins behind a level.
 */
#include "home/home_ui_controller.h"

#include "ads/ad_manager.h"
#include "assets/atlas_loader.h"
#include "assets/locale_manager.h"
#include "assets/table_manager.h"
#include "engine/animation/animator.h"
#include "engine/canvas/button.h"
#include "engine/canvas/canvas.h"
#include "engine/frame/frame.h"
#include "engine/input/input.h"
#include "engine/time/timers.h"
#include "foundation/config.h"
#include "foundation/device_helper.h"
#include "foundation/event_manager.h"
#include "foundation/local_storage.h"
#include "foundation/time_util.h"
#include "foundation/util.h"
#include "foundation/view_extension_methods.h"
#include "home/game_controller.h"
#include "home/home_widgets.h"
#include "home/leaderboard.h"
#include "home/settings.h"
#include "profile/profile_manager.h"
#include "puzzle/save_manager.h"
#include "puzzle/screens/game_ui_controller.h"
#include "puzzle/screw_game.h"
#include "puzzle/settle_level.h"
#include "shop/energy_supple_controller.h"
#include "shop/entrances.h"
#include "shop/offers.h"
#include "shop/store_controller.h"
#include "shop/store_manager.h"
#include "ui/core/effect_manager.h"
#include "ui/core/notices.h"
#include "ui/core/touch_lock.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/coin_controller.h"
#include "ui/widgets/tips.h"

/// What has been said about one page would speak of something else on the next.
static void hushTips() { UIManager::Instance()->CloseUI<TipsController>(); }

void HomeUIController::init() {
  UIManager::AddButtonClickSound(object());
  // Energy gets its chance to recover once a second, without any event having to arrive.
  every(this, 1, [this] { refreshTime(); });
  adaptUI();
  EventManager& events = EventManager::Instance();
  events.AddListener(EventKeys::MoneyChanged, this, &HomeUIController::onMoneyChanged);
  events.AddListener(EventKeys::LevelChanged, this, &HomeUIController::onLevelChanged);
  events.AddListener(EventKeys::LevelTest, this, &HomeUIController::onLevelLook);
  // The language concerns the level too: refreshLevel looks up the words "hard" and "super hard".
  events.AddListener(EventKeys::LanguageChanged, this, &HomeUIController::onLevelLook);
  events.AddListener(EventKeys::CreateNewActivity, this, &HomeUIController::onNewActivity);
  events.AddListener(EventKeys::EnergyChanged, this, &HomeUIController::onEnergyChanged);
  refreshUI();
}

// Positions are multiplied in place, so a second call would scale them again on a tablet.
void HomeUIController::adaptUI() {
  DeviceHelper& device = *DeviceHelper::Instance();
  bool pad = device.IsPad();
  const float factor = pad ? Constants::PadScale : 1;
  for (const Ref<Object>& way : {scrollRoot, landRoot})  // the levels stand on the land's road
    way->setAnchoredPosition(factor * way->anchoredPosition());
  // Reads the position the loop above has just scaled, so it has to follow it. With a canvas 2000
  // high, y at 400 and a factor of 0.8, the height becomes (2000 - 400) / 0.8 = 2000.
  scrollRoot->setHeight((Canvas::height() - scrollRoot->anchoredPosition().y) / factor);
  if (pad) {
    bottomTab->setLocalScale({1.3f, 1, 1});
    // Undoes the stretching for what is scaled along with the bar: 1.3 * 0.77 is about 1.
    for (const Ref<Object>& kept : {trans_home, trans_shop, trans_leaderboard, bottomCursor})
      kept->setLocalScale({0.77f, 1, 1});
  } else if (device.isNonPadShortScreen()) {
    Ref<Object> play = &homeButton->object();
    for (const Ref<Object>& node : {play, leftRoot, rightRoot, centerRoot, scrollRoot, landRoot})
      node->setLocalScale(device.shortScreenRatio());
  }
}

void HomeUIController::show(bool show) {
  // A hiding still pending from onClickPlay would otherwise strike a page that has just been shown
  // again.
  _leaving.cancel();
  hushTips();
  // Must come before onCreateNewActivity, which does nothing while the page is inactive.
  object().setActive(show);
  if (!show) return queues.stop();
  refreshLevel();
  onCreateNewActivity();
}

void HomeUIController::onHome() { AdManager::Instance().hideBanner(); }

// --- arriving ---

void HomeUIController::firstEnter() {
  // A level left unfinished is settled before the login queue starts.
  settleLostLevel(LevelLoss::Forgotten);
  auto welcome = [this] {
    if (object().isActiveInTree()) queues.run(HomeQueues::Kind::Login);
  };
  // The end callback is empty on purpose: it keeps the TouchLock alive for as long as the sequence
  // holds it. The page may be hidden during the half second, hence the test in welcome.
  sequence(this).wait(0.5).call(welcome).onEnd([lock = std::make_shared<TouchLock>()] {});
}

void HomeUIController::finishLevel() { queues.run(HomeQueues::Kind::LevelFinish); }

// After a failed level the queue also takes the steps marked When::AfterFailure.
void HomeUIController::showReturnHomeCheck(bool levelFailed) { queues.run(HomeQueues::Kind::ReturnHome, levelFailed); }

// --- what it shows ---

void HomeUIController::refreshUI() {
  refreshMoney(false);
  refreshLevel();
  refreshEnergy();
  refreshBottomButton(false);
  onCreateNewActivity();
}

// With anim the label counts from the amount shown last to the present one. From 100 to 150 it
// runs through that span, and originMoney is then 150, where the next count starts.
void HomeUIController::refreshMoney(bool anim) {
  int money = countedCoins();
  if (anim) {
    EffectManager::Instance()->showNumChangeAnim(moneyLabel, originMoney, money);
  } else {
    moneyLabel->setText(Util::toThreeParts(money));
  }
  originMoney = money;
}

void HomeUIController::refreshLevel() {
  static const char* const Buttons[] = {"home_button", "home_button_hard", "home_button_super_hard"};
  int level = ProfileManager::Instance().getCurLevel();
  // The mark stays until the player opens the rankings with it showing; refreshBottomButton then
  // stores the flag tested here.
  if (level >= TableManager::getGameConfig().leader_board_unlock && LocalStorage::GetInt("leaderboardOpenGuide") == 0)
    leaderboardOpenMark->setActive(true);
  // Keeps the index inside Buttons: a difficulty of 3 in the table looks like 2.
  int difficult = std::clamp(TableManager::GetLevelInfoItem(level).difficult, 0, 2);
  homeButton->setSprite(AtlasLoader::Instance()->commonAtlas->find(Buttons[difficult]));
  hardLabel->object().setActive(difficult != 0);
  playWord->setLocalPosition({0, difficult != 0 ? -12 : 6, 0});  // it makes room for the warning
  playWord->setLocalScale(difficult != 0 ? 0.8f : 1);
  if (difficult != 0)
    hardLabel->setText(LocaleManager::L(difficult == 1 ? EnumTextKey::hard : EnumTextKey::super_hard));
  Object* strip = object().findDeep("LevelScrollView");
  const Object* cells = strip ? strip->find("Viewport/Content") : nullptr;
  // The child at place i shows the level i steps ahead, so the first is the current one. A child
  // without a StageCell is skipped but still takes up its number.
  for (int i = 0; cells && i < int(cells->children().size()); ++i) {
    auto* cell = cells->child(size_t(i))->get<StageCell>();
    if (!cell) continue;
    // Added in 64 bits, so a level near the limit of int cannot overflow in the sum.
    int shown = storable(int64_t(level) + i);
    // setHard goes first: isCurrent relies on the difficulty it has stored, and setHard would
    // overwrite the label isCurrent picks.
    cell->setHard(TableManager::GetLevelInfoItem(shown).difficult);
    cell->isCurrent(i == 0);
    cell->setStage(shown);
  }
  // The strip hops when the level has risen since the last drawing: 12 to 13 hops, 13 to 13 does
  // not. On the first drawing the old value is 0, and nothing moves.
  const int before = std::exchange(_shownLevel, level);
  auto* way = cells ? cells->get<Animator>() : nullptr;
  if (way && before > 0 && level > before) way->play("hop");
}

bool HomeUIController::isWayMoving() const {
  const Object* strip = object().findDeep("LevelScrollView");
  const Object* cells = strip ? strip->find("Viewport/Content") : nullptr;
  const auto* way = cells ? cells->get<Animator>() : nullptr;
  return way && way->isPlaying() && way->current() == "hop";
}

void HomeUIController::refreshEnergy() {
  ProfileManager& profile = ProfileManager::Instance();
  if (!profile.isInUnlimitedEnergy()) profile.recoverEnergy();
}

// Counts by visibility in the whole tree, so a hidden page gives 0 whatever its icons are set to.
int HomeUIController::countShown(const Object& column) {
  return int(std::ranges::count_if(column.children(), &Object::isActiveInTree));
}

void HomeUIController::onCreateNewActivity() {
  if (!object().isActiveInTree()) return;  // `show` makes up for it
  eventIcons.refresh(*activityLeftNode, *activityRightNode);
  createFixedIcons();
  // Sent last, so that listeners find the icons already made.
  EventManager::Instance().TriggerEvent(EventKeys::ActivityIconUpdate);
}

/// Those that are made when their level or their time comes. From then on they show and hide themselves.
void HomeUIController::createFixedIcons() {
  const TableGameConfig& config = TableManager::getGameConfig();
  int level = ProfileManager::Instance().getCurLevel();
  if (!_piggyBankEntrance && level >= config.piggyBankStartLevel) {
    _piggyBankEntrance = PiggyBankEntrance::createEntrance(*activityRightNode);
    // The new icon is already among the children. With 6 of them it goes to place 3, leaving 4 and
    // 5 to the last two.
    int place = int(activityRightNode->children().size()) - 3;  // above the two that stand last
    // With fewer than three children the place would be negative and turn into a huge size_t. If
    // no entrance came back, the next call tries again.
    if (_piggyBankEntrance) _piggyBankEntrance->object().setSiblingIndex(size_t(std::max(0, place)));
  }
  if (!_dailyRewardEntrance) _dailyRewardEntrance = DailyRewardEntrance::createEntrance(*activityLeftNode);
  auto window = WorldCupOfferController::window(TimeUtil::getTimeStamp());
  // An end of 0 means that no offer is running.
  if (window.end == 0 || level < readInteger(config.world_cup_pack, "start_level")) return;
  // An icon that exists gets the new window instead of a second icon beside it.
  if (_worldCupOfferEntrance) return _worldCupOfferEntrance->init(window.start, window.end);
  _worldCupOfferEntrance = WorldCupOfferEntrance::createEntrance(*activityRightNode, window.start, window.end);
}

bool HomeUIController::isWorldCupOfferShown() const {
  return _worldCupOfferEntrance && _worldCupOfferEntrance->object().isActive();
}

// The level strip is not redrawn here; show does that, and with it comes the hop.
void HomeUIController::onLevelChanged() {
  collectInfoController->checkActivityUnlock();
  onCreateNewActivity();
}

// --- buttons ---

void HomeUIController::onClickPlay() {
  // If the queue holds the player back, this method is handed over as his wish and runs again at
  // its end. By then no run is left, so hurryOn lets him pass, and network and energy are checked
  // afresh.
  if (NoNetWorkController::checkNoNetWork("play") || queues.hurryOn([this] { onClickPlay(); })) return;
  ProfileManager& profile = ProfileManager::Instance();
  // A waiting level and a time of unlimited energy cost nothing. Otherwise at least 1 energy must
  // be there before payLevel is called.
  if (!profile.isInUnlimitedEnergy() && !SaveManager::Instance().isWaiting()) {
    if (profile.getEnergy() < 1) return EnergySuppleController::createAndPopup({});
    profile.payLevel("play");
  }
  constexpr double UntilCovered = 0.15;  // by the loading screen
  GameController::Instance()->gameUIController->show(true);
  // Stopped at once and not just with the hiding, or a popup could open in the 0.15 seconds
  // between. A run cut off here is remembered, and the next one counts as following a broken one.
  queues.stop();
  ScrewGame::Instance()->StartLevel(true, {});
  // The lock lives in the callback, so touches stay blocked until the page is hidden or show
  // cancels the timer.
  _leaving = after(this, UntilCovered, [this, lock = std::make_shared<TouchLock>()] { show(false); });
}

void HomeUIController::onClickAddEnergy() {
  ProfileManager& profile = ProfileManager::Instance();
  if (profile.getEnergy() < profile.energyMax && !profile.isInUnlimitedEnergy())
    EnergySuppleController::createAndPopup({});
}

void HomeUIController::onClickSetting() { SettingController::createAndPopup("home"); }

void HomeUIController::onClickMain() {
  StoreManager::Instance().showRewardAtHome = true;
  onClickBottomButton(MainPageIndex);
}

void HomeUIController::onClickShop() {
  StoreManager::Instance().showRewardAtHome = false;
  onClickBottomButton(ShopPageIndex);
}

void HomeUIController::onClickBottomButton(int index) {
  // A press on the open tab changes nothing and leaves a waiting wish to play in place.
  if (index == _bottomIndex) return;
  queues.forgetPlay();
  hushTips();
  _bottomIndex = index;
  refreshBottomButton(true);
  _lastBottomIndex = _bottomIndex;
}

void HomeUIController::refreshBottomButton(bool anim) {
  int tabs = int(bottomButton.size());
  for (int i = 0; i < tabs; ++i) {
    bottomButton[size_t(i)]->setActive(i != _bottomIndex);
    bottomIcon[size_t(i)]->object().setActive(i == _bottomIndex);
  }
  // Places the cursor around the middle of the bar: with three tabs of 235, x is -235, 0 or 235.
  float x = (float(_bottomIndex) - float(tabs - 1) / 2) * bottomTabWidth;
  // An earlier slide still running would pull the cursor away from its new place.
  killTweens(bottomCursor);
  if (anim) {
    moveLocalX(bottomCursor, x, 0.3);
  } else {
    ViewExtensionMethods::SetLocalPositionX(*bottomCursor, x);
  }

  // The old page learns whether the main page follows or another tab. It is let go here, so that
  // the lines below can open the next one.
  if (_lastHomeTab && _lastHomeTab->viewIndex != _bottomIndex) {
    _lastHomeTab->moveCloseAnim(_bottomIndex == MainPageIndex);
    _lastHomeTab = nullptr;
  }
  // A page that is still the right one is kept, which makes repeated calls harmless to it.
  if (_lastHomeTab || _bottomIndex == MainPageIndex) return;
  if (_bottomIndex == ShopPageIndex) _lastHomeTab = StoreController::createAndPopup(*homeRoot, _bottomIndex);
  if (_bottomIndex == LeaderboardPageIndex)
    _lastHomeTab = LeaderBoardController::createAndPopup(*homeRoot, _bottomIndex);
  // Opening the rankings while the mark is off does not use it up; it can still appear at the
  // unlock level.
  if (_bottomIndex == LeaderboardPageIndex && leaderboardOpenMark->isActive()) {
    LocalStorage::SetInt("leaderboardOpenGuide", 1);
    leaderboardOpenMark->setActive(false);
  }
}

void HomeUIController::update() {
  // The button looks pressed while the wish to play waits for the queue.
  homeButton->object().get<Button>()->stayDown(queues.isPlayWanted());
  if (!input().backPressed() || !GameController::Instance()->EnterGameFinish) return;
  if (!UIManager::Instance()->canTouchPanel()) return;
  // Back leads from another tab to the main page first; the question about quitting comes there.
  if (_bottomIndex != MainPageIndex) return onClickMain();
  NoticeController::createAndPopup(
      LocaleManager::L("quit_confirm_text"), [] { requestQuit(); }, [] {}, EnumTextKey::common_yes,
      EnumTextKey::common_no);
}
