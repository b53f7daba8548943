/*
 * Builds one practice cartridge from an edition's id. A table row gives the edition its family,
 * plant colour and creature swaps, and the world is prepared from that row before anything is
 * written. One Cartridge and one Constants then pass through the writers in turn, so later writers
 * can rely on what earlier ones put there. Some writers run for one family or one edition only.
 */
#include <algorithm>

#include "practice/gen3/letters.hpp"
#include "practice/gen3/tables.hpp"

namespace practice::gen3 {
namespace {

constexpr int CONTENT = 1;

// Cartridges of a family share their maps. Each has other wild creatures, and a colour of its own for all plants.
struct Edition {
  std::string_view id;
  // The older flag is read only where dunmere is true; kestmarWorld takes no such argument.
  bool dunmere, older = false;
  char growth = 'g';
  std::string_view swaps = {};
};
constexpr Edition EDITIONS[] = {
    {"brakken", false},
    {"sollow", false, false, 'U', "DEZ_009 DEZ_137, DEZ_055 DEZ_022, DEZ_062 DEZ_031, DEZ_017 DEZ_074, DEZ_123 DEZ_127, DEZ_083 DEZ_052"},
    {"torvane", true},
    {"garrith", true, true, 'O', "DEZ_009 DEZ_137, DEZ_062 DEZ_031, DEZ_104 DEZ_063"},
    {"velmar", true, true, 'M', "DEZ_011 DEZ_067, DEZ_013 DEZ_060, DEZ_065 DEZ_077"},
};

}  // namespace

PracticeImage cartridgeImage(std::string_view id) {
  const Edition* edition = std::ranges::find(EDITIONS, id, &Edition::id);
  // An id without a row yields a default image, before any cartridge exists.
  if (edition == std::end(EDITIONS)) return {};
  const bool dunmere = edition->dunmere;
  Cartridge cartridge(id, CONTENT);
  Constants constants(dunmere);
  World world = dunmere ? dunmereWorld(edition->older) : kestmarWorld();
  world.swaps = edition->swaps;
  // Only pairs whose second colour is 'g' take the edition's plant colour; the others keep their
  // own growth.
  for (TilesetPair::Style& pair : world.pairs)
    if (pair.colours[1] == 'g') pair.growth = edition->growth;
  // Constants that the other tables number, and that scripts and maps use by name: these come first.
  writeMoves(cartridge, constants);
  writeCreatures(cartridge, constants, dunmere);
  writeItems(cartridge, constants, dunmere);
  writeTrainers(cartridge, constants, dunmere);
  writeTrainerAi(cartridge);
  writeBattleWords(cartridge, dunmere);
  writePeople(cartridge, constants, dunmere);
  writeWorld(cartridge, constants, world, dunmere);
  if (dunmere)
    writeExtra(cartridge, world.prefix);
  else
    writeLighting(cartridge);
  writeWeather(cartridge, dunmere);
  writeEffects(cartridge, dunmere);
  writeBattleAnimations(cartridge);
  writeWords(cartridge);
  writeLetters(cartridge);
  writeScreens(cartridge, constants, dunmere);
  writeBattle(cartridge, dunmere);
  if (dunmere) writeBattleFacilities(cartridge, constants);
  if (cartridge.edition() == "torvane") writeTorvaneTransitions(cartridge);
  writeSound(cartridge, constants, world);
  // Constants go out after the last writer that is handed them.
  constants.write(cartridge);
  return cartridge.finish("Practice 1");
}

}  // namespace practice::gen3
