#pragma once

#include "engine/drawing/mesh_renderer.h"
#include "engine/physics/body.h"
#include "foundation/event_params.h"
#include "puzzle/touch_obj.h"

class RotateObject;
class Screw;

/// A piece of the model, held by screws. Without the last of them it falls.
class PartInterface : public Component, public TouchObj {
 public:
  Ref<Body> rigidbody;
  int index = -1;  ///< in the level in play

  std::vector<Ref<Screw>> collidingScrews() const;  ///< those that hold it
  virtual void ScrewRemoved(const Ref<Screw>&) {}
  /// After a screw has left. At once: while a saved level is put together, nobody sees it fall.
  virtual void CheckScrews(bool destroyImmediately);
  void BlockedAnim();  ///< a screw has knocked against it: it shows where it is
  virtual Ref<MeshRenderer> drawing() const = 0;
  glm::vec3 GetPartMeshPos() const;

  // --- pressed, it turns see-through; the hammer breaks it ---
  void OnTouchDown() override;
  void OnTouchMoved() override { _touch = false; }
  void OnTouchUp() override;
  void OnCancel() override { OnTouchUp(); }
  void OnClicked() override;
  void update() override;
  void ShowBreakPartAnim();
  void PartBreak();  ///< its screws are on their way already

  void SetTransparent();
  void SetOpaque();

 protected:
  virtual void showTransparent(bool transparent) = 0;
  virtual void beforeFall() {}
  void fall();
  void leaveLevel(EventKey<BlockInvalid> event);

 private:
  void showShards();

  float _dt = 0;
  bool _touch = false, _isTransparent = false, _gone = false;
};

/// Draws a piece, and lets it be seen through.
class PartMesh : public Component {
 public:
  void start() override;
  void SetTransparent();
  void SetOpaque();
  Ref<MeshRenderer> meshRenderer() const { return object().get<MeshRenderer>(); }

 private:
  std::vector<std::shared_ptr<const Material>> originalMats, transparentMats;
  std::vector<Colour> _colours;
};

class Part : public PartInterface {
 public:
  bool canRotate = true;  ///< it may swing on its last screw
  template <class F>
  void fields(F& f) {
    f("canRotate", canRotate);
  }
  void created() override;
  void start() override;
  void step() override;
  void ScrewRemoved(const Ref<Screw>& screw) override;
  void CheckScrews(bool destroyImmediately) override;
  Ref<MeshRenderer> drawing() const override { return object().get<MeshRenderer>(); }

 protected:
  void showTransparent(bool transparent) override;
  void beforeFall() override;

 private:
  void AddStableJoint(const Ref<Screw>& anchorScrew);
  void dropJoint();
  void onScaleChanged() { _resetJoint = bool(_joint); }

  size_t _initScrewCount = 0;
  Ref<Hinge> _joint;
  glm::vec3 _initJointAnchor{0};
  bool _resetJoint = false;
};

/// A block of a cube level. Screws are bound to it by where they sit.
class PartCube : public PartInterface {
 public:
  void created() override;
  void start() override;
  void AddScrew(const Ref<Screw>& screw);
  Ref<MeshRenderer> drawing() const override { return object().getBelow<MeshRenderer>(true); }

 protected:
  void showTransparent(bool transparent) override;

 private:
  std::vector<std::shared_ptr<const Material>> originalMat;
};

/// Lets a freed piece land, hop out of the picture, and end when it has dropped far enough.
class AutoDestroy : public Component {
 public:
  static constexpr float _maxDistance = 30;
  void Init(const Ref<Body>& body);
  void start() override;
  void update() override;

 private:
  void land(float ground);
  void leap(glm::vec3 velocity);
  glm::vec3 _pos{0};
  float _detlaTime = 0;                 ///< while the bot plays
  float _seconds = 0, _lastHeight = 0;  ///< since it was last seen to fall
  bool _hasHopped = false;
};

/// A key that hangs from a screw and flies to the player when its screw leaves.
class ElementKey : public Component {
 public:
  float keyAnchor = -0.08f;
  template <class F>
  void fields(F& f) {
    f("keyAnchor", keyAnchor);
  }
  static Ref<ElementKey> CreateKey(Screw& screw);
  void Init(Screw& screw);
  void RemoveFromScrew();
};

/// How a surface is drawn: solid, or mixed with what lies behind it.
enum class StdBlendMode { Opaque = 0, Transparent = 1 };
struct StandardRenderMode {
  static void Set(Material& material, StdBlendMode mode);
};
