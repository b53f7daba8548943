// The roaming creature: it moves whenever the player enters another map, may be met where it is, and keeps its HP and status.
#pragma once

#include "gen3/session/game.hpp"

namespace gen3 {

class WanderingDez final : public Roamer {
 public:
  explicit WanderingDez(Game& game) : game_(game) {}

  void release(int species);  // from now on he is somewhere

  Value tryEncounter(Gen3Session& session, std::string_view map, std::string_view area) override;
  void onContinue(Gen3Session& session, std::string_view map) override;
  void onMapChange(Gen3Session& session, std::string_view map) override;
  void onBattleEnd(Gen3Session& session, const Value& dez, std::string_view result, const Value& reason, const Value& foe) override;

 private:
  int draw(int below) { return game_.rng.Random() % below; }
  void moveOn(Table& roamer, bool anywhere);

  Game& game_;
};

}  // namespace gen3
