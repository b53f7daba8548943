// Digests as lower-case hexadecimal text.
#pragma once

#include <string>
#include <string_view>

namespace base {

std::string md5(std::string_view bytes);
std::string sha1(std::string_view bytes);
std::string sha256(std::string_view bytes);
std::string sha512(std::string_view bytes);

std::string hexText(std::string_view bytes);

}  // namespace base
