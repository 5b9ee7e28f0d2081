/*
 * Flies a chest in, opens it and lets the rewards leap out, as a chain of stages from Flying to
 * Collecting. Timers and tweens move it on, except for two taps that reach `onClickCollect`: one
 * opens the chest, unless it opens by itself, and one collects. `fill` must run before `Open`,
 * because the flight starts at `_from`.
 */
#include "ui/widgets/chest_popup.h"

#include "assets/locale_manager.h"
#include "engine/time/timers.h"
#include "foundation/device_helper.h"
#include "foundation/util.h"
#include "ui/core/audio_manager.h"

void ChestPopup::fill(Arguments arguments) {
  _from = arguments.from;
  _opensByItself = arguments.opensByItself;
  arguments.shown.empty() ? take(arguments.owed) : take(arguments.owed, std::move(arguments.shown));
  setCloseCallback(std::move(arguments.closed));
}

void ChestPopup::Open() {
  RewardPopup::Open();
  fly();
}

void ChestPopup::trigger(const char* clip) {
  if (auto* animator = boxNode->get<Animator>()) animator->trigger(clip);
}

void ChestPopup::fly() {
  // The full size is read before the box shrinks to a fifth of it, as it is what the box grows
  // back to.
  glm::vec3 landing = dropNoe->position(), size = boxNode->localScale();
  // The top of the arc lies halfway across and 1.5 above the higher end: from (-2, -3) to (0, 0)
  // it is (-1, 1.5).
  glm::vec3 crest{(_from.x + landing.x) / 2, std::max(_from.y, landing.y) + 1.5f, 0};
  tipsLabel->object().setLocalScale(0);
  boxNode->setPosition(_from);
  boxNode->setLocalScale(0.2f * size);
  AudioManager::Instance().playEffectSound(AudioNames::ChestFly);
  CreateSequence()
      .append(moveAlong(boxNode, landing, crest, crest, 0.5).ease(sineOut))
      .join(scale(boxNode, size, 0.5))
      .wait(0.1)
      .call([this] {
        // Until now, 0.6 seconds after the start, taps do nothing.
        _stage = Stage::Waiting;
        DeviceHelper::Instance()->lightVibrate();
        if (_opensByItself) return openBox();
        trigger("idle");
        tipsLabel->setText(LocaleManager::L(EnumTextKey::tap_to_open));
        Util::popupAnim(&tipsLabel->object());
      });
  if (!titleNode) return;
  titleNode->setLocalScale(0);
  after(this, 0.5, [this] { Util::popupAnim(titleNode); });
}

void ChestPopup::onClickCollect() {
  if (_stage == Stage::Waiting) openBox();
  // `openBox` has just set Opening, so the tap that opens the chest stops here and can't collect
  // as well.
  if (_stage != Stage::Spilled) return;
  _stage = Stage::Collecting;
  collect();
}

void ChestPopup::openBox() {
  _stage = Stage::Opening;
  trigger("open");
  scale(&tipsLabel->object(), 0, 0.15);
  after(this, 0.42, [this] {
    AudioManager::Instance().playEffectSound(AudioNames::ChestOpen);
    DeviceHelper::Instance()->lightVibrate();
    spill();
  });
}

// An override must lead to `readyToClaim` too, or the stage stays at Opening and no tap collects.
void ChestPopup::spill() {
  _rewardItems = layOutRewards(*rewardNode, storeItems);
  for (const auto& reward : _rewardItems) {
    Ref<Object> icon = &reward->object();
    // The layout has already put the icon in its final place; that is noted before the icon jumps
    // to the chest, and is where it flies back to.
    glm::vec3 place = icon->localPosition(), size = icon->localScale();
    icon->setPosition(dropNoe->position());
    icon->setLocalScale(0);
    scale(icon, size, 0.35);
    moveLocal(icon, place, 0.35);
  }
  after(this, 0.35, [this] { readyToClaim(); });
}

void ChestPopup::readyToClaim() {
  _stage = Stage::Spilled;
  tipsLabel->setText(LocaleManager::L(EnumTextKey::common_tap_to_claim));
  Util::popupAnim(&tipsLabel->object());
}
