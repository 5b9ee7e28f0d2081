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
  for (int frames = 0; !hasFollowed && frames < 60; ++frames) {
    EXPECT_TRUE(isLocked());
    step();
  }
  EXPECT_TRUE(hasFollowed);
  EXPECT_FALSE(isLocked());
}

TEST_F(PopupTest, TheDarknessFadesButLetsTouchesThroughAtOnce) {
  Ref<Object> node = show(R"({"name": "mask", "size": [100, 100], "Image": {"hits": true}})");
  auto& mask = node->add<UIPopupMaskController>();
  mask.background = node->get<Image>();
  mask.ShowImmediately(200);
  mask.Hide(false);
  step(3);
  ASSERT_TRUE(node);
  EXPECT_FALSE(mask.background->takesHits);
  runFor(0.3);
  EXPECT_FALSE(node);
}
