/*
 * Holds the one device profile and fills part of it from the environment of the process. askSystem
 * reads the locale variables for region and language, then asks the C library for the signs in
 * numbers; what it can't learn mostly stays as the profile had it. screenDensity prefers the
 * profile's value and otherwise derives one from the window.
 */
#include "services/device_profile.h"

#include <langinfo.h>
#include <locale.h>

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <sstream>

#include "engine/lifetime/world_value.h"
#include "engine/window/screen.h"

DeviceProfile& deviceProfile() {
  static DeviceValue<DeviceProfile> profile;
  return profile;
}

namespace {

struct Locale {
  std::string language, region;
};

/// Of "pt_BR.UTF-8", "de" or "sr_RS@latin".
Locale readLocale(std::string_view text) {
  text = text.substr(0, text.find_first_of(".@"));
  // Without a "_" both positions are held at the end of the text, as substr throws beyond it.
  // "pt_BR" gives "pt" and "BR"; "de" gives "de" and an empty region.
  const size_t line = std::min(text.find('_'), text.size());
  return {std::string(text.substr(0, line)), std::string(text.substr(std::min(line + 1, text.size())))};
}

/// The first of these variables that says something.
std::string firstSet(std::initializer_list<const char*> names) {
  for (const char* name : names) {
    if (const char* value = std::getenv(name); value && *value) return value;
  }
  return "";
}

/// The platform's number of a language; 0 for one that the game doesn't speak.
int numberOf(const Locale& locale) {
  constexpr std::pair<std::string_view, int> Numbers[] = {{"ar", 1},  {"de", 15}, {"en", 10}, {"es", 34}, {"fr", 14},
                                                          {"id", 20}, {"it", 21}, {"ja", 22}, {"ko", 23}, {"pl", 27},
                                                          {"pt", 28}, {"ru", 30}, {"th", 36}, {"tr", 37}, {"zh", 40}};
  constexpr int ChineseTraditional = 41;
  // Comes before the table, which has a single entry for "zh": "zh_TW" gives 41, "zh_CN" 40.
  if (locale.language == "zh" && (locale.region == "TW" || locale.region == "HK" || locale.region == "MO"))
    return ChineseTraditional;
  auto found = std::ranges::find(Numbers, locale.language, &std::pair<std::string_view, int>::first);
  return found == std::end(Numbers) ? 0 : found->second;
}

void askForNumberSigns(DeviceProfile& device) {
  // The empty name means the environment's locale. It is a separate object, so the locale of the
  // process stays unchanged.
  const std::unique_ptr<std::remove_pointer_t<locale_t>, decltype(&freelocale)> numbers(
      newlocale(LC_NUMERIC_MASK | LC_CTYPE_MASK, "", nullptr), freelocale);
  // The signs come as bytes in the locale's own encoding, so other encodings are left alone.
  // LC_CTYPE is in the mask because CODESET depends on it.
  if (!numbers || std::string_view(nl_langinfo_l(CODESET, numbers.get())) != "UTF-8") return;
  device.decimalSign = nl_langinfo_l(RADIXCHAR, numbers.get());
  device.groupSign = nl_langinfo_l(THOUSEP, numbers.get());
}

}  // namespace

void askSystem() {
  DeviceProfile& device = deviceProfile();
  const std::string system = firstSet({"LC_ALL", "LC_MESSAGES", "LANG"});
  const Locale own = readLocale(system);
  if (own.language.empty() || own.language == "C" || own.language == "POSIX") return;  // then no other wish counts
  if (!own.region.empty()) device.region = own.region;

  std::istringstream wishes(firstSet({"LANGUAGE"}) + ":" + system);  // as "nl:de:en", the dearest first
  for (std::string wish; std::getline(wishes, wish, ':');) {
    // For "nl:de:en", "nl" gives 0 and "de" gives 15, which ends the search. An unset LANGUAGE
    // leaves an empty first wish, which gives 0 and is passed over. If no wish is known, the
    // language ends as 0.
    device.language = numberOf(readLocale(wish));
    if (device.language > 0) break;
  }
  askForNumberSigns(device);
}

float screenDensity() {
  float given = deviceProfile().density;
  const bool isTablet = screen().aspect() >= 1 / 1.6f;
  // A window 1080 pixels wide gives 1080 / 360 = 3 on a phone; one of 1536 gives 1536 / 768 = 2 on
  // a tablet.
  return given > 0 ? given : float(screen().size.x) / (isTablet ? 768.0f : 360.0f);
}
