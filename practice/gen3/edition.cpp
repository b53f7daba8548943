#include "practice/gen3/letters.hpp"
#include "practice/gen3/tables.hpp"

namespace practice::gen3 {

static constexpr int CONTENT = 1;

PracticeImage thirdGeneration(std::string_view edition) {
  const bool dunmere = edition != "brakken" && edition != "sollow";
  Cartridge cartridge(edition, CONTENT);
  Constants constants(dunmere);
  const World world = dunmere ? dunmereWorld() : kestmarWorld();
  // Scripts and maps name what the others number.
  writeMoves(cartridge, constants);
  writeCreatures(cartridge, constants, dunmere);
  writeItems(cartridge, constants, dunmere);
  writeTrainers(cartridge, constants);
  writePeople(cartridge, constants, dunmere);
  writeWorld(cartridge, constants, world, dunmere);
  dunmere ? writeExtra(cartridge) : writeLighting(cartridge);
  writeWeather(cartridge, dunmere);
  writeEffects(cartridge, dunmere);
  writeWords(cartridge);
  writeLetters(cartridge);
  writeScreens(cartridge, constants);
  writeSound(cartridge, constants, world);
  constants.write(cartridge);
  return cartridge.finish("Practice 1");
}

}  // namespace practice::gen3
