/*
 * Runs the developers' tools in a real game and judges them by what they leave behind: the reports
 * of the two bots, the level lists they accept, the samples and settings on the panel, and a game
 * that can still be played. The bots are started by an event, the panel's commands by typing into
 * its field and pressing a button found by name. The last test presses the commands in shuffled
 * orders and then plays a level.
 */
#include "activities/merge/merge_activity.h"
#include "assets/table_manager.h"
#include "foundation/event_params.h"
#include "game/photographed_world.h"
#include "tools/auto_check.h"
#include "tools/debug_overlays.h"
#include "tools/gm_commands.h"
#include "tools/samples.h"

/// The developers' tools, started as the developer panel starts them.
class Tools : public PhotographedWorld<> {
 protected:
  // Starts a bot as the panel would, by an event that carries the levels and the number of rounds.
  // The Wish type decides which bot listens. The guide is waited for and ended first, because a
  // lesson that is still open would stand in the bot's way.
  template <class Wish>
  static void turnOn(const std::vector<int>& levels, int times) {
    ASSERT_TRUE(until([] { return ScrewGame::Instance() && game().GetGuideStep() == 1; }));
    game().EndGuide();
    Wish wish;
    wish.isOn = true;
    wish.levelList = levels;
    wish.loopTimes = times;
    EventManager::Instance().TriggerEvent(EventKeys::AutoPlaySwitch, wish);
  }
  // Counts the reports whose names begin this way, leaving out empty ones. The folder must exist
  // by now, for the iterator throws when it does not.
  static size_t reports(const std::string& name) {
    size_t count = 0;
    for (const auto& file : std::filesystem::directory_iterator(dataFolder() + "/output/robot"))
      count += file.path().filename().string().starts_with(name) && file.file_size() > 0;
    return count;
  }
};

TEST_F(Tools, TheCheckerJudgesEveryLevelOfItsList) {
  turnOn<AutoCheckSwitch>({5, 6}, 1);
  ASSERT_TRUE(AutoCheck::IsPlaying);
  // The bot clears this flag itself when its list is done. The two seconds after it leave time for
  // the report to be written.
  ASSERT_TRUE(until([] { return !AutoCheck::IsPlaying; }, 60));
  runFor(2);
  const AutoCheck::AutoCheckJson& report = hud().object().get<AutoCheck>()->report();
  EXPECT_EQ(report.closeLevelList, (std::vector{5, 6}));
  EXPECT_TRUE(report.openLevelList.empty());
  EXPECT_EQ(report.curTimes, 0);
  ASSERT_EQ(report.dic.size(), 2u);
  for (const auto& [level, record] : report.dic) EXPECT_TRUE(record.isCorrect) << level << ": " << record.wrongLog;
  EXPECT_EQ(reports("AutoCheck_"), 1u);
}

TEST_F(Tools, TheBotCountsItsRounds) {
  turnOn<AutoPlaySwitch>({3, 4}, 2);
  ASSERT_TRUE(until([] { return !AutoPlay::IsPlaying; }, 900));
  runFor(2);
  const AutoPlay::AutoPlayJson& report = hud().object().get<AutoPlay>()->report();
  EXPECT_EQ(report.closeLevelList, (std::vector{3, 4}));
  for (int level : {3, 4}) {
    const AutoPlay::OneAutoPlayJson& record = report.dic.at(level);
    EXPECT_EQ(record.loop, 2);
    // Each round is counted once, under the number of revives it took. One round without any and
    // one with three give 1 + 0 + 0 + 1 + 0 = 2, the rounds that were asked for.
    EXPECT_EQ(record.revive_0 + record.revive_1 + record.revive_2 + record.revive_3 + record.revive_4_plus, 2);
    EXPECT_EQ(record.firstReviveProgressList.size(), 2u);
    EXPECT_GT(record.screw_count, 0);
    EXPECT_GT(record.time, 0);
  }
  EXPECT_NE(report.dic.at(3).screw_count, report.dic.at(4).screw_count) << "each has its own number";
  EXPECT_EQ(reports("AutoPlay_"), 1u);
}

TEST_F(Tools, TheListOfLevelsIsReadAsDevelopersTypeIt) {
  // Three plain numbers are first level, last level and rounds: "6,8,1" is 6, 7, 8 once, and " 8,
  // 6 ,2 " counts down, its blanks ignored. Equal ends give one level. In brackets stand the
  // levels themselves, with the rounds after the semicolon.
  const std::tuple<const char*, std::vector<int>, int> cases[] = {
      {"6,8,1", {6, 7, 8}, 1}, {" 8, 6 ,2 ", {8, 7, 6}, 2}, {"6,6,2", {6}, 2}, {"[3,9,12];2", {3, 9, 12}, 2}};
  for (const auto& [text, levels, times] : cases) {
    LevelList list = LevelList::read(text);
    EXPECT_EQ(list.levels, levels) << text;
    EXPECT_EQ(list.loopTimes, times) << text;
  }
  // Nothing is filled in or guessed: two numbers, four numbers, a letter or no text at all must
  // throw.
  for (const char* text : {"", "6,1", "6,7,8,1", "6,x,1", "6;x"}) EXPECT_ANY_THROW(LevelList::read(text)) << text;
}

class PanelOfTools : public Tools {
 protected:
  // Gives the panel that is there already, and only asks for a new one when there is none, so a
  // test may call this as often as it likes.
  static Ref<GMPanel> open() {
    if (auto* panel = UIManager::Instance()->_debugNode->getBelow<GMPanel>(true)) return panel;
    UIManager::Instance()->ShowDebugPanel();
    step(2);
    return UIManager::Instance()->_debugNode->getBelow<GMPanel>(true);
  }
  // The text goes into the field before the button is pressed, since the command reads it then.
  // The steps after it let the command show its effect.
  static void press(const char* command, const std::string& typed) {
    Ref<GMPanel> panel = open();
    panel->inputField->setText(typed);
    panel->object().findDeep(command)->get<Button>()->press();
    step(30);
  }
};

/// What it opens is there to be seen: all settings, the colours of a level, and how the libraries are used.
TEST_F(PanelOfTools, ShowsWhatDevelopersAskFor) {
  atLevel(30);
  ASSERT_TRUE(isBackHome());
  home().onClickPlay();
  ASSERT_TRUE(until(inLevel));
  showDeveloperTools();
  press("showHideAnalysis", "");
  press("onAdSample", "");
  Object& tools = *UIManager::Instance()->_debugNode;
  const auto features = tools.allBelow<ImmersiveAdTestButtonExampleFeature>();
  ASSERT_EQ(features.size(), 4u);
  for (auto* feature : features) {
    EXPECT_FALSE(feature->ImmersiveAdObject->isActive());
    feature->ImmersiveAdButton->press();
    EXPECT_TRUE(feature->ImmersiveAdObject->isActive());
    EXPECT_EQ(feature->ImmersiveAdButtonText->text(), "HIDE AD");
  }
  photograph("tools-samples");
  press("onAdSample", "");
  // Emptied here, so that the single "over" counted below can only come from what is started after
  // this line.
  gameLog().takeLines();
  press("onSensorSample", "");
  press("onServiceSample", "");
  runFor(3);
  EXPECT_EQ(std::ranges::count(gameLog().takeLines(), "over", &LogLine::text), 1);

  // Key and value are typed with a comma between them, and the list shows them again as
  // "inter_start_level: 7".
  press("onSetRemoteValue", "inter_start_level,7");
  press("onPrintLocalRC", "");
  EXPECT_NE(open()->localRemoteLabel->text().find("inter_start_level: 7\n"), std::string::npos);
  photograph("tools-settings");
}

/// The panel as developers use it: each button in a running game, with something typed that it may or may not
/// understand. Whatever it does, the game goes on.
class Panel : public PanelOfTools, public testing::WithParamInterface<int> {};

TEST_P(Panel, EveryButtonLeavesAGameThatGoesOn) {
  atLevel(30);
  ASSERT_TRUE(isBackHome());
  showDeveloperTools();
  std::vector<const char*> commands;
  for (const GMCommandGroup& group : gmCommands()) {
    for (const GMCommand& command : group.commands) commands.push_back(command.name);
  }
  // The parameter is the seed of both the order and the typed words, so a run that failed can be
  // repeated by its number. The range at the end gives the seeds 1 to 4.
  std::mt19937 chance{unsigned(GetParam())};
  std::ranges::shuffle(commands, chance);
  const char* const typed[] = {"", "14", "3,5", "6,7,1", "timescale 2", "bezier", "x"};
  for (const char* command : commands) {
    SCOPED_TRACE(command);
    press(command, typed[chance() % std::size(typed)]);
  }
  // Whatever the shuffled order has switched on, these four are pressed last, so that it does not
  // meddle with the level that is played below.
  for (const char* command : {"onClickAutoPlayOff", "onClickAutoCheckOff", "on1Speed", "onHideDebug"})
    press(command, "");
  press("onSetLevel", "12");
  runFor(5);
  // Setting the level may leave the player in it or at home. Both are fine, and from home the play
  // button has to lead to the same level 12.
  ASSERT_TRUE(inLevel() || isBackHome());
  if (!inLevel()) home().onClickPlay();
  ASSERT_TRUE(until(inLevel));
  EXPECT_EQ(game().GetScrewLevel()->levelName, TableManager::GetLevelInfoItem(12).prefabName);
  EXPECT_TRUE(playOn(60));
  logged();  // what a command could not read
}
INSTANTIATE_TEST_SUITE_P(Orders, Panel, testing::Range(1, 5));
