// Writes the practice cartridges and their manifests below a folder, as the program expects to find them: those that ship, or others by
// name.
#include <filesystem>
#include <fstream>
#include <iostream>
#include <vector>

#include "core/game_version.hpp"
#include "practice/practice.hpp"

// One for each family of rules, and the one with a follower.
static constexpr std::string_view SHIPPED[] = {"tobrin", "vessik", "ostrel", "nevrin", "brakken", "torvane"};

static void write(const std::filesystem::path& path, std::string_view bytes) {
  std::filesystem::create_directories(path.parent_path());
  std::ofstream file(path, std::ios::binary);
  file.write(bytes.data(), std::streamsize(bytes.size())).flush();
  if (!file) throw std::runtime_error("could not write " + path.string());
}

int main(int count, char** arguments) try {
  if (count < 2) throw std::runtime_error("usage: make_practice FOLDER [EDITION…]");
  std::filesystem::path folder = arguments[1];
  std::vector<std::string_view> editions(arguments + 2, arguments + count);
  if (editions.empty()) editions.assign(std::begin(SHIPPED), std::end(SHIPPED));
  for (std::string_view edition : editions) {
    practice::PracticeImage made = practice::practiceImage(edition);
    write(folder / "assets/practice" / (std::string(edition) + ".bin"), made.image);
    write(folder / core::GameVersion::find(edition)->manifest(), made.manifest);
  }
} catch (const std::exception& error) {
  std::cerr << error.what() << "\n";
  return 1;
}
