/*
 * Declares the page on which a picture and a frame are tried on, and the items that fill its two
 * lists. Both classes pass their nodes and click handlers by name to a visitor, through fields and
 * methods, so a renamed string or member has to be matched wherever the names are bound.
 */
#pragma once

#include "engine/canvas/scroll_view.h"
#include "ui/core/popup_base.h"
#include "ui/widgets/portrait.h"

// Declared ahead, because AvatarItem refers to the controller while the controller keeps lists of
// AvatarItem.
class AvatarController;

/// One picture or one frame of the wardrobe.
class AvatarItem : public Component {
 public:
  enum class Type { Avatar = 1, Frame = 2 };
  Ref<Object> selectNode, lockNode, timeNode, newNode, blank;
  Ref<Image> avatarImage;
  Ref<Shine> shinyEffect;
  template <class F>
  void fields(F& f) {
    f("selectNode", selectNode), f("lockNode", lockNode), f("timeNode", timeNode), f("newNode", newNode);
    f("blank", blank), f("avatarImage", avatarImage), f("shinyEffect", shinyEffect);
  }
  template <class F>
  void methods(F& f) {
    f("onClick", &AvatarItem::onClick);
  }
  void init(int newId, AvatarController& controller, Type type);
  // Compares the number alone and not the type, so a picture must be given a picture's id and a
  // frame a frame's. Item 3 shows its mark for selectId 3 and hides it for 4.
  void setSelect(int selectId) { selectNode->setActive(selectId == id); }
  void onClick();
  int id = 0;

 private:
  // The type counts as well: a picture with the same number is no pass frame.
  bool isPassFrame() const { return _type == Type::Frame && id == AvatarFrame::PassFrame; }
  Ref<AvatarController> _controller;
  Type _type = Type::Avatar;
};

/// The player's own page: a picture, a frame and a name. What is tried on here is worn only when it is saved.
class AvatarController : public BasePopup {
 public:
  Ref<AvatarIcon> avatarIcon;
  Ref<AvatarFrame> avatarFrame;
  Ref<Label> nameLabel;
  Ref<ScrollView> avatarScroll, frameScroll;
  Ref<Object> tabAvatar, tabFrame, tabAvatar2, tabFrame2, btnChangeName;
  template <class F>
  void fields(F& f) {
    f("avatarIcon", avatarIcon), f("avatarFrame", avatarFrame), f("nameLabel", nameLabel);
    f("avatarScroll", avatarScroll), f("frameScroll", frameScroll), f("tabAvatar", tabAvatar), f("tabFrame", tabFrame);
    f("tabAvatar2", tabAvatar2), f("tabFrame2", tabFrame2), f("btnChangeName", btnChangeName);
  }
  template <class F>
  void methods(F& f) {
    // Adds the base popup's handlers to the ones below; without this call their names would be
    // missing here.
    BasePopup::methods(f);
    f("onClickSave", &AvatarController::onClickSave), f("onClickChangeName", &AvatarController::onClickChangeName);
    f("onClickTabAvatar2", &AvatarController::onClickTabAvatar2);
    f("onClickTabFrame2", &AvatarController::onClickTabFrame2);
  }

  static void createAndPopup(bool guideFirst, std::function<void()> callback);
  void Open() override;
  void onClose() override;
  void onChangeName();
  void onSelectAvatar(int avatarId);
  void onSelectFrame(int frameId);
  void onClickSave();
  void onClickChangeName();
  void onClickTabAvatar2() { showTab(0); }
  void onClickTabFrame2() { showTab(1); }
  int frameId() const { return _frameId; }

 private:
  // Index 0 stands for the pictures and 1 for the frames, as the two tab handlers pass it.
  void showTab(int index);
  void showPreview();
  void rememberOldFrame() const;
  std::vector<Ref<AvatarItem>> fill(ScrollView& view, const std::vector<int>& ids, AvatarItem::Type type, int shownId);

  int _avatarId = 0, _frameId = 0, _oldFrameId = 0;
  std::vector<Ref<AvatarItem>> _avatarItemList, _frameItemList;
};
