// What animation routines are written with. A routine is a plain function: it moves its particle or its battler, waits a frame, goes on,
// and when it returns, particle or task are gone. It first runs in the frame that made it.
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
#include "gen3/battle_anims/lists.hpp"
#include "gen3/battle_anims/motion.hpp"
#include "gen3/battle_view/anim_machine.hpp"

namespace gen3 {

class SpriteFlow;
using ChildRoutine = std::function<void(AnimSprite&, SpriteFlow&)>;

class AnimFlow {
 public:
  AnimVm* vm = nullptr;
  std::array<int16_t, 8> args{};  // its own: the script's stay as they are

  // --- waits
  static void frame() { Fiber::pause(); }
  static void wait(int frames) {  // and, as on the handheld, one to begin and one to end
    for (frames = std::max(frames, 0) + 2; frames > 0; --frames) frame();
  }

  // --- battlers, by position
  int attacker() const { return vm->now.attacker; }
  int target() const { return vm->now.target; }
  int either(int word) const { return word == 0 ? attacker() : target(); }
  int battler(int word) const;  // 0 attacker, 1 target, 2 and 3 their partners; −1: nobody
  static bool isFoe(int position) { return position % 2 == 1; }
  int away(int x) const { return isFoe(attacker()) ? -x : x; }  // from the attacker's side
  BattlerPresent* shown(int position) const { return vm->shown(position); }
  Spot feet(int position) const { return vm->places.center(position); }
  Spot middle(int position) const;    // the middle of its picture, to aim at
  Spot rest(int position) const;      // the same without what moves the picture just now
  Spot pairFeet(int position) const;  // between him and his partner, if there are four
  Spot pairMiddle(int position) const;
  int floating(int position) const;  // his y, as high as he floats
  const AnimPlaces::Figure& figure(int position) const { return vm->places.figures[size_t(position)]; }
  struct Box {
    int left, top, right, bottom;
  };
  Box box(int position) const;     // his picture
  int layer(int position) const {  // a particle's priority at his picture; one more lies behind it
    return vm->layers.priority[size_t(AnimPlaces::LAYER[size_t(position)] - 1)];
  }
  Spot beside(Spot spot, int towardsTarget, int down) const;
  bool isTold() const { return vm->args[AnimVm::RESULT] == -1; }  // by the script, to come to an end
  int chance(int outcomes) const { return vm->chance.draw(0, outcomes - 1); }
  void sound(std::string_view name, int pan = AnimVm::PAN_ATTACKER) const { vm->play(name, vm->adjustPan(pan)); }

  // Rows of `vm->tints`, by the bits of a script's word: the battle's background, attacker, target, their partners.
  uint32_t tinted(int word) const;

  // --- his picture: 0x100 = 1, 0x200 = half as large
  void shape(int position, const AnimShape& shape) const;
  void keepFeet(int position, const AnimShape& shape) const;  // where they would stand without it
  void tilt(int position, int turn) const;                    // 65536 = a whole turn
  // From the next frame on; then back to normal. `each` is told how many frames went before.
  using EachFrame = std::function<void(int frame)>;
  void deform(int position, std::string_view shapes, const EachFrame& each = {});  // as `templates.cpp` writes them
  void deformAs(int position, std::string_view name, const EachFrame& each = {});  // by a list of the cartridge

  // A particle that no row makes: null if there is no room.
  struct Child {
    std::string_view look;  // a template's name
    Spot at{};
    int subpriority = 0;
    bool counted = false;  // the script waits for it
    bool atOnce = false;   // it is one run ahead of others: the first comes as it is made
  };
  AnimSprite* make(const Child& child, ChildRoutine routine);
  // Of his picture as it is now, just behind him, and null also if he is hidden; or what another battler would look like there.
  AnimSprite* copy(int position, ChildRoutine routine, int whose = NOBODY);
  int children() const { return int(children_.use_count()) - 1; }  // those that are left, however the others ended
  void untilAlone() const {
    while (children() > 0) frame();
  }

 protected:
  void readArgs(AnimVm& machine, const Value& words);
  AnimSprite* make(const SpriteTemplate* look, ChildRoutine routine);
  void deform(int position, const std::vector<AffineCmd>& list, const EachFrame& each);
  std::unique_ptr<Fiber> fiber_;
  std::shared_ptr<char> children_ = std::make_shared<char>();  // each child holds it too
};

class SpriteFlow : public AnimFlow {
 public:
  AnimList<FrameCmd> frames;
  AnimList<AffineCmd> turns;
  bool hFlip = false, vFlip = false;  // besides those of its frames

  // --- where it begins: args 0 and 1 are offsets, the first towards the target
  void startAt(int position) { place(beside(middle(position), args[0], args[1])); }
  void startAtFeet(int position) { place(beside(feet(position), args[0], args[1])); }
  void place(Spot at) { sprite_->x = float(at.x), sprite_->y = float(at.y); }
  Spot spot() const { return {int(sprite_->x), int(sprite_->y)}; }
  void offset(int x, int y) { sprite_->ox = float(x), sprite_->oy = float(y); }  // from there
  void settle() {                                                                // it stands where it was seen
    place({int(sprite_->x + sprite_->ox), int(sprite_->y + sprite_->oy)});
    offset(0, 0);
  }

  // --- ways, from where it stands
  struct Way {
    Spot to;
    int frames = 0;
    int height = 0;  // of an arc
  };
  void glide(const Way& way);  // and a frame more
  void fly(const Way& way);    // along an arc

  // --- ways besides: each ends like `glide`. Speeds are 1/256 px a frame.
  struct Drift {
    int frames, x, y;
    int flicker = 0;  // seen and unseen in turn, so many frames each
  };
  void drift(const Drift& way);
  struct Orbit {
    int frames, angle, speed;  // 256 = a whole turn
    int wide, high, growth = 0;
    bool atOnce = false;  // not only from the next frame on
  };
  void orbit(const Orbit& way);

  // --- its looks
  void addTiles(int count) { tiles_ += count, sprite_->tile += count; }  // to every frame
  void play(int list);                                                   // of frames
  void playFrom(int command) { frames.begun = true, frames.left = 0, frames.at = size_t(command) - 1; }
  void turn(int list, bool anew = true);  // not anew: from the size that it has
  void untilPlayed() { until(frames.ended); }
  void untilTurned() { until(turns.ended); }
  using AnimFlow::shape;
  void shape(const AnimShape& shape);  // so it stays, whatever its list says
  void head(int x, int y);             // what points up in its picture points there

  void run(AnimSprite& s, AnimVm& machine, void (*routine)(AnimSprite&, SpriteFlow&));

 private:
  void begin(AnimSprite& s, AnimVm& machine, const SpriteTemplate* look, ChildRoutine routine);
  void resume(AnimSprite& s);
  void show(AnimSprite& s);
  static void until(const bool& ended) {
    do frame();
    while (!ended);
    frame();
  }
  AnimSprite* sprite_ = nullptr;
  const SpriteTemplate* look_ = nullptr;
  int tiles_ = 0;
  AnimShape grown_;  // by its list
  friend class AnimFlow;
};

class TaskFlow : public AnimFlow {
 public:
  void answer(int value) { vm->args[AnimVm::RESULT] = int16_t(value); }
  SlotRef self() const { return vm->tasks.refOf(*task_); }
  void goOnAlone() { task_->uncounted = true; }  // the script waits for it no longer
  // What no particle can be: a background, a shape. It is drawn until the routine ends, and may read what lies in it.
  void show(float depth, std::function<void(AnimPainter&)> picture);
  void run(AnimTask& t, AnimVm& machine, void (*routine)(TaskFlow&));

 private:
  AnimTask* task_ = nullptr;
  std::function<void(AnimPainter&)> picture_;
};

// What the machine calls for a routine.
template <void (*ROUTINE)(AnimSprite&, SpriteFlow&)>
void sprite(AnimSprite& s, AnimVm& vm) {
  s.own<SpriteFlow>().run(s, vm, ROUTINE);
}
template <void (*ROUTINE)(TaskFlow&)>
void task(AnimTask& t, AnimVm& vm) {
  t.own<TaskFlow>().run(t, vm, ROUTINE);
}

}  // namespace gen3
