/*
 * Checks how records turn into JSON and readable text and back, with two sample records made for
 * it. Each record lists its members once, in fields(), and writing, reading and the check for
 * completeness all work from that list. The later tests feed the reader broken or oversized texts,
 * and hold moments and decimals to their exact digits.
 */
#include <gtest/gtest.h>

#include "zorbel/rest/json_reader.h"
#include "zorbel/rest/record.h"

namespace Zorbel::Client {

namespace {

// Neither member is marked Optional, so a range without one of them is refused.
struct Range : Record<Range> {
  DateTime Start;
  int64_t Left = 0;
  template <class F>
  void fields(F& f) {
    f("start", Start), f("left", Left);
  }
};

struct Offer : Record<Offer> {
  enum class KindEnum { SMALL, VERYBIG };
  // Gives the texts for JSON in the order of the enumerators, so VERYBIG travels as "VERY_BIG".
  // ReasonEnum has no such table and travels as its number.
  friend Members membersOf(KindEnum) { return {{"SMALL", "VERY_BIG"}}; }
  enum class ReasonEnum { NUMBER_1 = 1, NUMBER_0 = 0 };
  Uuid Id;
  Text Name, Note;
  KindEnum Kind{};
  Nullable<KindEnum> Other;
  Nullable<ReasonEnum> Reason;
  int Count = 0;
  Decimal Price;
  bool IsOpen = false;
  // The member has the same name as its type and hides it inside this class, so the type needs its
  // namespace in front.
  Nullable<Client::Range> Range;
  List<int> Steps;
  Map<Json> Data;
  template <class F>
  void fields(F& f) {
    // Readable text follows this order. JSON puts the enumerations first and keeps this order for
    // the rest.
    f("id", Id, Optional), f("name", Name), f("note", Note, Optional), f("kind", Kind), f("other", Other, Optional);
    f("reason", Reason, Optional), f("count", Count, Optional), f("price", Price), f("is_open", IsOpen);
    f("range", Range, Optional), f("steps", Steps, Optional), f("data", Data, Optional);
  }
};

Offer sample() {
  // Note is empty, not null, and must therefore be written although it is optional. Count stays 0
  // and is left out.
  Offer offer{.Id = *Uuid::parse("0A000000-0000-0000-0000-00000000000f"), .Name = "a\"b", .Note = ""};
  offer.Kind = Offer::KindEnum::VERYBIG, offer.Other = Offer::KindEnum::SMALL,
  offer.Reason = Offer::ReasonEnum::NUMBER_0;
  offer.Price = *Decimal::parse("0.10"), offer.IsOpen = true;
  offer.Range = Range{.Start = *DateTime::parse("2024-02-29T08:05:09.1200000+03:30"), .Left = -5};
  offer.Steps = {1, 2};
  offer.Data.emplace()["Any_Key"] = {{"x", nullptr}};
  return offer;
}

// The switch holds for the whole program, so it is turned back at the end of the scope, also when
// a test leaves early.
struct OmittingNulls {
  OmittingNulls() { omitNullMembers(true); }
  ~OmittingNulls() { omitNullMembers(false); }
};

}  // namespace

TEST(RestRecords, EnumerationsComeFirstAndOptionalMembersOnlyWhenTheySaySomething) {
  const std::string text =
      R"({"kind":"VERY_BIG","other":"SMALL","reason":0,"id":"0a000000-0000-0000-0000-00000000000f","name":"a\"b",)"
      R"("note":"","price":0.10,"is_open":true,"range":{"start":"2024-02-29T08:05:09.12+03:30","left":-5},)"
      R"("steps":[1,2],"data":{"Any_Key":{"x":null}}})";
  EXPECT_EQ(writeJson(viewOf(sample()), false), text);
  // Reading the text and writing it again must give the same letters, down to the price, which
  // stays 0.10 and doesn't shrink to 0.1.
  EXPECT_EQ(writeJson(viewOf(readJsonAs<Offer>(text)), false), text);

  const std::string least = R"({"kind":"SMALL","name":null,"price":0,"is_open":false})";
  EXPECT_EQ(writeJson(viewOf(Offer()), false), least);
  // Now even a required member goes when it is null: name disappears, while price and is_open stay
  // with their zero and false.
  OmittingNulls omitting;
  EXPECT_EQ(Offer().ToJson(), "{\n  \"kind\": \"SMALL\",\n  \"price\": 0,\n  \"is_open\": false\n}");
}

TEST(RestRecords, PeopleReadMembersByTheirNames) {
  EXPECT_EQ(sample().ToString(),
            "class Offer {\n  Id: 0a000000-0000-0000-0000-00000000000f\n  Name: a\"b\n  Note: \n  Kind: VERYBIG\n"
            "  Other: SMALL\n  Reason: NUMBER_0\n  Count: 0\n  Price: 0.10\n  IsOpen: True\n"
            "  Range: class Range {\n  Start: 2024-02-29T08:05:09.12+03:30\n  Left: -5\n}\n\n"
            "  Steps: List\n  Data: Map\n}\n");
}

TEST(RestRecords, ACompleteOneHasAllThatIsRequired) {
  // Only null counts as missing: kind and price were not set here either, but have values of their
  // own.
  EXPECT_EQ(complete(Offer{.Name = "a"}).Name, "a");
  try {
    complete(Offer{.Note = "a"});
    FAIL();
  } catch (const ArgumentError& error) {
    EXPECT_STREQ(error.what(), "name is a required property for Offer and cannot be null");
    EXPECT_EQ(error.parameter, "name");
  }
}

TEST(RestRecords, ATextThatIsNotTheRecordIsRefused) {
  // Has all required members but no closing brace, so each case can add its own fault to an
  // otherwise good record.
  const std::string start = R"({"kind":"SMALL","name":null,"price":1,"is_open":false)";
  // An unknown member is skipped with all that is in it, and a null leaves Count at 0.
  EXPECT_EQ(readJsonAs<Offer>(start + R"(,"unknown":[{"a":[]}],"count":null,"steps":null})").Count, 0);
  // A reader that calls itself for each bracket without a limit would run out of stack here.
  const std::string deep(100'000, '[');
  std::string brackets = "[0", numbers = "[0";
  // Small texts, a few megabytes at most, that would grow into 1,300,001 values each. The reader
  // has to stop at a number of values, not only at a depth.
  for (int i = 0; i < 1'300'000; ++i) brackets += ",{}", numbers += ",0";
  const std::pair<const char*, std::string> broken[] = {
      {"nothing", ""},
      {"cut", start},
      {"followed by more", start + "} x"},
      {"a list", "[]"},
      {"a number", "5"},
      {"without a required member", R"({"kind":"SMALL"})"},
      {"unknown enumeration text", R"({"kind":"BIG","name":null,"price":1,"is_open":false})"},
      {"a text for a number", start + R"(,"count":"5"})"},
      {"too large a number", start + R"(,"count":3000000000})"},
      {"half a number", start + R"(,"count":1.5})"},
      {"an object for a list", start + R"(,"steps":{}})"},
      {"a broken identifier", start + R"(,"id":"0a"})"},
      {"a broken moment", start + R"(,"range":{"start":"2024-02-30T00:00:00","left":0}})"},
      {"a moment that breaks before its fraction", start + R"(,"range":{"start":"2024-0x-01T00:00:00.5","left":0}})"},
      {"broken letters", start + ",\"note\":\"\xF0\x9F\"}"},
      {"an endless depth", start + ",\"data\":{\"a\":" + deep},
      {"an endless depth in what nobody reads", start + ",\"other2\":" + deep},
      {"records without number", start + ",\"data\":{\"a\":" + brackets + "]}}"},
      {"values without number", start + ",\"data\":{\"a\":" + numbers + "]}}"},
      {"a price without end", R"({"kind":"SMALL","name":null,"price":1e999999999,"is_open":false})"},
  };
  for (const auto& [what, text] : broken) {
    try {
      // Each text must end in a JsonError; any other exception escapes the catch below and fails
      // the test.
      readJsonAs<Offer>(text);
      ADD_FAILURE() << what;
    } catch (const JsonError& error) {
      EXPECT_EQ(std::string(error.what()).find("BIG"), std::string::npos) << "never quotes what may hold a token";
    }
  }
  EXPECT_THROW(readJsonAs<List<Offer>>("[null]"), JsonError);
  Range range;
  // "START" and "Left" differ from the listed names only in case. That is refused unless the
  // reader is told to ignore it.
  EXPECT_THROW(readJson(R"({"START":"2024-02-29","Left":5})", {&shapeOf<Range>(), &range}), JsonError);
  readJson(R"({"START":"2024-02-29","Left":5})", {&shapeOf<Range>(), &range}, {.ignoresCase = true});
  EXPECT_EQ(range.Left, 5);
  // The temporary record lives until the end of the whole expression, so the pointer holds while
  // the reader uses it.
  EXPECT_THROW(readJson(start + ",\"x\":1}", {&shapeOf<Offer>(), std::make_unique<Offer>().get()},
                        {.refusesUnknownMembers = true}),
               JsonError);
}

TEST(RestRecords, MomentsAndDecimalsAreExact) {
  // The plain text drops zeros at the end of a fraction, the "o" form always has seven digits:
  // ".5" becomes ".5000000". A moment without a zone gets none in either form.
  const std::pair<const char*, const char*> moments[] = {
      {"2024-02-29T08:05:09.1234567Z", "2024-02-29T08:05:09.1234567Z"},
      {"0001-01-01T00:00:00", "0001-01-01T00:00:00.0000000"},
      {"9999-12-31T23:59:59.5-03:30", "9999-12-31T23:59:59.5000000-03:30"}};
  for (auto [text, roundTrip] : moments) {
    auto moment = DateTime::parse(text);
    ASSERT_TRUE(moment) << text;
    EXPECT_EQ(moment->text(), text);
    EXPECT_EQ(moment->text("o"), roundTrip);
  }
  EXPECT_EQ(DateTime().ticks, DateTime::parse("0001-01-01T00:00:00")->ticks);
  EXPECT_EQ(DateTime::fromUtcMilliseconds(1'709'193'909'120).text(), "2024-02-29T08:05:09.12Z");
  const OpenAPIDateConverter days;
  DateTime day = *DateTime::parse("2024-02-29T08:05");
  // This converter writes the day alone and drops 08:05; in reading it refuses a text that has a
  // time.
  EXPECT_EQ(writeJson({&days, &day}, false), "\"2024-02-29\"");
  readJson("\"2024-03-01\"", {&days, &day});
  EXPECT_EQ(day, *DateTime::parse("2024-03-01T00:00:00"));
  EXPECT_THROW(readJson("\"2024-03-01T08:05\"", {&days, &day}), JsonError);

  // A nullptr means that the text comes back unchanged. Exponents are written out: 1.5e-3 becomes
  // 0.0015.
  const std::pair<const char*, const char*> decimals[] = {{"-12.340", "-12.340"},
                                                          {"1.5e-3", "0.0015"},
                                                          {"12E3", "12000"},
                                                          {"0.1000000000000000055511151231257827", nullptr}};
  for (auto [text, plain] : decimals) EXPECT_EQ(Decimal::parse(text)->text(), plain ? plain : text);
  EXPECT_LT(*Decimal::parse("-0.0000000000000000000000001"), Decimal(0));
  // As a double this would round to exactly 1, so the comparison has to go by the digits.
  EXPECT_GT(*Decimal::parse("1.0000000000000000000000001"), Decimal(1));
  EXPECT_EQ(*Decimal::parse("1.00"), Decimal(1));
  EXPECT_LT(*Decimal::parse("-10"), *Decimal::parse("-9.5"));
  // A double turns into its short text, not into the long row of digits that its binary value
  // stands for.
  EXPECT_EQ(Decimal(0.1).text(), "0.1");
  EXPECT_FALSE(Decimal::parse("1,5"));
}

}  // namespace Zorbel::Client
