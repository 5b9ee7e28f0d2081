#pragma once

#include <array>

#include "engine/canvas/image.h"
#include "engine/lifetime/world_value.h"
#include "engine/text/label.h"
#include "engine/time/routine.h"
#include "foundation/event_keys.h"
#include "ui/core/tips_base.h"

/// Which encouragements show: words at a level's start, stamps for combos, and their voices.
enum class eTipsType {
  Close = 0,
  ShowStaticTips = 1,
  ShowFloatTips = 2,
  ShowAll = 3,
  ShowFloatTips_NoStaticTips_NoVoice = 4
};

/// Counts boxes that fill one after the other without a screw put aside, and cheers.
class EncourageTipsController : public Component {
 public:
  static constexpr int openTextLevel = 7, openFloatTipsLevel = 2;
  static inline WorldValue<int> totalNum;  ///< highest combo of this level
  static inline WorldValue<eTipsType> RemoteTipsType{eTipsType::ShowAll};
  static bool showsTexts() {
    return RemoteTipsType == eTipsType::ShowStaticTips || RemoteTipsType == eTipsType::ShowAll;
  }

  void setComboNum(int combo);

  void created() override;

  // --- not called by this game, but open to whoever builds on it ---
  int comboNum() const { return _comboNum; }

 private:
  void onEnterGame();
  void onLevelEnd();
  void onOneScrewChanged(const ScrewStatusChangedEventParam& change);
  Routine greet(double delay);
  void showStartTips();
  void reset();
  void stamp();

  static constexpr int _greatThreshold = 2;
  int _comboNum = 0, _curGreatProcess = 0;
  bool _isCombo = false;
  RoutineHandle _greeting;
};

/// Shows one encouragement: words, or a stamp for a combo.
class EncourageOneTips : public UITipsBase {
 public:
  std::shared_ptr<const Atlas> sa;
  Ref<Object> node_type1, node_type2, node_type3, node_start, rect_type2_bg;
  Ref<Image> img_type1, img_type2_num1, img_type2_num2, img_type3;
  Ref<Label> text_content, text_word, text_combo;
  template <class F>
  void fields(F& f) {
    f("sa", sa), f("node_type1", node_type1), f("node_type2", node_type2), f("node_type3", node_type3);
    f("node_start", node_start), f("rect_type2_bg", rect_type2_bg), f("img_type1", img_type1);
    f("img_type2_num1", img_type2_num1), f("img_type2_num2", img_type2_num2), f("img_type3", img_type3);
    f("text_content", text_content), f("text_word", text_word), f("text_combo", text_combo);
  }
  template <class F>
  void methods(F& f) {
    UITipsBase::methods(f);
    f("Close", &EncourageOneTips::Close);
  }
  static void showTips(int num);
  static void showTips(const std::string& content);
  void Open() override;

 private:
  void open();
  void showStamp();
  float trayHeight() const;
  void onEnterHome() { HideOver(); }
  void onPopups(const UIPopupCountChangedEvent& popups);
  int _num = 0;
  std::string _content;
};

/// The banner of a hard level.
class HardDisplay : public Component {
 public:
  Ref<Object> hardNode, superHardNode;
  template <class F>
  void fields(F& f) {
    f("hardNode", hardNode), f("superHardNode", superHardNode);
  }
  template <class F>
  void methods(F& f) {
    f("hide", &HardDisplay::hide);
  }
  void created() override;
  void hide() { object().setActive(false); }

 private:
  void onEnterGame();
};
