#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/data/json.h"
#include "engine/lifetime/world_value.h"
#include "engine/object/object.h"

/// A dialog of the device, not of the game: a card with a title, a text and buttons below each other. Each button
/// closes the system screen with its answer, which is also the button's name.
struct SystemForm {
  struct Choice {
    std::string answer, text;
  };
  std::string title, text;
  std::vector<Choice> choices;
};
void buildSystemForm(Object& canvas, const SystemForm& form);

/// Finds what such a dialog says by its key, in the player's language. The game brings it, with its other texts.
extern WorldValue<std::function<std::string(const std::string& key)>> systemWords;

/// Makes objects of a template that is written in code: system screens must work before any bundle is there. Their one
/// sprite is "rounded", white with round corners.
Object& buildFromJson(Object& parent, const Json& json);
/// The template of one text in such a screen.
Json systemText(const std::string& name, const std::string& text, float size, const char* colour, glm::vec2 room);
