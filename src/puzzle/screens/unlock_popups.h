/*
 * Three popups, each put up through a static function that takes a callback, and each with its own
 * Open. Their scene references are public and pass through the fields templates, which hand every
 * one to a visitor under a string key, so a key has to change together with whatever else uses it.
 * What a popup is about stays in private members.
 */
#pragma once

#include "assets/level_tables.h"
#include "engine/canvas/image.h"
#include "engine/text/label.h"
#include "foundation/item.h"
#include "ui/core/popup_base.h"
#include "ui/core/touch_lock.h"

/// Warns of a hard level for a moment.
class DifficultShowController : public UIHighestPopupBase {
 public:
  Ref<Object> hardNode, superHardNode;
  template <class F>
  void fields(F& f) {
    f("hardNode", hardNode), f("superHardNode", superHardNode);
  }
  static Ref<DifficultShowController> createAndPopup(int hardType, std::function<void()> callback);
  void Open() override;

 private:
  int _hardType = 0;
};

/// Introduces something new in the levels.
class ElementUnlockController : public UIPopupBase {
 public:
  Ref<Label> titleLabel, contentLabel;
  Ref<Image> elementImg;
  std::shared_ptr<const Atlas> elementAtlas;
  template <class F>
  void fields(F& f) {
    f("titleLabel", titleLabel), f("contentLabel", contentLabel), f("elementImg", elementImg);
    f("elementAtlas", elementAtlas);
  }
  static void CreateAndPopup(const TableElementItem& elementItem, std::function<void()> callback);
  void Open() override;
  void onClose() override;

 private:
  // Held by value, so the popup does not depend on the lifetime of the item that CreateAndPopup
  // takes by reference.
  TableElementItem _elementItem;
};

/// Introduces a booster, which then flies into its button.
class BoosterUnlockController : public UIPopupBase {
 public:
  Ref<Label> titleLabel, contentLabel;
  Ref<Object> addHoleNode, cleanerNode, hammerNode, rocketNode, animNode, rootNode, boosterNode;
  template <class F>
  void fields(F& f) {
    f("titleLabel", titleLabel), f("contentLabel", contentLabel), f("addHoleNode", addHoleNode);
    f("cleanerNode", cleanerNode), f("hammerNode", hammerNode), f("rocketNode", rocketNode), f("animNode", animNode);
    f("rootNode", rootNode), f("boosterNode", boosterNode);
  }
  static void createAndPopup(ItemType itemType, std::function<void()> callback);
  void Open() override;
  void onClose() override;

 private:
  ItemType _boosterType{};
  float initScale = 1;
  // Empty until a lock is put in: the lock can begin later than the popup, and ends with it at the
  // latest.
  std::optional<TouchLock> _leaving;
};
