// `UnionRoom`: the room above the healing centres, where the others walk about. Talk to one of them to ask for a trade or a battle;
// afterwards both are back in the room.
#pragma once

#include "core/actor.hpp"
#include "link/company.hpp"
#include "link/online.hpp"
#include "render/screen.hpp"

namespace links {

// The room as a game shows it, and how it lets the player choose.
struct UnionWorld : RoomFloor {
  virtual std::string name() = 0;         // the player's
  virtual bool idle() = 0;                // he stands there, and nothing else goes on
  virtual bool talks() { return false; }  // one can write to each other
  virtual void ask(const std::string& question, std::function<void(bool yes)> answer) = 0;
  virtual void tell(const std::string& words) = 0;
  virtual void play(std::string_view wire, std::function<void()> back) = 0;  // two have agreed on that, and sit alone now
};

// Of generations 1 and 2.
struct OldUnionWorld : UnionWorld {
  OldUnionWorld(core::Game& game, Online& online, int generation) : owner(game), online(online), generation(generation) {}
  std::string name() override { return std::string(owner.save->child("player").get("name").text("PLAYER")); }
  void ask(const std::string& question, std::function<void(bool yes)> answer) override;
  void tell(const std::string& words) override;
  void play(std::string_view wire, std::function<void()> back) override;

  core::Game& owner;
  Online& online;
  int generation;
};

class UnionRoom : public std::enable_shared_from_this<UnionRoom> {
 public:
  // `hall`: games that have the same one meet.
  UnionRoom(core::Game& game, Online& online, std::string hall, std::shared_ptr<UnionWorld> world)
      : game_(game), online_(online), hall_(std::move(hall)), world_(std::move(world)) {}

  void enter();  // the player has come in
  bool step();   // while he is there; false: no longer
  // What he talks to: somebody, by the name under which he was placed; empty: the board.
  Ref<core::ScreenState> talk(const std::string& id, const Value& done);

  bool inHall() const;
  void invite(const std::string& id, std::string_view what);  // `refusal` of the client tells if he does not want to

  Company company;

 private:
  friend struct UnionTalk;
  void answerInvitation();
  void play(std::string_view wire);

  core::Game& game_;
  Online& online_;
  std::string hall_;
  std::shared_ptr<UnionWorld> world_;
  double asked_ = 0;
  bool playing_ = false;
  std::string played_;        // the match that one was led to last
  std::optional<bool> busy_;  // as the relay was told in this room
  std::string accepted_;      // to whom he has just said yes
};

// Somebody from another machine among the people of a map: he walks when he has gone a step, and blocks nobody. `look`: of his row there.
void placeStandIn(std::vector<Ref<core::Actor>>& people, const std::string& id, const RoomSpot& at, const Ref<Table>& look);
void removeStandIn(std::vector<Ref<core::Actor>>& people, const std::string& id);

// --- union_room_gen1.cpp, union_room_gen2.cpp
void lendUnionRoom1(core::Game& game, Online& online);
void lendUnionRoom2(core::Game& game, Online& online);

// --- trade_screen.cpp
Ref<core::ScreenState> tradeScreen(core::Game& game, Online& online, int generation, std::function<void()> done);

}  // namespace links
