#pragma once

#include <string>

/// Reads where the game's servers are. Those without an address are played here, in this process and behind a port of
/// this machine; nobody else in the game knows the difference.
void findServers(const std::string& contentFolder);
/// They are gone, as when the network is.
void stopLocalServers();
