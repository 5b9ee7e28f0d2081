#pragma once

#include <string>

/// Draws the whole picture: the scene through its camera, then the canvases over it. The frame calls it.
void drawFrame();

/// Off while a run only hurries to the frame that matters: nothing is painted then, all else goes on.
void setDrawing(bool on);

/// Writes the last picture as a PNG. False when there is none, as on the back end that only counts.
bool writePicture(const std::string& file);
