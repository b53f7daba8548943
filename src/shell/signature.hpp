// Proves that data came from the holder of a key. Nothing that was downloaded may run before this said so.
#pragma once

#include <string_view>

namespace shell {

// Ed25519. `key`: 64 hexadecimal digits, `signature`: 128. False for all that is not valid, malformed input included.
bool signedBy(std::string_view key, std::string_view message, std::string_view signature);

}  // namespace shell
