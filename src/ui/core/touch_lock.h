#pragma once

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
