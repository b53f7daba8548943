// A move that hits: its strikes, and all that follows from them.
#include "core/ids/gen2_items.hpp"
#include "core/ids/gen2_moves.hpp"
#include "gen2/battle/battle_move.hpp"
#include "gen2/creatures/mail.hpp"

namespace gen2 {

// --- the cartridge's script for an effect

static Value scriptOf(const Battle& b, std::string_view effect) { return b.typeChart()["battleRules"]["moveScripts"][effect]; }
bool moveScriptHas(const Battle& b, std::string_view effect, std::string_view command) { return lists(scriptOf(b, effect), command); }

// True if the effect's script has "effectchance" somewhere after "applydamage".
// changeStagesByChance uses this to tell whether a substitute that stood before the hit still
// shields the target.
static bool chanceAfterDamage(const Battle& b, std::string_view effect) {
  Value script = scriptOf(b, effect);
  bool damaged = false;
  for (int i = 1; script.isTable() && i <= int(script.table()->length()); ++i) {
    if (damaged && script[i] == "effectchance") return true;
    damaged |= script[i] == "applydamage";
  }
  return false;
}

// True means that the extra effect stays out. With a raw chance of 77, the draws 0 to 76 succeed,
// 77 in 256; behind a substitute no number is drawn.
bool effectChanceFailed(Battle& b, const Value& def, const Dez& defender) {
  // A mod's move without a chance has none.
  return behindSubstitute(defender) || b.random(256) >= def["effectChanceRaw"].whole();
}

// The random number is drawn last, once all conditions hold. A parameter of 30 makes 30 in 256.
void heldFlinch(Battle& b, Dez& attacker, Dez& defender, const Value& def, int dealt) {
  if (dealt <= 0 || defender.hpLeft() <= 0) return;
  HeldEffect held = heldEffect(b, attacker, "flinch");
  if (!(held.effect == held::HELD_FLINCH) || !moveScriptHas(b, def["effect"].text(), "kingsrock") || behindSubstitute(defender)) return;
  if (b.random(256) < held.parameter) flinch(b, defender, true);
}

// --- the strikes

int MoveRun::rampPower(int base) {
  // Counts uses in a row of the same ramping move, from 0 up to 4; a move with power that doesn't
  // ramp clears the count. ROLLOUT also holds `rolloutLock` while the count is 0 to 3, and the
  // fifth use lets it go, so that a sixth starts from 0. begin takes no PP while the lock names
  // the move.
  Volatile& v = own();
  if (!Effects::ramps(effect)) {
    v.rampMove.reset();
    v.rampCount.reset();
    v.rolloutLock.reset();
    return base;
  }
  bool rolls = effect == effects::EFFECT_ROLLOUT;
  if ((rolls ? v.rolloutLock : v.rampMove) == id) {
    v.rampCount = std::min(4, v.rampCount.value_or(0) + 1);
  } else {
    v.rampMove = id;
    v.rampCount = 0;
  }
  if (rolls) v.rolloutLock = *v.rampCount < 4 ? std::optional(id) : std::nullopt;
  return Effects::rampedPower(base, *v.rampCount, rolls && v.curled.value_or(false));
}

double MoveRun::finalMultiplier() const {
  const Volatile& at = volatileOf(target);
  bool air = effect == effects::EFFECT_GUST || effect == effects::EFFECT_TWISTER;
  bool ground = effect == effects::EFFECT_EARTHQUAKE || effect == effects::EFFECT_MAGNITUDE;
  bool twice = (air && at.chargeMove == moves::FLY) || (ground && at.chargeMove == moves::DIG) ||
               (effect == effects::EFFECT_STOMP && at.minimized.value_or(false));
  return twice ? 2 : 1;
}

MoveRun::Hits MoveRun::hits(int base) {
  Hits so;
  bool triple = effect == effects::EFFECT_TRIPLE_KICK;
  int count = triple ? b.random(3) + 1 : Effects::hitCount(effect, b.chance);
  // Stops as soon as the target has no HP left, so `landed` can be lower than the count drawn.
  for (int i = 1; i <= count && target.hpLeft() > 0; ++i) {
    Damage hit;
    if (jumpKick) {
      hit = *jumpKick;
      int effectiveness = hit.info.effectiveness;
      if (effectiveness == 0) {
        failsRom("DoesntAffectText");
        return Hits{.over = true};
      }
      b.moveEvent->effectiveness = effectiveness;
      // The amount calculated before the accuracy roll is dealt now, and replaced by what
      // dealDamage returns.
      hit.amount = dealDamage(b, user, target, hit.amount,
                              {.critical = hit.info.critical, .effectiveness = effectiveness, .move = def, .moveId = id});
    } else {
      // TRIPLE_KICK grows with each kick, by the factors 1, 2 and 3. RAGE multiplies by its count
      // plus 1, so with no count yet the factor is 1.
      hit = hitOnce(b, user, target, def,
                    {.moveId = id,
                     .power = base,
                     .damageMultiplier = triple ? double(i) : 1,
                     .rageMultiplier = effect == effects::EFFECT_RAGE ? own().rageCount.value_or(0) + 1. : 1,
                     .finalMultiplier = finalMultiplier()});
    }
    if (hit.info.effectiveness == 0) {
      // An immune target ends the lock, and `over` makes strike end the whole move.
      own().rolloutLock.reset();
      return Hits{.over = true};
    }
    so.dealt += hit.amount;
    ++so.landed;
  }
  return so;
}

bool MoveRun::strike() {
  int base = power.value_or(def["power"].whole());
  // Moves without power go on to changeStages and inflictStatus with `dealt` at 0.
  if (base <= 0) return false;
  Hits so = hits(rampPower(base));
  if (so.over) return true;
  dealt = so.dealt;
  afterHits(so.landed);
  return false;
}

// --- after the strikes

void MoveRun::afterHits(int landed) {
  if (effect == effects::EFFECT_RAGE && landed) own().rage = true;
  if (landed && user.status == statuses::FREEZE && moveScriptHas(b, effect, "defrost")) {
    cureStatus(user);
    emitStatus(b, user);
    moveText(b, "WasDefrostedText", user);
  }
  // TRIPLE_KICK names its count even after a single kick.
  bool several = landed > 1 || (landed && effect == effects::EFFECT_TRIPLE_KICK);
  if (several && target.hpLeft() > 0) say(b, "Hit %d times!", landed);
  // Rage and thawing need only a landed strike; everything below needs damage.
  if (dealt <= 0) return;

  if (effect == effects::EFFECT_PAY_DAY) {
    b.payDay += 2 * user.level;
    say(b, "Coins scattered\neverywhere!");
  }
  applyRecoilOrDrain();
  if (effect == effects::EFFECT_HYPER_BEAM) own().recharge = true;
  // A substitute that this hit broke is gone by now, so the state from before the move has to be
  // asked too.
  bool exposed = target.hpLeft() > 0 && !behindSubstitute(target) && !targetHadSubstitute;
  if (exposed && moveScriptHas(b, effect, "flinchtarget") && !effectChanceFailed(b, def, target)) flinch(b, target);
  heldFlinch(b, user, target, def, dealt);
  if (effect == effects::EFFECT_TRAP_TARGET) trap();
  if (effect == effects::EFFECT_RAPID_SPIN) removeTrapsBySpin();
  if (effect == effects::EFFECT_THIEF) thief();
}

void MoveRun::applyRecoilOrDrain() {
  if (effect == effects::EFFECT_RECOIL_HIT) {
    payHp(b, user, Effects::recoilDamage(dealt));
    say(b, "%s is hit with recoil!", userName());
  } else if (Effects::drains(effect)) {
    heal(b, user, Effects::drainAmount(dealt));
    say(b, "%s's energy was drained!", battlerName(b, &target));
  }
}

void MoveRun::trap() {
  Volatile& v = volatileOf(target);
  if (target.hpLeft() <= 0 || v.wrapCount || behindSubstitute(target)) return;
  // Draws 3 to 6. A trap already running isn't renewed, and the id is stored so that
  // removeTrapsBySpin can name the move.
  v.wrapCount = b.random(4) + 3;
  v.wrapMove = moveName(b, id);
  v.wrapMoveId = id;
  std::string name = battlerName(b, &target);
  if (id == moves::BIND)
    say(b, "%s used BIND on %s!", userName(), name);
  else if (id == moves::WRAP)
    say(b, "%s was WRAPPED by %s!", name, userName());
  else if (id == moves::CLAMP)
    say(b, "%s was CLAMPED by %s!", name, userName());
  else
    say(b, "%s was trapped!", name);
}

void MoveRun::removeTrapsBySpin() {
  Volatile& v = own();
  // std::exchange reads and clears in one step, so the text appears only when there was something
  // to remove.
  if (std::exchange(v.leechSeed, std::nullopt).value_or(false)) moveText(b, "ShedLeechSeedText", user);
  if (std::exchange(b.spikes->of(b.sideOf(user)), false)) moveText(b, "BlewSpikesText", user);
  if (v.wrapCount.value_or(0) <= 0) return;
  // The name has to be fetched before `wrapMoveId` is cleared.
  std::string by = moveName(b, v.wrapMoveId.value_or(""));
  v.wrapCount.reset();
  v.wrapMove.reset();
  v.wrapMoveId.reset();
  moveText(b, "ReleasedByText", user, nullptr, by);
}

void MoveRun::thief() {
  // Worked out before the other conditions, so unless a substitute is up, a random number is used
  // even when there is nothing to steal.
  bool failed = effectChanceFailed(b, def, target);
  bool forbidden = b.linkBattle && b.wild && b.player == &user;
  if (failed || forbidden || user.item || !target.item || Mail::isMail(*target.item)) return;
  user.item = std::exchange(target.item, std::nullopt);
  say(b, "%s\nstole %s\vfrom its foe!", userName(), itemName(b, *user.item));
}

// --- the last steps of every move that gets this far

bool MoveRun::changeStages() {
  if (effect == effects::EFFECT_DEFENSE_CURL) own().curled = true;
  if (const Effects::StatChange* change = Effects::statChange(effect)) {
    Dez& who = change->self ? user : target;
    // With mist up, the AI's extra failure and statDropBlocked are skipped, and the decision is
    // left to changeStageAgainstMist. A blocked drop is reported as such only while the stage is
    // above the minimum; at the minimum it goes to changeStageAgainstMist as well.
    bool drop = !change->self && change->stages < 0, misted = drop && volatileOf(target).mist.value_or(false);
    if (!misted && !change->self && aiStatDropFailed(b, user, target, effect))
      fails("But it failed!");
    else if (!misted && drop && statDropBlocked(target) && b.stagesOf(target).of(change->stat) > -Effects::MAX_STAGE)
      failsRom("ButItFailedText");
    else if (!changeStageAgainstMist(b, user, who, change->stat, change->stages))
      markMissed(b);
    else if (id == moves::MINIMIZE)
      own().minimized = true;
  } else if (dealt > 0) {
    changeStagesByChance();
  }
  return false;
}

void MoveRun::changeStagesByChance() {
  if (const Effects::StatChange* change = Effects::statChangeOnHit(effect)) {
    // A substitute that stood at the start shields the target even if the hit broke it, unless the
    // script draws its chance after the damage.
    if ((targetHadSubstitute && !chanceAfterDamage(b, effect)) || effectChanceFailed(b, def, target)) return;
    if (change->self || !aiStatDropFailed(b, user, target, effect))
      changeStageAgainstMist(b, user, change->self ? user : target, change->stat, change->stages);
  } else if (effect == effects::EFFECT_ALL_UP_HIT && !targetHadSubstitute && !effectChanceFailed(b, def, target)) {
    // One draw has decided for all the stats together.
    for (std::string_view stat : Effects::ALL_UP_STATS) changeStage(b, user, stat, 1);
  }
}

bool MoveRun::inflictStatus() {
  Value record = moveEffectRecordFor(b.data, effect), status = record["status"];
  // A primary status needs a row with a power of 0, so it never follows a strike's damage here.
  // TRI_ATTACK is let into the other branch by name, whether or not its record has a status.
  if (record["kind"] == "primary" && status.isText() && def["power"].whole() == 0) {
    if (!applyStatus(b, target, status.text(), &user, {.primary = true, .moveType = def["type"].text()})) markMissed(b);
  } else if ((record["kind"] == "secondary" && status.isText()) || effect == effects::EFFECT_TRI_ATTACK) {
    applyMoveSecondary(b, user, target, def, targetHadSubstitute);
  }
  return true;
}

}  // namespace gen2
