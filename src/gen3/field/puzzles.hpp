// Puzzles that belong to one map each. `RockPuzzle`: the rock that moves when it is touched. `HideAndSeekIsland`: a creature that hides in
// the grass. Their state is in the scripts' variables.
#pragma once

#include <memory>
#include <span>

#include "gen3/session/cells.hpp"
#include "gen3/session/player_state.hpp"
#include "host/image_data.hpp"

namespace gen3 {

class Field;
struct FxEntry;
struct Person;

class RockPuzzle {
 public:
  static constexpr int LAST = 10;  // the last of the rock's positions, from 0
  static constexpr int VAR_ALTFORM_INTERACTION_NUM = 0x403E, VAR_ALTFORM_INTERACTION_STEP_COUNTER = 0x4026;
  static constexpr int FLAG_SYS_ALTFORM_AWAKENED = 0x848;
  static constexpr int OBJ_EVENT_GFX_METEORITE = 106, LOCALID_ROCK = 1;
  static constexpr std::string_view MAP_ID = "BK_PUZZLE_ISLAND_EXTERIOR";

  explicit RockPuzzle(Field& field);
  ~RockPuzzle();

  static int clamp(double num);
  static Cell coords(int num);
  static std::span<const host::Pixel> palette(int num);
  static std::string paletteKey(int num);
  static int moveFrames(int num) { return clamp(num) ? 5 : 60; }
  static std::optional<int> stepCap(int num);  // most steps between two touches; none: no limit
  bool isPuzzleIsland(std::string_view map) const;

  bool incrementStepCount();  // → the step was counted
  enum Answer { TooManySteps, Moved, Solved, SolvedBefore };
  int interact();
  void placeRock();  // puts the rock where it was left, after its map was entered
  bool moveRock(int num);

 private:
  ObjectEvent* rock() const;
  void colourRock(int num) const;
  Field& field_;
};

class HideAndSeekIsland {
 public:
  static constexpr std::string_view MAP = "TN_HIDE_AND_SEEK_ISLAND_INTERIOR";
  static constexpr int ABOVE_GRASS = 0xFFFF;  // value of the counter while the hider is visible

  explicit HideAndSeekIsland(Field& field);

  bool onMap() const;
  bool isHider(const ObjectEvent& object) const;
  bool isPlayingHideAndSeek() const;
  void updateStepCounter();
  bool shouldShakeGrass() const;
  std::string_view hiderDirection(ObjectEvent& hider);  // empty: it stays
  void hide(Person& hider);                             // once for each step of the player

  void setHiderAboveGrass();
  void destroyGrass();

 private:
  int counter() const;
  void setCounter(int value) const;
  Field& field_;
  std::shared_ptr<bool> grass_;  // the grass drawn in front of the hider; null: none
  Cell seen_;                    // the player's cell at the last move
};

}  // namespace gen3
