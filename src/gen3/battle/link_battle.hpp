// `LinkBattle`: what a battle needs of the connection to other machines. src/link implements it; null: there is no connection. Any of these
// calls may end the battle: check that it still runs before going on.
#pragma once

#include "gen3/battle/action.hpp"

namespace gen3 {

struct LinkBattle {
  // What a player's battlers do in a turn, one action each. Any other number of actions is invalid data.
  using Choice = std::vector<Ref<BattleAction>>;

  virtual ~LinkBattle() = default;
  virtual bool isActive() = 0;  // also while it is being set up
  virtual bool linkOpen() = 0;
  virtual bool peerDropped() = 0;                  // true: it has ended the battle as a draw
  virtual bool peerAhead(int seat, int turn) = 0;  // that player is past the turn: a missing choice will not come
  virtual int turn() = 0;                          // the last that was sent or begun

  // Targets are the sender's own positions; with four players, seats.
  virtual void sendChoice(int turn, const Choice& own) = 0;  // once a turn; later calls send nothing
  virtual void sendSwitch(int slot) = 0;

  // With two players the other one is always seat 1.
  virtual const Choice* choice(int seat, int turn) = 0;  // null: not received yet. It stays until `forget`
  virtual void forget(int seat, int turn) = 0;
  virtual std::optional<int> replacement(int seat) = 0;  // a party slot; each is returned once
  virtual void beginSpectatedTurn(int turn) = 0;

  // Reported once; each ends the battle.
  virtual void desync(int turn, std::string_view component, std::optional<int> seat = {}) = 0;
  virtual void protocolError(std::string_view component) = 0;
};

}  // namespace gen3
