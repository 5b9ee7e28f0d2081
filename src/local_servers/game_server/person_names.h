#pragma once

#include <string>

#include "engine/random/random.h"

/// A name as players choose them: "Marisol", "quiet_fern", "Jonas 84".
std::string inventName(Random& random);
