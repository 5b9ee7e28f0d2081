#pragma once

#include <functional>

/// Whether the player may be asked for tracking: here nobody has to be.
struct ATTrackingCheck {
  static void CheckATT(const std::function<void()>& attCompleteHandler) {
    if (attCompleteHandler) attCompleteHandler();
  }

  // --- not called by this game, but open to whoever builds on it ---
  static void FacebookEnableAdTracking(bool /*enabled*/) {}
};
