// `Gen3Compat`: translates between the cartridge's numbers and the names that mods use in every generation. Records are given out with
// names and accepted with either; unknown fields are passed on unchanged.
#pragma once

#include "gen3/creatures/kivvet.hpp"

namespace gen3 {

class Gen3Compat {
 public:
  explicit Gen3Compat(const Game& game) : game_(game) {}

  // No value: unknown number or name.
  Value speciesName(int species) const;
  Value moveName(int move) const;
  Value itemName(int item) const;
  std::optional<int> speciesId(const Value& ref) const;  // by number or name
  std::optional<int> moveId(const Value& ref) const;
  std::optional<int> itemId(const Value& ref) const;
  static std::optional<int> typeId(const Value& ref);
  static Value typeName(int type);

  // Deep copies of any record (a trainer, an encounter table, a learnset …) with names or numbers. `numbered` throws on an unknown name.
  Value named(const Value& record, int depth = 0) const;
  Value numbered(const Value& record, int depth = 0) const;
  Ref<Table> partyNames(const Value& party) const;  // `party` may hold records or tables
  Value partyNums(const Value& party) const { return numbered(party); }

  // Null: unknown move or species.
  Ref<Table> moveView(const Value& move) const;
  Ref<Table> speciesView(const Value& species) const;
  Ref<Table> saveView(const Gen3Session& session) const;  // a copy with names in `party` and `inventory`

  // Write one field of such a view back into the rules' tables. They throw if the value has the wrong type.
  void setMove(int move, std::string_view field, const Value& value) const;
  void setSpecies(int species, std::string_view field, const Value& value) const;

 private:
  Value evolutionView(const Value& row) const;
  Ref<Table> evolutionRow(const Value& view) const;

  const Game& game_;
};

}  // namespace gen3
