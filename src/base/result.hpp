// A result, or a short message for people. Failures are values; exceptions are for the nearest `guard`.
#pragma once

#include <string>
#include <tl/expected.hpp>

#include "base/rooms.hpp"

namespace base {

template <class T = void>
using Result = tl::expected<T, std::string>;

inline tl::unexpected<std::string> fail(std::string message) { return tl::unexpected<std::string>(std::move(message)); }

}  // namespace base
