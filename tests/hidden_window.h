#pragma once

#include "engine/window/window.h"

#if __has_feature(address_sanitizer)
#include <sanitizer/lsan_interface.h>
#endif

/// A window that draws without a screen. What graphics drivers never give back is not counted as a leak of ours.
inline std::shared_ptr<Window> openHiddenWindow() {
#if __has_feature(address_sanitizer)
  __lsan::ScopedDisabler notOurs;
#endif
  return std::make_shared<Window>(WindowOptions{.visible = false});
}
