// The commands of AI scripts. Odd answers are the cartridges' own: on the handheld trainers misjudge a good deal.
#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/ai_script.hpp"
#include "gen3/battle/damage.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/safari_rules.hpp"

namespace gen3 {
namespace {

using Answer = std::optional<int>;

constexpr int FLYING = 2, STEEL = 8;

const BattleRules& rules(const AiRun& run) { return BattleProfile::rulesOf(run.st); }
const MoveTable& moves(const AiRun& run) { return run.st.env->moves; }
// Move 0, an empty slot or no result, gets a blank static row, so the table is never asked for it.
const MoveRow& row(const AiRun& run, int move) {
  static const MoveRow NONE{.accuracy = 0};
  return move ? moves(run).get(move) : NONE;
}
int abilityOf(const Gen3Battler& who) { return who.ability.value_or(0); }
int hp(const Gen3Battler& who) { return Adapter::hp(&who); }
int randomByte(AiRun& run) { return run.st.rng->draw(0, 65535) % 256; }

// --- the battler that a row means
Gen3Battler& userOrTarget(AiRun& run, const AiOp& op) { return op.battler == 1 ? run.user : run.target; }
// Partners stand two positions apart: 0 with 2, and 1 with 3, as (3 + 2) & 3 is 1. Callers must
// check for null.
Gen3Battler* allyOf(const AiRun& run, const Gen3Battler& who) { return run.st.at((who.id + 2) & 3); }
// Battler codes: 0 is the target, 1 the user, 2 the target's partner, 3 the user's partner. Only 2
// and 3 can give null. Commands that call userOrTarget directly take any code but 1 as the target.
Gen3Battler* userTargetOrAlly(AiRun& run, const AiOp& op) {
  if (op.battler == 3) return allyOf(run, run.user);
  return op.battler == 2 ? allyOf(run, run.target) : &userOrTarget(run, op);
}
// Code 1 is the user's side. Any other code means the side opposite the user, or under
// aiDoublesPerTarget the side on which the target really stands.
BattleSide& sideState(AiRun& run, const AiOp& op) {
  const Side own = run.user.side, other = own == Side::Player ? Side::Enemy : Side::Player;
  const bool eachInTurn = rules(run).aiDoublesPerTarget;  // the target may be the partner, on the user's own side
  return run.st.sideOf(op.battler == 1 ? own : eachInTurn ? run.target.side : other);
}
const Table& partyOf(const AiRun& run, bool users) { return users ? *run.st.foeParty : *run.st.playerParty; }

// --- statuses and conditions, as the handheld's bits
int statusBits(std::string_view status) {
  // Sleep fills three bits, so a mask that touches one of them finds it. PSN and TOX are separate:
  // a script that means either needs 0x88.
  static constexpr std::pair<std::string_view, int> BITS[] = {{"SLP", 0x7},  {"PSN", 0x8},  {"BRN", 0x10},
                                                              {"FRZ", 0x20}, {"PAR", 0x40}, {"TOX", 0x80}};
  for (const auto& [name, bits] : BITS)
    if (name == status) return bits;
  return 0;
}

// The bits that a condition fills in the handheld's status word, and the test that finds it here.
// The state lives in separate fields, so the word itself is never built.
struct ConditionBit {
  uint32_t bits;
  bool (*on)(const Gen3Battler&);
};
// A field of several bits is answered as a whole: asking for 0x1 finds confusion with any number
// of turns left. The lambdas must capture nothing, as they are stored as plain function pointers.
constexpr ConditionBit STATUS2_BITS[] = {{0x7, [](const Gen3Battler& b) { return b.confusionTurns.value_or(0) > 0; }},
                                         {0x300, [](const Gen3Battler& b) { return b.bideTurns.has_value(); }},
                                         {0xE000, [](const Gen3Battler& b) { return b.expTrapTurns.has_value(); }},
                                         {0x100000, [](const Gen3Battler& b) { return b.focusEnergy || b.expFocusEnergy; }},
                                         {0x200000, [](const Gen3Battler& b) { return bool(b.transformed); }},
                                         {0x400000, [](const Gen3Battler& b) { return bool(b.expMustRecharge); }},
                                         {0x800000, [](const Gen3Battler& b) { return bool(b.rage); }},
                                         {0x1000000, [](const Gen3Battler& b) { return b.substituteHP.value_or(0) > 0; }},
                                         {0x2000000, [](const Gen3Battler& b) { return bool(b.expDestinyBond); }},
                                         {0x4000000, [](const Gen3Battler& b) { return b.expTrapped || b.expTrappedBy; }},
                                         {0x10000000, [](const Gen3Battler& b) { return bool(b.expCursed); }},
                                         {0x20000000, [](const Gen3Battler& b) { return bool(b.expIdentified); }},
                                         {0x40000000, [](const Gen3Battler& b) { return bool(b.defenseCurl); }},
                                         {0x80000000, [](const Gen3Battler& b) { return bool(b.expTormented); }}};
// The three semi-invulnerable bits come from one text field, so at most one is on. A bit that is
// in no row is never found.
constexpr ConditionBit STATUS3_BITS[] = {{0x4, [](const Gen3Battler& b) { return bool(b.expSeeded); }},
                                         {0x20, [](const Gen3Battler& b) { return bool(b.perishSong); }},
                                         {0x40, [](const Gen3Battler& b) { return b.semiInvulnerable == "ON_AIR"; }},
                                         {0x80, [](const Gen3Battler& b) { return b.semiInvulnerable == "UNDERGROUND"; }},
                                         {0x100, [](const Gen3Battler& b) { return bool(b.minimized); }},
                                         {0x200, [](const Gen3Battler& b) { return b.expCharged.has_value(); }},
                                         {0x400, [](const Gen3Battler& b) { return bool(b.expIngrain); }},
                                         {0x1800, [](const Gen3Battler& b) { return b.expYawnTurns.has_value(); }},
                                         {0x10000, [](const Gen3Battler& b) { return bool(b.mudSport); }},
                                         {0x20000, [](const Gen3Battler& b) { return bool(b.waterSport); }},
                                         {0x40000, [](const Gen3Battler& b) { return b.semiInvulnerable == "UNDERWATER"; }}};
// Answers 1 or 0, not the bits found. The cast lets a mask with the top bit 0x80000000, which came
// through an int, match the unsigned table.
template <size_t N>
Answer any(const ConditionBit (&bits)[N], const Gen3Battler& who, int wanted) {
  return std::ranges::any_of(bits, [&](const ConditionBit& bit) { return (bit.bits & uint32_t(wanted)) && bit.on(who); });
}

Answer status(AiRun& run, const AiOp& op) { return statusBits(userOrTarget(run, op).status) & op.value; }
Answer status2(AiRun& run, const AiOp& op) { return any(STATUS2_BITS, userOrTarget(run, op), op.value); }
Answer status3(AiRun& run, const AiOp& op) { return any(STATUS3_BITS, userOrTarget(run, op), op.value); }
// Rebuilds the handheld's mask from turn counters and layers, then keeps the bits asked for.
// Spikes set one bit however many layers lie there.
Answer side(AiRun& run, const AiOp& op) {
  const BattleSide& side = sideState(run, op);
  int bits = (side.expReflectTurns.value_or(0) > 0 ? 0x1 : 0) | (side.expLightScreenTurns.value_or(0) > 0 ? 0x2 : 0) |
             (side.spikes > 0 ? 0x10 : 0) | (side.expSafeguardTurns.value_or(0) > 0 ? 0x20 : 0) |
             (side.expMistTurns.value_or(0) > 0 ? 0x100 : 0);
  // Only some rules count a pending future attack as a condition of the side; under the others bit
  // 0x40 is never set.
  if (rules(run).futureAttackSideStatus)
    for (const auto& [n, token] : *side.tokens)
      if (token["id"] == "EXP_FUTURE_SIGHT") bits |= 0x40;
  return bits & op.value;
}
// Rounds down: 149 of 300 HP is 49, and 1 of 300 is 0, so 0 does not mean fainted. The bound of 1
// prevents a division by zero.
Answer hpPercent(AiRun& run, const AiOp& op) {
  const Gen3Battler& who = userOrTarget(run, op);
  return 100 * hp(who) / std::max(1, Adapter::maxHp(&who));
}
Answer stage(AiRun& run, const AiOp& op) {
  // Scripts count stats from 1 and Stat from 0. LIMIT is added so that lowered stages do not turn
  // negative; a stat number outside 1 to 7 answers as an unchanged stage.
  if (op.stat < 1 || op.stat > 7) return Stages::LIMIT;
  return (*userOrTarget(run, op).stages)[Stat(op.stat - 1)] + Stages::LIMIT;
}
Answer weatherNow(AiRun& run, const AiOp&) {
  const Weather now = weatherKind(run.st.weather);
  return now == Weather::Rain ? 1 : now == Weather::Sand ? 2 : now == Weather::Hail ? 3 : 0;
}
// `which` runs from 0 to 4: the target's first type, the user's first, the target's second, the
// user's second, the move's. A battler with one type repeats it as its second; other numbers give
// 0.
Answer type(AiRun& run, const AiOp& op) {
  const auto second = [](const Gen3Battler& who) { return who.type2.value_or(who.type1); };
  const int kinds[] = {run.target.type1, run.user.type1, second(run.target), second(run.user), row(run, run.move).type};
  return op.value >= 0 && op.value < int(std::size(kinds)) ? kinds[op.value] : 0;
}
Answer isOfType(AiRun& run, const AiOp& op) {
  const Gen3Battler* who = userTargetOrAlly(run, op);
  return who && who->is(op.value);
}

// --- moves
Answer consideredMove(AiRun& run, const AiOp&) { return run.move; }
Answer power(AiRun& run, const AiOp&) { return row(run, run.move).power; }
Answer effect(AiRun& run, const AiOp&) { return row(run, run.move).effect; }
Answer hasAttackingMove(AiRun& run, const AiOp&) {
  for (int slot = 1; slot <= 4; ++slot)
    if (run.user.move(slot) && row(run, run.user.move(slot)).power) return true;
  return false;
}
// Reads a field of the move that an earlier command, such as get_last_used_move, left in
// run.result. The member pointer lets one function serve the type, power and effect commands.
template <int MoveRow::*field>
Answer fieldOfResult(AiRun& run, const AiOp&) {
  return row(run, run.result).*field;
}

// The AI does not estimate the damage of these effects.
bool isDamageEstimated(const MoveRow& move) {
  static constexpr int MISJUDGED[] = {7, 8, 39, 75, 80, 145, 151, 161, 170, 182, 190, 204};
  return move.power > 1 && std::ranges::find(MISJUDGED, move.effect) == std::end(MISJUDGED);
}
// Takes the strongest roll without a critical hit and scales it by the slot's percentage: 57
// damage at 90 becomes 51, and the result is at least 1. The percentage is kept in the run, not
// drawn here, so asking again gives the same damage, on which the comparisons in howPowerful rest.
int aiDamage(const AiRun& run, int slot) {
  const MoveRow& move = row(run, run.user.move(slot));
  const bool spread = run.st.isDouble && (move.target & MoveRow::BOTH) && countPresentOnSide(run.st, run.target.side) == 2;
  const DamageOptions best{.weather = weatherKind(run.st.weather), .spread = spread, .forceCrit = false, .forceRoll = 100};
  return std::max(1, Damage::calc(run.trialAdapter, run.user, run.target, move, best).damage * run.rolls[size_t(slot - 1)] / 100);
}
int effectivenessUnits(const AiRun& run, int type) {  // 40: neutral
  return aiTypeCalcUnits(*run.st.env, type, run.target.type1, run.target.type2, run.user.is(type));
}
// 0: not estimated; 1: another estimated move does more damage; 2: none does more. Equal moves
// share the 2: damages of 40, 40 and 30 give 2, 2 and 1. run.slot must be the slot of run.move.
Answer howPowerful(AiRun& run, const AiOp&) {
  if (!isDamageEstimated(row(run, run.move))) return 0;
  for (int slot = 1; slot <= 4; ++slot)
    if (run.user.move(slot) && isDamageEstimated(row(run, run.user.move(slot))) && aiDamage(run, slot) > aiDamage(run, run.slot)) return 1;
  return 2;
}
Answer knocksOut(AiRun& run, const AiOp&) {
  // Below power 2 there is no answer, which is not the same as a no, the case that if_cant_faint
  // asks about. The effects that isDamageEstimated turns down are still calculated here.
  if (row(run, run.move).power < 2) return {};
  return hp(run.target) <= aiDamage(run, run.slot);
}
Answer effectiveness(AiRun& run, const AiOp&) { return effectivenessUnits(run, row(run, run.move).type); }
Answer bestEffectiveness(AiRun& run, const AiOp&) {
  int best = 0;
  for (int slot = 1; slot <= 4; ++slot)
    if (const int move = run.user.move(slot)) best = std::max(best, effectivenessUnits(run, row(run, move).type));
  return best;
}

// --- moves, abilities and items that the AI knows of
using Known = std::array<int, AiHistory::MOVES>;
Known movesOf(const Gen3Battler& who) { return {who.move(1), who.move(2), who.move(3), who.move(4)}; }
// Without a memory in the rules, the battler's true moves are read. With one, codes 1 and 3 read
// the user's own moves, and the target is known only by the moves noted for it. `lacks` marks the
// negative command, which never looks at the partner's moves for code 3.
template <bool lacks>
Answer knowsMove(AiRun& run, const AiOp& op) {
  const std::string_view memory = rules(run).aiMoveHistory;
  Known known;
  if (memory.empty()) {
    known = movesOf(userOrTarget(run, op));
  } else if (op.battler == 3 && !lacks && memory == "battler") {
    const Gen3Battler* partner = allyOf(run, run.user);
    if (!partner || hp(*partner) <= 0) return {};
    known = movesOf(*partner);
  } else {
    known = op.battler == 1 || op.battler == 3 ? movesOf(run.user) : aiUsedMoves(run.st, run.target.id);
  }
  // Without the first test, asking for move 0 would match an empty slot.
  return op.value && std::ranges::find(known, op.value) != known.end();
}
template <bool lacks>
Answer knowsEffect(AiRun& run, const AiOp& op) {
  const std::string_view memory = rules(run).aiMoveHistory;
  const auto has = [&](int move) { return row(run, move).effect == op.value; };
  const Known own = movesOf(run.user);
  if (memory.empty() || op.battler == 1 || op.battler == 3)
    return std::ranges::any_of(memory.empty() ? movesOf(userOrTarget(run, op)) : own, [&](int move) { return move && has(move); });
  // Under this memory the target is said to have every effect, whatever was noted.
  if (memory == "dunlow_position") return true;
  const Known seen = aiUsedMoves(run.st, run.target.id);
  // The positive command tries a noted move only where the user's own slot of the same number is
  // filled: a user with moves in slots 1 and 2 weighs just the first two noted moves. The negative
  // one tries all that were noted.
  for (size_t i = 0; i < 4; ++i)
    if ((lacks ? seen : own)[i] && has(seen[i])) return true;
  return false;
}
Answer ability(AiRun& run, const AiOp& op) { return abilityOf(userOrTarget(run, op)); }
Answer hasAbility(AiRun& run, const AiOp& op) {  // 2: the AI can't know
  const Gen3Battler* who = userTargetOrAlly(run, op);
  if (!who) return 2;
  int known = abilityOf(*who);
  // The user and its partner are known for certain. For the others a noted ability comes first,
  // then the three trapping abilities, which count as known at once; the rest is worked out from
  // the species.
  if (op.battler == 0 || op.battler == 2) {
    const int noted = run.st.aiHistory ? run.st.aiHistory->abilities[size_t(who->id)] : 0;
    if (noted) {
      known = noted;
    } else if (known != SHADOW_TAG && known != MAGNET_PULL && known != ARENA_TRAP) {
      const auto [first, second] = run.st.env->creatures.abilities(who->species);
      // A single possible ability is taken as known. With two, the AI can be sure only of a no:
      // for abilities 5 and 9, asking for 7 answers 0, while asking for 5 or 9 leaves 0 here and
      // ends as 2.
      known = !first ? second : !second || (first != op.value && second != op.value) ? first : 0;
    }
  }
  return !known ? 2 : known == op.value;
}
Answer holdsItem(AiRun& run, const AiOp& op) {
  const Gen3Battler* who = userTargetOrAlly(run, op);
  if (!who) return 0;
  // Items on the user's side are read directly; on the other side only what the history has noted
  // counts.
  const int known = who->side == run.user.side ? int(who->item) : run.st.aiHistory ? run.st.aiHistory->itemEffects[size_t(who->id)] : 0;
  // The two low bytes of the number are joined with OR: numbers below 256 stay as they are, but
  // 300 (0x12C) becomes 0x2C | 0x01, which is 45.
  return (op.value % 256 | op.value / 256 % 256) == known;
}
Answer isFlashFired(AiRun& run, const AiOp& op) {
  const Gen3Battler* who = userTargetOrAlly(run, op);
  return who && who->expFlashFire;
}
Answer countAliveOthers(AiRun& run, const AiOp& op) {
  const Gen3Battler& who = userOrTarget(run, op);
  const Gen3Battler* partner = run.st.isDouble ? allyOf(run, who) : nullptr;
  // These two places are in battle and are not counted. Without a partner `left` repeats `own`, so
  // just one place is skipped.
  const int own = who.partyIndex.value_or(1), left = partner ? partner->partyIndex.value_or(own) : own;
  const Table& party = partyOf(run, op.battler == 1);
  int able = 0;
  // A gap in the party does not end this count, while isStatusInParty stops at the first empty
  // place. Each creature adds 1 at most, not its HP.
  for (int place = 1; place <= 6; ++place)
    if (const auto* dez = party.get(place).as<Creature>(); dez && place != own && place != left)
      able += dez->hpLeft() && dez->species && !dez->isEgg;
  return able;
}
Answer isStatusInParty(AiRun& run, const AiOp& op) {
  const Table& party = partyOf(run, op.battler == 1);
  for (int place = 1; const auto* dez = party.get(place).as<Creature>(); ++place) {
    const int bits = statusBits(dez->status);
    // Every bit asked for must be there, unlike in if_status: 0x88 finds neither PSN nor TOX. The
    // plain comparison lets 0 find a living creature without a status.
    if (dez->hpLeft() > 0 && (bits == op.value || (op.value && (bits & op.value) == op.value))) return true;
  }
  return false;
}

// --- speed, level, flight
Answer isUserSlower(AiRun& run, const AiOp&) {  // 0: the user is first
  const auto speed = [](const Gen3Battler& who) {
    const int stage = who.stages->speed;
    return who.stat(Stat::Speed) * (stage < 0 ? 10.0 / (10 - 5 * stage) : (10 + 5 * stage) / 10.0);
  };
  return speed(run.user) < speed(run.target);
}
Answer level(AiRun& run, const AiOp& op) {
  const int own = run.user.dez->level, foe = run.target.dez->level;
  return op.value == 0 ? own > foe : op.value == 1 ? own < foe : op.value == 2 && own == foe;
}
// The rate is a percentage: at 30, remainders 0 to 29 flee. A number is drawn even when the rate
// is 0, so the generator moves on either way.
Answer rollSafariFlee(AiRun& run, const AiOp&) { return run.st.rng->draw(0, 65535) % 100 < aiFleeRate(run.st); }

// A row ties a command name to a kind and, where needed, to the function that gets the answer and
// the name of its argument. Rows can share a function and differ only by kind, as the four HP
// comparisons do. Rows such as if_equal and if_in_bytes test run.result, so a script must first
// run one that remembers a value: get_weather, then if_equal with 1 for rain. Each random row
// makes its own draw.
constexpr AiCommand COMMANDS[] = {
    {"score", AiCommand::Score, nullptr, "delta"},
    {"goto", AiCommand::Goto},
    {"call", AiCommand::Call},
    {"end", AiCommand::End},
    {"flee", AiCommand::Flee},
    {"watch", AiCommand::Watch},
    {"if_random_less_than", AiCommand::IfLess, [](AiRun& r, const AiOp&) { return Answer(randomByte(r)); }, "value"},
    {"if_random_greater_than", AiCommand::IfMore, [](AiRun& r, const AiOp&) { return Answer(randomByte(r)); }, "value"},
    {"if_random_equal", AiCommand::IfEqual, [](AiRun& r, const AiOp&) { return Answer(randomByte(r)); }, "value"},
    {"if_random_not_equal", AiCommand::IfOther, [](AiRun& r, const AiOp&) { return Answer(randomByte(r)); }, "value"},
    {"if_random_safari_flee", AiCommand::If, rollSafariFlee},
    {"if_hp_less_than", AiCommand::IfLess, hpPercent, "percent"},
    {"if_hp_more_than", AiCommand::IfMore, hpPercent, "percent"},
    {"if_hp_equal", AiCommand::IfEqual, hpPercent, "percent"},
    {"if_hp_not_equal", AiCommand::IfOther, hpPercent, "percent"},
    {"if_status", AiCommand::If, status, "status"},
    {"if_not_status", AiCommand::IfNot, status, "status"},
    {"if_status2", AiCommand::If, status2, "status"},
    {"if_not_status2", AiCommand::IfNot, status2, "status"},
    {"if_status3", AiCommand::If, status3, "status"},
    {"if_not_status3", AiCommand::IfNot, status3, "status"},
    {"if_side_affecting", AiCommand::If, side, "status"},
    {"if_not_side_affecting", AiCommand::IfNot, side, "status"},
    {"if_status_in_party", AiCommand::If, isStatusInParty, "status"},
    {"if_less_than", AiCommand::IfLess, [](AiRun& r, const AiOp&) { return Answer(r.result); }, "value"},
    {"if_more_than", AiCommand::IfMore, [](AiRun& r, const AiOp&) { return Answer(r.result); }, "value"},
    {"if_equal", AiCommand::IfEqual, [](AiRun& r, const AiOp&) { return Answer(r.result); }, "value"},
    {"if_not_equal", AiCommand::IfOther, [](AiRun& r, const AiOp&) { return Answer(r.result); }, "value"},
    {"if_equal_", AiCommand::IfEqual, [](AiRun& r, const AiOp&) { return Answer(r.result); }, "value"},
    {"if_not_equal_", AiCommand::IfOther, [](AiRun& r, const AiOp&) { return Answer(r.result); }, "value"},
    {"if_in_bytes", AiCommand::If, [](AiRun& r, const AiOp& op) { return Answer(r.pack.lists(op.list, r.result, 0xFF)); }},
    {"if_not_in_bytes", AiCommand::IfNot, [](AiRun& r, const AiOp& op) { return Answer(r.pack.lists(op.list, r.result, 0xFF)); }},
    {"if_in_hwords", AiCommand::If, [](AiRun& r, const AiOp& op) { return Answer(r.pack.lists(op.list, r.result, 0xFFFF)); }},
    {"if_not_in_hwords", AiCommand::IfNot, [](AiRun& r, const AiOp& op) { return Answer(r.pack.lists(op.list, r.result, 0xFFFF)); }},
    {"if_move", AiCommand::IfEqual, consideredMove, "move", -1},
    {"if_not_move", AiCommand::IfOther, consideredMove, "move", -1},
    {"if_effect", AiCommand::IfEqual, effect, "effect", -1},
    {"if_not_effect", AiCommand::IfOther, effect, "effect", -1},
    {"if_user_has_attacking_move", AiCommand::If, hasAttackingMove},
    {"if_user_has_no_attacking_moves", AiCommand::IfNot, hasAttackingMove},
    {"if_stat_level_less_than", AiCommand::IfLess, stage, "level"},
    {"if_stat_level_more_than", AiCommand::IfMore, stage, "level"},
    {"if_stat_level_equal", AiCommand::IfEqual, stage, "level"},
    {"if_stat_level_not_equal", AiCommand::IfOther, stage, "level"},
    {"if_type_effectiveness", AiCommand::IfEqual, effectiveness, "effectiveness", -1},
    {"if_can_faint", AiCommand::If, knocksOut},
    {"if_cant_faint", AiCommand::IfNot, knocksOut},
    {"if_has_move", AiCommand::If, knowsMove<false>, "move"},
    {"if_doesnt_have_move", AiCommand::IfNot, knowsMove<true>, "move"},
    {"if_has_move_with_effect", AiCommand::If, knowsEffect<false>, "effect"},
    {"if_doesnt_have_move_with_effect", AiCommand::IfNot, knowsEffect<true>, "effect"},
    {"if_would_go_first", AiCommand::IfEqual, isUserSlower, "battler"},
    {"if_would_not_go_first", AiCommand::IfOther, isUserSlower, "battler"},
    {"if_level_cond", AiCommand::If, level, "cond"},
    {"if_can_escape", AiCommand::If, [](AiRun& r, const AiOp&) { return Answer(aiCanEscape(r.user, r.target)); }},
    {"if_cant_escape", AiCommand::IfNot, [](AiRun& r, const AiOp&) { return Answer(aiCanEscape(r.user, r.target)); }},
    {"if_target_is_ally", AiCommand::If, [](AiRun& r, const AiOp&) { return Answer(r.user.side == r.target.side); }},
    {"if_target_not_taunted", AiCommand::If, [](AiRun&, const AiOp&) { return Answer(true); }},
    {"if_flash_fired", AiCommand::If, isFlashFired},
    {"if_holds_item", AiCommand::If, holdsItem, "item"},
    {"get_turn_count", AiCommand::Remember, [](AiRun& r, const AiOp&) { return Answer(r.st.turn); }},
    {"get_type", AiCommand::Remember, type, "which"},
    {"get_considered_move", AiCommand::Remember, consideredMove},
    {"get_considered_move_power", AiCommand::Remember, power},
    {"get_considered_move_effect", AiCommand::Remember, effect},
    {"get_how_powerful_move_is", AiCommand::Remember, howPowerful},
    {"get_last_used_move", AiCommand::Remember,
     [](AiRun& r, const AiOp& op) { return Answer(userOrTarget(r, op).lastMoveId.value_or(0)); }},
    {"get_ability", AiCommand::Remember, ability},
    {"get_highest_type_effectiveness", AiCommand::Remember, bestEffectiveness},
    {"get_weather", AiCommand::Remember, weatherNow},
    {"get_hold_effect", AiCommand::Remember},
    {"get_gender", AiCommand::Remember},
    {"get_used_held_item", AiCommand::Remember},
    {"get_stockpile_count", AiCommand::Remember,
     [](AiRun& r, const AiOp& op) { return Answer(userOrTarget(r, op).expStockpile.value_or(0)); }},
    {"get_protect_count", AiCommand::Remember,
     [](AiRun& r, const AiOp& op) { return Answer(userOrTarget(r, op).expProtectStreak.value_or(0)); }},
    {"get_move_type_from_result", AiCommand::Remember, fieldOfResult<&MoveRow::type>},
    {"get_move_power_from_result", AiCommand::Remember, fieldOfResult<&MoveRow::power>},
    {"get_move_effect_from_result", AiCommand::Remember, fieldOfResult<&MoveRow::effect>},
    {"count_alive_kivvet", AiCommand::Remember, countAliveOthers},
    {"is_first_turn_for", AiCommand::Remember, [](AiRun& r, const AiOp& op) { return Answer(userOrTarget(r, op).isFirstTurn != 0); }},
    {"is_double_battle", AiCommand::Remember, [](AiRun& r, const AiOp&) { return Answer(r.st.isDouble); }},
    {"is_of_type", AiCommand::Remember, isOfType, "type"},
    {"check_ability", AiCommand::Remember, hasAbility, "ability"},
    // These never do anything.
    {"if_less_than_ptr", AiCommand::Nothing},
    {"if_more_than_ptr", AiCommand::Nothing},
    {"if_equal_ptr", AiCommand::Nothing},
    {"if_not_equal_ptr", AiCommand::Nothing},
    {"if_status_not_in_party", AiCommand::Nothing},
    {"if_any_move_disabled_or_encored", AiCommand::Nothing},
    {"if_curr_move_disabled_or_encored", AiCommand::Nothing},
    {"if_target_taunted", AiCommand::Nothing},
    {"ai_2a", AiCommand::Nothing},
    {"ai_2b", AiCommand::Nothing},
    {"ai_32", AiCommand::Nothing},
    {"ai_33", AiCommand::Nothing},
    {"ai_52", AiCommand::Nothing},
    {"ai_53", AiCommand::Nothing},
    {"ai_54", AiCommand::Nothing},
    {"ai_55", AiCommand::Nothing},
    {"ai_56", AiCommand::Nothing},
    {"ai_57", AiCommand::Nothing},
};

}  // namespace

std::span<const AiCommand> aiCommands() { return COMMANDS; }

// Outside the Safari the rate is 0, so rollSafariFlee never succeeds there.
int aiFleeRate(const Gen3BattleState& st) { return st.safariState ? SafariRules{*st.safariState}.fleeRate() : 0; }

bool aiCanEscape(const Gen3Battler& user, const Gen3Battler& from) {
  // The user's own bonds are checked first, so they hold it even when the other battler has
  // fainted.
  if (user.expTrapped || user.expTrappedBy || user.expTrapTurns.value_or(0) > 0 || user.expIngrain) return false;
  if (from.fainted || hp(from) <= 0) return true;
  // Two holders of SHADOW_TAG do not hold each other, ARENA_TRAP misses Flying types and holders
  // of LEVITATE, and MAGNET_PULL catches only Steel types.
  switch (abilityOf(from)) {
    case SHADOW_TAG:
      return abilityOf(user) == SHADOW_TAG;
    case ARENA_TRAP:
      return abilityOf(user) == LEVITATE || user.is(FLYING);
    case MAGNET_PULL:
      return !user.is(STEEL);
    default:
      return true;
  }
}

std::array<int, AiHistory::MOVES> aiUsedMoves(const Gen3BattleState& st, int position) {
  const Gen3Battler* who = st.at(position);
  if (!st.aiHistory || !who) return {};
  // Positions share this memory in pairs: 0 and 1 use the first list, 2 and 3 the second. A change
  // of creature does not clear it.
  if (BattleProfile::rulesOf(st).aiMoveHistory == "dunlow_position") return st.aiHistory->positionMoves[size_t(position / 2)];
  const AiHistory::Row& row = st.aiHistory->usedMoves[size_t(position)];
  // Notes belong to one creature. After a switch the row still names the old one, so the
  // newcomer's moves are unknown until aiRecordLastUsedMove resets the row.
  if (row.dez != who->dez) return {};
  return {row.moves[0], row.moves[1], row.moves[2], row.moves[3]};
}

void aiRecordLastUsedMove(Gen3BattleState& st, int position) {
  const Gen3Battler* who = st.at(position);
  if (!who) return;
  if (!st.aiHistory) st.aiHistory = std::make_shared<AiHistory>();
  const int move = who->lastMoveId.value_or(0);
  if (BattleProfile::rulesOf(st).aiMoveHistory == "dunlow_position") {
    auto& all = st.aiHistory->positionMoves[size_t(position / 2)];
    // Repeats are not looked for: using move 33 twice fills two slots. Once all slots are filled,
    // nothing more is noted.
    if (const auto free = std::ranges::find(all, 0); free != all.end()) *free = move;
    return;
  }
  AiHistory::Row& row = st.aiHistory->usedMoves[size_t(position)];
  if (row.dez != who->dez) row = {.dez = who->dez};
  for (int& known : row.moves) {
    // Stops at the first slot that is empty or already holds the move, so no move is listed twice.
    // With 33, 45, 0, 0 noted, 45 changes nothing and 52 goes into the third slot. When all slots
    // hold other moves, the new one is dropped.
    if (known && known != move) continue;
    known = move;
    return;
  }
}

}  // namespace gen3
