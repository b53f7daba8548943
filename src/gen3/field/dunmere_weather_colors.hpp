// `DunmereWeatherColors`: what weather does to the colours of the screen. Index 0 leaves them as they are; 1 to 19 choose a curve, of which
// the first three darken and the later ones brighten step by step; −1 to −6 choose one of the cartridge's tables for drought.
#pragma once

#include "gen3/session/game.hpp"

namespace gen3 {

class DunmereWeatherColors {
 public:
  enum Kind { COLOR_MAP_NONE, COLOR_MAP_DARK_CONTRAST, COLOR_MAP_CONTRAST };
  static constexpr int NUM_WEATHER_COLOR_MAPS = 19, DROUGHT_TABLES = 6, DROUGHT_ENTRIES = 4096;

  using Map = std::array<uint8_t, 32>;
  struct Maps {
    std::array<Map, NUM_WEATHER_COLOR_MAPS> dark, contrast;
  };
  static const Maps colorMaps;

  struct Rgb {  // 5 bits each
    int r = 0, g = 0, b = 0;
    bool operator==(const Rgb&) const = default;
  };
  explicit DunmereWeatherColors(Game& game) : game_(game) {}

  Rgb mapColor(Rgb color, int index, Kind kind);
  Ref<Table> manifest();                               // null: the cache has none for this family
  std::span<const uint16_t> droughtTable(int number);  // from 0; empty: none
  void invalidate() {
    manifest_ = nullptr;
    drought_.clear();
  }
  std::optional<std::string> read(std::string_view file) const {
    return game_.cache.read(game_.cache.paths.CACHE_ROOT + "/weather/" + std::string(file));
  }

 private:
  void loadDrought();

  Game& game_;
  Ref<Table> manifest_;
  std::vector<uint16_t> drought_;  // one table after another
  int entries_ = 0;
};

}  // namespace gen3
