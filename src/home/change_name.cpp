/*
 * Takes a typed name through trimming and checks to accept, where the two popups part. The guide's
 * popup keeps the name at once, while the other first shows it for confirmation and keeps it from
 * onClickConfirm. Both end in keep, which stores the name before it tells anyone about it.
 */
#include "home/change_name.h"

#include "analytics/log_manager.h"
#include "assets/locale_manager.h"
#include "foundation/event_manager.h"
#include "foundation/local_storage.h"
#include "foundation/util.h"
#include "home/avatar_controller.h"
#include "profile/profile_manager.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/tips.h"

void NamePopup::onClickContinue() {
  constexpr size_t Shortest = 3;
  std::string name = nameInputField->text();
  // In a text of nothing but spaces the search finds npos, which min cuts to the size, so the
  // whole text goes. The next line then gets npos + 1, which is 0, and erases nothing more.
  name.erase(0, std::min(name.find_first_not_of(' '), name.size()));
  name.erase(name.find_last_not_of(' ') + 1);
  glm::vec3 place = nameInputField->object().position();
  if (!Util::isValidName(name)) {
    TipsController::showBlackTips(EnumTextKey::profile_invalid_character, place);
    textLabel->setText(LocaleManager::L(EnumTextKey::profile_desc3));
    return nameInputField->setText("");
  }
  // Counted after trimming: " Al " has 2 and is refused, "Ali" passes. The text stays in the field
  // to be extended.
  if (name.size() < Shortest) return TipsController::showBlackTips(EnumTextKey::profile_name_least, place);
  accept(name);
}

void NamePopup::keep(const std::string& name, const char* flag) {
  // A second tap while the popup closes would otherwise store, announce and log the name again.
  if (isClosing()) return;
  ProfileManager::Instance().setPlayerName(name);
  LocalStorage::SetBool(flag, true);
  if (_controller) _controller->onChangeName();
  EventManager::Instance().TriggerEvent(EventKeys::AvatarChanged);
  TipsController::showBlackTips(EnumTextKey::profile_successful);
  LogManager::Instance().logChangeName();
  Close();
}

void GuideChangeNameController::createAndPopup(const Ref<AvatarController>& controller,
                                               std::function<void()> callback) {
  UIManager::Instance()->OpenPopup<GuideChangeNameController>([&](GuideChangeNameController& popup) {
    popup._controller = controller;
    popup.setCloseCallback(std::move(callback));
  });
}

void GuideChangeNameController::Open() {
  logicCanCloseFlag = false;
  NamePopup::Open();
}

void ChangeNameController::createAndPopup(const Ref<AvatarController>& controller) {
  UIManager::Instance()->OpenPopup<ChangeNameController>(
      [&](ChangeNameController& popup) { popup._controller = controller; });
}

void ChangeNameController::accept(const std::string& name) {
  constexpr float SmallestName = 0.5f;  // it is seen whole before it is kept
  nameLabel->setSmallest(SmallestName);
  nameLabel->setText(name);
  content1->setActive(false);
  content2->setActive(true);
  listenOnceSeen();
}

// Reads the label, which accept filled with the trimmed name; the input field may still hold the
// spaces around it.
void ChangeNameController::onClickConfirm() {
  keep(nameLabel->text(), NameFlags::Second);
  EventManager::Instance().TriggerEvent(EventKeys::ChangeName);
}
