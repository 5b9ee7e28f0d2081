// Draws all drawings below a folder on one picture, to judge them side by side: art_sheet FOLDER PICTURE.png [WORD]

#include <fmt/format.h>
#include <librsvg/rsvg.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "packer/art_kit.h"

int main(int count, char** arguments) {
  if (count < 3) return std::fprintf(stderr, "usage: art_sheet FOLDER PICTURE.png [WORD]\n"), 2;
  if (!std::filesystem::is_directory(arguments[1])) return std::fprintf(stderr, "no folder %s\n", arguments[1]), 1;
  std::vector<std::filesystem::path> files;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(arguments[1])) {
    // The word is looked for in the whole path, so a folder's name can select all drawings in it.
    bool wanted = count < 4 || entry.path().string().find(arguments[3]) != std::string::npos;
    if (wanted && entry.path().extension() == ".svg") files.push_back(entry.path());
  }
  // Directories are listed in no fixed order; sorting keeps the sheet the same from run to run.
  std::sort(files.begin(), files.end());

  constexpr float Width = 1600, Gap = 14, Name = 14;
  float x = Gap, y = Gap, row = 0;
  std::string body;
  int problemCount = 0;
  for (const auto& file : files) {
    std::ifstream stream(file);
    std::vector<std::string> problems;
    Art art = expandArt(std::string(std::istreambuf_iterator<char>(stream), {}), problems);
    for (const std::string& problem : problems) std::fprintf(stderr, "%s: %s\n", file.c_str(), problem.c_str());
    problemCount += int(problems.size());
    // A drawing with problems is reported and left off the sheet, while the others are still
    // drawn.
    if (!problems.empty()) continue;
    // The bleed is added on all four sides: x and z widen the drawing, y and w make it higher.
    glm::vec2 size = art.size + glm::vec2(art.bleed.x + art.bleed.z, art.bleed.y + art.bleed.w);
    // The longer side is held to 420 and small drawings are never enlarged: 840 by 420 is halved
    // to 420 by 210, while 200 by 100 stays as it is.
    float shrink = std::min(1.0f, 420 / std::max(size.x, size.y));
    glm::vec2 shown = size * shrink;
    // A column is at least as wide as its caption, reckoned at 6.2 a character, so 20 characters
    // need 124 even below a tiny icon.
    float column = std::max(shown.x, float(file.stem().string().size()) * 6.2f);
    // Starts a new row below the tallest drawing of the last one, with room for its captions.
    if (x + column > Width) x = Gap, y += row + Gap + Name, row = 0;
    std::string own = "sheet" + std::to_string(&file - files.data()) + "piece";  // names are one drawing's own
    // The new name itself ends in "piece", so the search must go on behind it or it would replace
    // the same place forever. The third file's names begin with "sheet2piece".
    for (size_t place = 0; (place = art.svg.find("piece", place)) != std::string::npos; place += own.size())
      art.svg.replace(place, 5, own);
    body += fmt::format(R"svg(<g transform="translate({} {}) scale({})">{}</g>)svg", x, y, shrink, art.svg);
    body += fmt::format(R"svg(<text x="{}" y="{}" font-family="sans-serif" font-size="11" fill="#fff">{}</text>)svg", x,
                        y + shown.y + 11, file.stem().string());
    x += column + Gap;
    row = std::max(row, shown.y);
  }
  // The last row has not been added to y yet, so its height and caption are counted here.
  float height = y + row + Name + Gap;
  std::string sheet = fmt::format(
      R"svg(<svg xmlns="http://www.w3.org/2000/svg" width="{0}" height="{1}"><rect width="{0}" height="{1}" fill="#a08ce8"/>{2}</svg>)svg",
      Width, height, body);

  GError* problem = nullptr;
  RsvgHandle* handle = rsvg_handle_new_from_data((const guint8*)sheet.data(), sheet.size(), &problem);
  cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, int(Width), int(height));
  cairo_t* context = cairo_create(surface);
  RsvgRectangle area{0, 0, Width, height};
  bool drawn = handle && rsvg_handle_render_document(handle, context, &area, &problem);
  if (!drawn) return std::fprintf(stderr, "can't be drawn: %s\n", problem->message), 1;
  // The || makes this 0 or 1: the result is 0 only if the picture was written and no drawing had a
  // problem.
  return cairo_surface_write_to_png(surface, arguments[2]) || problemCount;
}
