#pragma once

#include "activities/race/race_activity.h"
#include "engine/canvas/image.h"
#include "engine/text/label.h"
#include "ui/core/popup_base.h"

/// The race's course: five lanes with a boat each, as far as its captain has come. Boats glide from where the player
/// saw them last.
class RaceMainController : public UIPopupBase {
 public:
  Ref<Label> timeLabel, contentLabel;
  std::vector<Ref<Object>> lanes;  ///< the player's first
  std::vector<Ref<Image>> medals;  ///< of places 1 to 3
  Ref<Object> claimNode;
  Ref<Image> claimRank, claimBox;
  template <class F>
  void fields(F& f) {
    f("timeLabel", timeLabel), f("contentLabel", contentLabel), f("lanes", lanes), f("medals", medals);
    f("claimNode", claimNode), f("claimRank", claimRank), f("claimBox", claimBox);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickClaim", &RaceMainController::onClickClaim);
    f("onClickRank1", &RaceMainController::onClickRank<1>), f("onClickRank2", &RaceMainController::onClickRank<2>);
    f("onClickRank3", &RaceMainController::onClickRank<3>);
    f("onClickTreasure1", &RaceMainController::onClickTreasure<1>);
    f("onClickTreasure2", &RaceMainController::onClickTreasure<2>);
    f("onClickTreasure3", &RaceMainController::onClickTreasure<3>);
  }

  /// `search`: rivals are looked for first, and the course fills when there are some.
  static void createAndPopup(RaceActivity& race, std::function<void()> closed, bool search);
  void Open() override;
  void onClose() override;
  void onClickClaim();

 private:
  template <int Rank>
  void onClickRank() {
    showPrize(Rank);
  }
  template <int Rank>
  void onClickTreasure() {
    showTreasure(Rank);
  }
  void showPrize(int rank);
  void showTreasure(int rank);
  void fillCourse();
  void fillLane(size_t lane, const ActivityPlayer& player, int place, bool isSelf);
  void arrive(size_t lane, int place, bool isSelf);
  void celebrate(int place, bool isSelf);
  bool isOnPodium() const;

  Ref<RaceActivity> _race;
  bool _search = false;
};

/// A picture of the race's own atlas.
std::shared_ptr<const Sprite> raceSprite(const std::string& name);
