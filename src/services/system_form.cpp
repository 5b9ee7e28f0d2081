/*
 * Builds simple dialogs from JSON templates, without needing a bundle. `buildSystemForm` describes
 * a dimmed screen with a card of texts and buttons, `buildFromJson` turns that into objects, and
 * the buttons are then looked up by name and connected. Pressing one closes the system screen with
 * that choice's answer.
 */
#include "services/system_form.h"

#include "engine/canvas/button.h"
#include "engine/drawing/sprite.h"
#include "engine/log/log.h"
#include "engine/object/template.h"
#include "engine/system_screen/system_screen.h"

// Unless somebody sets another function, each key comes back as its own text.
WorldValue<std::function<std::string(const std::string&)>> systemWords([](const std::string& key) { return key; });

namespace {

/// A white rectangle with round corners, drawn here: no bundle may be there yet.
std::shared_ptr<const Sprite> makeRounded() {
  constexpr int Size = 64;
  constexpr float Radius = 28;
  Pixels pixels{.width = Size, .height = Size, .levels = {std::vector<uint8_t>(Size * Size * 4, 255)}};
  for (int y = 0; y < Size; ++y) {
    for (int x = 0; x < Size; ++x) {
      // Distance of the pixel's centre from the middle, with the four quarters folded into one.
      glm::vec2 fromMiddle = glm::abs(glm::vec2(x, y) + 0.5f - Size / 2.0f);
      // How far the pixel lies outside the rounded edge, negative within. The corner pixel is 31.5
      // from the middle both ways, 27.5 past the inner square, so 38.9 - 28 = 10.9 beyond and
      // clear. The middle of the top edge gives 27.5 - 28 = -0.5 and is fully opaque.
      float beyond = glm::length(glm::max(fromMiddle - (Size / 2.0f - Radius), glm::vec2(0))) - Radius;
      // Only alpha changes, and it fades over one pixel to smooth the edge: a centre right on the
      // arc gets half.
      pixels.levels[0][size_t(y * Size + x) * 4 + 3] = uint8_t(glm::clamp(0.5f - beyond, 0.0f, 1.0f) * 255);
    }
  }
  auto sprite = std::make_shared<Sprite>();
  sprite->name = "rounded";
  sprite->picture = std::make_shared<SpritePicture>(pixels);
  sprite->size = glm::vec2(Size);
  // As wide as the corners, which leaves 8 of the 64 pixels between them.
  sprite->border = glm::vec4(Radius);
  return sprite;
}

}  // namespace

Object& buildFromJson(Object& parent, const Json& json) {
  struct : TemplateSource {
    std::shared_ptr<const Sprite> rounded;
    std::shared_ptr<const void> asset(const char*, const std::string&) override {
      // Every asset a template asks for is this one sprite, whatever its name, drawn once for each
      // form.
      if (!rounded) rounded = makeRounded();
      return rounded;
    }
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
  // `Inner` is the card's width less its padding of 40 on both sides.
  constexpr float Width = 640, Inner = 560, ButtonHeight = 92;
  Json lines = Json::array({systemText("title", form.title, 40, "#22222a", {Inner, 70}),
                            systemText("text", form.text, 30, "#4a4a55", {Inner, 260})});
  for (const SystemForm::Choice& choice : form.choices) {
    // Compares addresses, so `choice` must stay a reference; a copy would never be the first. The
    // first choice gets the highlighted colours.
    bool isFirst = &choice == &form.choices.front();
    glm::vec2 room{Inner - 40, ButtonHeight - 20};
    lines.push_back(
        {{"name", choice.answer},
         {"size", {Inner, ButtonHeight}},
         {"Image", {{"sprite", "rounded"}, {"colour", isFirst ? "#3478f6" : "#e2e2e8"}, {"hits", true}}},
         {"Button", Json::object()},
         {"children", Json::array({systemText("text", choice.text, 34, isFirst ? "#ffffff" : "#22222a", room)})}});
  }
  // The height of 100 is only a start: `fitHeight` lets the layout fit it to the lines.
  Json card = {{"name", "card"},
               {"size", {Width, 100}},
               {"Image", {{"sprite", "rounded"}, {"colour", "#f6f6f8"}}},
               {"Layout", {{"spacing", {0, 16}}, {"padding", {40, 40, 40, 40}}, {"fitHeight", true}}},
               {"children", lines}};
  Json screen = {{"name", "dim"},
                 {"anchorMin", {0, 0}},
                 {"anchorMax", {1, 1}},
                 {"Image", {{"colour", "#000000a0"}, {"hits", true}}},
                 {"children", Json::array({card})}};
  Object& dim = buildFromJson(canvas, screen);
  for (const SystemForm::Choice& choice : form.choices) {
    // An answer is also its button's object name, so the answers of one form must differ from each
    // other and from the names used above.
    dim.findDeep(choice.answer)->get<Button>()->onClick.add([answer = choice.answer] { closeSystemScreen(answer); });
  }
}
