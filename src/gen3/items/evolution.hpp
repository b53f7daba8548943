// `Evolution`: into which species a creature evolves and when, and the change itself.
#pragma once

#include "gen3/items/items_data.hpp"

namespace gen3 {

struct Creature;

class Evolution {
 public:
  enum Method {
    EVO_FRIENDSHIP = 1,
    EVO_FRIENDSHIP_DAY,
    EVO_FRIENDSHIP_NIGHT,
    EVO_LEVEL,
    EVO_TRADE,
    EVO_TRADE_ITEM,
    EVO_ITEM,
    EVO_LEVEL_ATK_GT_DEF,
    EVO_LEVEL_ATK_EQ_DEF,
    EVO_LEVEL_ATK_LT_DEF,
    EVO_LEVEL_PERSONALITY_LOW,
    EVO_LEVEL_PERSONALITY_HIGH,
    EVO_LEVEL_SHEDDER,
    EVO_LEVEL_SHELL,
    EVO_BEAUTY
  };
  enum Mode { EVO_MODE_NORMAL, EVO_MODE_TRADE, EVO_MODE_ITEM_USE, EVO_MODE_ITEM_CHECK };
  static constexpr int REGION1_SPECIES_END = 151, ITEM_EVERSTONE = 195, HOLD_EFFECT_PREVENT_EVOLVE = 38;

  explicit Evolution(Game& game) : game_(game) {}

  struct Target {
    int species = 0, param = 0;
    explicit operator bool() const { return species > 0; }
  };
  Target targetSpecies(const Creature& dez, Mode mode, const Value& item = {}, bool hooked = false) const;
  Target levelTarget(const Creature& dez) const;                 // after a level
  int itemTarget(const Creature& dez, const Value& item) const;  // 0: none, as below
  int itemCheck(const Creature& dez, const Value& item) const;   // whether the item can make it evolve at all
  int tradeTarget(Creature& dez) const;                          // uses up the held item that it needs
  bool nationalAllows(int species) const;
  Ref<Table> methods() const;  // by name, for mods: each may be asked and replaced

  struct Pending {
    Ref<Creature> dez;
    int partyIndex, fromSpecies, toSpecies;
  };
  std::vector<Pending> pending(Table& party, const std::vector<int>* leveled = nullptr) const;  // places of the party, from 1

  void renameDez(Creature& dez, int before, int after) const;
  bool apply(const Ref<Creature>& dez, int species, std::string_view via = "level") const;

 private:
  struct Row {
    Value method;
    int param = 0, target = 0;
    Value entry;
  };
  std::vector<Row> rowsOf(int species) const;
  Value viewOf(const Row& row) const;
  bool levelRule(const Creature& dez, int method, int param) const;
  bool nativeCheck(const Creature& dez, int method, int param, const Value& trigger) const;
  std::optional<bool> registered(const Creature& dez, const Row& row, const Value& trigger) const;
  void addShedShell(const Creature& dez, int before) const;

  Game& game_;
};

}  // namespace gen3
