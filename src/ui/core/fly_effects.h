#pragma once

#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/text/label.h"
#include "foundation/item.h"
#include "ui/core/audio_names.h"
#include "ui/core/tips_base.h"

/// A burst of pictures that spread and then fly to a counter, one after the other. The last one tells that they have
/// arrived; when the burst is ended before, whatever its callback still owes is given then.
class BurstFlight : public UITipsBase {
 public:
  std::vector<Ref<Object>> coins;
  template <class F>
  void fields(F& f) {
    f("coins", coins);
  }

 protected:
  void fly(const std::vector<glm::vec2>& spread, float firstScale, float lastScale);
  void land(size_t index);

  glm::vec3 targetPos{0};
  std::function<void()> callback;
  float mainDelay = 0;
};

/// Coins, and how many they are worth.
class CoinFlight : public BurstFlight {
 public:
  Ref<Label> coinLabel;
  template <class F>
  void fields(F& f) {
    BurstFlight::fields(f);
    f("coinLabel", coinLabel, Presence::WhenSet);
  }

 protected:
  int coinCount = 0;
};

class CoinFlyEffectController : public CoinFlight {
 public:
  static Ref<CoinFlyEffectController> createAndPopup(int coinCount, glm::vec3 targetPos, float delay,
                                                     std::function<void()> callback, bool showLabel, float scale);
  void Open() override;

 private:
  bool _showLabel = true;
  float _scale = 1;
};

class CoinFlyEffectController2 : public CoinFlight {
 public:
  static Ref<CoinFlyEffectController2> createAndPopup(int coinCount, glm::vec3 targetPos, float delay,
                                                      std::function<void()> callback);
  void Open() override;
};

class StarFlyEffectController : public BurstFlight {
 public:
  static Ref<StarFlyEffectController> createAndPopup(glm::vec3 targetPos, float delay, std::function<void()> callback);
  void Open() override;
};

/// One icon that flies to its counter.
class ItemFlyEffectController : public UITipsBase {
 public:
  Ref<Image> itemImage;
  template <class F>
  void fields(F& f) {
    f("itemImage", itemImage);
  }
  static void createAndPopup(ItemType itemType, glm::vec3 targetPos, float delay, std::function<void()> callback);
  void Open() override;

 private:
  ItemType itemType{};
  glm::vec3 targetPos{0};
  std::function<void()> callback;
  float mainDelay = 0;
};

/// An icon takes a step back and then darts to its target, where it vanishes with sparks and a sound.
/// The sequence is the owner's, which can end it; `landed` then never runs.
Sequence dartTo(Sequence sequence, const Ref<Object>& icon, glm::vec3 target, double seconds, float endScale,
                std::function<void()> landed);

/// What a level has brought appears over an icon and leaps into it, with sparks; then `landed` runs.
void leapInto(const Ref<Object>& icon, const Ref<CanvasGroup>& gain, double delay, std::function<void()> landed,
              const char* appears = AudioNames::ItemAppear);

/// What every landing feels like: a tick in the hand and sparks, above everything unless a layer is named.
void sparkleAt(glm::vec3 worldPos, const Ref<Object>& layer = {});
