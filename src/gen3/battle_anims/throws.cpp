// What trainers throw (balls, bait, rocks), and battlers that return to their balls or change places with a substitute.
#include "gen3/battle_anims/routines.hpp"
#include "gen3/battle_view/ball_open.hpp"
#include "gen3/battle_view/trainer_arm.hpp"

namespace gen3 {

// --- what a trainer throws

// Bait or a rock leaves the player's hand. args: 0, 1 offset, 2, 3 offset at the end
static void bait(AnimSprite& s, SpriteFlow& f) {
  f.startAtFeet(f.attacker());
  const auto [x, y] = f.feet(f.vm->at(ON_FOES_SIDE));
  const auto arm = std::make_shared<TrainerArm>();
  f.vm->hooks.push_back([arm](AnimVm& vm) {
    arm->step(vm.stage.player);
    return !arm->rests();
  });
  s.visible = false;  // still in the hand
  do {
    f.frame();
  } while (!arm->hasThrown());
  s.visible = true;
  f.fly({.to = {x + f.args[2], y + f.args[3]}, .frames = 30, .height = -32});
  s.visible = false;
  do {
    f.frame();
  } while (!arm->rests());
}

static void throwBall(TaskFlow& f, bool byTrainer) {
  const AnimVm::IsBallFlying flies = f.vm->throwBall ? f.vm->throwBall(byTrainer) : nullptr;
  do {
    f.frame();
  } while (flies && flies());
}
static void throwFromAfar(TaskFlow& f) { throwBall(f, false); }
static void throwByHand(TaskFlow& f) { throwBall(f, true); }

static constexpr int BLOCKED = 5, DODGED = 6;
static void isBlocked(TaskFlow& f) { f.answer(f.vm->now.ctx.ballThrowCaseId == BLOCKED ? -1 : 0); }
static void isBlockedOrDodged(TaskFlow& f) {
  const int how = f.vm->now.ctx.ballThrowCaseId;
  f.answer(how == BLOCKED ? -1 : how == DODGED ? -2 : 0);
}

static void safariReaction(TaskFlow& f) {
  const int reaction = f.vm->now.ctx.safariReaction;
  f.answer(reaction < 3 ? reaction : 0);
}
// args: 0 the foe is the attacker
static void decideSides(TaskFlow& f) {
  if (f.args[0] == 0 || f.args[0] == 1) f.vm->setBattlers(f.args[0], 1 - f.args[0]);
}

// --- coming and going

static void backIntoBall(TaskFlow& f) {
  const int who = f.attacker(), side = who % 2;
  const auto [x, y] = f.feet(who);
  const AnimCtx& ctx = f.vm->now.ctx;
  if (!f.vm->balls) return;
  f.vm->balls->open(who, {x, y + 37}, ctx.ballItem[size_t(side)] ? ctx.ballItem[size_t(side)] : ctx.kivball, BallOpen::Way::In);
  do {
    f.frame();
  } while (f.vm->balls->isOpening());
}

// The battler leaves the picture and its substitute comes, or the other way round. args: 0 the battler itself comes back
static void exchangeSubstitute(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.attacker());
  if (!who) return;
  const float x = float(f.feet(f.attacker()).x), step = float(f.mirrorForFoe(5));
  do {
    who->ox -= step;
    f.frame();
  } while (x + who->ox + 32 >= 0 && x + who->ox + 32 <= 304);
  who->substitute = f.args[0] == 0;
  who->substituteY.reset();
  who->alpha = 1;
  do {
    f.frame();
    who->ox += step;
  } while (who->ox * step < 0);
  who->ox = 0;
}

static void fadeSubstitute(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.attacker());
  for (int n = 0; n <= 48; ++n, f.frame())
    if (who) who->alpha = float(16 - n / 3) / 16;
  f.vm->now.ctx.behindSubstitute[size_t(f.attacker())] = false;
}

// args: 0 the paper of his box shines, and not its frame; 1 how slowly
static void levelUp(TaskFlow& f) {
  constexpr uint16_t LIGHT = 20 | 27 << 5 | 31 << 10;
  struct Glow {  // ends the glow even when the animation is cut short
    BattleStage::Healthbox& box;
    ~Glow() { box.levelUpBlend.reset(); }
  } glow{f.vm->stage.healthbox[size_t(f.attacker())]};
  const int frames = std::max((f.args[1] + 2) / 2, 1);
  glow.box.paperGlows = f.args[0] != 0;
  for (int n = 1; n <= 16; ++n) {
    for (int wait = frames; wait > 0; --wait) f.frame();
    glow.box.levelUpBlend = {n <= 8 ? 2 * n : 32 - 2 * n, LIGHT};
  }
}

// --- questions, and changes of attacker and target

static void isBehindSubstitute(TaskFlow& f) { f.answer(f.vm->now.ctx.behindSubstitute[size_t(f.attacker())]); }
static void targetEffectBattler(TaskFlow& f) {
  if (const auto who = f.vm->now.ctx.effectBattler) f.vm->setBattlers(f.attacker(), *who);
}
static void battlersOfWord(TaskFlow& f) {
  const int word = f.vm->now.ctx.animArg;
  f.vm->setBattlers(word & 3, word >> 8 & 3);
}
static void trappingMove(TaskFlow& f) {
  static constexpr int MOVES[] = {83, 250, 128, 328};
  const auto found = std::ranges::find(MOVES, f.vm->now.ctx.animArg);
  f.vm->args[0] = int16_t(found == std::end(MOVES) ? 0 : found - MOVES + 1);
}

void addThrows(AnimNames& names) {
  add(names, {{"SpriteCB_SafariBaitOrRock_Init", sprite<bait>}},
      {{"ThrowBall", task<throwFromAfar>},
       {"ThrowBallSpecial", task<throwByHand>},
       {"ThrowBall_StandingTrainer", task<throwByHand>},
       {"IsBallBlockedByTrainer", task<isBlocked>},
       {"IsBallBlockedByTrainerOrDodged", task<isBlockedOrDodged>},
       {"SafariGetReaction", task<safariReaction>},
       {"SafariOrGhost_DecideAnimSides", task<decideSides>},
       {"SwitchOutBallEffect", task<backIntoBall>},
       {"SwapDezSpriteToFromSubstitute", task<exchangeSubstitute>},
       {"SubstituteFadeToInvisible", task<fadeSubstitute>},
       {"FlashHealthboxOnLevelUp", task<levelUp>},
       {"IsAttackerBehindSubstitute", task<isBehindSubstitute>},
       {"SetTargetToEffectBattler", task<targetEffectBattler>},
       {"GetBattlersFromArg", task<battlersOfWord>},
       {"GetTrappedMoveAnimId", task<trappingMove>},
       {"LoadBallGfx", task<doNothing>},
       {"FreeBallGfx", task<doNothing>},
       {"LoadBaitGfx", task<doNothing>},
       {"FreeBaitGfx", task<doNothing>},
       {"LoadHealthboxPalsForLevelUp", task<doNothing>},
       {"FreeHealthboxPalsForLevelUp", task<doNothing>}});
}

}  // namespace gen3
