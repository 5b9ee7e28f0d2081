/*
 * Checks that a place for immersive ads stays as it was until a controller offers a builder that
 * is ready, and then takes on that builder's shape. The fixture creates an inactive place whose
 * parts are separate objects, and the test creates its ads just as inactive, so both sides are
 * wired up before they are switched on. After that the world moves only through step, and the test
 * looks at the holders between the steps.
 */
#include "zorbel/ads/immersive_ads.h"

#include "engine/object/component_class.h"
#include "engine/object/world.h"
#include "services/device_services.h"
#include "test_world.h"

using namespace ZorbelStudio::ImmersiveAds;

namespace {

/// Brings ads to the builders that lie below it.
class FilledController : public ImmersiveAdController {
 public:
  Builders GetAvailableImmersiveAdBuildersOnCanvas(ImmersiveAdPlacement) const override { return immersiveAdBuilders; }
};

class ImmersiveAdsTest : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    Object& place = world().create("place");
    place.setActive(false);
    canvas = &place.add<ImmersiveAdPlaceOnCanvas>();
    auto &square = canvas->immersiveAdPlace1x1, &wide = canvas->immersiveAdPlace6x5;
    for (Ref<Object>* part : {&square.UnitAdHolder, &square.UnitAdParent, &wide.UnitAdHolder, &wide.UnitAdParent,
                              &canvas->staticCrossPromoHolder, &canvas->immersiveAdHolder})
      *part = &world().create("part", &place);
  }
  Ref<ImmersiveAdPlaceOnCanvas> canvas;
};

}  // namespace

TEST_F(ImmersiveAdsTest, APlaceWaitsForWhoeverBringsAdsAndTakesTheFirstThatIsReady) {
  Object& ads = world().create("ads");
  ads.setActive(false);
  for (auto shape : {ImmersiveAdAspectRatio::OneByOne, ImmersiveAdAspectRatio::SixByFive})
    world().create("builder", &ads).add<ImmersiveAdBuilder>().aspectRatio = shape;
  auto& controller = ads.add<FilledController>();
  int created = 0;
  // One subscription comes before the controller is switched on and a second one after it. Both
  // callbacks must run, which makes created 2: a late subscriber still hears of the instance that
  // exists.
  ImmersiveAdController::SubscribeOnInstanceCreate([&] { ++created; });
  ads.setActive(true);
  canvas->object().setActive(true);
  step(5);
  ImmersiveAdController::SubscribeOnInstanceCreate([&] { ++created; });
  EXPECT_EQ(created, 2);
  EXPECT_TRUE(canvas->immersiveAdHolder->isActive() && canvas->staticCrossPromoHolder->isActive()) << "as they were";

  // Child 1 is the 6x5 builder, because the builders were created in the order 1x1, 6x5. With only
  // that one ready, the place has to choose the 6x5 parent and switch off the 1x1 holder.
  ads.child(1)->get<ImmersiveAdBuilder>()->IsAdReadyToShow = true;
  controller.ImmersiveInGameDisplayAdInitialized = true;
  step(3);
  EXPECT_EQ(canvas->ImmersiveAdParent, canvas->immersiveAdPlace6x5.UnitAdParent);
  EXPECT_FALSE(canvas->immersiveAdPlace1x1.UnitAdHolder->isActive());
  EXPECT_TRUE(canvas->staticCrossPromoHolder->isActive()) << "until the ad's frame is shown";
  canvas->EnableImmersiveAdFrame();
  EXPECT_TRUE(canvas->immersiveAdHolder->isActive() && !canvas->staticCrossPromoHolder->isActive());
}
