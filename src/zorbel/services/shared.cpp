/*
 * Holds the texts of the shared enums, listed in the order in which shared.h declares the
 * enumerators, so the two have to change together.
 */
#include "zorbel/services/shared.h"

namespace Zorbel {

Client::Members membersOf(RegionEnum) {
  return {{"AE", "AR", "AT", "AU", "BE", "BD", "BR",         "CA",   "CH",   "CN",   "DE", "DK", "EG",
           "ES", "FI", "FR", "GB", "HK", "ID", "IN",         "IS",   "IT",   "JP",   "KR", "KZ", "LATAM",
           "LU", "MX", "MY", "NA", "NG", "NL", "NO",         "PL",   "PK",   "QA",   "RU", "SA", "SE",
           "SG", "TH", "TR", "UK", "US", "VN", "WORLD_WIDE", "EMEA", "APAC", "OTHER"}};
}
Client::Members membersOf(PlatformEnum) { return {{"IOS", "ANDROID"}}; }
Client::Members membersOf(BothPlatformsEnum) { return {{"IOS", "ANDROID", "BOTH"}}; }
Client::Members membersOf(DayOfWeekEnum) {
  return {{"MONDAY", "TUESDAY", "WEDNESDAY", "THURSDAY", "FRIDAY", "SATURDAY", "SUNDAY"}};
}
// Borrows the weekday texts but numbers them from 1, so TUESDAY, which is 2, finds the second
// text.
Client::Members membersOf(EventDaysEnum) { return {membersOf(DayOfWeekEnum()).texts, int(EventDaysEnum::MONDAY)}; }

}  // namespace Zorbel
