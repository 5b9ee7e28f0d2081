/*
 * Gives short calls for changing a part of an object's place, turn or look. The engine's setters
 * take a whole vector, so the single-coordinate calls go through setAxis, which reads the vector,
 * replaces one number and writes it back. Calls with Local in their name use the engine's local
 * values, while SetPositionX and its like use position and angles. Nothing is stored here: the
 * state stays in the object, label or graphic that is passed in.
 */
#pragma once

#include "engine/canvas/button.h"
#include "engine/canvas/image.h"
#include "engine/text/label.h"

/// Changes one coordinate, one angle or one channel of something that is shown, and leaves the rest alone.
struct ViewExtensionMethods {
  static void Reset(Object& node);
  // Depth keeps a scale of 1, whatever it was before.
  static void SetScale2d(Object& node, float scale) { node.setLocalScale({scale, scale, 1}); }
  static void setLocalScale(Object& node, float scale) { node.setLocalScale(scale); }
  static void SetLocalPositionX(Object& node, float x) {
    setAxis<&Object::localPosition, &Object::setLocalPosition>(node, 0, x);
  }
  static void SetLocalPositionY(Object& node, float y) {
    setAxis<&Object::localPosition, &Object::setLocalPosition>(node, 1, y);
  }
  static void SetPositionY(Object& node, float y) { setAxis<&Object::position, &Object::setPosition>(node, 1, y); }
  // Axis 2 is z: setAxis counts x, y and z as 0, 1 and 2.
  static void setLocalRotationZ(Object& node, float degrees) {
    setAxis<&Object::localAngles, &Object::setLocalAngles>(node, 2, degrees);
  }

  /// 0 to 255, of an image, a sprite or a label.
  static void setAlpha(Graphic& graphic, int alpha) { graphic.setAlpha(float(alpha) / 255); }
  /// Their objects end with the frame, the last child first.
  static void RemoveAllChildren(Object& node);
  static void SetText(Label& label, const std::string& content) { label.setText(content); }

  // --- not called by this game, but open to whoever builds on it ---
  static void SetLocalPosition(Object& node, glm::vec3 position) { node.setLocalPosition(position); }
  static void SetLocalPositionZ(Object& node, float z) {
    setAxis<&Object::localPosition, &Object::setLocalPosition>(node, 2, z);
  }
  static void SetPositionX(Object& node, float x) { setAxis<&Object::position, &Object::setPosition>(node, 0, x); }
  static void SetPositionZ(Object& node, float z) { setAxis<&Object::position, &Object::setPosition>(node, 2, z); }
  static void setLocalRotationX(Object& node, float degrees) {
    setAxis<&Object::localAngles, &Object::setLocalAngles>(node, 0, degrees);
  }
  static void setLocalRotationY(Object& node, float degrees) {
    setAxis<&Object::localAngles, &Object::setLocalAngles>(node, 1, degrees);
  }
  static float getLocalRotationZ(const Object& node) { return node.localAngles().z; }
  static void setRotationZ(Object& node, float degrees) {
    setAxis<&Object::angles, &Object::setAngles>(node, 2, degrees);
  }
  static float getRotationZ(const Object& node) { return node.angles().z; }
  // Turns the unit y vector by the node's local rotation, so an unturned node gives (0, 1, 0).
  static glm::vec3 localUp(const Object& node) { return node.localRotation() * glm::vec3(0, 1, 0); }
  // Passes an alpha of 1 along with the colour, unlike setOutlineColor and setShadowColor, which
  // keep the alpha they find.
  static void setColor(Graphic& graphic, int r, int g, int b) {
    graphic.setColour({float(r) / 255, float(g) / 255, float(b) / 255, 1});
  }
  static void setOutlineAlpha(Label& label, int alpha);
  static void setOutlineColor(Label& label, int r, int g, int b);
  static void setShadowAlpha(Label& label, int alpha);
  static void setShadowColor(Label& label, int r, int g, int b);
  static void ChangeButtonSprite(Button& button, const Atlas* atlas, const std::string& spriteName);

 private:
  // The getter and setter are template arguments and must be a matching pair: reading
  // localPosition and writing through setPosition would mix two kinds of value.
  template <glm::vec3 (Object::*Get)() const, void (Object::*Set)(glm::vec3)>
  static void setAxis(Object& node, int axis, float value) {
    // Works on a copy, so nothing changes until the setter runs. With (3, 4, 5), axis 1 and value
    // 9, the node is given (3, 9, 5). The axis must be 0, 1 or 2.
    glm::vec3 all = (node.*Get)();
    all[axis] = value;
    (node.*Set)(all);
  }
};
