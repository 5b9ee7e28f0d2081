/*
 * Picks the message by whether the network is connected, timeout or no internet, then shows the
 * node.
 */
#include "ui/widgets/no_answer.h"

#include "assets/locale_manager.h"
#include "foundation/network_util.h"

void NoAnswer::show() {
  const bool isOnline = NetworkUtil::isNetworkConnected();
  text->setText(LocaleManager::L(isOnline ? EnumTextKey::error_timeout : EnumTextKey::common_no_internet));
  object().setActive(true);
}
