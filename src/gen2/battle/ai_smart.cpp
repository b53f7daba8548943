// The smart layer: a rule for each move effect. A rule returns the change of the move's score; below 0 encourages it. Every chance is one
// draw, and a rule draws only on the branch that it takes.
#include "core/ids/gen2_moves.hpp"
#include "gen2/battle/ai.hpp"
#include "gen2/battle/effects.hpp"

namespace gen2 {
namespace smart_rules {  // a namespace of its own: other files have functions with the same names
namespace {

using namespace effects;

// Moves of the player that are worth copying or blocking; `mirrorMove`, `mimic` and `disable` look
// here through `lastIsUseful`.
constexpr std::string_view USEFUL_MOVES[] = {
    moves::DOUBLE_EDGE, moves::SING,         moves::FLAMETHROWER, moves::HYDRO_PUMP, moves::SURF,       moves::ICE_BEAM, moves::BLIZZARD,
    moves::HYPER_BEAM,  moves::SLEEP_POWDER, moves::THUNDERBOLT,  moves::THUNDER,    moves::EARTHQUAKE, moves::TOXIC,    moves::PSYCHIC_M,
    moves::HYPNOSIS,    moves::RECOVER,      moves::FIRE_BLAST,   moves::SOFTBOILED, moves::SUPER_FANG};
// Looked up among the trainer's own moves by `weather`; one hit is enough to make the rain worth
// considering.
constexpr std::string_view RAIN_DANCE_MOVES[] = {moves::WATER_GUN,  moves::HYDRO_PUMP, moves::SURF,     moves::BUBBLEBEAM,
                                                 moves::THUNDER,    moves::WATERFALL,  moves::CLAMP,    moves::BUBBLE,
                                                 moves::CRABHAMMER, moves::OCTAZOOKA,  moves::WHIRLPOOL};
constexpr std::string_view SUNNY_DAY_MOVES[] = {moves::FIRE_PUNCH, moves::EMBER,       moves::FLAMETHROWER, moves::FIRE_SPIN,
                                                moves::FIRE_BLAST, moves::SACRED_FIRE, moves::MORNING_SUN,  moves::SYNTHESIS};
// LOCK_ON_ACCURACY is in the units of `accuracyRaw`, not percent. BAD_WEATHER is the penalty for
// weather that helps the player or nobody.
constexpr int LOCK_ON_ACCURACY = 180, BAD_WEATHER = 3;

// An unknown fact counts as false. Rules that must tell unknown from false compare the optional
// itself, as `lockOn` and `perishSong` do.
bool on(const std::optional<bool>& fact) { return fact.value_or(false); }

// What a rule may look at for one move. It holds a reference to the board, so it must not outlive
// the call to `Ai::smart`.
struct Scene {
  Random* random;
  std::string_view moveId;
  const Gen2AiView& view;
  int matchup, damage;           // of the move that is scored
  std::optional<int> lastPower;  // of the player's last move

  // `then` comes with `percent` in 100, so chance(10, 0, -3) gives 0 on rolls 0 to 9 and -3 on the
  // other 90. Without a random source the roll is 0 and `then` wins.
  int chance(int percent, int then, int otherwise) const { return (random ? random->draw(0, 99) : 0) < percent ? then : otherwise; }
  // Whether at least 1/`part` of the HP is left; 1: unhurt.
  bool enemyHas(int part) const { return view.enemyHp && view.enemyMaxHp && *view.enemyHp * part >= *view.enemyMaxHp; }
  // Multiplies instead of dividing, so nothing is rounded: 25 of 100 passes for part 4, 24 does
  // not. Unknown HP gives false, the same answer as very low HP.
  bool playerHas(int part) const { return view.playerHp && view.playerMaxHp && *view.playerHp * part >= *view.playerMaxHp; }
  bool faster() const { return on(view.enemyFaster); }
  int stage(std::string_view stat) const { return view.stages ? view.stages->of(stat) : 0; }
  int playerStage(std::string_view stat) const { return view.playerStages ? view.playerStages->of(stat) : 0; }
  // An unknown count of turns also counts as fresh.
  bool fresh() const { return view.playerTurns.value_or(0) == 0; }  // the player's creature has not moved since it came out
  bool knows(std::string_view effect) const { return view.knownEffects && view.knownEffects->get(effect).truthy(); }
  bool hasLast() const { return view.playerLastMove.has_value(); }
  bool lastWas(std::string_view move) const { return view.playerLastMove == move; }
  bool lastIsUseful() const { return hasLast() && std::ranges::find(USEFUL_MOVES, *view.playerLastMove) != std::end(USEFUL_MOVES); }
  bool frozen() const { return view.enemyStatus == statuses::FREEZE; }
};

// The two types sit at places 1 and 2.
bool hasType(const Value& slots, std::string_view type) { return slots[1] == type || slots[2] == type; }

// --- rules, in the order of the table below

int sleep(const Scene& s) { return s.knows(EFFECT_DREAM_EATER) || s.knows(EFFECT_NIGHTMARE) ? s.chance(50, -2, 0) : 0; }
int dreamEater(const Scene& s) { return s.chance(10, 0, -3); }
// Draining a target that resists gets +1 in 61% of cases. A bonus needs both a weak target and own
// HP to win back.
int leechHit(const Scene& s) {
  if (s.matchup < 10) return s.chance(39, 0, 1);
  return s.matchup == 10 || s.enemyHas(1) ? 0 : s.chance(20, 0, -1);
}
// Slow damage pays off less when the player is already below half.
int wearDown(const Scene& s) { return s.playerHas(2) ? 0 : 1; }
int screen(const Scene& s) { return s.enemyHas(1) ? 0 : s.chance(8, 0, 1); }
// Best while unhurt, and a -2 without a draw if the player is badly poisoned, since dodging then
// gains time. Below a quarter of the HP it comes too late, so +3.
int evasionUp(const Scene& s) {
  if (s.stage("evasion") >= Effects::MAX_STAGE) return Ai::DISMISS;
  if (s.enemyHas(1)) return on(s.view.playerToxic) ? -2 : s.chance(70, -2, 0);
  return s.enemyHas(4) ? s.chance(4, -2, 0) : 3;
}
// A sure hit matters when own accuracy has dropped, or the player's evasion has risen, by three
// stages; then -2 in 80% of cases.
int alwaysHit(const Scene& s) { return s.stage("accuracy") <= -3 || s.playerStage("evasion") >= 3 ? s.chance(20, 0, -2) : 0; }
// These moves fail against a higher level, hence the dismissal. Unknown levels count as 1.
int ohko(const Scene& s) {
  if (s.view.playerLevel.value_or(1) > s.view.enemyLevel.value_or(1)) return Ai::DISMISS;
  return s.playerHas(2) ? 0 : 1;
}
// Two penalties can add up: below half, +1 in 90% of cases, and below a quarter one more without a
// draw.
int confuse(const Scene& s) { return s.playerHas(2) ? 0 : s.chance(10, 0, 1) + !s.playerHas(4); }
// Paralysis cuts speed, so it is wanted by a slower creature that still has a quarter of its HP.
int paralyze(const Scene& s) {
  if (!s.playerHas(4)) return s.chance(50, 0, 1);
  return s.faster() || !s.enemyHas(4) ? 0 : s.chance(20, 0, -2);
}
int substitute(const Scene& s) { return s.enemyHas(2) ? 0 : Ai::DISMISS; }
// With half the HP or more, the first draw gives 0 in 35% of cases and the second splits the rest,
// so +1 and +2 come at 32.5% each. The second draw is made only if the first gave 1.
int hyperBeam(const Scene& s) {
  if (s.enemyHas(2)) return s.chance(35, 0, 1) ? 1 + s.chance(50, 0, 1) : 0;
  return s.enemyHas(4) ? 0 : s.chance(50, 0, -1);
}
// Shared by moves that are worth more at low HP; they cost 1 until HP falls below a quarter.
int lastResort(const Scene& s) { return s.enemyHas(4) ? 1 : 0; }
// The move pays with half of the maximum HP, so below half it is all but ruled out. The same goes
// for attack that is already three stages up.
int bellyDrum(const Scene& s) {
  if (s.stage("attack") >= 3) return 5;
  return s.enemyHas(1) ? 0 : s.enemyHas(2) ? 1 : 5;
}
int turnHead(const Scene& s) { return s.fresh() ? s.chance(79, -1, 0) : s.chance(20, 0, 1); }
// A faster creature strikes first anyway, so priority gains nothing. For a slower one the move
// earns its -1 if the expected damage finishes the player.
int priorityHit(const Scene& s) {
  if (s.faster()) return 0;
  if (on(s.view.playerFlying)) return Ai::DISMISS;
  return s.view.playerHp && s.damage >= *s.view.playerHp ? -1 : 0;
}
// Protecting again right away is likely to fail, so that check comes before the reasons to stall.
// Those are a player who is building up power or losing HP each turn.
int protect(const Scene& s) {
  const Gen2AiView& v = s.view;
  if (v.enemyProtectCount.value_or(0) > 0) return 2;
  if (on(v.playerLockOn)) return 1;
  return v.playerFuryCutter.value_or(0) >= 3 || on(v.playerCharged) || on(v.playerToxic) || on(v.playerLeechSeed) ? -1 : 0;
}
// Below a quarter of the HP it is worth it as preparation for a move with EFFECT_REVERSAL, which
// gets stronger as HP falls.
int endure(const Scene& s) {
  if (s.view.enemyProtectCount.value_or(0) > 0 || s.enemyHas(1)) return 2;
  if (s.enemyHas(4)) return 1;
  return s.knows(EFFECT_REVERSAL) ? s.chance(20, 0, -3) : 0;
}
// The move depends on hitting several times in a row, so anything that may break the chain counts
// against it.
int rollout(const Scene& s) {
  const bool atRisk = s.view.enemyStatus == statuses::PARALYZE || on(s.view.enemyConfused) || !s.enemyHas(4) || s.stage("accuracy") < 0 ||
                      s.playerStage("evasion") >= 1;
  return atRisk ? s.chance(20, 0, 1) : 0;
}
// The bonus grows with the hits so far and stops at three. After two hits while paralyzed it is
// -3, plus 1 in 80% of cases for the risk that `rollout` sees.
int furyCutter(const Scene& s) {
  static constexpr int BONUS[] = {0, -1, -3, -6};
  return BONUS[std::clamp(s.view.enemyFuryCutterCount.value_or(0), 0, 3)] + rollout(s);
}
// Applies only once rage is active. After two build-ups the result is -1 or -3 with even chances;
// the count is capped at 3, so -4 is the limit.
int rage(const Scene& s) { return on(s.view.enemyRage) ? s.chance(50, -1, -1 - std::min(3, s.view.enemyRageCount.value_or(0))) : 0; }
// A faster creature with no player move to repeat would fail, hence the dismissal. A last move
// without power is the best one to lock the player into.
int encore(const Scene& s) {
  if (!s.faster()) return 1;
  return !s.hasLast() ? Ai::DISMISS : s.lastPower.value_or(0) == 0 ? -1 : 0;
}
int counter(const Scene& s) { return s.view.playerPhysicalMoves.value_or(0) == 0 ? 1 : -1; }
// Giving up the creature is discouraged while it has half its HP, nearly as often down to a
// quarter, and left alone below that.
int selfdestruct(const Scene& s) { return s.enemyHas(2) ? 3 : s.enemyHas(4) ? s.chance(8, 0, 3) : 0; }
// A slower creature may still see a move this turn, so a missing last move rules this out only for
// a faster one. After a useful move, half the cases stay at 0.
int mirrorMove(const Scene& s) {
  if (!s.hasLast()) return s.faster() ? Ai::DISMISS : 0;
  if (!s.lastIsUseful() || s.chance(50, 1, 0)) return 0;
  return s.faster() ? s.chance(10, -1, -2) : -1;
}

// First a bonus by HP, then the other circumstances.
int accuracyDown(const Scene& s) {
  // Example: a badly poisoned player with 20 of 100 HP gives a bonus of 2, then 31% of rolls keep
  // 2 and the rest end at 0. Some branches return -2 at once and skip the circumstances below.
  const Gen2AiView& v = s.view;
  int bonus = 0;
  if (s.playerHas(1) && s.enemyHas(2)) {
    if (on(v.playerToxic) || s.chance(70, 1, 0)) return -2;
  } else if (!s.playerHas(4)) {
    bonus = 2;
  } else if (s.chance(4, 1, 0)) {
    return -2;
  } else if (s.playerHas(2)) {
    if (s.chance(20, 1, 0)) return -2;
  } else {
    bonus = s.chance(50, 0, 2);
  }
  if (on(v.playerToxic)) return s.chance(31, bonus, bonus - 2);
  if (on(v.playerLeechSeed)) return s.chance(50, bonus, bonus - 1);
  if (s.playerStage("accuracy") < s.stage("evasion")) return bonus + 1;
  return v.playerFuryCutter.value_or(0) > 0 || on(v.playerRollout) ? bonus - 2 : bonus + 1;
}

// One stat three stages down on the own side, or three up on the player's, is enough to make a
// reset worthwhile.
int resetStats(const Scene& s) {
  const bool worth =
      std::ranges::any_of(Stages::ORDER, [&](std::string_view stat) { return s.stage(stat) <= -3 || s.playerStage(stat) >= 3; });
  return worth ? s.chance(16, 0, -1) : 1;
}
int bide(const Scene& s) { return s.enemyHas(1) ? 0 : s.chance(10, 0, 1); }
// An unknown score counts as 0 here and so gives no penalty; `perishSong` falls back to the base
// score instead.
int switchMatchup(const Scene& s) { return s.view.playerMatchupScore.value_or(0) < Ai::BASE_SWITCH_SCORE ? 0 : 1; }
// Below a quarter of the HP, -2 in 90% of cases; from a quarter up to half, no change; from half
// on, +1.
int healSelf(const Scene& s) { return !s.enemyHas(4) ? s.chance(10, 0, -2) : s.enemyHas(2) ? 1 : 0; }
// The move needs a turn to charge. That is risky when a perish count is running out, and worst
// against a player who has shown a protecting move.
int razorWind(const Scene& s) {
  if (s.view.enemyPerishCount && *s.view.enemyPerishCount < 3) return 1;
  if (s.view.playerUsedEffects && s.view.playerUsedEffects->get(EFFECT_PROTECT).truthy()) return 6;
  return !on(s.view.enemyConfused) && s.enemyHas(2) ? 0 : s.chance(79, 0, 1);
}
int superFang(const Scene& s) { return s.playerHas(4) ? 0 : 1; }
// Trapping is worth it when the player already suffers from something that staying in makes worse,
// or has just come out. A player who is trapped already is never worth it.
int trapTarget(const Scene& s) {
  const Gen2AiView& v = s.view;
  const bool worth =
      !on(v.playerTrapped) && (on(v.playerToxic) || on(v.playerRollout) || on(v.playerIdentified) || on(v.playerNightmare) || s.fresh());
  if (!worth) return s.chance(50, 0, 1);
  return s.enemyHas(4) ? s.chance(50, 0, -2) : 0;
}
// At two or three stages the score stays as it is, and from four on the move costs 1. The bonus
// needs a player with a special type.
int spDefUp2(const Scene& s) {
  if (!s.enemyHas(2) || s.stage("specialDefense") >= 4) return 1;
  return s.stage("specialDefense") >= 2 || !on(s.view.playerSpecialType) ? 0 : s.chance(20, 0, -2);
}
// Limited to one move by its id, so other moves with this effect stay at 0. Speed helps while the
// player is fresh and still faster.
int speedDownHit(const Scene& s) {
  return s.moveId != moves::ICY_WIND || !s.enemyHas(4) || !s.fresh() || s.faster() ? 0 : s.chance(12, 0, -2);
}
// The matchup is that of the player's last move against the player itself. A strong and useful
// move can earn -1 twice, each by its own draw, for -2 at best.
int mimic(const Scene& s) {
  if (!s.hasLast()) return s.faster() ? Ai::DISMISS : 1;
  if (!s.enemyHas(2)) return 1;
  if (!s.view.playerLastMoveMatchup) return 0;
  if (*s.view.playerLastMoveMatchup < 10) return 1;
  const int change = *s.view.playerLastMoveMatchup > 10 ? s.chance(50, 0, -1) : 0;
  return s.lastIsUseful() ? s.chance(50, change, change - 1) : change;
}
int disable(const Scene& s) {
  if (s.faster() && s.lastIsUseful()) return s.chance(39, 0, -1);
  return s.faster() && s.damage > 0 ? 0 : s.chance(8, 0, 1);
}
// The move evens out the HP, so the player needs at least twice as much: with 40 of its own, 80
// gives no penalty and 79 gives +1.
int painSplit(const Scene& s) { return !s.view.playerHp || !s.view.enemyHp || *s.view.playerHp >= 2 * *s.view.enemyHp ? 0 : 1; }
// These moves work only while asleep. With a count of 1 the sleep is about to end, so +3 instead
// of -3.
int inItsSleep(const Scene& s) { return !s.view.enemySleepTurns ? 0 : *s.view.enemySleepTurns == 1 ? 3 : -3; }
int conversion2(const Scene& s) { return s.hasLast() ? s.chance(10, 0, 1) : 0; }
// Low HP rules it out first, since the aimed move needs a later turn. The stages then decide,
// evasion before accuracy: three or more give -2 in half the cases, one or two give 0.
int lockOn(const Scene& s) {
  if (on(s.view.playerLockOn)) return Ai::DISMISS;
  if (!s.enemyHas(4) || (!s.enemyHas(2) && !s.faster())) return 1;
  if (s.playerStage("evasion") >= 3) return s.chance(50, 0, -2);
  if (s.playerStage("evasion") >= 1) return 0;
  if (s.stage("accuracy") <= -3) return s.chance(50, 0, -2);
  if (s.stage("accuracy") <= -1) return 0;
  // Only a known false costs 1; an unknown answer leaves the score alone.
  return s.view.enemyInaccurateEffectiveMove == false ? 1 : 0;
}
int thaw(const Scene& s) { return s.frozen() ? -3 : 0; }
// Few PP left make the loss hurt: below 6, -2 in 61% of cases. From 15 on it is +1, and in between
// +1 in 39%.
int spite(const Scene& s) {
  if (!s.hasLast()) return s.faster() ? Ai::DISMISS : s.chance(50, 0, 1);
  if (!s.view.playerLastMovePp) return 0;
  const int pp = *s.view.playerLastMovePp;
  return pp < 6 ? s.chance(39, 0, -2) : pp >= 15 ? 1 : s.chance(39, 1, 0);
}
// With nobody to cure, the move is dismissed. A sleeping or frozen creature gets -1 or -3 with
// even chances, any other status of its own -1.
int healBell(const Scene& s) {
  if (!s.view.enemyPartyStatus) return 0;
  const auto& own = s.view.enemyStatus;
  if (!*s.view.enemyPartyStatus) return own ? 0 : Ai::DISMISS;
  const int change = own ? -1 : 0;
  return own == statuses::SLEEP || own == statuses::FREEZE ? s.chance(50, change, change - 2) : change;
}
// Three times a dismissal: from the base of 20 it ends near 50, so nearly any other move is
// preferred.
int thief(const Scene&) { return 30; }
int meanLook(const Scene& s) {
  const Gen2AiView& v = s.view;
  if (!s.enemyHas(2)) return 1;
  if (on(v.playerLastDez)) return Ai::DISMISS;
  // The handheld checks the enemy's own poison here, not the player's.
  return on(v.enemyToxic) || on(v.playerRollout) || on(v.playerIdentified) || on(v.playerNightmare) ? s.chance(20, 0, -3) : 1;
}
int nightmare(const Scene& s) { return s.chance(50, 0, -1); }
// The move thaws its user, so a frozen creature wants it badly.
int flameWheel(const Scene& s) { return s.frozen() ? -5 : 0; }
// A ghost pays for the curse with half of its maximum HP, so the HP checks come before any gain.
int ghostCurse(const Scene& s) {
  if (!s.enemyHas(4)) return Ai::DISMISS;
  if (!s.enemyHas(2)) return 1;
  if (on(s.view.playerCursed)) return Ai::DISMISS;
  return s.fresh() ? s.chance(50, 0, -2) : 0;
}
// For other types the move raises attack and defense and lowers speed, so it is judged like a stat
// move: stages 2 and 3 are neutral, and from 4 on it costs 1.
int curse(const Scene& s) {
  if (hasType(s.view.enemyTypes, types::GHOST)) return ghostCurse(s);
  if (!s.enemyHas(2) || s.stage("attack") >= 4) return 1;
  if (s.stage("attack") >= 2) return 0;
  if (s.view.playerTypes[1] == types::GHOST) return 2;
  return on(s.view.playerSpecialType) ? 0 : s.chance(20, 0, -2);
}
// Besides evasion, the move removes a ghost's immunities, so that type alone makes it worthwhile.
int foresight(const Scene& s) {
  const bool worth = s.stage("accuracy") <= -3 || s.playerStage("evasion") >= 3 || hasType(s.view.playerTypes, types::GHOST);
  return worth ? s.chance(39, 0, -2) : s.chance(8, 0, 1);
}
// Without a bench the creature cannot escape its own song. An unknown bench does not count as an
// empty one, and an unknown matchup counts as no advantage.
int perishSong(const Scene& s) {
  if (s.view.enemyHasBench == false) return 5;
  if (on(s.view.playerTrapped)) return s.chance(50, 0, -1);
  return s.view.playerMatchupScore.value_or(Ai::BASE_SWITCH_SCORE) < Ai::BASE_SWITCH_SCORE ? 0 : s.chance(50, 0, 1);
}
// Rock, ground and steel take no damage from the storm.
int sandstorm(const Scene& s) {
  for (std::string_view immune : {types::ROCK, types::GROUND, types::STEEL})
    if (hasType(s.view.playerTypes, immune)) return 2;
  return s.playerHas(2) ? s.chance(50, 0, -1) : 1;
}
int safeguard(const Scene& s) { return s.playerHas(2) ? 0 : s.chance(20, 0, 1); }
// If the player is hidden now, a faster creature hits it before it comes out. If it is not, a
// slower one may see it hide again this turn and hit it then, so -1 in half the cases.
int whereItHides(const Scene& s, std::string_view move, bool hidden) {
  if (!s.lastWas(move)) return 0;
  if (hidden) return s.faster() ? -2 : 0;
  return s.faster() ? 0 : s.chance(50, 0, -1);
}
int earthquake(const Scene& s) { return whereItHides(s, moves::DIG, on(s.view.playerUnderground)); }
int gust(const Scene& s) { return whereItHides(s, moves::FLY, on(s.view.playerFlyingUp)); }
int pursuit(const Scene& s) { return s.playerHas(4) ? s.chance(20, 0, 1) : s.chance(50, 0, -2); }
int rapidSpin(const Scene& s) { return on(s.view.enemyLeechSeed) || on(s.view.enemySpikes) ? s.chance(20, 0, -2) : 0; }
// Power and matchup weigh together: a neutral 60 gives 0, a neutral 70 gives -1, and 49 costs 1
// even against a weak target.
int hiddenPowerRule(const Scene& s) {
  if (!s.view.hiddenPowerPower || !s.view.hiddenPowerMatchup) return 0;
  const int power = *s.view.hiddenPowerPower, matchup = *s.view.hiddenPowerMatchup;
  if (matchup < 10 || power < 50) return 1;
  return matchup > 10 || power >= 70 ? -1 : 0;
}

// A move that brings weather. `bad`: the player's type that it would strengthen, `good`: the one that it weakens, `helped`: own moves that
// gain by it.
int weather(const Scene& s, std::string_view bad, std::string_view good, std::span<const std::string_view> helped) {
  // The first slot that matches decides. For rain, a fire and water player is judged by fire if
  // that is in slot 1, and the second type is not looked at.
  for (int slot : {1, 2}) {
    if (s.view.playerTypes[slot] == bad) return BAD_WEATHER;
    // The bonus is for the opening: one side must not have moved yet, and the player must have
    // half its HP left.
    if (s.view.playerTypes[slot] == good) return s.playerHas(2) && (s.fresh() || s.view.enemyTurns.value_or(0) == 0) ? -2 : 0;
  }
  if (!s.view.enemyMoveIds) return 0;
  const bool knowsOne = std::ranges::any_of(helped, [&](std::string_view id) { return s.view.enemyMoveIds->get(id).truthy(); });
  // Neither type is affected, so the weather must help an own move to avoid the penalty.
  return knowsOne && s.playerHas(2) ? s.chance(50, 0, -1) : BAD_WEATHER;
}
int rainDance(const Scene& s) { return weather(s, types::WATER, types::FIRE, RAIN_DANCE_MOVES); }
int sunnyDay(const Scene& s) { return weather(s, types::FIRE, types::WATER, SUNNY_DAY_MOVES); }

// Sums the stages over all stats. Own +2 against the player's +3 is a lead of -1, so copying gains
// something; a lead of 0 or more costs 1.
int psychUp(const Scene& s) {
  if (!s.view.stages || !s.view.playerStages) return 0;
  int lead = 0;
  for (std::string_view stat : Stages::ORDER) lead += s.stage(stat) - s.playerStage(stat);
  return lead >= 0 ? 1 : 0;
}
// Three special moves seen, or a damaging special one just now, suggest another to reflect; then
// -1 in 61% of cases.
int mirrorCoat(const Scene& s) {
  if (!s.view.playerSpecialMoves) return 0;
  if (*s.view.playerSpecialMoves == 0) return 1;
  const bool worth = *s.view.playerSpecialMoves >= 3 || (s.hasLast() && s.lastPower.value_or(0) > 0 && on(s.view.playerLastMoveSpecial));
  return worth ? s.chance(39, 0, -1) : 0;
}
int futureSight(const Scene& s) { return s.faster() && on(s.view.playerFlying) ? -2 : 0; }
// Sun removes the charging turn, and rain weakens the beam.
int solarbeam(const Scene& s) { return s.view.weather == "sun" ? s.chance(20, 0, -2) : s.view.weather == "rain" ? s.chance(10, 0, 2) : 0; }
// Sun makes this move less accurate, hence +1 in 90% of cases.
int thunder(const Scene& s) { return s.view.weather == "sun" ? s.chance(10, 0, 1) : 0; }
int fly(const Scene& s) { return s.faster() && on(s.view.playerFlying) ? -3 : 0; }

struct Rule {
  std::string_view effect;
  int (*score)(const Scene&);
};
// Looked up by effect, and an effect without a row leaves the score alone. Each effect has one
// row, so their order does not matter, but several effects may share a rule.
constexpr Rule RULES[] = {
    {EFFECT_SLEEP, sleep},
    {EFFECT_DREAM_EATER, dreamEater},
    {EFFECT_LEECH_HIT, leechHit},
    {EFFECT_TOXIC, wearDown},
    {EFFECT_LEECH_SEED, wearDown},
    {EFFECT_LIGHT_SCREEN, screen},
    {EFFECT_REFLECT, screen},
    {EFFECT_EVASION_UP, evasionUp},
    {EFFECT_ALWAYS_HIT, alwaysHit},
    {EFFECT_OHKO, ohko},
    {EFFECT_CONFUSE, confuse},
    {EFFECT_PARALYZE, paralyze},
    {EFFECT_SUBSTITUTE, substitute},
    {EFFECT_HYPER_BEAM, hyperBeam},
    {EFFECT_REVERSAL, lastResort},
    {EFFECT_SKULL_BASH, lastResort},
    {EFFECT_DESTINY_BOND, lastResort},
    {EFFECT_BELLY_DRUM, bellyDrum},
    {EFFECT_ATTRACT, turnHead},
    {EFFECT_SWAGGER, turnHead},
    {EFFECT_PRIORITY_HIT, priorityHit},
    {EFFECT_PROTECT, protect},
    {EFFECT_ENDURE, endure},
    {EFFECT_ROLLOUT, rollout},
    {EFFECT_FURY_CUTTER, furyCutter},
    {EFFECT_RAGE, rage},
    {EFFECT_ENCORE, encore},
    {EFFECT_COUNTER, counter},
    {EFFECT_SELFDESTRUCT, selfdestruct},
    {EFFECT_MIRROR_MOVE, mirrorMove},
    {EFFECT_ACCURACY_DOWN, accuracyDown},
    {EFFECT_RESET_STATS, resetStats},
    {EFFECT_BIDE, bide},
    {EFFECT_FORCE_SWITCH, switchMatchup},
    {EFFECT_BATON_PASS, switchMatchup},
    {EFFECT_HEAL, healSelf},
    {EFFECT_MORNING_SUN, healSelf},
    {EFFECT_SYNTHESIS, healSelf},
    {EFFECT_MOONLIGHT, healSelf},
    {EFFECT_RAZOR_WIND, razorWind},
    {EFFECT_UNUSED_2B, razorWind},
    {EFFECT_SUPER_FANG, superFang},
    {EFFECT_TRAP_TARGET, trapTarget},
    {EFFECT_SP_DEF_UP_2, spDefUp2},
    {EFFECT_SPEED_DOWN_HIT, speedDownHit},
    {EFFECT_MIMIC, mimic},
    {EFFECT_DISABLE, disable},
    {EFFECT_PAIN_SPLIT, painSplit},
    {EFFECT_SNORE, inItsSleep},
    {EFFECT_SLEEP_TALK, inItsSleep},
    {EFFECT_CONVERSION2, conversion2},
    {EFFECT_LOCK_ON, lockOn},
    {EFFECT_DEFROST_OPPONENT, thaw},
    {EFFECT_SPITE, spite},
    {EFFECT_HEAL_BELL, healBell},
    {EFFECT_THIEF, thief},
    {EFFECT_MEAN_LOOK, meanLook},
    {EFFECT_NIGHTMARE, nightmare},
    {EFFECT_FLAME_WHEEL, flameWheel},
    {EFFECT_CURSE, curse},
    {EFFECT_FORESIGHT, foresight},
    {EFFECT_PERISH_SONG, perishSong},
    {EFFECT_SANDSTORM, sandstorm},
    {EFFECT_SAFEGUARD, safeguard},
    {EFFECT_MAGNITUDE, earthquake},
    {EFFECT_EARTHQUAKE, earthquake},
    {EFFECT_PURSUIT, pursuit},
    {EFFECT_RAPID_SPIN, rapidSpin},
    {EFFECT_HIDDEN_POWER, hiddenPowerRule},
    {EFFECT_RAIN_DANCE, rainDance},
    {EFFECT_SUNNY_DAY, sunnyDay},
    {EFFECT_PSYCH_UP, psychUp},
    {EFFECT_MIRROR_COAT, mirrorCoat},
    {EFFECT_TWISTER, gust},
    {EFFECT_GUST, gust},
    {EFFECT_FUTURE_SIGHT, futureSight},
    {EFFECT_SOLARBEAM, solarbeam},
    {EFFECT_THUNDER, thunder},
    {EFFECT_FLY, fly},
};

}  // namespace
}  // namespace smart_rules

// Relies on `choose` having set `context->smart`. The fields of the scene are filled by position,
// so a change to their order in `Scene` has to be made here too.
int Ai::smart(const AiLayerView& view, const Value& move, int score) {
  const std::string_view effect = move["effect"].text();
  const smart_rules::Rule* rule = std::ranges::find(smart_rules::RULES, effect, &smart_rules::Rule::effect);
  if (rule == std::end(smart_rules::RULES)) return score;
  const auto* entry = view.move.as<MoveEntry>();
  const smart_rules::Scene scene{view.random,          entry ? std::string_view(entry->id) : std::string_view(),
                                 *view.context->smart, matchupOf(view, move),
                                 view.damage,          view.context->playerLastPower};
  return score + rule->score(scene);
}

// After a move that makes the next one hit, inaccurate moves are preferred.
void Ai::lockOnPostPass(std::vector<int>& scores, const std::vector<Value>& moves) {
  // Each usable move that takes aim is worth 2 points to every inaccurate one: with one of them, a
  // raw accuracy of 179 gets -2 and 180 nothing. Without any, the scores stay. Both vectors must
  // run in the same order.
  const auto aims = std::ranges::count_if(moves, [](const Value& move) { return move["effect"] == effects::EFFECT_LOCK_ON; });
  for (size_t i = 0; i < moves.size(); ++i)
    if (moves[i]["accuracyRaw"].isNumber() && moves[i]["accuracyRaw"].whole() < smart_rules::LOCK_ON_ACCURACY) scores[i] -= 2 * int(aims);
}

}  // namespace gen2
