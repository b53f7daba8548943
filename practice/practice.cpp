/*
 * Chooses the generation that an edition belongs to and has its cartridge written table by table.
 * For the first two generations one Cartridge passes through a fixed row of writers, each adding
 * its part, and finish turns the whole into image and manifest. The third has its own function for
 * all of this. Editions with a follower get additional trainers, texts, field data and sounds on
 * the way.
 */
#include "practice/practice.hpp"

#include "practice/gen1/story_places.hpp"
#include "practice/gen1/tables.hpp"
#include "practice/gen1/texts.hpp"
#include "practice/gen2/lirrow.hpp"
#include "practice/gen2/tables.hpp"
#include "practice/gen3/tables.hpp"
#include "practice/sound/practice_sound.hpp"

namespace practice {

static constexpr int CONTENT = 1;

// All lines are gathered in one table by label before anything is written. The follower's lines
// come last, so they replace a line that has the same label.
static void writeTexts(Cartridge& cartridge) {
  auto lines = table();
  for (const gen1::Line& line : gen1::battleLines()) lines->set(line.label, page(line.prose, PageKind::Battle));
  for (auto group : {gen1::storyLines(), gen1::placeLines(), gen1::laterLines(), gen1::cityLines(), gen1::lastLines()})
    for (const gen1::Line& line : group) lines->set(line.label, page(line.prose));
  if (cartridge.hasFollower())
    for (const gen1::Line& line : gen1::thirdLines()) lines->set(line.label, page(line.prose));
  // Labels and texts are filled in the same pass, so an index means the same line in both lists.
  std::vector<Value> labels;
  std::vector<std::string> texts;
  for (const auto& [label, text] : *lines) {
    labels.push_back(label);
    texts.emplace_back(text.text());
  }
  cartridge.list("text", labels);
  cartridge.texts("text", "text", "*", texts);
}

// Adds the story's songs to the sound data, then writes the description, the banks and the
// follower's cries.
static void writeFirstSound(Cartridge& cartridge, std::string_view edition) {
  PracticeSound sound = practiceSound(edition);
  Value songs = sound.audio["mapSongs"];
  // Fills a gap only: a song that the edition already has for this map stays.
  if (songs["FIRST_FOREST"].isNone()) songs.table()->set("FIRST_FOREST", "Music_Routes2");
  gen1::addStorySongs(*songs.table());
  // Stays empty without a follower, so the last loop then writes no cries.
  std::vector<std::string> voice;
  if (cartridge.hasFollower()) {
    for (const char* house : {"TOWN4_CARERS_HOUSE", "BEACH_HOUSE"}) songs.table()->set(house, "Music_House");
    voice = followerVoice();
    sound.audio.table()->set("followerCries", voice.size());
  }
  // The songs belong to this table, so every change to them and the number of cries must be made
  // before it is written.
  cartridge.data("audio", sound.audio);
  // The banks lie at the same numbers on the cartridge.
  cartridge.bytes("data/generated/audio.bin", sound.bytes, size_t(sound.audio["bankOrder"][1].whole()) * Cartridge::BANK);
  // The files count from 1: the first cry is cry_01.wav.
  for (size_t i = 0; i < voice.size(); ++i)
    cartridge.bytes("assets/generated/audio/follower_cries/cry_0" + std::to_string(i + 1) + ".wav", voice[i]);
}

static PracticeImage firstGeneration(std::string_view edition) {
  using namespace gen1;
  Cartridge cartridge(edition, CONTENT);
  cartridge.list("flag", {{}, true});
  writeMoves(cartridge);
  writeItems(cartridge);
  writeStoryItems(cartridge);
  writeSpecies(cartridge);
  writeStorySpecies(cartridge);
  writeTrainers(cartridge);
  writeStoryTrainers(cartridge);
  if (cartridge.hasFollower()) writeThirdTrainers(cartridge);
  writeTexts(cartridge);
  writeWorld(cartridge);
  writeStoryField(cartridge);
  if (cartridge.hasFollower()) writeThirdField(cartridge);
  writePictures(cartridge);
  writePeople(cartridge);
  writeBattleAnims(cartridge);
  writeFirstSound(cartridge, edition);
  return cartridge.finish("Practice 1");
}

static PracticeImage secondGeneration(std::string_view edition) {
  using namespace gen2;
  Cartridge cartridge(edition, CONTENT);
  // Set before the first writer runs, so that it is in place for all of them.
  if (edition == "lirrow") cartridge.adapt = adaptLirrow;
  writeMoves(cartridge);
  writeItems(cartridge);
  writeCreatures(cartridge);
  writeTrainers(cartridge);
  writeBattleLines(cartridge);
  writeWorld(cartridge);
  writeField(cartridge);
  writeColours(cartridge);
  writePictures(cartridge);
  writeBattleAnims(cartridge);
  writeSound(cartridge);
  return cartridge.finish("Practice 1");
}

// Any name not listed here goes to the third generation, so a new edition of the first two must be
// added to one of these lines.
PracticeImage practiceImage(std::string_view edition) {
  if (edition == "tobrin" || edition == "semmet" || edition == "vessik") return firstGeneration(edition);
  if (edition == "ostrel" || edition == "lirrow" || edition == "nevrin") return secondGeneration(edition);
  return gen3::cartridgeImage(edition);
}

}  // namespace practice
