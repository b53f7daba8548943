// `LinkBattle`: all that a battle may ask of the connection to another machine. Room `link` implements it; null: nobody is connected.
#pragma once

#include "gen3/battle/action.hpp"

namespace gen3 {

struct LinkBattle {
  virtual ~LinkBattle() = default;
  virtual bool isActive() = 0;  // its setup counts too
  virtual bool linkOpen() = 0;
  virtual bool peerDropped() = 0;  // true: it has ended the battle as a draw
  virtual bool peerAhead(int turn, std::optional<int> seat = {}) = 0;

  // Once a turn each; more are not sent.
  virtual void sendAction(int turn, const BattleAction& action) = 0;
  virtual void sendActionList(int turn, const std::array<Ref<BattleAction>, 2>& both) = 0;
  virtual void sendMultiAction(int turn, const BattleAction& action, int target) = 0;
  virtual void sendSwitch(int slot) = 0;

  // Null: not there yet. They stay until forgotten.
  virtual Ref<BattleAction> ownAction(int turn) = 0;
  virtual Ref<BattleAction> peerAction(int turn) = 0;
  virtual Ref<BattleAction> seatAction(int seat, int turn) = 0;
  virtual void forgetAction(int turn) = 0;
  virtual void forgetSeatAction(int seat, int turn) = 0;

  // A party slot, taken out.
  virtual std::optional<int> ownSwitch() = 0;
  virtual std::optional<int> peerSwitch() = 0;
  virtual std::optional<int> seatSwitch(int seat) = 0;

  virtual void beginSpectatedTurn(int turn) = 0;
  virtual int turn() = 0;  // the last that was sent or begun
  // Reported once; each ends the battle.
  virtual void desync(int turn, std::string_view component, std::optional<int> seat = {}) = 0;
  virtual void protocolError(std::string_view component) = 0;
};

}  // namespace gen3
