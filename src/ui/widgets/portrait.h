#pragma once

#include "engine/animation/animator.h"
#include "engine/canvas/image.h"
#include "engine/canvas/shine.h"
#include "engine/text/label.h"
#include "foundation/singleton.h"

/// Pictures of portraits and frames; what has none looks like the first.
class AvatarHelper : public Singleton<AvatarHelper> {
 public:
  static std::shared_ptr<const Sprite> getAvatarSprite(int avatarId);
  static std::shared_ptr<const Sprite> getAvatarFrame(int frameId);
};

/// A name too long for its label ends where the room does.
void showName(Label& label, const std::string& name);

/// A player's picture. Those that were won move.
class AvatarIcon : public Component {
 public:
  static constexpr int FirstMoving = 13;
  Ref<Image> avatarImage;
  Ref<Animator> movement;  ///< of a card and a figure in front of it
  bool autoInit = true;
  int showId = 0;  ///< 0: the player's own
  template <class F>
  void fields(F& f) {
    f("avatarImage", avatarImage), f("movement", movement), f("autoInit", autoInit), f("showId", showId);
  }
  /// The player's own at first.
  static Ref<AvatarIcon> createAvatarIcon(Object& parent);
  /// Covers the still picture of a portrait that can move; the others stay as they are.
  static void enliven(Image& picture, int avatarId);
  void created() override;
  void refreshAvatar(int avatarId);

 private:
  int _avatarId = -1;
};

/// The frame around it. Those that were won shine.
class AvatarFrame : public Component {
 public:
  static constexpr int PassFrame = 4001, FirstWon = 12;
  Ref<Image> frameImage;
  Ref<Shine> shinyEffect;
  int showId = 0;  ///< 0: none yet
  template <class F>
  void fields(F& f) {
    f("frameImage", frameImage), f("shinyEffect", shinyEffect), f("showId", showId);
  }
  /// `passActiveId`: of the pass that its owner has paid for, or 0.
  void setFrameId(int frameId, int passActiveId, bool isSetNativeSize);
  void start() override;
  static void shine(Shine& shine, int frameId);

  // --- not called by this game, but open to whoever builds on it ---
  static Ref<AvatarFrame> createAvatarFrame(Object& parent);

 private:
  int _frameId = -1;
};

/// A player's name in the colour that it has earned.
class PlayerName : public Component {
 public:
  Ref<Label> label;
  Ref<Shine> shinyEffect;
  Colour selfColor = Colour::fromText("#287416"), otherColor = Colour::fromText("#9d5326"),
         passColor = Colour::fromText("#ffda0b");
  template <class F>
  void fields(F& f) {
    f("label", label), f("shinyEffect", shinyEffect), f("selfColor", selfColor), f("otherColor", otherColor);
    f("passColor", passColor);
  }
  void setName(const std::string& playerName, int activePassId, bool isSelf, int nameColor = 0);

  // --- not called by this game, but open to whoever builds on it ---
  void enableActiveShinyEffect(bool enable);

 private:
  bool _activeShiny = false;
};
