/*
 * Fills the table that turns a component's name in a template into its class. One function hands
 * each class to the shared ComponentClasses together with its name as text, from generic screen
 * parts to popups, guides and the puzzle itself. It then sets which layers bodies collide on. The
 * table has to be filled before templates that use these names are instantiated.
 */
#include "game/components.h"
#include "home/home_tab_base.h"
#include "home/home_ui_controller.h"
#include "home/privacy_options_button.h"
#include "puzzle/booster_anims.h"
#include "puzzle/color_assigner.h"
#include "puzzle/extra_screw_panel.h"
#include "puzzle/part.h"
#include "puzzle/rotate_object.h"
#include "puzzle/screens/booster_supple_controller.h"
#include "puzzle/screens/encourage_tips.h"
#include "puzzle/screens/game_ui_controller.h"
#include "puzzle/screens/game_ui_scroll_bar.h"
#include "puzzle/screens/level_complete_controller.h"
#include "puzzle/screens/level_failed_controller.h"
#include "puzzle/screens/loading_level_controller.h"
#include "puzzle/screens/pause_controller.h"
#include "puzzle/screens/retry_confirm_controller.h"
#include "puzzle/screens/revive_controller.h"
#include "puzzle/screens/unlock_popups.h"
#include "puzzle/screw_box.h"
#include "puzzle/screw_game.h"
#include "puzzle/screw_level.h"
#include "shop/energy_supple_controller.h"
#include "ui/core/effect_manager.h"
#include "ui/core/fly_effects.h"
#include "ui/core/message_bar.h"
#include "ui/core/notices.h"
#include "ui/core/page_slider.h"
#include "ui/core/ui_manager.h"
#include "ui/guide/guide_masks.h"
#include "ui/guide/guide_overlays.h"
#include "ui/widgets/common_reward_controller.h"
#include "ui/widgets/looping_anims.h"
#include "ui/widgets/tips.h"

/// The components that the game's templates name.
void registerRooms() {
  ComponentClasses& classes = componentClasses();
// The # turns the class name into text, so the key is the spelling in the code: COMPONENT(Delay)
// becomes classes.add<Delay>("Delay"). Renaming a class here renames its key too, and templates
// that hold the old name no longer match. The macro has no semicolon of its own, which lets
// several calls stand in one statement with commas between.
#define COMPONENT(name) classes.add<name>(#name)
  // what screens are made of
  COMPONENT(Delay), COMPONENT(UIPopupMaskController), COMPONENT(NetWaitingController), COMPONENT(AnimationEventRelay);
  COMPONENT(PageView), COMPONENT(PageDot), COMPONENT(PageDotsIndicator), COMPONENT(PageScroller), COMPONENT(PageSlider);
  // The key is the class name letter for letter, so a template has to write MessageNotifer just as
  // it stands here.
  COMPONENT(UINotifyMessageBar), COMPONENT(MessageNotifer);
  COMPONENT(AdIconEffect), COMPONENT(LoadingEffect), COMPONENT(RotateEffect), COMPONENT(QuickBreathAnim);
  COMPONENT(QuickVerticalBreathAnim), COMPONENT(SlowBreathAnim), COMPONENT(GiveUpWarnings), COMPONENT(PackPages);
  COMPONENT(CoinController), COMPONENT(RewardItemController), COMPONENT(RewardItemRaceController);
  COMPONENT(RewardItem2Controller), COMPONENT(BoxController), COMPONENT(ActivityBoxController), COMPONENT(MultiBar);
  // tips and flights
  COMPONENT(TipController), COMPONENT(TipsController), COMPONENT(Tips2Controller), COMPONENT(TextTipController);
  COMPONENT(TextTip2Controller), COMPONENT(RewardTipController), COMPONENT(WeeklyQuestTipsController);
  // The two coin flights are classes of their own under keys that differ by the last digit, so
  // adding one doesn't bring the other.
  COMPONENT(CoinFlyEffectController), COMPONENT(CoinFlyEffectController2), COMPONENT(StarFlyEffectController);
  COMPONENT(ItemFlyEffectController), COMPONENT(EncourageOneTips);
  // popups
  COMPONENT(NoticeController), COMPONENT(NoNetWorkController), COMPONENT(OdrNoNetWorkController);
  // The packer looks for a popup's template only when its class is registered, so a popup left out
  // here is also left out of that check.
  COMPONENT(LoadingController), COMPONENT(LoadingLevelController), COMPONENT(LevelCompleteController);
  COMPONENT(ReviveController), COMPONENT(LevelFailedController), COMPONENT(RetryConfirmController);
  COMPONENT(QuitConfirmController), COMPONENT(PauseController), COMPONENT(CommonRewardController);
  COMPONENT(BoosterSuppleController), COMPONENT(EnergySuppleController), COMPONENT(DifficultShowController);
  COMPONENT(ElementUnlockController), COMPONENT(BoosterUnlockController);
  // lessons
  COMPONENT(CircleGuideMask), COMPONENT(RectGuideMask), COMPONENT(MyGuideMask), COMPONENT(RectGuideDragMask);
  COMPONENT(GuideMaskController), COMPONENT(GuideMaskWithTipController), COMPONENT(GuideArrowMask);
  COMPONENT(CustomGuideMaskController), COMPONENT(GuideArrowController), COMPONENT(GuideDialogController);
  COMPONENT(GuideDialog2Controller), COMPONENT(GuideDialog3Controller);
  // the two screens
  COMPONENT(GameUIController), COMPONENT(GameUIScrollBar), COMPONENT(EncourageTipsController), COMPONENT(HardDisplay);
  COMPONENT(HomeUIController), COMPONENT(StageCell), COMPONENT(AvatarNodeController);
  COMPONENT(PrivacyOptionsButton);
  // the puzzle
  COMPONENT(ScrewGame), COMPONENT(ColorAssigner), COMPONENT(ScrewBox), COMPONENT(ExtraScrewPanel);
  COMPONENT(ExtraScrewHole), COMPONENT(ScrewLevel), COMPONENT(RotateObject), COMPONENT(Screw), COMPONENT(Part);
  COMPONENT(PartMesh), COMPONENT(PartCube), COMPONENT(ElementKey), COMPONENT(AnalysisScript), COMPONENT(HammerAnim);
  COMPONENT(DrillAnim), COMPONENT(BroomAnim);
#undef COMPONENT
  // The two masks are joined into one, so both layers count for collisions. They are looked up by
  // name, and renaming a layer means changing it here as well.
  Body::collidesOn = layerMask(layerNamed("Part")) | layerMask(layerNamed("PartCube"));
}
