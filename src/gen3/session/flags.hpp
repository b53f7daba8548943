// `Flags`: flags and variables of scripts. A store is any record with `flags` and `vars`: the running session's store, a session or a save.
// Older saves and mods use text keys such as "0x820" or a name. All of them are found; a write replaces them by the number.
#pragma once

#include "gen3/session/constants.hpp"

namespace gen3 {

struct Badge {
  int flag;
  std::string_view name, fieldMove;  // `fieldMove`: the move that the badge allows outside of battle
};

// Flags and variables of an edition by name.
class FlagNames {
 public:
  explicit FlagNames(const ConstantSet& set);
  std::optional<int> flag(std::string_view name) const;  // also without "FLAG_"
  std::optional<int> var(std::string_view name) const;

  std::vector<Badge> BADGES;  // in order; empty if the edition's numbers are unknown

 private:
  const ConstantSet* set_;
};

class Flags {
 public:
  // Variables from this number on are not saved.
  static constexpr int SPECIAL_VARS = 0x8000;
  static constexpr int VAR_FACING = 0x800C, VAR_RESULT = 0x800D, VAR_LAST_TALKED = 0x800F;

  explicit Flags(const Constants& constants) : constants_(constants) {}

  bool getFlag(const Value& store, int id) const;
  void setFlag(const Value& store, int id, bool on) const;
  int getVar(const Value& store, int id) const;  // 0 to 65535
  void setVar(const Value& store, int id, int value) const;

  FlagNames forVersion(std::string_view edition) const { return FlagNames(constants_.of(edition)); }
  bool hasBadge(const Value& store, int badge) const;  // 1 to 8
  static constexpr int trainerFlagId(int trainer) { return 0x500 + trainer; }
  bool isTrainerDefeated(const Value& store, int trainer) const { return getFlag(store, trainerFlagId(trainer)); }

  // `flags` and `vars` of a store for a save: new tables with numbers as keys where they are known.
  Ref<Table> serialize(const Value& store) const;

 private:
  const ConstantSet* namesOf(const Value& store) const;
  Value find(const Value& store, const char* part, int id) const;
  void put(const Value& store, const char* part, int id, const Value& value) const;

  const Constants& constants_;
};

}  // namespace gen3
