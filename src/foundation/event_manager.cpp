/*
 * Keeps one shared list of listeners per event name and never alters a list in place: add and
 * remove copy it, change the copy and swap it in, so a dispatch under way is undisturbed.
 */
#include "foundation/event_manager.h"

void EventManager::add(EventName event, Listener listener) {
  BusEvent& known = _eventDictionary[event.text];
  auto changed = known ? std::make_shared<std::vector<Listener>>(*known) : std::make_shared<std::vector<Listener>>();
  // Dispatch merely skips destroyed components; this is where they are swept out.
  std::erase_if(*changed, [](const Listener& other) { return !other.isAlive(); });
  changed->push_back(std::move(listener));
  known = std::move(changed);
}

void EventManager::remove(EventName event, const Listener& listener) {
  auto found = _eventDictionary.find(event.text);
  if (found == _eventDictionary.end()) return;
  auto changed = std::make_shared<std::vector<Listener>>(*found->second);
  std::erase_if(*changed, [&](const Listener& other) { return other.isSame(listener); });
  found->second = std::move(changed);
}

void EventManager::dispatch(EventName event, const void* record) {
  auto found = _eventDictionary.find(event.text);
  if (found == _eventDictionary.end()) return;
  // Holds the list alive even if a listener adds, removes or clears during the loop.
  const BusEvent listeners = found->second;
  for (const Listener& listener : *listeners) {
    if (listener.isAlive()) listener.call(record);
  }
}

void EventManager::Release() {
  if (!InstanceExists()) return;
  Instance()._eventDictionary.clear();
  Singleton<EventManager>::Release();
}
