// `Save`: the record of a generation-2 game and its options. Records are open tables; unknown fields are kept.
#pragma once

#include "gen2/session/game.hpp"

namespace gen2 {

struct NewGame {
  std::optional<std::string> playerName, rivalName;
  std::optional<int> startMoney;
};

struct Save {
  static constexpr int BOXES = 14, BOX_SIZE = 20;

  static Ref<Table> newGame(Game& game, const NewGame& start);        // mods may change it
  static Ref<Table> skeleton();                                       // for the screens before a game begins
  static Ref<Table> load(Game& game, std::string_view edition = {});  // of the active slot; null: there is none
  // The whole record, unknown fields included. Refuses one without a position.
  static Result<> save(Game& game, const Table& record);
  static Ref<Table> loadOptions(const core::Services& services);  // the machine's options with this generation's over them
  static bool saveOptions(const core::Services& services, Table& options);
  static void tickPlayTime(Table& save);  // one logic step
  // `badges`: one of the player's two sets, by id, or, in saves of other tools, by the badge's place in the league.
  static bool holdsBadge(const Value& badges, std::string_view badge);
  // For a game of another generation that runs inside this one, which reads name and money at the top of the record.
  static void exposeToGuestGame(Table& save);
  static void reclaimFromGuestGame(Table& save);
};

}  // namespace gen2
