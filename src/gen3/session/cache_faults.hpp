// Logs each missing or damaged file of an edition's cache once. The caller goes on without the file.
#pragma once

#include <string>
#include <string_view>

namespace gen3 {

void reportCacheFault(const std::string& path, std::string_view fault);  // "is missing", "is damaged"

}  // namespace gen3
