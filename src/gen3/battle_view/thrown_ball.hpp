// `ThrownBall`: a thrown ball: it flies, takes the creature in, falls and shakes; then it breaks open or holds. Each step writes the
// stage's ball, and how the creature is shown.
#pragma once

#include "base/fiber.hpp"
#include "gen3/battle_view/anim_host.hpp"
#include "gen3/battle_view/trainer_arm.hpp"

namespace gen3 {

class ThrownBall {
 public:
  using Point = AnimPlaces::Point;
  enum Ending { AtOnce, AfterOne, AfterTwo, AfterThree, Holds, Dodged };  // the first four: the shakes until it breaks open
  struct Throw {
    int item = 0, target = 1;
    Ending ending = AtOnce;
    float middle = 0;  // of the target's picture: its y
    Point from{32, 80};
    bool byTrainer = false;  // thrown by the trainer's picture …
    bool leans = false;      // … which leans with its arm
  };

  ThrownBall(AnimHost& host, const Throw& how);
  bool step();           // a frame; false: it is gone
  bool decided = false;  // its result may be told. A ball that holds stays for a while

 private:
  void fly();
  void takeIn();
  void fall();
  void shakes();
  void shake(int way);
  void roll(int frames, int way);
  void breakOpen();
  void click();
  void dodge();

  void play(std::string_view sound) const;
  void moveLid(int frame) {
    lid_ = frame;
    lidMoved_ = 0;
  }
  bool lidRests() const { return lidMoved_ > LID; }
  void settle() {
    at_ = middle();
    off_ = {0, 0};
  }
  Point middle() const { return {at_.x + off_.x, at_.y + off_.y}; }

  static constexpr int LID = 10;  // frames in which it opens or closes
  AnimHost& host_;
  Throw how_;
  BattlerPresent& dez_;
  BattleStage::Ball& shown_;
  Point at_, off_{0, 0};
  int lid_ = 0, lidMoved_ = LID + 1;
  int turned_ = 0;  // 65536 = a whole turn
  TrainerArm arm_;
  bool gone_ = false;
  Fiber flow_;  // declared last: it uses the other members
};

}  // namespace gen3
