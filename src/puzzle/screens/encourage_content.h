#pragma once

#include <string>
#include <vector>

#include "assets/content_tables.h"

/// Friendly words with a number in them. A level keeps its words: they are stored with it, as "level_row_number".
struct EncouragePick {
  int row = 0, number = 0;

  /// The stored pick when it belongs to this level and still fits the table.
  static std::optional<EncouragePick> stored(const std::string& text, int level,
                                             const std::vector<EncourageContentData>& rows);
  static EncouragePick draw(int level, const std::vector<EncourageContentData>& rows);
  std::string store(int level) const;
  std::string text(const std::vector<EncourageContentData>& rows) const;
};

/// A number from a row's range for this level's difficulty.
float drawEncourageNumber(const EncourageContentData& row, int level);
