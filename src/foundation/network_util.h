#pragma once

#include <string>

/// Whether the device has a network, and which; asked anew on every call.
struct NetworkUtil {
  static bool isNetworkConnected();

  // --- not called by this game, but open to whoever builds on it ---
  static std::string getNetWorkType();  ///< "noInternet", "cellular", "wifi" or "unknow"
};
