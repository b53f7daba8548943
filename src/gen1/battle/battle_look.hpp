// What a battle asks of the frame around it, and which of its parts are shown: both follow from the player's options and from mods. Read
// anew on every call, since an option may change while the battle runs.
#pragma once

#include "gen1/battle/battle_state.hpp"

namespace gen1 {

struct BattleLayout {
  explicit BattleLayout(const Table& options);

  bool wide = false;                  // 304 × 144, else the handheld's own 160 × 144
  bool fill = false;                  // scaled to the largest size that fits, not only by whole factors
  bool extendedHUD = false;           // status boxes and text area lie at the window's edges
  std::string_view bgMode = "white";  // around the battle: "white", "black", "world"
  bool extendedWorldHUD() const { return extendedHUD && bgMode == "world"; }
};

bool statusHUDVisible(BattleState& b);
bool caughtMarkerVisible(BattleState& b);  // beside a wild creature whose kind the player owns; only where a mod wants it
std::optional<double> catchChance(BattleState& b, std::string_view ball, std::optional<int> rate = {});  // percent; none: unknown

// A mod that hides a battle's lower boxes also hides the text and choice boxes above it. `queryState` false: mods are asked about the
// battle only, not about `state` itself.
bool bottomVisible(events::Runtime& runtime, const core::StateStack& stack, const core::ScreenState& state, bool queryState);

}  // namespace gen1
