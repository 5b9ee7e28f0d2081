/*
 * Draws the dark overlays of lessons and decides which taps and drags count. The controller hides
 * its masks, shows one and hands it a target; the mask keeps the target's corners in world space,
 * and RefreshMask turns them into canvas units for the material. A tap comes back through
 * OnPointerClick, which hides the mask and then calls the stored action. Show must come before
 * SetTarget or SetRect, since showing the circle closes its hole. GuideArrowMask stands apart and
 * forwards touches to what lies below it.
 */
#include "ui/guide/guide_masks.h"

#include "engine/canvas/canvas.h"
#include "engine/time/timers.h"
#include "foundation/util.h"

// --- what all masks share ---

Ref<Object> GuideMaskBase::canvas() {
  // Looked up at first use and kept; while no canvas is found, the next call tries again.
  if (!_canvas) {
    if (Canvas* found = object().getInParents<Canvas>()) _canvas = &found->object();
  }
  return _canvas;
}

glm::vec2 GuideMaskBase::WorldToCanvasPos(const Ref<Object>& canvas, glm::vec3 world) {
  return canvas ? glm::vec2(canvas->toLocal(world)) : glm::vec2(0);
}

std::shared_ptr<Material> GuideMaskBase::getMaterial() {
  if (!material) {
    // A copy of its own, so that the hole of this mask doesn't appear on other images with the
    // same material.
    material = maskImage->material ? maskImage->material->copy() : std::make_shared<Material>();
    maskImage->material = material;
  }
  return material;
}

// Without a target the mask's own rectangle serves as one. An earlier action that was not yet
// called is dropped.
void GuideMaskBase::SetTarget(const Ref<Object>& target, Action onClickTarget, bool touchToHide, bool transparentMask) {
  _onClickTarget = std::move(onClickTarget);
  _touchToHide = touchToHide;
  (target ? *target : object()).worldCorners(corners);
  RefreshMask(transparentMask);
}

void GuideMaskBase::SetRect(glm::vec3 worldPos, float width, float height, Action onClickTarget, bool touchToHide,
                            bool transparentMask) {
  _onClickTarget = std::move(onClickTarget);
  _touchToHide = touchToHide;
  // In world units, upright and at depth 0. A middle of (1, 2) with width 4 and height 2 gives the
  // corners (-1, 1), (-1, 3), (3, 3) and (3, 1), in the order that `corners` demands.
  glm::vec2 half(width / 2, height / 2), middle(worldPos);
  corners[0] = {middle - half, 0};
  corners[1] = {middle.x - half.x, middle.y + half.y, 0};
  corners[2] = {middle + half, 0};
  corners[3] = {middle.x + half.x, middle.y - half.y, 0};
  RefreshMask(transparentMask);
}

void GuideMaskBase::setTouchAnyToCallback(bool touchAnyToCallback, float closeTime) {
  _touchAnyToCallback = touchAnyToCallback;
  // Closed at first, so that a tap meant for something earlier doesn't dismiss the mask before it
  // can be read.
  _canTouchAnyToClose = false;
  after(this, closeTime, [this] { _canTouchAnyToClose = true; });
}

void GuideMaskBase::dim(bool transparent) {
  maskImage->setColour({0, 0, 0, transparent ? 0 : 240.0f / 255});
  if (canvas()) getMaterial()->setVector("_Canvas", {glm::vec2(canvas()->position()), canvas()->worldScale().x, 0});
  // The middle between two opposite corners, as the third corner's x and the second's y make the
  // upper right one: (-1, 1) and (3, 3) give (1, 2). Shapes read `targetCenter`, so `dim` has to
  // run before them.
  targetCenter = WorldToCanvasPos(canvas(), (corners[0] + glm::vec3(corners[3].x, corners[1].y, corners[0].z)) * 0.5f);
}

void GuideMaskBase::RefreshMask(bool transparent) {
  dim(transparent);
  getMaterial()->setVector("_Center", glm::vec4(targetCenter, 0, 0));
}

/// Where nothing of it can be seen, every place is as good.
bool GuideMaskBase::isInTarget(glm::vec3 worldPoint) {
  auto isInside = [](const Rectangle& area, glm::vec2 point) {
    return point.x > area.min.x && point.x < area.max.x && point.y > area.min.y && point.y < area.max.y;
  };
  // Corners 0 and 2 span the area, which therefore has to be upright on the canvas. Without a
  // canvas they both fall on the origin, the area is empty and every tap counts.
  const Rectangle target{corner(0), corner(2)}, screen = canvas() ? canvas()->rectangle() : target;
  // The two overlap if the larger lower bound lies below the smaller upper one on both axes. A
  // target from 900 to 1000 on a screen from -375 to 375 compares 900 with 375 and is out of
  // sight, so the player can't get stuck.
  const bool isSeen = glm::all(glm::lessThan(glm::max(target.min, screen.min), glm::min(target.max, screen.max)));
  return !isSeen || isInside(target, WorldToCanvasPos(canvas(), worldPoint));
}

void GuideMaskBase::OnPointerClick(const PointerEvent& event) {
  // With "touch anywhere" on, only the waiting time decides; the place and `_touchToHide` play no
  // part.
  bool counts = _touchAnyToCallback ? _canTouchAnyToClose : _touchToHide && isInTarget(event.world);
  if (!counts) return;
  Hide();
  // Taken out before it is called, so it runs once even if another tap arrives while the mask
  // fades. Hiding comes first because the action may show this mask again for the next step.
  if (Action tapped = std::exchange(_onClickTarget, nullptr)) tapped();
}

// --- shapes of the hole ---

void CircleGuideMask::RefreshMask(bool transparent) {
  GuideMaskBase::RefreshMask(transparent);
  // Half the diagonal, so the circle encloses the whole rectangle: 60 x 80 has a diagonal of 100,
  // thus 50, and 55 with the margin.
  _radius = glm::distance(corner(0), corner(2)) / 2;
  getMaterial()->setNumber("_Slider", _radius + RADIUS_COMPENSATE);
}

void CircleGuideMask::Show() {
  GuideMaskBase::Show();
  // Closed until RefreshMask opens it. A mask without a hole relies on this, as it gets no target
  // at all.
  getMaterial()->setNumber("_Slider", 0);
}

void RectGuideMask::RefreshMask(bool transparent) {
  GuideMaskBase::RefreshMask(transparent);
  // Half the lower edge and half the left edge; 60 x 80 gives 30 and 40.
  _targetOffsetX = glm::distance(corner(0), corner(3)) / 2;
  _targetOffsetY = glm::distance(corner(0), corner(1)) / 2;
  getMaterial()->setNumber("_SliderX", _targetOffsetX);
  getMaterial()->setNumber("_SliderY", _targetOffsetY);
}

void MyGuideMask::RefreshMask(bool transparent) {
  dim(transparent);
  // The hole is drawn 80 narrower than the target, 220 for a width of 300. Taps are still measured
  // by the corners and count over the full 300.
  glm::vec2 size(glm::distance(corner(0), corner(3)) - 80, glm::distance(corner(0), corner(1)));
  CreateCircleRectangleMask(targetCenter, size, 20, true);
}

void MyGuideMask::CreateCircleRectangleMask(glm::vec2 pos, glm::vec2 widthAndHeight, float raid, bool isHorizontal) {
  getMaterial()->setNumber("_MaskType", isHorizontal ? 2 : 3);
  // Position first, then the size; CreateCircleMask puts its `rad` in the third place of the same
  // value, so `_MaskType` must be set along with it.
  getMaterial()->setVector("_Origin", glm::vec4(pos, widthAndHeight));
  getMaterial()->setNumber("_Raid", raid);
}

void MyGuideMask::CreateRectangleMask(glm::vec2 pos, glm::vec2 widthAndHeight, float) {
  getMaterial()->setNumber("_MaskType", 1);
  getMaterial()->setVector("_Origin", glm::vec4(pos, widthAndHeight));
}

void MyGuideMask::CreateCircleMask(glm::vec2 pos, float rad, glm::vec2 pos1, float rad1) {
  getMaterial()->setNumber("_MaskType", 0);
  getMaterial()->setVector("_Origin", glm::vec4(pos, rad, 0));
  getMaterial()->setVector("_TopOri", glm::vec4(pos1, rad1, 0));
}

void RectGuideDragMask::SetTarget(const Ref<Object>& target, const Ref<DragHandler>& dragHandler, bool transparentMask,
                                  const std::string& dragItemTag) {
  // No action and no hiding by a tap in the target: this mask is there for the drag.
  GuideMaskBase::SetTarget(target, {}, false, transparentMask);
  _dragHandler = dragHandler;
  object().tag = dragItemTag;
}

void RectGuideDragMask::beginDrag(const PointerEvent& event) {
  // Decided once, at the start. A drag that began outside stays ignored even if it crosses the
  // target, and one that began inside goes on beyond its edge.
  _dragging = isInTarget(event.world);
  if (_dragging && _dragHandler) _dragHandler->beginDrag(event);
}
void RectGuideDragMask::drag(const PointerEvent& event) {
  if (_dragging && _dragHandler) _dragHandler->drag(event);
}
void RectGuideDragMask::endDrag(const PointerEvent& event) {
  // Resets the flag even without a handler, so the end is passed on at most once for each drag.
  if (std::exchange(_dragging, false) && _dragHandler) _dragHandler->endDrag(event);
}

// --- the overlay ---

std::vector<Ref<GuideMaskBase>> GuideMaskController::allMasks() const {
  // Init and `hideMasks` use these unchecked, so all four must be set in the template.
  return {circleMask, rectMask, rectDragMask, customMask};
}

void GuideMaskController::Init() {
  for (const Ref<GuideMaskBase>& mask : allMasks()) mask->object().setActive(false);
}

void GuideMaskController::hideMasks() {
  for (const Ref<GuideMaskBase>& mask : allMasks()) mask->Hide();
}

Ref<GuideMaskBase> GuideMaskController::showMask(MaskType maskType) {
  object().setActive(true);
  // Hiding has to come first, or it would take away the mask that is about to be shown.
  hideMasks();
  // The circle with its hole closed. Null tells both Show methods that there is no target to set,
  // so their action is not kept.
  if (maskType == MaskType::NoHole) return circleMask->Show(), nullptr;
  Ref<GuideMaskBase> mask = maskType == MaskType::CircleHole ? Ref<GuideMaskBase>(circleMask)
                            : maskType == MaskType::RectHole ? Ref<GuideMaskBase>(rectMask)
                                                             : Ref<GuideMaskBase>(customMask);
  mask->Show();
  return mask;
}

void GuideMaskController::Show(const Ref<Object>& target, MaskType maskType, Action onClickTarget, bool touchToHide,
                               bool transparentMask) {
  if (auto mask = showMask(maskType)) mask->SetTarget(target, std::move(onClickTarget), touchToHide, transparentMask);
  object().setLastSibling();
}

void GuideMaskController::Show(glm::vec3 worldPos, float width, float height, MaskType maskType, Action onClickTarget,
                               bool touchToHide, bool transparentMask) {
  if (auto mask = showMask(maskType))
    mask->SetRect(worldPos, width, height, std::move(onClickTarget), touchToHide, transparentMask);
}

void GuideMaskController::ShowDrag(const Ref<Object>& target, const Ref<DragHandler>& dragHandler, bool transparentMask,
                                   const std::string& dragItemTag) {
  object().setActive(true);
  hideMasks();
  rectDragMask->Show();
  rectDragMask->SetTarget(target, dragHandler, transparentMask, dragItemTag);
}

void GuideMaskWithTipController::Init() {
  GuideMaskController::Init();
  tipNode->setActive(false);
}

void GuideMaskWithTipController::Hide() {
  // The bubble belongs to this class alone, so it has to go separately.
  hideMasks();
  vanishSoftly(tipNode);
}

void GuideMaskWithTipController::Show(glm::vec3 worldPos, glm::vec2 rect, MaskType maskType, Action onClickTarget,
                                      glm::vec3 tipPos, const std::string& content, bool touchAnyToHide,
                                      bool transparentMask, bool showPlayerIcon) {
  if (auto mask = showMask(maskType)) {
    // A tap anywhere counts after 0.7 seconds if asked for; otherwise only one in the target does.
    mask->setTouchAnyToCallback(touchAnyToHide, 0.7f);
    mask->SetRect(worldPos, rect.x, rect.y, std::move(onClickTarget), true, transparentMask);
  }
  appearSoftly(tipNode);
  tipNode->setPosition(tipPos);
  if (Object* portrait = tipNode->find("portrait")) portrait->setActive(showPlayerIcon);
  // Room for it at the left of the text.
  Anchoring place = contentLabel->object().anchoring();
  // The upper right corner stays where it is and the lower left one is set anew. With pivot 0.5,
  // position (65, 0) and size (-150, -20) it is (-10, -10); without the portrait that gives size
  // (-20, -20) at (0, 0), with it the old values again. Repeated calls therefore don't shift the
  // text.
  glm::vec2 upper = place.position + place.size * (1.0f - place.pivot);
  glm::vec2 lower(showPlayerIcon ? 140 : 10, 10);
  place.size = upper - lower;
  place.position = lower + place.size * place.pivot;
  contentLabel->object().setAnchoring(place);
  contentLabel->setText(content);
  Util::popupAnim(tipNode);
}

// --- touches for what lies below ---

template <class Handler>
void GuideArrowMask::passOn(const PointerEvent& event, void (Handler::*call)(const PointerEvent&)) {
  for (Object* element : elementsAt(event.position)) {
    // The mask itself lies under the finger too; without this it would call itself without end.
    if (element == &object()) continue;
    if (auto* handler = element->getInParents<Handler>()) (handler->*call)(event);
  }
}

void GuideArrowMask::pressed(const PointerEvent& event) {
  // Emptied before the call, so it is told of one press only, and before anything below hears of
  // it.
  if (auto callback = std::exchange(_callback, nullptr)) callback();
  passOn<PressHandler>(event, &PressHandler::pressed);
}
void GuideArrowMask::released(const PointerEvent& event) { passOn<PressHandler>(event, &PressHandler::released); }
void GuideArrowMask::clicked(const PointerEvent& event) { passOn<ClickHandler>(event, &ClickHandler::clicked); }
