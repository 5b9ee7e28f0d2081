/*
 * Keeps the text of templates by name and lays them into one another. expand() parses the named
 * template afresh, expands that one first, then lays the use's own members over its root, "with"
 * over the places inside, and adds the children last. A tree without "template" is only searched
 * for uses among its children.
 */
#include "packer/nested_templates.h"
#include "engine/format/format.h"

#include <algorithm>

namespace {

/// Folders are found in any case, as their bundles are.
std::string keyOf(const std::string& name) {
  // Without a slash the whole name counts as the folder: "Common/Button" becomes "common/Button",
  // "Common" becomes "common".
  const size_t end = std::min(name.find('/'), name.size());
  return lowerCase(name.substr(0, end)) + name.substr(end);
}

/// Lays what a use states over what the template gives: objects member by member, everything else whole.
void layOver(Json& base, const Json& given) {
  for (auto& [member, value] : given.items()) {
    if (value.is_object() && base.contains(member) && base[member].is_object()) {
      layOver(base[member], value);
    } else {
      base[member] = value;
    }
  }
}

// Walks down by child names. An empty path gives the node itself, a missing step null; of children
// with the same name the last is taken.
Json* findChild(Json& node, const std::string& path) {
  Json* place = &node;
  for (size_t begin = 0; begin < path.size() && place;) {
    size_t end = std::min(path.find('/', begin), path.size());
    std::string step = path.substr(begin, end - begin);
    Json* next = nullptr;
    if (place->contains("children")) {
      for (Json& child : (*place)["children"]) {
        if (readText(child, "name") == step) next = &child;
      }
    }
    place = next;
    begin = end + 1;
  }
  return place;
}

}  // namespace

void TemplateSources::add(const std::string& name, std::string source) { _sources[keyOf(name)] = std::move(source); }

Json TemplateSources::expand(const Json& source, const std::string& file, std::vector<std::string>& problems,
                             std::vector<std::string> around) const {
  Json result = source;
  if (source.contains("template")) {
    std::string name = readText(source, "template");
    auto found = _sources.find(keyOf(name));
    if (found == _sources.end()) {
      problems.push_back(file + ": no template " + name);
      return result;
    }
    auto inner = around;
    inner.push_back(found->first);
    // Compares stored keys, so a different case in the folder can't hide a loop, which would
    // recurse without end.
    if (std::count(around.begin(), around.end(), found->first)) {
      problems.push_back(file + ": template " + name + " holds itself");
      return result;
    }
    result = parseJson(found->second);
    if (result.is_discarded()) return Json::object();  // its own file is told
    // Must come before "with" is applied, so that its paths can reach into templates nested in
    // this one.
    result = expand(result, file, problems, inner);
    Json given = source;
    given.erase("template");
    Json inside = given.contains("with") ? given["with"] : Json::object();
    Json added = given.contains("children") ? given["children"] : Json::array();
    given.erase("with");
    given.erase("children");
    layOver(result, given);
    for (auto& [path, members] : inside.items()) {
      if (Json* child = findChild(result, path)) {
        layOver(*child, members);
      } else {
        problems.push_back(file + ": template " + name + " has nothing at " + path);
      }
    }
    // These children are written by the user of the template, not in it, so they get `around`
    // without this template and may use it again.
    for (const Json& child : added) result["children"].push_back(expand(child, file, problems, around));
    return result;
  }
  if (result.contains("children")) {
    for (Json& child : result["children"]) child = expand(child, file, problems, around);
  }
  return result;
}
