// `EvolutionShow`: after a battle, the creatures that evolve by their new levels do so, one after the other.
#pragma once

#include "gen3/battle_view/anim_host.hpp"
#include "gen3/session/game.hpp"

namespace gen3 {

class EvolutionShow final : public EvoSeq {
 public:
  // `quiet`: does the same in a headless battle.
  EvolutionShow(Game& game, AnimHost& host, EvoSeq& quiet) : game_(game), host_(host), quiet_(quiet) {}

  bool begin(std::vector<Evolution::Pending> pending, Say say, Done done) override;
  bool update() override;
  bool busy() const override { return next_ < pending_.size(); }
  void reset() override;

 private:
  void show(const Evolution::Pending& one);

  Game& game_;
  AnimHost& host_;
  EvoSeq& quiet_;
  std::vector<Evolution::Pending> pending_;
  size_t next_ = 0;
  Say say_;
  Done done_;
};

}  // namespace gen3
