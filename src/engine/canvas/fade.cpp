/*
 * Moves the alpha, colour, fill and sprite of canvas elements over time, by two routes. Code calls
 * fade, fadeGroup or fill, which pair a typed reference with a getter and setter; clips reach an
 * object by property name and look for a fitting component on it. Numbers travel as a vec4 on both
 * routes, and single values sit in x.
 */
#include "engine/canvas/fade.h"

#include "engine/animation/clip.h"
#include "engine/bundles/bundle.h"

namespace {

// The cast is unchecked: a Property has to be paired with a target of its own type, which the
// typed Ref parameters of the functions below ensure.
template <class T>
T& as(Referable& target) {
  return static_cast<T&>(target);
}
template <class T>
const T& as(const Referable& target) {
  return static_cast<const T&>(target);
}

constexpr Property Alpha{[](const Referable& t) { return glm::vec4(as<Graphic>(t).alpha()); },
                         [](Referable& t, const glm::vec4& v) { as<Graphic>(t).setAlpha(v.x); }};
constexpr Property GroupAlpha{[](const Referable& t) { return glm::vec4(as<CanvasGroup>(t).alpha); },
                              [](Referable& t, const glm::vec4& v) { as<CanvasGroup>(t).alpha = v.x; }};
constexpr Property Fill{[](const Referable& t) { return glm::vec4(as<Image>(t).fill()); },
                        [](Referable& t, const glm::vec4& v) { as<Image>(t).setFill(v.x); }};

}  // namespace

Tween fade(const Ref<Graphic>& graphic, float alpha, double seconds) {
  return tween(graphic, Alpha, glm::vec4(alpha), seconds);
}
Tween fadeGroup(const Ref<CanvasGroup>& group, float alpha, double seconds) {
  return tween(group, GroupAlpha, glm::vec4(alpha), seconds);
}
Tween fill(const Ref<Image>& image, float share, double seconds) {
  return tween(image, Fill, glm::vec4(share), seconds);
}

void registerCanvasProperties() {
  // A canvas group takes precedence: on an object with both, the group's alpha moves and the
  // graphic keeps its own.
  addAnimatedProperty("alpha", {[](Object& o, const glm::vec4& v) {
                                  if (auto* group = o.get<CanvasGroup>())
                                    group->alpha = v.x;
                                  else if (auto* graphic = o.get<Graphic>())
                                    graphic->setAlpha(v.x);
                                },
                                nullptr});
  addAnimatedProperty("colour", {[](Object& o, const glm::vec4& v) {
                                   if (auto* graphic = o.get<Graphic>()) graphic->setColour(Colour::from(v));
                                 },
                                 nullptr});
  addAnimatedProperty("fill", {[](Object& o, const glm::vec4& v) {
                                 if (auto* image = o.get<Image>()) image->setFill(v.x);
                               },
                               nullptr});
  // Takes text instead of numbers, hence the other slot. When nothing resolves under that name,
  // the image keeps the sprite it has.
  addAnimatedProperty("sprite", {nullptr, [](Object& o, const std::string& v) {
                                   auto sprite =
                                       std::static_pointer_cast<const Sprite>(resolveAsset(nullptr, "sprite", v));
                                   if (auto* image = o.get<Image>(); image && sprite) image->setSprite(sprite);
                                 }});
}
