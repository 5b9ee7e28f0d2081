#pragma once

/// The darkness of lessons, with its holes, for the materials that name it.
void addGuideShaders();
