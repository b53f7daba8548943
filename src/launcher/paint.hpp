// `Paint`: draws texts, panels, rings and shadows with smooth edges, in drawing units. Text can be measured without graphics too.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "host/graphics.hpp"
#include "launcher/layout.hpp"

namespace launcher {

enum class Align { Left, Centre, Right };

Ref<host::Font> typeface(float size, float density, bool bold);

class Paint {
 public:
  explicit Paint(host::Graphics* graphics) : g_(graphics) {}
  void fit(const Layout& layout, float density);  // `density`: px per window unit

  float width(std::string_view text, Type type);
  std::string cut(std::string_view text, Type type, float width);       // shortens with "…" to fit
  std::string cutStart(std::string_view text, Type type, float width);  // the same, but keeps the end
  std::vector<std::string> wrap(std::string_view text, Type type, float width);

  // Everything must be drawn between these two, onto the current target.
  void begin();
  void end();
  host::Graphics& graphics() { return *g_; }

  void fill(Rect rect, Color color);
  void box(Rect rect, float radius, Color color);
  void ring(Rect rect, float radius, float thickness, Color color);
  void fade(Rect rect, Color color, bool down = true);  // opaque at the top (or bottom), transparent at the other end
  void text(std::string_view text, float x, float baseline, Type type, Color color, Align align = Align::Left);
  void picture(const Ref<host::Surface>& picture, Rect rect, float alpha = 1);  // for canvases, whose colours are premultiplied
  void clip(Rect rect);
  void unclip() { g_->setScissor({}); }

  float alpha = 1;                    // applied to everything
  float scale() const { return k_; }  // px per drawing unit
  Rect px(Rect rect) const;           // rounded to whole px of the target

 private:
  host::Font* font(Type type);
  void drawNinePatch(const Ref<host::Image>& image, int corner, bool hollow, Rect px, Color color);
  const Ref<host::Image>& corner(int radius, int thickness);  // `thickness` 0: filled
  void use(Color color) { g_->setColor(faded(color, alpha)); }

  host::Graphics* g_;
  Layout layout_;
  float density_ = 1, k_ = 1;
  std::map<Type, Ref<host::Font>> fonts_;
  std::map<std::pair<int, int>, Ref<host::Image>> corners_;
  Ref<host::Image> fade_;
};

}  // namespace launcher
