#pragma once

/// Hangs the game's sky behind the model.
void hangSky();
