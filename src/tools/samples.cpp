/*
 * Shows the ad and service libraries at work in two separate components. The ad panel ties each of
 * its four buttons to one ad and keeps flag, object and caption in step through ToggleButton().
 * The service sample subscribes while it is enabled, and SampleMethods() starts a coroutine that
 * reports its end or its error through a task.
 */
#include "tools/samples.h"

#include "engine/object/world.h"
#include "foundation/logging.h"
#include "zorbel/api/logger_service.h"
#include "zorbel/api/player_services.h"
#include "zorbel/api/report_services.h"
#include "zorbel/api/zorbel_api.h"

void ImmersiveAdTestPanelExample::start() {
  // The Ref is captured by copy, because the list that the loop runs over is gone when a button is
  // pressed.
  for (const Ref<Feature>& feature : {oneByOneImmersiveAdCanvasFeature, sixByFiveImmersiveAdCanvasFeature,
                                      oneByOneImmersiveAd3DFeature, sixByFiveImmersiveAd3DFeature})
    feature->ImmersiveAdButton->onClick.add([this, feature] { ToggleButton(*feature); });
  for (const Ref<Feature>& feature : {oneByOneImmersiveAd3DFeature, sixByFiveImmersiveAd3DFeature})
    feature->ImmersiveAdObject->setParent(&world().root(), false);  // off the canvas, into the scene
}

// start() moved these two ads to the world's root, so they would outlive the panel if they were
// not destroyed here.
void ImmersiveAdTestPanelExample::destroyed() {
  for (const Ref<Feature>& feature : {oneByOneImmersiveAd3DFeature, sixByFiveImmersiveAd3DFeature}) {
    if (feature) destroy(feature->ImmersiveAdObject);
  }
}

// The flag decides, not the object's real state, so both must agree at first: from false, the
// first press shows the ad and offers "HIDE AD".
void ImmersiveAdTestPanelExample::ToggleButton(Feature& feature) {
  feature.ImmersiveAdShowing = !feature.ImmersiveAdShowing;
  feature.ImmersiveAdObject->setActive(feature.ImmersiveAdShowing);
  feature.ImmersiveAdButtonText->setText(feature.ImmersiveAdShowing ? "HIDE AD" : "SHOW AD");
}

namespace Zorbel::Api::Demo {

using Core::ZorbelApi;

void SampleZorbelApi::enabled() {
  _authenticated = ZorbelApi::AuthenticationService().SubscribeAuthenticated(&HandleAuthenticated);
  _updated = ZorbelApi::ProfileService().ProfileUpdated.add(
      [](const auto& profile) { Logging::LogFormat("Profile updated: {0}", profile.ToString()); });
}

void SampleZorbelApi::disabled() {
  ZorbelApi::AuthenticationService().UnsubscribeAuthenticated(_authenticated);
  ZorbelApi::ProfileService().ProfileUpdated.remove(_updated);
}

void SampleZorbelApi::HandleAuthenticated() { Logging::Log("Player authenticated!"); }

namespace {

// The task comes by value, since the local one in SampleMethods() is gone once the coroutine
// resumes after its wait.
Routine callEachService(Task<void> result) {
  try {
    ZorbelApi::PurchaseService().SendPurchaseToServer({}, [] { return 4; }, [] { return false; });
    ZorbelApi::ProgressService().SendLevelCompleteEventAsync(11);
    auto tag = co_await ZorbelApi::LoggerService().GetUserTag();
    Logging::LogFormat("User Tag is : {0}", tag ? tag->ToString() : "");
    ZorbelApi::LoggerService().SetUserTag("sample", "");
  } catch (...) {
    // Leaves here, so that a failed task is not also set as done.
    co_return result.fail(std::current_exception());
  }
  result.set();
}

}  // namespace

Task<void> SampleZorbelApi::SampleMethods() {
  Task<void> result;
  run(callEachService(result));
  return result;
}

}  // namespace Zorbel::Api::Demo
