/*
 * Damages built bundles in random ways and checks that reading and using them ends in an empty
 * answer, not in a crash. SetUp() builds the small content once for each test and keeps the bytes
 * of its bundles; damage() spoils a copy, either of a whole bundle or of a single asset that is
 * then packed anew. The first way meets the checks of the bundle itself, the second gets past them
 * and reaches the readers of the assets. The log counts too, because damage has to be told once
 * and not again.
 */
#include <cstring>
#include <random>

#include "engine/canvas/canvas.h"
#include "engine/data/bytes.h"
#include "engine/drawing/camera.h"
#include "engine/sound/audio.h"
#include "engine/text/font.h"
#include "small_content.h"

namespace {

constexpr const char* Bundles[] = {"UI/try.ab", "UI/font.ab", "Audios/audios.ab", "Config/configs.ab",
                                   "Screw/screw_common.ab"};

constexpr int Rounds = 60;  // raise it to search for longer

// The generator starts from a fixed seed, so each run meets the same damage and a failure can be
// repeated. Another call of random() in between changes what comes after it.
class DamagedBundle : public SmallContent {
 protected:
  void SetUp() override {
    SmallContent::SetUp();
    ASSERT_EQ(build(), std::vector<std::string>());
    for (const char* file : Bundles) {
      std::string bytes = readFile(output(file)).value();
      // Screw bundles are deciphered first, so that the damage falls on the bundle and not on its
      // cipher.
      whole[file] = std::string_view(file).starts_with("Screw/") ? decipher(bytes) : bytes;
    }
  }

  /// Cut short, some bytes flipped, or a stretch lost.
  std::string damage(std::string bytes) {
    // Takes the size at the time of the call and needs at least one byte, hence the early return
    // for empty input below.
    auto place = [&] { return random() % bytes.size(); };
    if (bytes.empty()) return bytes;
    switch (random() % 3) {
      case 0:
        bytes.resize(place());
        break;
      case 1:
        // The mask runs from 1 to 255 and is never 0, so a single flip does change its byte. Two
        // flips of the same place can still undo each other.
        for (size_t i = 0, count = 1 + random() % 4; i < count; ++i) bytes[place()] ^= char(1 + random() % 255);
        break;
      default:
        // Near the end fewer bytes are left than asked for; erase() then stops at the end.
        bytes.erase(place(), 1 + random() % 16);
    }
    return bytes;
  }

  /// Does with an asset what a running game would.
  void use(Bundle& bundle, const std::string& kind, const std::string& name) {
    if (kind == "sound") {
      if (auto sound = bundle.find<Sound>(name)) audio().play(sound, {});
    } else if (kind == "font") {
      if (auto font = bundle.find<Font>(name)) setDefaultFont(font);
    } else if (kind == "template") {
      // Needs the canvas to exist, since what is made is hung below it.
      if (auto made = bundle.find<Template>(name)) made->instantiate(canvas.get());
    } else {
      bundle.findAny(kind, name);
    }
  }

  std::map<std::string, std::string> whole;
  std::mt19937 random{20};
  Ref<Object> canvas;
};

TEST_F(DamagedBundle, AnswersWithNoneAndOneLineForWhatIsDamaged) {
  for (const auto& [file, bytes] : whole) {
    for (int round = 0; round < Rounds; ++round) {
      std::string damaged = damage(bytes);
      // Damage that cancelled itself out would leave a good bundle and prove nothing.
      if (damaged == bytes) continue;
      // Taking the log empties it, so the counts below belong to this round alone.
      logged();
      auto bundle = Bundle::read(damaged, file);
      if (!bundle) {
        EXPECT_EQ(logged().size(), 1u) << file;
        continue;
      }
      size_t missing = 0;
      for (const auto& [kind, name] : bundle->list()) {
        if (kind == "template") continue;  // lacks what it names, and says so itself
        // One asset that can't be read may cost one line, so the lines are compared with the
        // number of failed lookups.
        missing += !bundle->findAny(kind, name);
        bundle->findAny(kind, name);  // asked again it says nothing new
      }
      EXPECT_EQ(logged().size(), missing) << file;
    }
  }
  EXPECT_EQ(Bundle::read("", "empty"), nullptr);
  EXPECT_EQ(Bundle::open(output("UI/nowhere.ab")), nullptr);
  EXPECT_EQ(logged().size(), 2u);
}

TEST_F(DamagedBundle, ThatUnpacksToMoreThanADeviceHoldsIsRefused) {
  BundleWriter writer;
  writer.add("text", "small", "");
  std::string bytes = writer.write();
  // The index begins after 24 bytes. Its size stands at byte 8, its fingerprint at byte 16, and
  // its last eight bytes tell how much the content unpacks to.
  constexpr size_t Head = 24;
  uint64_t indexSize = 0;
  std::memcpy(&indexSize, &bytes[8], sizeof indexSize);
  for (uint64_t claimed : {uint64_t(1) << 31, ~uint64_t(0)}) {
    std::memcpy(&bytes[Head + indexSize - sizeof claimed], &claimed, sizeof claimed);
    // Without a new fingerprint the changed index would be refused for that, and the claimed size
    // would never be looked at.
    const uint64_t print = fingerprint(std::string_view(bytes).substr(Head, indexSize));
    std::memcpy(&bytes[16], &print, sizeof print);
    EXPECT_EQ(Bundle::read(bytes, "bomb"), nullptr);
    EXPECT_EQ(logged(),
              std::vector<std::string>{"Bundle bomb can't be read: it unpacks to more than a device can hold"});
  }
}

/// A damaged asset may have opened another bundle before it gives up.
TEST_F(DamagedBundle, IsPassedOnTheWayToOneThatOpensMeanwhile) {
  auto holding = [](const char* bytes) {
    BundleWriter writer;
    writer.add("word", "greeting", bytes);
    return Bundle::read(writer.write(), "words");
  };
  std::shared_ptr<Bundle> next;
  // On the damaged word the reader opens a second bundle while the search through the open ones is
  // still under way, then gives up. The search has to go on and find the greeting in the newcomer.
  addAssetReader("word", [&](std::string_view bytes, Bundle&) -> std::shared_ptr<const void> {
    if (bytes == "whole") return std::make_shared<std::string>("hello");
    next = holding("whole");
    return nullptr;
  });
  const auto first = holding("damaged");
  EXPECT_TRUE(resolveAsset(nullptr, "word", "greeting"));
  // The reader refers to locals of this test, so it must not stay behind when they are gone.
  addAssetReader("word", nullptr);
}

/// Content can also be wrong from the start, with a fingerprint that fits.
TEST_F(DamagedBundle, WrongContentThatLooksWholeDoesNoHarm) {
  for (const auto& [file, bytes] : whole) {
    auto good = Bundle::read(bytes, file);
    for (const auto& [kind, name] : good->list()) {
      for (int round = 0; round < Rounds; ++round) {
        BundleWriter writer;
        for (const auto& [otherKind, other] : good->list()) {
          std::string packed = good->bytesOf(otherKind, other);
          writer.add(otherKind, other, otherKind == kind && other == name ? damage(packed) : packed);
        }
        // A fresh world and canvas for each round, so that what a damaged template left behind
        // can't disturb the next.
        resetWorld();
        world().create("camera").add<Camera>();
        canvas = &world().create("canvas");
        canvas->add<Canvas>();
        auto bundle = Bundle::read(writer.write(), file);
        for (const auto& [usedKind, used] : bundle->list()) use(*bundle, usedKind, used);
        step(3);
      }
    }
  }
  // The default font outlives the test, and by now it may be one of the damaged ones.
  setDefaultFont(nullptr);
}

}  // namespace
