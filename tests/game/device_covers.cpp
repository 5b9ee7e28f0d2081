/*
 * Works out where a camera and a home indicator hide the screen, both as black pills in a picture
 * and as a list of hidden texts and buttons. Both ways take their measures from the safe area of
 * the device profile, whose `w` is the covered share at the top and `y` the one at the bottom,
 * with heights counted upwards. The list comes from a walk down the object trees of whatever is
 * foremost.
 */
#include "game/device_covers.h"

#include "engine/canvas/button.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/scroll_view.h"
#include "engine/drawing/texture.h"
#include "engine/text/label.h"
#include "engine/window/screen.h"
#include "services/device_profile.h"
#include "ui/core/popup_base.h"
#include "ui/core/ui_manager.h"

namespace {

// A pixel is inside if it's within `radius` of the straight line through the pill's middle. For a
// size of 34 by 10, `radius` is 5 and `straight` 12: a pixel 15 across and 3 up is 3 past the
// line's end, so 4.2 away, and turns black. The fourth byte of a pixel stays as it was.
void fillPill(Pixels& picture, glm::vec2 middle, glm::vec2 size) {
  const float radius = size.y / 2, straight = size.x / 2 - radius;
  for (int y = 0; y < picture.height; ++y) {
    for (int x = 0; x < picture.width; ++x) {
      const glm::vec2 away = glm::abs(glm::vec2(x, y) + 0.5f - middle);
      if (glm::length(glm::vec2(std::max(away.x - straight, 0.0f), away.y)) > radius) continue;
      std::fill_n(&picture.levels[0][(size_t(y) * size_t(picture.width) + size_t(x)) * 4], 3, uint8_t(0));
    }
  }
}

/// The letters of a label, or the middle of a button: its edge may well lie under a round corner.
Rectangle readOrPressed(Object& object, Label* label) {
  Rectangle area = object.rectangle();
  if (!label) return {area.centre() - area.size() / 4.0f, area.centre() + area.size() / 4.0f};
  // Starts inside out, so that the first visible corner sets both ends. With no visible letter it
  // stays so, and the caller takes it for something off the screen.
  Rectangle letters{glm::vec2(1e9f), glm::vec2(-1e9f)};
  for (const LabelLetter& letter : label->letters()) {
    if (!letter.visible) continue;
    for (const glm::vec3& corner : letter.corners) {
      letters.min = glm::min(letters.min, glm::vec2(corner));
      letters.max = glm::max(letters.max, glm::vec2(corner));
    }
  }
  return letters;
}

void collectCovered(Object& object, std::vector<std::string>& found) {
  if (!object.isActiveInTree()) return;
  if (auto* group = object.get<CanvasGroup>(); group && group->alpha < 0.5f) return;
  if (auto* list = object.get<ScrollView>(); list && list->room() > 0) return;
  auto* label = object.get<Label>();
  const bool isRead = label && label->isEnabled() && label->alpha() > 0.5f && !label->text().empty(),
             isPressed = object.get<Button>() && object.size().y < Canvas::height() / 2;  // else the whole page listens
  if (isRead || isPressed) {
    const Rectangle area = readOrPressed(object, label);
    const glm::vec2 low = canvasToScreen(object.toWorld({area.min, 0})),
                    high = canvasToScreen(object.toWorld({area.max, 0})), size = screen().size;
    const glm::vec4& covered = deviceProfile().safeArea;
    // With `w` = 0.06 and a height of 1000 the camera drawn by `drawDevice` reaches from 955 to
    // 985, and `top` is 955 too. If one of the two formulas changes, the other has to follow.
    const float top = size.y * (1 - 0.75f * covered.w), bottom = size.y * covered.y;  // the camera's edge
    const bool isOnScreen = high.y > 0 && low.y < size.y && high.x > 0 && low.x < size.x;
    if (isOnScreen && (high.y > top + 1 || low.y < bottom - 1)) {
      std::string path = object.name;
      // Stops below the root, whose name would be the same in every path.
      for (const Object* step = object.parent(); step && step->parent(); step = step->parent())
        path = step->name + "/" + path;
      found.push_back(path + (label ? " \"" + label->text() + "\"" : ""));
    }
  }
  for (Object* child : object.children()) collectCovered(*child, found);
}

}  // namespace

void drawDevice(Pixels& picture) {
  const glm::vec2 size(picture.width, picture.height);
  const glm::vec4& covered = deviceProfile().safeArea;
  if (covered.w > 0)
    fillPill(picture, {size.x / 2, size.y * (1 - covered.w / 2)}, glm::vec2(3.4f, 1) * size.y * covered.w * 0.5f);
  if (covered.y > 0) fillPill(picture, {size.x / 2, size.y * covered.y * 0.4f}, {size.x * 0.36f, size.x * 0.012f});
}

std::vector<std::string> coveredByDevice() {
  std::vector<std::string> found;
  auto screens = UIManager::Instance();
  if (!screens || (deviceProfile().safeArea == glm::vec4(0))) return found;
  std::vector<Ref<Object>> seen{screens->_guideNode, screens->_tipsNode};
  bool isCovered = false;
  for (const Ref<Object>& layer : {screens->_netHighestPopupNode, screens->_highestPopupNode, screens->_popupNode}) {
    // From the last child to the first, so that the foremost popup is found first. A closing one
    // is passed over, and the first hit ends the search in the later layers too.
    for (size_t i = layer->children().size(); i-- > 0 && !isCovered;) {
      auto* popup = layer->child(i)->get<UIPopupBase>();
      if (popup && !popup->isClosing()) seen.push_back(layer->child(i)), isCovered = true;
    }
  }
  if (!isCovered) seen.push_back(screens->_panelNode);
  for (const Ref<Object>& tree : seen) collectCovered(*tree, found);
  return found;
}
