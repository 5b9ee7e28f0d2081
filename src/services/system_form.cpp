#include "services/system_form.h"

#include "engine/canvas/button.h"
#include "engine/log/log.h"
#include "engine/object/template.h"
#include "engine/system_screen/system_screen.h"

Object& buildFromJson(Object& parent, const Json& json) {
  struct : TemplateSource {
    std::shared_ptr<const void> asset(const char*, const std::string&) override { return nullptr; }
    void problem(const std::string& text) override { logError("System screen: {}", text); }
  } source;
  return Template::read(json, source)->instantiate(&parent);
}

Json systemText(const std::string& name, const std::string& text, float size, const char* colour, glm::vec2 room) {
  return {{"name", name},
          {"size", {room.x, room.y}},
          {"Label", {{"text", text}, {"size", size}, {"colour", colour}, {"look", "plain"}}}};
}

void buildSystemForm(Object& canvas, const SystemForm& form) {
  constexpr float Width = 640, Inner = 560, ButtonHeight = 92;
  Json lines = Json::array({systemText("title", form.title, 40, "#22222a", {Inner, 70}),
                            systemText("text", form.text, 30, "#4a4a55", {Inner, 260})});
  for (const SystemForm::Choice& choice : form.choices) {
    bool isFirst = &choice == &form.choices.front();
    glm::vec2 room{Inner - 40, ButtonHeight - 20};
    lines.push_back(
        {{"name", choice.answer},
         {"size", {Inner, ButtonHeight}},
         {"Image", {{"colour", isFirst ? "#3478f6" : "#e2e2e8"}, {"hits", true}}},
         {"Button", Json::object()},
         {"children", Json::array({systemText("text", choice.text, 34, isFirst ? "#ffffff" : "#22222a", room)})}});
  }
  Json card = {{"name", "card"},
               {"size", {Width, 100}},
               {"Image", {{"colour", "#f6f6f8"}}},
               {"Layout", {{"spacing", {0, 16}}, {"padding", {40, 40, 40, 40}}, {"fitHeight", true}}},
               {"children", lines}};
  Json screen = {{"name", "dim"},
                 {"anchorMin", {0, 0}},
                 {"anchorMax", {1, 1}},
                 {"Image", {{"colour", "#000000a0"}, {"hits", true}}},
                 {"children", Json::array({card})}};
  Object& dim = buildFromJson(canvas, screen);
  for (const SystemForm::Choice& choice : form.choices) {
    dim.findDeep(choice.answer)->get<Button>()->onClick.add([answer = choice.answer] { closeSystemScreen(answer); });
  }
}
