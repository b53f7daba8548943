// `TouchArt`: the pictures of the built-in pad, and the texture it is drawn from: everything at the size it has on the screen, in one
// texture.
#pragma once

#include <array>

#include "host/graphics.hpp"
#include "touch/touch_controls_config.hpp"

namespace host {
class Files;
}

namespace touch {

class TouchArt {
 public:
  // The files come first; shapes that lie behind controls follow.
  enum Piece : uint8_t {
    PAD,
    UP,
    DOWN,
    LEFT,
    RIGHT,
    A,
    B,
    START_SIGN,
    SELECT_SIGN,
    L,
    R,
    PAD_DISC,
    FACE_DISC,
    SMALL_DISC,
    PLATE,
    DOT,
    PIECES
  };
  static constexpr size_t PICTURES = PAD_DISC;

  bool load(host::Files& files);  // all pictures or none; true: they are loaded
  void drop() {
    pictures_ = {};
    sheet_ = nullptr;
  }
  bool loaded() const { return pictures_[0].width() > 0; }

  void fit(host::Graphics& graphics, const PadLayout& layout, float density);  // px per unit. Cheap while nothing changed
  void draw(host::Graphics& graphics, Piece piece, double cx, double cy, host::Color color) const;

 private:
  struct Part {
    host::Quad quad;
    float width = 0, height = 0;  // units
  };
  std::array<host::ImageData, PICTURES> pictures_;
  std::array<Part, PIECES> parts_;
  Ref<host::Image> sheet_;
  double padWidth_ = 0;  // the pad's width that the sheet was made for: all other sizes follow it
  float density_ = 1;
};

}  // namespace touch
