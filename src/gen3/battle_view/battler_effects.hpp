// `PictureEffects`: colour effects on the pictures of a battle. Each call applies to what is drawn next; false: it changes nothing or is
// not available, and the picture is drawn as it is.
#pragma once

#include "gen3/battle_view/anim_records.hpp"

namespace gen3 {

class PictureEffects {
 public:
  explicit PictureEffects(host::Graphics* graphics);

  bool blend(const Blend& blend);  // in the handheld's steps, over the draw colour
  bool affine(const PalAffine& change);
  bool gray(float share);
  bool mosaic(int level, const host::Surface& picture);  // blocks of `level` + 1 pixels
  void clear();

  // Colours that lie over a picture where it is opaque: a layer of 256 × 256 that repeats, fixed to the screen.
  struct Mask {
    Ref<host::Image> layer;
    float x = 0, y = 0, w = 0, h = 0;  // where the picture lies
    int scrollX = 0, scrollY = 0;
    bool mirrored = false, black = false;
    float share = 1;
  };
  bool mask(const Mask& mask);
  // Blends the pixels that have one of the two colours in `keys`.
  bool glow(const Blend& blend, const std::array<Rgb, 2>& keys);

 private:
  bool install(const Ref<host::Shader>& shader);
  bool change(const PalAffine& change, float gray, float block, float w, float h);

  host::Graphics* graphics_;
  Ref<host::Shader> blend_, change_, mask_, glow_;  // null: the device has none
};

constexpr Rgb fractions(uint16_t color) { return {float(color & 31) / 31, float(color >> 5 & 31) / 31, float(color >> 10 & 31) / 31}; }

}  // namespace gen3
