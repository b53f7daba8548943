/*
 * Works in groups of three bytes and four digits, each digit carrying six bits. Encoding indexes
 * the alphabet and decoding uses an inverse table built from it at compile time, so the two cannot
 * drift apart. Decoding accepts a single spelling for given bytes: encoding its result again
 * yields the same text.
 */
#include "base/base64.hpp"

#include <array>
#include <cstdint>

namespace base {

static constexpr std::string_view ALPHABET = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

// -1 marks a byte that is no digit. That includes '=', so decode replaces padding by zeros before
// it looks for negative digits.
static constexpr auto DIGITS = [] {
  std::array<int, 256> digits{};
  digits.fill(-1);
  for (size_t i = 0; i < ALPHABET.size(); ++i) digits[static_cast<unsigned char>(ALPHABET[i])] = static_cast<int>(i);
  return digits;
}();

std::string Base64::encode(std::string_view bytes) {
  std::string text;
  text.reserve((bytes.size() + 2) / 3 * 4);
  for (size_t i = 0; i < bytes.size(); i += 3) {
    // Bytes past the end count as 0: "M" alone gives the group 0x4D0000, whose digits 19 and 16
    // make "TQ==".
    auto byte = [&](size_t k) { return i + k < bytes.size() ? static_cast<unsigned char>(bytes[i + k]) : 0u; };
    uint32_t group = byte(0) << 16 | byte(1) << 8 | byte(2);
    text += ALPHABET[group >> 18];
    text += ALPHABET[group >> 12 & 63];
    text += i + 1 < bytes.size() ? ALPHABET[group >> 6 & 63] : '=';
    text += i + 2 < bytes.size() ? ALPHABET[group & 63] : '=';
  }
  return text;
}

Result<std::string> Base64::decode(std::string_view text) {
  if (text.size() % 4) return fail("base64 length must be a multiple of four");
  std::string bytes;
  bytes.reserve(text.size() / 4 * 3);
  for (size_t i = 0; i < text.size(); i += 4) {
    int digit[4];
    for (int k = 0; k < 4; ++k) digit[k] = DIGITS[static_cast<unsigned char>(text[i + k])];
    bool last = i + 4 == text.size();
    int count = 3;
    if (last && text[i + 2] == '=') {
      if (digit[0] >= 0 && digit[1] >= 0 && text[i + 3] != '=') return fail("base64 padding is malformed");
      digit[2] = digit[3] = 0;
      count = 1;
    } else if (last && text[i + 3] == '=') {
      digit[3] = 0;
      count = 2;
    }
    if (digit[0] < 0 || digit[1] < 0 || digit[2] < 0 || digit[3] < 0) return fail("base64 holds a character outside the alphabet");
    // Two digits hold 12 bits for one byte, so the low 4 must be zero; three hold 18 for two
    // bytes. "TR==" fails, since R is 17 and 17 & 15 is 1.
    if ((count == 1 && digit[1] & 15) || (count == 2 && digit[2] & 3)) return fail("base64 padding carries data bits");
    uint32_t group = digit[0] << 18 | digit[1] << 12 | digit[2] << 6 | digit[3];
    for (int k = 0; k < count; ++k) bytes += static_cast<char>(group >> (16 - 8 * k));
  }
  return bytes;
}

}  // namespace base
