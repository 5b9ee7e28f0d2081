/*
 * Opens the rankings from the home screen and checks their lists, buttons and signs, once for each
 * shape of screen in EachShape. comeAtLevel is the usual way in and leaves the open page in the
 * page field. The test without servers opens the page by itself, since it has to stop them between
 * the start and the click. It then gives the answers by hand: first the rows to ProfileManager,
 * then the event that tells the page of them.
 */
#include "assets/locale_manager.h"
#include "assets/table_manager.h"
#include "engine/http/http.h"
#include "foundation/event_manager.h"
#include "game/local_servers.h"
#include "game/photographed_world.h"
#include "game/silent_server.h"
#include "home/avatar_controller.h"
#include "home/change_name.h"
#include "home/leaderboard.h"

/// The rankings' page, on each shape of screen.
class Rankings : public PhotographedWorld<>, public testing::WithParamInterface<glm::ivec2> {
 protected:
  void comeAtLevel(int level) {
    holdDevice(GetParam());
    startAgain();
    atLevel(level);
    ASSERT_TRUE(isBackHome());
    home().onClickLeaderBoard();
    // At least 60 frames pass, so that the page can open and ask. After that the wait ends with
    // the last open request, or at 300 frames if one stays open.
    for (int frame = 0; frame < 300 && (frame < 60 || countOpenRequests() > 0); ++frame) step();
    page = home().homeRoot->getBelow<LeaderBoardController>();
    ASSERT_TRUE(page);
  }
  Ref<LeaderBoardController> page;
};

TEST_P(Rankings, ShowTheWorldTheCountryAndThePlayerAmongThem) {
  LocalStorage::SetBool(NameFlags::First, true);
  comeAtLevel(60);
  const ProfileManager& player = ProfileManager::Instance();
  photograph(format("rankings_{0}", GetParam().x));
  EXPECT_TRUE(page->selfNodes[0]->isActive()) << "the own row is further down";
  EXPECT_FALSE(page->topBtn->isActive());
  page->leaderBoardScrolls[0]->scrollToItem(8, 0.1);
  step(30);
  photograph(format("rankings_down_{0}", GetParam().x));
  ASSERT_TRUE(page->bottomBtn->isActive() && page->selfNodes[0]->isActive());
  const Object& level = *page->selfCell[0]->selfBgCell->find("level");
  const float above = page->bottomBtn->toLocal(level.position()).y;  // the button stands on its head
  // Reckoned from the middles, two boxes are clear of each other when these are further apart than
  // half of both heights together: with 60 and 40 it takes more than 50.
  EXPECT_GT(above, (page->bottomBtn->size().y + level.size().y) / 2) << "the own level can be read";
  page->onClickBottom();
  step(40);
  EXPECT_TRUE(page->topBtn->isActive());
  EXPECT_FALSE(page->bottomBtn->isActive());
  // Ranks count from 1 and rows from 0, so rank 50 is row 49. Scrolling to 47 leaves two rows
  // before the own one.
  page->leaderBoardScrolls[0]->scrollToItem(player.getGlobalSelfRank() - 3, 0.1);
  step(30);
  photograph(format("rankings_self_{0}", GetParam().x));
  EXPECT_FALSE(page->selfNodes[0]->isActive()) << "it is in the list that is seen";
  AvatarController::createAndPopup(false, {});
  on<AvatarController>()->onSelectAvatar(3);
  ASSERT_TRUE(press("BasePopup/btnSave"));
  step(30);
  // The avatar was changed while the page stood open, so this row has to have taken the new
  // picture without being opened again.
  const ListRow* own = page->leaderBoardScrolls[0]->rowOf(player.getGlobalSelfRank() - 1);
  ASSERT_TRUE(own);
  EXPECT_EQ(own->root->get<LeaderboardCell>()->avatarIcon->avatarImage->sprite(), AvatarHelper::getAvatarSprite(3));

  tap(&page->object().find("topNode/titleNode/TabCountry")->getBelow<Button>()->object());
  step(30);
  EXPECT_EQ(page->leaderBoardScrolls[1]->countItems(), int(player.getLocalRank().size()));
  photograph(format("rankings_country_{0}", GetParam().x));
}

TEST_P(Rankings, SayThatNobodyAnswersAndAskAgain) {
  LocalStorage::SetBool(NameFlags::First, true);
  holdDevice(GetParam());
  startAgain();
  atLevel(60);
  ASSERT_TRUE(isBackHome());
  // They are stopped after the start, which may have brought a ranking already; the empty answer
  // is put in its place before the page opens.
  stopLocalServers();
  ProfileManager::Instance().updateRankInfo({});
  home().onClickLeaderBoard();
  ASSERT_TRUE(until([&] { return home().homeRoot->getBelow<LeaderBoardController>() != nullptr; }));
  page = home().homeRoot->getBelow<LeaderBoardController>();
  ASSERT_TRUE(saysThatNobodyAnswers(page->noAnswer));
  step(60);
  for (const Label* label : page->object().allBelow<Label>(true)) {
    EXPECT_NE(label->text(), "Ruby") << "the row's maker has imagined her";
  }
  photograph(format("rankings_silent_{0}", GetParam().x));
  // The sign may still stand from the first time, so its being there proves nothing. With the text
  // emptied, words can only come from a second attempt.
  page->noAnswer->text->setText("");
  ASSERT_TRUE(tap(&page->noAnswer->object().getBelow<Button>()->object()));
  ASSERT_TRUE(saysThatNobodyAnswers(page->noAnswer));
  EXPECT_NE(page->noAnswer->text->text(), "") << "it has asked again, in vain";
  EventManager::Instance().TriggerEvent(EventKeys::ChangeName);
  EXPECT_LE(countOpenRequests(), 1) << "one tells the new name, and brings the ranking";
  ASSERT_TRUE(saysThatNobodyAnswers(page->noAnswer));
  // The page asks when it has no rows. If it did so again on an answer without rows, each answer
  // would lead to the next request.
  EventManager::Instance().TriggerEvent(EventKeys::RankUpdate);  // an answer without anybody in it
  EXPECT_EQ(countOpenRequests(), 0) << "the page would ask for ever";
  page->onTabCountry();  // somebody looks there meanwhile
  const Json rows = {{{"p", "a"}, {"r", 1}}};
  ProfileManager::Instance().updateRankInfo({{"globalRankList", rows}, {"localRankList", rows}});
  EventManager::Instance().TriggerEvent(EventKeys::RankUpdate);
  step(30);
  EXPECT_FALSE(page->noAnswer->object().isActive());
  // The country's list is looked at first because its tab is the open one; the world's follows
  // after the change of tab.
  EXPECT_EQ(page->leaderBoardScrolls[1]->countItems(), 1);
  page->onTabGloabl();
  EXPECT_EQ(page->leaderBoardScrolls[0]->countItems(), 1);
  // This ranking is as long as the last one, a single row, so counting rows would not show whether
  // the list was filled anew. The name does.
  ProfileManager::Instance().updateRankInfo({{"globalRankList", {{{"p", "b"}, {"r", 1}, {"n", "Bea"}}}}});
  EventManager::Instance().TriggerEvent(EventKeys::RankUpdate);
  EXPECT_EQ(page->leaderBoardScrolls[0]->rowOf(0)->root->find("bgCell/lbName")->get<Label>()->text(), "Bea");
  EXPECT_FALSE(logged().empty()) << "nobody has answered";
}

TEST_P(Rankings, OpenAtTheirLevel) {
  // One below the level that unlocks the page: it still opens, but shows the lock in place of the
  // lists.
  comeAtLevel(TableManager::getGameConfig().leader_board_unlock - 1);
  EXPECT_TRUE(page->lockNode->isActive() && !page->topNode->isActive());
  photograph(format("rankings_locked_{0}", GetParam().x));
  // The page stays open during the change, so the label has to be written again in the new
  // language, with the level put in.
  LocaleManager::Instance().ChangeLanguage(LocaleManager::Chinese);  // in the settings, which are at hand here, too
  EXPECT_EQ(page->unlockLabel->text(),
            LocaleManager::LFormat("leaderboard_unlock", TableManager::getGameConfig().leader_board_unlock));
  LocaleManager::Instance().ChangeLanguage(LocaleManager::English);
}

INSTANTIATE_TEST_SUITE_P(OnAll, Rankings, EachShape);
