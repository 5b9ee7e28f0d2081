/*
 * Draws the weekly quest and turns taps into claims. A cell's claim goes to the popup, which lets
 * the activity take the stars at once, then flies a star to the next chest; on landing the bar and
 * chests are redrawn and reached chests open one after another. Cells, list and popup read the
 * activity's record and hold no progress of their own. The popup needs its quest before Open()
 * runs, since everything there relies on it. The icon polls the same activity each second.
 */
#include "activities/weekly_quest/weekly_quest_popups.h"

#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "engine/canvas/fade.h"
#include "engine/time/timers.h"
#include "foundation/event_manager.h"
#include "profile/owed_reward.h"
#include "ui/core/fly_effects.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/rules_popup.h"
#include "ui/widgets/time_left.h"

using Progress = WeeklyQuestProgressData;

// Gives null when the atlas can't be had, so callers pass on a sprite that may be missing.
std::shared_ptr<const Sprite> questSprite(const std::string& name) {
  auto atlas = ResManager::Instance()->loadCommonAtlas("quest_atlas");
  return atlas ? atlas->find(name) : nullptr;
}

// --- a task ---

void WeeklyQuestCell::show(WeeklyQuestController& popup, size_t task) {
  _popup = &popup;
  _task = task;
  const WeeklyQuestActivity& quest = *popup.quest();
  const WeeklyQuestQuestConfig& config = quest.QuestList[task];
  const Progress& progress = quest.record()->weeklyQuestProgressDatas[task];
  // The lock is asked last, so a task that is claimable or claimed never looks locked, whatever
  // the player's level.
  const char* look = progress.status == Progress::Claimable     ? "claimable"
                     : progress.status == Progress::Claimed     ? "claimed"
                     : !WeeklyQuestActivity::isUnlocked(config) ? "locked"
                                                                : "running";
  for (const char* each : {"claimable", "running", "locked", "claimed"}) {
    // Compared as a string_view so that the text counts, not the pointer. Exactly one of the four
    // children stays active.
    object().find(each)->setActive(std::string_view(each) == look);
  }
  const std::pair<const char*, std::string> texts[] = {
      {"text_desc", LocaleManager::LFormat(format("weekly_quest_desc_{0}", config.questType), config.count)},
      {"bar/count", format("{0}/{1}", progress.progressValue, config.count)},
      {"stars", std::to_string(config.reward)},
      {"unlock", LocaleManager::LFormat("weekly_quest_unlock_level", config.unlockLevel)}};
  Object& shown = *object().find(look);
  for (const auto& [name, text] : texts) {
    // The four looks needn't have the same labels; a text without a place in the shown one is
    // skipped.
    if (Object* label = shown.find(name)) label->get<Label>()->setText(text);
  }
  if (Object* bar = shown.find("bar/progress")) {
    // Floats keep the fraction: 3 of 4 fills 0.75, where integers would give 0. A count of 0 is
    // divided as 1.
    bar->get<Image>()->setFill(float(progress.progressValue) / float(std::max(1, config.count)));
  }
  object().find("icon")->get<Image>()->setSprite(questSprite(format("quest_type_{0}", config.questType)));
}

void WeeklyQuestCell::OnClaimClicked() {
  if (!_popup) return;
  _popup->claim(_task, object().find("claimable/star"));
  // Drawn again at once, so the button goes as soon as the task is claimed. The row keeps its
  // place, because the order is made only in SetItems.
  show(*_popup, _task);
}

void WeeklyQuestScroll::SetItems(WeeklyQuestController& popup) {
  _popup = &popup;
  _tasks.clear();
  const auto& progress = popup.quest()->record()->weeklyQuestProgressDatas;
  // One pass for each status keeps the order of QuestList within a group. Tasks 0, 1, 2 that are
  // running, claimed and claimable are listed as 2, 0, 1.
  for (int status : {Progress::Claimable, Progress::InProgress, Progress::Claimed}) {
    for (size_t task = 0; task < popup.quest()->QuestList.size(); ++task) {
      if (progress[task].status == status) _tasks.push_back(task);
    }
  }
  startList();
  resetItems(int(_tasks.size()));
}

std::unique_ptr<ListRow> WeeklyQuestScroll::CreateViewsHolder(int) {
  auto holder = std::make_unique<ListRow>();
  holder->root = &instantiate(*cell, content().get());
  UIManager::AddButtonClickSound(*holder->root);
  return holder;
}

void WeeklyQuestScroll::UpdateViewsHolder(ListRow& row) {
  // Rows are reused while scrolling, so each is filled anew. itemIndex is a place in the sorted
  // list, and _tasks turns it into the task's index in QuestList.
  if (_popup) row.root->get<WeeklyQuestCell>()->show(*_popup, _tasks[size_t(row.itemIndex)]);
}

// --- the popup ---

void WeeklyQuestController::CreateAndPopup(WeeklyQuestActivity& quest, std::function<void()> closed) {
  UIManager::Instance()->OpenPopup<WeeklyQuestController>([&](WeeklyQuestController& popup) {
    // Open() uses _quest without a test, so it has to be set by then.
    popup._quest = &quest;
    popup.setCloseCallback(std::move(closed));
  });
}

void WeeklyQuestController::Open() {
  UIPopupBase::Open();
  _quest->markShown();
  // Starts the quest before the record is read below, so that stars, chests and tasks show the
  // state after the start.
  if (!_quest->isStart()) _quest->startActivity();
  showLeftTime(*this, timeLabel, Ref<ActivityBase>(_quest));
  // The time can run out while the popup stands open, so it looks every second and closes itself
  // when the quest is over or gone.
  every(this, 1, [this] {
    if (!_quest || !_quest->isOpen()) closeWithEvent(*this);
  });
  for (size_t i = 0; i < points.size(); ++i) {
    // A label without a chest in the config is emptied, so no text from the layout remains.
    points[i]->setText(i < _quest->RewardList.size() ? std::to_string(_quest->RewardList[i].points) : "");
  }
  showStars(_quest->record()->totalStarCount);
  refreshChests(_quest->record()->claimedRewardIndex);
  list->SetItems(*this);
  const bool allDone = _quest->getTaskProgress() == 1000;
  list->object().setActive(!allDone);
  allCompleteNode->setActive(allDone);
}

void WeeklyQuestController::showStars(int stars) {
  // The last chest's points are the full length of the bar. At least 1, as the division below
  // would fail on 0.
  int last = _quest->RewardList.empty() ? 1 : std::max(1, _quest->RewardList.back().points);
  totalLabel->setText(format("{0}/{1}", stars, last));
  // The text may pass the end but the bar may not: 70 stars of 60 read "70/60" on a full bar.
  fill(starBar, std::min(1.0f, float(stars) / float(last)), 0.4);
}

void WeeklyQuestController::refreshChests(int lastOpen) {
  for (size_t i = 0; i < chests.size(); ++i) {
    // lastOpen is an index, with -1 for none: 1 means that chests 0 and 1 are open. The sprite
    // names below count from 1.
    const bool opened = lastOpen >= int(i);
    Ref<Image> picture = chests[i]->find("picture")->get<Image>();
    picture->setSprite(questSprite(
        format(opened ? "weekly_quest_reward_chest{0}_open" : "weekly_quest_reward_chest{0}_close", int(i) + 1)));
    picture->setColour(opened ? Colour{0.75f, 0.75f, 0.75f, 1} : Colour{1, 1, 1, 1});
    for (const char* mark : {"check", "sign"}) chests[i]->find(mark)->setActive(opened);
  }
}

void WeeklyQuestController::claim(size_t task, const Ref<Object>& star) {
  if (!_quest || isClosing()) return;
  // Read before claimTask, which may move claimedRewardIndex on; the star should fly to the chest
  // that was next until now. With index 0 that is chest 1; with 2 and three labels it stays at 2.
  size_t next = std::min(size_t(_quest->record()->claimedRewardIndex + 1), points.size() - 1);
  auto reached = _quest->claimTask(task);
  // No value means that nothing was taken. An empty list still means new stars, just without a
  // chest, so the flight goes on.
  if (!reached) return;
  // As it stands now: when these stars land, others may still fly.
  const int stars = _quest->record()->totalStarCount, lastOpen = _quest->record()->claimedRewardIndex;
  auto landed = [self = Ref(this), reached = std::move(*reached), stars, lastOpen] {
    if (!self || !self->_quest) return;  // what the chests held is given all the same
    self->showStars(stars);
    self->refreshChests(lastOpen);
    self->openChests(reached);
  };
  auto flight = StarFlyEffectController::createAndPopup(points[next]->object().position(), 0, std::move(landed));
  // The flight starts at the tapped star; without one it keeps the position that it was made with.
  if (flight && star) flight->object().setPosition(star->position());
}

void WeeklyQuestController::openChests(std::vector<WeeklyQuestActivity::ReachedChest> reached) {
  if (reached.empty()) return;
  // Takes the first chest out before the rest moves into the callback. Closing its popup calls
  // this again with what is left, until the list is empty, so two chests never open over each
  // other.
  auto first = std::move(reached.front());
  reached.erase(reached.begin());
  WeeklyQuestRewardController::createAndPopup(chests[std::min(first.place, chests.size() - 1)]->position(),
                                              first.reward, first.place,
                                              [self = Ref(this), reached = std::move(reached)] {
                                                if (self) self->openChests(reached);
                                              });
}

void WeeklyQuestController::OnInfo() { RulesPopup::createAndPopup("UI/WeeklyQuest/WeeklyQuestInfoPopup"); }

void WeeklyQuestController::OnChestClicked(size_t chest) {
  // Only a chest that is still closed tells what it holds: with index 0, chest 0 stays silent
  // while 1 and 2 answer.
  if (_quest && chest < _quest->RewardList.size() && _quest->record()->claimedRewardIndex < int(chest)) {
    WeeklyQuestRewardTipController::createAndPopup(_quest->RewardList[chest].items, chests[chest]->position());
  }
}

// --- chests ---

void WeeklyQuestRewardController::createAndPopup(glm::vec3 from, std::shared_ptr<OwedReward> owed, size_t chest,
                                                 std::function<void()> closed) {
  openChest<WeeklyQuestRewardController>(
      {.from = from, .owed = std::move(owed), .closed = std::move(closed)},
      [chest](WeeklyQuestRewardController& popup) {
        for (const char* state : {"close", "open"}) {
          // The child is called "closed" but its sprite ends in "close", so the name can't serve
          // for both.
          popup.boxNode->find(state == std::string("close") ? "closed" : "open")
              ->get<Image>()
              ->setSprite(questSprite(format("weekly_quest_reward_chest{0}_{1}", int(chest) + 1, state)));
        }
      });
}

void WeeklyQuestRewardTipController::createAndPopup(const std::vector<Item>& items, glm::vec3 position) {
  UIManager::Instance()->OpenTips<WeeklyQuestRewardTipController>([&](WeeklyQuestRewardTipController& tip) {
    tip._items = items;
    tip._from = position;
  });
}

void WeeklyQuestRewardTipController::Open() {
  constexpr float HalfScreen = 384, Units = 100;
  activeTapToClose(0.5f, true);
  UITipsBase::Open();
  Object &root = *object().find("rootNode"), &rewards = *root.find("rewardNode");
  for (const Item& item : _items) {
    if (auto reward = RewardItem2Controller::createRewardItem(rewards, item)) reward->object().setLocalScale(1.1f);
  }
  // Up to three items share a width of 300; from the fourth on each adds 100, so five need 500.
  float width = _items.size() > 2 ? 100 * float(_items.size()) : 300;
  root.setSize({width, 120});
  // The position is in world units, 100 to a unit of layout. A tip 300 wide at x 2.4 reaches 150 +
  // 240 = 390, past 384, and is shifted left by its pivot.
  if (width / 2 + _from.x * Units >= HalfScreen) {  // it would leave the screen
    root.setPivot({0.7f, 1});
    Object& arrow = *root.find("arrow");
    arrow.setLocalPosition({0, arrow.localPosition().y, 0});  // seen from the pivot, which stands below the chest
  }
  object().setPosition({_from.x, _from.y, 0});
}

// --- the icon ---

void WeeklyQuestEntranceController::created() {
  ActivityEntranceBase::created();
  EventManager::Instance().AddListener(EventKeys::ActivityStatusChanged, this,
                                       &WeeklyQuestEntranceController::onChange);
  EventManager::Instance().AddListener(EventKeys::EnterGameMain, this, &WeeklyQuestEntranceController::onEntered);
  // Time passes without an event, so the icon also looks for itself each second.
  every(this, 1, [this] { refresh(); });
}

void WeeklyQuestEntranceController::init(ActivityBase* activity) {
  // Compared before the base's init, after which act may already be the new activity.
  const bool isNew = activity && act.get() != activity;
  ActivityEntranceBase::init(activity);
  // Shown first, because refresh() only ever hides the icon as a whole.
  object().setActive(true);
  if (isNew) onEntered();  // the day on which a quest begins is its first
  refresh();
}

void WeeklyQuestEntranceController::onEntered() {
  if (auto* quest = dynamic_cast<WeeklyQuestActivity*>(act.get())) quest->CheckLogin();
}

void WeeklyQuestEntranceController::refresh() {
  auto* quest = dynamic_cast<WeeklyQuestActivity*>(act.get());
  if (!quest || !quest->isOpen()) return object().setActive(false);
  int progress = quest->getTaskProgress(), claimable = quest->GetUnclaimedQuestCount();
  // The mark for new gives way to the count of claimable tasks, so the two never show together.
  object().find("new")->setActive(claimable == 0 && quest->ShowNewMark());
  object().find("mark")->setActive(claimable > 0);
  object().find("mark/count")->get<Label>()->setText(std::to_string(claimable));
  // Progress can be 1000 when all is done, so it is capped at 100 for a full bar. The -1 of a
  // closed quest has already returned above.
  object().find("node_task_progress/fill")->get<Image>()->setFill(float(std::min(progress, 100)) / 100);
  object()
      .find("node_task_progress/text")
      ->get<Label>()
      ->setText(progress >= 1000  ? LocaleManager::L(EnumTextKey::common_completed)
                : progress == 100 ? LocaleManager::L(EnumTextKey::common_claim)
                                  : format("{0}%", progress));
}
