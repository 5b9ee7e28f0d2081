#pragma once

#include <string>
#include <string_view>

/// What content is enciphered with. The content build and the game read the same settings file.
struct CipherSettings {
  std::string key;      ///< opens the blob
  std::string keyBlob;  ///< holds the content key
  std::string vector;   ///< 16 characters

  template <class F>
  void fields(F& f) {
    f("key", key), f("keyBlob", keyBlob), f("vector", vector);
  }
};

/// The cipher of configuration files and level bundles: AES-256 with a key that is the digest of a text. The text form
/// is Base64, the byte form raw. Whatever can't be deciphered throws.
class EncryptUtil {
 public:
  static void setSettings(CipherSettings settings);
  static const CipherSettings& settings();

  static std::string Decrypt(const std::string& cipherText, const std::string& keyStr);
  static std::string DecryptBytes(std::string_view cipherData, const std::string& keyStr);
  static std::string Encrypt(const std::string& plainText, const std::string& keyStr, const std::string& ivStr);
  static std::string EncryptBytes(std::string_view plainData, const std::string& keyStr, const std::string& ivStr);
};

class Sha1 {
 public:
  // --- not called by this game, but open to whoever builds on it ---
  static std::string Hash(const std::string& strToEncrypt);
  static std::string HashEx(const std::string& strToEncrypt);
};
