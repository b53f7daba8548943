// The practice edition of generation 2, table by table. Words and numbers come from `words/`.
#pragma once

#include "practice/cartridge.hpp"
#include "practice/sound/songs.hpp"
#include "practice/words/words.hpp"

namespace practice::gen2 {

void writeMoves(Cartridge& cartridge);  // types and the rules of battle too
void writeItems(Cartridge& cartridge);
void writeCreatures(Cartridge& cartridge);
void writeTrainers(Cartridge& cartridge);
void writeBattleLines(Cartridge& cartridge);
void writeWorld(Cartridge& cartridge);  // maps, tile sets, scripts
void writeField(Cartridge& cartridge);  // encounters, shops, phone, trades, landmarks …
void writeColours(Cartridge& cartridge);
void writePictures(Cartridge& cartridge);  // with the two below
void writeLetters(Cartridge& cartridge);
void writeScreens(Cartridge& cartridge, const Picture& battleTiles);
void writeBattleAnims(Cartridge& cartridge);
std::span<const Song> tickhavenSongs();
void writeSound(Cartridge& cartridge);  // last: its banks lie far behind

std::vector<Artwork> leaderArt();  // of the leaders that only this edition has
Picture girl(), girlBack();        // the player in `nevrin` who says that she is a girl

inline Value rgb(uint32_t colour) { return list({int(colour >> 16), int(colour >> 8 & 255), int(colour & 255)}); }

constexpr int LETTER_CREATURE = 201;

// Trainers of class SPARRING: one for each effect that a move can have. `name` is the move that shows it.
struct SparringMove {
  std::string_view name, move;
};
std::vector<SparringMove> sparringMoves();
std::string labelOf(const ItemInfo& item);     // two lines at most
int itemNumber(std::string_view id);           // as trainers' attributes have it
int effectNumber(std::string_view name);       // as animations have it
std::vector<std::string_view> machineMoves();  // in the order of the machines

}  // namespace practice::gen2
