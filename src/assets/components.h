#pragma once

/// What templates may name of this room.
void registerAssets();
