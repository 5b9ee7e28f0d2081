/*
 * Makes grey materials, converts points between world, screen and canvas, and runs long presses
 * and named routines. A press gathers frame time in update while the pointer is down, fires once
 * at its limit, and is reset on release. Named routines sit in a map, where a new start first
 * stops whatever held the name.
 */
#include "foundation/ui_util.h"

#include "engine/canvas/canvas.h"
#include "engine/drawing/game_shaders.h"
#include "engine/time/clock.h"
#include "foundation/device_helper.h"

namespace {

constexpr const char* Grey = R"(
void main() {
  vec4 c = texture(picture, place) * paint;
  colour = vec4(vec3(dot(c.rgb, vec3(0.2126, 0.7152, 0.0722))), c.a);
}
)";

/// Only the shape counts: everything takes the one colour.
constexpr const char* SingleColour = R"(
uniform vec4 _Color;
void main() { colour = vec4(toLinear(_Color.rgb), texture(picture, place).a * paint.a * _Color.a); }
)";

// The source is registered under its name before a material refers to it. Of the two shaders here
// one reads _Color, so that value is set for its name alone.
std::shared_ptr<const Material> materialOf(const char* shader, const char* source) {
  addPaintShader(shader, source);
  auto material = std::make_shared<Material>();
  material->shader = shader;
  if (shader == std::string("Custom/UISingleColor")) material->setColour("_Color", Colour::fromText("#8B93B3"));
  return material;
}

}  // namespace

// Built at first use and then shared by all callers, hence const: a change would show on every
// grey image.
std::shared_ptr<const Material> UIUtil::GetGrayMat() {
  static const auto material = materialOf("Custom/UI-GrayScale", Grey);
  return material;
}
std::shared_ptr<const Material> UIUtil::getcardGrayMat() {
  static const auto material = materialOf("Custom/UISingleColor", SingleColour);
  return material;
}

glm::vec3 UIUtil::WorldToUIPos(const Camera& fromCamera, glm::vec3 pos) {
  return screenToCanvas(glm::vec2(fromCamera.toScreen(pos)));
}

// Without a scene camera the world point comes back unchanged.
glm::vec3 UIUtil::WorldToUISpace(const Object& parentCanvas, glm::vec3 worldPos) {
  const Camera* camera = Camera::ofScene();
  return camera ? ScreenToUISpace(parentCanvas, camera->toScreen(worldPos)) : worldPos;
}

glm::vec3 UIUtil::ScreenToUISpace(const Object& parentCanvas, glm::vec3 screenPos) {
  return parentCanvas.toWorld({screenToLocal(parentCanvas, glm::vec2(screenPos)), 0});
}

glm::vec2 UIUtil::RectTransformToScreenPoint(const Object& rectangle) { return canvasToScreen(rectangle.position()); }

// On a pad x = 77 becomes 100; z is left alone.
glm::vec3 UIUtil::fixPosByInPad(glm::vec3 worldPos) {
  constexpr float PadScale = 0.77f;
  return DeviceHelper::Instance()->IsPad() ? glm::vec3(worldPos.x / PadScale, worldPos.y / PadScale, worldPos.z)
                                           : worldPos;
}

void UIUtil::changeNodePosBlendableY(Object& node, float deltaY) {
  node.setLocalPosition(node.localPosition() + glm::vec3(0, deltaY, 0));
}

Colour UIUtil::hexColorToColor(const std::string& hexColor) { return Colour::fromText(hexColor); }

void ButtonExt::update() {
  if (!pointDown || longClick) return;
  _dt += float(gameClock().frameTime());
  if (_dt < longClickTime) return;
  // Set before the listeners run; until release it keeps update from counting on and firing again.
  longClick = true;
  longClickEvent();
}

void ButtonExt::released(const PointerEvent&) {
  pointDown = false;
  _dt = 0;
  // The exchange clears the flag and tells whether this press had been long, so a tap raises no
  // cancel event.
  if (std::exchange(longClick, false)) longClickCancelEvent();
}

RoutineHandle CoroutineProvider::StartCoroutine(const std::string& routineName, Routine routine) {
  StopCoroutine(routineName);
  return _coroutines[routineName] = run(this, std::move(routine));
}

void CoroutineProvider::StopCoroutine(const std::string& routineName) {
  auto found = _coroutines.find(routineName);
  if (found == _coroutines.end()) return;
  // The handle is copied because erasing the entry destroys the one in the map. The name is free
  // before the routine stops.
  RoutineHandle routine = found->second;
  _coroutines.erase(found);
  routine.stop();
}
