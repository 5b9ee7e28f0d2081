/*
 * Turns a level in play into JSON text and back, and judges whether it fits a given model and play
 * field. `read` refuses text of the wrong shape or with colours out of range, while `check`
 * compares ids, counts and places with each other and with the numbers it is given. Each screw is
 * one character that packs its colour and its place, at the position of its id; each box is a list
 * of numbers. `check` stops at the first fault, and its later steps index by what the earlier ones
 * have established.
 */
#include "rules/level_save.h"

#include <algorithm>

#include "engine/format/format.h"

namespace {

// 92 is the backslash, which JSON would have to escape, so the codes skip it. POS_COUNT has to
// equal the number of ScrewState values, or colour and place would run into each other.
constexpr int ASII_OFFSET = 48, POS_COUNT = 5, BAD_CHAR = 92;
constexpr int ScrewsInBox = 3;
constexpr const char* StateNames[] = {"Removed", "InModel", "InHole", "InBox", "InCache"};

}  // namespace

// Colour 2 in a hole gives 48 + 5 * 2 + 2 = 60. Codes from 92 on move up by one: colour 8 in the
// cache comes to 92 and is written as 93.
char LevelSave::ScrewToChar(int colour, ScrewState state) {
  int code = ASII_OFFSET + POS_COUNT * colour + int(state);
  return char(code < BAD_CHAR ? code : code + 1);
}

// Undoes ScrewToChar: 93 gives 93 - 48 - 1 = 44, which is colour 8 and place 4. Characters below
// 48 are held at 0, so they read as a removed screw of colour 0.
void LevelSave::CharToColorAndPos(char character, int& colour, ScrewState& state) {
  int code = static_cast<unsigned char>(character);
  int value = std::max(0, code - ASII_OFFSET - (code > BAD_CHAR ? 1 : 0));
  colour = value / POS_COUNT;
  state = ScrewState(value % POS_COUNT);
}

std::optional<LevelSave> LevelSave::read(const std::string& text) {
  Json json = parseJson(text);
  if (!json.is_object()) return {};
  const Json &boxes = memberOf(json, "boxes"), &screws = memberOf(json, "screws");
  if (!boxes.is_array() || !screws.is_string() || !memberOf(json, "holes").is_array()) return {};

  LevelSave save;
  save.level = int(readInteger(json, "level"));
  save.prefab = readText(json, "prefab");
  save.collect = int(readInteger(json, "collect"));
  readValue(memberOf(json, "key"), save.key);
  readValue(memberOf(json, "holes"), save.holes);
  for (const Json& entry : boxes) {
    std::vector<int> numbers;
    readValue(entry, numbers);
    // An entry is the colour, the box number and then the screw ids. A number of 0 stands for a
    // locked slot.
    if (numbers.size() < 2) return {};
    int color = numbers[0];
    if (color < 0 || color > ScrewColorCount) return {};
    save.boxes.push_back({ScrewColor(color), numbers[1] > 0, {numbers.begin() + 2, numbers.end()}, numbers[1]});
  }
  for (char character : screws.get_ref<const std::string&>()) {
    int colour = 0;
    ScrewState state{};
    CharToColorAndPos(character, colour, state);
    // The place needs no such test, since a remainder of 5 is always one of the five states.
    if (colour > ScrewColorCount) return {};
    save.colors.push_back(ScrewColor(colour));
    save.states.push_back(state);
  }
  if (memberOf(json, "info").is_object()) save.info = json["info"];
  if (memberOf(json, "merge").is_object()) {
    readValue(json["merge"], save.merge.emplace());
    readValue(memberOf(json, "mergeCollect"), save.mergeCollect);
  }
  return save;
}

std::string LevelSave::write() const {
  Json json = Json::object();
  json["level"] = level;
  json["prefab"] = prefab;
  json["collect"] = collect;
  json["key"] = key;
  json["holes"] = holes;
  json["boxes"] = Json::array();
  std::string screws;
  // Removed screws are written with colour 0, so their own colour doesn't survive a round trip.
  for (size_t i = 0; i < states.size(); ++i)
    screws += ScrewToChar(states[i] == ScrewState::Removed ? 0 : int(colors[i]), states[i]);
  for (const BoxInfo& box : boxes) {
    Json entry = Json::array({int(box.boxColor), box.isUnlocked ? box.boxNumber : 0});
    for (int id : box.boxScrews) {
      entry.push_back(id);
      // The box has the last word: a screw listed in it is written as InBox in the box's colour,
      // whatever `states` and `colors` say.
      if (id >= 0 && size_t(id) < screws.size()) screws[size_t(id)] = ScrewToChar(int(box.boxColor), ScrewState::InBox);
    }
    json["boxes"].push_back(std::move(entry));
  }
  json["screws"] = screws;
  json["info"] = info;
  if (merge) {
    json["merge"] = writeValue(*merge);
    json["mergeCollect"] = mergeCollect;
  }
  return writeJson(json);
}

std::optional<LevelSave::Fault> LevelSave::check(int screwCount, int slotCount, int mostHoles) const {
  // Screws leave three at a time with their box, so 7 removed ones can't come from real play.
  if (std::ranges::count(states, ScrewState::Removed) % ScrewsInBox != 0)
    return Fault{"RemovedScrew", "Removed Screw Count Not Multiple of 3", write()};
  if (int(states.size()) != screwCount) {
    std::string text =
        ::format("Screw Count Not Match . cache count = {0} , levelScrewCount = {1}", states.size(), screwCount);
    return Fault{"TotalScrew", text, text};
  }
  // Indexes `colors` by the position in `states`, so both lists must be equally long, as `read`
  // makes them.
  for (size_t i = 0; i < states.size(); ++i) {
    const char* state = StateNames[size_t(states[i])];
    if (states[i] != ScrewState::Removed && colors[i] == ScrewColor::None) {
      return Fault{"ScrewColor",
                   ::format("Screw Color Not Match. screw_{0} color = {1}, pos = {2}", i, nameOf(colors[i]), state),
                   write()};
    }
    if (states[i] == ScrewState::InHole && !std::ranges::count(holes, int(i))) {
      std::string text = ::format("screw_{0} not in hole", i);
      return Fault{"HolePos", "Hole Not Match. " + text, text};
    }
  }
  if (int(boxes.size()) != slotCount || int(holes.size()) > mostHoles)
    return Fault{"Exception", "the play field has other slots or holes", "the play field has other slots or holes"};
  for (const BoxInfo& box : boxes) {
    if (!box.isUnlocked) continue;
    if (box.boxScrews.size() > ScrewsInBox)
      return Fault{"Exception", "a box holds too many screws", "a box holds too many screws"};
    for (int id : box.boxScrews) {
      if (id < 0 || id >= screwCount) return Fault{"Exception", "no such screw", "no such screw"};
      // Safe to index, because `id` is below `screwCount` and the list was found to have just that
      // length.
      if (colors[size_t(id)] != box.boxColor) {
        std::string text = ::format("Box Color Not Match. screwColor = {0}, boxColor = {1}", nameOf(colors[size_t(id)]),
                                    nameOf(box.boxColor));
        return Fault{"BoxColor", text, text};
      }
      if (states[size_t(id)] != ScrewState::InBox) {
        std::string text = ::format("Screw Pos Not Match. screwPos = {0}", StateNames[size_t(states[size_t(id)])]);
        return Fault{"ScrewPos", text, text};
      }
    }
  }
  return {};
}
