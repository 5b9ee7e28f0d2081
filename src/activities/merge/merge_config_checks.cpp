/*
 * Reads the tables of each merge event and adds a line to a list of problems for each rule that
 * doesn't hold. MergeConfigChecks::run fills one MergeActivityData an entry, checks that the lists
 * it refers to exist and hands it to an EventCheck, which copies the starting boards into Layouts.
 * There the ids and the board sizes come first, since the later checks index cells and rows and
 * count on them. The calendar comes last, once for all events.
 */
#include "activities/merge/merge_config_checks.h"

#include <algorithm>

#include "activities/activity_type.h"
#include "activities/merge/merge_config.h"
#include "assets/content_tables.h"
#include "engine/format/format.h"
#include "foundation/time_util.h"

using Type = eMergeItemType;
using Status = eMergeItemStatus;
using Mode = eMergePlayType;

namespace {

// Ids that the rules below ask for by number. FirstPot serves two modes: with AreaLock its line
// must have four levels, with Dig the same id must be a rake.
constexpr int Door = 801, FirstPot = 1101, Hive = 1201, SecondLine = 201;

/// A board as it begins.
struct Layout {
  std::string name;
  int rows, columns;
  // Parallel lists with one entry a cell, row after row: with 6 columns, cells 11 and 17 share a
  // column in neighbouring rows. Item 0 is an empty cell.
  std::vector<int> items, status;

  // A cell past the end reads as empty, so the fixed cells of the lessons can be asked of a board
  // that is too small. The cell must not be negative.
  int itemAt(int cell) const { return cell < int(items.size()) ? items[size_t(cell)] : 0; }
  // The item is tested first: a cell past the end gives 0, and its status is not read. This needs
  // both lists to be of one length, which EventCheck::run makes sure of before the first call.
  bool isFree(int cell) const { return itemAt(cell) != 0 && status[size_t(cell)] == int(Status::Free); }
  // Not symmetric: the moved one must be free, while the target may be anything but Freeze. A free
  // item is never 0, so two empty cells are no twins, and an equal target lies within the board.
  bool areTwins(int moved, int target) const {
    return isFree(moved) && itemAt(moved) == itemAt(target) && status[size_t(target)] != int(Status::Freeze);
  }
};

// Keeps references to the event and to the list of problems, so both must outlive it; the boards
// are copies made in the constructor.
class EventCheck {
 public:
  EventCheck(const MergeActivityData& event, std::string name, std::vector<std::string>& problems)
      : _event(event), _name(std::move(name)), _problems(problems) {
    // Only Stage has a board for each stage; the other modes have exactly one, which checkMode
    // takes as _boards[0].
    if (_event.play_type != Mode::Stage) {
      _boards.push_back({"board", _event.row, _event.col, _event.origin_item, _event.origin_status});
      return;
    }
    for (size_t i = 0; i < _event.list_stage_size.size(); ++i) {
      // at() throws when a stage lacks a size or one of its lists; MergeConfigChecks::run catches
      // that and reports it under the event's name.
      const std::vector<int>& size = _event.list_stage_size[i];
      _boards.push_back({fmt::format("stage {}", i + 1), size.at(0), size.at(1), _event.list_origin_item.at(i),
                         _event.list_origin_status.at(i)});
    }
  }

  // Records a broken rule and goes on, so that one run names as many as it can. The text is built
  // before the call even when the rule holds, so its arguments must be fit to evaluate in both
  // cases.
  void require(bool holds, const std::string& rule) {
    if (!holds) _problems.push_back("config/merge_activity.json: " + _name + ": " + rule);
  }

  void run(const std::set<std::string>& sprites, const Json& texts) {
    // The list may already hold problems of other events, so only what is added from here on
    // counts.
    const size_t before = _problems.size();
    checkIds();
    for (const Layout& board : _boards) {
      const size_t cells = size_t(board.rows * board.columns);
      require(board.items.size() == cells && board.status.size() == cells,
              board.name + " has not one item and one status a cell");
    }
    if (_problems.size() > before) return;  // the rest would stumble over it
    checkLines();
    for (const Layout& board : _boards) checkIce(board);
    checkMode();
    checkPictures(sprites);
    checkTexts(texts);
  }

 private:
  const MergeActivityItemData* row(int id) const { return _event.getOneItemData(id); }
  bool isOf(int id, Type type) const { return row(id) && row(id)->type == type; }
  // The top level of the line that an id belongs to; the line is found by the id's variety.
  int levels(int id) const { return _event.maxLevelOf(MergeItemId(id).variety); }

  /// Every id that is named anywhere has a row.
  void checkIds() {
    // 0 stands for nothing and passes; any other id needs a row in the event's own list of items.
    auto known = [&](const std::vector<int>& ids, const std::string& place) {
      for (int id : ids)
        require(id == 0 || row(id), fmt::format("{} names {}, which {} lacks", place, id, _event.items));
    };
    for (const Layout& board : _boards) known(board.items, board.name);
    known(_event.origin_package, "origin_package");
    known(_event.area_unlock_aim, "area_unlock_aim");
    known(_event.list_stage_aim, "list_stage_aim");
    for (const auto& ids : _event.key_normal) known(ids, "key_normal");
    for (const auto& ids : _event.key_hard) known(ids, "key_hard");
    for (const MergeRowUnlockData& entry : _event.row_unlock) known({entry.itemId}, "row_unlock");
    for (const MergeActivityChartData& page : _event.chartCfg) known(page.items, "the album");
    for (const MergeActivityItemData& item : _event.itemsTbl) {
      const std::string place = fmt::format("item {}", item.id);
      // The rewards of a Reward are a kind of gift and a count, as checkLines reads them, and no
      // ids to look up. Those of a Point are left out as well.
      if (item.type != Type::Reward && item.type != Type::Point) known(item.rewards, place);
      known(item.random_rewards, place);
      for (const auto& ids : item.rewards_list) known(ids, place);
    }
  }

  // Rules that hold in every mode, whatever the board looks like.
  void checkLines() {
    require(levels(MergeMainLine) >= 2 && levels(SecondLine) >= 2, "a line has less than two levels");
    require(!_event.key_normal.empty() && !_event.key_hard.empty(), "levels bring nothing");
    require(!_event.origin_package.empty(), "the bag is empty at the start");
    require(!_event.list_reward.empty(), "a piece of the album pays nothing");
    for (const MergeActivityItemData& item : _event.itemsTbl) {
      // A FreeCreator that gives a single thing may stand at any level; one that gives several
      // must be at the top of its line.
      const bool opensIntoMany = item.type == Type::FreeCreator && item.rewards.size() > 1;
      const std::vector<int>& held = item.rewards;
      // The size is tested first, so that held[0] and held[1] are read only when both are there. A
      // count of 0 is reported too.
      require(item.type != Type::Reward || (held.size() == 2 && itemKind(ItemType(held[0])).isGift && held[1] > 0),
              fmt::format("reward {} holds not one kind of gift and its count", item.id));
      require(!opensIntoMany || MergeItemId(item.id).level == levels(item.id),
              fmt::format("{} opens into several things and is not the last of its line", item.id));
    }
    // The id has to be the position plus one: pages 1, 2, 4 are reported at the third, where 3 is
    // expected.
    for (size_t i = 0; i < _event.chartCfg.size(); ++i)
      require(_event.chartCfg[i].id == int(i) + 1, "the album's pages are not numbered 1, 2, 3 and on");
    for (const auto* schedule : {&_event.products_schedule_iaa, &_event.products_schedule_iap}) {
      for (const ProductsScheduleData& offer : *schedule) {
        // Exactly one of the two must be true; an offer that is both is reported like one that is
        // neither.
        require(offer.isPass() != offer.isMultiTier(), offer.productId + " is neither a pass nor tiers");
        // A step may be empty on either side, but may not give two items on one side.
        for (const MergePassData& step : offer.passCfg)
          require(step.normalReward.size() <= 1 && step.passReward.size() <= 1,
                  fmt::format("{} has a step of several items at {}", offer.productId, step.mergeId));
      }
    }
  }

  /// The last of a line could never be merged free.
  void checkIce(const Layout& board) {
    for (int cell = 0; cell < int(board.items.size()); ++cell) {
      const int id = board.itemAt(cell);
      // Passed over are empty cells, free items, lines of a single level and types other than Item
      // and Reward. What remains counts as ice, whatever its status.
      if (id == 0 || board.isFree(cell) || levels(id) < 2 || !(isOf(id, Type::Item) || isOf(id, Type::Reward)))
        continue;
      // In a line of 5 levels, a level 4 in the ice passes, since another 4 can be merged with it;
      // a level 5 is reported.
      require(MergeItemId(id).level < levels(id),
              fmt::format("{} has the last of a line, {}, in the ice", board.name, id));
    }
  }

  void checkMode() {
    switch (_event.play_type) {
      case Mode::Basic:
        return checkBasic(_boards[0]);
      case Mode::Stage:
        return checkStages();
      case Mode::AreaLock:
        return checkAreas(_boards[0]);
      case Mode::Dig:
        return checkDig(_boards[0]);
    }
  }

  // The sum over all entries of row_unlock: entries of 2 and 3 rows hide 5. These are the first
  // rows of the board, as checkBasic skips them from cell 0 on.
  int hiddenRows() const {
    int rows = 0;
    for (const MergeRowUnlockData& entry : _event.row_unlock) rows += entry.row;
    return rows;
  }

  void checkBasic(const Layout& board) {
    // With 5 hidden rows the board must have 13, so that 8 remain to be seen.
    require(board.columns == 6 && hiddenRows() == board.rows - 8, "the window does not show eight rows of six");
    std::vector<int> last;
    int firstEmpty = -1;
    // Walks backwards over the visible cells only: with 78 cells and 5 hidden rows of six, from 77
    // down to 30. So last[0] is the last item and last[1] the one before it, while firstEmpty is
    // overwritten until it holds the lowest empty cell.
    for (int cell = int(board.items.size()); cell-- > hiddenRows() * board.columns;) {
      if (board.itemAt(cell) == 0) firstEmpty = cell;
      if (board.itemAt(cell) != 0 && last.size() < 2) last.push_back(cell);
    }
    // The size is tested before last[1] is read. Of the two, the earlier is the one to be moved,
    // so it must be free, and the empty cell must come before it.
    require(last.size() == 2 && board.areTwins(last[1], last[0]) && firstEmpty >= 0 && firstEmpty < last[1],
            "the last two items are no twins behind a free cell, as the first steps need them");
  }

  void checkStages() {
    // The last stage needs no aim of its own: three stages do with two.
    require(int(_boards.size()) == _event.stage_amount && int(_event.list_stage_aim.size()) >= _event.stage_amount - 1,
            "stage_amount and the lists of stages don't go together");
    require(levels(MergeMainLine) > 9, "the main line has less than ten levels");
    for (const Layout& board : _boards)
      require(std::ranges::count(board.items, Door) == 1, board.name + " has not one door");
    // The list of stages can be empty, so this is asked before the first is used. Both cells lie
    // in the last of six columns, one row apart.
    require(!_boards.empty() && _boards[0].columns == 6 && _boards[0].areTwins(11, 17),
            "stage 1 has no twins in the cells 11 and 17, as the first steps need them");
  }

  void checkAreas(const Layout& board) {
    require(board.columns == 7 && board.rows - hiddenRows() == 7, "the window does not show seven rows of seven");
    require(_event.origin_area_lock.size() == board.items.size(), "not every cell has an area");
    require(levels(MergeMainLine) >= 10 && levels(FirstPot) == 4 && row(Hive), "a line or a generator is missing");
    // Both cells lie in the first of seven columns, in the rows 13 and 12 counted from 0. A
    // shorter board is reported here, as itemAt gives 0 for them.
    require(board.areTwins(91, 84), "no twins in the cells 91 and 84, as the first steps need them");
    // A difference in length was only reported above, so the loop stops at the shorter list. Area
    // 0 is open ground and has no rules here.
    for (size_t cell = 0; cell < std::min(board.items.size(), _event.origin_area_lock.size()); ++cell) {
      if (_event.origin_area_lock[cell] == 0) continue;
      require(board.items[cell] != 0,
              fmt::format("cell {} of a closed area is empty: new things would land there", cell));
      require(!isOf(board.items[cell], Type::Reward),
              fmt::format("cell {} of a closed area holds coins, which are paid at the end", cell));
    }
    for (const MergeActivityItemData& item : _event.itemsTbl) {
      if (item.type != Type::AreaCreatorKey) continue;
      // The hundreds of the first reward tell the generator: 1203 / 100 is 12, the same as for
      // Hive. A key without rewards gives 0, which matches neither.
      const int opens = item.rewards.empty() ? 0 : item.rewards[0] / 100;
      require(opens == FirstPot / 100 || opens == Hive / 100, fmt::format("key {} opens no generator", item.id));
    }
  }

  void checkDig(const Layout& board) {
    require(isOf(FirstPot, Type::Rake) && std::ranges::count(_event.origin_package, FirstPot) >= 2,
            "less than two rakes at the start");
    require(!_event.mergeCollectDatas.empty(), "no chests");
    // A mound keeps its yield in rewards_list, one row for each dig, and must leave the plain
    // rewards empty.
    for (const MergeActivityItemData& item : _event.itemsTbl)
      require(item.type != Type::Dig || (item.rewards.empty() && !item.rewards_list.empty()),
              fmt::format("mound {} has not one row a dig", item.id));
    // The lesson needs a mound that is done after one dig and another that takes two. Only the
    // first eight rows are searched; on a shorter board the cells beyond read as empty. isOf comes
    // before row() is followed, so there is a row to read.
    for (size_t digs : {1, 2}) {
      bool isOpen = false;
      for (int cell = 0; cell < 8 * board.columns && !isOpen; ++cell)
        isOpen = board.isFree(cell) && isOf(board.itemAt(cell), Type::Dig) &&
                 row(board.itemAt(cell))->rewards_list.size() == digs;
      require(isOpen, fmt::format("no open mound of {} digs in the window, as the first steps need it", digs));
    }
  }

  void checkPictures(const std::set<std::string>& sprites) {
    // The folder is the event's name in small letters: MergeBakery looks for
    // mergebakery/activityAtlas/merge_item_101.
    const std::string folder = lowerCase(_name);
    for (const MergeActivityItemData& item : _event.itemsTbl)
      require(sprites.contains(fmt::format("{}/activityAtlas/merge_item_{}", folder, item.id)),
              fmt::format("no picture of item {}", item.id));
  }

  void checkTexts(const Json& texts) {
    // The number of guide sentences by mode: 12 with AreaLock, 5 with Dig, 8 with Basic and Stage.
    // Their keys are numbered from 1, so a lesson that gains a sentence needs its number raised
    // here.
    const int sentences = _event.play_type == Mode::AreaLock ? 12 : _event.play_type == Mode::Dig ? 5 : 8;
    require(texts.contains(_event.title_key), "no text " + _event.title_key);
    for (int i = 1; i <= sentences; ++i) {
      const std::string key = fmt::format("{}_desc{}", _event.guide_key, i);
      require(texts.contains(key), "no text " + key);
    }
    for (const MergeActivityChartData& page : _event.chartCfg)
      require(texts.contains(page.title), "no text " + page.title);
  }

  const MergeActivityData& _event;
  std::string _name;
  std::vector<std::string>& _problems;
  std::vector<Layout> _boards;
};

/// Weeks follow each other, so that there is always an event.
void checkCalendar(const Json& calendar, std::vector<std::string>& problems) {
  // 0 means that no week came before. Each start must equal the end of the entry above it, so an
  // overlap is reported as well as a gap, and the table must be in order of time.
  int64_t last = 0;
  for (const Json& week : memberOf(calendar, "merge_activity_time")) {
    const int64_t start = TimeUtil::dateToTimeStamp(readText(week, "startDate"));
    if (last != 0 && start != last)
      problems.push_back("config/merge_activity_time.json: " + readText(week, "startDate") + ": no event before it");
    last = TimeUtil::dateToTimeStamp(readText(week, "endDate"));
  }
}

}  // namespace

void MergeConfigChecks::run(std::vector<std::string>& problems) const {
  // A missing file reads as an empty table, so that it shows up as missing lists. The empty one is
  // static because a reference to it is returned.
  auto table = [this](const char* name) -> const Json& {
    static const Json None;
    auto found = tables.find(name);
    return found == tables.end() ? None : found->second;
  };
  TableStore store;
  store.parse(table("store"));
  for (const Json& entry : memberOf(table("merge_activity"), "merge_activity")) {
    // Read outside the try, so that the catch below can name the event.
    const std::string name = readText(entry, "activityName");
    // One try for each entry: an event that can't be read is reported, and the next ones are still
    // checked.
    try {
      MergeActivityData event;
      // The entry comes first, because it names the lists that the following reads look up.
      readValue(entry, event);
      readValue(memberOf(table("merge_items"), event.items), event.itemsTbl);
      readValue(memberOf(table("merge_rewards"), event.rewards), event.chartCfg);
      if (event.play_type == Mode::Dig)
        readValue(memberOf(table("merge_rewards"), event.collect_rewards_ref), event.mergeCollectDatas);
      for (auto* schedule : {&event.products_schedule_iaa, &event.products_schedule_iap}) {
        for (ProductsScheduleData& offer : *schedule) {
          // Only a pass has steps to fill in here; the parcels of a multi-tier offer are read
          // further down, straight from the table.
          if (offer.isPass()) readValue(memberOf(table("merge_products"), offer.productId), offer.passCfg);
        }
      }
      EventCheck check(event, name, problems);
      auto requireList = [&](const char* file, const std::string& list) {
        check.require(table(file).contains(list), "there is no list " + list + " in " + file);
      };
      // What is reported here doesn't keep check.run from its later rules, as that counts only
      // from its own start.
      requireList("merge_items", event.items), requireList("merge_rewards", event.rewards);
      for (auto* schedule : {&event.products_schedule_iaa, &event.products_schedule_iap}) {
        for (const ProductsScheduleData& offer : *schedule) {
          requireList("merge_products", offer.productId);
          if (!offer.isMultiTier()) continue;
          for (const Json& parcel : memberOf(table("merge_products"), offer.productId)) {
            const std::string product = readText(parcel, "productId");
            check.require(store.getTableStoreItem(product),
                          offer.productId + " names the product " + product + ", which the shop lacks");
          }
        }
      }
      // Whole division drops the last three digits: of 7012, only the 7 is compared with the type.
      check.require(readInteger(entry, "id") / 1000 == ActivityType::Merge, "its id is not of the merge family");
      check.require(readInteger(entry, "openLevel") >= readInteger(table("game_config"), "return_home_unlock"),
                    "opens before players come home after a level");
      check.run(sprites, texts);
    } catch (const std::exception& problem) {
      problems.push_back("config/merge_activity.json: " + name + ": " + problem.what());
    }
  }
  checkCalendar(table("merge_activity_time"), problems);
}
