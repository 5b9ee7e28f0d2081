/*
 * Keeps a list of covers and tells from the order of the tree whether an object comes before the
 * highest active one. The list holds weak handles, so queries pass over covers that have died.
 */
#include "engine/object/resting.h"

#include <algorithm>

#include "engine/lifetime/world_value.h"

static WorldValue<std::vector<Ref<Object>>> covers;

void restBelow(Object& cover) {
  if (std::ranges::find(covers, Ref(&cover)) == covers.end()) covers.push_back(&cover);
}

void wakeBelow(const Object& cover) {
  // Handles to dead covers are dropped along the way.
  std::erase_if(covers, [&](const Ref<Object>& one) { return !one || one.get() == &cover; });
}

bool isAnyResting() { return !covers.empty(); }

static bool comesBefore(const Object& object, const Object& cover) {
  for (const Object* branch = &cover; branch->parent(); branch = branch->parent()) {
    for (const Object* own = &object; own->parent(); own = own->parent()) {
      // Both branches meet under their nearest shared parent, where sibling order decides. The
      // cover itself, its ancestors and its descendants meet it at one and the same branch, so
      // none of them comes before it.
      if (own->parent() == branch->parent()) return own->siblingIndex() < branch->siblingIndex();
    }
  }
  return false;
}

const Object* highestCover(const Object* leftOut) {
  const Object* highest = nullptr;
  for (const Ref<Object>& cover : covers) {
    if (!cover || cover.get() == leftOut || !cover->isActiveInTree()) continue;
    if (!highest || comesBefore(*highest, *cover)) highest = cover.get();
  }
  return highest;
}

bool isResting(const Object& object, const Object* leftOut) {
  const Object* cover = highestCover(leftOut);
  return cover && comesBefore(object, *cover);
}
