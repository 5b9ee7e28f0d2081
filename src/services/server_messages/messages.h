#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/data/fields.h"

// What the game tells its server, and how the server reads it.

/// What others see of a player.
struct Portrait {
  std::string name;
  int avatarId = 1, frameId = 1, passId = 0, nameColor = 0;
  template <class F>
  void fields(F& f) {
    f("name", name), f("avatarId", avatarId), f("frameId", frameId), f("passId", passId), f("nameColor", nameColor);
  }
};

struct RankRequest {
  std::string profileId;
  int level = 0;
  Portrait player;
  template <class F>
  void fields(F& f) {
    f("profileId", profileId), f("level", level), player.fields(f);
  }
};

struct RaceRequest {
  std::string profileId;
  int startLevel = 0;
  std::string name;
  Json historyData = Json::object();  ///< how the player's last races went
  template <class F>
  void fields(F& f) {
    f("profileId", profileId), f("startLevel", startLevel), f("name", name), f("historyData", historyData);
  }
};

/// How somebody fared in a race: what was reached when, in seconds since its start.
struct RaceRecord {
  std::string profileId;
  int startLevel = 0, finalScore = 0;
  Portrait player;
  int lastScore = 0;
  std::vector<std::array<int, 2>> scoreHistory = {};
  template <class F>
  void fields(F& f) {
    f("profileId", profileId), f("startLevel", startLevel), f("finalScore", finalScore), f("name", player.name);
    f("avatarId", player.avatarId), f("frameId", player.frameId), f("passId", player.passId);
    f("lastScore", lastScore), f("nameColor", player.nameColor), f("scoreHistory", scoreHistory);
  }
};

struct TempleRunRequest {
  std::string profileId;
  int score = 0;
  Portrait player;
  template <class F>
  void fields(F& f) {
    f("profileId", profileId), f("score", score), player.fields(f);
  }
};

struct TempleRunUpdateRequest : TempleRunRequest {
  std::string tournamentName;
  bool getRank = false;
  template <class F>
  void fields(F& f) {
    TempleRunRequest::fields(f), f("tournamentName", tournamentName), f("getRank", getRank);
  }
};

struct ChangeTimeRequest {
  bool getTime = false, reset = false;
  std::string timeStr;
  template <class F>
  void fields(F& f) {
    f("getTime", getTime), f("reset", reset), f("timeStr", timeStr);
  }
};

/// A stranger said something that the game never says.
class BadRequest : public std::runtime_error {
  using runtime_error::runtime_error;
};

/// Fills a record, and throws a BadRequest unless each of its members is there, of its kind and of a sensible size.
class StrictReader {
 public:
  explicit StrictReader(const Json& source) : _source(source) {}

  template <class T>
  void operator()(const char* name, T& value, Presence = Presence::Always) {
    const Json& member = memberOf(_source, name);
    if (!isSound(member, value)) throw BadRequest(std::string(name) + " is missing or strange");
    readValue(member, value);
  }

 private:
  static constexpr size_t LongestText = 200, LongestList = 1000;
  static constexpr double LargestNumber = 1e9;  // of two of them there is a sum and a difference

  static bool isSound(const Json& member, const std::string&) {
    if (!member.is_string()) return false;
    const auto& text = member.get_ref<const std::string&>();
    return text.size() <= LongestText && std::ranges::none_of(text, [](unsigned char sign) { return sign < ' '; });
  }
  static bool isSound(const Json& member, bool) { return member.is_boolean(); }
  static bool isSound(const Json& member, int) {
    return member.is_number_integer() && std::abs(member.get<double>()) <= LargestNumber;
  }
  static bool isSound(const Json& member, const Json&) { return member.is_object(); }
  template <class T, size_t Size>
  static bool isSound(const Json& member, const std::array<T, Size>&) {
    return member.is_array() && member.size() == Size && areSound<T>(member);
  }
  template <class T>
  static bool isSound(const Json& member, const std::vector<T>&) {
    return member.is_array() && member.size() <= LongestList && areSound<T>(member);
  }
  template <class T>
  static bool areSound(const Json& list) {
    return std::ranges::all_of(list, [](const Json& element) { return isSound(element, T()); });
  }

  const Json& _source;
};

template <class T>
T readRequest(const Json& json) {
  T request;
  StrictReader reader(json);
  request.fields(reader);
  return request;
}
