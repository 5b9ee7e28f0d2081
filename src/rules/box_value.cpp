/*
 * Estimates for each colour of a level how many screws must be parked to fill its next box, and
 * keeps the colours sorted by that. A list is made once by create; after that an update refreshes
 * the screw lists, then the values, then moves colours that need no further box aside and sorts
 * the rest. Screw ids serve as indices into the list of all screws, so that list must stay in id
 * order.
 */
#include "rules/box_value.h"

#include <algorithm>
#include <array>
#include <climits>

namespace {

int holesOf(const ColorHoles& holes, ScrewColor color) {
  auto found = holes.find(color);
  return found == holes.end() ? 0 : found->second;
}

}  // namespace

void BoxPreferenceVo::sortScrewList(const std::vector<ScrewPreferenceVo>& all) {
  // Runs backwards, so that erasing an entry doesn't shift those still to be looked at.
  for (size_t i = openScrewList.size(); i-- > 0;) {
    eScrewStatus status = all[size_t(openScrewList[i])].status;
    if (status != eScrewStatus::Box && status != eScrewStatus::Used) continue;
    closeScrewList.push_back(openScrewList[i]);
    openScrewList.erase(openScrewList.begin() + std::ptrdiff_t(i));
  }
  std::ranges::stable_sort(openScrewList, {}, [&](int id) { return all[size_t(id)].Difficulty(); });
  // Looks at the front alone, so it depends on the sort just above.
  isInReach = !openScrewList.empty() && all[size_t(openScrewList.front())].isAvailable();
}

// A colour without open screws passes as well, since 0 holes are enough for 0 screws.
bool BoxPreferenceVo::isExhausted(const ColorHoles& holes) const { return holesOf(holes, Color) >= OpenScrewCount(); }

void BoxPreferenceVo::updateData(const ColorHoles& holes, const std::vector<ScrewPreferenceVo>& all) {
  // Has to come first: the value and the weight are both read from the refreshed list.
  sortScrewList(all);
  DifficultyValue = getSumValue(holes, all);
  auto isAvailable = [&](int id) { return all[size_t(id)].isAvailable(); };
  Weight = DifficultyValue >= 1 ? ScrewsInBox : int(std::ranges::count_if(openScrewList, isAvailable));
}

int BoxPreferenceVo::getSumValue(const ColorHoles& holes, const std::vector<ScrewPreferenceVo>& all) const {
  if (openScrewList.empty()) return NoScrews;
  // Holes beyond whole boxes are what the next box has left to fill. With boxes of three, 4 free
  // holes give a need of 1, while 0 or 3 give a full 3.
  int need = holesOf(holes, Color) % ScrewsInBox;
  if (need == 0) need = ScrewsInBox;

  int value = 0, counted = 0;
  for (int id : openScrewList) {
    const ScrewPreferenceVo& screw = all[size_t(id)];
    if (counted == need) break;
    if (!screw.isAvailable()) continue;
    value += screw.Difficulty();
    ++counted;
  }
  // Capped by the screws that are left, so the search below finds at least one combination and
  // best doesn't stay at INT_MAX.
  int missing = std::min(need, OpenScrewCount()) - counted;
  if (missing <= 0) return value;

  // The cheapest way to the rest: blockers that no open box has room for must be parked.
  std::array<int, ScrewColorCount + 1> room{};
  for (auto [color, count] : holes) room[size_t(color)] = count;
  std::vector<int> seenAt(all.size(), -1);
  int best = INT_MAX, turn = 0;
  std::array<size_t, ScrewsInBox> chosen{};
  auto cost = [&] {
    ++turn;
    std::array<int, ScrewColorCount + 1> blockers{};
    // Stamping the chosen screws first keeps them from counting as blockers of one another. A new
    // turn number makes old stamps void without clearing the list, and a blocker shared by two
    // chosen screws counts once.
    for (int i = 0; i < missing; ++i) seenAt[size_t(openScrewList[chosen[size_t(i)]])] = turn;
    for (int i = 0; i < missing; ++i) {
      for (int id : all[size_t(openScrewList[chosen[size_t(i)]])].OutPathScrews) {
        if (std::exchange(seenAt[size_t(id)], turn) != turn) ++blockers[size_t(all[size_t(id)].color)];
      }
    }
    int parked = 0;
    // With 3 red blockers and 1 free red hole, 2 must be parked. Spare room of one colour doesn't
    // help another.
    for (size_t color = 0; color < blockers.size(); ++color) parked += std::max(0, blockers[color] - room[color]);
    best = std::min(best, parked);
  };
  // Tries combinations in rising index order, so none comes twice, and stops once one costs
  // nothing.
  auto choose = [&](auto& self, int place, size_t from) -> void {
    if (place == missing) return cost();
    for (size_t i = from; i < openScrewList.size() && best > 0; ++i) {
      chosen[size_t(place)] = i;
      self(self, place + 1, i + 1);
    }
  };
  choose(choose, 0, size_t(counted));
  return value + best;
}

void BoxPreferences::create(const std::vector<ScrewPreferenceVo>& all) {
  boxPreferenceVoList.clear();
  closeBoxVoList.clear();
  for (int color = 1; color <= ScrewColorCount; ++color) {
    BoxPreferenceVo box;
    box.Color = ScrewColor(color);
    for (const ScrewPreferenceVo& screw : all) {
      if (screw.color == box.Color) box.openScrewList.push_back(screw.id);
    }
    if (!box.openScrewList.empty()) boxPreferenceVoList.push_back(std::move(box));
  }
}

// Nothing here brings a closed colour back, short of a new create.
void BoxPreferences::RemoveExhaustedBoxVo(const ColorHoles& holes) {
  for (size_t i = boxPreferenceVoList.size(); i-- > 0;) {
    const BoxPreferenceVo& box = boxPreferenceVoList[i];
    if (!box.isExhausted(holes)) continue;
    closeBoxVoList.push_back(box);
    boxPreferenceVoList.erase(boxPreferenceVoList.begin() + std::ptrdiff_t(i));
  }
}

/// Equals by colour, never by what came before: a level that is gone on with has no memory of it.
void BoxPreferences::sort() {
  // Each colour has one entry, so the pair leaves no ties and the sort needn't be stable.
  std::ranges::sort(boxPreferenceVoList, {},
                    [](const BoxPreferenceVo& box) { return std::pair(box.DifficultyValue, box.Color); });
}

void BoxPreferences::update(const ColorHoles& holes, const std::vector<ScrewPreferenceVo>& all) {
  for (BoxPreferenceVo& box : boxPreferenceVoList) box.updateData(holes, all);
  RemoveExhaustedBoxVo(holes);
  sort();
}

void BoxPreferences::update(ScrewColor color, const ColorHoles& holes, const std::vector<ScrewPreferenceVo>& all) {
  auto found = std::ranges::find(boxPreferenceVoList, color, &BoxPreferenceVo::Color);
  if (found == boxPreferenceVoList.end()) return;
  // Other colours keep their old values, but the step below holds all of them against the new
  // holes.
  found->updateData(holes, all);
  RemoveExhaustedBoxVo(holes);
  sort();
}

// The pointer goes into the list, so the next update or create may leave it dangling.
const BoxPreferenceVo* BoxPreferences::find(ScrewColor color) const {
  auto found = std::ranges::find(boxPreferenceVoList, color, &BoxPreferenceVo::Color);
  return found == boxPreferenceVoList.end() ? nullptr : &*found;
}
