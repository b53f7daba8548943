// `LinkBattle`: all that a battle may ask of the connection to other machines. Room `link` implements it; null: nobody is connected.
// Any of these may end the battle: look whether it still runs before going on.
#pragma once

#include "gen3/battle/action.hpp"

namespace gen3 {

struct LinkBattle {
  // What a player's fighters do in a turn, one action each. Another number of actions than he has fighters: invalid data.
  using Choice = std::vector<Ref<BattleAction>>;

  virtual ~LinkBattle() = default;
  virtual bool isActive() = 0;  // its setup counts too
  virtual bool linkOpen() = 0;
  virtual bool peerDropped() = 0;                  // true: it has ended the battle as a draw
  virtual bool peerAhead(int seat, int turn) = 0;  // he has gone past that turn: what has not come will not
  virtual int turn() = 0;                          // the last that was sent or begun

  // Targets are one's own positions; where four play, seats.
  virtual void sendChoice(int turn, const Choice& own) = 0;  // once a turn; more are not sent
  virtual void sendSwitch(int slot) = 0;

  // Of two players the other one is seat 1, whoever he is.
  virtual const Choice* choice(int seat, int turn) = 0;  // null: not there yet. It stays until it is forgotten
  virtual void forget(int seat, int turn) = 0;
  virtual std::optional<int> replacement(int seat) = 0;  // a party slot, taken out
  virtual void beginSpectatedTurn(int turn) = 0;

  // Reported once; each ends the battle.
  virtual void desync(int turn, std::string_view component, std::optional<int> seat = {}) = 0;
  virtual void protocolError(std::string_view component) = 0;
};

}  // namespace gen3
