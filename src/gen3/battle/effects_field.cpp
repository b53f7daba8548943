// Moves that affect a whole side or the whole field: screens, spikes, weather.
#include "gen3/battle/effect_steps.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/rules.hpp"

namespace gen3::effects {

// The count a screen starts with and the duration passed to setWeather.
constexpr int TURNS = 5;  // for screens and weather alike

void screen(MoveUse& use) {
  struct Row {
    int effect;
    // Points to the member of BattleSide that counts the turns, so one function can serve all four
    // screens.
    std::optional<int> BattleSide::*turns;
    std::string_view line, forTwo;
  };
  static constexpr Row ROWS[] = {
      {Effect::REFLECT, &BattleSide::expReflectTurns, "STRINGID_KVVTRAISEDDEF", "STRINGID_KVVTRAISEDDEFALITTLE"},
      {Effect::LIGHT_SCREEN, &BattleSide::expLightScreenTurns, "STRINGID_KVVTRAISEDSPDEF", "STRINGID_KVVTRAISEDSPDEFALITTLE"},
      {Effect::SAFEGUARD, &BattleSide::expSafeguardTurns, "STRINGID_KVVTCOVEREDBYVEIL", {}},
      {Effect::MIST, &BattleSide::expMistTurns, "STRINGID_KVVTSHROUDEDINMIST", {}}};
  // The result is used without a test, so each effect sent here must have a row above.
  const Row& row = *std::ranges::find(ROWS, use.effect, &Row::effect);
  std::optional<int>& turns = use.adapter.ownSide(*use.user).*row.turns;
  // A screen that is still up makes the move fail and keeps its remaining turns; an unset counter
  // is taken as 0.
  if (turns.value_or(0) > 0) return moveFails(use);
  turns = TURNS;
  use.attackAnimation();
  // The second line is for two battlers present on the user's side in a double battle; rows that
  // leave it empty use the first line even then.
  const bool two = use.st.isDouble && countPresentOnSide(use.st, use.user->side) == 2;
  use.adapter.sayText(two && !row.forTwo.empty() ? row.forTwo : row.line, {.atk = *use.user, .currentMove = use.mnum});
}

void spikes(MoveUse& use) {
  constexpr int MOST = 3;
  BattleSide& side = use.adapter.foeSide(*use.user);
  const int layers = spikeLayers(side);
  // Layers go from 0 to 3, so three uses succeed and a fourth fails without changing the side.
  if (layers >= MOST) return moveFails(use);
  setSpikes(side, layers + 1);
  use.attackAnimation();
  use.adapter.sayText("STRINGID_SPIKESSCATTERED", {.def = *use.target});
}

void weather(MoveUse& use) {
  struct Row {
    int effect;
    std::string_view kind, line;
  };
  static constexpr Row ROWS[] = {{Effect::SUNNY_DAY, "SUNNY", "STRINGID_SUNLIGHTGOTBRIGHT"},
                                 {Effect::RAIN_DANCE, "RAINY", "STRINGID_STARTEDTORAIN"},
                                 {Effect::SANDSTORM, "SANDSTORM", "STRINGID_SANDSTORMBREWED"},
                                 {Effect::HAIL, "HAIL", "STRINGID_STARTEDHAIL"}};
  const Row& row = *std::ranges::find(ROWS, use.effect, &Row::effect);
  // Both sides go through weatherKind, so the kinds are compared and not the texts. The same
  // weather can't be renewed while it lasts.
  if (weatherKind(use.st.weather) == weatherKind(row.kind)) return moveFails(use);
  use.adapter.setWeather(row.kind, TURNS);
  use.attackAnimation();
  use.adapter.sayText(row.line);
}

}  // namespace gen3::effects
