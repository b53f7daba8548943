// What is missing in an edition's cache, or cannot be used, is said once in the log; the caller goes on without it.
#pragma once

#include <string>
#include <string_view>

namespace gen3 {

void reportCacheFault(const std::string& path, std::string_view fault);  // "is missing", "is damaged"

}  // namespace gen3
