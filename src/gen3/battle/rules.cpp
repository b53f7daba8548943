/*
 * Answers three questions for the battle code: which weather counts, whether a hit is critical,
 * and how long a trap holds. Weather is parsed from the state's text at each call, then dropped if
 * a present battler has a cancelling ability. A critical hit goes from battler and move to a
 * stage, from there to a chance, and last to a draw from the caller's random source.
 */
#include "gen3/battle/rules.hpp"

#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/advice.hpp"
#include "gen3/battle/effect_ids.hpp"
#include "gen3/battle/kinds.hpp"

namespace gen3 {

Weather weatherKind(std::string_view name) {
  static constexpr std::pair<std::string_view, Weather> NAMES[] = {
      {"SUN", Weather::Sun},    {"SUNNY", Weather::Sun},     {"HARSH_SUN", Weather::Sun}, {"RAIN", Weather::Rain},
      {"RAINY", Weather::Rain}, {"DOWNPOUR", Weather::Rain}, {"SAND", Weather::Sand},     {"SANDSTORM", Weather::Sand},
      {"HAIL", Weather::Hail},  {"SNOWY", Weather::Hail}};
  if (name.empty()) return Weather::None;
  // The known names are in capitals and the given one is folded to match, so "rain" finds RAIN.
  // Unknown text falls through to None.
  for (const auto& [known, kind] : NAMES)
    if (std::ranges::equal(known, name, [](char a, char b) { return a == (b >= 'a' && b <= 'z' ? b - 'a' + 'A' : b); })) return kind;
  return Weather::None;
}

Weather effectiveWeather(const Adapter& adapter) {
  const Weather kind = weatherKind(adapter.st.weather);
  if (kind == Weather::None) return kind;
  for (int position = 0; position < 4; ++position)
    if (adapter.st.isPresent(position)) {
      const int ability = adapter.abilityOf(*adapter.st.at(position));
      if (ability == CLOUD_NINE || ability == AIR_LOCK) return Weather::None;
    }
  return kind;
}

int Critical::stage(const Gen3Battler& who, const MoveRow& move, std::optional<bool> highCrit) {
  struct Lens {
    int item, species, stages;
  };
  static constexpr Lens LENSES[] = {{198, 0, 1}, {222, 113, 2}, {225, 83, 2}};
  static constexpr int HIGH[] = {Effect::HIGH_CRITICAL, Effect::SKY_ATTACK, Effect::BLAZE_KICK, Effect::POISON_TAIL};
  int stage = who.focusEnergy || who.expFocusEnergy ? 2 : 0;
  if (highCrit.value_or(std::ranges::find(HIGH, move.effect) != std::end(HIGH))) ++stage;
  for (const Lens& lens : LENSES)
    if (who.item == lens.item && (!lens.species || who.species == lens.species)) stage += lens.stages;
  // Focus (2), a critical move (1) and a species with its own item (2) would give 5; the cap keeps
  // the result a valid index into the five chances of `roll`.
  return std::min(stage, 4);
}

bool Critical::roll(const Gen3Battler& who, const MoveRow& move, std::optional<bool> highCrit, Random& random, const Gen3BattleState& st) {
  static constexpr int CHANCE[] = {16, 8, 4, 3, 2};
  // This exit and the next come before the draw, so they leave the random sequence untouched.
  if (advice::active(st) && !advice::given(st, advice::INFLICT_DMG)) return false;
  if (noCrit(st)) return false;
  const bool lucky = random.draw(0, CHANCE[stage(who, move, highCrit)] - 1) == 0;
  return lucky && !st.kivdude;  // a television lesson draws, but never has a critical hit
}

int rollTrapTurns(Random& random) { return random.draw(0, 3) % 4 + 3; }

}  // namespace gen3
