// `Gen3Session`: the state of a player's game, which a save stores. Every field can also be reached by name, since scripts, mods and the
// storage box use it. Creatures, bag and dex are tables, whose entries are converted into records when they are first used.
#pragma once

#include "base/object.hpp"

namespace gen3 {

struct Gen3Session : Object {
  RECORD(Gen3Session)
  static constexpr bool IS_DATA = true;
  static const Alias ALIASES[7];
  // Only used while the game runs; not saved.
  static constexpr std::string_view RUNTIME[] = {"store", "game", "enteredAt", "partyProof", "questNewScene", "questMap"};

  Gen3Session();

  // The player.
  std::string version, name, rivalName;
  Value gender = 0;  // 0, 1, or a word that a mod has set
  int trainerId = 0, secretId = 0;
  int money = 0, coins = 0;
  Ref<Table> playTime;  // `hours`, `minutes`, `seconds`, `frames`

  // The player's position, and places to return to.
  std::string map, facing = "down";
  int x = 0, y = 0, elevation = 3;
  bool surfing = false, underwater = false, biking = false;
  std::optional<std::string> bikeType;  // "mach", "acro"
  std::optional<std::string> healMap;
  int healX = 0, healY = 0;
  std::optional<int> healHealerLocalId;
  Ref<Table> escapeWarp, diveWarp, dynamicWarp, lastUsedWarp;
  bool continueWarpDeferred = false;
  Ref<Table> objectState;
  int flashLevel = 0, weather = 0;

  // Creatures and items.
  Ref<Table> party, storage, dex, kivdex, mail, savedPlayerParty;
  Value move_overlay;
  Ref<Table> bag, savedPlayerBag;
  Value registeredItem;
  int berryPowder = 0, repelSteps = 0;

  // The story.
  Ref<Table> flags, vars;  // id → true; id → 0 to 65535
  Value badges, battleOutcome;
  Ref<Table> gameStats, ramScript;

  // One record for each feature, which only that feature's code reads.
  Ref<Table> safari, roamer, outbreak, trendPhrases, fameChecker, daycare, secondDaycare, frontier, frontierDomeLastMoves, secretBases;
  Value levelUpHP, registeredTexts, linkBattleRecords, trainerCard, hallOfFame, boxFlags, tv;

  // Options, data of mods and other technical records.
  Ref<Table> options, modData, meta, rng;

  Ref<Table> store;  // `version`, `flags` and `vars` of this session (the same tables), and the `special` variables of the running game
  Value game, enteredAt, partyProof, questNewScene, questMap;

  // Creates `store` from the current `flags` and `vars`. Needed after loading, and when one of the two tables was replaced.
  Table& openStore();
};

}  // namespace gen3
