#pragma once

#include "assets/level_tables.h"
#include "engine/drawing/material.h"
#include "foundation/event_params.h"
#include "foundation/singleton.h"
#include "rules/screw_color.h"

class ColorAssigner;
class ExtraScrewPanel;
class ScrewBox;
class ScrewLevel;

/// The play field: the row of boxes, the tray of extra holes, and the level's model. It starts levels, decides when one
/// is won or lost, revives it, and carries out what boosters do.
class ScrewGame : public SingletonOnce<ScrewGame> {
 public:
  using Action = std::function<void()>;

  Ref<Object> levelNode, anchorNode, uiAnchorNode;
  Ref<ColorAssigner> colorAssigner;
  std::vector<Ref<ScrewBox>> screwBoxes;
  Ref<ExtraScrewPanel> extraScrewPanel;
  std::vector<Colour> plankColours;
  std::vector<ScrewColor> availableColors;
  template <class F>
  void fields(F& f) {
    f("levelNode", levelNode), f("anchorNode", anchorNode), f("uiAnchorNode", uiAnchorNode);
    f("colorAssigner", colorAssigner), f("screwBoxes", screwBoxes), f("extraScrewPanel", extraScrewPanel);
    f("plankColours", plankColours), f("availableColors", availableColors);
  }

  static inline bool isUseAnalysis = false;  ///< developers see the numbers behind the colours
  static inline bool isBotPlaying = false;   ///< nobody watches: nothing waits for eyes

  bool gameOver = false, gameWin = false;
  int curMovedScrewCount = 0;  ///< screws that have left in closed boxes
  int screwsOut() const;       ///< of the model of the level in play
  int screwsInAll() const;
  bool enableAutoRotate = true;
  void setEnableAutoRotate(bool enable) { enableAutoRotate = enable; }

  // --- the road of a level ---
  void StartLevel(bool showLoading, Action callback);
  void RecoverLevel();
  void CheckLevelRecoverStart();
  void OnHome();
  void LogLevelFail(const std::string& fail_type);
  Ref<ScrewLevel> GetScrewLevel() const { return _screwLevel; }
  void ResetScrewLevel() { _screwLevel = nullptr; }
  Ref<Object> GetLevelRoot() const;

  /// Keeps of `availableColors` those that a screw in the scene has, and logs them.
  void RemoveUnusedColors();
  ScrewColor GetBoxColor(ScrewColor lastColor, bool matchMost);
  bool CheckGameWin() const;
  void OnGameWin(float deltaTime);
  void CheckGameOver(float deltaTime);
  void OnGameOver(float deltaTime, bool timeOver);
  void Revive(const std::string& reason, int coinReviveTimes);
  bool HasExtraBox() const;
  bool HasExtraBox(int& extraBoxCount) const;
  bool isAnyBoxAnimating() const;
  Ref<ScrewBox> boxForTap(ScrewColor color) const;      ///< none: it must wait in a hole
  Ref<ScrewBox> boxForWaiting(ScrewColor color) const;  ///< for screws that nobody tapped

  // --- boosters ---
  bool unlockOneBox();
  bool CanAddOneHole() const;
  void AddOneHole(bool addActivityValue);
  bool CanClearScrews() const;
  void ClearCurrentScrews(Action callback);

  // --- the lesson of level 1 ---
  void CheckGuide();
  void GuideRotateScreen();
  void GuideText();
  void CheckNextGuide();
  void EndGuide();
  bool InGuide() const { return _guideStep > 0; }
  int GetGuideStep() const { return _guideStep; }

  Colour GetPlankMaterial() const;
  glm::vec3 UIPosToWorldPos(glm::vec3 uiPos) const;
  glm::vec2 TargetToUIPos(const Object& target) const;
  int firstMergeItem() const;

  void created() override;
  void start() override;
  void destroyed() override;

 private:
  void clearField();
  void openLoading(bool showLoading, Action loaded, Action closed);
  void AdaptUI();
  void showGuideText(const char* key);
  void showHud(bool show);
  void onQuestDataChanged(const IEventParam* param);

  Ref<ScrewLevel> _screwLevel;
  int _level = 0, _cfgLevel = 0;
  TableLevelItem _levelItem;
  int _reviveEasyBoxCount = 0;
  int _guideStep = 0;
  Ref<Object> _rotateGo;
};
