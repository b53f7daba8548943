// `Json`: JSON from and to values. An array is a list; null is absent (it leaves its place in an array empty).
#pragma once

#include "base/result.hpp"
#include "base/table.hpp"

namespace base {

struct Json {
  // Compact, in the order of insertion. A table with the keys 1…n is an array; an empty one is {}.
  static Result<std::string> encode(const Value& value);
  static Result<Value> decode(std::string_view text, int maxDepth = 128);
};

}  // namespace base
