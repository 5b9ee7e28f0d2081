#include "foundation/event_manager.h"

void EventManager::add(std::string_view eventName, Listener listener) {
  auto found = _eventDictionary.find(eventName);
  if (found == _eventDictionary.end()) found = _eventDictionary.emplace(eventName, nullptr).first;
  auto changed = found->second ? std::make_shared<std::vector<Listener>>(*found->second)
                               : std::make_shared<std::vector<Listener>>();
  std::erase_if(*changed, [](const Listener& known) { return !known.isAlive(); });
  changed->push_back(std::move(listener));
  found->second = std::move(changed);
}

void EventManager::remove(std::string_view eventName, const Listener& listener) {
  auto found = _eventDictionary.find(eventName);
  if (found == _eventDictionary.end() || !found->second) return;
  auto changed = std::make_shared<std::vector<Listener>>(*found->second);
  std::erase_if(*changed, [&](const Listener& other) { return other.isSame(listener); });
  found->second = std::move(changed);
}

void EventManager::AddListener(std::string_view eventName, void (*function)(const IEventParam*)) {
  Listener listener;
  listener.target = reinterpret_cast<const void*>(function);
  listener.call = function;
  add(eventName, std::move(listener));
}

void EventManager::RemoveListener(std::string_view eventName, void (*function)(const IEventParam*)) {
  Listener listener;
  listener.target = reinterpret_cast<const void*>(function);
  remove(eventName, listener);
}

void EventManager::TriggerEvent(std::string_view eventName, const IEventParam* eventParam) {
  auto found = _eventDictionary.find(eventName);
  if (found == _eventDictionary.end()) return;
  const BusEvent listeners = found->second;
  if (!listeners) return;
  for (const Listener& listener : *listeners) {
    if (listener.isAlive()) listener.call(eventParam);
  }
}

void EventManager::Release() {
  if (!InstanceExists()) return;
  Instance()._eventDictionary.clear();
  Singleton<EventManager>::Release();
}
