#include "game/damaged_content.h"

#include "engine/ciphers/ciphers.h"
#include "game/game_world.h"

namespace {

using DamagedContent = GameWorld;

TEST_F(DamagedContent, TellsThePlayerWhichFileItIsAndEndsTheGameInOrder) {
  namespace files = std::filesystem;
  const files::path folder = files::temp_directory_path() / ("damaged_content_" + makeUuid());
  scriptSystemScreens([&](const std::string& name) { return name == "consent" ? "accept" : "0"; });
  for (const char* damaged :
       {"UI/common_atlas.ab", "UI/home.ab", "UI/game.ab", "Config/configs.ab", "Screw/screw_common.ab"}) {
    SCOPED_TRACE(damaged);
    quitNow();
    files::remove_all(folder);
    files::create_directories(folder);
    for (const auto& entry : files::directory_iterator(PACKED_CONTENT)) {
      const files::path own = folder / entry.path().filename();
      if (files::path(damaged).parent_path() != entry.path().filename()) {
        files::create_symlink(entry.path(), own);
        continue;
      }
      files::create_directory(own);
      for (const auto& file : files::directory_iterator(entry))
        files::create_symlink(file, own / file.path().filename());
    }
    std::string bytes = readFile(std::string(PACKED_CONTENT) + "/" + damaged).value();
    if (std::string_view(damaged).ends_with("atlas.ab"))
      bytes[100] ^= 1;  // a damaged picture alone would just be missing
    for (size_t place = bytes.size() / 400; place < bytes.size(); place += bytes.size() / 400) bytes[place] ^= 0x55;
    files::remove(folder / damaged);
    ASSERT_TRUE(writeFile(folder / damaged, bytes));

    startGame(folder);
    EXPECT_TRUE(until([] { return isQuitRequested(); }, 10));
    EXPECT_NE(contentDamage().find(damaged), std::string::npos) << contentDamage();
  }
  quitNow();
  files::remove_all(folder);
}

}  // namespace
