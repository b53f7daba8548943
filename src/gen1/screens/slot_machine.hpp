// `SlotMachine`: three reels for one to three coins. The player stops them; the machine may let the last one slip a little further.
#pragma once

#include "gen1/screens/screen.hpp"

namespace gen1 {

struct SlotMachine : Screen {
  SlotMachine(Game& game, int seat, Value done);
  void update(double) override;

 private:
  enum class Phase { Betting, Spinning, Won };
  struct Reel {
    int px = 0;               // how far it has turned
    std::optional<int> stop;  // where it will stand, once the player has stopped it
  };

  void paint() override;
  void paintReels();
  void spin();
  void turnReels();
  int stopOf(size_t reel);  // the last reel slips up to `SLIP` symbols: to a win if this game may win, else away from one
  int prize() const;        // for the reels as they stand, or will stand
  int coins() const { return game.save->get("coins").whole(); }

  const bool lucky_;
  Phase phase_ = Phase::Betting;
  std::array<Reel, 3> reels_;
  size_t stopped_ = 0;  // how many reels stand
  int bet_ = 3, won_ = 0, step_ = 0;
  bool mayWin_ = false, mayWinBig_ = false;
  Ref<host::Image> art_;
};

}  // namespace gen1
