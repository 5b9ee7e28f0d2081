/*
 * Fills the ad places of a scene with an ad surface that is ready, or else a picture of another
 * game. An enabled place waits in a routine until the controller says the ads are initialized,
 * puts the picture up, then takes the first ready builder its subclass offers. That choice sets
 * the frame and the parent for the ad; EnableImmersiveAdFrame is what swaps the picture for the
 * ads.
 */
#include "zorbel/ads/immersive_ads.h"

#include "assets/res_manager.h"
#include "foundation/logging.h"
#include "foundation/util.h"
#include "services/device_services.h"

namespace ZorbelStudio::ImmersiveAds {

// --- the controller ---

void ImmersiveAdController::created() {
  SingletonPersistent::created();
  for (ImmersiveAdBuilder* builder : object().allBelow<ImmersiveAdBuilder>(true))
    immersiveAdBuilders.push_back(builder);
}

void ImmersiveAdController::start() {
  // Set before the event is raised, so an action that subscribes while the event runs is called at
  // once and not added to it.
  _isInstanceCreated = true;
  OnInstanceCreated();
}

void ImmersiveAdController::destroyed() {
  // Flag and event are static and outlive this object; after the reset, new subscribers wait for
  // the next controller's start.
  _isInstanceCreated = false;
  OnInstanceCreated.clear();
}

void ImmersiveAdController::SubscribeOnInstanceCreate(std::function<void()> action) {
  _isInstanceCreated ? action() : void(OnInstanceCreated.add(std::move(action)));
}

// --- places ---

namespace {

/// A scene need not have every part of a place.
void show(const Ref<Object>& part, bool isShown) {
  if (part) part->setActive(isShown);
}

}  // namespace

Routine ImmersiveAdPlace::RequestImmersiveAdCor() {
  co_await until([] { return ImmersiveAdController::Instance()->ImmersiveInGameDisplayAdInitialized; });
  EnableCrossPromo();
  request();
}

void ImmersiveAdPlace::request() {
  const ImmersiveAdController::Builders builders = available(*ImmersiveAdController::Instance());
  for (size_t i = 0; i < builders.size(); ++i) {
    tell("Trying to show ImmersiveAdBuilder : " + std::to_string(i));
    tell(std::to_string(i) + (builders[i]->IsAdReadyToShow ? " : ready to show!!!" : " : NOT READY!!!"));
    // The list's order is the preference: with ready flags no, yes, yes, builder 1 is taken and
    // builder 2 is not looked at.
    if (!builders[i]->IsAdReadyToShow) continue;
    adBuilder = builders[i];
    const bool isWide = adBuilder->AspectRatio() == ImmersiveAdAspectRatio::SixByFive;
    show(immersiveAdPlace1x1.UnitAdHolder, !isWide);
    show(immersiveAdPlace6x5.UnitAdHolder, isWide);
    ImmersiveAdParent = (isWide ? immersiveAdPlace6x5 : immersiveAdPlace1x1).UnitAdParent;
    return;
  }
  tell("NO FILL! CROSS PROMO WILL BE SHOWN");
  EnableCrossPromo();
}

void ImmersiveAdPlace::showAd(bool ad) {
  show(staticCrossPromoHolder, !ad);
  show(immersiveAdHolder, ad);
}

void ImmersiveAdPlaceOnCanvas::tell(const std::string& line) const { Logging::Log(line); }

// --- the maker's other games ---

namespace {

struct PromotedGame {
  const char* link;
  const char* event;
  const char* picture;  ///< with variants that end in 1 and 2
};
// Indexed by ImmersiveCrossPromoGames, so the order must be that of the enum: KiteHill is 1 and
// finds kite_hill.
constexpr PromotedGame Games[] = {
    {"https://larkvane.example/go/button-bay", "c_immersiveads_crosspromo_button_bay", "button_bay"},
    {"https://larkvane.example/go/kite-hill", "c_immersiveads_crosspromo_kite_hill", "kite_hill"},
    {"https://larkvane.example/go/moss-maze", "c_immersiveads_crosspromo_moss_maze", "moss_maze"},
    {"https://larkvane.example/go/parcel-post", "c_immersiveads_crosspromo_parcel_post", "parcel_post"},
    {"https://larkvane.example/go/tea-train", "c_immersiveads_crosspromo_tea_train", "tea_train"},
};

}  // namespace

void StaticCrossPromo::created() {
  downloadButton = object().get<Button>();
  crossPromoImage = object().get<Image>();
}

void StaticCrossPromo::start() {
  std::string picture = Games[size_t(crossPromoGame)].picture;
  // A count of 2 gives the bounds 1 and 3; as the variants end in 1 and 2, this relies on the
  // upper bound being left out.
  if (randomizeIcon) picture += std::to_string(Util::getRandomNum(1, IconSelectFromRandomCount + 1));
  if (auto atlas = ResManager::Instance()->loadCommonAtlas("crosspromo_atlas"))
    crossPromoImage->setSprite(atlas->find(picture));
  downloadButton->onClick.add([this] { ButtonDownload(); });
}

void StaticCrossPromo::ButtonDownload() const { deviceServices().openLink(Games[size_t(crossPromoGame)].link); }

}  // namespace ZorbelStudio::ImmersiveAds
