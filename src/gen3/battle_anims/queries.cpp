// Questions that scripts ask (terrain, sides, attacker, target), and tasks that hide battlers.
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {

static void terrain(TaskFlow& f) {
  constexpr int BUILDING = 8;
  // Argument 0 takes the answer, which is 8 when the battle names no terrain.
  f.vm->args[0] = int16_t(f.vm->now.ctx.battleTerrain.value_or(BUILDING));
}
static void isContest(TaskFlow& f) { f.answer(0); }
// Positions on one side share their parity: 0 and 2 give true, 0 and 1 false.
static void isTargetOnSameSide(TaskFlow& f) { f.answer(f.attacker() % 2 == f.target() % 2); }

static void frustrationLevel(TaskFlow& f) {
  const int friendship = f.vm->now.ctx.friendship;
  // Each threshold passed adds 1, so the level runs from 0 to 3: 30 gives 0, 31 gives 1, 201 gives
  // 3.
  f.answer((friendship > 30) + (friendship > 100) + (friendship > 200));
}

static void effectOnTarget(TaskFlow& f) {
  const AnimCtx& ctx = f.vm->now.ctx;
  // The move's target now plays the attacker, and the effect's battler plays the target; without
  // one, the present target stays.
  f.vm->setBattlers(ctx.battlerTarget, ctx.effectBattler.value_or(f.target()));
}
static void effectOnAttacker(TaskFlow& f) {
  const AnimCtx& ctx = f.vm->now.ctx;
  f.vm->setBattlers(ctx.battlerAttacker, ctx.effectBattler.value_or(f.target()));
}
// Puts back the target alone; whoever is the attacker at the moment stays so.
static void restoreTarget(TaskFlow& f) { f.vm->setBattlers(f.attacker(), f.vm->now.ctx.battlerTarget); }

// args: 0 hides them
static void hideOthers(TaskFlow& f) {
  // A nonzero argument hides and 0 shows again; empty positions and the attacker are passed over.
  for (int position = 0; position < 4; ++position)
    if (f.vm->isThere(position) && position != f.attacker()) f.vm->present[size_t(position)].visible = !f.args[0];
}

// The attacker is hidden until the script signals the end.
static void hideAttacker(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.attacker());
  // The earlier flag is kept, so a battler that was already invisible is still so at the end.
  const bool before = who && std::exchange(who->battlerInvisible, true);
  f.detach();
  do {
    f.frame();
  } while (f.vm->args[AnimVm::RESULT] != 0x1000);
  if (who) who->battlerInvisible = before;
}

void addQueries(AnimNames& names) {
  add(names, {},
      {{"GetBattleTerrain", task<terrain>},
       {"IsContest", task<isContest>},
       {"IsTargetSameSide", task<isTargetOnSameSide>},
       {"GetFrustrationPowerLevel", task<frustrationLevel>},
       {"SetAnimAttackerAndTargetForEffectTgt", task<effectOnTarget>},
       {"SetAnimAttackerAndTargetForEffectAtk", task<effectOnAttacker>},
       {"SetAnimTargetToBattlerTarget", task<restoreTarget>},
       {"SetAllNonAttackersInvisiblity", task<hideOthers>},
       {"SetAttackerInvisibleWaitForSignal", task<hideAttacker>},
       {"SporeDoubleBattle", task<doNothing>}});
}

}  // namespace gen3
