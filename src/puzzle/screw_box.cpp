#include "puzzle/screw_box.h"

#include "activities/activity_hooks.h"
#include "assets/res_manager.h"
#include "foundation/device_helper.h"
#include "foundation/event_manager.h"
#include "foundation/view_extension_methods.h"
#include "puzzle/extra_screw_panel.h"
#include "puzzle/save_manager.h"
#include "puzzle/screens/game_ui_controller.h"
#include "puzzle/screw.h"
#include "puzzle/screw_game.h"
#include "puzzle/screw_level.h"
#include "ui/core/audio_manager.h"
#include "ui/core/effect_manager.h"
#include "ui/core/ui_manager.h"

namespace {

constexpr int ScrewsInBox = 3;
constexpr float AwayY = 2.5f;  // where closed boxes go and new ones come from: off the screen

void tell(const char* event) { EventManager::Instance().TriggerEvent(event); }

}  // namespace

bool ScrewBox::CalculateOutDegreePerScrew = true;

void ScrewBox::stop() {
  _sequence.kill();
  killTweens(&object());
  if (boxRenderer) killTweens(&boxRenderer->object());
}

void ScrewBox::Init() {
  stop();
  if (_restY == 0) _restY = object().localPosition().y;
  ViewExtensionMethods::SetLocalPositionY(object(), _restY);
  _voList.clear();
  AnimFlag = isOver = false;
  ResetBox();
  boxRenderer->object().setLocalPosition({0, 0, boxRenderer->object().localPosition().z});
  boxRenderer->object().setLocalScale(1);
  if (openByAd) {
    lockNode->setActive(true);
    boxRenderer->object().setActive(false);
    _isOpen = false;
  }
  SetColor(ScrewColor::None);
}

void ScrewBox::ResetBox() {
  for (const Ref<Object>& node : {Ref<Object>(&object()), holesParent, Ref<Object>(&boxRenderer->object())})
    node->setActive(true);
  for (const Ref<Object>& node : {lockNode, Ref<Object>(&coverRenderer->object()), mergeNode}) node->setActive(false);
  holesFilled = false;
  screwCollectedCount = 0;
  _mergeItemId = 0;
  _useHolesPos = holesPos;
  for (const Ref<Object>& hole : holesPos) ViewExtensionMethods::RemoveAllChildren(*hole);
  _isOpen = true;
}

void ScrewBox::SetColor(ScrewColor newColor) {
  _color = newColor;
  auto atlas = ResManager::Instance()->LoadScrewBoxAtlas();
  if (!atlas) return;
  boxRenderer->sprite = atlas->find(format("screw_box_{0}", int(newColor)));
  coverRenderer->sprite = atlas->find(format("screw_box_cover_{0}", int(newColor)));
}

// --- taking screws ---

void ScrewBox::addVo(const std::shared_ptr<ScrewPreferenceVo>& vo) {
  if (!std::ranges::count(_voList, vo)) _voList.push_back(vo);
  if (_voList.size() < ScrewsInBox) return;
  for (auto& taken : std::exchange(_voList, {})) taken->setStatus(eScrewStatus::Used);
}

void ScrewBox::takeHole() {
  if (!_useHolesPos.empty()) _useHolesPos.erase(_useHolesPos.begin());
  holesFilled = _useHolesPos.empty();
}

Ref<Object> ScrewBox::GetHoleTarget(Screw& screw) {
  Ref<Object> hole = _useHolesPos.empty() ? holesPos.back() : _useHolesPos.front();
  takeHole();
  screw.vo->setStatus(eScrewStatus::Box);
  addVo(screw.vo);
  if (holesFilled || CalculateOutDegreePerScrew) tell(EventKeys::UpdateScrewPreferenceValue);
  ScrewStatusChangedEventParam change;
  change.TargetScrew = &screw;
  change.holesFilled = holesFilled;
  EventManager::Instance().TriggerEvent(EventKeys::ScrewStatusChanged, &change);
  return hole;
}

// --- full: the lid, and away ---

void ScrewBox::ScrewBoxFullAnim() {
  ++screwCollectedCount;
  CheckBoxFull();
}

void ScrewBox::CheckBoxFull() {
  if (!holesFilled || screwCollectedCount != ScrewsInBox || AnimFlag) return;
  AnimFlag = true;
  auto game = ScrewGame::Instance();
  game->curMovedScrewCount += ScrewsInBox;
  tell(EventKeys::ScrewBoxUp);
  SaveManager::Instance().BoxRemove(*this);

  Ref<Object> lid = &coverRenderer->object(), box = &boxRenderer->object();
  const double time = AnimTimeScale;
  lid->setActive(true);
  ViewExtensionMethods::SetLocalPositionY(*lid, AwayY);
  _sequence =
      sequence(this)
          .append(moveLocalY(lid, 0, 0.25 * time).ease(sineIn))
          .call([this] {
            AudioManager::Instance().playEffectSound(AudioNames::BoxClose);
            holesParent->setActive(false);
            CollectMergePiece();
            EffectManager::Instance()->showParticleEffect("ScrewBoxFull", object().parent(), object().position(), true);
            DeviceHelper::Instance()->mediumVibrate();
          })
          .append(moveLocalY(box, -0.2f, 0.25 * time).ease(sineOut))
          .join(scale(box, glm::vec3(1.08f, 0.9f, 1), 0.25 * time))
          .append(moveLocalY(box, AwayY, 0.45 * time).ease(sineIn))
          .join(scale(box, 1, 0.15 * time))
          .call([this, game] {
            object().setActive(false);
            if (!game->CheckGameWin()) return ScrewBoxUpdate();
            isOver = true;
            AnimFlag = false;
            game->OnGameWin(0);
          });
}

void ScrewBox::ScrewBoxUpdate() {
  ScrewColor next = ScrewGame::Instance()->GetBoxColor(_color, false);
  if (next == ScrewColor::None) {
    isOver = true;
    AnimFlag = false;
    return;
  }
  SetColor(next);
  ResetBox();
  OpenNewBox();
  _sequence = sequence(this)
                  .wait(0.01)
                  .call([this] {
                    AudioManager::Instance().playEffectSound(AudioNames::BoxFly);
                    coverRenderer->object().setActive(false);
                  })
                  .append(moveLocalY(&boxRenderer->object(), 0, 0.25 * AnimTimeScale).ease(sineInOut))
                  .call([this] {
                    AnimFlag = false;
                    arrived(false);
                  });
}

void ScrewBox::arrived(bool unlocked) {
  auto game = ScrewGame::Instance();
  game->extraScrewPanel->CheckScrews();
  if (unlocked) {
    tell(EventKeys::ReviveSucc);
  } else {
    game->CheckGameOver(0.5f);
  }
  OnShowMergeAnim();
}

void ScrewBox::SetBoxNumber() {
  if (auto level = ScrewGame::Instance()->GetScrewLevel()) boxNumber = ++level->BoxNumber;
  SaveManager::Instance().SetBoxNumber(*this);
}

void ScrewBox::OpenNewBox() {
  SetBoxNumber();
  SaveManager::Instance().BoxInit(*this);
  CheckMergePiece();
}

// --- locked slots ---

void ScrewBox::UnlockSlot() {
  tell(EventKeys::UpdateScrewPreferenceValue);
  SetColor(ScrewGame::Instance()->GetBoxColor(ScrewColor::None, true));
  ResetBox();
  OpenNewBox();
  AudioManager::Instance().playEffectSound(AudioNames::BoxFly);
  ViewExtensionMethods::SetLocalPositionY(object(), 3);
  _sequence = sequence(this).append(moveLocalY(&object(), _restY, 0.6).ease(quartOut)).call([this] { arrived(true); });
}

void ScrewBox::ClickBox() {
  int step = ScrewGame::Instance()->GetGuideStep();
  if (_isOpen || !openByAd || !UIManager::Instance()->canTouchPanel() || step == 1 || step == 2) return;
  GameUIController::Instance()->BoosterSupple(ItemType::AddBox);
}

// --- a saved level ---

void ScrewBox::RecoverBox(const LevelSave::BoxInfo& boxInfo) {
  if (boxInfo.isUnlocked && !_isOpen) {
    lockNode->setActive(false);
    boxRenderer->object().setActive(true);
    _isOpen = true;
  }
  SetColor(boxInfo.boxColor);
  boxNumber = boxInfo.boxNumber;
  if (auto level = ScrewGame::Instance()->GetScrewLevel()) level->BoxNumber = std::max(level->BoxNumber, boxNumber);
}

void ScrewBox::SetScrew(int index, Screw& screw) {
  takeHole();
  ++screwCollectedCount;
  screw.vo->setStatus(eScrewStatus::Box);
  addVo(screw.vo);
  screw.sitIn(*holesPos.at(size_t(index)), Screw::screwInHoleScale);
}

void ScrewBox::CheckBoxColor() {
  if (!_isOpen || AnimFlag || _color != ScrewColor::None) return;
  ScrewColor next = ScrewGame::Instance()->GetBoxColor(ScrewColor::None, false);
  if (next == ScrewColor::None) {
    object().setActive(false);
    isOver = true;
    return;
  }
  SetColor(next);
  ResetBox();
  OpenNewBox();  // with a number of its own: the merge piece of the one before is already collected
}

// --- merge pieces ---

void ScrewBox::CheckMergePiece() {
  auto level = ScrewGame::Instance()->GetScrewLevel();
  int piece = _isOpen && level ? level->OpenNewBox(boxNumber) : 0;
  if (piece == 0) return;
  mergeNode->setActive(true);
  mergeNode->setLocalScale(0);
  _mergeItemId = piece;
  if (auto picture = activityHooks().mergeIcon(piece)) {
    mergeItem->sprite = picture;
    mergeItem->object().setLocalScale(activityHooks().mergeIconScale(piece) * 0.8f);
  }
}

float ScrewBox::getMergeIconScale(int activityId, int mergeId) {
  if (activityId != 10007) return 0.56f;
  return mergeId == 101 ? 0.52f : mergeId == 102 ? 0.48f : 0.56f;
}

void ScrewBox::OnShowMergeAnim() {
  if (!mergeNode->isActive()) return;
  sequence(mergeNode)
      .append(scale(mergeNode, 1.1f, 0.35))
      .append(scale(mergeNode, 0.95f, 0.1))
      .append(scale(mergeNode, 1, 0.1));
}

void ScrewBox::CollectMergePiece() {
  if (_mergeItemId == 0) return;
  mergeNode->setActive(false);
  GameUIController::Instance()->CollectMergePiece(std::exchange(_mergeItemId, 0), mergeNode->position());
}
