#pragma once

#include "shop/product_view.h"
#include "ui/core/page_slider.h"

class UIPopupBase;

/// A bar docked at the foot of a popup.
class ActivityBottomBase : public Component {
 public:
  virtual void enterAnim() {}

  // --- not called by this game, but open to whoever builds on it ---
  virtual void exitAnim() {}
};

/// One product as such a bar, and a page of the popup's slider.
class BottomPack : public ActivityBottomBase {
 public:
  Ref<ProductView> product;
  Ref<Object> rootNode;
  template <class F>
  void fields(F& f) {
    f("product", product), f("rootNode", rootNode);
  }
  virtual void init(const std::string& productKey);
  void enterAnim() override;
  void exitAnim() override;

 private:
  Sequence _sequence;
};

class BottomPackFirst : public BottomPack {
 public:
  Ref<Label> timeLabel;
  template <class F>
  void fields(F& f) {
    BottomPack::fields(f);
    f("timeLabel", timeLabel);
  }
  void init(const std::string& productKey) override;
};

class BottomPackCombo : public BottomPack {
 public:
  Ref<Label> timeLabel;
  Ref<Object> freeNode;
  template <class F>
  void fields(F& f) {
    BottomPack::fields(f);
    f("timeLabel", timeLabel), f("freeNode", freeNode);
  }
  void init(const std::string& productKey) override;
};

class BottomPackSpecial : public BottomPack {
 public:
  Ref<Object> tipNode;  ///< may be none
  template <class F>
  void fields(F& f) {
    BottomPack::fields(f);
    f("tipNode", tipNode, Presence::WhenSet);
  }
  void init(const std::string& productKey) override;
};

/// The bar that offers a product; none when nobody sells it now. `place` names the popup.
Ref<Object> createBottomView(Object& parent, UIPopupBase& popup, const std::string& productKey,
                             const std::string& place);
