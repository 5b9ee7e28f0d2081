#pragma once

#include "engine/animation/animator.h"

/// Swings at a piece; the callback comes with the strike.
class HammerAnim : public Component {
 public:
  static void CreateHammerAnim(glm::vec3 targetPos, const Ref<Object>& parent, std::function<void()> callback);

 private:
  Routine PlayAnim(glm::vec3 targetPos, std::function<void()> callback);
};

/// Flies from its button to the end of the tray and opens one more hole there.
class DrillAnim : public Component {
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
