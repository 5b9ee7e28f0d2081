/*
 * Plays the game at random for minutes and checks after every deed that it is still healthy.
 * `play` calls `act`, which draws a deed by weight, then `expectHealth`, and now and then
 * `expectAWayOn`. Deeds that end the program go through `goOnAfter`, which compares the goods
 * before and after with the help of `accounts`. `keepAccounts` therefore has to follow a start
 * before any frame runs. What happens is written to `diary`, which is printed when a check fails.
 */
#include <numeric>
#include <set>
#include <typeindex>

#include "activities/activity_manager.h"
#include "activities/merge/merge_activity.h"
#include "assets/locale_manager.h"
#include "engine/canvas/text_field.h"
#include "engine/input/input.h"
#include "engine/system_screen/system_screen.h"
#include "foundation/happenings.h"
#include "foundation/time_util.h"
#include "game/player.h"
#include "services/device_profile.h"
#include "services/platform_store.h"
#include "ui/widgets/common_reward_controller.h"

namespace {

/// Coins and boosters, in the purse and on their way to it.
using Goods = std::map<ItemType, int64_t>;

Json owedNow() { return parseJson(LocalStorage::GetString("owedRewards")); }

// Adds what is still owed to what is in the purse, so a delivery leaves the sum as it was: 900
// coins and 50 owed are 950, and so are 950 with nothing owed. Owed items of a kind not listed
// here are left out.
Goods goodsNow() {
  const ProfileManager& player = ProfileManager::Instance();
  Goods all{{ItemType::Coin, player.getMoney()}};
  for (ItemType kind : {ItemType::AddHole, ItemType::Cleaner, ItemType::Hammer})
    all[kind] = player.getBoosterCount(kind);
  // Kept in a variable because the loop walks through its members; a temporary could be gone
  // before the first of them is read.
  const Json owed = owedNow();
  for (const auto& [id, record] : owed.items()) {
    std::vector<Item> items;
    readValue(memberOf(record, "items"), items);
    for (const Item& item : items) {
      if (all.contains(item.itemType)) all[item.itemType] += item.itemCount;
    }
  }
  return all;
}

/// What a new start pays for other reasons than what it still owed: an event has ended meanwhile.
struct Accounts {
  // Reasons of the rewards that were owed when the accounts were opened. `goodsNow` has already
  // counted these, so a payment for one of them is nothing new.
  std::set<std::string> owedBefore;
  Goods paidAnew;
};
Accounts accounts;

// Opens new accounts for the run that has just started. The owed rewards are read before the
// listener is set, since a delivery may take them off the list.
void keepAccounts() {
  accounts = {};
  const Json owed = owedNow();
  for (const auto& [id, record] : owed.items()) accounts.owedBefore.insert(readText(record, "reason"));
  hear<WalletChanged>([](const WalletChanged& wallet) {
    diary.write(format("{0} {1} {2}", itemTypeName(wallet.itemType), wallet.change, wallet.reason));
    if (!accounts.owedBefore.contains(wallet.reason)) accounts.paidAnew[wallet.itemType] += wallet.change;
  });
}

}  // namespace

/// Taps whatever is in reach, with two fingers and before anything has come to rest; goes offline, turns the clock,
/// pays or doesn't, leaves the game and kills it. Whatever it does, it is never stuck, and it loses and gains nothing
/// by it. `--gtest_shuffle --gtest_repeat=100` sends hundreds of other children.
class ImpatientChild : public Player, public testing::WithParamInterface<int> {
 protected:
  void SetUp() override {
    chance.sow(GetParam());
    Player::SetUp();
    // The set-up of the base scripts these screens too, so the child's own answers come after it.
    scriptSystemScreens([this](const std::string& name) { return answerOf(name); });
  }
  glm::vec2 anywhere() { return {float(pick(720)), float(pick(1280))}; }

  /// Sometimes it finds its own way out of an ad or a purchase; none means that it still looks.
  std::string answerOf(const std::string& screen) {
    static constexpr const char *Sheets[] = {"buy", "buy", "cancel", "fail"},
                                *Ads[] = {"watch", "watch", "close early", "fail"};
    if (screen == "consent") return "accept";
    // Zero means that no answer is being waited for, so a new wait is drawn: 1 to 400 calls in one
    // case of three, else 1. With 3, two calls return nothing and the third answers, which leaves
    // 0 for the next screen.
    if (framesToLook == 0) framesToLook = pick(3) == 0 ? 1 + pick(400) : 1;
    if (--framesToLook > 0) return "";
    const char* answer = screen == "purchase" ? oneOf(Sheets) : oneOf(Ads);
    diary.write(screen + ": " + answer);
    return answer;
  }

  // --- what it does ---
  void pressButton() {
    const auto buttons = buttonsInReach();
    if (buttons.empty()) return;
    const Object& button = *buttons[pick(buttons.size())];
    // The place is taken before the tap, which may remove the button. The second tap hits whatever
    // is there by then.
    const glm::vec2 place = screenPointOf(button);
    diary.write(placeOf(button));
    tap(place);
    if (pick(6) == 0) diary.write("again"), tap(place);
  }
  void pressTwo() {
    const auto buttons = buttonsInReach();
    if (buttons.size() < 2) return;
    // Both picks can be the same button, and then two fingers press it at once.
    const Object &one = *buttons[pick(buttons.size())], &other = *buttons[pick(buttons.size())];
    diary.write(placeOf(one) + " and " + placeOf(other));
    const glm::vec2 here = screenPointOf(one), there = screenPointOf(other);
    input().down(1, here), input().down(2, there);
    step(1 + int(pick(3)));
    input().up(1, here), input().up(2, there);
    step();
  }
  void tapAt(glm::vec2 point) {
    diary.write(format("taps {0},{1}", int(point.x), int(point.y)));
    tap(point);
  }
  void tapAnywhere() { tapAt(anywhere()); }
  void swipe() { diary.write("swipes"), drag(anywhere(), anywhere(), 0.05 + 0.1 * double(pick(4))); }
  void pinchThere() { diary.write("pinches"), pinch(anywhere(), float(pick(400)), float(pick(400)), 0.2); }
  void goBack() { diary.write("back"), back(); }
  void waitABit() { diary.write("waits"), step(int(pick(120))); }
  void write() {
    static constexpr const char* Texts[] = {"Mia", "Mia", "\b\b\b", "ab cd\n", "ゆき", "<b>%s{0}", "\"'\\"};
    // The fields are tapped one after another, and the text is typed after the last tap. Among the
    // texts are backspaces, a line break, other scripts, markup and quotes.
    for (TextField* field : UIManager::Instance()->object().allBelow<TextField>()) tap(&field->object());
    diary.write("writes");
    typeText(oneOf(Texts));
  }
  void startLevel() {
    // Away from home, or below a popup, there is no level to start, so the turn goes to some
    // button instead. `takeScrew` and `playWell` do the same outside a level.
    if (!atHome() || !popups().empty()) return pressButton();
    diary.write("plays");
    tap(&home().homeButton->object());
  }
  void takeScrew() {
    if (!inLevel()) return pressButton();
    Ref<Screw> screw = pick(3) == 0 ? worstScrew() : nextScrew();
    if (!screw) return step(5);
    diary.write("screw");
    // Half of the time the screw is called directly, which also reaches one that is hidden on the
    // screen.
    pick(2) == 0 ? tap(screenPointOf(screw->object())) : screw->OnClicked();
    step(int(pick(25)));
  }
  void playWell() {
    if (!inLevel()) return pressButton();
    playOn(pick(2) == 0 ? double(pick(30)) : 200);
    diary.write(game().gameWin() ? "won" : game().gameOver() ? "lost" : "plays well for a while");
  }
  void turnClock() {
    constexpr int64_t Minute = 60000, Hour = 60 * Minute, Day = 24 * Hour;
    static constexpr int64_t Spans[] = {Minute / 2, Hour / 2, 3 * Hour, Day,        Day,
                                        6 * Day,    32 * Day, -Hour,    -30 * Hour, -40 * Day};
    const int64_t span = oneOf(Spans);
    const bool isAway = pick(3) != 0;
    diary.write(format("turns the clock by {0} minutes", span / Minute));
    // In two cases of three the clock turns while the game is suspended, as for a player who was
    // away. Otherwise it jumps, forwards or backwards, under the running game.
    if (isAway) suspend(), step(2);
    gameClock().setUtcMilliseconds(gameClock().utcMilliseconds() + span);
    if (isAway) resume(), step();
  }
  void pullThePlug() {
    DeviceProfile& device = deviceProfile();
    device.network = !device.network;
    device.networkKind = device.network ? "wifi" : "noInternet";
    diary.write(device.network ? "online" : "offline");
  }
  void speakOtherwise() {
    using Languages = LocaleManager;
    static constexpr int Spoken[] = {Languages::English, Languages::German, Languages::Japanese, Languages::Arabic,
                                     Languages::Thai};
    diary.write("another language");
    LocaleManager::Instance().ChangeLanguage(oneOf(Spoken));
  }
  void lookAway() {
    diary.write("away");
    suspend(), step(1 + int(pick(60)));
    resume(), step();
  }
  void leave() {
    diary.write("LEAVES");
    goOnAfter([this] { startAgain(); });
  }
  void die() {
    diary.write("IS KILLED");
    step();
    goOnAfter([this] { killNow(); });
  }

  void act() {
    static constexpr glm::vec2 ButtonsOfOthers[] = {{670, 70}, {360, 700}, {360, 800}, {360, 900}};
    // While a system screen is open, the turn is spent on taps at fixed places and no deed is
    // drawn.
    if (isSystemScreenOpen()) return tapAt(oneOf(ButtonsOfOthers)), step(int(pick(60)));
    using Child = ImpatientChild;
    struct Deed {
      unsigned weight;
      void (Child::*act)();
    };
    static constexpr Deed Deeds[] = {{30, &Child::pressButton}, {25, &Child::takeScrew},  {8, &Child::learn},
                                     {4, &Child::pressTwo},     {6, &Child::tapAnywhere}, {4, &Child::swipe},
                                     {1, &Child::pinchThere},   {5, &Child::goBack},      {10, &Child::waitABit},
                                     {3, &Child::write},        {12, &Child::startLevel}, {12, &Child::playWell},
                                     {1, &Child::turnClock},    {1, &Child::pullThePlug}, {1, &Child::speakOtherwise},
                                     {1, &Child::lookAway},     {1, &Child::leave},       {1, &Child::die}};
    static const unsigned sum = std::accumulate(std::begin(Deeds), std::end(Deeds), 0u,
                                                [](unsigned sum, const Deed& deed) { return sum + deed.weight; });
    const Deed* deed = Deeds;
    // Takes weights off the drawn number until it fits. With 57, `pressButton` leaves 27 and
    // `takeScrew` leaves 2, which is below the 8 of `learn`. The number is less than the sum of
    // all weights, so the walk ends inside the table, also when a deed is added.
    for (size_t left = pick(sum); left >= deed->weight; ++deed) left -= deed->weight;
    (this->*deed->act)();
    if (isQuitRequested()) leave();
  }

  // --- what always holds ---
  /// Whatever it has, and whatever is on its way, is there again: neither less nor more.
  void goOnAfter(const std::function<void()>& end) {
    const Goods before = goodsNow();
    // Read before the end, because the next start delivers pending purchases. The goods then
    // rightly differ, and the comparison is skipped.
    const Json shop = parseJson(readFile(testStoreFile()).value_or(""));
    end();
    keepAccounts();
    ASSERT_TRUE(until([] { return controller().EnterGameFinish; }, 60)) << "the game does not start";
    step(int(pick(30)));
    if (!memberOf(shop, "pending").empty()) return;  // what was paid for is delivered now
    const Goods now = goodsNow();
    // With 900 coins before and 50 paid by the new start for an event, the purse holds 950, and
    // 950 - 50 is 900 again. Both a lost coin and a doubled one break this.
    for (const auto& [kind, count] : before)
      EXPECT_EQ(now.at(kind) - accounts.paidAnew[kind], count) << itemTypeName(kind);
  }
  void expectHealth() {
    for (const std::string& error : logged()) EXPECT_FALSE(isFault(error)) << error;
    std::set<std::type_index> open;
    for (const UIPopupBase* popup : popups()) {
      if (dynamic_cast<const CommonRewardController*>(popup)) continue;  // whoever buys there gets another
      // `insert` reports false for a type that is already in the set, so two open popups of one
      // class fail here.
      EXPECT_TRUE(open.insert(typeid(*popup)).second) << popup->object().name << " is another one of its kind";
    }
    for (const auto& [kind, count] : goodsNow()) EXPECT_GE(count, 0) << itemTypeName(kind);
  }
  void expectAWayOn() {
    EXPECT_TRUE(until(somethingAnswers, 20)) << "nothing can be tapped";
    EXPECT_TRUE(until([] { return !UIManager::Instance()->interactMask->isForbidTouch(); }, 20)) << "nothing may be";
  }

  void play(double minutes) {
    constexpr int Patience = 500;
    // Measured in real seconds, because `turnClock` moves the game's own time by up to weeks.
    const double end = gameClock().realSeconds() + 60 * minutes;
    std::string open;
    for (int deeds = 1, since = 0; !HasFailure() && gameClock().realSeconds() < end; ++deeds) {
      act();
      expectHealth();
      if (deeds % 25 == 0) expectAWayOn();
      const std::string now = whatIsOpen();
      if (now != open) diary.write("=> " + now);
      // `since` is the deed at which the open popups last changed, and it moves along while none
      // is open. If the same ones stay from deed 40 on, deed 539 still passes and deed 540 fails.
      if (now != open || popups().empty()) open = now, since = deeds;
      EXPECT_LT(deeds - since, Patience) << "there is no way out";
    }
    if (HasFailure()) ADD_FAILURE() << diary.text();
  }

  size_t framesToLook = 0;
};

TEST_P(ImpatientChild, FindsNoWayToBreakTheGame) {
  static constexpr int Levels[] = {1, 5, 17, 30, 60, 99}, Purses[] = {0, 900, 50000};
  // Days since 1970, which began on a Thursday: 20822 is 2974 weeks and 4 days, hence a Monday.
  // The start falls on any hour of the two weeks from there.
  constexpr int64_t AMonday = 20822, Hour = 3600000;
  startAgainAt((AMonday + int64_t(pick(14))) * TimeUtil::MILLISECS_PER_DAY + int64_t(pick(24)) * Hour);
  atLevel(oneOf(Levels));
  ProfileManager::Instance().addMoney(oneOf(Purses), "test", "", true, false);
  if (pick(2) == 0) ProfileManager::Instance().addUnlimitedEnergyTime(24 * 3600, true);
  ActivityManager::Instance().checkActivityExpired();  // as after a won level
  if (auto merge = MergeActivity::getActivity(); merge && pick(2) == 0) merge->model->isStart = true;
  // Comes after the purse is filled, so the starting money is not written to the diary as a
  // change.
  keepAccounts();
  diary.write(format("level {0}", ProfileManager::Instance().getCurLevel()));
  play(3);
}
// The end of the range is left out: eight children, with the seeds 1 to 8.
INSTANTIATE_TEST_SUITE_P(Children, ImpatientChild, testing::Range(1, 9));
