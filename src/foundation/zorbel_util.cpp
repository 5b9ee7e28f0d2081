/*
 * Takes out spaces before cutting, so they use up no places.
 */
#include "foundation/zorbel_util.h"

#include "foundation/config.h"

std::string ZorbelUtil::GetShortenedAndCleanedGameName() {
  std::string name = Config::displayName;
  std::erase(name, ' ');
  return name.substr(0, 10);
}
