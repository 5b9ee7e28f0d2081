#pragma once

#include "engine/animation/animator.h"

/// The show of a booster that is already paid for. What it does comes in the middle of it, or when the game is left.
class BoosterAnim : public Component {
 public:
  void land() {
    if (auto effect = std::exchange(_effect, {})) effect();
  }

 protected:
  std::function<void()> _effect;
};

/// Swings at a piece; the callback comes with the strike.
class HammerAnim : public BoosterAnim {
 public:
  static void CreateHammerAnim(glm::vec3 targetPos, const Ref<Object>& parent, std::function<void()> callback);

 private:
  Routine PlayAnim(glm::vec3 targetPos);
};

/// Flies from its button to the end of the tray and opens one more hole there.
class DrillAnim : public BoosterAnim {
 public:
  Ref<Object> rootNode;
  template <class F>
  void fields(F& f) {
    f("rootNode", rootNode);
  }
  static void CreateDrillAnim(const Ref<Object>& parent, std::function<void()> callback);

 private:
  Routine PlayAnim(std::function<void()> callback);
};

/// Sweeps the tray's screws into the side box.
class BroomAnim : public BoosterAnim {
 public:
  Ref<Object> rootNode;
  template <class F>
  void fields(F& f) {
    f("rootNode", rootNode);
  }
  static void CreateBroomAnim(std::function<void()> callback);

 private:
  Routine PlayAnim(std::function<void()> callback);
  Routine BroomCleanAnim();
};
