#pragma once

#include "engine/object/event.h"

/// Tells that something in a container has changed, never what. Handlers run inside the operation that changed it.
class INotifyModified {
 public:
  using Signal = Event<>;

  INotifyModified() : _signal(std::make_shared<Signal>()) {}
  INotifyModified(const INotifyModified&) : INotifyModified() {}                 // a copy has listeners of its own
  INotifyModified(INotifyModified&& other) noexcept : _signal(other._signal) {}  // what moves takes them along
  INotifyModified& operator=(const INotifyModified&) { return *this; }
  virtual ~INotifyModified() = default;

  Signal& OnModified() { return *_signal; }
  void NotifyModified() { (*_signal)(); }

 protected:
  /// Shared, so that a value that outlives its container can still report to it.
  std::shared_ptr<Signal> _signal;
};
