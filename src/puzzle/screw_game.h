#pragma once

#include "activities/level_result.h"
#include "assets/level_tables.h"
#include "engine/drawing/material.h"
#include "engine/lifetime/world_value.h"
#include "foundation/event_keys.h"
#include "foundation/singleton.h"
#include "rules/level_play.h"

class ColorAssigner;
class ExtraScrewPanel;
class ScrewBox;
class ScrewLevel;

/// The play field: the row of boxes, the tray of extra holes, and the level's model. It hands each move and booster to
/// the level's rules, shows what they say has happened, and leads from the start of a level to its end.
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

  static inline WorldValue<bool> isUseAnalysis;  ///< developers see the numbers behind the colours
  static inline WorldValue<bool> isBotPlaying;   ///< nobody watches: nothing waits for eyes

  // --- the level in play: its rules decide, and all here shows what has happened ---
  const LevelPlay& play() const { return _play; }
  void beginPlay(LevelPlay play);
  void endPlay() { _isInPlay = false; }
  bool isInPlay() const { return _isInPlay; }  ///< from its first colours until it is won, given up or left
  bool take(const class Screw& screw);
  bool breakPiece(int piece);
  void openAllHoles();
  void hangKeys(const std::vector<int>& screws) { _play.hangKeys(screws); }
  void hideMergePieces(std::optional<std::map<int, int>> byBoxNumber) { _play.hideMergePieces(std::move(byBoxNumber)); }
  bool gameWin() const { return _play.isWon(); }
  bool gameOver() const { return _play.isLost(); }
  int curMovedScrewCount() const { return _play.countMoved(); }  ///< screws that have left in closed boxes
  void late() override;

  bool enableAutoRotate = true;

  // --- the road of a level ---
  void StartLevel(bool showLoading, Action callback);
  void RecoverLevel();
  void OnHome();
  void LogLevelComplete() const;
  void LogLevelFail(const std::string& fail_type) const;
  WonLevel wonLevel() const;  ///< the level in play, as events will hear of it
  void showWin();
  /// Nobody leaves a level as lost that needs no more moves: true when it has been won now.
  bool winByWhatMoves();
  Ref<ScrewLevel> GetScrewLevel() const { return _screwLevel; }
  void ResetScrewLevel() { _screwLevel = nullptr; }
  Ref<Object> GetLevelRoot() const;
  /// From the tools up to the holes, in screen points.
  std::pair<float, float> roomForToy() const;

  void OnGameWin(float deltaTime);
  void OnGameOver(float deltaTime, bool timeOver);
  void Revive(const std::string& reason, int coinReviveTimes);
  bool isRevivePaid() const;  ///< with a purchase: the next lost level goes on at once
  bool HasExtraBox() const;
  bool HasExtraBox(int& extraBoxCount) const;

  // --- boosters: none is spent on what comes by itself, once all that still moves has arrived ---
  bool canSellBox() const;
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

  void start() override;

  // --- not called by this game, but open to whoever builds on it ---
  /// Keeps of `availableColors` those that a screw in the scene has, and logs them.
  void RemoveUnusedColors();

 private:
  LevelBoard board() const;
  LevelPlay playAtRest() const;  ///< how it will be when nothing moves any more
  void clearField();
  void openLoading(bool showLoading, Action loaded, Action closed);
  void AdaptUI();
  void showGuideText(const char* key);
  void showHowToTurn();
  void showHud(bool show);
  void onQuestDataChanged(const QuestDataChanged& change);
  void onPackBought(const PurchaseEventParam& purchase);
  void onPassBought(const PurchaseEventParam& purchase);
  void showHappened();
  void show(const Happening& happening);
  void sendScrew(const Happening& flight);
  Routine showLoss();
  void showDrill();
  void showBroom(Action callback);

  LevelPlay _play;
  bool _isInPlay = false;
  Ref<ScrewLevel> _screwLevel;
  int _guideStep = 0;
  Ref<Object> _rotateGo;
};
