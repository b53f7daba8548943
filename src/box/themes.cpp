/*
 * Paints a box's background as either a faint exported picture or a tinted checkerboard. `draw`
 * asks `wallpaper` for the picture of a "Showcase" box, and the result stays in a map by path,
 * failures included. `loaded_` counts only the real images in that map, so `forget` and `reset`
 * must keep both in step.
 */
#include "box/themes.hpp"

#include <algorithm>
#include <cmath>

#include "box/transaction.hpp"

namespace box {

struct Tint {
  std::string_view theme;
  int r, g, b;
};
static constexpr Tint TINTS[] = {
    {"Forest", 38, 107, 56}, {"Sky", 51, 92, 148}, {"Brick", 107, 66, 79}, {"Sunset", 130, 66, 43}, {"Ocean", 26, 99, 117}};

Ref<host::Image> Themes::wallpaper(host::Graphics& graphics, const std::string& path) {
  if (auto known = images_.find(path); known != images_.end()) return known->second;
  // At the limit everything is dropped, remembered failures too, and images come back as they are
  // drawn.
  if (loaded_ == MAX_IMAGES) reset();
  const auto file = fs_.read(path);
  const auto picture = file && Transaction::assetValid(path, *file) ? host::ImageData::decode(*file) : fail("");
  Ref<host::Image> image = picture ? graphics.newImage(*picture) : nullptr;
  if (image) ++loaded_;
  // A null is stored as well, so a bad file is not read again for each frame.
  return images_[path] = image;
}

void Themes::forget(const std::string& path) {
  auto known = images_.find(path);
  if (known == images_.end()) return;
  if (known->second) --loaded_;
  images_.erase(known);
}

void Themes::draw(host::Graphics& g, const Table& box, host::Rect area, float scale) {
  const std::string_view theme = box.get("theme").text();
  const std::string path(theme == "Showcase" ? box.get("wallpaper").text() : "");
  const Ref<host::Image> image = path.empty() ? nullptr : wallpaper(g, path);
  if (image) {
    const auto before = g.scissor();
    g.intersectScissor(area);
    g.setColor({1, 1, 1, 0.3f});
    g.draw(image, area.x, area.y, {.sx = area.w / float(image->width()), .sy = area.h / float(image->height())});
    return g.setScissor(before);
  }
  const Tint* tint = std::ranges::find(TINTS, theme, &Tint::theme);
  // Themes without a tint, such as "Launcher", draw nothing.
  if (tint == std::end(TINTS)) return;
  auto use = [&](float alpha) { g.setColor({float(tint->r) / 255, float(tint->g) / 255, float(tint->b) / 255, alpha}); };
  use(0.35f);
  g.rectangle(true, area, 8);
  use(0.16f);
  const float cell = 32 * scale, corner = theme == "Brick" ? 2 : 8;
  for (int row = 0; float(row) * cell < area.h; ++row)
    for (int column = row % 2; float(column) * cell < area.w; column += 2) {
      const float x = float(column) * cell, y = float(row) * cell;
      g.rectangle(true, {area.x + x, area.y + y, std::min(cell - 2, area.w - x), std::min(cell - 2, area.h - y)}, corner);
    }
}

}  // namespace box
