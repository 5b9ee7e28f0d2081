#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/ciphers/ciphers.h"
#include "engine/data/json.h"

/// How the game and its server talk: JSON, enciphered under a key that only they know. Each message has a vector of its
/// own:
///
///   {"encryptedData":"uWw6njFmcc8VZ07HHGsEHw==","iv":"AAECAwQFBgcICQoLDA0ODw=="}
class Envelope {
 public:
  explicit Envelope(std::string_view passPhrase) : _key(sha256(passPhrase)) {}

  std::string seal(std::string_view text, std::string_view vector = randomBytes(16)) const;
  /// None when it was sealed under another key, has suffered on its way or is no envelope at all.
  std::optional<Json> open(const Json& envelope) const;

 private:
  std::string _key;
};
