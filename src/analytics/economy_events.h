/*
 * Defines the payloads of reports, one struct for each kind, and sends nothing itself. A struct
 * names itself as the argument of its base LogPayload, which lets the base reach the struct's
 * fields() without a virtual call. fields() hands every member to a visitor f, together with the
 * parameter's name and in the order of declaration. A new member stays unknown to visitors until
 * it is added to fields() too.
 */
#pragma once

#include "analytics/log_event.h"

// What reports about the wallet, the shop, ads and the player carry. The names are the parameters' own, as they go out.

struct ItemChangeEvent : LogPayload<ItemChangeEvent> {
  LogText item_type, reason;
  // Numbers start at 0 and are handed over even if nobody set them, so a visitor can't tell an
  // unset one from a true 0.
  int left_num = 0, change_num = 0;
  LogText param1, param2;
  // The visitor is taken by non-const reference, so it can gather state from one call to the next.
  template <class F>
  void fields(F& f) {
    // These commas are operators that run the calls from left to right: item_type comes first,
    // param2 last.
    f("item_type", item_type), f("reason", reason), f("left_num", left_num), f("change_num", change_num),
        f("param1", param1), f("param2", param2);
  }
};
struct OrderSubmit : LogPayload<OrderSubmit> {
  LogText order_from, item_id;
  float order_amount = 0;
  LogText currency_type;
  template <class F>
  void fields(F& f) {
    f("order_from", order_from), f("item_id", item_id), f("order_amount", order_amount),
        f("currency_type", currency_type);
  }
};
// Source, item, amount and currency have the same names as in OrderSubmit, so the two reports can
// be compared by them. The outcome, the order's id and the reasons for a failure come on top.
struct OrderPay : LogPayload<OrderPay> {
  LogText pay_result, order_id, item_id;
  float order_amount = 0;
  LogText currency_type, fail_reason, ext_reason;
  // Spelled unlike its neighbours, and sent under just that name; a rename in fields() would
  // change the report's parameter.
  int errorFrom = 0;
  LogText order_from, params1, params2, params3, params4, params5;
  template <class F>
  void fields(F& f) {
    f("pay_result", pay_result), f("order_id", order_id), f("item_id", item_id), f("order_amount", order_amount),
        f("currency_type", currency_type), f("fail_reason", fail_reason), f("ext_reason", ext_reason),
        f("errorFrom", errorFrom), f("order_from", order_from), f("params1", params1), f("params2", params2),
        f("params3", params3), f("params4", params4), f("params5", params5);
  }
};
struct RateResult : LogPayload<RateResult> {
  LogText result;
  int stars = 0;
  template <class F>
  void fields(F& f) {
    f("result", result), f("stars", stars);
  }
};
// Carries the result alone, where RateResult has the stars as well.
struct RateEvent : LogPayload<RateEvent> {
  LogText result;
  template <class F>
  void fields(F& f) {
    f("result", result);
  }
};
struct UserRegionEvent : LogPayload<UserRegionEvent> {
  LogText country, region, ip;
  template <class F>
  void fields(F& f) {
    f("country", country), f("region", region), f("ip", ip);
  }
};
struct ViewGuideEvent : LogPayload<ViewGuideEvent> {
  LogText location;
  template <class F>
  void fields(F& f) {
    f("location", location);
  }
};
struct ADStart : LogPayload<ADStart> {
  LogText adsource_id, network_type, network_placement_id, ad_slot_name;
  int total_ads = 0, total_videos = 0;
  template <class F>
  void fields(F& f) {
    f("adsource_id", adsource_id), f("network_type", network_type), f("network_placement_id", network_placement_id),
        f("ad_slot_name", ad_slot_name), f("total_ads", total_ads), f("total_videos", total_videos);
  }
};
// Repeats the six fields of ADStart under the same names, so the start and the close of an ad can
// be laid side by side.
struct ADClose : LogPayload<ADClose> {
  LogText adsource_id, network_type, network_placement_id, ad_slot_name;
  int get_reward = 0;
  LogText error;
  int total_ads = 0, total_videos = 0, hours_after_install = 0, sessions_after_install = 0;
  template <class F>
  void fields(F& f) {
    f("adsource_id", adsource_id), f("network_type", network_type), f("network_placement_id", network_placement_id),
        f("ad_slot_name", ad_slot_name), f("get_reward", get_reward), f("error", error), f("total_ads", total_ads),
        f("total_videos", total_videos), f("hours_after_install", hours_after_install),
        f("sessions_after_install", sessions_after_install);
  }
};
// Shares total_ads and the two counts since the install with ADClose, but has no total_videos.
struct IntersAd : LogPayload<IntersAd> {
  LogText placement;
  int total_ads = 0, hours_after_install = 0, sessions_after_install = 0;
  template <class F>
  void fields(F& f) {
    f("placement", placement), f("total_ads", total_ads), f("hours_after_install", hours_after_install),
        f("sessions_after_install", sessions_after_install);
  }
};
struct UserStateEvent : LogPayload<UserStateEvent> {
  int level_id = 0, net = 0;
  template <class F>
  void fields(F& f) {
    f("level_id", level_id), f("net", net);
  }
};
struct CheckConnectEvent : LogPayload<CheckConnectEvent> {
  LogText enter_from;
  template <class F>
  void fields(F& f) {
    f("enter_from", enter_from);
  }
};
struct ChangeNameEvent : LogPayload<ChangeNameEvent> {
  LogText name;
  int avatar_id = 0, frame_id = 0;
  template <class F>
  void fields(F& f) {
    f("name", name), f("avatar_id", avatar_id), f("frame_id", frame_id);
  }
};
struct DailyBonusShowEvent : LogPayload<DailyBonusShowEvent> {
  int days = 0;
  LogText position;
  template <class F>
  void fields(F& f) {
    f("days", days), f("position", position);
  }
};
struct DailyBonusClaimEvent : LogPayload<DailyBonusClaimEvent> {
  int days = 0;
  // A single text, so several rewards have to be joined before they are put in.
  LogText position, rewards;
  template <class F>
  void fields(F& f) {
    f("days", days), f("position", position), f("rewards", rewards);
  }
};
struct LikeUsEvent : LogPayload<LikeUsEvent> {
  LogText type;
  template <class F>
  void fields(F& f) {
    f("type", type);
  }
};
