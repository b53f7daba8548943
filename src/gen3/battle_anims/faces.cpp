// Hearts or a frightening face behind the battlers, and the distortion of an uproar.
#include "gen3/battle_anims/routines.hpp"
#include "gen3/battle_view/anim_painter.hpp"

namespace gen3 {

// Describes a picture that fades in behind the battlers, stays for a while and fades out again.
struct Vision {
  std::string_view background;
  float depth;
  int most, step, rests, ends;  // `most` in sixteenths; frames for each step, while it shows, and after it
};
// The painter holds `level` and `colors` by reference, so changing `level` in the loops is enough
// to alter the picture. Its weights add up to 16. Hearts take 16 * 4 = 64 frames to appear, stay
// for 141, take 64 to go and wait 2 more; the face stops at 14, so 2 sixteenths of the field still
// show through.
static void appear(TaskFlow& f, const Vision& vision) {
  AnimPalette colors;
  int level = 0;
  f.show(vision.depth, [&](AnimPainter& painter) {
    painter.background(vision.background, colors, {.share = BlendWeights{level, 16 - level}});
  });
  for (const int way : {1, -1}) {
    for (int n = 1; n <= vision.most * vision.step; ++n) {
      f.frame();
      if (n % vision.step == 0) level += way;
    }
    for (int left = way > 0 ? vision.rests : vision.ends; left > 0; --left) f.frame();
  }
}
static void hearts(TaskFlow& f) { appear(f, {"ATTRACT", 2, 16, 4, 141, 2}); }
static void scaryFace(TaskFlow& f) { appear(f, {f.isFoe(f.target()) ? "SCARY_FACE_PLAYER" : "SCARY_FACE_OPPONENT", 850, 14, 2, 21, 1}); }

static void uproar(TaskFlow& f) {
  // Other arguments do nothing.
  if (f.args[0] == 0 || f.args[0] == 1) f.deform(f.attackerOrTarget(f.args[0]), "-12,8*4 20,-20*4 -8,12*4");
}

// Answers 1 for an odd count and 0 for an even one.
static void isFuryCutterFromRight(TaskFlow& f) { f.answer(f.vm->now.ctx.furyCutter & 1); }
static void furyCutterHits(TaskFlow& f) { f.answer(f.vm->now.ctx.furyCutter); }

void addFaces(AnimNames& names) {
  add(names, {},
      {{"HeartsBackground", task<hearts>},
       {"ScaryFace", task<scaryFace>},
       {"UproarDistortion", task<uproar>},
       {"IsFuryCutterHitRight", task<isFuryCutterFromRight>},
       {"GetFuryCutterHitCount", task<furyCutterHits>}});
}

}  // namespace gen3
