#pragma once

#include "engine/animation/animator.h"

// The shows of boosters. What they do is under way in the level in play and comes in the middle of them.

/// Swings at a piece; the callback comes with the strike.
class HammerAnim : public Component {
 public:
  static void CreateHammerAnim(glm::vec3 targetPos, const Ref<Object>& parent, std::function<void()> callback);

 private:
  Routine PlayAnim(glm::vec3 targetPos, std::function<void()> callback);
};

/// Flies from its button to the end of the tray, where one more hole opens.
class DrillAnim : public Component {
 public:
  Ref<Object> rootNode;
  template <class F>
  void fields(F& f) {
    f("rootNode", rootNode);
  }
  static void CreateDrillAnim(const Ref<Object>& parent, std::function<void()> callback);

 private:
  Routine PlayAnim(std::function<void()> callback, bool hidesTools);
};

/// Sweeps across the tray while its screws leave for the side box.
class BroomAnim : public Component {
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
