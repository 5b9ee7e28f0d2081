/*
 * Checks the observable containers, the tracker that saves on change, local storage and the
 * reading of items and ranks. Most container tests go through countReports, which listens to a
 * container while one change runs and folds reports and exceptions into one number. The others
 * compare what was read from JSON with what is written back, or count how often a save ran.
 */
#include "foundation/dirty_tracker.h"
#include "foundation/item.h"
#include "foundation/local_storage.h"
#include "foundation/rank_info.h"
#include "test_world.h"

namespace {

class Containers : public TestWorld {
 protected:
  // Returns the number of reports, plus 100 if the change threw: 100 means that it threw and
  // reported nothing, 101 that it reported once before it threw.
  template <class Container>
  int countReports(Container& container, const std::function<void()>& change) {
    int reports = 0;
    auto id = container.OnModified().add([&] { ++reports; });
    try {
      change();
    } catch (const std::exception&) {
      reports += 100;
    }
    // The listener holds a reference to the local counter, so it has to be gone before this
    // returns.
    container.OnModified().remove(id);
    return reports;
  }
};

TEST_F(Containers, ADictionaryKeepsItsOrderAndReportsEveryChange) {
  Dic<int, int> dic;
  EXPECT_EQ(countReports(dic, [&] { dic.AddRange({{7, 1}, {5, 2}, {9, 3}}); }), 3);
  // The key 5 is taken, so Add throws without a report and the old value 2 stays, as the JSON
  // below shows.
  EXPECT_EQ(countReports(dic, [&] { dic.Add(5, 8); }), 100);
  // Key 7 already holds 1: setting an equal value still counts as a change.
  EXPECT_EQ(countReports(dic, [&] { dic.SetItem(7, 1); }), 1);
  EXPECT_EQ(countReports(dic, [&] { dic.Remove(4); }), 0);
  EXPECT_EQ(dic.Keys(), (std::vector{7, 5, 9}));
  EXPECT_EQ(writeJson(writeValue(dic)), R"({"Data":{"7":1,"5":2,"9":3}})");
  EXPECT_THROW(dic.Item(4), std::out_of_range);
  dic.Clear();
  EXPECT_EQ(countReports(dic, [&] { dic.Clear(); }), 1);
}

TEST_F(Containers, AListInADictionaryReportsThroughItAlsoAfterItHasLeft) {
  using Lists = Dic<int, std::shared_ptr<ObservableList<int>>>;
  auto list = std::make_shared<ObservableList<int>>(std::initializer_list<int>{3, 4});
  auto dic = std::make_unique<Lists>();
  dic->Add(1, list);
  EXPECT_EQ(countReports(*dic, [&] { list->Add(5); }), 1);
  dic->Remove(1);
  // The list is no longer an entry, yet its change still reaches the dictionary's listeners.
  EXPECT_EQ(countReports(*dic, [&] { list->Add(6); }), 1);
  dic.reset();
  list->Add(7);  // its dictionary is gone; nothing breaks
  Lists read;
  readValue(parseJson(R"({"Data":{"1":[3,4]}})"), read);
  EXPECT_EQ(read.Item(1)->items(), (std::vector{3, 4}));
}

TEST_F(Containers, AListThatIsMovedTakesItsListenersAlong) {
  std::vector<ObservableList<int>> lists(1);
  int reports = 0;
  lists[0].OnModified().add([&] { ++reports; });
  // Growing from 1 to 100 elements moves the first list to new memory; a listener left behind
  // would miss the Add.
  lists.resize(100);
  lists[0].Add(1);
  EXPECT_EQ(reports, 1);
}

TEST_F(Containers, UnreadableEntriesAreLoggedAndTheRestStays) {
  Dic<int, int> dic;
  readValue(parseJson(R"({"Data":{"5":2,"x":1,"6":"many","7":9}})"), dic);
  // "x" is no number as a key and "many" none as a value; both entries are dropped with one log
  // line apiece, and the entries around them are read.
  EXPECT_EQ(dic.Keys(), (std::vector{5, 7}));
  auto lines = logged();
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_TRUE(lines[0].starts_with("键类型转换失败: x -> Int32: "));
  readValue(parseJson("17"), dic);  // no dictionary at all
  EXPECT_EQ(dic.Count(), 2);
}

TEST_F(Containers, AnObservableListReportsOnceACallAndKeepsItsListenersWhenItIsReadAgain) {
  ObservableList<int> list{1, 2, 3};
  struct Case {
    int reports;
    std::function<void()> change;
  };
  // The cases run in order on one list. Pop leaves 1, 2; the silent add makes it 1, 2, 9; index 7
  // is then out of range and throws. Reading [3,4] replaces the content with one report, and
  // reading a null Json leaves it alone.
  for (const Case& one : std::initializer_list<Case>{{1, [&] { list.Remove(42); }},
                                                     {1, [&] { list.RemoveAll([](int n) { return n > 9; }); }},
                                                     {1, [&] { list.AddRange({}); }},
                                                     {1, [&] { list.Pop(); }},
                                                     {0, [&] { list.copy(nullptr); }},
                                                     {0, [&] { list.AddWithoutNotify(9); }},
                                                     {100, [&] { list.RemoveAt(7); }},
                                                     {1, [&] { readValue(parseJson("[3,4]"), list); }},
                                                     {0, [&] { readValue(Json(), list); }}}) {
    EXPECT_EQ(countReports(list, one.change), one.reports);
  }
  EXPECT_EQ(writeJson(writeValue(list)), "[3,4]");
  list.Clear();
  EXPECT_THROW(list.Pop(), std::logic_error);
}

TEST_F(Containers, AListMayMixNumbersAndRecords) {
  ObservableList<MixedElement<Item>> list;
  // 5000000000 doesn't fit an int of 32 bits, and {"other":1} isn't a usual item; both must still
  // be written back exactly as they came.
  const std::string wire = R"([3,{"itemType":22,"itemCount":1,"itemId":1201},5000000000,{"other":1},"text",null,5])";
  readValue(parseJson(wire), list);
  ASSERT_EQ(list.Count(), 7);
  EXPECT_EQ(std::get<int>(list[0]) + std::get<int>(list[6]), 8);
  EXPECT_EQ(std::get<std::shared_ptr<Item>>(list[1])->itemId, 1201);
  EXPECT_EQ(writeJson(writeValue(list)), wire);
  readValue(parseJson("{}"), list);
  EXPECT_EQ(list.Count(), 0);
}

TEST_F(Containers, TheTrackerSavesOnceACheckAndLosesNothing) {
  int saves = 0;
  bool fails = false;
  ObservableList<int> list;
  DirtyTracker* self = nullptr;
  DirtyTracker tracker([&] {
    // `saves` is raised before anything can throw, so failed saves count as well.
    if (++saves == 2) self->ForceDirty();  // changed while it is being saved
    if (fails) throw std::runtime_error("disk full");
  });
  self = &tracker;
  tracker.Update();
  EXPECT_EQ(saves, 0);
  int level = 1;
  EXPECT_EQ(tracker.Track(level, 1), 1);
  tracker.Update();
  EXPECT_EQ(saves, 0);
  tracker.Track(level, 2);
  // Two changes before one Update make one save.
  tracker.TrackList(list).Clear();
  tracker.Update();
  EXPECT_EQ(saves, 1);
  tracker.Compare(1, 2);
  // The first Update saves and is made dirty again meanwhile, the second saves that, and the third
  // finds nothing: 1 + 2 = 3.
  tracker.Update(), tracker.Update(), tracker.Update();
  EXPECT_EQ(saves, 3);
  fails = true;
  tracker.ForceDirty();
  EXPECT_THROW(tracker.Update(), std::runtime_error);
  fails = false;
  // The failed save was the fourth. The change stays pending after it, so this Update makes the
  // fifth without a new change.
  tracker.Update();
  EXPECT_EQ(saves, 5);
}

TEST_F(Containers, StorageKeepsKindsApart) {
  LocalStorage::SetLong("long", -5);
  EXPECT_EQ(LocalStorage::GetString("long"), "-5");
  LocalStorage::SetInt("flag", 2);
  // A stored 2 reads as false, and the default of true doesn't step in because the key exists.
  EXPECT_FALSE(LocalStorage::GetBool("flag", true));
  LocalStorage::SetBool("flag", true);
  EXPECT_EQ(LocalStorage::GetInt("flag"), 1);
  LocalStorage::SetString("word", "seven");
  // GetLong uses its default for an absent key but throws on an unreadable value, while GetInt
  // falls back in both cases.
  EXPECT_THROW(LocalStorage::GetLong("word"), std::invalid_argument);
  EXPECT_EQ(LocalStorage::GetLongOrDefault("word", 7), 7);
  EXPECT_EQ(LocalStorage::GetLong("absent", 7), 7);
  EXPECT_EQ(LocalStorage::GetInt("word", 3), 3);
}

TEST_F(Containers, ItemsAndRanksReadWhatIsThere) {
  EXPECT_EQ(Item::Parse(parseJson(R"({"itemType": 13, "itemCount": 2})")), Item(ItemType::Hammer, 2));
  EXPECT_FALSE(Item::Parse(Json("")));
  EXPECT_EQ(Item::ParseShort(parseJson("[1, 100]")), Item(ItemType::Coin, 100));
  EXPECT_EQ(Item(ItemType::AddHole, 3).ToShortName(), "addhole");
  EXPECT_EQ(Item(ItemType::Coin, 500).ToString() + Item(ItemType::Hammer, 3).ToString(), "500x3");
  EXPECT_EQ(Item(ItemType::UnlimitedEnergy, 1800).ToString(), "30m");
  const std::string wire = R"({"p":"abc","r":3,"a":2,"n":"Player_4f2c1","l":120,"s":45,"f":1,"pa":0,"nc":2})";
  // The null entry becomes an empty optional and keeps its place in the list.
  auto ranks = CommonExtensionMethods::ToList<std::optional<RankInfo>>(parseJson("[" + wire + ",null]"));
  EXPECT_EQ(writeJson(ranks[0]->toJson()), wire);
  EXPECT_FALSE(ranks[1]);
}

}  // namespace
