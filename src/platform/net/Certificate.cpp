#include "platform/net/Certificate.h"

#include <openssl/pem.h>
#include <openssl/x509v3.h>

namespace platform {

Certificate Certificate::ForLoopback(int days) {
  auto text = [](auto write) {
    BIO* bio = BIO_new(BIO_s_mem());
    write(bio);
    char* data = nullptr;
    long length = BIO_get_mem_data(bio, &data);
    std::string copy(data, static_cast<size_t>(length));
    BIO_free(bio);
    return copy;
  };
  EVP_PKEY* key = EVP_EC_gen("P-256");
  X509* x509 = X509_new();
  X509_set_version(x509, 2);
  ASN1_INTEGER_set(X509_get_serialNumber(x509), 1);
  ASN1_TIME_set(X509_getm_notBefore(x509), 0);  // however wrong the date is today
  X509_gmtime_adj(X509_getm_notAfter(x509), 86400L * days);
  X509_set_pubkey(x509, key);
  X509_NAME* name = X509_get_subject_name(x509);
  X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("loopback"), -1,
                             -1, 0);
  X509_set_issuer_name(x509, name);
  for (auto [kind, value] : {std::pair{NID_basic_constraints, "critical,CA:TRUE"},
                             std::pair{NID_subject_alt_name, "IP:127.0.0.1"}}) {
    X509_EXTENSION* extension = X509V3_EXT_conf_nid(nullptr, nullptr, kind, value);
    X509_add_ext(x509, extension, -1);
    X509_EXTENSION_free(extension);
  }
  X509_sign(x509, key, EVP_sha256());
  Certificate made{text([&](BIO* bio) { PEM_write_bio_X509(bio, x509); }), text([&](BIO* bio) {
                     PEM_write_bio_PrivateKey(bio, key, nullptr, nullptr, 0, nullptr, nullptr);
                   })};
  X509_free(x509);
  EVP_PKEY_free(key);
  return made;
}

}  // namespace platform
