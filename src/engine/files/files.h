#pragma once

#include <optional>
#include <string>
#include <string_view>

/// The folder that keeps everything the player has; made on first use. Set once at the start.
void setDataFolder(const std::string& folder);
const std::string& dataFolder();

/// A whole file, or none when it is not there.
std::optional<std::string> readFile(const std::string& path);
/// Replaces a file in one step: a reader, or a crash, meets the old one or the new one, never half of it.
/// `onlyOwner`: nobody else on the machine may read it.
bool writeFile(const std::string& path, std::string_view bytes, bool onlyOwner = false);
