// The practice edition of generation 1, room by room. Ids are those that scripts and rules use; every name, number, drawing and word behind
// them is our own.
#pragma once

#include "practice/cartridge.hpp"

namespace practice::gen1 {

void writeMoves(Cartridge& cartridge);  // and types
void writeSpecies(Cartridge& cartridge);
void writeItems(Cartridge& cartridge);
void writeTrainers(Cartridge& cartridge);
void writeWorld(Cartridge& cartridge);     // maps, tile sets, encounters, field
void writePictures(Cartridge& cartridge);  // what `art.hpp` lists
void writeBattleAnims(Cartridge& cartridge);
void writePeople(Cartridge& cartridge);  // of the map

// Only for the third edition. Call each right after the function that writes the table it adds to.
void writeThirdTrainers(Cartridge& cartridge);
void writeThirdField(Cartridge& cartridge);

}  // namespace practice::gen1
