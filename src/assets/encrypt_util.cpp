/*
 * Turns text into AES ciphertext and back, and hashes text with SHA-1. The Base64 methods wrap the
 * byte methods, and both directions use the SHA-256 digest of the key text as the key. Encrypting
 * takes its vector from the caller while decrypting takes it from the shared settings, so
 * setSettings has to come first and both vectors must agree.
 */
#include "assets/encrypt_util.h"

#include "engine/ciphers/ciphers.h"
#include "engine/lifetime/world_value.h"

namespace {
CipherSettings& current() {
  static DeviceValue<CipherSettings> settings;
  return settings;
}
}  // namespace

void EncryptUtil::setSettings(CipherSettings settings) { current() = std::move(settings); }
const CipherSettings& EncryptUtil::settings() { return current(); }

std::string EncryptUtil::Decrypt(const std::string& cipherText, const std::string& keyStr) {
  std::string plain = DecryptBytes(fromBase64(cipherText), keyStr);
  // A UTF-8 byte order mark is three bytes; left in front, it would reach whoever parses the text.
  constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";
  return plain.starts_with(ByteOrderMark) ? plain.substr(ByteOrderMark.size()) : plain;
}

std::string EncryptUtil::DecryptBytes(std::string_view cipherData, const std::string& keyStr) {
  return decipherAes(cipherData, sha256(keyStr), settings().vector);
}

std::string EncryptUtil::Encrypt(const std::string& plainText, const std::string& keyStr, const std::string& ivStr) {
  return toBase64(EncryptBytes(plainText, keyStr, ivStr));
}

std::string EncryptUtil::EncryptBytes(std::string_view plainData, const std::string& keyStr, const std::string& ivStr) {
  return encipherAes(plainData, sha256(keyStr), ivStr);
}

std::string Sha1::Hash(const std::string& strToEncrypt) { return toBase64(sha1(strToEncrypt)); }
std::string Sha1::HashEx(const std::string& strToEncrypt) { return toHexadecimal(sha1(strToEncrypt)); }
