// `ScreenPosition`: where in the window the game's picture may lie: clear of notches and bars, and as high as the player wants it.
#pragma once

#include "core/frame_window.hpp"
#include "core/option_values.hpp"

namespace display {

class SafeArea {
 public:
  using Localise = std::function<host::Rect(host::Rect)>;
  explicit SafeArea(core::FrameWindow& window) : window_(window) {}
  void setLocalise(Localise localise) { localise_ = std::move(localise); }  // window units → the game viewport's own

  host::Rect windowRect();  // units; never empty, never outside the window
  host::Rect rect() { return localise_ ? localise_(windowRect()) : windowRect(); }

 private:
  core::FrameWindow& window_;
  Localise localise_;
};

class ScreenPosition {
 public:
  static constexpr std::array<std::string_view, 3> MODES = {"center", "upper", "top"};
  using Skin = std::function<bool(float width, float height)>;  // a touch skin places the picture in such a window

  ScreenPosition(core::FrameWindow& window, SafeArea& area) : window_(window), area_(area) {}
  void setSkin(Skin skin) { skin_ = std::move(skin); }
  using Covered = std::function<bool(const host::Rect& part)>;  // a control for fingers lies on that part of the window
  void setCovered(Covered covered) { covered_ = std::move(covered); }

  static std::string_view normalize(const Value& mode) { return core::chosen(MODES, mode, MODES[0]); }
  std::string_view label(const Value& mode);
  std::string_view cycle(const Value& mode, int direction = 1);

  std::string_view mode() const { return mode_; }
  void setMode(const Value& mode) { mode_ = normalize(mode); }
  void applyOptions(const Value& options) { setMode(options["screenPos"]); }

  float safeTop() { return std::max(area_.rect().y, 0.0f); }
  bool skinActive(float width, float height) { return skin_ && skin_(width, height); }
  bool skinActive();  // whether the skin is active in the current window
  bool covered(const host::Rect& part) const { return covered_ && covered_(part); }
  // How far content rises from the middle of its view, in the caller's units.
  double lift(double viewHeight, double contentHeight, double safeTop) const;

 private:
  core::FrameWindow& window_;
  SafeArea& area_;
  Skin skin_;
  Covered covered_;
  std::string_view mode_ = MODES[0];
};

}  // namespace display
