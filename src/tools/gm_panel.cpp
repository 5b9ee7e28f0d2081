/*
 * Builds the developers' panel from the table that gmCommands() answers and runs the command
 * behind each button. A press goes through press(), which hands the panel to the command; the
 * command takes its arguments from the text field through the readers at the end. Those throw on
 * bad text, and the throw leads back to press(), which then keeps the panel open.
 */
#include "tools/gm_panel.h"

#include <charconv>

#include "assets/res_manager.h"
#include "engine/log/log.h"
#include "server_calls/http_manager.h"
#include "tools/gm_commands.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/tips.h"

void GMPanel::start() {
  _gameRests.emplace();
  localRemoteNode->setActive(false);
  auto group = ResManager::Instance()->LoadScenePrefab("GM", "GMGroup");
  auto button = ResManager::Instance()->LoadScenePrefab("GM", "GMCommand");
  for (const GMCommandGroup& row : gmCommands()) {
    Object& shown = instantiate(*group, commandList.get());
    shown.find("title")->get<Label>()->setText(row.title);
    for (const GMCommand& command : row.commands) {
      Object& one = instantiate(*button, shown.find("commands"));
      one.name = command.name;
      one.find("caption")->get<Label>()->setText(command.caption);
      // The button keeps the address of its table row, so the list behind gmCommands() must not be
      // rebuilt or changed while the panel lives.
      one.get<Button>()->onClick.add([this, &command] { press(command); });
    }
  }
  changeServerTime(true, false, {});
}

/// A command that can't read what was typed is told in the log, and the panel stays for another try.
void GMPanel::press(const GMCommand& command) {
  // Set before the command runs, so that its call of stay() can still overrule the table.
  _stays = command.then == GMCommand::Stays;
  bool done = false;
  // The comma sets done only after run has returned; a throw leaves it false.
  guarded(command.name, [&] { command.run(*this), done = true; });
  if (done && !_stays) OnClose();
}

void GMPanel::OnClose() { destroy(Ref(&object())); }

void GMPanel::say(const std::string& tip) { TipsController::showBlackTips(tip); }

void GMPanel::changeServerTime(bool getTime, bool reset, const std::string& timeStr) {
  // The answer may come after the panel has closed, hence the tested Ref.
  HttpManager::Instance()->ChangeServerTime(getTime, reset, timeStr, [self = Ref(this)](bool, const Json& answer) {
    if (self) self->serverTimeLabel->setText("Server Time :" + readText(answer, "newTime"));
  });
}

Object* GMPanel::showBeside(const char* name) {
  Object& parent = *object().parent();
  // A null answer thus also means that the overlay was just removed.
  if (Object* shown = parent.find(name)) return destroy(Ref(shown)), nullptr;
  auto overlay = ResManager::Instance()->LoadScenePrefab("GM", name);
  if (!overlay) return say(std::string(name) + ": its template was not found"), nullptr;
  Object& shown = instantiate(*overlay, &parent);
  shown.name = name;
  return &shown;
}

// --- what was typed ---

namespace {

std::string_view trimmed(std::string_view text) {
  constexpr std::string_view Blanks = " \t";
  size_t first = text.find_first_not_of(Blanks);
  return first == text.npos ? "" : text.substr(first, text.find_last_not_of(Blanks) - first + 1);
}

template <class Number>
Number readNumber(std::string_view text) {
  std::string_view digits = trimmed(text);
  Number number{};
  // Parsing stops at the first foreign character, so "12a" leaves end at the "a" and is refused.
  // Empty text and numbers out of range set error.
  auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
  if (error != std::errc() || end != digits.data() + digits.size())
    throw std::invalid_argument("\"" + std::string(text) + "\" is no such number");
  return number;
}

}  // namespace

int GMPanel::readWhole(std::string_view text) { return readNumber<int>(text); }
float GMPanel::readDecimal(std::string_view text) { return readNumber<float>(text); }

std::vector<std::string> GMPanel::split(const std::string& text, char separator) {
  std::vector<std::string> parts;
  std::istringstream rest(text);
  // "3, 9,,12" gives "3", "9", "" and "12"; a separator at the very end adds no empty part.
  for (std::string part; std::getline(rest, part, separator);) parts.emplace_back(trimmed(part));
  return parts;
}
