// `Flags`: what scripts remember. A store is the running session's, a session or a save: any record with `flags` and `vars`. Older saves
// and mods write keys as text, "0x820" or by name; all are found, and writing leaves the number alone.
#pragma once

#include "gen3/session/constants.hpp"

namespace gen3 {

struct Badge {
  int flag;
  std::string_view name, fieldMove;  // the move that it allows outside of battle
};

// What an edition calls its flags and variables.
class FlagNames {
 public:
  explicit FlagNames(const ConstantSet& set);
  std::optional<int> flag(std::string_view name) const;  // also without "FLAG_"
  std::optional<int> var(std::string_view name) const;

  std::vector<Badge> BADGES;  // in their order; empty where the edition's numbers are not known

 private:
  const ConstantSet* set_;
};

class Flags {
 public:
  // Variables from here on belong to the running game, not to a save.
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

  // `flags` and `vars` of a store as a save keeps them: new tables, every known key as its number.
  Ref<Table> serialize(const Value& store) const;

 private:
  const ConstantSet* namesOf(const Value& store) const;
  Value find(const Value& store, const char* part, int id) const;
  void put(const Value& store, const char* part, int id, const Value& value) const;

  const Constants& constants_;
};

}  // namespace gen3
