// The practice editions of generation 3, room by room. Numbers are those that the rules know; every name, drawing and word behind them is
// our own. Pictures that are not drawn yet are plain shapes of the right size.
#pragma once

#include "practice/gen3/constants.hpp"
#include "practice/gen3/places.hpp"
#include "practice/practice.hpp"
#include "practice/words/words.hpp"

namespace practice::gen3 {

inline const std::string ROOT = "data/generated/gba/";

class Folder {  // of pictures; frames lie one above the other
 public:
  Folder(Cartridge& cartridge, std::string_view name) : cartridge_(cartridge), path_(ROOT + "ui/" + std::string(name) + "/") {}
  void add(std::string_view name, const Picture& picture, int height, const std::vector<uint16_t>& colours) {
    const std::string file = std::string(name) + ".rgba";
    cartridge_.sheet(path_ + file, picture, colours);
    rows->set(name, table({{"file", file}, {"w", picture.width}, {"h", height}, {"frames", picture.height / height}}));
  }
  void finish() const { cartridge_.data(path_ + "manifest.tdat", rows); }
  Ref<Table> rows = table();

 private:
  Cartridge& cartridge_;
  std::string path_;
};

void writeWorld(Cartridge& cartridge, Constants& constants, const World& world, bool dunmere);  // maps, tile sets, scripts, wild creatures
void writePeople(Cartridge& cartridge, Constants& constants, bool dunmere);                     // as they look on the map
int typeId(std::string_view type);
constexpr int HIDDEN_MOVES[] = {15, 19, 57, 70, 148, 249, 127, 291};  // that work on the map, and are never forgotten
std::string_view typeName(int type);
std::vector<MoveInfo> allMoves();
std::vector<MoveInfo> sparringMoves();  // one move for each effect that moves can have
void writeMoves(Cartridge& cartridge, Constants& constants);
bool targetsUser(const MoveInfo& move);  // acts on its user, without a foe
void writeBattleAnimations(Cartridge& cartridge);
// By move number: the rows of ANIM_ROUTINES that each shows. Routines that the scripts in `occasions` use are left out.
std::map<int, std::vector<std::string_view>> routinesOf(std::span<const MoveInfo> moves, std::string_view occasions);
void writeCreatures(Cartridge& cartridge, Constants& constants, bool dunmere);
std::string_view labelOf(int item);  // empty: the item has none
void writeItems(Cartridge& cartridge, Constants& constants, bool dunmere);
void writeTrainers(Cartridge& cartridge, Constants& constants, bool dunmere);
constexpr int SPARRING = 500;  // the trainer with this number plus that of an effect shows it
struct Scripts;
void writeSparring(Scripts& scripts, const std::string& key);  // the talk of the sparring partner
void writeTrainerAi(Cartridge& cartridge);
void writeBattleWords(Cartridge& cartridge, bool dunmere);
void addDescriptions(Table& tables);                             // descriptions of moves, abilities and natures
void writeWords(Cartridge& cartridge);                           // texts of the program's own screens and menus
void writeLighting(Cartridge& cartridge);                        // of the first family's league
void writeExtra(Cartridge& cartridge, std::string_view prefix);  // only for the second family
void writeWeather(Cartridge& cartridge, bool dunmere);
void writeEffects(Cartridge& cartridge, bool dunmere);  // field effects
void writeScreens(Cartridge& cartridge, const Constants& constants, bool dunmere);
void writeBattle(Cartridge& cartridge, bool dunmere);                          // only pictures
void writeBattleFacilities(Cartridge& cartridge, const Constants& constants);  // battle houses of the second family
void writeTorvaneTransitions(Cartridge& cartridge);
void writeSound(Cartridge& cartridge, const Constants& constants, const World& world);

PracticeImage cartridgeImage(std::string_view edition);

}  // namespace practice::gen3
