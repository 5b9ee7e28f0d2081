#pragma once

#include "services/ads.h"

class Object;

// What the test ads of all networks share.

/// Takes its time, and fails as often as the settings say.
void loadTestAd(std::function<void(bool loaded)> answer);
void showTestAd(AdFormat format, std::function<void(AdEnd)> answer);
Object& makeTestBanner();
