/*
 * Asks a service about a text, either for a verdict or for a probability. Both operations send the
 * same ProfanityCheckRequest and differ in their URL and in the record that comes back. Two of the
 * records have a Validate method, which returns a list of complaints, empty when there are none.
 */
#pragma once

#include "zorbel/services/shared.h"

/// Tells whether a text offends, and how likely that is.
namespace Zorbel::BProfanityCheckApi {

using namespace Zorbel::Client;
inline const Service service{"Zorbel.BProfanityCheckApi", "1.0.0", &ServiceAddresses::profanityCheck, 8000};
namespace Client {
using namespace Zorbel::Client;
using Configuration = ServiceConfiguration<service>;
using GlobalConfiguration = ServiceGlobalConfiguration<service>;
}  // namespace Client

namespace Model {

struct ProfanityCheckRequest : Record<ProfanityCheckRequest> {
  // Client:: is needed here because the member Text hides the type Text inside the struct.
  Client::Text Text;
  template <class F>
  void fields(F& f) {
    f("text", Text);
  }
  // A null text passes and so does a single character; only a text that is present and empty gives
  // a result. The null test comes first because the text is dereferenced after it.
  std::vector<ValidationResult> Validate() const {
    if (!Text || !Text->empty()) return {};
    return {{"Invalid value for Text, length must be greater than 1.", "Text"}};
  }
};

struct ProfanityCheckResponse : Record<ProfanityCheckResponse> {
  Client::Text Text;
  bool IsOffensive = false;
  int Prediction = 0;
  template <class F>
  void fields(F& f) {
    // This key has an underscore, unlike the camel case of the other services' keys.
    f("text", Text), f("is_offensive", IsOffensive), f("prediction", Prediction);
  }
};

struct ProfanityProbabilityResponse : Record<ProfanityProbabilityResponse> {
  Client::Text Text;
  Decimal Probability;
  template <class F>
  void fields(F& f) {
    f("text", Text), f("probability", Probability);
  }
  // Both ends belong to the range, so 0 and 1 pass, while 1.2 and -0.1 give one result each. A
  // value cannot break both bounds, so returning at the first loses nothing.
  std::vector<ValidationResult> Validate() const {
    if (Probability > Decimal(1)) {
      return {{"Invalid value for Probability, must be a value less than or equal to 1.0.", "Probability"}};
    }
    if (Probability < Decimal(0)) {
      return {{"Invalid value for Probability, must be a value greater than or equal to 0.0.", "Probability"}};
    }
    return {};
  }
};

}  // namespace Model

namespace Api {

using Base = ServiceController<service>;

struct ProfanityCheckApi : Base {
  using Base::Base;
  OPERATION(CheckProfanityCheckPost, Model::ProfanityCheckResponse(Model::ProfanityCheckRequest), "POST /check",
            {body("profanityCheckRequest")}, Keys::None);
  OPERATION(CheckProfanityProbabilityCheckProbabilityPost,
            Model::ProfanityProbabilityResponse(Model::ProfanityCheckRequest), "POST /check/probability",
            {body("profanityCheckRequest")}, Keys::None);
};

}  // namespace Api

}  // namespace Zorbel::BProfanityCheckApi
