#include "gen3/video/ow_sprites.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

auto OwSprites::ready() const -> bool { return {}; }
auto OwSprites::getDraw(int graphicsId) -> const OwSprite* { return {}; }
auto OwSprites::peekDraw(int graphicsId) const -> const OwSprite* { return {}; }
auto OwSprites::getReflectionDraw(int graphicsId) -> const OwSprite* { return {}; }
auto OwSprites::sizeOf(int graphicsId) -> Size { return {}; }
auto OwSprites::pose(const OwSprite& sprite, std::string_view facing, int phase, bool flip, const PoseOptions& options) -> Pose {
  return {};
}
auto OwSprites::draw(host::Graphics& graphics, int graphicsId, float x, float y, float camX, float camY, std::string_view facing, int phase,
                     bool flip, const PoseOptions& options) -> bool {
  return {};
}
auto OwSprites::playerGraphicsId() const -> int { return {}; }
auto OwSprites::fieldMoveFrame(int elapsed, std::string_view kind) -> Timed { return {}; }
auto OwSprites::fishingFrame(std::string_view facing, std::string_view anim, int age) -> Timed { return {}; }
auto OwSprites::fishingOffset(std::string_view facing, int frame) -> Offset { return {}; }
auto OwSprites::setObjectPalette(int graphicsId, std::string_view key, std::span<const host::Pixel> target,
                                 std::span<const host::Pixel> source) -> bool {
  return {};
}
void OwSprites::invalidate() {}

}  // namespace gen3
