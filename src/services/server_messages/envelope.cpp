/*
 * Turns text into an enciphered JSON message and back, with the vector travelling in the open
 * beside the data.
 */
#include "services/server_messages/envelope.h"

std::string Envelope::seal(std::string_view text, std::string_view vector) const {
  return "{\"encryptedData\":\"" + toBase64(encipherAes(text, _key, vector)) + "\",\"iv\":\"" + toBase64(vector) +
         "\"}";
}

std::optional<Json> Envelope::open(const Json& envelope) const {
  const Json &data = memberOf(envelope, "encryptedData"), &vector = memberOf(envelope, "iv");
  if (!data.is_string() || !vector.is_string()) return {};
  try {
    Json content = parseJson(decipherAes(fromBase64(data.get_ref<const std::string&>()), _key,
                                         fromBase64(vector.get_ref<const std::string&>())));
    // A wrong key may also yield garbage without an exception; the demand for an object catches
    // that.
    if (content.is_object()) return content;
  } catch (const std::runtime_error&) {
  }
  return {};
}
