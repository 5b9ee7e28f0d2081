#pragma once

#include <string>
#include <vector>

#include "engine/data/json.h"
#include "engine/sound/sound.h"

/// Renders sounds from short recipes, so that anybody can change one by changing a number:
///
///   "box_close": { "layers": [ { "play": "wood", "notes": "C3" },
///                              { "play": "bell", "notes": "C5 E5 G5", "step": 0.05, "at": 0.06 } ], "room": 0.2 }
///
/// A layer plays an instrument (see instruments.json); whatever it states itself replaces the instrument's own value.
/// Notes are names with octave ("F#4"), "." is a rest, "C4+E4" a chord, "_" lets the last one sound on.
/// "times": 4 plays a layer's notes four times. "accents": [1, 0.7] plays every second step softer. A "step" or
/// "accents" beside the layers count for all of them. Music has "parts", each with layers of its own, that follow one
/// another. A sound with "loop": true wraps its tail around to its start, so that it repeats without a seam.
Sound renderSound(const Json& recipe, const Json& instruments, std::vector<std::string>& problems);
