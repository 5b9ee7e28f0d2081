#pragma once

/// Shows a page of ours outside the game. No ad greets the player who comes back from it.
void openPage(const char* address);
/// The game's page in the device's store.
void openStorePage();
