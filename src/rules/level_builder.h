#pragma once

#include "engine/bundles/bundle.h"
#include "rules/level_plan.h"

// How to write a level. A file of `content/levels/` lists the pieces of a model from the back to the front, as one
// would paint it: a shape, where it is, how large, which colour, how many screws.
//
//   { "pieces": [
//     { "shape": "circle", "size": 2.4, "colour": "brown", "screws": 3,
//       "marks": [{ "shape": "circle", "pos": [-0.5, 0.2], "size": 0.3, "colour": "black" }] },
//     { "shape": "drop", "pos": [0.8, 1.2], "size": [0.6, 0.8], "colour": "wood", "screws": 1, "mirror": true }
//   ] }
//
// The model may be 5 or so wide; it is fitted to the screen. Whatever overlaps stands one before the other and hides
// the screws below: that is the puzzle. A piece that overlaps nothing before it becomes thick, as a body is; what lies
// whole on another stays thin. `both` puts a piece's twin on the back, so that the model has something to show from
// there. Screws find their own places, also on the back; missing ones are added until all boxes are full. `level_sheet
// PICTURE.png LEVEL.json...` shows models from four sides. Every word is explained in level_plan.h.

/// Makes a level's bundle out of its plan: lays the pieces one before the other, finds places for the screws, and
/// refuses a model that can't be taken apart.
void buildLevel(const std::string& name, const LevelPlan& plan, BundleWriter& writer,
                std::vector<std::string>& problems);
