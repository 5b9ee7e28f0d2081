#pragma once

#include "foundation/common_extension_methods.h"
#include "services/server_messages/rank_info.h"

/// Arrays of rank rows read as lists, where a null gives an empty place.
template <>
struct ArrayElementReader<std::optional<RankInfo>> {
  static std::optional<RankInfo> read(const Json& element, int) { return RankInfo::Parse(element); }
};
template <>
struct ArrayElementReader<RankInfo> {
  static RankInfo read(const Json& element, int) { return RankInfo::Parse(element).value_or(RankInfo()); }
};
