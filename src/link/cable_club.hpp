// `CableClub`: online play in a running edition of generation 3: link battles, rooms, the lobby, and the script commands that lead there.
#pragma once

#include "gen3/game/owner.hpp"
#include "link/cable_entry.hpp"
#include "link/chat.hpp"
#include "link/link_rooms.hpp"
#include "link/online.hpp"

namespace links {

class CableClub final : public gen3::LinkPlay {
 public:
  using Start = std::function<Result<>(const Value& foe, gen3::BattleRequest request)>;
  CableClub(gen3::Game& game, Online& online, Start startBattle = {});  // `startBattle` empty: battles start on the field
  void update() override;
  void leave() override;

  CableEntry entry;
  LB battles;
  Chat chat;
  LinkRooms rooms;

 private:
  void addSpecials();
  gen3::Space::SpecialAnswer enterChat(gen3::ScriptContext& ctx);
  gen3::Space::SpecialAnswer sitDownToFight(gen3::ScriptContext& ctx);
  void waitForOthers(gen3::ScriptContext& ctx);
  gen3::Space::SpecialAnswer sitDownToTrade(gen3::ScriptContext& ctx);
  gen3::Space::SpecialAnswer goToRoom(gen3::ScriptContext& ctx);

  gen3::Game& game_;
  Client& client_;
};

}  // namespace links
