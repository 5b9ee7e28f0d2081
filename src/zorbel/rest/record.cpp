#include "zorbel/rest/record.h"

#include <atomic>

namespace Zorbel::Client {

namespace {
std::atomic<bool> omits = false;
}

void omitNullMembers(bool omit) { omits = omit; }

std::string writeJson(View value, bool indented) {
  JsonText text(indented, omits);
  value.shape->write(value.value, text);
  return text.take();
}

}  // namespace Zorbel::Client
