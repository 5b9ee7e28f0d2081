/*
 * Leads the player into a race and shows what its places pay. The start popup opens the course in
 * search mode, the course opens the search popup, and the server's reply starts the race before
 * the course is told to fill itself. The chest and the two tips are opened from the course with a
 * rank, a position or a list of items, which createAndPopup stores for Open to use.
 */
#include "activities/race/race_popups.h"

#include "activities/activity_entrance.h"
#include "activities/race/race_main_controller.h"
#include "analytics/log_manager.h"
#include "assets/locale_manager.h"
#include "foundation/network_util.h"
#include "server_calls/http_manager.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/tips.h"

// --- the way into a race ---

void RaceStartController::createAndPopup(RaceActivity& race, std::function<void()> closed,
                                         const std::string& openType) {
  UIManager::Instance()->OpenPopup<RaceStartController>([&](RaceStartController& popup) {
    popup._race = &race;
    popup._openType = openType;
    popup.setCloseCallback(std::move(closed));
  });
}

void RaceStartController::Open() {
  BasePopup::Open();
  int lastRank = _race->takeLastRank();
  contentLabel->setText(lastRank >= 1 ? LocaleManager::L(format("boat_face_join_{0}", lastRank))
                                      : LocaleManager::L(EnumTextKey::race_join_default));
  showLeftTime(*this, timeLabel, Ref<ActivityBase>(_race));
  btn_green->onClick.add([self = Ref(this)] { self->onClickStart(); });
  // The status must be read before it is overwritten below, or the opening of a joinable race
  // would not be logged.
  if (_race->getStatus() == RaceActivity::Joinable) {
    LogManager::Instance().logRaceOpen(_race->getActivityData()->round, _openType);
  }
  _race->setStatus(RaceActivity::Introduced);
}

void RaceStartController::onClickStart() {
  if (isClosing()) return;
  if (isTooLateToJoin(_race.get())) return Close();
  if (!NetworkUtil::isNetworkConnected()) return TipsController::showBlackTips(EnumTextKey::common_no_internet);
  // The course inherits the close callback, so whoever opened this popup hears back when the
  // course is done, not now. Without a network the popup stays open for another try.
  RaceMainController::createAndPopup(*_race, takeCloseCallback(), true);
  Close();
}

void RaceSearchController::createAndPopup(RaceActivity& race, std::function<void(bool)> ended) {
  UIManager::Instance()->OpenPopup<RaceSearchController>([&](RaceSearchController& popup) {
    popup._race = &race;
    popup._ended = std::move(ended);
  });
}

void RaceSearchController::Open() {
  logicCanCloseFlag = false;
  UIPopupBase::Open();
  run(this, search());
}

Routine RaceSearchController::search() {
  constexpr double ShortestSearch = 3;
  // The reply may come after the popup has gone, so both references are checked, and the race
  // starts even then. It starts before _found is set, because that lets search() go on and the
  // course read the players.
  HttpManager::Instance()->JoinRace([self = Ref(this), race = _race](bool succeeded, const Json& reply) {
    if (succeeded && race) race->startRace(reply);
    if (self) self->_found = succeeded;
  });
  // The two waits run one after the other: a reply after 1 second ends the search at 3, one after
  // 5 seconds at 5. A failure also waits out the 3 seconds.
  co_await seconds(ShortestSearch);
  co_await until([this] { return _found.has_value(); });
  _ended(*_found);
  Close();
}

// --- what places pay ---

void RaceRewardController::createAndPopup(glm::vec3 from, std::shared_ptr<OwedReward> owed, int rank,
                                          std::function<void()> closed) {
  openChest<RaceRewardController>(
      {.from = from, .owed = std::move(owed), .closed = std::move(closed)}, [rank](RaceRewardController& popup) {
        auto show = [&](const char* part, const char* sprite) {
          popup.boxNode->find(part)->get<Image>()->setSprite(raceSprite(format(sprite, rank)));
        };
        show("closed", "boat_race_box{0}_close");
        show("open", "boat_race_box{0}_open");
        popup.titleNode->find("text")->get<Label>()->setText(LocaleManager::L(format("race_reward_{0}", rank)));
      });
}

void RaceRewardTipsController::createAndPopup(const std::vector<Item>& items, glm::vec3 position) {
  UIManager::Instance()->OpenTips<RaceRewardTipsController>([&](RaceRewardTipsController& tip) {
    // Copied, since the tip outlives this call and the caller's list need not.
    tip._items = items;
    tip._from = position;
  });
}

void RaceRewardTipsController::Open() {
  activeTapToClose(0.5f, true);
  UITipsBase::Open();
  Object& rewards = *object().findDeep("rewardNode");
  for (const Item& item : _items) RewardItemController::createRewardItem(rewards, item, "Race");
  object().setPosition({_from.x, _from.y - 0.5f, 0});
}

void RaceRankRewardTipController::createAndPopup(const std::vector<Item>& items, glm::vec3 position, int rank) {
  UIManager::Instance()->OpenTips<RaceRankRewardTipController>([&](RaceRankRewardTipController& tip) {
    tip._items = items;
    tip._from = position;
    tip._rank = rank;
  });
}

void RaceRankRewardTipController::Open() {
  constexpr int MostShown = 8;
  constexpr float Width = 204, Height = 130;
  activeTapToClose(0.5f, true);
  UITipsBase::Open();
  // Up to four items share one line, five split into 3 and 2, and six to eight stand four to a
  // line. With no items row is 0, but the loop that divides by it does not run.
  int count = std::min(int(_items.size()), MostShown), row = count < 5 ? count : count == 5 ? 3 : 4;
  Object &root = *object().find("rootNode"), &rewards = *root.find("rewardNode");
  root.setSize({430, count < 5 ? 140 : 250});
  for (int i = 0; i < count; ++i) {
    int line = i / row, inLine = std::min(row, count - line * row);
    auto reward = RewardItemController::createRewardItem(rewards, _items[size_t(i)], "Race");
    if (!reward) continue;
    // Centres each line by its own length. Of five items, the first three stand at x -204, 0 and
    // 204, the other two at -102 and 102, 130 lower.
    reward->object().setLocalPosition({(float(i % row) - float(inLine) / 2 + 0.5f) * Width, -float(line) * Height, 0});
    reward->object().setLocalScale(2);
  }
  root.findDeep("tipLabel")->get<Label>()->setText(LocaleManager::L(format("race_reward{0}", _rank)));
  object().setPosition(_from);
}
