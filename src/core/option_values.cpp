/*
 * Reads a stored value as a number; a text counts only if blanks alone surround a finite number.
 */
#include "core/option_values.hpp"

#include <charconv>

namespace core {

std::optional<double> readNumber(const Value& value) {
  if (value.isNumber()) return value.number();
  constexpr std::string_view BLANKS = " \t\r\n";
  std::string_view text = value.text();
  text.remove_prefix(std::min(text.find_first_not_of(BLANKS), text.size()));
  // In an all-blank text, `npos + 1` wraps to 0 and the empty rest fails to parse.
  text = text.substr(0, text.find_last_not_of(BLANKS) + 1);
  double number = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(number)) return {};
  return number;
}

}  // namespace core
