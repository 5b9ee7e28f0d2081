#pragma once

#include "foundation/device_helper.h"

/// The strip at the bottom of the screen that a banner covers; screens keep their buttons above it.
struct BannerArea {
  static int points() { return DeviceHelper::Instance()->IsPad() ? 90 : 50; }
  /// In units of the UI, with a small gap.
  static float uiHeight() {
    constexpr int Gap = 4;
    return DeviceHelper::Instance()->Point2UIPixel(float(points() + Gap));
  }
};
