#pragma once

#include "engine/animation/clip.h"
#include "engine/object/component.h"
#include "engine/object/event.h"
#include "engine/time/routine.h"

/// Plays clips on an object and what hangs below it. Clips come from a shared set, from the template itself, or both.
/// A trigger starts the clip that `triggers` gives for it, else the one of its own name, if there is one.
class Animator : public Component {
 public:
  std::shared_ptr<const ClipSet> set;
  ClipSet clips;      ///< its own; they hide those of the set
  std::string entry;  ///< plays whenever the object becomes active
  std::map<std::string, std::string> triggers;
  std::map<std::string, std::map<int, std::string>> choices;  ///< number parameters: value to clip
  std::vector<std::string> awaited;                           ///< events that code waits for; others call a method

  template <class F>
  void fields(F& f) {
    f("set", set), f("clips", clips), f("entry", entry), f("triggers", triggers), f("choices", choices);
    f("awaited", awaited);
  }

  void trigger(const std::string& name);           ///< while it is switched off, triggers wait
  bool answers(const std::string& trigger) const;  ///< whether there is a clip for it
  void resetTrigger(const std::string& name);      ///< takes back one that still waits
  void setNumber(const std::string& parameter, int value);
  /// At once, whatever plays now. `onEnd` comes when this clip ends, not when another replaces it.
  void play(const std::string& clip, std::function<void()> onEnd = {});
  void queue(const std::string& clip);  ///< after the current one
  void stop();
  void replace(const std::string& name, Clip clip) { clips[name] = std::move(clip); }

  const Clip* find(const std::string& name) const;
  const std::string& current() const { return _name; }
  bool isPlaying() const { return _clip.has_value(); }
  float progress() const;  ///< of the current clip, 0 to 1
  /// Called for each event with its name and text, after the method of that name.
  Event<const std::string&, const std::string&> onEvent;

  /// A routine goes on when what plays now has ended or was replaced, or when its object is gone.
  auto ended() const {
    return until([self = Ref<const Animator>(this), run = _run] { return !self || self->_run != run || !self->_clip; });
  }
  /// A routine goes on at the next event of that name (and text, if one is given), or when the object is gone.
  auto event(const std::string& name, const std::string& text = "") const {
    return until([self = Ref<const Animator>(this), name, text, seen = countEvents(name, text)] {
      return !self || self->countEvents(name, text) != seen;
    });
  }

  void created() override;
  void enabled() override;
  void disabled() override;
  void destroyed() override;

 private:
  friend void runClips();
  struct Bound {
    size_t track;
    Ref<Object> object;
    const AnimatedProperty* property;
    const std::string* shown = nullptr;  ///< the text that was written last
  };

  const std::string& clipOf(const std::string& trigger) const;
  void begin(const std::string& name);
  void show(float time);
  void passEvents(float from, float to, bool includeStart);
  void advance(float seconds);
  int countEvents(const std::string& name, const std::string& text) const;

  std::optional<Clip> _clip;  // a copy, so that replacing a clip never pulls it away
  std::string _name;
  std::vector<Bound> _bound;
  std::vector<std::string> _queue, _waitingTriggers;
  std::map<std::pair<std::string, std::string>, int> _eventCounts;
  std::function<void()> _onEnd;
  float _time = 0;
  uint64_t _run = 0;
  bool _frozen = false, _atStart = false;
};

/// Moves every playing clip on; the frame calls it.
void runClips();
void registerAnimation();
