/*
 * Registers what the UI needs by name or type: the guide shaders, two looks for labels, and the
 * component types of screens, tips, popups and lessons. It is one plain function without state of
 * its own, and it creates no component itself.
 */
#include "ui/components.h"

#include "foundation/add_components.h"
#include "ui/core/effect_manager.h"
#include "ui/core/fly_effects.h"
#include "ui/core/message_bar.h"
#include "ui/core/notices.h"
#include "ui/core/page_slider.h"
#include "ui/core/popup_base.h"
#include "ui/core/ui_base.h"
#include "ui/guide/guide_masks.h"
#include "ui/guide/guide_overlays.h"
#include "ui/guide/guide_shaders.h"
#include "ui/widgets/coin_controller.h"
#include "ui/widgets/common_reward_controller.h"
#include "ui/widgets/looping_anims.h"
#include "ui/widgets/no_answer.h"
#include "ui/widgets/portrait.h"
#include "ui/widgets/reward_items.h"
#include "ui/widgets/slide_switch.h"
#include "ui/widgets/tips.h"

// A new UI component needs two things here: its header among the includes, and its type in one of
// the lists below. Leaving a type out is no compile error, so nothing at build time points to the
// gap.
void registerUiComponents() {
  addGuideShaders();
  // A look names just the fields it sets, and the others keep the defaults of their struct:
  // "colour" sets a rim and leaves the text colour alone, "cream" does the reverse. Named fields
  // must follow the order of their declaration.
  addLabelLook("colour", {.rim = 0.085f, .rimColour = Colour::fromText("#3a2a5e")});
  addLabelLook("cream", {.colour = Colour::fromText("#5f4bb5")});
  // what screens are made of
  addComponents<Delay, UIPopupMaskController, NetWaitingController, AnimationEventRelay, PageView, PageDot,
                PageDotsIndicator, PageScroller, PageSlider, UINotifyMessageBar, MessageNotifer, AdIconEffect, NoAnswer,
                LoadingEffect, RotateEffect, QuickBreathAnim, QuickVerticalBreathAnim, SlowBreathAnim, CoinController,
                RewardItemController, RewardItemRaceController, RewardItem2Controller, BoxController,
                ActivityBoxController, MultiBar, SlideSwitch, AudioSwitches, AvatarIcon, AvatarFrame, PlayerName>();
  // tips and flights
  addComponents<TipController, TipsController, Tips2Controller, TextTipController, TextTip2Controller,
                RewardTipController, WeeklyQuestTipsController, CoinFlyEffectController, CoinFlyEffectController2,
                StarFlyEffectController, ItemFlyEffectController>();
  // popups
  addComponents<NoticeController, NoNetWorkController, OdrNoNetWorkController, LoadingController,
                CommonRewardController>();
  // lessons
  addComponents<CircleGuideMask, RectGuideMask, MyGuideMask, RectGuideDragMask, GuideMaskController,
                GuideMaskWithTipController, GuideArrowMask, CustomGuideMaskController, GuideArrowController,
                GuideDialogController, GuideDialog2Controller, GuideDialog3Controller>();
}
