// `Watch`: whether the program runs on a smartwatch, its settings there, and where the round screen lies in the window. It needs no other
// module of the game, since pacing and platform ask it before there is one.
#pragma once

#include <optional>
#include <string>

#include "core/frame_window.hpp"

namespace host {
class Clock;
class Files;
class System;
}  // namespace host

namespace touch {

struct WatchConfig {              // read anew at every use. Distances are parts of the face's radius, times are seconds
  double swipe = 0.12;            // a finger that travels this far makes a swipe
  double joystickMax = 0.25;      // the middle of the stick trails at most this far behind a walking finger
  double turn = 0.06;             // a stroke of this length turns the walk at once
  double tapBand = 0.45;          // half height of the band of A and B; above and below it lie the caps
  double shoulderX = 0.30;        // in the upper cap, L and R begin this far from the middle
  double tapHold = 0.06;          // how long a tap holds its button
  double minHold = 0.14;          // shortest hold of a direction: long enough for a step, not only a turn
  double twoFingerWindow = 0.35;  // the second finger must follow within this time
  double wheelTouchGuard = 0.4;   // the crown is ignored for so long after a touch
  double twoTapGap = 0.6, threeTapGap = 0.6;
  double menuHold = 0.6;  // two still fingers open the drawer
  int voxelLevel = 2;     // level of the diorama's camera when it is switched on: 1 low, 3 high
  bool alwaysRun = false;
  bool circle = true;             // the picture is inscribed in the circle; false: whole px per px as anywhere
  double circleMargin = 1.05;     // above 1 the picture's corners, plain borders, are cut off a little
  bool clampToDisplay = true;     // only the part of the window that the display really shows counts
  double worldView = 200;         // handheld px across the screen, outdoors
  bool ambient = true;            // a full picture shines on the rim; false: the rim stays black
  double ambientDim = 0.55;       // its brightness
  double idleSleep = 60;          // without input for so long, the display may sleep
  double hintSeconds = 7;         // the controls are explained on the first picture
  std::string language = "auto";  // "auto": the device's
  bool debugOverlay = false;
};

class Watch {
 public:
  Watch(host::System& system, host::Files& files, host::Clock& clock, core::FrameWindow& window);

  bool active;  // decided once, at the start
  WatchConfig config;

  struct Viewport {  // px: where the surface of the game lies on the display, its size, and the display's
    int sx = 0, sy = 0, sw = 0, sh = 0, dw = 0, dh = 0;
    bool operator==(const Viewport&) const = default;
  };
  std::optional<Viewport> hostViewport();  // as the program around this one writes it; the last valid one stays

  struct Face {
    float x = 0, y = 0, radius = 1;
  };
  host::Rect screenRect(double width, double height);  // the square that counts as the screen; units
  host::Rect screenRect();
  Face face();
  host::Rect inscribed();  // the part of it that pages with corners can use
  double density();        // px per unit

  int worldScale(double columns, double rows) const;  // px of a round display → px per handheld px outdoors
  // The same for a picture in the circle; none: the caller's usual rule.
  std::optional<double> uiScale(double columns, double rows, int uiWidth, int uiHeight) const;

 private:
  std::pair<double, double> windowSize();

  host::Clock& clock_;
  core::FrameWindow& window_;
  const std::string viewportFile_;
  std::optional<Viewport> viewport_;
  std::optional<double> viewportRead_;  // when the file was last read
};

}  // namespace touch
