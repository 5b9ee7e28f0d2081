/*
 * Hands the puzzle's component types to addComponents, in three groups: the play field with its
 * pieces, screws, boxes and booster shows, then the level's screen, then the popups. The skies go
 * first, through a function of their own. No component is created here and no state is kept.
 * Pieces appear by their concrete types, Part and PartCube, while PartInterface, which both build
 * on, is not listed.
 */
#include "puzzle/components.h"

#include "foundation/add_components.h"
#include "puzzle/booster_anims.h"
#include "puzzle/color_assigner.h"
#include "puzzle/element_key.h"
#include "puzzle/extra_screw_panel.h"
#include "puzzle/part.h"
#include "puzzle/rotate_object.h"
#include "puzzle/screens/booster_supple_controller.h"
#include "puzzle/screens/encourage_tips.h"
#include "puzzle/screens/game_ui_controller.h"
#include "puzzle/screens/game_ui_scroll_bar.h"
#include "puzzle/screens/give_up_warnings.h"
#include "puzzle/screens/level_complete_controller.h"
#include "puzzle/screens/level_failed_controller.h"
#include "puzzle/screens/loading_level_controller.h"
#include "puzzle/screens/pause_controller.h"
#include "puzzle/screens/retry_confirm_controller.h"
#include "puzzle/screens/revive_controller.h"
#include "puzzle/screens/unlock_popups.h"
#include "puzzle/screw.h"
#include "puzzle/screw_box.h"
#include "puzzle/screw_game.h"
#include "puzzle/screw_level.h"
#include "puzzle/skies.h"

// The three groups go to the same function, so the division between them only helps the reader.
void registerPuzzleComponents() {
  registerSkies();
  // the play field
  addComponents<ScrewGame, ColorAssigner, ScrewBox, ExtraScrewPanel, ScrewLevel, RotateObject, Screw, Part, PartMesh,
                PartCube, ElementKey, AnalysisScript, HammerAnim, DrillAnim, BroomAnim>();
  // the level's screen
  addComponents<GameUIController, GameUIScrollBar, EncourageTipsController, EncourageOneTips, HardDisplay,
                GiveUpWarnings>();
  // popups
  addComponents<LoadingLevelController, LevelCompleteController, ReviveController, LevelFailedController,
                RetryConfirmController, QuitConfirmController, PauseController, BoosterSuppleController,
                DifficultShowController, ElementUnlockController, BoosterUnlockController>();
}
