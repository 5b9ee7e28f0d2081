/*
 * Only records what is asked, as flags for others to read; a reset of the world values restores
 * their defaults.
 */
#include "engine/lifetime/requests.h"

#include "engine/lifetime/world_value.h"

Requests& requests() {
  static WorldValue<Requests> asked;
  return asked;
}

void suspend() { requests().away = true; }
void resume() { requests().away = false; }
void changeFocus(bool focused) { requests().focus = focused; }
void requestQuit() { requests().quit = true; }
bool isQuitRequested() { return requests().quit; }
