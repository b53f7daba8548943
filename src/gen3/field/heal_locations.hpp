// `HealLocations`: where one wakes up after a lost battle, by the cartridge's numbers.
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

  const HealLocation* get(int id);  // null: none
  std::string_view model();         // "heal_row", or empty
  bool applyToSession(Gen3Session& session, int id);
  void normalizeSession(Gen3Session& session);
  int install(const Value& pack);
  void invalidate();

 private:
  [[maybe_unused]] Field& field_;
  std::map<int, HealLocation> rows_;
};

}  // namespace gen3
