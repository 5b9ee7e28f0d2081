#include "services/device_profile.h"

#include <SDL.h>
#include <langinfo.h>
#include <locale.h>

#include <algorithm>
#include <memory>

#include "engine/lifetime/world_value.h"
#include "engine/window/screen.h"

DeviceProfile& deviceProfile() {
  static DeviceValue<DeviceProfile> profile;
  return profile;
}

namespace {

/// The platform's number of a language, English for one that has none here.
int numberOf(const std::string& language, const std::string& region) {
  constexpr std::pair<std::string_view, int> Numbers[] = {{"ar", 1},  {"de", 15}, {"es", 34}, {"fr", 14}, {"id", 20},
                                                          {"it", 21}, {"ja", 22}, {"ko", 23}, {"pl", 27}, {"pt", 28},
                                                          {"ru", 30}, {"th", 36}, {"tr", 37}, {"zh", 40}};
  constexpr int English = 10, ChineseTraditional = 41;
  if (language == "zh" && (region == "TW" || region == "HK" || region == "MO")) return ChineseTraditional;
  auto found = std::ranges::find(Numbers, language, &std::pair<std::string_view, int>::first);
  return found == std::end(Numbers) ? English : found->second;
}

}  // namespace

void askSystem() {
  DeviceProfile& device = deviceProfile();
  const std::unique_ptr<SDL_Locale, void (*)(void*)> wishes(SDL_GetPreferredLocales(), SDL_free);
  if (wishes && wishes->language) {
    if (wishes->country) device.region = wishes->country;
    device.language = numberOf(wishes->language, device.region);
  }
  if (locale_t numbers = newlocale(LC_NUMERIC_MASK | LC_CTYPE_MASK, "", nullptr)) {
    device.decimalSign = nl_langinfo_l(RADIXCHAR, numbers);
    if (std::string sign = nl_langinfo_l(THOUSEP, numbers); !sign.empty()) device.groupSign = sign;
    freelocale(numbers);
  }
}

float screenDensity() {
  float given = deviceProfile().density;
  const bool isTablet = screen().aspect() >= 1 / 1.6f;
  return given > 0 ? given : float(screen().size.x) / (isTablet ? 768.0f : 360.0f);
}
