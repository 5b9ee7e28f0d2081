#pragma once

#include "engine/canvas/button.h"
#include "engine/canvas/image.h"
#include "engine/lifetime/world_value.h"
#include "engine/object/event.h"
#include "engine/time/routine.h"
#include "foundation/singleton.h"

/// Ads inside the world of a game: surfaces in a scene or on a canvas that show an ad when one is ready, and else a
/// picture that leads to another of the maker's games. Whoever brings the ads fills the builders and says so to the
/// controller; until then every place waits and shows what its scene has set up.
///
/// A scene gets an ad place by an `ImmersiveAdPlaceOnCanvas` or `ImmersiveAdPlace3D` on an object of its template: it
/// names the object below it that holds the picture, the one that holds ads, and a frame for each shape of them. The
/// template "GM/AdSample" shows four, and the developers' panel opens it.
namespace ZorbelStudio::ImmersiveAds {

enum class ImmersiveAdPlacement { AdPlaceCanvas1 = 1, AdPlaceCanvas2 = 2, AdPlace3D = 3, AdPlace3D2 = 4 };
enum class ImmersiveAdAspectRatio { None = 0, OneByOne = 1, SixByFive = 2 };

/// A surface on which an ad is prepared.
class ImmersiveAdBuilder : public Component {
 public:
  static inline WorldValue<float> incrementingSecondsForRecursiveAdRequest{5};
  Event<ImmersiveAdBuilder&> OnAdLoaded;
  Event<const std::string&> OnAdFailedToLoad;  ///< why

  bool IsAdReadyToShow = false;
  ImmersiveAdPlacement AdPlacementType = ImmersiveAdPlacement::AdPlaceCanvas1;
  ImmersiveAdAspectRatio aspectRatio = ImmersiveAdAspectRatio::OneByOne;
  bool useOnAndroid = true, useOnIOS = true, showAfterLoad = false;
  glm::vec3 localPosition{0}, localRotation{0};
  float localScale = 1, coolDownTimeForNewRequest = 5;
  template <class F>
  void fields(F& f) {
    f("AdPlacementType", AdPlacementType), f("aspectRatio", aspectRatio), f("useOnAndroid", useOnAndroid);
    f("useOnIOS", useOnIOS), f("showAfterLoad", showAfterLoad), f("localPosition", localPosition);
    f("localRotation", localRotation), f("localScale", localScale);
    f("coolDownTimeForNewRequest", coolDownTimeForNewRequest);
  }
  ImmersiveAdAspectRatio AspectRatio() const { return aspectRatio; }
};

/// Knows the builders. One that brings ads answers the two queries.
class ImmersiveAdController : public SingletonPersistent<ImmersiveAdController> {
 public:
  using Builders = std::vector<Ref<ImmersiveAdBuilder>>;
  bool ImmersiveInGameDisplayAdInitialized = false;

  virtual Builders GetAvailableImmersiveAdBuilders3D(ImmersiveAdPlacement) const { return {}; }
  virtual Builders GetAvailableImmersiveAdBuildersOnCanvas(ImmersiveAdPlacement) const { return {}; }

  void created() override;
  void start() override;
  void destroyed() override;

  // --- not called by this game, but open to whoever builds on it ---
  static bool IsAdsRemoved() { return false; }
  /// At once when the controller has started already.
  static void SubscribeOnInstanceCreate(std::function<void()> action);

 protected:
  Builders immersiveAdBuilders;

 private:
  static inline WorldValue<bool> _isInstanceCreated;
  static inline WorldValue<Event<>> OnInstanceCreated;
};

/// The frame for ads of one shape.
struct ImmersiveAdPlaceUnitFeature {
  Ref<Object> UnitAdHolder, UnitAdParent;  ///< the ad goes below the second
};

/// A frame for ads of two shapes, and the picture that takes its place.
class ImmersiveAdPlace : public Component {
 public:
  ImmersiveAdPlaceUnitFeature immersiveAdPlace1x1, immersiveAdPlace6x5;
  Ref<Object> staticCrossPromoHolder, immersiveAdHolder;
  ImmersiveAdPlacement requestingImmersiveAdPlacement = ImmersiveAdPlacement::AdPlaceCanvas1;
  template <class F>
  void fields(F& f) {
    constexpr Presence Maybe = Presence::WhenSet;  // a frame may have one shape alone
    f("UnitAdHolder1x1", immersiveAdPlace1x1.UnitAdHolder, Maybe);
    f("UnitAdParent1x1", immersiveAdPlace1x1.UnitAdParent, Maybe);
    f("UnitAdHolder6x5", immersiveAdPlace6x5.UnitAdHolder, Maybe);
    f("UnitAdParent6x5", immersiveAdPlace6x5.UnitAdParent, Maybe);
    f("staticCrossPromoHolder", staticCrossPromoHolder), f("immersiveAdHolder", immersiveAdHolder, Maybe);
    f("requestingImmersiveAdPlacement", requestingImmersiveAdPlacement);
  }
  void enabled() override { run(this, RequestImmersiveAdCor()); }
  void EnableCrossPromo() { showAd(false); }

  Ref<ImmersiveAdBuilder> adBuilder;  ///< the one in use
  Ref<Object> ImmersiveAdParent;      ///< where its ad goes

  // --- not called by this game, but open to whoever builds on it ---
  void EnableImmersiveAdFrame() { showAd(true); }

 protected:
  virtual ImmersiveAdController::Builders available(const ImmersiveAdController& controller) const = 0;
  virtual void tell(const std::string&) const {}

 private:
  Routine RequestImmersiveAdCor();
  void request();
  void showAd(bool ad);
};

class ImmersiveAdPlace3D : public ImmersiveAdPlace {
 protected:
  ImmersiveAdController::Builders available(const ImmersiveAdController& controller) const override {
    return controller.GetAvailableImmersiveAdBuilders3D(requestingImmersiveAdPlacement);
  }
};

class ImmersiveAdPlaceOnCanvas : public ImmersiveAdPlace {
 protected:
  ImmersiveAdController::Builders available(const ImmersiveAdController& controller) const override {
    return controller.GetAvailableImmersiveAdBuildersOnCanvas(requestingImmersiveAdPlacement);
  }
  void tell(const std::string& line) const override;
};

enum class ImmersiveCrossPromoGames { ButtonBay, KiteHill, MossMaze, ParcelPost, TeaTrain };

/// A picture of another game; a tap on it opens that game's page.
class StaticCrossPromo : public Component {
 public:
  static inline WorldValue<int> IconSelectFromRandomCount{2};
  ImmersiveCrossPromoGames crossPromoGame = ImmersiveCrossPromoGames::ButtonBay;
  bool randomizeIcon = false, isLogFirebaseEvent = false;
  template <class F>
  void fields(F& f) {
    f("crossPromoGame", crossPromoGame), f("randomizeIcon", randomizeIcon);
    f("isLogFirebaseEvent", isLogFirebaseEvent);
  }
  void created() override;
  void start() override;
  void ButtonDownload() const;

 private:
  Ref<Button> downloadButton;
  Ref<Image> crossPromoImage;
};

}  // namespace ZorbelStudio::ImmersiveAds
