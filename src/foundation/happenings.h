#pragma once

#include "foundation/event_manager.h"
#include "foundation/item.h"

// What the lower rooms tell whoever stands above them. Each happening is a record with the name under which it travels
// on the bus; `game/join_rooms.cpp` lists who hears of it.

/// The kinds of task that the weekly quest counts.
enum WeeklyQuestType : int {
  WEEKLY_QUEST_COLLECT_SCREW_RED = 1,  ///< and on, in the order of `ScrewColor`
  WEEKLY_QUEST_COLLECT_SCREW_ORANGE,
  WEEKLY_QUEST_COLLECT_SCREW_YELLOW,
  WEEKLY_QUEST_COLLECT_SCREW_GREEN,
  WEEKLY_QUEST_COLLECT_SCREW_LIGHTBLUE,
  WEEKLY_QUEST_COLLECT_SCREW_BLUE,
  WEEKLY_QUEST_COLLECT_SCREW_PURPLE,
  WEEKLY_QUEST_COLLECT_SCREW_WHITE,
  WEEKLY_QUEST_COLLECT_SCREW_PINK,
  WEEKLY_QUEST_COLLECT_SCREW_BROWN,
  WEEKLY_QUEST_COLLECT_SCREW_LIGHTPURPLE,
  WEEKLY_QUEST_COLLECT_SCREW_GRAY,
  WEEKLY_QUEST_COLLECT_SCREW_ANY,
  WEEKLY_QUEST_USE_DRILL,
  WEEKLY_QUEST_USE_CLEANER,
  WEEKLY_QUEST_USE_HAMMER,
  WEEKLY_QUEST_COLLECT_GOLD,
  WEEKLY_QUEST_WATCH_AD,
  WEEKLY_QUEST_REVIVE,
  WEEKLY_QUEST_WIN,
  WEEKLY_QUEST_WIN_COMBO,
  WEEKLY_QUEST_LOGIN,
  WEEKLY_QUEST_LOGIN_COMBO,
  WEEKLY_QUEST_ADD_BOX,
  WEEKLY_QUEST_USE_GOLD,
};

/// The player did something that quests count.
struct QuestTaskDone : IEventParam {
  static constexpr EventKey<QuestTaskDone> Name{"QuestTaskDone"};
  QuestTaskDone(WeeklyQuestType task, int amount) : task(task), amount(amount) {}
  WeeklyQuestType task;
  int amount;
};

/// Coins, boosters or energy came or went.
struct WalletChanged : IEventParam {
  static constexpr EventKey<WalletChanged> Name{"WalletChanged"};
  WalletChanged(ItemType itemType, std::string reason, int left, int change, std::string param)
      : itemType(itemType), reason(std::move(reason)), left(left), change(change), param(std::move(param)) {}
  ItemType itemType;
  std::string reason;
  int left, change;
  std::string param;
};

/// The first start of a new player.
struct PlayerCreated : IEventParam {
  static constexpr EventKey<PlayerCreated> Name{"PlayerCreated"};
};

/// The first moment of a new day in which the game is open.
struct DayBegins : IEventParam {
  static constexpr EventKey<DayBegins> Name{"DayBegins"};
};

struct PurchaseCounted : IEventParam {
  static constexpr EventKey<PurchaseCounted> Name{"PurchaseCounted"};
};

/// The player has decided anew about ads and his data.
struct PrivacyChanged : IEventParam {
  static constexpr EventKey<PrivacyChanged> Name{"PrivacyChanged"};
};

/// The player may see a banner again, or never more.
struct BannerAllowed : IEventParam {
  static constexpr EventKey<BannerAllowed> Name{"BannerAllowed"};
  explicit BannerAllowed(bool allowed) : allowed(allowed) {}
  bool allowed;
};

/// An ad covers the game now, as if the player had left it.
struct AdTookOver : IEventParam {
  static constexpr EventKey<AdTookOver> Name{"AdTookOver"};
};

/// The banner's strip appeared at the bottom, or went.
struct BannerChanged : IEventParam {
  static constexpr EventKey<BannerChanged> Name{"BannerChanged"};
};

/// A won level that the maker's backend wants to hear of.
struct LevelReportDue : IEventParam {
  static constexpr EventKey<LevelReportDue> Name{"LevelReportDue"};
  explicit LevelReportDue(int level) : level(level) {}
  int level;
};

/// A popup sends the player into the next level.
struct PlayWanted : IEventParam {
  static constexpr EventKey<PlayWanted> Name{"PlayWanted"};
};

/// The shop page has done its work: the player goes back to the main page.
struct ShopLeft : IEventParam {
  static constexpr EventKey<ShopLeft> Name{"ShopLeft"};
};

/// A won level after which the player may be asked how the game is liked.
struct RatingDue : IEventParam {
  static constexpr EventKey<RatingDue> Name{"RatingDue"};
  explicit RatingDue(int level) : level(level) {}
  int level;
};

/// A reward held pieces for the merge board.
struct MergePieceGranted : IEventParam {
  static constexpr EventKey<MergePieceGranted> Name{"MergePieceGranted"};
  explicit MergePieceGranted(int itemId) : itemId(itemId) {}
  int itemId;
};

/// A reward held balls for the pinball event.
struct PinballsGranted : IEventParam {
  static constexpr EventKey<PinballsGranted> Name{"PinballsGranted"};
};

/// An event was dropped, and its icon on the home screen goes with it.
struct ActivityIconGone : IEventParam {
  static constexpr EventKey<ActivityIconGone> Name{"ActivityIconGone"};
  explicit ActivityIconGone(int activityId) : activityId(activityId) {}
  int activityId;
};

template <class Happening>
void tell(const Happening& happening) {
  EventManager::Instance().TriggerEvent(Happening::Name, happening);
}

/// The reaction is a function without a memory of its own: `hear<PlayerCreated>([](const PlayerCreated&) { … });`
template <class Happening>
void hear(void (*reaction)(const Happening&)) {
  EventManager::Instance().AddListener(Happening::Name, reaction);
}
