#pragma once

#include "engine/time/routine.h"
#include "ui/core/ui_manager.h"

/// Keeps every touch away for as long as it lives. Whoever plays something that must not be disturbed holds one, so
/// that touches come back however that ends.
class TouchLock {
 public:
  TouchLock() { UIManager::Instance()->ForbidInteract(true); }
  ~TouchLock() {
    if (auto screens = UIManager::Instance()) screens->ForbidInteract(false);  // none when the game is ending
  }
  TouchLock(const TouchLock&) = delete;
};

/// For routines: `co_await quietly(seconds(1))` waits, and nothing takes a touch meanwhile.
template <class Awaited>
Routine quietly(Awaited awaited) {
  TouchLock lock;
  co_await awaited;
}
