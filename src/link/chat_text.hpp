// Messages of the chat room: letters, and the font's little pictures as "{EMOJI_n}". Such a picture travels as a single character, so that
// a peer cannot send any other text in braces.
#pragma once

#include <string>
#include <vector>

namespace links::chat {

using Tokens = std::vector<std::string>;  // one for each visible character
constexpr size_t MAX_LENGTH = 15;

Tokens tokens(std::string_view text);
std::string joined(const Tokens& tokens, size_t from = 0);
std::string encode(const Tokens& tokens);
Tokens decode(std::string_view wire);        // cut off at `MAX_LENGTH`
std::string caseOf(std::string_view token);  // the same letter in the other case; empty: it has none

}  // namespace links::chat
