#include "services/device_profile.h"

#include "engine/lifetime/world_value.h"
#include "engine/window/screen.h"

DeviceProfile& deviceProfile() {
  static DeviceValue<DeviceProfile> profile;
  return profile;
}

float screenDensity() {
  float given = deviceProfile().density;
  const bool isTablet = screen().aspect() >= 1 / 1.6f;
  return given > 0 ? given : float(screen().size.x) / (isTablet ? 768.0f : 360.0f);
}
