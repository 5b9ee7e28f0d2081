/*
 * Covers two stages of a level. At the start it picks colours, deals them out in whole boxes,
 * mixes them within windows and puts the screws in order of their degree. During play, BoxDraw
 * picks the colour of the next box: it draws a wanted range of difficulty from the tables, looks
 * for colours whose value lies in it, and otherwise takes a near one and remembers the gap. Its
 * luck and its offset carry over from draw to draw, so the same state and input give the same
 * colour.
 */
#include "rules/colour_choice.h"

#include <algorithm>
#include <map>
#include <set>

#include "foundation/util.h"

// --- the colours of a level ---

std::vector<ScrewColor> PickColor(int n) {
  // Likeness goes by group and isn't passed on: Blue and Purple each resemble LightPurple, but may
  // stand together.
  static const std::set<ScrewColor> Alike[] = {{ScrewColor::Purple, ScrewColor::LightPurple},
                                               {ScrewColor::Brown, ScrewColor::Gray},
                                               {ScrewColor::Blue, ScrewColor::LightPurple}};
  std::vector<ScrewColor> remaining, picked;
  for (int color = 1; color <= ScrewColorCount; ++color) remaining.push_back(ScrewColor(color));
  // Here the colours come in their numeric order and no random number is used.
  if (n >= ScrewColorCount) return remaining;

  auto looksLikePicked = [&](ScrewColor color) {
    return std::ranges::any_of(Alike, [&](const std::set<ScrewColor>& group) {
      return group.contains(color) &&
             std::ranges::any_of(picked, [&](ScrewColor other) { return group.contains(other); });
    });
  };
  while (int(picked.size()) < n) {
    bool enoughOthers = int(remaining.size()) - 1 >= n - int(picked.size());
    std::vector<ScrewColor> candidates;
    for (ScrewColor color : remaining) {
      if (!enoughOthers || !looksLikePicked(color)) candidates.push_back(color);
    }
    // When all that remain resemble a picked one, likeness is ignored, so that the loop still
    // reaches n.
    if (candidates.empty()) candidates = remaining;
    ScrewColor color = candidates[size_t(Util::getRandomNum(0, int(candidates.size())))];
    picked.push_back(color);
    std::erase(remaining, color);
  }
  return picked;
}

std::vector<ScrewColor> InitColors(const std::vector<ScrewColor>& useColors, const std::vector<int>& weights,
                                   int totalCount) {
  // Counts in whole boxes, so screws beyond a multiple of ScrewsInBox get no colour. The weights
  // must have a sum above zero.
  int sum = CommonExtensionMethods::Sum(weights), triples = totalCount / ScrewsInBox, handedOut = 0;
  std::vector<int> counts;
  for (int weight : weights) {
    counts.push_back(int(float(weight) / float(sum) * float(triples)));
    handedOut += counts.back();
  }
  // Rounding down leaves some boxes over, which go out one by one from the front. Three equal
  // weights and 4 boxes give 1, 1, 1 and then 2, 1, 1.
  for (size_t i = 0; handedOut < triples; i = (i + 1) % counts.size(), ++handedOut) ++counts[i];

  std::vector<ScrewColor> order, colors;
  for (size_t i = 0; i < counts.size() && i < useColors.size(); ++i)
    order.insert(order.end(), size_t(counts[i]), useColors[i]);
  // Whole boxes are shuffled, not single screws, so the three of a colour still lie side by side
  // afterwards.
  Util::ShuffleList(order);
  for (ScrewColor color : order) colors.insert(colors.end(), ScrewsInBox, color);
  return colors;
}

void shuffleInWindows(std::vector<ScrewColor>& colors, const std::vector<float>& range,
                      const std::vector<int>& interval) {
  int total = int(colors.size()), handedOut = 0;
  std::vector<int> segments;
  for (size_t i = 0; i < range.size() && i < interval.size(); ++i) {
    int window = std::max(1, interval[i]);
    // Rounded down to whole windows; the last segment takes the rest. For 30 colours, ranges 0.5
    // and 0.5 and intervals 6 and 10, the segments are 12 and 10, and the last grows to 18:
    // windows of 6, 6, 10 and 8.
    segments.push_back(int(range[i] * float(total)) / window * window);
    handedOut += segments.back();
  }
  if (segments.empty()) return;
  segments.back() += total - handedOut;
  int at = 0;
  for (size_t i = 0; i < segments.size(); ++i) {
    for (int left = segments[i], window = std::max(1, interval[i]); left > 0; left -= window) {
      // The bound by what is left of the list keeps ranges that add up to more than 1 from running
      // past its end.
      int size = std::min({window, left, total - at});
      if (size <= 0) return;
      Util::ShuffleRange(colors, at, size);
      at += size;
    }
  }
}

std::vector<int> orderByDegree(const std::vector<ScrewPreferenceVo>& screws) {
  std::vector<int> order;
  for (const ScrewPreferenceVo& screw : screws) order.push_back(screw.id);
  // Ids are used as indices, so the screws must be listed in id order.
  auto degree = [&](int id) { return screws[size_t(id)].OutDegree; };
  std::ranges::stable_sort(order, {}, degree);
  // Finds each run of equal degree and shuffles it in place, which leaves the order between
  // degrees as it was.
  for (size_t from = 0, to = 0; from < order.size(); from = to) {
    while (to < order.size() && degree(order[to]) == degree(order[from])) ++to;
    Util::ShuffleRange(order, int(from), int(to - from));
  }
  return order;
}

// --- the next box ---

namespace {

using Group = std::vector<const BoxPreferenceVo*>;

/// One of a group by weight, the last box's colour only when there is no other.
const BoxPreferenceVo& drawFrom(Group group, ScrewColor lastColor, Random& random) {
  // The group is a copy, so the caller's stays whole. A colour occurs once in it, so at least one
  // box remains after the erase.
  if (group.size() >= 2) std::erase_if(group, [&](const BoxPreferenceVo* box) { return box->Color == lastColor; });
  std::vector<int> weights;
  for (const BoxPreferenceVo* box : group) weights.push_back(box->Weight);
  return *group[size_t(Util::RandomIndex(weights, random))];
}

/// The range of difficulties that this box should have.
std::optional<std::pair<int, int>> drawRange(const TableLevelItem& level, const TableDiffcultConfig::Section& section,
                                             int progress, Random& random) {
  float factor = 1;
  // The first threshold above the progress decides: with thresholds 30 and 60, a progress of 45
  // takes the second value. Past the last one the factor stays 1.
  for (size_t i = 0; i < level.progress.size() && i < level.value.size(); ++i) {
    if (progress >= level.progress[i]) continue;
    factor = level.value[i];
    break;
  }
  std::vector<int> weights;
  std::vector<std::pair<int, int>> ranges;
  for (const auto& [id, row] : section) {
    // The factor touches just the rows that the level names. The product is cut to a whole number,
    // so 3 times 0.3 becomes 0 and the row drops out.
    int weight = std::ranges::count(level.weightIds, id) ? int(factor * float(row.weight)) : row.weight;
    if (weight <= 0 || row.sum_value.size() < 2) continue;
    weights.push_back(weight);
    ranges.push_back({row.sum_value[0], row.sum_value[1]});
  }
  if (ranges.empty()) return {};
  return ranges[size_t(Util::RandomIndex(weights, random))];
}

}  // namespace

std::optional<ScrewColor> BoxDraw::FindBoxVoWithCurProgress(const BoxPreferences& boxes, const TableLevelItem& level,
                                                            const TableDiffcultConfig::Section& section,
                                                            const TableDiffcultConfig::Section& common,
                                                            const Moment& moment) {
  if (boxes.boxPreferenceVoList.empty()) return {};
  Random random{uint64_t(luck)};
  // Replaced at once by the first number drawn, so the next seed doesn't depend on how many
  // numbers this draw goes on to use.
  luck = random.integer(0, INT_MAX);
  auto range = drawRange(level, section, moment.progress, random);
  if (!range) range = drawRange(level, common, moment.progress, random);
  if (!range) range = std::pair(INT_MIN, INT_MAX);  // a table without rows wants nothing in particular

  std::map<int, Group> wanted, any;
  for (const BoxPreferenceVo& box : boxes.boxPreferenceVoList) {
    // Up to the level's threshold a colour needs a screw that can be taken now; beyond it, buried
    // colours may come too.
    bool reachable = box.HasOuterScrew() || moment.progress > level.force_outer_screw_progress;
    if (!reachable || std::ranges::count(moment.busy, box.Color)) continue;
    any[box.DifficultyValue].push_back(&box);
    if (box.DifficultyValue >= range->first && box.DifficultyValue <= range->second)
      wanted[box.DifficultyValue].push_back(&box);
  }
  if (!wanted.empty()) {
    // Each difficulty is as likely as the next, however many colours have it.
    auto value = std::next(wanted.begin(), random.integer(0, int(wanted.size())));
    return drawFrom(value->second, moment.lastColor, random).Color;
  }

  // Nothing fits: take what comes near, and let the next draw make up for it.
  int target = (range->second == INT_MAX ? 0 : range->second) - difficultyValueOffset;
  if (any.empty()) {
    // All colours are busy or out of reach, so both conditions are waived and the easiest is
    // taken, which the sorted list has in front.
    const BoxPreferenceVo& first = boxes.boxPreferenceVoList.front();
    difficultyValueOffset = first.DifficultyValue - target;
    return first.Color;
  }
  // Starts at the first value not below the target and steps down while the overshoot is larger
  // than the old offset. With an upper limit of 5 and an offset of 2 the target is 3; of the
  // values 1 and 6, 6 is 3 too high, so 1 is taken. The offset becomes -2, and the same limit next
  // time gives a target of 7.
  auto nearest = any.lower_bound(target);
  if (nearest == any.end()) --nearest;
  while (nearest != any.begin() && nearest->first - target > std::abs(difficultyValueOffset)) --nearest;
  difficultyValueOffset = nearest->first - target;
  return drawFrom(nearest->second, moment.lastColor, random).Color;
}
