// `HealLocations`: where the player wakes up after a white-out, by the cartridge's numbers.
#pragma once

#include <map>

#include "base/table.hpp"

namespace gen3 {

class Field;
struct Gen3Session;

struct HealLocation {
  std::string map;
  int x = 0, y = 0;
  std::optional<int> healerLocalId;
};

class HealLocations {
 public:
  explicit HealLocations(Field& field) : field_(field) {}

  const HealLocation* get(const Value& id);  // `id`: a number, or a text with one; null: unknown
  std::string_view model();                  // "heal_row", or empty
  bool applyToSession(Gen3Session& session, const Value& id);
  void normalizeSession(Gen3Session& session);  // replaces the starting point of a new game by the first heal location
  int install(const Value& pack);               // → number of rows

 private:
  void load();
  const HealLocation* builtIn(int id);

  Field& field_;
  std::map<int, HealLocation> rows_, builtIn_;
  std::string model_;
  bool loaded_ = false;
};

}  // namespace gen3
