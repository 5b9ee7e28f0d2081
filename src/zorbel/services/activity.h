#pragma once

#include "zorbel/services/shared.h"

/// Keeps named activities, whose content is a text that travels in the address.
namespace Zorbel::BActivityApi {

using namespace Zorbel::Client;
inline const Service service{"Zorbel.BActivityApi", "19.0.0", &ServiceAddresses::activity, Service::TheSameAgain};
namespace Client {
using namespace Zorbel::Client;
using Configuration = ServiceConfiguration<service>;
using GlobalConfiguration = ServiceGlobalConfiguration<service>;
}  // namespace Client

namespace Api {

using Base = ServiceController<service>;

struct ActivityRestControllerApi : Base {
  using Base::Base;
  OPERATION(Create, Text(Text, Text), "POST /v1.0.8/activities", {query("name"), query("data")});
  OPERATION(Create1, Text(Text, Text), "POST /v2/activities", {query("name"), query("data")});
  OPERATION(Save, Text(Text, Text, Text), "POST /v1.0.8/activities/save",
            {query("deviceId"), query("name"), query("data")});
  OPERATION(Save1, Text(Text, Text, Text), "POST /v2/activities/save",
            {query("deviceId"), query("name"), query("data")});
};

}  // namespace Api

}  // namespace Zorbel::BActivityApi
