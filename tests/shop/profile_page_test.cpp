/*
 * Drives the profile page, the name popups, the settings, the privacy choice, the update notice
 * and the rating by tapping and pressing as a player would, then reads the outcome from
 * ProfileManager, LocaleManager, AudioManager, LocalStorage or the consent service. The fixture
 * brings the player home at level 5 first. Popups are opened by a tap at home or directly by their
 * createAndPopup. Between actions the tests step frames or wait for a condition, since pages take
 * several frames to open and close.
 */
#include "assets/locale_manager.h"
#include "assets/locale_text.h"
#include "foundation/local_storage.h"
#include "game/game_world.h"
#include "home/avatar_controller.h"
#include "home/change_name.h"
#include "home/rate_us.h"
#include "home/settings.h"
#include "services/consent.h"
#include "ui/core/audio_manager.h"
#include "ui/widgets/coin_controller.h"

namespace {

/// The player's own page and the settings, used by a thumb.
class OwnPage : public GameWorld {
 protected:
  // A failed assertion here makes googletest skip the test body, so the tests can rely on home
  // being shown.
  void SetUp() override {
    GameWorld::SetUp();
    atLevel(5);
    ASSERT_TRUE(until([] { return atHome(); }));
    step(30);
  }
  static ProfileManager& player() { return ProfileManager::Instance(); }
};

TEST_F(OwnPage, APictureAndAFrameAreWornOnceSaved) {
  player().addItem(ItemType::AvatarFrame, 1, "", "", false, 18);
  // The other avatar has to differ from the present one: 4 if the player wears 3, otherwise 3.
  int avatar = player().getAvatarId(), other = avatar == 3 ? 4 : 3;
  // Both rounds make the same choices. The first leaves by the close button and must keep the old
  // avatar and frame 1; the second saves and must wear the other avatar and frame 18.
  for (bool saves : {false, true}) {
    ASSERT_TRUE(tap(home().avatarRoot));
    auto* page = on<AvatarController>();
    ASSERT_TRUE(page);
    // Frame 18 is still new in the first round, so the frames are in front. Opening the page
    // empties newFrameList, even if nothing is saved, so in the second round they are not.
    EXPECT_EQ(page->frameScroll->object().isActive(), !saves) << "what is new is shown first, once";
    EXPECT_TRUE(player().newFrameList.get().empty());
    page->onSelectAvatar(other);
    page->onSelectFrame(18);
    ASSERT_TRUE(press(saves ? "BasePopup/btnSave" : "BasePopup/bg/btn_close"));
    EXPECT_TRUE(until([] { return atHome(); }, 3));
    EXPECT_EQ(player().getAvatarId(), saves ? other : avatar);
    EXPECT_EQ(player().getAvatarFrame(), saves ? 18 : 1);
  }
}

TEST_F(OwnPage, ANameIsChosenAndChangedOnce) {
  AvatarController::createAndPopup(false, {});
  ASSERT_TRUE(press("BasePopup/btnChangeName"));
  auto* first = on<GuideChangeNameController>();
  ASSERT_TRUE(first);
  std::string before = player().getPlayerName();
  // Empty, blank, too short, with a hyphen and with a letter outside ASCII: each leaves the old
  // name. The popup stays open after a refusal, which is why one pointer serves the whole loop.
  for (const char* refused : {"", "   ", "Bo", "Anne-Marie", "Jörg"}) {
    first->nameInputField->setText(refused);
    first->onClickContinue();
    EXPECT_EQ(player().getPlayerName(), before) << refused;
  }
  ASSERT_TRUE(tap(&first->nameInputField->object()));
  // The outer spaces are cut off when the name is saved, while the inner space and the digit stay.
  typeText(" Ruby 7 ");
  ASSERT_TRUE(press("BasePopup/content1/continue"));
  EXPECT_EQ(player().getPlayerName(), "Ruby 7");
  auto* page = on<AvatarController>();
  ASSERT_TRUE(page);
  EXPECT_EQ(page->nameLabel->text(), "Ruby 7");

  // The second change uses another popup with two steps: continue leads to a question and stores
  // nothing, and the name changes on confirm. After that the button for it is gone from the page.
  ASSERT_TRUE(press("BasePopup/btnChangeName"));
  auto* last = on<ChangeNameController>();
  ASSERT_TRUE(last);
  last->nameInputField->setText("Captain Ruby");
  ASSERT_TRUE(press("BasePopup/content1/continue"));
  EXPECT_EQ(player().getPlayerName(), "Ruby 7") << "it is asked about twice";
  ASSERT_TRUE(press("BasePopup/content2/confirm"));
  EXPECT_EQ(player().getPlayerName(), "Captain Ruby");
  EXPECT_FALSE(on<AvatarController>()->btnChangeName->isActive());
}

TEST_F(OwnPage, TheLongestNameStaysInItsPlace) {
  // Fourteen wide letters do not fit, so the label must show something shorter than the name; Ruby
  // must appear unchanged.
  for (const std::string& name : {std::string(14, 'W'), std::string("Ruby")}) {
    player().setPlayerName(name);
    AvatarController::createAndPopup(false, {});
    Label& shown = *on<AvatarController>()->nameLabel;
    // No frame has passed since the page was created, so the label is rebuilt by hand before it is
    // measured.
    shown.rebuild();
    EXPECT_TRUE(shown.fits()) << "it would run below the pencil";
    EXPECT_EQ(shown.text() == name, name == "Ruby") << shown.text();
    on<AvatarController>()->Close();
    // The closed page needs time to go, or the next round could find it instead of the new one.
    step(60);
  }
}

TEST_F(OwnPage, AnotherLanguageIsEverywhereAtOnce) {
  ASSERT_TRUE(tap(Ref<Object>(home().object().find("top/settings"))));
  auto* settings = on<SettingController>();
  ASSERT_TRUE(settings);
  // Both labels are held by reference across the change: open screens must replace their texts in
  // place, home below the popup included.
  Label& title = *settings->object().find("BasePopup/bg/title/text")->get<Label>();
  Label& play = *home().homeButton->object().find("text")->get<Label>();
  std::string titleBefore = title.text(), playBefore = play.text();
  ASSERT_TRUE(press("BasePopup/language"));
  auto* choice = on<LocalePopupController>();
  ASSERT_TRUE(choice);
  EXPECT_EQ(choice->buttons.size(), SwitchLanguageController::languages().size()) << "one for each language";
  ASSERT_TRUE(press("body/languages/language2/btn"));
  step(60);
  EXPECT_EQ(LocaleManager::Instance().CurrentLanguage(), LocaleManager::German);
  EXPECT_NE(title.text(), titleBefore);
  EXPECT_NE(play.text(), playBefore);
  EXPECT_EQ(settings->languageLabel->text(), "Deutsch");

  bool music = AudioManager::Instance().getMusicSwitch();
  ASSERT_TRUE(press("BasePopup/switches/music"));
  EXPECT_NE(AudioManager::Instance().getMusicSwitch(), music);

  // No frame is stepped after this change, so the energy text has to follow from the change itself
  // and not from the bar's regular update.
  LocaleManager::Instance().ChangeLanguage(LocaleManager::English);
  const auto bars = home().object().allBelow<CoinController>();
  ASSERT_FALSE(bars.empty());
  for (const CoinController* bar : bars)
    EXPECT_EQ(bar->energyTimeLabel->text(), LocaleManager::L("energy_full")) << "before its next second";
}

TEST_F(OwnPage, TheSettingsKnowTheWayHome) {
  // The main page is among the cases because the home button must also work where there is no page
  // to leave.
  for (int page :
       {HomeUIController::MainPageIndex, HomeUIController::ShopPageIndex, HomeUIController::LeaderboardPageIndex}) {
    home().onClickBottomButton(page);
    step(60);
    ASSERT_TRUE(tap(Ref<Object>(home().object().find("top/settings"))));
    ASSERT_TRUE(press("BasePopup/homeBtn"));
    EXPECT_TRUE(until([] { return atHome(); }, 3));
    EXPECT_EQ(home().BottomIndex(), HomeUIController::MainPageIndex) << page;
  }
}

TEST_F(OwnPage, WhoDeclinedCanChangeHisMind) {
  // The script answers each system screen with the same word. Replacing it between the two presses
  // lets the same button lead first to a refusal and then to consent.
  scriptSystemScreens([](const std::string&) { return "decline"; });
  SettingController::createAndPopup("home");
  ASSERT_TRUE(press("BasePopup/privacyOptionsButton"));
  step(10);
  EXPECT_FALSE(consentService().canRequestAds());
  scriptSystemScreens([](const std::string&) { return "accept"; });
  ASSERT_TRUE(press("BasePopup/privacyOptionsButton"));
  step(10);
  EXPECT_TRUE(consentService().canRequestAds());
}

TEST_F(OwnPage, AnUpdateIsMentionedOnceADayAndNotToBeginners) {
  int done = 0;
  // Tells whether the popup appeared. If done has risen by the time createAndPopup returns, the
  // notice was passed over; otherwise the popup is closed by its button and done must have risen
  // by exactly one.
  auto ask = [&](int level, bool forcePopup) {
    atLevel(level);
    const int before = done;
    UpdateController::createAndPopup(false, [&] { ++done; }, forcePopup);
    if (done != before) return false;
    EXPECT_TRUE(press("body/btn_close"));
    step(60);
    EXPECT_EQ(done, before + 1);
    return true;
  };
  // Level 9 sees nothing even when forced. At level 12 the first question shows the notice, the
  // second on the same day does not, and forcePopup overrides that limit.
  EXPECT_FALSE(ask(9, true));
  EXPECT_TRUE(ask(12, false));
  EXPECT_FALSE(ask(12, false));
  EXPECT_TRUE(ask(12, true));
}

TEST_F(OwnPage, ARatingIsAskedForUntilOneIsGiven) {
  int closed = 0;
  RateusController::createAndPopup(5, [&] { ++closed; });
  // Submitting without a star must keep the popup open, as the next lines still press its buttons.
  EXPECT_TRUE(press("BasePopup/buttonSubmit"));
  EXPECT_EQ(LocalStorage::GetInt("isRatedUs"), 0) << "nothing is sent before a choice";
  ASSERT_TRUE(press("BasePopup/starList/star4"));
  ASSERT_TRUE(press("BasePopup/buttonSubmit"));
  EXPECT_TRUE(until([&] { return closed == 1; }, 5)) << "also where the store has no form for it";
  EXPECT_EQ(LocalStorage::GetInt("isRatedUs"), 1);
  logged();  // the machine may have no browser
}

}  // namespace
