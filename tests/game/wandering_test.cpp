/*
 * Plays the game at random from a seed and demands that there is always a way on. Each act follows
 * a lesson, takes a screw, taps a button, goes back, touches or drags anywhere, waits, or leaves
 * and starts again. After every 25 acts the game must offer something to do, let touches through
 * and have logged no error. One test begins at an ordinary early level, the other on a day full of
 * events with a player who loses often.
 */
#include <random>

#include "activities/activity_manager.h"
#include "activities/merge/merge_activity.h"
#include "engine/canvas/button.h"
#include "foundation/time_util.h"
#include "game/game_world.h"
#include "ui/core/popup_base.h"
#include "ui/guide/ui_guider.h"

/// A player without a plan: taps whatever is in reach, turns the model, goes back, leaves and returns.
class Wandering : public GameWorld, public testing::WithParamInterface<int> {
 protected:
  void SetUp() override {
    GameWorld::SetUp();
    scriptSystemScreens([this](const std::string& name) -> std::string {
      if (name == "consent") return "accept";
      // One purchase in three is cancelled. Of the ads below, half are watched to the end, a
      // quarter are closed early and a quarter fail.
      if (name == "purchase") return pick(3) == 0 ? "cancel" : "buy";
      const char* const ends[] = {"watch", "watch", "close early", "fail"};
      return ends[pick(4)];
    });
  }
  // The count must be at least 1, since 0 - 1 would wrap to a huge number. Callers that choose
  // from a list look first whether it is empty.
  size_t pick(size_t count) { return std::uniform_int_distribution<size_t>(0, count - 1)(chance); }

  static std::vector<Ref<Object>> buttonsInReach() {
    std::vector<Ref<Object>> found;
    for (Button* button : UIManager::Instance()->object().allBelow<Button>()) {
      if (isInReach(&button->object())) found.push_back(&button->object());
    }
    return found;
  }
  static std::string whatIsOpen() {
    std::string names;
    for (UIPopupBase* popup : UIManager::Instance()->object().allBelow<UIPopupBase>())
      names += popup->object().name + " ";
    return names;
  }
  /// The button that a lesson points at.
  static Ref<Object> taught() {
    if (!UIGuider::Instance().inGuide) return nullptr;
    for (const Ref<Object>& booster : UIGuider::Instance().getOrCreateDialogGuide2()->itemNodeList) {
      if (booster->isActiveInTree()) return booster;
    }
    return nullptr;
  }
  void act() {
    // Drawn once and used for the whole act: below 9 a lesson is obeyed, if there is one, and
    // below 15 a button is tapped. In a level the screws come before the buttons, seven times in
    // eight.
    size_t what = pick(20);
    if (Ref<Object> lesson = taught(); lesson && what < 9) {
      done += "learns, ";
      return tap(screenPointOf(*lesson));
    }
    if (inLevel() && pick(8) != 0) {  // now and then something else than the next screw
      // A careless player takes the worst screw half of the time. There may be no screw to take,
      // and then the act is only a wait.
      if (Ref<Screw> screw = isCareless && pick(2) == 0 ? worstScrew() : nextScrew()) {
        screw->OnClicked();
        done += "screw, ";
      }
      step(20);
    } else if (what < 15) {
      if (auto buttons = buttonsInReach(); !buttons.empty()) {
        Ref<Object> button = buttons[pick(buttons.size())];
        done += button->name + ", ";
        tap(button);
      }
    } else if (what == 15) {
      done += "back, ";
      back();
    } else if (what == 16) {
      tap({float(pick(720)), float(pick(1280))});
    } else if (what == 17) {
      drag({float(pick(720)), float(pick(1280))}, {float(pick(720)), float(pick(1280))}, 0.2);
    } else {
      step(int(pick(90)));
    }
    // A game that asks to quit is started again at once, for nothing could be tapped in it.
    // Otherwise one act in 150 leaves by chance.
    if (isQuitRequested() || pick(150) == 0) {
      done += "LEAVES, ";
      startAgain();
    }
  }

  void wander(int rounds) {
    for (int round = 0; round < rounds; ++round) {
      // A failure tells what was done in its own round only, which is what one needs to follow it.
      done.clear();
      for (int i = 0; i < 25; ++i) act();
      // Animations and loading may hide everything for a while, so being stuck means that nothing
      // could be reached for 20 seconds.
      ASSERT_TRUE(until([] { return inLevel() || taught() || !buttonsInReach().empty(); }, 20))
          << whatIsOpen() << "\nafter " << done;
      ASSERT_TRUE(until([] { return !UIManager::Instance()->interactMask->isForbidTouch(); }, 20))
          << whatIsOpen() << "\nafter " << done;
      auto errors = logged();
      ASSERT_TRUE(errors.empty()) << errors.front() << "\nafter " << done;
    }
  }

  // One generator serves the acts and the answers of the system screens, so an additional call of
  // pick changes everything that follows for the same seed.
  std::mt19937 chance{unsigned(GetParam())};
  bool isCareless = false;  ///< takes any screw, and so loses levels
  std::string done;
};

TEST_P(Wandering, IsNeverStuck) {
  atLevel(int(1 + pick(30)));
  ProfileManager::Instance().addMoney(int(pick(3)) * 2000, "test", "", true, false);
  wander(40);
}

TEST_P(Wandering, IsNeverStuckWhileEveryEventRuns) {
  // Day 0 of the clock was a Thursday, and 20826 = 7 * 2975 + 1, so this is one millisecond into a
  // Friday.
  startAgainAt(20826 * TimeUtil::MILLISECS_PER_DAY + 1);  // a Friday, on which most events run
  atLevel(int(60 + pick(30)));
  ActivityManager::Instance().checkActivityExpired();  // as after a won level
  ASSERT_TRUE(isBackHome());
  ASSERT_TRUE(MergeActivity::getActivity());
  MergeActivity::getActivity()->model->isStart = true;  // levels hold its pieces
  ProfileManager::Instance().addMoney(int(pick(3)) * 2000, "test", "", true, false);
  // Energy is free for a day, or a player who loses so often would soon have to stop.
  ProfileManager::Instance().addUnlimitedEnergyTime(24 * 3600, true);
  isCareless = true;
  wander(40);
}
INSTANTIATE_TEST_SUITE_P(Players, Wandering, testing::Range(1, 7));
