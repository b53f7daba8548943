// `Clock`: the hour in the game. It follows the machine's clock, moved by what the player set; a save keeps the difference.
#pragma once

#include "gen2/session/game.hpp"

namespace gen2 {

struct Clock {
  static constexpr int DEFAULT_HOUR = 10, DEFAULT_MINUTE = 0;

  struct Now {
    int day = 0;  // 0 is Sunday
    int hour = 0, minute = 0;
  };
  static std::optional<int> pinnedHour(const Game& game);  // set in the environment, to see the game at a certain hour
  static bool isSet(const Table& save);
  static void setTime(Game& game, int hour, int minute);
  static Now now(const Game& game);
  static std::string_view daytimeOf(int hour);  // "MORN" from 4, "DAY" from 10, "NITE" from 18
  static std::string_view daytime(const Game& game) { return daytimeOf(now(game).hour); }
  // How many days have begun since the last call. With them everything that lasts a day is reset, and the swarms are drawn anew. A clock
  // that was put back gives none.
  static int newDays(Game& game);
};

}  // namespace gen2
