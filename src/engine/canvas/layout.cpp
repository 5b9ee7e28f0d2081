/*
 * Keeps automatic sizes and positions up to date without arranging anew at every change. A change
 * queues the arranging objects at and above it and marks layout as pending on the world;
 * settleLayout later works through the queue from the deepest object up. On one object the content
 * size is fitted before the children are placed. The queue and the settling flag are shared by the
 * whole module, and hookLayout has to run before the world can report changes here.
 */
#include "engine/canvas/layout.h"

#include <algorithm>

#include "engine/object/preferred_size.h"
#include "engine/object/world.h"

void JsonConverter<LayoutKind>::read(const Json& json, LayoutKind& value) {
  std::string text = toText(json);
  value = text == "grid" ? LayoutKind::Grid : text == "horizontal" ? LayoutKind::Horizontal : LayoutKind::Vertical;
}
Json JsonConverter<LayoutKind>::write(const LayoutKind& value) {
  // Indexed by the enum's value, so the order has to follow the declaration of LayoutKind.
  static constexpr const char* Names[] = {"vertical", "horizontal", "grid"};
  return Names[int(value)];
}

namespace {

std::vector<Ref<Object>> waiting;  // objects with a layout of their own that something below has touched
bool settling = false;

bool arranges(const Object& object) {
  for (Component* component : object.components()) {
    if (dynamic_cast<Layout*>(component) || dynamic_cast<FitContent*>(component)) return true;
  }
  return false;
}

int depthOf(const Object& object) {
  int depth = 0;
  for (const Object* place = &object; place; place = place->parent()) ++depth;
  return depth;
}

void noteChange(Object& changed) {
  // Arranging itself resizes and moves objects; without this, such changes would queue work again
  // while the queue is being settled.
  if (settling) return;
  for (Object* object = &changed; object; object = object->parent()) {
    // The walk ends at the first object that is not a rectangle, so layouts above such an object
    // do not hear of the change.
    if (!object->isRectangle()) break;
    if (!arranges(*object)) continue;
    if (std::find(waiting.begin(), waiting.end(), Ref<Object>(object)) == waiting.end()) waiting.push_back(object);
    world().setLayoutPending(true);
  }
}

}  // namespace

void settleLayout() {
  if (settling) return;
  settling = true;
  world().setLayoutPending(false);
  // What lies deeper goes first, since its size counts further up.
  std::vector<std::pair<int, Object*>> order;
  for (const Ref<Object>& object : waiting) {
    // Hidden objects are dropped from the queue rather than kept, which is why enabled() queues
    // them again.
    if (object && object->isActiveInTree() && !object->isDoomed()) order.emplace_back(-depthOf(*object), object.get());
  }
  // Depths are stored negated, so ascending order puts depth 5 before depth 2.
  std::sort(order.begin(), order.end(), [](auto& a, auto& b) { return a.first < b.first; });
  for (auto& [depth, object] : order) {
    // Fitting comes first, so that the layout places its children in the new size.
    if (auto* fit = object->get<FitContent>()) fit->arrange();
    if (auto* layout = object->get<Layout>()) layout->arrange();
  }
  waiting.clear();
  settling = false;
}

void hookLayout() {
  world().onLayoutNeeded = noteChange;
  world().onLayout = settleLayout;
}

void Layout::enabled() { noteChange(object()); }
void FitContent::enabled() { noteChange(object()); }

void FitContent::arrange() {
  for (Component* component : object().components()) {
    auto* content = dynamic_cast<PreferredSize*>(component);
    if (!content) continue;
    // With a fixed width the content is asked how it fits into the present one. At 200 x 50 with
    // width off and a margin of 0, 10, a preferred 180 x 60 gives 200 x 70.
    glm::vec2 size = object().size(), wanted = content->preferredSize(width ? widest : size.x) + margin;
    object().setSize({width ? wanted.x : size.x, height ? wanted.y : size.y});
  }
}

void Layout::arrange() {
  std::vector<Object*> children;
  for (Object* child : object().children()) {
    if (child->isActive() && !child->isDoomed()) children.push_back(child);
  }
  if (reversed) std::reverse(children.begin(), children.end());
  kind == LayoutKind::Grid ? arrangeGrid(children) : arrangeLine(children);
}

void Layout::fit(glm::vec2 content) {
  glm::vec2 size = object().size(), whole = content + glm::vec2(padding.x + padding.z, padding.y + padding.w);
  object().setSize({fitWidth ? whole.x : size.x, fitHeight ? whole.y : size.y});
}

namespace {

/// Puts a child's rectangle with its lower left corner at a point seen from the parent's pivot.
void putCorner(Object& child, glm::vec2 corner) {
  // The rectangle's minimum is the way from pivot to lower left corner, so subtracting it turns a
  // corner into a pivot position. A 100 x 40 child with a central pivot and scale 1 goes to 50, 20
  // for a corner at 0, 0. Rotation is not counted.
  glm::vec2 low = child.rectangle().min * glm::vec2(child.localScale());
  child.setLocalPosition({corner - low, child.localPosition().z});
}

glm::vec2 sizeOf(const Object& child) { return child.size() * glm::vec2(child.localScale()); }

}  // namespace

void Layout::arrangeLine(const std::vector<Object*>& children) {
  const int along = kind == LayoutKind::Horizontal ? 0 : 1, across = 1 - along;
  glm::vec2 content(0);
  for (const Object* child : children) {
    glm::vec2 size = sizeOf(*child);
    content[along] += size[along] + (child == children.front() ? 0 : spacing[along]);
    content[across] = std::max(content[across], size[across]);
  }
  fit(content);
  // Read after fit, which may have changed the size.
  Rectangle room = object().rectangle();
  room.min += glm::vec2(padding.x, padding.y);
  room.max -= glm::vec2(padding.z, padding.w);
  glm::vec2 spare = room.size() - content;
  // Columns run downwards from the top edge. In a room from 0 to 100, two children of height 20
  // with spacing 10 leave 50 spare; centred, place starts at 75 and the lower corners land at 55
  // and 25.
  float place = along == 0 ? room.min.x + spare.x * align.x : room.max.y - spare.y * (1 - align.y);
  for (Object* child : children) {
    glm::vec2 size = sizeOf(*child), corner;
    if (along == 1) place -= size.y;
    corner[along] = place;
    corner[across] = room.min[across] + (room.size()[across] - size[across]) * align[across];
    putCorner(*child, corner);
    place += along == 0 ? size.x + spacing.x : -spacing.y;
  }
}

void Layout::arrangeGrid(const std::vector<Object*>& children) {
  // Rounds up: 7 children in 3 columns need 3 rows. Fewer than one column counts as one, which
  // also avoids dividing by zero.
  const int across = std::max(1, columns), rows = (int(children.size()) + across - 1) / across;
  const int widest = std::min(across, int(children.size()));
  // The maximum keeps an empty grid from getting negative spacing.
  glm::vec2 content =
      glm::vec2(widest, rows) * cell + glm::max(glm::vec2(widest - 1, rows - 1), glm::vec2(0)) * spacing;
  fit(content);
  Rectangle room = object().rectangle();
  room.min += glm::vec2(padding.x, padding.y);
  room.max -= glm::vec2(padding.z, padding.w);
  glm::vec2 spare = room.size() - content;
  for (int i = 0; i < int(children.size()); ++i) {
    // A short last row is aligned by its own width. With cells 50 wide, spacing 10 and a room of
    // 170, a single centred child there starts at 60.
    int row = i / across, inRow = std::min(across, int(children.size()) - row * across);
    float rowWidth = float(inRow) * cell.x + float(inRow - 1) * spacing.x;
    glm::vec2 corner{room.min.x + (room.size().x - rowWidth) * align.x + float(i % across) * (cell.x + spacing.x),
                     room.max.y - spare.y * (1 - align.y) - float(row + 1) * cell.y - float(row) * spacing.y};
    // Children keep their size and are centred in the cell, so larger ones stick out evenly.
    putCorner(*children[size_t(i)], corner + (cell - sizeOf(*children[size_t(i)])) * 0.5f);
  }
}
