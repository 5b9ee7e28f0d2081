/*
 * Offers to continue a lost level and, if the player declines, settles the loss and opens
 * LevelFailedController. Coins, purchases and the automatic revive meet in reviveForCoins, which
 * revives and records through goOn; a rewarded ad goes through activeRevive and is recorded in
 * onFree. refresh sets the price, tips and buttons from the revives already used. onClose shows
 * the warnings one tap at a time before endLevel.
 */
#include "puzzle/screens/revive_controller.h"

#include "ads/ad_manager.h"
#include "analytics/log_manager.h"
#include "assets/locale_manager.h"
#include "assets/table_manager.h"
#include "engine/store/store.h"
#include "foundation/device_helper.h"
#include "foundation/event_params.h"
#include "profile/owed_reward.h"
#include "profile/profile_manager.h"
#include "puzzle/screens/encourage_content.h"
#include "puzzle/screens/encourage_tips.h"
#include "puzzle/screens/level_failed_controller.h"
#include "puzzle/screw_game.h"
#include "puzzle/settle_level.h"
#include "shop/store_manager.h"
#include "shop/store_popup_controller.h"
#include "ui/core/audio_manager.h"
#include "ui/core/effect_manager.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/tips.h"

void ReviveController::createAndPopup(const std::string& reviveDes) {
  // A revive already paid for goes on at once, without the popup.
  if (ScrewGame::Instance()->isRevivePaid()) return goOn(reviveDes);
  // While the popup is open a second call is dropped, and the first reviveDes stays.
  if (UIManager::Instance()->ExistsUI<ReviveController>()) return;
  UIManager::Instance()->OpenPopup<ReviveController>([&](ReviveController& popup) { popup._reviveDes = reviveDes; });
}

void ReviveController::Open() {
  logicCanCloseFlag = false;
  UIPopupBase::Open();
  EventManager& events = EventManager::Instance();
  events.AddListener(EventKeys::OnPurchaseFinish, this, &ReviveController::onPurchaseFinish);
  events.AddListener(EventKeys::OnPurchaseAnimOver, this, &ReviveController::onPurchaseAnimOver);
  events.AddListener(EventKeys::BattlePassBuyOver, this, &ReviveController::onPassBought);
  events.AddListener(EventKeys::AutoAddBoxOrRevive, this, &ReviveController::onAutoRevive);
  _isOpen = true;
  AudioManager::Instance().playSound(AudioNames::LevelFail);
  refresh();
  // Close pops this scene again; the two must stay paired.
  StoreManager::Instance().pushLogicScene("revive");
  // A twentieth of a second is enough to count as a long press, so peeking starts almost at the
  // touch.
  buttonExt->setLongClickTime(0.05f);
  buttonExt->longClickEvent.add([self = Ref(this)] { self->peek(true); });
  buttonExt->longClickCancelEvent.add([self = Ref(this)] { self->peek(false); });
  // This button and the coins stay hidden until ShowOver.
  buttonExt->object().setActive(false);
  coinController->hide();
}

void ReviveController::ShowOver() {
  BasePopup::ShowOver();
  // If Close came first, the coins and the button must not appear again.
  if (!_isOpen) return;
  coinController->show();
  buttonExt->object().setActive(true);
}

void ReviveController::refresh() {
  auto game = ScrewGame::Instance();
  int count = 0;
  TableManager::getGameConfig().getItemPrice(ItemType::Revive, ProfileManager::Instance().isPayer(), _price, count);
  _totalReviveTimes = LogManager::Instance().getLevelReviveTimes();
  // A price of 500 after two revives becomes 500 + 100 * 2 = 700. onRevive charges this same
  // _price, so label and cost agree.
  if (ReviveIncreaseCoins) _price += 100 * _totalReviveTimes;
  for (const Ref<Label>& label : {priceLabel, priceLabel2}) label->setText(std::to_string(_price));

  bool addsBox = game->HasExtraBox();
  // Just one of the three tips is shown. The box goes first; the hole needs rising prices, at
  // least two revives used and room for a hole; otherwise the cleaning tip stays.
  bool addsHole = !addsBox && ReviveIncreaseCoins && _totalReviveTimes > 1 && game->CanAddOneHole();
  tips_addbox->setActive(addsBox);
  tips_clean->setActive(!addsBox && !addsHole);
  tips_clean2->setActive(addsHole);

  refreshButtons();
  failNode->setActive(true);
  tipNode->setActive(false);
  warnings->build();
  const TableGameConfig& config = TableManager::getGameConfig();
  packs->show(config.revive_pack, config.revive_pack_paid, "revive", *this);
  showEncouragement();
}

void ReviveController::refreshButtons() {
  constexpr int NoLimit = 9999;
  const RewardedAdInfo& ads = AdManager::Instance().rewardedAdInfo;
  LogManager& record = LogManager::Instance();
  int used = record.getLevelReviveTimes();
  // With a shared limit, ads watched for a box use up free revives as well: limit 2, one revive
  // and one box ad make 2 < 2, so none is left.
  if (ads.revive_addbox_shared_limit) used += record.getAdPlayCountWithItemType(ItemType::AddBox);
  int limit = TableManager::getGameConfig().video_revives;
  // A negative limit counts as 9999, and 0 gives no free revive. Coins for an ad are offered only
  // once free revives are used up, and the pay button only when neither ad is on offer.
  bool freeRevive = used < (limit < 0 ? NoLimit : limit), coinsForAd = !freeRevive && ads.revive_window_coins_enabled;
  payNode->setActive(!freeRevive && !coinsForAd);
  adNode->setActive(freeRevive || coinsForAd);
  adReviveNode->setActive(freeRevive);
  adCoinNode->setActive(coinsForAd);
  if (coinsForAd) adCoinLabel->setText(ads.getReviveWindowCoinsText());
}

void ReviveController::showEncouragement() {
  ProfileManager& profile = ProfileManager::Instance();
  const auto& rows = TableManager::getEncourageContent().level_revive;
  int level = profile.getCurLevel();
  bool shown =
      EncourageTipsController::showsTexts() && level >= EncourageTipsController::openTextLevel && !rows.empty();
  text_encourage->object().setActive(shown);
  if (!shown) return;
  if (DeviceHelper::Instance()->IsPad()) {
    Object& text = text_encourage->object();
    // The shift starts from the current position, so this may run only once for each popup; a
    // second call would take off another 30.
    text.setAnchoredPosition(text.anchoredPosition() - glm::vec2(0, 30));
  }
  // A stored pick is used again while it still fits the level and rows; otherwise a new one is
  // drawn and stored, so the text stays the same from one popup to the next.
  auto pick = EncouragePick::stored(profile.getEncourgeReviveContent(), level, rows);
  if (!pick) {
    pick = EncouragePick::draw(level, rows);
    profile.setEncourgeReviveContent(pick->store(level));
  }
  text_encourage->setText(pick->text(rows));
}

// --- going on ---

void ReviveController::activeRevive() {
  // Nothing is recorded here; onFree adds the ad revive itself.
  ScrewGame::Instance()->Revive(_reviveDes, _totalReviveTimes);
  Close();
}

void ReviveController::goOn(const std::string& reviveDes) {
  auto game = ScrewGame::Instance();
  LogManager& record = LogManager::Instance();
  // Static, so createAndPopup can use it without a popup. Revive gets the count before this revive
  // is added to the record.
  game->Revive(reviveDes, record.getLevelReviveTimes());
  record.addReviveTimes(game->play().countMoved(), game->play().countScrews());
}

void ReviveController::reviveForCoins() {
  // Purchase, pass and automatic revive events all end here; the first one closes the popup, and
  // later ones must not revive again.
  if (isClosing()) return;
  goOn(_reviveDes);
  Close();
}

void ReviveController::onRevive() {
  // isClosing is tested before paying, because reviveForCoins would do nothing in a closing popup
  // and the coins would be gone. The flag stops a second tap from paying twice.
  if (isClosing() || std::exchange(_onceFlag, true)) return;
  if (ProfileManager::Instance().getMoney() < _price) {
    // Cleared so that the player can tap again after a visit to the store.
    _onceFlag = false;
    return StorePopupController::createAndPopup({});
  }
  ProfileManager::Instance().costMoney(_price, "revive", "");
  reviveForCoins();
}

void ReviveController::onFree() {
  AdManager& ads = AdManager::Instance();
  if (!ads.isRVReady(AdManager::RewardAdType::Revive))
    return TipsController::showBlackTips(EnumTextKey::ad_initializing, adReviveBtn->object().position());
  // The price is copied at the tap because the popup may be gone when the ad ends.
  ads.showRewardVideo(
      AdManager::RewardAdType::Revive,
      [self = Ref(this), price = _price](bool rewarded) {
        if (!rewarded) return;
        // Told when the level has ended, or goes on for coins: the player has what a revive costs.
        if (!self || self->isClosing()) return OwedReward({{ItemType::Coin, price}}, "ad_revive").give();
        self->activeRevive();
        const LevelPlay& level = ScrewGame::Instance()->play();
        LogManager::Instance().addAdReviveTimes(level.countMoved(), level.countScrews());
      },
      "");
}

void ReviveController::onClickAd() {
  constexpr const char* Reason = "revive_reward_coins";
  AdManager& ads = AdManager::Instance();
  if (!ads.isRVReady(AdManager::RewardAdType::revive_reward_coins))
    return TipsController::showBlackTips(EnumTextKey::ad_initializing, adCoinNode->position());
  // The reward is coins, not a revive: the popup stays open and the player still has to pay. The
  // callback doesn't touch the popup, so the coins come even if it has closed.
  ads.showRewardVideo(
      AdManager::RewardAdType::revive_reward_coins,
      [](bool rewarded) {
        if (!rewarded) return;
        int coins = AdManager::Instance().rewardedAdInfo.getReviveWindowCoins();
        EffectManager::Instance()->coinFlyEffect(coins, 0, {}, Reason, "");
      },
      Reason);
}

void ReviveController::onPurchaseAnimOver(const PurchaseEventParam& purchase) {
  // This pack revives only after the purchase animation, while onPurchaseFinish has already taken
  // it off the list.
  if (productKeyOf(purchase.productId) == "failoffer") reviveForCoins();
}

void ReviveController::onPurchaseFinish(const PurchaseEventParam& purchase) {
  packs->remove(productKeyOf(purchase.productId));
}

void ReviveController::onPassBought(const CommonStringParam& place) {
  // A pass bought from this popup revives the level; bought elsewhere, it only leaves the list of
  // packs.
  place.param == "revive" ? reviveForCoins() : packs->remove("pass");
}

// --- giving up ---

/// One step for each tap; a step with nothing to show falls through to the next.
void ReviveController::onClose() {
  // With losses and a pass to show, the first tap shows the losses, the second the pass and the
  // third ends the level. With neither, the first tap ends it.
  switch (_checkStep) {
    case 0:
      _checkStep = 1;
      if (warnings->_showCollect) {
        failNode->setActive(false);
        tipNode->setActive(true);
        return warnings->showLosses();
      }
      [[fallthrough]];
    case 1:
      _checkStep = 2;
      if (warnings->_passEnough || warnings->_collectEnough) {
        failNode->setActive(false);
        tipNode->setActive(true);
        // The label belongs with the pass and is hidden for the section; it may also be absent.
        if (!warnings->_passEnough && contentLabel) contentLabel->setActive(false);
        return warnings->_passEnough ? warnings->showPass() : warnings->showSection();
      }
      [[fallthrough]];
    default:
      break;
  }
  if (!AdManager::Instance().interLocationCapInfo.Interstitial_cap_on_fail_enabled) return endLevel();
  AdManager::Instance().checkShowInterstitial(
      [self = Ref(this)](bool) {
        if (self && !self->isClosing()) self->endLevel();
      },
      "level_fail");
}

void ReviveController::endLevel() {
  // The loss must be settled first: LevelFailedController leaves the level at once when its popup
  // can't open.
  settleLostLevel(LevelLoss::Failed);
  LevelFailedController::createAndPopup();
  Close();
}

void ReviveController::Close() {
  // A second call would pop a logic scene that this popup did not push.
  if (isClosing()) return;
  _isOpen = false;
  coinController->hide();
  BasePopup::Close();
  StoreManager::Instance().popLogicScene();
}

/// While the button is held the level can be seen through the popup, and other fingers reach neither.
void ReviveController::peek(bool through) {
  constexpr float Seconds = 0.2f;
  // A finger lifted after closing has begun must not bring the mask back.
  if (!_isOpen || !maskController) return;
  through ? maskController->Show(0, Seconds) : ShowMask();
  rootNode->alpha = through ? 0 : 1;
  rootNode->takesInput = !through;
}
