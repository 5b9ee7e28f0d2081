/*
 * Holds the commands of the developers' panel as a table of buttons, grouped by subject, together
 * with the helpers that carry them out. A command reads what was typed through the panel, then
 * changes a manager, a flag or the clock directly, or sends an event for others to act on. Each
 * entry says whether the panel stays or closes afterwards, and several handlers call stay() when
 * they can't use the input. Where a value is written straight into a flag or model, the event that
 * announces it has to follow the write.
 */
#include "tools/gm_commands.h"

#include "activities/activity_manager.h"
#include "activities/activity_type.h"
#include "activities/collect/collect_activity.h"
#include "activities/merge/merge_activity.h"
#include "activities/pass/battle_pass_activity.h"
#include "activities/pinball/pinball_activity.h"
#include "activities/race/race_activity.h"
#include "ads/ad_manager.h"
#include "analytics/ab_test_manager.h"
#include "analytics/log_manager.h"
#include "assets/locale_manager.h"
#include "engine/time/clock.h"
#include "foundation/device_helper.h"
#include "foundation/event_params.h"
#include "foundation/happenings.h"
#include "foundation/local_notification.h"
#include "foundation/local_storage.h"
#include "foundation/logging.h"
#include "foundation/util.h"
#include "home/game_controller.h"
#include "home/home_ui_controller.h"
#include "home/settings.h"
#include "profile/profile_manager.h"
#include "puzzle/color_assigner.h"
#include "puzzle/extra_screw_panel.h"
#include "puzzle/rotate_object.h"
#include "puzzle/save_manager.h"
#include "puzzle/screens/game_ui_controller.h"
#include "puzzle/screw_box.h"
#include "puzzle/screw_game.h"
#include "services/consent.h"
#include "services/device_profile.h"
#include "shop/store_manager.h"
#include "tools/samples.h"
#include "ui/core/ui_manager.h"

// --- levels for the bot and the checker ---

std::vector<int> LevelList::FillIntermediateNumbers(const std::vector<int>& ends) {
  // Both ends are included and the list may run either way: 6,8 gives 6 7 8, 8,6 gives 8 7 6, and
  // 6,6 gives just 6. Any other count of numbers throws.
  if (ends.size() != 2) throw std::invalid_argument("输入正确格式如 6,8,1 或是 6,6,2");
  std::vector<int> levels{ends[0]};
  while (levels.back() != ends[1]) levels.push_back(levels.back() + (ends[0] < ends[1] ? 1 : -1));
  return levels;
}

LevelList LevelList::read(const std::string& text) {
  // A semicolon selects the free form, a JSON array and then the rounds: "[3,9,4];2" plays 3, 9
  // and 4 twice each. Without one, "6,8,2" means levels 6 to 8, twice each.
  if (text.find(';') != text.npos) {
    std::vector<std::string> parts = GMPanel::split(text, ';');
    LevelList list{{}, GMPanel::readWhole(parts.at(1))};
    readValue(parseJson(parts[0]), list.levels);
    return list;
  }
  std::vector<int> numbers;
  for (const std::string& part : GMPanel::split(text, ',')) numbers.push_back(GMPanel::readWhole(part));
  // The call with an empty list always throws, so the user gets the message about the format and
  // back() is not reached on an empty vector.
  if (numbers.empty()) return {FillIntermediateNumbers({}), 0};
  int times = numbers.back();
  numbers.pop_back();
  // The last number has been taken off as the rounds, so exactly two must be left; "6,8,9,2" is
  // refused because three remain.
  return {FillIntermediateNumbers(numbers), times};
}

namespace {

ProfileManager& player() { return ProfileManager::Instance(); }
ScrewGame& game() { return *ScrewGame::Instance(); }
HomeUIController& home() { return *GameController::Instance()->homeUIController; }

// Starts the bot or the checker, depending on the type of wish. Without a loaded level it only
// says so and keeps the panel open. Both types go out under the same event key, and switchTool()
// tells them apart by their class, so the wish must be sent as its own type.
template <class Wish>
void turnOn(GMPanel& panel) {
  if (!game().GetScrewLevel()) return GMPanel::say("click start, then run this command"), panel.stay();
  LevelList list = LevelList::read(panel.text());
  Wish wish;
  wish.isOn = true, wish.levelList = list.levels, wish.loopTimes = list.loopTimes;
  EventManager::Instance().TriggerEvent(EventKeys::AutoPlaySwitch, wish);
}

// Needs neither levels nor rounds, since switchTool() looks only at isOn when it turns a tool off.
template <class Wish>
void turnOff() {
  Wish wish;
  wish.isOn = false;
  EventManager::Instance().TriggerEvent(EventKeys::AutoPlaySwitch, wish);
}

// Reaches the wanted amount by booking the difference, as energy has separate calls for gain and
// cost. From 3 to 5 adds 2, from 3 to 1 costs 2, and an equal amount books nothing.
void setEnergy(int wanted) {
  int change = wanted - player().getEnergy();
  if (change > 0) player().addEnergy(change, "debug", "", true);
  if (change < 0) player().costEnergy(-change, "debug", "");
}

void goToLevel(int level) {
  if (level <= 0) return GMPanel::say(format("level {0} is invalid", level));
  LogManager::Instance().clearCurLevelFailTimes();
  // StartLevel() and refreshLevel() are not given the number, so the player's level must be set
  // before them. If the game's screen is not active, only the home screen is refreshed.
  player().setCurLevel(level);
  SaveManager::Instance().ResetSaveManager();
  if (game().object().isActiveInTree()) game().StartLevel(true, {});
  home().refreshLevel();
}

void giveAppearance(GMPanel& panel, ItemType kind, const char* name, int first, int last) {
  int id = panel.number();
  // Both limits are allowed. An id outside them gives nothing and keeps the panel open, so that
  // the number can be corrected.
  if (id < first || id > last) return GMPanel::say(format("{0} range : {1} ~ {2}", name, first, last)), panel.stay();
  player().addItem(kind, 1, "debug", "", false, id);
}

void setTurning(const std::vector<std::string>& parts) {
  // At least the two speeds must be given. The others are optional and keep their value when left
  // out: "1,3" changes the speeds only, and a fifth number is ignored.
  if (parts.size() < 2) return;
  WorldValue<float>* const settings[] = {&RotateObject::minRotateSpeed, &RotateObject::maxRotateSpeed,
                                         &RotateObject::dragThresholdAngle, &RotateObject::smoothFactor};
  for (size_t i = 0; i < std::min(parts.size(), std::size(settings)); ++i)
    *settings[i] = GMPanel::readDecimal(parts[i]);
}

void clearActivity(int id) {
  // The stored data is found by name and id, and the name comes from the activity itself, so an id
  // without a current activity can't be cleared.
  ActivityBase* activity = ActivityManager::Instance().getActivity(id);
  if (!activity) return GMPanel::say(format("There is no {0} activity available", id));
  ActivityData::DeleteLocalData(activity->getActivityName(), id);
  GMPanel::say("clear activity data success");
}

void winRaceLevel(GMPanel& panel) {
  // Stays 1 if number() refuses the text with invalid_argument, so the button also works without a
  // usable number.
  int score = 1;
  try {
    score = panel.number();
  } catch (const std::invalid_argument&) {
  }
  RaceActivity::levelWin(score);
  GMPanel::say(format("Car Race Add {0}", score));
}

void setStreak(int wins) {
  UpdateWinStreakWinData change;
  change.winNum = wins;
  // The new streak is sent out first, and the general notice of a changed activity after it. That
  // notice needs the activity's id, so it is left out when there is no streak activity.
  EventManager::Instance().TriggerEvent(EventKeys::UpdateWinStreakWinData, change);
  ActivityBase* streak = ActivityManager::Instance().getActivityByType(ActivityType::WinStreak);
  if (!streak) return;
  ActivityParam changed;
  changed.activityId = streak->getActivityId();
  EventManager::Instance().TriggerEvent(EventKeys::ActivityValueChanged, changed);
}

/// "101,3;102,1" puts three and one of them into the bag.
void givePieces(GMPanel& panel) {
  auto merge = MergeActivity::getActivity();
  if (!merge) return panel.stay();
  for (const std::string& pair : panel.parts(';')) {
    std::vector<std::string> numbers = GMPanel::split(pair, ',');
    int id = GMPanel::readWhole(numbers.at(0)), count = GMPanel::readWhole(numbers.at(1));
    // An unknown id is reported and skipped, while the pairs after it are still handled.
    // MergeTestItem is let through although it need not be in the table.
    if (id != MergeTestItem && std::ranges::count(merge->config().itemsTbl, id, &MergeActivityItemData::id) == 0) {
      GMPanel::say("wrong itemId!");
      continue;
    }
    // The pieces go in one by one; a count of zero or less adds none.
    for (int i = 0; i < count; ++i) merge->PushOneItemInPackage(id);
  }
}

void giveRakes(GMPanel& panel) {
  // Used when nothing is typed. Text that is no number ends the command with a message instead of
  // falling back to this amount.
  int amount = 10;
  try {
    if (!panel.text().empty()) amount = panel.number();
  } catch (const std::invalid_argument&) {
    return GMPanel::say("Please enter a valid number.");
  }
  auto merge = MergeActivity::getActivity();
  // Rakes belong to the Dig kind of play, so with another kind, or with no merge activity, the
  // number has no effect.
  if (merge && merge->config().play_type == eMergePlayType::Dig) merge->ChangeRakeAmount(amount);
}

/// "3,1": the trial's number and the version that this player shall have.
void setTrial(const std::vector<std::string>& parts) {
  const int group = GMPanel::readWhole(parts.at(0)), version = GMPanel::readWhole(parts.at(1));
  const auto trial = ABTestManager::ABTestGroup(group);
  ABTestManager::Instance().setABGroup(trial, version);
  // The choice is also stored on the device. The test_difficult trial is kept under its name and
  // the others under their number, so a change of this key must be matched wherever it is read.
  const bool hasName = trial == ABTestManager::ABTestGroup::test_difficult;
  LocalStorage::SetInt(hasName ? "test_difficult" : std::to_string(group), version);
}

/// "key,value", or "key;value" for a value with commas. It holds as if the server had sent it, also after a restart.
void setRemoteValue(const std::string& typed) {
  using Caps = void (AdManager::*)(const std::string&, bool);
  // Settings that limit ads are handed to the ad manager by their own setters, paired here with
  // the key that selects each.
  static constexpr std::pair<std::string_view, Caps> OfAds[] = {
      {"interstitial_first_install_cap_values", &AdManager::setInterFirstInstallCapInfo},
      {"interstitial_normal_cap_values", &AdManager::setInterNormalCapInfo},
      {"interstitial_on_level_end_cap_values", &AdManager::setInterLocationCapInfo}};
  // If a semicolon occurs anywhere, it alone separates: "cap;1,2,3" keeps "1,2,3" whole, whereas
  // "cap,1,2,3" would pass on just "1". Parts after the second are ignored.
  const std::vector<std::string> parts = GMPanel::split(typed, typed.find(';') == typed.npos ? ',' : ';');
  FirebaseManager& settings = FirebaseManager::Instance();
  // Only the key is a new string; value is a reference into parts, which must outlive it. The
  // comparisons below use the converted key, not the typed one.
  const std::string key = FirebaseManager::ConvertToSaveKey(parts.at(0)), &value = parts.at(1);
  auto caps = std::ranges::find_if(
      OfAds, [&](const auto& one) { return key == one.first || key == std::string(one.first) + "_ios"; });
  // The key decides how the value is read: ad limits and keys starting with "json_" take the text
  // as it is, and the rest must be whole numbers.
  if (caps != std::end(OfAds)) {
    (AdManager::Instance().*caps->second)(value, true);
  } else if (key.starts_with("json_")) {
    settings.SetRemoteConfigValue(key, value, true);
  } else {
    settings.setRemoteConfigValue(key, GMPanel::readWhole(value), true);
  }
  // Reached from each of the three branches, so ad limits are followed by a save as well.
  settings.saveRemoteConfigToLocal();
}

/// The kept settings as a person reads them: a line each.
std::string linesOf(const std::string& settings) {
  const Json json = parseJson(settings);
  // Text that parses to something other than an object is shown unchanged. For an object, strings
  // lose their quotes and other values are written as JSON, as in "a: x" and "b: 3".
  if (!json.is_object()) return settings;
  std::string lines;
  for (const auto& [key, value] : json.items())
    lines += key + ": " + (value.is_string() ? value.get<std::string>() : writeJson(value)) + "\n";
  return lines;
}

/// Without a number the board shows its test panel.
void setBalls(GMPanel& panel) {
  PinballActivity* pinball = PinballActivity::getActivity();
  if (!pinball) return;
  if (!panel.text().empty()) {
    // The count is written straight into the model, so the event afterwards is needed to have the
    // change shown.
    pinball->model->curBallCount = panel.number();
    return EventManager::Instance().TriggerEvent(EventKeys::PinballRefreshBall);
  }
  RefreshCommand wish;
  wish.command = "pinball";
  EventManager::Instance().TriggerEvent(EventKeys::RefreshCommand, wish);
}

void remindSoon() {
  static constexpr const char* Texts[] = {"Your screws are waiting to be sorted!", "New levels are waiting for you!",
                                          "Come and relax!"};
  std::vector<LocalNotification> reminders;
  // Makes five reminders, due after 10, 20, 30, 40 and 50 seconds, each with a text drawn at
  // random; the same text may come more than once.
  for (int seconds = 10; seconds <= 50; seconds += 10)
    reminders.push_back({"dailypush", seconds, "Spindlewick", Texts[Util::getRandomNum(0, int(std::size(Texts)))]});
  Util::startNotification(reminders);
}

void remindOf(int number) {
  if (number < 1) return;
  // The texts are kept apart by platform: number 3 looks up ios_notification_3 on iOS and
  // android_notification_3 elsewhere. The reminder is due after 10 seconds under the id test_3.
  const char* key = deviceProfile().platform == Platform::iOS ? "ios_notification_{0}" : "android_notification_{0}";
  Util::scheduleLocalNotification(format("test_{0}", number), 10, "Spindlewick", LocaleManager::L(format(key, number)));
}

void vibrate(const std::vector<std::string>& parts) {
  DeviceHelper& device = *DeviceHelper::Instance();
  // Duration and force are both required, as at() throws when one is missing. A third number is
  // optional and goes to the update after the vibration has been started.
  int milliseconds = GMPanel::readWhole(parts.at(0)), amplitude = GMPanel::readWhole(parts.at(1));
  device.OutputAndroidVibratorInfo();
  device.AndroidVibrate(milliseconds, amplitude);
  if (parts.size() > 2) device.UpdateAndroidVibratorParams(milliseconds, amplitude, GMPanel::readWhole(parts[2]));
}

void runCode(GMPanel& panel) {
  // Only the exact word opens the curve panel. For the clock, "timescale 0.5" takes the second
  // word as the scale. That case and unknown text both end in stay(), so the panel remains open
  // for another try.
  if (panel.text() == "bezier") return UIManager::Instance()->showBezierCurvePanel();
  if (panel.text().find("timescale") != std::string::npos)
    gameClock().setScale(GMPanel::readDecimal(panel.parts(' ').at(1)));
  panel.stay();
}

void toggle(bool& flag) { flag = !flag; }

constexpr GMCommand::Then Stays = GMCommand::Stays, Closes = GMCommand::Closes;

}  // namespace

/// Every button of the panel, as it stands there. n is the number that was typed.
const std::vector<GMCommandGroup>& gmCommands() {
  // Built at the first call and shared by reference from then on, so callers may keep pointers
  // into it. An entry holds the handler's name, the label, what the panel does afterwards and the
  // action. The entries for endless energy take minutes and pass on seconds: typing 5 grants 300.
  static const std::vector<GMCommandGroup> groups = {
      {"Time",
       {{"on1Speed", "Speed 1", Stays, [](GMPanel&) { gameClock().setScale(1); }},
        {"on5Speed", "Speed 5", Stays, [](GMPanel&) { gameClock().setScale(5); }},
        {"onTest", "Slow motion", Closes, [](GMPanel&) { gameClock().setScale(0.1); }},
        {"onChangeServerTime", "Server time", Stays,
         [](GMPanel& panel) { panel.changeServerTime(false, panel.text().empty(), panel.text()); }},
        {"onGmCode", "Run code", Closes, runCode}}},
      {"Level",
       {{"onSetLevel", "Go to level n", Closes, [](GMPanel& panel) { goToLevel(panel.number()); }},
        {"onQuickWin", "Win", Closes, [](GMPanel&) { hud().debugWin(); }},
        {"onQuickLose", "Lose", Closes, [](GMPanel&) { game().OnGameOver(0, false); }},
        {"onSetMaxHole", "All holes", Closes,
         [](GMPanel& panel) {
           // The holes belong to the level's screen, so without an active one nothing is changed
           // and the panel stays.
           if (!game().object().isActiveInTree()) return panel.stay();
           game().extraScrewPanel->DebugSetMaxHole();
         }},
        {"onAutoRotate", "Turn when idle", Closes, [](GMPanel&) { toggle(game().enableAutoRotate); }},
        {"OnRotateParams", "Turning: min,max,from,smooth", Closes, [](GMPanel& panel) { setTurning(panel.parts()); }},
        {"onSetMoveRatio", "Centre from n", Stays,
         [](GMPanel& panel) {
           RotateObject::AutoAlignCenterThreshold = float(panel.number());
           Logging::LogFormat("=== MoveRatio设置为 {0} ===", panel.number());
         }}}},
      {"Colours and tools",
       {{"OnOutDegree", "Analyse each screw", Closes, [](GMPanel&) { toggle(ScrewBox::CalculateOutDegreePerScrew); }},
        {"showHideAnalysis", "Show analysis", Closes,
         [](GMPanel&) {
           // The flag has to change before the event, because BoxAnalysisScript reads it in its
           // handler and gets no value with the event.
           toggle(ScrewGame::isUseAnalysis);
           EventManager::Instance().TriggerEvent(EventKeys::DebugShowHideAnalysis);
         }},
        {"OnShowScrewStats", "Log colours", Stays, [](GMPanel&) { toggle(ColorAssigner::s_OutputScrewInfos); }},
        {"onClickAutoPlayOn", "Bot: from,to,times", Closes, turnOn<AutoPlaySwitch>},
        {"onClickAutoPlayOff", "Bot off", Closes, [](GMPanel&) { turnOff<AutoPlaySwitch>(); }},
        {"onClickAutoCheckOn", "Check: from,to,times", Closes, turnOn<AutoCheckSwitch>},
        {"onClickAutoCheckOff", "Check off", Closes, [](GMPanel&) { turnOff<AutoCheckSwitch>(); }}}},
      {"Player",
       {{"onSetMoney", "Coins n", Stays, [](GMPanel& panel) { player().setMoney(panel.number()); }},
        {"onSetEnergy", "Energy n", Closes, [](GMPanel& panel) { setEnergy(panel.number()); }},
        {"onSetUnlimtedEnergy", "Endless for n min", Closes,
         [](GMPanel& panel) { player().addUnlimitedEnergyTime(panel.number() * 60, true); }},
        {"onAddEnergyTime", "Endless, stay here", Stays,
         [](GMPanel& panel) { player().addUnlimitedEnergyTime(panel.number() * 60, true); }},
        {"onSetFreeze", "Drills n", Stays, [](GMPanel& panel) { player().setAddHoleCount(panel.number()); }},
        {"onSetHammer", "Hammers n", Stays, [](GMPanel& panel) { player().setHammerCount(panel.number()); }},
        {"onSetClearner", "Brooms n", Stays, [](GMPanel& panel) { player().setCleanerCount(panel.number()); }},
        {"onSetRocket", "Rockets n", Stays, [](GMPanel& panel) { player().setRocketCount(panel.number()); }},
        {"onSetPigCoin", "Piggy bank n", Closes, [](GMPanel& panel) { player().setPigBankCoin(panel.number()); }},
        {"onAddAvatar", "Avatar 13-17", Closes,
         [](GMPanel& panel) { giveAppearance(panel, ItemType::Avatar, "avatar", 13, 17); }},
        {"onAddAvatarFrame", "Frame 12-19", Closes,
         [](GMPanel& panel) { giveAppearance(panel, ItemType::AvatarFrame, "avatar frame", 12, 19); }},
        {"onDailyBonus", "Login day n", Closes,
         [](GMPanel& panel) {
           // The day is set first, so that those who answer the refresh find the new value.
           player().debugDailyBonus(panel.number());
           EventManager::Instance().TriggerEvent(EventKeys::DailyBonusRefresh);
         }}}},
      {"Ads and shop",
       {{"onADDebug", "Mediation", Stays, [](GMPanel&) { AdManager::Instance().showAdDebugView(); }},
        {"noAD", "No ads to show", Closes, [](GMPanel&) { toggle(AdManager::Instance().debugNoAd); }},
        {"debugInterval", "Ads at any time", Stays, [](GMPanel&) { toggle(AdManager::Instance().debugInterstitial); }},
        {"onSetPopTimes", "Forget ad count", Stays, [](GMPanel&) { player().setAdsPopTimes(0); }},
        {"onRemoveAds", "Remove ads", Closes, [](GMPanel&) { AdManager::Instance().removeAd(); }},
        {"resetRemoveAds", "Ads again", Stays,
         [](GMPanel&) {
           // Lifts the flag held by the ad manager and also deletes the two stored marks, so
           // neither place still says that ads were removed.
           AdManager::Instance().setNoAdFlag(false);
           for (const char* key : {"remove_ad", "remove_banner"}) LocalStorage::DeleteKey(key);
         }},
        {"resetIap", "Forget purchases", Stays, [](GMPanel&) { player().debugResetIapInfo(); }},
        {"onClickDebugFlag", "Tiers pay at once", Closes,
         [](GMPanel&) {
           toggle(StoreManager::Instance().debugFlag);
           GMPanel::say("switch purchase flag success");
         }}}},
      {"Remote settings",
       {{"onSetABTestGroup", "Trial: number,version", Stays, [](GMPanel& panel) { setTrial(panel.parts()); }},
        {"onSetRemoteValue", "Setting: key,value", Stays, [](GMPanel& panel) { setRemoteValue(panel.text()); }},
        {"onPrintLocalRC", "Show settings", Stays,
         [](GMPanel& panel) {
           // One button both shows and hides the list. The text is read afresh from storage at
           // each press, so it includes what setRemoteValue() has saved since.
           panel.localRemoteNode->setActive(!panel.localRemoteNode->isActive());
           panel.localRemoteLabel->setText(linesOf(LocalStorage::GetString("LocalRemoteConfig")));
         }},
        {"OnResetConsent", "Forget consent", Stays, [](GMPanel&) { consentService().reset(); }}}},
      {"Events",
       {{"onClearActivity", "Forget event n", Closes, [](GMPanel& panel) { clearActivity(panel.number()); }},
        {"onActivityCollect", "Win with n keys", Closes,
         [](GMPanel& panel) {
           // The keys are cached before the level is finished, since finishLevel() is not told
           // their number.
           CollectActivity::cacheWinInfo(panel.number());
           home().finishLevel();
         }},
        {"onSetBattlePassCount", "Pass keys n", Stays,
         [](GMPanel& panel) {
           BattlePassActivity* pass = BattlePassActivity::getBattlePassActivity();
           if (!pass) return;
           pass->setCollectCount(panel.number());
           // Sent only after the count is set, and not at all when there is no pass.
           EventManager::Instance().TriggerEvent(EventKeys::RefreshBattlePassRedDot);
         }},
        {"onRaceFinishLevel", "Race score n", Closes, winRaceLevel},
        {"onAllWeeklyQuestClear", "All quests done", Stays,
         [](GMPanel&) {
           // Reports 9999 for each kind of task from the first constant to the last, both
           // included. It relies on their numbers being consecutive, so a kind added outside this
           // range would be left out.
           for (int task = WEEKLY_QUEST_COLLECT_SCREW_RED; task <= WEEKLY_QUEST_USE_GOLD; ++task)
             ActivityManager::Instance().DealWeeklyQuest({{task, 9999}});
         }},
        {"onSetWinStreakWinNum", "Streak of n", Closes, [](GMPanel& panel) { setStreak(panel.number()); }},
        {"addPinball", "Pinballs n, or test", Closes, setBalls},
        {"addMerge", "Pieces id,count;…", Closes, givePieces},
        {"addMergeCreator1", "Charge the hive", Stays,
         [](GMPanel&) {
           // Puts ten copies of the same piece in with a single call. The round brackets matter:
           // with braces the vector would hold the two numbers instead.
           if (auto merge = MergeActivity::getActivity()) merge->PushOneItemInPackage(std::vector(10, MergeCreator1Id));
         }},
        {"OnMergeAddRake", "Rakes n", Stays, giveRakes}}},
      {"Device and panel",
       {{"onLocale", "Language", Closes, [](GMPanel&) { LocalePopupController::createAndPopup(); }},
        {"onSwitchLanguage", "Language switch", Closes, [](GMPanel& panel) { panel.showBeside("SwitchLanguage"); }},
        {"onDailyNotice", "Five reminders", Stays, [](GMPanel&) { remindSoon(); }},
        {"onNotification", "Reminder n", Stays, [](GMPanel& panel) { remindOf(panel.number()); }},
        {"TestAndroidVibrate", "Vibrate ms,force", Stays, [](GMPanel& panel) { vibrate(panel.parts()); }},
        {"onAdSample", "Sample: ads in scenes", Closes, [](GMPanel& panel) { panel.showBeside("AdSample"); }},
        {"onServiceSample", "Sample: services", Closes,
         [](GMPanel& panel) {
           Object* sample = panel.showBeside("ServiceSample");
           // The sample's methods run only if its template could be shown; otherwise the pointer
           // is null and nothing happens.
           if (sample) sample->get<Zorbel::Api::Demo::SampleZorbelApi>()->SampleMethods();
         }},
        {"onSensorSample", "Sample: sensor", Closes, [](GMPanel& panel) { panel.showBeside("SensorSample"); }},
        {"onHideDebug", "Hide this tool", Closes, [](GMPanel&) { UIManager::Instance()->hideDebug(); }}}},
  };
  return groups;
}
