#pragma once

#include <string>

/// An icon of three or four fat pieces around (0, 0), some 90 units across. "own" in its body is the colour that the
/// drawing asks for.
struct Figure {
  const char* name;
  const char* colour;
  float rim;  ///< thickness of the dark outline
  const char* body;
};

/// None when there is no figure of that name.
const Figure* figureNamed(const std::string& name);
