// `AnimPainter`: draws an animation from what the logic has written, and changes none of it: a frame may be drawn twice, or never.
#pragma once

#include "gen3/battle_view/anim_machine.hpp"

namespace gen3 {

class AnimPainter {
 public:
  explicit AnimPainter(host::Graphics& graphics);

  // A frame: `begin`, then the bands from the back, with the battlers' pictures between them.
  void begin(AnimVm& vm);
  void band(size_t k);  // band 0 begins with the animation's background

  struct BackgroundLook {
    double x = 0, y = 0;  // the pixel of it that lies in the top left corner of `window`
    host::Rect window{0, 0, 240, 160};
    std::optional<Blend> blend;
    std::optional<BlendWeights> share;
  };
  bool background(const Value& key, AnimPalette& colors, const BackgroundLook& look);  // false: there is nothing to draw

  // A battler's picture as it is shown at the moment, and how many px lower it lies than routines assume. Set by the code that draws
  // battlers.
  struct Battler {
    Ref<host::Image> picture;
    float down = 0;
  };
  std::function<Battler(int position, int whose)> battler;  // `whose`: another battler, whose picture is drawn there; `NOBODY`: its own
  // Draws a battler's picture row by row: line 0 to 159 of the screen shows the row that would normally lie at line `y`, moved aside by
  // `x`.
  struct Rows {
    std::function<std::optional<AnimPlaces::Point>(int line)> of;
    std::optional<BlendWeights> share;
    std::optional<PalAffine> colors;  // absent: the battler's own
    int left = 0, right = 240;
  };
  void rows(int position, const Rows& look);

  host::Graphics& graphics;
  AnimVm* vm = nullptr;

 private:
  struct Coloring {
    std::optional<Blend> blend;
    std::optional<PalAffine> affine;
    bool gray = false, opaque = false;
  };
  void color(const AnimColors& colors, const Coloring& how);
  void sprite(const AnimSprite& sprite);
  void veil();
  void tiles(const AnimSprite& sprite, const AnimPicture& sheet, const host::Placement& at, float x, float y);

  void tint(const PalAffine& colors, const std::optional<Blend>& blend, bool gray);

  Ref<host::Shader> palette_, tint_;
  std::array<float, 64> sentPalette_{};
  struct Drawn {
    float z;
    size_t slot;
  };
  std::vector<Drawn> order_;
  std::vector<Drawn> tasks_;
  std::vector<size_t> holes_;  // slots of the sprites that cut into the veil
  Ref<host::Canvas> veil_;     // made when a sprite first cuts into it
};

}  // namespace gen3
