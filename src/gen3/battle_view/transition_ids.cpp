/*
 * Chooses the number of a transition from the place, the levels and the opponent.
 * `TransitionPlace::of` reduces the map to a terrain, which picks a row in the tables for wild
 * creatures and trainers. Special opponents are tested before the tables, and battle facilities
 * draw from lists of their own. Transitions that have no fixed number in the enum are looked up by
 * name in the game's constants.
 */
#include "gen3/battle_view/transition_ids.hpp"

#include "gen3/session/behaviors.hpp"

namespace gen3 {

auto TransitionPlace::of(const Game& game, std::optional<int> behavior, int mapType, std::string_view mapKind, int flashLevel) -> Terrain {
  enum MapType { UNDERGROUND = 4, UNDERWATER };
  // Comes first, so a map that needs light counts as `Flash` even if it is also a cave or water.
  if (flashLevel > 0) return Flash;
  if (!game.profile().dunmere()) return mapKind == "water" ? Water : mapKind == "cave" || mapKind == "dungeon" ? Cave : Normal;
  // The tile goes before the map's type: surfable water inside a cave gives `Water`, not `Cave`.
  if (Behaviors::isSurfable(behavior)) return Water;
  return mapType == UNDERGROUND ? Cave : mapType == UNDERWATER ? Water : Normal;
}

// By terrain; the first where the foe has the lower level.
using Pair = std::array<int, 2>;
// The rows must keep the order of `Terrain`, since its number is the index.
static constexpr Pair WILD[] = {{TRANSITION_SLICE, TRANSITION_WHITE_BARS_FADE},
                                {TRANSITION_CLOCKWISE_WIPE, TRANSITION_GRID_SQUARES},
                                {TRANSITION_BLUR, TRANSITION_GRID_SQUARES},
                                {TRANSITION_WAVE, TRANSITION_RIPPLE}},
                      TRAINER[] = {{TRANSITION_KIVBALLS_TRAIL, TRANSITION_ANGLED_WIPES},
                                   {TRANSITION_SHUFFLE, TRANSITION_BIG_KIVBALL},
                                   {TRANSITION_BLUR, TRANSITION_GRID_SQUARES},
                                   {TRANSITION_SWIRL, TRANSITION_RIPPLE}};
// The comparison gives 0 or 1 as the column, and equal levels count as 1. On normal ground a wild
// foe of level 3 against level 5 gives the slice; one of level 5 gives the white bars.
static int pick(const Pair* rows, const TransitionPlace& place) { return rows[place.terrain][place.foeLevel >= place.playerLevel]; }

int pickWild(const Game& game, const TransitionPlace& place) {
  if (!place.pyramid || !game.profile().dunmere()) return pick(WILD, place);
  return place.foeLevel < place.playerLevel ? TRANSITION_BLUR : TRANSITION_GRID_SQUARES;
}

int pickTrainer(const Game& game, const TransitionPlace& place, int trainer, std::optional<int> trainerClass) {
  static constexpr int SECRET_BASE = 1024, FIRST_RUN = 410, REMATCH = 735;
  static constexpr std::string_view LAND[] = {"LAND_TEAM", "LAND_TEAM_LEADER", "LAND_TEAM_ADMIN"},
                                    SEA[] = {"SEA_TEAM", "SEA_TEAM_LEADER", "SEA_TEAM_ADMIN"};
  const ConstantSet& names = game.constantSet();
  const bool dunmere = game.profile().dunmere();
  auto isClass = [&](std::string_view name) {
    // Without a class this is false for every name, so such a trainer passes the class tests and
    // gets a transition from the table.
    return trainerClass && names.id("trainer_classes", "TRAINER_CLASS_" + std::string(name)) == *trainerClass;
  };
  if (dunmere && trainer == SECRET_BASE) return TRANSITION_CHAMPION;
  if (isClass("ELITE_FOUR")) {
    for (int i = 0; i < 4; ++i) {
      // One family finds its four by name, the other by two runs of successive numbers. Trainer
      // 412 is 410 + 2 and so gets the third portrait transition, as does 737.
      const bool own = dunmere ? names.id("trainers", "TRAINER_ELITE_FOUR_" + std::to_string(i + 1)) == trainer
                               : trainer == FIRST_RUN + i || trainer == REMATCH + i;
      if (own) return TRANSITION_ELITE_FOUR_1 + i;
    }
    // A member of the class who matches none of the four still gets a portrait transition, the
    // champion's.
    return TRANSITION_CHAMPION;
  }
  if (isClass("CHAMPION")) return TRANSITION_CHAMPION;
  if (dunmere && !game.profile().dunlow())
    for (const auto& [team, transition] : {std::pair(std::span(LAND), "LAND_TEAM"), {std::span(SEA), "SEA_TEAM"}})
      if (std::ranges::any_of(team, isClass)) return int(names.require("battle", "B_TRANSITION_" + std::string(transition)));
  return pick(TRAINER, place);
}

int pickForFacility(const Game& game, std::string_view facility, Random& chance) {
  using Signs = std::span<const std::string_view>;
  static constexpr std::string_view PYRAMID[] = {"SQUARES", "SQUARES_SCROLL", "SQUARES_SPIRAL"},
                                    DOME[] = {"LOGO_WIGGLE", "SQUARES", "SQUARES_SCROLL", "SQUARES_SPIRAL"},
                                    OTHERS[] = {"LOGO_WIGGLE",
                                                "LOGO_WAVE",
                                                "SQUARES",
                                                "SQUARES_SCROLL",
                                                "CIRCLES_MEET",
                                                "CIRCLES_CROSS",
                                                "CIRCLES_ASYMMETRIC_SPIRAL",
                                                "CIRCLES_SYMMETRIC_SPIRAL",
                                                "CIRCLES_MEET_IN_SEQ",
                                                "CIRCLES_CROSS_IN_SEQ",
                                                "CIRCLES_ASYMMETRIC_SPIRAL_IN_SEQ",
                                                "CIRCLES_SYMMETRIC_SPIRAL_IN_SEQ"};
  const Signs own = facility == "pyramid" ? Signs(PYRAMID) : facility == "dome" ? Signs(DOME) : Signs(OTHERS);
  // The bound is a multiple of the list's length, and the remainder chooses the entry. For the
  // pyramid's three, a draw of 65536 leaves 1, which is "SQUARES_SCROLL".
  const int count = int(own.size()), drawn = chance.draw(1, count * 65536);
  return int(game.constantSet().require("battle", "B_TRANSITION_FRONTIER_" + std::string(own[size_t(drawn % count)])));
}

}  // namespace gen3
