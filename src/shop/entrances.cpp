/*
 * Decides which icons stand on the home screen, fills them and opens their popups when they are
 * clicked. created() subscribes an icon to the names its events() returns, and such an event leads
 * to refresh(), where isShown() sets the icon active and draw() fills it if it is shown. Timed
 * icons add a tick once a second that hides them when their end has come. The pig and the wheel
 * also play a gain through jumpIn(), which holds a touch lock until its callback. Levels, coins
 * and limits are read afresh from the managers, so an icon is right only as of its last refresh.
 */
#include "shop/entrances.h"

#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "assets/table_manager.h"
#include "engine/canvas/fade.h"
#include "engine/time/timers.h"
#include "foundation/device_helper.h"
#include "foundation/event_params.h"
#include "foundation/happenings.h"
#include "foundation/local_storage.h"
#include "foundation/time_util.h"
#include "foundation/util.h"
#include "profile/profile_manager.h"
#include "shop/daily/daily_reward_controller.h"
#include "shop/daily/daily_wheel_controller.h"
#include "shop/offers.h"
#include "shop/store_manager.h"
#include "ui/core/audio_manager.h"
#include "ui/core/effect_manager.h"
#include "ui/core/fly_effects.h"
#include "ui/core/touch_lock.h"
#include "ui/widgets/time_left.h"

namespace {

int level() { return ProfileManager::Instance().getCurLevel(); }
const TableGameConfig& config() { return TableManager::getGameConfig(); }

// A template that could not be loaded gives a null Ref, so callers must test the result before
// they use it.
template <class Entrance>
Ref<Entrance> create(const std::shared_ptr<const Template>& icon, Object& parent) {
  if (!icon) return nullptr;
  Object& node = instantiate(*icon, &parent);
  UIManager::AddButtonClickSound(node);
  return node.get<Entrance>();
}

}  // namespace

// --- what they share ---

void HomeEntrance::created() {
  // events() is virtual, which is why it is asked here and not in a constructor. A subclass that
  // overrides created() must call this one or its icon hears none of these events.
  for (EventName event : events()) EventManager::Instance().AddListener(event, this, &HomeEntrance::onNews);
}

void HomeEntrance::refresh() {
  bool shown = isShown();
  object().setActive(shown);
  if (shown) draw();
}

// The icon leaves itself out of the count, so one that is already shown does not push itself away.
// On a phone six other active icons leave room (6 < 7) and seven do not. An icon without a parent
// counts as having room.
bool HomeEntrance::hasRoomInColumn() const {
  const int most = DeviceHelper::Instance()->IsPad() ? 6 : 7;
  const Object* column = object().parent();
  return !column || std::ranges::count_if(column->children(), [this](const Object* icon) {
                      return icon != &object() && icon->isActive();
                    }) < most;
}

// The steps run one after another: the gain fades in for 0.15 s, rests for 0.33 s and flies for
// 0.33 s, so `landed` runs after about 0.81 s and `callback` another 0.35 s later.
void HomeEntrance::jumpIn(const Ref<CanvasGroup>& gain, std::function<void()> landed, std::function<void()> callback) {
  Ref<Object> node = &gain->object();
  node->setActive(true);
  // The start is the middle in x and y but keeps the icon's depth. It must be set before `from` is
  // read below.
  node->setPosition({0, 0, object().position().z});
  gain->alpha = 0;
  glm::vec3 from = node->position(), to = object().position();
  // The top of the arc lies halfway across and 1.1 above the higher end: from (0, 0) to (4, 2) it
  // is (2, 3.1).
  glm::vec3 above{(from.x + to.x) / 2, std::max(from.y, to.y) + 1.1f, from.z};
  auto sound = [](const char* name) { return [name] { AudioManager::Instance().playSound(name); }; };
  sequence(this)
      .call(sound(AudioNames::ItemAppear))
      .append(fadeGroup(gain, 1, 0.15))
      .wait(0.33)
      .call(sound(AudioNames::ItemJump))
      .append(moveAlong(node, to, above, above, 0.33).ease(linear))
      .call([node, landed = std::move(landed)] {
        node->setActive(false);
        landed();
      })
      .wait(0.35)
      .onEnd([callback = std::move(callback), lock = std::make_shared<TouchLock>()]() mutable {
        // The lock goes first, so that whatever the callback opens can be touched at once.
        lock.reset();
        if (callback) callback();
      });
}

// The refresh draws the time immediately; without it the label would keep its old text for the
// first second.
void TimedEntrance::start() {
  HomeEntrance::start();
  countDown();
}

// A hidden icon is skipped, so the timer can take an icon away but not bring it back; that needs a
// refresh.
void TimedEntrance::countDown() {
  every(this, 1, [this] {
    if (object().isActive()) tick();
  });
}

// Also runs from draw(), just after refresh() has set the icon active, so an offer that is already
// over is hidden again in the same call. Milliseconds are cut to whole seconds: 1500 left shows as
// 1.
void TimedEntrance::tick() {
  int64_t left = end() - TimeUtil::getTimeStamp();
  if (left < 1) return object().setActive(false);
  timeLabel->setText(TimeUtil::getLetterTime(left / 1000, showsHours()));
}

// --- offers ---

HomeEntrance::Events FirstPurchaseEntrance::events() const {
  return {EventKeys::LevelChanged, EventKeys::OnPurchaseSuccess};
}
bool FirstPurchaseEntrance::isShown() {
  // One purchase of anything ends this offer for good, hence the purchase event in the list above.
  return level() >= config().first_offer_level && ProfileManager::Instance().getIapCount() == 0;
}
// Asked anew on each tick, so at midnight the countdown turns to the next day instead of ending.
int64_t FirstPurchaseEntrance::end() const { return nextMidnight(); }
void FirstPurchaseEntrance::onClick() { FirstPurchaseController::createAndPopup({}); }

// The purchase event is left out on purpose: listed here, it would refresh the icon for purchases
// of any product. created() adds a listener that looks at the product first.
HomeEntrance::Events ComboOfferEntrance::events() const { return {EventKeys::EnterGameMain, EventKeys::LevelChanged}; }
void ComboOfferEntrance::created() {
  TimedEntrance::created();
  EventManager::Instance().AddListener(EventKeys::OnPurchaseSuccess, this, &ComboOfferEntrance::onPurchase);
}
void ComboOfferEntrance::onPurchase(const PurchaseEventParam& purchase) {
  // A part of the key is enough, so keys that merely contain this text refresh the icon too.
  if (productKeyOf(purchase.productId).find("1plus2pack") != std::string::npos) refresh();
}
// Does not call the base start(), because its refresh would ask isShown() too early. The icon
// stays hidden until one of its events comes, and the countdown has to be started by hand.
void ComboOfferEntrance::start() {
  object().setActive(false);
  countDown();
}
bool ComboOfferEntrance::isShown() {
  // The level is tested first, so below it the store is not asked at all.
  return level() >= config().combo_offer_level && StoreManager::Instance().canShowComboPack();
}
int64_t ComboOfferEntrance::end() const { return StoreManager::Instance().comboOfferEnd(); }
void ComboOfferEntrance::onClick() { OfferComboController::createAndPopup({}); }

Ref<WorldCupOfferEntrance> WorldCupOfferEntrance::createEntrance(Object& parent, int64_t startTime, int64_t endTime) {
  auto icon =
      create<WorldCupOfferEntrance>(ResManager::Instance()->LoadScenePrefab("world_cup_offer", "EntranceIcon"), parent);
  if (icon) icon->init(startTime, endTime);
  return icon;
}
// The times are 0 until this call, which keeps the icon hidden if start() comes first. With no
// events to listen to, the icon depends on this refresh to appear.
void WorldCupOfferEntrance::init(int64_t startTime, int64_t endTime) {
  _startTime = startTime;
  _endTime = endTime;
  refresh();
}
bool WorldCupOfferEntrance::isShown() {
  return _startTime != 0 && _endTime != 0 && TimeUtil::getTimeStamp() < _endTime;
}
void WorldCupOfferEntrance::onClick() { WorldCupOfferController::createAndPopup({}); }

HomeEntrance::Events RemoveAdsEntrance::events() const {
  return {EventKeys::LevelChanged, EventKeys::OnPurchaseSuccess, EventKeys::ActivityIconUpdate};
}
bool RemoveAdsEntrance::isShown() {
  return !ProfileManager::Instance().getRemoveAdFlag() && LocalStorage::GetInt("removeAdsPopOnce") != 0 &&
         hasRoomInColumn();
}
void RemoveAdsEntrance::onClick() { RemoveAdsController::createAndPopup({}); }

HomeEntrance::Events VipEntrance::events() const { return {EventKeys::LevelChanged, EventKeys::OnPurchaseSuccess}; }
bool VipEntrance::isShown() {
  const ProfileManager& profile = ProfileManager::Instance();
  const TableGameConfig& config = TableManager::getGameConfig();
  // A subscription is enough by itself; everybody else needs both the switch and the level.
  return profile.subscriptionId > 0 || (config.vip1_enabled && profile.getCurLevel() >= config.vip_start_level);
}

// --- the pig ---

Ref<PiggyBankEntrance> PiggyBankEntrance::createEntrance(Object& parent) {
  return create<PiggyBankEntrance>(ResManager::Instance()->LoadEntrancePrefab("PiggyBank", "EntranceIcon"), parent);
}

void PiggyBankEntrance::created() {
  HomeEntrance::created();
  EventManager::Instance().AddListener(EventKeys::ActivityValueChanged, this,
                                       &PiggyBankEntrance::onActivityValueChanged);
  // Hidden until jumpIn() turns it on for a gain.
  coinAnim->object().setActive(false);
}

HomeEntrance::Events PiggyBankEntrance::events() const {
  return {EventKeys::LevelChanged, EventKeys::PiggyBankChanged, EventKeys::LanguageChanged};
}
bool PiggyBankEntrance::isShown() { return level() >= config().piggyBankStartLevel; }

void PiggyBankEntrance::refreshProgress(bool anim) {
  constexpr float Least = 0.05f;  // the bar never looks empty
  // originCoin takes the new count at once, so a second refresh during the animation counts on
  // from there.
  int coins = ProfileManager::Instance().getPiggyBankCoin(), before = std::exchange(originCoin, coins);
  // The coins fill the upper 95% of the bar: none gives 0.05, half gives 0.525 and a full pig 1.
  // The max keeps a limit of 0 from dividing by zero.
  float share = float(coins) / float(std::max(1, config().piggyBankMax)) * (1 - Least) + Least;
  // May run when the number animation ends, by which time the icon can be gone, so it holds a Ref
  // and tests it. `full` and `coins` are those of the moment of the call.
  auto finish = [self = Ref(this), full = PiggyBankController::isFull(), coins] {
    if (!self) return;
    self->markNode->setActive(full);
    self->coinLabel->setText(full ? LocaleManager::L(EnumTextKey::energy_full) : Util::toThreeParts(coins));
  };
  if (!anim || before == coins) return progressImage->setFill(share), finish();
  fill(progressImage, share, 0.3);
  EffectManager::Instance()->showNumChangeAnim(coinLabel, before, coins, finish);
}

void PiggyBankEntrance::onActivityValueChanged(const ActivityParam& change) {
  // For another activity nothing happens here, and its callback is left uncalled.
  if (change.activityId != ActivityId) return;
  showActivityAnim(change.onAnimFinish);
}

void PiggyBankEntrance::showActivityAnim(std::function<void()> callback) {
  // A reference into the profile: the exchange below empties it there, so the same coins do not
  // jump twice.
  int& won = ProfileManager::Instance().PiggyBankChangedValue;
  // With nothing to show the callback still runs, since the caller may be waiting for it. Coins
  // won while the icon is out of sight stay in the profile.
  if (won == 0 || !object().isActiveInTree()) return callback ? callback() : void();
  coinAnimLabel->setText(format("+{0}", std::exchange(won, 0)));
  auto landed = [this] {
    sparkleAt(object().position());
    refreshProgress(true);
  };
  jumpIn(coinAnim, landed, std::move(callback));
}

void PiggyBankEntrance::onClick() { PiggyBankController::createAndPopup({}); }

// --- something every day ---

Ref<DailyRewardEntrance> DailyRewardEntrance::createEntrance(Object& parent) {
  return create<DailyRewardEntrance>(ResManager::Instance()->LoadEntrancePrefab("DailyReward", "EntranceIcon"), parent);
}

void DailyRewardEntrance::start() {
  HomeEntrance::start();
  every(this, 1, [this] { draw(); });  // the free gift becomes ready by itself
}
HomeEntrance::Events DailyRewardEntrance::events() const {
  return {EventKeys::DailyRewardChange, EventKeys::LevelChanged};
}
bool DailyRewardEntrance::isShown() { return level() >= config().daily_reward_start_level; }
void DailyRewardEntrance::draw() {
  int left = DailyRewardController::giftsLeft();
  markNode->setActive(left > 0);
  countLabel->setText(std::to_string(left));
}
void DailyRewardEntrance::onClick() { DailyRewardController::createAndPopup(); }

void DailyWheelEntrance::created() {
  HomeEntrance::created();
  EventManager::Instance().AddListener(EventKeys::DailyWheelShowBubble, this, &DailyWheelEntrance::showBubble);
  bubbleNode->setActive(false);
  shipAnim->object().setActive(false);
}
HomeEntrance::Events DailyWheelEntrance::events() const {
  return {EventKeys::DailyWheelSpin, EventKeys::LevelChanged, EventKeys::LanguageChanged, DayBegins::Name};
}
bool DailyWheelEntrance::isShown() { return level() > config().lucky_wheel_unlock; }

// With 3 of 5 levels won it reads "3/5" and the bar stands at 0.6; from 5 on the spin is free.
// adNode stays on while a spin can be had either way, free or for an ad.
void DailyWheelEntrance::draw() {
  const ProfileManager& profile = ProfileManager::Instance();
  int won = profile.getDailyWheelFreeLevel(), needed = profile.getDailyWheelTarget();
  const bool isFree = won >= needed;
  countLabel->setText(isFree ? LocaleManager::L("common_free") : format("{0}/{1}", won, needed));
  progressImage->setFill(float(won) / float(needed));
  adNode->setActive(isFree || profile.getDailyWheelAdTimes() < DailyWheelController::dailyAdMax);
}

void DailyWheelEntrance::showActivityAnim(std::function<void()> callback) {
  if (!object().isActiveInTree()) return callback ? callback() : void();
  // Drawing again on landing makes the new count appear together with the ship.
  auto landed = [this] {
    DeviceHelper::Instance()->mediumVibrate();
    draw();
  };
  jumpIn(shipAnim, landed, std::move(callback));
}

void DailyWheelEntrance::showBubble() {
  int left = ProfileManager::Instance().getDailyWheelTarget() - ProfileManager::Instance().getDailyWheelFreeLevel();
  bubbleLabel->setText(left > 0 ? LocaleManager::LFormat(EnumTextKey::lucky_wheel_tips2, left)
                                : LocaleManager::L(EnumTextKey::lucky_wheel_spin_desc));
  // A bubble that is still open must be stopped first, or its own ending would hide the new one.
  _bubble.kill();
  bubbleNode->setActive(true);
  bubbleNode->setLocalScale({0, 1, 0});
  _bubble = sequence(this);
  // Grows past its size, dips and settles within 0.55 s. After 3 s it swells a little, shrinks to
  // nothing and is switched off, about 3.8 s in all.
  for (auto [size, seconds] : {std::pair(1.1f, 0.35), {0.95f, 0.1}, {1, 0.1}})
    _bubble.append(scale(bubbleNode, size, seconds).ease(linear));
  _bubble.wait(3).append(scale(bubbleNode, 1.05f, 0.03)).append(scale(bubbleNode, 0, 0.22)).call([this] {
    bubbleNode->setActive(false);
  });
}

void DailyWheelEntrance::onClick() { DailyWheelController::createAndPopup({}); }
