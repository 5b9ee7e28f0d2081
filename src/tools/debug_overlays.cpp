/*
 * Shows developers the frame rate, the difficulty of each colour, a test flight along a curve and
 * a ray sensor. showDeveloperTools() puts two overlays above the game. The analysis overlay is
 * driven by events: it takes its totals from the first values after it is enabled and then follows
 * the pieces that go. The sensor works only when pulse() is called, and its readers see the result
 * of the latest pulse.
 */
#include "tools/debug_overlays.h"

#include <cmath>

#include "assets/res_manager.h"
#include "engine/log/log.h"
#include "engine/time/clock.h"
#include "engine/time/timers.h"
#include "foundation/event_manager.h"
#include "foundation/logging.h"
#include "puzzle/part.h"
#include "puzzle/screw.h"
#include "puzzle/screw_game.h"
#include "ui/core/ui_manager.h"

void showDeveloperTools() {
  gameLog().setLowestShown(Severity::Information);  // players' logs tell errors alone
  Object& place = *UIManager::Instance()->_debugNode;
  place.setActive(true);
  for (const char* name : {"BoxAnalysis", "DebugControl"}) {
    if (auto overlay = ResManager::Instance()->LoadScenePrefab("GM", name)) instantiate(*overlay, &place);
  }
}

// --- the frame rate ---

std::string DebugButton::rateText(double frameSeconds) {
  // A frame of 0.0167 seconds gives 59.9 and is shown as 60. The argument must not be zero;
  // update() returns early in that case.
  return format("FPS:{0}", int(std::nearbyint(1 / frameSeconds)));
}

void DebugButton::update() {
  double seconds = gameClock().unscaledFrameTime();
  if (seconds <= 0) return;
  float rate = float(1 / seconds);
  // The exchange keeps the new rate and compares it with the old one, so the label is left alone
  // while the rate stands still.
  if (std::exchange(_currentFPS, rate) != rate) fpsLabel->setText(rateText(seconds));
}

void DebugButton::onClick() { UIManager::Instance()->ShowDebugPanel(); }

// --- the colours ---

const std::array<const char*, 12> BoxAnalysisScript::ColorHex = {"#ff2d00", "#ff9600", "#ffcc00", "#00e60b",
                                                                 "#00dbff", "#0095ff", "#af3dff", "#F1F1F1",
                                                                 "#ff48ea", "#9d510e", "#8b82ff", "#72583c"};

void BoxAnalysisScript::created() {
  EventManager& events = EventManager::Instance();
  events.AddListener(EventKeys::DebugShowHideAnalysis, this, &BoxAnalysisScript::showAsWished);
  events.AddListener(EventKeys::PreferenceValueComplete, this, &BoxAnalysisScript::onValues);
  events.AddListener(EventKeys::BlockInvalid, this, &BoxAnalysisScript::onBlockGone);
  // Sets the starting state from the shared flag, since no event has come yet.
  showAsWished();
}

void BoxAnalysisScript::showAsWished() { object().setActive(ScrewGame::isUseAnalysis); }

// Clears the count and makes the next onValues() take the totals again.
void BoxAnalysisScript::enabled() { _clearBlocks = 0, _isFirst = true; }

void BoxAnalysisScript::onValues() {
  const ScrewGame& game = *ScrewGame::Instance();
  // The totals are counted once and kept, so they don't shrink as pieces leave the level.
  if (std::exchange(_isFirst, false)) {
    _allBlocks = int(game.levelNode->allBelow<PartInterface>().size());
    auto screws = float(game.levelNode->allBelow<Screw>().size());
    // 100 screws on 30 pieces show as 3.33, cut to two decimals; a level without pieces shows 0
    // instead of dividing by zero.
    _averageBlocks = _allBlocks == 0 ? 0 : std::floor(screws / float(_allBlocks) * 100) / 100;
  }
  const auto& cells = object().find("cells")->children();
  // Colours count from 1 and cells from 0, so cell 0 shows ScrewColor(1) with ColorHex[0]. The
  // smaller size bounds the loop, and a colour without an open record gets an empty text.
  for (size_t i = 0; i < std::min(cells.size(), ColorHex.size()); ++i) {
    const auto colour = ScrewColor(i + 1);
    cells[i]->find("Image")->get<Image>()->setColour(Colour::fromText(ColorHex[i]));
    cells[i]->find("text_color")->get<Label>()->setText(nameOf(colour));
    const auto& open = game.play().preferences().boxPreferenceVoList;
    auto record = std::ranges::find(open, colour, &BoxPreferenceVo::Color);
    cells[i]
        ->find("text_value")
        ->get<Label>()
        ->setText(record == open.end() ? "" : std::to_string(record->DifficultyValue));
  }
  refreshBlocks();
}

void BoxAnalysisScript::onBlockGone() {
  ++_clearBlocks;
  refreshBlocks();
}

void BoxAnalysisScript::refreshBlocks() {
  auto show = [&](const char* name, const std::string& text) {
    object().find("blocks")->find(name)->get<Label>()->setText(text);
  };
  show("text_allblock", format("all:{0}", _allBlocks));
  show("text_averageblock", format("average:{0}", _averageBlocks));
  show("text_clearblock", format("clear:{0}", _clearBlocks));
}

// --- the curve ---

void BezierCurvePanel::onDraw() {
  constexpr double Seconds = 20;
  // An earlier flight must end first, or two would move the same node at once.
  _flight.kill();
  moveNode->setPosition(starNode->position());
  _flight = moveAlong(moveNode, endNode->position(), c1Node->position(), c2Node->position(), Seconds);
}

void BezierCurvePanel::OnClose() { destroy(Ref(&object())); }

void BezierCurvePanel::beginDrag(const PointerEvent& event) {
  // Anything without the tag leaves dragFlag false, so the drag() calls that follow do nothing.
  if (!event.element || event.element->tag != "dragItem") return;
  dragGo = event.element;
  dragFlag = true;
}
void BezierCurvePanel::drag(const PointerEvent& event) {
  if (dragFlag && dragGo) dragGo->setPosition(event.world);
}
void BezierCurvePanel::endDrag(const PointerEvent&) { dragGo = nullptr, dragFlag = false; }

// --- the sensor ---

void RaySensor::pulse() {
  _signals.clear();
  // The direction is relative to the object and turns with it. Normalizing keeps its size from
  // mattering; length alone sets the reach.
  glm::vec3 way = object().rotation() * glm::normalize(direction);
  // With length 6, a hit at distance 1.5 has strength 0.75. strongestSignal() takes the front
  // entry, so it relies on hits arriving nearest first.
  for (const RayHit& hit : castRayThrough({object().position(), way}, length, AllLayers))
    _signals.push_back({hit.object, 1 - hit.distance / length});
  // Listeners are told after the list is complete, so they can read signals() in full. They must
  // not pulse this sensor again, as that would clear the list being walked.
  for (const Signal& signal : _signals) onDetection(signal);
}

std::vector<Ref<Object>> RaySensor::detectedColliders() const {
  std::vector<Ref<Object>> objects;
  for (const Signal& signal : _signals) objects.push_back(signal.object);
  return objects;
}

void TestScript::start() {
  after(this, 2, [this] {
    object().get<RaySensor>()->pulse();
    onChange();
    Logging::Log("over");
  });
}

void TestScript::getOppositeEnemy() {
  auto* sensor = object().get<RaySensor>();
  sensor->direction = {0, 0, -1};
  // The sensor keeps this listener, perhaps longer than the script lives, hence the checked Ref
  // instead of a bare this.
  sensor->onDetection.add([self = Ref(this)](const RaySensor::Signal&) {
    if (self) self->onChange();
  });
}

/// It only reads: what comes of it is seen in a debugger.
void TestScript::onChange() {
  const auto* sensor = object().get<RaySensor>();
  [[maybe_unused]] auto signals = sensor->signals();
  [[maybe_unused]] auto colliders = sensor->detectedColliders();
  [[maybe_unused]] auto strongest = sensor->strongestSignal();
  [[maybe_unused]] auto detection = sensor->strongestDetection();
}
