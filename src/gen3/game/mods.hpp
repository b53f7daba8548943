// `ModTables`: a running edition as its mods find it. Their records carry names; what a mod changes goes into the tables of the rules at
// once. The owner makes one before it loads the mods and drops it after they have ended.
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
  std::unique_ptr<ModAudio> sounds_;  // with the first one that a mod brings
};

// `world` of a mod's handle: `warpTo`, `addCharacter`, `removeCharacter`. None of them does anything while nobody plays.
Value modWorld(Game& game, const std::string& mod);
void clearCharacters(Game& game);  // a play is over: the next one has others

}  // namespace gen3
