// A practice edition with a running field, without owner, windows or pictures.
#pragma once

#include <gtest/gtest.h>

#include "gen3/creatures/kivvet.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/player.hpp"
#include "gen3/field/runtime.hpp"
#include "gen3/field/warp.hpp"
#include "gen3/scripts/space.hpp"
#include "gen3/video/ui.hpp"
#include "tests/gen3/session/bench.hpp"

namespace tests {

// Tests call begin() first, then move time on with steps() or until(). The runtime can be replaced
// in mid-test, while the game and its session live on.
struct Journey : PracticeGame {
  gen3::Kivvet kivvet;
  std::unique_ptr<gen3::Ui> ui;
  std::unique_ptr<gen3::Space> space;
  std::unique_ptr<gen3::Runtime> run;
  std::string prefix;

  explicit Journey(const std::string& edition = "brakken") : PracticeGame(edition), prefix(game->profile().map.enginePrefix) {
    space = std::make_unique<gen3::Space>(*game);
    hydrate();
    space->attachEventsToMaps(*game->data->get("maps").table());
    space->interactions.load(*game);
    (void)kivvet.install(game->cache);
    game->kivvet = &kivvet;
    ui = std::make_unique<gen3::Ui>(*game, nullptr);
    run = std::make_unique<gen3::Runtime>(*game);
  }
  // The runtime still refers to the game and the other members, so it is ended before any of them
  // is destroyed.
  ~Journey() { run = nullptr; }

  gen3::Field& field() { return run->field; }
  gen3::Gen3Session& session() { return *game->session; }
  std::string id(std::string_view map) const { return prefix + std::string(map); }
  gen3::Cell cell() const { return {game->player->cellX, game->player->cellY}; }

  // start() is told only the reason, so the place must already be in the session. A failed ASSERT
  // leaves just this helper; the calling test goes on.
  void begin(std::string_view map, int x, int y, std::string_view facing = "down", std::string_view reason = "new_game") {
    // Ending the old run later would let its last note overwrite the place written below.
    if (field().running()) run = nullptr;  // it notes the player's place until it ends
    session().map = id(map);
    session().x = x;
    session().y = y;
    session().facing = facing;
    if (!run) run = std::make_unique<gen3::Runtime>(*game);
    const auto begun = run->start(reason);
    ASSERT_TRUE(begun) << begun.error();
  }
  // One round is a sixtieth of a second: the step counter goes up first, then tasks and the fade
  // advance, and the field is updated last.
  void steps(int count) {
    for (int i = 0; i < count; ++i) {
      ++game->logicStep;
      game->tasks.tick();
      ui->fade.tick();
      run->update(1 / 60.0);
    }
  }
  // The condition is checked before each step, so 0 means it already held. With the default limit
  // there are 601 checks.
  int until(base::FunctionRef<bool()> met, int most = 600) {  // → steps; −1: it never happened
    for (int i = 0; i <= most; ++i) {
      if (met()) return i;
      steps(1);
    }
    return -1;
  }
  // Both conditions are needed: a warp may still be under way when the lock is off, and a script
  // may hold the lock without a warp.
  bool free() { return !field().isLocked() && !field().warp->isBusy(); }
};

}  // namespace tests
