// The maps of a generation-3 edition as pictures with everybody who stands there, for those who draw and write them. `who.txt` lists
// them, where they stand and what they say.
#pragma once

#include <filesystem>
#include <string>

namespace practice {

void drawThirdWorld(const std::filesystem::path& folder, const std::string& edition);

}  // namespace practice
