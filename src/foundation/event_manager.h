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
#include "foundation/singleton.h"

/// What travels with an event.
struct IEventParam {
  virtual ~IEventParam() = default;
};

/// Tells many that something happened without knowing them: an event is fired by name, and every listener under that
/// name is called at once. A listener is a target and its method, which takes the event's record or nothing; removing
/// it removes every registration of the two.
class EventManager : public Singleton<EventManager> {
 public:
  using Keys = EventKeys;

  template <class T>
  void AddListener(EventName event, T* target, void (T::*method)()) {
    add(event, makeListener(target, method, [target, method](const void*) { (target->*method)(); }));
  }
  template <class Record, class T>
  void AddListener(EventKey<Record> event, T* target, void (T::*method)(const Record&)) {
    add(event, makeListener(target, method, [target, method](const void* record) {
          (target->*method)(*static_cast<const Record*>(record));
        }));
  }
  template <class T, class... Record>
  void RemoveListener(EventName event, T* target, void (T::*method)(const Record&...)) {
    remove(event, makeListener(target, method, {}));
  }

  void AddListener(EventName event, void (*function)()) {
    add(event, makeListener(function, [function](const void*) { function(); }));
  }
  template <class Record>
  void AddListener(EventKey<Record> event, void (*function)(const std::type_identity_t<Record>&)) {
    add(event,
        makeListener(function, [function](const void* record) { function(*static_cast<const Record*>(record)); }));
  }
  template <class... Record>
  void RemoveListener(EventName event, void (*function)(const Record&...)) {
    remove(event, makeListener(function, {}));
  }

  /// Calls the listeners as they stood when the call began. Whatever one throws ends the dispatch and reaches the
  /// sender. A component that was destroyed is passed over and forgotten: it needs to remove nothing.
  void TriggerEvent(EventKey<> event) { dispatch(event, nullptr); }
  template <class Record>
  void TriggerEvent(EventKey<Record> event, const std::type_identity_t<Record>& record) {
    dispatch(event, &record);
  }

  static void Release();

 private:
  using Call = std::function<void(const void*)>;
  struct Listener {
    const void* target = nullptr;
    std::array<char, sizeof(void (EventManager::*)())> method{};
    bool isComponent = false;
    Identity identity;
    Call call;

    bool isAlive() const { return !isComponent || Referable::isAlive(identity); }
    bool isSame(const Listener& other) const { return target == other.target && method == other.method; }
  };
  using BusEvent = std::shared_ptr<const std::vector<Listener>>;
  struct TextHash : std::hash<std::string_view> {
    using is_transparent = void;
  };

  template <class T, class Method>
  static Listener makeListener(T* target, Method method, Call call) {
    Listener listener;
    listener.target = target;
    std::memcpy(listener.method.data(), &method, std::min(sizeof method, listener.method.size()));
    if constexpr (std::is_convertible_v<T*, const Referable*>) {
      listener.isComponent = true;
      listener.identity = target->identity();
    }
    listener.call = std::move(call);
    return listener;
  }
  template <class Function>
  static Listener makeListener(Function* function, Call call) {
    Listener listener;
    listener.target = reinterpret_cast<const void*>(function);
    listener.call = std::move(call);
    return listener;
  }
  void add(EventName event, Listener listener);
  void remove(EventName event, const Listener& listener);
  void dispatch(EventName event, const void* record);

  std::unordered_map<std::string, BusEvent, TextHash, std::equal_to<>> _eventDictionary;
};
