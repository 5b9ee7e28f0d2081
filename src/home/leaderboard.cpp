/*
 * Shows the rankings page with its two lists, world and local, and the player's own row pinned
 * below them. refreshUI decides between the lock, a request to the server and the lists already
 * held by the profile; the answer comes back through onRankUpdate. refreshTab then fills the
 * chosen list and the pinned row. As the list scrolls, updateSelfItem hides or shows that row, and
 * with it the buttons that jump to an end are placed anew.
 */
#include "home/leaderboard.h"

#include "activities/pass/battle_pass_activity.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "assets/table_manager.h"
#include "foundation/config.h"
#include "foundation/device_helper.h"
#include "foundation/event_manager.h"
#include "foundation/local_storage.h"
#include "home/avatar_controller.h"
#include "home/change_name.h"
#include "profile/profile_manager.h"
#include "server_calls/http_manager.h"
#include "ui/core/touch_lock.h"

namespace {

ProfileManager& profile() { return ProfileManager::Instance(); }

}  // namespace

// --- a row ---

void LeaderboardCell::setDataSource(LeaderBoardController& controller, int rankType) {
  // Has to be set before setRankInfo, which takes the medals from the controller and the list's
  // size from the type.
  _controller = &controller;
  _rankType = rankType;
}

void LeaderboardCell::setRankInfo(const RankInfo& info) {
  // The player's own row takes name, pictures and pass from the profile, not from info. This is
  // why refreshTab fills in no more than id, rank and level.
  const bool isSelf = info.playerId == profile().getServerPlayerId();
  bgCell->setActive(!isSelf);
  selfBgCell->setActive(isSelf);
  // Both backgrounds carry their own rank and level labels, so the text goes into the one that is
  // showing.
  const Object& look = isSelf ? *selfBgCell : *bgCell;

  auto medal = info.rank >= 1 && info.rank <= 3 ? _controller->getSprite(format("rank_{0}", info.rank)) : nullptr;
  rankSprite->object().setActive(medal != nullptr);
  if (medal) rankSprite->setSprite(medal);
  const int size =
      _rankType == LeaderBoardController::World ? profile().getGlobalRankSize() : profile().getLocalRankSize();
  // A negative rank means beyond the list: with a size of 200 it reads "200+".
  look.find("rankLabel")->get<Label>()->setText(info.rank < 0 ? format("{0}+", size) : std::to_string(info.rank));
  look.find("level/levelLabel")->get<Label>()->setText(std::to_string(info.level));

  const std::string& name = isSelf ? profile().getPlayerName() : info.name;
  const int passId = isSelf ? BattlePassActivity::getActiveBattlePassId() : info.passId;
  Object& plainName = *look.find("lbName");
  // Without a pass the plain name shows, with one the coloured name; never both.
  plainName.setActive(passId == 0);
  showName(*plainName.get<Label>(), name);
  passName->object().setActive(passId != 0);
  passName->setName(name, isSelf ? profile().getNameColorId() : info.passId, isSelf,
                    isSelf ? BattlePassActivity::getPassNameColor() : info.nameColor);

  avatarIcon->refreshAvatar(isSelf ? profile().getAvatarId() : info.avatarId);
  avatarFrame->setFrameId(isSelf ? profile().getAvatarFrame() : info.frameId, passId, true);
}

void LeaderBoardScroll::init(LeaderBoardController& controller, int rankType) {
  _controller = &controller;
  _rankType = rankType;
  // Comes last, because making a row already needs the controller and the type.
  startList();
}

void LeaderBoardScroll::SetItems(std::vector<RankInfo> rows) {
  // The rows are replaced before the list is reset, as UpdateViewsHolder reads them by index.
  _rows = std::move(rows);
  resetItems(int(_rows.size()));
}

std::unique_ptr<ListRow> LeaderBoardScroll::CreateViewsHolder(int) {
  auto row = std::make_unique<ListRow>();
  row->root = &instantiate(*ResManager::Instance()->LoadScenePrefab("Leaderboard", "LeaderboardCell"), content().get());
  // Done once per row object; when the list uses it for another item, setRankInfo alone is called
  // again.
  row->root->get<LeaderboardCell>()->setDataSource(*_controller, _rankType);
  return row;
}

void LeaderBoardScroll::UpdateViewsHolder(ListRow& row) {
  row.root->get<LeaderboardCell>()->setRankInfo(_rows[size_t(row.itemIndex)]);
}

// --- the page ---

Ref<HomeTabBase> LeaderBoardController::createAndPopup(Object& parent, int viewIndex) {
  auto page = ResManager::Instance()->LoadScenePrefab("Leaderboard", "LeaderboardPanel");
  if (!page) return nullptr;
  Ref<LeaderBoardController> rankings = instantiate(*page, &parent).get<LeaderBoardController>();
  rankings->moveOpenAnim(viewIndex);
  return rankings;
}

void LeaderBoardController::created() {
  EventManager::Instance().AddListener(EventKeys::ChangeName, this, &LeaderBoardController::onChangeName);
  EventManager::Instance().AddListener(EventKeys::AvatarChanged, this, &LeaderBoardController::showSelf);
}

void LeaderBoardController::start() {
  EventManager::Instance().AddListener(EventKeys::RankUpdate, this, &LeaderBoardController::onRankUpdate);
  EventManager::Instance().AddListener(EventKeys::LanguageChanged, this, &LeaderBoardController::showWords);
  noAnswer->onRetry.add([this] { askForRankings(); });
  adapt();
  refreshUI();
}

/// The lists fill what the bars above and below leave; on a tablet their rows are smaller.
void LeaderBoardController::adapt() {
  constexpr float TopViewHeight = 277, BottomHeight = 140;
  DeviceHelper& device = *DeviceHelper::Instance();
  const float size = device.IsPad() ? Constants::PadScale : 1;
  const float notch = -device.getSafeAreaOffset(1).y, strip = device.getSafeAreaOffset(-1).y;
  // On a screen 1920 high without notch or strip, at size 1, the lists get 1920 - 140 - 277 =
  // 1503. The own row then stands at -277 - 1503 + 92 = -1688, and _footHeight is -1676.
  const float height = (device.getUIScreenSize().y - notch - strip) / size - BottomHeight - TopViewHeight;
  auto moveTo = [](const Ref<Object>& node, float y) { node->setAnchoredPosition({node->anchoredPosition().x, y}); };
  for (const auto& list : leaderBoardScrolls) list->object().setHeight(height);
  // clear of the tab, which stands out of its bar
  for (const auto& node : selfNodes) moveTo(node, -TopViewHeight - height + 92);
  _footHeight = -TopViewHeight - height + 104;
  UIManager::AddButtonClickSound(object());
}

std::shared_ptr<const Sprite> LeaderBoardController::getSprite(const std::string& name) const {
  return leaderboardAtlas->find(name);
}

int LeaderBoardController::selfRank() const {
  return _rankType == World ? profile().getGlobalSelfRank() : profile().getLocalSelfRank();
}

void LeaderBoardController::refreshUI() {
  const int unlock = TableManager::getGameConfig().leader_board_unlock;
  const bool isOpen = profile().getCurLevel() >= unlock;
  lockNode->setActive(!isOpen);
  topNode->setActive(isOpen);
  showWords();
  // Below the unlock level nothing is requested, and no name is asked for.
  if (!isOpen) return;
  // An empty world list stands for rankings that have not come yet; otherwise the page shows what
  // the profile holds without waiting.
  if (profile().getGlobalRank().empty()) {
    askForRankings();
  } else {
    refreshTab();
    hideLoading();
    noAnswer->hide();
  }
  // refreshUI runs again when an answer arrives, so a dialog that is already open must not get a
  // second one on top.
  if (!LocalStorage::GetBool(NameFlags::First) && !UIManager::Instance()->ExistsUI<GuideChangeNameController>())
    askForName();
}

void LeaderBoardController::showWords() {
  unlockLabel->setText(LocaleManager::LFormat("leaderboard_unlock", TableManager::getGameConfig().leader_board_unlock));
  // Shown again so that its words can follow a change of language.
  if (noAnswer->object().isActive()) noAnswer->show();
}

void LeaderBoardController::askForRankings() {
  noAnswer->hide();
  showLoading();
  // The page may be closed before the answer comes, hence the Ref that is tested. A success needs
  // nothing here, since onRankUpdate fills the lists; a failure is shown only if there is no older
  // list to look at.
  HttpManager::Instance()->GetPlayerRank([self = Ref(this)](bool succeeded) {
    if (!self || succeeded) return;
    self->hideLoading();
    if (profile().getGlobalRank().empty()) self->noAnswer->show();
  });
}

/// An answer without anybody in it is none, and asking again is the player's choice.
void LeaderBoardController::onRankUpdate() {
  // Calling refreshUI with an empty list would send the next request at once, and so on without
  // end.
  if (!profile().getGlobalRank().empty()) return refreshUI();
  hideLoading();
  noAnswer->show();
}

/// Whoever comes here first is asked for a name, and then for a picture.
void LeaderBoardController::askForName() {
  GuideChangeNameController::createAndPopup(nullptr, [] { AvatarController::createAndPopup(false, {}); });
}

/// The player has another name or picture.
void LeaderBoardController::showSelf() {
  // Before the first refreshTab there is no list to redraw.
  if (createdList[_rankType]) refreshTab();
}

/// The page shows the new name already; the server has still to hear of it.
void LeaderBoardController::onChangeName() {
  profile().getGlobalRank().empty() ? refreshUI() : HttpManager::Instance()->GetPlayerRank();
}

/// The sign of waiting comes only when there is something to wait for.
void LeaderBoardController::showLoading() {
  loadingTimer.cancel();
  loadingTimer = after(this, 1, [this] { loadingNode->setActive(true); });
}
void LeaderBoardController::hideLoading() {
  // Without this a timer started by showLoading could still bring up the sign after the answer.
  loadingTimer.cancel();
  loadingNode->setActive(false);
}

// --- its two lists ---

void LeaderBoardController::refreshTabClick(int rankType) {
  // A press on the tab already chosen does nothing.
  if (std::exchange(_rankType, rankType) != rankType) refreshTab();
}

void LeaderBoardController::refreshTab() {
  for (int type = 0; type < RankTypes; ++type) {
    const bool isShown = type == _rankType;
    leaderBoardScrolls[size_t(type)]->object().setActive(isShown);
    tabSelected[size_t(type)]->setActive(isShown);
    selfNodes[size_t(type)]->setActive(isShown);
  }
  RankInfo self;
  self.playerId = profile().getServerPlayerId();
  self.rank = selfRank();
  self.level = profile().getCurLevel();
  LeaderboardCell& cell = *selfCell[size_t(_rankType)];
  cell.setDataSource(*this, _rankType);
  cell.setRankInfo(self);
  // Each list is set up when its tab is first shown; later visits just give it new rows.
  if (!std::exchange(createdList[_rankType], true)) {
    list().init(*this, _rankType);
    list().onChanged.clear();
    list().onChanged.add([this] { updateSelfItem(); });
  }
  list().SetItems(_rankType == World ? profile().getGlobalRank() : profile().getLocalRank());
  // Needs the new rows in place, because it asks the list where the player's row stands.
  updateSelfItem();
}

void LeaderBoardController::updateSelfItem() {
  // Ranks count from 1 and rows from 0: rank 5 is row 4. Rank 0 or below gives a negative index,
  // and the pinned row stays hidden.
  const int index = selfRank() - 1;
  Object& pinned = selfCell[size_t(_rankType)]->object();
  bool isBelow = index >= 0 && list().visibility(index) > 0;
  // A row already on screen but still lower than the pinned one also counts as below, so the
  // pinned row goes just when the real one reaches it.
  if (const ListRow* row = index >= 0 ? list().rowOf(index) : nullptr)
    isBelow = isBelow || pinned.position().y > row->root->position().y;
  selfNodes[size_t(_rankType)]->setActive(isBelow);
  // Must follow the line above, since the button's height depends on whether the pinned row is
  // active.
  refreshLocateButton();
}

void LeaderBoardController::refreshLocateButton() {
  const int last = list().countItems() - 1;
  // An empty list has last at -1; the test stops there, and both buttons are hidden.
  const bool isDown = last >= 0 && list().visibility(0) < -0.5f;
  topBtn->setActive(isDown);
  bottomBtn->setActive(isDown && list().visibility(last) > 0.5f);
  constexpr float OwnRow = 118;  // it stands above that, which shows the player's level at this place
  // With _footHeight at -1676 the button stands at -1558 above the pinned row, and at -1676
  // without it.
  const float height = _footHeight + (selfNodes[size_t(_rankType)]->isActive() ? OwnRow : 0);
  bottomBtn->setAnchoredPosition({bottomBtn->anchoredPosition().x, height});
}

void LeaderBoardController::scrollTo(int row) {
  constexpr double Seconds = 0.3;
  list().scrollToItem(row, Seconds);
  // Blocks touches for as long as the scrolling takes: the lock goes when the timer lets go of its
  // callback.
  after(this, Seconds, [lock = std::make_shared<TouchLock>()] {});
}
