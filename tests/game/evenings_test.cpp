#include <set>

#include "activities/activity_manager.h"
#include "activities/activity_type.h"
#include "assets/table_manager.h"
#include "changed_store.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/text_field.h"
#include "engine/drawing/camera.h"
#include "engine/text/label.h"
#include "foundation/server_clock.h"
#include "foundation/time_util.h"
#include "game/player.h"
#include "rules/screw_shape.h"
#include "services/device_profile.h"
#include "shop/product_families.h"

namespace {

constexpr int64_t Hour = 3600000, Day = 24 * Hour;

/// One run of a timed event, as the tables promise it.
struct Turn {
  std::string name;
  int type = 0, openLevel = 0;
  int64_t end = 0;
};

const Json& table(const char* file, const char* list) {
  static std::map<std::string, Json> tables;
  Json& found = tables[file];
  if (found.is_null()) found = parseJson(readFile(fmt::format("{}/config/{}.json", CONTENT_FOLDER, file)).value());
  return memberOf(found, list);
}

/// What runs at a moment, worked out as a person would who reads the tables. The pass, the weekly quest and the merge
/// events follow each other without a break.
std::vector<Turn> turnsAt(int64_t now) {
  constexpr int64_t AMonday = 4 * Day, Week = 7 * Day;
  const int64_t monday = now - (now - AMonday) % Week;
  std::vector<Turn> turns;
  auto add = [&](const Json& event, int64_t end) {
    turns.push_back({readText(event, "activityName"), int(readInteger(event, "activityType")),
                     int(readInteger(event, "openLevel")), end});
  };
  for (auto [file, list] : {std::pair("collect_activity", "collect"),
                            {"race", "race"},
                            {"win_streak", "win_streak"},
                            {"pinball_activity", "pinball_activity"},
                            {"multi_tiers_activity", "multi_tiers_activity"}}) {
    for (const Json& event : table(file, list)) {
      for (const Json& start : memberOf(event, "startTime")) {
        const int64_t begin = monday + (readInteger(start, "dayOfWeek") - 1) * Day + readInteger(start, "time");
        const int64_t end = begin + readInteger(event, "duration");
        if (begin < now && now < end) add(event, end);
      }
    }
  }
  for (auto [file, list] :
       {std::pair("pass", "pass"), {"weekly_quest_activity", "weekly_quest"}, {"merge_activity", "merge_activity"}})
    add(table(file, list).front(), 0);
  return turns;
}

/// The event that a product belongs to; 0 for what is sold at any time.
int eventOf(const std::string& productKey) {
  static const std::map<ProductFamily, int> Events{{ProductFamily::Pass, ActivityType::BATTLE_PASS},
                                                   {ProductFamily::EndlessTier, ActivityType::MULTI_TIERS_PACK},
                                                   {ProductFamily::MergePass, ActivityType::Merge},
                                                   {ProductFamily::MergeTier, ActivityType::Merge}};
  if (productKey.starts_with("pinball")) return ActivityType::Pinball;
  auto found = Events.find(familyOf(productKey));
  return found == Events.end() ? 0 : found->second;
}

/// A store that tells somebody what is asked for.
class WatchedStore final : public ChangedStore {
 public:
  explicit WatchedStore(std::function<void(const std::string&)> asked) : _asked(std::move(asked)) {}
  void purchase(const std::string& productId) override {
    _asked(productKeyOf(productId));
    ChangedStore::purchase(productId);
  }

 private:
  std::function<void(const std::string&)> _asked;
};

}  // namespace

/// Somebody with eyes, fingers and habits, who plays a few levels each evening for two months. Complains when a level
/// can't be finished by what can be seen, when a screen gives no way on, when a day has no gift or two, when an event
/// doesn't come as its table says, and when something is sold after its end.
class Evenings : public Player, public testing::WithParamInterface<int> {
 protected:
  void SetUp() override {
    chance.sow(GetParam());
    Player::SetUp();
    patience = pick(4), thought = 1 + pick(60), care = 1 + pick(5);
    scriptSystemScreens([this](const std::string& screen) {
      static constexpr const char *Sheets[] = {"buy", "cancel", "cancel", "fail"}, *Ads[] = {"watch", "close early"};
      return screen == "consent" ? "accept" : screen == "purchase" ? oneOf(Sheets) : oneOf(Ads);
    });
  }
  void start() override {
    useStoreService(std::make_unique<WatchedStore>([this](const std::string& product) { buys(product); }));
    Player::start();
  }

  // --- a toy, as it is seen ---
  struct Head {
    Ref<Screw> screw;
    glm::vec2 place{0};
  };
  /// Screws whose head a ray from the camera meets, where no button lies over it.
  static std::vector<Head> headsInSight() {
    static const LayerMask layers =
        layerMask(layerNamed("Screw")) | layerMask(layerNamed("Part")) | layerMask(layerNamed("PartCube"));
    const Camera& camera = *Camera::ofScene();
    std::vector<Head> found;
    for (const Ref<Screw>& screw : game().GetScrewLevel()->GetScrewList()) {
      if (!screw || screw->isMoving()) continue;
      const glm::vec2 place(camera.toScreen(screw->object().toWorld({0, ScrewShape::HeadHeight, 0})));
      const auto hit = castRay(camera.ray(place), 1000, layers);
      if (hit && hit->object == &screw->object() && !isElementAt(place)) found.push_back({screw, place});
    }
    return found;
  }
  static bool hasItsBox(const Head& head) {
    return std::ranges::any_of(game().screwBoxes, [&](auto& box) { return box->CanReceiveScrew(head.screw->color()); });
  }
  static void turn(size_t look) {
    constexpr float Reach = 200;  // a quarter of the way round
    const glm::vec2 middle(360, 640), way = look % 4 == 3 ? glm::vec2(0, Reach) : glm::vec2(Reach, 0);
    drag(middle - way / 2.0f, middle + way / 2.0f, 0.12);
  }
  static bool isPlaying() {
    return inLevel() && !game().gameWin() && !game().gameOver() && !UIGuider::Instance().inGuide;
  }

  /// Takes what can be seen: with many holes left anything, then what has a box, for which the toy is turned. To live
  /// long, most later levels are won with their first screw.
  void takeScrews() {
    constexpr size_t Tour = 12;  // looks from all sides
    const bool isShort = player().getCurLevel() > 12 && pick(8) != 0;
    std::set<int> stuck;
    for (size_t looks = 0; isPlaying();) {
      std::vector<Head> heads = headsInSight();
      std::erase_if(heads, [&](const Head& head) { return stuck.contains(head.screw->id); });
      std::ranges::shuffle(heads, chance);
      auto head = std::ranges::find_if(heads, hasItsBox);
      const size_t holes = game().play().state().holes.size() - size_t(game().play().occupiedHoles());
      if (holes > care || (head == heads.end() && looks >= patience)) head = heads.begin();
      if (head == heads.end()) {
        if (looks > 3 * Tour && !game().play().isMoving()) return complain("can't be finished by what can be seen");
        if (looks == 2 * Tour) stuck.clear();  // the finger may have slipped
        turn(looks++);
        continue;
      }
      const Ref<Screw> screw = head->screw;
      tap(head->place);
      step(int(pick(thought)));
      if (screw && !screw->isMoving()) {
        stuck.insert(screw->id);
      } else if (isShort) {
        return game().OnGameWin(0);
      } else {
        stuck.clear(), looks = 0;
      }
    }
  }

  // --- pages ---
  void press(const std::vector<Ref<Object>>& buttons) {
    const Ref<Object> button = buttons[pick(buttons.size())];
    diary.write(placeOf(*button));
    tap(screenPointOf(*button));
  }
  /// By the back key, the cross, or whatever else there is.
  void leavePage() {
    for (TextField* field : UIManager::Instance()->object().allBelow<TextField>()) {
      if (tap(Ref<Object>(&field->object()))) diary.write("writes"), typeText("Mia");
    }
    std::vector<Ref<Object>> buttons = buttonsInReach(), crosses = buttons;
    std::erase_if(crosses, [](const Ref<Object>& button) { return button->name.find("close") == std::string::npos; });
    if (pick(3) == 0) return diary.write("back"), back();
    if (!crosses.empty() && pick(2) == 0) return press(crosses);
    if (!buttons.empty() && pick(8) != 0) return press(buttons);
    const glm::vec2 place(360, 200 + pick(900));
    diary.write(format("taps {0}", int(place.y)));
    tap(place);
  }

  // --- an evening ---
  /// Until so many levels are won, and home has nothing more to say. Without a network no level begins.
  void playEvening(int levels) {
    constexpr int Patience = 200;
    const int goal = player().getCurLevel() + levels;
    std::string before;
    for (int deeds = 0, since = 0; deeds < 1000 && !HasFailure(); ++deeds) {
      step(5 + int(pick(40)));
      const std::string now = format("level {0}, {1}", player().getCurLevel(), whatIsOpen());
      if (now != before) diary.write("=> " + now), before = now, since = deeds;
      if (deeds - since > Patience) return complain("there is no way on");
      if (isPlaying()) {
        noteEvents();
        takeScrews();
      } else if (!atHome()) {
        pick(3) == 0 ? learn() : leavePage();
      } else if (home().BottomIndex() != HomeUIController::MainPageIndex) {
        pick(3) == 0 ? leavePage() : void(tap(home().bottomButton[HomeUIController::MainPageIndex]));
      } else if (player().getCurLevel() >= goal || !deviceProfile().network) {
        if (!until([] { return !atHome(); }, 4)) return;
      } else {
        pick(4) == 0 ? leavePage() : void(tap(&home().homeButton->object()));
      }
    }
  }

  // --- the night ---
  static std::vector<Ref<Object>> pricesInReach() {
    std::vector<Ref<Object>> found = buttonsInReach();
    std::erase_if(found, [](const Ref<Object>& button) {
      return std::ranges::none_of(button->allBelow<Label>(),
                                  [](auto* label) { return label->text().starts_with("$"); });
    });
    return found;
  }
  /// On the last evening of an event that sells something: opens it, and goes on to a price.
  bool looksForLastOffer(int64_t morning) {
    for (const Turn& turn : turnsAt(gameClock().utcMilliseconds())) {
      const bool sells = turn.type == ActivityType::MULTI_TIERS_PACK || turn.type == ActivityType::Pinball;
      if (!sells || turn.end > morning || !isOn(turn.type) || !atHome()) continue;
      const int event = ActivityManager::Instance().getActivityByType(turn.type)->getActivityId();
      if (auto icon = home().getActivityEntrance(event); !icon || !tap(&icon->object())) continue;
      step(60);
      for (int i = 0; i < 5 && !atHome() && pricesInReach().empty(); ++i) {
        if (auto buttons = buttonsInReach(); !buttons.empty()) press(buttons);
        step(60);
      }
      if (!pricesInReach().empty()) return true;
    }
    return false;
  }
  void sleep() {
    enum Way { LeftOpen, Left, Killed };
    static constexpr const char* Ways[] = {"left open", "left", "killed"};
    const int64_t today = gameClock().utcMilliseconds() / Day, hour = 8 + int64_t(pick(14));
    const int64_t morning = (today + 1) * Day + hour * Hour;
    const bool isTempted = looksForLastOffer(morning);
    const size_t way = isTempted ? LeftOpen : pick(std::size(Ways));
    deviceProfile().network = pick(8) != 0;
    diary.write(format("{0}, and day {1} begins{2}", Ways[way], today + 1, deviceProfile().network ? "" : " offline"));
    if (way == LeftOpen) suspend(), step(2);
    if (way == Left) quitNow();
    gameClock().skip(double(morning - gameClock().utcMilliseconds()) / 1000);
    if (way == LeftOpen) resume(), step();
    if (auto prices = pricesInReach(); isTempted && !prices.empty()) press(prices);
    if (way == Left) start();
    if (way == Killed) killNow();
    until([] { return !deviceProfile().network || ServerClock::Instance().now() >= 0; }, 5);
  }

  // --- complaints ---
  static bool isOn(int eventType) {
    const ActivityBase* event = ActivityManager::Instance().getActivityByType(eventType);
    return event && event->getLeftTime() > 0;
  }
  void buys(const std::string& product) {
    diary.write("is asked to buy " + product);
    if (const int event = eventOf(product); event != 0 && !isOn(event)) complain(product + " is sold after its end");
  }
  void noteEvents() {
    for (const Turn& turn : turnsAt(gameClock().utcMilliseconds())) {
      if (isOn(turn.type)) seen[turn.type] = turn.end;
    }
  }
  /// Of this day's gift and events; an event may be over for its player before its turn ends.
  std::string whatIsMissing(int giftsBefore) {
    noteEvents();
    const int level = player().getCurLevel(), gifts = player().getContinuedLoginDay() - giftsBefore;
    for (const Turn& turn : turnsAt(gameClock().utcMilliseconds())) {
      const bool isOver = turn.end != 0 && seen[turn.type] == turn.end;
      if (level >= turn.openLevel && !isOver && !isOn(turn.type)) return turn.name + " doesn't come";
    }
    const int due = level > TableManager::getGameConfig().daily_bonus_unlock;
    return gifts == due ? "" : format("there were {0} gifts today", gifts);
  }
  void complain(const std::string& what) {
    photograph(format("complaint{0}", GetParam()));
    ADD_FAILURE() << "level " << player().getCurLevel() << ": " << what << "; " << diary.text();
  }

  size_t patience = 0, thought = 0;  ///< looks before a screw goes into a hole; frames between taps
  size_t care = 0;                   ///< holes that are kept for later
  std::map<int, int64_t> seen;       ///< by the type of an event, the end of the last turn in which it ran
};

TEST_P(Evenings, AreAJoyForTwoMonths) {
  for (int day = 0; day < 60 && !HasFailure(); ++day) {
    const int gifts = player().getContinuedLoginDay();
    playEvening(1 + int(pick(5)));
    // Whoever has just bought something is left in peace until the next level, and an event that ends while its player
    // sits at home is followed after it.
    if (deviceProfile().network && !HasFailure() && !whatIsMissing(gifts).empty()) {
      playEvening(1);
      if (const std::string missing = whatIsMissing(gifts); !missing.empty()) complain(missing);
    }
    sleep();
  }
}
INSTANTIATE_TEST_SUITE_P(Lives, Evenings, testing::Range(1, 25));
