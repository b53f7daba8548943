// `SlotMachine`: three reels for up to three coins. The player stops them; the machine may let one slip a little further.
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
    std::optional<int> stop;  // where it will stand, once it was stopped
  };

  void paint() override;
  void paintReels();
  void spin();
  void turnReels();
  int stopOf(size_t reel);  // the last one tries where it would suit
  int prize() const;        // of the reels as they stand, or will stand
  int coins() const { return game.save->get("coins").whole(); }

  const bool lucky_;
  Phase phase_ = Phase::Betting;
  std::array<Reel, 3> reels_;
  size_t stopped_ = 0;  // how many reels
  int bet_ = 3, won_ = 0, step_ = 0;
  bool mayWin_ = false, mayWinBig_ = false;
  Ref<host::Image> art_;
};

}  // namespace gen1
