/*
 * Carries out the helpers declared in the header: short number texts, weighted draws, picks
 * without repetition, text checks, popup movements, system dialogs, screenshots and small
 * mathematics. The picks build on one another: the bucket versions use the plain Pick to decide
 * which buckets are larger or take part, then draw one number from each. Text checks decode UTF-8
 * into whole characters first, so that positions and ranges mean characters and not bytes. Work
 * that must wait for a frame or an answer is written as a routine.
 */
#include "foundation/util.h"

#include <hb.h>

#include <cmath>
#include <numeric>

#include "engine/ciphers/ciphers.h"
#include "engine/picture/draw_frame.h"
#include "engine/text/text_layout.h"
#include "foundation/common_extension_methods.h"
#include "foundation/local_notification.h"
#include "foundation/ui_util.h"
#include "services/device_services.h"
#include "services/review.h"

// --- number texts ---

std::string Util::toThreeParts(int64_t num) { return format("{0:n0}", num); }

std::string Util::formatNumber(int64_t num) {
  struct Row {
    int64_t least;
    float divisor;
    const char* form;
    const char* unit;
  };
  constexpr Row Rows[] = {{10000000000, 1e9f, "0,#", "B"},
                          {1000000000, 1e9f, "#.#", "B"},
                          {10000000, 1e6f, "0,#", "M"},
                          {1000000, 1e6f, "#.#", "M"},
                          {10000, 1e3f, "0,#", "K"}};
  for (const Row& row : Rows) {
    if (num >= row.least) return formatValue(double(float(num) / row.divisor), row.form) + row.unit;
  }
  return formatValue(num, "#,0");
}

std::string Util::centToDollar(int cent) { return formatValue(double(float(cent) / 100), "0.00"); }

// --- draws ---

int Util::getRandomNumNoRepeating(int min, int max, const std::vector<int>& repeatingList) {
  // Draws again until the number is not in the list. At least one number from min to max - 1 must
  // be missing from the list, or the loop never ends.
  while (true) {
    int number = getRandomNum(min, max);
    if (std::find(repeatingList.begin(), repeatingList.end(), number) == repeatingList.end()) return number;
  }
}

// Walks the weights until the drawn number is used up. With {2, 3, 5} a draw of 4 leaves 2 after
// the first weight and -1 after the second, so index 1 is chosen. Weights must not be negative;
// one of zero is passed over.
int Util::RandomIndex(const std::vector<int>& weights, Random& random) {
  int rest = random.integer(0, CommonExtensionMethods::Sum(weights));
  for (size_t i = 0; i < weights.size(); ++i) {
    rest -= weights[i];
    if (rest < 0) return int(i);
  }
  return int(weights.size()) - 1;
}

// Running shares of the total: {1, 1, 2} gives 0.25, 0.5, 1. The total must not be zero, as every
// weight is divided by it.
std::vector<float> Util::CalculateCumulativeProbabilities(const std::vector<int>& weights) {
  const float total = float(CommonExtensionMethods::Sum(weights));
  std::vector<float> result;
  float sum = 0;
  for (int weight : weights) result.push_back(sum += float(weight) / total);
  return result;
}

int Util::GetRandomIndex(const std::vector<float>& cumulativeProbabilities) {
  float value = gameRandom().share();
  for (size_t i = 0; i < cumulativeProbabilities.size(); ++i) {
    if (value <= cumulativeProbabilities[i]) return int(i);
  }
  // Rounding can leave the last sum slightly below 1, and a draw above it then counts for the last
  // entry. An empty list gives -1.
  return int(cumulativeProbabilities.size()) - 1;
}

int Util::getRandomValueWithWeight(const std::vector<int>& numbers, const std::vector<int>& weights) {
  // Refused before the draw, since an empty list would yield index -1. The answer -1 looks the
  // same as a -1 among the numbers.
  if (numbers.size() != weights.size() || numbers.empty()) return -1;
  return numbers[size_t(GetRandomIndex(CalculateCumulativeProbabilities(weights)))];
}

// --- picks ---

std::vector<int> Util::Pick(int n, int pickCount) {
  if (pickCount > n) throw std::invalid_argument("pickCount must be less than or equals to n!");
  std::vector<int> work(size_t(std::max(n, 0))), result;
  std::iota(work.begin(), work.end(), 0);
  for (int i = 0; i < pickCount; ++i) {
    // Draws among the n - i numbers still left, then fills the gap with the last of them, so
    // nothing comes twice. With n = 5, drawing place 1 yields 1 and leaves 0, 4, 2, 3 in front.
    size_t place = size_t(getRandomNum(0, n - i));
    result.push_back(work[place]);
    work[place] = work[size_t(n - i - 1)];
  }
  return result;
}

namespace {

/// Sizes of equal buckets, some of them one larger, and where each begins.
struct Buckets {
  std::vector<int> sizes, begins;
  // Three buckets of size 3 with index 1 larger get the sizes 3, 4, 3 and begin at 0, 3 and 7.
  // Each index in `larger` must be below count.
  Buckets(int count, int size, const std::vector<int>& larger) : sizes(size_t(count), size) {
    for (int index : larger) ++sizes[size_t(index)];
    int begin = 0;
    for (int own : sizes) begins.push_back(begin), begin += own;
  }
  // The bucket must hold at least one number. Buckets don't overlap, so draws from different ones
  // never coincide.
  int draw(int bucket) const { return begins[size_t(bucket)] + Util::getRandomNum(0, sizes[size_t(bucket)]); }
};

}  // namespace

// One number from each of pickCount buckets, so the result is spread over 0 to n - 1 and comes out
// ascending without a sort.
std::vector<int> Util::PickByBucket(int n, int pickCount) {
  if (pickCount > n) throw std::invalid_argument("pickCount must be less than or equals to n!");
  std::vector<int> result;
  if (pickCount <= 0) return result;
  // The remainder is shared out one by one among randomly picked buckets: n = 10 and pickCount = 3
  // give size 3 with one bucket of 4. As pickCount is at most n, no bucket is empty.
  Buckets buckets(pickCount, n / pickCount, Pick(pickCount, n % pickCount));
  for (int bucket = 0; bucket < pickCount; ++bucket) result.push_back(buckets.draw(bucket));
  return result;
}

// Here the bucket size is given, and only some buckets take part. n = 10 with bucketSize 3 gives
// three buckets, one of them holding 4.
std::vector<int> Util::PickByBucket(int n, int pickCount, int bucketSize) {
  if (pickCount > n) throw std::invalid_argument("pickCount must be less than or equals to n!");
  std::vector<int> result;
  if (pickCount <= 0) return result;
  int count = n / bucketSize;
  if (count < pickCount) throw std::invalid_argument("pickCount must be less than or equals to bucket count!");
  // The remainder must not exceed the bucket count, since Pick refuses to pick more than there
  // are.
  Buckets buckets(count, bucketSize, Pick(count, n % bucketSize));
  for (int bucket : Pick(count, pickCount)) result.push_back(buckets.draw(bucket));
  // The buckets were picked in random order, so the numbers have to be sorted.
  std::sort(result.begin(), result.end());
  return result;
}

// --- texts ---

bool Util::isValidName(const std::string& text) {
  // The bytes are taken as unsigned because isalnum is undefined for negative values. Every byte
  // of a character outside ASCII is 128 or more, so such names fail.
  return !text.empty() && std::all_of(text.begin(), text.end(), [](unsigned char c) {
    return c < 128 && (std::isalnum(c) || c == '_' || c == ' ');
  });
}

namespace {

// Both ends belong to the range.
struct CharacterRange {
  char32_t first, last;
};
template <size_t Count>
bool isIn(const CharacterRange (&ranges)[Count], char32_t c) {
  return std::any_of(ranges, ranges + Count,
                     [c](const CharacterRange& range) { return c >= range.first && c <= range.last; });
}

/// Characters that show as pictures by themselves. Marks that only turn a neighbour into one come with that neighbour.
constexpr CharacterRange Pictures[] = {{0x1F004, 0x1F251}, {0x1F300, 0x1F64F}, {0x1F680, 0x1F6FF}, {0x1F910, 0x1F9C0},
                                       {0x2194, 0x21AA},   {0x231A, 0x25FF},   {0x2600, 0x2B60},   {0x3200, 0x3299},
                                       {0xA9, 0xA9},       {0xAE, 0xAE},       {0x203C, 0x203C},   {0x2049, 0x2049},
                                       {0x2122, 0x2122},   {0x2139, 0x2139}};
// Apostrophe (0x27) and hyphen (0x2D) are left out on purpose of the ranges' gaps, so names like
// O'Neil-Smith contain no punctuation here.
constexpr CharacterRange Punctuation[] = {{0x21, 0x26}, {0x28, 0x2C}, {0x2E, 0x2F}, {0x3A, 0x40},
                                          {0x5B, 0x60}, {0x7B, 0x7E}, {0xA0, 0xBF}};

}  // namespace

bool Util::containEmoj(const std::string& text) {
  std::u32string all = readUtf8(text);
  for (size_t i = 0; i < all.size(); ++i) {
    // Past the end the neighbours read as 0, which matches none of the marks below, so the last
    // characters need no case of their own.
    char32_t next = i + 1 < all.size() ? all[i + 1] : 0, afterNext = i + 2 < all.size() ? all[i + 2] : 0;
    bool keycap = all[i] >= 0x23 && all[i] <= 0x39 && next == 0x20E3 && afterNext == 0xFE0F;
    // 0xFE0F asks for the character before it to be shown as a picture. A sun or an arrow counts
    // by its own range already; this adds the rest up to 0x3299, and a space.
    bool marked = next == 0xFE0F && (all[i] == ' ' || (all[i] >= 0x2600 && all[i] <= 0x3299));
    if (isIn(Pictures, all[i]) || keycap || marked) return true;
  }
  return false;
}

std::string Util::removeEmojis(const std::string& text) {
  std::u32string kept;
  for (char32_t c : readUtf8(text)) {
    // Everything beyond 0xFFFF goes, rare letters included. Below that the Unicode category
    // decides, so signs such as © go as well.
    bool symbol = c > 0xFFFF || hb_unicode_general_category(hb_unicode_funcs_get_default(), c) ==
                                    HB_UNICODE_GENERAL_CATEGORY_OTHER_SYMBOL;
    if (!symbol) kept += c;
  }
  // Trimmed after the removal, because a symbol taken from either end may leave its space behind.
  // If nothing but blanks is left, both searches find nothing and the answer is empty.
  size_t first = kept.find_first_not_of(U" \t\r\n"), last = kept.find_last_not_of(U" \t\r\n");
  return first == std::u32string::npos ? "" : writeUtf8(kept.substr(first, last - first + 1));
}

bool Util::containPunctuation(const std::string& text) {
  std::u32string all = readUtf8(text);
  return std::any_of(all.begin(), all.end(), [](char32_t c) { return isIn(Punctuation, c); });
}

std::string Util::getMd5(const std::string& msg) { return toHexadecimal(md5(msg)); }
std::string Util::BeautifyJsonString(const std::string& rawJsonStr) { return writeJson(parseJson(rawJsonStr), true); }

// Parts compare as numbers, so 1.10 is later than 1.9. Where one version is the beginning of the
// other, the shorter is the earlier: 1.2 comes before 1.2.0.
int Util::compareVersion(const std::string& version1, const std::string& version2) {
  auto split = [](const std::string& version) {
    std::vector<int> parts;
    // The end itself is still visited, so an empty text or a trailing dot yields an empty part,
    // which stoi refuses by throwing.
    for (size_t begin = 0; begin <= version.size();) {
      size_t end = std::min(version.find('.', begin), version.size()), used = 0;
      std::string part = version.substr(begin, end - begin);
      parts.push_back(std::stoi(part, &used));
      // stoi stops quietly at the first foreign character and would read "3b" as 3; the count of
      // characters used reveals it.
      if (used != part.size()) throw std::invalid_argument("\"" + part + "\" is no number");
      begin = end + 1;
    }
    return parts;
  };
  std::vector<int> one = split(version1), two = split(version2);
  return one < two ? -1 : two < one ? 1 : 0;
}

// --- scene and platform ---

void Util::popupAnim(const Ref<Object>& target) {
  if (!target) return;
  // Shrunk at once, so the target is not seen at full size before the movement begins. It then
  // overshoots to 1.1, dips to 0.95 and settles at 1.
  target->setLocalScale({0.01f, 0.01f, 1});
  sequence(target).append(scale(target, 1.1f, 0.35)).append(scale(target, 0.95f, 0.1)).append(scale(target, 1.0f, 0.1));
}

void Util::closeAnim(const Ref<Object>& target, std::function<void()> callback) {
  Sequence closing = sequence(target);
  closing.append(scale(target, 1.05f, 0.03)).append(scale(target, 0.0f, 0.22));
  // Appended last, so the callback runs once the target has shrunk to nothing.
  if (callback) closing.call(std::move(callback));
}

Sequence Util::labelLoadingAnim(const Ref<Label>& label, const std::string& txt, float interval) {
  if (!label) return Sequence();
  label->setText(txt + "   ");
  Sequence dots = sequence(label);
  // The endings are padded to three characters, so the text keeps its length while the dots grow.
  for (const char* ending : {".  ", ".. ", "..."}) {
    // Each step holds its own copy of the text, as the loop is long over when it runs. The label
    // is checked anew because it may be gone by then.
    dots.wait(interval).call([label, text = txt + ending] {
      if (label) label->setText(text);
    });
  }
  return dots.loops(Forever);
}

// charIndex counts from 1, while letters carry positions from 0. The point is midway between two
// corners of the letter. A letter that is missing or not visible gives the label's own origin.
glm::vec3 Util::GetPosAtText(Label& label, int charIndex) {
  const auto& letters = label.letters();
  for (const LabelLetter& letter : letters) {
    if (int(letter.character) == charIndex - 1 && letter.visible) {
      return label.object().toWorld((letter.corners[0] + letter.corners[2]) * 0.5f);
    }
  }
  return label.object().toWorld({0, 0, 0});
}

// Midway between the fragment's first and last letters: "cd" in "abcde" is found at 2, so letters
// 3 and 4 are asked for. An absent fragment passes -1, which leads to the label's origin.
glm::vec3 Util::GetPosAtText(Label& label, const std::string& strFragment) {
  std::u32string text = readUtf8(label.text()), part = readUtf8(strFragment);
  size_t place = text.find(part);
  if (place == std::u32string::npos) return GetPosAtText(label, -1);
  return (GetPosAtText(label, int(place) + 1) + GetPosAtText(label, int(place + part.size()))) * 0.5f;
}

// The id is not passed on, so scheduling the same id again goes to the service as another request.
void Util::scheduleLocalNotification(const std::string&, int notifySeconds, const std::string& title,
                                     const std::string& content) {
  notifications().schedule(notifySeconds, title, content, "AndroidChannel");
}
void Util::unscheduleAllLocalNotification() { notifications().cancelAll(); }
void Util::startNotification(const std::vector<LocalNotification>& list) {
  for (const LocalNotification& one : list)
    scheduleLocalNotification(one.notifyId, one.notifySeconds, one.title, one.content);
}

namespace {
Routine askForReview() {
  Task<bool> request = reviewService().request();
  // Carries the answer out of the try block, so that only a failed request is swallowed; an
  // exception from launch still leaves the routine.
  bool granted = false;
  try {
    granted = co_await request;
  } catch (const std::exception&) {
    // Not available: the player is simply not asked.
  }
  if (granted) co_await reviewService().launch();
}
}  // namespace

void Util::showRateUs() {
  // While the game is quitting there may be no host, and then nothing is asked.
  if (auto host = CoroutineProvider::Instance()) host->StartCoroutine(askForReview());
}

void Util::ShowSystemDialog(const std::string& title, const std::string& message, const std::string& btnTitle,
                            std::function<void()> btnCallback) {
  deviceServices().showAlert(title, message, {btnTitle}, [=](int) {
    if (btnCallback) btnCallback();
    // The dialog comes back after every press. It is queued rather than shown from inside its own
    // callback, and the texts are captured by copy because they must outlive this call.
    mainQueue().push([=] { ShowSystemDialog(title, message, btnTitle, btnCallback); });
  });
}

void Util::showSystemGdpr(const std::string& title, const std::string& message, const std::string& linkTitle,
                          const std::string& agreeTitle, const std::string& linkUrl,
                          std::function<void()> agreeCallback) {
  deviceServices().showAlert(title, message, {linkTitle, agreeTitle}, [=](int pressed) {
    // Button 1 is the agreement and the one way out. Any other answer opens the link and queues
    // the same dialog again.
    if (pressed == 1) return agreeCallback ? agreeCallback() : void();
    deviceServices().openLink(linkUrl);
    mainQueue().push([=] { showSystemGdpr(title, message, linkTitle, agreeTitle, linkUrl, agreeCallback); });
  });
}

std::shared_ptr<const Texture> Util::CameraCapture(Camera& camera, const Rectangle& rect, const std::string& fileName) {
  // The camera is switched on for the picture and stays on afterwards.
  camera.object().setActive(true);
  Pixels pixels = cutOut(pictureOf(camera), rect);
  return writePicture(fileName, pixels) ? std::make_shared<const Texture>(pixels) : nullptr;
}

// The parameters are taken by value because the routine outlives the call, and references to the
// caller's arguments would dangle after the wait.
Routine Util::ScreenCapture(Rectangle rect, std::string fileName, std::function<void()> callBack) {
  co_await frameEnd();
  writePicture(fileName, cutOut(lastPicture(), rect));
  if (callBack) callBack();
}

Routine Util::ScreenShotTex(std::string fileName, std::function<void()> callBack) {
  co_await frameEnd();
  writePicture(fileName);
  if (callBack) callBack();
}

// --- small mathematics ---

std::vector<int> Util::GetDivisors(int n) {
  std::vector<int> result;
  // Divisors are found in pairs up to the square root: 12 gives 1 and 12, 2 and 6, 3 and 4.
  // Comparing with n / i avoids the overflow that i * i could run into. For n below 1 the result
  // is empty.
  for (int i = 1; i <= n / i; ++i) {
    if (n % i == 0) result.push_back(i), result.push_back(n / i);
  }
  std::sort(result.begin(), result.end());
  return result;
}

void Util::ToIndex(std::vector<int>& indexList) {
  for (int& index : indexList) --index;
}

// A positive angle turns x towards y: (1, 0) by a quarter turn becomes (0, 1).
glm::vec2 Util::RotateInRadian(glm::vec2 v, float delta) {
  float c = std::cos(delta), s = std::sin(delta);
  return {v.x * c - v.y * s, v.x * s + v.y * c};
}

// The end comes first, then the control points, whose z is 1. From (0, 0) to (4, 2) clockwise they
// are (0, 1) and (2, 2), so the path leaves upwards and bends right; the other way they are (2, 0)
// and (4, 1).
std::vector<glm::vec3> Util::getAverageBezierPath(glm::vec3 start, glm::vec3 end, bool clockwise) {
  glm::vec2 middle = (glm::vec2(start) + glm::vec2(end)) * 0.5f;
  bool rising = (end.y >= start.y && end.x >= start.x) || (end.y <= start.y && end.x <= start.x);
  if (rising == clockwise) return {end, {start.x, middle.y, 1}, {middle.x, end.y, 1}};
  return {end, {middle.x, start.y, 1}, {end.x, middle.y, 1}};
}

// The lowest digit comes out first, so each goes to the front: 6 yields 0, 1, 1 and reads "110".
// Zero and negative numbers give "0".
std::string Util::get2Value(int tenValue) {
  std::string digits;
  for (; tenValue > 0; tenValue /= 2) digits.insert(digits.begin(), char('0' + tenValue % 2));
  return digits.empty() ? "0" : digits;
}
std::string Util::get2ValueRec(int tenValue) {
  return tenValue < 2 ? std::to_string(std::max(tenValue, 0)) : get2ValueRec(tenValue / 2) + char('0' + tenValue % 2);
}

// Adds `part` to the sum in `work` and splits what remains. The next part is never larger than
// this one, so each sum appears once, with its parts descending.
void Util::addSplitStub(std::vector<std::vector<int>>& results, std::vector<int>& work, int number, int part, int min) {
  if (number < 0 || number < part || part < min) return;
  work.push_back(part);
  if (number == part) {
    results.push_back(work);
  } else {
    for (int next = std::min(number - part, part); next >= min; --next)
      addSplitStub(results, work, number - part, next, min);
  }
  // Undoes the push above, so the caller finds `work` as it was and can try its next part.
  work.pop_back();
}

void Util::addSplit(std::vector<std::vector<int>>& results, int number, int max, int min) {
  if (number < 1) return;
  // A max below 1 means no upper limit. 4 with max 2 and min 1 gives 2+2, 2+1+1 and 1+1+1+1. The
  // minimum is raised to 1 because a part of zero would leave the number unchanged and recurse
  // without end.
  for (int part = number < max || max < 1 ? number : max; part >= 1; --part) {
    std::vector<int> work;
    addSplitStub(results, work, number, part, std::max(min, 1));
  }
}
