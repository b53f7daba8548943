/*
 * Plays fog and hail over the battle field in routines that read straight through and give up
 * control at each `f.frame()`. Haze and mist share one fog routine and differ in strengths, tempo
 * and weights. The hail routine lets the stones go lane by lane, while each stone falls in a
 * routine of its own; at its end it waits for all of them.
 */
#include "gen3/battle_anims/routines.hpp"
#include "gen3/battle_view/anim_painter.hpp"

namespace gen3 {

// Fog drifts over the field. `levels`: how strong it gets step by step, for `frames` frames each; it goes in whole steps. `sum`: the two
// weights together while it comes.
static void fog(TaskFlow& f, std::string_view levels, int frames, int sum) {
  int x = 0;
  BlendWeights share{0, 16};
  AnimPalette colors;
  // The painter reads `x` and `share` by reference, so later changes show without another call.
  f.show(850, [&](AnimPainter& painter) { painter.background("FOG", colors, {.x = double(x), .share = share}); });
  auto drift = [&](int left) {
    for (; left > 0; --left) {
      f.frame();
      --x;
    }
  };
  for (const char level : levels) {
    drift(frames);
    share = {level - '0', sum - (level - '0')};
  }
  drift(81);
  // On the way out the weights add up to 16 whatever `sum` was: haze goes from 9 and 7 to 8 and 8,
  // mist from 5 and 12 to 4 and 12.
  while (share.eva > 0) {
    drift(4);
    share = {share.eva - 1, 17 - share.eva};
  }
  f.frame();
  f.vm->share.reset();
}
static void haze(TaskFlow& f) { fog(f, "1222234445666678889", 4, 16); }
static void mist(TaskFlow& f) { fog(f, "1111222233333444445", 1, 17); }

// Ten lanes of hail, three stones each. The first stone of a lane that hits a battler leaves a crystal.
static void hail(TaskFlow& f) {
  struct Lane {
    int x;
    BattlerKey meets = NOBODY;
    int aside = 0;
  };
  static constexpr Lane LANES[] = {{100}, {85, ON_PLAYERS_SIDE, -1}, {242, ON_FOES_SIDE, 1},    {66},  {182},
                                   {60},  {214, ON_FOES_SIDE, -1},   {113, ON_PLAYERS_SIDE, 1}, {210}, {38}};
  for (const Lane& lane : LANES) {
    for (int wait = 3; wait > 0; --wait) f.frame();
    for (int stone = 0; stone < 3; ++stone) {
      for (int wait = stone ? 2 : 1; wait > 0; --wait) f.frame();
      const BattlerPresent* who = f.shown(lane.meets);
      const bool meets = who && !who->hidden();
      Spot to{lane.x, 120};
      if (meets) {
        const int position = f.vm->at(lane.meets);
        const AnimPlaces::Figure& figure = f.vm->places.figures[size_t(position)];
        to = f.middle(position);
        to.x += lane.aside * figure.w / 6;
        to.y += lane.aside * figure.h / 6;
      }
      // A stone moves 4 right and 8 down a frame, so it starts half its fall to the left: bound
      // for 100, 120 it starts at 36, -8 and arrives after 16 frames.
      f.make({.look = "sHailParticleSpriteTemplate", .at = {to.x - (to.y + 8) / 2, -8}, .subpriority = 18},
             [=](AnimSprite& s, SpriteFlow& f) {
               f.turn(stone);
               while (true) {
                 s.x += 4;
                 s.y += 8;
                 if (s.x >= float(to.x) || s.y >= float(to.y)) break;
                 f.frame();
               }
               if (!meets || stone) return;
               // The stone stays on unseen until its crystal has ended.
               s.visible = false;
               f.make({.look = "gIceCrystalHitLargeSpriteTemplate", .at = to, .subpriority = 18}, [](AnimSprite&, SpriteFlow& f) {
                 for (int left = 19; left > 0; --left) f.frame();
               });
               f.waitForChildren();
             });
    }
  }
  f.frame();
  f.waitForChildren();
}

void addWeather(AnimNames& names) { add(names, {}, {{"HazeScrollingFog", task<haze>}, {"MistBallFog", task<mist>}, {"Hail", task<hail>}}); }

}  // namespace gen3
