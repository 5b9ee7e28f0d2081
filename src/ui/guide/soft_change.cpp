/*
 * Fades objects in and out through a `CanvasGroup`, which is added on first use. Either function
 * kills the running fade first, so the latest call wins.
 */
#include "ui/guide/soft_change.h"

#include "engine/canvas/fade.h"
#include "engine/object/world.h"

namespace {

constexpr double Seconds = 0.2;

Ref<CanvasGroup> groupOf(Object& shown) {
  CanvasGroup* group = shown.get<CanvasGroup>();
  return group ? group : &shown.add<CanvasGroup>();
}

}  // namespace

void appearSoftly(const Ref<Object>& shown) {
  Ref<CanvasGroup> group = groupOf(*shown);
  // An unfinished vanish would otherwise switch the object off at its end.
  killTweens(group);
  // Only a hidden object starts from 0; one caught while vanishing brightens from where it is.
  if (!shown->isActive()) group->alpha = 0;
  shown->setActive(true);
  group->takesInput = group->blocksHits = true;
  fadeGroup(group, 1, Seconds);
}

void vanishSoftly(const Ref<Object>& shown) {
  // Under an inactive parent there is nothing to see fade, but the object's own flag must still be
  // cleared.
  if (!shown->isActiveInTree()) return shown->setActive(false);
  Ref<CanvasGroup> group = groupOf(*shown);
  killTweens(group);
  group->takesInput = group->blocksHits = false;
  fadeGroup(group, 0, Seconds).onComplete([shown] { shown->setActive(false); });
}
