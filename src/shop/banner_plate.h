#pragma once

#include "engine/object/object.h"
#include "foundation/singleton.h"

/// The plate over the ad banner, with the button that removes ads. It comes and goes with the banner.
class BannerPlate : public Singleton<BannerPlate> {
 public:
  void refresh();
  void onClickRemoveAds();

 private:
  void create();

  Ref<Object> _plate;
};
