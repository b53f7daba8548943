/*
 * Decides which four shades, if any, the finished frame is reduced to. A ramp chosen by name goes
 * before the mode.
 */
#include "render/gbc_palette.hpp"

#include <algorithm>

#include "render/gb_palettes.hpp"
#include "render/palette_tables.hpp"

namespace render {

// The positions are the cases of `presentColors`; 0 leaves the colours alone.
static constexpr std::string_view MODES[] = {"gbc", "og", "og_inv", "classic"};

std::optional<Palette> GbcPalette::presentColors() const {
  if (ramp_) return ramp_;
  switch (mode_) {
    case 1:
      return tables::START_UP;
    case 2:
      return PaletteFX::permute(tables::START_UP, {3, 2, 1, 0});
    case 3:
      return gbPalette("Pea Green");
    default:
      return {};
  }
}

void GbcPalette::applyOptions(const Value& options) {
  // Has to come first, because `setMode` clears the ramp.
  setMode(options["color"].text());
  ramp_ = gbPalette(options["palette"].text());
}

void GbcPalette::setMode(std::string_view id) {
  auto found = std::find(std::begin(MODES), std::end(MODES), id);
  mode_ = found == std::end(MODES) ? 0 : size_t(found - MODES);
  ramp_.reset();
}

std::string_view GbcPalette::cycle(int direction) {
  ramp_.reset();
  // Backwards is three steps forward, as `mode_` is unsigned: 0 becomes 3 % 4 = 3.
  mode_ = (mode_ + (direction < 0 ? std::size(MODES) - 1 : 1)) % std::size(MODES);
  return MODES[mode_];
}

}  // namespace render
