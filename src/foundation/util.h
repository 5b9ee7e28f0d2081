/*
 * Offers helpers as static functions without any state of their own. Draws take their numbers from
 * the shared gameRandom(), and upper limits of whole-number draws are exclusive throughout. Picks
 * and shuffles are built on getRandomNum, so each call moves the shared generator on and changes
 * what later draws return. Templates stand here in full, since every caller's type needs their
 * code.
 */
#pragma once

#include <functional>
#include <stdexcept>

#include "engine/drawing/camera.h"
#include "engine/drawing/texture.h"
#include "engine/random/random.h"
#include "engine/text/label.h"
#include "engine/time/routine.h"
#include "engine/time/tween.h"

// Declared by name alone, which is enough for a reference to a vector of them; whoever builds such
// a list needs the full type.
struct LocalNotification;

/// General operations of the whole game: number texts, draws and shuffles, names, notifications, popup movements.
class Util {
 public:
  // --- number texts, with the signs of the player's region ---
  static std::string toThreeParts(int64_t num);
  static std::string formatNumber(int64_t num);
  static std::string centToDollar(int cent);

  // --- draws ---
  static int getRandomNum(int minInclusive, int maxExclusive) {
    return gameRandom().integer(minInclusive, maxExclusive);
  }
  static float getRandomFloat(float min, float max) { return gameRandom().number(min, max); }
  static bool randomBoolean() { return gameRandom().share() < 0.5f; }
  static int getRandomNumNoRepeating(int min, int max, const std::vector<int>& repeatingList);
  // If `except` lies within the range, the range must hold another number as well, or the draw
  // never ends.
  static int getRandomNumNoRepeating(int min, int max, int except) {
    return getRandomNumNoRepeating(min, max, std::vector{except});
  }
  // The weights need no particular total. A caller that passes its own generator leaves
  // gameRandom() untouched by this draw.
  static int RandomIndex(const std::vector<int>& weights, Random& random = gameRandom());
  static std::vector<float> CalculateCumulativeProbabilities(const std::vector<int>& weights);
  // Expects the rising sums from CalculateCumulativeProbabilities, not the weights themselves.
  static int GetRandomIndex(const std::vector<float>& cumulativeProbabilities);
  // Returns the number itself and not its index; numbers and weights belong together by position.
  static int getRandomValueWithWeight(const std::vector<int>& numbers, const std::vector<int>& weights);

  // --- picks and shuffles ---
  static std::vector<int> Pick(int n, int pickCount);
  template <class T>
  static std::vector<T> Pick(const std::vector<T>& list, int pickCount) {
    std::vector<T> result;
    // The places are distinct, but equal values at different places can both be picked. Asking for
    // more than the list holds throws in the index version.
    for (int index : Pick(int(list.size()), pickCount)) result.push_back(list[size_t(index)]);
    return result;
  }
  /// Nobody keeps their place.
  template <class T>
  static void shuffle(std::vector<T>& list) {
    // The partner is drawn from below `last`, never `last` itself, so each element must move and
    // the whole list forms a single cycle. Two elements therefore always change places. A list of
    // one stays as it is, because the loop does not run.
    for (int last = int(list.size()) - 1; last > 0; --last)
      std::swap(list[size_t(last)], list[size_t(getRandomNum(0, last))]);
  }
  /// Anybody may keep their place.
  template <class T>
  static void ShuffleList(std::vector<T>& list) {
    ShuffleRange(list, 0, int(list.size()));
  }
  template <class T>
  static void ShuffleRange(std::vector<T>& list, int index, int count) {
    // Checked before the first swap, so a refused call leaves the list unchanged.
    if (index < 0 || count < 0 || index + count > int(list.size()))
      throw std::out_of_range("Index or count is out of range!");
    // The partner may be the element itself, which is what lets it stay. Index 2 with count 3
    // first settles place 4, then place 3, and touches nothing outside places 2 to 4.
    for (; count > 1; --count) std::swap(list[size_t(index + count - 1)], list[size_t(index + getRandomNum(0, count))]);
  }

  // --- lists ---
  static std::vector<int> copy(const std::vector<int>& list) { return list; }

  // --- texts ---
  static bool isValidName(const std::string& text);

  // --- scene and platform ---
  static void popupAnim(const Ref<Object>& target);
  static void closeAnim(const Ref<Object>& target, std::function<void()> callback = {});
  static void scheduleLocalNotification(const std::string& notifyId, int notifySeconds, const std::string& title,
                                        const std::string& content);
  static void unscheduleAllLocalNotification();
  static void startNotification(const std::vector<LocalNotification>& list);

  // --- not called by this game, but open to whoever builds on it ---
  static std::vector<int> PickByBucket(int n, int pickCount);
  // bucketSize must be above zero, as n is divided by it. At least pickCount whole buckets must
  // fit into n, or the call throws.
  static std::vector<int> PickByBucket(int n, int pickCount, int bucketSize);
  template <class T>
  static void ShuffleTwoLists(std::vector<T>& list, std::vector<T>& list2) {
    for (int count = int(list.size()); count > 1; --count) {
      // One draw serves both lists, so elements that shared a place before still share one
      // afterwards.
      size_t other = size_t(getRandomNum(0, count)), last = size_t(count - 1);
      std::swap(list[last], list[other]);
      // The second list must be at least as long as the first, otherwise `at` throws. Elements
      // beyond the first list's length keep their places.
      std::swap(list2.at(last), list2.at(other));
    }
  }
  template <class T, class Predicate>
  static int ArrayFindIndex(const std::vector<T>& array, Predicate condition) {
    auto found = std::find_if(array.begin(), array.end(), condition);
    // The position of the first match, or -1 if there is none.
    return found == array.end() ? -1 : int(found - array.begin());
  }
  template <class T>
  static std::vector<T> CopyList(const std::vector<T>& list) {
    return list;
  }
  static bool containEmoj(const std::string& text);
  static std::string removeEmojis(const std::string& text);
  static bool containPunctuation(const std::string& text);
  static std::string getMd5(const std::string& msg);
  static std::string BeautifyJsonString(const std::string& rawJsonStr);
  static int compareVersion(const std::string& version1, const std::string& version2);
  // Ignores the text; calls have no effect.
  static void LongStrLog(const std::string&) {}
  static Sequence labelLoadingAnim(const Ref<Label>& label, const std::string& txt, float interval);
  static Object* FindChildRecursively(const Object& parent, const std::string& childName) {
    return parent.findDeep(childName);
  }
  static glm::vec3 GetPosAtText(Label& label, const std::string& strFragment);
  static glm::vec3 GetPosAtText(Label& label, int charIndex);
  static void showRateUs();
  static void ShowSystemDialog(const std::string& title, const std::string& message, const std::string& btnTitle,
                               std::function<void()> btnCallback);
  static void showSystemGdpr(const std::string& title, const std::string& message, const std::string& linkTitle,
                             const std::string& agreeTitle, const std::string& linkUrl,
                             std::function<void()> agreeCallback);
  /// Pictures for files, of a rectangle of screen points or of the whole screen. `CameraCapture` shows the scene alone;
  /// none where nothing is drawn.
  static std::shared_ptr<const Texture> CameraCapture(Camera& camera, const Rectangle& rect,
                                                      const std::string& fileName);
  static Routine ScreenCapture(Rectangle rect, std::string fileName, std::function<void()> callBack);
  static Routine ScreenShotTex(std::string fileName, std::function<void()> callBack);
  // Compares exactly, without tolerance: two calculations of the same value may differ by rounding
  // and then count as unequal.
  static bool isFloatEqual(float a, float b) { return a == b; }
  static std::vector<int> GetDivisors(int n);
  // Turns positions counted from 1 into indexes from 0, in place: {1, 3} becomes {0, 2}. A second
  // call would shift them again.
  static void ToIndex(std::vector<int>& indexList);
  static glm::vec2 RotateInRadian(glm::vec2 v, float delta);
  // The factor is pi / 180, so 90 degrees become about 1.5708.
  static glm::vec2 RotateInDegree(glm::vec2 v, float degree) { return RotateInRadian(v, degree * 0.017453292f); }
  /// End point and two control points of a path between two points.
  static std::vector<glm::vec3> getAverageBezierPath(glm::vec3 startPos, glm::vec3 endPos, bool clockwise);
  static std::string get2Value(int tenValue);
  static std::string get2ValueRec(int tenValue);
  // Appends to `results` without clearing it, so several numbers can be collected in one list. A
  // number below 1 adds nothing.
  static void addSplit(std::vector<std::vector<int>>& results, int number, int max, int min);

 private:
  // `work` is one list shared by the whole recursion; finished sums are copied from it into
  // `results`.
  static void addSplitStub(std::vector<std::vector<int>>& results, std::vector<int>& work, int number, int part,
                           int min);
};
