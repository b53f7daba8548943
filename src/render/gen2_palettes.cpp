/*
 * Picks colours out of the dataset by a map's environment and the time of day. `setOf` builds a
 * set of eight palettes, from which backgrounds, sprites and tiles are served. Slots count from 1
 * in the dataset and from 0 in the arrays.
 */
#include "render/gen2_palettes.hpp"

namespace render {

// In the dark everything is drawn in the two darkest shades of the night.
static Palette darkened(const Palette& palette) { return {palette[2], palette[3], palette[3], palette[3]}; }

static std::optional<Palettes::Set> setOf(const Value& sets, const Value& map, std::string_view daytime) {
  const bool dark = daytime == "DARK";
  // The dark has no rows of its own here; it takes the night's and darkens them.
  Value rows = sets[map["environment"].text("ROUTE")][dark ? "NITE" : daytime];
  if (!rows.isTable()) return {};
  Palettes::Set set;
  for (int slot = 0; slot < 8; ++slot) {
    auto palette = paletteOf(rows[slot + 1]);
    // An unreadable slot turns grey without spoiling the rest of the set.
    set[size_t(slot)] = palette ? dark ? darkened(*palette) : *palette : PaletteFX::GRAYS;
  }
  return set;
}

std::optional<Palettes::Set> Palettes::bgSet(const Value& data, const Value& map, std::string_view daytime) {
  return setOf(data["gen2Palettes"]["bg"], map, daytime);
}

std::optional<int> Palettes::objectPaletteId(const Value& object) {
  Value slot = object["palette"];
  return slot.isNumber() ? std::optional(slot.whole()) : std::nullopt;
}

std::optional<Palette> Palettes::spritePalette(const Value& data, std::string_view daytime, const Value& map, const Value& sprite,
                                               const Value& object) {
  auto set = setOf(data["gen2Palettes"]["objects"], map, daytime);
  // The object's own slot goes before the sprite's, and 1 stands in when neither is given.
  int slot = objectPaletteId(object).value_or(sprite["palette"].whole(1));
  if (!set || slot < 1 || slot > 8) return {};
  return (*set)[size_t(slot - 1)];
}

std::optional<TileColors> Palettes::tileColors(const Value& data, const Value& map, const Value& tileset, std::string_view daytime) {
  auto set = bgSet(data, map, daytime);
  if (!set) return {};
  TileColors colors;
  colors.palettes = *set;
  Value slots = tileset["tilePalettes"];
  // Clamped before the step down to 0: a missing entry becomes group 0, and 12 becomes 8 and then
  // group 7.
  for (int tile = 0; tile < 256; ++tile) colors.groups[size_t(tile)] = uint8_t(std::clamp(slots[tile + 1].whole(1), 1, 8) - 1);
  return colors;
}

}  // namespace render
