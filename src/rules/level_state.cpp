/*
 * Writes a level in play as text, reads it back, and decides whether it can be gone on with.
 * `read` refuses what has the wrong shape or unknown colours, marks the screws of full boxes as
 * used and lets `tidy` mend the rest that is harmless. `isOf` then compares the state with a
 * model's graph, and `check` with a screw count and a board. All of them rest on `stateOf`, which
 * derives a screw's place from its status and the box lists together.
 */
#include "rules/level_state.h"

#include <algorithm>

#include "engine/format/format.h"

namespace {

constexpr int ASII_OFFSET = 48, POS_COUNT = 5, BAD_CHAR = 92;
// Indexed by ScrewState, so the order must stay that of the enum.
constexpr const char* StateNames[] = {"Removed", "InModel", "InHole", "InBox", "InCache"};

bool isColor(ScrewColor color) { return int(color) >= 0 && int(color) <= ScrewColorCount; }

}  // namespace

// --- as text ---

char LevelState::ScrewToChar(int colour, ScrewState state) {
  // Colour 3 in the model gives 48 + 5 * 3 + 1 = 64. From 92, the backslash that JSON would have
  // to escape, codes move up by one: colour 9 removed comes to 93 and is written as 94.
  int code = ASII_OFFSET + POS_COUNT * colour + int(state);
  return char(code < BAD_CHAR ? code : code + 1);
}

void LevelState::CharToColorAndPos(char character, int& colour, ScrewState& state) {
  int code = static_cast<unsigned char>(character);
  // The cast to unsigned above keeps codes over 127 from turning negative. 94 gives 94 - 48 - 1 =
  // 45, so colour 9 and place 0; anything below 48 counts as 0.
  int value = std::max(0, code - ASII_OFFSET - (code > BAD_CHAR ? 1 : 0));
  colour = value / POS_COUNT;
  state = ScrewState(value % POS_COUNT);
}

/// One character for each screw: its colour and where it is.
std::string LevelState::writeScrews() const {
  std::string text;
  for (const ScrewPreferenceVo& screw : screws) {
    // Asks for the place instead of the status: a used screw that is still listed in a box is
    // written as InBox. `read` restores that difference for full boxes.
    ScrewState state = stateOf(screw.id);
    text += ScrewToChar(state == ScrewState::Removed ? 0 : int(screw.color), state);
  }
  return text;
}

void LevelState::readScrews(const std::string& text) {
  // Indexed by ScrewState: Removed becomes Used, InModel becomes Free, and so on. The order must
  // follow the enum.
  constexpr eScrewStatus Statuses[] = {eScrewStatus::Used, eScrewStatus::Free, eScrewStatus::Hole, eScrewStatus::Box,
                                       eScrewStatus::Cache};
  screws.clear();
  for (char character : text) {
    int colour = 0;
    ScrewState state{};
    CharToColorAndPos(character, colour, state);
    ScrewPreferenceVo& screw = screws.emplace_back();
    // Ids aren't written; the position in the text is the id, and the rest of the code indexes
    // `screws` by it.
    screw.id = int(screws.size()) - 1;
    screw.color = ScrewColor(colour);
    screw.status = Statuses[size_t(state)];
  }
}

/// Also of screws that are gone: quests count them when the level is won.
std::string LevelState::writeColors() const {
  std::string text;
  for (const ScrewPreferenceVo& screw : screws) text += char('A' + int(screw.color));
  return text;
}

void LevelState::readColors(const std::string& text) {
  for (size_t i = 0; i < std::min(text.size(), screws.size()); ++i) {
    // Only used screws take their colour from here, because `writeScrews` gave removed ones colour
    // 0. The screws must have been read before, as `fields` orders it; with an empty list nothing
    // would be coloured.
    if (screws[i].status == eScrewStatus::Used) screws[i].color = ScrewColor(text[i] - 'A');
  }
}

void JsonConverter<LevelState::BoxInfo>::read(const Json& json, LevelState::BoxInfo& box) {
  auto numbers = readAs<std::vector<int>>(json);
  // The colour -1 fails `isColor` in `read`, so one entry that is too short refuses the whole
  // text.
  if (numbers.size() < 2) numbers = {-1, 0};  // no colour at all, which is refused
  box = {ScrewColor(numbers[0]), numbers[1] > 0, {numbers.begin() + 2, numbers.end()}, numbers[1]};
}

Json JsonConverter<LevelState::BoxInfo>::write(const LevelState::BoxInfo& box) {
  Json numbers = Json::array({int(box.boxColor), box.isUnlocked ? box.boxNumber : 0});
  for (int screw : box.boxScrews) numbers.push_back(screw);
  return numbers;
}

std::optional<LevelState> LevelState::read(const std::string& text) {
  Json json = parseJson(text);
  if (!memberOf(json, "boxes").is_array() || !memberOf(json, "screws").is_string() ||
      !memberOf(json, "holes").is_array())
    return {};
  auto level = readAs<LevelState>(json);
  if (!level.info.is_object()) level.info = Json::object();
  // Runs before anything else uses the colours: a converted number may be any integer, and both
  // None and later lookups by colour expect a known one.
  if (!std::ranges::all_of(level.screws, isColor, &ScrewPreferenceVo::color) ||
      !std::ranges::all_of(level.boxes, isColor, &BoxInfo::boxColor))
    return {};
  // A box with three screws is full, and its screws count as used although the text could only say
  // InBox. Boxes with fewer keep theirs as Box.
  for (const BoxInfo& box : level.boxes) {
    if (box.boxScrews.size() != ScrewsInBox) continue;
    for (int screw : box.boxScrews) {
      // A negative id turns into a huge size_t and fails this test too, so one comparison covers
      // both ends.
      if (size_t(screw) < level.screws.size()) level.screws[size_t(screw)].status = eScrewStatus::Used;
    }
  }
  level.tidy();
  return level;
}

/// What can't break a level is put right instead of refused.
void LevelState::tidy() {
  constexpr int FarthestOffset = 1000;
  // Keeps the ids that exist, have the wanted status and appear for the first time, in their old
  // order. With screws 4 and 7 free, the keys 4, 9, 4, 7 become 4, 7 if 9 isn't free.
  auto keep = [&](std::vector<int>& ids, eScrewStatus status) {
    std::vector<int> kept;
    for (int id : ids) {
      if (size_t(id) < screws.size() && screws[size_t(id)].status == status && !std::ranges::count(kept, id))
        kept.push_back(id);
    }
    ids = std::move(kept);
  };
  keep(key, eScrewStatus::Free);
  keep(cache, eScrewStatus::Cache);
  // Cached screws that the list lacks are added at its end by id, so that none is stranded outside
  // the side box's order.
  for (const ScrewPreferenceVo& screw : screws) {
    if (screw.status == eScrewStatus::Cache && !std::ranges::count(cache, screw.id)) cache.push_back(screw.id);
  }
  // A slot has no colour while its box leaves, so a departure from a slot that still shows one is
  // dropped. Entries with a slot out of range stay, and `checkUnderWay` refuses them.
  std::erase_if(underWay, [&](const UnderWay& next) {
    const bool isOfSlot = next.what == next.BoxLeaves && size_t(next.which) < boxes.size();
    return isOfSlot && boxes[size_t(next.which)].boxColor != ScrewColor::None;  // that box still stands there
  });
  collect = std::clamp(collect, 0, int(screws.size()));
  draw.difficultyValueOffset = std::clamp(draw.difficultyValueOffset, -FarthestOffset, FarthestOffset);
}

// --- what it says ---

ScrewState LevelState::stateOf(int screw) const {
  // The id must be a valid index; callers test that first. Box and Used are told apart by the box
  // lists alone: a screw listed in a box is InBox, and one listed nowhere is Removed.
  switch (screws[size_t(screw)].status) {
    case eScrewStatus::Free:
      return ScrewState::InModel;
    case eScrewStatus::Hole:
      return ScrewState::InHole;
    case eScrewStatus::Cache:
      return ScrewState::InCache;
    default:
      return std::ranges::any_of(boxes, [&](const BoxInfo& box) { return std::ranges::count(box.boxScrews, screw); })
                 ? ScrewState::InBox
                 : ScrewState::Removed;
  }
}

int LevelState::countMoved() const {
  // Screws of a full box count only once the box has let go of its list, so the number grows by
  // whole boxes.
  auto isGone = [&](const ScrewPreferenceVo& screw) { return stateOf(screw.id) == ScrewState::Removed; };
  return int(std::ranges::count_if(screws, isGone));
}

// --- does it fit ---

bool LevelState::isOf(const LevelGraph& toy) const {
  if (screws.size() != toy.countScrews()) return false;
  // A copy of the model without the screws that have left it, to compare with the untouched one.
  LevelGraph left = toy;
  for (const ScrewPreferenceVo& screw : screws) {
    if (screw.status != eScrewStatus::Free) left.removeScrew(screw.id);
  }
  std::vector<char> isBroken(screws.size());  // the hammer frees what was barred
  for (int piece = 0; piece < int(toy.countPieces()); ++piece) {
    // A piece with no holder left is gone, and each screw that once held it is excused, as a blow
    // may have taken it out regardless of its way.
    for (int screw : toy.holders(piece)) isBroken[size_t(screw)] |= left.holders(piece).empty();
  }
  // A piece that had several screws and hangs on its last one swings aside and bars nothing. Three
  // holders with one left swings; two left, or a single one from the start, still bars.
  auto bars = [&](int piece) {
    const bool swings = left.holders(piece).size() == 1 && toy.holders(piece).size() > 1;
    return !swings;
  };
  // Holders only become fewer, so a piece that bars a screw's way now did so when the screw left
  // as well. Such a screw can't have been taken, and the state isn't of this toy.
  return std::ranges::all_of(screws, [&](const ScrewPreferenceVo& screw) {
    return screw.status == eScrewStatus::Free || isBroken[size_t(screw.id)] ||
           std::ranges::none_of(left.GetPartsBlockScrew(screw.id), bars);
  });
}

namespace {

using Fault = LevelState::Fault;

Fault fault(const char* type, const std::string& text) { return {type, text, text}; }

/// Each screw is where it says, and nowhere else.
std::optional<Fault> checkPlaces(const LevelState& level) {
  // Counts how often each screw is named by a hole or a box, which finds screws that sit twice or
  // nowhere.
  std::vector<int> seats(level.screws.size());
  auto isScrew = [&](int id) { return size_t(id) < level.screws.size(); };
  for (int id : level.holes) {
    if (id == -1) continue;
    if (!isScrew(id)) return fault("Exception", "no such screw");
    if (level.stateOf(id) != ScrewState::InHole) return fault("HolePos", ::format("screw_{0} is not in its hole", id));
    ++seats[size_t(id)];
  }
  for (const LevelState::BoxInfo& box : level.boxes) {
    if (box.boxScrews.size() > ScrewsInBox) return fault("Exception", "a box holds too many screws");
    for (int id : box.boxScrews) {
      if (!isScrew(id)) return fault("Exception", "no such screw");
      const ScrewPreferenceVo& screw = level.screws[size_t(id)];
      if (screw.color != box.boxColor) {
        return fault("BoxColor", ::format("Box Color Not Match. screwColor = {0}, boxColor = {1}", nameOf(screw.color),
                                          nameOf(box.boxColor)));
      }
      if (ScrewState state = level.stateOf(id); state != ScrewState::InBox)
        return fault("ScrewPos", ::format("Screw Pos Not Match. screwPos = {0}", StateNames[size_t(state)]));
      ++seats[size_t(id)];
    }
  }
  for (size_t id = 0; id < seats.size(); ++id) {
    ScrewState state = level.stateOf(int(id));
    bool sits = state == ScrewState::InHole || state == ScrewState::InBox;
    // A screw in a hole or box needs one seat, and any other needs none. An id in two holes has 2
    // seats instead of 1 and is refused here.
    if (seats[id] != int(sits)) return fault("HolePos", ::format("screw_{0} not in hole", id));
  }
  return {};
}

/// Whatever is still to come can come.
std::optional<Fault> checkUnderWay(const LevelState& level) {
  constexpr int MostBoxes = 10000;
  for (const LevelState::UnderWay& next : level.underWay) {
    bool ofSlot = next.what == next.BoxLeaves || next.what == next.BoxArrives || next.what == next.BoxDropsIn;
    // What `which` means depends on the kind: a slot, a screw, or else a number that only must not
    // be negative.
    size_t count = ofSlot ? level.boxes.size() : next.what == next.ScrewLands ? level.screws.size() : size_t(INT_MAX);
    // `what` comes from text as a plain number, so it is held to the enum's range, whose last
    // value must remain ReviveEnds.
    if (next.what < 0 || next.what > next.ReviveEnds || size_t(next.which) >= count || !isColor(next.lastColor))
      return fault("Exception", "something unknown is under way");
  }
  auto isNumber = [](const LevelState::BoxInfo& box) { return box.boxNumber >= 0 && box.boxNumber < MostBoxes; };
  if (!std::ranges::all_of(level.boxes, isNumber)) return fault("Exception", "no such box number");
  if (level.boxesToCome && !std::ranges::all_of(*level.boxesToCome, isColor))
    return fault("Exception", "no such colour is to come");
  return {};
}

}  // namespace

std::optional<LevelState::Fault> LevelState::check(int screwCount, const LevelBoard& board) const {
  // Screws leave in closed boxes of three, so any other number can't come from play. The whole
  // level goes along as the message.
  if (countMoved() % ScrewsInBox != 0) return Fault{"RemovedScrew", "Removed Screw Count Not Multiple of 3", write()};
  if (int(screws.size()) != screwCount) {
    return fault("TotalScrew", ::format("Screw Count Not Match . cache count = {0} , levelScrewCount = {1}",
                                        screws.size(), screwCount));
  }
  // Counts what is left of each colour, wherever it is. Six of one colour fill two boxes; with
  // seven, one would remain for good and the level couldn't be won.
  std::map<ScrewColor, int> counts;
  for (const ScrewPreferenceVo& screw : screws) {
    ScrewState state = stateOf(screw.id);
    if (state != ScrewState::Removed) ++counts[screw.color];
    if (state != ScrewState::Removed && screw.color == ScrewColor::None) {
      return Fault{"ScrewColor",
                   ::format("Screw Color Not Match. screw_{0} color = {1}, pos = {2}", screw.id, nameOf(screw.color),
                            StateNames[size_t(state)]),
                   write()};
    }
    if (state == ScrewState::InHole && !std::ranges::count(holes, screw.id))
      return fault("HolePos", ::format("screw_{0} not in hole", screw.id));
  }
  for (auto [color, count] : counts) {
    if (count % ScrewsInBox != 0)
      return fault("ScrewColor", ::format("{0} screws are {1}: they fill no boxes", count, nameOf(color)));
  }
  // Must precede the loop below, which indexes `lockedSlots` by the slots of `boxes`.
  if (boxes.size() != board.lockedSlots.size() || int(holes.size()) > board.mostHoles)
    return fault("Exception", "the play field has other slots or holes");
  for (size_t slot = 0; slot < boxes.size(); ++slot) {
    // Slots that the board leaves open from the start pass even when they aren't marked as
    // unlocked.
    if (board.lockedSlots[slot] && !boxes[slot].isUnlocked && !boxes[slot].boxScrews.empty())
      return fault("Exception", "a locked slot holds screws");
  }
  // Places come first, then what is still to happen; the first fault found is the one reported.
  if (auto wrong = checkPlaces(*this)) return wrong;
  return checkUnderWay(*this);
}
