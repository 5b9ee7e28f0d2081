#include "engine/canvas/pointer.h"

#include <map>

#include "engine/canvas/canvas.h"
#include "engine/input/input.h"
#include "engine/log/log.h"
#include "engine/object/who.h"

namespace {

/// One finger from its press to its release, with the objects whose components handle what it does.
struct Pointer {
  PointerEvent event;
  Ref<Object> press, click, drag;
  bool dragging = false;
};
std::map<int, Pointer> pointers;

template <class Handler>
Handler* runningHandler(Component* component) {
  auto* handler = dynamic_cast<Handler*>(component);
  if (!handler || !component->isRunning()) return nullptr;
  if constexpr (std::is_same_v<Handler, DragHandler>) return handler->takesDrags() ? handler : nullptr;
  return handler;
}

template <class Handler>
Object* nearestWith(Object* element) {
  for (Object* object = element; object; object = object->parent()) {
    for (Component* component : object->components()) {
      if (runningHandler<Handler>(component)) return object;
    }
  }
  return nullptr;
}

Object* topElement(glm::vec2 point) {
  auto elements = elementsAt(point);
  return elements.empty() ? nullptr : elements.front();
}

enum class Told { Running, All };  // an end reaches also those that were switched off meanwhile

/// Tells every handler on the object; each may change the object, or end it.
template <class Handler>
void tell(const Ref<Object>& object, void (Handler::*what)(const PointerEvent&), const PointerEvent& event,
          Told told = Told::Running) {
  for (size_t i = 0; object && i < object->components().size(); ++i) {
    Component* component = object->components()[i];
    auto* handler = told == Told::All ? dynamic_cast<Handler*>(component) : runningHandler<Handler>(component);
    if (handler) guarded(Whose{"touch", object}, [&] { (handler->*what)(event); });
  }
}

void release(Pointer& pointer) {
  tell(std::exchange(pointer.press, nullptr), &PressHandler::released, pointer.event, Told::All);
}

void begin(Pointer& pointer) {
  Object* element = topElement(pointer.event.position);
  pointer.event.element = element;
  Object* target = firstTakingInput(element);
  Object* dragged = firstTakingInput(draggedAt(pointer.event.position));
  pointer.press = nearestWith<PressHandler>(dragged);  // which also stops a list that glides
  pointer.click = nearestWith<ClickHandler>(target);
  pointer.drag = nearestWith<DragHandler>(dragged);
  tell(pointer.press, &PressHandler::pressed, pointer.event);
}

void move(Pointer& pointer) {
  const PointerEvent& event = pointer.event;
  if (!pointer.dragging && pointer.drag && glm::distance(event.position, event.pressPosition) > DragThreshold) {
    pointer.dragging = true;
    // What lies in a list lets go of the finger once the list moves.
    if (pointer.click != pointer.drag) pointer.click = nullptr;
    if (pointer.press != pointer.drag) release(pointer);
    tell(pointer.drag, &DragHandler::beginDrag, event);
  }
  if (pointer.dragging) tell(pointer.drag, &DragHandler::drag, event);
}

void end(Pointer& pointer) {
  const bool onTarget =
      pointer.click && nearestWith<ClickHandler>(firstTakingInput(topElement(pointer.event.position))) == pointer.click;
  release(pointer);
  if (onTarget) tell(pointer.click, &ClickHandler::clicked, pointer.event);
  if (pointer.dragging) tell(pointer.drag, &DragHandler::endDrag, pointer.event, Told::All);
}

}  // namespace

void runPointerEvents() {
  const std::vector<Touch> touches = input().touches();  // a handler may change them
  for (const Touch& touch : touches) {
    bool began = touch.phase == TouchPhase::Began;
    if (began) pointers[touch.id] = Pointer();
    auto found = pointers.find(touch.id);
    if (found == pointers.end()) continue;
    Pointer& pointer = found->second;
    pointer.event.touch = touch.id;
    pointer.event.position = touch.position;
    pointer.event.delta = touch.delta;
    pointer.event.world = screenToCanvas(touch.position);
    if (began) pointer.event.pressPosition = touch.position, begin(pointer);
    if (!began) move(pointer);
    if (touch.phase == TouchPhase::Ended) {
      Pointer last = std::move(pointer);
      pointers.erase(found);
      end(last);
    }
  }
}

/// Nobody sees any more where the fingers go: they let go now, without a click.
void clearPointers() {
  for (auto& [finger, pointer] : std::exchange(pointers, {})) {
    pointer.click = nullptr;
    pointer.event.isLost = true;
    end(pointer);
  }
}
