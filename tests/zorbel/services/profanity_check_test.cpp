#include "zorbel/services/profanity_check.h"

#include "zorbel/rest/json_reader.h"
#include "zorbel/services/operations_world.h"

namespace Zorbel::BProfanityCheckApi {

TEST(ProfanityRecords, TellWhatTheServiceWouldNotAccept) {
  auto complaint = [](const auto& record) {
    const std::vector<ValidationResult> all = record.Validate();
    return all.empty() ? "" : all.at(0).memberName + ": " + all.at(0).message;
  };
  using Request = Model::ProfanityCheckRequest;
  EXPECT_EQ(complaint(Request{.Text = ""}), "Text: Invalid value for Text, length must be greater than 1.");
  EXPECT_EQ(complaint(Request{.Text = "a"}), "");
  EXPECT_EQ(complaint(Request()), "");

  const std::string start = "Probability: Invalid value for Probability, must be a value ";
  const std::pair<const char*, std::string> probabilities[] = {
      {"0", ""},
      {"1.0", ""},
      {"1.00000000000000000001", start + "less than or equal to 1.0."},
      {"-0.00000000000000000001", start + "greater than or equal to 0.0."}};
  for (const auto& [number, expected] : probabilities) {
    const std::string reply = R"({"text":null,"probability":)" + std::string(number) + "}";
    EXPECT_EQ(complaint(readJsonAs<Model::ProfanityProbabilityResponse>(reply)), expected) << number;
  }
}

TEST_F(OperationsTest, Profanity) {
  WALK(ProfanityCheckApi, CheckProfanityCheckPost, None, "POST /check")
  WALK(ProfanityCheckApi, CheckProfanityProbabilityCheckProbabilityPost, None, "POST /check/probability")
}

}  // namespace Zorbel::BProfanityCheckApi
