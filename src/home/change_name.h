#pragma once

#include "engine/canvas/text_field.h"
#include "ui/core/popup_base.h"

class AvatarController;

/// A player chooses a name once, and may change it once more.
struct NameFlags {
  static constexpr const char *First = "firstChangeName", *Second = "nameChanged";
};

/// Where a name is typed. It refuses what is no name, and says why.
class NamePopup : public BasePopup {
 public:
  Ref<TextField> nameInputField;
  Ref<Label> textLabel;
  template <class F>
  void fields(F& f) {
    f("nameInputField", nameInputField), f("textLabel", textLabel);
  }
  template <class F>
  void methods(F& f) {
    BasePopup::methods(f);
    f("onClickContinue", &NamePopup::onClickContinue);
  }
  void onClickContinue();

 protected:
  virtual void accept(const std::string& name) = 0;
  /// Keeps the name, tells whoever shows it, and closes.
  void keep(const std::string& name, const char* flag);
  Ref<AvatarController> _controller;  ///< may be none
};

/// The first name.
class GuideChangeNameController : public NamePopup {
 public:
  static void createAndPopup(const Ref<AvatarController>& controller, std::function<void()> callback);
  void Open() override;

 protected:
  void accept(const std::string& name) override { keep(name, NameFlags::First); }
};

/// The last one, which is asked about twice.
class ChangeNameController : public NamePopup {
 public:
  Ref<Object> content1, content2;
  Ref<Label> nameLabel;
  template <class F>
  void fields(F& f) {
    NamePopup::fields(f);
    f("content1", content1), f("content2", content2), f("nameLabel", nameLabel);
  }
  template <class F>
  void methods(F& f) {
    NamePopup::methods(f);
    f("onClickConfirm", &ChangeNameController::onClickConfirm);
  }
  static void createAndPopup(const Ref<AvatarController>& controller);
  void onClickConfirm();

 protected:
  void accept(const std::string& name) override;
};
