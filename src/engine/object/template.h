#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/data/json.h"
#include "engine/object/asset_kind.h"

class Object;

/// Where templates get what they name, and where they say what is wrong with them: at run time the loaded bundles and
/// the log, in the content build the packed content and an error that stops it.
class TemplateSource {
 public:
  virtual ~TemplateSource() = default;
  /// The asset of a kind under "bundle/name", or none.
  virtual std::shared_ptr<const void> asset(const char* kind, const std::string& name) = 0;
  virtual void problem(const std::string& text) = 0;
};

/// A tree of objects that can be made any number of times. Its JSON is read once; making an instance copies fields and
/// binds handles, and parses nothing.
class Template {
 public:
  static std::shared_ptr<const Template> read(const Json& json, TemplateSource& source);
  ~Template();

  const std::string& name() const;
  size_t countObjects() const;

  /// A copy as the last child of `parent` (of the root when there is none). Before it returns, `created` and `enabled`
  /// have run for everything in it that is active.
  Object& instantiate(Object* parent = nullptr) const;

 private:
  friend class TemplateReader;
  friend class TemplateCopier;

  struct Part;  // one component with its prototype
  struct Node;  // one object
  Template();
  std::vector<Node> _nodes;  // parents before children, in document order
};

Object& instantiate(const Template& source, Object* parent = nullptr);
