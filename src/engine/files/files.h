#pragma once

#include <optional>
#include <string>
#include <string_view>

/// The folder that keeps everything the player has; made on first use, for nobody else to look into. Set once at the
/// start. One that is there already may hold more than the game: it stays as open as it is.
void setDataFolder(const std::string& folder);
const std::string& dataFolder();

/// A whole file, or none when it is not there.
std::optional<std::string> readFile(const std::string& path);
/// What the game keeps is the player's alone: the device's id, from which others could log in as him, is in most of it.
/// Content is packed for everybody.
enum class Readers { Owner, Everybody };

/// Replaces a file in one step: a reader, or a crash, meets the old one or the new one, never half of it. A link there
/// is replaced, not followed.
bool writeFile(const std::string& path, std::string_view bytes, Readers readers = Readers::Owner);
/// The same for a file or folder that is there already, where the disk knows owners: a USB stick doesn't.
void keepFromOthers(const std::string& path);
