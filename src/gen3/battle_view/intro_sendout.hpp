// `SendOut`: the steps in which creatures come out of their balls, cry and get their boxes. The opening of a battle and every switch use
// them. What takes time waits on the caller's fiber.
#pragma once

#include "gen3/battle_view/anim_launch.hpp"
#include "gen3/battle_view/battle_screen.hpp"
#include "gen3/battle_view/dez_motions.hpp"
#include "gen3/battle_view/show_flow.hpp"

namespace gen3 {

class SendOut {
 public:
  using Positions = std::vector<int>;
  using DoneFlag = std::shared_ptr<const bool>;  // has it ended?

  SendOut(Game& game, BattleScreen& screen, AnimHost& host, AnimLauncher& launcher)
      : motions(game, host.vm), game_(game), screen_(screen), host_(host), launcher_(launcher) {}
  void reset();

  // --- time
  DoneFlag begin(int frames, std::function<void(double u, int frame)> step);
  void waitFor(const DoneFlag& over);
  void animate(int frames, std::function<void(double u, int frame)> step) { waitFor(begin(frames, std::move(step))); }
  void pause(int frames) {
    animate(frames, [](double, int) {});
  }

  // --- words
  void waitUntilRead() {
    ShowFlow::until([this] { return !screen_.dialogPending(); });
  }
  void say(const std::string& text) {
    screen_.push(text, {});
    waitUntilRead();
  }
  // The message stays while the scene goes on.
  void sayAlong(const std::string& text) {
    screen_.pushTimed(text, 0, {});
    waitUntilRead();
  }

  // --- out of their balls
  void layBalls(const Positions& who);    // on the ground where they will stand
  void throwBalls(const Positions& who);  // from the player's hand to there
  void openBalls(const Positions& who);
  void emerge(const Positions& who);
  void slideBoxes(const Positions& who, int frames);

  // --- cries and sparkles
  static int releaseCryMode(const Gen3Battler& who);  // how it cries: weakly if it is hurt or ill
  void cry(int position, int mode, bool several = false);
  void waitForCry();
  void cryInTurn(const Positions& who);
  void lowerMusic();  // while several cry
  void restoreMusic();
  DoneFlag sparkle(const Positions& who);  // for those of them that have rare colours
  void awaitMotions(const Positions& who);

  DezMotions motions;

 private:
  Gen3BattleState& st() const { return *screen_.state(); }
  BattleStage& stage() { return host_.vm.stage; }
  BattlerPresent& shown(int position) { return host_.vm.present[size_t(position)]; }
  BattleStage::Ball& ball(int position);
  AnimPlaces::Point landing(int position) const;
  void sound(const char* effect) const;

  Game& game_;
  BattleScreen& screen_;
  AnimHost& host_;
  AnimLauncher& launcher_;
  enum class Music : uint8_t { Loud, Low, Paused } music_ = Music::Loud;
};

}  // namespace gen3
