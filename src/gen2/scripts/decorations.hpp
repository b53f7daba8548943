// `Decorations`: the furniture of the player's room.
#pragma once

#include "gen2/scripts/world.hpp"

namespace gen2 {

struct Decorations {
  static void own(Table& save, std::string_view id);
  static std::vector<std::string> owned(const Value& data, const Table& save, std::string_view kind);  // empty kind: all
  static void set(Table& save, std::string_view kind, std::string_view id);                            // empty `id`: put away
  static void apply(World& world);  // on the room's map: blocks and dolls
};

}  // namespace gen2
