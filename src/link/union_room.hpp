// `UnionRoom`: the room above the healing centres, where players of other machines walk about. Talk to one of them to ask for a trade or a
// battle; afterwards both are back in the room.
#pragma once

#include "core/actor.hpp"
#include "link/online.hpp"
#include "link/room_players.hpp"
#include "render/screen.hpp"

namespace links {

// The room as the game shows it, and how the player is asked.
struct UnionWorld : RoomFloor {
  virtual std::string name() = 0;               // the player's
  virtual bool isIdle() = 0;                    // the player is in the room and not busy
  virtual bool hasChatRoom() { return false; }  // this generation has a chat room
  virtual void ask(const std::string& question, std::function<void(bool yes)> answer) = 0;
  virtual void tell(const std::string& words) = 0;
  virtual void play(std::string_view wire, std::function<void()> back) = 0;  // both players have agreed, and share a room of their own now
};

// For generations 1 and 2.
struct Gen12UnionWorld : UnionWorld {
  Gen12UnionWorld(core::Game& game, Online& online, int generation) : owner(game), online(online), generation(generation) {}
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
  // `hall`: players meet if their games have the same one.
  UnionRoom(core::Game& game, Online& online, std::string hall, std::shared_ptr<UnionWorld> world)
      : game_(game), online_(online), hall_(std::move(hall)), world_(std::move(world)) {}

  void enter();  // the player has entered
  bool step();   // once per step while the player is there; false: the player has left
  // Opens the talk with another player, by relay id; empty: with the notice board.
  Ref<core::ScreenState> talk(const std::string& id, const Value& done);

  bool inHall() const;
  void invite(const std::string& id, std::string_view what);  // the client's `refusal` is set if that player declines

  RoomPlayers roomPlayers;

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
  std::string played_;        // the last match that was played from here
  std::optional<bool> busy_;  // the status that the relay was last told
  std::string accepted_;      // name of the player whose invitation was just accepted
};

// Shows another machine's player among the people of a map: it walks to a neighbouring cell, and blocks nobody. `look`: the fields of its
// object.
void placeRemotePlayer(std::vector<Ref<core::Actor>>& people, const std::string& id, const RoomSpot& at, const Ref<Table>& look);
void removeRemotePlayer(std::vector<Ref<core::Actor>>& people, const std::string& id);

// --- union_room_gen1.cpp, union_room_gen2.cpp
void addUnionRoomGen1(core::Game& game, Online& online);
void addUnionRoomGen2(core::Game& game, Online& online);

// --- trade_screen.cpp
Ref<core::ScreenState> tradeScreen(core::Game& game, Online& online, int generation, std::function<void()> done);

}  // namespace links
