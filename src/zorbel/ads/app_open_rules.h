#pragma once

namespace Zorbel::Ads::AppOpenAd {

/// When an ad may greet the player. Off unless the settings say otherwise.
struct AppOpenRules {
  bool isEnabled = false, onStart = true, onReturn = true;
  int hoursBetweenStarts = 24;
  int secondsBetweenReturns = 60;  ///< from the end of one such ad, or the program's start
  int shortestAbsence = 5;         ///< seconds; who is back sooner is not greeted
  template <class F>
  void fields(F& f) {
    f("isEnabled", isEnabled), f("onStart", onStart), f("onReturn", onReturn);
    f("hoursBetweenStarts", hoursBetweenStarts), f("secondsBetweenReturns", secondsBetweenReturns);
    f("shortestAbsence", shortestAbsence);
  }
};

}  // namespace Zorbel::Ads::AppOpenAd
