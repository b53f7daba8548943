// `Catching`: whether a ball catches. A throw is decided at once; the number of wobbles is up to the animation.
#pragma once

#include "events/contexts.hpp"
#include "gen2/battle/battle_rules.hpp"

namespace gen2 {

// What a throw depends on. The caller fills in what it knows; mods may change it before the random draw.
struct CatchOptions : Object {
  RECORD(CatchOptions)
  std::string ball = "KIV_BALL";
  std::optional<int> maxHp, hp;  // absent: unhurt
  int catchRate = 45;
  std::optional<std::string> status;
  bool fixBugs = false;                   // balls work as they were meant to
  std::optional<int> weight;              // tenths of a pound
  std::optional<int> level, playerLevel;  // here and below `player…` is the player's active creature
  std::string species, playerSpecies;
  std::optional<std::string> gender, playerGender;
  std::string evolveItem;  // the item that evolves the species
  bool fishing = false, fleeing = false;
  Random* random = nullptr;  // none: the game's
  Ref<Dez> dez;
  Value def;  // its row of the dataset
  Ref<Battle> battle;
  Ref<Table> data, save;  // none: the game's

  // The place and time of the catch.
  Value timeOfDay;
  std::optional<int> landmark;  // none: the map's
  std::string map, backupMap;   // `backupMap`: the map below the upper floor of a healing centre
  bool bugContest = false;
};

struct Catching {
  struct Throw {
    bool caught = false;
    int rate = 1;  // 1 … 255
  };
  static Throw attempt(Game& game, const Ref<CatchOptions>& options);
  static std::optional<double> chance(Game& game, const Ref<CatchOptions>& options);  // percent; none: a mod decides

  struct Rate {
    int rate = 1;
    bool certain = false;
  };
  static Rate rate(Game& game, const Ref<CatchOptions>& options);
  static int heavyBallBoost(int weight);
  static Value recordFor(const Value& data, std::string_view ball);  // none: not a known ball
  static void registerInto(const Register& add);

  static int caughtLandmark(const Game& game, const CatchOptions& options);
  static void stampCaughtData(Game& game, Dez& dez, const CatchOptions& options);  // in editions that keep it
};

}  // namespace gen2
