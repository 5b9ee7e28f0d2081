#pragma once

#include "engine/data/json.h"

/// Takes out of a template what its labels say only to show its maker how they will look. The game writes those; a
/// player who comes first sees nothing there. A text stays when a text key stands beside the label, or when the label
/// says `"fixed": true`. Returns what it took, label by label in document order, or none.
Json takeSampleTexts(Json& part);
