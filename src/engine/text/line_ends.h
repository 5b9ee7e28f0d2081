#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

/// Whether a line may end after a character: inside a phrase only where no better place is near.
enum class LineEnd : uint8_t { None, Poor, Good };

/// For each character of a text. Lines end between words; scripts without spaces say in their own ways where these are.
void findLineEnds(std::u32string_view text, std::vector<LineEnd>& ends);
