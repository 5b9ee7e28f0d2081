#pragma once

/// For whoever makes levels: the game goes straight into that level, with a player of its own who knows every lesson.
/// Before the first frame.
void tryLevel(int level);
