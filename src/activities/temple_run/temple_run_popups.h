#pragma once

#include "activities/temple_run/temple_run_activity.h"
#include "engine/canvas/image.h"
#include "engine/canvas/recycling_list.h"
#include "engine/text/label.h"
#include "ui/widgets/chest_popup.h"
#include "ui/widgets/no_answer.h"

/// Invites to the torch rush: the first won level joins.
class TempleRunStartController : public BasePopup {
 public:
  Ref<Label> timeLabel;
  template <class F>
  void fields(F& f) {
    f("timeLabel", timeLabel);
  }
  static void createAndPopup(TempleRunActivity& run, std::function<void()> closed);
  void Open() override;

 private:
  void onClickStart();
  Ref<TempleRunActivity> _run;
};

/// One player of the ranking.
class TempleRunMainRankCell : public Component {
 public:
  void show(const RankInfo& player, const TempleRunActivity& run);
  void onClickBox();
  template <class F>
  void methods(F& f) {
    f("onClickBox", &TempleRunMainRankCell::onClickBox);
  }

 private:
  std::vector<Item> _rewards;
};

/// The ranking.
class TempleRunScroll : public RecyclingList {
 public:
  void setPlayers(const TempleRunActivity& run);

 protected:
  std::unique_ptr<ListRow> CreateViewsHolder(int itemIndex) override;
  void UpdateViewsHolder(ListRow& row) override;

 private:
  Ref<const TempleRunActivity> _run;
  std::vector<RankInfo> _players;  ///< its own: the next answer may name fewer
};

/// The torch rush itself: the bet of the next win and the ranking; after its end the final place, and what it pays.
class TempleRunMainController : public UIPopupBase {
 public:
  Ref<Label> timeLabel, betLabel, rankLabel, claimLabel;
  Ref<Object> betArea, finishArea, claimArea, closeButton, cursorNode, loadingNode;
  Ref<Image> boxImage;
  Ref<TempleRunScroll> list;
  Ref<TempleRunMainRankCell> selfCell;
  Ref<NoAnswer> noAnswer;
  std::vector<Ref<Label>> steps;  ///< of the bet
  template <class F>
  void fields(F& f) {
    f("timeLabel", timeLabel), f("betLabel", betLabel), f("rankLabel", rankLabel), f("claimLabel", claimLabel);
    f("betArea", betArea), f("finishArea", finishArea), f("claimArea", claimArea), f("closeButton", closeButton);
    f("cursorNode", cursorNode), f("loadingNode", loadingNode), f("boxImage", boxImage), f("list", list);
    f("selfCell", selfCell), f("noAnswer", noAnswer), f("steps", steps);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickBet", &TempleRunMainController::onClickBet), f("onClickInfo", &TempleRunMainController::onClickInfo);
    f("onClickClaim", &TempleRunMainController::onClickClaim);
  }
  static void createAndPopup(TempleRunActivity& run, std::function<void()> closed);
  void Open() override;
  void onClose() override;
  void onClickBet();
  void onClickInfo();
  void onClickClaim();

 private:
  void askForRanking();
  bool isWaiting() const;
  void onRefreshRank();
  void refresh();
  void placeList();
  void showSelf();
  void moveCursor();

  Ref<TempleRunActivity> _run;
  Anchoring _listPlace;
};

/// The little temple of the final place.
class TempleRunRewardController : public ChestPopup {
 public:
  static void createAndPopup(glm::vec3 from, std::shared_ptr<OwedReward> owed, int box, std::function<void()> closed);
};

std::shared_ptr<const Sprite> templeSprite(const std::string& name);
