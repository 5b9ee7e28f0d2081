/*
 * Scales a column down when its active icons need more height than the screen leaves, and never
 * above 1.
 */
#include "home/entrance_column.h"

#include "engine/canvas/canvas.h"
#include "foundation/device_helper.h"

void EntranceColumn::late() {
  constexpr float IconHeight = 160;  // with the gap below it
  auto shown = std::ranges::count_if(object().children(), &Object::isActive);
  float notch = std::abs(DeviceHelper::Instance()->getSafeAreaOffset(1).y);
  // Five icons need 800, so 640 of room gives 0.8.
  float room = Canvas::height() - notch - top - bottom, size = std::min(1.0f, room / (IconHeight * float(shown)));
  if (shown > 0 && size != object().localScale().x) object().setLocalScale(size);
}
