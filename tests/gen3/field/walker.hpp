// An avatar that tests move by holding buttons.
#pragma once

#include "gen3/field/collision.hpp"
#include "gen3/field/field_bench.hpp"
#include "gen3/field/player.hpp"
#include "gen3/field/warp.hpp"

namespace gen3 {

struct Walker : testing::Test {
  std::unique_ptr<FieldBench> in;
  explicit Walker(const std::string& edition = "brakken") : in(std::make_unique<FieldBench>(edition)) {}

  Cell cell() { return {in->avatar().cellX, in->avatar().cellY}; }
  // Holds buttons for some steps, then releases them.
  void hold(std::initializer_list<std::string_view> buttons, int steps) {
    for (std::string_view button : buttons) in->input->sourcePress(button, "test");
    in->steps(steps);
    for (std::string_view button : buttons) in->input->sourceRelease(button, "test");
  }
  // Gives up without a word after 100 steps, so a test must still check where he stands.
  void finish() {
    for (int i = 0; i < 100 && !in->field().player->atRest(); ++i) in->step();
  }
  void go(std::string_view dir, int cells) {  // as long as it takes
    const std::string map = in->game->map.current;
    in->input->sourcePress(dir, "test");
    Cell last = cell();
    for (int step = 0; cells > 0 && step < 600; ++step) {
      in->step();
      // An arrival is a new cell with progress back at 0; a cell that changes in the middle of a
      // step is not counted.
      if (cell() != last && in->avatar().progress == 0) --cells;
      last = cell();
    }
    // Released right after the last arrival, before another step can begin.
    in->input->sourceRelease(dir, "test");
    finish();
  }
  const std::string& map() { return in->game->map.current; }
  // A warp may have loaded its map and still hold the player, so tests wait for this as well as
  // for the map.
  bool free() { return !in->field().isLocked() && !in->field().warp->isBusy() && in->field().player->atRest(); }
  // Asks before it steps, so 0 means that the condition held at once.
  int until(FunctionRef<bool()> met, int most = 600) {  // → steps; −1: it never happened
    for (int i = 0; i <= most; ++i) {
      if (met()) return i;
      in->step();
    }
    return -1;
  }
};

}  // namespace gen3
