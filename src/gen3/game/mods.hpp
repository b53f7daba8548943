// `ModTables`: the tables of a running edition for mods. They use names instead of numbers, and changes are written into the rules' tables
// at once. The owner creates it before it loads the mods and deletes it after they have ended.
#pragma once

#include "gen3/audio/mod_audio.hpp"
#include "gen3/creatures/compat.hpp"
#include "mods/loader.hpp"

namespace gen3 {

class ModTables {
 public:
  explicit ModTables(Game& game) : game_(game), names_(game) {}
  ~ModTables();

  void publish(mods::ModLinks& links);  // before the mods are loaded

 private:
  void publishGame();
  void publishNames();
  Result<> changed(std::string_view registry, const std::string& id, const Value& fields);
  void changeSpecies(const std::string& id, const Value& fields);
  void changeMove(const std::string& id, const Value& fields);
  void changeItem(const std::string& id, const Value& fields);
  void changeTrainer(const std::string& id, const Value& fields);
  void changeEncounters(const std::string& id, const Value& fields);
  void changeType(const std::string& id, const Value& fields);
  void changeText(const std::string& id, const Value& text);
  void changeSound(const std::string& id, const Value& fields);

  Game& game_;
  const Gen3Compat names_;
  std::unique_ptr<ModAudio> sounds_;  // created for the first sound of a mod
};

// `world` of a mod's handle: `warpTo`, `addCharacter`, `removeCharacter`. Without a running game they do nothing.
Value modWorld(Game& game, const std::string& mod);
void clearCharacters(Game& game);  // removes the characters of all mods when a game ends

}  // namespace gen3
