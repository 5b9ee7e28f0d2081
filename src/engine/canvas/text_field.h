#pragma once

#include "engine/canvas/pointer.h"
#include "engine/drawing/graphic.h"
#include "engine/object/event.h"
#include "engine/text/edited_text.h"
#include "engine/text/label.h"

/// A line that the player writes, from a tap on it until Enter or a press elsewhere. A tap places the caret, a second
/// one or a long press selects a word, and a finger that slides moves the nearer end of what is selected.
class TextField : public Graphic, public PressHandler, public ClickHandler, public DragHandler {
 public:
  Event<const std::string&> onChanged;   ///< with each key of the player's
  Event<const std::string&> onFinished;  ///< the player has left it

  TextField() { takesHits = true, _colour = Colour::fromText("#5f4bb5"); }
  template <class F>
  void fields(F& f) {
    f("label", _label), f("hint", _hint, Presence::WhenSet), f("text", _text), f("limit", _limit), f("colour", _colour);
    f("hits", takesHits);
  }

  const std::string& text() const { return _text; }
  /// Keeps as many characters as the field takes.
  void setText(const std::string& text);
  void setLimit(int characters);
  const EditedText& edited() const { return _edited; }

  bool isEditing() const;
  void edit();  ///< opens the keyboard, with the caret at the end
  void finish();

  void created() override;
  void update() override;
  void late() override;
  void disabled() override;
  void paint(Painter& painter, float alpha) override;

  void pressed(const PointerEvent& event) override;
  void released(const PointerEvent&) override { _isHeld = false; }
  void clicked(const PointerEvent& event) override;
  bool takesDrags() const override { return isEditing(); }
  void beginDrag(const PointerEvent& event) override;
  void drag(const PointerEvent& event) override;

 private:
  static constexpr double LongAgo = -1e9;

  void leave();
  void take(char32_t typed);
  void showText();
  float letterSize() const { return _label->size() * _label->shrunkTo(); }
  glm::vec2 footAt(size_t place) const;  ///< where a caret stands on the line, seen from the label
  size_t placeAt(glm::vec2 screenPoint) const;

  Ref<Label> _label;
  Ref<Object> _hint;  ///< shown while the field is empty and at rest
  std::string _text, _composed;
  int _limit = 0;  ///< characters; 0: any number
  EditedText _edited;
  bool _selects = false;  // the next key that moves also selects
  glm::vec2 _labelPlace{0};
  float _shift = 0;  // of a text that is longer than its field
  double _pressedAt = LongAgo, _tappedAt = LongAgo, _changedAt = LongAgo;
  glm::vec2 _pressedPoint{0};
  bool _isHeld = false, _isTap = false;
};
