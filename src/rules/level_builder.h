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
// The toy may be 5 or so wide; it is fitted to the screen. It comes out solid: what lies whole on an earlier piece
// follows its surface like icing, and everything else is a body, set into its neighbours. Half discs, and whatever says
// `"form": "turned"`, are round as from a lathe, with all that stands on them; a low box across such a body is a ring
// around it. `behind` paints a piece on the back, `both` on either side: legs, wheels, wings. What goes through the toy
// from front to back, as an aeroplane's wing does, is written before its body, with a `depth`.
//
// Screws find their own places; missing ones are added until all boxes are full. What is painted in "black" is a face:
// they keep away from it, so eyes and noses are marks, not pieces. `hidden` is the dial of difficulty. `level_sheet
// PICTURE.png LEVEL.json...` shows toys from four sides. Every word is explained in level_plan.h.

/// Makes a level's bundle out of its plan, and refuses a toy that can't be taken apart.
void buildLevel(const std::string& name, const LevelPlan& plan, BundleWriter& writer,
                std::vector<std::string>& problems);
