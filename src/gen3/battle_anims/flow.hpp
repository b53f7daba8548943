// `SpriteFlow` and `TaskFlow`: what animation routines are written with. A routine is a plain function: it moves its particle or a battler,
// waits a frame, goes on, and when it returns, its particle or task is freed. It first runs in the frame that made it.
//
//   void leechSeed(AnimSprite& s, SpriteFlow& f) {
//     f.startAt(f.attacker());
//     f.fly({.to = f.feet(f.target()), .frames = f.args[4], .height = f.args[5]});
//     s.visible = false;
//     f.wait(10);
//     …
//   }
#pragma once

#include "base/fiber.hpp"
#include "gen3/battle_anims/anim_list.hpp"
#include "gen3/battle_anims/motion.hpp"
#include "gen3/battle_view/anim_machine.hpp"

namespace gen3 {

class SpriteFlow;
using ChildRoutine = std::function<void(AnimSprite&, SpriteFlow&)>;

class AnimFlow {
 public:
  AnimVm* vm = nullptr;
  std::array<int16_t, 8> args{};  // a copy: the script's own stay as they are

  // --- waits
  static bool frame() {  // always true: the head of a loop can wait before it asks
    Fiber::pause();
    return true;
  }
  static void wait(int frames) {  // plus two frames, as on the handheld: one to begin and one to end
    for (frames = std::max(frames, 0) + 2; frames > 0; --frames) frame();
  }

  // --- battlers, by position
  int attacker() const { return vm->now.attacker; }
  int target() const { return vm->now.target; }
  int attackerOrTarget(int word) const { return word == 0 ? attacker() : target(); }
  int battler(int word) const;  // 0 attacker, 1 target, 2 and 3 their partners; −1: none
  static bool isFoe(int position) { return position % 2 == 1; }
  int mirrorForFoe(int x) const { return isFoe(attacker()) ? -x : x; }  // mirrored if the attacker is a foe
  BattlerPresent* shown(int position) const { return vm->shown(position); }
  Spot feet(int position) const { return vm->places.center(position); }
  Spot middle(int position) const;    // the middle of its picture, to aim at
  Spot rest(int position) const;      // the same without the offset that the picture has just now
  Spot pairFeet(int position) const;  // between the battler and its partner in a double battle
  Spot pairMiddle(int position) const;
  int floatingFeetY(int position) const;  // the y of its feet, raised by as much as it floats
  const AnimPlaces::Figure& figure(int position) const { return vm->places.figures[size_t(position)]; }
  struct Box {
    int left, top, right, bottom;
  };
  Box box(int position) const;     // of its picture
  int layer(int position) const {  // the priority of particles in front of its picture; one more lies behind it
    return vm->layers.priority[size_t(AnimPlaces::LAYER[size_t(position)] - 1)];
  }
  Spot offsetTowardsTarget(Spot spot, int towardsTarget, int down) const;
  bool shouldEnd() const { return vm->args[AnimVm::RESULT] == -1; }  // the script has asked the routine to end
  int chance(int outcomes) const { return vm->chance.draw(0, outcomes - 1); }
  void sound(std::string_view name, int pan = AnimVm::PAN_ATTACKER) const { vm->play(name, vm->adjustPan(pan)); }

  // Rows of `vm->tints`, by the bits of a script's word: the battle's background, attacker, target, their partners.
  uint32_t tintRows(int word) const;

  // --- the size of a battler's picture: 0x100 = 1, 0x200 = half
  void shape(int position, const AnimShape& shape) const;
  void keepFeet(int position, const AnimShape& shape) const;  // moves the picture so that its feet stay where they are
  void tilt(int position, int turn) const;                    // 65536 = a whole turn
  // Plays a list of sizes from the next frame on; then the picture is back to normal. `each` gets the number of frames before.
  using EachFrame = std::function<void(int frame)>;
  void deform(int position, std::string_view shapes, const EachFrame& each = {});  // in the notation of `templates.cpp`
  void deformAs(int position, std::string_view name, const EachFrame& each = {});  // by a list of the cartridge

  // A particle that no row of the script makes; null: all slots are taken.
  struct Child {
    std::string_view look;  // a template's name
    Spot at{};
    int subpriority = 0;
    bool counted = false;  // the script waits for it
    bool atOnce = false;   // its first step runs at once, ahead of its siblings
  };
  AnimSprite* make(const Child& child, ChildRoutine routine);
  // A copy of the battler's picture as it is now, just behind it; null also if it is hidden. `whose`: the picture that another battler
  // would have there.
  AnimSprite* copy(int position, ChildRoutine routine, int whose = NOBODY);
  int children() const { return int(children_.use_count()) - 1; }  // how many are left, in whatever way the others ended
  void waitForChildren() const {
    while (children() > 0) frame();
  }

 protected:
  void readArgs(AnimVm& machine, const Value& words);
  AnimSprite* make(const SpriteTemplate* look, ChildRoutine routine);
  void deform(int position, const std::vector<AffineCmd>& list, const EachFrame& each);
  std::unique_ptr<Fiber> fiber_;
  std::shared_ptr<char> children_ = std::make_shared<char>();  // each child holds a reference: `children` counts them
};

class SpriteFlow : public AnimFlow {
 public:
  AnimList<FrameCmd> frames;
  AnimList<AffineCmd> turns;
  bool hFlip = false, vFlip = false;  // in addition to those of its frames

  // --- its place: args 0 and 1 are offsets, the first towards the target
  void startAt(int position) { place(offsetTowardsTarget(middle(position), args[0], args[1])); }
  void startAtFeet(int position) { place(offsetTowardsTarget(feet(position), args[0], args[1])); }
  void place(Spot at) {
    sprite_->x = float(at.x);
    sprite_->y = float(at.y);
  }
  Spot spot() const { return {int(sprite_->x), int(sprite_->y)}; }
  // Shows it beside its place.
  void offset(int x, int y) {
    sprite_->ox = float(x);
    sprite_->oy = float(y);
  }
  void settle() {  // its offset becomes part of its place
    place({int(sprite_->x + sprite_->ox), int(sprite_->y + sprite_->oy)});
    offset(0, 0);
  }

  // --- paths, from its place
  struct Way {
    Spot to;
    int frames = 0;
    int height = 0;  // of an arc
  };
  void glide(const Way& way);  // in a straight line; takes a frame more
  void fly(const Way& way);    // along an arc

  // --- more paths: each ends like `glide`. Speeds are 1/256 px a frame.
  struct Drift {
    int frames, x, y;
    int flicker = 0;  // visible and invisible in turn, for so many frames each
  };
  void drift(const Drift& way);
  struct Orbit {
    int frames, angle, speed;  // 256 = a whole turn
    int wide, high, growth = 0;
    bool atOnce = false;  // it begins in this frame, not in the next one
  };
  void orbit(const Orbit& way);

  // --- its picture
  // Shows the pictures that lie so many tiles further on, from now on.
  void addTiles(int count) {
    tiles_ += count;
    sprite_->tile += count;
  }
  void play(int list);  // a list of frames
  void playFrom(int command) {
    frames.begun = true;
    frames.left = 0;
    frames.at = size_t(command) - 1;
  }
  void turn(int list, bool anew = true);  // a list of sizes and turns; not `anew`: it begins with the present size
  void untilPlayed() { until(frames.ended); }
  void untilTurned() { until(turns.ended); }
  using AnimFlow::shape;
  void shape(const AnimShape& shape);  // from now on, whatever its list says
  void pointAt(int x, int y);          // turns it so that the top of its picture points there

  void run(AnimSprite& s, AnimVm& machine, void (*routine)(AnimSprite&, SpriteFlow&));

 private:
  void begin(AnimSprite& s, AnimVm& machine, const SpriteTemplate* look, ChildRoutine routine);
  void resume(AnimSprite& s);
  void show(AnimSprite& s);
  static void until(const bool& ended) {
    do {
      frame();
    } while (!ended);
    frame();
  }
  AnimSprite* sprite_ = nullptr;
  const SpriteTemplate* look_ = nullptr;
  int tiles_ = 0;
  AnimShape grown_;  // the size that its list has reached
  friend class AnimFlow;
};

class TaskFlow : public AnimFlow {
 public:
  void answer(int value) { vm->args[AnimVm::RESULT] = int16_t(value); }
  SlotRef self() const { return vm->tasks.refOf(*task_); }
  void detach() { task_->uncounted = true; }  // the script no longer waits for it
  // Draws what no particle can be: a background, a shape. `picture` is called until the routine ends, and may read the routine's variables.
  void show(float depth, std::function<void(AnimPainter&)> picture);
  void run(AnimTask& t, AnimVm& machine, void (*routine)(TaskFlow&));

 private:
  AnimTask* task_ = nullptr;
  std::function<void(AnimPainter&)> picture_;
};

// The functions that `AnimVm` calls, for a routine.
template <void (*ROUTINE)(AnimSprite&, SpriteFlow&)>
void sprite(AnimSprite& s, AnimVm& vm) {
  s.own<SpriteFlow>().run(s, vm, ROUTINE);
}
template <void (*ROUTINE)(TaskFlow&)>
void task(AnimTask& t, AnimVm& vm) {
  t.own<TaskFlow>().run(t, vm, ROUTINE);
}

}  // namespace gen3
