#pragma once

#include "engine/drawing/graphic.h"
#include "engine/drawing/painter.h"
#include "engine/object/preferred_size.h"
#include "engine/text/text_layout.h"

/// One letter as it is drawn, for whoever bends a text: change the corners and hand them back.
struct LabelLetter {
  bool visible = false;
  glm::vec3 corners[4]{};  ///< bottom left, top left, top right, bottom right, seen from the label's pivot
  float baseline = 0;
  uint32_t character = 0;     ///< its place in the text
  float left = 0, right = 0;  ///< the room that it takes in its line
  bool backwards = false;     ///< the text runs from the right here
};

/// How labels that name it are written, where they say nothing else. What they name unknown is plain.
struct LabelLook {
  Colour colour{};
  float rim = 0;  ///< around the letters, in em; it hangs a little lower
  Colour rimColour{};
};
void addLabelLook(const std::string& name, const LabelLook& look);

/// A text, on a canvas or in the scene. It breaks lines at its rectangle and shrinks to it, as a rule to 70 % at most.
class Label : public Graphic, public PreferredSize {
 public:
  template <class F>
  void fields(F& f) {
    f("text", _text), f("size", _size), f("colour", _colour), f("align", _align), f("look", _look), f("wraps", _wraps);
    f("shrinks", _shrinks), f("style", _style), f("letterSpacing", _letterSpacing), f("lineSpacing", _lineSpacing);
    f("font", _font), f("order", order), f("hits", takesHits);
  }

  const std::string& text() const { return _text; }
  void setText(std::string text);
  float size() const { return _size; }
  void setSize(float size);
  /// Its letters are no larger than that, even where there is room for more; 0 lifts it.
  void setLargest(float size);
  /// The share of its size to which it may shrink: less than usual for what must be read whole, however long it is.
  void setSmallest(float share);
  glm::vec2 align() const { return _align; }
  const LetterStyle& style() const { return _style; }
  void setStyle(const LetterStyle& style);
  void setFont(std::shared_ptr<const Font> font);
  void setSpacing(float letter, float word, float line);
  void setWraps(bool wraps);

  glm::vec2 preferredSize(float width) const override;
  /// The share of its size that the text needed to fit, and whether it fits at all.
  float shrunkTo() const { return _shrunkTo; }
  bool fits() const { return _fits; }

  /// Whether its letters stand as they would if they were laid out now.
  bool isSettled() const;
  /// Settles the text now. True when it was laid out anew since it was last asked.
  bool rebuild();
  /// Lays the letters out as they are without any bending.
  void settle() { layOut(); }
  const std::vector<LabelLetter>& letters();
  void setLetters(const std::vector<LabelLetter>& letters);

  void created() override;
  void paint(Painter& painter, float alpha) override;

 private:
  const Font* font() const;  ///< may be none
  glm::vec2 room() const;    ///< none: as much as it wants
  TextSpacing spacing() const;
  TextSetting setting(float size, float width) const;
  void layOut();
  void touch();

  std::string _text;
  float _size = 36;
  glm::vec2 _align{0.5f, 0.5f};
  std::string _look = "colour";
  LetterStyle _style;
  std::shared_ptr<const Font> _font;
  float _largest = 0, _smallest = 0.7f, _letterSpacing = 0, _wordSpacing = 0, _lineSpacing = 0;
  bool _wraps = true, _shrinks = true;

  struct Quad {
    int page;
    glm::vec2 textureMin, textureMax;
  };
  std::vector<LabelLetter> _letters;
  std::vector<Quad> _quads;
  glm::vec2 _laidOutFor{0};
  uint32_t _laidOutWith = 0;  ///< version of the font
  TextSpacing _laidOutSpacing;
  float _shrunkTo = 1;
  bool _valid = false, _fits = true, _changedForBending = true;
};

void registerText();
