/*
 * Darkens the screen around chosen areas and, in PinballGuide, plays a hand that pulls the lever.
 * The same areas feed the material's windows and the hit test, so a finger gets through where the
 * mask is clear. The guide takes its positions from the first area, so that list must not be
 * empty.
 */
#include "activities/pinball/pinball_guide.h"

#include "engine/canvas/fade.h"
#include "engine/format/format.h"
#include "engine/time/timers.h"
#include "profile/profile_manager.h"

// --- the mask ---

void ShaderGuideMask::start() {
  Image& image = *object().get<Image>();
  // A copy of its own keeps the windows set here out of other images that use the same material.
  _material = image.material ? image.material->copy() : std::make_shared<Material>();
  image.material = _material;
  image.takesHits = true;
  image.hitFilter = [this](glm::vec2 point) { return !isClearAt(point); };
  updateMask();
}

void ShaderGuideMask::late() {
  // Versions only grow, so one sum is enough to notice that the mask or an area has moved.
  uint32_t places = object().placeVersion();
  for (const Ref<Object>& area : highlightAreas) places += area ? area->placeVersion() : 0;
  if (std::exchange(_places, places) != places) updateMask();
}

bool ShaderGuideMask::isClearAt(glm::vec2 point) const {
  const glm::vec3 world = object().toWorld({point, 0});
  return std::ranges::any_of(highlightAreas, [&](const Ref<Object>& area) {
    return area && area->rectangle().contains(glm::vec2(area->toLocal(world)));
  });
}

/// Its middle and half its size, in the mask's own 0 to 1.
glm::vec4 ShaderGuideMask::windowOf(const Object& area) const {
  const Rectangle own = object().rectangle();
  glm::vec3 corners[4];
  area.worldCorners(corners);
  auto share = [&](glm::vec3 corner) { return (glm::vec2(object().toLocal(corner)) - own.min) / own.size(); };
  const glm::vec2 low = share(corners[0]), high = share(corners[2]);
  // Edges at 0.2 and 0.4 give a middle of 0.3 and a half size of 0.1.
  return {glm::clamp((low + high) / 2.0f, 0.0f, 1.0f), (high - low) / 2.0f};
}

void ShaderGuideMask::updateMask() {
  // Far outside 0 to 1 and without size. All four slots are written each time, so an area that is
  // gone leaves no window behind.
  constexpr glm::vec4 NoWindow{-10, -10, 0, 0};
  for (size_t i = 0; i < 4; ++i) {
    const bool isUsed = i < highlightAreas.size() && highlightAreas[i];
    _material->setVector(format("_Area{0}", i + 1), isUsed ? windowOf(*highlightAreas[i]) : NoWindow);
  }
  _material->setVector("_Color", {0, 0, 0, maskAlpha});
}

// --- the lesson ---

void PinballGuide::start() {
  constexpr float Above = 150;
  ShaderGuideMask::start();
  node_text->setLocalPosition({node_text->localPosition().x, leverPlace().y + Above, 0});
  playHand();
  every(this, 3, [this] { playHand(); });
  // Stored when the lesson appears, not when the player has pulled the lever.
  ProfileManager::Instance().setPinballGuideStatus(1);
}

void PinballGuide::playHand() {
  constexpr float Pull = 120;
  const Ref<Object> hand = &img_hand->object();
  const glm::vec3 from = leverPlace();
  // The last run left the hand low, small and invisible, so all three are reset. A run lasts one
  // second of the three between calls.
  hand->setLocalPosition(from);
  hand->setLocalScale(1);
  img_hand->setAlpha(1);
  sequence(this)
      .append(scale(hand, 0.8f, 0.5))
      .insert(0.3, moveLocalY(hand, from.y - Pull, 0.5))
      .insert(0.8, fade(img_hand, 0, 0.2));
}
