// `Palettes`: the colours of generation 2's maps and people, by kind of map and hour. All of them come from the dataset.
#pragma once

#include "render/palette_fx.hpp"

namespace render {

struct Palettes {
  using Set = std::array<Palette, 8>;  // by slot, from 0

  // "MORN" from 4 o'clock, "DAY" from 10, "NITE" from 18; "DARK" where no light has been made yet.
  static std::string_view daytimeOf(int hour) { return hour >= 18 || hour < 4 ? "NITE" : hour < 10 ? "MORN" : "DAY"; }
  static std::string_view daytimeFor(const Value& map, int hour, bool flashUsed) {
    return map["dark"].truthy() && !flashUsed ? "DARK" : daytimeOf(hour);
  }
  static std::optional<Set> bgSet(const Value& data, const Value& map, std::string_view daytime);
  // `sprite`: its row of the dataset; `object`: of the map, which may ask for a slot of its own.
  static std::optional<Palette> spritePalette(const Value& data, std::string_view daytime, const Value& map, const Value& sprite,
                                              const Value& object = {});
  static std::optional<int> objectPaletteId(const Value& object);
  // For the tiles of a tile set on such a map.
  static std::optional<TileColors> tileColors(const Value& data, const Value& map, const Value& tileset, std::string_view daytime);
};

}  // namespace render
