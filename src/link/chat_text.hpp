// What people write to each other in the chat room: letters, and the little pictures of the font as "{EMOJI_n}". On the wire such a picture
// is one character, so that nobody can send anything else in braces.
#pragma once

#include <string>
#include <vector>

namespace links::chat {

using Tokens = std::vector<std::string>;  // one for each character that shows
constexpr size_t MAX_LENGTH = 15;

Tokens tokens(std::string_view text);
std::string joined(const Tokens& tokens, size_t from = 0);
std::string encode(const Tokens& tokens);
Tokens decode(std::string_view wire);        // no more than fit
std::string caseOf(std::string_view token);  // the same letter, large or small; empty: it has no other form

}  // namespace links::chat
