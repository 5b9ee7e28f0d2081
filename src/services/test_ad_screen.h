#pragma once

#include "services/ads.h"

class Object;

// What a test ad looks like.

enum class TestAdEnd { Failed, Closed, Rewarded };
void showTestAd(AdFormat format, std::function<void(TestAdEnd)> answer);
Object& makeTestBanner(const BannerLook& look);
