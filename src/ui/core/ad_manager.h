#pragma once

#include <functional>
#include <string>
#include <vector>

#include "foundation/singleton.h"

/// Interim: the ads facade lands here.
class AdManager : public Singleton<AdManager> {
 public:
  void initAdDaily() {}
  void addIapInfo() {}
  void hideBanner() {}
  void showBanner() {}
};
