// `AnimPainter`: the picture of an animation. Reads what steps have written and changes none of it; a frame may be drawn twice, or never.
#pragma once

#include "gen3/battle_view/anim_machine.hpp"

namespace gen3 {

class AnimPainter {
 public:
  explicit AnimPainter(host::Graphics& graphics);

  // A frame: `begin`, then the bands from the back, with the battlers' pictures between them.
  void begin(AnimVm& vm);
  void band(size_t k);  // band 0 begins with the animation's background

  struct GroundLook {
    double x = 0, y = 0;  // this px of it lies in the corner of `window`
    host::Rect window{0, 0, 240, 160};
    std::optional<Blend> blend;
    std::optional<Share> share;
  };
  bool ground(const Value& key, AnimPalette& colors, const GroundLook& look);  // false: there is nothing to draw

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
  void tiles(const AnimSprite& sprite, const AnimPicture& sheet, const host::Placement& at, float x, float y);

  Ref<host::Shader> palette_;
  std::array<float, 64> sent_{};
  struct Drawn {
    float z;
    size_t slot;
  };
  std::vector<Drawn> order_;
  std::vector<Drawn> tasks_;
};

}  // namespace gen3
