#pragma once

#include <map>
#include <typeindex>

#include "engine/canvas/canvas.h"
#include "foundation/singleton.h"
#include "ui/core/popup_base.h"
#include "ui/core/tips_base.h"

class NetWaitingController;

/// Keeps every touch away while somebody asks for it.
class InteractMaskController : public Component {
 public:
  void Mask(bool mask);
  bool isForbidTouch() const { return _refCnt > 0; }

 private:
  int _refCnt = 0;
};

/// Where the template of each screen lies, by the name of its class: "UI/Folder/Template".
struct UIPathHelper {
  static const std::string* GetUIPath(const std::string& uiCtrlName);
  static void setUIPath(const std::string& uiCtrlName, const std::string& path);
  static const std::map<std::string, std::string, std::less<>>& all();
};

/// The open screens of one class, oldest first.
struct UIInstanceInfo {
  std::string type;
  std::vector<Ref<UIBase>> instances;

  size_t InstanceCount() const { return instances.size(); }
  void Add(const std::string& className, UIBase& instance);
  bool Remove(const UIBase& instance);
  UIBase* GetFirst() const { return instances.empty() ? nullptr : instances.front().get(); }
  UIBase* GetLast() const { return instances.empty() ? nullptr : instances.back().get(); }
  std::string GetInstanceName(const UIBase& instance) const;
  void CloseAll();
};

/// Owns everything flat. A screen is opened by its class: the manager finds its template, puts it on the layer of its
/// kind and starts it. A class offers `createAndPopup`, which hands its arguments over before `Open` runs:
///
///   UIManager::Instance()->OpenPopup<NoticeController>([&](NoticeController& notice) { notice.text = text; });
class UIManager : public SingletonPersistent<UIManager> {
 public:
  template <class T>
  using Arguments = std::function<void(T&)>;

  template <class T>
  Ref<T> OpenPopup(const Arguments<T>& arguments = {}) {
    Ref<T> popup = OpenUI<T>(arguments);
    if (popup) finishOpening(*popup);
    return popup;
  }
  template <class T>
  Ref<T> OpenUI(const Arguments<T>& arguments = {}) {
    Ref<T> ui = LoadUI<T>();
    if (!ui) return nullptr;
    if (arguments) arguments(*ui);
    ui->Open();
    return ui;
  }
  template <class T>
  Ref<T> OpenTips(const Arguments<T>& arguments = {}) {
    return OpenUI<T>(arguments);
  }
  template <class T>
  Ref<T> OpenGuide(const Arguments<T>& arguments = {}) {
    return OpenUI<T>(arguments);
  }
  /// Made or handed out again, not opened.
  template <class T>
  Ref<T> LoadUI();

  template <class T>
  void CloseUI() {
    if (auto found = _uiDict.find(typeid(T)); found != _uiDict.end()) found->second.CloseAll();
  }
  /// Also while the last one still plays its closing movement.
  template <class T>
  bool ExistsUI() const {
    return _uiDict.contains(typeid(T));
  }
  template <class T>
  Ref<T> FindUI(bool findLast = false) const {
    auto found = _uiDict.find(typeid(T));
    if (found == _uiDict.end()) return nullptr;
    return static_cast<T*>(findLast ? found->second.GetLast() : found->second.GetFirst());
  }
  void OnUIClosed(UIBase& ui, bool isPermanent);

  // --- popups: their darkness and their number ---
  void OnBeginClosePopup(UIPopupBase& popup);
  Ref<UIPopupMaskController> AddMask(const std::string& uiName, UILayer layer);
  void RemoveMask(const std::string& uiName, bool isAwaited = false);
  void onOpenPopupUI();
  void onClosePopupUI() { changePopupCount(std::max(0, _popUpCount - 1)); }
  int getPopupCount() const { return _popUpCount; }
  int countOpened() const { return _opened; }  ///< popups since the start
  Ref<UIPopupBase> frontPopup() const;         ///< above all others; one that closes no longer counts

  // --- touches ---
  void ForbidInteract(bool forbid);
  /// Whether the level and the two screens may take touches: nothing is open, locked or being taught.
  bool canTouchPanel() const;
  static void AddButtonClickSound(Object& target);

  // --- what lies above everything ---
  void AttachSubNode();
  Ref<NetWaitingController> getNetWaitingController() const { return netWaitController; }
  float getScreenBottomPos() const;  ///< world height above the banner and the safe area
  float getScreenTopPos() const;     ///< world height below the camera
  void hideDebug() { _debugNode->setActive(false); }
  void showBezierCurvePanel() { showDebugPanel("BezierCurvePanel"); }
  void ShowDebugPanel() { showDebugPanel("GMPanel"); }

  // --- places ---
  glm::vec3 WorldToUISpace(glm::vec3 worldPos) const;
  glm::vec3 ScreenToUISpace(const Object& parentCanvas, glm::vec3 screenPos) const;

  Ref<InteractMaskController> interactMask;
  Ref<Object> _sceneNode, _panelNode, _popupNode, _highestPopupNode, _netHighestPopupNode, _tipsNode, _maskNode,
      _guideNode, _debugNode, _netNode;
  std::shared_ptr<const Template> maskPrefab;

  void created() override;

  // --- not called by this game, but open to whoever builds on it ---
  template <class T>
  Ref<T> OpenPanel(const Arguments<T>& arguments = {}) {
    return OpenUI<T>(arguments);
  }
  void setDebugPos(int widthIndex, int heightIndex);
  float getCanvasScale() const { return 1 / (object().worldScale().x * 100); }
  static void GetAllButtonAddListener(const std::function<void()>& btnAction);
  Ref<Object> GuideNode() const { return _guideNode; }
  Ref<Object> getGuideHand() const { return _guideHand; }

 private:
  void Init();
  Object& createLayer(const char* name);
  Object* layerNode(UILayer layer) const;
  UIBase* reusable(std::type_index type) const;
  Object* instantiateTemplate(const std::string& className, UILoader& loader);
  void takeIn(UIBase& ui, std::type_index type, const std::string& className, UILoader loader);
  void finishOpening(UIPopupBase& popup);
  void changePopupCount(int count);
  void closeBubbles();
  void showDebugPanel(const char* name);

  std::map<std::type_index, UIInstanceInfo> _uiDict;
  std::map<std::string, Ref<UIPopupMaskController>> _maskDict;
  int _popUpCount = 0, _opened = 0;
  Ref<Object> _guideHand;
  Ref<NetWaitingController> netWaitController;
};

template <class T>
Ref<T> UIManager::LoadUI() {
  if (UIBase* permanent = reusable(typeid(T))) return static_cast<T*>(permanent);
  std::string className = classNameOf<T>();
  UILoader loader;
  Object* instance = instantiateTemplate(className, loader);
  if (!instance) return nullptr;
  T* ui = instance->get<T>();
  if (!ui) ui = &instance->add<T>();
  takeIn(*ui, typeid(T), className, std::move(loader));
  ui->Init();
  return ui;
}
