#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// A flame drifts away and flickers. args: 0, 1 offset, 2 frames, 3, 4 speed (1/256 px), 5 frames seen and unseen
static void outrageFlame(AnimSprite& s, SpriteFlow& f) {
  const auto [x, y] = f.middle(f.attacker());
  f.place({x + f.away(f.args[0]), y + f.args[1]});
  s.visible = false;
  f.drift({.frames = f.args[2], .x = f.away(f.args[3]), .y = f.away(f.args[4]), .flicker = f.args[5]});
}

// An orb circles the attacker ever faster, then away from him. args: 0 angle
static void dragonDanceOrb(AnimSprite&, SpriteFlow& f) {
  f.place(f.middle(f.attacker()));
  const AnimPlaces::Figure& figure = f.vm->places.figures[size_t(f.attacker())];
  int radius = std::max(figure.w, figure.h) / 2, speed = 1;
  uint8_t angle = uint8_t(f.args[0]);
  auto show = [&] { f.offset(Cos(angle, radius), Sin(angle, radius)); };
  show();
  for (int frame = 1; frame <= 82; ++frame) {
    f.frame();
    angle = uint8_t(angle - speed);
    if (frame > 61) radius = std::min(radius + 8, 150);
    show();
    if (frame % 6 == 0 && speed < 16) ++speed;
  }
}

// A duck above a dizzy head; it flickers before it goes. args: 0, 1 offset, 2 drift (1/256 px), 3 how high it bobs
static void duck(AnimSprite& s, SpriteFlow& f) {
  f.place(f.beside(f.spot(), f.args[0], f.args[1]));
  int16_t drift = 0;
  for (int angle = 0; angle <= 120;) {
    f.frame();
    drift += f.args[2];
    f.offset(drift >> 8, Sin(angle, f.args[3]));
    angle += 3;
    s.visible = angle <= 100 || angle % 2 == 0;
  }
}

// Jaws that close and open. args: 0, 1 offset, 2 list, 3, 4 speed (1/256 px), 5 frames
static void bite(AnimSprite& s, SpriteFlow& f) {
  s.x += f.args[0], s.y += f.args[1];
  f.turn(f.args[2]);
  int16_t x = 0, y = 0;
  for (int way : {1, -1})
    for (int left = f.args[5]; left > 0; --left) {
      f.frame();
      x = s16(x + way * f.args[3]), y = s16(y + way * f.args[4]);
      f.offset(x >> 8, y >> 8);
    }
}

// A Z that floats out of the picture. args: 0 offset, 2, 3 speed (half px)
static void letterZ(AnimSprite&, SpriteFlow& f) {
  f.place(f.beside(f.middle(f.attacker()), f.args[0], 0));
  int16_t x = 0, y = 0;
  for (int angle = 20;; angle += 20, f.frame()) {
    x = s16(x + f.away(f.args[2])), y = s16(y + f.away(f.args[3]));
    f.offset(x / 2, Sin(angle, 5) + y / 2);
    if (u16(f.spot().x + x / 2) > 240) return;
  }
}

static void uproar(TaskFlow& f) {
  if (f.args[0] == 0 || f.args[0] == 1) f.deform(f.either(f.args[0]), "-12,8*4 20,-20*4 -8,12*4");
}

static void curlUp(TaskFlow& f) { f.deform(f.attacker(), "-12,20*8 12,-20*8 *2"); }

// He nods twice, then once more and further.
static void helpingHand(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.attacker());
  static constexpr struct {
    int frames, by;
  } NOD[] = {{13, 0}, {6, 3}, {6, -3}, {2, 0}, {6, 3}, {6, -3}, {2, 0}, {3, -1}, {6, 0}, {5, 4}, {5, -4}};
  for (const auto& [frames, by] : NOD)
    for (int i = 0; i < frames; ++i) {
      f.frame();
      if (who) who->ox += float(f.away(by));
    }
  f.frame();
  if (who) who->ox = 0;
}

// args: 0 whom
static void flail(TaskFlow& f) {
  const int position = f.either(f.args[0]);
  int angle = 0, far = 0x800;
  bool back = false;
  for (int frame = 1; f.frame(), frame < 42; ++frame) {
    angle += back ? -0x200 : 0x200;
    if (back ? angle <= -far : angle >= far) {
      const int way = far - angle, rest = way % (2 * far);
      const bool turns = way / (2 * far) % 2 == 0;
      angle = turns != back ? far - rest : rest - far;
      back ^= turns;
    }
    f.tilt(position, angle);
    const int aside = -(angle / 64);
    if (BattlerPresent* who = f.shown(position)) who->ox = float(aside);
    if (frame > 8) far = std::max(far - 64, 16);
  }
  f.shape(position, {});
}

void addGestures(AnimNames& names) {
  add(names,
      {{"OutrageFlame", sprite<outrageFlame>},
       {"DragonDanceOrb", sprite<dragonDanceOrb>},
       {"DizzyPunchDuck", sprite<duck>},
       {"Bite", sprite<bite>},
       {"LetterZ", sprite<letterZ>}},
      {{"UproarDistortion", task<uproar>},
       {"DefenseCurlDeformDez", task<curlUp>},
       {"HelpingHandAttackerMovement", task<helpingHand>},
       {"FlailMovement", task<flail>}});
}

}  // namespace gen3
