// Pictures of a generation-3 edition's maps with all their people, as a help for drawing and writing them. `who.txt` lists the people,
// their places and their lines.
#pragma once

#include <filesystem>
#include <string>

namespace practice {

void drawGen3World(const std::filesystem::path& folder, const std::string& edition);

}  // namespace practice
