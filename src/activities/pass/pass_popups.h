#pragma once

#include "activities/pass/battle_pass_activity.h"
#include "foundation/event_keys.h"
#include "ui/widgets/chest_popup.h"
#include "ui/widgets/reward_popup.h"

/// A popup about the pass, with the time that is left of it.
class PassPopup : public BasePopup {
 public:
  Ref<Label> timeLabel;
  Ref<Object> decNode, img_extra_box, img_extra_cleaner;  ///< what the purchase adds to a level that is lost
  template <class F>
  void fields(F& f) {
    f("timeLabel", timeLabel, Presence::WhenSet), f("decNode", decNode, Presence::WhenSet);
    f("img_extra_box", img_extra_box, Presence::WhenSet);
    f("img_extra_cleaner", img_extra_cleaner, Presence::WhenSet);
  }
  void Open() override;

 protected:
  template <class T>
  static void open(BattlePassActivity& activity, std::function<void()> callback, const std::string& openType = {}) {
    UIManager::Instance()->OpenPopup<T>([&](T& popup) {
      popup._activity = &activity;
      popup._openType = openType;
      popup.setCloseCallback(std::move(callback));
    });
  }
  Ref<BattlePassActivity> _activity;
  std::string _openType;
};

/// A new pass begins.
class BattlePassStartController : public PassPopup {
 public:
  template <class F>
  void methods(F& f) {
    PassPopup::methods(f);
    f("onClickStart", &BattlePassStartController::onClickStart);
  }
  static void createAndPopup(BattlePassActivity& activity, std::function<void()> callback) {
    open<BattlePassStartController>(activity, std::move(callback));
  }
  void Open() override;
  void onClickStart();
};

/// What the golden side brings, and its price.
class BattlePassBuyController : public PassPopup {
 public:
  Ref<Label> priceLabel, playerName;
  Ref<Image> avatarImage;
  template <class F>
  void fields(F& f) {
    PassPopup::fields(f);
    f("priceLabel", priceLabel), f("playerName", playerName), f("avatarImage", avatarImage);
  }
  template <class F>
  void methods(F& f) {
    PassPopup::methods(f);
    f("onBuy", &BattlePassBuyController::onBuy);
  }
  static void createAndPopup(BattlePassActivity& activity, const std::string& openType);
  void created() override;
  void Open() override;
  void onBuy();

 private:
  void onStoreUpdate();
  void onPurchaseSuccess(const PurchaseEventParam& purchase);

  std::shared_ptr<class NoBanner> _noBanner;
};

/// It is bought.
class BattlePassPurchaseOverController : public PassPopup {
 public:
  static void createAndPopup(BattlePassActivity& activity, const std::string& openType) {
    open<BattlePassPurchaseOverController>(activity, {}, openType);
  }
  void onClose() override;
};

/// It is over. What is still owed follows.
class BattlePassEndController : public PassPopup {
 public:
  static void createAndPopup(BattlePassActivity& activity, std::function<void()> callback) {
    open<BattlePassEndController>(activity, std::move(callback));
  }
  void onClose() override;
};

/// Shows one after the other what the golden side brings, and sends it to its places.
class BattlePassPurchaseRewardController : public UIPopupBase {
 public:
  Ref<Object> titleNode, passNode, textNode1, iconNode, boxNode, energyNode, tapNode;
  Ref<Label> nameLabel, contentLabel;
  Ref<Image> avatarImage;
  template <class F>
  void fields(F& f) {
    f("titleNode", titleNode), f("passNode", passNode), f("textNode1", textNode1), f("iconNode", iconNode);
    f("boxNode", boxNode), f("energyNode", energyNode), f("tapNode", tapNode), f("nameLabel", nameLabel);
    f("contentLabel", contentLabel), f("avatarImage", avatarImage);
  }
  static void createAndPopup(std::function<void()> callback);
  void Open() override;

 private:
  Routine celebrate();
  Routine sendHome();
  bool _leaves = false;
};

/// Pays the steps that were reached but not claimed.
class BattlePassUnClaimedRewardController : public RewardPopup {
 public:
  Ref<Object> titleNode;
  template <class F>
  void fields(F& f) {
    RewardPopup::fields(f);
    f("titleNode", titleNode);
  }
  static void createAndPopup(BattlePassActivity& activity, std::function<void()> callback);
  void Open() override;
};

/// The bank opens, and its coins are counted.
class BattlePassBonusClaimController : public ChestPopup {
 public:
  Ref<CanvasGroup> coinRoot;
  Ref<Label> coinLabel;
  template <class F>
  void fields(F& f) {
    ChestPopup::fields(f);
    f("coinRoot", coinRoot), f("coinLabel", coinLabel);
  }
  static void createAndPopup(glm::vec3 position, BattlePassActivity& activity, std::function<void()> callback);

 private:
  void spill() override;
  void collect() override;
};

/// Pays what is left of a pass that is over: first the bank, then the steps. `from`: where the bank flies in.
void windUpPass(BattlePassActivity& activity, std::function<void()> callback);
