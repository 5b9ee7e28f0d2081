#pragma once

#include "engine/bundles/bundle.h"

/// How often some piece hangs on nothing while a toy is taken apart in any order: the share of the moments, from some
/// random games. Players see it as a head that stays in the air when the body has fallen.
float measureHanging(Bundle& level, const std::string& name, int games);
