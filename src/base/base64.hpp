// Standard Base64 with padding. The decoder takes canonical text only.
#pragma once

#include <string_view>

#include "base/result.hpp"

namespace base {

struct Base64 {
  static std::string encode(std::string_view bytes);
  static Result<std::string> decode(std::string_view text);
};

}  // namespace base
