#pragma once

#include "activities/merge/merge_activity.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/canvas/scroll_view.h"

/// One level of the main line on the strip above a board: dark until it is reached. Boards that open in steps hang a
/// key on the level that opens the next, and a lock on those behind.
class MergeOneProcessImg : public Component {
 public:
  Ref<Image> img_light, img_dark;
  Ref<Object> effect_flash, node_stage_bubble, rect_lock, rect_stage_key;
  template <class F>
  void fields(F& f) {
    f("img_light", img_light), f("img_dark", img_dark), f("effect_flash", effect_flash);
    f("node_stage_bubble", node_stage_bubble, Presence::WhenSet), f("rect_lock", rect_lock, Presence::WhenSet);
    f("rect_stage_key", rect_stage_key, Presence::WhenSet);
  }
  template <class F>
  void methods(F& f) {
    f("onClickLock", &MergeOneProcessImg::onClickLock), f("onClickKey", &MergeOneProcessImg::onClickKey);
  }
  void created() override;

  /// 0 keeps the level of the lock or key that it had.
  void setLevel(int level, int lockLevel = 0, int keyLevel = 0);
  void setSprite(const std::shared_ptr<const Sprite>& sprite);
  virtual void setStatus(int reachedLevel);
  /// With a movement: it was reached just now, or a new stage has taken its lock away.
  void setVisible(bool show, bool animate, int lockLevel, double delay);
  void showKeyBubble(bool show);
  virtual void playKeyBubbleHideAnim(const Ref<Object>& target, std::function<void()> callback);
  void playLockAnim();
  void onClickLock() { pulse(rect_lock); }
  void onClickKey() { pulse(rect_stage_key); }

 protected:
  static void pulse(const Ref<Object>& icon);
  int _level = 0, _keyLevel = 0, _lockLevel = 0;
};

/// The strip above a board: every level of the main line, and how far the player has come.
class MergeScrollProcess : public Component {
 public:
  Ref<ScrollView> scrollRect;
  Ref<Object> node_process, content, rect_progress_bg;
  Ref<Image> img_progress;
  std::shared_ptr<const Template> Prefab_MergeOneProcessImg;
  template <class F>
  void fields(F& f) {
    f("scrollRect", scrollRect), f("node_process", node_process), f("content", content);
    f("rect_progress_bg", rect_progress_bg), f("img_progress", img_progress);
    f("Prefab_MergeOneProcessImg", Prefab_MergeOneProcessImg), f("displayCount", _displayCount);
  }
  /// By the board, once it has its event.
  virtual void init(MergeActivity& activity);

  virtual void OnScrollChanged() {}
  virtual std::string formatSpriteName(int level) const;
  virtual void initAllImgLevel();
  virtual void refreshProgress(bool isAnim);
  virtual double refreshScroll(bool isAnim);  ///< seconds that the strip moves
  void refreshAllProcessImgStatus();
  int getTotalLevel() const { return _act->board().GetTotalLevelWithItemId(MergeMainLine); }
  int getMaxLevel() const { return _act->board().getMaxLevelWithItemId(MergeMainLine); }
  const std::vector<Ref<MergeOneProcessImg>>& images() const { return _images; }

 protected:
  Ref<MergeActivity> _act;
  std::vector<Ref<MergeOneProcessImg>> _images;  // level by level
  int _displayCount = 9;                         // how many the view is made for
};
