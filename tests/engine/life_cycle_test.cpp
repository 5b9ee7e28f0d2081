/*
 * Plays small object trees through their lives and compares what happens with an expected story:
 * component hooks, references bound by templates, and routines, tweens and timers that end with
 * their owners. Witness components write their hooks into one shared list, which takeStory()
 * empties as it hands it over, so an expectation covers what came since the last call. Some
 * changes act at once, others show after step() or runFor() has played frames on the stepped
 * clock. World, clock and log are shared between tests, so the fixture resets them first.
 */
#include <gtest/gtest.h>

#include "engine/frame/frame.h"
#include "engine/log/log.h"
#include "engine/object/template.h"
#include "engine/object/world.h"
#include "engine/time/clock.h"
#include "engine/time/routine.h"
#include "engine/time/timers.h"
#include "engine/time/tween.h"

namespace {

std::vector<std::string> story;

/// Writes down each hook that it is told.
class Witness : public Component {
 public:
  std::string title;
  Ref<Object> friendObject;
  std::vector<Ref<Witness>> others;

  template <class F>
  void fields(F& f) {
    f("title", title), f("friend", friendObject, Presence::WhenSet), f("others", others);
  }
  template <class F>
  void methods(F& f) {
    f("onPress", &Witness::onPress);
  }

  void created() override { tell("created"); }
  void enabled() override { tell("enabled"); }
  void start() override { tell("start"); }
  void update() override { tell("update"); }
  void disabled() override { tell("disabled"); }
  void destroyed() override { tell("destroyed"); }
  void focus(bool) override {
    tell("focus");
    // Ends the friend at once, not at the end of the frame as destroy() does, so that a listener
    // goes while the announcement is still under way.
    destroyNow(friendObject);
  }
  void onPress() { tell("pressed"); }

 private:
  // An untitled witness leaves a leading space, which NothingEscapesItsEnd expects.
  void tell(const std::string& what) { story.push_back(title + " " + what); }
};

struct LoggingSource : TemplateSource {
  std::shared_ptr<const void> asset(const char*, const std::string&) override { return nullptr; }
  void problem(const std::string& text) override { problems.push_back(text); }
  std::vector<std::string> problems;
};

std::vector<std::string> takeStory() { return std::exchange(story, {}); }
using Story = std::vector<std::string>;

class LifeCycle : public testing::Test {
 protected:
  void SetUp() override {
    componentClasses().add<Witness>("Witness");
    gameClock().setStepped(true);
    resetWorld();
    gameLog().keepLines(true);
    // Lines and hooks that resetWorld() may have caused are thrown away, so the reset has to come
    // before these two calls.
    gameLog().takeLines();
    takeStory();
  }
  void TearDown() override { gameLog().keepLines(false); }

  // The daughter starts inactive and the grandson has no Witness. Paths begin at the object with
  // the component; friend takes the object found, others take the Witness on it.
  std::shared_ptr<const Template> family() {
    return Template::read(parseJson(R"({"name": "mother", "Witness": {"title": "mother", "friend": "son/grandson",
      "others": ["son", "daughter"]}, "children": [
        {"name": "son", "Witness": {"title": "son"}, "children": [{"name": "grandson"}]},
        {"name": "daughter", "active": false, "Witness": {"title": "daughter"}}]})"),
                          source);
  }
  LoggingSource source;
};

TEST_F(LifeCycle, WhatATemplateDoesNotBindIsBoundByItsNameBeforeAnybodyTouchesIt) {
  auto made = Template::read(parseJson(R"({"name": "outer", "children": [
      {"name": "friend"}, {"name": "hidden", "active": false, "Witness": {}, "children": [
        {"name": "row", "children": [{"name": "friend", "tag": "below"}]}]},
      {"name": "lonely", "Witness": {"friend": null}, "children": [{"name": "friend"}]}]})"),
                             source);
  Object& outer = made->instantiate();
  // This object is inactive and has had no hook yet, so a set friend shows that binding belongs to
  // instantiate() and does not wait for activation.
  const Witness* hidden = outer.child(1)->get<Witness>();
  ASSERT_TRUE(hidden->friendObject);
  EXPECT_EQ(hidden->friendObject->tag, "below") << "a name outside is somebody else's";
  EXPECT_FALSE(outer.child(2)->get<Witness>()->friendObject) << "none is a choice, too";
}

TEST_F(LifeCycle, HooksComeInTheOrderThatCreatorsRelyOn) {
  Object& mother = family()->instantiate();
  EXPECT_TRUE(source.problems.empty());
  // Both created hooks come before the first enabled, so an enabled hook can rely on its active
  // family having been created. The inactive daughter stays silent.
  EXPECT_EQ(takeStory(), (Story{"mother created", "son created", "mother enabled", "son enabled"}));
  Witness* witness = mother.get<Witness>();
  EXPECT_EQ(witness->friendObject->name, "grandson");
  EXPECT_EQ(witness->others[1]->title, "daughter");

  step();
  EXPECT_EQ(takeStory(), (Story{"mother start", "son start", "mother update", "son update"}));

  mother.child(1)->setActive(true);
  EXPECT_EQ(takeStory(), (Story{"daughter created", "daughter enabled"}));
  mother.setActive(false);
  EXPECT_EQ(takeStory(), (Story{"mother disabled", "son disabled", "daughter disabled"}));
  step();
  EXPECT_EQ(takeStory(), Story{});

  Ref<Object> son = mother.child(0), motherHandle = &mother;
  destroy(&mother);
  EXPECT_TRUE(motherHandle);
  son->setParent(nullptr);  // moved out in the same frame, it lives
  step();
  EXPECT_FALSE(motherHandle);
  EXPECT_TRUE(son);
  // The son has started before and gets no second start. Mother and daughter were disabled
  // already, so they go straight to destroyed.
  EXPECT_EQ(takeStory(), (Story{"son enabled", "son update", "mother destroyed", "daughter destroyed"}));
  EXPECT_THROW(motherHandle->name.size(), ReferenceToNone);
}

TEST_F(LifeCycle, WhoeverEndsWhileOthersHearOfTheFocusHearsNothingMore) {
  Object& mother = family()->instantiate();
  // Replaces the grandson by the son, who has a Witness and would otherwise hear of the focus
  // after her.
  mother.get<Witness>()->friendObject = mother.child(0);
  takeStory();
  world().announceFocus(false);
  EXPECT_EQ(takeStory(), (Story{"mother focus", "son disabled", "son destroyed"}));
}

/// Gives its object away and leaves new things behind when it ends, as what belongs to a pool might.
class Escapist : public Component {
 public:
  void destroyed() override {
    world().create("late child", &object());
    object().add<Witness>();
    object().setParent(nullptr);
  }
};

TEST_F(LifeCycle, NothingEscapesItsEnd) {
  const size_t before = world().countObjects();
  Object& parent = world().create("parent");
  world().create("child", &parent).add<Escapist>();
  destroy(&parent);
  step();
  EXPECT_EQ(world().countObjects(), before);
  EXPECT_TRUE(world().root().children().empty());
  // The late Witness is created and enabled in the middle of its object's end, yet still gets the
  // matching disabled and destroyed, without a start or update.
  EXPECT_EQ(takeStory(), (Story{" created", " enabled", " disabled", " destroyed"}));
  step();
  EXPECT_EQ(takeStory(), Story{}) << "it goes on without its object";
}

TEST_F(LifeCycle, BrokenTemplatesAreNamedAndSkipped) {
  auto broken = Template::read(parseJson(R"({"name": "a", "Wittness": {}, "colour": 1,
      "Witness": {"titel": "x", "friend": "b/c", "others": ["d"]}, "children": [{"name": "d"}]})"),
                               source);
  // Nothing exists at b/c, while d exists but carries no Witness, hence two different messages.
  EXPECT_EQ(source.problems,
            (Story{"a: unknown class Wittness", "a: unknown member colour", "a.friend: no object at b/c",
                   "a.others: no such component at d", "a: unknown field titel"}));
  EXPECT_EQ(broken->instantiate().child(0)->name, "d");
}

TEST_F(LifeCycle, HandlesMeanTheNearestObjectOfTheirPath) {
  Object& outer = Template::read(parseJson(R"({"name": "outer", "Witness": {"friend": "label"}, "children": [
      {"name": "inner", "Witness": {"friend": "label", "others": ["../no", "inner"]}, "children": [{"name": "label"}]},
      {"name": "label"}]})"),
                                 source)
                      ->instantiate();
  Object* inner = outer.find("inner");
  // Two objects are called label. The outer handle takes its direct child, not the one inside
  // inner.
  EXPECT_EQ(outer.get<Witness>()->friendObject.get(), outer.find("label"));
  EXPECT_EQ(inner->get<Witness>()->friendObject.get(), inner->find("label"));
  // An object may name itself, and a path that fails leaves no empty slot: two paths give a list
  // of one.
  EXPECT_EQ(inner->get<Witness>()->others, std::vector{Ref(inner->get<Witness>())});
  EXPECT_EQ(source.problems, Story{"inner.others: no object at ../no"});
}

TEST_F(LifeCycle, MethodsAreFoundUpwardsByTheirNames) {
  Object& mother = family()->instantiate();
  // The grandson has no Witness, so the search climbs to the son and stops there, before it gets
  // to the mother.
  findMethodUpwards(*mother.find("son/grandson"), "Witness.onPress")("");
  EXPECT_EQ(story.back(), "son pressed");
  EXPECT_FALSE(findMethodUpwards(mother, "Witness.onNothing"));
}

// The coroutine keeps copies of its parameters, but told is a pointer, so the list has to outlive
// the routine.
Routine tellSteps(std::vector<std::string>* told, Ref<Object> moved) {
  told->push_back("begun");
  co_await seconds(0.5);
  told->push_back("after half a second");
  co_await moveLocal(moved, {1, 0, 0}, 0.5);
  told->push_back("moved");
}

Routine tellAll(std::vector<std::string>* told, Ref<Object> moved) {
  co_await tellSteps(told, moved);
  co_await nextFrame();
  told->push_back("over");
}

TEST_F(LifeCycle, RoutinesTellAStoryAndEndWithTheirOwner) {
  std::vector<std::string> told;
  Object& moved = world().create("moved");
  Object& owner = world().create("owner");
  run(&moved, tellAll(&told, &moved));
  auto second = run(&owner, tellAll(&told, &moved));
  EXPECT_EQ(told, (Story{"begun", "begun"}));
  step(2);
  // Two frames are far less than half a second, so the second routine ends in its first wait. The
  // first belongs to moved and goes on.
  destroy(&owner);
  runFor(0.6);
  EXPECT_FALSE(second.isRunning());
  EXPECT_EQ(told, (Story{"begun", "begun", "after half a second"}));
  runFor(0.6);
  EXPECT_EQ(told.back(), "over");
  EXPECT_FLOAT_EQ(moved.localPosition().x, 1);
  EXPECT_EQ(countRoutines(), 0u);
}

TEST_F(LifeCycle, SequencesLoseNoTimeAndReleaseWhateverHappens) {
  Object& moved = world().create("moved");
  std::vector<std::string> told;
  auto tell = [&](std::string what) { return [&told, what] { told.push_back(what); }; };
  auto build = [&](Ref<Referable> owner) {
    Sequence s = sequence(owner);
    // The scaling is joined to the move and lies within it, so it adds no length: 0.1 for the
    // move, 0.1 of waiting and 0.1 for the way back make 0.3 seconds.
    s.append(moveLocal(&moved, {10, 0, 0}, 0.1).ease(linear)).join(scale(&moved, 2, 0.05)).call(tell("there"));
    s.wait(0.1).append(moveLocalX(&moved, 0, 0.1).ease(linear)).onComplete(tell("back")).onEnd(tell("released"));
    return s;
  };
  Sequence whole = build(&moved);
  EXPECT_NEAR(whole.length(), 0.3, 1e-9);
  // A frame lasts a sixtieth of a second, so three make 0.05: half of the move to 10, and the
  // whole scaling.
  step(3);
  EXPECT_NEAR(moved.localPosition().x, 5, 1e-4);
  EXPECT_EQ(moved.localScale().x, 2);
  step(15);
  EXPECT_EQ(told, (Story{"there", "back", "released"}));
  EXPECT_EQ(moved.localPosition().x, 0);

  told.clear();
  build(&moved).kill();
  EXPECT_EQ(told, Story{"released"});
  Object& owner = world().create("owner");
  // Nobody holds the returned sequence, and it runs all the same. Its owner ends after 0.05
  // seconds, before "there" is due at 0.1.
  build(&owner);
  step(3);
  destroy(&owner);
  step(3);
  EXPECT_EQ(told, (Story{"released", "released"}));

  told.clear();
  // The callback holds a copy of this pointer. A count back at 1 shows that resetWorld() dropped
  // the callback without calling it.
  auto held = std::make_shared<bool>();
  build(&moved).onEnd([&told, held] { told.push_back("in a world that is gone"); });
  resetWorld();
  EXPECT_EQ(told, Story{});
  EXPECT_EQ(held.use_count(), 1);
  EXPECT_EQ(countTweens(), 0u);
}

TEST_F(LifeCycle, SequencesWaitRepeatAndOutliveTheirInnerOnes) {
  std::vector<std::string> told;
  auto tell = [&](std::string what) { return [&told, what] { told.push_back(what); }; };
  Object& moved = world().create("moved");
  Object& owner = world().create("owner");
  Sequence inner = sequence(&owner).wait(0.1).call(tell("inner"));
  // The delay passes once, before the first run, and a run takes 0.2 seconds. So "moved" is due at
  // 0.6, 0.8 and 1.0 seconds, "inner" at 0.7 and 0.9.
  Sequence outer = sequence().delay(0.5).append(moveLocalX(&moved, 1, 0.1).onComplete(tell("moved"))).append(inner);
  outer.loops(3).onComplete(tell("over"));
  runFor(0.45);
  EXPECT_EQ(moved.localPosition().x, 0);
  runFor(0.5);
  EXPECT_EQ(told, (Story{"moved", "inner", "moved", "inner"}));
  destroy(&owner);  // its part of the third run only passes
  runFor(0.3);
  EXPECT_EQ(told, (Story{"moved", "inner", "moved", "inner", "moved", "over"}));
}

TEST_F(LifeCycle, TimersCountFromTheNextFrameAndKeepTheirPhase) {
  int once = 0, often = 0, orphaned = 0;
  Object& owner = world().create("owner");
  after(0, [&] { ++once; });
  EXPECT_EQ(once, 0);
  every(&owner, 0.1, [&] { ++often; });
  // Counts before it throws, so a count of 10 shows that a failing callback keeps its timer.
  every(&owner, 0.1, [&]() -> void { ++orphaned, throw std::runtime_error("a listener fails"); });
  step();
  EXPECT_EQ(once, 1);
  runFor(1);
  EXPECT_EQ(often, 10);
  EXPECT_EQ(orphaned, 10);
  owner.setActive(false);  // timers outlive a pause of their owner, not its end
  runFor(0.1);
  EXPECT_EQ(often, 11);
  destroy(&owner);
  runFor(1);
  EXPECT_EQ(often, 11);
  EXPECT_EQ(timers().count(), 0u);
}

TEST_F(LifeCycle, PlacesFollowTheTree) {
  Object& outer = world().create("outer");
  Object& inner = world().create("inner", &outer);
  outer.setLocalPosition({1, 2, 3});
  outer.setLocalAngles({0, 90, 0});
  outer.setLocalScale(2);
  inner.setLocalPosition({0, 0, 1});
  // The inner offset of 1 along z doubles with the scale and is turned onto x by the 90 degrees
  // about y: (1, 2, 3) + (2, 0, 0) = (3, 2, 3).
  EXPECT_NEAR(glm::distance(inner.position(), glm::vec3(3, 2, 3)), 0, 1e-5);
  inner.setParent(nullptr);
  EXPECT_NEAR(glm::distance(inner.position(), glm::vec3(3, 2, 3)), 0, 1e-5);
  EXPECT_NEAR(inner.localScale().x, 2, 1e-5);
  // With 90 degrees about x, turns about the other two axes can no longer be told apart, so
  // rotations are compared and not angles.
  for (glm::vec3 angles : {glm::vec3(30, -40, 50), glm::vec3(90, 20, 0), glm::vec3(0, 180, 0)}) {
    inner.setLocalAngles(angles);
    glm::quat before = inner.localRotation();
    inner.setLocalRotation(before);
    inner.setLocalAngles(inner.localAngles());
    // A quaternion and its negative are the same rotation, hence the absolute value.
    EXPECT_NEAR(std::abs(glm::dot(before, inner.localRotation())), 1, 1e-4);
  }
}

TEST_F(LifeCycle, AnErrorSaysWhoMadeItAndSaysItOnce) {
  struct Thrower : Component {
    void update() override { throw std::runtime_error("broken"); }
  };
  Object& box = world().create("box 3");
  box.add<Thrower>();
  every(&box, 0.02, [] { throw std::runtime_error("late"); });
  // Update throws in each of the ten frames and the timer several times, yet either source may log
  // one line only.
  step(10);
  std::vector<std::string> texts;
  for (const LogLine& line : gameLog().takeLines()) texts.push_back(line.text);
  ASSERT_EQ(texts.size(), 2u);
  EXPECT_TRUE(texts[0].ends_with("Thrower.update of box 3: broken")) << texts[0];
  EXPECT_EQ(texts[1], "timer of box 3: late");
}

}  // namespace
