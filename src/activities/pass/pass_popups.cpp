/*
 * Runs the popups of the battle pass, from its start through offer and purchase to the payout at
 * its end. Those built on PassPopup share the time label and know the activity and the place they
 * were opened from. A close callback is handed on from popup to popup, so whatever waits for it
 * goes on after the last one. At the end windUpPass() decides what comes next: the chest of the
 * bank, whose closing calls it again, then the unclaimed steps, and with nothing left the activity
 * is finished.
 */
#include "activities/pass/pass_popups.h"

#include "activities/activity_entrance.h"
#include "activities/pass/level_has_extra_box.h"
#include "activities/pass/pass_main_popup.h"
#include "ads/ad_manager.h"
#include "assets/atlas_loader.h"
#include "assets/game_util.h"
#include "assets/locale_manager.h"
#include "assets/table_manager.h"
#include "engine/canvas/fade.h"
#include "engine/time/timers.h"
#include "foundation/event_params.h"
#include "foundation/util.h"
#include "profile/profile_manager.h"
#include "shop/store_manager.h"
#include "shop/store_popup_controller.h"
#include "ui/core/audio_manager.h"
#include "ui/core/effect_manager.h"
#include "ui/core/fly_effects.h"
#include "ui/core/home_landings.h"
#include "ui/widgets/portrait.h"
#include "ui/widgets/time_left.h"
#include "ui/widgets/tips.h"

namespace {

constexpr const char* ProductKey = "pass";

void showOwnPortrait(const Ref<Image>& picture) {
  auto atlas = AtlasLoader::Instance()->avatarAtlas;
  if (picture && atlas) picture->setSprite(atlas->find(format("avatar{0}", ProfileManager::Instance().getAvatarId())));
}

}  // namespace

// --- what they share ---

void PassPopup::Open() {
  UIPopupBase::Open();
  if (timeLabel) showLeftTime(*this, timeLabel, _activity);
  // A layout may lack decNode. One that has it and opens for "revive" needs both extra images too,
  // since they are used unchecked.
  if (!decNode) return;
  decNode->setActive(_openType == "revive");
  if (_openType != "revive") return;
  img_extra_box->setActive(levelHasExtraBox());
  img_extra_cleaner->setActive(!levelHasExtraBox());
  GameUtil::swingAnim(decNode);
}

// --- it begins ---

void BattlePassStartController::Open() {
  PassPopup::Open();
  _activity->setStatus(2);
}

// The callback moves on to the main popup, so this one no longer runs it. It has to be taken
// before Close(), and a second tap during the closing does nothing.
void BattlePassStartController::onClickStart() {
  if (isClosing()) return;
  if (_activity) _activity->openActivityMain(takeCloseCallback(), "auto");
  Close();
}

// --- it is offered ---

void BattlePassBuyController::createAndPopup(BattlePassActivity& activity, const std::string& openType) {
  UIManager::Instance()->CloseUI<BattlePassBuyController>();  // one that a won level has covered
  if (!isOnOffer(ProductKey)) return TipsController::showBlackTips(EnumTextKey::common_event_over);
  open<BattlePassBuyController>(activity, {}, openType);
}

void BattlePassBuyController::created() {
  PassPopup::created();
  EventManager& events = EventManager::Instance();
  events.AddListener(EventKeys::OnStoreUpdate, this, &BattlePassBuyController::onStoreUpdate);
  events.AddListener(EventKeys::OnPurchaseSuccess, this, &BattlePassBuyController::onPurchaseSuccess);
}

void BattlePassBuyController::Open() {
  PassPopup::Open();
  _noBanner = std::make_shared<NoBanner>();  // it would lie on the price
  BattlePassActivity::passBuyPlace = _openType;
  showName(*playerName, ProfileManager::Instance().getPlayerName());
  showOwnPortrait(avatarImage);
  // Called by hand as well as by the event, because the prices may have arrived before this popup
  // listened.
  onStoreUpdate();
  // The offer can run out while the popup stands open, so its time is checked every second. An
  // activity that is gone closes it as well.
  every(this, 1, [this] {
    if (!_activity || _activity->getLeftTime() < 1) closeWithEvent(*this);
  });
}

void BattlePassBuyController::onStoreUpdate() {
  GameUtil::refreshLocalizedPrice(*priceLabel, TableManager::getStoreItem(ProductKey));
}

void BattlePassBuyController::onBuy() { StoreManager::Instance().buyProduct(ProductKey); }

// The product is compared because buying something else must leave the offer open. Without a table
// row it stays open too.
void BattlePassBuyController::onPurchaseSuccess(const PurchaseEventParam& purchase) {
  const TableStoreItem* row = TableManager::getStoreItem(ProductKey);
  if (row && purchase.productId == row->id) Close();
}

// Both events go out before Close(), and isClosing() keeps a second tap from sending them again.
void BattlePassPurchaseOverController::onClose() {
  if (isClosing()) return;
  CommonStringParam place;
  place.param = _openType;
  EventManager::Instance().TriggerEvent(EventKeys::BattlePassBuyOver, place);
  EventManager::Instance().TriggerEvent(EventKeys::RefreshBattlePassRedDot);
  Close();
}

// --- what it brings ---

void BattlePassPurchaseRewardController::createAndPopup(std::function<void()> callback) {
  // The setup takes `callback` by reference, so it has to run before OpenPopup() returns.
  UIManager::Instance()->OpenPopup<BattlePassPurchaseRewardController>(
      [&](BattlePassPurchaseRewardController& popup) { popup.setCloseCallback(std::move(callback)); });
}

void BattlePassPurchaseRewardController::Open() {
  if (auto shop = UIManager::Instance()->FindUI<StorePopupController>()) shop->Close();
  logicCanCloseFlag = false;
  UIPopupBase::Open();
  showName(*nameLabel, ProfileManager::Instance().getPlayerName());
  showOwnPortrait(avatarImage);
  contentLabel->setAlpha(0);
  for (const Ref<Object>& node : {titleNode, passNode, textNode1, iconNode, boxNode, energyNode, tapNode})
    node->setLocalScale(0);
  for (const Ref<Object>& node : {iconNode, boxNode}) node->setLocalPosition({0, node->localPosition().y, 0});
  run(this, celebrate());
}

// The three headings take 0.2 seconds each, the icon and the box 1.7 to be read and 0.4 to move
// aside, the energy 1.7 and the tap hint 0.3. That makes 0.6 + 4.2 + 1.7 + 0.3 = 6.8 seconds until
// a tap counts.
Routine BattlePassPurchaseRewardController::celebrate() {
  AudioManager::Instance().playEffectSound(AudioNames::PASS_UNLOCK_POPUP);
  for (const Ref<Object>& node : {titleNode, passNode, textNode1}) {
    Util::popupAnim(node);
    co_await seconds(0.2);
  }
  struct Gift {
    Ref<Object> node;
    const char* textKey;
    float asideX;
  };
  const Gift gifts[] = {{iconNode, "glimmet_pass_golden", -220},
                        {boxNode, "glimmet_pass_bonus2", 220},
                        {energyNode, "glimmet_pass_max_lives", 0}};
  for (const Gift& gift : gifts) {
    contentLabel->setText(LocaleManager::L(gift.textKey));
    fade(contentLabel, 1, 0.33);
    Util::popupAnim(gift.node);
    AudioManager::Instance().playEffectSound(AudioNames::PASS_UNLOCK_POPUP_REWARD);
    co_await seconds(1.7);
    // An asideX of 0 marks the last gift, which keeps its place and its text. A gift listed after
    // it would not be shown.
    if (gift.asideX == 0) break;
    fade(contentLabel, 0, 0.2);
    co_await moveLocalX(gift.node, gift.asideX, 0.4);
  }
  Util::popupAnim(tapNode);
  co_await seconds(0.3);
  addScreenButton(object()).onClick.add([this] {
    if (!std::exchange(_leaves, true)) run(this, sendHome());
  });
}

/// The frame goes to the portrait, the energy to its counter, and the chest to where all goods go.
Routine BattlePassPurchaseRewardController::sendHome() {
  for (const Ref<Object>& node : {titleNode, passNode, textNode1, tapNode, Ref(&contentLabel->object())})
    scale(node, 0, 0.15);
  if (maskController) maskController->SetTransparent();
  // Without a landing place the gift's target is where it already is. The starts lie 0.15 seconds
  // apart, so the third gift has 1.15 seconds before Close() comes at 1.45.
  for (auto [gift, place] :
       {std::pair(iconNode, homeLandings.avatar), {energyNode, homeLandings.energy}, {boxNode, homeLandings.goods}}) {
    dartTo(sequence(gift), gift, place ? place->position() : gift->position(), 0.8, 0.5f, [] {});
    co_await seconds(0.15);
  }
  co_await seconds(1);
  Close();
}

// --- it is over ---

void BattlePassEndController::onClose() {
  if (isClosing()) return;
  if (_activity) windUpPass(*_activity, takeCloseCallback());
  Close();
}

// Pays one thing per call. The chest calls it again when closed, so claimBank() has to leave
// canCollectBonusCoins() false, or another chest would open. The popup of the unclaimed steps
// takes the callback itself and doesn't come back here.
void windUpPass(BattlePassActivity& activity, std::function<void()> callback) {
  if (activity.canCollectBonusCoins()) {
    const Ref<Object> icon = homeLandings.goods;
    return BattlePassBonusClaimController::createAndPopup(icon ? icon->position() : glm::vec3(3, 3, 0), activity,
                                                          std::move(callback));
  }
  if (!activity.getUnClaimRewardList().empty())
    return BattlePassUnClaimedRewardController::createAndPopup(activity, std::move(callback));
  activity.finishActivity();
  if (callback) callback();
}

/// From here on the steps are owed to the player himself, and the pass is done.
void BattlePassUnClaimedRewardController::createAndPopup(BattlePassActivity& activity, std::function<void()> callback) {
  std::shared_ptr<OwedReward> owed = activity.claimTheRest();
  UIManager::Instance()->OpenPopup<BattlePassUnClaimedRewardController>(
      [&](BattlePassUnClaimedRewardController& popup) {
        popup.take(std::move(owed));
        popup.setCloseCallback(std::move(callback));
      });
}

void BattlePassUnClaimedRewardController::Open() {
  RewardPopup::Open();
  Util::popupAnim(titleNode);
  Util::popupAnim(&tipsLabel->object());
  showRewards(0.5);
}

void BattlePassBonusClaimController::createAndPopup(glm::vec3 position, BattlePassActivity& activity,
                                                    std::function<void()> callback) {
  std::shared_ptr<OwedReward> owed = activity.claimBank();
  // The Ref tells whether the activity still exists when the chest closes. If not, the callback
  // runs all the same, so the chain doesn't stop.
  auto next = [pass = Ref(&activity), callback = std::move(callback)] {
    if (pass) return windUpPass(*pass, callback);
    if (callback) callback();
  };
  openChest<BattlePassBonusClaimController>({.from = position, .owed = std::move(owed), .closed = std::move(next)});
}

void BattlePassBonusClaimController::spill() {
  Ref<Object> counter = &coinRoot->object();
  counter->setActive(true);
  coinRoot->alpha = 0;
  counter->setLocalScale(0);
  const float height = counter->localPosition().y;
  fadeGroup(coinRoot, 1, 0.3);
  sequence(this)
      .append(scale(counter, 1.2f, 0.3))
      .join(moveLocalY(counter, height + 50, 0.3))
      .append(scale(counter, 1, 0.25))
      .join(moveLocalY(counter, height, 0.25));
  // Runs beside the pop, which takes 0.3 + 0.25 = 0.55 seconds. The count takes 0.8, and
  // readyToClaim() waits for its end. Fractions are cut off, so 250.7 shows as 250.
  tweenValue(0, storeItems[0].itemCount, 0.8,
             [self = Ref(this)](double coins) {
               if (self) self->coinLabel->setText(Util::toThreeParts(int64_t(coins)));
             })
      .owner(this)
      .onComplete([this] {
        sparkleAt(coinLabel->object().position());
        AudioManager::Instance().playEffectSound(AudioNames::JUNGLE_QUEST_STAR_EFFECT);
        readyToClaim();
      });
}

void BattlePassBonusClaimController::collect() {
  leaveStage();
  if (maskController) maskController->SetTransparent();
  // The coins are given in the effect's callback. It holds `owed` itself, so they are paid even if
  // the popup is gone by then.
  EffectManager::Instance()->coinFlyEffect(
      storeItems[0].itemCount, 0.15f,
      [self = Ref(this), owed = _owed] {
        owed->give();
        if (self) self->Close();
      },
      "", "", nullptr, false);
}
