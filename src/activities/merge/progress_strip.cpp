/*
 * Draws the main line of a board as a row of level pictures over a progress bar, and moves it as
 * levels are reached. init builds one picture per level, then numbers them, then sets their look,
 * since setStatus compares the stored numbers. Later calls to refreshProgress either set
 * everything at once or animate the bar, the scroll and the newly lit pictures. Levels count from
 * 1, while _images counts from 0.
 */
#include "activities/merge/progress_strip.h"

#include "engine/canvas/fade.h"
#include "engine/time/timers.h"
#include "foundation/util.h"
#include "ui/core/audio_manager.h"
#include "ui/core/ui_manager.h"

// --- one level ---

void MergeOneProcessImg::created() { img_light->object().setActive(false); }

void MergeOneProcessImg::setLevel(int level, int lockLevel, int keyLevel) {
  _level = level;
  if (lockLevel != 0) _lockLevel = lockLevel;
  if (keyLevel != 0) _keyLevel = keyLevel;
}

void MergeOneProcessImg::setSprite(const std::shared_ptr<const Sprite>& sprite) {
  img_light->setSprite(sprite);
  img_dark->setSprite(sprite);
}

// With the lock at 6 and level 3 reached, 1 to 3 are light, 4 and 5 dark, 6 and up locked, and the
// key hangs on 5. A _lockLevel of 0 means neither lock nor key.
void MergeOneProcessImg::setStatus(int reachedLevel) {
  const bool isReached = _level <= reachedLevel, isLocked = !isReached && _lockLevel != 0 && _level >= _lockLevel;
  img_light->object().setActive(isReached);
  img_dark->object().setActive(!isReached && !isLocked);
  if (rect_lock) rect_lock->setActive(isLocked);
  showKeyBubble(!isReached && _lockLevel != 0 && _level == _lockLevel - 1);
}

void MergeOneProcessImg::showKeyBubble(bool show) {
  if (node_stage_bubble) node_stage_bubble->setActive(show);
}

void MergeOneProcessImg::setVisible(bool show, bool animate, int lockLevel, double delay) {
  if (show) {
    img_dark->object().setActive(false);
    if (rect_lock) rect_lock->setActive(false);
    // A picture that is lit already stops here, so the animated refresh can run over all reached
    // levels and just the new ones pop up.
    if (img_light->object().isActive()) return;
    img_light->object().setActive(true);
    if (!animate) return;
    Ref<Object> light = &img_light->object();
    const float size = light->localScale().x;
    scale(light, size, 0.5).from(0.1f * size).ease(backOut).onComplete([this] {
      if (effect_flash) effect_flash->setActive(true);
    });
    return;
  }
  // A lock falls just when it is showing and the level now lies before lockLevel; -1 stands for a
  // strip without locks.
  if (lockLevel == -1 || _level >= lockLevel || !rect_lock || !rect_lock->isActive()) return;
  // The caller passes the time the strip scrolls as the delay, so the lock falls when the strip
  // has stopped.
  after(this, delay, [this] { playLockAnim(); });
  img_dark->object().setActive(true);
  showKeyBubble(lockLevel == _level + 1);
}

void MergeOneProcessImg::playKeyBubbleHideAnim(const Ref<Object>&, std::function<void()>) {
  if (node_stage_bubble && rect_stage_key && rect_stage_key->isActiveInTree())
    fadeGroup(node_stage_bubble->get<CanvasGroup>(), 0, 0.3);
}

/// The lock jumps off and falls out of the picture, turning.
void MergeOneProcessImg::playLockAnim() {
  if (!rect_lock) return;
  AudioManager::Instance().playEffectSound(AudioNames::MultipackUnlock);
  // Gives up the field at once, so later status changes leave the falling lock alone and a second
  // call returns early.
  Ref<Object> lock = std::exchange(rect_lock, nullptr);
  lock->setParent(UIManager::Instance()->_popupNode.get());
  // Read after the change of parent, because the tweens below move the lock in the new parent's
  // space.
  const glm::vec3 from = lock->localPosition();
  const double fall = 1.1;
  turnLocal(lock, {0, 0, Util::getRandomFloat(-720, -360)}, fall);
  moveLocalX(lock, from.x + Util::getRandomFloat(-60, 0), fall).ease(linear);
  sequence(lock)
      .append(moveLocalY(lock, from.y + 70, 0.25).ease(quadOut))
      .append(moveLocalY(lock, from.y - 1600, fall - 0.25).ease(quadIn))
      .onComplete([lock] { destroy(lock); });
}

void MergeOneProcessImg::pulse(const Ref<Object>& icon) {
  if (!icon) return;
  // Quick taps would otherwise start from a half-shrunk icon.
  killTweens(icon);
  icon->setLocalScale(1);
  sequence(icon).append(scale(icon, 0.7f, 0.2).ease(backIn)).append(scale(icon, 1, 0.3).ease(backOut));
}

// --- the strip ---

void MergeScrollProcess::init(MergeActivity& activity) {
  _act = &activity;
  constexpr float Edge = 40;  // half a picture at either end
  const int levels = getMaxLevel();
  // A view 880 wide with 9 pictures gives (880 - 80) / 8 = 100 between centres.
  const float interval = std::floor((scrollRect->object().size().x - 2 * Edge) / float(_displayCount - 1));
  const auto atlas = activity.getActivityAtlas();
  for (int level = 1; level <= levels; ++level) {
    Object& place = instantiate(*Prefab_MergeOneProcessImg, &*node_process);
    place.setLocalPosition({Edge + float(level - 1) * interval, 0, 0});
    auto* image = place.get<MergeOneProcessImg>();
    image->setSprite(atlas->find(formatSpriteName(level)));
    _images.push_back(image);
  }
  // The bar runs from the first centre to the last: 12 levels at 100 make 1100, and the content
  // 1180 with both edges.
  const float width = std::max(0.0f, float(levels - 1) * interval);
  content->setWidth(width + 2 * Edge);
  rect_progress_bg->setWidth(width + 12);
  img_progress->object().setWidth(width);
  initAllImgLevel();
  refreshAllProcessImgStatus();
  refreshProgress(false);
  scrollRect->onChanged.add([self = Ref(this)] {
    if (self) self->OnScrollChanged();
  });
}

std::string MergeScrollProcess::formatSpriteName(int level) const { return format("merge_item_{0}", 100 + level); }

void MergeScrollProcess::initAllImgLevel() {
  for (size_t i = 0; i < _images.size(); ++i) _images[i]->setLevel(int(i) + 1);
}

void MergeScrollProcess::refreshAllProcessImgStatus() {
  for (const Ref<MergeOneProcessImg>& image : _images) image->setStatus(getTotalLevel());
}

void MergeScrollProcess::refreshProgress(bool isAnim) {
  constexpr int NoLock = -1;
  refreshScroll(isAnim);
  // Level 1 is an empty bar and the top level a full one: level 5 of 12 fills 4/11. The max keeps
  // a line of one level from dividing by zero.
  const float share = float(getTotalLevel() - 1) / float(std::max(getMaxLevel() - 1, 1));
  if (!isAnim) {
    refreshAllProcessImgStatus();
    return img_progress->setFill(share);
  }
  for (int i = 0; i < getTotalLevel(); ++i) _images[size_t(i)]->setVisible(true, true, NoLock, 0);
  fill(img_progress, share, 0.3);
}

double MergeScrollProcess::refreshScroll(bool isAnim) {
  constexpr double Seconds = 0.4;
  // With 9 on display the strip stays put below level 7; at 7 of 12 it goes to 9/12 = 0.75.
  if (getTotalLevel() < _displayCount - 2) return 0;
  const float position = std::min(float(getTotalLevel() + 2) / float(getMaxLevel()), 1.0f);
  if (isAnim) return scrollTo(scrollRect, position, Seconds), Seconds;
  scrollRect->setPosition(position);
  return 0;
}
