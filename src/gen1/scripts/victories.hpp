// What winning against certain trainers brings: badges, machines, flags, people who come and go.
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
  std::string_view flag;                                     // set already: all this has happened
  std::string_view badge = {};                               // a gym leader's battle: music and the follower go by it
  std::string_view machine = {}, gotFlag = {}, noRoom = {};  // the machine by its number; its flag is set once it is in the bag
  std::string_view retired = {};  // the first one's flag of the house's other trainers, who need not fight any more
  int retiredCount = 0;           // the flags are numbered from 0
  std::string_view badgeSound = {}, tmSound = {};
  std::span<const std::string_view> dialogue = {}, tmPre = {}, tmDialogue = {};  // labels; one without a text is passed over
  std::span<const MapObject> hide = {}, show = {};
  std::span<const std::string_view> events = {};
};

struct Victories {
  static const Victory* find(std::string_view trainerClass, int party);  // null: nothing is granted
  // Flags, badge, and who comes and goes. False: it has all happened before, and nothing more is to be shown or given.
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
