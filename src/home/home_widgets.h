#pragma once

#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/text/label.h"
#include "ui/widgets/portrait.h"

/// One of the next levels on the home screen's strip.
class StageCell : public Component {
 public:
  Ref<Image> img_green, img_gray;
  std::vector<Ref<Label>> text_level;  ///< for a normal, a hard and a later normal level
  template <class F>
  void fields(F& f) {
    f("img_green", img_green), f("img_gray", img_gray), f("text_level", text_level);
  }
  void setHard(int difficult);
  void isCurrent(bool isCur);
  void setStage(int stage);

 private:
  void showLabel(size_t shown);
  bool _isHard = false;
};

/// The player's portrait, with a badge for what is new in the wardrobe.
class AvatarNodeController : public Component {
 public:
  Ref<AvatarIcon> avatarIcon;
  Ref<AvatarFrame> avatarFrame;
  Ref<Object> avatarMarkNode;
  Ref<Label> avatarMarkLabel;
  template <class F>
  void fields(F& f) {
    f("avatarIcon", avatarIcon), f("avatarFrame", avatarFrame), f("avatarMarkNode", avatarMarkNode);
    f("avatarMarkLabel", avatarMarkLabel);
  }
  template <class F>
  void methods(F& f) {
    f("onClickAvatar", &AvatarNodeController::onClickAvatar);
  }
  void created() override;
  void start() override { refreshAvatar(); }
  void refreshAvatar();
  void refreshAvatarMark();
  void onClickAvatar();

 private:
  void onAvatarChanged() { refreshAvatar(); }
};
