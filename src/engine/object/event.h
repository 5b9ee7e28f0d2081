#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <vector>

/// Many listeners, called in the order in which they were added, on the list as it stood when the call began.
/// Adding, removing and calling are safe from any thread.
template <class... Arguments>
class Event {
 public:
  using Listener = std::function<void(Arguments...)>;
  using Id = uint64_t;

  Id add(Listener listener) {
    std::lock_guard lock(_mutex);
    auto changed = _listeners ? std::make_shared<List>(*_listeners) : std::make_shared<List>();
    changed->push_back({++_lastId, std::move(listener)});
    _listeners = std::move(changed);
    return _lastId;
  }
  void remove(Id id) {
    std::lock_guard lock(_mutex);
    if (!_listeners) return;
    auto changed = std::make_shared<List>(*_listeners);
    std::erase_if(*changed, [id](const Entry& entry) { return entry.id == id; });
    _listeners = std::move(changed);
  }
  void clear() {
    std::lock_guard lock(_mutex);
    _listeners.reset();
  }
  bool empty() const { return !snapshot() || snapshot()->empty(); }

  void operator()(Arguments... arguments) const {
    auto listeners = snapshot();
    if (!listeners) return;
    for (const Entry& entry : *listeners) entry.call(arguments...);
  }

 private:
  struct Entry {
    Id id;
    Listener call;
  };
  using List = std::vector<Entry>;

  std::shared_ptr<const List> snapshot() const {
    std::lock_guard lock(_mutex);
    return _listeners;
  }

  mutable std::mutex _mutex;
  std::shared_ptr<const List> _listeners;
  Id _lastId = 0;
};
