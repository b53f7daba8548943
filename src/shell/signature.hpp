// Verifies signatures. Downloaded files must not be run unless this succeeds.
#pragma once

#include <string_view>

namespace shell {

// Ed25519. `key`: 64 hexadecimal digits, `signature`: 128. False for every invalid or malformed input.
bool signedBy(std::string_view key, std::string_view message, std::string_view signature);

}  // namespace shell
