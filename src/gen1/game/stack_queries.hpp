// What the whole stack of screens says about the frame and the speed. A battle opens menus and boxes above it, which must not change
// its surface for the frames they are open: so nobody asks only the top.
#pragma once

#include "core/state_stack.hpp"
#include "gen1/session/screen_look.hpp"
#include "render/letterbox.hpp"

namespace gen1 {

struct StackQueries {
  explicit StackQueries(const core::StateStack& stack) : states(stack.states) {}
  const std::vector<Ref<core::ScreenState>>& states;

  static Framing framingOf(const core::ScreenState& state);

  std::optional<float> worldBgBattleDim() const;  // 0: there is such a battle, and no veil; none: there is none
  bool extendedWorldHUD() const;
  bool fillScale() const;
  const core::ScreenState* wideBattle() const;  // the topmost one, or null
  bool uiAnchorsHeld() const;
  bool uiShiftRight(size_t from) const;
  render::Surround surround() const;
  // From where to draw: as a rule the highest opaque screen, but a menu over a battle with a surround shows that too.
  size_t drawBase(size_t visibleBase) const;

  std::string_view speedCategory() const;  // "menu", "battle", "overworld"
  bool fixedSpeed() const;
};

bool uiCanvasTransparent(bool worldBelow, bool worldDrawn, const core::ScreenState* wideBattle);
bool dynamicUI(const Table& save);  // screens dock to the window's edges

}  // namespace gen1
