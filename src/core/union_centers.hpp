// `UnionCenters`: the floor above the healing centres, which they all share, and the union room behind its gate. No cartridge of generation
// 1 has them: they are laid out with a centre's own blocks, and every centre gets stairs.
#pragma once

#include "core/map_grid.hpp"

namespace core {

struct UnionCenters {
  static constexpr int RECEPTIONIST = 1;                                // among the people of the upper floor
  static constexpr Cell STAIRS{2, 7}, BEHIND_GATE{6, 1}, ENTRY{9, 13};  // `ENTRY`: of the union room
  static constexpr std::string_view ATTENDANT = "UNIONROOM_ATTENDANT";  // a person in the room, beside the entry
  static constexpr Cell GATE{3, 1};                                     // a block; the floor's record has `gateClosed` and `gateOpen`

  static void seed(Table& dataset);
  // Another room like the union room, built from the blocks of `center`; the caller adds people and signs. Null when the centre has no
  // floor or wall to take.
  static Ref<Table> room(const Value& maps, const Value& tilesets, std::string_view center);
  static void leaveUnionRoom(Table& save, const Table& dataset);    // a game that was saved in the room goes on at the desk
  static int stairsOf(const Table& dataset, std::string_view map);  // the warp of a centre that leads up; 0: none does
};

}  // namespace core
