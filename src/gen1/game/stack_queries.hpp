// `StackQueries`: what all screens of the stack together say about the frame and the speed. A battle opens menus and boxes above it, which
// must not change its surface while they are open, so the top screen alone never decides.
#pragma once

#include "core/state_stack.hpp"
#include "gen1/session/screen_look.hpp"
#include "render/letterbox.hpp"

namespace gen1 {

struct StackQueries {
  explicit StackQueries(const core::StateStack& stack) : states(stack.states) {}
  const std::vector<Ref<core::ScreenState>>& states;

  static Framing framingOf(const core::ScreenState& state);

  std::optional<float> worldBgBattleDim() const;  // how much the world behind a battle is darkened, 0: not at all; none: no battle shows it
  bool extendedWorldHUD() const;
  bool fillScale() const;
  const core::ScreenState* wideBattle() const;  // the topmost one, or null
  bool uiAnchorsHeld() const;
  bool uiShiftRight(size_t from) const;
  render::Surround surround() const;
  // The first screen to draw: usually the highest opaque one, but under a menu over a battle with a surround that battle as well.
  size_t drawBase(size_t visibleBase) const;

  std::string_view speedCategory() const;  // "menu", "battle", "overworld"
  bool fixedSpeed() const;
};

bool uiCanvasTransparent(bool worldBelow, bool worldDrawn, const core::ScreenState* wideBattle);
bool dynamicUI(const Table& save);  // screens dock to the window's edges

}  // namespace gen1
