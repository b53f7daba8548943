// `Gen12Arena`: a battle of generations 1 and 2 outside the field: two players meet, exchange their teams, and fight.
#pragma once

#include "gen3/battle/battle_hash.hpp"
#include "link/online.hpp"
#include "link/peer_finder.hpp"
#include "render/screen.hpp"

namespace links {

struct Gen12Arena : render::Screen {
  Gen12Arena(core::Game& game, Online& online, const Value& spec, int generation);

  void update(double) final;
  void exit() override { game.linkSession = {}; }
  void paint() override;

  std::function<void(const std::string& how)> done;  // empty: the launcher opened the arena, and it returns there

 protected:
  using Party = Result<Ref<Table>>;
  virtual Value ownParty() = 0;
  virtual Party unpack(const Value& packed) = 0;
  virtual void playSong() = 0;  // battle music, where the game has any
  // Both teams as unpacked from the messages.
  virtual void fight(const Ref<Table>& own, const Ref<Table>& peers, const std::string& peer, const std::shared_ptr<Link>& link) = 0;

  void finish(const std::string& how);
  std::unique_ptr<gen3::CountedRandom> chance;

 private:
  void refuse(const Party& party, bool own);
  void fightOtherGeneration(const std::shared_ptr<Link>& link);  // the peer plays the other generation
  std::string name() const { return std::string(game.save->child("player").get("name").text("PLAYER")); }

  Value packed_;
  int generation_;
  PeerFinder peerFinder_;
  bool greeted_ = false, begun_ = false, watches_;
};

Ref<core::ScreenState> arenaOfGen1(core::Game& game, Online& online, const Value& spec);
Ref<core::ScreenState> arenaOfGen2(core::Game& game, Online& online, const Value& spec);

}  // namespace links
