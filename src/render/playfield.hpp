// `Playfield`: where in the window a game's picture may lie, and `fit`, which places every picture: for drawing, pointer and HUD alike.
#pragma once

#include <cmath>
#include <vector>

#include "core/frame_window.hpp"
#include "render/render_links.hpp"

namespace display {
struct Display;
}

namespace render {

struct WindowSize {
  float w = 0, h = 0;        // units; 0: no window
  float dpiX = 1, dpiY = 1;  // px per unit
};

struct Fit {
  float sx = 1, sy = 1;    // units per handheld px
  float ox = 0, oy = 0;    // the picture's corner, units
  float vpw = 0, vph = 0;  // its size, units
  float k = 1;             // window px per handheld px
};

class Playfield {
 public:
  explicit Playfield(core::FrameWindow& window, display::Display* display = nullptr) : window_(window), display_(display) { measure(); }
  RenderLinks links;

  void measure();  // the window; once a frame, since some systems take their time to answer
  const WindowSize& window() const { return size_; }
  // A picture of uiW × uiH handheld px in w × h units. `fill`: as large as fits, not only whole px per px.
  Fit fit(float w, float h, int uiW, int uiH, int generation, bool fill = false) const;
  std::optional<int> faithfulScale() const;  // the player wants exactly this, and black around it
  int modeSerial() const;                    // changes with the mode: pictures of the old size must be made anew

  std::optional<SkinRect> cutout(float w, float h) const;  // where a touch skin wants the picture
  host::Rect rect(float w, float h) const;                 // the cutout, else everything; within `push` … `pop` what was entered last
  static int pixelScale(float w, float h, int nativeW, int nativeH, float ratio = 1);
  float ratio() const { return window().dpiY; }
  float snap(float v) const { return std::floor(v * ratio() + 0.5f) / ratio(); }

  // Draws within the playfield, from its corner, until `pop`. `enter` changes only what `rect` answers.
  host::Rect push(host::Graphics* graphics, float w, float h);
  void enter(const host::Rect& rect) { entered_.push_back(rect); }
  void pop(host::Graphics* graphics);

 private:
  core::FrameWindow& window_;
  display::Display* display_;
  WindowSize size_;
  std::vector<host::Rect> entered_;
  std::vector<size_t> frames_;  // how many rectangles were entered at each `push`
};

}  // namespace render
