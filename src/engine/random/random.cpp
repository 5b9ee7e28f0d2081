/*
 * Keeps the one shared generator, built when first asked for.
 */
#include "engine/random/random.h"

Random& gameRandom() {
  static Random random;
  return random;
}
