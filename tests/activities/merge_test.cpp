/*
 * Checks the rules of the merge boards without any screen, on the packed tables. MergeTest opens
 * an event by its id and can start the game anew from the saved record, so tests can damage that
 * record, shift the clock or drop the running game in between. Player makes moves on a MergePlay
 * until nothing is left to do; it shows that damaged boards can still be played and that a week of
 * levels fills the album. Cell numbers, piece ids and expected counts rest on the tables, so a
 * change there may call for new numbers here.
 */
#include "activities/activity_manager.h"
#include "activities/event_kinds.h"
#include "activities/merge/merge_activity.h"
#include "assets/game_util.h"
#include "assets/table_manager.h"
#include "foundation/event_params.h"
#include "foundation/time_util.h"
#include "packed_tables.h"
#include "test_world.h"

namespace {

constexpr int64_t Day = TimeUtil::MILLISECS_PER_DAY, Hour = Day / 24;
using Status = eMergeItemStatus;
using Type = eMergeItemType;

class MergeTest : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    // The tables come before the profile and the events, as the ids used below are looked up in
    // them.
    usePackedTables();
    ProfileManager::Instance().initDataFromLocal();
    ProfileManager::Instance().setCurLevel(60);
    // The other kinds of event are struck from the shared list, so the manager has merge events
    // alone to open.
    std::erase_if(eventKinds(), [](const EventKind& kind) { return kind.type != ActivityType::Merge; });
  }

  /// The first hours of an event's week.
  MergeActivity& begin(int eventId) {
    // Takes the first row of this event that begins on or after 2027-01-04 and sets the clock one
    // hour into it. Without such a row the clock stays as it is.
    for (const auto& row : TableManager::GetTableMergeActivityTime().timeItemList) {
      if (row.activityId != eventId || row.startTime < 20822 * Day) continue;
      gameClock().setUtcMilliseconds(row.startTime + Hour);
      break;
    }
    return start();
  }
  /// As a new run of the game finds it.
  MergeActivity& start() {
    // Written out first, because releasing the manager drops the running event. What start returns
    // belongs to the new manager; a reference from an earlier call must not be used after it.
    store().endFrame();
    ActivityManager::Release();
    ActivityManager::Instance().initActivityFromLocal();
    Ref<MergeActivity> event = MergeActivity::getActivity();
    // Thrown and not asserted: the fatal assertions of GoogleTest need a function that returns
    // void, and this one owes its caller a reference.
    if (!event) throw std::runtime_error("no merge event is open");
    event->startActivity();
    return *event;
  }
  static int put(MergeActivity& event, int cell, int itemId, Status status = Status::Free) {
    event.model->AddNormalItemVoInList(itemId, cell)->status = status;
    return cell;
  }
  // Clears the pieces but keeps the length of the list, so cell numbers remain valid.
  static void empty(MergeActivity& event) { std::ranges::fill(event.model->itemList, nullptr); }
  // An empty cell reads as 0.
  static int at(MergeActivity& event, int cell) {
    auto item = event.board().GetVoWithIndex(cell);
    return item ? item->itemId : 0;
  }
};

/// Merges whatever can be merged, and opens whatever can be opened, as a patient player does.
class Player {
 public:
  explicit Player(MergePlay& board) : _board(board) {}

  void play() {
    while (step()) ASSERT_LT(++_steps, 100000) << "the board never comes to rest";
  }
  /// The free side of the pass brings pieces, too.
  void claimPass() {
    for (const MergePassData& row : _board.config().products_schedule_iaa.at(0).passCfg) {
      // A step pays when its piece is known and its id enters the set for the first time, so the
      // method can be called after each level. Rewards other than pieces are passed over.
      if (!_board.IsUnlockItemId(row.mergeId) || !_claimed.insert(row.mergeId).second) continue;
      for (const Item& item : row.normalReward) {
        for (int i = 0; item.itemType == ItemType::MergePiece && i < item.itemCount; ++i)
          _board.PushOneItemInPackage(MergePackageElement(item.itemId));
      }
    }
  }
  bool isAlbumFull() const {
    const auto& pages = _board.config().chartCfg;
    // The last page is left out of the count, hence the end() - 1, which needs at least one page
    // in the table.
    return std::all_of(pages.begin(), pages.end() - 1, [this](const MergeActivityChartData& page) {
      return std::ranges::all_of(page.items, [this](int id) { return _board.IsUnlockItemId(id); });
    });
  }

 private:
  // Makes one move and tells whether there was any. The order is the strategy: a new stage or a
  // climb first, then merges, which free cells, then taps and the package, which fill them. The
  // chain stops at the first success, so what stands further right is tried when nothing before it
  // worked.
  bool step() {
    _board.openReachedAreas();
    _board.packWhatLeftTheWindow();
    if (_board.isAllowGoNextStage()) return _board.NextStage();
    if (_board.config().play_type == eMergePlayType::Dig && (_board.MoveUp() || _board.ForceMoveUp())) return true;
    return merge(_board.GetTwoItemVoWhichIsKeyAndLockedCreator()) || merge(_board.GetTwoItemVoWhichCanMergeInMask()) ||
           merge(_board.GetTwoItemVoWhichCanMerge()) || tapSomething() || _board.takeFromPackage() >= 0 ||
           (!_board.state().areaList.empty() &&
            (_board.addCreator2RewardItem({}) || _board.addCreator1RewardItems({})));
  }
  bool merge(const std::vector<MergeItemPointer>& pair) {
    // Anything but two pieces means that no pair was found.
    if (pair.size() != 2) return false;
    const int a = _board.GetBlockIndex(pair[0]), b = _board.GetBlockIndex(pair[1]);
    // A merge may be allowed in one direction and not in the other, for example when one of the
    // two can't be moved, so the pair is turned round if need be.
    return _board.IsAllowMerge(a, b) ? _board.MoveOneItem(a, b) : _board.MoveOneItem(b, a);
  }
  // Walks through the open cells and stops at the first tap that does something. Coin presents
  // below level 4 are left to merge as long as more than three cells are empty; with three or
  // fewer they are opened to make room.
  bool tapSomething() {
    const MergePlay::Range range = _board.GetCurItemListEnabledRange();
    for (int i = range.start; i < range.start + range.count; ++i) {
      const MergeItemPointer item = _board.GetVoWithIndex(i);
      // Presents of the same kind are worth more together.
      if (item && item->type == Type::Reward && item->curCreateList.at(0) == int(ItemType::Coin) && item->level() < 4 &&
          _board.FindAllEmptyBlockIndex().size() > 3)
        continue;
      if (item && _board.tapOneItem(i) == MergePlay::Tap::Done) return true;
    }
    return false;
  }
  MergePlay& _board;
  std::set<int> _claimed;
  int _steps = 0;
};

}  // namespace

TEST_F(MergeTest, EqualPiecesRiseAndThawWhatLiesBeside) {
  MergeActivity& event = begin(10001);
  empty(event);
  int row = event.board().GetCurItemListEnabledRange().start;
  // Counts from the first open cell, row by row: with six columns cell(2, 4) would lie 2 * 6 + 4 =
  // 16 behind it.
  auto cell = [&](int r, int c) { return row + r * event.board().GetCol() + c; };
  // The two 103 will meet at (2, 4). Around that cell lie a frozen key above, a frozen 106 below
  // and an exposed 106 to the right, so a single merge shows what happens to each kind of
  // neighbour.
  put(event, cell(2, 2), 103), put(event, cell(2, 4), 103);
  put(event, cell(1, 4), 501, Status::Freeze);
  put(event, cell(3, 4), 106, Status::Freeze);
  put(event, cell(2, 5), 106, Status::Expose);

  EXPECT_TRUE(event.MoveOneItem(cell(2, 2), cell(2, 4)));
  EXPECT_EQ(at(event, cell(2, 4)), 104);
  EXPECT_EQ(at(event, cell(2, 2)), 0);
  EXPECT_EQ(event.board().GetVoWithIndex(cell(1, 4))->status, Status::Free) << "a key is free at once";
  EXPECT_EQ(event.board().GetVoWithIndex(cell(3, 4))->status, Status::Expose);
  EXPECT_TRUE(event.board().IsUnlockItemId(104) && event.board().IsUnlockItemId(501));
  EXPECT_EQ(event.board().GetTotalLevelWithItemId(101), 4);

  // What is seen takes its equal, and is free then; what is covered takes nothing.
  put(event, cell(0, 0), 106);
  put(event, cell(5, 5), 104, Status::Freeze);
  // Both are 104, so it is the frost alone that forbids the merge.
  EXPECT_FALSE(event.MoveOneItem(cell(2, 4), cell(5, 5)));
  EXPECT_TRUE(event.MoveOneItem(cell(0, 0), cell(2, 5)));
  EXPECT_EQ(event.board().GetVoWithIndex(cell(2, 5))->status, Status::Free);

  // The highest of a line doesn't merge: two of them change places.
  put(event, cell(4, 0), 110), put(event, cell(4, 1), 110);
  // The ids are equal, so the pointer is what tells a swap from a move that did nothing.
  MergeItemPointer first = event.board().GetVoWithIndex(cell(4, 0));
  EXPECT_TRUE(event.MoveOneItem(cell(4, 0), cell(4, 1)));
  EXPECT_EQ(event.board().GetVoWithIndex(cell(4, 1)), first);
}

TEST_F(MergeTest, ACreatorGivesWhatItHoldsAndAKeyFillsItAgain) {
  MergeActivity& event = begin(10001);
  empty(event);
  int corner = event.board().GetCurItemListEnabledRange().start;
  put(event, corner, 401), put(event, corner + 20, 501);
  // The creator 401 is empty. The key 501 moved onto it makes it 402, and the next tap lays a 301
  // beside it.
  EXPECT_EQ(event.tapOneItem(corner), MergePlay::Tap::Nothing);
  EXPECT_TRUE(event.MoveOneItem(corner + 20, corner));
  EXPECT_EQ(at(event, corner), 402);
  EXPECT_EQ(event.tapOneItem(corner), MergePlay::Tap::Done);
  EXPECT_EQ(at(event, corner + 1), 301) << "the last of what it holds, in the first cell beside it";

  // Two full presents can't be one.
  put(event, corner + 12, 603), put(event, corner + 13, 603);
  EXPECT_FALSE(event.board().IsAllowMerge(corner + 12, corner + 13));
  // Fills the board with 110, the highest of its line. The 0 for "no empty cell" ends the loop,
  // and the tap that worked before has nowhere left to put its piece.
  while (int cell = event.board().FindAllEmptyBlockIndex().empty() ? 0 : event.board().FindAllEmptyBlockIndex().front())
    put(event, cell, 110);
  EXPECT_EQ(event.tapOneItem(corner), MergePlay::Tap::BoardFull);
}

TEST_F(MergeTest, UnknownPiecesLieAtTheBottomOfThePackage) {
  MergeActivity& event = begin(10001);
  event.model->packageList.clear();
  event.AddUnlockItemId(event.model->AddNormalItemVoInList(101, event.board().FindAllEmptyBlockIndex().front()), 0,
                        eMergeItemSource::Default);
  // Of the three, 101 alone is known. The unknown 105 and 102 keep their order at the front of the
  // list and 101 goes to the back, which is the end pieces are taken from.
  event.PushOneItemInPackage(std::vector{105, 101, 102});
  // An entry of the package can hold something other than a bare id; std::get throws if it does,
  // so this also checks that these are plain ids.
  auto id = [&](int place) { return std::get<int>(event.model->packageList.at(size_t(place))); };
  EXPECT_EQ((std::vector{id(0), id(1), id(2)}), (std::vector{105, 102, 101}));
  EXPECT_EQ(event.board().GetOneItemIdInPackage(), 101);
  EXPECT_FALSE(event.PushOneItemInPackage(MergeCreator1Id)) << "a seed of the garden has no place here";
  EXPECT_EQ(event.board().GetOneItemIdInPackage(), 101);
}

TEST_F(MergeTest, NoStepIsLostAndNothingWonIsForgotten) {
  MergeActivity& event = begin(10004);
  event.keepWonPieces({102, 202});  // and the game dies before the home screen could show them
  MergeActivity& again = start();
  const auto lies = [&](int piece) { return std::ranges::count(again.model->packageList, piece, &idOf); };
  // One of each gives 1 * 10 + 1 = 11. A doubled 102 would give 21 and a lost one 1, so a single
  // number tells the cases apart.
  EXPECT_EQ(lies(102) * 10 + lies(202), 11) << "they lie in the bag, once";
  EXPECT_TRUE(again.takeWonPieces().empty());

  // A board of another size than its stage can't be played: it begins anew.
  MergeActivity& damaged = start();
  damaged.model->curStage = 2;
  // Marks the model as changed, so that the next start writes the wrong stage out before it reads
  // the record again.
  damaged.model->touch();
  EXPECT_EQ(start().model->itemList.size(), 48u);

  std::string key = "MergeCastle_10004_data";
  // An array that breaks off, a bare number, and an object whose fields have the wrong types.
  // After each the board must have its full number of cells.
  for (const char* text : {"[1,2", "7", "{\"itemList\":5,\"packageList\":[null,0,{\"itemId\":501}]}"}) {
    LocalStorage::SetString(key, text);
    EXPECT_EQ(start().model->itemList.size(), size_t(start().board().GetRow() * start().board().GetCol())) << text;
  }
}

TEST_F(MergeTest, APearlWorthSeveralChestsFillsThemAll) {
  MergeActivity& event = begin(10003);
  const auto& chests = event.config().mergeCollectDatas;
  const int before = ProfileManager::Instance().getMoney();
  MergePlay board(*event.model);
  // Enough for three chests and one point more: the level goes from 1 to 4 and that one point
  // remains.
  board.AddPoint(chests[0].score + chests[1].score + chests[2].score + 1);
  EXPECT_EQ(event.model->curLevel, 4);
  EXPECT_EQ(event.model->curLevelCollectedPoints, 1);

  // Nobody has seen them open: they are owed all the same.
  std::vector<Item> owed = event.getUnClaimReward(), gifts = event.takeLevelGifts();
  // The gifts are added up by kind first, as the same kind may lie in several chests. What is owed
  // may hold more than the gifts, but not less.
  for (const Item& gift : GameUtil::mergeItems(gifts))
    EXPECT_TRUE(std::ranges::any_of(
        owed, [&](const Item& item) { return item.itemType == gift.itemType && item.itemCount >= gift.itemCount; }));
  EXPECT_EQ(gifts.size(), chests[0].rewards.size() + chests[1].rewards.size() + chests[2].rewards.size());
  EXPECT_TRUE(event.takeLevelGifts().empty());
  // Listing what is owed and taking the gifts hands over the items without touching the player's
  // money.
  EXPECT_EQ(ProfileManager::Instance().getMoney(), before);

  // Far more than the table asks for: the level stops at the number of chests and the points at
  // the score of the last one.
  board.AddPoint(1'000'000);
  EXPECT_TRUE(event.model->isMaxLevel);
  EXPECT_EQ(event.model->curLevel, int(chests.size()));
  EXPECT_EQ(event.model->curLevelCollectedPoints, chests.back().score);
}

TEST_F(MergeTest, AClockThatWasWrongEndsNoOffer) {
  MergeActivity& event = begin(10001);
  const int step = event.offers().currentPass()->front().mergeId;
  event.AddUnlockItemId(event.model->AddNormalItemVoInList(step, 20), 0, {});
  event.offers().buyPass();
  // The paid side is claimed and the free side is left open on purpose, so that both states can be
  // looked for afterwards.
  ASSERT_TRUE(event.offers().claimPassStep(step, false));
  PurchaseEventParam first;
  first.productId = event.offers().getMultiTierCfg()->front().data->id;
  event.offers().onMultiTierStatusChange(first);
  const int64_t now = gameClock().utcMilliseconds();
  // One time lies before the event and the other after its week. Neither has a pass, and going
  // back to the right time must bring back the purchase, the claimed step and the place in the
  // pile.
  for (int64_t wrong : {now - 3 * Day, now + 9 * Day}) {
    gameClock().setUtcMilliseconds(wrong);
    event.model->checkSubActivityStatus();
    EXPECT_FALSE(event.offers().currentPass());
    gameClock().setUtcMilliseconds(now);
    event.model->checkSubActivityStatus();
    EXPECT_TRUE(event.model->isPayPass);
    EXPECT_FALSE(event.offers().canClaim(step, false)) << "it was paid";
    EXPECT_TRUE(event.offers().canClaim(step, true));
    EXPECT_EQ(event.model->multiTierCurIndex, 1);
  }
}

TEST_F(MergeTest, AClockThatIsADayAheadDoesNotTakeThePassOnItsLastDay) {
  begin(10002).offers().buyPass();
  // The event was entered one hour after its start, so this is 6 days and 13 hours into it. One
  // day more is 7 days and 13 hours, which falls into the next event.
  const int64_t lastDay = gameClock().utcMilliseconds() + 6 * Day + Day / 2;
  for (bool startsAnew : {true, false}) {
    SCOPED_TRACE(startsAnew);
    gameClock().setUtcMilliseconds(lastDay + Day);
    start().finishActivity();  // as its last page does
    EXPECT_EQ(start().getActivityId(), 10003);
    gameClock().setUtcMilliseconds(lastDay);
    // The way back is tried twice: through a new run, and through the regular check of a game that
    // kept running.
    startsAnew ? void(start()) : ActivityManager::Instance().checkActivityExpired();
    Ref<MergeActivity> event = MergeActivity::getActivity();
    ASSERT_TRUE(event);
    EXPECT_EQ(event->getActivityId(), 10002);
    EXPECT_TRUE(event->model->isPayPass);
  }
}

/// A record as bad luck, or a curious player, leaves it: what doesn't fit begins anew, what was paid for stays.
TEST_F(MergeTest, ADamagedRecordIsPlayedOn) {
  // Each entry names an event and the fields to overwrite in its record, among them negative
  // numbers, indices past the end, unknown ids and nulls in place of lists.
  const std::pair<int, const char*> damages[] = {
      {10001, R"({"multiTierCurIndex": -3, "multiTierType": 9, "passType": -1, "lastPassIndex": -5})"},
      {10001, R"({"unlockItemIdDic": {"Data": {"1": [101, null, 0, 99999], "77": [7], "2": null}}})"},
      {10001, R"({"totalLevelDic": {"Data": {"1": 2147483647, "9": -4, "66": 3}}, "item1GLv": 2147483647})"},
      {10001, R"({"packageList": [4242, null, 101, {"itemId": 31337}, {"itemId": 401, "curCreateList": [0, -6]}]})"},
      {10002, R"({"areaLockIndex": 77, "areaList": [{"index": -1, "status": 12}], "creator1Level": 50})"},
      {10002, R"({"areaLockIndex": -2, "ratioLoopList": [-7], "creator1ClickTimes": 2147483647, "areaList": null})"},
      {10002, R"({"creator1RestCount": -8, "creator2RewardList": [0, 5, 101], "creator1Level": 0})"},
      {10003, R"({"curLevel": 0, "paidLevel": 99, "curLevelCollectedPoints": -70, "curFirstRowDig": 1000})"},
      {10003, R"({"curLevel": 1000, "rakeAmount": 2147483647, "rakeUsedTimes": -1, "curFirstRowDig": -4})"},
      {10004, R"({"curStage": 17})"},
      {10004, R"({"curStage": -1, "itemList": [{"itemId": 0}, {"itemId": 801}, 7]})"}};
  for (auto [eventId, damage] : damages) {
    SCOPED_TRACE(damage);
    MergeActivity& event = begin(eventId);
    event.offers().buyPass();
    // The record has to be written before it can be read back and changed.
    store().endFrame();
    const std::string key = format("{0}_{1}_data", event.getActivityName(), eventId);
    Json record = parseJson(LocalStorage::GetString(key));
    // update replaces the named fields as a whole and leaves the others, so the purchase of the
    // pass is still in the record.
    record.update(parseJson(damage));
    // On top of that, about one piece in ten gets an id that no table knows, and about one in ten
    // a type and a status out of range. Entries that aren't objects, such as the 7 in the last
    // damage, are left alone.
    for (Json& item : record["itemList"]) {
      if (item.is_object() && gameRandom().integer(0, 9) == 0) item["itemId"] = 55555;
      if (item.is_object() && gameRandom().integer(0, 9) == 0) item["type"] = -1, item["status"] = 99;
    }
    LocalStorage::SetString(key, writeJson(record));

    MergeActivity& again = start();
    EXPECT_TRUE(again.model->isPayPass);
    // Playing to the end, listing the rewards and finishing must get through without an exception
    // or an endless board.
    MergePlay board(*again.model);
    Player(board).play();
    again.getUnClaimReward();
    again.finishActivity();
  }
}

/// A keen player wins twenty levels a day: that must be enough for each album, and no board may ever get stuck.
class MergeWeek : public MergeTest, public testing::WithParamInterface<int> {};

TEST_P(MergeWeek, IsEnoughForTheWholeAlbum) {
  constexpr int LevelsADay = 20, Days = 7;
  // The seed is the event's id, so a failing week can be played again exactly.
  gameRandom().seed(uint64_t(GetParam()));
  MergeState state;
  // Only the table comes from the event. The week is played on a state of its own, without the
  // activity, its record or the clock.
  state.table = begin(GetParam()).model->table;
  state.firstStart();
  MergePlay board(state);
  Player player(board);
  int won = 0;
  // The board is brought to rest before the first level and after each one. The loop ends with a
  // full album or after 20 * 7 = 140 levels.
  for (player.play(); won < LevelsADay * Days && !player.isAlbumFull(); player.play()) {
    ++won;
    // The level climbs with each win, and the table row behind it decides whether the level is a
    // difficult one and so which pieces it brings.
    const int row = ProfileManager::Instance().convertToCfgLevel(60 + won).first;
    board.PushOneItemInPackage(board.piecesOfLevel(TableManager::GetLevelInfoItem(row).difficult != 0));
    player.claimPass();
  }
  RecordProperty("levels", won);
  std::string found;
  for (const auto& [variety, ids] : state.unlockItemIdDic) found += format("{0}: {1}  ", variety, ids.size());
  EXPECT_TRUE(player.isAlbumFull()) << won << " levels; " << found;
  // 140 / 3 is 46 in whole numbers, so the album must take at least 47 levels.
  EXPECT_GT(won, LevelsADay * Days / 3) << "too easy to last for a week";
}
INSTANTIATE_TEST_SUITE_P(Events, MergeWeek, testing::Values(10001, 10002, 10003, 10004));
