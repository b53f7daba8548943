// Effects of moves with power: the number of hits, the damage, and what it costs or gives the user.
#include "core/ids/gen1_moves.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/damage.hpp"
#include "gen1/battle/status.hpp"
#include "gen1/battle/type_chart.hpp"

namespace gen1 {
namespace {

// --- number of hits, and damage

auto hits(const std::vector<int>& usual) {
  // The lambda copies `usual`, so the list may be a temporary. A move's own `multiHit` wins over
  // it: a number is the exact count, and a filled table is drawn from evenly. An empty table falls
  // through to `usual`.
  return [=](EffectContext& c) {
    Value own = c.move["multiHit"];
    if (own.isNumber()) return own.whole(1);
    // Tables count from 1, so the draw of 0 … length - 1 is moved up by one.
    if (own.isTable() && own.table()->length() > 0) return own.table()->get(c.rng(0, int(own.table()->length()) - 1) + 1).whole(1);
    // A list of one is answered without a draw, so a fixed count uses up no random number. In {2,
    // 2, 2, 3, 3, 3, 4, 5} the repeats are the odds: 2 and 3 hits come up 3 times in 8 each, 4 and
    // 5 once in 8 each.
    return usual.size() == 1 ? usual[0] : usual[size_t(c.rng(0, int(usual.size()) - 1))];
  };
}

// Settles `fixed` step by step: the move's own data first, then the ids known here, then the
// answer of a function. Only after that is it turned into damage.
Damage specialDamage(EffectContext& c) {
  Value fixed = c.move["fixedDamage"];
  if (fixed.isNone()) {
    static constexpr std::pair<std::string_view, int> NUMBERS[] = {{moves::SONICBOOM, 20}, {moves::DRAGON_RAGE, 40}};
    for (const auto& [id, damage] : NUMBERS)
      if (c.move["id"] == id) fixed = damage;
    if (c.move["id"] == moves::SEISMIC_TOSS || c.move["id"] == moves::NIGHT_SHADE) fixed = "level";
    if (c.move["id"] == moves::PSYWAVE) fixed = "half_level_rand";
  }
  int level = c.user->dez->level;
  if (fixed.isFunction()) {
    const Value arguments[] = {Ref<EffectContext>(&c)};
    // The answer goes through the same tests below, so a function may return "level" or
    // "half_level_rand" as well as a number.
    fixed = c.battle->game.runtime.run(fixed, arguments).value_or(Results())[0];
  }
  if (fixed == "level") return {level};
  // At level 50 the draw is 1 … 74. At level 1 the upper end would be 0, and the inner `max` keeps
  // the range valid at 1 … 1.
  if (fixed == "half_level_rand") return {c.rng(1, std::max(1, level * 3 / 2 - 1))};
  // Whatever is still no number by now makes the move fail with a message, instead of hitting for
  // 0.
  if (!fixed.isNumber()) return {{}, {}, butItFailed(*c.battle)};
  return {std::max(0, fixed.whole())};
}

// Half of the HP left, not of the maximum, rounded down. A target with 1 HP would give 0, hence
// the lower bound.
Damage superFang(EffectContext& c) { return {std::max(1, c.target->dez->hp / 2)}; }

// A text returned here is the reason for failure; an empty optional lets the move go on. Immunity
// is tested before speed, so a target that is both immune and faster gets the text about immunity.
// Equal speed passes.
std::optional<std::string> knockOutGate(EffectContext& c) {
  BattleState& b = *c.battle;
  if (TypeChart::effectiveness(b.data, c.move["type"].text(), c.target->curTypes) == 0)
    return b.romText("_DoesntAffectDezText", "It doesn't affect\n%s!", c.name(*c.target));
  if (TurnOrder::effectiveSpeed(*c.user) < TurnOrder::effectiveSpeed(*c.target)) return butItFailed(b);
  return {};
}

// --- after the damage

void recoil(EffectContext& c, int dealt) {
  // A quarter of the damage, or half for `struggles()`: 30 dealt costs 7 or 15. The division gives
  // 0 for small hits, so at least 1 is taken. A hit that broke a substitute costs nothing.
  if (!*c.brokeSub) applyRecoil(*c.battle, c.user, std::max(1, dealt / (c.struggles() ? 2 : 4)));
}

// The lambda keeps the two pointers, not the characters, so pass string literals or other text
// that outlives the records.
auto drainHalf(const char* label, const char* text) {
  return [=](EffectContext& c, int dealt) {
    if (*c.brokeSub) return;
    BattleState& b = *c.battle;
    int heal = std::max(1, dealt / 2);
    // From here on `lastDamage` holds the halved amount, not the damage dealt: after a hit for 41
    // it is 20.
    b.lastDamage = heal;
    // The HP changes at once, while the bar moves later from the queue; that is why the drain is
    // given the final HP to stop at.
    c.user->dez->hp = std::min(c.user->maxHP(), c.user->dez->hp + heal);
    b.drainNext(c.user, c.user->dez->hp);
    b.sayNext(b.romText(label, text, c.name(*c.target)));
  };
}

void trap(EffectContext& c, int) {
  static constexpr int TURNS[] = {1, 1, 1, 2, 2, 2, 3, 4};
  // A trap already running keeps its turns and its stored damage; a new roll on each hit would
  // stretch it.
  if (c.user->trappingTurns) return;
  // Eight even draws: 1 and 2 turns have 3 chances in 8 each, 3 and 4 turns one in 8 each.
  c.user->trappingTurns = TURNS[c.rng(0, 7)];
  c.user->trapDamage = c.rawDamage;
  c.user->trapHitSfx = c.hitSfx;
  c.user->trapMove = c.move["id"].text();
}

void startThrash(EffectContext& c) {
  // The length is rolled only when no thrashing is under way. Without this test every further turn
  // would set the counter back to 2 or 3.
  if (c.thrashing.value_or(false) || c.user->thrashTurns) return;
  c.user->thrashTurns = c.rng(2, 3);
  c.user->thrashMove = c.moveInst;
  c.user->thrashAnnounced = true;
  c.battle->animBeforeMove(c.user->isPlayer ? "SHRINKING_SQUARE_ANIM" : "ANIM_B1", c.user->isPlayer);
}

void crash(EffectContext& c, std::string_view reason) {
  // Other reasons for a miss cost the user nothing.
  if (reason != "accuracy") return;
  BattleState& b = *c.battle;
  b.sayNext(b.romText("_KeptGoingAndCrashedText", "%s\nkept going and\ncrashed!", c.name(*c.user)));
  applyDamage(b, c.user, 1);
  // The single point of damage can be the user's last, so the faint is handled right here.
  if (c.user->dez->hp <= 0) onFaint(b, c.user);
}

void hyperBeam(EffectContext& c, int) {
  bool over = c.target->dez->hp <= 0 || *c.brokeSub;
  // The recharge is left out only when both hold: the target is down or its substitute broke, and
  // the rule is on.
  if (!over || !c.rules().onUnlessFalse("hyperBeamSkipRechargeOnKO")) c.user->mustRecharge = true;
}

void payDay(EffectContext& c, int) {
  // Adds up over the battle and pays nothing out yet: two uses at level 20 leave 80.
  c.battle->payDay = c.battle->payDay.value_or(0) + 2 * c.user->dez->level;
  c.battle->sayNext(c.battle->romText("_CoinsScatteredText", "Coins scattered\neverywhere!"));
}

// --- moves with a course of their own

void bide(EffectContext& c) {
  c.user->bideTurns = c.rng(2, 3);
  // Damage stored by an earlier use must not count towards this one.
  c.user->bideDamage = 0;
  cancelMoveAnim(*c.battle);
  c.battle->animBeforeMove(c.user->isPlayer ? "XSTATITEM_ANIM" : "XSTATITEM_DUPLICATE_ANIM", c.user->isPlayer);
}

bool chasesAway(EffectContext& c) {
  int own = c.user->dez->level, other = c.target->dez->level;
  // A user of at least the target's level succeeds without a draw. Otherwise, at level 20 against
  // 40, the draw is 0 … 60 and must reach 10, which 51 of 61 values do.
  return own >= other || c.rng(0, own + other) >= other / 4;
}

void teleport(EffectContext& c) {
  BattleState& b = *c.battle;
  std::string_view id = c.move["id"].text();
  std::string target = c.name(*c.target);
  bool alone = id == moves::TELEPORT;
  // `isWild` comes first, so outside wild battles no random number is drawn.
  if (!isWild(b) || !chasesAway(c)) {
    cancelMoveAnim(b);
    return b.sayNext(alone       ? butItFailed(b)
                     : isWild(b) ? b.romText("_DidntAffectText", "It didn't affect\n%s!", target)
                                 : b.romText("_IsUnaffectedText", "%s\nis unaffected!", target));
  }
  // The last case takes every id but the two named, and it names the user, since there it is the
  // user who leaves.
  b.sayNext(id == moves::ROAR        ? b.romText("_RanAwayScaredText", "%s\nran away scared!", target)
            : id == moves::WHIRLWIND ? b.romText("_WasBlownAwayText", "%s\nwas blown away!", target)
                                     : b.romText("_RanFromBattleText", "%s\nran from battle!", c.name(*c.user)));
  b.result = "run";
  // The result is set at once, but finishing waits for the queue, so the text above is still
  // shown.
  b.afterQueue = AfterQueue::Finish;
}

std::string metronome(EffectContext& c) {
  const Table* order = c.data->get("constants")["moveOrder"].table();
  if (!order || order->length() == 0) return {};
  // Draws again until a move fits: not this move itself, not STRUGGLE, and one that has data. The
  // limit keeps a list without any fitting move from looping forever; the answer is then empty.
  for (int tries = 0; tries < 1000; ++tries) {
    std::string pick(order->get(c.rng(1, int(order->length()))).text());
    if (pick != moves::METRONOME && pick != moves::STRUGGLE && !c.battle->moveData(pick).isNone()) return pick;
  }
  return {};
}

std::string mirrorMove(EffectContext& c) {
  // An empty id says nothing about the reason, so the failure is announced here.
  if (!c.target->lastMove) c.battle->sayNext(c.battle->romText("_MirrorMoveFailedText", "The MIRROR MOVE\nfailed!"));
  return c.target->lastMove.value_or("");
}

Messages twineedleSting(EffectContext& c) {
  Messages messages;
  // 52 of 256 draws, about 20%.
  if (c.rng(0, 255) < 52)
    messages.lines = Status::inflict(*c.battle, *c.target, "PSN", {.secondary = true, .source = std::string(moves::TWINEEDLE)});
  return messages;
}

}  // namespace

// Each record sets only the hooks its effect needs and leaves the rest at their defaults.
// Assigning replaces a whole record, so an id registered twice keeps the last one.
void addDamagingEffects(std::map<std::string_view, Effect>& records) {
  records["NO_ADDITIONAL_EFFECT"] = {};
  records["TWO_TO_FIVE_ATTACKS_EFFECT"] = {.hitCount = hits({2, 2, 2, 3, 3, 3, 4, 5})};
  records["ATTACK_TWICE_EFFECT"] = {.hitCount = hits({2})};
  records["TWINEEDLE_EFFECT"] = {.run = twineedleSting, .hitCount = hits({2})};
  records["SPECIAL_DAMAGE_EFFECT"] = {.chooseDamage = specialDamage};
  records["SUPER_FANG_EFFECT"] = {.chooseDamage = superFang};
  records["OHKO_EFFECT"] = {.gate = knockOutGate, .chooseDamage = [](EffectContext&) { return Damage{65535, {.ohko = true}, ""}; }};
  records["RECOIL_EFFECT"] = {.afterDamage = recoil};
  records["DRAIN_HP_EFFECT"] = {.afterDamage = drainHalf("_SuckedHealthText", "Sucked health from\n%s!")};
  records["DREAM_EATER_EFFECT"] = {.gate =
                                       [](EffectContext& c) {
                                         bool dreams = c.target->dez->status == "SLP";
                                         return dreams ? std::nullopt : std::optional(butItFailed(*c.battle));
                                       },
                                   .afterDamage = drainHalf("_DreamWasEatenText", "%s's\ndream was eaten!")};
  records["CHARGE_EFFECT"] = {.charge = Effect::Charge{"XSTATITEM_ANIM", "XSTATITEM_DUPLICATE_ANIM"}};
  records["FLY_EFFECT"] = {.charge = Effect::Charge{"TELEPORT", "", true}};
  records["TRAPPING_EFFECT"] = {.beforeAccuracy =
                                    [](EffectContext& c) {
                                      // This hook comes before the accuracy check, so a new trap
                                      // frees the target from its recharge even if the move then
                                      // misses. Turns of a running trap leave it alone.
                                      if (!c.user->trappingTurns) c.target->mustRecharge.reset();
                                    },
                                .afterDamage = trap};
  records["THRASH_PETAL_DANCE_EFFECT"] = {.beforeAccuracy = startThrash};
  records["JUMP_KICK_EFFECT"] = {.onMiss = crash};
  // The user goes down on a miss as well as on a hit; only a hit that breaks a substitute spares
  // it.
  records["EXPLODE_EFFECT"] = {.explode = true,
                               .onMiss = [](EffectContext& c, std::string_view) { selfDestruct(*c.battle, c.user); },
                               .afterDamage =
                                   [](EffectContext& c, int) {
                                     if (!*c.brokeSub) selfDestruct(*c.battle, c.user);
                                   }};
  records["HYPER_BEAM_EFFECT"] = {.afterDamage = hyperBeam};
  records["PAY_DAY_EFFECT"] = {.afterDamage = payDay};
  records["SWIFT_EFFECT"] = {.neverMiss = true};
  records["RAGE_EFFECT"] = {.afterDamage = [](EffectContext& c, int) { c.user->rageMove = c.moveInst; }};
  records["BIDE_EFFECT"] = {.perform = bide};
  records["SWITCH_AND_TELEPORT_EFFECT"] = {.perform = teleport};
  records["METRONOME_EFFECT"] = {.callsMove = metronome};
  records["MIRROR_MOVE_EFFECT"] = {.callsMove = mirrorMove};
  records["MIMIC_EFFECT"] = {.announceAnim = false,
                             .perform = [](EffectContext& c) { resolveMimic(*c.battle, c.user, c.target, c.moveInst); }};
}

}  // namespace gen1
