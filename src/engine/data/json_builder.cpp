/*
 * Places each value where the last event pointed: at the member that key has chosen, or at the end
 * of the innermost open list.
 */
#include "engine/data/json_builder.h"

Json* JsonBuilder::put(Json value) {
  if (!_target) return &_open.back().container->get_ref<Json::array_t&>().emplace_back(std::move(value));
  *_target = std::move(value);
  return std::exchange(_target, nullptr);
}

bool JsonBuilder::open(Json container) {
  if (_open.size() == LargestDepth || ++_values > MostValues) return false;
  // put runs before the push, while the last open container is still the parent. The pointer holds
  // because the parent gets nothing new until this one is closed.
  _open.push_back({put(std::move(container)), nullptr});
  return true;
}

bool JsonBuilder::close() {
  _open.pop_back();
  return true;
}

bool JsonBuilder::key(std::string& name) {
  constexpr size_t Few = 24;
  Open& object = _open.back();
  auto& members = object.container->get_ref<Json::object_t&>();
  if (members.size() < Few) {
    _target = &members[name];
    return true;
  }
  // From 24 members on, a search through all of them for each name would be slow, so an index is
  // made once. It holds positions, since growth moves the members.
  if (!object.places) {
    object.places = std::make_unique<Places>();
    for (const auto& [known, value] : members) object.places->emplace(known, object.places->size());
  }
  auto [place, isNew] = object.places->emplace(name, members.size());
  if (isNew) members.emplace_back(name, nullptr);
  _target = &(members.begin() + ptrdiff_t(place->second))->second;  // of two members of one name, the last counts
  return true;
}
