/*
 * Answers from the device profile, where the network flag outranks the kind: "wifi" without a
 * network is still "noInternet".
 */
#include "foundation/network_util.h"

#include "services/device_profile.h"

bool NetworkUtil::isNetworkConnected() { return deviceProfile().network; }

std::string NetworkUtil::getNetWorkType() {
  const std::string& kind = deviceProfile().networkKind;
  if (!deviceProfile().network) return "noInternet";
  return kind == "noInternet" || kind == "cellular" || kind == "wifi" ? kind : "unknow";
}
