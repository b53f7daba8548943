/*
 * Turns 5-bit colours into those of the current weather, through brightness curves or drought
 * tables. The curves are computed at compile time; the tables come from the cache, by way of the
 * manifest, when `droughtTable` first needs them. Both are kept until `invalidate`, while a failed
 * read is tried again at the next request. `mapColor` picks the source by the sign of its index
 * and returns the colour unchanged if there is no table to use.
 */
#include "gen3/field/dunmere_weather_colors.hpp"

#include "gen3/session/cache_faults.hpp"

namespace gen3 {

// In 8-bit fixed point as on the handheld, where every sum wraps at 16 bits.
static constexpr DunmereWeatherColors::Maps buildColorMaps() {
  DunmereWeatherColors::Maps maps{};
  constexpr int DARKER = 3, LIGHTER = DunmereWeatherColors::NUM_WEATHER_COLOR_MAPS - DARKER, SHADOWS = 12;
  for (auto* family : {&maps.dark, &maps.contrast}) {
    for (size_t value = 0; value < 32; ++value) {
      auto c = uint16_t(value << 8);
      // A sixteenth of the value for each darker map: 16 becomes 15, 14, 13. The contrast family
      // loses nothing, so its first three maps change no colour.
      const auto fall = uint16_t(family == &maps.dark ? value << 4 : 0);
      for (size_t map = 0; map < DARKER; ++map) {
        c = uint16_t(c - fall);
        (*family)[map][value] = uint8_t(c >> 8);
      }
      // Sixteen equal rises lead from the third map to 31. Dark 16 stands at 13 there and gains
      // 288/256 per map.
      const uint16_t base = c, rise = uint16_t((0x1F00 - c) / LIGHTER);
      for (size_t map = DARKER; map < family->size(); ++map) {
        c = uint16_t(c + rise);
        const auto gained = int16_t(c - base);
        // Halving the whole gain at every map keeps it below one `rise`, so shadows hardly
        // brighten: 0 has a rise of 496 and gains 248, 372, 434 and so on, never more than 1 after
        // the shift.
        if (value < SHADOWS && gained > 0) c = uint16_t(c - gained / 2);
        (*family)[map][value] = uint8_t(std::min(c >> 8, 31));
      }
    }
  }
  return maps;
}

constexpr DunmereWeatherColors::Maps DunmereWeatherColors::colorMaps = buildColorMaps();

auto DunmereWeatherColors::mapColor(Rgb color, int index, Kind kind) -> Rgb {
  if (index > 0) {
    const Map& map =
        (kind == COLOR_MAP_CONTRAST ? colorMaps.contrast : colorMaps.dark)[size_t(std::min(index, NUM_WEATHER_COLOR_MAPS) - 1)];
    return {map[size_t(color.r & 31)], map[size_t(color.g & 31)], map[size_t(color.b & 31)]};
  }
  const auto table = index < 0 ? droughtTable(-index - 1) : std::span<const uint16_t>();
  // The lowest bit of each channel is dropped, which leaves 4 bits each and 4096 entries. Index 0
  // has an empty table and so returns the colour as it came.
  const size_t entry = size_t(color.r >> 1 & 15) | size_t(color.g >> 1 & 15) << 4 | size_t(color.b >> 1 & 15) << 8;
  if (entry >= table.size()) return color;
  return {table[entry] & 31, table[entry] >> 5 & 31, table[entry] >> 10 & 31};
}

// Tries again at the next call if the file cannot be read yet.
Ref<Table> DunmereWeatherColors::manifest() {
  if (manifest_) return manifest_;
  const Ref<Table> read = game_.cache.loadDataTable(game_.cache.paths.CACHE_ROOT + "/weather/manifest.tdat");
  if (read && read->get("family") == "dunmere") manifest_ = read;
  return manifest_;
}

std::span<const uint16_t> DunmereWeatherColors::droughtTable(int number) {
  if (drought_.empty()) loadDrought();
  const size_t size = size_t(entries_), from = size_t(std::max(number, 0)) * size;
  if (number < 0 || from + size > drought_.size()) return {};
  return std::span(drought_).subspan(from, size);
}

void DunmereWeatherColors::loadDrought() {
  const Ref<Table> all = manifest();
  if (!all || !all->get("drought").isTable()) return;
  const Value& told = all->get("drought");
  const auto bytes = read(told["file"].text());
  if (!bytes) return;
  // The upper limits keep the tables within the 64×64 blocks that the view's drought texture gives
  // them.
  entries_ = std::clamp(told["entries"].isNone() ? DROUGHT_ENTRIES : told["entries"].whole(), 0, DROUGHT_ENTRIES);
  const int tables = std::clamp(told["tables"].isNone() ? DROUGHT_TABLES : told["tables"].whole(), 0, DROUGHT_TABLES);
  drought_.resize(size_t(entries_) * size_t(tables));
  if (bytes->size() < 2 * drought_.size()) reportCacheFault("weather/" + std::string(told["file"].text()), "is damaged");
  for (size_t i = 0; i < drought_.size(); ++i) {
    // Bytes past the end of a short file read as 0.
    auto byte = [&](size_t at) { return at < bytes->size() ? uint8_t((*bytes)[at]) : uint8_t(0); };
    drought_[i] = uint16_t(byte(2 * i) | byte(2 * i + 1) << 8);
  }
}

}  // namespace gen3
