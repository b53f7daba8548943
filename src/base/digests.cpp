/*
 * Hashes a whole text with one OpenSSL call and returns the result as hexadecimal text. The public
 * functions differ just in the algorithm they pass on.
 */
#include "base/digests.hpp"

#include <openssl/evp.h>

#include <stdexcept>

namespace base {

std::string hexText(std::string_view bytes) {
  static constexpr char DIGITS[] = "0123456789abcdef";
  std::string text;
  text.reserve(bytes.size() * 2);
  for (unsigned char byte : bytes) (text += DIGITS[byte >> 4]) += DIGITS[byte & 15];
  return text;
}

static std::string digest(const EVP_MD* kind, std::string_view bytes) {
  unsigned char out[EVP_MAX_MD_SIZE];
  unsigned size = 0;
  // OpenSSL can refuse an algorithm, for example when its configuration disables it; throwing
  // keeps callers from using an empty digest.
  if (!EVP_Digest(bytes.data(), bytes.size(), out, &size, kind, nullptr)) throw std::runtime_error("digest not available");
  // Just the part of the buffer that was filled counts: 16 bytes for MD5, thus 32 characters.
  return hexText({reinterpret_cast<const char*>(out), size});
}

std::string md5(std::string_view bytes) { return digest(EVP_md5(), bytes); }
std::string sha1(std::string_view bytes) { return digest(EVP_sha1(), bytes); }
std::string sha256(std::string_view bytes) { return digest(EVP_sha256(), bytes); }
std::string sha512(std::string_view bytes) { return digest(EVP_sha512(), bytes); }

}  // namespace base
