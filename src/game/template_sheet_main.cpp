// Shows one template alone in a picture, to judge it:
//   template_sheet CONTENT FOLDER/NAME PICTURE.png [WIDTHxHEIGHT] [+path | -path]...
// with "+" and "-" before objects that it shows or hides first.

#include <cstdio>
#include <filesystem>

#include "assets/encrypt_util.h"
#include "assets/font_loader.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"

#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/drawing/backend.h"
#include "engine/files/files.h"
#include "engine/frame/frame.h"
#include "engine/object/world.h"
#include "engine/picture/draw_frame.h"
#include "engine/time/clock.h"
#include "engine/window/window.h"
#include "game/components.h"

/// What the game would write, as the template's maker has imagined it.
static void showSamples(const Object& shown, const ResLoader& loader) {
  auto bundle = ResManager::Instance()->LoadAssetsFromAB(loader.AssetName);
  // Samples belong to labels by their place in the list. Without a list nothing happens, labels
  // beyond its end keep their own text, and so does one whose sample is empty: ["", "250"] changes
  // only the second label.
  auto samples = readRecord<std::vector<std::string>>(bundle->bytesOf("samples", loader.PrefabName));
  const auto labels = shown.allBelow<Label>(true);
  for (size_t i = 0; samples && i < std::min(labels.size(), samples->size()); ++i) {
    if (!(*samples)[i].empty()) labels[i]->setText((*samples)[i]);
  }
}

int main(int count, char** arguments) {
  glm::ivec2 size(768, 1364);
  // The size must be the fourth argument as soon as there are more than three, so objects can be
  // shown or hidden only when it is given too.
  if (count < 4 || (count > 4 && std::sscanf(arguments[4], "%dx%d", &size.x, &size.y) != 2))
    return std::fprintf(stderr,
                        "usage: template_sheet CONTENT FOLDER/NAME PICTURE.png [WIDTHxHEIGHT] [+path | -path]...\n"),
           2;
  std::string content = arguments[1];
  setDataFolder(std::filesystem::temp_directory_path());
  // The clock is stepped from here on, so the picture doesn't depend on how long loading takes.
  gameClock().setStepped(true);
  auto window = std::make_shared<Window>(WindowOptions{.size = size, .visible = false});
  useDrawingBackend(makeOpenGlBackend(window));
  registerComponents();
  ResUtil::SetDataPath(content);
  // Unlike the packer, this goes on without a readable cipher.json and takes default settings.
  EncryptUtil::setSettings(
      readRecord<CipherSettings>(readFile(content + "/cipher.json").value_or("")).value_or(CipherSettings()));
  LocaleManager::Instance().Init();
  LocaleManager::Instance().ResetTexts();
  setDefaultFont(FontLoader::Instance()->GetFontAsset("en"));

  Object& root = world().create("canvas");
  root.add<Canvas>();
  Object& back = world().create("back", &root);
  back.setAnchoring({.min = {0, 0}, .max = {1, 1}});
  back.add<Image>().setColour(Colour::fromText("#5b4a9e"));

  ResLoader loader = ResManager::Instance()->LoadUI("UI/" + std::string(arguments[2]));
  if (!loader.PrefabObj) return std::fprintf(stderr, "no template %s\n", arguments[2]), 1;
  Object& shown = instantiate(*loader.PrefabObj, &root);
  shown.setActive(true);
  showSamples(shown, loader);
  for (int i = 5; i < count; ++i) {
    // The sign is skipped to get the path. Only '+' shows the object; any other first character
    // hides it.
    Object* object = shown.find(arguments[i] + 1);
    if (!object) return std::fprintf(stderr, "nothing at %s\n", arguments[i] + 1), 1;
    object->setActive(arguments[i][0] == '+');
  }
  setDrawing(false);
  // Sixty steps pass undrawn so that opening animations can run, and only the one after them is
  // drawn for the picture.
  step(60);
  setDrawing(true);
  step();
  return writePicture(arguments[3]) ? 0 : 1;
}
