/*
 * Wraps OpenSSL for callers that keep raw bytes in strings, and turns such bytes into text and
 * back. Both directions of AES run through runAes and the three plain digests through digest.
 * Their results are raw, so whoever needs text passes them on to toHexadecimal or toBase64. The
 * address form is ordinary Base64 with two characters swapped and the padding dropped, and
 * makeUuid is built on randomBytes and toHexadecimal. Nothing is kept from one call to the next.
 */
#include "engine/ciphers/ciphers.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>

#include <memory>
#include <stdexcept>

namespace {

std::string runAes(std::string_view input, std::string_view key, std::string_view vector, bool encipher) {
  // OpenSSL gets the key and the vector as bare pointers and reads 32 and 16 bytes from them, so a
  // shorter one would be read past its end.
  if (key.size() != 32 || vector.size() != 16) throw std::runtime_error("a cipher key or vector has the wrong length");
  std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
  auto bytes = [](std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); };
  // Padding adds 1 to 16 bytes: 16 bytes of input become 32, of which the update writes 16 and the
  // final call the rest.
  std::string output(input.size() + 32, '\0');
  auto* out = reinterpret_cast<unsigned char*>(output.data());
  int written = 0, last = 0;
  bool done = EVP_CipherInit_ex(context.get(), EVP_aes_256_cbc(), nullptr, bytes(key), bytes(vector), encipher) &&
              EVP_CipherUpdate(context.get(), out, &written, bytes(input), int(input.size())) &&
              EVP_CipherFinal_ex(context.get(), out + written, &last);
  if (!done) throw std::runtime_error("enciphered content can't be read: wrong key, or damaged");
  output.resize(size_t(written + last));
  return output;
}

std::string digest(const EVP_MD* kind, std::string_view bytes) {
  // Room for the longest digest that OpenSSL has; the length it reports then cuts the text, to 20
  // bytes for SHA-1.
  std::string result(EVP_MAX_MD_SIZE, '\0');
  unsigned size = 0;
  EVP_Digest(bytes.data(), bytes.size(), reinterpret_cast<unsigned char*>(result.data()), &size, kind, nullptr);
  result.resize(size);
  return result;
}

}  // namespace

std::string encipherAes(std::string_view plain, std::string_view key, std::string_view vector) {
  return runAes(plain, key, vector, true);
}
std::string decipherAes(std::string_view cipher, std::string_view key, std::string_view vector) {
  return runAes(cipher, key, vector, false);
}

std::string sha256(std::string_view bytes) { return digest(EVP_sha256(), bytes); }
std::string sha1(std::string_view bytes) { return digest(EVP_sha1(), bytes); }
std::string md5(std::string_view bytes) { return digest(EVP_md5(), bytes); }

std::string signSha256(std::string_view text, std::string_view secret) {
  std::string result(EVP_MAX_MD_SIZE, '\0');
  unsigned size = 0;
  HMAC(EVP_sha256(), secret.data(), int(secret.size()), reinterpret_cast<const unsigned char*>(text.data()),
       text.size(), reinterpret_cast<unsigned char*>(result.data()), &size);
  result.resize(size);
  return result;
}

bool isSameSecret(std::string_view one, std::string_view other) {
  // The sizes are compared first, as CRYPTO_memcmp reads the same count from both; its time
  // doesn't depend on where they differ.
  return one.size() == other.size() && CRYPTO_memcmp(one.data(), other.data(), one.size()) == 0;
}

std::string toHexadecimal(std::string_view bytes) {
  constexpr char Digits[] = "0123456789abcdef";
  std::string text;
  // The byte must be unsigned, or one from 0x80 up would give a negative index. 0xAF becomes "af".
  for (unsigned char byte : bytes) text += {Digits[byte >> 4], Digits[byte & 15]};
  return text;
}

std::string toBase64(std::string_view bytes) {
  // Each three bytes begun take four characters, and EVP_EncodeBlock ends with a zero byte, hence
  // the one more. Four bytes need 9, and 8 are kept.
  std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
  int size = EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()),
                             reinterpret_cast<const unsigned char*>(bytes.data()), int(bytes.size()));
  text.resize(size_t(size));
  return text;
}

std::string fromBase64(std::string_view text) {
  std::string bytes(text.size(), '\0');
  int size = text.size() % 4 ? -1
                             : EVP_DecodeBlock(reinterpret_cast<unsigned char*>(bytes.data()),
                                               reinterpret_cast<const unsigned char*>(text.data()), int(text.size()));
  if (size < 0) throw std::runtime_error("a text is no Base64");
  // EVP_DecodeBlock counts padding as zero bytes: "TQ==" gives three, of which two are cut. The
  // minimum keeps the subtraction from wrapping below zero.
  size_t padding = text.ends_with("==") ? 2 : text.ends_with("=") ? 1 : 0;
  bytes.resize(size_t(size) - std::min(padding, size_t(size)));
  return bytes;
}

std::string toBase64Url(std::string_view bytes) {
  std::string text = toBase64(bytes);
  while (text.ends_with('=')) text.pop_back();
  for (char& c : text) c = c == '+' ? '-' : c == '/' ? '_' : c;
  return text;
}

// Undoes toBase64Url: the padding has to be back before fromBase64, which refuses a length that
// isn't a multiple of four. "TQ" becomes "TQ==".
std::string fromBase64Url(std::string_view text) {
  std::string plain(text);
  for (char& c : plain) c = c == '-' ? '+' : c == '_' ? '/' : c;
  while (plain.size() % 4) plain += '=';
  return fromBase64(plain);
}

std::string randomBytes(size_t count) {
  std::string bytes(count, '\0');
  if (RAND_bytes(reinterpret_cast<unsigned char*>(bytes.data()), int(count)) != 1) {
    throw std::runtime_error("this machine gives no random bytes");
  }
  return bytes;
}

std::string makeUuid() {
  std::string bytes = randomBytes(16);
  // The upper half of byte 6 states version 4, and the top two bits of byte 8 the variant; the
  // other 122 bits stay random.
  bytes[6] = char((bytes[6] & 0x0F) | 0x40);
  bytes[8] = char((bytes[8] & 0x3F) | 0x80);
  std::string text = toHexadecimal(bytes);
  // The places count the dashes already put in, so they must go in ascending order.
  for (size_t place : {8, 13, 18, 23}) text.insert(place, "-");
  return text;
}
