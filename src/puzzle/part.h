#pragma once

#include "engine/drawing/mesh_renderer.h"
#include "engine/physics/body.h"
#include "foundation/event_keys.h"
#include "puzzle/touch_obj.h"

class RotateObject;
class Screw;

/// A piece of the model, held by screws. Without the last of them it falls.
class PartInterface : public Component, public TouchObj {
 public:
  Ref<Body> rigidbody;
  int index = -1;  ///< in the level in play

  std::vector<Ref<Screw>> collidingScrews() const;  ///< those that hold it
  void heldByOneMore() { ++_initScrewCount; }
  virtual void ScrewRemoved(const Ref<Screw>& screw);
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
  /// It has gone, is see-through, or swings.
  bool showsWhatIsUnder() const { return _gone || _isTransparent || object().get<Hinge>(); }

 protected:
  virtual void showTransparent(bool transparent) = 0;
  virtual void beforeFall() {}
  void fall();
  void leaveLevel(EventKey<BlockInvalid> event);
  int _initScrewCount = 0;

 private:
  void showShards();

  glm::vec3 _wayOut{0, 0, -1};  ///< of the screw that left last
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
  void swingIfFree();
  void AddStableJoint(const Ref<Screw>& anchorScrew);
  void dropJoint();
  void onScaleChanged() { _resetJoint = bool(_joint); }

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

/// How a surface is drawn: solid, or mixed with what lies behind it.
enum class StdBlendMode { Opaque = 0, Transparent = 1 };
struct StandardRenderMode {
  static void Set(Material& material, StdBlendMode mode);
};
