/*
 * Cheers the player on during a level, with a sentence at its start and a stamp when boxes fill in
 * a row. EncourageTipsController listens to game events, counts, and hands a sentence or a combo
 * number to EncourageOneTips, which lays itself out from whichever it got. A new tip closes the
 * one before it, and a popup that opens closes the tip. Entering and ending a level both call
 * reset, so neither the counts nor a waiting greeting carry over. HardDisplay works apart from
 * this and shows its banner when a hard level is entered.
 */
#include "puzzle/screens/encourage_tips.h"

#include "assets/locale_manager.h"
#include "assets/table_manager.h"
#include "engine/time/timers.h"
#include "foundation/config.h"
#include "foundation/device_helper.h"
#include "foundation/event_params.h"
#include "foundation/ui_util.h"
#include "profile/profile_manager.h"
#include "puzzle/extra_screw_panel.h"
#include "puzzle/screens/encourage_content.h"
#include "puzzle/screens/game_ui_controller.h"
#include "puzzle/screw.h"
#include "puzzle/screw_game.h"
#include "ui/core/audio_manager.h"
#include "ui/core/ui_manager.h"

// --- when to cheer ---

void EncourageTipsController::created() {
  EventManager& events = EventManager::Instance();
  events.AddListener(EventKeys::ScrewStatusChanged, this, &EncourageTipsController::onOneScrewChanged);
  events.AddListener(EventKeys::EnterGameUI, this, &EncourageTipsController::onEnterGame);
  events.AddListener(EventKeys::LevelFail, this, &EncourageTipsController::onLevelEnd);
  events.AddListener(EventKeys::LevelWin, this, &EncourageTipsController::onLevelEnd);
}

// totalNum only rises here, so it keeps the best combo after _comboNum has fallen back to 0.
// Combos 1, 2, 3 and then 1 again leave it at 3, until reset clears both.
void EncourageTipsController::setComboNum(int combo) {
  _comboNum = combo;
  totalNum = std::max<int>(totalNum, combo);
}

void EncourageTipsController::reset() {
  // The greeting may still be waiting for its delay or for popups to close, and would otherwise
  // speak after its level has ended.
  _greeting.stop();
  _isCombo = false;
  _comboNum = _curGreatProcess = totalNum = 0;
}

void EncourageTipsController::onLevelEnd() {
  reset();
  UIManager::Instance()->CloseUI<EncourageOneTips>();  // what comes now has the stage to itself
}

void EncourageTipsController::onEnterGame() {
  reset();
  int level = ProfileManager::Instance().getCurLevel();
  // A hard level waits 1.5 s instead of 0.2 s, because HardDisplay shows its banner on the same
  // event. The handle is kept so that reset can stop the wait.
  _greeting = run(this, greet(TableManager::GetLevelInfoItem(level).difficult != 0 ? 1.5 : 0.2));
}

/// Once the player sees the level, and nothing lies over it.
Routine EncourageTipsController::greet(double delay) {
  co_await seconds(delay);
  co_await until([] { return UIManager::Instance()->getPopupCount() == 0; });
  if (object().isActiveInTree()) showStartTips();
}

void EncourageTipsController::showStartTips() {
  ProfileManager& profile = ProfileManager::Instance();
  int level = profile.getCurLevel();
  if (!showsTexts() || level < openTextLevel) return;
  for (ItemType booster : {ItemType::Cleaner, ItemType::Hammer, ItemType::AddHole}) {
    if (TableManager::getGameConfig().getItemUnlockLevel(booster) == level) return;  // its lesson speaks now
  }
  const auto& rows = TableManager::getEncourageContent().level_enter;
  if (rows.empty()) return;
  // The stored pick is tried first, so a replay of the level shows the same sentence. A new one is
  // drawn and stored only when there is none that fits this level and table.
  auto pick = EncouragePick::stored(profile.getEncourgeStartContent(), level, rows);
  if (!pick) {
    pick = EncouragePick::draw(level, rows);
    profile.setEncourgeStartContent(pick->store(level));
  }
  EncourageOneTips::showTips(pick->text(rows));
}

/// A popup may have opened meanwhile: then nobody is cheered.
void EncourageTipsController::stamp() {
  setComboNum(_comboNum + 1);
  // The combo is captured by value: another box or a reset within the 0.8 s changes _comboNum, but
  // not the number this stamp was made for.
  after(this, 0.8, [this, combo = _comboNum] {
    if (object().isActiveInTree() && UIManager::Instance()->getPopupCount() == 0) EncourageOneTips::showTips(combo);
  }).unscaled();
}

void EncourageTipsController::onOneScrewChanged(const ScrewStatusChangedEventParam& change) {
  // The comparison relies on the order of eTipsType: values 2, 3 and 4 allow stamps, 0 and 1 do
  // not. A new value has to be placed with that in mind.
  if (!change.TargetScrew || RemoteTipsType < eTipsType::ShowFloatTips ||
      ProfileManager::Instance().getCurLevel() < openFloatTipsLevel)
    return;
  if (change.TargetScrew->vo().status == eScrewStatus::Hole) {
    // A screw put aside ends the series. Both counters start over, so two more boxes must fill
    // before the next stamp.
    if (std::exchange(_isCombo, false)) _comboNum = 0;
    _curGreatProcess = 0;
    return;
  }
  if (!change.holesFilled) return;
  // With _greatThreshold at 2, the first filled box only raises _curGreatProcess to 1, the second
  // stamps combo 1 and the third combo 2. Once _isCombo is set, the counter is no longer touched.
  if (!_isCombo && ++_curGreatProcess < _greatThreshold) return;
  _isCombo = true;
  stamp();
}

// --- how ---

void EncourageOneTips::showTips(int num) {
  if (num < 0) return;
  UIManager::Instance()->CloseUI<EncourageOneTips>();
  // Open chooses its layout from _num and _content, so this callback has to fill them in before
  // Open runs. It captures by reference and must not outlive the call.
  UIManager::Instance()->OpenTips<EncourageOneTips>([&](EncourageOneTips& tip) { tip._num = num; });
}

void EncourageOneTips::showTips(const std::string& content) {
  UIManager::Instance()->CloseUI<EncourageOneTips>();
  UIManager::Instance()->OpenTips<EncourageOneTips>([&](EncourageOneTips& tip) { tip._content = content; });
}

void EncourageOneTips::Open() {
  EventManager& events = EventManager::Instance();
  events.AddListener(EventKeys::EnterHomeUI, this, &EncourageOneTips::onEnterHome);
  events.AddListener(EventKeys::UIPopupCountChangedEvent, this, &EncourageOneTips::onPopups);
  for (const Ref<Object>& node : {node_type1, node_type2, node_type3, node_start}) node->setActive(false);
  // Words win over a number. With neither, as after showTips(0), all the nodes stay off.
  if (!_content.empty()) {
    constexpr float AboveBoosters = 136;  // there it covers neither holes nor boxes
    node_start->setActive(true);
    const glm::vec3 boosters = hud().boosterRoot->position();
    const float size = DeviceHelper::Instance()->IsPad() ? Constants::PadScale : 1;  // as theirs
    node_start->setLocalScale(size);
    // Only the height of the booster row is taken over, while x stays centred at 0. On a pad the
    // distance grows by the same factor as the sentence.
    node_start->setLocalPosition({0, object().parent()->toLocal(boosters).y + AboveBoosters * size, 0});
    text_content->setText(_content);
  } else if (_num > 0) {
    showStamp();
  }
  UITipsBase::Open();
  if (_num > 0) popupAnimator->play("stamp");  // seen at a glance: it is gone sooner than a sentence
}

/// What opens meanwhile has the screen to itself.
void EncourageOneTips::onPopups(const UIPopupCountChangedEvent& popups) {
  if (popups.count > 0) Close();
}

// The tray stands in the game world, so its position goes through UI space before it can be read
// in the coordinates of this tip's parent.
float EncourageOneTips::trayHeight() const {
  const Object& tray = ScrewGame::Instance()->extraScrewPanel->object();
  return object().parent()->toLocal(UIUtil::WorldToUISpace(*object().parent(), tray.position())).y;
}

void EncourageOneTips::showStamp() {
  static const char* const audioArr[] = {"encourage_great", "encourage_amazing", "encourage_excellent",
                                         "encourage_unbelievable"};
  constexpr int Named = 4;
  for (const Ref<Object>& node : {node_type1, node_type2}) node->setLocalPosition({0, trayHeight() - 60, 0});
  const char* voice = nullptr;
  text_word->setText(LocaleManager::L(format("encourage_combo_{0}", std::min(_num, Named)), ""));
  text_combo->setText(text_word->text());
  if (_num <= Named) {
    node_type1->setActive(true);
    img_type1->setSprite(sa ? sa->find(format("encourage_tips_{0}", _num)) : nullptr);
    img_type1->setNativeSize();
    voice = audioArr[_num - 1];
  } else {
    // From combo 5 on the stamp carries a number that starts at 2: combo 5 gives 2, and 13 gives
    // 10, which needs the second digit and the wider background. From combo 102 on it stays at 99,
    // as there are only two digit images.
    int value = std::min(_num - 3, 99);
    auto digit = [&](int number) { return sa ? sa->find(format("encourage_num_{0}", number)) : nullptr; };
    bool two = value >= 10;
    node_type2->setActive(true);
    img_type2_num1->setSprite(digit(two ? value / 10 : value));
    img_type2_num2->setSprite(digit(value % 10));
    img_type2_num2->object().setActive(two);
    rect_type2_bg->setWidth(two ? 590 : 555);
    // High combos speak only when the shown value is divisible by 3, so at combos 6, 9 and 12, and
    // at each one from 102 on, where the value stays 99.
    if (value % 3 == 0) voice = audioArr[Named - 1];
  }
  if (voice && AudioManager::Instance().getVoiceSwitch() &&
      EncourageTipsController::RemoteTipsType != eTipsType::ShowFloatTips_NoStaticTips_NoVoice)
    AudioManager::Instance().playSound(voice);
}

// --- hard levels ---

void HardDisplay::created() {
  EventManager::Instance().AddListener(EventKeys::EnterGameUI, this, &HardDisplay::onEnterGame);
  hide();
}
void HardDisplay::onEnterGame() {
  // The object is switched on every entry, so the banner of a hard level goes away again when a
  // level with difficult 0 follows.
  int difficult = TableManager::GetLevelInfoItem(ProfileManager::Instance().getCurLevel()).difficult;
  hardNode->setActive(difficult == 1);
  superHardNode->setActive(difficult > 1);
  object().setActive(difficult != 0);
  if (difficult != 0) AudioManager::Instance().playSound(AudioNames::HardLevel);
}
