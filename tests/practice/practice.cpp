#include "practice/practice.hpp"

#include "practice/gen1/tables.hpp"
#include "practice/gen1/texts.hpp"
#include "practice/sound/practice_sound.hpp"

namespace practice {

static constexpr int CONTENT = 1;

std::string lower(std::string_view id) {
  std::string out(id);
  for (char& letter : out) letter = char(std::tolower(letter));
  return out;
}

std::vector<std::string> split(std::string_view text, char separator) {
  std::vector<std::string> parts;
  while (!text.empty()) {
    std::string_view part = text.substr(0, text.find(separator));
    text.remove_prefix(std::min(text.size(), part.size() + 1));
    size_t from = part.find_first_not_of(" \n");
    if (from != std::string_view::npos) parts.emplace_back(part.substr(from, part.find_last_not_of(" \n") + 1 - from));
  }
  return parts;
}

static void writeTexts(Cartridge& cartridge) {
  std::vector<Value> labels;
  std::vector<std::string> texts;
  for (auto lines : {storyLines(), placeLines(), battleLines()}) {
    for (const Line& line : lines) {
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
  if (songs["FIRST_FOREST"].isNone()) songs.table()->set("FIRST_FOREST", "Music_Routes2");
  cartridge.data("audio", sound.audio);
  // Where its banks lie on the cartridge, too.
  cartridge.bytes("data/generated/audio.bin", sound.bytes, size_t(sound.audio["bankOrder"][1].whole()) * Cartridge::BANK);
}

static PracticeImage firstGeneration(std::string_view edition) {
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
  if (edition == "tobrin" || edition == "semmet" || edition == "vessik") return firstGeneration(edition);
  return {};
}

}  // namespace practice
