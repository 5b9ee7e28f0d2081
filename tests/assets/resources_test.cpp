#include "assets/level_tables.h"
#include "assets/res_manager.h"
#include "test_world.h"

namespace {

class Resources : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    ResUtil::SetDataPath(PACKED_CONTENT);
  }
};

TEST_F(Resources, ABundleStaysAsLongAsAPopupNeedsIt) {
  auto manager = ResManager::Instance();
  ResLoader first = manager->LoadUI("UI/Common/PopupMask"), second = manager->LoadUI("UI/Common/PopupMask");
  ASSERT_TRUE(first.PrefabObj);
  EXPECT_EQ(first.PrefabObj, second.PrefabObj);
  EXPECT_EQ(manager->countReferences(first.AssetName), 2);
  manager->UnloadAssetBundle(first.AssetName);
  EXPECT_EQ(manager->countReferences(first.AssetName), 1);
  manager->UnloadAssetBundle(second.AssetName);
  manager->UnloadAssetBundle(second.AssetName);
  EXPECT_EQ(manager->countReferences(first.AssetName), 0);
}

TEST_F(Resources, WhatIsNotThereIsAnsweredWithNoneOnALaterFrame) {
  auto manager = ResManager::Instance();
  int answers = 0;
  auto none = [&](const auto& found) {
    ++answers;
    EXPECT_FALSE(found);
  };
  manager->LoadScrewCommonPrefabAsync("Nothing", none);
  manager->LoadPrefabAsync("nowhere", "UI/nowhere.ab", "Nothing", none);
  manager->LoadABAsync("UI/nowhere.ab", none);
  TableLevelItem level;
  level.prefabName = "Nothing";
  manager->LoadLevelPrefabAsync(level, none);
  EXPECT_EQ(answers, 0);
  step(2);
  EXPECT_EQ(answers, 4);
  EXPECT_FALSE(manager->LoadUI("UI/Common/Nothing").PrefabObj);
  EXPECT_TRUE(manager->LoadJsonConfig("nothing").is_discarded());
  EXPECT_FALSE(logged().empty());
}

}  // namespace
