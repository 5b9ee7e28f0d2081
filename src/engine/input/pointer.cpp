/*
 * Turns the touches of a frame into press, drag and click calls on components. Each finger has a
 * Pointer from Began to Ended: begin picks its handlers, move decides whether it drags, and end
 * releases it and perhaps clicks. runPointerEvents reads what Input::beginFrame has handed out, so
 * it belongs after that call, once in a frame. Fingers whose touch has vanished are ended first.
 */
#include "engine/input/pointer.h"

#include <map>

#include "engine/canvas/canvas.h"
#include "engine/input/input.h"
#include "engine/log/log.h"

namespace {

/// One finger from its press to its release. The handlers are components, so handles to them read as none once gone.
struct Pointer {
  PointerEvent event;
  Ref<PressHandler> press;
  Ref<ClickHandler> click;
  Ref<DragHandler> drag;
  bool dragging = false;
};
std::map<int, Pointer> pointers;

// Walks from the element up through its parents and takes the first running component that is such
// a handler. A drag handler that declines is passed over, so one further out can take the drag.
template <class Handler>
Ref<Handler> handlerFrom(Object* element) {
  for (Object* object = element; object; object = object->parent()) {
    for (Component* component : object->components()) {
      auto* handler = dynamic_cast<Handler*>(component);
      if (!handler || !component->isRunning()) continue;
      if constexpr (std::is_same_v<Handler, DragHandler>) {
        if (!handler->takesDrags()) continue;
      }
      return handler;
    }
  }
  return nullptr;
}

Object* topElement(glm::vec2 point) {
  auto elements = elementsAt(point);
  return elements.empty() ? nullptr : elements.front();
}

// Handlers of different kinds can't be compared directly, so they are traced back to the object
// they sit on; none gives null.
template <class Handler>
Object* objectOf(const Ref<Handler>& handler) {
  auto* component = dynamic_cast<Component*>(handler.get());
  return component ? &component->object() : nullptr;
}

// The handle is read only now, so a handler that an earlier call destroyed is skipped.
template <class Handler, class Call>
void tell(const char* what, const Ref<Handler>& handler, Call&& call) {
  if (Handler* living = handler.get()) guarded(what, [&] { call(*living); });
}

// The handle is emptied before the call, so a press released when a drag began is not released
// again by end.
void release(Pointer& pointer) {
  auto press = std::exchange(pointer.press, nullptr);
  tell("release", press, [&](PressHandler& handler) { handler.released(pointer.event); });
}

void begin(Pointer& pointer) {
  Object* element = topElement(pointer.event.position);
  pointer.event.element = element;
  Object* target = firstTakingInput(element);
  pointer.press = handlerFrom<PressHandler>(target);
  pointer.click = handlerFrom<ClickHandler>(target);
  pointer.drag = handlerFrom<DragHandler>(target);
  tell("press", pointer.press, [&](PressHandler& handler) { handler.pressed(pointer.event); });
}

void move(Pointer& pointer) {
  const PointerEvent& event = pointer.event;
  // Measured from the press and not from the last frame, so slow movement adds up: three steps of
  // 4 in one direction count as 12.
  if (!pointer.dragging && pointer.drag && glm::distance(event.position, event.pressPosition) > DragThreshold) {
    pointer.dragging = true;
    // What lies in a list lets go of the finger once the list moves.
    if (objectOf(pointer.click) != objectOf(pointer.drag)) pointer.click = nullptr;
    if (objectOf(pointer.press) != objectOf(pointer.drag)) release(pointer);
    tell("begin of a drag", pointer.drag, [&](DragHandler& handler) { handler.beginDrag(event); });
  }
  if (pointer.dragging) tell("drag", pointer.drag, [&](DragHandler& handler) { handler.drag(event); });
}

void end(Pointer& pointer) {
  // Decided before release runs, as that handler may change what lies under the finger. Only the
  // click handler found at the press can be clicked.
  bool onTarget =
      pointer.click && handlerFrom<ClickHandler>(firstTakingInput(topElement(pointer.event.position))) == pointer.click;
  release(pointer);
  if (onTarget) tell("click", pointer.click, [&](ClickHandler& handler) { handler.clicked(pointer.event); });
  if (pointer.dragging)
    tell("end of a drag", pointer.drag, [&](DragHandler& handler) { handler.endDrag(pointer.event); });
}

/// Fingers that left the glass while the game was away let go without a click.
void dropLostFingers() {
  for (auto place = pointers.begin(); place != pointers.end();) {
    const Touch* touch = input().touch(place->first);
    // A touch that is Began under a number still in the map is a new press; the old pointer has to
    // end before it is replaced.
    if (touch && touch->phase != TouchPhase::Began) {
      ++place;
      continue;
    }
    Pointer lost = std::move(place->second);
    place = pointers.erase(place);
    lost.click = nullptr;
    end(lost);
  }
}

}  // namespace

void runPointerEvents() {
  dropLostFingers();
  const std::vector<Touch> touches = input().touches();  // a handler may change them
  for (const Touch& touch : touches) {
    bool began = touch.phase == TouchPhase::Began;
    if (began) pointers[touch.id] = Pointer();
    auto found = pointers.find(touch.id);
    // After clearPointers a finger still held has no pointer and is ignored until it is pressed
    // anew.
    if (found == pointers.end()) continue;
    Pointer& pointer = found->second;
    pointer.event.touch = touch.id;
    pointer.event.position = touch.position;
    pointer.event.delta = touch.delta;
    pointer.event.world = screenToCanvas(touch.position);
    if (began) pointer.event.pressPosition = touch.position, begin(pointer);
    // An Ended touch passes through here too, so its last movement reaches the drag before end
    // closes it.
    if (!began) move(pointer);
    if (touch.phase == TouchPhase::Ended) {
      Pointer last = std::move(pointer);
      pointers.erase(found);
      end(last);
    }
  }
}

// Forgets the fingers without telling their handlers: no release, click or end of a drag follows.
void clearPointers() { pointers.clear(); }
