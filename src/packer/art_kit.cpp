#include "packer/art_kit.h"

#include <fmt/format.h>

#include <cmath>
#include <map>

namespace {

constexpr const char* Ink = "#3a2a5e";
constexpr const char* Shadow = "#2a1650";

const std::map<std::string, Tones>& palette() {
  static const std::map<std::string, Tones> palette{
      {"red", {"#ff7d78", "#f0463f", "#b3262b"}},         {"orange", {"#ffb458", "#ff8c1f", "#c45d08"}},
      {"yellow", {"#ffe56b", "#ffc91f", "#cf8f07"}},      {"green", {"#8fe26b", "#4fbf3a", "#2c8526"}},
      {"lightblue", {"#8be6ff", "#3fc4f5", "#1a88bd"}},   {"blue", {"#7ba4ff", "#3f6ff0", "#2546ad"}},
      {"purple", {"#b583f7", "#8449e0", "#552a9f"}},      {"white", {"#ffffff", "#eef1fa", "#a9b1cd"}},
      {"pink", {"#ffa3d2", "#f765ae", "#b83579"}},        {"brown", {"#c08a5e", "#94603a", "#5f3a20"}},
      {"lightpurple", {"#dcc2ff", "#c39bf7", "#8f63cc"}}, {"gray", {"#9aa2bd", "#6f7894", "#474e66"}},
      {"cream", {"#fffaf0", "#ffefd6", "#d9b98c"}},       {"lilac", {"#8d7bd8", "#6d59c0", "#493a92"}},
      {"wood", {"#f2c48d", "#dda063", "#a76b38"}},        {"silver", {"#e8ebf5", "#c4cade", "#8b93b3"}},
      {"night", {"#5a4a94", "#3f3172", "#271c4c"}},
  };
  return palette;
}

using Attributes = std::map<std::string, std::string>;

/// One element's attributes with numbers where shapes want them.
class Shape {
 public:
  Shape(std::string name, Attributes attributes, std::vector<std::string>& problems)
      : _name(std::move(name)), _attributes(std::move(attributes)), _problems(problems) {}

  float number(const char* attribute, float otherwise = 0) const {
    auto found = _attributes.find(attribute);
    if (found == _attributes.end()) return otherwise;
    char* end = nullptr;
    float value = std::strtof(found->second.c_str(), &end);
    if (end == found->second.c_str()) _problems.push_back(_name + ": " + attribute + " is no number");
    return value;
  }
  std::string text(const char* attribute, std::string otherwise) const {
    auto found = _attributes.find(attribute);
    return found == _attributes.end() ? otherwise : found->second;
  }
  Tones tones(const char* otherwise) const {
    std::string colour = text("colour", otherwise);
    Tones tones = tonesOf(colour);
    if (tones.face.empty()) _problems.push_back(_name + ": no colour " + colour);
    return tones;
  }
  std::string colour(const char* otherwise) const { return text("colour", otherwise); }

 private:
  std::string _name;
  Attributes _attributes;
  std::vector<std::string>& _problems;
};

/// The one shape of the game: a soft shadow, a dark lip, a bright face, a gloss along the top. `height` counts the face
/// and the lip together.
std::string slab(const Shape& s) {
  float x = s.number("x"), y = s.number("y"), w = s.number("width", 100), lip = s.number("lip", 10);
  float h = s.number("height", 100) - lip, r = std::min({s.number("radius", 30), w / 2, h / 2});
  Tones tones = s.tones("lilac");
  std::string out;
  if (s.number("shadow", 1) > 0) {
    out += fmt::format(
        R"svg(<rect x="{}" y="{}" width="{}" height="{}" rx="{}" fill="{}" opacity=".28" filter="url(#tight)"/>)svg",
        x + 1, y + lip + 6, w - 2, h, r, Shadow);
  }
  out += fmt::format(R"svg(<rect x="{}" y="{}" width="{}" height="{}" rx="{}" fill="{}"/>)svg", x, y + lip, w, h, r,
                     tones.lip);
  out += fmt::format(R"svg(<rect x="{}" y="{}" width="{}" height="{}" rx="{}" fill="url(#{})"/>)svg", x, y, w, h, r,
                     s.colour("lilac"));
  out += fmt::format(
      R"svg(<rect x="{}" y="{}" width="{}" height="{}" rx="{}" fill="none" stroke="#fff" stroke-opacity=".22" stroke-width="2.5"/>)svg",
      x + 2.5, y + 2.5, w - 5, h - 5, std::max(0.0f, r - 2.5f));
  if (s.number("gloss", 1) > 0) {
    float thick = std::max(8.0f, h * 0.15f);
    out += fmt::format(R"svg(<rect x="{}" y="{}" width="{}" height="{}" rx="{}" fill="#fff" opacity=".45"/>)svg",
                       x + r * 0.5f, y + 6, std::max(0.0f, w - r), thick, thick / 2);
  }
  return out;
}

constexpr const char* SmallStar = "M0 -16l5 11 12 1-9 8 3 12-11-6-11 6 3-12-9-8 12-1z";

std::string coin(const Shape& s) {
  float x = s.number("x"), y = s.number("y"), r = s.number("radius", 37);
  return fmt::format(
      R"svg(<circle cx="{0}" cy="{2}" r="{3}" fill="#cf8f07"/><circle cx="{0}" cy="{1}" r="{3}" fill="url(#yellow)"/>)svg"
      R"svg(<circle cx="{0}" cy="{1}" r="{4}" fill="none" stroke="#cf8f07" stroke-width="{5}" opacity=".7"/>)svg"
      R"svg(<path d="M{6} {7}A{8} {8} 0 0 1 {9} {10}" fill="none" stroke="#fff" stroke-width="{5}" stroke-linecap="round" opacity=".8"/>)svg"
      R"svg(<g transform="translate({0} {1}) scale({11})"><path d="{12}" fill="#fff6cf"/></g>)svg",
      x, y, y + r * 0.14f, r, r * 0.7f, r * 0.11f, x - r * 0.78f, y - r * 0.36f, r * 0.86f, x - r * 0.1f, y - r * 0.86f,
      r / 37, SmallStar);
}

std::string star(const Shape& s) {
  constexpr const char* Path = "M0 -60L18 -20 60 -16 28 12 38 54 0 32 -38 54 -28 12 -60 -16 -18 -20z";
  Tones tones = s.tones("yellow");
  return fmt::format(
      R"svg(<g transform="translate({0} {1}) rotate({2}) scale({3})" stroke-linejoin="round">)svg"
      R"svg(<path d="{4}" transform="translate(0 9)" fill="{5}" stroke="{5}" stroke-width="16"/>)svg"
      R"svg(<path d="{4}" fill="url(#{6})" stroke="{7}" stroke-width="16"/>)svg"
      R"svg(<path d="M-30 -14L-10 -18 0 -42" fill="none" stroke="#fff" stroke-width="9" stroke-linecap="round" opacity=".7"/></g>)svg",
      s.number("x"), s.number("y"), s.number("turn"), s.number("radius", 66) / 68, Path, tones.lip, s.colour("yellow"),
      tones.face);
}

std::string screw(const Shape& s) {
  float x = s.number("x"), y = s.number("y"), r = s.number("radius", 25), a = r * 0.42f;
  Tones tones = s.tones("red");
  return fmt::format(
      R"svg(<ellipse cx="{0}" cy="{2}" rx="{3}" ry="{4}" fill="#2a1650" opacity=".35" filter="url(#tight)"/>)svg"
      R"svg(<circle cx="{0}" cy="{5}" r="{4}" fill="{6}"/><circle cx="{0}" cy="{1}" r="{4}" fill="{7}"/><circle cx="{0}" cy="{1}" r="{4}" fill="url(#steel)"/>)svg"
      R"svg(<circle cx="{0}" cy="{1}" r="{8}" fill="none" stroke="{6}" stroke-opacity=".5" stroke-width="{9}"/>)svg"
      R"svg(<g transform="rotate({10} {0} {1})" stroke="{6}" stroke-width="{11}" stroke-linecap="round"><path d="M{12} {1}H{13}M{0} {14}V{15}"/></g>)svg",
      x, y, y + r * 0.28f, r * 1.04f, r, y + r * 0.12f, tones.lip, tones.face, r * 0.74f, r * 0.09f,
      s.number("turn", 24), r * 0.3f, x - a, x + a, y - a, y + a);
}

std::string hole(const Shape& s) {
  float x = s.number("x"), y = s.number("y"), r = s.number("radius", 25);
  return fmt::format(
      R"svg(<circle cx="{0}" cy="{1}" r="{2}" fill="#2f2157" opacity=".55"/><circle cx="{0}" cy="{3}" r="{4}" fill="#2f2157" opacity=".4"/>)svg"
      R"svg(<path d="M{5} {6}A{7} {7} 0 0 0 {8} {6}" fill="none" stroke="#fff" stroke-opacity=".28" stroke-width="2.5" stroke-linecap="round"/>)svg",
      x, y, r, y + 3, r - 4, x - r * 0.7f, y + r * 0.68f, r * 0.98f, x + r * 0.7f);
}

std::string bolt(const Shape& s) {
  Tones tones = s.tones("lightblue");
  return fmt::format(
      R"svg(<g transform="translate({} {}) scale({})" stroke-linejoin="round"><path d="M6 -44L-32 8H-6L-18 44 28 -12H2L14 -44z" fill="{}" stroke="{}" stroke-width="9" transform="translate(0 5)"/>)svg"
      R"svg(<path d="M6 -44L-32 8H-6L-18 44 28 -12H2L14 -44z" fill="url(#{})" stroke="{}" stroke-width="7"/><path d="M2 -34L-18 -4" stroke="#fff" stroke-width="6" stroke-linecap="round" opacity=".75"/></g>)svg",
      s.number("x"), s.number("y"), s.number("radius", 44) / 44, tones.lip, tones.lip, s.colour("lightblue"),
      tones.lip);
}

std::string heart(const Shape& s) {
  constexpr const char* Path = "M0 38C-60 2 -44 -40 -18 -38 -6 -37 0 -26 0 -26 0 -26 6 -37 18 -38 44 -40 60 2 0 38z";
  Tones tones = s.tones("red");
  return fmt::format(
      R"svg(<g transform="translate({0} {1}) scale({2})"><path d="{4}" fill="{5}" transform="translate(0 7)"/><path d="{4}" fill="url(#{6})"/>)svg"
      R"svg(<path d="M-30 -12Q-30 -26 -18 -27" fill="none" stroke="#fff" stroke-width="8" stroke-linecap="round" opacity=".7"/>{3}</g>)svg",
      s.number("x"), s.number("y"), s.number("radius", 40) / 40, "", Path, tones.lip, s.colour("red"));
}

std::string gem(const Shape& s) {
  Tones tones = s.tones("pink");
  return fmt::format(
      R"svg(<g transform="translate({0} {1}) scale({2})" stroke-linejoin="round"><path d="M-26 -30H26L44 -6 0 40 -44 -6z" fill="{3}" stroke="{3}" stroke-width="8" transform="translate(0 5)"/>)svg"
      R"svg(<path d="M-26 -30H26L44 -6 0 40 -44 -6z" fill="url(#{4})" stroke="{5}" stroke-width="6"/><path d="M-16 -30L0 -6 16 -30M-44 -6H44M0 -6V40" fill="none" stroke="#fff" stroke-opacity=".45" stroke-width="4"/></g>)svg",
      s.number("x"), s.number("y"), s.number("radius", 42) / 42, tones.lip, s.colour("pink"), tones.face);
}

using Draw = std::string (*)(const Shape&);
const std::map<std::string, Draw>& shapes() {
  static const std::map<std::string, Draw> shapes{{"slab", slab}, {"coin", coin}, {"star", star},   {"screw", screw},
                                                  {"hole", hole}, {"bolt", bolt}, {"heart", heart}, {"gem", gem}};
  return shapes;
}

/// Reads the attributes of the tag that begins at `place`; moves to its end.
Attributes readAttributes(const std::string& text, size_t& place) {
  Attributes result;
  while (place < text.size() && text[place] != '>') {
    if (std::isalpha((unsigned char)text[place])) {
      size_t equals = text.find('=', place);
      size_t open = equals == std::string::npos ? equals : text.find_first_of("'\"", equals);
      size_t close = open == std::string::npos ? open : text.find(text[open], open + 1);
      if (close == std::string::npos) return result;
      result[text.substr(place, equals - place)] = text.substr(open + 1, close - open - 1);
      place = close + 1;
    } else {
      ++place;
    }
  }
  return result;
}

std::string definitions() {
  std::string out;
  for (const auto& [name, tones] : palette()) {
    out += fmt::format(
        R"svg(<linearGradient id="{}" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="{}"/><stop offset="1" stop-color="{}"/></linearGradient>)svg",
        name, tones.light, tones.face);
  }
  return out +
         R"svg(<radialGradient id="glow"><stop offset="0" stop-color="#fff" stop-opacity=".9"/><stop offset=".4" stop-color="#fff" stop-opacity=".35"/><stop offset="1" stop-color="#fff" stop-opacity="0"/></radialGradient>)svg"
         R"svg(<radialGradient id="steel" cx=".38" cy=".3" r=".85"><stop offset="0" stop-color="#fff" stop-opacity=".85"/><stop offset=".45" stop-color="#fff" stop-opacity=".12"/><stop offset="1" stop-color="#000" stop-opacity=".22"/></radialGradient>)svg"
         R"svg(<filter id="soft" x="-40%" y="-40%" width="180%" height="180%"><feGaussianBlur stdDeviation="9"/></filter>)svg"
         R"svg(<filter id="tight" x="-30%" y="-30%" width="160%" height="170%"><feGaussianBlur stdDeviation="4"/></filter>)svg";
}

/// "40", "30 20" or "l b r t", as four numbers.
glm::vec4 readSides(const std::string& text) {
  glm::vec4 v(0);
  int count = std::sscanf(text.c_str(), "%f %f %f %f", &v.x, &v.y, &v.z, &v.w);
  if (count == 1) return glm::vec4(v.x);
  if (count == 2) return {v.x, v.y, v.x, v.y};
  return v;
}

void replaceColours(std::string& text, std::vector<std::string>& problems) {
  for (size_t place = 0; (place = text.find("kit:", place)) != std::string::npos;) {
    size_t end = text.find_first_not_of("abcdefghijklmnopqrstuvwxyz.", place + 4);
    std::string name = text.substr(place + 4, end - place - 4), colour;
    size_t dot = name.find('.');
    Tones tones = tonesOf(name.substr(0, dot));
    std::string part = dot == std::string::npos ? "" : name.substr(dot + 1);
    if (name == "ink")
      colour = Ink;
    else if (part.empty())
      colour = tones.face.empty() ? "" : "url(#" + name + ")";
    else
      colour = part == "light" ? tones.light : part == "face" ? tones.face : part == "lip" ? tones.lip : "";
    if (colour.empty()) problems.push_back("no colour kit:" + name);
    text.replace(place, end - place, colour);
    place += colour.size();
  }
}

}  // namespace

Tones tonesOf(const std::string& colour) {
  auto found = palette().find(colour);
  return found == palette().end() ? Tones() : found->second;
}

Art expandArt(const std::string& source, std::vector<std::string>& problems) {
  Art art;
  size_t open = source.find("<art");
  size_t close = source.rfind("</art>");
  if (open == std::string::npos || close == std::string::npos) {
    problems.push_back("no <art> element");
    return art;
  }
  size_t place = open + 4;
  Attributes root = readAttributes(source, place);
  Shape about("art", root, problems);
  art.size = {about.number("width"), about.number("height")};
  art.bleed = readSides(about.text("bleed", "0"));
  art.border = readSides(about.text("border", "0"));
  art.scale = about.number("scale", art.scale);
  if (art.size.x <= 0 || art.size.y <= 0) problems.push_back("art: no width or height");

  std::string body;
  for (++place; place < close;) {
    size_t tag = std::min(source.find('<', place), close);
    body += source.substr(place, tag - place);
    if (tag == close) break;
    size_t nameEnd = source.find_first_not_of("abcdefghijklmnopqrstuvwxyz", tag + 1);
    auto shape = shapes().find(source.substr(tag + 1, nameEnd - tag - 1));
    if (shape == shapes().end()) {
      body += '<';
      place = tag + 1;
      continue;
    }
    place = nameEnd;
    body += shape->second(Shape(shape->first, readAttributes(source, place), problems));
    ++place;
  }
  replaceColours(body, problems);
  glm::vec2 whole = art.size + glm::vec2(art.bleed.x + art.bleed.z, art.bleed.y + art.bleed.w);
  art.svg = fmt::format(
      R"svg(<svg xmlns="http://www.w3.org/2000/svg" width="{0}" height="{1}" viewBox="{2} {3} {0} {1}"><defs>{4}</defs>{5}</svg>)svg",
      whole.x, whole.y, -art.bleed.x, -art.bleed.w, definitions(), body);
  return art;
}
