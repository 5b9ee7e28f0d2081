#pragma once

#include <glm/glm.hpp>

/// A component that knows how large its object would like to be: labels do.
class PreferredSize {
 public:
  virtual ~PreferredSize() = default;
  /// For a width that it may fill; 0 means as wide as it likes.
  virtual glm::vec2 preferredSize(float width) const = 0;
};
