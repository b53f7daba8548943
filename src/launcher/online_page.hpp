// `OnlinePage`: where players meet before a battle: it lists open rooms, opens one, and chooses a save whose team fights. The connection
// stays open when the match starts the game.
#pragma once

#include "launcher/view.hpp"
#include "link/online.hpp"

namespace launcher {

struct LauncherContext;

class OnlinePage {
 public:
  OnlinePage(LauncherContext& context, ::links::Online& online) : d_(context), online_(online) {}

  void enter();
  void leave();
  void build(View& view);
  bool update();                        // once a frame; true: the page has changed
  void invited(std::string_view code);  // an invitation from outside the program
  void tell(std::string_view how);      // the result of the last battle

 private:
  struct Fighter {  // a save whose party can fight
    std::string edition, slot, name, note;
    int generation = 0;
    std::string cart{}, hash{}, title{};  // for a game with mods, which can only play the same one
  };

  void connect();
  std::vector<Fighter> fighters(const Value& room);  // those that can join this room; none: any room
  void choose(const Value& room, std::function<void(const Fighter& fighter)> then);
  void open(bool hidden);
  void make(const std::string& wire, bool hidden);
  void join(const Value& room);
  void watch(const Value& room);
  void begin();

  void waiting(Column& column);
  void rooms(Column& column);
  void ownName(Column& column);

  LauncherContext& d_;
  ::links::Online& online_;
  std::optional<Fighter> fighter_;  // for the current room
  bool watches_ = false;
  std::string code_;  // an invitation that must be looked up

  // As shown on the page.
  ::links::Client::State state_ = ::links::Client::State::Offline;
  Ref<Table> room_, list_;
};

}  // namespace launcher
