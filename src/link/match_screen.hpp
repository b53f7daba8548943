// The screen of a battle between generations, for players of the first two: pictures, HP bars, messages and menus.
#pragma once

#include "link/cross_generation_battle.hpp"
#include "link/match_texts.hpp"
#include "render/screen.hpp"

namespace links {

struct MatchScreen final : render::Screen {
  using Done = std::function<void(const std::string& result)>;  // "win" "lose" "draw"
  MatchScreen(core::Game& game, std::shared_ptr<Link> link, const XGen::Home& home, Done done);

  void update(double) override;
  void paint() override;

 private:
  struct Shown {  // the state that the messages have reached
    int index = 0, hp = 0;
    std::string status;
  };

  bool showEvents();  // true: events are still being shown
  void choose();
  void chooseMove();
  void chooseDez(bool forced);
  void finish();
  void paintSide(int seat, bool own);
  void paintCreature(int species, bool own);

  XGen battle_;
  MatchTexts texts_;
  Done done_;
  std::deque<MatchEvent> events_;
  std::array<Shown, 2> shown_;
  bool left_ = false;  // this player chose to leave
};

}  // namespace links
