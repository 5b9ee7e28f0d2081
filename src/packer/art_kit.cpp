/*
 * Turns a drawing written in a small language of shapes and figures into one plain SVG text.
 * expandArt takes the root's attributes, then expandShapes walks the body, copying ordinary SVG
 * and putting generated markup in place of each tag it knows; a figure's body goes back through
 * the same walk, so figures can be built from shapes and other figures. One Expansion travels
 * through that recursion and carries the current rim, the silhouette mode and the numbering of
 * ids. Colours written as kit:name are resolved after expansion, so those inside figure bodies are
 * caught as well. Mistakes are appended to the caller's list of problems, and a result comes back
 * regardless.
 */
#include "packer/art_kit.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <map>

#include "packer/art_figures.h"

namespace {

// Used for the rim behind figures and for kit:ink, which replaceColours handles before it looks at
// the palette's result.
constexpr const char* Ink = "#3a2a5e";
// The shadow under slabs. tray spells out the same value inside its format string, so change both
// together.
constexpr const char* Shadow = "#2a1650";

/// The twelve colours of screws stay apart for colour-blind eyes by how light they are: keep that when changing one.
const std::map<std::string, Tones>& palette() {
  // Each name is also the id of a gradient made by definitions, so it must differ from the ids
  // there (glow, steel, soft, tight) and from the piece ids. Keep names to lowercase letters:
  // replaceColours stops reading a name at anything else but a dot.
  static const std::map<std::string, Tones> palette{
      {"red", {"#fb6a62", "#dd3028", "#96191c"}},         {"orange", {"#ffae4f", "#f58410", "#b85808"}},
      {"yellow", {"#ffe56b", "#ffc91f", "#cf8f07"}},      {"green", {"#93e884", "#5acb4e", "#2f8a35"}},
      {"lightblue", {"#9aecff", "#56d2fc", "#1f8fc2"}},   {"blue", {"#62a0ff", "#1f70f8", "#154bb0"}},
      {"purple", {"#a566ee", "#7434c7", "#4a1f87"}},      {"white", {"#ffffff", "#eef1fa", "#a9b1cd"}},
      {"pink", {"#ffaed8", "#fb72b6", "#bb3d7e"}},        {"brown", {"#c4926f", "#a06c4e", "#664029"}},
      {"lightpurple", {"#cbb0f5", "#a986df", "#7658b0"}}, {"gray", {"#8b91aa", "#62677f", "#40445a"}},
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

  // A missing attribute gives `otherwise`, but one that is present without a leading number gives
  // 0 and a problem. Text after the number is ignored, so "40px" reads as 40.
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
  // An unknown colour is reported here and gives empty tones; the caller goes on drawing with
  // them.
  Tones tones(const char* otherwise) const {
    std::string colour = text("colour", otherwise);
    Tones tones = tonesOf(colour);
    if (tones.face.empty()) _problems.push_back(_name + ": no colour " + colour);
    return tones;
  }
  // Gives only the name, unchecked, for use as a gradient id. The shapes that call it also call
  // tones() with the same default, and that is where an unknown name is reported.
  std::string colour(const char* otherwise) const { return text("colour", otherwise); }

 private:
  std::string _name;
  Attributes _attributes;
  // A reference to the caller's list, so that const methods can add to it; the list must outlive
  // the shape.
  std::vector<std::string>& _problems;
};

/// What one drawing's shapes share.
struct Expansion {
  std::vector<std::string>& problems;
  float rim = 0;            ///< of the figure that is being drawn
  bool silhouette = false;  ///< only outlines are wanted, to be drawn thick and dark behind a figure
  int pieces = 0;           ///< numbered, for names inside the drawing
};

/// The one shape of the game: a soft shadow, a dark lip, a bright face, a gloss along the top. `height` counts the face
/// and the lip together.
std::string slab(const Shape& s, Expansion&) {
  float x = s.number("x"), y = s.number("y"), w = s.number("width", 100), lip = s.number("lip", 10);
  // From here on h is the face alone. With the defaults, height 100 and lip 10 leave a face of 90,
  // and the radius is min(30, 50, 45) = 30. The limits keep the corners from exceeding half a
  // side.
  float h = s.number("height", 100) - lip, r = std::min({s.number("radius", 30), w / 2, h / 2});
  Tones tones = s.tones("lilac");
  std::string out;
  if (s.number("shadow", 1) > 0) {
    out += fmt::format(
        R"svg(<rect x="{}" y="{}" width="{}" height="{}" rx="{}" fill="{}" opacity=".28" filter="url(#tight)"/>)svg",
        x + 1, y + lip + 6, w - 2, h, r, Shadow);
  }
  // The lip is a copy of the face moved down by `lip`, so its lower edge lands at y + height. The
  // face drawn next covers all but the strip at the bottom.
  out += fmt::format(R"svg(<rect x="{}" y="{}" width="{}" height="{}" rx="{}" fill="{}"/>)svg", x, y + lip, w, h, r,
                     tones.lip);
  out += fmt::format(R"svg(<rect x="{}" y="{}" width="{}" height="{}" rx="{}" fill="url(#{})"/>)svg", x, y, w, h, r,
                     s.colour("lilac"));
  // A stroke lies half on each side of its path, so this inset of 2.5 keeps the 2.5 wide line
  // between 1.25 and 3.75 inside the face's edge.
  out += fmt::format(
      R"svg(<rect x="{}" y="{}" width="{}" height="{}" rx="{}" fill="none" stroke="#fff" stroke-opacity=".22" stroke-width="2.5"/>)svg",
      x + 2.5, y + 2.5, w - 5, h - 5, std::max(0.0f, r - 2.5f));
  if (s.number("gloss", 1) > 0) {
    // The gloss is 15% of the face's height but at least 8, so it stays visible on low slabs: a
    // face of 90 gets 13.5, a face of 40 gets 8.
    float thick = std::max(8.0f, h * 0.15f);
    out += fmt::format(R"svg(<rect x="{}" y="{}" width="{}" height="{}" rx="{}" fill="#fff" opacity=".45"/>)svg",
                       x + r * 0.5f, y + 6, std::max(0.0f, w - r), thick, thick / 2);
  }
  return out;
}

// Two translucent circles overlap to make depth. With radius 25 the inner one has radius 21 and
// sits 3 lower, so it reaches 24 below the centre and stays inside the outer one. The pale arc
// runs from lower left to lower right, just within the edge.
std::string hole(const Shape& s, Expansion&) {
  float x = s.number("x"), y = s.number("y"), r = s.number("radius", 25);
  return fmt::format(
      R"svg(<circle cx="{0}" cy="{1}" r="{2}" fill="#2f2157" opacity=".55"/><circle cx="{0}" cy="{3}" r="{4}" fill="#2f2157" opacity=".4"/>)svg"
      R"svg(<path d="M{5} {6}A{7} {7} 0 0 0 {8} {6}" fill="none" stroke="#fff" stroke-opacity=".28" stroke-width="2.5" stroke-linecap="round"/>)svg",
      x, y, r, y + 3, r - 4, x - r * 0.7f, y + r * 0.68f, r * 0.98f, x + r * 0.7f);
}

/// A sunken place in a slab: darker, with its own upper shade and a lit lower edge.
std::string tray(const Shape& s, Expansion&) {
  float x = s.number("x"), y = s.number("y"), w = s.number("width", 100), h = s.number("height", 40);
  float r = std::min({s.number("radius", 20), w / 2, h / 2});
  Tones tones = s.tones("lilac");
  // The order of the four layers makes the relief. The white one lies 3 lower than the rest and
  // shows only as a lit edge below; the dark veil covers the whole tray, and the last layer covers
  // the veil again except for the top 3 units, which stay as the upper shade.
  return fmt::format(R"svg(<rect x="{0}" y="{1}" width="{2}" height="{3}" rx="{4}" fill="#fff" opacity=".35"/>)svg"
                     R"svg(<rect x="{0}" y="{5}" width="{2}" height="{3}" rx="{4}" fill="{6}"/>)svg"
                     R"svg(<rect x="{0}" y="{5}" width="{2}" height="{3}" rx="{4}" fill="#2a1650" opacity=".28"/>)svg"
                     R"svg(<rect x="{0}" y="{1}" width="{2}" height="{7}" rx="{4}" fill="{6}"/>)svg",
                     x, y + 3, w, h, r, y, tones.lip, h - 3);
}

/// A fan of rays around a point that fade outwards.
std::string rays(const Shape& s, Expansion& expansion) {
  float x = s.number("x"), y = s.number("y"), radius = s.number("radius", 100);
  // The counter is shared by the whole drawing, nested figures included, so no two gradients or
  // clip paths made here get the same id.
  int count = int(s.number("count", 12)), id = ++expansion.pieces;
  std::string path;
  for (int i = 0; i < count; ++i) {
    // Each ray fills 0.48 of its share of the circle: 12 rays have 30 degrees each, of which 14.4
    // are ray and the rest gap.
    float turn = 6.2831853f / float(count), from = turn * (float(i) - 0.24f), to = turn * (float(i) + 0.24f);
    path += fmt::format("M{} {}L{} {} {} {}z", x, y, x + radius * std::cos(from), y + radius * std::sin(from),
                        x + radius * std::cos(to), y + radius * std::sin(to));
  }
  // The gradient is laid out in user space so that all rays fade from the common centre. It
  // reaches full transparency at 0.96 of the radius, which hides the straight outer ends of the
  // default 12 rays.
  return fmt::format(
      R"svg(<radialGradient id="piece{0}" gradientUnits="userSpaceOnUse" cx="{1}" cy="{2}" r="{3}"><stop offset="0" stop-color="#fff" stop-opacity=".85"/>)svg"
      R"svg(<stop offset="1" stop-color="#fff" stop-opacity="0"/></radialGradient><path d="{4}" fill="url(#piece{0})"/>)svg",
      id, x, y, radius * 0.96f, path);
}

/// Mixes a colour "#rrggbb" with white.
std::string lighten(const std::string& colour, float share) {
  // Starting from white means that the empty text of an unknown colour comes out as "#ffffff".
  int parts[3] = {255, 255, 255};
  std::sscanf(colour.c_str(), "#%2x%2x%2x", (unsigned*)&parts[0], (unsigned*)&parts[1], (unsigned*)&parts[2]);
  // Moves each channel by `share` of its distance to 255, rounded down: 98 with a share of 0.6
  // gains 94 and becomes 192.
  for (int& part : parts) part += int(float(255 - part) * share);
  return fmt::format("#{:02x}{:02x}{:02x}", parts[0], parts[1], parts[2]);
}

/// The outline of a solid: `d`, `circle="x y radius"` (or two radii) or `bar="x y width height radius"`.
std::string outlineOf(const Shape& s) {
  float v[5] = {0, 0, 0, 0, 0};
  auto read = [&](const char* name) {
    // An absent attribute is read as empty text, for which sscanf returns a negative count, so the
    // tests below fail and the next form is tried.
    return std::sscanf(s.text(name, "").c_str(), "%f %f %f %f %f", &v[0], &v[1], &v[2], &v[3], &v[4]);
  };
  if (int count = read("circle"); count > 2) {
    float across = v[2], down = count > 3 ? v[3] : v[2];
    // Two half arcs, because SVG leaves out an arc that ends where it starts. "0 0 20" gives "M-20
    // 0a20 20 0 1 1 40 0a20 20 0 1 1 -40 0z".
    return fmt::format("M{0} {1}a{2} {3} 0 1 1 {4} 0a{2} {3} 0 1 1 {5} 0z", v[0] - across, v[1], across, down,
                       2 * across, -2 * across);
  }
  if (read("bar") > 3) {
    // w and h are the straight stretches between the corners. "-40 -10 80 20 15" has its radius
    // cut to 10, which leaves w = 60 and h = 0: a bar with half-round ends. Without a fifth number
    // the corners are square.
    float r = std::min({v[4], v[2] / 2, v[3] / 2}), w = v[2] - 2 * r, h = v[3] - 2 * r;
    return fmt::format(
        "M{0} {1}h{2}a{4} {4} 0 0 1 {4} {4}v{3}a{4} {4} 0 0 1 -{4} {4}h-{2}a{4} {4} 0 0 1 -{4} -{4}v-{3}a{4} {4} 0 0 1 "
        "{4} -{4}z",
        v[0] + r, v[1], w, h, r);
  }
  return s.text("d", "");
}

/// A thick piece of an icon, lit from above like the slab: a lip below, a bright crest along its upper edge. `turn`
/// turns its outline, not its light.
std::string solid(const Shape& s, Expansion& expansion) {
  // The tag is left open on purpose: each use below adds its own fill or simply closes it. The lip
  // and crest offsets sit on groups around it, so they point straight down however far the outline
  // is turned.
  std::string path = fmt::format(R"svg(<path d="{}" transform="translate({} {}) rotate({})")svg", outlineOf(s),
                                 s.number("x"), s.number("y"), s.number("turn"));
  Tones tones = s.tones("white");
  float lip = s.number("lip", 5);
  if (expansion.silhouette) {
    // No fill or stroke is given here, so both come from the group that figure() opens. Drawing
    // the outline at the face's and the lip's place makes the rim enclose both.
    return fmt::format(R"svg({0}/><g transform="translate(0 {1})">{0}/></g>)svg", path, lip);
  }
  std::string crest = s.number("crest", 3.5f) > 0 ? lighten(tones.light, 0.6f) : tones.light;
  // Back to front: the lip, the full outline in the crest's colour, then the face moved down by
  // `crest` and clipped to the outline. What the face leaves uncovered at the top is the bright
  // edge. The clip keeps the moved face from spilling over the lip.
  return fmt::format(
      R"svg(<g transform="translate(0 {1})">{0} fill="{2}"/></g>{0} fill="{3}"/><clipPath id="piece{4}">{0}/></clipPath>)svg"
      R"svg(<g clip-path="url(#piece{4})"><g transform="translate(0 {6})">{0} fill="url(#{5})"/></g></g>)svg",
      path, lip, tones.lip, crest, ++expansion.pieces, s.colour("white"), s.number("crest", 3.5f));
}

/// A thick line as a piece of an icon.
std::string tube(const Shape& s, Expansion& expansion) {
  float width = s.number("width", 10), lip = s.number("lip", 3);
  auto line = [&](float down, float thick, const std::string& colour) {
    return fmt::format(
        R"svg(<path d="{}" transform="translate(0 {})" fill="none" stroke="{}" stroke-width="{}" stroke-linecap="{}" stroke-linejoin="round"/>)svg",
        s.text("d", ""), down, colour, thick, s.text("ends", "round"));
  };
  // A line has a stroke width of its own and can't inherit the group's, so the rim is added on
  // both sides here: width 10 with rim 4 gives 18.
  if (expansion.silhouette) return line(0, width + 2 * expansion.rim, Ink) + line(lip, width + 2 * expansion.rim, Ink);
  Tones tones = s.tones("white");
  // The face is 0.8 of the width and lies 0.1 lower. On a level line of width 10 the crest spans
  // -5 to 5 and the face -3 to 5, so the lower edges meet and 2 units of crest show on top.
  return line(lip, width, tones.lip) + line(0, width, lighten(tones.light, 0.4f)) +
         line(width * 0.1f, width * 0.8f, tones.face);
}

/// A streak of light.
std::string shine(const Shape& s, Expansion& expansion) {
  // Light adds nothing to an outline, and its white stroke would show up in the dark layer.
  if (expansion.silhouette) return {};
  return fmt::format(
      R"svg(<path d="{}" fill="none" stroke="#fff" stroke-width="{}" stroke-linecap="round" stroke-linejoin="round" opacity="{}"/>)svg",
      s.text("d", ""), s.number("width", 6), s.number("opacity", 0.75f));
}

using Draw = std::string (*)(const Shape&, Expansion&);
// Connects tag names with drawing functions; a new shape needs only an entry here for expandShapes
// to find it. A figure of the same name would take precedence.
const std::map<std::string, Draw>& shapes() {
  static const std::map<std::string, Draw> shapes{{"slab", slab}, {"hole", hole}, {"solid", solid}, {"shine", shine},
                                                  {"tube", tube}, {"tray", tray}, {"rays", rays}};
  return shapes;
}

/// What the SVG renderer draws, or passes over in peace: a drawing program may leave notes of its own ("its:name").
bool isSvg(const std::string& element) {
  constexpr std::string_view Elements =
      " a circle clipPath defs desc ellipse filter g image line linearGradient marker mask metadata path pattern "
      "polygon polyline radialGradient rect stop style svg switch symbol text title tspan use "
      "animate animateColor animateMotion animateTransform color-profile cursor foreignObject mpath script set view "
      "feBlend feColorMatrix feComponentTransfer feComposite feConvolveMatrix feDiffuseLighting feDisplacementMap "
      "feDistantLight feFlood feFuncA feFuncB feFuncG feFuncR feGaussianBlur feImage feMerge feMergeNode feMorphology "
      "feOffset fePointLight feSpecularLighting feSpotLight feTile feTurbulence ";
  // The spaces around the name make it match whole words only, so "fe" isn't found within
  // "feBlend". The list must therefore keep a space at both ends and between its joined lines.
  return element.find(':') != std::string::npos || Elements.find(" " + element + " ") != std::string_view::npos;
}

/// Whether another language speaks there.
bool isForeign(const std::string& source, size_t place) {
  return std::ranges::any_of(std::array{"foreignObject", "metadata"}, [&](const std::string& element) {
    // Takes the nearest opening tag before `place` and the first closing tag after that one;
    // `place` is inside when the closing tag comes later. If there is no opening tag, the search
    // starts past the end and finds nothing.
    const size_t end = source.find("</" + element, source.rfind("<" + element, place));
    return end != source.npos && end > place;
  });
}

/// Reads the attributes of the tag that begins at `place`; moves to its end, or to where it breaks off.
Attributes readAttributes(const std::string& text, size_t& place) {
  Attributes result;
  // Stopping at "<" as well keeps a tag without its end from swallowing the next element. Callers
  // tell the two apart by looking for ">" at `place`.
  while (place < text.size() && text[place] != '>' && text[place] != '<') {
    if (std::isalpha((unsigned char)text[place])) {
      size_t equals = text.find('=', place);
      size_t open = text.find_first_not_of(" \t\r\n=", equals);
      bool isQuoted = open != std::string::npos && (text[open] == '"' || text[open] == '\'');
      // A value may contain ">" but not "<", and must be followed by white space, a slash, ">" or
      // the end of the text. Otherwise reading stops with `place` still at the attribute's name,
      // which callers report as a missing end.
      size_t close = isQuoted ? text.find(text[open], open + 1) : std::string::npos;
      // Without one of its quotes it would take in what follows.
      if (close >= text.find('<', place) || !std::strchr(" \t\r\n/>", text[close + 1])) return result;
      // When an attribute is repeated, the last value wins.
      result[text.substr(place, equals - place)] = text.substr(open + 1, close - open - 1);
      place = close + 1;
    } else {
      ++place;
    }
  }
  return result;
}

// Makes one vertical gradient per palette colour, from light to face, under the colour's own name.
// Slabs, solids and kit: colours all refer to these ids. The filters' regions reach beyond the
// shape so that the blur isn't cut off at its bounds.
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

// Declared ahead because figure() and expandShapes call each other. A figure's body must not lead
// back to the same figure, since nothing would end that recursion.
std::string expandShapes(const std::string& source, Expansion& expansion);

/// An icon: its pieces, and behind them all their outlines in one, thick and dark as the rim of letters.
std::string figure(const Figure& figure, const Shape& s, Expansion& expansion) {
  std::string body = figure.body, colour = s.text("colour", figure.colour);
  // Finds "own" right after a quote or a colon, so both colour="own" and kit:own.lip take the
  // figure's colour. A nested figure that is given "own" thereby gets the colour of the one around
  // it.
  for (const char* before : {"\"", ":"}) {
    std::string own = std::string(before) + "own";
    for (size_t place = 0; (place = body.find(own, place)) != std::string::npos; place += colour.size())
      body.replace(place + 1, 3, colour);
  }
  const float around = expansion.rim;
  float rim = s.number("rim", figure.rim > 0 ? figure.rim : around);  // a part of another figure shares its outline
  // Bodies are drawn for a radius of 50, so a radius of 25 halves everything, the rim included.
  std::string out = fmt::format(R"svg(<g transform="translate({} {}) rotate({}) scale({})">)svg", s.number("x"),
                                s.number("y"), s.number("turn"), s.number("radius", 50) / 50);
  bool outer = expansion.silhouette;
  if (rim > 0 || outer) {
    expansion.silhouette = true;
    expansion.rim = rim;
    // The stroke is centred on the outline, so it needs twice the rim for a full rim to show
    // outside; the inner half is hidden by the pieces drawn later.
    out += fmt::format(R"svg(<g fill="{0}" stroke="{0}" stroke-width="{1}" stroke-linejoin="round">)svg", Ink, 2 * rim);
    out += expandShapes(body, expansion) + "</g>";
    // Both values go back before the coloured pass. A nested figure without a rim of its own then
    // finds the surrounding rim, 0 at the top level, and draws no second outline over its
    // neighbours.
    expansion.silhouette = outer;
    expansion.rim = around;
  }
  // Within an enclosing figure's silhouette pass only the outline is wanted; the colours follow
  // when that figure draws its body again.
  if (!outer) out += expandShapes(body, expansion);
  return out + "</g>";
}

/// Draws the game's own shapes and figures in a text; leaves the rest as it is.
std::string expandShapes(const std::string& source, Expansion& expansion) {
  std::string out;
  for (size_t place = 0;;) {
    size_t tag = std::min(source.find('<', place), source.size());
    out += source.substr(place, tag - place);
    if (tag == source.size()) return out;
    if (source.compare(tag, 4, "<!--") == 0) {  // it may speak of anything
      const size_t end = source.find("-->", tag);
      // Without an end there is no telling where drawing resumes, so the rest is dropped and what
      // was drawn so far is returned.
      if (end == source.npos) return expansion.problems.push_back("a comment has no end"), out;
      place = end + 3;
      continue;
    }
    if (source.compare(tag, 9, "<![CDATA[") == 0) {  // so may this, but it stays
      // Copies up to the closing mark only; the mark itself then passes through as ordinary text
      // in the next round.
      place = std::min(source.find("]]>", tag), source.size());
      out += source.substr(tag, place - tag);
      continue;
    }
    // A closing tag has its slash right after "<", so its name comes out empty and it is copied as
    // it is.
    size_t nameEnd = std::min(source.find_first_of(" \t\r\n/>", tag + 1), source.size());
    std::string name = source.substr(tag + 1, nameEnd - tag - 1);
    auto shape = shapes().find(name);
    const Figure* known = figureNamed(name);
    if (shape == shapes().end() && !known) {
      const bool begins = std::isalpha((unsigned char)name[0]);  // "</g>" ends an element
      if (begins && !isSvg(name) && !isForeign(source, tag))
        expansion.problems.push_back("nobody knows <" + name + ">");
      // Only the "<" is copied here; the rest of the tag follows as text in the next round.
      out += '<';
      place = tag + 1;
      continue;
    }
    place = nameEnd;
    // Only this one tag is replaced, so shapes and figures have to be written as a single
    // self-closing tag.
    Shape described(name, readAttributes(source, place), expansion.problems);
    out += known ? figure(*known, described, expansion) : shape->second(described, expansion);
    if (source[place] != '>') return expansion.problems.push_back(name + ": has no end"), out;
    ++place;
  }
}

/// "40", "30 20" or "l b r t", as four numbers.
glm::vec4 readSides(const std::string& text) {
  glm::vec4 v(0);
  // Sides that aren't given stay 0. "30 20" sets left and right to 30, bottom and top to 20.
  int count = std::sscanf(text.c_str(), "%f %f %f %f", &v.x, &v.y, &v.z, &v.w);
  if (count == 1) return glm::vec4(v.x);
  if (count == 2) return {v.x, v.y, v.x, v.y};
  return v;
}

void replaceColours(std::string& text, std::vector<std::string>& problems) {
  for (size_t place = 0; (place = text.find("kit:", place)) != std::string::npos;) {
    // The name runs over lowercase letters and dots. "kit:red" becomes "url(#red)", the gradient,
    // while "kit:red.lip" becomes the plain tone.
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
    // An unknown colour or part is reported and replaced by nothing.
    if (colour.empty()) problems.push_back("no colour kit:" + name);
    text.replace(place, end - place, colour);
    place += colour.size();
  }
}

}  // namespace

// An unknown name gives empty tones instead of an error; callers recognise it by the empty face.
Tones tonesOf(const std::string& colour) {
  auto found = palette().find(colour);
  return found == palette().end() ? Tones() : found->second;
}

Art expandArt(const std::string& source, std::vector<std::string>& problems) {
  Art art;
  // The first opening and the last closing tag bound the drawing; text outside them is ignored.
  size_t open = source.find("<art");
  size_t close = source.rfind("</art>");
  if (open == std::string::npos || close == std::string::npos) {
    problems.push_back("no <art> element");
    return art;
  }
  size_t place = open + 4;
  Attributes root = readAttributes(source, place);
  // A broken root or a size that isn't positive is reported but doesn't stop the work, so callers
  // must look at `problems` before they use the result.
  if (source[place] != '>') problems.push_back("art: has no end");
  Shape about("art", root, problems);
  art.size = {about.number("width"), about.number("height")};
  art.bleed = readSides(about.text("bleed", "0"));
  art.border = readSides(about.text("border", "0"));
  art.scale = about.number("scale", art.scale);
  if (art.size.x <= 0 || art.size.y <= 0) problems.push_back("art: no width or height");

  Expansion expansion{problems};
  std::string body = expandShapes(source.substr(place + 1, close - place - 1), expansion);
  replaceColours(body, problems);
  // x, y, z and w are left, bottom, right and top. The view starts at minus left and minus top, so
  // (0, 0) remains the corner of the art without its bleed: 100 by 50 with bleed "30 20" gives the
  // viewBox "-30 -20 160 90".
  glm::vec2 whole = art.size + glm::vec2(art.bleed.x + art.bleed.z, art.bleed.y + art.bleed.w);
  art.svg = fmt::format(
      R"svg(<svg xmlns="http://www.w3.org/2000/svg" width="{0}" height="{1}" viewBox="{2} {3} {0} {1}"><defs>{4}</defs>{5}</svg>)svg",
      whole.x, whole.y, -art.bleed.x, -art.bleed.w, definitions(), body);
  return art;
}
