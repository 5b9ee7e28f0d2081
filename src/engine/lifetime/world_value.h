#pragma once

#include <functional>
#include <memory>

/// For what is more than a value: `reset` runs whenever a world ends.
void onWorldReset(std::function<void()> reset);
void resetWorldValues();
/// What is outside of the game, as the device and its services, stays while the game begins anew. Tests get a new one.
void onDeviceReset(std::function<void()> reset);
void resetDevice();

/// A value that belongs to one world: in the next it is as it was at first. For static places alone. What has members
/// keeps them; numbers are read and written as they are.
///
///   static inline WorldValue<int> remoteOpenLevel;  // 0 again
///   static inline WorldValue<float> slowest{0.1f};
///   static inline WorldValue<std::vector<Offer>> offers;
template <class T, void (*OnReset)(std::function<void()>) = onWorldReset>
class WorldValue : public T {
 public:
  WorldValue() { beginAnewWithEachWorld(); }
  explicit WorldValue(T first) : T(first) {
    OnReset([this, first = std::move(first)] { *this = first; });
  }
  WorldValue(const WorldValue&) = delete;
  WorldValue& operator=(T value) {
    T::operator=(std::move(value));
    return *this;
  }

 private:
  void beginAnewWithEachWorld() {
    OnReset([this] {
      if constexpr (std::is_move_assignable_v<T>) {
        *this = T();
      } else {
        this->clear();
      }
    });
  }
};

template <class T, void (*OnReset)(std::function<void()>)>
  requires std::is_scalar_v<T>
class WorldValue<T, OnReset> {
 public:
  explicit WorldValue(T first = T()) : _value(first) {
    OnReset([this, first] { _value = first; });
  }
  WorldValue(const WorldValue&) = delete;
  WorldValue& operator=(T value) {
    _value = value;
    return *this;
  }
  operator T&() { return _value; }
  operator const T&() const { return _value; }

 private:
  T _value;
};

template <class T>
using DeviceValue = WorldValue<T, onDeviceReset>;

/// Where an outside service is found: the local one, until somebody brings another. One that keeps the game's listeners
/// goes with its world (`onWorldReset`).
///
///   ServiceSlot<ReviewService> current(&makeLocal<ReviewService, NoReviewService>);
template <class Service, void (*OnReset)(std::function<void()>) = onDeviceReset>
class ServiceSlot {
 public:
  explicit ServiceSlot(std::unique_ptr<Service> (*makeLocal)()) : _makeLocal(makeLocal) {}
  Service& operator*() {
    if (!_service) _service = _makeLocal();
    return *_service;
  }
  /// None brings the local one back.
  ServiceSlot& operator=(std::unique_ptr<Service> service) {
    _service = std::move(service);
    return *this;
  }

 private:
  std::unique_ptr<Service> (*_makeLocal)();
  WorldValue<std::unique_ptr<Service>, OnReset> _service;
};

template <class Service, class Local>
std::unique_ptr<Service> makeLocal() {
  return std::make_unique<Local>();
}
