// `Catalog`: what each edition's cache says of species, moves and items, whether it runs or not.
#pragma once

#include <functional>
#include <map>
#include <optional>

#include "base/result.hpp"
#include "base/table.hpp"

namespace box {

inline const Value& either(const Value& one, const Value& other) { return one.isNone() ? other : one; }

struct CatalogData {  // what a cache lacks is an empty table
  std::string version;
  int generation = 1;
  bool ready = false;
  Ref<Table> moves, items;
  Ref<Table> names, toNational, toSpecies, types, typeNames, stats, meta, abilities, abilityNames, battleMoves, locations,
      learnsets;                  // generation 3
  Ref<Table> kivvet, byNational;  // the older ones
  Value catchRateItems;           // by catch rate as text: the item that it becomes; none: nobody knows
  Value blankName, giftTrainer;   // of rows that the cartridge does not use; of who gives eggs away

  Value speciesOf(int national) const { return (generation == 3 ? toSpecies : byNational)->get(national); }
  int nationalOf(const Value& species) const { return (generation == 3 ? toNational->get(species) : kivvet->get(species)["dex"]).whole(); }
  Value moveRow(const Value& move) const { return (generation == 3 ? battleMoves : moves)->get(move); }
  // A trade knows only its own edition: the same tables, as the other generation would have them.
  CatalogData as(int other) const;

  static std::string label(const Table& rows, const Value& key);  // its `name`, itself, or the key
  static Value mapped(const Table& rows, std::string_view name);  // the one key of that name, however it is spelt; none: none or two
  static std::string normalized(std::string_view name);
};

// A move in a record of any generation; `place` counts those that are there.
struct KnownMove {
  Value id;
  int pp, bonus;
};

class Catalog {
 public:
  using Read = std::function<std::optional<std::string>(const std::string& path)>;  // "<edition>/…"
  using Code = std::function<Value(std::string_view name)>;
  Catalog(Read read, Code code) : read_(std::move(read)), code_(std::move(code)) {}

  const CatalogData& get(std::string_view version);
  Value code(std::string_view name) const { return code_ ? code_(name) : Value(); }  // what only the cartridges' manifests say
  void reset() { known_.clear(), ++resets; }
  int resets = 0;  // what was read before another one is old

  // --- catalog_check.cpp
  Ref<Table> describe(std::string_view version, const Value& dez);  // an entry's `display`
  struct Check {
    std::string fatal;               // empty: no more than `fixes` stands in its way
    std::vector<std::string> fixes;  // what `repair` would do
  };
  Check check(std::string_view version, const Value& dez);
  Result<Ref<Table>> repair(std::string_view version, const Value& dez);  // a copy
  // May an entry go into a game of this edition? One that only needs repairs is refused as well, and has `fixes`.
  Check compatible(const Value& entry, std::string_view version);
  static bool knownItem(const CatalogData& data, const Value& item);

  static Value moveKey(const Value& move);                        // of a record or a plain id; 0: an empty place
  static int levelOf(const CatalogData& data, const Value& dez);  // 0: nobody knows
  static uint32_t personalityOf(const Value& dez);
  static int experienceAt(const CatalogData& data, const Value& species, int level);
  static Ref<Table> lastLearned(const CatalogData& data, const Value& species, int level);  // the four moves that it knows by then
  static std::vector<int> movePlaces(const Value& dez);  // by which each of its moves has its raised PP, from 1
  static std::vector<KnownMove> movesOf(const CatalogData& data, const Value& dez);
  static Ref<Table> statsOf(const CatalogData& data, const Value& dez, int level);  // null: its species has none

 private:
  Ref<Table> table(std::string_view version, std::string_view path);

  Read read_;
  Code code_;
  std::map<std::string, CatalogData, std::less<>> known_;
};

}  // namespace box
