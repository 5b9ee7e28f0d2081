/*
 * Shows coins and energy in bars and decides which bar rewards fly to. Bars that take flights
 * stand in `landings`; whenever one comes or goes, `landOnLastBar` hands the icons of the top one
 * to the `EffectManager`. The labels follow events from the profile, and a timer refreshes the
 * countdown each second. Coins still on their way are held back by `UncountedCoins`, so the number
 * grows when they land and not when they are granted. A bar can also lie exactly over another bar
 * or stand in for a title.
 */
#include "ui/widgets/coin_controller.h"

#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "engine/log/log.h"
#include "engine/time/timers.h"
#include "foundation/event_manager.h"
#include "foundation/time_util.h"
#include "foundation/util.h"
#include "profile/profile_manager.h"
#include "ui/core/effect_manager.h"
#include "ui/core/fly_effects.h"
#include "ui/core/home_landings.h"
#include "ui/core/ui_manager.h"

namespace {

constexpr double AdBreakSeconds = 1.6;

/// The bars that are shown and take flights, the last one on top. They come and go in any order.
std::vector<Ref<CoinController>> landings;

// Coins the profile already has but the bars don't show yet. With 500 in the profile and 100 here,
// the bars say 400.
WorldValue<int> uncounted;

CoinController* createBar(Object& parent) {
  auto bar = ResManager::Instance()->LoadScenePrefab("Common", "CoinNode");
  if (!bar) return nullptr;
  Object& node = instantiate(*bar, &parent);
  UIManager::AddButtonClickSound(node);
  return node.get<CoinController>();
}

}  // namespace

// Counts the coins as under way for as long as this object lives, so its owner must keep it until
// they land. Several may live at once; their amounts add up.
UncountedCoins::UncountedCoins(int coins) : _coins(coins) { uncounted = uncounted + coins; }

UncountedCoins::~UncountedCoins() {
  if (world().isQuitting()) return;
  // Has to come before the event, since the listeners read `countedCoins` to get the new number.
  uncounted = uncounted - _coins;
  // Whoever listens may fail, which a destructor can't bear.
  guarded("coins that have landed", [] { EventManager::Instance().TriggerEvent(EventKeys::MoneyChanged); });
}

int countedCoins() {
  // With 30 left in the profile and 100 still flying, this gives 0 rather than -70.
  return std::max(0, ProfileManager::Instance().getMoney() - uncounted);  // some may have been spent meanwhile
}

Ref<CoinController> CoinController::CreateCoinController(Object& parent) { return createBar(parent); }

// Puts a bar without energy over the home one for 1.6 seconds and lets flights land on it
// meanwhile.
void CoinController::CreateAdBreakCoinNode() {
  Ref<CoinController> bar = createBar(*UIManager::Instance()->_tipsNode);
  if (!bar) return;
  bar->showEnergyRoot(false);
  bar->coverHome();
  bar->ChangeCoinNode();
  after(AdBreakSeconds, [bar] {
    if (bar) destroy(&bar->object());
  });
}

// Lines up with the home bar if that can be seen, otherwise with the top bar in `landings`. This
// must happen before `ChangeCoinNode`, after which the top bar is this one.
void CoinController::enabled() {
  if (coversBelow && homeLandings.coins && homeLandings.coins->isActiveInTree())
    coverHome();
  else if (coversBelow && !landings.empty() && landings.back() && landings.back() != this)
    coverBar(*landings.back());
  if (_hiddenTitle) _hiddenTitle->setActive(false);
  if (changeCoinEffect) ChangeCoinNode();
}

void CoinController::disabled() {
  // Comes first for two reasons: this bar must be out of the list, or it would count as still
  // hiding the title, and empty references are dropped, which the check below would follow.
  ResetCoinNode();
  auto hidesIt = [this](const Ref<CoinController>& bar) { return bar->_hiddenTitle == _hiddenTitle; };
  if (_hiddenTitle && std::ranges::none_of(landings, hidesIt)) _hiddenTitle->setActive(true);
}

// Puts the bar in the place of `title`, at its size. If the bar isn't active yet, the title stays
// until `enabled` hides it.
void CoinController::standInFor(const Ref<Object>& title) {
  _hiddenTitle = title;
  if (!title) return;
  if (object().isActiveInTree()) title->setActive(false);
  const Object& bar = *coinRoot->parent();
  const float size = title->worldScale().x / bar.worldScale().x;
  const glm::vec3 middle = bar.toLocal(title->position());
  // Taken before the loop moves either root. Without energy it is 0, which puts the coins right in
  // the middle.
  const glm::vec3 apart =
      energyRoot->isActive() ? coinRoot->localPosition() - energyRoot->localPosition() : glm::vec3(0);
  // Each root goes half the scaled distance to its side: 200 apart at a size of 0.5 puts the coins
  // at +50 and the energy at -50 from the middle.
  for (const auto& [root, side] : {std::pair(coinRoot, 0.5f), {energyRoot, -0.5f}}) {
    root->setLocalPosition(middle + side * size * apart);
    root->setLocalScale(size);
  }
}

/// The same bar is larger on some screens than on others.
void CoinController::coverBar(const CoinController& below) {
  for (const auto& [own, other] : {std::pair(coinRoot, below.coinRoot), {energyRoot, below.energyRoot}}) {
    own->setPosition(other->position());
    // Divides by the parent's scale to get the same size in the world: 1.5 under a parent of 0.5
    // needs a local 3.
    own->setLocalScale(other->worldScale().x / own->parent()->worldScale().x);
  }
}

void CoinController::coverHome() {
  for (const auto& [own, usual] : {std::pair(coinRoot, homeLandings.coins), {energyRoot, homeLandings.energy}}) {
    if (usual) own->setPosition(usual->parent()->position());
  }
}

void CoinController::init() {
  // A second call would add the listeners and the timer again.
  if (std::exchange(_inited, true)) return;
  EventManager::Instance().AddListener(EventKeys::MoneyChanged, this, &CoinController::onMoneyChanged);
  EventManager::Instance().AddListener(EventKeys::EnergyChanged, this, &CoinController::onEnergyChanged);
  // The energy part holds translated text, so a new language refreshes it like a change of energy.
  EventManager::Instance().AddListener(EventKeys::LanguageChanged, this, &CoinController::onEnergyChanged);
  // Without animation, as `originMoney` has no shown number to count from yet.
  refreshMoney(false);
  refreshEnergy();
  every(this, 1, [this] { refreshTime(); });
}

// Energy is shown only if at least one item gives it, for a time or by number; an empty list hides
// it.
void CoinController::setItems(const std::vector<Item>& items) {
  showEnergyRoot(std::ranges::any_of(items, [](const Item& item) {
    return item.itemType == ItemType::Energy || item.itemType == ItemType::UnlimitedEnergy;
  }));
}

void CoinController::refreshMoney(bool anim) {
  int money = countedCoins();
  if (anim) {
    EffectManager::Instance()->showNumChangeAnim(moneyLabel, originMoney, money);
  } else {
    moneyLabel->setText(Util::toThreeParts(money));
  }
  // Keeps the number now shown, from which the next animation counts.
  originMoney = money;
}

void CoinController::refreshEnergy() {
  ProfileManager& profile = ProfileManager::Instance();
  int64_t now = TimeUtil::getTimeStampSecond(), start = 0, end = 0;
  profile.getUnlimitedEnergyTime(start, end);
  bool unlimited = profile.isInUnlimitedEnergy();
  unlimitedNode->setActive(unlimited);
  energyLabel->object().setActive(!unlimited);
  energyTimeLabel->object().setActive(!unlimited);
  // Unlimited energy replaces the number, the timer and the plus button with its own countdown, so
  // the rest is skipped.
  if (unlimited) {
    energyAddNode->setActive(false);
    return unlimitedTimeLabel->setText(TimeUtil::getLetterTime(end - now));
  }
  energyLabel->setText(std::to_string(profile.getEnergy()));
  bool full = profile.getEnergy() >= profile.energyMax;
  energyAddNode->setActive(!full);
  if (full) {
    energyTimeLabel->setText(LocaleManager::L(EnumTextKey::energy_full));
  } else if (int64_t next = profile.getNextEnergyTime(); now < next) {
    energyTimeLabel->setText(TimeUtil::getLetterTime(next - now));
  }
}

/// Nobody goes shopping while coins fly: the shop would open over them.
static bool areCoinsFlying() { return bool(UIManager::Instance()->_tipsNode->getBelow<CoinFlight>()); }

void CoinController::onClickAddMoney() {
  if (askForCoins && !areCoinsFlying()) askForCoins();
}

void CoinController::onClickAddEnergy() {
  ProfileManager& profile = ProfileManager::Instance();
  // Asks the profile again at the moment of the tap: with full or unlimited energy there is
  // nothing to add.
  if (profile.getEnergy() >= profile.energyMax || profile.isInUnlimitedEnergy()) return;
  if (askForEnergy && !areCoinsFlying()) askForEnergy();
}

// --- the place to which rewards fly ---

namespace {

void landOnLastBar() {
  // Empty references must go first, since the last entry is followed below without a check.
  std::erase_if(landings, [](const Ref<CoinController>& bar) { return !bar; });
  auto effects = EffectManager::Instance();
  if (!effects) return;  // the game is ending
  effects->coinNode = landings.empty() ? nullptr : landings.back()->coinNode;
  effects->energyNode = landings.empty() ? nullptr : landings.back()->energyNode;
}

}  // namespace

void CoinController::ChangeCoinNode() {
  // Removing it first avoids a double entry and brings a bar already listed to the top: with A and
  // B listed, a call on A gives B, A.
  std::erase(landings, Ref(this));
  landings.push_back(this);
  landOnLastBar();
}

void CoinController::ResetCoinNode() {
  // Taking away a lower bar leaves the target as it was; taking away the top one sends flights to
  // the bar below, or nowhere if none is left.
  std::erase(landings, Ref(this));
  landOnLastBar();
}
