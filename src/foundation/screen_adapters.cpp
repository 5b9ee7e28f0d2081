/*
 * Fits cameras, pages and backgrounds to the screen. The components measure when they are created
 * or started, then set the scale, position or camera height of what they belong to.
 */
#include "foundation/screen_adapters.h"

#include "engine/time/tween.h"
#include "engine/window/screen.h"
#include "foundation/config.h"
#include "foundation/device_helper.h"
#include "foundation/view_extension_methods.h"

void CameraAdapter::Adapt() {
  // Half the height at 100 UI units to one world unit: 2000 units give 10, and a camera height of
  // 20.
  float half = std::max(DeviceHelper::Instance()->getUIScreenSize().y, Constants::DesignHeight) * 0.005f;
  if (auto* own = object().get<Camera>()) own->height = 2 * half;
}

void MainCameraAdapter::created() { fitToScreen(); }

void MainCameraAdapter::fitToScreen() {
  constexpr float LeastHeight = 13.64f, Width = 7.3f;
  // Narrow screens need more height to keep 7.3 units of width in view: an aspect of 0.5 asks for
  // 14.6.
  if (camera) camera->height = std::max(LeastHeight, Width / screen().aspect());
}

void MainCameraAdapter::Shake() {
  // A second shake during the first would take a displaced position for the resting place, and
  // return the object there.
  if (std::exchange(_shaking, true)) return;
  glm::vec3 place = object().position();
  shakePosition(&object(), 0.6, {0.2f, 0.2f, 0}, 10, 10, true).onComplete([this, place] {
    object().setPosition(place);
    _shaking = false;
  });
}

void PadAdapter::created() {
  if (adaptAtAwake) adapt();
}
void PadAdapter::adapt() {
  if (DeviceHelper::Instance()->IsPad()) ViewExtensionMethods::SetScale2d(object(), PadScale);
}

void PageAdapter::created() {
  DeviceHelper& device = *DeviceHelper::Instance();
  const float size = device.IsPad() ? PadScale : 1, above = -device.getSafeAreaOffset(1).y,
              below = device.getSafeAreaOffset(-1).y;
  const glm::vec2 screen = object().parent()->size(), room = screen - glm::vec2(0, above + below);
  object().setLocalScale(size);
  // The size is relative to the stretched anchors. With a screen height of 2000, 100 above, 50
  // below and scale 0.77, the page is about 2403 high, drawn as 1850, and its centre moves down by
  // 25.
  object().setAnchoring({{0, 0}, {1, 1}, {0.5f, 0.5f}, {0, (below - above) / 2}, room / size - screen});
}

void BackgroundAdapter::created() {
  object().setLocalScale(std::max(1.0f, DeviceHelper::Instance()->getUIScreenSize().y / object().size().y));
}

void PadAdapterOffset::start() {
  if (DeviceHelper::Instance()->IsPad()) object().setLocalPosition(object().localPosition() + glm::vec3(padOffset, 0));
}

void SafeAreaAdapter::Adapt() {
  if (direction == 0) return;
  // The offset is added to the present position, so each further call moves the object again.
  ViewExtensionMethods::SetLocalPositionY(
      object(), object().localPosition().y + DeviceHelper::Instance()->getSafeAreaOffset(direction).y);
}
