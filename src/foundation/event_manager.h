#pragma once

#include <array>
#include <cstring>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "foundation/event_keys.h"
#include "foundation/event_params.h"
#include "foundation/singleton.h"

/// Tells many that something happened without knowing them: an event is fired by name, and every listener under that
/// name is called at once. A listener is a target and its method; removing it removes every registration of the two.
class EventManager : public Singleton<EventManager> {
 public:
  using Keys = EventKeys;

  template <class T>
  void AddListener(std::string_view eventName, T* target, void (T::*method)(const IEventParam*)) {
    add(eventName, makeListener(target, method));
  }
  template <class T>
  void RemoveListener(std::string_view eventName, T* target, void (T::*method)(const IEventParam*)) {
    remove(eventName, makeListener(target, method));
  }
  void AddListener(std::string_view eventName, void (*function)(const IEventParam*));
  void RemoveListener(std::string_view eventName, void (*function)(const IEventParam*));

  /// Calls the listeners as they stood when the call began. Whatever one throws ends the dispatch and reaches the
  /// sender. A component that was destroyed is passed over and forgotten: it needs to remove nothing.
  void TriggerEvent(std::string_view eventName, const IEventParam* eventParam = nullptr);

  static void Release();

 private:
  struct Listener {
    const void* target = nullptr;
    std::array<char, sizeof(void (EventManager::*)())> method{};
    bool isComponent = false;
    Identity identity;
    std::function<void(const IEventParam*)> call;

    bool isAlive() const { return !isComponent || Referable::isAlive(identity); }
    bool isSame(const Listener& other) const { return target == other.target && method == other.method; }
  };
  using BusEvent = std::shared_ptr<const std::vector<Listener>>;
  struct TextHash : std::hash<std::string_view> {
    using is_transparent = void;
  };

  template <class T>
  static Listener makeListener(T* target, void (T::*method)(const IEventParam*)) {
    Listener listener;
    listener.target = target;
    std::memcpy(listener.method.data(), &method, std::min(sizeof method, listener.method.size()));
    if constexpr (std::is_convertible_v<T*, const Referable*>) {
      listener.isComponent = true;
      listener.identity = target->identity();
    }
    listener.call = [target, method](const IEventParam* param) { (target->*method)(param); };
    return listener;
  }
  void add(std::string_view eventName, Listener listener);
  void remove(std::string_view eventName, const Listener& listener);

  std::unordered_map<std::string, BusEvent, TextHash, std::equal_to<>> _eventDictionary;
};
