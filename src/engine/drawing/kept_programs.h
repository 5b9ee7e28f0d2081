#pragma once

#include <GLES3/gl3.h>

#include <cstdint>

// Drawing programs as the driver has built them, kept in the player's folder: later starts need not build them again.

/// Fills a new program with what is kept of these sources; false when there is nothing that this driver takes.
bool readKeptProgram(GLuint program, uint64_t sources);
void keepProgram(GLuint program, uint64_t sources);
