// `Game`: a running generation-2 edition, as every module of this generation sees it: the services of `core::Game` and what its screens,
// scripts and battles share. `Owner` in `gen2/game` derives from it and implements the operations.
#pragma once

#include "core/game.hpp"
#include "gen2/session/auto_input.hpp"
#include "render/text_box.hpp"

namespace render {
class Conversation;
}

namespace gen2 {

struct Game : core::Game {
  RECORD(Game)
  static const Operation OPERATIONS[3];
  explicit Game(const core::Services& services);

  std::string phase = "boot";  // "boot" "play" "error"
  std::string status;          // why there is no world, while the phase is "error"
  AutoInput autoInput;         // declared here since it outlives the map, which a running script may load anew
  Ref<Object> world;           // the `World`; null outside of play
  Ref<Object> mods;            // the loader
  Value modStatus;
  Value ownScripts;                                              // the cartridge's scripts, by name; mods add theirs to another table
  std::vector<std::string> droppedEffects;                       // unknown effects in battle animations, each once
  std::vector<std::shared_ptr<render::Conversation>> dialogues;  // those that wait for a box or a screen
  std::function<void()> unionPresence;                           // each step, while the player stands in a union room

  virtual void returnToTitle() {}
  virtual Result<> writeSave() { return fail("saving is not available"); }
  virtual void applyOptions() {}             // applies everything in `options`
  virtual void applyPerformanceOptions() {}  // applies the part that a new performance tier changes
  // Shows a text box over all screens. It closes by itself, then calls `then`.
  virtual void say(std::string_view text, std::function<void()> then = {}, render::TextBoxOptions options = {});

  // One uniform draw, 0 to n − 1, from the game's own stream.
  int random(int n) { return services.chance.draw(0, n - 1); }
};

}  // namespace gen2
