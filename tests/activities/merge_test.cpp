#include "activities/activity_classes.h"
#include "activities/activity_manager.h"
#include "activities/merge/merge_activity.h"
#include "assets/encrypt_util.h"
#include "assets/table_manager.h"
#include "engine/files/files.h"
#include "foundation/time_util.h"
#include "test_world.h"

namespace {

constexpr int64_t Day = TimeUtil::MILLISECS_PER_DAY, Hour = Day / 24;
using Status = eMergeItemStatus;
using Type = eMergeItemType;

class MergeTest : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    ResUtil::SetDataPath(PACKED_CONTENT);
    EncryptUtil::setSettings(readRecord<CipherSettings>(readFile(PACKED_CONTENT "/cipher.json").value()).value());
    ProfileManager::Instance().initDataFromLocal();
    ProfileManager::Instance().setCurLevel(60);
    _classes = std::exchange(activityClasses(),
                             {{ActivityType::Merge, [] { return std::shared_ptr<ActivityBase>(new MergeActivity); }}});
  }
  void TearDown() override {
    activityClasses() = std::move(_classes);
    TestWorld::TearDown();
  }

  /// The first hours of an event's week.
  MergeActivity& begin(int eventId) {
    for (const auto& row : TableManager::GetTableMergeActivityTime().timeItemList) {
      if (row.activityId != eventId || row.startTime < 20822 * Day) continue;
      gameClock().setUtcMilliseconds(row.startTime + Hour);
      break;
    }
    return start();
  }
  /// As a new run of the game finds it.
  MergeActivity& start() {
    ActivityManager::Release();
    ActivityManager::Instance().initActivityFromLocal();
    Ref<MergeActivity> event = MergeActivity::getActivity();
    if (!event) throw std::runtime_error("no merge event is open");
    event->startActivity();
    return *event;
  }
  static int put(MergeActivity& event, int cell, int itemId, Status status = Status::Free) {
    event.model->AddNormalItemVoInList(itemId, cell)->status = status;
    return cell;
  }
  static void empty(MergeActivity& event) {
    for (int i = 0; i < event.model->itemList.Count(); ++i) event.model->itemList.SetItem(i, nullptr);
  }
  static int at(MergeActivity& event, int cell) {
    auto item = event.GetVoWithIndex(cell);
    return item ? item->itemId : 0;
  }

 private:
  std::map<int, std::shared_ptr<ActivityBase> (*)()> _classes;
};

/// Merges whatever can be merged, and opens whatever can be opened, as a patient player does.
class Player {
 public:
  explicit Player(MergeActivity& event) : _event(event) {}

  void play() {
    while (step()) ASSERT_LT(++_steps, 100000) << "the board never comes to rest";
  }
  /// The free side of the pass brings pieces, too.
  void claimPass() {
    const auto* rows = _event.getPassCfg(_event.model->passType, _event.model->passActivityIndex);
    ASSERT_TRUE(rows);
    for (const MergePassData& row : *rows) {
      if (!_event.IsUnlockItemId(row.mergeId) || _event.model->passFreeList.Contains(row.mergeId)) continue;
      _event.model->passFreeList.Add(row.mergeId);
      for (const Item& item : row.normalReward) {
        for (int i = 0; item.itemType == ItemType::MergePiece && i < item.itemCount; ++i)
          _event.PushOneItemInPackage(MergePackageElement(item.itemId));
      }
    }
  }
  bool isAlbumFull() const {
    const auto& pages = _event.config().chartCfg;
    return std::all_of(pages.begin(), pages.end() - 1, [this](const MergeActivityChartData& page) {
      return std::ranges::all_of(page.items, [this](int id) { return _event.IsUnlockItemId(id); });
    });
  }

 private:
  bool step() {
    _event.openReachedAreas();
    _event.packWhatLeftTheWindow();
    if (_event.isAllowGoNextStage()) return _event.NextStage(), true;
    if (_event.config().play_type == eMergePlayType::Dig) {
      if (_event.CanMoveUp()) return _event.MoveUp(), true;
      if (_event.CanForceMoveUp()) return _event.ForceMoveUp(), true;
    }
    return merge(_event.GetTwoItemVoWhichIsKeyAndLockedCreator()) || merge(_event.GetTwoItemVoWhichCanMergeInMask()) ||
           merge(_event.GetTwoItemVoWhichCanMerge()) || tapSomething() || _event.takeFromPackage() >= 0 ||
           (!_event.model->areaList.empty() && (_event.addCreator2RewardItem({}) || _event.addCreator1RewardItems({})));
  }
  bool merge(const std::vector<MergeItemPointer>& pair) {
    if (pair.size() != 2) return false;
    int a = _event.GetBlockIndex(pair[0]), b = _event.GetBlockIndex(pair[1]);
    return _event.IsAllowMerge(a, b) ? _event.MoveOneItem(a, b) : _event.MoveOneItem(b, a);
  }
  bool tapSomething() {
    MergeActivity::Range range = _event.GetCurItemListEnabledRange();
    for (int i = range.start; i < range.start + range.count; ++i) {
      MergeItemPointer item = _event.GetVoWithIndex(i);
      // Presents of the same kind are worth more together.
      if (item && item->type == Type::Reward && item->curCreateList.at(0) == int(ItemType::Coin) && item->level() < 4 &&
          _event.FindAllEmptyBlockIndex().size() > 3)
        continue;
      if (item && _event.tapOneItem(i) == MergeActivity::Tap::Done) return true;
    }
    return false;
  }
  MergeActivity& _event;
  int _steps = 0;
};

}  // namespace

TEST_F(MergeTest, EqualPiecesRiseAndThawWhatLiesBeside) {
  MergeActivity& event = begin(10001);
  empty(event);
  int row = event.GetCurItemListEnabledRange().start;
  auto cell = [&](int r, int c) { return row + r * event.GetCol() + c; };
  put(event, cell(2, 2), 103), put(event, cell(2, 4), 103);
  put(event, cell(1, 4), 501, Status::Freeze);
  put(event, cell(3, 4), 106, Status::Freeze);
  put(event, cell(2, 5), 106, Status::Expose);

  EXPECT_TRUE(event.MoveOneItem(cell(2, 2), cell(2, 4)));
  EXPECT_EQ(at(event, cell(2, 4)), 104);
  EXPECT_EQ(at(event, cell(2, 2)), 0);
  EXPECT_EQ(event.GetVoWithIndex(cell(1, 4))->status, Status::Free) << "a key is free at once";
  EXPECT_EQ(event.GetVoWithIndex(cell(3, 4))->status, Status::Expose);
  EXPECT_TRUE(event.IsUnlockItemId(104) && event.IsUnlockItemId(501));
  EXPECT_EQ(event.GetTotalLevelWithItemId(101), 4);

  // What is seen takes its equal, and is free then; what is covered takes nothing.
  put(event, cell(0, 0), 106);
  put(event, cell(5, 5), 104, Status::Freeze);
  EXPECT_FALSE(event.MoveOneItem(cell(2, 4), cell(5, 5)));
  EXPECT_TRUE(event.MoveOneItem(cell(0, 0), cell(2, 5)));
  EXPECT_EQ(event.GetVoWithIndex(cell(2, 5))->status, Status::Free);

  // The highest of a line doesn't merge: two of them change places.
  put(event, cell(4, 0), 110), put(event, cell(4, 1), 110);
  MergeItemPointer first = event.GetVoWithIndex(cell(4, 0));
  EXPECT_TRUE(event.MoveOneItem(cell(4, 0), cell(4, 1)));
  EXPECT_EQ(event.GetVoWithIndex(cell(4, 1)), first);
}

TEST_F(MergeTest, ACreatorGivesWhatItHoldsAndAKeyFillsItAgain) {
  MergeActivity& event = begin(10001);
  empty(event);
  int corner = event.GetCurItemListEnabledRange().start;
  put(event, corner, 401), put(event, corner + 20, 501);
  EXPECT_EQ(event.tapOneItem(corner), MergeActivity::Tap::Nothing);
  EXPECT_TRUE(event.MoveOneItem(corner + 20, corner));
  EXPECT_EQ(at(event, corner), 402);
  EXPECT_EQ(event.tapOneItem(corner), MergeActivity::Tap::Done);
  EXPECT_EQ(at(event, corner + 1), 301) << "the last of what it holds, in the first cell beside it";

  // Two full presents can't be one.
  put(event, corner + 12, 603), put(event, corner + 13, 603);
  EXPECT_FALSE(event.IsAllowMerge(corner + 12, corner + 13));
  while (int cell = event.FindAllEmptyBlockIndex().empty() ? 0 : event.FindAllEmptyBlockIndex().front())
    put(event, cell, 110);
  EXPECT_EQ(event.tapOneItem(corner), MergeActivity::Tap::BoardFull);
}

TEST_F(MergeTest, UnknownPiecesLieAtTheBottomOfThePackage) {
  MergeActivity& event = begin(10001);
  event.model->packageList.Clear();
  event.AddUnlockItemId(event.model->AddNormalItemVoInList(101, event.FindAllEmptyBlockIndex().front()), 0,
                        eMergeItemSource::Default);
  event.PushOneItemInPackage(std::vector{105, 101, 102});
  auto id = [&](int place) { return std::get<int>(event.model->packageList[place]); };
  EXPECT_EQ((std::vector{id(0), id(1), id(2)}), (std::vector{105, 102, 101}));
  EXPECT_EQ(event.GetOneItemIdInPackage(), 101);
}

TEST_F(MergeTest, NoStepIsLostAndNothingWonIsForgotten) {
  MergeActivity& event = begin(10004);
  event.keepWonPieces({102, 202});  // and the game dies before the home screen could show them
  MergeActivity& again = start();
  EXPECT_EQ(again.takeWonPieces(), (std::vector{102, 202}));
  EXPECT_TRUE(start().takeWonPieces().empty());

  // A board of another size than its stage can't be played: it begins anew.
  MergeActivity& damaged = start();
  damaged.model->curStage = 2;
  damaged.model->checkSave();
  EXPECT_EQ(start().model->itemList.Count(), 48);

  std::string key = "MergeCastle_10004_data";
  for (const char* text : {"[1,2", "7", "{\"itemList\":5,\"packageList\":[null,0,{\"itemId\":501}]}"}) {
    LocalStorage::SetString(key, text);
    EXPECT_EQ(start().model->itemList.Count(), start().GetRow() * start().GetCol()) << text;
  }
}

/// A keen player wins twenty levels a day: that must be enough for each album, and no board may ever get stuck.
class MergeWeek : public MergeTest, public testing::WithParamInterface<int> {};

TEST_P(MergeWeek, IsEnoughForTheWholeAlbum) {
  constexpr int LevelsADay = 20, Days = 7;
  gameRandom().seed(uint64_t(GetParam()));
  MergeActivity& event = begin(GetParam());
  Player player(event);
  int won = 0;
  for (player.play(); won < LevelsADay * Days && !player.isAlbumFull(); player.play()) {
    ++won;
    int row = ProfileManager::Instance().convertToCfgLevel(60 + won).first;
    event.keepWonPieces(event.piecesOfLevel(TableManager::GetLevelInfoItem(row).difficult != 0));
    event.takeWonPieces();
    player.claimPass();
  }
  RecordProperty("levels", won);
  std::string found;
  for (const auto& [variety, ids] : event.model->unlockItemIdDic) found += format("{0}: {1}  ", variety, ids->Count());
  EXPECT_TRUE(player.isAlbumFull()) << won << " levels; " << found;
  EXPECT_GT(won, LevelsADay * Days / 3) << "too easy to last for a week";
}
INSTANTIATE_TEST_SUITE_P(Events, MergeWeek, testing::Values(10001, 10002, 10003, 10004));
