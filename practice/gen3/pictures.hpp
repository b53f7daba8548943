// Generation 1's drawings in the third's frames: 64 × 64, in the middle at the bottom, one dye of four shades.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "practice/art/art.hpp"
#include "practice/words/words.hpp"

namespace practice::gen3 {

constexpr int SIDE = 64;

class Pictures {
 public:
  Pictures();

  // A round shape where nobody has drawn anything yet.
  Picture front(const std::string& name) const;
  Picture back(const std::string& name) const;                                               // drawn at half its size
  Picture creature(std::string_view folder, int species, const CreatureWords& words) const;  // "battle/front/", "battle/back/"
  Picture icon(std::string_view name) const;                                                 // two frames of 32 × 32

 private:
  const Picture* find(const std::string& name) const;
  std::map<std::string, Picture> drawn_;
};

Picture framed(const Picture& picture);                    // in the middle below, its surroundings clear
std::vector<uint16_t> colours(char dye, char shadow = 0);  // for `Cartridge::sheet`

}  // namespace practice::gen3
