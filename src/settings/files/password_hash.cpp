#include "settings/files/password_hash.h"

#include <algorithm>
#include <array>
#include <span>

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include "core/text/strings.h"

namespace quorvex {

namespace {

// The stored form is "pbkdf2$iterations$salt$hash", with salt and hash in hexadecimal.
constexpr std::string_view kMethod = "pbkdf2";
constexpr int kIterations = 100'000;
constexpr std::size_t kSaltBytes = 16;
using Digest = std::array<unsigned char, 32>;

std::string ToHex(std::span<const unsigned char> bytes) {
  std::string text;
  for (const auto byte : bytes) text += ByteToHex(byte);
  return text;
}

std::string HashText(std::string_view password, const std::string& salt, int iterations) {
  Digest digest{};
  PKCS5_PBKDF2_HMAC(password.data(), static_cast<int>(password.size()),
                    reinterpret_cast<const unsigned char*>(salt.data()),
                    static_cast<int>(salt.size()), iterations, EVP_sha256(),
                    static_cast<int>(digest.size()), digest.data());
  return ToHex(digest);
}

}  // namespace

PasswordHash PasswordHash::FromStored(std::string_view stored) {
  PasswordHash hash;
  const auto fields = SplitString(stored, '$');
  if (fields.size() == 4 && fields[0] == kMethod) {
    hash.stored_ = stored;
  } else {
    hash.Set(stored);
  }
  return hash;
}

void PasswordHash::Set(std::string_view password) {
  stored_.clear();
  if (password.empty()) return;
  std::array<unsigned char, kSaltBytes> salt{};
  RAND_bytes(salt.data(), static_cast<int>(salt.size()));
  const auto salt_text = ToHex(salt);
  stored_ = JoinStrings({std::string(kMethod), IntToString(kIterations), salt_text,
                         HashText(password, salt_text, kIterations)},
                        '$');
}

bool PasswordHash::Matches(std::string_view password) const {
  if (IsEmpty()) return true;
  const auto fields = SplitString(stored_, '$');
  const int iterations = std::clamp(StringToInt(fields[1]), 1, 10 * kIterations);
  const auto hash = HashText(password, fields[2], iterations);
  return hash.size() == fields[3].size() &&
         CRYPTO_memcmp(hash.data(), fields[3].data(), hash.size()) == 0;
}

}  // namespace quorvex
