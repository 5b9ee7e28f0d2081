#pragma once

#include "engine/canvas/graphic.h"
#include "engine/input/pointer.h"
#include "engine/object/event.h"
#include "engine/text/label.h"

/// A line that the player types into: from a tap on it until Enter or a press elsewhere.
class TextField : public Graphic, public ClickHandler {
 public:
  Event<const std::string&> onChanged;   ///< with each key of the player's
  Event<const std::string&> onFinished;  ///< the player has left it

  TextField() { takesHits = true, _colour = Colour::fromText("#5f4bb5"); }
  template <class F>
  void fields(F& f) {
    f("label", _label), f("hint", _hint), f("text", _text), f("limit", _limit), f("colour", _colour);
    f("hits", takesHits);
  }

  const std::string& text() const { return _text; }
  /// Keeps as many characters as the field takes.
  void setText(const std::string& text);
  void setLimit(int characters) { _limit = characters, setText(_text); }

  bool isEditing() const;
  void edit();
  void finish();

  void created() override { setText(_text); }
  void clicked(const PointerEvent&) override { edit(); }
  void update() override;
  void disabled() override;
  void paint(Painter& painter, float alpha) override;

 private:
  Ref<Label> _label;
  Ref<Object> _hint;  ///< shown while the field is empty
  std::string _text;
  int _limit = 0;  ///< characters; 0: any number
};
