#include "test_world.h"
#include "zorbel/ads/ad_block_helper.h"

using Zorbel::Ads::Core::AdBlockHelper;

TEST_F(TestWorld, SomeAdsDoNotRunOnSomeDevices) {
  std::string models;
  deviceProfile().model = "Slow One";
  deviceProfile().memory = 2048;
  EXPECT_FALSE(AdBlockHelper::IsAdTypeBlocked("admob", "banner"));
  AdBlockHelper::Init([&] { return models; },
                      [] {
                        return R"({"AppLovin": {"inter": {"all": ["x-9", "0-2048"]}},
                                   "PlayGap": {"all": ["0-2047", "2048", "2049-9999"]},
                                   "AdMob": {"rewarded": {"rewarded_2": ["1024 - 4096"]}}})";
                      });
  EXPECT_FALSE(AdBlockHelper::IsAdTypeBlocked("admob", "banner")) << "the document has not come yet";
  models =
      R"({"Admob": {"banner": "Other, Slow One ,"}, "AudioMob": {"all": "Slow One"}, "Odeeo": {"all": "slow one"}})";
  struct Case {
    const char *network, *type;
    int index;
    bool isBlocked;
  };
  for (const Case& test :
       {Case{"AdMob", "banner", 0, true}, Case{"admob", "inter", 0, false}, Case{"audiomob", "rewarded", 0, true},
        Case{"odeeo", "banner", 0, false}, Case{"applovin", "inter", 0, true}, Case{"applovin", "rewarded", 0, false},
        Case{"playgap", "inter", 0, false}, Case{"admob", "rewarded", 2, true}, Case{"admob", "rewarded", 1, false},
        Case{"admob", "rewarded", 0, false}, Case{"unknown", "all", 0, false}}) {
    EXPECT_EQ(AdBlockHelper::IsAdTypeBlocked(test.network, test.type, test.index), test.isBlocked)
        << test.network << " " << test.type << " " << test.index;
  }
  AdBlockHelper::Init([] { return "no JSON"; }, [] { return "[]"; });
  resetWorld();
  AdBlockHelper::Init([] { return "no JSON"; }, [] { return "[]"; });
  EXPECT_FALSE(AdBlockHelper::IsAdTypeBlocked("admob", "banner")) << "what can't be read blocks nothing";
}
