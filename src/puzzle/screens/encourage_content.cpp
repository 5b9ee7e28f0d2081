/*
 * Picks a random row and number for a level's encouraging text, and turns the pick into a short
 * string and back, so that the same text can be shown again.
 */
#include "puzzle/screens/encourage_content.h"

#include <cmath>
#include <cstdio>

#include "assets/locale_manager.h"
#include "assets/table_manager.h"
#include "foundation/util.h"

std::optional<EncouragePick> EncouragePick::stored(const std::string& text, int level,
                                                   const std::vector<EncourageContentData>& rows) {
  int ofLevel = 0, end = 0;
  EncouragePick pick;
  // For level 12, "12_3_45" gives row 3 and number 45. %n notes where reading stopped, so
  // "12_3_45x" is refused for its tail; a row outside the table is refused too.
  if (std::sscanf(text.c_str(), "%d_%d_%d%n", &ofLevel, &pick.row, &pick.number, &end) != 3 ||
      size_t(end) != text.size() || ofLevel != level || pick.row < 0 || pick.row >= int(rows.size()))
    return {};
  return pick;
}

float drawEncourageNumber(const EncourageContentData& row, int level) {
  const std::vector<int>& range =
      TableManager::GetLevelInfoItem(level).difficult != 0 ? row.number_hard : row.number_normal;
  return range.size() < 2 ? 0 : Util::getRandomFloat(float(range[0]), float(range[1]));
}

EncouragePick EncouragePick::draw(int level, const std::vector<EncourageContentData>& rows) {
  // The table must not be empty, as the drawn row is read at once.
  int row = Util::getRandomNum(0, int(rows.size()));
  return {row, int(std::nearbyint(drawEncourageNumber(rows[size_t(row)], level)))};
}

std::string EncouragePick::store(int level) const { return format("{0}_{1}_{2}", level, row, number); }

std::string EncouragePick::text(const std::vector<EncourageContentData>& rows) const {
  return LocaleManager::LFormat(rows[size_t(row)].content, number);
}
