#pragma once

#include "zorbel/services/shared.h"

/// Teams and what they do together: membership, help, chat, tournaments and ranks, with sessions and a wallet.
namespace Zorbel::BGameApi {

using namespace Zorbel::Client;
inline const Service service{"Zorbel.BGameApi", "1.0.0", &ServiceAddresses::game};
namespace Client {
using namespace Zorbel::Client;
using Configuration = ServiceConfiguration<service>;
using GlobalConfiguration = ServiceGlobalConfiguration<service>;
}  // namespace Client

namespace Api {
using Base = ServiceController<service>;
}

}  // namespace Zorbel::BGameApi
