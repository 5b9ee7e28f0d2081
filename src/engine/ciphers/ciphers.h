#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

/// Ciphers and digests over bytes. What can't be done throws std::runtime_error.

/// AES-256 in CBC mode with PKCS #7 padding; the key has 32 bytes, the vector 16.
std::string encipherAes(std::string_view plain, std::string_view key, std::string_view vector);
std::string decipherAes(std::string_view cipher, std::string_view key, std::string_view vector);

std::string sha256(std::string_view bytes);  ///< 32 raw bytes
std::string sha1(std::string_view bytes);    ///< 20 raw bytes
std::string md5(std::string_view bytes);     ///< 16 raw bytes
std::string toHexadecimal(std::string_view bytes);
/// A mark that only who knows the secret can make (HMAC), 32 raw bytes; and a comparison that tells nobody how much of
/// a guess was right.
std::string signSha256(std::string_view text, std::string_view secret);
bool isSameSecret(std::string_view one, std::string_view other);

std::string toBase64(std::string_view bytes);
std::string fromBase64(std::string_view text);
/// The form for addresses and tokens: "-" and "_", no padding.
std::string toBase64Url(std::string_view bytes);
std::string fromBase64Url(std::string_view text);

std::string randomBytes(size_t count);
/// A random identifier, as in "3f2b1c9e-8a41-4d0b-9c57-0e6d2f7a1b34".
std::string makeUuid();
