// Generation 1's drawings in the third's frames: 64 × 64, in the middle at the bottom, in up to three dyes.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "practice/art/art.hpp"
#include "practice/words/words.hpp"

namespace practice::gen3 {

constexpr int SIDE = 64, TONES = 5;
constexpr uint8_t NOTHING = 4;                                                        // transparent: no shade of the drawing
constexpr uint8_t ink(int dye, int tone) { return uint8_t(1 + dye * TONES + tone); }  // 0 is clear
// The old four shades on five tones: half tones lie in between.
constexpr int TONE_OF[] = {0, 1, 3, 4};

enum class Who { Creature, Person };  // people have a colour for skin

class Pictures {
 public:
  Pictures();

  // A round shape where no drawing exists yet.
  Picture front(const std::string& name, Who who = Who::Creature) const;
  Picture back(const std::string& name, Who who = Who::Creature) const;                     // drawn at half its size
  Picture creature(std::string_view folder, int species, const CreatureInfo& words) const;  // "battle/front/", "battle/back/"
  Picture icon(std::string_view name) const;                                                // two frames of 32 × 32

 private:
  const Picture* find(const std::string& name) const;
  std::map<std::string, Picture> drawn_;
};

Picture framed(const Picture& picture, Who who = Who::Creature);  // in the middle below, its surroundings clear
Picture doubled(const Picture& small);                            // twice as large, with rounded corners
// For `Cartridge::sheet`: of up to three dyes. What is pale has a white of its own.
std::vector<uint16_t> colours(std::string_view dyes);

}  // namespace practice::gen3
