#include "gen3/video/tileset_native.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

struct NativeTileset::Loaded : TilesetPair {};

NativeTileset::NativeTileset(Game& game) : game_(game) {}
NativeTileset::~NativeTileset() = default;

auto NativeTileset::ready(std::string_view pair) -> bool { return {}; }
auto NativeTileset::get(std::string_view pair) -> const TilesetPair* { return {}; }
auto NativeTileset::resident(std::string_view pair) const -> const TilesetPair* { return {}; }
auto NativeTileset::hasMid(std::string_view pair, int mid) -> bool { return {}; }
auto NativeTileset::setSlotPalette(std::string_view pair, int slot, std::span<const host::Pixel> colours) -> bool { return {}; }
auto NativeTileset::resetSlotPalette(std::string_view pair, int slot) -> bool { return {}; }
void NativeTileset::stepAnimations() {}
void NativeTileset::refresh() {}
void NativeTileset::invalidate() {}

}  // namespace gen3
