// `Encounter`: which wild creature appears in grass, on water, while fishing and from a shaken tree. `tables`: `gen2Encounters` of the
// dataset.
#pragma once

#include "base/random.hpp"
#include "base/table.hpp"

namespace gen2 {

struct Encounter {
  static constexpr int TREEMON_SLEEP_TURNS = 7;
  struct Pick {
    std::string species;
    int level = 1, slot = 0;  // its place in the list, from 1; of grass and water
  };

  static bool triggers(int rate, Random& random);  // whether a step meets a creature; `rate` of 256
  static int grassRate(const Value& tables, std::string_view map, std::string_view time);
  static int waterRate(const Value& tables, std::string_view map);
  static std::optional<Pick> grassSlot(const Value& tables, std::string_view map, std::string_view time, Random& random);
  static std::optional<Pick> waterSlot(const Value& tables, std::string_view map, Random& random);

  // `rod`: the item. `swarm`: of the day, 0 to 2.
  static std::optional<Pick> fishSlot(const Value& tables, std::string_view map, std::string_view rod, Random& random, const Value& maps,
                                      int swarm, std::string_view time);

  struct Tree {
    std::string engine;  // of the edition
    int otId = 0;        // the player's id: every player has good trees of his own
  };
  enum Score { TREEMON_SCORE_BAD, TREEMON_SCORE_GOOD, TREEMON_SCORE_RARE };
  static Score treeScore(int x, int y, int otId);
  static std::optional<Pick> treeSlot(const Value& tables, std::string_view map, int x, int y, Random& random, const Tree& tree);
  static bool treeDezAsleep(std::string_view species, std::string_view time, std::string_view engine, const Value& tables);
};

}  // namespace gen2
