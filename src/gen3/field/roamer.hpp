// `WanderingDez`: the roaming legendary creature. It changes its map whenever the player does, can be met on the map where it is, and keeps
// its HP and status between battles.
#pragma once

#include "gen3/session/game.hpp"

namespace gen3 {

class WanderingDez final : public Roamer {
 public:
  explicit WanderingDez(Game& game) : game_(game) {}

  void release(int species);  // starts it on a random map

  Value tryEncounter(Gen3Session& session, std::string_view map, std::string_view area) override;
  void onContinue(Gen3Session& session, std::string_view map) override;
  void onMapChange(Gen3Session& session, std::string_view map) override;
  void onBattleEnd(Gen3Session& session, const Value& dez, std::string_view result, const Value& reason, const Value& foe) override;

 private:
  int draw(int below) { return game_.rng.Random() % below; }
  void moveToNextMap(Table& roamer, bool anywhere);

  Game& game_;
};

}  // namespace gen3
