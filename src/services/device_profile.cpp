#include "services/device_profile.h"

#include "engine/window/screen.h"

DeviceProfile& deviceProfile() {
  static DeviceProfile profile;
  return profile;
}

float screenDensity() {
  float given = deviceProfile().density;
  return given > 0 ? given : float(screen().size.x) / 360;
}
