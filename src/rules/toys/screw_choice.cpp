#include <algorithm>

#include "rules/toys/seat_taste.h"

namespace {

/// Chooses among the seats of all pieces. What carries others must outlast them: for each piece, one screw of its
/// carrier lies hidden under it, or one of its own is long and holds the carrier as well.
class ScrewChoice {
 public:
  ScrewChoice(Toy& toy, const LevelPlan& plan)
      : _toy(toy), _plan(plan), _taste(toy), _byOrder(toy.size()), _seats(toy.size()) {
    for (size_t i = 0; i < toy.size(); ++i) _byOrder[size_t(toy.pieces[i].order)] = int(i);
    for (const ToyPiece& piece : toy.pieces) _wanted += size_t(std::max(1, askedFor(piece)));
    _wanted = std::max(_wanted, size_t(std::max(0, plan.screws)));
  }

  void place() {
    findAllSeats();
    hideUnderPieces();
    for (int piece : pieces()) addGiven(piece);
    for (int piece : pieces()) {
      if (_toy[piece].screws.empty() && !add(piece)) squeezeIn(piece);
    }
    for (int piece : _loose) holdCarrier(piece);
    for (int piece : pieces()) {
      while (int(_toy[piece].screws.size()) < askedFor(_toy[piece]) && _toy.countScrews() < _wanted && add(piece)) {
      }
    }
    fillBoxes();
    lengthenScrews();
  }

 private:
  std::vector<int> pieces() const {
    std::vector<int> all(_toy.size());
    for (size_t i = 0; i < all.size(); ++i) all[i] = int(i);
    return all;
  }
  static int askedFor(const ToyPiece& piece) {
    const Json& screws = piece.plan.screws;
    return screws.is_array() ? int(screws.size()) : int(toInteger(screws));
  }

  // --- where they can be ---

  /// A piece without any room for a screw comes out of what swallows it.
  static void bringOut(ToyPiece& piece) {
    constexpr float Thicker = 0.05f, Forward = 0.1f, ThickEnough = 0.25f;
    if (piece.isCover || (!piece.isTurned && piece.half < ThickEnough)) {
      piece.half += Thicker;
    } else {
      piece.height += piece.side * Forward;
    }
  }

  void findAllSeats() {
    constexpr int MostRounds = 10;
    std::vector<char> tightly(_toy.size());
    for (int round = 0; round < MostRounds; ++round) {
      bool isWhole = true;
      for (int piece : pieces()) {
        auto& seats = _seats[size_t(piece)];
        seats = findSeats(_toy, piece, tightly[size_t(piece)]);
        if (!seats.empty()) continue;
        isWhole = false, tightly[size_t(piece)] = true;
        bringOut(_toy[piece]);
      }
      if (isWhole) return;
      _toy.measure();
    }
  }

  /// The best seat of a piece, by a worth that is below 0 where none may sit.
  template <class Worth>
  const ScrewSeat* bestSeat(int piece, const Worth& worthOf) const {
    const ScrewSeat* best = nullptr;
    float most = 0;
    for (const ScrewSeat& seat : _seats[size_t(piece)]) {
      if (const float worth = worthOf(seat); worth > most) most = worth, best = &seat;
    }
    return best;
  }

  bool take(int piece, const ScrewSeat* seat) {
    if (seat) _toy[piece].screws.push_back(seat->screw);
    return seat != nullptr;
  }

  // --- under other pieces ---

  /// The plan says how many pieces hide a screw of what carries them. The rest get long screws.
  void hideUnderPieces() {
    const float share = _plan.hidden.value_or(0.7f);
    float due = 0.5f;
    for (int piece : _byOrder) {
      due += share;
      const bool hides = due >= 1;
      if (hides) --due;
      if (!hides || !hideUnder(piece)) _loose.push_back(piece);
    }
  }

  bool hideUnder(int piece) {
    constexpr float Least = 0.7f;  // of the head: one that peeps out looks like a slip
    const int carrier = _toy[piece].carrier;
    if (carrier < 0) return false;
    for (const ToyScrew& screw : _toy[carrier].screws) {
      const ScrewPlace place = placeOf(screw);
      if (meets(place.block(), _toy[piece].solid, place.up() * place.outLength())) return true;  // one does already
    }
    return take(carrier, bestSeat(carrier, [&](const ScrewSeat& seat) {
                  const float room = _taste.roomAt(seat.screw);
                  if (!std::ranges::count(seat.under, piece) || seat.covered < Least || room < SeatTaste::HeadsApart)
                    return -1.0f;
                  return seat.covered * 5 + std::min(room, 1.0f) * 0.3f;
                }));
  }

  /// What can't be held by a long screw is by one that hides after all, or by a second screw that can be long.
  void holdCarrier(int piece) {
    const std::vector<int> carriers = carriersOf(piece);
    auto holds = [&](const ToyScrew& screw) { return canBeLong(_toy, piece, screw, carriers); };
    if (carriers.empty() || _toy[piece].plan.screws.is_array() || std::ranges::any_of(_toy[piece].screws, holds))
      return;
    if (hideUnder(piece)) return;
    take(piece, bestSeat(piece, [&](const ScrewSeat& seat) {
           return _taste.roomAt(seat.screw) < SeatTaste::HeadsApart || !holds(seat.screw) ? -1.0f : 1 + seat.support;
         }));
  }

  // --- in sight ---

  /// One more screw: on a face rather than on the rim, far from others, some behind.
  bool add(int index) {
    const ToyPiece& piece = _toy[index];
    const auto isSeen = [](bool behind) {
      return [behind](const ToyScrew& screw) { return !screw.isHidden && screw.isBehind == behind; };
    };
    const bool isBackDue =
        std::ranges::count_if(piece.screws, isSeen(false)) > std::ranges::count_if(piece.screws, isSeen(true)) * 2;
    const float forBack = isBackDue ? 0.35f : -0.3f, forHidden = wantsMoreHidden() ? 1.5f : -0.5f;
    return take(index, bestSeat(index, [&](const ScrewSeat& seat) {
                  constexpr float MostlyCovered = 0.7f;
                  const bool isFree = seat.under.empty();
                  if (isFree ? seat.covered > 0 || _taste.isPainted(piece, seat) : seat.covered < MostlyCovered)
                    return -1.0f;
                  if (_taste.roomAt(seat.screw) < (_isCrowded ? SeatTaste::HeadsApart : SeatTaste::WashersApart) ||
                      (_isCrowded ? _taste.spoilsFeature(seat) : _taste.spoilsFace(seat)))
                    return -1.0f;
                  return 1 + _taste.worthOf(piece, seat, askedFor(piece) <= 1) + (seat.screw.isBehind ? forBack : 0) +
                         (isFree ? 0 : forHidden);
                }));
  }

  /// Above the usual share, screws hide as well that no piece needs for its carrier.
  bool wantsMoreHidden() const {
    constexpr float Usual = 0.7f, MostOfAll = 0.75f;
    const float share = std::clamp((_plan.hidden.value_or(Usual) - Usual) / (1 - Usual), 0.0f, 1.0f) * MostOfAll;
    int hidden = 0;
    for (const ToyPiece& piece : _toy.pieces) hidden += int(std::ranges::count_if(piece.screws, &ToyScrew::isHidden));
    return float(hidden) < share * float(_wanted);
  }

  /// Each piece needs one, however small it is.
  void squeezeIn(int index) {
    take(index, bestSeat(index, [&](const ScrewSeat& seat) {
           return 4 + std::min(_taste.roomAt(seat.screw), SeatTaste::WashersApart) * 4 + seat.support +
                  std::abs(seat.screw.up.z) * 0.2f - (seat.under.empty() ? seat.covered : 0.3f) -
                  (_taste.isPainted(_toy[index], seat) ? 0.4f : 0) - (_taste.spoilsFeature(seat) ? 1.5f : 0);
         }));
  }

  /// Where the plan says, on the side that the piece shows, or as near as can be.
  void addGiven(int index) {
    const ToyPiece& piece = _toy[index];
    if (!piece.plan.screws.is_array()) return;
    auto places = readAs<std::vector<glm::vec2>>(piece.plan.screws);
    for (glm::vec2 place : places) {
      place += piece.plan.pos;
      const ToyScrew wanted{_toy.surface(index, place, piece.side), _toy.normal(index, place, piece.side),
                            piece.side == Back};
      if (auto seat = seatAt(_toy, index, wanted)) _seats[size_t(index)].push_back(std::move(*seat));
      take(index, bestSeat(index, [&](const ScrewSeat& seat) {
             constexpr float Farthest = 100, SideBySide = 2 * ScrewShape::HeadRadius;
             const bool isDoubtful = seat.covered != (seat.under.empty() ? 0 : 1);  // half in sight
             if (isDoubtful || seat.screw.isBehind != wanted.isBehind || _taste.roomAt(seat.screw) < SideBySide)
               return -1.0f;
             return Farthest - glm::distance(glm::vec2(seat.screw.place), place);
           }));
    }
  }

  /// What is missing until there are enough, and all boxes full, goes onto the pieces with the most room.
  void fillBoxes() {
    while (_toy.countScrews() < _wanted || _toy.countScrews() % ScrewsInBox != 0) {
      std::vector<int> byRoom = _byOrder;
      std::ranges::stable_sort(byRoom, std::greater(),
                               [&](int piece) { return _toy[piece].area / float(_toy[piece].screws.size() + 1); });
      if (std::ranges::any_of(byRoom, [&](int piece) { return add(piece); })) continue;
      if (_isCrowded) return;  // the checks will tell
      _isCrowded = true;
    }
  }

  // --- long ones ---

  /// What must stay as long as a piece does: what it stands on, what that stands on, and so on, down to one that a
  /// hidden screw ties to the rest. The largest body is left out where it can be: it goes late anyway, and the hammer
  /// takes all screws of what it strikes.
  std::vector<int> carriersOf(int piece) const {
    std::vector<int> carriers;
    while (std::ranges::count(_loose, piece) && _toy[piece].carrier >= 0) {
      piece = _toy[piece].carrier;
      const bool isLargest = _toy[piece].carrier < 0;
      if (carriers.empty() || !isLargest) carriers.push_back(piece);
    }
    return carriers;
  }

  void lengthenScrews() {
    for (int piece : _loose) {
      const std::vector<int> carriers = carriersOf(piece);
      for (ToyScrew& screw : _toy[piece].screws) {
        if (!carriers.empty() && canBeLong(_toy, piece, screw, carriers)) screw.carriers = carriers;
      }
    }
  }

  Toy& _toy;
  const LevelPlan& _plan;
  SeatTaste _taste;
  bool _isCrowded = false;  ///< there is no room left for washers beside each other, nor beside faces
  std::vector<int> _byOrder;
  std::vector<std::vector<ScrewSeat>> _seats;
  std::vector<int> _loose;  ///< pieces under which nothing of their carrier is hidden
  size_t _wanted = 0;
};

}  // namespace

void placeScrews(Toy& toy, const LevelPlan& plan) { ScrewChoice(toy, plan).place(); }
