/*
 * Lets each particle and task be written as one straight routine that runs in a fiber of its own.
 * The first run() reads the arguments and creates the fiber; this call and later ones resume it,
 * and a routine that returns gives up its sprite or task. Between frames the state stays in the
 * routine's locals, while show() turns the flow's lists and mirroring into what the sprite draws.
 * The helpers for battlers work on places and pictures reached through vm, so vm must be set
 * before they are used.
 */
#include "gen3/battle_anims/flow.hpp"

#include <charconv>

#include "gen3/audio/audio.hpp"

namespace gen3 {
using namespace handheld;

// --- battlers

Spot AnimFlow::middle(int position) const {
  // Feet plus 20 and an offset of 20 make 80 + 20 + 8 = 108 on the near side, which the cap brings
  // to 104. Foes get their elevation taken off instead of the extra 8.
  const AnimPlaces::Figure& figure = vm->places.figures[size_t(position & 3)];
  const auto [x, y] = feet(position);
  const int down = isFoe(position) ? figure.offset - figure.elevation : figure.offset + 8;
  return {x, std::min(u8(y + down) + 0, 104)};
}

// As middle(), but without the extra 8 and the cap at 104, so copy() can lay a picture exactly
// over the battler's own.
Spot AnimFlow::rest(int position) const {
  const AnimPlaces::Figure& figure = vm->places.figures[size_t(position & 3)];
  const auto [x, y] = feet(position);
  return {x, u8(y + figure.offset - (isFoe(position) ? figure.elevation : 0))};
}

AnimFlow::Box AnimFlow::box(int position) const {
  const auto [x, y] = middle(position);
  const int wide = figure(position).w / 2, high = figure(position).h / 2;
  return {x - wide, y - high, x + wide, y + high};
}

int AnimFlow::floatingFeetY(int position) const {
  return feet(position).y - (isFoe(position) ? vm->places.figures[size_t(position & 3)].elevation : 0);
}

// A position and its partner differ in bit 1 (0 and 2, 1 and 3), hence the ^ 2 below. In a double
// battle the partner's place counts even if nobody stands there.
static Spot between(Spot a, Spot b) { return {(a.x + b.x) / 2, (a.y + b.y) / 2}; }
Spot AnimFlow::pairFeet(int position) const { return vm->places.isDouble ? between(feet(position), feet(position ^ 2)) : feet(position); }
Spot AnimFlow::pairMiddle(int position) const {
  return vm->places.isDouble ? between(middle(position), middle(position ^ 2)) : middle(position);
}

// 0 is the attacker, 1 the target, 2 and 3 their partners. Only partners are checked for being
// there, and a missing one gives NOBODY.
int AnimFlow::battler(int word) const {
  if (word < 0 || word > 3) return NOBODY;
  const int position = word % 2 ? target() : attacker();
  return word < 2 ? position : vm->isThere(position ^ 2) ? position ^ 2 : NOBODY;
}

// Bit 0 is the backdrop and bits 1 to 4 are battler(0) to battler(3): 5 means the backdrop and the
// target. If two words name the same battler, its row is simply set once.
uint32_t AnimFlow::tintRows(int word) const {
  uint32_t rows = word & 1 ? AnimTints::bit(AnimTints::BACKDROP) : 0;
  for (int who = 0; who < 4; ++who)
    if (word >> (who + 1) & 1 && battler(who) != NOBODY) rows |= AnimTints::bit(AnimTints::BATTLERS + battler(who));
  return rows;
}

Spot AnimFlow::offsetTowardsTarget(Spot spot, int towardsTarget, int down) const {
  const int from = feet(attacker()).x, to = feet(target()).x;
  // With both at the same x, as when a battler targets itself, the attacker's side decides: a foe
  // faces left.
  const bool left = from == to ? isFoe(attacker()) : from > to;
  return {spot.x + (left ? -towardsTarget : towardsTarget), spot.y + down};
}

// Scales are inverse, in 1/256: 512 draws at half size, and 0 gives size 0 instead of a division
// by zero. A full turn is 65536 and changes its sign here, so 0x4000 becomes minus a quarter
// circle.
static std::tuple<float, float, float> drawn(const AnimShape& shape) {
  auto size = [](int value) { return value ? 256.f / float(value) : 0; };
  return {size(shape.xs), size(shape.ys), -float(shape.turn) * float(2 * M_PI / 65536)};
}

void AnimFlow::shape(int position, const AnimShape& shape) const {
  if (BattlerPresent* who = shown(position)) std::tie(who->sx, who->sy, who->rotation) = drawn(shape);
}

// Scaling works from the centre, so the picture has to move to keep its feet on the ground. With
// offset 8 the room is 48; ys 512 halves it to 24, and the battler moves down (48 - 24) / 2 = 12.
// A taller shape gives a negative result and moves up.
void AnimFlow::keepFeet(int position, const AnimShape& shape) const {
  const int room = 64 - 2 * vm->places.figures[size_t(position & 3)].offset;
  const int high = std::min(cdiv(room * 256, int(shape.ys * std::cos(shape.turn * 2 * M_PI / 65536))), 128);
  const int down = (room - high) / 2;
  if (BattlerPresent* who = shown(position)) who->oy = float(down);
}

// The picture sinks by an eighth of the sine's size, equally for either direction; u16 wraps a
// negative turn into the circle first.
void AnimFlow::tilt(int position, int turn) const {
  shape(position, {.turn = u16(turn)});
  if (BattlerPresent* who = shown(position)) who->oy = float(std::abs(sine(u16(turn) >> 8)) >> 3);
}

void AnimFlow::deform(int position, std::string_view shapes, const EachFrame& each) { deform(position, parseShapes(shapes), each); }

void AnimFlow::deformAs(int position, std::string_view name, const EachFrame& each) {
  const std::vector<AffineCmd> list = vm->pack ? vm->pack->battlerShapes(name) : std::vector<AffineCmd>();
  deform(position, list.empty() ? parseShapes("8*8 -8*8") : list, each);
}

// Plays the list one command per frame, jumps and loops included, and blocks the calling routine
// until the list ends. `each` runs after every frame with a count from 0. A list that jumps back
// forever never reaches the reset at the end.
void AnimFlow::deform(int position, const std::vector<AffineCmd>& list, const EachFrame& each) {
  AnimShape now;
  int frames = 0, rounds = 0;
  size_t at = 0;
  auto next = [&, n = 0]() mutable {
    frame();
    if (each) each(n++);
  };
  for (next(); at < list.size() && list[at].op != AffineCmd::End; next()) {
    if (list[at].op == AffineCmd::Jump) {
      at = size_t(operand(list[at]));
    } else if (list[at].op == AffineCmd::Loop) {
      // The first arrival loads the count, later ones lower it. With 2 the stretch since the
      // previous Loop is repeated twice, so it plays three times in all; with 0 it goes straight
      // on.
      rounds = rounds ? rounds - 1 : operand(list[at]);
      if (!rounds) ++at;
      while (rounds && at > 0 && list[at - 1].op != AffineCmd::Loop) --at;
    } else {
      // A step of zero frames sets the shape outright, and the step after it already starts in
      // this same frame.
      if (!list[at].frames) {
        now.xs = list[at].xs;
        now.ys = list[at].ys;
        now.turn = uint8_t(list[at].rot);
        ++at;
      }
      const AffineCmd by = at < list.size() && list[at].op == AffineCmd::Step ? list[at] : AffineCmd();
      now.xs = s16(now.xs + by.xs);
      now.ys = s16(now.ys + by.ys);
      now.turn = u16(now.turn + uint8_t(by.rot));
      shape(position, now);
      keepFeet(position, now);
      if (++frames >= by.frames) {
        frames = 0;
        ++at;
      }
    }
  }
  shape(position, {});
  if (BattlerPresent* who = shown(position)) who->oy = 0;
}

// --- a script's arguments

// Numbers; but in a script that was written by hand also the name of a sound, or "target" and "ANIM_TARGET" for the target.
static int meant(const AnimVm& vm, const Value& word) {
  // Text that matches none of these cases is read for its leading digits and gives 0 if it has
  // none.
  if (word.isNumber()) return word.whole();
  const std::string_view text = word.text();
  if (text.starts_with("SE_")) return vm.audio ? vm.audio->resolveSong(word).whole() : 0;
  if (text.find("target") != text.npos || text.find("TARGET") != text.npos) return 1;
  int number = 0;
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number;
}

// words[0] is skipped, and an argument that is left out keeps the machine's current value. Values
// are cut to 16 bits: 40000 becomes -25536.
void AnimFlow::readArgs(AnimVm& machine, const Value& words) {
  vm = &machine;
  for (int i = 0; i < 8; ++i) {
    const Value word = words[i + 1];
    args[size_t(i)] = word.isNone() ? machine.args[size_t(i)] : int16_t(meant(machine, word));
  }
}

// --- particles

void SpriteFlow::begin(AnimSprite& s, AnimVm& machine, const SpriteTemplate* look, ChildRoutine routine) {
  vm = &machine;
  sprite_ = &s;
  look_ = look;
  if (look_) {
    if (look_->w) {
      s.w = look_->w;
      s.h = look_->h;
    }
    s.blended = look_->blend;
    if (look_->priority >= 0) s.priority = look_->priority;
    AnimTag* tag = machine.pack ? machine.pack->tag(look_->tag) : nullptr;
    if (tag && (!s.tag || tag->w)) s.tag = tag;  // the row's sheet stays if the pack has no such sheet
    if (!look_->pal.empty() && look_->pal != look_->tag) s.palTag = machine.pack->tag(look_->pal);
  }
  play(0);
  turn(0);
  if (!frames.commands.empty() && frames.command().op == FrameCmd::Frame) s.tile = frames.command().tile;
  // The fiber holds references to this flow and its sprite, so neither may move in memory while it
  // lives. Nothing of the routine runs before the first resume(), which leaves time to set
  // arguments and place.
  fiber_ = std::make_unique<Fiber>([this, &s, routine = std::move(routine)] { routine(s, *this); });
}

void SpriteFlow::run(AnimSprite& s, AnimVm& machine, void (*routine)(AnimSprite&, SpriteFlow&)) {
  if (!fiber_) {
    const Value row(s.row);
    begin(s, machine, machine.look(row["template"].text()), routine);
    readArgs(machine, row["args"]);
    // The default place, for routines that only add an offset to spot(); it needs the vm set
    // above.
    place(middle(target()));
  }
  resume(s);
}

void SpriteFlow::resume(AnimSprite& s) {
  if (fiber_->resume())
    show(s);
  else
    vm->sprites.release(s);  // and this flow with it
}

AnimSprite* AnimFlow::make(const SpriteTemplate* look, ChildRoutine routine) {
  AnimSprite* s = vm->newSprite();
  if (!s) return nullptr;
  // The copy of children_ is not used in the body, but it lives exactly as long as the child's
  // routine does.
  s->own<SpriteFlow>().begin(*s, *vm, look,
                             [routine = std::move(routine), family = children_](AnimSprite& s, SpriteFlow& f) { routine(s, f); });
  s->callback = [](AnimSprite& s, AnimVm&) { s.own<SpriteFlow>().resume(s); };
  return s;
}

AnimSprite* AnimFlow::make(const Child& child, ChildRoutine routine) {
  AnimSprite* s = make(vm->look(child.look), std::move(routine));
  if (!s) return nullptr;
  s->own<SpriteFlow>().place(child.at);
  s->subpriority = child.subpriority;
  s->followsPriority = true;
  s->counted = child.counted;
  // The first step may already end the routine and release the sprite, so the caller gets null
  // instead of a sprite that is gone.
  if (child.atOnce) s->callback(*s, *vm);
  return s->active ? s : nullptr;
}

AnimSprite* AnimFlow::copy(int position, ChildRoutine routine, int whose) {
  // Static because the flow keeps a pointer to its look; `turns` lets shape() work on the copy.
  static const SpriteTemplate PICTURE{.w = 64, .h = 64, .turns = true, .blend = true};
  const BattlerPresent* who = shown(position);
  // A hidden battler is copied only when another look is asked for.
  const bool seen = who && (whose != NOBODY || !who->hidden());
  AnimSprite* s = seen ? make(&PICTURE, std::move(routine)) : nullptr;
  if (!s) return nullptr;
  s->copyOf = position;
  s->copiedLook = whose;
  s->z = float(vm->places.behind(position));
  s->scaleX = who->sx;
  s->scaleY = who->sy;
  s->rotation = who->rotation;
  SpriteFlow& flow = s->own<SpriteFlow>();
  const auto [x, y] = rest(position);
  flow.place({x + int(who->ox), y + int(who->oy)});
  flow.hFlip = who->hFlip;
  return s;
}

// Stays one frame longer at the end than fly() does, which returns as soon as its arc is done.
void SpriteFlow::glide(const Way& way) {
  Line line(spot(), way.to, way.frames);
  do {
    frame();
  } while (line.move(*sprite_));
  frame();
}

void SpriteFlow::fly(const Way& way) {
  Arc arc(spot(), way.to, way.frames, way.height);
  do {
    frame();
  } while (arc.move(*sprite_));
}

// Speeds are 1/256 px, summed in 16 bits: at 256 the offset grows by 1 px a frame and would wrap
// to -128 after 128 frames.
void SpriteFlow::drift(const Drift& way) {
  int16_t x = 0, y = 0;
  auto move = [&] {
    x = s16(x + way.x);
    y = s16(y + way.y);
  };
  for (int left = way.frames; frame() && left > 0;) {
    if (!way.flicker) move();
    offset(x >> 8, y >> 8);
    --left;
    if (way.flicker) {
      move();  // while it flickers it is first shown at its place
      if (left % way.flicker == 0) sprite_->visible = !sprite_->visible;
    }
  }
  frame();
}

// Growth changes both radii in 1/256 px: from 60 with -512 they shrink by 2 a frame, so the 30th
// and last place is at radius 2. A negative frame count never reaches 0, and the circling does not
// end by itself.
void SpriteFlow::orbit(const Orbit& way) {
  int16_t more = 0;
  int angle = way.angle;
  if (!way.atOnce) frame();
  for (int left = way.frames; left != 0; --left, frame()) {
    offset(Sin(angle, way.wide + (more >> 8)), Cos(angle, way.high + (more >> 8)));
    angle += way.speed;
    more = s16(more + way.growth);
  }
  frame();
}

// A null look, a negative number or one past the end gives an empty list, not an error.
template <class Command>
static AnimList<Command> listOf(const std::vector<std::vector<Command>>* lists, int list) {
  return {.commands = lists && size_t(list) < lists->size() ? std::span((*lists)[size_t(list)]) : std::span<const Command>()};
}
void SpriteFlow::play(int list) { frames = listOf(look_ ? &look_->anims : nullptr, list); }
// Without `anew` the shape reached so far is kept, and the new list goes on from there.
void SpriteFlow::turn(int list, bool anew) {
  turns = listOf(look_ ? &look_->affine : nullptr, list);
  if (anew) grown_ = {};
}
void SpriteFlow::shape(const AnimShape& shape) {
  if (!look_ || !look_->turns) return;
  // Otherwise show() would write the list's own shape over this one.
  turns.paused = true;
  std::tie(sprite_->scaleX, sprite_->scaleY, sprite_->rotation) = drawn(shape);
}
void SpriteFlow::pointAt(int x, int y) { shape({.turn = u16(arcTan2Neg(x, y) + 0xC000)}); }

void SpriteFlow::show(AnimSprite& s) {
  if (frames.step() == frames.Begins) s.tile = frames.command().tile + tiles_;
  // Mirroring within a frame counts only for looks that cannot turn. It combines with the sprite's
  // own as an exclusive or, so a mirrored frame on a mirrored sprite is drawn plain.
  const bool turnable = look_ && look_->turns, framed = frames.begun && frames.at < frames.commands.size() && !turnable;
  s.hFlip = hFlip != (framed && frames.command().h);
  s.vFlip = vFlip != (framed && frames.command().v);
  if (turnable && grown_.step(turns)) std::tie(s.scaleX, s.scaleY, s.rotation) = drawn({Q88inv(grown_.xs), Q88inv(grown_.ys), grown_.turn});
}

// --- tasks

void TaskFlow::show(float depth, std::function<void(AnimPainter&)> picture) {
  // The painter looks up picture_ at each drawing, so a later call replaces the picture. The task
  // must have been set by run() first.
  picture_ = std::move(picture);
  task_->z = depth;
  task_->draw = [](const AnimTask& t, AnimPainter& painter) { t.own<TaskFlow>().picture_(painter); };
}

void TaskFlow::run(AnimTask& t, AnimVm& machine, void (*routine)(TaskFlow&)) {
  if (!fiber_) {
    task_ = &t;
    readArgs(machine, Value(t.args));
    fiber_ = std::make_unique<Fiber>([this, routine] { routine(*this); });
  }
  if (!fiber_->resume()) machine.tasks.release(t);  // and this flow with it
}

}  // namespace gen3
