/*
 * Converts chat messages between a list of tokens, text with the pictures as tags, and the form
 * that travels. `tokens` does the splitting for both local text and `decode`, so broken UTF-8 is
 * dropped in either case. `encode` turns a tag into one character from U+E000 on, and `decode`
 * turns it back and filters what arrives.
 */
#include "link/chat_text.hpp"

#include <charconv>

namespace links::chat {

static constexpr uint32_t FIRST_PICTURE = 0xE000;
static constexpr std::string_view TAG = "{EMOJI_";

Tokens tokens(std::string_view text) {
  Tokens made;
  for (size_t at = 0; at < text.size();) {
    const uint8_t lead = uint8_t(text[at]);
    if (lead == '{') {
      const size_t end = text.find('}', at);
      // A brace that is not closed becomes a token of its own, so the loop still moves on.
      made.emplace_back(text.substr(at, end == text.npos ? 1 : end - at + 1));
      at += made.back().size();
      continue;
    }
    // The lead byte gives the length: 0xC3 announces 2 bytes. A stray continuation byte counts as
    // 1 and is dropped below.
    const size_t size = lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : lead >= 0xC0 ? 2 : 1;
    const std::string_view letter = text.substr(at, size);
    const bool whole =
        letter.size() == size && std::all_of(letter.begin() + 1, letter.end(), [](char c) { return (uint8_t(c) & 0xC0) == 0x80; });
    if (whole && (lead & 0xC0) != 0x80) made.emplace_back(letter);
    at += size;
  }
  return made;
}

std::string joined(const Tokens& tokens, size_t from) {
  std::string text;
  for (size_t i = from; i < tokens.size(); ++i) text += tokens[i];
  return text;
}

// −1: the token is no picture.
static int pictureOf(std::string_view token) {
  int number = -1;
  if (!token.starts_with(TAG)) return number;
  token.remove_prefix(TAG.size());
  const auto [end, error] = std::from_chars(token.data(), token.data() + token.size(), number);
  // Exactly one character may follow the number. A negative number comes back as it is, so callers
  // test for below 0, not for −1.
  return error == std::errc() && end + 1 == token.data() + token.size() && number <= 255 ? number : -1;
}

std::string encode(const Tokens& tokens) {
  std::string wire;
  for (const std::string& token : tokens) {
    const int picture = pictureOf(token);
    // Picture 5 becomes U+E005, which is EE 80 85 in UTF-8. For other tokens the value is unused.
    const uint32_t code = FIRST_PICTURE + uint32_t(picture);
    if (picture < 0)
      wire += token;
    else
      wire += {char(0xE0 | code >> 12), char(0x80 | (code >> 6 & 63)), char(0x80 | (code & 63))};
  }
  return wire;
}

Tokens decode(std::string_view wire) {
  Tokens made;
  for (std::string& token : tokens(wire)) {
    const auto byte = [&](size_t i) { return uint32_t(uint8_t(token[i])); };
    const uint32_t code = token.size() == 3 ? (byte(0) & 15) << 12 | (byte(1) & 63) << 6 | (byte(2) & 63) : 0;
    // Drops control characters and text in braces that is no picture, a lone brace included.
    if (uint8_t(token[0]) < 0x20 || (token[0] == '{' && pictureOf(token) < 0)) continue;
    if (code >= FIRST_PICTURE && code < FIRST_PICTURE + 256) token = std::string(TAG) + std::to_string(code - FIRST_PICTURE) + "}";
    made.push_back(std::move(token));
    if (made.size() == MAX_LENGTH) break;
  }
  return made;
}

std::string caseOf(std::string_view token) {
  static constexpr std::string_view PAIRS[] = {"Àà", "Áá", "Ââ", "Ää", "Çç", "Èè", "Éé", "Êê", "Ëë", "Ìì", "Íí", "Îî",
                                               "Ïï", "Òò", "Óó", "Ôô", "Öö", "Œœ", "Ùù", "Úú", "Ûû", "Üü", "Ññ"};
  if (token.size() == 1) {
    // Upper and lower case differ in one bit in ASCII: "A" is 0x41, "a" is 0x61.
    const char c = token[0], other = char(c ^ 0x20);
    return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') ? std::string(1, other) : std::string();
  }
  // Both letters of a pair take two bytes in UTF-8, hence the offsets 0 and 2.
  for (std::string_view pair : PAIRS)
    for (int small : {0, 1})
      if (pair.substr(size_t(small) * 2, 2) == token) return std::string(pair.substr(size_t(1 - small) * 2, 2));
  return {};
}

}  // namespace links::chat
