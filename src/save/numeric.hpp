// A number, or a text that is one: old records and mods hold both.
#pragma once

#include <charconv>
#include <optional>

#include "base/value.hpp"

namespace save {

inline std::optional<double> numeric(const Value& value) {
  if (value.isNumber()) return value.number();
  std::string_view text = value.text();
  text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n"), text.size()));
  text = text.substr(0, text.find_last_not_of(" \t\r\n") + 1);
  double number = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (text.empty() || error != std::errc() || end != text.data() + text.size()) return {};
  return number;
}

}  // namespace save
