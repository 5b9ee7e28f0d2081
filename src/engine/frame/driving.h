#pragma once

#include <glm/glm.hpp>
#include <string>

#include "engine/object/object.h"

// Hands for tests and for the level-playing bot. They touch the screen as a player's would, through the same input, and
// run the frames that it takes. Points are screen points.

/// The middle of a canvas element, or where the camera sees an object of the scene.
glm::vec2 screenPointOf(const Object& object);
/// Whether a finger on that point would touch the object: it is active, on the screen, and no element covers it.
bool isInReach(const Ref<Object>& object);

void tap(glm::vec2 point);
/// False, and nothing is touched, when it is out of reach.
bool tap(const Ref<Object>& object);

void drag(glm::vec2 from, glm::vec2 to, double seconds = 0.25);
bool drag(const Ref<Object>& object, glm::vec2 by, double seconds = 0.25);

/// Two fingers around a middle, from one distance to another.
void pinch(glm::vec2 middle, float fromDistance, float toDistance, double seconds = 0.25);

void back();                        ///< the back key
void typeText(const std::string&);  ///< on the keyboard; "\b" erases, "\n" is Enter
