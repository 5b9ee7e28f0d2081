/*
 * Builds a stack of layers, puts screens on them and keeps account of what is open. LoadUI asks
 * `reusable`, then `instantiateTemplate`, then `takeIn`; after that come the screen's Init, the
 * caller's arguments and Open, and for a popup `finishOpening`, which lays a mask below it.
 * `_uiDict` lists the instances by class, and the name given there is also the key in `_maskDict`.
 * A popup that goes has to pass OnBeginClosePopup before OnUIClosed, since its mask is found
 * through the entry that the latter may remove.
 */
#include "ui/core/ui_manager.h"

#include "assets/res_manager.h"
#include "engine/canvas/button.h"
#include "engine/log/log.h"
#include "engine/object/world.h"
#include "foundation/device_helper.h"
#include "foundation/event_params.h"
#include "foundation/ui_util.h"
#include "foundation/view_extension_methods.h"
#include "ui/core/audio_manager.h"
#include "ui/core/banner_area.h"
#include "ui/core/notices.h"
#include "ui/guide/ui_guider.h"

// --- keeping touches away ---

void InteractMaskController::Mask(bool mask) {
  // Requests are counted, so two callers can lock at once: true, true, false leaves 1 and touches
  // stay blocked. A release without a request stops at 0 and cannot eat up a later lock.
  _refCnt = std::max(0, _refCnt + (mask ? 1 : -1));
  object().setActive(_refCnt > 0);
}

// --- the open screens of one class ---

void UIInstanceInfo::Add(const std::string& className, UIBase& instance) {
  // The number follows the newest instance, not the count: with 000 closed and 001 still open the
  // next is 002, so it doesn't clash with 001. An empty list starts at 000 again.
  int number = 0;
  if (const UIBase* newest = GetLast()) {
    const std::string& name = newest->object().name;
    // Reads the last three characters back as digits, so an instance must keep the name it got
    // here. The minimum keeps the start from falling below zero for a shorter name.
    number = std::atoi(name.substr(name.size() - std::min<size_t>(3, name.size())).c_str()) + 1;
  }
  type = className;
  instances.push_back(&instance);
  instance.object().name = fmt::format("{}{:03}", className, number);
}

// Compares by identity, not by name. The result tells OnUIClosed whether this was the right class.
bool UIInstanceInfo::Remove(const UIBase& instance) {
  for (size_t i = instances.size(); i-- > 0;) {
    if (instances[i].get() != &instance) continue;
    instances.erase(instances.begin() + std::ptrdiff_t(i));
    return true;
  }
  return false;
}

// An empty string means "not listed here"; `entryOf` finds the class of a screen by that.
std::string UIInstanceInfo::GetInstanceName(const UIBase& instance) const {
  bool registered = std::ranges::any_of(instances, [&](const Ref<UIBase>& one) { return one.get() == &instance; });
  return registered ? instance.object().name : std::string();
}

void UIInstanceInfo::CloseAll() {
  // Goes over a copy: a Close that reaches OnUIClosed erases from `instances`, and with the last
  // one even the map entry that holds this struct.
  for (const Ref<UIBase>& instance : std::vector(instances)) {
    if (instance) instance->Close();
  }
}

// --- the manager ---

void UIManager::created() {
  Init();
  SingletonPersistent::created();
}

/// The layers, from the lowest to the highest, and the lock above all of them.
void UIManager::Init() {
  if (!object().isRectangle()) {
    object().setAnchoring({.min = {0, 0}, .max = {1, 1}});
    object().add<Canvas>();
  }
  // The order of these calls is the order of the stack, as later siblings lie above earlier ones.
  // A new layer belongs where it should be drawn.
  _sceneNode = &createLayer("scene");
  _panelNode = &createLayer("panel");
  _popupNode = &createLayer("popup");
  _highestPopupNode = &createLayer("highestPopup");
  _netHighestPopupNode = &createLayer("netHighestPopup");
  _tipsNode = &createLayer("tips");
  _maskNode = &createLayer("mask");
  _guideNode = &createLayer("guide");
  _netNode = &createLayer("net");

  Object& lock = createLayer("interactMask");
  Image& surface = lock.add<Image>();
  // Invisible yet hit by touches: the clear image catches what would otherwise reach the layers
  // below.
  surface.setColour({0, 0, 0, 0});
  surface.takesHits = true;
  interactMask = &lock.add<InteractMaskController>();
  // Matches the counter, which starts at 0.
  lock.setActive(false);

  _debugNode = &createLayer("debug");  // developers also reach it through the lock
  _debugNode->setActive(false);
}

Object& UIManager::createLayer(const char* name) {
  Object& layer = world().create(name, &object());
  layer.setAnchoring({.min = {0, 0}, .max = {1, 1}});
  return layer;
}

Object* UIManager::layerNode(UILayer layer) const {
  // Indexed by the value of UILayer, so both must keep the same order, and a new layer needs its
  // node at the same place here. None means the manager's own object.
  const Ref<Object>* nodes[] = {&_sceneNode,           &_panelNode, &_popupNode, &_highestPopupNode,
                                &_netHighestPopupNode, &_tipsNode,  &_maskNode,  &_guideNode};
  return layer == UILayer::None ? &object() : nodes[size_t(layer)]->get();
}

// A permanent screen stays in `_uiDict` after closing, so LoadUI can hand it out again without a
// second `takeIn` or Init. Looking at the first instance is enough, because once that one is
// permanent no second gets made.
UIBase* UIManager::reusable(std::type_index type) const {
  auto found = _uiDict.find(type);
  UIBase* first = found == _uiDict.end() ? nullptr : found->second.GetFirst();
  return first && first->IsPermanent ? first : nullptr;
}

// Null both for a class without a path and for a template that didn't load; LoadUI then gives up.
// The new object hangs directly under the manager until `takeIn` moves it, and `loader` goes back
// to the caller to be stored with the screen.
Object* UIManager::instantiateTemplate(const std::string& className, UILoader& loader) {
  const std::string* path = UIPathHelper::GetUIPath(className);
  if (!path) return logWarning("{} has no template", className), nullptr;
  loader = UILoader::Create(className, ResManager::Instance()->LoadUI(*path));
  return loader.PrefabObj ? &instantiate(*loader.PrefabObj, &object()) : nullptr;
}

void UIManager::takeIn(UIBase& ui, std::type_index type, const std::string& className, UILoader loader) {
  _uiDict[type].Add(className, ui);
  if (ui.layer() != UILayer::None) ui.object().setParent(layerNode(ui.layer()));
  // Runs before the screen's Init, so buttons that are created there or later have to be given
  // their sound separately.
  AddButtonClickSound(ui.object());
  ui.SetUILoader(std::move(loader));
}

/// Each stands under the class by which it was asked for, which may be a base of its own.
static auto entryOf(const UIBase& ui, auto& open) {
  return std::ranges::find_if(open, [&](const auto& entry) { return !entry.second.GetInstanceName(ui).empty(); });
}

void UIManager::OnUIClosed(UIBase& ui, bool isPermanent) {
  // The test itself removes: the search stops at the first class that held the screen. For a
  // permanent one it fails everywhere, and the entry stays for `reusable`.
  auto entry = std::ranges::find_if(_uiDict, [&](auto& open) { return !isPermanent && open.second.Remove(ui); });
  if (entry == _uiDict.end()) return;
  // ExistsUI only asks whether the entry is there, so an empty one must not remain. With two
  // notices open, the first to close leaves it and the second takes it away.
  if (entry->second.InstanceCount() == 0) _uiDict.erase(entry);
}

// --- popups ---

void UIManager::finishOpening(UIPopupBase& popup) {
  // Called after Open, when the popup may already be gone from the list.
  auto entry = entryOf(popup, _uiDict);
  // One that has closed itself while it opened would leave its darkness behind.
  if (entry == _uiDict.end() || popup.isClosing()) return;
  Ref<UIPopupMaskController> mask = AddMask(entry->second.GetInstanceName(popup), popup.layer());
  // The mask was just added above the popup. Moving the popup to the end puts the mask directly
  // beneath it and above its older neighbours.
  popup.object().setLastSibling();
  popup.SetMask(mask);
}

// Loads the prefab once and keeps it. Without it there is no mask, and the popup gets null.
Ref<UIPopupMaskController> UIManager::AddMask(const std::string& uiName, UILayer layer) {
  if (!maskPrefab) maskPrefab = ResManager::Instance()->LoadScenePrefab("Common", "PopupMask");
  if (!maskPrefab) return nullptr;
  Object& mask = instantiate(*maskPrefab, layerNode(layer));
  mask.name = uiName + "_Mask";
  return _maskDict[uiName] = mask.get<UIPopupMaskController>();
}

// The entry goes before the mask starts to hide, so a second call for the same name does nothing.
void UIManager::RemoveMask(const std::string& uiName, bool isAwaited) {
  auto found = _maskDict.find(uiName);
  if (found == _maskDict.end()) return;
  Ref<UIPopupMaskController> mask = found->second;
  _maskDict.erase(found);
  if (mask) mask->Hide(false, isAwaited);
}

// Needs the popup to be still listed, for its name leads to the mask.
void UIManager::OnBeginClosePopup(UIPopupBase& popup) {
  if (auto entry = entryOf(popup, _uiDict); entry != _uiDict.end())
    RemoveMask(entry->second.GetInstanceName(popup), popup.isAwaited());
  closeBubbles();
}

void UIManager::onOpenPopupUI() {
  // `_opened` only grows, while the other number falls again in onClosePopupUI.
  ++_opened;
  changePopupCount(_popUpCount + 1);
  closeBubbles();
}

/// A bubble explains something on one page. Above another, or left alone, it would take a tap that is not for it.
void UIManager::closeBubbles() {
  const Ref<UIPopupBase> front = frontPopup();
  for (UITipsBase* tip : _tipsNode->allBelow<UITipsBase>()) {
    if (tip->waitsForTap() && tip->page() != front) tip->Close();
  }
}

// Searches from the highest layer down and in each from the last child back, because the last is
// drawn on top. Masks among the children have no UIPopupBase and are passed over. Null if no popup
// is open.
Ref<UIPopupBase> UIManager::frontPopup() const {
  for (const Ref<Object>& layer : {_netHighestPopupNode, _highestPopupNode, _popupNode}) {
    for (size_t i = layer->children().size(); i-- > 0;) {
      if (auto* popup = layer->child(i)->get<UIPopupBase>(); popup && !popup->isClosing()) return popup;
    }
  }
  return nullptr;
}

void UIManager::changePopupCount(int count) {
  // Stored before the event goes out, so a listener that calls getPopupCount gets the new number.
  _popUpCount = count;
  UIPopupCountChangedEvent change;
  change.count = count;
  EventManager::Instance().TriggerEvent(EventKeys::UIPopupCountChangedEvent, change);
}

// --- touches ---

void UIManager::ForbidInteract(bool forbid) {
  if (interactMask) interactMask->Mask(forbid);
}

bool UIManager::canTouchPanel() const {
  return !(interactMask && interactMask->isForbidTouch()) && _popUpCount <= 0 && !UIGuider::Instance().inGuide;
}

// Adds listeners to what exists at this moment. A permanent screen that is reused skips `takeIn`
// and so doesn't click twice.
void UIManager::AddButtonClickSound(Object& target) {
  for (Button* button : target.allBelow<Button>())
    button->onClick.add([] { AudioManager::Instance().playButtonSound(); });
  for (Toggle* toggle : target.allBelow<Toggle>()) {
    toggle->onChanged.add([](bool on) {
      // Only switching on is heard: when one toggle goes on and another off, there is one click,
      // not two.
      if (on) AudioManager::Instance().playButtonSound();
    });
  }
}

// Covers the whole world, not just the manager's layers, but no button that is made afterwards.
void UIManager::GetAllButtonAddListener(const std::function<void()>& btnAction) {
  for (Button* button : world().root().allBelow<Button>(true)) button->onClick.add(btnAction);
}

// --- what lies above everything ---

void UIManager::AttachSubNode() {
  auto waiting = ResManager::Instance()->LoadScenePrefab("Common", "NetWaiting");
  // Without the prefab getNetWaitingController keeps returning null.
  if (!waiting) return;
  Object& node = instantiate(*waiting, _netNode.get());
  netWaitController = node.get<NetWaitingController>();
  node.setActive(false);
}

float UIManager::getScreenBottomPos() const {
  DeviceHelper& device = *DeviceHelper::Instance();
  // Banner and safe area overlap at the lower edge, so the larger counts, not the sum. On a height
  // of 1600 with a banner of 100 and an inset of 40 this gives 100 - 800 = -700, measured from the
  // middle, before scaling.
  float covered = std::max(device.getSafeAreaOffset(0).y, BannerArea::uiHeight());
  return (covered - device.getUIScreenSize().y / 2) * Canvas::worldScale();
}

float UIManager::getScreenTopPos() const {
  DeviceHelper& device = *DeviceHelper::Instance();
  // The offset is added, so it lowers the edge when negative: 800 and -60 give 740.
  return (device.getUIScreenSize().y / 2 + device.getSafeAreaOffset(1).y) * Canvas::worldScale();
}

void UIManager::showDebugPanel(const char* name) {
  _debugNode->setActive(true);
  if (auto panel = ResManager::Instance()->LoadScenePrefab("GM", name))
    ViewExtensionMethods::Reset(instantiate(*panel, _debugNode.get()));
}

void UIManager::setDebugPos(int widthIndex, int heightIndex) {
  Object* button = _debugNode->find("Button");
  if (!button) return;
  glm::vec2 screen = DeviceHelper::Instance()->getUIScreenSize();
  // Steps of a fifth of the width and a tenth of the height, counted from the lower left corner.
  // On 1000 x 2000 the indices 2 and 3 give x = -0.1 * 1000 + 64 = -36 and y = -0.2 * 2000 + 40 =
  // -360.
  button->setLocalPosition({(float(widthIndex) * 0.2f - 0.5f) * screen.x + 64,
                            (float(heightIndex) * 0.1f - 0.5f) * screen.y + 40, button->localPosition().z});
}

// --- places ---

glm::vec3 UIManager::WorldToUISpace(glm::vec3 worldPos) const { return UIUtil::WorldToUISpace(object(), worldPos); }
glm::vec3 UIManager::ScreenToUISpace(const Object& parentCanvas, glm::vec3 screenPos) const {
  return UIUtil::ScreenToUISpace(parentCanvas, screenPos);
}
