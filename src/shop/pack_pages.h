#pragma once

#include "ui/core/page_slider.h"
#include "ui/core/popup_base.h"

/// Offer packs at the bottom of a popup: up to three pages that turn by themselves every five seconds.
class PackPages : public Component {
 public:
  static constexpr size_t MostPages = 3;
  Ref<Object> bottomNode, pointNode;
  Ref<PageSlider> scrollView;
  std::vector<Ref<Object>> pointNodeList;  ///< lit dots, each in the dot that it lights
  float changePageTime = 5;
  template <class F>
  void fields(F& f) {
    f("bottomNode", bottomNode), f("pointNode", pointNode), f("scrollView", scrollView);
    f("pointNodeList", pointNodeList), f("changePageTime", changePageTime);
  }

  /// The packs for players who have never paid, or those for payers.
  void show(const std::vector<std::string>& freeKeys, const std::vector<std::string>& payerKeys,
            const std::string& place, UIPopupBase& popup);
  /// A pack that was bought leaves.
  void remove(const std::string& key);
  void created() override;
  void update() override;

 private:
  void refreshBottomPack();
  void refreshPoint();

  std::vector<std::string> _packNameList;
  std::string _place;
  Ref<UIPopupBase> _popup;
  float _dt = 0;
  int _page = 0, _maxPage = 0;
  bool _isAboveBanner = false;
};
