#pragma once

#include <memory>
#include <optional>

#include "activities/activity_player.h"
#include "foundation/item.h"

/// What is kept of one run of an event, for all kinds of events: a save holds the common part and what its kind uses.
class ActivityData {
 public:
  int activityId = 0, activityType = 0;
  int64_t instanceId;  ///< when it was made: names one run
  int64_t startTime = 0, endTime = 0;
  int collectCount = 0, collectRewardIndex = 0, isShowCollectActivityWinPopup = 0;
  int finish = 0;  ///< above 0: over
  int status = 0;  ///< a stage of the run, as each event means it
  bool active = false;
  int winCacheParam1 = 0, winCacheParam2 = 0;  ///< what a won level brought, until the home screen has shown it
  int rewardListIndex = 0;
  int level = 0, leftPlayers = 0;
  std::vector<int> playerAvatars, playerFrames, dieAvatars, dieFrames;
  int64_t deadline = 0;
  int finalPlayers = 0;
  int64_t nextStartTime = 0;
  int enterLevel = 0, lastLeftPlayers = 0, round = 0, index = 0, reviveTimes = 0;
  std::vector<int> leftPlayersList;
  int64_t joinTime = 0;
  int playTimes = 0, winTimes = 0, selfRealScore = 0, playTime = 0;
  std::string mode, controlDirection;
  int eventCount = 0, lastCollectCount = 0, passActive = 0;
  std::vector<int> claimedFreeRewardIndexes, claimedPassRewardIndexes;
  int bonusBankCoins = 0, oldFrame = 0;
  std::optional<ActivityPlayer> selfData;
  std::vector<ActivityPlayer> robotData;
  std::vector<int> seats;
  int goalLevel = 0;
  std::string tournamentName;
  int score = 0, rank = 0, betIndex = 0, tierIndex = 0;
  std::vector<int> buyCounts;

  template <class F>
  void fields(F& f) {
    f("activityId", activityId), f("activityType", activityType), f("instanceId", instanceId);
    f("startTime", startTime), f("endTime", endTime), f("collectCount", collectCount);
    f("collectRewardIndex", collectRewardIndex), f("isShowCollectActivityWinPopup", isShowCollectActivityWinPopup);
    f("finish", finish), f("status", status), f("active", active), f("winCacheParam1", winCacheParam1);
    f("winCacheParam2", winCacheParam2), f("rewardListIndex", rewardListIndex), f("level", level);
    f("leftPlayers", leftPlayers), f("playerAvatars", playerAvatars), f("playerFrames", playerFrames);
    f("dieAvatars", dieAvatars), f("dieFrames", dieFrames), f("deadline", deadline), f("finalPlayers", finalPlayers);
    f("nextStartTime", nextStartTime), f("enterLevel", enterLevel), f("lastLeftPlayers", lastLeftPlayers);
    f("round", round), f("index", index), f("reviveTimes", reviveTimes), f("leftPlayersList", leftPlayersList);
    f("joinTime", joinTime), f("playTimes", playTimes), f("winTimes", winTimes), f("selfRealScore", selfRealScore);
    f("playTime", playTime), f("mode", mode), f("controlDirection", controlDirection), f("eventCount", eventCount);
    f("lastCollectCount", lastCollectCount), f("passActive", passActive);
    f("claimedFreeRewardIndexes", claimedFreeRewardIndexes), f("claimedPassRewardIndexes", claimedPassRewardIndexes);
    f("bonusBankCoins", bonusBankCoins), f("oldFrame", oldFrame), f("selfData", selfData), f("robotData", robotData);
    f("seats", seats), f("goalLevel", goalLevel), f("tournamentName", tournamentName), f("score", score);
    f("rank", rank), f("betIndex", betIndex), f("tierIndex", tierIndex), f("buyCounts", buyCounts);
  }

  ActivityData();
  virtual ~ActivityData() = default;
  /// An empty record of this kind of event.
  static std::shared_ptr<ActivityData> make(int activityType);
  /// What a save holds: the fields that this kind of event uses.
  virtual Json ToJson() const;
  virtual void Parse(const Json& json);
  virtual bool isOpen() const;  ///< both ends of the window lie inside
  bool isPast() const;

  static void SaveToLocal(const std::string& activityName, int activityId, const Json& data);
  /// None when nothing is stored, or nothing that can be read.
  static std::shared_ptr<ActivityData> ReadFromLocal(const std::string& activityName, int activityId);
  /// The same for whoever knows what kind it has to be.
  static std::shared_ptr<ActivityData> ReadFromLocal(const std::string& activityName, int activityId, int activityType);
  static void DeleteLocalData(const std::string& activityName, int activityId);
  static std::string storageKey(const std::string& activityName, int activityId);
};

/// One section of a track of rewards: how much fills it, and what it pays.
struct CollectItem {
  int collectCount = 0, rewardIndex = 0;
  std::vector<Item> items{Item()};
  template <class F>
  void fields(F& f) {
    f("collectCount", collectCount), f("item", items.front()), itemsByName(f, {"item2", "item3"}, items);
  }
  static CollectItem Parse(const Json& section, int index);
};
template <>
struct ArrayElementReader<CollectItem> {
  static CollectItem read(const Json& element, int index) { return CollectItem::Parse(element, index); }
};
