/*
 * Draws the canvases and finds what lies under a point of the screen. A canvas flattens its object
 * tree into a list of steps with paired opening and closing ones; painting, the search for a cover
 * and hit testing walk that same list, so they agree on order and nesting. Steps and the order of
 * canvases are renewed when the world's tree version changes. Painting first looks from the top
 * canvas down for pictures that fill the screen, and leaves out the graphics behind them.
 */
#include "engine/canvas/canvas.h"

#include <algorithm>
#include <glm/gtc/matrix_transform.hpp>
#include <span>

#include "engine/canvas/button.h"
#include "engine/canvas/scroll_view.h"
#include "engine/canvas/shine.h"
#include "engine/drawing/painter.h"
#include "engine/object/resting.h"
#include "engine/object/world.h"
#include "engine/window/screen.h"

namespace {

std::vector<Canvas*> allCanvases;

/// From the root down, the place among the siblings: compared, these give the order of the tree.
std::vector<size_t> placeInTree(const Object& object) {
  // Compared number by number, a parent comes before its children as the shorter beginning. The
  // third child of the root's first child gives {0, 0, 2}, and anything outside the game's tree
  // begins with 1.
  std::vector<size_t> place;
  const Object* step = &object;
  for (; step->parent(); step = step->parent()) place.push_back(step->siblingIndex());
  place.push_back(step != &gameWorld().root());  // a system screen's own tree lies over the game's
  std::reverse(place.begin(), place.end());
  return place;
}

/// In the order of the tree, back to front.
const std::vector<Canvas*>& canvases() {
  static uint64_t sortedFor = 0;
  if (std::exchange(sortedFor, world().treeVersion()) != world().treeVersion() && allCanvases.size() > 1) {
    std::sort(allCanvases.begin(), allCanvases.end(),
              [](Canvas* a, Canvas* b) { return placeInTree(a->object()) < placeInTree(b->object()); });
  }
  return allCanvases;
}

float halfHeight() { return std::max(Canvas::height(), Canvas::DesignHeight) * 0.005f; }

}  // namespace

float Canvas::height() { return Width / screen().aspect(); }
// Makes height() times the scale equal twice halfHeight(), so the canvas fills the view exactly.
// Where height() is below DesignHeight the scale grows beyond 0.01 to do so.
float Canvas::worldScale() { return std::max(height(), DesignHeight) * 0.01f / height(); }

void Canvas::created() {
  object().setAnchoring({.size = {Width, height()}});
  object().setLocalPosition({0, 0, 0});
  object().setLocalScale(worldScale());
}

void Canvas::enabled() { allCanvases.push_back(this); }
void Canvas::disabled() { std::erase(allCanvases, this); }

// Goes depth first, with an object's own graphics before its children, which is back to front. The
// mask opens after the own graphics, so it cuts only the children; the shine closes before them,
// so it covers only the object itself; group and button enclose both. Closing in reverse order
// keeps the pairs nested, which the walkers rely on.
void Canvas::collect(Object& object) {
  if (!object.isActiveInTree()) return;
  Component *group = nullptr, *mask = nullptr, *button = nullptr, *shine = nullptr, *list = nullptr;
  std::vector<Component*> graphics;
  for (Component* component : object.components()) {
    if (!component->isEnabled()) continue;
    if (dynamic_cast<Graphic*>(component)) graphics.push_back(component);
    if (dynamic_cast<CanvasGroup*>(component)) group = component;
    if (dynamic_cast<RectangleMask*>(component)) mask = component;
    if (dynamic_cast<Button*>(component)) button = component;
    if (dynamic_cast<Shine*>(component)) shine = component;
    if (dynamic_cast<ScrollView*>(component)) list = component;
  }
  if (group) _steps.push_back({Step::Kind::OpenGroup, group});
  if (button) _steps.push_back({Step::Kind::OpenButton, button});
  if (shine) _steps.push_back({Step::Kind::OpenShine, shine});
  for (Component* graphic : graphics) _steps.push_back({Step::Kind::Paint, graphic});
  if (shine) _steps.push_back({Step::Kind::CloseShine, shine});
  if (list) _steps.push_back({Step::Kind::List, list});
  if (mask) _steps.push_back({Step::Kind::OpenMask, mask});
  for (Object* child : object.children()) collect(*child);
  if (mask) _steps.push_back({Step::Kind::CloseMask, mask});
  if (button) _steps.push_back({Step::Kind::CloseButton, button});
  if (group) _steps.push_back({Step::Kind::CloseGroup, group});
}

// The steps hold bare pointers to components, so the list is good only for the tree version it was
// built for. Ask again rather than keep it.
const std::vector<Canvas::Step>& Canvas::steps() {
  if (_treeVersion != world().treeVersion()) {
    _treeVersion = world().treeVersion();
    _steps.clear();
    collect(object());
  }
  return _steps;
}

namespace {

/// A picture from side to side of the screen through which nothing shows.
struct Band {
  size_t step;
  float low, high;
};

// Bands come unsorted by height, so passes repeat until one lifts nothing. With a half height of
// 5, bands from -5 to 1 and from 0 to 5 raise reached from -4.9995 to 1 and then to 5, which
// covers; a gap between them would stop it.
bool coverScreen(std::span<const Band> bands) {
  const float top = halfHeight() * 0.9999f;
  float reached = -top;
  for (bool isHigher = true; isHigher && reached < top;) {
    isHigher = false;
    for (const Band& band : bands) {
      if (band.low <= reached && band.high > reached) reached = band.high, isHigher = true;
    }
  }
  return reached >= top;
}

}  // namespace

std::optional<size_t> Canvas::findCover() {
  static std::vector<Band> bands;
  bands.clear();
  const float side = halfHeight() * screen().aspect() * 0.9999f;
  int cuts = 0;  // open groups that fade, masks, pressed buttons: whatever stands in them may not reach everywhere
  for (size_t i = 0; i < steps().size(); ++i) {
    const Step& step = _steps[i];
    auto fades = [&] { return static_cast<CanvasGroup*>(step.component)->alpha < 1; };
    auto gives = [&] { return static_cast<Button*>(step.component)->give() != 1; };
    switch (step.kind) {
      case Step::Kind::OpenGroup:
        cuts += fades();
        break;
      case Step::Kind::CloseGroup:
        cuts -= fades();
        break;
      case Step::Kind::OpenMask:
        ++cuts;
        break;
      case Step::Kind::CloseMask:
        --cuts;
        break;
      case Step::Kind::OpenButton:
        cuts += gives();
        break;
      case Step::Kind::CloseButton:
        cuts -= gives();
        break;
      case Step::Kind::Paint: {
        const auto& graphic = *static_cast<Graphic*>(step.component);
        if (cuts > 0 || !graphic.hasStarted()) break;
        const std::optional<Rectangle> hidden = graphic.hiddenPart();
        if (hidden && hidden->min.x <= -side && hidden->max.x >= side)
          bands.push_back({i, hidden->min.y, hidden->max.y});
        break;
      }
      default:
        break;
    }
  }
  // Begins with the topmost band alone and adds lower ones until they cover. With a full picture
  // at step 3, the lower half at 8 and the upper half at 12, the answer is 8.
  for (size_t last = bands.size(); last-- > 0;) {
    if (coverScreen(std::span(bands).subspan(last))) return bands[last].step;
  }
  return std::nullopt;
}

void Canvas::paint(Painter& painter, size_t first) {
  const Object* cover = highestCover();
  float alpha = 1;
  float outer[32];
  size_t depth = 0;
  // Steps before first are walked too, because groups, masks and buttons opened there still apply
  // to what is painted later. Only their graphics are skipped.
  for (const Step& step : steps()) {
    switch (step.kind) {
      case Step::Kind::OpenGroup:
        // The outer alpha is saved and put back, not divided out, because a group's alpha may be
        // 0. A group of 0.5 inside another of 0.5 paints at 0.25. Beyond 32 levels depth is still
        // counted, but nothing is written past the array.
        if (depth < std::size(outer)) outer[depth] = alpha;
        ++depth;
        alpha *= static_cast<CanvasGroup*>(step.component)->alpha;
        break;
      case Step::Kind::CloseGroup:
        --depth;
        if (depth < std::size(outer)) alpha = outer[depth];
        break;
      case Step::Kind::OpenMask: {
        glm::vec2 min, max;
        static_cast<RectangleMask*>(step.component)->corners(min, max);
        painter.pushClip(min, max);
        break;
      }
      case Step::Kind::CloseMask:
        painter.popClip();
        break;
      case Step::Kind::OpenButton: {
        auto& button = *static_cast<Button*>(step.component);
        const Rectangle area = button.object().rectangle();
        const glm::vec2 foot(area.centre().x, area.min.y);  // it sinks onto its lower edge
        painter.pushScale(glm::vec2(button.object().toWorld({foot, 0})), button.give());
        break;
      }
      case Step::Kind::CloseButton:
        painter.popScale();
        break;
      case Step::Kind::OpenShine:
        painter.setShine(static_cast<Shine*>(step.component)->band());
        break;
      case Step::Kind::CloseShine:
        painter.setShine({});
        break;
      case Step::Kind::List:
        break;
      case Step::Kind::Paint: {
        auto& graphic = *static_cast<Graphic*>(step.component);
        if (&graphic.object() == cover) painter.restSoFar();
        const bool isHidden = &step < &_steps[first];
        if (!isHidden && alpha > 0 && graphic.alpha() > 0 && graphic.hasStarted()) graphic.paint(painter, alpha);
        break;
      }
    }
  }
}

glm::mat4 canvasMatrix() {
  float half = halfHeight(), wide = half * screen().aspect();
  return glm::orthoLH_NO(-wide, wide, -half, half, -100.0f, 100.0f);
}

// Goes down from the top canvas until one has a cover, then paints upwards from there; that canvas
// starts at its cover step and those above it at 0. Without a cover lowest reaches 0 and all
// canvases that have started are painted. True means that a cover fills the screen.
bool paintCanvases(Painter& painter) {
  const auto& all = canvases();
  std::optional<size_t> cover;
  size_t lowest = all.size();
  while (lowest > 0 && !cover) {
    if (all[--lowest]->hasStarted()) cover = all[lowest]->findCover();
  }
  for (size_t i = lowest; i < all.size(); ++i) {
    if (all[i]->hasStarted()) all[i]->paint(painter, i == lowest ? cover.value_or(0) : 0);
  }
  return cover.has_value();
}

void RectangleMask::corners(glm::vec2& min, glm::vec2& max) const {
  glm::vec3 corners[4];
  object().worldCorners(corners);
  min = glm::min(glm::vec2(corners[0]), glm::vec2(corners[2]));
  max = glm::max(glm::vec2(corners[0]), glm::vec2(corners[2]));
}

// Walks to the root without stopping, so the highest enabled group that refuses input decides, and
// its parent is the answer. That is null when the group sits on the root. When none refuses, the
// element itself comes back, which is what Button::takesInput() compares with.
Object* firstTakingInput(Object* element) {
  Object* open = element;
  for (Object* object = element; object; object = object->parent()) {
    auto* group = object->get<CanvasGroup>();
    if (group && group->isEnabled() && !group->takesInput) open = object->parent();
  }
  return open;
}

// --- points ---

glm::vec3 screenToCanvas(glm::vec2 screenPoint) {
  glm::vec2 place = screenPoint / glm::vec2(screen().size) * 2.0f - 1.0f;
  return {place.x * halfHeight() * screen().aspect(), place.y * halfHeight(), 0};
}

glm::vec2 canvasToScreen(glm::vec3 worldPoint) {
  glm::vec2 place = glm::vec2(worldPoint) / (glm::vec2(screen().aspect(), 1) * halfHeight());
  return (place * 0.5f + 0.5f) * glm::vec2(screen().size);
}

glm::vec2 screenToLocal(const Object& rectangle, glm::vec2 screenPoint) {
  glm::vec3 onCanvas = screenToCanvas(screenPoint);
  onCanvas.z = rectangle.position().z;
  return glm::vec2(rectangle.toLocal(onCanvas));
}

// --- hits ---

/// Walks a canvas's steps for what lies under a point.
struct CanvasHits {
  enum class Of { Elements, ListsToo };
  // Adds the hits of one canvas, topmost first, by collecting them in painting order and
  // reversing. The counters say whether an open group or mask keeps the point out; the stacks
  // remember what each one added, so its closing step takes off the same.
  static void find(Canvas& canvas, glm::vec2 point, Of what, std::vector<Object*>& found) {
    glm::vec3 onCanvas = screenToCanvas(point);
    int closedGroups = 0, closedMasks = 0;  // how many open ones keep the point out
    std::vector<bool> groups, masks;
    std::vector<Object*> hits;
    for (const Canvas::Step& step : canvas.steps()) {
      switch (step.kind) {
        case Canvas::Step::Kind::OpenGroup:
          groups.push_back(!static_cast<CanvasGroup*>(step.component)->blocksHits);
          closedGroups += groups.back();
          break;
        case Canvas::Step::Kind::CloseGroup:
          closedGroups -= groups.back(), groups.pop_back();
          break;
        case Canvas::Step::Kind::OpenMask: {
          glm::vec2 min, max;
          static_cast<RectangleMask*>(step.component)->corners(min, max);
          masks.push_back(onCanvas.x < min.x || onCanvas.x > max.x || onCanvas.y < min.y || onCanvas.y > max.y);
          closedMasks += masks.back();
          break;
        }
        case Canvas::Step::Kind::CloseMask:
          closedMasks -= masks.back(), masks.pop_back();
          break;
        case Canvas::Step::Kind::Paint: {
          auto& graphic = *static_cast<Graphic*>(step.component);
          if (!graphic.takesHits || closedGroups || closedMasks || graphic.object().isDoomed()) break;
          if (graphic.isHitAt(glm::vec2(graphic.object().toLocal(onCanvas)))) hits.push_back(&graphic.object());
          break;
        }
        case Canvas::Step::Kind::List: {
          Object& window = step.component->object();
          const bool isDragged = static_cast<ScrollView*>(step.component)->takesDrags();
          // A list counts over its whole window, also between its elements, but only when lists
          // are asked for and it takes drags. Its step comes before its children, so an element on
          // it that takes hits is found above it.
          if (what == Of::Elements || !isDragged || closedGroups || closedMasks || window.isDoomed()) break;
          if (window.rectangle().contains(glm::vec2(window.toLocal(onCanvas)))) hits.push_back(&window);
          break;
        }
        default:
          break;
      }
    }
    found.insert(found.end(), hits.rbegin(), hits.rend());
  }
};

static std::vector<Object*> hitsAt(glm::vec2 screenPoint, CanvasHits::Of what) {
  std::vector<Object*> found;
  const auto& all = canvases();
  for (auto canvas = all.rbegin(); canvas != all.rend(); ++canvas) CanvasHits::find(**canvas, screenPoint, what, found);
  return found;
}

std::vector<Object*> elementsAt(glm::vec2 screenPoint) { return hitsAt(screenPoint, CanvasHits::Of::Elements); }

Object* draggedAt(glm::vec2 screenPoint) {
  auto hits = hitsAt(screenPoint, CanvasHits::Of::ListsToo);
  return hits.empty() ? nullptr : hits.front();
}

// List windows alone do not count here; some graphic that takes hits must lie under the point.
bool isElementAt(glm::vec2 screenPoint) { return !elementsAt(screenPoint).empty(); }
