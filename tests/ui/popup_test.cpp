/*
 * Tests the timing of popups, bubbles and the dark mask: when they go, when they take touches and
 * what goes along with them. Each test builds small objects in a CanvasWorld, adds the UI
 * component to them and moves time on with step or runFor. A Ref turns false once its object is
 * destroyed, which is how the tests see that something has really gone and is not just hidden.
 */
#include "canvas_world.h"
#include "ui/core/ui_manager.h"

using PopupTest = CanvasWorld;

/// Whoever draws a popup may leave movements out: it must not stay for ever.
TEST_F(PopupTest, ClosesWithoutAClipForIt) {
  Ref<Object> node = show(R"({"name": "quiet", "size": [100, 100], "Animator": {}})");
  UIPopupBase& popup = node->add<UIPopupBase>();
  popup.Open();
  EXPECT_EQ(UIManager::Instance()->getPopupCount(), 1);
  popup.Close();
  runFor(0.3);
  EXPECT_FALSE(node);
  EXPECT_EQ(UIManager::Instance()->getPopupCount(), 0);
}

/// A finger that is quicker than its closing movement must not get a page of its own below the next one.
TEST_F(PopupTest, NothingIsTappedBetweenItAndWhatFollows) {
  Ref<Object> node = show(R"({"name": "first", "size": [100, 100]})");
  UIPopupBase& popup = node->add<UIPopupBase>();
  auto isLocked = [] { return UIManager::Instance()->interactMask->isForbidTouch(); };
  bool hasFollowed = false;
  popup.setCloseCallback([&] { hasFollowed = true; });
  popup.Open();
  popup.Close();
  // The lock must hold in each frame from the closing until the callback. The limit of 60 frames
  // lets a missing callback fail the test instead of hanging it.
  for (int frames = 0; !hasFollowed && frames < 60; ++frames) {
    EXPECT_TRUE(isLocked());
    step();
  }
  EXPECT_TRUE(hasFollowed);
  EXPECT_FALSE(isLocked());
}

/// A tap, or the back key, that was meant for what was there before.
TEST_F(PopupTest, ListensOnceItCanBeSeen) {
  Ref<Object> node = show(R"({"name": "page", "size": [700, 700],
                              "children": [{"name": "buy", "size": [600, 600], "Image": {"hits": true}, "Button": {}}]})");
  UIPopupBase& popup = node->add<UIPopupBase>();
  node->setParent(UIManager::Instance()->_popupNode.get());
  const Ref<Object> buy = node->find("buy");
  int bought = 0;
  buy->get<Button>()->onClick.add([&] { ++bought; });
  // Three ways in which new content comes under the finger. Each must start the same deaf period
  // again, also on a popup that has long been open.
  const std::pair<const char*, std::function<void()>> changes[] = {
      {"it opens", [&] { popup.Open(); }},
      {"another page in it", [&] { popup.listenOnceSeen(); }},
      {"it comes back", [&] { popup.FakeHide(false), runFor(1), popup.popup(); }}};
  for (const auto& [name, change] : changes) {
    SCOPED_TRACE(name);
    bought = 0;
    change();
    // Taps and back keys come for 0.3 seconds and neither may count: nothing is bought and the
    // popup does not close. After another 0.2 seconds a single tap must work.
    for (double end = gameClock().realSeconds() + 0.3; gameClock().realSeconds() < end;) tap(buy), back();
    EXPECT_EQ(bought, 0);
    EXPECT_FALSE(popup.isClosing());
    runFor(0.2);
    tap(buy);
    EXPECT_EQ(bought, 1);
  }
  // The back key is tried last because, once heard, it closes the popup.
  back();
  EXPECT_TRUE(popup.isClosing());
}

/// A bubble explains one page: it goes with it, and not with another.
TEST_F(PopupTest, BubblesBelongToTheirPage) {
  auto open = [](const char* name) -> Ref<UIPopupBase> {
    Object& node = world().create(name, UIManager::Instance()->_popupNode.get());
    UIPopupBase& popup = node.add<UIPopupBase>();
    popup.Open();
    return &popup;
  };
  auto explain = [](bool waitsForTap) -> Ref<Object> {
    Object& node = world().create("bubble", UIManager::Instance()->_tipsNode.get());
    UITipsBase& tip = node.add<UITipsBase>();
    if (waitsForTap) tip.activeTapToClose(0.5f, true);
    tip.Open();
    return &node;
  };
  Ref<UIPopupBase> below = open("below"), above = open("above");
  // The upper page is still on its way out when the bubble opens, so the bubble must join the page
  // below and outlive this one.
  above->Close();
  // The bubble waits for a tap and is tied to its page; the line does not and must stay when the
  // page closes.
  const Ref<Object> bubble = explain(true), line = explain(false);
  runFor(1);
  EXPECT_TRUE(bubble) << "the page that has gone was not its own";
  below->Close();
  runFor(1);
  EXPECT_FALSE(bubble);
  EXPECT_TRUE(line) << "it goes by itself";
  // With no page open the bubble belongs to home. Home never closes, so here it is the opening of
  // another page that must remove it.
  const Ref<Object> ofHome = explain(true);
  open("another");
  runFor(1);
  EXPECT_FALSE(ofHome) << "what it points at is covered";
}

TEST_F(PopupTest, TheDarknessFadesButLetsTouchesThroughAtOnce) {
  Ref<Object> node = show(R"({"name": "mask", "size": [100, 100], "Image": {"hits": true}})");
  auto& mask = node->add<UIPopupMaskController>();
  mask.background = node->get<Image>();
  mask.ShowImmediately(200);
  mask.Hide(false);
  // After three frames the mask still exists, as it is fading, but must already let touches
  // through. The assertion guards the reference, which dies with the node.
  step(3);
  ASSERT_TRUE(node);
  EXPECT_FALSE(mask.background->takesHits);
  runFor(0.3);
  EXPECT_FALSE(node);
}
