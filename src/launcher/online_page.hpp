// `OnlinePage`: where players find each other before there is a game: rooms that others have opened, one of one's own, and a battle with a
// team from any save. The line to the others stays open when the match leads into the game.
#pragma once

#include "launcher/view.hpp"
#include "link/online.hpp"

namespace launcher {

struct Desk;

class OnlinePage {
 public:
  OnlinePage(Desk& desk, ::links::Online& online) : d_(desk), online_(online) {}

  void enter();
  void leave();
  void build(View& view);
  bool update();                        // once a frame; true: something changed
  void invited(std::string_view code);  // by somebody outside of this program
  void tell(std::string_view how);      // what became of the last battle

 private:
  struct Fighter {  // a save whose party can go
    std::string edition, slot, name, note;
    int generation = 0;
    std::string cart{}, hash{}, title{};  // of a game with mods, which fights its like alone
  };

  void connect();
  std::vector<Fighter> fighters(const Value& room);  // that may go there; none: anywhere
  void choose(const Value& room, std::function<void(const Fighter& fighter)> then);
  void open(bool hidden);
  void make(const std::string& wire, bool hidden);
  void join(const Value& room);
  void watch(const Value& room);
  void begin();

  void waiting(Column& column);
  void rooms(Column& column);
  void ownName(Column& column);

  Desk& d_;
  ::links::Online& online_;
  std::optional<Fighter> fighter_;  // of the room one sits in
  bool watches_ = false;
  std::string code_;  // still to be looked up

  // As they were when the page was built.
  ::links::Client::State state_ = ::links::Client::State::Offline;
  Ref<Table> room_, list_;
};

}  // namespace launcher
