#pragma once

#include <string>
#include <string_view>

/// Makes bytes small; what comes back carries a checksum, so that damage is noticed.
std::string compress(std::string_view bytes);
/// Throws when that gives anything but `size` whole bytes.
std::string uncompress(std::string_view compressed, size_t size);
