#pragma once

#include <deque>

#include "activities/merge/merge_guide.h"
#include "dice.h"
#include "engine/canvas/pointer.h"
#include "game/mortal_world.h"
#include "game/photographed_world.h"
#include "ui/guide/ui_guider.h"

/// What a player has done last, and what came of it. `TELL=1` tells it at once, for a game that does not survive it.
class Diary {
 public:
  void clear() { _lines.clear(); }
  void write(const std::string& line) {
    if (std::getenv("TELL")) fmt::print(stderr, "{}\n", line);
    _lines.push_back(line);
    if (_lines.size() > 80) _lines.pop_front();
  }
  std::string text() const {
    std::string all;
    for (const std::string& line : _lines) all += line + "; ";
    return all;
  }

 private:
  std::deque<std::string> _lines;
};
inline Diary diary;

/// Somebody who knows the game by its screen alone: what can be seen there, and what a finger can do about it. Chance
/// decides the rest, and a diary tells it.
class Player : public PhotographedWorld<MortalWorld> {
 protected:
  void SetUp() override {
    diary.clear();
    PhotographedWorld<MortalWorld>::SetUp();
  }
  /// He pulls the plug, and his days go by as fast as the machine runs: one can pass on the way to the server, and the
  /// log-in with it. Nor need there be a browser.
  bool isFault(const std::string& error) const override {
    return error.find("NetworkError") == error.npos && error.find("Log in first") == error.npos &&
           !error.starts_with("Nothing opens");
  }
  size_t pick(size_t count) { return chance.pick(count); }
  template <class T, size_t Count>
  const T& oneOf(const T (&all)[Count]) {
    return all[pick(Count)];
  }

  // --- what can be seen ---
  static std::vector<Ref<Object>> buttonsInReach() {
    std::vector<Ref<Object>> found;
    for (Button* button : UIManager::Instance()->object().allBelow<Button>()) {
      if (isInReach(&button->object())) found.push_back(&button->object());
    }
    return found;
  }
  static std::string placeOf(const Object& button) {
    const auto* screen = button.getInParents<UIBase>();
    return (screen ? screen->object().name + "/" : "") + button.name;
  }
  static std::vector<UIPopupBase*> popups() {
    auto all = UIManager::Instance()->object().allBelow<UIPopupBase>();
    std::erase_if(all, [](const UIPopupBase* popup) { return popup->isClosing(); });
    return all;
  }
  static std::string whatIsOpen() {
    std::string names = inLevel() ? "in a level" : atHome() ? "at home" : "";
    for (const UIPopupBase* popup : popups()) names += " " + popup->object().name;
    return names;
  }
  /// The button that a lesson points at.
  static Ref<Object> taught() {
    if (!UIGuider::Instance().inGuide) return nullptr;
    for (const Ref<Object>& booster : UIGuider::Instance().getOrCreateDialogGuide2()->itemNodeList) {
      if (booster->isActiveInTree()) return booster;
    }
    return nullptr;
  }
  static bool answers(Object* element) {
    for (Object* object = element; object; object = object->parent()) {
      for (Component* component : object->components()) {
        const bool isHandler = dynamic_cast<ClickHandler*>(component) || dynamic_cast<DragHandler*>(component);
        if (isHandler && component->isRunning()) return true;
      }
    }
    return false;
  }
  static bool somethingAnswers() {
    if (inLevel() || taught()) return true;
    constexpr int Apart = 40;
    for (int y = Apart / 2; y < 1280; y += Apart) {
      for (int x = Apart / 2; x < 720; x += Apart) {
        const auto elements = elementsAt({x, y});
        if (!elements.empty() && answers(elements.front())) return true;
      }
    }
    return false;
  }

  // --- what a finger can do about it ---
  /// Whatever a lesson asks for.
  void learn() {
    if (Ref<Object> lesson = taught()) return diary.write("learns"), tap(screenPointOf(*lesson));
    for (MergeGuide* guide : UIManager::Instance()->object().allBelow<MergeGuide>()) {
      if (guide->handNode && guide->handNode->isActiveInTree()) return imitate(guide->handNode);
    }
  }
  /// Does what a hand shows again and again: from where it leaps back to, to where it leaps from.
  static void imitate(Ref<Object> hand) {  // its own: the lesson that holds it may end meanwhile
    std::vector<glm::vec2> way;
    for (int i = 0; i < 200 && hand && hand->isActiveInTree(); ++i)
      way.push_back(canvasToScreen(hand->position())), step();
    if (way.size() < 2) return;
    auto leapTo = [&](size_t i) { return glm::distance(way[i], way[i - 1]); };
    size_t leap = 1;
    for (size_t i = 2; i < way.size(); ++i) leap = leapTo(i) > leapTo(leap) ? i : leap;
    diary.write("follows the hand");
    leapTo(leap) < DragThreshold ? tap(way[leap]) : drag(way[leap], way[leap - 1], 0.4);
  }

  Dice chance;
};
