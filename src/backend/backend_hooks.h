#pragma once

#include <cstdint>
#include <functional>

/// What the game asks of its server. Until a client exists nothing has been heard from it.
struct BackendHooks {
  /// The server's clock in milliseconds, or -1 before its first answer.
  std::function<int64_t()> serverTime = [] { return int64_t(-1); };
};
BackendHooks& backendHooks();
