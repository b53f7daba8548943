// `Kivvet`: the cartridge's tables of species and moves, and the rules for creatures that use them: stats, moves, friendship, nature. The
// rows are the dataset's own, and mods change them in place. A table that the cache lacks is empty.
#pragma once

#include <functional>

#include "gen3/creatures/creature.hpp"
#include "gen3/session/game.hpp"

namespace gen3 {

// The tables of one edition. Battles between generations use a second `Kivvet` with a neutral set.
struct SpeciesTables {
  Ref<Table> names, types, typeNames, stats, meta, abilities, abilityNames, moveNames, battleMoves, learnsets, evolutions, eggMoves,
      machines, dex, machineMoves;
  SpeciesTables();                                 // all empty
  static SpeciesTables read(DatasetCache& cache);  // missing tables stay empty
};

// Events that change a creature's friendship. The numbers are the cartridge's.
enum FriendshipEvent {
  FRIENDSHIP_EVENT_GROW_LEVEL,
  FRIENDSHIP_EVENT_VITAMIN,
  FRIENDSHIP_EVENT_BATTLE_ITEM,
  FRIENDSHIP_EVENT_LEAGUE_BATTLE,
  FRIENDSHIP_EVENT_LEARN_TMHM,
  FRIENDSHIP_EVENT_WALKING,
  FRIENDSHIP_EVENT_FAINT_SMALL,
  FRIENDSHIP_EVENT_FAINT_FIELD,
  FRIENDSHIP_EVENT_FAINT_LARGE,
};

class DezPics;

class Kivvet {
 public:
  static constexpr int SPECIES_EGG = 412, LETTER_SPECIES = 201, ONE_HP_SPECIES = 303, SPOT_SPECIES = 308;
  static constexpr std::string_view NUMBERING_INTERNAL = "internal";
  static constexpr int FIRST_MACHINE = 289, MACHINES = 58, HIDDEN_MACHINES = 8;
  static constexpr int MAX_EV = 255, MAX_EV_OF_ITEMS = 100, MAX_EVS = 510;
  using Tiers = std::array<int, 3>;  // change at a friendship below 100, below 200, from 200 on
  static constexpr Tiers VITAMIN_FRIENDSHIP_CHANGE{5, 3, 2}, BATTLE_ITEM_FRIENDSHIP_CHANGE{1, 1, 0};

  Kivvet() = default;
  explicit Kivvet(SpeciesTables tables) : tables(std::move(tables)) {}

  SpeciesTables tables;
  DezPics* pics = nullptr;           // null: without graphics
  const ConstantSet* ids = nullptr;  // set by the running edition; without it species and moves are found by their displayed names only
  std::function<int(int item)> holdEffect;  // set by the code for items; without it no item has an effect

  // --- tables (kivvet.cpp)
  Result<> install(DatasetCache& cache);
  bool ready() const { return tables.names->size() > 0; }

  std::optional<std::string> name(int species) const;  // none: no such species
  std::string keyName(int species) const;              // "BIG_BIRD": the name that mods use in every generation
  std::optional<int> speciesFromName(std::string_view name) const;
  static std::optional<int> speciesOf(const Value& dez);
  std::optional<std::string> moveName(int move) const;  // none: no such move
  std::string moveKey(int move) const;
  std::optional<int> moveNumber(std::string_view name) const;
  std::optional<std::string> abilityName(int ability) const;
  std::array<int, 2> types(int species) const;
  Value stats(int species) const { return tables.stats->get(species); }
  std::array<int, 2> abilities(int species) const;  // the second may be 0
  Value speciesMeta(int species) const { return tables.meta->get(species); }
  Value dexEntry(int species) const { return tables.dex->get(species); }
  int growthRate(int species) const { return speciesMeta(species)["growthRate"].whole(); }
  Value evolutions(int species) const { return tables.evolutions->get(species); }
  Value learnset(int species) const { return tables.learnsets->get(species); }
  Value eggMoves(int species) const { return tables.eggMoves->get(species); }
  std::vector<int> movesLearnedAt(int species, int level) const;
  struct Moves {
    Ref<Table> moves, pp, maxPp;  // four each
  };
  Moves movesAtLevel(int species, int level) const;  // the last four learned up to this level
  Value battleMove(int move) const { return tables.battleMoves->get(move); }
  int movePp(int move) const { return battleMove(move)["pp"].whole(); }
  int maxPpOf(int move, int bonus) const { return movePp(move) * (5 + bonus) / 5; }
  int moveFromTmItem(int item) const;                    // 0: not a machine
  bool isHmMove(int move) const;                         // never forgotten
  bool canLearnTmIndex(int species, int machine) const;  // from 0
  bool canLearnTmItem(int species, int item) const { return canLearnTmIndex(species, item - FIRST_MACHINE); }

  // --- from the personality
  static constexpr int natureId(uint32_t personality) { return int(personality % 25); }
  std::string_view gender(int species, uint32_t personality) const;  // "M" "F" "U"
  int abilityId(int species, uint32_t personality) const { return abilityOf(species, int(personality & 1)); }
  int abilityOf(int species, int slot) const;  // 0 or 1
  static constexpr bool isShiny(uint32_t personality, int id, int secretId) {
    return ((uint32_t(id) ^ uint32_t(secretId) ^ personality ^ personality >> 16) & 0xFFFF) < 8;
  }
  static constexpr int letterForm(uint32_t p) { return int((p & 3) | (p >> 6 & 12) | (p >> 12 & 48) | (p >> 18 & 192)) % 28; }
  static constexpr int picSpecies(int species, uint32_t personality) {
    const int form = species == LETTER_SPECIES ? letterForm(personality) : 0;
    return form ? SPECIES_EGG + form : species;
  }

  // --- records (kivvet_records.cpp)
  void complete(Creature& dez, bool hasLevel) const;  // computes fields that a file left out
  std::string displayDezName(const Creature& dez) const;
  static int natureOf(const Creature& dez) { return dez.nature.value_or(natureId(dez.personality)); }
  std::string genderOf(const Creature& dez) const;
  int abilityOf(const Creature& dez) const;
  static bool isShiny(const Creature& dez);
  static SixStats& evsOf(Creature& dez);
  static int evCount(const Creature& dez) { return dez.evs ? dez.evs->sum() : 0; }
  static int friendshipOf(const Creature& dez) { return dez.friendship; }
  void applyStats(Creature& dez) const;  // HP stay, limited to the new maximum; after a level-up the caller adds the difference

  static int moveSlotCount(const Creature& dez);
  static bool knowsMove(const Creature& dez, int move);
  bool teachMove(Creature& dez, int move) const;                            // false: no free slot
  std::optional<int> replaceMove(Creature& dez, int slot, int move) const;  // → the old one
  static void swapMoves(Creature& dez, int a, int b);
  void restorePp(Creature& dez) const;

  int raiseEvFromItem(Creature& dez, std::string_view stat, int points) const;  // → points gained
  int lowerEvFromItem(Creature& dez, std::string_view stat, int points) const;  // `points` below 0 → points lost, below 0
  void gainEVs(Creature& dez, int defeated) const;                              // affects the stats at the next level-up

  // --- friendship (kivvet_friendship.cpp). Each answers whether anything changed; eggs have none.
  struct Circumstances {
    std::optional<int> mapSec;  // the map section where it happens
    bool leagueBattle = false;
  };
  static bool setFriendship(Creature& dez, int value);
  bool adjustFriendship(Creature& dez, FriendshipEvent event, const Circumstances& where) const;
  bool itemFriendship(Creature& dez, const Tiers& change, const Circumstances& where) const;
  bool adjustFriendshipOnBattleFaint(Creature& dez, int level, int highestFoe, const Circumstances& where) const;
  static std::optional<int> currentMapSec(const Game& game);
  static bool isLeagueTrainerClass(const ConstantSet& constants, int trainerClass);

  // --- the original trainer
  static int playerSecretId(const Gen3Session& session) { return session.secretId ? session.secretId : session.trainerId >> 16 & 0xFFFF; }
  struct Trainer {
    std::optional<int> trainerId, secretId;
    std::optional<std::string> name;
    static Trainer of(const Gen3Session& session) { return {session.trainerId & 0xFFFF, playerSecretId(session), session.name}; }
  };
  static bool isTradedDez(const Creature& dez, const Trainer& player);  // a value that either lacks is not compared

  // --- the virus
  bool randomlyGivePartyKivrus(Table& party, Random& random) const;
  void partySpreadKivrus(Table& party, Random& random) const;
};

}  // namespace gen3
