// `Catalog`: species, moves and items of every imported edition, read from its cache without running the game.
#pragma once

#include <functional>
#include <map>
#include <optional>

#include "base/result.hpp"
#include "base/table.hpp"

namespace box {

inline const Value& valueOr(const Value& one, const Value& other) { return one.isNone() ? other : one; }

struct CatalogData {  // tables that the cache lacks are empty
  std::string version;
  int generation = 1;
  bool ready = false;
  Ref<Table> moves, items;
  Ref<Table> names, toNational, toSpecies, types, typeNames, stats, meta, abilities, abilityNames, battleMoves, locations,
      learnsets;                  // generation 3
  Ref<Table> kivvet, byNational;  // generations 1 and 2
  Value catchRateItems;           // the held item by catch rate as text; none: the cache does not say
  Value blankName, giftTrainer;   // the name of the cartridge's unused rows; the original trainer of gift eggs

  Value speciesOf(int national) const { return (generation == 3 ? toSpecies : byNational)->get(national); }
  int nationalOf(const Value& species) const { return (generation == 3 ? toNational->get(species) : kivvet->get(species)["dex"]).whole(); }
  Value moveRow(const Value& move) const { return (generation == 3 ? battleMoves : moves)->get(move); }
  // The same tables in another generation's format, for a trade, which has only its own edition's data.
  CatalogData as(int other) const;

  static std::string label(const Table& rows, const Value& key);   // the row's `name`, the row itself, or the key
  static Value findKey(const Table& rows, std::string_view name);  // the key with that name in any spelling; none: none or several
  static std::string normalized(std::string_view name);
};

// A move in a record of any generation; empty places are left out.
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
  Value code(std::string_view name) const { return code_ ? code_(name) : Value(); }  // a value that only the cartridges' manifests have
  void reset() {
    known_.clear();
    ++resets;
  }
  int resets = 0;  // pictures and texts made before a change are out of date

  // --- catalog_check.cpp
  Ref<Table> describe(std::string_view version, const Value& dez);  // the `display` of an entry
  struct Check {
    std::string fatal;               // empty: only `fixes` are needed, if anything
    std::vector<std::string> fixes;  // what `repair` would change
  };
  Check check(std::string_view version, const Value& dez);
  Result<Ref<Table>> repair(std::string_view version, const Value& dez);  // a repaired copy
  // Whether an entry may be moved into a game of this edition. One that needs repairs is refused too, and lists them in `fixes`.
  Check compatible(const Value& entry, std::string_view version);
  static bool knownItem(const CatalogData& data, const Value& item);

  static Value moveKey(const Value& move);                        // of a move's record or a plain id; 0: an empty place
  static int levelOf(const CatalogData& data, const Value& dez);  // 0: unknown
  static uint32_t personalityOf(const Value& dez);
  static int experienceAt(const CatalogData& data, const Value& species, int level);
  static Ref<Table> lastLearned(const CatalogData& data, const Value& species, int level);  // the last four up to that level
  static std::vector<int> movePlaces(const Value& dez);  // the place, from 1, that holds the PP bonus of each move
  static std::vector<KnownMove> movesOf(const CatalogData& data, const Value& dez);
  static Ref<Table> statsOf(const CatalogData& data, const Value& dez, int level);  // null: the species has no base stats

 private:
  Ref<Table> table(std::string_view version, std::string_view path);

  Read read_;
  Code code_;
  std::map<std::string, CatalogData, std::less<>> known_;
};

}  // namespace box
