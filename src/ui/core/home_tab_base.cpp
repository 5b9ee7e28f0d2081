/*
 * Fades a home page in under a touch lock that lasts as long as the fade, and destroys the page
 * when it closes.
 */
#include "ui/core/home_tab_base.h"

#include "engine/canvas/fade.h"
#include "engine/time/timers.h"
#include "ui/core/touch_lock.h"

void HomeTabBase::moveOpenAnim(int index) {
  viewIndex = index;
  rootNode->alpha = 0;
  sequence(this).append(fadeGroup(rootNode, 1, 0.3)).onEnd([lock = std::make_shared<TouchLock>()] {});
}

void HomeTabBase::moveCloseAnim(bool returnHome) {
  if (returnHome) return closeOver();
  // The page stays for as long as a fade-in takes, so the next one has something to cover.
  after(this, 0.3, [this] { closeOver(); });
}

void HomeTabBase::closeOver() { destroy(&object()); }
