/*
 * Turns JSON into a reusable template and makes objects from it. Reading first lays out the nodes,
 * parents before children, with an empty prototype for each known component, and then fills the
 * prototypes' fields. Instantiating makes the objects and components, copies the fields from the
 * prototypes, and only then hangs the root in the tree. Names and paths are resolved against the
 * node list while reading, and mistakes go to the source as problems, mostly without stopping the
 * read. Methods named by text are looked up on live objects at the end.
 */
#include "engine/object/template.h"

#include <algorithm>

#include "engine/log/log.h"
#include "engine/object/component_class.h"
#include "engine/object/layers.h"
#include "engine/object/world.h"

// One component of a node. The prototype belongs to the template and hangs on no object; `fields`
// is filled by the reader and handed to the copier for each instance.
struct Template::Part {
  const ComponentClass* componentClass;
  std::unique_ptr<Component> prototype;
  std::vector<TemplateField> fields;
};

struct Template::Node {
  std::string name, tag;
  // Index into `_nodes`, always lower than the node's own; -1 for the root.
  int parent = -1;
  int layer = 0;
  bool active = true;
  glm::vec3 position{0}, angles{0}, scale{1};
  std::optional<Anchoring> anchoring;
  std::vector<Part> parts;
  const Json* json = nullptr;  // only while it is read
};

Template::Template() = default;
Template::~Template() = default;

size_t Template::countObjects() const { return _nodes.size(); }

// The front node is the root, which `read` adds before any other.
const std::string& Template::name() const { return _nodes.front().name; }

// --- reading ---

namespace {

/// How the rectangle members of a template's object read: a size around a pivot, or insets from two anchors.
struct RectangleMembers {
  // Optional, so that a member left out differs from one written with its default value: `given`
  // decides by this whether there is a rectangle at all.
  std::optional<glm::vec2> size, anchor, anchorMin, anchorMax, pivot;
  std::optional<glm::vec4> insets;  // left, bottom, right, top
  glm::vec3 pos{0};

  template <class F>
  void fields(F& f) {
    f("size", size), f("anchor", anchor), f("anchorMin", anchorMin), f("anchorMax", anchorMax), f("pivot", pivot);
    f("insets", insets), f("pos", pos);
  }

  bool given() const { return size || anchor || anchorMin || anchorMax || pivot || insets; }
  Anchoring anchoring() const {
    Anchoring result;
    result.min = anchorMin.value_or(anchor.value_or(glm::vec2(0.5f)));
    // Without a maximum of its own the anchor is a single point: `anchorMin` alone at 0.2 puts
    // both at 0.2, and the size is fixed.
    result.max = anchorMax.value_or(anchor.value_or(result.min));
    result.pivot = pivot.value_or(glm::vec2(0.5f));
    result.position = glm::vec2(pos);
    result.size = size.value_or(glm::vec2(0));
    if (insets) {
      // Insets replace size and position. Left 10 and right 30 give low 10, high -30 and size -40;
      // a pivot of 0.5 puts the position at -10. Between anchors 0 and 1 in a parent 200 wide,
      // that makes 160, with gaps of 10 and 30.
      glm::vec2 low(insets->x, insets->y), high(-insets->z, -insets->w);
      result.size = high - low;
      result.position = low + result.size * result.pivot;
    }
    return result;
  }
};

// The cast matters: `isupper` is undefined for negative values, which bytes beyond ASCII may have
// as plain `char`.
bool namesComponent(const std::string& member) { return !member.empty() && std::isupper((unsigned char)member[0]); }

// A member that is neither listed here nor starts with a capital is reported as unknown; a new
// object member must be added here as well.
constexpr const char* ObjectMembers[] = {"name", "active", "layer",     "tag",       "pos",   "rot",    "scale",
                                         "size", "anchor", "anchorMin", "anchorMax", "pivot", "insets", "children"};

}  // namespace

std::shared_ptr<const Template> Template::read(const Json& json, TemplateSource& source) {
  if (!json.is_object()) {
    source.problem("template is no object");
    return nullptr;
  }
  std::shared_ptr<Template> result(new Template());
  auto addNode = [&](auto& self, const Json& place, int parent) -> void {
    int index = int(result->_nodes.size());
    Node& node = result->_nodes.emplace_back();
    // Points into the caller's JSON for the second pass and is cleared before `read` returns, as
    // the template may outlive that JSON.
    node.json = &place;
    node.parent = parent;
    node.name = readText(place, "name");
    node.tag = readText(place, "tag");
    node.active = readBool(place, "active", true);
    // A node without a layer takes its parent's, which is already settled because the parent was
    // added first.
    node.layer = place.contains("layer") ? layerNamed(readText(place, "layer"))
                                         : (parent >= 0 ? result->_nodes[parent].layer : 0);
    readValue(memberOf(place, "rot"), node.angles);
    if (place.contains("scale")) readValue(place["scale"], node.scale);
    RectangleMembers rectangle;
    readValue(place, rectangle);
    node.position = rectangle.pos;
    // Below a rectangle each node becomes one too, even with no rectangle members: then it has
    // size 0 and sits at the parent's middle, moved by `pos`.
    if (rectangle.given() || (parent >= 0 && result->_nodes[parent].anchoring)) node.anchoring = rectangle.anchoring();
    for (auto& [member, value] : place.items()) {
      if (namesComponent(member)) {
        std::string className = member.substr(0, member.find('#'));  // "Image#2": a second one of the same class
        if (const ComponentClass* found = componentClasses().find(className)) {
          // Only made here, not read: a field elsewhere may refer to this component, so it has to
          // exist before the second pass begins.
          node.parts.push_back({found, std::unique_ptr<Component>(found->make()), {}});
        } else {
          source.problem(node.name + ": unknown class " + className);
        }
      } else if (std::find(std::begin(ObjectMembers), std::end(ObjectMembers), member) == std::end(ObjectMembers)) {
        source.problem(node.name + ": unknown member " + member);
      }
    }
    for (const Json& child : memberOf(place, "children")) {
      // Children receive the index rather than `node`, since the recursion itself appends to
      // `_nodes`.
      if (child.is_object()) self(self, child, index);
    }
  };
  addNode(addNode, json, -1);

  // The second pass starts when the whole tree is known, so that a field can name an object that
  // stands later in the template.
  for (size_t index = 0; index < result->_nodes.size(); ++index) {
    Node& node = result->_nodes[index];
    auto part = node.parts.begin();
    for (auto& [member, value] : node.json->items()) {
      // Must skip exactly the members for which the first pass made no part; otherwise `part`
      // would fall out of step and fields would be read into the wrong prototype.
      if (!namesComponent(member) || !componentClasses().find(member.substr(0, member.find('#')))) continue;
      TemplateReader reader(value, *result, int(index), part->fields, source);
      part->componentClass->read(*part->prototype, reader);
      reader.checkAllTaken();
      ++part;
    }
  }
  for (Node& node : result->_nodes) node.json = nullptr;
  return result;
}

const Json* TemplateReader::take(const char* name) {
  // Noted even when the member is absent; `checkAllTaken` later reports whatever was never asked
  // for.
  _taken.push_back(name);
  auto found = _json.find(name);
  return found == _json.end() ? nullptr : &*found;
}

void TemplateReader::checkAllTaken() {
  // A component written as a plain value has no member names to check.
  if (!_json.is_object()) return;
  for (auto& [member, value] : _json.items()) {
    if (std::find(_taken.begin(), _taken.end(), member) == _taken.end()) {
      _source.problem(_owner._nodes[_node].name + ": unknown field " + member);
    }
  }
}

int TemplateReader::findBelow(int place, std::string_view path) const {
  while (!path.empty() && place >= 0) {
    size_t end = std::min(path.find('/'), path.size());
    std::string_view step = path.substr(0, end);
    path.remove_prefix(std::min(end + 1, path.size()));
    int next = -1;
    // Children stand after their parent in the list, so the search starts there. The first child
    // of that name is final: if the rest of the path fails below it, a namesake is not tried.
    for (size_t i = place + 1; i < _owner._nodes.size() && next < 0; ++i) {
      if (_owner._nodes[i].parent == place && _owner._nodes[i].name == step) next = int(i);
    }
    place = next;
  }
  return place;
}

int TemplateReader::findTarget(const char* name, const Json& path) {
  std::string text = toText(path);
  // Tries the path below the node itself, then below each ancestor, so the nearest match wins. An
  // empty path gives the node itself.
  for (int from = _node; from >= 0; from = _owner._nodes[from].parent) {
    if (int place = findBelow(from, text); place >= 0) return place;
  }
  _source.problem(_owner._nodes[_node].name + "." + name + ": no object at " + text);
  return -1;
}

std::vector<int> TemplateReader::findNamed(std::string_view name) const {
  std::vector<int> result;
  // A node's descendants follow it in one run, which ends at the first node whose parent stands
  // before it. With parents -1, 0, 1, 1, 0, the run of node 1 is nodes 2 and 3; node 4 has parent
  // 0 and ends it.
  for (int i = _node + 1; i < int(_owner._nodes.size()) && _owner._nodes[i].parent >= _node; ++i) {
    if (_owner._nodes[i].name == name) result.push_back(i);
  }
  return result;
}

void TemplateReader::missingPart(std::string_view name) {
  _source.problem(fmt::format("{}: nothing below it is its {}", _owner._nodes[_node].name, name));
}

void TemplateReader::missingComponent(const char* name, const Json& path) {
  _source.problem(_owner._nodes[_node].name + "." + name + ": no such component at " + toText(path));
}

void TemplateReader::unknownWord(const char* name, const Json& word) {
  _source.problem(_owner._nodes[_node].name + "." + name + ": nobody knows " + toText(word));
}

std::shared_ptr<const void> TemplateReader::findAsset(const char* kind, const char* name, const Json& text) {
  std::string assetName = toText(text);
  // An empty name means that no asset is wanted, so it is not reported as a problem.
  if (assetName.empty()) return nullptr;
  auto found = _source.asset(kind, assetName);
  if (!found) _source.problem(_owner._nodes[_node].name + "." + name + ": no " + kind + " " + assetName);
  return found;
}

const std::vector<Component*> TemplateReader::prototypesAt(int node) const {
  std::vector<Component*> result;
  // In the order of the parts, which is also the order of the components on an instance, so a
  // position in this list holds for both.
  for (const Template::Part& part : _owner._nodes[node].parts) result.push_back(part.prototype.get());
  return result;
}

// --- making instances ---

Object& Template::instantiate(Object* parent) const {
  // Objects are filled through their fields rather than by `add` and `setParent`, which would
  // involve the world while the instance is half made.
  World& tree = world();
  std::vector<Object*> objects;
  objects.reserve(_nodes.size());
  for (const Node& node : _nodes) {
    auto* object = new Object();
    objects.push_back(object);
    object->name = node.name;
    object->tag = node.tag;
    object->_layer = node.layer;
    object->_active = node.active;
    object->_position = node.position;
    if (node.angles != glm::vec3(0)) object->setLocalAngles(node.angles);
    object->_scale = node.scale;
    if (node.anchoring) object->_anchoring = std::make_unique<Anchoring>(*node.anchoring);
    // The parent's object exists already because parents come first among the nodes; the root gets
    // its parent at the end.
    object->_parent = node.parent >= 0 ? objects[node.parent] : nullptr;
    if (object->_parent) object->_parent->_children.push_back(object);
    object->_components.reserve(node.parts.size());
    for (const Part& part : node.parts) {
      Component* component = part.componentClass->make();
      component->_object = object;
      component->_class = part.componentClass;
      object->_components.push_back(component);
    }
  }
  tree._objects += objects.size();
  // A separate pass, because a field may refer to an object that the first loop made later than
  // its owner.
  for (size_t i = 0; i < _nodes.size(); ++i) {
    for (size_t j = 0; j < _nodes[i].parts.size(); ++j) {
      const Part& part = _nodes[i].parts[j];
      TemplateCopier copier(part.fields, objects.data());
      part.componentClass->copy(*objects[i]->_components[j], copier);
    }
  }
  Object& root = *objects.front();
  root._parent = parent ? parent : &tree.root();
  root._parent->_children.push_back(&root);
  tree.layoutNeeded(*root._parent);
  // Comes last, so that whatever this sets off finds the fields copied and the root in the tree.
  tree.changeActivity(root);
  return root;
}

Object& instantiate(const Template& source, Object* parent) { return source.instantiate(parent); }

// --- methods by name ---

std::function<void(const std::string&)> findMethodOn(const Object& object, std::string_view method) {
  for (Component* component : object.components()) {
    // A fresh finder for each component; the first component that has the method wins.
    MethodFinder finder(method);
    component->componentClass().findMethod(*component, finder);
    if (finder.found) return finder.found;
  }
  return {};
}

std::function<void(const std::string&)> findMethodUpwards(const Object& object, std::string_view classAndMethod) {
  size_t dot = classAndMethod.find('.');
  if (dot == std::string_view::npos) {  // of whichever component above has it
    for (const Object* place = &object; place; place = place->parent()) {
      if (auto method = findMethodOn(*place, classAndMethod)) return method;
    }
    return {};
  }
  // "Menu.close" looks for `close` on components of class Menu or derived from it. An unknown
  // class gives an empty function.
  const ComponentClass* wanted = componentClasses().find(classAndMethod.substr(0, dot));
  if (!wanted) return {};
  for (const Object* place = &object; place; place = place->parent()) {
    for (Component* component : place->components()) {
      if (!wanted->isA(*component)) continue;
      MethodFinder finder(classAndMethod.substr(dot + 1));
      // Asks the component's own class, not `wanted`, so a derived class offers its own list of
      // methods. If the name is not among them, the search goes on upwards.
      component->componentClass().findMethod(*component, finder);
      if (finder.found) return finder.found;
    }
  }
  return {};
}
