#pragma once

/// Readies the skies behind the toys, before anything is drawn.
void registerSkies();

/// Hangs the sky of a level: another every few levels, and one of their own for hard and super hard ones. The same level
/// always has the same.
void hangSky(int level, int difficulty);
