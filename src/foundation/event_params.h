/*
 * Defines the records that can travel with an event. The sender fills one and passes it to
 * TriggerEvent, which hands the same const object to one listener after another before it returns.
 * A record may therefore live on the sender's stack, and a listener that needs it later must copy
 * it.
 */
#pragma once

#include <functional>
#include <glm/glm.hpp>
#include <string>
#include <vector>

#include "engine/object/object.h"
#include "foundation/event_manager.h"
#include "foundation/item.h"

class Screw;
class PartMesh;
struct WeeklyQuestQuestConfig;
struct WeeklyQuestProgressData;
// The fixed underlying type makes the enum complete here, so MergeGetNewItemEvent can hold one by
// value.
enum class eMergeItemSource : int;

struct ItemChangeParam : IEventParam {
  ItemType itemType = ItemType(0);
  int itemNum = 0;
};
struct adParam : IEventParam {
  int adType = 0;
};
struct levelParam : IEventParam {
  int level = 0;
};
struct PurchaseEventParam : IEventParam {
  std::string productId;
  bool isPopupToPay = false;  ///< the goods are the open popup's to give, and nobody else's
};
struct ActivityParam : IEventParam {
  int activityId = 0;
  // Empty unless the sender sets it; calling an empty std::function throws, so test it first.
  std::function<void()> onAnimFinish;
  int doubleRewardFactor = 0;
  float delay = 0;
};
struct CommonStringParam : IEventParam {
  std::string param;
};
struct CommonIntParam : IEventParam {
  int param = 0;
};
struct ScrollScaleChange : IEventParam {
  float value = 0;
};
struct BlockInvalid : IEventParam {
  Ref<Object> block;
  Ref<PartMesh> meshFilter;
};
struct UpdateScrewPreferenceValue : IEventParam {
  int id = 0;
};
struct ScrollScaleChangeWithPinch : IEventParam {
  float value = 0;
};
struct EnableRotate : IEventParam {
  bool isAllow = false;
};
struct ScrewStatusChangedEventParam : IEventParam {
  int curHoleCount = 0, allHoleCount = 0;
  bool holesFilled = false;
  Ref<Screw> TargetScrew;
};
struct DoScrewOut : IEventParam {
  int id = 0;
};
struct AutoPlaySwitch : IEventParam {
  bool isOn = true;
  std::vector<int> levelList;
  int loopTimes = 0;
};
struct AutoCheckSwitch : IEventParam {
  bool isOn = true;
  std::vector<int> levelList;
  int loopTimes = 0;
};
// Both pointers are borrowed and null by default. Copying the record doesn't copy what they point
// to.
struct QuestDataChanged : IEventParam {
  const WeeklyQuestQuestConfig* config = nullptr;
  const WeeklyQuestProgressData* data = nullptr;
};
struct UpdateWinStreakWinData : IEventParam {
  bool isWin = false;
  // An unset winNum is -1 and so differs from a count of 0.
  int reviveNum = 0, winNum = -1;
};
struct AutoCheckMsg : IEventParam {
  bool isCorrect = false;
  std::string wrongLog;
};
struct MultiTierUnlock : IEventParam {
  int state = 0;
};
struct PinballColliderTrigger : IEventParam {
  int type = 1, param = 1;
  bool isMaxScore = false;
  glm::vec2 startPos{0};
};
struct LevelWin : IEventParam {
  // Forces the sender to give a difficulty; level stays 0 until it is set separately.
  explicit LevelWin(int difficult) : difficult(difficult) {}
  int level = 0, difficult;
};
struct PinballTestStart : IEventParam {
  float springPer = 0;
};
struct RefreshCommand : IEventParam {
  std::string command;
};
struct MergeRefreshItemEvent : IEventParam {
  std::vector<int> blockIndex;
  int targetIndex = 0;
};
struct MergeCreateNewItemEvent : IEventParam {
  int sourceBlockIndex = -1;
  glm::vec2 sourceVec{0};
  std::vector<glm::vec2> sourceVecArr;
  std::vector<int> newBlockList, addPackageItemIdList;
  int from = 0, to = 0;
};
struct MergeDigItemDigUsedUpEvent : IEventParam {
  int sourceItemDigIndex = 0;
};
struct MergeRefreshPackgeVisibleEvent : IEventParam {
  int offsetCount = 0, itemId = -1;
};
struct MergeShowItemRewardEvent : IEventParam {
  std::vector<Item> items;
};
struct MergeGetNewItemEvent : IEventParam {
  int itemId = 0, index = 0;
  float delay = 0;
  // Starts as the value 0, whether or not the enum names it.
  eMergeItemSource from{};
};
struct UIPopupCountChangedEvent : IEventParam {
  int count = 0;
};
