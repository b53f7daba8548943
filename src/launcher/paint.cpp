/*
 * Draws the launcher's texts, panels, shadows and pictures in drawing units, which are multiplied
 * here by one scale to get px of the target. `fit` sets that scale, so it belongs before any
 * measuring or drawing. Between `begin` and `end` the graphics transform makes one unit equal one
 * px, so coordinates are scaled on this side and not by the transform. Fonts and round corners are
 * rendered for their exact px size and kept in maps until the scale changes.
 */
#include "launcher/paint.hpp"

#include <cmath>

#include "base/budget.hpp"

// Embeds both typefaces in the program. The assembler searches the include folders, which contain `src`.
asm(R"(
  .section .rodata
  .balign 16
  tarnwick_condensed: .incbin "launcher/fonts/DejaVuSansCondensed.ttf"
  tarnwick_condensed_end: .byte 0
  .balign 16
  tarnwick_condensed_bold: .incbin "launcher/fonts/DejaVuSansCondensed-Bold.ttf"
  tarnwick_condensed_bold_end: .byte 0
  .global tarnwick_condensed, tarnwick_condensed_end, tarnwick_condensed_bold, tarnwick_condensed_bold_end
  .text
)");

// Each pair marks the first byte of a font file and the byte after its last, so their difference
// is the file's length.
extern "C" const char tarnwick_condensed[], tarnwick_condensed_end[], tarnwick_condensed_bold[], tarnwick_condensed_bold_end[];

namespace launcher {

// Share of the font size above the baseline, about 0.928. `text` uses it to get from a baseline to
// the top of the line.
static constexpr float ASCENT = 1901 / 2048.f;  // of this typeface
static constexpr std::string_view DOTS = "…";

// Null if the font cannot be made, so callers check before use. The views point into the program's
// own read-only data, which stays in place while the fonts use it.
Ref<host::Font> typeface(float size, float density, bool bold) {
  std::string_view file = bold ? std::string_view(tarnwick_condensed_bold, size_t(tarnwick_condensed_bold_end - tarnwick_condensed_bold))
                               : std::string_view(tarnwick_condensed, size_t(tarnwick_condensed_end - tarnwick_condensed));
  return host::Font::make(file, {.size = size, .density = density}).value_or(nullptr);
}

// The caches depend only on `k`, units times density: with `u` 2 and density 1.5, a font of size
// 10 is rendered at 30 px. A layout that merely moves keeps them.
void Paint::fit(const Layout& layout, float density) {
  float k = layout.u * density;
  if (k != k_) {
    fonts_.clear();
    corners_.clear();
  }
  layout_ = layout;
  density_ = density;
  k_ = k;
}

// Font sizes are in px, as texts are drawn unscaled.
host::Font* Paint::font(Type type) {
  // The lookup adds an empty entry for a new type. If the font cannot be made, the entry stays
  // null and the next call tries again.
  Ref<host::Font>& font = fonts_[type];
  if (!font) font = typeface(type.size * k_, 1, type.bold);
  return font.get();
}

// Measured at the real px size and divided back into units, so it agrees with what `text` draws.
// Without a font it is 0.
float Paint::width(std::string_view text, Type type) {
  host::Font* f = font(type);
  return f ? f->width(text) / k_ : 0;
}

// Adds up character widths and remembers in `fits` the longest start that leaves space for the
// dots. With a width of 100 and dots of 10, `room` is 90: a text of 95 comes back whole, one of
// 105 is cut after the last character that ends within 90.
std::string Paint::cut(std::string_view text, Type type, float width) {
  const float room = width - this->width(DOTS, type);
  float used = 0;   // summed up, rounding may make it slightly longer than the whole
  size_t fits = 0;  // length of the text before the dots
  for (size_t at = 0; at < text.size();) {
    // Bytes of the form 10xxxxxx continue a UTF-8 character, so a cut never falls inside one.
    size_t next = at + 1;
    while (next < text.size() && (uint8_t(text[next]) & 0xC0) == 0x80) ++next;
    used += this->width(text.substr(at, next - at), type);
    // The small tolerance absorbs the rounding of the sum. A text beyond the byte budget is cut
    // even if it would fit, which also limits how many characters are measured.
    if (used > width + 0.01f || next > budget::MESSAGE) {
      text = text.substr(0, fits);
      while (text.ends_with(' ')) text.remove_suffix(1);
      return std::string(text).append(DOTS);
    }
    at = next;
    if (used <= room) fits = at;
  }
  return std::string(text);
}

std::string Paint::cutStart(std::string_view text, Type type, float width) {
  const float room = width - this->width(DOTS, type);
  float used = 0;
  size_t shown = text.size();  // where the text goes on after the dots
  // Walks from the end towards the start, stepping back over continuation bytes to the first byte
  // of each character. `shown` moves along only while the dots still fit in front.
  for (size_t at = text.size(); at > 0;) {
    size_t before = at - 1;
    while (before > 0 && (uint8_t(text[before]) & 0xC0) == 0x80) --before;
    used += this->width(text.substr(before, at - before), type);
    if (used > width + 0.01f || text.size() - before > budget::MESSAGE) return std::string(DOTS).append(text.substr(shown));
    at = before;
    if (used <= room) shown = at;
  }
  return std::string(text);
}

// An empty text or a missing font gives no lines. The text is limited to the page budget first,
// and the width is passed in px as the font was made in px.
std::vector<std::string> Paint::wrap(std::string_view text, Type type, float width) {
  host::Font* f = font(type);
  return f && !text.empty() ? f->wrap(budget::cut(text, budget::PAGE), width * k_) : std::vector<std::string>();
}

// Saves the whole graphics state, which `end` restores, so the two must be paired. Scaling by 1 /
// density undoes the window's density, and the rounded offset keeps the px grid of `px` aligned
// with the target's.
void Paint::begin() {
  g_->pushAll();
  g_->origin();
  g_->setBlend(host::Blend::Alpha);
  g_->setShader(nullptr);
  g_->setScissor({});
  g_->scale(1 / density_, 1 / density_);
  g_->translate(std::round(layout_.left * density_), std::round(layout_.top * density_));
}
void Paint::end() { g_->popAll(); }

// Rounds both edges instead of the size, so neighbours meet without a gap. At a scale of 1.5,
// units 1 to 2 become px 2 to 3, and units 2 to 3 become px 3 to 5.
Rect Paint::px(Rect r) const {
  float x = std::round(r.x * k_), y = std::round(r.y * k_);
  return {x, y, std::round((r.x + r.w) * k_) - x, std::round((r.y + r.h) * k_) - y};
}

// The scissor is given in window units, apart from the transform set by `begin`, so the offset is
// added here and the density divided out.
void Paint::clip(Rect rect) {
  Rect p = px(rect);
  float x = std::round(layout_.left * density_), y = std::round(layout_.top * density_);
  g_->setScissor(Rect{(p.x + x) / density_, (p.y + y) / density_, p.w / density_, p.h / density_});
}

void Paint::fill(Rect rect, Color color) {
  use(color);
  g_->rectangle(true, px(rect));
}

// Approximates how much of a px is inside a circle, by its centre's distance from the edge.
static float covered(float x, float y, float centre, float radius) {
  // A px centre right on the edge counts half. With radius 5, a distance of 4.5 gives 1 and 5.5
  // gives 0.
  return std::clamp(radius - std::hypot(x - centre, y - centre) + 0.5f, 0.f, 1.f);
}

// A round frame whose middle row and column can be stretched. Rendered for its exact size, so that its edges are always smooth.
const Ref<host::Image>& Paint::corner(int radius, int thickness) {
  // An image that is no longer alive is rendered again. The returned reference points into the map
  // and holds until `fit` clears it.
  Ref<host::Image>& image = corners_[{radius, thickness}];
  if (image && image->alive()) return image;
  // The odd size leaves one middle row and column to stretch: radius 4 gives 9 px, with the middle
  // at index 4.
  int size = 2 * radius + 1;
  host::ImageData data(size, size, {255, 255, 255, 0});
  // For radius 4 and thickness 2 the circles have radii 4.5 and 2.5. If the thickness uses up the
  // whole radius, `inner` is not positive and the disc stays filled.
  float centre = float(size) / 2, outer = centre, inner = thickness ? centre - float(thickness) : 0;
  for (int y = 0; y < size; ++y)
    for (int x = 0; x < size; ++x) {
      float share = covered(float(x) + 0.5f, float(y) + 0.5f, centre, outer);
      if (inner > 0) share -= covered(float(x) + 0.5f, float(y) + 0.5f, centre, inner);
      // Only alpha varies, over white, so that the colour set when drawing tints the image.
      data.row(y)[x].a = uint8_t(std::lround(std::clamp(share, 0.f, 1.f) * 255));
    }
  return image = g_->newImage(data);
}

// The corners keep their size while the middle px is stretched. A panel 100 px wide with corner 8
// is split into 8, 84 and 8.
void Paint::drawNinePatch(const Ref<host::Image>& image, int corner, bool hollow, Rect r, Color color) {
  if (!image) return;
  use(color);
  float c = float(corner);
  const float from[] = {0, c, c + 1}, size[] = {c, 1, c};
  const float xs[] = {r.x, r.x + c, r.x + r.w - c}, ys[] = {r.y, r.y + c, r.y + r.h - c};
  const float ws[] = {c, r.w - 2 * c, c}, hs[] = {c, r.h - 2 * c, c};
  for (int i = 0; i < 9; ++i) {
    int x = i % 3, y = i / 3;
    // A side exactly twice the corner has no middle part. A ring leaves out its centre, so nothing
    // is drawn over its content.
    if (ws[x] <= 0 || hs[y] <= 0 || (hollow && i == 4)) continue;
    g_->draw(image, {from[x], from[y], size[x], size[y]}, xs[x], ys[y], {.sx = ws[x] / size[x], .sy = hs[y] / size[y]});
  }
}

void Paint::box(Rect rect, float radius, Color color) {
  Rect r = px(rect);
  // Limited to half of each side, so that opposite corners cannot overlap.
  int corner = int(std::min({std::round(radius * k_), r.w / 2, r.h / 2}));
  if (corner < 1) return fill(rect, color);
  drawNinePatch(this->corner(corner, 0), corner, false, r, color);
}

void Paint::ring(Rect rect, float radius, float thickness, Color color) {
  Rect r = px(rect);
  // Corner and line are at least 1 px, so a thin ring does not vanish at a small scale.
  int corner = std::max(1, int(std::min({std::round(radius * k_), r.w / 2, r.h / 2})));
  drawNinePatch(this->corner(corner, std::max(1, int(std::lround(thickness * k_)))), corner, true, r, color);
}

void Paint::fade(Rect rect, Color color, bool down) {
  // Two opaque px above two transparent ones, made once and again only if the image is lost.
  // Linear filtering does the gradient.
  if (!fade_ || !fade_->alive()) {
    host::ImageData data(2, 2, {255, 255, 255, 255});
    data.set(0, 1, {255, 255, 255, 0});
    data.set(1, 1, {255, 255, 255, 0});
    if (!(fade_ = g_->newImage(data))) return;
    fade_->setFilter(host::Filter::Linear);
  }
  Rect r = px(rect);
  use(color);
  // The source runs from the centre of the first row to the centre of the second, so the blend
  // covers the full range. For the other direction the image starts at the bottom edge and is
  // flipped by a negative scale.
  g_->draw(fade_, {.5f, .5f, 1, 1}, r.x, down ? r.y : r.y + r.h, {.sx = r.w, .sy = down ? r.h : -r.h});
}

void Paint::text(std::string_view text, float x, float baseline, Type type, Color color, Align align) {
  host::Font* f = font(type);
  if (!f || text.empty()) return;
  float left = x * k_;
  if (align != Align::Left) left -= f->width(text) * (align == Align::Centre ? 0.5f : 1.f);
  use(color);
  g_->setFont(f);
  // `print` takes the top of the line, so the ascent is subtracted from the baseline. Whole px
  // keep the letters sharp: at 20 px the ascent of 18.6 becomes 19.
  g_->print(text, std::round(left), std::round(baseline * k_) - std::ceil(type.size * k_ * ASCENT));
}

void Paint::picture(const Ref<host::Surface>& picture, Rect rect, float alpha) {
  if (!picture) return;
  alpha *= this->alpha;
  g_->setBlend(host::Blend::AlphaPre);
  // With premultiplied colours the alpha must scale all four channels. The usual blend mode is put
  // back afterwards, as the other methods expect it.
  g_->setColor({alpha, alpha, alpha, alpha});
  g_->draw(picture, rect.x * k_, rect.y * k_, {.sx = rect.w * k_ / float(picture->width()), .sy = rect.h * k_ / float(picture->height())});
  g_->setBlend(host::Blend::Alpha);
}

}  // namespace launcher
