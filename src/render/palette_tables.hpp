// The program's own palettes for generation 1. Creatures take theirs from their types, so those that mods bring have one too; tiles from
// their collision codes.
#pragma once

#include "render/palette_fx.hpp"

namespace render::tables {

struct Named {  // white paper, dark ink; between them two colours, and those of edition Vessik
  std::string_view name;
  uint32_t light, dark, vessikLight, vessikDark;
};
struct TypeColors {
  std::string_view type, family;  // `family`: the palette where only a few can be shown
  uint32_t light, dark;
};

const Named* named(std::string_view name);
const TypeColors& ofType(std::string_view type);  // an unknown type has colours, too

constexpr Rgb rgb(uint32_t hex) { return {uint8_t(hex >> 16), uint8_t(hex >> 8), uint8_t(hex)}; }
constexpr Rgb WHITE = rgb(0xffffff), INK = rgb(0x18141c), VESSIK_INK = rgb(0x191919);

TileColors tileColors(const Value& tileset, std::string_view id);

// Overworld sprites: a digit names the group, '?' is a different one for each person.
extern const std::array<Palette, 9> SPRITES;
extern const Palette FOLLOWER;  // group 4 of edition Vessik
int spriteGroup(int index, bool vessik, std::string_view who);

extern const Palette START_UP, START_UP_OBJECTS;  // of the later handheld, for cartridges without colours

}  // namespace render::tables
