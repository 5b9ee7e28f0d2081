/*
 * Gathers facts about the device, the player's progress and the advertising ids into the text of a
 * support letter, then hands it to the device's mail with the subject and address filled in.
 */
#include "home/support_mail.h"

#include "ads/ad_manager.h"
#include "analytics/adjust_helper.h"
#include "assets/locale_manager.h"
#include "foundation/config.h"
#include "foundation/device_helper.h"
#include "foundation/local_storage.h"
#include "profile/profile_manager.h"
#include "services/device_profile.h"
#include "services/device_services.h"

void sendEmail() {
  const DeviceProfile& device = deviceProfile();
  Ref<DeviceHelper> helper = DeviceHelper::Instance();
  // The empty lines after the first text leave the player room to write above the facts. The
  // device's language and the game's are given separately, since they may differ.
  std::string body = LocaleManager::L("contact_us_email_text1") + "\n \n \n \n---------------\n" +
                     LocaleManager::L("contact_us_email_text2") + "\n \nModel:" + device.model +
                     "\nOS:" + device.system + "\nApplication Version:" + device.versionName +
                     "\nUid:" + helper->GetUDID() + "\n" +
                     format("Current Level:{0}\n", ProfileManager::Instance().getCurLevel()) +
                     "Adjust User ID:" + AdjustHelper::AdjustAdId() + "\nGAID:" + helper->GetGAID() +
                     "\n---------------\nSystem Language:" + LocaleManager::GetLanguageText(device.language) +
                     "\nCurrent Language:" + LocaleManager::Instance().CurrentLanguageText();
  // Both flags are set before composeMail, so they already hold when the mail opens.
  AdManager::Instance().ForBidBackgroundAd = true;  // the player comes back from a letter, not from a break
  LocalStorage::SetBool("user_help", true);
  deviceServices().composeMail("SUGGESTION for Spindlewick", body, Config::supportAddress);
}
