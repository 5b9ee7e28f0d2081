#pragma once

#include <gtest/gtest.h>

#include "engine/window/screen.h"
#include "services/device_profile.h"

/// The screens on which tests look at the game. The tall phone has a camera in its upper edge and a home indicator at
/// the lower one, as most have today; the tablet has narrow bars.
inline constexpr glm::ivec2 Phone{720, 1280}, TallPhone{1080, 2400}, Tablet{768, 1024};
inline const auto EachShape = testing::Values(Phone, TallPhone, Tablet);

/// From the next start on the player holds such a device.
inline void holdDevice(glm::ivec2 shape) {
  setScreenSize(shape);
  deviceProfile().safeArea = {};
  if (shape == TallPhone) deviceProfile().safeArea = {0, 0.04f, 0, 0.07f};
  if (shape == Tablet) deviceProfile().safeArea = {0, 0.015f, 0, 0.02f};
}
