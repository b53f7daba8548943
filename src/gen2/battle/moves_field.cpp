// Moves with a lasting effect on the field, on a side, or on a creature.
#include "core/ids/gen2_moves.hpp"
#include "gen2/battle/move_effects.hpp"

namespace gen2 {

static constexpr int SCREEN_TURNS = 5;

static void splash(const MoveUse& m) { say(m.b, "But nothing\nhappened."); }

// Only a sandstorm fails when it is already blowing. Rain or sun used again starts its count of
// turns anew.
static void weather(const MoveUse& m) {
  std::string_view made = Effects::weatherOf(m.def["effect"].text());
  if (made == "sandstorm" && m.b.weather == made) return m.fail();
  m.b.weather = made;
  m.b.weatherTurns = Effects::WEATHER_TURNS;
  emit(m.b, "weather", {}, m.b.game.strings(Effects::weatherStartText(made)))->weather = made;
}

static void perishSong(const MoveUse& m) {
  Volatile &own = volatileOf(m.user), &other = volatileOf(m.target);
  // Fails only if both creatures are already counting down. If just one is, its count goes on
  // unchanged and the other starts from the full number.
  if (own.perish && other.perish) return m.fail();
  for (Volatile* v : {&own, &other})
    if (!v->perish) v->perish = Effects::PERISH_TURNS;
  say(m.b, "Both KIVVET will\nfaint in 3 turns!");
}

// `turns` refers to the counter of the user's side, so the three screens share this code. No value
// and 0 both mean that no screen is up; a running one is not renewed.
static void layScreen(const MoveUse& m, std::optional<int>& turns, std::string_view line) {
  if (turns.value_or(0) > 0) return m.fail();
  turns = SCREEN_TURNS;
  say(m.b, line, m.userName());
}
static void lightScreen(const MoveUse& m) { layScreen(m, m.b.screensOf(m.user).lightScreen, "%s's SPCL.DEF rose!"); }
static void reflect(const MoveUse& m) { layScreen(m, m.b.screensOf(m.user).reflect, "%s's DEFENSE rose!"); }
static void safeguard(const MoveUse& m) { layScreen(m, m.b.screensOf(m.user).safeguard, "%s's covered by a veil!"); }

static void spikes(const MoveUse& m) {
  // The flag belongs to the target's side, not to the creature, and there is one layer: a second
  // use fails.
  bool& lie = m.b.spikes->of(m.b.sideOf(m.target));
  if (lie) return m.fail();
  lie = true;
  say(m.b, "Spikes were scattered all around!");
}

static void mist(const MoveUse& m) {
  Volatile& v = volatileOf(m.user);
  if (v.mist.value_or(false)) return m.fail();
  v.mist = true;
  say(m.b, "%s's\nshrouded in MIST!", m.userName());
}

static void leechSeed(const MoveUse& m) {
  Volatile& v = volatileOf(m.target);
  // Rolled once and first, because the message depends on it: a Grass type is reported as
  // unaffected only if the move would have hit, while a miss, a substitute and an earlier seed all
  // count as evaded.
  bool missed = m.misses();
  if (!missed && lists(battlerTypes(m.b, m.target), types::GRASS)) return m.failWith("It doesn't affect\n%s!", m.targetName());
  if (missed || behindSubstitute(m.target) || v.leechSeed.value_or(false)) return m.failWith("%s evaded the attack!", m.targetName());
  v.leechSeed = true;
  say(m.b, "%s was seeded!", m.targetName());
}

static void meanLook(const MoveUse& m) {
  // The mark is on the user, who does the trapping, so it is the user's own flag that makes a
  // second use fail.
  Volatile& v = volatileOf(m.user);
  if (vanished(m.target) || v.trapsTarget.value_or(false)) return m.fail();
  v.trapsTarget = true;
  say(m.b, "%s can't escape now!", m.targetName());
}

static void attract(const MoveUse& m) {
  Volatile& v = volatileOf(m.target);
  // Both genders must be known and different. The accuracy roll stands first, so unless the hit is
  // sure it is made even where the genders rule the move out.
  if (m.misses() || m.user.gender == "unknown" || m.target.gender == "unknown" || m.user.gender == m.target.gender || vanished(m.target) ||
      v.attract.value_or(false))
    return m.fail();
  v.attract = true;
  say(m.b, "%s\nfell in love!", m.targetName());
}

static constexpr MoveRow FIELD_MOVES[] = {
    {effects::EFFECT_SPLASH, splash},
    {effects::EFFECT_RAIN_DANCE, weather},
    {effects::EFFECT_SUNNY_DAY, weather},
    {effects::EFFECT_SANDSTORM, weather},
    {effects::EFFECT_PERISH_SONG, perishSong},
    {effects::EFFECT_SPIKES, spikes},
    {effects::EFFECT_LIGHT_SCREEN, lightScreen},
    {effects::EFFECT_REFLECT, reflect},
    {effects::EFFECT_SAFEGUARD, safeguard},
    {effects::EFFECT_MIST, mist},
    {effects::EFFECT_LEECH_SEED, leechSeed},
    {effects::EFFECT_MEAN_LOOK, meanLook},
    {effects::EFFECT_ATTRACT, attract},
};
std::span<const MoveRow> fieldMoves() { return FIELD_MOVES; }

}  // namespace gen2
