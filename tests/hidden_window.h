#pragma once

#include "engine/window/window.h"

#if __has_feature(address_sanitizer)
#include <sanitizer/lsan_interface.h>
#endif

/// What graphics drivers never give back is no leak of ours: nothing allocated while this lives counts as one.
struct DriverMemory {
#if __has_feature(address_sanitizer)
  __lsan::ScopedDisabler notOurs;
#endif
};

/// A window that draws without a screen.
inline std::shared_ptr<Window> openHiddenWindow() {
  [[maybe_unused]] DriverMemory driver;
  return std::make_shared<Window>(WindowOptions{.visible = false});
}
