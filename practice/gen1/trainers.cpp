/*
 * Turns short strings about trainers into the "trainers" table of the cartridge. writeTrainers
 * goes through TRAINERS_OF_MAPS, lets inEdition swap in another row when the cartridge has a
 * follower, and then splits the party text into lists of species and level. Optional parts, such
 * as the AI layers and the special moves of the boss, are added only where they apply. The
 * finished table is handed over once, at the end.
 */
#include "practice/gen1/tables.hpp"

namespace practice::gen1 {
namespace {

// The views point to literals in the constant tables below, so rows can be passed by reference and
// nothing has to be freed.
struct Trainer {
  // The id is both the key of the written row and what inEdition matches on; picture is a file
  // name without folder or ending.
  std::string_view id, name, picture;
  int baseMoney;
  // The order of the parties counts, because people on the maps choose theirs by number. Where the
  // text runs over several literals, the "|" or space at the seam must stay, or two entries grow
  // together.
  std::string_view parties;  // "|" between them: "5 STARTER_WATER | 9 DEZ_007, 8 STARTER_WATER"
  // Numbers with commas between them; if empty, the row gets no "aiMods" key at all.
  std::string_view aiMods = {};
};

// Three parties for each meeting with the rival: for those who chose fire, water and grass.
constexpr Trainer TRAINERS_OF_MAPS[] = {
    {"OPP_RIVAL1", "RIVAL", "rival1", 35,
     "5 STARTER_WATER | 5 STARTER_GRASS | 5 STARTER_FIRE |"
     "9 DEZ_007, 8 STARTER_WATER | 9 DEZ_007, 8 STARTER_GRASS | 9 DEZ_007, 8 STARTER_FIRE |"
     "18 DEZ_008, 15 DEZ_009, 17 DEZ_004 | 18 DEZ_008, 15 DEZ_009, 17 DEZ_006 | 18 DEZ_008, 15 DEZ_009, 17 DEZ_002"},
    {"OPP_RIVAL2", "RIVAL", "rival1", 65,
     "20 DEZ_008, 18 DEZ_010, 20 DEZ_004 | 20 DEZ_008, 18 DEZ_010, 20 DEZ_006 | 20 DEZ_008, 18 DEZ_010, 20 DEZ_002 |"
     "25 DEZ_008, 23 DEZ_010, 22 DEZ_013, 25 DEZ_004 | 25 DEZ_008, 23 DEZ_010, 22 DEZ_013, 25 DEZ_006 | 25 DEZ_008, 23 DEZ_010, 22 "
     "DEZ_013, 25 DEZ_002 |"
     "37 DEZ_008, 35 DEZ_010, 35 DEZ_015, 40 DEZ_004 | 37 DEZ_008, 35 DEZ_010, 35 DEZ_015, 40 DEZ_006 | 37 DEZ_008, 35 DEZ_010, 35 "
     "DEZ_015, 40 DEZ_002 |"
     "47 DEZ_008, 45 DEZ_014, 47 DEZ_016, 50 DEZ_015, 53 DEZ_004 | 47 DEZ_008, 45 DEZ_014, 47 DEZ_016, 50 DEZ_015, 53 DEZ_006 |"
     "47 DEZ_008, 45 DEZ_014, 47 DEZ_016, 50 DEZ_015, 53 DEZ_002",
     "1, 3"},
    {"OPP_PROF_MENTOR", "MENTOR", "mentor", 99,
     "66 DEZ_012, 66 DEZ_018, 67 DEZ_014, 68 DEZ_008, 70 DEZ_004 | 66 DEZ_012, 66 DEZ_018, 67 DEZ_014, 68 DEZ_008, 70 DEZ_006 |"
     "66 DEZ_012, 66 DEZ_018, 67 DEZ_014, 68 DEZ_008, 70 DEZ_002",
     "1, 3"},
    {"OPP_BOSS", "MOLDWARP", "boss", 99,
     "25 DEZ_013, 24 DEZ_009, 29 DEZ_014 | 37 DEZ_010, 35 DEZ_013, 41 DEZ_014 | 45 DEZ_013, 42 DEZ_010, 44 DEZ_002, 45 DEZ_006, 50 DEZ_014",
     "1, 3"},
    {"OPP_KITE_BOY", "KITE BOY", "kite_boy", 15, "6 DEZ_007 | 5 DEZ_009, 5 DEZ_007"},
    {"OPP_GARDENER", "GARDENER", "gardener", 18, "6 DEZ_011, 6 DEZ_011 | 7 DEZ_011"},
    {"OPP_DIGGER", "DIGGER", "digger", 50, "39 DEZ_013, 39 DEZ_013 | 41 DEZ_010, 41 DEZ_013", "1"},
    {"OPP_SCOUT", "SCOUT", "scout", 35, "42 DEZ_008, 41 DEZ_012", "1, 3"},
};

// In the third edition the rival keeps the creature from the table. The results of the first battles decide which one joins it: the heron,
// the bear or the shrew.
constexpr Trainer RIVALS_OF_THE_THIRD[] = {
    {"OPP_RIVAL1", "RIVAL", "rival1", 35, "5 DEZ_009 | 9 DEZ_007, 8 DEZ_009 | 18 DEZ_008, 15 DEZ_013, 17 DEZ_010"},
    {"OPP_RIVAL2", "RIVAL", "rival1", 65,
     "19 DEZ_008, 16 DEZ_013, 20 DEZ_010 |"
     "22 DEZ_008, 20 DEZ_010, 25 DEZ_015 | 22 DEZ_008, 20 DEZ_010, 25 DEZ_002 | 22 DEZ_008, 20 DEZ_010, 25 DEZ_004 |"
     "37 DEZ_008, 35 DEZ_010, 40 DEZ_015 | 37 DEZ_008, 35 DEZ_010, 40 DEZ_002 | 37 DEZ_008, 35 DEZ_010, 40 DEZ_004 |"
     "47 DEZ_008, 45 DEZ_014, 47 DEZ_010, 53 DEZ_015 | 47 DEZ_008, 45 DEZ_014, 47 DEZ_010, 53 DEZ_002 |"
     "47 DEZ_008, 45 DEZ_014, 47 DEZ_010, 53 DEZ_004",
     "1, 3"},
};

// Returns a reference to the constant table or to the argument itself, so the argument must
// outlive the result.
const Trainer& inEdition(const Trainer& trainer, bool hasFollower) {
  // Must loop by reference: the address of a copy would be dead after the return.
  for (const Trainer& other : RIVALS_OF_THE_THIRD)
    if (hasFollower && other.id == trainer.id) return other;
  return trainer;
}

}  // namespace

void writeTrainers(Cartridge& cartridge) {
  auto trainers = table();
  for (const Trainer& common : TRAINERS_OF_MAPS) {
    const Trainer& trainer = inEdition(common, cartridge.hasFollower());
    auto parties = list();
    // "9 DEZ_007, 8 STARTER_WATER" becomes one party of two: level 9 DEZ_007 first, then level 8
    // STARTER_WATER.
    for (const std::string& slots : split(trainer.parties, '|')) {
      auto party = list();
      for (const std::string& slot : split(slots)) {
        auto parts = split(slot, ' ');
        // The level is written first in the text, so parts[0] must be a number; std::stoi throws
        // if it isn't.
        party->append(table({{"species", parts[1]}, {"level", std::stoi(parts[0])}}));
      }
      parties->append(party);
    }
    auto row = table({{"id", trainer.id},
                      {"name", trainer.name},
                      {"baseMoney", trainer.baseMoney},
                      {"parties", parties},
                      {"pic", "assets/generated/battle/trainers/" + std::string(trainer.picture) + ".png"}});
    if (auto mods = split(trainer.aiMods); !mods.empty()) {
      auto layers = list();
      for (const std::string& mod : mods) layers->append(std::stoi(mod));
      row->set("aiMods", layers);
    }
    if (cartridge.hasFollower() && trainer.id == "OPP_BOSS") {  // in the other editions the rules know this by themselves
      auto trapdoor = table({{"dez", 5}, {"slot", 3}, {"move", "FISSURE"}});
      // Party numbers count from one here: the boss has three parties, so 3 means the last.
      row->set("specialMoves", list({table({{"party", 3}, {"moves", list({trapdoor})}})}));
    }
    trainers->set(trainer.id, row);
  }
  cartridge.data("trainers", trainers);
}

}  // namespace practice::gen1
