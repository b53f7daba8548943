// A battle between generations as players of the first two see it: pictures, bars, a line for whatever happens, and menus.
#pragma once

#include "link/match_words.hpp"
#include "link/xgen.hpp"
#include "render/screen.hpp"

namespace links {

struct MatchScreen final : render::Screen {
  using Done = std::function<void(const std::string& result)>;  // "win" "lose" "draw"
  MatchScreen(core::Game& game, std::shared_ptr<Link> link, const XGen::Home& home, Done done);

  void update(double) override;
  void paint() override;

 private:
  struct Shown {  // as far as it has been told
    int index = 0, hp = 0;
    std::string status;
  };

  bool tell();  // something is still being told
  void choose();
  void chooseMove();
  void chooseDez(bool forced);
  void finish();
  void paintSide(int seat, bool own);
  void paintCreature(int species, bool own);

  XGen battle_;
  MatchWords words_;
  Done done_;
  std::deque<MatchEvent> events_;
  std::array<Shown, 2> shown_;
  bool left_ = false;  // by his own choice
};

}  // namespace links
