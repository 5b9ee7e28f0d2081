/*
 * Parses one DER certificate with OpenSSL and verifies it for the purpose of a TLS server against
 * the default certificate paths.
 */
#include "foundation/cert_handler.h"

#include <openssl/x509.h>
#include <openssl/x509_vfy.h>
#include <openssl/x509v3.h>

#include <memory>

bool CertHandler::ValidateCertificate(std::string_view certificateData) const {
  // `d2i_X509` advances the pointer it is given, so it gets one of its own.
  auto* bytes = reinterpret_cast<const unsigned char*>(certificateData.data());
  std::unique_ptr<X509, decltype(&X509_free)> certificate(d2i_X509(nullptr, &bytes, long(certificateData.size())),
                                                          X509_free);
  std::unique_ptr<X509_STORE, decltype(&X509_STORE_free)> trusted(X509_STORE_new(), X509_STORE_free);
  // Declared last and so freed first, before the store and certificate it points to.
  std::unique_ptr<X509_STORE_CTX, decltype(&X509_STORE_CTX_free)> check(X509_STORE_CTX_new(), X509_STORE_CTX_free);
  // The order matters: a null stops the chain before it is used, and the context must be
  // initialised before it takes a purpose or verifies.
  return certificate && trusted && check && X509_STORE_set_default_paths(trusted.get()) == 1 &&
         X509_STORE_CTX_init(check.get(), trusted.get(), certificate.get(), nullptr) == 1 &&
         X509_STORE_CTX_set_purpose(check.get(), X509_PURPOSE_SSL_SERVER) == 1 && X509_verify_cert(check.get()) == 1;
}
