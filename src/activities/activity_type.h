#pragma once

/// Kinds of timed events, as tables and saved records number them.
struct ActivityType {
  static constexpr int COLLECT = 1;
  static constexpr int JUNGLE_QUEST = 2;
  static constexpr int Race = 3;
  static constexpr int BATTLE_PASS = 4;
  static constexpr int WeeklyQuest = 5;
  static constexpr int TEMPLE_RUN = 6;
  static constexpr int WinStreak = 7;
  static constexpr int MULTI_TIERS_PACK = 8;
  static constexpr int Pinball = 9;
  static constexpr int Merge = 10;
  static constexpr int PIGGY_BANK = 99;  ///< no event of its own
};
