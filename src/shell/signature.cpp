/*
 * Turns the hexadecimal key and signature into raw bytes, refuses malformed ones and keys with a
 * second encoding, and leaves the Ed25519 check of the message to OpenSSL.
 */
#include "shell/signature.hpp"

#include <openssl/evp.h>

#include <memory>
#include <optional>
#include <string>

namespace shell {

// Digits of either case are accepted, but the length must fit exactly: with size 1, "0a" gives the
// byte 10, while "a" and "0g" give nothing.
static std::optional<std::string> bytesOf(std::string_view hex, size_t size) {
  auto digit = [](char c) {
    return c >= '0' && c <= '9' ? c - '0' : c >= 'a' && c <= 'f' ? c - 'a' + 10 : c >= 'A' && c <= 'F' ? c - 'A' + 10 : -1;
  };
  if (hex.size() != 2 * size) return {};
  std::string bytes;
  for (size_t i = 0; i < hex.size(); i += 2) {
    int high = digit(hex[i]), low = digit(hex[i + 1]);
    if (high < 0 || low < 0) return {};
    bytes += char(high * 16 + low);
  }
  return bytes;
}

static const unsigned char* raw(std::string_view bytes) { return reinterpret_cast<const unsigned char*>(bytes.data()); }

// Whether the value is below 2^255 − 19, so that each point has only one encoding. OpenSSL checks everything except this.
static bool canonical(std::string_view key) {
  // The number is little-endian, and the top bit of byte 31 is the sign of x, so it is masked off.
  // 2^255 − 19 is ed, thirty times ff, then 7f; a smaller first or last byte decides at once.
  if ((key[31] & 0x7f) != 0x7f || uint8_t(key[0]) < 0xed) return true;
  return key.substr(1, 30).find_first_not_of('\xff') != key.npos;
}

bool signedBy(std::string_view keyHex, std::string_view message, std::string_view signatureHex) {
  auto key = bytesOf(keyHex, 32), signature = bytesOf(signatureHex, 64);
  if (!key || !signature || !canonical(*key)) return false;
  std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> holder(EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, raw(*key), 32),
                                                             EVP_PKEY_free);
  std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
  // Ed25519 does its own hashing, so the digest stays null and the message is passed in one call.
  return holder && context && EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, holder.get()) == 1 &&
         EVP_DigestVerify(context.get(), raw(*signature), 64, raw(message), message.size()) == 1;
}

}  // namespace shell
