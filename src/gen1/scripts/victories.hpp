// `Victories`: what a win against certain trainers gives: badges, machines, flags, people who come and go.
#pragma once

#include <optional>

#include "gen1/session/game.hpp"

namespace gen1 {

struct Overworld;

struct MapObject {
  std::string_view map, object;
};

struct Victory {
  std::string_view trainerClass;
  int party;
  std::string_view flag;                                     // set: all this has been given already
  std::string_view badge = {};                               // for gym leaders; the music and the follower's happiness depend on it
  std::string_view machine = {}, gotFlag = {}, noRoom = {};  // the machine by its number; `gotFlag` is set once it is in the bag
  std::string_view retired = {};                             // the first flag of the gym's other trainers, who no longer have to fight
  int retiredCount = 0;                                      // how many; the flags are numbered from 0
  std::string_view badgeSound = {}, tmSound = {};
  std::span<const std::string_view> dialogue = {}, tmPre = {}, tmDialogue = {};  // labels; one without a text is skipped
  std::span<const MapObject> hide = {}, show = {};
  std::span<const std::string_view> events = {};
};

struct Victories {
  static const Victory* find(std::string_view trainerClass, int party);  // null: nothing is granted
  // Sets the flags, gives the badge, shows and hides people. False: that has happened before, so there is nothing more to show or give.
  static bool apply(Overworld& ow, const Victory& victory);
  static std::string_view badgeSoundFor(const Game& game, const Victory& victory);  // on the battle screen; empty: none
  static std::string machine(const Game& game, const Victory& victory);             // the item's id; empty: none

  // The lines of a victory as the battle shows them.
  struct EndText {
    std::string text, jingle;
    int jinglePage = 0;
  };
  static EndText endText(const Game& game, const Victory& victory);
};

}  // namespace gen1
