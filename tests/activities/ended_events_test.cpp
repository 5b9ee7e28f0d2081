/*
 * Opens the page of each kind of event, moves the clock past the event's end and then presses
 * whatever the page offers. The player must still end up in a level or back at home, with the play
 * button working.
 */
#include "activities/event_kinds.h"
#include "activities/event_play.h"
#include "engine/canvas/button.h"

/// Each kind of event, over while its player looks at it.
class EndedEvents : public EventPlay, public testing::WithParamInterface<int> {
 protected:
  static ActivityBase* event() { return ActivityManager::Instance().getActivityByType(GetParam()); }
  void SetUp() override {
    EventPlay::SetUp();
    // Looks at noon of each day for the first one on which this kind is open, and gives up after
    // 60 days.
    for (int64_t noon = Monday + Day / 2; !event(); noon += Day) {
      ASSERT_LT(noon, Monday + 60 * Day) << "never open";
      comeAt(noon);
    }
  }
};

TEST_P(EndedEvents, LeaveTheirPageInOrder) {
  GetParam() == ActivityType::COLLECT ? home().collectInfoController->onClickInfo()
                                      : event()->openActivityMain({}, "click");
  runFor(2);
  ASSERT_GT(UIManager::Instance()->getPopupCount(), 0);
  later(40 * Day);
  ActivityManager::Instance().checkActivityExpired();  // as when a server's answer has ended another event
  runFor(3);
  // The buttons are read anew each round, since a tap may have changed the page; round n presses
  // button n, and once the buttons run out the player goes back.
  for (int round = 0; round < 30; ++round) {
    Ref<UIPopupBase> page = onTop();
    if (!page) break;
    std::vector<Ref<Object>> buttons;
    for (auto* button : page->object().allBelow<Button>(true)) buttons.push_back(&button->object());
    if (round < int(buttons.size())) {
      tap(buttons[size_t(round)]);
    } else {
      back();
    }
    runFor(0.5);
  }
  if (until(inLevel, 5)) return;
  ASSERT_TRUE(isBackHome(60));
  home().onClickPlay();
  EXPECT_TRUE(until(inLevel));
}

// The types come from the table of kinds, so a new kind is tested without a change here.
INSTANTIATE_TEST_SUITE_P(Kinds, EndedEvents, testing::ValuesIn([] {
                           std::vector<int> types;
                           for (const EventKind& kind : eventKinds()) types.push_back(kind.type);
                           return types;
                         }()),
                         [](const auto& kind) { return "Type" + std::to_string(kind.param); });
