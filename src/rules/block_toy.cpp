/*
 * Reads the blocks of a plan and works out screws for them so that there is always an order in
 * which the toy comes apart. The constructor's steps build on each other: findHeart drops what
 * isn't connected, growSpine numbers blocks outwards from the heart until each other block has a
 * seat, and only then can holdTogether and fastenShell place the screws needed. addScrews comes
 * last, because it counts those. Choices that look random come from mixed(), so a plan gives the
 * same toy each time.
 */
#include "rules/block_toy.h"

#include <algorithm>
#include <set>

#include "rules/screw_color.h"

namespace {

using Place = BlockToy::Place;

// The order matters: Forward and Backward are taken from it by index, and it settles which seat or
// side is tried first.
constexpr Place Ways[] = {{0, 0, -1}, {1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {0, -1, 0}};
constexpr Place Forward = Ways[0], Backward = Ways[4];

Place beside(const Place& place, const Place& way, int steps = 1) {
  return {place[0] + way[0] * steps, place[1] + way[1] * steps, place[2] + way[2] * steps};
}

int apartness(const Place& one, const Place& other) {
  return std::abs(one[0] - other[0]) + std::abs(one[1] - other[1]) + std::abs(one[2] - other[2]);
}

/// Looks like chance, but is the same in every build.
uint32_t mixed(const Place& place) {
  // Unsigned, so that negative coordinates and overflow wrap around in a defined way.
  uint32_t value = uint32_t(place[0]) * 73856093 ^ uint32_t(place[1]) * 19349663 ^ uint32_t(place[2]) * 83492791;
  value = (value ^ (value >> 13)) * 1274126177u;
  return value ^ (value >> 16);
}

}  // namespace

BlockToy::BlockToy(const LevelPlan& plan) {
  for (int y = 0; y < int(plan.blocks.size()); ++y) {
    for (int z = 0; z < int(plan.blocks[size_t(y)].size()); ++z) {
      const std::string& row = plan.blocks[size_t(y)][size_t(z)];
      for (int x = 0; x < int(row.size()); ++x) {
        const char letter = row[size_t(x)];
        if (letter == '.' || letter == ' ') continue;
        // Layers are listed from the top down, and later rows lie nearer to the player. The letter
        // in layer 1, row 2, column 3 goes to {3, -1, -2}.
        Block& block = blocks[{x, -y, -z}];
        block.letter = letter;
        if (std::isupper(letter)) block.painted = plan.backs.contains(std::string(1, letter)) ? Backward : Forward;
      }
    }
  }
  findHeart();
  growSpine();
  holdTogether();
  fastenShell(plan.hidden.value_or(0));
  addScrews(size_t(plan.screws));
}

// --- the spine ---

/// The block that is nearest to all others.
void BlockToy::findHeart() {
  Place heart{};
  size_t most = 0;
  int least = 0;
  for (const auto& [place, block] : blocks) {
    int sum = 0;
    const std::map<Place, int> distances = distancesFrom(place);
    for (const auto& [other, distance] : distances) sum += distance;
    // Reaching more blocks counts first, so the heart lies in the largest connected group; then
    // the smaller sum of distances wins. In a row of three the sums are 3, 2 and 3, which makes
    // the middle one the heart. On a tie the earlier place stays.
    if (distances.size() < most || (distances.size() == most && sum >= least)) continue;
    heart = place, most = distances.size(), least = sum;
  }
  const std::map<Place, int> joined = distancesFrom(heart);
  for (const auto& [place, block] : blocks) {
    if (!joined.contains(place)) apart.push_back(place);
  }
  for (const Place& place : apart) blocks.erase(place);
  // Without the check, an empty plan would gain a block here, since [] inserts what it doesn't
  // find. The heart gets number 0.
  if (!blocks.empty()) blocks[heart].spine = _spineLength++;
}

// A breadth-first search: reached serves as the queue and grows while it is walked, hence the
// index instead of an iterator. The first distance found for a block is its shortest, and
// try_emplace keeps it.
std::map<Place, int> BlockToy::distancesFrom(const Place& start) const {
  std::map<Place, int> distances{{start, 0}};
  std::vector<Place> reached{start};
  for (size_t i = 0; i < reached.size(); ++i) {
    const int next = distances[reached[i]] + 1;
    for (const Place& way : Ways) {
      const Place other = beside(reached[i], way);
      if (blocks.contains(other) && distances.try_emplace(other, next).second) reached.push_back(other);
    }
  }
  return distances;
}

/// Until all others can be screwed onto it.
void BlockToy::growSpine() {
  while (auto next = nextOfSpine()) blocks[*next].spine = _spineLength++;
}

/// The block with which most of those can be fastened that can't yet, or one on the way to them.
std::optional<Place> BlockToy::nextOfSpine() const {
  std::vector<Place> loose;
  for (const auto& [place, block] : blocks) {
    if (!block.spine && seatsOn(place, false).empty()) loose.push_back(place);
  }
  // This ends growSpine. As long as a block is loose, some block outside the spine touches it,
  // because all are connected, so each round adds one.
  if (loose.empty()) return {};
  std::optional<Place> best;
  std::pair<int, int> most(INT_MIN, 0);
  for (const auto& [place, block] : blocks) {
    if (block.spine || std::ranges::none_of(Ways, [&](const Place& way) { return isSpine(beside(place, way)); }))
      continue;
    int fastened = int(std::ranges::count(loose, place)), nearest = INT_MAX;
    for (const Place& way : Ways) {
      const Place other = beside(place, way);
      // The block would carry a screw that comes out of its neighbour on the far side. The count
      // must stay first: it proves that the neighbour exists, which isShown takes for granted.
      fastened += std::ranges::count(loose, other) && isShown(other, way);
    }
    for (const Place& other : loose) nearest = std::min(nearest, apartness(place, other));
    // The number fastened decides, then the nearness to a loose block: (2, -3) beats (1, 0), and
    // where nothing can be fastened yet, (0, -1) beats (0, -2).
    if (std::pair worth(fastened, -nearest); worth > most) most = worth, best = place;
  }
  return best;
}

// --- screws ---

bool BlockToy::isSpine(const Place& place) const {
  auto found = blocks.find(place);
  // Asks whether a number is set, not what it is, so the heart with its 0 counts too.
  return found != blocks.end() && found->second.spine;
}

bool BlockToy::isShown(const Place& place, const Place& way) const {
  return !blocks.contains(beside(place, way)) && blocks.at(place).painted != way;
}

/// What may lie on another block's screw without ever waiting for that block.
bool BlockToy::leavesFirst(const Place& cover, const Place& place) const {
  auto found = blocks.find(cover);
  if (found == blocks.end()) return false;
  const std::optional<int>&one = found->second.spine, &other = blocks.at(place).spine;
  // Both rules are strict orders, so blocks can't wait for each other in a circle. Over a spine
  // block may lie any shell block or a higher number, such as 3 over 1; over a shell block only
  // another of the shell with a smaller mixed value.
  return other ? !one || *one > *other : !one && mixed(cover) < mixed(place);
}

/// Each block of the spine lies on a screw of the one that it grew from, which so stays longer.
void BlockToy::holdTogether() {
  for (const auto& [place, block] : blocks) {
    if (!block.spine) continue;
    const Place* from = nullptr;
    int first = *block.spine;
    for (const Place& way : Ways) {
      auto other = blocks.find(beside(place, way));
      // A shell neighbour takes the value of first and is thereby skipped. Of the spine neighbours
      // the lowest number wins: block 4 between 1 and 3 lies on a screw of 1. The heart finds
      // none.
      if (other == blocks.end() || other->second.spine.value_or(first) >= first) continue;
      first = *other->second.spine, from = &way;
    }
    if (from) blocks[beside(place, *from)].screws.push_back({beside({}, *from, -1), {}});
  }
}

/// Ways through a block of the shell into the spine; `hidden` ones begin under another block.
std::vector<BlockToy::Fastening> BlockToy::seatsOn(const Place& place, bool hidden) const {
  std::vector<Fastening> seats;
  for (const Place& way : Ways) {
    const Place carrier = beside(place, way, -1);
    if (isSpine(carrier) && (hidden ? leavesFirst(beside(place, way), place) : isShown(place, way)))
      seats.push_back({way, carrier});
  }
  return seats;
}

void BlockToy::fastenShell(float hidden) {
  for (auto& [place, block] : blocks) {
    if (block.spine) continue;
    // With hidden at 0.25, remainders 0 to 24 ask for a covered screw, about a quarter of the
    // shell. If there is no such seat, a visible one is taken.
    std::vector<Fastening> seats = seatsOn(place, float(mixed(place) % 100) < hidden * 100);
    if (seats.empty()) seats = seatsOn(place, false);
    // growSpine has left each shell block at least one visible seat, so the size isn't 0. Dividing
    // by 100 first keeps this choice apart from the remainder used above: 12345 gives 45 there and
    // 123 here.
    block.screws.push_back(seats[mixed(place) / 100 % seats.size()]);  // not all on the same side
  }
}

/// Further ones go into the spine, where they leave nothing hanging; first where nothing holds a block yet.
void BlockToy::addScrews(size_t least) {
  std::set<Place> held;
  size_t screws = 0;
  for (const auto& [place, block] : blocks) {
    screws += block.screws.size();
    if (!block.screws.empty()) held.insert(place);
    for (const Fastening& screw : block.screws) held.insert(screw.carrier.value_or(place));
  }
  // Rounds up to full boxes: if a box took 3, a plan asking for 10 would end with 12.
  auto isEnough = [&] { return screws >= least && screws % ScrewsInBox == 0; };
  // Round 0 serves the spine blocks that nothing holds, even if there are enough screws. The six
  // after it give each spine block at most one screw a round, which spreads them out; six suffice,
  // as a block has six sides.
  for (size_t round = 0; round <= std::size(Ways); ++round) {
    for (const auto& [place, block] : blocks) {
      if (block.spine && (round > 0 ? !isEnough() : !held.contains(place))) screws += addScrew(place);
    }
  }
}

/// Where it is seen, if there is room.
bool BlockToy::addScrew(const Place& place) {
  std::vector<Fastening>& own = blocks[place].screws;
  for (bool shown : {true, false}) {
    for (size_t i = 0; i < std::size(Ways); ++i) {
      // Starts at a side that depends on the place, so that the added screws don't all face the
      // same way.
      const Place& way = Ways[(i + mixed(place)) % std::size(Ways)];
      if (std::ranges::count(own, way, &Fastening::way)) continue;
      // A covered side is accepted only in the second pass, and only if the block over it can go
      // first.
      if (!(shown ? isShown(place, way) : leavesFirst(beside(place, way), place))) continue;
      own.push_back({way, {}});
      return true;
    }
  }
  return false;
}
