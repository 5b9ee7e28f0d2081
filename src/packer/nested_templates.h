#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/data/json.h"

/// Templates as they are written, to be laid into one another:
///
///   { "template": "common/Button", "name": "play", "pos": [0, 40], "with": { "label": { "Label": { "text": "Play" } }
///   } }
///
/// What stands beside "template" goes over the template's own root, "with" over what lies at those paths in it, and
/// "children" are added.
class TemplateSources {
 public:
  void add(const std::string& name, std::string source);  ///< as "folder/name"
  /// The whole tree. `around` names the templates that are being expanded: none may hold itself.
  Json expand(const Json& source, const std::string& file, std::vector<std::string>& problems,
              std::vector<std::string> around = {}) const;

 private:
  std::map<std::string, std::string> _sources;
};
