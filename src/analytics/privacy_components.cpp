/*
 * Finds out where the player is, asks for consent where the country needs it, and reports the
 * region. start() runs the check as a routine unless the stored mark is already 1. The lookup may
 * fail or be switched off, and then the device's region decides. The mark is set at once when no
 * popup is needed, and otherwise by the callback handed to the popup.
 */
#include "analytics/privacy_components.h"

#include <algorithm>

#include "analytics/gdpr_manager.h"
#include "analytics/log_manager.h"
#include "engine/http/http.h"
#include "engine/object/component_class.h"
#include "foundation/device_helper.h"
#include "foundation/local_storage.h"
#include "foundation/logging.h"

void GDPRCheck::start() {
  if (LocalStorage::GetInt(KEY_GDPR) != 1) run(this, check());
}

bool GDPRCheck::needsPopup(const std::string& country, const std::string& region) {
  // The 27 members of the European Union and the United Kingdom. The United States are not listed,
  // because there the region decides too.
  constexpr std::string_view Countries[] = {"AT", "BE", "BG", "HR", "CY", "CZ", "DK", "EE", "FI", "FR",
                                            "DE", "GR", "HU", "IE", "IT", "LV", "LT", "LU", "MT", "NL",
                                            "PL", "PT", "RO", "SK", "SI", "ES", "SE", "GB"};
  std::string code = country;
  // The parameter is unsigned char because toupper is undefined for negative values, which a plain
  // char may hold. With this step "de" is found as "DE".
  std::transform(code.begin(), code.end(), code.begin(), [](unsigned char c) { return std::toupper(c); });
  return std::find(std::begin(Countries), std::end(Countries), code) != std::end(Countries) ||
         (country == "US" && region == "CA");
}

Routine GDPRCheck::check() {
  const PrivacySettings& settings = privacySettings();
  HttpRequest request{.method = "POST", .address = settings.ipLookupAddress, .secondsAtMost = settings.lookupSeconds};
  request.headers = {{"Content-Type", "application/x-www-form-urlencoded"}};
  request.body = "token=" + settings.ipLookupToken;
  // country starts as the device's region and is replaced only by a good answer. reportedCountry
  // stays "None" until then, so the report never passes the device's guess off as a lookup.
  std::string ip, country = DeviceHelper::GetRegion(), region, reportedCountry = "None", problem;
  if (!settings.ipLookupAddress.empty()) try {  // else the device's own region must do
      HttpResponse response = co_await httpClient().send(request);
      Json reply = parseJson(response.body);
      // An error status doesn't throw, so it is turned into a problem here; country and region
      // then keep their starting values.
      if (response.status >= 400) {
        problem = std::to_string(response.status) + " " + response.reason;
      } else {
        ip = readText(reply, "ip"), region = readText(reply, "region");
        country = reportedCountry = readText(reply, "country");
      }
    } catch (const std::exception& error) {
      problem = error.what();
    }
  if (!problem.empty()) Logging::LogError(problem);
  auto settle = [] { LocalStorage::SetInt(KEY_GDPR, 1); };
  // With a popup the mark waits until the popup calls settle, so a game closed before that asks
  // again at its next start. The report below doesn't wait for the answer.
  needsPopup(country, region) ? privacySettings().openPrivacyPopup(settle) : settle();
  LogManager::Instance().logUserRegion(ip, reportedCountry, region);
}

void registerPrivacyComponents() { componentClasses().add<GDPRCheck>("GDPRCheck"); }
