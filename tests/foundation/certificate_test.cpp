/*
 * Checks certificate validation against a trust file that the test writes itself. Certificates are
 * made in memory with a fresh key, sign themselves and are kept both as DER for the handler and as
 * PEM for the trust file. SSL_CERT_FILE must name that file before a handler validates.
 */
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/x509.h>
#include <openssl/x509v3.h>

#include <cstdlib>

#include "engine/files/files.h"
#include "foundation/cert_handler.h"
#include "test_world.h"

namespace {

/// A certificate that vouches for itself, valid from `begin` to `end` seconds from now.
struct OwnCertificate {
  std::string binary, text;

  OwnCertificate(long begin, long end) {
    EVP_PKEY* key = EVP_PKEY_Q_keygen(nullptr, nullptr, "EC", "P-256");
    X509* certificate = X509_new();
    // X509 counts versions from zero, so 2 stands for version 3.
    X509_set_version(certificate, 2);
    X509_gmtime_adj(X509_getm_notBefore(certificate), begin);
    X509_gmtime_adj(X509_getm_notAfter(certificate), end);
    X509_NAME* name = X509_get_subject_name(certificate);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("test"), -1, -1, 0);
    X509_set_issuer_name(certificate, name);
    X509_set_pubkey(certificate, key);
    X509_sign(certificate, key, EVP_sha256());
    // With a null pointer i2d_X509 allocates the buffer itself, which makes the caller free it.
    unsigned char* bytes = nullptr;
    int size = i2d_X509(certificate, &bytes);
    binary.assign(reinterpret_cast<char*>(bytes), size_t(size));
    OPENSSL_free(bytes);
    BIO* memory = BIO_new(BIO_s_mem());
    PEM_write_bio_X509(memory, certificate);
    char* letters = nullptr;
    long length = BIO_get_mem_data(memory, &letters);
    // `letters` points into the BIO's own memory, so the text is copied before the BIO goes.
    text.assign(letters, size_t(length));
    BIO_free(memory);
    X509_free(certificate);
    EVP_PKEY_free(key);
  }
};

TEST(Certificates, OnlyThoseThatThePlatformTrustsAreAccepted) {
  constexpr long Day = 86400;
  const OwnCertificate known(-Day, Day), stranger(-Day, Day), old(-2 * Day, -Day);
  const std::string trusted = dataFolder() + "/trusted.pem";
  // `old` is listed as trusted too, so only its dates can get it refused.
  writeFile(trusted, known.text + old.text);
  setenv("SSL_CERT_FILE", trusted.c_str(), 1);
  EXPECT_TRUE(CertHandler().ValidateCertificate(known.binary));
  for (const std::string& refused : {stranger.binary, old.binary, known.binary.substr(0, 40), std::string()}) {
    EXPECT_FALSE(CertHandler().ValidateCertificate(refused));
  }
  unsetenv("SSL_CERT_FILE");
}

}  // namespace
