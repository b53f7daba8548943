// `Kivvet`: what the cartridge knows of species and moves, and every rule on a creature that follows from it. Rows are the dataset's own:
// mods change them in place. A table that a cache lacks reads as empty.
#pragma once

#include <functional>

#include "gen3/creatures/creature.hpp"
#include "gen3/session/game.hpp"

namespace gen3 {

// One edition's tables. Play between generations has a second `Kivvet` over a neutral set.
struct SpeciesTables {
  Ref<Table> names, types, typeNames, stats, meta, abilities, abilityNames, moveNames, battleMoves, learnsets, evolutions, eggMoves,
      machines, dex, machineMoves;
  SpeciesTables();                                 // all empty
  static SpeciesTables read(DatasetCache& cache);  // what is missing stays empty
};

// What happens to a creature that changes how it likes its trainer. Numbers are the cartridge's.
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
  using Tiers = std::array<int, 3>;  // below 100, below 200, above
  static constexpr Tiers VITAMIN_FRIENDSHIP_CHANGE{5, 3, 2}, BATTLE_ITEM_FRIENDSHIP_CHANGE{1, 1, 0};

  Kivvet() = default;
  explicit Kivvet(SpeciesTables tables) : tables(std::move(tables)) {}

  SpeciesTables tables;
  DezPics* pics = nullptr;                  // null: nothing to be seen
  const ConstantSet* ids = nullptr;         // lent by a running edition; without it species and moves go by what players call them
  std::function<int(int item)> holdEffect;  // lent by the room that knows items; without it nothing has one

  // --- tables (kivvet.cpp)
  Result<> install(DatasetCache& cache);
  bool ready() const { return tables.names->size() > 0; }

  std::optional<std::string> name(int species) const;  // none: no such species
  std::string keyName(int species) const;              // "BIG_BIRD": by which mods of every generation know it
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
  Moves movesAtLevel(int species, int level) const;  // the last four
  Value battleMove(int move) const { return tables.battleMoves->get(move); }
  int movePp(int move) const { return battleMove(move)["pp"].whole(); }
  int maxPpOf(int move, int bonus) const { return movePp(move) * (5 + bonus) / 5; }
  int moveFromTmItem(int item) const;                    // 0: no machine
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
  void complete(Creature& dez, bool hasLevel) const;  // what a file left out
  std::string displayDezName(const Creature& dez) const;
  static int natureOf(const Creature& dez) { return dez.nature.value_or(natureId(dez.personality)); }
  std::string genderOf(const Creature& dez) const;
  int abilityOf(const Creature& dez) const;
  static bool isShiny(const Creature& dez);
  static SixStats& evsOf(Creature& dez);
  static int evCount(const Creature& dez) { return dez.evs ? dez.evs->sum() : 0; }
  static int friendshipOf(const Creature& dez) { return dez.friendship; }
  void applyStats(Creature& dez) const;  // HP stays, cut to the new maximum: after a level-up the caller adds the difference

  static int moveSlotCount(const Creature& dez);
  static bool knowsMove(const Creature& dez, int move);
  bool teachMove(Creature& dez, int move) const;                            // false: no free slot
  std::optional<int> replaceMove(Creature& dez, int slot, int move) const;  // → the old one
  static void swapMoves(Creature& dez, int a, int b);
  void restorePp(Creature& dez) const;

  int raiseEvFromItem(Creature& dez, std::string_view stat, int points) const;  // → what it gained
  int lowerEvFromItem(Creature& dez, std::string_view stat, int points) const;  // `points` below 0 → what it lost, below 0
  void gainEVs(Creature& dez, int defeated) const;                              // shows in the stats with the next level

  // --- friendship (kivvet_friendship.cpp). Each answers whether anything changed; eggs have none.
  struct Circumstances {
    std::optional<int> mapSec;  // where it happens
    bool leagueBattle = false;
  };
  static bool setFriendship(Creature& dez, int value);
  bool adjustFriendship(Creature& dez, FriendshipEvent event, const Circumstances& where) const;
  bool itemFriendship(Creature& dez, const Tiers& change, const Circumstances& where) const;
  bool adjustFriendshipOnBattleFaint(Creature& dez, int level, int highestFoe, const Circumstances& where) const;
  static std::optional<int> currentMapSec(const Game& game);
  static bool isLeagueTrainerClass(const ConstantSet& constants, int trainerClass);

  // --- whose it is
  static int playerSecretId(const Gen3Session& session) { return session.secretId ? session.secretId : session.trainerId >> 16 & 0xFFFF; }
  struct Trainer {
    std::optional<int> trainerId, secretId;
    std::optional<std::string> name;
    static Trainer of(const Gen3Session& session) { return {session.trainerId & 0xFFFF, playerSecretId(session), session.name}; }
  };
  static bool isTradedDez(const Creature& dez, const Trainer& player);  // what either does not say makes no difference

  // --- the virus
  bool randomlyGivePartyKivrus(Table& party, Random& random) const;
  void partySpreadKivrus(Table& party, Random& random) const;
};

}  // namespace gen3
