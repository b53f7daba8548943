/*
 * Answers questions about the whole stack by turning screens into Framing values and searching
 * them, mainly from the top down. framingOf hides whether a look comes from a ScreenLook or from a
 * mod's table, and topmost carries out the search for single flags. Nothing is cached, so an
 * answer holds only until the stack or a screen changes.
 */
#include "gen1/game/stack_queries.hpp"

namespace gen1 {

// A mod's own screen gives the same names as plain fields.
static Framing framingOfMod(const Table& fields) {
  Framing made;
  auto flag = [&](const char* name) { return fields.get(name).truthy(); };
  made.bgMode = fields.get("bgMode").text();
  made.worldDim = float(std::clamp(fields.get("BG_WORLD_DIM").number(0.55), 0.0, 1.0));
  made.extendedWorldHUD = flag("extendedWorldHUD");
  made.extendedHUD = flag("extendedHUD");
  made.wantsFillScale = flag("wantsFillScale");
  made.isWideBattleLayout = flag("isWideBattleLayout");
  // Without a table the size keeps Framing's default. Each side is limited on its own: 400 by 100
  // becomes 304 by 100.
  if (Value size = fields.get("uiSize"); size.isTable()) {
    made.uiWidth = std::clamp(size[1].whole(), 0, 304);
    made.uiHeight = std::clamp(size[2].whole(), 0, 160);
  }
  made.letterboxWhite = flag("letterboxWhite");
  made.holdsUIAnchors = flag("holdsUIAnchors");
  made.uiShiftRight = flag("uiShiftRight");
  return made;
}

// A ScreenLook wins: extra fields are read only for a screen without one, and a screen with
// neither gets a default Framing.
Framing StackQueries::framingOf(const core::ScreenState& state) {
  if (auto* look = dynamic_cast<const ScreenLook*>(&state)) return look->framing();
  return state.extraFields ? framingOfMod(*state.extraFields) : Framing();
}

template <class F>
static const core::ScreenState* topmost(const std::vector<Ref<core::ScreenState>>& states, F matches) {
  // The test comes before the decrement of the unsigned index, so index 0 is still visited and an
  // empty stack ends at once.
  for (size_t i = states.size(); i-- > 0;)
    if (matches(*states[i])) return states[i].get();
  return nullptr;
}

template <bool Framing::*Flag>
static const core::ScreenState* topmostWith(const std::vector<Ref<core::ScreenState>>& states) {
  return topmost(states, [](const core::ScreenState& state) { return StackQueries::framingOf(state).*Flag; });
}

std::optional<float> StackQueries::worldBgBattleDim() const {
  auto* battle = topmost(states, [](const core::ScreenState& state) { return framingOf(state).bgMode == "world"; });
  if (!battle) return {};
  Framing framing = framingOf(*battle);
  return framing.extendedWorldHUD ? 0 : framing.worldDim;
}

bool StackQueries::extendedWorldHUD() const { return topmostWith<&Framing::extendedWorldHUD>(states); }
bool StackQueries::fillScale() const { return topmostWith<&Framing::wantsFillScale>(states); }
const core::ScreenState* StackQueries::wideBattle() const { return topmostWith<&Framing::isWideBattleLayout>(states); }
bool StackQueries::uiAnchorsHeld() const { return topmostWith<&Framing::holdsUIAnchors>(states); }

bool StackQueries::uiShiftRight(size_t from) const {
  for (size_t i = from; i < states.size(); ++i)
    if (framingOf(*states[i]).uiShiftRight) return true;
  return false;
}

render::Surround StackQueries::surround() const {
  for (size_t i = states.size(); i-- > 0;) {
    Framing framing = framingOf(*states[i]);
    // The highest screen with a mode or letterboxWhite decides; an empty mode passes the question
    // to the screen below.
    if (framing.letterboxWhite || framing.bgMode == "white") return render::Surround::Paper;
    if (!framing.bgMode.empty()) return framing.bgMode == "world" ? render::Surround::World : render::Surround::Black;
  }
  return render::Surround::Black;
}

// With an opaque map at 0, a see-through world battle at 1 and an opaque menu at 2, visibleBase 2
// finds the battle at 1, then steps down to 0, because whatever shows through the battle has to be
// drawn first.
size_t StackQueries::drawBase(size_t visibleBase) const {
  for (size_t i = std::min(visibleBase, states.size()); i-- > 0;) {
    Framing framing = framingOf(*states[i]);
    if (framing.bgMode != "world" && !framing.isWideBattleLayout) continue;
    while (i > 0 && !states[i]->isOpaque) --i;
    return i;
  }
  return visibleBase;
}

std::string_view StackQueries::speedCategory() const {
  for (size_t i = states.size(); i-- > 0;) {
    // A screen with none of the three flags is passed over, so one above a battle leaves "battle"
    // in force.
    if (states[i]->isMenu) return "menu";
    if (states[i]->isBattle) return "battle";
    if (states[i]->isOverworld) return "overworld";
  }
  return "menu";
}

bool StackQueries::fixedSpeed() const {
  return topmost(states, [](const core::ScreenState& state) { return state.isFixedSpeed || state.isMinigame; });
}

bool uiCanvasTransparent(bool worldBelow, bool worldDrawn, const core::ScreenState* wideBattle) {
  return worldBelow || (worldDrawn && wideBattle && StackQueries::framingOf(*wideBattle).extendedHUD);
}

bool dynamicUI(const Table& save) { return save.get("options")["uiLayout"] == "dynamic"; }

}  // namespace gen1
