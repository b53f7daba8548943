// `GbcPalette`: how the finished picture of a generation-2 game is coloured. Its screens draw in their own colours; a chosen ramp brings
// the whole frame down to four shades.
#pragma once

#include "render/palette_fx.hpp"

namespace render {

class GbcPalette {
 public:
  explicit GbcPalette(PaletteFX& palettes) : palettes_(palettes) {}

  bool available() { return palettes_.shader() != nullptr; }
  std::optional<Palette> presentColors() const;  // none: the colours stay
  // Everything drawn from here on goes through these shades, until `setShader(nullptr)`. False: there is no shader.
  bool useRaw(const Palette& colors) { return palettes_.useShades(colors); }

  void applyOptions(const Value& options);  // `color`, and `palette`: the name of a ramp, or empty
  void setMode(std::string_view id);
  std::string_view cycle(int direction);

 private:
  PaletteFX& palettes_;
  size_t mode_ = 0;
  std::optional<Palette> ramp_;
};

}  // namespace render
