#include "home/entrance_columns.h"

#include "engine/canvas/canvas.h"
#include "foundation/device_helper.h"

namespace {

float heightOf(const Object& column) {
  constexpr float Gap = 12;
  float height = 0;
  for (size_t i = 0; i < column.children().size(); ++i) {
    if (const Object* icon = column.child(i); icon->isActive()) height += icon->size().y + Gap;
  }
  return height;
}

}  // namespace

void EntranceColumns::late() {
  float notch = std::abs(DeviceHelper::Instance()->getSafeAreaOffset(1).y), highest = 1;
  for (const Ref<Object>& column : columns) highest = std::max(highest, heightOf(*column));
  const float size = std::min(1.0f, (Canvas::height() - notch - top - bottom) / highest);
  for (const Ref<Object>& column : columns) {
    if (size != column->localScale().x) column->setLocalScale(size);
  }
}
