#pragma once

#include "engine/data/json.h"

// When a full-screen ad may not come between the player and the game. Plain rules over remote settings; each record
// reads what it finds, and what is missing blocks nothing.

/// Leaves new players alone.
struct InterFirstInstallCapInfo {
  bool Interstitial_cap_first_install_enabled = false;
  int Interstitial_cap_first_install_hour = 0;
  bool Interstitial_cap_session_enabled = false;
  int Interstitial_cap_session_count = 0;

  template <class F>
  void fields(F& f) {
    f("Interstitial_cap_first_install_enabled", Interstitial_cap_first_install_enabled);
    f("Interstitial_cap_first_install_hour", Interstitial_cap_first_install_hour);
    f("Interstitial_cap_session_enabled", Interstitial_cap_session_enabled);
    f("Interstitial_cap_session_count", Interstitial_cap_session_count);
  }
  /// With both switches on, both must hold to block.
  bool blockInterstitial(int64_t hoursAfterInstall, int sessionId) const;
};

/// Paces the others: from some level on, each n-th opportunity or some time after the last one, and never within a
/// protected time.
struct InterNormalCapInfo {
  bool Interstitial_time_cap_enabled = false;
  int Interstitial_time_cap_second = 0;
  bool Interstitial_cap_after_rewarded_enabled = false;
  int Interstitial_cap_after_rewarded_second = 0;
  bool Interstitial_cap_after_IAP_enabled = false;
  int Interstitial_cap_after_IAP_hour = 0;
  bool Interstitial_cap_first_level_enabled = false;
  int Interstitial_cap_first_level = 0;
  bool Interstitial_cap_per_level_enabled = false;
  int Interstitial_cap_per_level = 0;

  int interIndex = 0;             ///< opportunities since this record was made
  int64_t _interProtectTime = 0;  ///< no interstitial before it, in UTC milliseconds; kept in the store

  template <class F>
  void fields(F& f) {
    f("Interstitial_time_cap_enabled", Interstitial_time_cap_enabled);
    f("Interstitial_time_cap_second", Interstitial_time_cap_second);
    f("Interstitial_cap_after_rewarded_enabled", Interstitial_cap_after_rewarded_enabled);
    f("Interstitial_cap_after_rewarded_second", Interstitial_cap_after_rewarded_second);
    f("Interstitial_cap_after_IAP_enabled", Interstitial_cap_after_IAP_enabled);
    f("Interstitial_cap_after_IAP_hour", Interstitial_cap_after_IAP_hour);
    f("Interstitial_cap_first_level_enabled", Interstitial_cap_first_level_enabled);
    f("Interstitial_cap_first_level", Interstitial_cap_first_level);
    f("Interstitial_cap_per_level_enabled", Interstitial_cap_per_level_enabled);
    f("Interstitial_cap_per_level", Interstitial_cap_per_level);
  }
  void loadProtectTime();

  int getInterStartLevel() const { return Interstitial_cap_first_level_enabled ? Interstitial_cap_first_level : 1; }
  /// Counts one opportunity. `sinceLast`: milliseconds since the last interstitial ended.
  bool blockInterstitial(int64_t now, int64_t sinceLast, int level);
  void addInterProtectTime(int64_t ms);  ///< from now on; it only ever grows
  void addIAP();
  void watchVideo();
};

/// Where in the game one is offered at all.
struct InterLocationCapInfo {
  bool Interstitial_cap_on_fail_enabled = false, Interstitial_cap_on_next_level_enabled = false,
       Interstitial_cap_on_fail_home_return_enabled = false, Interstitial_cap_on_fail_retry_enabled = false,
       Interstitial_cap_on_game_replay_enabled = false, Interstitial_cap_on_resume_enabled = false;

  template <class F>
  void fields(F& f) {
    f("Interstitial_cap_on_fail_enabled", Interstitial_cap_on_fail_enabled);
    f("Interstitial_cap_on_next_level_enabled", Interstitial_cap_on_next_level_enabled);
    f("Interstitial_cap_on_fail_home_return_enabled", Interstitial_cap_on_fail_home_return_enabled);
    f("Interstitial_cap_on_fail_retry_enabled", Interstitial_cap_on_fail_retry_enabled);
    f("Interstitial_cap_on_game_replay_enabled", Interstitial_cap_on_game_replay_enabled);
    f("Interstitial_cap_on_resume_enabled", Interstitial_cap_on_resume_enabled);
  }
};
