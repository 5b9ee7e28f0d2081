/*
 * Settles a level's colours as its play begins: from a saved state, from the fixed lists of level
 * 1, or by the play's own drawing. On the way begin takes the time, logs an error for each screw
 * that the play lists as unreachable, and can log statistics. It works on the play it is about to
 * return, whereas ScrewColorCountDic asks ScrewGame for the one already in play.
 */
#include "puzzle/color_assigner.h"

#include <chrono>

#include "analytics/log_manager.h"
#include "foundation/logging.h"
#include "puzzle/screw_game.h"

std::vector<ScrewColor> ColorAssigner::GetGuideScrewColors() {
  using enum ScrewColor;
  // Yellow 3, red 3, blue 6: three screws for each of the four guide boxes, so the two lists must
  // change together.
  return {Yellow, Blue, Yellow, Red, Red, Blue, Blue, Blue, Yellow, Blue, Blue, Red};
}
std::vector<ScrewColor> ColorAssigner::GetGuideBoxColors() {
  using enum ScrewColor;
  return {Red, Yellow, Blue, Blue};
}

namespace {

std::map<int, int> countColors(const LevelPlay& play) {
  std::map<int, int> counts;
  for (const ScrewPreferenceVo& screw : play.state().screws) ++counts[int(screw.color)];
  return counts;
}

void logColors(const LevelPlay& play) {
  std::map<int, int> degrees;
  for (const ScrewPreferenceVo& screw : play.state().screws) ++degrees[screw.OutDegree];
  Logging::Log("ScrewColorStats," + writeJson(writeValue(countColors(play))) + "," + writeJson(writeValue(degrees)));
}

}  // namespace

LevelPlay ColorAssigner::begin(LevelSetting setting, std::optional<LevelState> saved) const {
  using Clock = std::chrono::steady_clock;
  // Read now, because the next line moves the setting away.
  const bool isLesson = setting.level == 1;
  LevelPlay play(std::move(setting));
  auto begun = Clock::now();
  // Comes before the lesson, so a resumed level 1 goes on from its saved state.
  if (saved) {
    play.goOnFrom(std::move(*saved));
  } else if (isLesson) {
    play.beginWith(GetGuideScrewColors(), GetGuideBoxColors());
  } else {
    play.begin();
  }
  double milliseconds = std::chrono::duration<double, std::milli>(Clock::now() - begun).count();
  LogManager::Instance().setDegreeTime(int(milliseconds));
  Logging::Log(fmt::format("耗时: {:.2f}ms", milliseconds));
  for (int id : play.unreachable()) {
    Logging::LogErrorFormat("[Level_{0}][{1}]{2}: {3}", play.setting().level, play.setting().row.prefabName,
                            format("screw_{0}", id), play.state().screws[size_t(id)].OutDegree);
  }
  if (s_OutputScrewInfos) logColors(play);
  return play;
}

std::map<int, int> ColorAssigner::ScrewColorCountDic() const { return countColors(ScrewGame::Instance()->play()); }
