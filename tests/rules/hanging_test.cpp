#include "rules/level_builder.h"
#include "rules/level_hanging.h"
#include "test_world.h"

class Hanging : public TestWorld {
 protected:
  static float share(const char* plan) {
    BundleWriter writer;
    std::vector<std::string> told;
    buildLevel("Model", readRecord<LevelPlan>(plan).value(), writer, told);
    return measureHanging(*Bundle::read(writer.write(), "Model"), "Model", 50);
  }
};

TEST_F(Hanging, IsWhatTouchesNothingThatIsLeft) {
  EXPECT_EQ(share(R"({"blocks": [["w"]], "colours": {"w": "white"}})"), 0);
  // Three that don't touch, until the last of them is alone.
  EXPECT_FLOAT_EQ(share(R"({"blocks": [["w.w.w"]], "colours": {"w": "white"}})"), 2.0f / 3);
}
