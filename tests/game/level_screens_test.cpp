/*
 * Uses the screens around a level as a player would, with taps, long presses and the back key, and
 * checks that each does its work once and leaves nothing behind. A first group looks at behaviour:
 * prices paid, popups closed, boosters not wasted, darkness between pages. A second group runs on
 * each shape of screen, leaves pictures and checks that buttons and toys are in reach and in their
 * place. The last tests compare drawn pixels. The popups are mostly opened directly, and a stretch
 * of frames is stepped before they are judged, as they move while they open and close.
 */
#include "ads/ad_manager.h"
#include "assets/table_manager.h"
#include "engine/input/input.h"
#include "foundation/happenings.h"
#include "game/photographed_world.h"
#include "puzzle/booster_anims.h"
#include "puzzle/screens/booster_supple_controller.h"
#include "puzzle/screens/encourage_tips.h"
#include "puzzle/screens/level_complete_controller.h"
#include "puzzle/screens/level_failed_controller.h"
#include "puzzle/screens/pause_controller.h"
#include "puzzle/screens/retry_confirm_controller.h"
#include "puzzle/screens/revive_controller.h"
#include "puzzle/screens/unlock_popups.h"
#include "shapes.h"
#include "shop/energy_supple_controller.h"
#include "shop/entrances.h"
#include "shop/offers.h"
#include "shop/store_popup_controller.h"
#include "ui/core/audio_manager.h"
#include "ui/core/notices.h"
#include "ui/guide/ui_guider.h"
#include "ui/widgets/slide_switch.h"
#include "ui/widgets/tips.h"

/// The screens around a level in play, used by a thumb.
class LevelScreens : public GameWorld {
 protected:
  static ProfileManager& player() { return ProfileManager::Instance(); }
};

TEST_F(LevelScreens, APauseChangesSwitchesAndAsksBeforeALevelIsLost) {
  playLevel(12);
  nextScrew()->OnClickScrew();
  step(120);
  ASSERT_TRUE(tap(Ref<Object>(hud().object().find("top/left/pause"))));
  auto* pause = on<PauseController>();
  ASSERT_TRUE(pause);
  bool sound = AudioManager::Instance().getSoundSwitch();
  ASSERT_TRUE(press("BasePopup/switches/sound"));
  EXPECT_NE(AudioManager::Instance().getSoundSwitch(), sound);
  // The setting has changed, and the switch on the page has to show the same.
  EXPECT_NE(pause->object().find("BasePopup/switches/sound")->get<SlideSwitch>()->isOn(), sound);

  ASSERT_TRUE(press("BasePopup/answers/home"));
  ASSERT_TRUE(on<QuitConfirmController>());
  // No comes first, to prove that the question alone loses nothing; the pause must still be there
  // to ask from once more.
  ASSERT_TRUE(press("BasePopup/answers/no"));
  ASSERT_TRUE(on<PauseController>()) << "the player stays";
  ASSERT_TRUE(press("BasePopup/answers/home"));
  while (on<QuitConfirmController>()) ASSERT_TRUE(press("BasePopup/answers/yes"));  // keys are at stake, too
  EXPECT_TRUE(isBackHome());
}

TEST_F(LevelScreens, NobodyIsCheeredOverAPopup) {
  playLevel(12);
  // Clicks on until a cheer has been counted but may not have appeared yet.
  auto isCheerDue = [] {
    if (Ref<Screw> screw = nextScrew()) screw->OnClickScrew();
    return EncourageTipsController::totalNum > 0;
  };
  ASSERT_TRUE(until(isCheerDue, 100));
  // Opened in the gap between the two, so the cheer that is already due has to be dropped.
  PauseController::createAndPopup("game", {});
  step(2);
  EXPECT_FALSE(until([] { return UIManager::Instance()->ExistsUI<EncourageOneTips>(); }, 2));
}

TEST_F(LevelScreens, ALostLevelGoesOnForCoinsOrBeginsAnewForEnergy) {
  playLevel(12);
  player().addMoney(1000, "test", "", true, false);
  // The energy is noted before both rounds. The first is paid with coins and must leave it alone.
  int money = player().getMoney(), energy = player().getEnergy();
  ReviveController::createAndPopup("clear_screw");
  ASSERT_TRUE(press("body/BasePopup/choice/pay"));
  step(60);
  EXPECT_LT(player().getMoney(), money);
  EXPECT_TRUE(until([] { return inLevel(); }, 5));

  ReviveController::createAndPopup("clear_screw");
  ASSERT_TRUE(press("body/BasePopup/bg/btn_close"));
  ASSERT_TRUE(on<LevelFailedController>());
  // A supply of 2 has run out after 4. The button was drawn while playing was free, so it has to
  // notice the change, and the new level costs one energy.
  player().addItem(ItemType::UnlimitedEnergy, 2, "test", "");
  runFor(4);
  ASSERT_TRUE(press("BasePopup/againForEnergy")) << "it is free no more, and says so";
  EXPECT_TRUE(until([] { return inLevel(); }, 5));
  EXPECT_EQ(player().getEnergy(), energy - 1);
}

TEST_F(LevelScreens, WhileTheEyeIsHeldTheLostLevelShows) {
  playLevel(12);
  ReviveController::createAndPopup("clear_screw");
  auto* revive = on<ReviveController>();
  ASSERT_TRUE(revive);
  // Starts at 1, so a long press that is never reported fails the test as well.
  float seen = 1;
  revive->buttonExt->longClickEvent.add([&] { seen = revive->rootNode->alpha; });
  // The finger moves by a single unit in half a second: in effect it holds still, which makes it a
  // long press.
  ASSERT_TRUE(drag(Ref<Object>(&revive->buttonExt->object()), {1, 1}, 0.5));
  EXPECT_EQ(seen, 0);
  EXPECT_EQ(revive->rootNode->alpha, 1);
}

TEST_F(LevelScreens, TheScreenStaysDarkFromOnePageToTheNext) {
  playLevel(12);
  // What the masks let through together: with alphas of 0.5 and 0.7 it is 0.5 * 0.3 = 0.15. Two
  // masks that fade into each other are thus judged by what the eye sees.
  const auto light = [] {
    float light = 1;
    for (const auto* mask : UIManager::Instance()->_popupNode->allBelow<UIPopupMaskController>())
      light *= 1 - mask->background->colour().a;
    return light;
  };
  // Looks at 60 frames one by one, the very first included, since a flash may last a single frame.
  const auto staysDark = [&] {
    for (int frames = 0; frames < 60; ++frames, step()) ASSERT_LT(light(), 0.2f) << frames;
  };
  // For contrast, a page that leads back to the level must let its darkness go within 14 frames.
  StorePopupController::createAndPopup([] {});
  onTop()->Close();
  step(14);
  EXPECT_GT(light(), 0.9f) << "a bright page that leads back here";

  ReviveController::createAndPopup("clear_screw");
  // One close may just bring the next warning, so it is repeated until the popup really closes.
  const Ref<ReviveController> revive = on<ReviveController>();
  while (revive && !revive->isClosing()) revive->onClose();
  ASSERT_TRUE(UIManager::Instance()->ExistsUI<LevelFailedController>());
  staysDark();

  onTop()->setCloseCallback([] { PauseController::createAndPopup("game", {}); });  // it opens after the other has gone
  onTop()->Close();
  staysDark();
  ASSERT_TRUE(on<PauseController>());

  // The pause is opened beneath a notice that is still up. When the notice goes, nothing may be
  // left in the highest node.
  NoticeController::createAndPopup("?", {}, {});
  const Ref<UIPopupBase> above = onTop();
  PauseController::createAndPopup("game", {});
  above->Close();
  step(20);
  EXPECT_TRUE(UIManager::Instance()->_highestPopupNode->children().empty()) << "its darkness would hide the next page";
}

TEST_F(LevelScreens, AWinPaysOnceWhateverIsTapped) {
  for (const char* way : {"body/next", "body/more"}) {
    playLevel(12);
    int money = player().getMoney();
    game().showWin();
    step(60);
    auto* won = on<LevelCompleteController>();
    ASSERT_TRUE(won);
    // The coins for the win have been paid by the time the page is up. The larger sum takes the
    // place of this one and isn't added to it: with 40 paid and 120 offered, the player ends with
    // 120 more, not 160.
    int least = player().getMoney() - money;
    EXPECT_GT(least, 0);
    ASSERT_TRUE(press(way));
    int multiplied = won->MultiWinCoins();
    ASSERT_TRUE(isBackHome()) << way;
    EXPECT_EQ(player().getMoney() - money, std::string(way) == "body/more" ? multiplied : least) << way;
    // Both rounds begin at level 12 again, so a win counted twice would show as 14.
    EXPECT_EQ(player().getCurLevel(), 13);
  }
}

TEST_F(LevelScreens, TheFirstWinBringsTheBarsInsteadOfTheLessonAndOneCounter) {
  // No playLevel here, since that ends the lesson, and the lesson is what keeps the boosters
  // hidden.
  ASSERT_TRUE(until(inLevel));
  step(90);  // the lesson speaks
  playOn();
  ASSERT_TRUE(until([] { return UIManager::Instance()->ExistsUI<LevelCompleteController>(); }));
  const CanvasGroup& boosters = *hud().boosterRoot->get<CanvasGroup>();
  EXPECT_EQ(boosters.alpha, 0);
  // The page exists already but the bars were still invisible; by the time it stands on top they
  // must have come.
  auto* won = on<LevelCompleteController>();
  ASSERT_TRUE(won);
  EXPECT_EQ(boosters.alpha, 1);
  const Object &shown = *won->coinController->coinRoot, &covered = *hud().coinController->coinRoot;
  // The counter of the page lies over that of the level. Same place and same scale make the two
  // look like one.
  EXPECT_LT(glm::distance(shown.position(), covered.position()), 0.001f);
  EXPECT_FLOAT_EQ(shown.worldScale().x, covered.worldScale().x);
}

TEST_F(LevelScreens, AFullPiggyBankAnswersATapAfterAWinOnEachShapeOfScreen) {
  for (glm::ivec2 size : {Phone, TallPhone, Tablet, {800, 1280}, {1536, 2048}, {1200, 1920}}) {
    SCOPED_TRACE(size.x);
    holdDevice(size);
    startAgain();
    playLevel(20);
    // The bank is filled to its limit ahead of the win, so that the entrance on the page stands
    // for a full one.
    player().addPiggyBankCoin(TableManager::getGameConfig().piggyBankMax);
    player().PiggyBankChangedValue = 0;
    game().showWin();
    ASSERT_TRUE(until([] { return !world().all<PiggyBankEntrance>().empty(); }));
    step(60);
    // The middle of the picture and four points near its edges, as parts of its full size.
    for (glm::vec2 edge : {glm::vec2(0), {-0.4f, 0}, {0.4f, 0}, {0, -0.4f}, {0, 0.4f}}) {
      auto* won = on<LevelCompleteController>();
      ASSERT_TRUE(won);
      const Object& pig = *won->activityRightNode->child(0)->find("picture");
      const glm::vec2 middle = screenPointOf(pig), side = canvasToScreen(pig.toWorld(glm::vec3(pig.size() / 2.0f, 0)));
      // From middle to side is half the size, hence the doubling. On a picture 100 wide, 0.4 gives
      // 0.4 * 50 * 2 = 40 from the middle, 10 short of the edge.
      tap(middle + edge * glm::abs(side - middle) * 2.0f);
      auto* bank = on<PiggyBankController>();
      ASSERT_TRUE(bank) << edge.x << " " << edge.y;
      bank->Close();
      step(60);
    }
  }
}

TEST_F(LevelScreens, ABoosterThatHasRunOutCanBeBoughtInTheLevel) {
  playLevel(12);
  player().addMoney(1000, "test", "", true, false);
  // With no hammer left, a tap on the tool leads to the shop instead of aiming.
  player().costHammerCount(player().getHammerCount(), "test", "");
  int money = player().getMoney();
  ASSERT_TRUE(tap(hud().itemNodeList[1]));
  auto* shop = on<BoosterSuppleController>();
  ASSERT_TRUE(shop);
  // Read from the page, so the test holds for whatever price the tables set.
  int price = std::stoi(shop->priceLabel->text());
  ASSERT_TRUE(press("BasePopup/choice/pay"));
  step(120);
  tap(glm::vec2(360, 640));
  EXPECT_TRUE(until([] { return inLevel(); }, 10));
  EXPECT_EQ(player().getHammerCount(), 1);
  EXPECT_EQ(player().getMoney(), money - price);
}

TEST_F(LevelScreens, NothingIsSpentOnWhatComesByItself) {
  playLevel(20);
  player().setMoney(100000);
  // One of each, so that a single wasted use shows.
  player().setAddHoleCount(1);
  player().setCleanerCount(1);
  // With one screw in the tray whenever that can be.
  auto playUntil = [](const std::function<bool(const LevelPlay& now, const LevelPlay& atRest)>& reached) {
    return until(
        [&] {
          if (auto revive = UIManager::Instance()->FindUI<ReviveController>()) revive->onRevive();
          const bool isTrayEmpty = game().play().occupiedHoles() == 0;
          if (Ref<Screw> screw = isTrayEmpty ? worstScrew() : nextScrew()) screw->OnClickScrew();
          // A copy is brought to its end in advance. Where it differs from the level in play,
          // something is about to happen without the player's help.
          LevelPlay atRest = game().play();
          atRest.settle();
          return reached(game().play(), atRest);
        },
        300);
  };
  // An older tip is closed first, or it would be taken for the answer to this tap.
  auto isToldOnTap = [](const Ref<Object>& tool) {
    UIManager::Instance()->CloseUI<Tips2Controller>();
    tap(tool);
    return UIManager::Instance()->ExistsUI<Tips2Controller>();
  };
  // Screws lie in the tray now, but none will once everything has moved on, so a cleaner would be
  // wasted.
  ASSERT_TRUE(playUntil([](const LevelPlay& now, const LevelPlay& atRest) {
    return now.occupiedHoles() > 0 && atRest.occupiedHoles() == 0;
  }));
  EXPECT_TRUE(isToldOnTap(hud().itemNodeList[2]));
  EXPECT_EQ(player().getCleanerCount(), 1) << "the next box takes what waits in the tray";

  // A box is lacking now and won't be at rest: the click on the locked box must not offer one for
  // sale.
  ASSERT_TRUE(
      playUntil([](const LevelPlay& now, const LevelPlay& atRest) { return now.needsBox() && !atRest.needsBox(); }));
  ASSERT_TRUE(game().HasExtraBox());
  game().screwBoxes.back()->ClickBox();
  EXPECT_FALSE(UIManager::Instance()->ExistsUI<BoosterSuppleController>()) << "the last box is about to come";

  // Won at rest but not yet now: another hole would come too late to be of use.
  ASSERT_TRUE(playUntil([](const LevelPlay& now, const LevelPlay& atRest) { return atRest.isWon() && !now.isWon(); }));
  EXPECT_TRUE(isToldOnTap(hud().itemNodeList[0]));
  EXPECT_EQ(player().getAddHoleCount(), 1) << "the last screw flies";
}

TEST_F(LevelScreens, ANewLevelBeginsWithNothingAimed) {
  playLevel(12);
  ASSERT_TRUE(tap(hud().itemNodeList[1]));
  EXPECT_EQ(hud().useBoosterType, ItemType::Hammer);
  game().StartLevel(true, {});
  ASSERT_TRUE(until([] { return inLevel(); }));
  EXPECT_EQ(hud().useBoosterType, ItemType::None);
  const Object& toy = world().all<RotateObject>().front()->object();
  const glm::quat before = toy.rotation();
  // Longer than the toy waits before it turns. If the hammer were still aimed, it might stand
  // still.
  runFor(RotateObject::waitTime + 3);
  // The dot product of two unit quaternions is 1 or -1 for the same rotation, hence the abs. Below
  // 0.999 the toy has turned by more than about 5 degrees.
  EXPECT_LT(std::abs(glm::dot(toy.rotation(), before)), 0.999f) << "the toy turns by itself";
}

TEST_F(LevelScreens, WhoeverLeavesAfterPayingFindsTheGoods) {
  // The frame at which the player taps to take what was bought.
  constexpr int Claimed = 60;
  for (int frames : {0, 30, 62, 80, 100, 120, 150, 260}) {  // from the payment until the popups are gone
    playLevel(12);
    player().setMoney(1000);
    player().setHammerCount(0);
    ASSERT_TRUE(tap(hud().itemNodeList[1]));
    ASSERT_TRUE(on<BoosterSuppleController>());
    int price = std::stoi(on<BoosterSuppleController>()->priceLabel->text());
    ASSERT_TRUE(press("BasePopup/choice/pay"));
    step(std::min(frames, Claimed));
    // For 30 the game ends after 30 frames without this tap; for 100 it is 60 frames, the tap, and
    // 40 more. Either way the hammer and the price must count exactly once.
    if (frames > Claimed) tap(glm::vec2(360, 640));
    step(std::max(frames - Claimed, 0));
    startAgain();
    ASSERT_TRUE(isBackHome());
    EXPECT_EQ(player().getHammerCount(), 1) << frames;
    EXPECT_EQ(player().getMoney(), 1000 - price) << frames;
  }
}

TEST_F(LevelScreens, TheBackKeyClosesWhatAsksNothing) {
  playLevel(12);
  // Some energy has to be missing for the page that offers it to make sense.
  player().costEnergy(2, "test", "");
  int answered = 0;
  auto count = [&] { ++answered; };
  // By default a popup closes on the back key and calls nobody; answers is the sum its callbacks
  // must leave in answered.
  struct Case {
    const char* name;
    std::function<void()> open;
    bool closes = true;
    int answers = 0;
  };
  // An answer the back key must not give adds 10, the harmless one adds 1. Quitting therefore has
  // to come out as 1, the player staying, and the missing pack as its second callback.
  const Case cases[] = {
      {"pause", [] { back(); }},
      {"retry", [&] { RetryConfirmController::createAndPopup(count); }, true, 1},
      {"quit", [&] { QuitConfirmController::createAndPopup([&](bool leaves) { answered += leaves ? 10 : 1; }); }, true,
       1},
      {"notice", [&] { NoticeController::createAndPopup("?", count, count); }},
      {"hammer", [&] { BoosterSuppleController::createAndPopup(ItemType::Hammer, [&](ItemType) { ++answered; }); },
       true, 1},
      {"energy", [&] { EnergySuppleController::createAndPopup(count); }, true, 1},
      {"pack missing", [&] { OdrNoNetWorkController::CreateAndPopup([&] { answered += 10; }, count); }, true, 1},
      {"offline", [] { NoNetWorkController::createAndPopup(); }, false},
      {"revive", [] { ReviveController::createAndPopup("clear_screw"); }, false},
      {"failed", [] { LevelFailedController::createAndPopup(); }, false},
      {"complete", [] { game().showWin(); }, false},
  };
  for (const Case& test : cases) {
    answered = 0;
    test.open();
    Ref<UIPopupBase> popup = onTop();
    ASSERT_TRUE(popup) << test.name;
    back();
    back();  // while it closes nothing behind it may answer
    step(60);
    // The Ref becomes empty when its popup is destroyed, so this tells whether it has closed.
    EXPECT_EQ(!popup, test.closes) << test.name;
    EXPECT_EQ(answered, test.answers) << test.name;
    // Pages that ignore the key are closed by hand, so that the next case finds the level
    // uncovered.
    if (popup) popup->Close();
    step(60);
    EXPECT_FALSE(popup) << test.name;
  }
}

/// The level and whatever opens over it on each shape of screen, left as pictures: above a strip of ads and without.
class ScreenShapes : public PhotographedWorld<>, public testing::WithParamInterface<std::tuple<glm::ivec2, bool>> {};

TEST_P(ScreenShapes, EveryButtonIsInReach) {
  // Each shape comes twice, with the banner and without it.
  const auto [shape, hasAds] = GetParam();
  holdDevice(shape);
  startAgain();
  if (!hasAds) AdManager::Instance().removeAd();
  playLevel(12);
  ProfileManager::Instance().costEnergy(2, "test", "");
  const std::pair<const char*, std::function<void()>> popups[] = {
      {"pause", [] { PauseController::createAndPopup("game", {}); }},
      {"retry", [] { RetryConfirmController::createAndPopup({}); }},
      {"quit", [] { QuitConfirmController::createAndPopup({}); }},
      {"revive", [] { ReviveController::createAndPopup("clear_screw"); }},
      {"failed", [] { LevelFailedController::createAndPopup(); }},
      {"hammer", [] { BoosterSuppleController::createAndPopup(ItemType::Hammer, {}); }},
      {"energy", [] { EnergySuppleController::createAndPopup({}); }},
      {"booster", [] { BoosterUnlockController::createAndPopup(ItemType::Hammer, {}); }},
      {"offline", [] { NoNetWorkController::createAndPopup(); }},
      {"pack_missing", [] { OdrNoNetWorkController::CreateAndPopup({}, {}); }},
      {"complete", [] { game().showWin(); }},
  };
  // Photographs the screen first, so a picture is there even if a button fails. Hidden buttons are
  // passed over.
  auto check = [&](Object& screen, const char* name) {
    photograph(format("level_{0}{1}_{2}", name, hasAds ? "_ads" : "", shape.x));
    int buttons = 0;
    for (Button* button : screen.allBelow<Button>()) {
      if (!button->object().isActiveInTree()) continue;
      if (button->object().getInParents<PageView>()) continue;  // offers turn their pages
      ++buttons;
      EXPECT_TRUE(isInReach(&button->object())) << name << ": " << button->object().name;
    }
    // Without this a page that shows no button at all would pass.
    EXPECT_GT(buttons, 0) << name;
  };
  check(hud().object(), "play");
  for (auto& [name, open] : popups) {
    open();
    Ref<UIPopupBase> popup = onTop();
    ASSERT_TRUE(popup) << name;
    // The popup has to have come to rest before its buttons are measured.
    step(60);
    check(popup->object(), name);
    popup->Close();
    step(60);
  }
}
INSTANTIATE_TEST_SUITE_P(Phones, ScreenShapes, testing::Combine(EachShape, testing::Bool()));

class ToyRoom : public PhotographedWorld<>, public testing::WithParamInterface<glm::ivec2> {};

TEST_P(ToyRoom, LiesBetweenHolesAndTools) {
  const glm::ivec2 shape = GetParam();
  holdDevice(shape);
  startAgain();
  // Marked as finished beforehand, so that no lesson for these tools covers the levels below.
  for (GuideStep lesson : {GuideStep::GuideDrill, GuideStep::GuideBroom, GuideStep::GuideHammer})
    GuideUtil::SetGuideFinished(lesson);
  // The middle of the upper or lower edge of an element, in world coordinates.
  const auto edgeOf = [](const Object& element, bool upper) {
    const Rectangle area = element.rectangle();
    return element.toWorld({area.centre().x, upper ? area.max.y : area.min.y, 0});
  };
  for (int level : {levelOf("House"), levelOf("Frog"), levelOf("FireEngine")}) {  // the tallest
    SCOPED_TRACE(level);
    // From the second level on, the one before has to be left first.
    if (inLevel()) controller().onHome(false);
    playLevel(level);
    // The plate with the holes is seen by the scene's camera and the tools lie on the canvas, so
    // each is converted in its own way to the screen, where a larger y is higher up.
    const float holes = Camera::ofScene()->toScreen(edgeOf(*game().extraScrewPanel->plate, false)).y,
                tools = canvasToScreen(edgeOf(*hud().bottomNode, true)).y;
    for (const Ref<Screw>& screw : game().GetScrewLevel()->GetScrewList()) {
      const float place = screenPointOf(screw->object()).y;
      EXPECT_TRUE(place > tools && place < holes) << screw->object().name;
    }
    photograph(format("level{0}_{1}", level, shape.x));
  }
  // The upper edge of the zoom control has to stay below the lower edge of the keys.
  EXPECT_LT(canvasToScreen(edgeOf(*hud().object().find("bottomLeft/zoom/back"), true)).y,
            canvasToScreen(edgeOf(*hud().keyNode, false)).y);

  // The worst screws are chosen so that they stay in the tray; the broom needs something to sweep.
  while (game().extraScrewPanel->GetOccupiedHoles() < 2) {
    ASSERT_TRUE(until([] { return worstScrew() != nullptr; }));
    worstScrew()->OnClickScrew();
    step(90);
  }
  ASSERT_TRUE(tap(hud().itemNodeList[2]));
  step(60);
  photograph(format("level_broom_{0}", shape.x));
  ASSERT_FALSE(world().all<BroomAnim>().empty());
  // The broom has to sweep at the height of the tray on each shape, with 20 to spare.
  EXPECT_NEAR(screenPointOf(world().all<BroomAnim>().front()->object()).y,
              screenPointOf(game().extraScrewPanel->object()).y, 20);
}
INSTANTIATE_TEST_SUITE_P(Phones, ToyRoom, EachShape);

/// While a finger turns a large toy, its picture only has to come soon. Nobody looks at rough edges for longer.
class LargeToy : public PhotographedWorld<> {};

TEST_F(LargeToy, IsSmoothAgainAsSoonAsItRests) {
  playLevel(levelOf("Chest"));
  // Otherwise the toy might begin to turn by itself and be rough without a finger.
  game().enableAutoRotate = false;
  setDrawing(true);
  // Compares the scene as it was drawn with a fresh picture from the same camera, value by value.
  auto isSmooth = [] {
    auto looksLike = [](int one, int other) { return std::abs(one - other) <= 2; };  // edges differ by far more
    return std::ranges::equal(drawingBackend().readScene().levels[0], pictureOf(*Camera::ofScene()).levels[0],
                              looksLike);
  };
  input().down(1, {240, 640});
  // Twelve moves of 20, one to a frame, so the picture is taken while the toy still turns.
  for (float x = 260; x < 500; x += 20) input().move(1, {x, 640}), step();
  EXPECT_FALSE(isSmooth());
  step(90);
  EXPECT_TRUE(isSmooth()) << "the finger only lies there now";
  // Let go where the finger lay, so that lifting it turns nothing further.
  input().up(1, {480, 640});
  step(90);
  EXPECT_TRUE(isSmooth());
}

using Skies = PhotographedWorld<>;

TEST_F(Skies, AToyThatComesRoundHasItsOwnAgain) {
  const int first = levelOf("Cupcake");  // pink, and never before the pink one
  // Past the last level the toys repeat from repeat_start_level on. With 100 levels, 20 as the
  // start and the toy at 30, it would come again at 30 + 100 - 20 = 110.
  const int again = first + TableManager::GetDefaultLevelInfoTable()->getTotalCount() -
                    TableManager::getGameConfig().repeat_start_level;
  std::vector<Pixels> seen;
  for (int level : {first, again}) {
    if (inLevel()) controller().onHome(false);
    playLevel(level);
    setDrawing(true);
    step();
    // A strip 40 wide at the left edge, beside the toy, so that the background is compared and not
    // the pose.
    seen.push_back(cutOut(lastPicture(), {{0, 560}, {40, 640}}));
    setDrawing(false);
  }
  // Compared exactly: the second visit must not keep the sky of the level it came from.
  EXPECT_TRUE(seen[0].levels == seen[1].levels);
}
