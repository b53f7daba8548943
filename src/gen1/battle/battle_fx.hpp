// `BattleFx`: what shows in a battle besides its text: who holds the two places, who comes and goes, shakes and slides. It keeps
// time without graphics too: the queue waits for it either way.
#pragma once

#include <map>

#include "gen1/battle/rows.hpp"

namespace gen1 {

struct BattleState;

class BattleFx {
 public:
  explicit BattleFx(BattleState& battle) : battle_(battle) {}

  void update();  // one step of the clock

  // --- moves (their pictures are still to come: sounds and lengths are right)
  bool startAnimation(const AnimationRow& row);  // false: there is none; the row's sound stands alone
  bool stepAnimation();                          // one frame; true once it is done and its sounds have ended
  void applyHit(const HitEffect& hit);           // sound, shake or blink; the queue waits for their length
  void reset();                                  // of the pictures, before the next animation

  // --- coming and going; each queues its rows behind the running one, or at the end
  void startGrowIn(const Ref<Gen1Battler>& battler);
  void queueEnemySendOutCry(bool append = false);
  void queueSendOutAnim(bool append = false);
  void queueRetreatAnim();
  void startFaint(const Ref<Gen1Battler>& battler);
  // Slots: "foe", "back" (the trainers), "playerDez". Without `to` the slot stands still again.
  void slidePic(const std::string& slot, double from = 0, std::optional<double> to = {}, double step = 4, int hold = 1);
  double picOffset(const std::string& slot) const;
  double growth(const Gen1Battler& battler) const;  // 1: as it is; 0: not there
  int sunk(const Gen1Battler& battler) const;       // rows of a fainting picture that are gone
  std::pair<int, int> shake() const;                // px
  bool blinksOff(const Gen1Battler& battler) const;
  bool lowHealthAlarmActive() const;

  // --- what holds the places
  enum class Balls { None, Pending, Shown } introBalls = Balls::None;
  int introSlide = 0;
  std::string trainerPic, playerBackPic;
  bool showEnemyTrainer = false, showPlayerBack = false, enemySendingOut = false, sendingOut = false, showEnemyBalls = false,
       enemyHudPending = false, enemyFled = false;
  bool lockedBall = false;                              // of a catch: it stays on the field
  bool blank = false, fieldCleared = false;             // all white; no pictures any more
  bool blackedOut = false;                              // the colours of a lost battle
  bool lowHealthAlarmDisabled = false, victoryMusicPlayed = false;

 private:
  struct Slide {
    double x, to, step;
    int hold, held = 0;
  };
  struct Change {  // of a battler's picture
    Ref<Gen1Battler> battler;
    int frame = 0;
  };
  void stepAlarm();
  void stepReveal();

  BattleState& battle_;
  std::map<std::string, Slide> slides_;
  std::optional<Change> growIn_, shrinkOut_, faint_, blink_;
  int shakeLeft_ = 0, shakeType_ = 0;
  bool alarm_ = false;
};

}  // namespace gen1
