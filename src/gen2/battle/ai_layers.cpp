// The general layers of a trainer's choice: each changes the moves' scores, and the lowest score wins.
#include "core/ids/gen2_moves.hpp"
#include "gen2/battle/ai.hpp"

namespace gen2 {
namespace {

using namespace effects;

// Only effects named as a plain stat change are listed. A damaging move with a side effect, such
// as EFFECT_SPEED_DOWN_HIT, is not touched by `setup`.
constexpr std::string_view STAT_UP_EFFECTS[] = {EFFECT_ATTACK_UP,     EFFECT_DEFENSE_UP,  EFFECT_SPEED_UP,    EFFECT_SP_ATK_UP,
                                                EFFECT_SP_DEF_UP,     EFFECT_ACCURACY_UP, EFFECT_EVASION_UP,  EFFECT_ATTACK_UP_2,
                                                EFFECT_DEFENSE_UP_2,  EFFECT_SPEED_UP_2,  EFFECT_SP_ATK_UP_2, EFFECT_SP_DEF_UP_2,
                                                EFFECT_ACCURACY_UP_2, EFFECT_EVASION_UP_2};
constexpr std::string_view STAT_DOWN_EFFECTS[] = {EFFECT_ATTACK_DOWN,     EFFECT_DEFENSE_DOWN,  EFFECT_SPEED_DOWN,    EFFECT_SP_ATK_DOWN,
                                                  EFFECT_SP_DEF_DOWN,     EFFECT_ACCURACY_DOWN, EFFECT_EVASION_DOWN,  EFFECT_ATTACK_DOWN_2,
                                                  EFFECT_DEFENSE_DOWN_2,  EFFECT_SPEED_DOWN_2,  EFFECT_SP_ATK_DOWN_2, EFFECT_SP_DEF_DOWN_2,
                                                  EFFECT_ACCURACY_DOWN_2, EFFECT_EVASION_DOWN_2};
// Effects that take time: a trainer who is nearly beaten avoids them.
constexpr std::string_view STALL_EFFECTS[] = {
    EFFECT_HEAL,       EFFECT_TOXIC,       EFFECT_LEECH_SEED, EFFECT_LIGHT_SCREEN, EFFECT_REFLECT,     EFFECT_SAFEGUARD, EFFECT_MIST,
    EFFECT_SUBSTITUTE, EFFECT_PERISH_SONG, EFFECT_MEAN_LOOK,  EFFECT_SPIKES,       EFFECT_ATTRACT,     EFFECT_CONFUSE,   EFFECT_DISABLE,
    EFFECT_ENCORE,     EFFECT_RAIN_DANCE,  EFFECT_SUNNY_DAY,  EFFECT_SANDSTORM,    EFFECT_MORNING_SUN, EFFECT_SYNTHESIS, EFFECT_MOONLIGHT};
// Overlaps with the list above: with both layers on, a move such as one with EFFECT_TOXIC can be
// raised by `opportunist` and again by `cautious`.
constexpr std::string_view RESIDUAL_EFFECTS[] = {EFFECT_TOXIC,        EFFECT_LEECH_SEED, EFFECT_NIGHTMARE, EFFECT_CURSE,  EFFECT_SPIKES,
                                                 EFFECT_PERISH_SONG,  EFFECT_MEAN_LOOK,  EFFECT_ATTRACT,   EFFECT_ENCORE, EFFECT_DISABLE,
                                                 EFFECT_LIGHT_SCREEN, EFFECT_REFLECT,    EFFECT_SAFEGUARD, EFFECT_MIST};

template <size_t N>
bool among(const std::string_view (&set)[N], const Value& effect) {
  return std::find(std::begin(set), std::end(set), effect.text()) != std::end(set);
}

// Without a random source this is 0, which means -2 in `setup` on a first turn and +1 in
// `opportunist` and `cautious`.
int drawBelow(const AiLayerView& view, int n) { return view.random ? view.random->draw(0, n - 1) : 0; }

// Attraction needs two known, different genders and a target that is not attracted yet.
bool cannotFall(const AiSide& one, const AiSide& other) {
  return one.gender == "unknown" || other.gender == "unknown" || one.gender == other.gender || other.attract;
}

// Raises moves that would achieve nothing. The special cases come first and add 10; a plain status
// move against a target that has a status already adds 5, so 20 becomes 25.
int basic(const AiLayerView& view, const Value& move, int score) {
  const AiSide& player = *view.defender;
  const Value effect = move["effect"];
  if (effect == EFFECT_ATTRACT && cannotFall(*view.attacker, player)) return score + Ai::DISMISS;
  if (effect == EFFECT_SWAGGER && player.confused) return score + Ai::DISMISS;
  // Any status lets this pass; it is not limited to sleep.
  if (effect == EFFECT_NIGHTMARE && (!player.status || player.nightmare)) return score + Ai::DISMISS;
  if (!view.status) return score;
  // Confusion is kept apart from the main status, so a poisoned player can still be confused
  // without a penalty, and a confused one poisoned.
  return score + ((*view.status == "confuse" ? player.confused : player.status.has_value()) ? 5 : 0);
}

// Matchups are in tenths, so 10 is neutral. An immune target costs 10, a resisting one 1, and a
// weak one earns -1.
int byType(const AiLayerView& view, const Value& move, int score) {
  if (!view.damaging) return score;
  const int matchup = Ai::matchupOf(view, move);
  return score + (matchup == 0 ? Ai::DISMISS : matchup > 10 ? -1 : matchup < 10 ? 1 : 0);
}

int offensive(const AiLayerView& view, const Value&, int score) { return score + !view.damaging; }

// The strongest move gets -1 and other damaging moves +1, a gap of 2. Moves that tie for the best
// damage share the bonus, and moves without power stay as they are.
int aggressive(const AiLayerView& view, const Value&, int score) {
  if (!view.damaging) return score;
  return score + (view.best > 0 && view.damage == view.best ? -1 : 1);
}

// Adds to the 5 from `basic` when both layers are on: a second poisoning goes from 20 to 25 to 35.
int sameStatus(const AiLayerView& view, const Value&, int score) {
  return score + (view.status && view.status == view.defender->status ? Ai::DISMISS : 0);
}

// Rewards a move whose expected damage is enough to knock the player out. Unknown HP counts as 0,
// so any damage is then enough.
int risky(const AiLayerView& view, const Value&, int score) {
  return score - (view.damage > 0 && view.damage >= view.defender->hp.value_or(0) ? 5 : 0);
}

int setup(const AiLayerView& view, const Value& move, int score) {
  const bool up = among(STAT_UP_EFFECTS, move["effect"]);
  if (!up && !among(STAT_DOWN_EFFECTS, move["effect"])) return score;
  // Raising own stats looks at the trainer's turns, lowering the player's at the player's turns.
  // On the first turn a coin decides between -2 and +2; later it is +2 without a draw.
  const int turns = up ? view.context->enemyTurns : view.context->playerTurns;
  return score + (turns > 0 || drawBelow(view, 2) == 1 ? 2 : -2);
}

int opportunist(const AiLayerView& view, const Value& move, int score) {
  const auto &hp = view.context->enemyHp, &most = view.context->enemyMaxHp;
  // Above half HP nothing changes. With a maximum of 100, 51 is left alone, 50 down to 26 is a
  // coin toss for +1, and 25 or less gets +1 without a draw.
  if (!among(STALL_EFFECTS, move["effect"]) || !hp || !most || *hp * 2 > *most) return score;
  return score + (*hp * 4 <= *most || drawBelow(view, 2) == 0);
}

int cautious(const AiLayerView& view, const Value& move, int score) {
  // The first turn is free of the penalty and of the draw. After it, 90 of 100 rolls add 1.
  if (!among(RESIDUAL_EFFECTS, move["effect"]) || view.context->enemyTurns == 0) return score;
  return score + (drawBelow(view, 100) < 90);
}

// Their order decides which random numbers each of them draws.
constexpr Ai::LayerRow LAYERS[] = {
    {"BASIC", Ai::BASIC, basic},
    {"TYPES", Ai::TYPES, byType},
    {"OFFENSIVE", Ai::OFFENSIVE, offensive},
    {"AGGRESSIVE", Ai::AGGRESSIVE, aggressive},
    {"STATUS", Ai::STATUS, sameStatus},
    {"RISKY", Ai::RISKY, risky},
    {"SETUP", Ai::SETUP, setup},
    {"OPPORTUNIST", Ai::OPPORTUNIST, opportunist},
    {"CAUTIOUS", Ai::CAUTIOUS, cautious},
    {"SMART", Ai::SMART, Ai::smart},
};

}  // namespace

// The array is static, so the span stays valid. The rows are not in the order of the flag bits:
// SETUP is 0x002 but runs after RISKY, 0x200.
std::span<const Ai::LayerRow> Ai::layers() { return LAYERS; }

}  // namespace gen2
