#include "engine/object/reference.h"

#include <vector>

namespace {

// Places are handed out again after their owner has died; the generation tells old handles from new ones.
// Never destroyed: objects with static life may retire after everything else.
struct Places {
  std::vector<uint32_t> generations{1};  // place 0 names nothing
  std::vector<uint32_t> free;
};
Places& places() {
  static auto* places = new Places();
  return *places;
}

}  // namespace

Referable::Referable() {
  Places& all = places();
  if (all.free.empty()) {
    all.generations.push_back(1);
    _identity = {uint32_t(all.generations.size() - 1), 1};
  } else {
    uint32_t place = all.free.back();
    all.free.pop_back();
    _identity = {place, all.generations[place]};
  }
}

Referable::~Referable() {
  retire();
  places().free.push_back(_identity.place);
}

bool Referable::retired() const { return !isAlive(_identity); }

bool Referable::isAlive(Identity identity) {
  return identity.place != 0 && places().generations[identity.place] == identity.generation;
}

void Referable::retire() {
  if (!retired()) ++places().generations[_identity.place];
}
