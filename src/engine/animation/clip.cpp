/*
 * Turns authored JSON into clips, samples their tracks at a given time, and keeps one shared table
 * from property names to the functions that write them on an object. The table says how a value is
 * written; at() and textAt() say which value it is. Both need at least one key and keys in
 * ascending time: reading drops tracks without keys, while the order is only reported by
 * problems().
 */
#include "engine/animation/clip.h"

namespace {

// Built on first use, so a registration that runs during another file's static initialisation
// already finds it. The transparent comparison lets a string_view be looked up without making a
// string.
std::map<std::string, AnimatedProperty, std::less<>>& properties() {
  static std::map<std::string, AnimatedProperty, std::less<>> properties{
      {"position", {[](Object& o, const glm::vec4& v) {
         if (o.isRectangle()) return o.setAnchoredPosition(glm::vec2(v));
         o.setLocalPosition(glm::vec3(v));
       }}},
      {"rotation", {[](Object& o, const glm::vec4& v) { o.setLocalAngles({0, 0, v.x}); }}},
      {"angles", {[](Object& o, const glm::vec4& v) { o.setLocalAngles(glm::vec3(v)); }}},
      {"scale", {[](Object& o, const glm::vec4& v) { o.setLocalScale(glm::vec3(v)); }}},
      {"size", {[](Object& o, const glm::vec4& v) { o.setSize(glm::vec2(v)); }}},
      {"active", {nullptr, [](Object& o, const std::string& v) { o.setActive(v == "true" || v == "1"); }}},
  };
  return properties;
}

Clip::Key readKey(const Json& json) {
  Clip::Key key;
  if (!json.is_array() || json.size() < 2) return key;
  key.time = float(toNumber(json[0]));
  const Json& value = json[1];
  key.text = toText(value);
  if (value.is_string() && !key.text.empty() && key.text[0] == '#') {
    uint64_t number = std::strtoull(key.text.c_str() + 1, nullptr, 16);
    // Six digits carry no alpha, so full opacity is appended: "#ff8000" becomes 0xff8000ff and
    // then about (1, 0.5, 0, 1). Eight digits are used as they stand.
    if (key.text.size() == 7) number = number << 8 | 0xff;
    key.value = glm::vec4(number >> 24 & 0xff, number >> 16 & 0xff, number >> 8 & 0xff, number & 0xff) / 255.0f;
  } else {
    readValue(value, key.value);
  }
  if (json.size() > 2) key.ease = easeNamed(toText(json[2]));
  return key;
}

}  // namespace

void addAnimatedProperty(std::string name, AnimatedProperty property) { properties()[std::move(name)] = property; }

const AnimatedProperty* findAnimatedProperty(std::string_view name) {
  auto found = properties().find(name);
  return found == properties().end() ? nullptr : &found->second;
}

glm::vec4 Clip::Track::at(float time) const {
  if (time <= keys.front().time) return keys.front().value;
  for (size_t i = 1; i < keys.size(); ++i) {
    const Key &before = keys[i - 1], &after = keys[i];
    // Passing over keys at exactly this time keeps the division below from meeting a zero span
    // when two keys share a time. Between keys at 0 and 0.25, time 0.1 is 0.4 of the way, which
    // the later key's ease then bends.
    if (time >= after.time) continue;
    const Ease ease = after.ease ? after.ease : linear;  // the content build names unknown ones
    return glm::mix(before.value, after.value, ease((time - before.time) / (after.time - before.time)));
  }
  return keys.back().value;
}

// Text is not blended: the last key that has come decides, and before the first one its text
// already holds. Of two keys at the same time the later in the list wins.
const std::string& Clip::Track::textAt(float time) const {
  const Key* current = &keys.front();
  for (const Key& key : keys) {
    if (key.time <= time) current = &key;
  }
  return current->text;
}

float Clip::timeOf(std::string_view event) const {
  for (const Moment& moment : events) {
    if (moment.method == event) return moment.time;
  }
  return -1;
}

std::vector<std::string> Clip::problems() const {
  std::vector<std::string> result;
  for (const Track& track : tracks) {
    std::string name = track.path + "." + track.property;
    if (!findAnimatedProperty(track.property)) result.push_back(name + ": no such property");
    for (size_t i = 0; i < track.keys.size(); ++i) {
      if (i && track.keys[i].time < track.keys[i - 1].time) result.push_back(name + ": keys out of order");
      if (!track.keys[i].ease) result.push_back(name + ": unknown ease");
      if (track.keys[i].time > length) result.push_back(name + ": key after the clip's end");
    }
  }
  for (const Moment& moment : events) {
    if (moment.time > length) result.push_back(moment.method + ": event after the clip's end");
  }
  return result;
}

void JsonConverter<Clip>::read(const Json& json, Clip& clip) {
  clip = Clip();
  clip.length = float(readNumber(json, "length"));
  clip.loop = readBool(json, "loop");
  clip.next = readText(json, "next");
  if (const Json& tracks = memberOf(json, "tracks"); tracks.is_object()) {
    for (auto& [name, keys] : tracks.items()) {
      size_t dot = name.rfind('.');
      // Split at the last dot: "bg.scale" gives path "bg" and property "scale". Without a dot the
      // path is empty and npos + 1 wraps to 0, which makes the whole name the property.
      Clip::Track track{name.substr(0, dot == std::string::npos ? 0 : dot), name.substr(dot + 1), {}};
      for (const Json& key : keys) track.keys.push_back(readKey(key));
      if (!track.keys.empty()) clip.tracks.push_back(std::move(track));
    }
  }
  for (const Json& event : memberOf(json, "events")) {
    if (!event.is_array() || event.size() < 2) continue;
    clip.events.push_back({float(toNumber(event[0])), toText(event[1]), event.size() > 2 ? toText(event[2]) : ""});
  }
}

Json JsonConverter<Clip>::write(const Clip&) { throw std::logic_error("clips are written by people"); }
