/*
 * Makes up player names from three fixed word lists and, in some patterns, a number. One draw
 * chooses the pattern, and further draws choose its words through one shared helper. All chance
 * comes from the generator that the caller hands in, so its state moves on with each name. No
 * earlier name is remembered, so two calls can give the same one, and whoever needs distinct names
 * has to see to it himself.
 */
#include "local_servers/game_server/person_names.h"
#include "engine/format/format.h"

#include <fmt/format.h>

#include <array>
#include <cctype>
#include <string_view>

namespace {

// The size stands in the type and has to follow the list. With a word too many it doesn't compile,
// but with one too few the last place holds an empty view, which pick could draw as a name.
constexpr std::array<std::string_view, 96> FirstNames{
    "Ada",    "Aiko",   "Alma",   "Amir",   "Anouk",   "Arjun",  "Astrid", "Bela",  "Bruno",   "Camila", "Carmen",
    "Chidi",  "Clara",  "Cosmin", "Dalia",  "Dario",   "Deniz",  "Edda",   "Eero",  "Elif",    "Emeka",  "Emil",
    "Esther", "Fatima", "Felipe", "Fiona",  "Freya",   "Gao",    "Gita",   "Greta", "Hana",    "Hector", "Hugo",
    "Ida",    "Imani",  "Ines",   "Ivo",    "Jana",    "Jonas",  "Joao",   "Kaito", "Karim",   "Katya",  "Kofi",
    "Lars",   "Leila",  "Lien",   "Linh",   "Lucia",   "Luka",   "Mads",   "Malik", "Marisol", "Mateo",  "Meera",
    "Milan",  "Minh",   "Mirela", "Nadia",  "Naoki",   "Nils",   "Noor",   "Nuria", "Olga",    "Omar",   "Otto",
    "Paloma", "Pavel",  "Petra",  "Priya",  "Quentin", "Rafael", "Rosa",   "Ruth",  "Samira",  "Selma",  "Sora",
    "Sven",   "Tamar",  "Tariq",  "Teresa", "Thandi",  "Tilda",  "Tomas",  "Uma",   "Valeria", "Vera",   "Viktor",
    "Wanda",  "Willem", "Yara",   "Yuki",   "Yusuf",   "Zeynep", "Zita",   "Zoltan"};

// Each word starts with a capital, since one pattern joins words without a gap and only the
// capitals show where the second begins, as in "QuietFern7". The patterns in small letters convert
// the finished text instead.
constexpr std::array<std::string_view, 40> Moods{
    "Quiet",  "Happy",    "Lucky",  "Sleepy", "Tiny",   "Brave",  "Misty",  "Golden", "Clever", "Gentle",
    "Rusty",  "Salty",    "Sunny",  "Velvet", "Wild",   "Little", "Merry",  "Fuzzy",  "Silver", "Cosmic",
    "Early",  "Midnight", "Paper",  "Copper", "Humble", "Jolly",  "Swift",  "Spicy",  "Mellow", "Curious",
    "Frosty", "Grand",    "Hidden", "Indigo", "Loyal",  "Noble",  "Plucky", "Rainy",  "Woolly", "Zesty"};

// With the 40 words of Moods these make 40 * 40 = 1600 pairs, the whole supply of the two patterns
// that add no number to such a pair.
constexpr std::array<std::string_view, 40> Things{
    "Fern",    "Otter",    "Comet",  "Button", "Teapot", "Badger",   "Pickle",  "Lantern", "Maple",  "Pebble",
    "Sparrow", "Muffin",   "Harbor", "Beetle", "Cactus", "Dumpling", "Falcon",  "Ginger",  "Heron",  "Island",
    "Juniper", "Kettle",   "Lemon",  "Magpie", "Noodle", "Olive",    "Panda",   "Quince",  "Radish", "Saddle",
    "Thimble", "Umbrella", "Violet", "Walnut", "Yak",    "Zebra",    "Biscuit", "Cloud",   "Dragon", "Engine"};

// Takes the size from the array's type, so a list can grow without a change here. The view that it
// returns points to a string literal and stays valid.
template <size_t Size>
std::string_view pick(const std::array<std::string_view, Size>& list, Random& random) {
  // The upper end of the draw is left out: for 40 words the index runs from 0 to 39.
  return list[size_t(random.integer(0, int(Size)))];
}

}  // namespace

std::string inventName(Random& random) {
  // Draws 0 to 7. Two of these eight numbers lead to a bare first name, which makes it twice as
  // frequent as each of the other patterns.
  switch (random.integer(0, 8)) {
    case 0:
    case 1:
      return std::string(pick(FirstNames, random));
    case 2:
      // The number runs from 2 to 98, since the upper end is left out.
      return fmt::format("{} {}", pick(FirstNames, random), random.integer(2, 99));
    case 3:
      // Lower case is applied to the whole text after joining, so "Jonas" and "Teapot" give
      // "jonas_teapot".
      return lowerCase(fmt::format("{}_{}", pick(FirstNames, random), pick(Things, random)));
    case 4:
      return lowerCase(fmt::format("{}_{}", pick(Moods, random), pick(Things, random)));
    case 5:
      // Here the number runs from 1 to 99 and follows without a gap. The pairs and numbers
      // together allow 1600 * 99 = 158,400 names.
      return fmt::format("{}{}{}", pick(Moods, random), pick(Things, random), random.integer(1, 100));
    case 6:
      return fmt::format("{} {}", pick(Moods, random), pick(Things, random));
    default:
      // 1 << 20 is 16 to the fifth power, so the largest number drawn, 1,048,575, is "fffff" and
      // the text has five digits in each case. A small one is filled up with zeros: 255 gives
      // "Player_000ff".
      return fmt::format("Player_{:05x}", random.integer(0, 1 << 20));  // never chose one
  }
}
