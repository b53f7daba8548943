// Creatures that only generation 3 has. It numbers them in its own way; other generations use the national number.
#pragma once

#include <vector>

#include "practice/art/art.hpp"
#include "practice/words/words.hpp"

namespace practice::gen3 {

struct Gen3Creature {
  int species;
  CreatureInfo words;
};
std::vector<Gen3Creature> allCreatures();  // those of all generations first

std::string coatOf(int species, std::string_view types);  // three dyes
std::string shinyCoat(std::string_view coat);             // the colours of the rare form

constexpr int CRY_RATE = 11025, EFFECT_RATE = 22050;
struct Recording {
  std::string bytes;  // eight bits a sample
  double loudness;    // 1: full scale
};
std::string cryOf(const CreatureInfo& words);
Recording effectOf(std::string_view name);  // of generation 1

std::vector<Artwork> gen3CreatureArt();  // under "battle/front/dez_<species>"

constexpr int LETTER_FORMS = 28, LETTER_CREATURE = 201, FIRST_LETTER_FORM = 413, WEATHER_CREATURE = 385, HATS = 4;
Picture letterCreature(int letter);                         // A is 0; "!" and "?" come last
std::vector<Picture> weatherCreature(bool behind = false);  // one body, four hats

}  // namespace practice::gen3
