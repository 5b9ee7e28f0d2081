/*
 * Records for the reports on entering, restoring, failing and completing a level, and on a revive.
 * The LogManager method for each fills one and passes it to sendToServer, which adds the common
 * fields; LogPayload then visits those first and the record's own list after them.
 */
#pragma once

#include "analytics/log_event.h"

// What reports about levels carry. The names are the parameters' own, as they go out.

struct LevelEnter : LogPayload<LevelEnter> {
  int level_id = 0;
  LogText level_type;
  int fail_times = 0;
  // logLevelEnter does not set dda, so the parameter is absent from its report; the same holds for
  // logLevelRestore.
  LogText cur_props, level_group, level_id_str, vip, prefab_name, dda;
  template <class F>
  void fields(F& f) {
    // A member missing from this list would not be sent. The quoted name is what goes out, so
    // renaming the member alone leaves the report unchanged.
    f("level_id", level_id), f("level_type", level_type), f("fail_times", fail_times), f("cur_props", cur_props),
        f("level_group", level_group), f("level_id_str", level_id_str), f("vip", vip), f("prefab_name", prefab_name),
        f("dda", dda);
  }
};
struct LevelRestore : LogPayload<LevelRestore> {
  int level_id = 0;
  LogText level_type;
  int fail_times = 0;
  LogText cur_props, level_group, level_id_str, vip, prefab_name, dda;
  // Numbers have no unset state: a zero here is sent as 0.
  int block_left = 0, block_total = 0, screw_left = 0, screw_total = 0, degree_time = 0;
  template <class F>
  void fields(F& f) {
    f("level_id", level_id), f("level_type", level_type), f("fail_times", fail_times), f("cur_props", cur_props),
        f("level_group", level_group), f("level_id_str", level_id_str), f("vip", vip), f("prefab_name", prefab_name),
        f("dda", dda), f("block_left", block_left), f("block_total", block_total), f("screw_left", screw_left),
        f("screw_total", screw_total), f("degree_time", degree_time);
  }
};
struct LevelFail : LogPayload<LevelFail> {
  int level_id = 0;
  LogText level_id_str, level_type;
  int fail_times = 0, revive_times = 0, ad_revive_times = 0;
  // used_props, cur_props, stat and dda hold JSON objects written as text, and revive_pos a JSON
  // array.
  LogText used_props, cur_props, fail_type, stat, level_group, vip, prefab_name, revive_pos, dda;
  // -1 while the player has unlimited energy.
  int cur_life = 0;
  template <class F>
  void fields(F& f) {
    f("level_id", level_id), f("level_id_str", level_id_str), f("level_type", level_type), f("fail_times", fail_times),
        f("revive_times", revive_times), f("ad_revive_times", ad_revive_times), f("used_props", used_props),
        f("cur_props", cur_props), f("fail_type", fail_type), f("stat", stat), f("level_group", level_group),
        f("vip", vip), f("prefab_name", prefab_name), f("revive_pos", revive_pos), f("dda", dda),
        f("cur_life", cur_life);
  }
};
struct LevelComplete : LogPayload<LevelComplete> {
  int level_id = 0;
  LogText level_id_str, level_type;
  int fail_times = 0, revive_times = 0, ad_revive_times = 0;
  // stat has other keys here than in LevelFail: "dt", "oh" and "mca".
  LogText used_props, cur_props, revive_pos, level_group, vip, stat;
  int total_videos = 0, total_inters = 0;
  LogText prefab_name, dda, ad_rev;
  template <class F>
  void fields(F& f) {
    f("level_id", level_id), f("level_id_str", level_id_str), f("level_type", level_type), f("fail_times", fail_times),
        f("revive_times", revive_times), f("ad_revive_times", ad_revive_times), f("used_props", used_props),
        f("cur_props", cur_props), f("revive_pos", revive_pos), f("level_group", level_group), f("vip", vip),
        f("stat", stat), f("total_videos", total_videos), f("total_inters", total_inters),
        f("prefab_name", prefab_name), f("dda", dda), f("ad_rev", ad_rev);
  }
};
struct ReviveEvent : LogPayload<ReviveEvent> {
  // Both come from the caller of logRevive, not from the level record.
  int level_id = 0, revive_times = 0;
  LogText revive_type;
  template <class F>
  void fields(F& f) {
    f("level_id", level_id), f("revive_times", revive_times), f("revive_type", revive_type);
  }
};
