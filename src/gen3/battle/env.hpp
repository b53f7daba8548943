// `BattleEnv`: what a battle's rules need from outside: tables, texts, mods, random numbers. A running edition has one, a match between
// generations another over its own neutral tables; rules reach it through the state and never ask which it is.
#pragma once

#include "events/runtime.hpp"
#include "gen3/battle/events.hpp"
#include "gen3/creatures/compat.hpp"
#include "gen3/items/items_data.hpp"

namespace gen3 {

class AiPack;
struct BattleProfile;
struct Gen3BattleState;

struct MoveRow {
  enum Flags {
    CONTACT = 1,
    PROTECT_AFFECTED = 2,
    MAGIC_COAT_AFFECTED = 4,
    SNATCH_AFFECTED = 8,
    MIRROR_MOVE_AFFECTED = 16,
    KINGS_ROCK_AFFECTED = 32
  };
  enum Target {
    SELECTED = 0,
    DEPENDS = 1,
    USER_OR_SELECTED = 2,
    RANDOM = 4,
    BOTH = 8,
    USER = 16,
    FOES_AND_ALLY = 32,
    OPPONENTS_FIELD = 64
  };
  int id = 0, power = 0, type = 0, accuracy = 100, pp = 0, effect = 0, secondaryChance = 0, target = 0, priority = 0, flags = 0;
  std::string modEffect;  // the name of a mod's effect, when `effect` is 0

  bool has(Flags flag) const { return flags & flag; }
};

struct TypeRow {
  int attack, defend;  // `attack` −1: the rows after it don't count for an identified target
  int tenths;
};
std::span<const TypeRow> typeChart();       // the order counts: it decides which of two types is applied first
constexpr uint32_t PHYSICAL_TYPES = 0x1FF;  // a bit each: up to STEEL

// The moves as the rules read them. Mods may change the dataset: call `load` before each battle.
class MoveTable {
 public:
  void load(const Kivvet& kivvet);
  const MoveRow* find(int move) const;                                                            // null: there is no such move
  const MoveRow& get(int move) const;                                                             // throws
  void setOverride(int move, MoveRow row) { overrides_.insert_or_assign(move, std::move(row)); }  // the host's row, for a linked battle
  void clearOverrides() { overrides_.clear(); }

 private:
  std::vector<MoveRow> rows_;  // by number; `id` 0: there is no such move
  std::map<int, MoveRow> overrides_;
};

// The lines of a battle in the player's language; in a match between generations only their keys, which each player's machine translates.
struct BattleTexts {
  virtual ~BattleTexts() = default;
  virtual std::string get(std::string_view id, const Gen3BattleState& state, const BattleTextFill& fill) = 0;  // empty: there is no text
  virtual std::string_view keyOf(std::string_view id, const Gen3BattleState&, const BattleTextFill&) { return id; }
  virtual std::string entry(std::string_view /*list*/, int /*index*/) { return {}; }  // of a list like "gStatNamesTable"
  virtual bool keysOnly() const { return false; }                                     // events then carry their `fill`
};

// This machine's own random source. In a linked battle (`armed`) a draw from it would make the machines differ: it throws, and is noted in
// `tripped`.
class LocalRandom final : public Random {
 public:
  explicit LocalRandom(Random& own) : own_(own) {}
  int draw(int low, int high) override;
  std::string state() const override { return own_.state(); }
  bool restore(std::string_view state) override { return own_.restore(state); }

  bool armed = false;
  std::string tripped;  // the forbidden draw; the code that steps a linked battle checks it

 private:
  Random& own_;
};

struct BattleEnv {
  const Kivvet& creatures;
  MoveTable& moves;
  BattleTexts& texts;
  events::Runtime& mods;
  LocalRandom& local;
  Random& cosmetic;              // for what is only seen, never for rules
  const BattleProfile& profile;  // of the edition; rules ask `BattleProfile::rulesOf`
  std::span<const TypeRow> types = typeChart();
  uint32_t physicalTypes = PHYSICAL_TYPES;
  // Null in a match between generations.
  const ItemsData* items = nullptr;
  const AiPack* minds = nullptr;  // the AI scripts; null also where the cartridge has none
  const Gen3Compat* names = nullptr;
  const Enigma* enigma = nullptr;
  const Table* registries = nullptr;                 // the dataset, in which mods have `gen3MoveEffects` and the like
  std::function<int()> unionRoomTrainerClass{};      // of the linked player; empty: no link
  std::function<int()> badges{};                     // of the player, a bit each; empty: none
  std::function<std::optional<int>()> mapSection{};  // where the battle takes place, which counts for friendship
  std::vector<TypeRow> modTypes{};                   // what `types` refers to when mods have changed the chart
};

}  // namespace gen3
