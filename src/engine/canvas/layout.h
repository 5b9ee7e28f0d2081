#pragma once

#include "engine/data/fields.h"
#include "engine/object/object.h"

enum class LayoutKind { Vertical, Horizontal, Grid };

/// Places its active children one after the other, and can take its size from them. Grids fill rows from the top left.
class Layout : public Component {
 public:
  LayoutKind kind = LayoutKind::Vertical;
  glm::vec4 padding{0};  ///< left, bottom, right, top
  glm::vec2 spacing{0};
  glm::vec2 align{0.5f, 0.5f};               ///< where the children lie in what room is left, 0 to 1
  int columns = 1;                           ///< of a grid
  glm::vec2 cell{0};                         ///< of a grid
  bool fitWidth = false, fitHeight = false;  ///< takes its own size from its children
  bool reversed = false;

  template <class F>
  void fields(F& f) {
    f("kind", kind), f("padding", padding), f("spacing", spacing), f("align", align), f("columns", columns);
    f("cell", cell), f("fitWidth", fitWidth), f("fitHeight", fitHeight), f("reversed", reversed);
  }

  void enabled() override;  ///< what changed while it was hidden was not laid out
  void arrange();

 private:
  void arrangeGrid(const std::vector<Object*>& children);
  void arrangeLine(const std::vector<Object*>& children);
  void fit(glm::vec2 content);
};

/// Gives its object the size that its label or layout prefers.
class FitContent : public Component {
 public:
  bool width = true, height = true;
  float widest = 0;  ///< wider texts wrap; 0: any width
  glm::vec2 margin{0};
  template <class F>
  void fields(F& f) {
    f("width", width), f("height", height), f("widest", widest), f("margin", margin);
  }
  void enabled() override;
  void arrange();
};

template <>
struct JsonConverter<LayoutKind> {
  static void read(const Json& json, LayoutKind& value);
  static Json write(const LayoutKind& value);
};

/// Settles everything that has changed since; the frame calls it, and whoever reads a size.
void settleLayout();
void hookLayout();
