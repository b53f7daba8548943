// Pictures of the picture unit, and the second calculation they are compared with: its rules, pixel by pixel.
#pragma once

#include "gen3/video/ppu.hpp"
#include "host/graphics_fixture.hpp"

namespace gen3 {

using host::ImageData;
using host::Pixel;

// Palette places without a pattern, so that any shift shows. `most`: the highest.
inline ImageData places(int width, int height, int most, unsigned seed) {
  ImageData image(width, height);
  for (Pixel& pixel : image.pixels()) {
    // Unsigned arithmetic wraps, so the same seed gives the same picture on each run. The index
    // comes from the upper bits because the lowest ones of such a sequence repeat after a few
    // steps.
    seed = seed * 1664525 + 1013904223;
    auto index = uint8_t((seed >> 16) % unsigned(most + 1));
    pixel = {index, index, index, 255};
  }
  return image;
}

// Works out each pixel from the registers, the shown sprites and the shown palette. Build it after
// vblank() and anew for each picture, because the sprite ranges are taken once, in the
// constructor. These come from the Ppu itself, so the time limit is not calculated a second time
// here. `art` must hold each surface in use before picture() is called, and the Ppu must outlive
// the model.
class Model {
 public:
  explicit Model(const Ppu& ppu) : ppu_(ppu) { Ppu::objScanlineRanges(ppu.sprites.oamShown, reg(Ppu::DISPCNT), ranges_); }
  std::map<const host::Surface*, ImageData> art;

  ImageData picture() const {
    ImageData image(Ppu::W, Ppu::H);
    for (int y = 0; y < Ppu::H; ++y)
      for (int x = 0; x < Ppu::W; ++x) {
        auto [r, g, b] = pixel(x, y);
        image.set(x, y, {wide(r), wide(g), wide(b), 255});
      }
    return image;
  }

 private:
  using Color = std::array<int, 3>;
  struct Seen {
    int priority, id;  // layers 0–3, sprites 4, backdrop 5
    Color color;
    bool halfTransparent = false;
  };

  int reg(Ppu::Register name) const { return ppu_.regs[name]; }
  // Repeats the top bits below, so that 31 reaches 255 and 16 becomes 128 + 4 = 132.
  static uint8_t wide(int c) { return uint8_t(c * 8 + c / 4); }
  Color color(int entry) const {
    int c = ppu_.palette.pltt[size_t(entry)];
    return {c & 31, c >> 5 & 31, c >> 10 & 31};
  }
  int place(const Ref<host::Surface>& image, int x, int y) const { return art.at(image.get()).at(x, y).r; }

  std::optional<Seen> layer(int i, int x, int y) const {
    int mode = reg(Ppu::DISPCNT) & 7;
    const auto& [priority, picture, wrap] = ppu_.bg[size_t(i)];
    // Mode 1 has no layer 3, and mode 2 has neither 0 nor 1.
    if (!picture || (mode == 1 && i == 3) || (mode == 2 && i < 2)) return {};
    std::pair<int, int> from;
    if ((mode == 1 && i == 2) || (mode == 2 && i > 1)) {
      // The six registers of a turned layer follow one another: four factors, which are signed
      // 16-bit values, then the two offsets at full width.
      auto at = [&](int n) { return ppu_.regs[size_t((i == 2 ? Ppu::BG2PA : Ppu::BG3PA) + n)]; };
      AffineRegisters r{int16_t(at(0)), int16_t(at(1)), int16_t(at(2)), int16_t(at(3)), at(4), at(5)};
      auto found = Affine::sample(r, x, y, picture->w, picture->h, wrap);
      if (!found) return {};
      from = *found;
    } else {
      int across = Ppu::BG0HOFS + 2 * i, h = ppu_.regs[size_t(across)], v = ppu_.regs[size_t(across + 1)];
      // Row values replace one of the two scroll registers, the one they name; the other still
      // counts.
      if (const auto& lines = ppu_.scanline.lineValues()) {
        if (lines->target == across) h = lines->values[size_t(y)];
        if (lines->target == across + 1) v = lines->values[size_t(y)];
      }
      // Offsets have nine bits, so -9 acts as 503. Only then does the layer's own size apply,
      // which need not be a power of two.
      from = {(x + (h & 511)) % picture->w, (y + (v & 511)) % picture->h};
    }
    int index = place(picture->image, from.first, from.second);
    // With 4 bits, the first place of each row of 16 is clear: 48 shows nothing there but is a
    // colour with 8 bits.
    if (index % (picture->bpp == 8 ? 256 : 16) == 0) return {};
    return Seen{priority, i, color(index)};
  }

  // The first sprite in order that has a colour there.
  std::optional<Seen> sprite(int x, int y, bool window) const {
    for (const auto& [number, from, to] : ranges_) {
      const OamEntry& e = ppu_.sprites.oamShown[size_t(number)];
      if (y < from || y >= to || (e.objMode == Sprites::OBJ_WINDOW) != window) continue;
      // High positions lie left of or above the screen: y 250 means -6. A doubled sprite covers
      // twice its size.
      int times = e.affineMode == 3 ? 2 : 1, lx = x - (e.x >= 256 ? e.x - 512 : e.x), ly = y - (e.y >= 160 ? e.y - 256 : e.y);
      if (lx < 0 || ly < 0 || lx >= e.w * times || ly >= e.h * times) continue;
      if (e.affine()) {
        // Measured from the middle of the box, turned in 1/256 steps, then moved to the middle of
        // the picture, which keeps its single size even in a doubled box.
        int dx = lx - e.w * times / 2, dy = ly - e.h * times / 2;
        lx = ((e.matrix.a * dx + e.matrix.b * dy) >> 8) + e.w / 2;
        ly = ((e.matrix.c * dx + e.matrix.d * dy) >> 8) + e.h / 2;
        if (lx < 0 || ly < 0 || lx >= e.w || ly >= e.h) continue;
      } else {
        if (e.hFlip) lx = e.w - 1 - lx;
        if (e.vFlip) ly = e.h - 1 - ly;
      }
      // Frames lie below one another in the sheet. A clear place lets the search go on to the next
      // sprite.
      int index = place(e.sheet->image, lx, ly + e.frame * e.h);
      if (index == 0) continue;
      return Seen{e.priority, 4, color(256 + index + (e.bpp == 8 ? 0 : 16 * e.paletteNum)), e.objMode == Sprites::OBJ_BLEND};
    }
    return {};
  }

  // Bits 0 to 3 allow the layers, 16 the sprites and 32 the colour effect. Window 0 goes before
  // window 1, and both before the sprite window.
  int mask(int x, int y) const {
    int dispcnt = reg(Ppu::DISPCNT);
    bool sprites = dispcnt & Ppu::DISPCNT_OBJWIN_ON && spritesOn();
    if (!(dispcnt & 0x6000) && !sprites) return 63;
    auto within = [&](int at, int edges, int size) {
      int from = edges >> 8, to = edges & 255;
      // An end before the start, or beyond the screen, reaches to the edge: 200 to 100 covers 200
      // to 239.
      if (to > size || from > to) to = size;
      return from <= at && at < to;
    };
    if (dispcnt & 0x2000 && within(x, reg(Ppu::WIN0H), 240) && within(y, reg(Ppu::WIN0V), 160)) return reg(Ppu::WININ) & 63;
    if (dispcnt & 0x4000 && within(x, reg(Ppu::WIN1H), 240) && within(y, reg(Ppu::WIN1V), 160)) return reg(Ppu::WININ) >> 8 & 63;
    return (sprites && sprite(x, y, true) ? reg(Ppu::WINOUT) >> 8 : reg(Ppu::WINOUT)) & 63;
  }
  bool blank() const { return reg(Ppu::DISPCNT) & Ppu::DISPCNT_FORCED_BLANK; }
  bool spritesOn() const { return reg(Ppu::DISPCNT) & Ppu::DISPCNT_OBJ_ON && !blank(); }

  Color pixel(int x, int y) const {
    int allowed = mask(x, y);
    std::vector<Seen> seen;
    if (auto found = spritesOn() && allowed & 16 ? sprite(x, y, false) : std::nullopt) seen.push_back(*found);
    for (int i = 0; i < 4; ++i)
      if (auto found = !blank() && reg(Ppu::DISPCNT) & 0x100 << i && allowed & 1 << i ? layer(i, x, y) : std::nullopt)
        seen.push_back(*found);
    // Sprites went in first and layers by number, so a stable sort settles equal priorities that
    // way: sprite, then the lower layer.
    std::ranges::stable_sort(seen, {}, &Seen::priority);
    // Two backdrops at priority 4 make sure that `top` and `below` exist even where nothing is
    // seen.
    seen.resize(std::max<size_t>(seen.size(), 2), {4, 5, color(0)});
    const Seen &top = seen[0], &below = seen[1];
    if (!(allowed & 32)) return top.color;
    int control = reg(Ppu::BLDCNT), effect = control >> 6 & 3;
    bool first = control >> top.id & 1, second = control >> (8 + below.id) & 1;
    int eva = std::min(reg(Ppu::BLDALPHA) & 31, 16), evb = std::min(reg(Ppu::BLDALPHA) >> 8 & 31, 16),
        evy = std::min(reg(Ppu::BLDY) & 31, 16);
    Color result = top.color;
    // A half transparent sprite blends whatever the effect is, but only above a second target;
    // otherwise brightening or darkening may still apply. Factors stop at 16 and sums at 31: 31
    // and 31 with 16 and 7 would give 44.
    for (size_t i = 0; i < 3; ++i) {
      int t = top.color[i], s = below.color[i];
      if (second && (top.halfTransparent || (effect == 1 && first)))
        result[i] = std::min(31, (t * eva + s * evb) / 16);
      else if (effect == 2 && first)
        result[i] = t + (31 - t) * evy / 16;
      else if (effect == 3 && first)
        result[i] = t - t * evy / 16;
    }
    return result;
  }

  const Ppu& ppu_;
  std::vector<Ppu::ObjRange> ranges_;
};

}  // namespace gen3
