/*
 * Keeps the state of one toy in play: its screws, the parts still in it, the totals that progress
 * is measured against, and the scale it is shown at. Cubes and other parts are counted separately,
 * and levelType decides which total is reported. Since createLevelAsync returns nothing, whoever
 * asks for a level has to carry on from its callback.
 */
#pragma once

#include "assets/level_tables.h"
#include "engine/time/routine.h"
#include "foundation/event_keys.h"
#include "puzzle/model_touch.h"
#include "puzzle/part.h"
#include "puzzle/screw.h"
#include "rules/level_play.h"

class RotateObject;

/// A level's model. It sets itself up in steps and counts what is left of it.
class ScrewLevel : public Component {
 public:
  LevelType levelType = LevelType::Normal;
  float cubeSize = 0.95f;
  bool applyDefaultScale = true;
  float MaxAdaptScale = 1.1f, MinAdaptScale = 0.95f;
  float TouchMoveInterval = 1;
  template <class F>
  void fields(F& f) {
    f("levelType", levelType), f("cubeSize", cubeSize), f("applyDefaultScale", applyDefaultScale);
    f("MaxAdaptScale", MaxAdaptScale), f("MinAdaptScale", MinAdaptScale), f("TouchMoveInterval", TouchMoveInterval);
  }
  static constexpr float ZoomSpeed = 0.005f;

  std::string levelName;
  bool StartFinished = false;

  static void createLevelAsync(const TableLevelItem& levelItem, const Ref<Object>& parent,
                               std::function<void(Ref<ScrewLevel>)> callback);

  bool IsGameStarted() const;
  Ref<Screw> GetScrewByName(const std::string& screwName) const;
  // Handed out by reference: it must not be kept longer than the level, and iterators into it
  // break if the list grows or shrinks.
  const std::vector<Ref<Screw>>& GetScrewList() const { return _screwList; }
  Ref<RotateObject> GetRotateObject() const { return _rotateObject; }
  int getScrewTotal() const { return int(_screwList.size()); }
  const char* levelTypeName() const { return levelType == LevelType::Cube ? "cube" : "normal"; }
  int GetBlockLeft() const;
  int GetBlockTotal() const { return levelType == LevelType::Cube ? _partCubeTotal : _partTotal; }
  int GetScrewLeft() const;
  void RemovePart(PartInterface& part);
  // Takes x to stand for all three axes. With an original scale of 0.5 and a current one of 1.1 it
  // gives 0.55.
  float GetLevelScale() const { return _curScale * _originScale.x; }
  float GetAverageOccupiedHoles() const;
  void showPlay();             ///< each screw where the level in play has it
  void breakPiece(int index);  ///< under the hammer
  void CheckScrewCritical();

  void created() override;
  void start() override;
  void update() override;
  void destroyed() override;

  // --- not called by this game, but open to whoever builds on it ---
  int getTotalReviveNum() const;
  std::string getPrefabName() const { return object().name; }

 private:
  Routine setUp();
  void AdaptScale();
  void fitBetweenHolesAndTools();
  void BindScrewAndCube();
  LevelGraph measureGraph() const;
  LevelSetting setting() const;
  void InitCollectActivity(int collect_keys);
  void InitMergeCollect();
  void onScaleChanged(const ScrollScaleChange& change);

  std::vector<Ref<Screw>> _screwList;
  std::vector<Ref<PartInterface>> _parts;  ///< of both kinds, still in the level
  int _partTotal = 0, _partCubeTotal = 0;
  glm::vec3 _originScale{1};
  float _curScale = 1;
  Ref<RotateObject> _rotateObject;
  // Stays the last member, so that everything before it is constructed when it receives the level,
  // and still exists while it is destroyed.
  ModelTouch _touch{*this};
};
