/*
 * Gives tests a small content folder that builds without complaint, together with the means to
 * change it and build it again. SetUp() installs the cipher settings and writes the sources,
 * write() adds or replaces a file, and build() turns them into bundles that output() finds.
 * Nothing is built until a test asks for it. The folder lies below the data folder, so it goes
 * with whatever else the test has stored.
 */
#pragma once

#include <filesystem>
#include <fstream>

#include "assets/encrypt_util.h"
#include "engine/ciphers/ciphers.h"
#include "engine/files/files.h"
#include "packer/content_build.h"
#include "packer/table_checks.h"
#include "test_world.h"

/// A content folder with one small thing of every kind, and its build.
class SmallContent : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    const CipherSettings open{"a key of 16 text", "", "0123456789abcdef"};
    // The blob is made with the same key and vector that are set beside it, which is how
    // decipher() gets the content key back out of it.
    EncryptUtil::setSettings({open.key, EncryptUtil::Encrypt("content key", open.key, open.vector), open.vector});
    // The popup ties the other files together: it names the clips, the star, the font and the
    // badge. Rename one of them and each build() that expects no problems fails.
    write("ui/try/Popup.json",
          R"({"name": "Popup", "size": [300, 200], "Animator": {"set": "moves", "entry": "open", "awaited": ["No"]},
      "children": [
        {"name": "back", "size": [200, 100], "Image": {"sprite": "try/star", "hits": true}, "Button": {}},
        {"name": "word", "size": [200, 60], "Label": {"text": "Well done, 12!", "font": "small", "size": 30}},
        {"name": "sparks", "Particles": {"sprites": ["try/star"],
                                         "look": {"burst": 5, "rate": 30, "duration": 1, "trail": 2}}},
        {"template": "try/Badge", "name": "badge", "with": {"inner": {"size": [9, 9]}}}]})");
    write("ui/try/Badge.json",
          R"({"size": [50, 50], "children": [{"name": "inner", "Image": {"sprite": "try/star"}}]})");
    // Tracks find their objects by name, so "back" and "word" must stay in the popup. Opening
    // leads on to "idle", which loops and raises the event "No" that the popup awaits.
    write("ui/try/moves.clips.json", R"({
      "open": {"length": 0.3, "tracks": {"back.scale": [[0, 0.5], [0.2, 1.1, "backOut"], [0.3, 1]]}, "next": "idle"},
      "idle": {"length": 0.2, "loop": true, "tracks": {"word.rotation": [[0, 0], [0.2, 90]]}, "events": [[0.1, "No"]]}})");
    write("ui/try/star.svg",
          R"(<art width="20" height="16" border="4" bleed="2"><star x="10" y="8" radius="7"/></art>)");
    write("ui/try/rise.curve.json", R"({"keys": [{"time": 0, "value": 0}, {"time": 1, "value": 1}]})");
    write("screw_common/Plate.json", R"({"MeshRenderer": {"mesh": "plate", "materials": ["gold"]}})");
    write("screw_common/plate.mesh.json", R"({"solids": [{"shape": "box", "size": [1, 1, 0.2]}]})");
    write("screw_common/gold.material.json", R"({"numbers": {"_Outline": 1}, "colours": {"_Color": "#ffcc00"}})");
    write("audios/instruments.json", "{}");
    write("audios/all.json", R"({"tick": {"layers": [{"notes": "C5", "decay": 0.02}]}})");
    write("fonts/small.json", R"({"faces": [{"file": "quicksand/Quicksand-Bold.ttf"}]})");
    write("config/names.json", R"([{"id": 1, "name": "Ada"}])");
  }

  // The path counts from the content folder, not from the test's own.
  void write(const std::string& file, const std::string& text) { writeFile(folder / "content" / file, text); }
  std::string output(const std::string& file) const { return folder / "output" / file; }

  /// What the build complains about; none when everything stands.
  std::vector<std::string> build() {
    ContentBuild build(folder / "content", folder / "output");
    // Levels are not really built here: the bytes of the source go into the bundle as they are,
    // under the name of the file, so levels/Cat.json becomes the template Cat.
    build.buildLevel = [](const ContentFile& level, BundleWriter& writer, std::vector<std::string>&) {
      writer.add("template", std::filesystem::path(level.path).stem(), level.bytes);
    };
    std::vector<std::string> problems;
    bool whole = build.run(problems);
    // The build's own verdict has to agree with its list: true exactly when nothing was added.
    EXPECT_EQ(whole, problems.empty());
    // Kept for the tests, since the build itself ends with this call. It counts the last run and
    // not all of them.
    builtBundles = build.builtBundles();
    return problems;
  }

  // Undoes both layers: the settings' key opens the blob, and what was in it opens the bundle.
  std::string decipher(const std::string& bytes) const {
    const CipherSettings& settings = EncryptUtil::settings();
    return EncryptUtil::DecryptBytes(bytes, EncryptUtil::Decrypt(settings.keyBlob, settings.key));
  }

  // Set when the fixture is made, before SetUp(), so the data folder has to be chosen by then.
  const std::filesystem::path folder = dataFolder() + "/small_content";
  int builtBundles = 0;
};
