// `FieldMoves`: which moves work outside of battle, who of the party knows them, and what an edition asks for them.
#pragma once

#include "gen3/creatures/kivvet.hpp"

namespace gen3 {

// What a field move would do, once the player agrees: made where it is chosen, carried out by the field.
struct FieldMoveResult {
  bool ok = false;
  std::string ask;     // a question first; empty: none
  std::string action;  // "cut_tree" "surf" "fly" …
  std::string text;    // of a refusal: why; of a move: its announcement
  Ref<Creature> dez;
  std::optional<int> slot;  // in the party, from 0
  std::string se;           // played when the cut-in ends
  Value target;             // the local id of a tree or a rock
  std::optional<int> flag;  // that it sets
  struct Place {
    std::string map;
    std::optional<int> x, y;
  };
  std::optional<Place> warp;
  std::string failText, failKey;
  std::optional<int> cost;  // HP that "softboiled" takes
};

struct FieldMoves {
  static constexpr int NOBODY = 6;

  static bool isWaterfallBehavior(std::optional<int> behaviour) { return behaviour == 0x13; }
  static bool isOutdoors(int mapType) { return mapType == 1 || mapType == 2 || mapType == 3 || mapType == 6; }
  static bool isDungeon(int mapType, bool cave) { return cave || mapType == 4; }

  // "FLASH_ACTIVE" …; none: the edition has no such flag.
  static std::optional<int> sysFlag(const Game& game, std::string_view key);
  static std::vector<int> tempSysFlags(const Game& game);                   // cleared on the next map
  static std::optional<int> gfxId(const Game& game, std::string_view key);  // "CUT_TREE" "ROCK_SMASH_ROCK" "PUSHABLE_BOULDER"
  static bool hasBadge(const Game& game, std::string_view move);            // true for a move that needs none
  struct User {
    Ref<Creature> dez;
    int slot = NOBODY;
  };
  static User partyMoveUser(Game& game, std::string_view move);  // "CUT" …: the first of the party who knows it
  static std::string textKey(const Game& game, std::string_view key);
};

}  // namespace gen3
