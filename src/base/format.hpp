// `format`: Printf-style texts over values: log lines, catalog texts, messages.
#pragma once

#include <algorithm>

#include "base/result.hpp"
#include "base/value.hpp"

namespace base {

inline bool isDigit(char c) { return c >= '0' && c <= '9'; }
inline bool isDigits(std::string_view text) { return !text.empty() && std::ranges::all_of(text, isDigit); }

// Values beyond the directives are ignored; a missing or unfitting one and an invalid directive are failures.
// An object, since compilers look for a function beside its arguments too: for a `std::string` they would find `std::format`.
inline constexpr struct Format {
  Result<std::string> operator()(std::string_view text, Args values) const;

  template <class... V>
  Result<std::string> operator()(std::string_view text, const V&... values) const {
    const std::array<Value, sizeof...(V)> list{Value(values)...};
    return (*this)(text, Args(list));
  }
} format;

// A directive of a format text: "%" flags width .precision letter.
struct Directive {
  std::string_view flags;
  int width = -1, precision = -1;  // -1: not given
  char letter = 0;
  size_t length = 0;  // bytes of the format text it takes; 0: no directive stands there
};
Directive directiveAt(std::string_view format, size_t percent);

}  // namespace base
