/*
 * Plays the end of a won level: it shows the coins, lets an ad multiply them, and moves on to the
 * next level or home. Open() fills the popup in a fixed order and starts the swinging arrow, whose
 * place sets the factor on offer. Both buttons lead into flyCoins, which sends the coins off and,
 * shortly after, reaches Close(), with an interstitial in between on the plain way. Close() runs
 * its work once and ends in goOn(). The ad's callback may come after the popup has gone, so it
 * pays first and touches the popup only if it is still open.
 */
#include "puzzle/screens/level_complete_controller.h"
#include "foundation/event_params.h"

#include <cmath>

#include "activities/race/race_strip.h"
#include "ads/ad_manager.h"
#include "assets/locale_manager.h"
#include "assets/table_manager.h"
#include "engine/time/timers.h"
#include "foundation/device_helper.h"
#include "foundation/happenings.h"
#include "foundation/local_storage.h"
#include "foundation/screen_adapters.h"
#include "foundation/util.h"
#include "foundation/view_extension_methods.h"
#include "profile/profile_manager.h"
#include "puzzle/leave_level.h"
#include "puzzle/screens/encourage_content.h"
#include "puzzle/screens/encourage_tips.h"
#include "puzzle/screw_game.h"
#include "shop/entrances.h"
#include "shop/store_manager.h"
#include "ui/core/audio_manager.h"
#include "ui/core/effect_manager.h"
#include "ui/core/fly_effects.h"
#include "ui/core/home_landings.h"
#include "ui/core/touch_lock.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/tips.h"

// Hands the worth over in the callback, because Open() already reads it to fill the labels.
void LevelCompleteController::createAndPopup(const LevelWorth& worth) {
  auto popup = UIManager::Instance()->OpenPopup<LevelCompleteController>(
      [&](LevelCompleteController& opened) { opened._worth = worth; });
  // Without a popup nobody could press "Next", so the game moves on by itself.
  if (!popup) goOn();
}

/// Early levels follow one another; later ones lead home.
bool LevelCompleteController::leadsHome() {
  // The comparison is strict: with an unlock level of 10, a current level of 10 still leads to the
  // next level and 11 leads home. The answer is worked out anew at each call, so the current level
  // should not change between the flight of the coins and goOn().
  return TableManager::getGameConfig().return_home_unlock < ProfileManager::Instance().getCurLevel();
}

void LevelCompleteController::goOn() {
  leadsHome() ? leaveLevel(LevelEnd::Won) : ScrewGame::Instance()->StartLevel(true, {});
}

void LevelCompleteController::Open() {
  logicCanCloseFlag = false;
  UIPopupBase::Open();
  EventManager& events = EventManager::Instance();
  events.AddListener(EventKeys::OnPurchaseSuccess, this, &LevelCompleteController::onPurchaseSuccess);
  events.AddListener(EventKeys::RaceCloseEntrance, this, &LevelCompleteController::onRaceClose);
  _isOpen = true;
  // Close() pops this scene again; the two calls have to stay a pair.
  StoreManager::Instance().pushLogicScene("level_win");
  // The order matters from here on. showRewards() sets the factors that the bar reads, and the
  // badges that layOut() looks at. showEncouragement() decides whether there are words, which
  // changes the panel's height. showOpening() comes after layOut(), as it asks whether the
  // multiplier is active.
  showRewards();
  runMultiplierBar();
  showRaceBanner();
  showEncouragement();
  layOut();
  AudioManager::Instance().playSound(AudioNames::LevelWin);
  showOpening();
  askForRating();
}

void LevelCompleteController::showRewards() {
  const TableGameConfig& config = TableManager::getGameConfig();
  const int difficulty = _worth.won.difficulty;
  factorList = config.levelWinMultiplier(difficulty);
  // The last entry belongs to the edge, where the arrow starts.
  _factorInt = factorList.back();

  // A badge has to mean something: it appears if the centre factor beats that of difficulty 0.
  bool better = factorList[0] > config.levelWinMultiplier(0)[0];
  hardNode->setActive(difficulty == 1 && better);
  superHardNode->setActive(difficulty >= 2 && better);
  for (const Ref<Label>& label : {hardMultiLabel, superHardMultiLabel}) label->setText(format("x{0}", factorList[0]));
  // Mirrors the three factors around the centre: 5, 3, 2 becomes 2, 3, 5, 3, 2. The moving arrow
  // uses the same row, so the labels and the offer agree.
  const int shown[Parts] = {factorList[2], factorList[1], factorList[0], factorList[1], factorList[2]};
  for (size_t i = 0; i < multiLabels.size() && i < Parts; ++i) multiLabels[i]->setText(format("x{0}", shown[i]));
  coinLabel->setText(format("+{0}", _worth.won.coins));
  _uncounted = std::make_shared<UncountedCoins>(_worth.won.coins);
  coinController->init();
}

void LevelCompleteController::askForRating() {
  const ProfileManager& profile = ProfileManager::Instance();
  const int level = _worth.won.level;
  const bool due = level == profile.rateUsShow1 || level == profile.rateUsShow2 || level == profile.rateUsShow3;
  if (!due || LocalStorage::GetInt("isRatedUs") == 1) return;
  // The closure of onEnd owns the touch lock, so touches stay blocked through the wait, until the
  // sequence drops its callbacks. The level is captured by value and does not depend on the popup.
  sequence(this).wait(1.5).call([level] { tell(RatingDue(level)); }).onEnd([lock = std::make_shared<TouchLock>()] {});
}

void LevelCompleteController::runMultiplierBar() {
  _sequence =
      tweenValue(0, BarWidth, 1.5,
                 [this](double value) {
                   int at = int(value);
                   ViewExtensionMethods::SetLocalPositionX(*arrowRoot, float(at));
                   const int parts[Parts] = {factorList[2], factorList[1], factorList[0], factorList[1], factorList[2]};
                   // A part is 107.2 wide: at 107 the division gives 0, at 108 it gives 1. At the
                   // far end, 536, it gives 5, which lies past the row; the check then keeps the
                   // factor of the last part.
                   if (int part = at * Parts / BarWidth; part < Parts) _factorInt = parts[part];
                   multiCoinLabel->setText(format("+{0}", MultiWinCoins()));
                 })
          .owner(this)
          .ease(cubicInOut)
          .loops(Forever, Repeat::BackAndForth);
}

/// The panel is as big as what it shows, and stands on the first button below it.
void LevelCompleteController::layOut() {
  constexpr float AboveNext = -350, AboveMore = -220, Whole = 540, Bar = 120, Words = 56, Imp = 74;
  const bool withMultiplier = _worth.won.level >= TableManager::getGameConfig().show_multi_coin;
  const bool withWords = text_encourage->object().isActive();
  multiNode->setActive(withMultiplier);
  multiBtn->setActive(withMultiplier);
  // With bar and words the panel is 540 high, without the bar 420, without both 364. Its centre
  // goes to the bottom edge plus half the height: -220 + 270 = 50 in the full case, with the top
  // at 320.
  const float height = Whole - (withMultiplier ? 0 : Bar) - (withWords ? 0 : Words);
  const float bottom = withMultiplier ? AboveMore : AboveNext;
  panel->setHeight(height);
  panel->setAnchoredPosition({0, bottom + height / 2});
  above->setAnchoredPosition({0, bottom + height});
  if (hardNode->isActive() || superHardNode->isActive())
    rewardNode->setLocalPosition({-Imp, 0, 0});  // all in the middle
}

void LevelCompleteController::showOpening() {
  auto grow = [this](const Ref<Object>& node, double at) {
    // The size has to be read before the node is set to 0, as it is the goal of the tween.
    const float size = node->localScale().x;
    node->setLocalScale(0);
    CreateSequence().wait(at).append(scale(node, size, 0.3));
  };
  grow(rewardNode, 0.4);
  grow(nextNode, 0.4);
  if (multiNode->isActive()) {
    grow(multiNode, 0.8);
    grow(multiBtn, 0.8);
  }
  // Waits until the last buttons have grown, at 0.8 + 0.3 seconds.
  after(this, 1.2, [this] { showPiggyBank(); });
}

void LevelCompleteController::ShowOver() {
  UIPopupBase::ShowOver();
  // The base runs on each call, the particle effect just on the first.
  if (std::exchange(_isShowOver, true)) return;
  const glm::vec3 sky = object().toWorld({0, object().size().y / 2, 0});
  EffectManager::Instance()->showUIParticleEffect("yanhua", &object(), sky);
}

void LevelCompleteController::showPiggyBank() {
  const TableGameConfig& config = TableManager::getGameConfig();
  const ProfileManager& profile = ProfileManager::Instance();
  // Offers the piggy bank once the start level is reached, the bank is full and
  // PiggyBankChangedValue is still below 1.
  if (profile.getCurLevel() < config.piggyBankStartLevel || profile.getPiggyBankCoin() < config.piggyBankMax ||
      profile.PiggyBankChangedValue >= 1)
    return;
  auto piggyBank = PiggyBankEntrance::createEntrance(*activityRightNode);
  if (!piggyBank) return;
  // Kept so that a purchase can hide it.
  _piggyBankEntrance = &piggyBank->object();
  _piggyBankEntrance->setLocalScale(0);
  CreateSequence().append(scale(_piggyBankEntrance, 1, 0.3));
}

/// Between "Next" and the ad a race has its strip. Its room is kept without one: "Next" is where the thumb expects it.
void LevelCompleteController::showRaceBanner() {
  // Comes before the banner check, since the race strip is wanted without a banner too.
  _activityBottom = RaceLevelBottom::createBottomView(*activityBottom, *this);
  DeviceHelper& device = *DeviceHelper::Instance();
  if (!AdManager::Instance().CanShowBanner()) return;
  // The banner covers its own height plus the safe area at the bottom, so the strip moves up by
  // both.
  float lift = AdManager::Instance().GetBannerUIHeight() + device.getSafeAreaOffset(-1).y;
  activityBottom->setAnchoredPosition(activityBottom->anchoredPosition() + glm::vec2(0, lift));
  // On short screens the strip leaves less room: all above it becomes smaller.
  auto* tablet = trans_root->get<PadAdapter>();
  const bool isPad = device.IsPad() && tablet;
  if (isPad) tablet->PadScale *= 0.7f;
  if (device.isNonPadShortScreen()) trans_root->setLocalScale(trans_root->localScale().x * device.shortScreenRatio());
  // With a lift of 100 the content rises by 130 on a pad, 100 on a short phone and 70 elsewhere.
  const float less = isPad ? -30 : device.isNonPadShortScreen() ? 0 : 30;
  trans_root->setAnchoredPosition(trans_root->anchoredPosition() + glm::vec2(0, lift - less));
}

/// The number under the friendly words counts up to a round one.
void LevelCompleteController::showEncouragement() {
  const auto& rows = TableManager::getEncourageContent().level_win;
  bool shown = EncourageTipsController::showsTexts() && _worth.won.level >= EncourageTipsController::openTextLevel &&
               !rows.empty();
  text_encourage->object().setActive(shown);
  if (!shown) return;
  const EncourageContentData& row = rows[size_t(Util::getRandomNum(0, int(rows.size())))];
  const double end = std::floor(drawEncourageNumber(row, _worth.won.level));
  // The row is captured by reference and read until the count ends, so the table must stay loaded
  // for that long.
  auto write = [this, &row](double value) { text_encourage->setText(LocaleManager::LFormat(row.content, int(value))); };
  // The tween starts after 0.3 seconds; until then the text would be whatever the template holds.
  write(0);
  tweenValue(0, end, 0.7, write).owner(this).ease(linear).delay(0.3);
}

// --- the two ways on ---

void LevelCompleteController::onClickNext() {
  // Coins already on their way make a second tap do nothing, on this button and on the ad's.
  if (animFlag) return;
  _totalCoins = _worth.won.coins;
  flyCoins(true);
}

void LevelCompleteController::onDoubleCollect() {
  if (_adOnce || animFlag) return;
  AdManager& ads = AdManager::Instance();
  if (!ads.isRVReady(AdManager::RewardAdType::LevelMultiple)) {
    return TipsController::showBlackTips(EnumTextKey::ad_initializing, adBtn->object().position());
  }
  // Holds the arrow still, so the factor captured below is the one the player saw on tapping. If
  // the ad brings no reward, the arrow resumes from there.
  _sequence.pause();
  ads.showRewardVideo(
      AdManager::RewardAdType::LevelMultiple,
      [self = Ref(this), more = MultiWinCoins() - _worth.won.coins,
       factor = std::to_string(_factorInt)](bool rewarded) {
        const bool isOpen = self && self->_isOpen;
        if (rewarded) {
          ProfileManager::Instance().addMoney(more, "LevelMultiple", factor, !isOpen, true);  // else they fly first
          tell(QuestTaskDone(WEEKLY_QUEST_COLLECT_GOLD, more));
        }
        if (!isOpen) return;
        if (!rewarded) return self->_sequence.resume();
        self->adBtn->setInteractable(false);
        self->_adOnce = true;
        // The total below is taken from the factor again, so the arrow must not move any more.
        self->_sequence.kill();
        self->_totalCoins = self->MultiWinCoins();
        // The flight now carries the multiplied total, and the holder has to cover the same
        // amount.
        self->_uncounted = std::make_shared<UncountedCoins>(self->_totalCoins);
        self->flyCoins(false);
      },
      "");
}

/// What comes next does not wait for the coins: they land in the counter that the player sees then, and are counted.
void LevelCompleteController::flyCoins(bool thenInterstitial) {
  animFlag = true;
  // The opening may still be growing this node and would work against the shrinking below.
  killTweens(rewardNode);
  const Ref<Object> counter = leadsHome() && homeLandings.coins ? homeLandings.coins : coinController->coinNode;
  // The empty callback exists for its capture: it owns the uncounted coins until the flight lets
  // go of it. The exchange leaves this popup without a share, so closing it does not end their
  // wait early.
  auto flight = CoinFlyEffectController::createAndPopup(
      _totalCoins, counter->position(), 0, [coins = std::exchange(_uncounted, nullptr)] {}, true, 1);
  if (flight) flight->object().setPosition(rewardNode->position());
  scale(rewardNode, 0, 0.2).ease(sineIn);  // what flies isn't also shown at rest
  AudioManager::Instance().playSound(AudioNames::CollectCoins);
  constexpr double CoinsAreOnTheirWay = 0.4;
  // The lock lives in the closure, so nothing can be tapped between the start of the flight and
  // the way on.
  after(this, CoinsAreOnTheirWay, [this, thenInterstitial, lock = std::make_shared<TouchLock>()] {
    const AdManager& ads = AdManager::Instance();
    if (!thenInterstitial || !ads.interLocationCapInfo.Interstitial_cap_on_next_level_enabled) return Close();
    AdManager::Instance().checkShowInterstitial(
        [self = Ref(this)](bool) {
          // The popup may have gone while the interstitial was up.
          if (self) self->Close();
        },
        "level_complete");
  });
}

void LevelCompleteController::Close() {
  // A second call would pop another screen's scene and start a level twice.
  if (std::exchange(_onceFlag, true)) return;
  StoreManager::Instance().popLogicScene();
  UIPopupBase::Close();
  // On the way home the coins land in the home screen's counter, so this one can go if it was not
  // the target.
  leadsHome() ? coinController->hide() : leaveBarBehind();
  _sequence.kill();
  // Stays last: the scene is popped and the popup closed before the next level or home takes over.
  goOn();
}

/// The next level is still hidden when the coins land: their counter stays above it for as long.
void LevelCompleteController::leaveBarBehind() {
  constexpr double UntilCounted = 1.1;
  Ref<Object> bar = &coinController->object();
  // Moved out of the popup, the bar outlives it. As first sibling it lies beneath the other tips.
  bar->setParent(UIManager::Instance()->_tipsNode.get());
  bar->setFirstSibling();
  // The closure keeps its own Ref, so the bar can be destroyed without the popup.
  after(bar, UntilCounted, [bar] { destroy(bar); });
}

void LevelCompleteController::DestroySelf() {
  // An ad that ends after this point pays straight out and leaves the popup alone.
  _isOpen = false;
  UIPopupBase::DestroySelf();
}

void LevelCompleteController::onPurchaseSuccess(const PurchaseEventParam& purchase) {
  // Matches part of the product id, so variants of the piggy bank product count as well.
  if (purchase.productId.find("piggybank") != std::string::npos && _piggyBankEntrance)
    _piggyBankEntrance->setActive(false);
}

void LevelCompleteController::onRaceClose() {
  // There may be no strip, if no race gave one.
  if (_activityBottom) _activityBottom->setActive(false);
}
