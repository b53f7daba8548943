// `Result`: a value, or a short error message for people. Expected failures are returned this way; exceptions are left to the nearest
// `guard`.
#pragma once

#include <string>
#include <tl/expected.hpp>

#include "base/rooms.hpp"

namespace base {

template <class T = void>
using Result = tl::expected<T, std::string>;

inline tl::unexpected<std::string> fail(std::string message) { return tl::unexpected<std::string>(std::move(message)); }

}  // namespace base
