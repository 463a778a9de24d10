#include "layout/pdf/pdf_signature.h"

#include <memory>

#include <openssl/cms.h>
#include <openssl/err.h>
#include <openssl/pkcs12.h>
#include <openssl/provider.h>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

template <auto kFree>
struct Freeing {
  void operator()(auto* object) const { kFree(object); }
};
template <class Object, auto kFree>
using Owned = std::unique_ptr<Object, Freeing<kFree>>;

void FreeChain(STACK_OF(X509) * chain) { sk_X509_pop_free(chain, X509_free); }

struct Signer {
  Owned<EVP_PKEY, EVP_PKEY_free> key;
  Owned<X509, X509_free> certificate;
  Owned<STACK_OF(X509), FreeChain> chain;
};

/// A failure with this reason. The library's list of errors is emptied: what failed here must not
/// be taken for a fault of the next network connection.
Result Failure(const char* reason) {
  ERR_clear_error();
  return Result::Failure(reason);
}

bool IsPasswordOf(PKCS12& store, const std::string& password) {
  if (!PKCS12_mac_present(&store)) return true;
  // An empty password may be stored as an empty text, or as none at all.
  return PKCS12_verify_mac(&store, password.c_str(), -1) ||
         (password.empty() && PKCS12_verify_mac(&store, nullptr, 0));
}

Result ReadSigner(const PdfSignature& signature, Signer& signer) {
  std::string file;
  if (!IsRegularFile(signature.certificate) || !ReadWholeFile(signature.certificate, file)) {
    return Failure("Certificate file not found");
  }
  const auto* bytes = reinterpret_cast<const unsigned char*>(file.data());
  const Owned<PKCS12, PKCS12_free> store(d2i_PKCS12(nullptr, &bytes, std::ssize(file)));
  if (!store) {
    constexpr char kSequence = 0x30;  // what every such file begins with
    return Failure(file.starts_with(kSequence) ? "Certificate file is invalid"
                                               : "Unknown certificate format");
  }
  if (!IsPasswordOf(*store, signature.password)) return Failure("Incorrect certificate password");

  // Older files are locked with ciphers that are no longer loaded by themselves.
  const Owned<OSSL_PROVIDER, OSSL_PROVIDER_unload> old_ciphers(
      OSSL_PROVIDER_try_load(nullptr, "legacy", /*retain_fallbacks=*/1));
  EVP_PKEY* key = nullptr;
  X509* certificate = nullptr;
  STACK_OF(X509)* chain = nullptr;
  if (!PKCS12_parse(store.get(), signature.password.c_str(), &key, &certificate, &chain)) {
    return Failure("Certificate file is invalid");
  }
  signer.key.reset(key);
  signer.certificate.reset(certificate);
  signer.chain.reset(chain);
  if (!key) return Failure("No private key found in certificate file");
  return certificate ? Result::Ok() : Failure("Certificate file is invalid");
}

/// The signature in hexadecimal; empty when it can't be made.
std::string MakeSignature(const Signer& signer, std::string_view before, std::string_view after) {
  const std::string content = std::string(before).append(after);
  const Owned<BIO, BIO_free> source(
      BIO_new_mem_buf(content.data(), static_cast<int>(content.size())));
  const Owned<CMS_ContentInfo, CMS_ContentInfo_free> message(
      CMS_sign(signer.certificate.get(), signer.key.get(), signer.chain.get(), source.get(),
               CMS_DETACHED | CMS_BINARY | CMS_NOSMIMECAP));
  unsigned char* bytes = nullptr;
  const int size = message ? i2d_CMS_ContentInfo(message.get(), &bytes) : 0;
  std::string digits;
  for (int i = 0; i < size; ++i) digits += ByteToHex(bytes[i]);
  OPENSSL_free(bytes);
  return digits;
}

}  // namespace

Result SignFile(std::string& pdf, const PdfSignature& signature) {
  Signer signer;
  if (Result read = ReadSigner(signature, signer); !read) return read;

  const std::string room = '<' + std::string(2 * kSignatureRoom, '0') + '>';
  const std::size_t range = pdf.find(std::string(kUnsignedByteRange) + " /ContactInfo ");
  const std::size_t begin = pdf.find(room, range);
  if (begin == pdf.npos) return Failure("Could not apply signature");
  const std::size_t end = begin + room.size();

  std::string covered = "[ 0 " + std::to_string(begin) + ' ' + std::to_string(end) + ' ' +
                        std::to_string(pdf.size() - end) + " ]";
  covered.resize(kUnsignedByteRange.size(), ' ');
  pdf.replace(range, covered.size(), covered);

  const std::string_view file = pdf;
  const std::string digits = MakeSignature(signer, file.substr(0, begin), file.substr(end));
  if (digits.empty() || digits.size() > 2 * kSignatureRoom) {
    return Failure("Could not apply signature");
  }
  pdf.replace(begin + 1, digits.size(), digits);
  ERR_clear_error();
  return Result::Ok();
}

}  // namespace quorvex
