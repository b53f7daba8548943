/*
 * Draws text as one picture per glyph. `print` splits at line breaks only, while `printf` takes
 * its lines from the font for a given width and aligns them; both hand single lines to `text`,
 * which moves x on by each glyph's advance.
 */
#include "host/font_glyphs.hpp"
#include "host/graphics_impl.hpp"

namespace host {

void Graphics::setFont(const Ref<Font>& font) { impl_->now.font = font; }

Ref<Font> Graphics::font() const {
  if (impl_->now.font) return impl_->now.font;
  if (!impl_->typeface) {
    const DrawTarget& screen = impl_->screen();
    float density = screen.height > 0 ? float(screen.rows) / screen.height : 1;
    // Made on first need and then kept. After a failure the result is null, `print` and `printf`
    // draw nothing, and the next call tries again.
    if (auto made = Font::make({}, {.density = density})) impl_->typeface = *made;
  }
  return impl_->typeface;
}

void Graphics::Impl::text(Graphics& graphics, Font& font, std::string_view line, float x, float y, float scale) {
  Font::Glyphs& glyphs = font.glyphs();
  for (size_t at = 0; at < line.size();) {
    auto [letter, length] = letterAt(line, at);
    at += length;
    const auto& glyph = glyphs.pictured(letter, graphics);
    if (glyph.page >= 0) {
      // Converts from the size on the page to the size in units: a part 24 wide for a glyph of
      // width 12 is drawn at half size when `scale` is 1.
      float sx = glyph.width / glyph.part.w * scale, sy = glyph.height / glyph.part.h * scale;
      picture(*glyphs.pages[glyph.page], glyph.part, {sx, 0, 0, sy, x + glyph.left * scale, y + glyph.top * scale});
    }
    x += glyph.advance * scale;
  }
}

void Graphics::print(std::string_view text, float x, float y, float scale) {
  Ref<Font> font = this->font();
  if (!font || !active()) return;
  // An empty line still moves y down, so "a\n\nb" puts b two heights below a.
  for (size_t start = 0; start <= text.size(); y += font->height() * scale) {
    size_t end = std::min(text.find('\n', start), text.size());
    impl_->text(*this, *font, text.substr(start, end - start), x, y, scale);
    start = end + 1;
  }
}

void Graphics::printf(std::string_view text, float x, float y, float width, Align align) {
  Ref<Font> font = this->font();
  if (!font || !active()) return;
  font->glyphs().lines(text, width, [&](std::string_view line) {
    float spare = align == Align::Left ? 0 : width - font->glyphs().width(line);
    // Letters stay on whole px of their own size.
    float left = align == Align::Center ? std::floor(spare / 2) : spare;
    impl_->text(*this, *font, line, x + left, y, 1);
    y += font->height();
  });
}

}  // namespace host
