#pragma once

#include "engine/canvas/text_field.h"
#include "ui/core/touch_lock.h"

/// The developers' panel: one text field, and a button for each command that `gm_commands.cpp` lists. The game below it
/// takes no touches while it is open.
class GMPanel : public Component {
 public:
  Ref<TextField> inputField;
  Ref<Label> serverTimeLabel, localRemoteLabel;
  Ref<Object> localRemoteNode, commandList;
  template <class F>
  void fields(F& f) {
    f("inputField", inputField), f("serverTimeLabel", serverTimeLabel), f("localRemoteLabel", localRemoteLabel);
    f("localRemoteNode", localRemoteNode), f("commandList", commandList);
  }
  template <class F>
  void methods(F& f) {
    f("OnClose", &GMPanel::OnClose);
  }
  void start() override;
  void OnClose();

  // --- what the developer has typed; the numbers throw when they are none ---
  const std::string& text() const { return inputField->text(); }
  int number() const { return readWhole(text()); }
  std::vector<std::string> parts(char separator = ',') const { return split(text(), separator); }

  // --- what commands do with the panel itself ---
  void stay() { _stays = true; }  ///< a command that usually closes it could not do its work
  static void say(const std::string& tip);
  void changeServerTime(bool getTime, bool reset, const std::string& timeStr);
  Object* showBeside(const char* name);  ///< a template of this folder; or away with it, which answers none

  static int readWhole(std::string_view text);
  static float readDecimal(std::string_view text);
  static std::vector<std::string> split(const std::string& text, char separator);

 private:
  void press(const struct GMCommand& command);
  bool _stays = false;
  std::optional<TouchLock> _gameRests;
};
