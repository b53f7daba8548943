/*
 * Prepares the pad's pictures at their px size on the screen and draws them from one texture.
 * `load` must succeed before `fit`, which divides by the pictures' widths. `fit` shrinks the
 * pictures, makes the white shapes, packs both into a sheet and notes in `parts_` where each piece
 * lies and how many units it covers. `draw` reads that, and does nothing while there is no sheet.
 */
#include "touch/touch_art.hpp"

#include <algorithm>
#include <cmath>

#include "host/files.hpp"

namespace touch {

using host::ImageData;

// In the order of `Piece`, whose values are the indices here and in `pictures_`.
static constexpr std::array<const char*, TouchArt::PICTURES> FILES = {"dpad", "dpad_up", "dpad_down", "dpad_left", "dpad_right", "a",
                                                                      "b",    "start",   "select",    "l",         "r"};

bool TouchArt::load(host::Files& files) {
  if (loaded()) return true;
  for (size_t i = 0; i < PICTURES; ++i) {
    auto bytes = files.read(std::string("assets/touch/") + FILES[i] + ".png");
    auto picture = bytes ? ImageData::decode(*bytes) : fail("");
    if (!picture || picture->width() <= 0) {
      // `loaded` looks at the first picture alone, so a half-filled set would pass as complete.
      drop();
      return false;
    }
    pictures_[i] = std::move(*picture);
  }
  return true;
}

// Each px is the mean of all that it covers: a graphics card would skip most of them.
static ImageData shrunk(const ImageData& from, int width, int height) {
  if (width >= from.width() || height >= from.height()) return from;
  ImageData to(width, height);
  const double sx = double(from.width()) / width, sy = double(from.height()) / height;
  for (int y = 0; y < height; ++y) {
    // Rounding could carry the last edge past the picture, to a row that does not exist.
    const double top = y * sy, bottom = std::min(top + sy, double(from.height()));
    for (int x = 0; x < width; ++x) {
      const double left = x * sx, right = std::min(left + sx, double(from.width()));
      double r = 0, g = 0, b = 0, a = 0, all = 0;
      for (int row = int(top); row < bottom; ++row) {
        const double high = std::min(bottom, row + 1.0) - std::max(top, double(row));
        for (int column = int(left); column < right; ++column) {
          // The share of the source px that lies under the target px: from 5 columns to 2, the
          // first target takes columns 0 and 1 whole and half of column 2.
          const double part = high * (std::min(right, column + 1.0) - std::max(left, double(column)));
          const host::Pixel pixel = from.row(row)[column];
          // Weighted by alpha, so the colour hidden in clear px does not tint the edges.
          const double weight = part * pixel.a;
          r += pixel.r * weight;
          g += pixel.g * weight;
          b += pixel.b * weight;
          a += weight;
          all += part;
        }
      }
      if (a <= 0) continue;
      auto byte = [](double value) { return uint8_t(std::clamp(std::lround(value), 0L, 255L)); };
      to.row(y)[x] = {byte(r / a), byte(g / a), byte(b / a), byte(a / all)};
    }
  }
  return to;
}

static ImageData plate(int width, int height, double radius) {  // white, with soft edges
  ImageData image(width, height, {255, 255, 255, 0});
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      // Measured from the centres of the rounded corners; `outside` is then the distance to the
      // outline, negative within. In a disc of 10 px with radius 5, px (0, 5) gives hypot(4.5,
      // 0.5) - 5 = -0.47 and alpha 248, while px (0, 0) gives 1.36 and alpha 0.
      double dx = std::abs(x + 0.5 - width / 2.0) - width / 2.0 + radius, dy = std::abs(y + 0.5 - height / 2.0) - height / 2.0 + radius;
      double outside = std::hypot(std::max(dx, 0.0), std::max(dy, 0.0)) + std::min(std::max(dx, dy), 0.0) - radius;
      image.row(y)[x].a = uint8_t(std::lround(std::clamp(0.5 - outside, 0.0, 1.0) * 255));
    }
  return image;
}

void TouchArt::fit(host::Graphics& graphics, const PadLayout& layout, float density) {
  if (sheet_ && sheet_->alive() && layout[DPAD].w == padWidth_ && density == density_) return;
  padWidth_ = layout[DPAD].w;
  density_ = density;
  auto px = [&](double units) { return std::max(1, int(std::lround(units * density))); };

  std::array<ImageData, PIECES> images;
  auto picture = [&](size_t piece, const PadZone& zone) {
    const ImageData& whole = pictures_[piece];
    images[piece] = shrunk(whole, px(zone.w), px(zone.w * whole.height() / whole.width()));
    // The units come from the rounded px, so a piece covers whole px: 10.1 units at density 2 are
    // 20 px, thus 10 units. The quad is filled in when the sheet is packed.
    parts_[piece] = {{}, float(px(zone.w)) / density, float(px(zone.w * whole.height() / whole.width())) / density};
  };
  auto shape = [&](Piece piece, double width, double height, double radius) {
    images[piece] = plate(px(width), px(height), radius * density);
    parts_[piece] = {{}, float(px(width)) / density, float(px(height)) / density};
  };
  auto disc = [&](Piece piece, double diameter) { shape(piece, diameter, diameter, px(diameter) / density / 2); };
  for (size_t i = PAD; i <= RIGHT; ++i) picture(i, layout[DPAD]);
  picture(A, layout[BUTTON_A]);
  picture(B, layout[BUTTON_B]);
  picture(START_SIGN, layout[START]);
  picture(SELECT_SIGN, layout[SELECT]);
  picture(L, layout[SHOULDER_L]);
  picture(R, layout[SHOULDER_R]);
  disc(PAD_DISC, 1.16 * layout[DPAD].w);
  disc(FACE_DISC, 1.16 * layout[BUTTON_A].w);
  disc(SMALL_DISC, 1.16 * layout[START].w);
  disc(DOT, 0.16 * layout[START].w);
  const double high = 1.08 * layout[SHOULDER_L].height();
  shape(PLATE, 1.08 * layout[SHOULDER_L].w, high, 0.32 * high);

  // In rows, a clear px between all of them.
  int widest = 0, x = 1, y = 1, rowHeight = 0;
  for (const ImageData& image : images) widest = std::max(widest, image.width() + 2);
  // Even the widest piece fits with its border, so a fresh row never overflows. The clear px keep
  // linear filtering from mixing neighbours.
  const int width = std::max(widest, std::min(1024, graphics.maxTextureSize()));
  for (size_t i = 0; i < PIECES; ++i) {
    const ImageData& image = images[i];
    if (x + image.width() + 1 > width) {
      x = 1;
      y += rowHeight + 1;
      rowHeight = 0;
    }
    parts_[i].quad = {float(x), float(y), float(image.width()), float(image.height())};
    x += image.width() + 1;
    rowHeight = std::max(rowHeight, image.height());
  }
  ImageData sheet(width, y + rowHeight + 1);
  for (size_t i = 0; i < PIECES; ++i)
    sheet.paste(images[i], int(parts_[i].quad.x), int(parts_[i].quad.y), 0, 0, images[i].width(), images[i].height());
  sheet_ = graphics.newImage(sheet);
  if (sheet_) sheet_->setFilter(host::Filter::Linear);
}

void TouchArt::draw(host::Graphics& graphics, Piece piece, double cx, double cy, host::Color color) const {
  if (!sheet_) return;
  const Part& part = parts_[piece];
  // Puts the corner on a whole px of the screen: centre 100.3, size 20 and density 2 give 180.6,
  // thus px 181 or 90.5 units.
  auto corner = [&](double middle, float size) { return std::round((float(middle) - size / 2) * density_) / density_; };
  graphics.setColor(color);
  // The scale is 1 / density, except for a picture that was too small to shrink: it lies in the
  // sheet at its own size and is stretched here.
  graphics.draw(sheet_, part.quad, corner(cx, part.width), corner(cy, part.height),
                {.sx = part.width / part.quad.w, .sy = part.height / part.quad.h});
}

}  // namespace touch
