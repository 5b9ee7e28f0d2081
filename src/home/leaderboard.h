#pragma once

#include "engine/canvas/image.h"
#include "engine/canvas/recycling_list.h"
#include "engine/time/timers.h"
#include "foundation/rank_info.h"
#include "ui/core/home_tab_base.h"
#include "ui/widgets/no_answer.h"
#include "ui/widgets/portrait.h"

class LeaderBoardController;

/// One player of a ranking, the player himself in a look of his own.
class LeaderboardCell : public Component {
 public:
  Ref<Object> bgCell, selfBgCell;
  Ref<PlayerName> passName;
  Ref<AvatarIcon> avatarIcon;
  Ref<AvatarFrame> avatarFrame;
  Ref<Image> rankSprite;
  template <class F>
  void fields(F& f) {
    f("bgCell", bgCell), f("selfBgCell", selfBgCell), f("passName", passName), f("avatarIcon", avatarIcon);
    f("avatarFrame", avatarFrame), f("rankSprite", rankSprite);
  }
  void setDataSource(LeaderBoardController& controller, int rankType);
  void setRankInfo(const RankInfo& info);

 private:
  Ref<LeaderBoardController> _controller;
  int _rankType = 0;
};

/// A ranking of any length.
class LeaderBoardScroll : public RecyclingList {
 public:
  void init(LeaderBoardController& controller, int rankType);
  void SetItems(std::vector<RankInfo> rows);

 protected:
  std::unique_ptr<ListRow> CreateViewsHolder(int itemIndex) override;
  void UpdateViewsHolder(ListRow& row) override;

 private:
  Ref<LeaderBoardController> _controller;
  int _rankType = 0;
  std::vector<RankInfo> _rows;
};

/// The home screen's page of rankings, of the world and of the player's country. The player's own row stays at the foot
/// while he is further down than what can be seen.
class LeaderBoardController : public HomeTabBase {
 public:
  enum RankType { World, Country, RankTypes };

  std::vector<Ref<Object>> tabSelected, selfNodes;
  std::vector<Ref<LeaderBoardScroll>> leaderBoardScrolls;
  std::vector<Ref<LeaderboardCell>> selfCell;
  std::shared_ptr<const Atlas> leaderboardAtlas;
  Ref<Object> lockNode, topNode, topBtn, bottomBtn, loadingNode, titleNode;
  Ref<Label> unlockLabel;
  Ref<NoAnswer> noAnswer;
  template <class F>
  void fields(F& f) {
    HomeTabBase::fields(f);
    f("tabSelected", tabSelected), f("selfNodes", selfNodes), f("leaderBoardScrolls", leaderBoardScrolls);
    f("selfCell", selfCell), f("leaderboardAtlas", leaderboardAtlas), f("lockNode", lockNode), f("topNode", topNode);
    f("topBtn", topBtn), f("bottomBtn", bottomBtn), f("loadingNode", loadingNode), f("titleNode", titleNode);
    f("unlockLabel", unlockLabel), f("noAnswer", noAnswer);
  }
  template <class F>
  void methods(F& f) {
    f("onTabGloabl", &LeaderBoardController::onTabGloabl), f("onTabCountry", &LeaderBoardController::onTabCountry);
    f("onClickTop", &LeaderBoardController::onClickTop), f("onClickBottom", &LeaderBoardController::onClickBottom);
  }

  static Ref<HomeTabBase> createAndPopup(Object& parent, int viewIndex);
  void created() override;
  void start() override;
  void refreshUI();
  void onTabGloabl() { refreshTabClick(World); }
  void onTabCountry() { refreshTabClick(Country); }
  void refreshTabClick(int rankType);
  void onClickTop() { scrollTo(0); }
  void onClickBottom() { scrollTo(list().countItems() - 1); }
  std::shared_ptr<const Sprite> getSprite(const std::string& name) const;

 private:
  LeaderBoardScroll& list() const { return *leaderBoardScrolls[size_t(_rankType)]; }
  int selfRank() const;
  void adapt();
  void refreshTab();
  void updateSelfItem();
  void refreshLocateButton();
  void scrollTo(int row);
  void askForRankings();
  void askForName();
  void showSelf();
  void showWords();  ///< the settings are at hand here, too
  void showLoading();
  void hideLoading();
  void onChangeName();
  void onRankUpdate();

  int _rankType = World;
  float _footHeight = 0;  ///< where the button down stands while the list is all that lies there
  bool createdList[RankTypes] = {};
  Timer loadingTimer;
};
