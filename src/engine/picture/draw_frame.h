#pragma once

#include <string>

#include "engine/drawing/texture.h"

class Camera;
struct Rectangle;

/// Draws the whole picture: the scene through its camera, then the canvases over it. The frame calls it.
void drawFrame();

/// Off while a run only hurries to the frame that matters: nothing is painted then, all else goes on.
void setDrawing(bool on);

/// The last picture, and what a camera sees of the scene alone; empty on the back end that only counts.
Pixels lastPicture();
Pixels pictureOf(const Camera& camera);
/// What lies in a rectangle of screen points; a part beyond the edge is left out.
Pixels cutOut(const Pixels& pixels, const Rectangle& area);

/// Writes pixels as a PNG, by default the last picture. False when there are none.
bool writePicture(const std::string& file, const Pixels& pixels);
bool writePicture(const std::string& file);
