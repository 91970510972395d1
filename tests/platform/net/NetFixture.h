// What tests with real sockets share: waiting, and a certificate for 127.0.0.1 that nobody else trusts.
#pragma once

#include <gtest/gtest.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include "platform/MainThread.h"
#include "platform/net/Http.h"
#include "platform/net/NetThread.h"
#include "platform/net/Sockets.h"

namespace platform {

struct Certificate {
  std::string certificate, key;
};

inline const Certificate& TestCertificate() {
  static const Certificate made = [] {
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
    X509_gmtime_adj(X509_getm_notBefore(x509), -3600);
    X509_gmtime_adj(X509_getm_notAfter(x509), 86400);
    X509_set_pubkey(x509, key);
    X509_NAME* name = X509_get_subject_name(x509);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("test"), -1,
                               -1, 0);
    X509_set_issuer_name(x509, name);
    for (auto [kind, value] : {std::pair{NID_basic_constraints, "critical,CA:TRUE"},
                               std::pair{NID_subject_alt_name, "IP:127.0.0.1"}}) {
      X509_EXTENSION* extension = X509V3_EXT_conf_nid(nullptr, nullptr, kind, value);
      X509_add_ext(x509, extension, -1);
      X509_EXTENSION_free(extension);
    }
    X509_sign(x509, key, EVP_sha256());
    Certificate result{text([&](BIO* bio) { PEM_write_bio_X509(bio, x509); }), text([&](BIO* bio) {
                         PEM_write_bio_PrivateKey(bio, key, nullptr, nullptr, 0, nullptr, nullptr);
                       })};
    X509_free(x509);
    EVP_PKEY_free(key);
    return result;
  }();
  return made;
}

// Runs the main thread's queue until the condition holds.
inline bool WaitFor(const std::function<bool()>& condition, double seconds = 10) {
  auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
  while (true) {
    MainThread::RunPending();
    if (condition()) return true;
    if (std::chrono::steady_clock::now() > end) return false;
    MainThread::WaitForPending(0.002);
  }
}

class NetTest : public testing::Test {
 protected:
  NetTest() {
    TrustOnly(TestCertificate().certificate);
    MainThread::Reset();
    NetThread::SetSpeed(1);
    NetThread::Start();
  }
  ~NetTest() override {
    Http::Stop();
    NetThread::Stop();
    MainThread::Reset();
  }
};

}  // namespace platform
