// `BattleEnv`: what a battle's rules take from outside. A running edition has one, a match between generations another over its own neutral
// tables; rules reach it through the state and never ask which it is.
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
  std::string modEffect;  // of a mod, when `effect` is 0

  bool has(Flags flag) const { return flags & flag; }
};

struct TypeRow {
  int attack, defend;  // `attack` −1: who was identified loses the rows behind this one
  int tenths;
};
std::span<const TypeRow> typeChart();       // the order counts: a second type's row is applied where it stands
constexpr uint32_t PHYSICAL_TYPES = 0x1FF;  // a bit each: up to STEEL

// The moves as rules read them. Mods change the rows behind them: `load` before each battle.
class MoveTable {
 public:
  void load(const Kivvet& kivvet);
  const MoveRow* find(int move) const;                                               // null: there is no such move
  const MoveRow& get(int move) const;                                                // throws
  void lay(int move, MoveRow row) { laid_.insert_or_assign(move, std::move(row)); }  // over ours, for a linked battle
  void clearLaid() { laid_.clear(); }

 private:
  std::vector<MoveRow> rows_;  // by number; one without a number is none
  std::map<int, MoveRow> laid_;
};

// The lines of a battle in the player's language, or their keys where somebody else puts them into words.
struct BattleTexts {
  virtual ~BattleTexts() = default;
  virtual std::string get(std::string_view id, const Gen3BattleState& state, const BattleTextFill& fill) = 0;  // empty: it can't be said
  virtual std::string_view keyOf(std::string_view id, const Gen3BattleState&, const BattleTextFill&) { return id; }
  virtual std::string entry(std::string_view /*list*/, int /*index*/) { return {}; }  // "gStatNamesTable"
  virtual bool keysOnly() const { return false; }                                     // events then bring the fill along
};

// Chance that only this machine has. In a battle of two machines a draw from it would part them: it is refused, and remembered.
class LocalRandom final : public Random {
 public:
  explicit LocalRandom(Random& own) : own_(own) {}
  int draw(int low, int high) override;
  std::string state() const override { return own_.state(); }
  bool restore(std::string_view state) override { return own_.restore(state); }

  bool armed = false;
  std::string tripped;  // what was drawn; code that steps such a battle checks it after each step

 private:
  Random& own_;
};

struct BattleEnv {
  const Kivvet& creatures;
  MoveTable& moves;
  BattleTexts& texts;
  events::Runtime& mods;
  LocalRandom& local;
  Random& cosmetic;              // for what only shows
  const BattleProfile& profile;  // of the edition; rules ask `BattleProfile::rulesOf`
  std::span<const TypeRow> types = typeChart();
  uint32_t physicalTypes = PHYSICAL_TYPES;
  // Null in a match.
  const ItemsData* items = nullptr;
  const AiPack* minds = nullptr;  // or where the cartridge has none
  const Gen3Compat* names = nullptr;
  const Enigma* enigma = nullptr;
  const Table* registries = nullptr;                 // the dataset, in which mods have `gen3MoveEffects` and the like
  std::function<int()> unionRoomTrainerClass{};      // of the player at the other end; empty: nobody is linked
  std::function<int()> badges{};                     // of the player, a bit each; empty: he has none
  std::function<std::optional<int>()> mapSection{};  // where it is fought: creatures remember it; empty: nowhere
  std::vector<TypeRow> modTypes{};                   // behind `types`, where mods have changed the chart
};

}  // namespace gen3
