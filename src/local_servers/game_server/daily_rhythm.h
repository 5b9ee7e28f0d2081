#pragma once

#include <cstdint>
#include <vector>

#include "engine/random/random.h"

/// People play in the evening, a little at noon, and sleep at night. Their time is counted in days of play: it stands
/// still while they sleep and has gone on by 1 a day later. Moments are seconds of UTC; `zone` is the person's, in
/// hours.
double playedDays(int64_t moment, int zone);
int64_t momentOf(double playedDays, int zone);  ///< the other way round

/// When somebody finishes a level, from `begin` to `end`, who finishes so many a day: a few in a row, then a pause.
std::vector<int64_t> playLevels(int64_t begin, int64_t end, int zone, double levelsADay, Random& random);
