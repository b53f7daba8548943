// `Gen3Compat`: what mods see in place of the cartridge's numbers. Records go out with the names that every generation uses and come back
// in either form; fields that nobody here knows pass through.
#pragma once

#include "gen3/creatures/kivvet.hpp"

namespace gen3 {

class Gen3Compat {
 public:
  explicit Gen3Compat(const Game& game) : game_(game) {}

  // None: there is no such thing.
  Value speciesName(int species) const;
  Value moveName(int move) const;
  Value itemName(int item) const;
  std::optional<int> speciesId(const Value& ref) const;  // by number or name
  std::optional<int> moveId(const Value& ref) const;
  std::optional<int> itemId(const Value& ref) const;
  static std::optional<int> typeId(const Value& ref);
  static Value typeName(int type);

  // Copies at every depth: of a trainer, a map's table of creatures, a row of a learnset … Back they throw where a name means nothing here.
  Value named(const Value& record, int depth = 0) const;
  Value numbered(const Value& record, int depth = 0) const;
  Ref<Table> partyNames(const Value& party) const;  // of records too
  Value partyNums(const Value& party) const { return numbered(party); }

  // Null: there is no such thing.
  Ref<Table> moveView(const Value& move) const;
  Ref<Table> speciesView(const Value& species) const;
  Ref<Table> saveView(const Gen3Session& session) const;  // to be read: `party` with names, `inventory` by item; else as it is

  // A field of such a view into the tables of the rules. Throws where it is of the wrong kind.
  void setMove(int move, std::string_view field, const Value& value) const;
  void setSpecies(int species, std::string_view field, const Value& value) const;

 private:
  Value evolutionView(const Value& row) const;
  Ref<Table> evolutionRow(const Value& view) const;

  const Game& game_;
};

}  // namespace gen3
