/*
 * Checks which ads AdBlockHelper withholds from a device, judged by its model and its memory, and
 * that a device is reported a single time. A test sets the device profile, hands Init two
 * suppliers of JSON, one for models and one for memory, and a callback for reports, and then asks
 * by network, ad type and index.
 */
#include "test_world.h"
#include "zorbel/ads/ad_block_helper.h"

using Zorbel::Ads::Core::AdBlockHelper;

TEST_F(TestWorld, SomeAdsDoNotRunOnSomeDevices) {
  std::string models;
  deviceProfile().model = "Slow One";
  deviceProfile().memory = 2048;
  EXPECT_FALSE(AdBlockHelper::IsAdTypeBlocked("admob", "banner"));
  // The supplier refers to models, which is still empty here, so the text assigned further down
  // has to take effect without a second Init.
  AdBlockHelper::Init([&] { return models; },
                      [] {
                        // Ranges include both ends: 0-2048 blocks this device with its 2048, and
                        // the unreadable x-9 before it does no harm. A single number is no range,
                        // so PlayGap stays allowed. Blanks around the dash are accepted.
                        return R"({"AppLovin": {"inter": {"all": ["x-9", "0-2048"]}},
                                   "PlayGap": {"all": ["0-2047", "2048", "2049-9999"]},
                                   "AdMob": {"rewarded": {"rewarded_2": ["1024 - 4096"]}}})";
                      },
                      {});
  EXPECT_FALSE(AdBlockHelper::IsAdTypeBlocked("admob", "banner")) << "the document has not come yet";
  // Networks match in any case and models are trimmed at the commas, but the case of a model
  // counts: slow one does not block Slow One.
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
  resetWorld();
  AdBlockHelper::Init([] { return "no JSON"; }, [] { return R"({"AdMob": {"all": ["0-9999"]}})"; }, {});
  EXPECT_FALSE(AdBlockHelper::IsAdTypeBlocked("admob", "banner")) << "who can't read everything blocks nothing";
}

TEST_F(TestWorld, TheExamplesOfBlockedAdsCanBeRead) {
  deviceProfile().model = "Model Two";
  deviceProfile().memory = 3050;
  AdBlockHelper::Init([] { return AdBlockHelper::BLOCK_DEVICE_LIST_JSON; },
                      [] { return AdBlockHelper::BLOCK_RAM_LIST_JSON; }, {});
  EXPECT_TRUE(AdBlockHelper::IsAdTypeBlocked("admob", "banner"));
  EXPECT_TRUE(AdBlockHelper::IsAdTypeBlocked("admob", "rewarded", 2));
  EXPECT_FALSE(AdBlockHelper::IsAdTypeBlocked("admob", "rewarded", 1));
}

TEST_F(TestWorld, ADeviceIsReportedOnceAnInstall) {
  std::vector<AnalyticsParameters> sent;
  // resetWorld between the two reports plays a new start, after which the device must not be sent
  // again.
  auto report = [&] {
    AdBlockHelper::Init([] { return ""; }, [] { return ""; },
                        [&](const std::string&, const AnalyticsParameters& device) { sent.push_back(device); });
    AdBlockHelper::LogDeviceModelIfNotLoggedBefore();
    resetWorld();
  };
  AdBlockHelper::LogDeviceModelIfNotLoggedBefore();
  EXPECT_TRUE(sent.empty()) << "nobody asks";
  report(), report();
  EXPECT_EQ(sent, (std::vector<AnalyticsParameters>{{{"deviceModel", "Desktop"}, {"deviceRam", int64_t(8192)}}}));
}
