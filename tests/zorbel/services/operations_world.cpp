/*
 * Supplies what the operation tests share: values to call with, the request that must result, and
 * the steps that compare the two. fill() walks a value by its shape and sets every part it knows;
 * expectedRequest() builds the full text of a request from a Manual, whose short line the tests
 * write, and from the same arguments. The fixture's methods depend on order: answerWith() stores
 * the JSON that expectAnswer() compares with later, and expectRequests() takes the requests the
 * server has collected by then.
 */
#include "zorbel/services/operations_world.h"

#include <regex>

#include "zorbel/rest/file_parameter.h"

namespace Zorbel {

// --- what operations are called with ---

namespace {

// Only a pattern: fill() overwrites the first byte of its copy.
const Uuid Id = *Uuid::parse("0A000000-0000-0000-0000-00000000000f");

template <class T>
bool put(Slot slot, T value) {
  // Shapes are compared by address, so each type must have a single shape. If the type differs,
  // the slot stays untouched and the caller tries the next one.
  bool fits = slot.shape == &shapeOf<T>();
  if (fits) *static_cast<T*>(slot.value) = std::move(value);
  return fits;
}

/// Some enumerations have no member 0.
void putFirstMember(Slot slot) {
  // Counts up from the present number until its text no longer starts with a digit, taken as the
  // sign of a named member. If 0 reads "0" and 1 reads "IOS", it stops at 1. The enumeration must
  // be stored as an int.
  int& number = *static_cast<int*>(slot.value);
  while (std::isdigit(slot.shape->parameter(&number, "")[0])) ++number;
}

/// The text of such a value in an address.
std::string inAddress(View value) {
  value = value.shape->content(value.value);
  if (value.shape == &shapeOf<std::string>()) return "a%2Fb%20%C3%BC";
  if (value.shape == &shapeOf<std::vector<Uuid>>()) {
    const auto& ids = *static_cast<const std::vector<Uuid>*>(value.value);
    // Counts on the two ids that fill() puts into a list; the comma between them is expected in
    // its encoded form.
    return ids[0].text() + "%2C" + ids[1].text();
  }
  return percentEncode(value.shape->text(value.value));  // a number, or a whole record by its text
}

}  // namespace

void fill(Slot slot) {
  slot = slot.shape->content(slot.value);
  if (slot.shape->isEnumeration()) {
    putFirstMember(slot);
  } else if (slot.shape->kind == Shape::Kind::List) {
    // Two items, so that the separator and the order can be seen.
    for (int i = 0; i < 2; ++i) fill(static_cast<const ListShape*>(slot.shape)->append(slot.value));
  } else if (slot.shape->kind == Shape::Kind::Map) {
    fill(static_cast<const MapShape*>(slot.shape)->member(slot.value, "Any Name"));
  } else if (slot.shape->kind == Shape::Kind::Record) {
    for (const Field& field : static_cast<const RecordShape*>(slot.shape)->fields) fill(field.in(slot.value));
  } else {
    // Counts across all calls, so the first id starts with byte 01 and the next with 02. It wraps
    // after 255, which is harmless as long as ids of one call differ.
    static uint8_t ids = 0;  // or nobody sees which of two went where
    Uuid id = Id;
    id.bytes[0] = ++ids;
    // The chain ends at the first type that fits. Slash, blank and ü in the text, and the quote in
    // the file name, all need escaping on the way. A leaf of a new type needs its own put here, or
    // it keeps its old value.
    put(slot, std::string("a/b ü")) || put(slot, id) || put(slot, int32_t(1)) || put(slot, int64_t(1)) ||
        put(slot, true) || put(slot, Json{{"any", {1, nullptr, "x"}}}) ||
        put(slot, FileParameter("a\"b.txt", "text/plain", "content"));
  }
}

// --- what has to go over the wire ---

namespace {

/// Stands for the one that every form makes anew, which has 45 letters.
constexpr std::string_view Boundary = "BOUNDARY";
// Nine dashes and the 36 characters of a UUID.
constexpr size_t BoundarySize = 45;

const std::string FileBody =
    "--BOUNDARY\r\nContent-Type: text/plain\r\nContent-Disposition: form-data; name=\"file\"; "
    "filename=\"a%22b.txt\"\r\n\r\ncontent\r\n--BOUNDARY--\r\n";

// Only a prefix is configured for the game id, hence the blank behind "game". The Basic line
// encodes "user:word".
const std::map<Keys, std::string> KeyLines = {
    {Keys::None, ""},
    {Keys::GameId, "X-GAME-ID: game \r\n"},
    {Keys::GameIdAndToken, "X-GAME-ID: game \r\nAuthorization: Bearer token\r\n"},
    {Keys::Basic, "Authorization: Basic dXNlcjp3b3Jk\r\n"},
};

std::string withoutBoundary(const std::string& request) {
  // Replaces the boundary in header and body alike, so requests with different boundaries compare
  // equal. Compiled once and kept.
  static const std::regex Made("-{9}[0-9A-F]{8}(-[0-9A-F]{4}){3}-[0-9A-F]{12}");
  return std::regex_replace(request, Made, std::string(Boundary));
}

/// The headers that tell of a body, and the body.
std::string bodyPart(View value) {
  value = value.shape->content(value.value);
  const bool isFile = value.shape == &shapeOf<FileParameter>();
  const std::string type = isFile ? "multipart/form-data; boundary=BOUNDARY" : "application/json; charset=utf-8",
                    body = isFile ? FileBody : writeJson(value, false);
  // The length sent counts the real boundary, while this body holds the placeholder of 8 letters.
  // It occurs twice, so 2 * (45 - 8) = 74 is added.
  const size_t size = body.size() + (isFile ? 2 * (BoundarySize - Boundary.size()) : 0);
  return fmt::format("Content-Type: {}\r\nContent-Length: {}\r\n\r\n{}", type, size, body);
}

std::string expectedRequest(const Manual& manual, const std::string& host, const std::vector<View>& arguments) {
  // Arguments are used up in order: first the braces, then the query names, and the next one left
  // is the body. "POST /v1/scores ?region,value" becomes "POST /v1/scores?region=...&value=...".
  // Too few arguments put MISSING into the address, which makes the comparison fail.
  auto next = arguments.begin();
  auto take = [&] { return next == arguments.end() ? "MISSING" : inAddress(*next++); };
  const size_t blank = manual.request.find(" ?");
  std::string address = manual.request.substr(0, blank),
              query = blank == std::string::npos ? "" : manual.request.substr(blank + 2);
  for (size_t open; (open = address.find('{')) != address.npos;) {
    address.replace(open, address.find('}') - open + 1, take());
  }
  std::istringstream names(query);
  char sign = '?';
  for (std::string name; std::getline(names, name, ','); sign = '&') {
    std::erase(name, '*');
    address += sign + name + "=" + take();
  }
  // POST and PUT without a body must still announce a length of 0; GET and DELETE must not.
  const bool tellsLength = address.starts_with("POST") || address.starts_with("PUT");
  return address + " HTTP/1.1\r\nHost: " + host + "\r\nUser-Agent: OpenAPI-Generator%2F1.0.0%2Fcpp\r\n" +
         "Accept: application/json\r\n" + KeyLines.at(manual.keys) +
         (next != arguments.end() ? bodyPart(*next)
          : tellsLength           ? "Content-Length: 0\r\n\r\n"
                                  : "\r\n");
}

}  // namespace

// --- the walk ---

Configuration OperationsTest::withAllKeys(const Service& service) const {
  // Sets every kind of key at once, so the headers that go out show what the operation chooses and
  // not what happened to be configured.
  Configuration configuration(service);
  configuration.BasePath = _server.address();
  configuration.AccessToken = "token", configuration.Username = "user", configuration.Password = "word";
  configuration.ApiKeyPrefix["X-GAME-ID"] = "game";
  return configuration;
}

void OperationsTest::answerWith(View value) {
  _answer = writeJson(value, false);
  // Text goes over the wire bare, without JSON quotes, while _answer keeps the quoted form for
  // expectAnswer(). The value must not be none here, as it is dereferenced.
  const bool isText = value.shape == &shapeOf<Text>();
  _server.answer(isText ? **static_cast<const Text*>(value.value) : _answer);
}

void OperationsTest::expectAnswer(View value) const { EXPECT_EQ(writeJson(value, false), _answer); }

void OperationsTest::expectRequests(const Manual& manual, const std::vector<View>& arguments) {
  const std::vector<std::string> requests = _server.takeRequests();
  // Four, one for each form of an operation: plain, WithHttpInfo, and both again as Async. All
  // must send the same request.
  EXPECT_EQ(requests.size(), 4u);
  for (const std::string& request : requests) {
    EXPECT_EQ(withoutBoundary(request), expectedRequest(manual, _server.host(), arguments));
  }
}

}  // namespace Zorbel
