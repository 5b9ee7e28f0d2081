#pragma once

#include "engine/object/object.h"

// What a lesson shows comes and goes softly. While it goes, touches pass through it already.

void appearSoftly(const Ref<Object>& shown);
void vanishSoftly(const Ref<Object>& shown);
