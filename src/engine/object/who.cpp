/*
 * Builds the readable names that error messages use for whoever was at work, doing the lookups
 * only when a text is asked for.
 */
#include "engine/object/who.h"

#include <cxxabi.h>
#include <fmt/format.h>

#include <memory>
#include <typeinfo>

#include "engine/object/object.h"

std::string describe(const Whose& whose) {
  const auto* object = dynamic_cast<const Object*>(whose.owner.get());
  if (const auto* component = dynamic_cast<const Component*>(whose.owner.get())) object = &component->object();
  return object ? fmt::format("{} of {}", whose.what, object->name) : whose.what;
}

std::string describe(const Hook& hook) {
  int status = 0;
  // The demangled name comes from malloc, hence std::free; if demangling fails, the pointer is
  // null and "component" stands in.
  std::unique_ptr<char, decltype(&std::free)> name(
      abi::__cxa_demangle(typeid(hook.component).name(), nullptr, nullptr, &status), std::free);
  return fmt::format("{}.{} of {}", name ? name.get() : "component", hook.name, hook.component.object().name);
}
