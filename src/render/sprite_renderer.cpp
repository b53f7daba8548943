/*
 * Draws characters from sheets of 16 × 16 frames, recoloured when a palette is set. ObjectSheets
 * keeps one picture per path and palette. Its serial tells each SpriteRenderer when the sheet it
 * holds is out of date, and the next draw() then fetches another.
 */
#include "render/sprite_renderer.hpp"

namespace render {

host::Pixel recolored(host::Pixel pixel, const Palette& colors) {
  if (pixel.a == 0) return pixel;
  // Only red is read, as the art is grey: 170 is not above 211 but is above 127, so it takes
  // colour 1.
  const Rgb& color = colors[pixel.r > 211 ? 0 : pixel.r > 127 ? 1 : pixel.r > 43 ? 2 : 3];
  return {color.r, color.g, color.b, pixel.a};
}

host::ImageData recolored(host::ImageData art, const Palette& colors) {
  for (host::Pixel& pixel : art.pixels()) pixel = recolored(pixel, colors);
  return art;
}

ObjectSheets::ObjectSheets(Assets& assets) : assets_(assets) {
  entry_ = assets.services.caches.add({.invalidate =
                                           [this] {
                                             sheets_.clear();
                                             ++serial_;
                                           },
                                       .release = {},
                                       .pictures = true});
}

Ref<host::Image> ObjectSheets::obpImage(std::string_view path, const Palette& colors) {
  std::string key(path);
  for (const Rgb& color : colors) key.append({'#', char(color.r), char(color.g), char(color.b)});
  if (auto known = sheets_.find(key); known != sheets_.end()) return known->second;
  auto art = assets_.graphics ? assets_.imageData(path) : std::nullopt;
  // A failure is kept as null too, so it is not tried again until the caches are invalidated.
  return sheets_[key] = art ? assets_.graphics->newImage(recolored(std::move(*art), colors)) : nullptr;
}

void SpriteRenderer::setObjPalette(const std::optional<Palette>& colors) {
  if (colors_ == colors) return;
  colors_ = colors;
  // The sheets' serial starts at 0 and only rises, so -1 makes the next draw choose a sheet again.
  serial_ = -1;
}

void SpriteRenderer::draw(host::Graphics& graphics, float x, float y, float camX, float camY, std::string_view facing, int walkPhase,
                          bool stepFlip) {
  if (std::exchange(serial_, sheets_.serial()) != sheets_.serial()) {
    sheet_ = colors_ ? sheets_.obpImage(path_, *colors_) : nullptr;
    if (!sheet_) sheet_ = assets_.image(path_);
  }
  if (!sheet_) return;
  // Down, up and left standing, then the same with a step; a sheet without steps stands still.
  int frames = sheet_->height() / 16, frame = facing == "up" ? 1 : facing == "left" || facing == "right" ? 2 : 0;
  if (frames < 3) frame = 0;
  // In a sheet of six frames, left is frame 2 and its step is frame 5, at y 80.
  bool steps = walkPhase == 1 && frame + 3 < frames;
  bool mirrored = facing == "right" || (steps && stepFlip && frame < 2);
  float left = x - camX, top = y - camY - lift_;
  // A negative sx draws leftwards from x, so a mirrored frame starts at its right edge.
  graphics.draw(sheet_, {0, float((frame + (steps ? 3 : 0)) * 16), 16, 16}, mirrored ? left + 16 : left, top,
                {.sx = mirrored ? -1.f : 1.f});
}

}  // namespace render
