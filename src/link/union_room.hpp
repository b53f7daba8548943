// `UnionRoom`: the room above the healing centres, where the others walk about. Whoever talks to somebody may ask him for a trade or a
// battle; afterwards both are back.
#pragma once

#include "core/actor.hpp"
#include "link/online.hpp"
#include "render/screen.hpp"

namespace links {

struct UnionSpot {
  int x = 0, y = 0;
  std::string facing = "down";
  bool operator==(const UnionSpot&) const = default;
};

// The room as a game shows it.
struct UnionWorld {
  virtual ~UnionWorld() = default;
  virtual std::optional<UnionSpot> player() = 0;  // none: he has left the room
  virtual bool idle() = 0;                        // he stands there, and nothing else goes on
  virtual bool holds(int x, int y) = 0;           // somebody could stand there
  virtual void place(const std::string& id, const UnionSpot& at) = 0;
  virtual void remove(const std::string& id) = 0;
};

class UnionRoom : public std::enable_shared_from_this<UnionRoom> {
 public:
  UnionRoom(core::Game& game, Online& online, int generation, std::unique_ptr<UnionWorld> world)
      : game_(game), online_(online), generation_(generation), world_(std::move(world)) {}

  void enter();  // the player has come in
  bool step();   // while he is there; false: no longer
  // What he talks to: somebody, by the name under which he was placed; empty: the board.
  Ref<core::ScreenState> talk(const std::string& id, const Value& done);

  std::string nameOf(std::string_view id) const;  // empty: he is gone
  std::vector<std::string> names() const;         // of the others

 private:
  friend struct UnionTalk;
  bool inHall() const;
  void greet();
  void listen();
  void answerInvitation();
  void play(std::string_view wire);

  core::Game& game_;
  Online& online_;
  int generation_;
  std::unique_ptr<UnionWorld> world_;
  struct Guest {
    std::string id, name;
  };
  std::vector<Guest> guests_;
  Ref<Table> seated_;  // the hall as it was looked at last
  UnionSpot told_;
  double spoke_ = 0, asked_ = 0;
  bool playing_ = false;
  std::string played_;        // the match that one was led to last
  std::optional<bool> busy_;  // as the relay was told in this room
};

// Somebody from another machine among the people of a map: he walks when he has gone a step, and blocks nobody. `look`: of his row there.
void placeStandIn(std::vector<Ref<core::Actor>>& people, const std::string& id, const UnionSpot& at, const Ref<Table>& look);
void removeStandIn(std::vector<Ref<core::Actor>>& people, const std::string& id);

// --- union_room_gen1.cpp, union_room_gen2.cpp
void lendUnionRoom1(core::Game& game, Online& online);
void lendUnionRoom2(core::Game& game, Online& online);

// --- trade_screen.cpp
Ref<core::ScreenState> tradeScreen(core::Game& game, Online& online, int generation, std::function<void()> done);

}  // namespace links
