/*
 * Checks how records are written as JSON and read back through the one fields() method that serves
 * both directions. Gift brings together the cases that matter: an inherited field, an enum, an
 * optional, a map with number keys and a property computed on the way. The last test gives the
 * parser hostile shapes of text and expects it to refuse or to stay exact.
 */
#include <gtest/gtest.h>

#include "engine/data/fields.h"

namespace {

enum class Kind { Coin = 1, Heart = 4 };

struct Base {
  int id = 0;
  template <class F>
  void fields(F& f) {
    f("id", id);
  }
};

struct Gift : Base {
  Kind kind = Kind::Coin;
  std::optional<std::string> note;
  std::map<int, std::vector<float>> shares;
  int count = 0;
  int doubled = 0, readings = 0;

  template <class F>
  void fields(F& f) {
    Base::fields(f);
    f("kind", kind), f("note", note, Presence::WhenSet), f("shares", shares);
    f("count", count, Presence::WhenNotDefault);
    // The text holds half while the object holds doubled: 6 is written as 3, and a 5 read back is
    // stored as 10.
    f.property("half", [this] { return doubled / 2; }, [this](int half) { doubled = half * 2; });
  }
  void afterReading() { ++readings; }
};

}  // namespace

TEST(Fields, ARecordIsWrittenInItsOrderAndReadBackInPlace) {
  Gift gift;
  gift.id = 7, gift.kind = Kind::Heart, gift.shares = {{-2, {0.5f}}, {10, {}}}, gift.doubled = 6;
  const std::string text = writeRecord(gift);
  // The unset note and the count of 0 are left out, and the map's number keys become strings.
  EXPECT_EQ(text, R"({"id":7,"kind":4,"shares":{"-2":[0.5],"10":[]},"half":3})");

  gift.shares[3] = {1};
  gift.note = "kept";
  readValue(parseJson(R"({"half": 5, "shares": {"1": [2]}, "unknown": {}, "kind": 1})"), gift);
  EXPECT_EQ(gift.doubled, 10);
  // A map that is read replaces the old one, so the keys -2, 3 and 10 are gone. Fields that the
  // text doesn't mention, such as id and note, keep their values.
  EXPECT_EQ(gift.shares, (std::map<int, std::vector<float>>{{1, {2}}}));
  EXPECT_EQ(std::make_tuple(gift.id, gift.note.value(), gift.readings), std::make_tuple(7, "kept", 1));
}

TEST(Fields, WrongKindsReadAsNothingAndBrokenLettersAreReplaced) {
  Gift gift;
  readValue(parseJson(R"({"id": "12", "kind": [], "note": null, "shares": 5, "count": 1e300})"), gift);
  // A number in quotes still counts. The other values don't fit and reset their fields: kind goes
  // from 1 to 0, which is not its default and has no name.
  EXPECT_EQ(std::make_tuple(gift.id, int(gift.kind), gift.note.has_value(), gift.shares.size(), gift.count),
            std::make_tuple(12, 0, false, 0u, 0));
  EXPECT_FALSE(readRecord<Gift>("{\"id\": 1"));
  gift.note = "cut \xF0\x9F";
  // The two bytes begin a character of four that never ends; the replacement character U+FFFD
  // takes their place.
  EXPECT_NE(writeRecord(gift).find("cut \xEF\xBF\xBD"), std::string::npos);
}

TEST(Fields, ATextFromOutsideCostsNoMoreThanItsLength) {
  EXPECT_TRUE(parseJson(std::string(5'000'000, '[')).is_discarded()) << "nothing walks a tree that deep";
  std::string brackets = "[[]";
  for (int i = 0; i < 1'300'000; ++i) brackets += ",[]";  // 4 MB, and many times that as a tree
  EXPECT_TRUE(parseJson(brackets + "]").is_discarded());
  std::string many = R"({"a7": 0)";
  for (int i = 0; i < 200'000; ++i) many += fmt::format(R"(,"a{}":{})", i, i);
  Json json = parseJson(many + "}");
  EXPECT_EQ(json.size(), 200'000u);
  // The doubled name keeps its first place in the order but takes its last value.
  EXPECT_EQ(json.items().begin().key(), "a7");
  EXPECT_EQ(json["a7"], 7) << "of two members of one name, the last counts";
}
