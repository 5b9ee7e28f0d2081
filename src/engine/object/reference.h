#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <stdexcept>
#include <type_traits>

/// Names one living thing. It stays unique: a place that is used again gets a new generation.
struct Identity {
  uint32_t place = 0;
  uint32_t generation = 0;
  bool operator==(const Identity&) const = default;
};

/// Base of what handles can refer to. Handles read as none from the moment it retires.
class Referable {
 public:
  Referable();
  Referable(const Referable&) = delete;
  Referable& operator=(const Referable&) = delete;
  virtual ~Referable();

  Identity identity() const { return _identity; }
  bool retired() const;

  static bool isAlive(Identity identity);

 protected:
  void retire();

 private:
  Identity _identity;
};

/// Thrown where code reaches through a handle whose target is gone; the guard around each hook logs it.
class ReferenceToNone : public std::logic_error {
 public:
  ReferenceToNone() : std::logic_error("reached through a reference to none") {}
};

/// A weak handle to an object, a component or an interface that a component implements.
/// Whatever outlives a call keeps one of these and meets "none" calmly.
template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* target) : _pointer(target), _identity(identify(target)) {}
  template <class U>
    requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>)
  Ref(const Ref<U>& other) : Ref(static_cast<T*>(other.get())) {}

  T* get() const { return _pointer && Referable::isAlive(_identity) ? _pointer : nullptr; }
  explicit operator bool() const { return get() != nullptr; }
  T* operator->() const { return &**this; }
  T& operator*() const {
    T* target = get();
    if (!target) throw ReferenceToNone();
    return *target;
  }

  /// Two handles are equal when they were made from the same thing, or when both read as none.
  friend bool operator==(const Ref& left, const Ref& right) {
    return left._identity == right._identity || (!left.get() && !right.get());
  }
  friend bool operator==(const Ref& left, std::nullptr_t) { return left.get() == nullptr; }

  /// Of the thing that it was made from, alive or not: what maps and sets of handles compare.
  Identity identity() const { return _identity; }

 private:
  static Identity identify(T* target) {
    if (!target) return {};
    if constexpr (std::is_convertible_v<T*, const Referable*>) {
      return target->identity();
    } else {
      auto* referable = dynamic_cast<const Referable*>(target);
      return referable ? referable->identity() : Identity{};
    }
  }

  T* _pointer = nullptr;
  Identity _identity;
};

template <>
struct std::hash<Identity> {
  size_t operator()(const Identity& identity) const {
    return std::hash<uint64_t>()(uint64_t(identity.generation) << 32 | identity.place);
  }
};

template <class T>
struct std::hash<Ref<T>> {
  size_t operator()(const Ref<T>& reference) const { return std::hash<Identity>()(reference.identity()); }
};
