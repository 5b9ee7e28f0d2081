/*
 * Turns whole-number colours of 0 to 255 into label styles, swaps a button's picture and empties
 * an object of its children. The four outline and shadow setters go through changeStyle, which
 * takes the label's style, lets a small function alter one colour and sets the whole style again.
 * A label without the effect is left untouched, so none of them can give a label its first outline
 * or shadow.
 */
#include "foundation/view_extension_methods.h"

void ViewExtensionMethods::Reset(Object& node) {
  node.setLocalPosition({0, 0, 0});
  node.setLocalScale(1);
  node.setLocalAngles({0, 0, 0});
}

namespace {

/// Changes one colour of a label's style when the label has that effect.
template <class Change>
void changeStyle(Label& label, bool hasEffect, Change change) {
  if (!hasEffect) return;
  LetterStyle style = label.style();
  change(style);
  label.setStyle(style);
}
// The division is done in float, since 128 / 255 in whole numbers would be 0 and not about 0.5.
Colour mixed(int r, int g, int b, float alpha) { return {float(r) / 255, float(g) / 255, float(b) / 255, alpha}; }

}  // namespace

void ViewExtensionMethods::setOutlineAlpha(Label& label, int alpha) {
  changeStyle(label, label.style().outlineWidth > 0, [&](LetterStyle& s) { s.outlineColour.a = float(alpha) / 255; });
}
void ViewExtensionMethods::setOutlineColor(Label& label, int r, int g, int b) {
  // The present alpha is carried over, so colour and alpha can be set in either order.
  changeStyle(label, label.style().outlineWidth > 0,
              [&](LetterStyle& s) { s.outlineColour = mixed(r, g, b, s.outlineColour.a); });
}
void ViewExtensionMethods::setShadowAlpha(Label& label, int alpha) {
  // A shadow is known by its alpha, an outline by its width.
  changeStyle(label, label.style().underlayColour.a > 0,
              [&](LetterStyle& s) { s.underlayColour.a = float(alpha) / 255; });
}
void ViewExtensionMethods::setShadowColor(Label& label, int r, int g, int b) {
  changeStyle(label, label.style().underlayColour.a > 0,
              [&](LetterStyle& s) { s.underlayColour = mixed(r, g, b, s.underlayColour.a); });
}

void ViewExtensionMethods::ChangeButtonSprite(Button& button, const Atlas* atlas, const std::string& spriteName) {
  auto sprite = atlas ? atlas->find(spriteName) : nullptr;
  auto* image = button.object().get<Image>();
  // An absent atlas, an unknown name or a button without an Image leaves the old picture in place.
  if (sprite && image) image->setSprite(sprite);
}

void ViewExtensionMethods::RemoveAllChildren(Object& node) {
  // The list is copied first, so the loop doesn't depend on what destroy does to the node's own
  // list.
  const std::vector<Object*> children = node.children();
  for (auto child = children.rbegin(); child != children.rend(); ++child) destroy(*child);
}
