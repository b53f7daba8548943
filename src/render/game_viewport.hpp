// `GameViewport`: the game's rectangle in the window: all of it, unless a mod makes it smaller. Coordinates inside it are units from its
// corner. The shell makes one; the running game opens and closes its pass.
#pragma once

#include "events/runtime.hpp"
#include "render/playfield.hpp"
#include "render/second_screen.hpp"

namespace render {

class GameViewport {
 public:
  GameViewport(Playfield& playfield, events::Runtime& runtime, host::Graphics* graphics)
      : playfield(playfield), runtime(runtime), graphics(graphics) {}

  Playfield& playfield;
  events::Runtime& runtime;
  host::Graphics* const graphics;  // null: nothing is drawn, all else is the same
  Ref<SecondScreen> secondScreen = make<SecondScreen>();

  void begin(int generation);
  void setTarget();  // what the game draws on: the screen, or a canvas when a mod places it
  void finish(const Value& owner);
  bool active() const { return active_; }
  void reset();  // the whole window, without a game; call it before every draw that is not the game's

  std::pair<float, float> dimensions() const;  // units
  std::pair<int, int> pixelDimensions() const;
  std::pair<float, float> fullDimensions() const;  // the whole window; 0×0 without one
  host::Rect localSafeRect(const host::Rect& windowRect) const;

  // Called by the code that composes the frame: where its picture lies, in units of the viewport. From then on `toLocal` finds the handheld
  // px under a point of the window.
  void presented(const host::Rect& picture, int width, int height);
  struct Point {
    float x = 0, y = 0;
    bool inside = false;
  };
  Point toLocal(float x, float y) const;

 private:
  bool active_ = false;
  int generation_ = 0;
  std::optional<host::Rect> placed_;  // where a mod has placed the game
  Ref<host::Canvas> canvas_;          // the game's canvas, of that size
  host::Rect picture_;
  int width_ = 0, height_ = 0;
};

}  // namespace render
