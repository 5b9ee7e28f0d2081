#include "engine/lifetime/world_value.h"

#include <vector>

namespace {

using Resets = std::vector<std::function<void()>>;
// Never destroyed, and there before any static value registers.
Resets& ofWorld() {
  static Resets& resets = *new Resets();
  return resets;
}
Resets& ofDevice() {
  static Resets& resets = *new Resets();
  return resets;
}

void run(const Resets& resets) {
  for (size_t i = 0; i < resets.size(); ++i) {
    const std::function<void()> reset = resets[i];  // it may bring another into being
    reset();
  }
}

}  // namespace

void onWorldReset(std::function<void()> reset) { ofWorld().push_back(std::move(reset)); }
void resetWorldValues() { run(ofWorld()); }
void onDeviceReset(std::function<void()> reset) { ofDevice().push_back(std::move(reset)); }
void resetDevice() { run(ofDevice()); }
