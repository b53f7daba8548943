/*
 * Builds a practice cartridge for one edition. `practiceImage` picks the generation, and a single
 * `Cartridge` then passes through one writer after another until `finish` turns it into the image.
 * Texts and sound are gathered here before they are written.
 */
#include "practice/practice.hpp"

#include "practice/gen1/tables.hpp"
#include "practice/gen1/texts.hpp"
#include "practice/sound/practice_sound.hpp"

namespace practice {

static constexpr int CONTENT = 1;

static void writeTexts(Cartridge& cartridge) {
  std::vector<Value> labels;
  std::vector<std::string> texts;
  // A label and its text share an index, so both lists have to grow in the same step.
  for (auto lines : {gen1::storyLines(), gen1::placeLines(), gen1::battleLines()}) {
    for (const gen1::Line& line : lines) {
      labels.push_back(line.label);
      texts.push_back(page(line.prose));
    }
  }
  cartridge.list("text", labels);
  cartridge.texts("text", "text", "*", texts);
}

static void writeSound(Cartridge& cartridge, std::string_view edition) {
  PracticeSound sound = practiceSound(edition);
  Value songs = sound.audio["mapSongs"];
  // Filled in only where the map has no song yet; one that the edition brings stays.
  if (songs["FIRST_FOREST"].isNone()) songs.table()->set("FIRST_FOREST", "Music_Routes2");
  cartridge.data("audio", sound.audio);
  // Where its banks lie on the cartridge, too.
  cartridge.bytes("data/generated/audio.bin", sound.bytes, size_t(sound.audio["bankOrder"][1].whole()) * Cartridge::BANK);
}

static PracticeImage firstGeneration(std::string_view edition) {
  using namespace gen1;
  Cartridge cartridge(edition, CONTENT);
  cartridge.list("flag", {{}, true});
  writeMoves(cartridge);
  writeItems(cartridge);
  writeSpecies(cartridge);
  writeTrainers(cartridge);
  writeTexts(cartridge);
  writeWorld(cartridge);
  writePictures(cartridge);
  writePeople(cartridge);
  writeBattleAnims(cartridge);
  writeSound(cartridge, edition);
  return cartridge.finish("Practice 1");
}

PracticeImage practiceImage(std::string_view edition) {
  // Any other edition gets an empty image, not an error.
  if (edition == "tobrin" || edition == "semmet") return firstGeneration(edition);
  return {};
}

}  // namespace practice
