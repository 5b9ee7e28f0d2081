/*
 * Registers the component types of the home screen and its popups with addComponents, grouped by
 * the page they belong to.
 */
#include "home/components.h"

#include "foundation/add_components.h"
#include "home/avatar_controller.h"
#include "home/change_name.h"
#include "home/daily_bonus_entrance.h"
#include "home/entrance_columns.h"
#include "home/home_ui_controller.h"
#include "home/home_widgets.h"
#include "home/leaderboard.h"
#include "home/privacy_options_button.h"
#include "home/rate_us.h"
#include "home/settings.h"

void registerHomeComponents() {
  addComponents<HomeUIController, StageCell, AvatarNodeController, PrivacyOptionsButton, DailyBonusEntrance,
                EntranceColumns>();
  addComponents<SettingController, LocaleBtnController, LocalePopupController, GDPRPopController, RateusController,
                LikeusController, LikeusRewardController, ContactUsController, UpdateController>();
  // NamePopup is not in the list because it is abstract: accept has no body there, so just its two
  // heirs can be created.
  addComponents<AvatarController, AvatarItem, ChangeNameController, GuideChangeNameController>();
  addComponents<LeaderBoardController, LeaderBoardScroll, LeaderboardCell>();
}
