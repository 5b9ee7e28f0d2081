/*
 * Checks how ResManager loads and releases bundles and the assets in them, using the packed
 * content that the fixture points to. Loading raises the reference count of a bundle and unloading
 * lowers it, while a manifest tells which other bundles must come along. The manager is shared, so
 * what a test loads earlier affects what it finds later.
 */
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

// Two loads of one popup share a prefab but count twice, so each needs its own unload. The third
// unload shows that the count stops at 0.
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

// The asynchronous loaders never answer within the call itself: the count is still 0 before
// step(2) and 4 after it. The callback refers to locals, so the frames must run before the test
// ends.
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

TEST_F(Resources, ABundleBringsWhatItNeedsAndGivesItBack) {
  auto manager = ResManager::Instance();
  // With false the manifest is only looked up, so this check has to come before the call with
  // true, which reads it.
  EXPECT_EQ(manager->GetOrLoadBundleManifest("UI/home.ab", false), nullptr) << "nobody has read it yet";
  const ResManager::Manifest* manifest = manager->GetOrLoadBundleManifest("UI/home.ab", true);
  ASSERT_TRUE(manifest && manifest->contains("UI/home.ab"));
  const std::vector<std::string> needs = manifest->at("UI/home.ab");
  ASSERT_FALSE(needs.empty());
  // Loading the bundle a second time raises its own count to 2 but leaves those it needs at 1.
  // They are given back only when its last reference goes.
  for (int times : {1, 2}) {
    ASSERT_TRUE(manager->LoadAssetsFromAB("UI/home.ab", true));
    EXPECT_EQ(manager->countReferences("UI/home.ab"), times);
    for (const std::string& other : needs) EXPECT_EQ(manager->countReferences(other), 1) << other;
  }
  manager->UnloadAssetBundle("UI/home.ab");
  EXPECT_EQ(manager->countReferences(needs.front()), 1);
  manager->UnloadAssetBundle("UI/home.ab");
  for (const std::string& other : needs) EXPECT_EQ(manager->countReferences(other), 0) << other;
}

// Both folders have a RewardCell, and the one of the pass is opened first, so a search by the bare
// name could find the wrong one.
TEST_F(Resources, ANamedAssetIsTheOneOfItsFolderWhateverElseIsOpen) {
  auto manager = ResManager::Instance();
  auto ofThePass = manager->LoadScenePrefab("PassActivity", "RewardCell");
  auto ofTheBoard = resolveAsset(nullptr, AssetKind<Template>::name, "mergeboard/RewardCell");
  EXPECT_NE(ofTheBoard, ofThePass);
  EXPECT_EQ(ofTheBoard, manager->LoadScenePrefab("MergeBoard", "RewardCell"));
}

TEST_F(Resources, GivesPicturesAloneAndForgetsWhatNobodyHolds) {
  auto manager = ResManager::Instance();
  auto image = manager->LoadImage("UI/common_atlas.ab", "badge_green");
  ASSERT_TRUE(image);
  EXPECT_GT(image->width(), 60);
  EXPECT_FALSE(manager->LoadImage("UI/common_atlas.ab", "nothing"));

  // The weak pointer holds nothing itself, so it shows whether anyone else still keeps the prefab.
  // After the cleanup it has expired, while the reward item held by the test is still the one
  // given out.
  std::weak_ptr<const Template> unused = manager->LoadScenePrefab("Common", "PopupMask");
  auto held = manager->GetRewardItemPrefab("RewardItem");
  EXPECT_FALSE(unused.expired()) << "its bundle keeps it";
  ResManager::UnloadUnusedAssets();
  EXPECT_TRUE(unused.expired());
  EXPECT_EQ(manager->GetRewardItemPrefab("RewardItem"), held);
}

}  // namespace
