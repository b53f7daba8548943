// `PaletteFX`: colours of the handheld's four greys. Screens draw in greys and say which palette belongs where, as zones; this module knows
// the palettes of the chosen colour mode and the shader that puts them on.
#pragma once

#include "core/caches.hpp"
#include "core/game_version.hpp"
#include "host/graphics.hpp"

namespace render {

struct Rgb {
  uint8_t r = 0, g = 0, b = 0;
  bool operator==(const Rgb&) const = default;
  host::Color color() const { return {float(r) / 255, float(g) / 255, float(b) / 255, 1}; }
};
using Palette = std::array<Rgb, 4>;  // lightest first

std::optional<Palette> paletteOf(const Value& colors);  // four {r, g, b}; none for anything else

// A rectangle of a plane, in its pixels, and the palette that its greys are shown in. Later zones lie over earlier ones.
struct Zone {
  std::optional<Palette> colors;  // none: the colours stay as they were drawn
  host::Rect rect{0, 0, 160, 144};
};
using Zones = std::vector<Zone>;

// As mods see them: a list of {colors = four {r, g, b} or false, x, y, w, h}. Rows that are no zones are left out.
Value valueOf(std::span<const Zone> zones);
Zones zonesOf(const Value& list, float nativeWidth = 160, float nativeHeight = 144);

struct ColorMode {
  std::string_view id;
  bool mono;             // the finished frame is brought down to four greys, then shown in one ramp
  bool usesSpriteObp;    // sprites have a palette of their own
  bool usesGbcPack;      // the program's many palettes, else the cartridge's own few
  bool runsNotSGB;       // animations use the shades of the other hardware
  bool honorsTrueColor;  // coloured art of mods stays as it is
};

struct ObjectPalette {
  Palette colors;
  int group = 0;  // tells recoloured sheets apart in a cache
};

struct TileColors {
  std::array<uint8_t, 256> groups{};  // the palette group of each tile
  std::array<Palette, 8> palettes;    // the palette of each group; the last one is for texts
};

class PaletteFX {
 public:
  static constexpr Palette GRAYS{{{255, 255, 255}, {170, 170, 170}, {85, 85, 85}, {0, 0, 0}}};
  static const std::array<ColorMode, 5> MODES;

  PaletteFX(host::Graphics* graphics, const core::GameVersion& versions, core::Caches& caches);

  const ColorMode& mode() const { return *mode_; }
  void setMode(std::string_view id);
  std::string_view cycleMode();  // the next one; pictures in the old colours are forgotten
  void applyOptions(const Value& options);
  void setRamp(std::optional<Palette> ramp) { forced_ = ramp; }  // for the whole frame, whatever the mode
  // Draw in greys: the finished frame gets its colours in one go.
  bool mono() const { return forced_ || mode_->mono; }
  bool usesVessikCgb() const { return mode_->usesGbcPack && versions_.get() == "vessik"; }

  // Palettes by name ("BLACK", "GREENBAR", "PLAINMON" …; a town's has the id of its map, the rest of the world "ROUTE" and
  // "CAVE") or by creature. `data`: the dataset.
  std::optional<Palette> pal(const Table& data, std::string_view name) const;
  std::optional<Palette> dezPal(const Table& data, std::string_view species) const;
  std::string dezPalName(const Table& data, std::string_view species) const;
  static std::string_view barPalName(double hp, double maxHP, std::optional<int> shownPx = {});  // `shownPx`: of 48
  Rgb paperShade() const;                                                                        // the colour in which white is shown

  // Sprites where they have a palette of their own: the lit one and the plain one, and that of an overworld sprite.
  std::optional<ObjectPalette> ogObjLit() const;
  Palette ogObjBase() const;
  std::optional<ObjectPalette> spriteObp(const Table& data, std::string_view sprite, std::string_view who = {}) const;
  // The overworld's tiles in the program's palettes. Ask once for a tile set.
  TileColors tileColors(const Table& data, std::string_view tileset) const;

  static Palette permute(const Palette& palette, const std::array<int, 4>& map);  // shade i shows colour map[i]
  static Zone zone(const Palette& palette, int tx1, int ty1, int tx2, int ty2);   // inclusive tiles

  // Everything drawn from here on goes through the shader, until `setShader(nullptr)`. False: there is none, greys stay.
  // In a mono mode `useColors` puts the mode's ramp in place of greys; `useShades` never does.
  bool useColors(const Palette& colors);
  bool useShades(const Palette& shades);
  const Ref<host::Shader>& shader();  // null when there is none; made on first use

  // What was just drawn keeps its own colours when its plane is recoloured: a rectangle, or a sprite drawn once more on top.
  void markTrueColor(host::Rect rect) { mark({nullptr, rect, rect.x, rect.y}); }
  void markUiSpriteRedraw(const Ref<host::Surface>& image, const host::Quad& quad, float x, float y) { mark({image, quad, x, y}); }
  void setMarkOffset(float px) { markOffset_ = px; }  // added to the x of marks, while a narrow screen is drawn on a wide surface

  struct Mark {
    Ref<host::Surface> image;  // null: that part of the plane itself
    host::Quad quad;
    float x = 0, y = 0;
    bool world = false;
  };
  std::vector<Mark> marks;  // the marks of this frame
  bool inWorldPass = false;

 private:
  void mark(Mark mark);
  Palette ramp() const;

  host::Graphics* graphics_;
  const core::GameVersion& versions_;
  core::Caches& caches_;
  const ColorMode* mode_;
  Palette classic_;  // the ramp of that mode
  std::optional<Palette> forced_;
  std::optional<Ref<host::Shader>> shader_;
  float markOffset_ = 0;
};

}  // namespace render
