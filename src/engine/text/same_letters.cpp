/*
 * Lifts the limit of each shown label to find the size it needs by itself, then limits them all to
 * the smallest; rests while the same labels are shown and settled.
 */
#include "engine/text/same_letters.h"

#include <algorithm>

void SameLetters::late() {
  std::vector<Ref<Label>> shown;
  std::ranges::copy_if(labels, std::back_inserter(shown),
                       [](const Ref<Label>& label) { return label && label->object().isActiveInTree(); });
  if (shown == _shown && std::ranges::all_of(shown, [](const Ref<Label>& label) { return label->isSettled(); })) return;
  float smallest = 0;
  for (const Ref<Label>& label : shown) {
    // An old limit would hide that a label now has room for more.
    label->setLargest(0);
    label->rebuild();
    const float size = label->size() * label->shrunkTo();
    smallest = smallest == 0 ? size : std::min(smallest, size);
  }
  for (const Ref<Label>& label : shown) {
    label->setLargest(smallest);
    label->rebuild();
  }
  _shown = std::move(shown);
}
