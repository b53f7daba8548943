// `Paint`: texts, panels, rings and shades with smooth edges, in units of the drawing. Measures without graphics too.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "host/graphics.hpp"
#include "launcher/look.hpp"

namespace launcher {

enum class Align { Left, Centre, Right };

Ref<host::Font> typeface(float size, float density, bool bold);

class Paint {
 public:
  explicit Paint(host::Graphics* graphics) : g_(graphics) {}
  void fit(const Layout& layout, float density);  // `density`: px in a unit of the window

  float width(std::string_view text, Type type);
  std::string cut(std::string_view text, Type type, float width);  // a longer one ends in "…"
  std::vector<std::string> wrap(std::string_view text, Type type, float width);

  // Between these two everything below draws, on the target in force.
  void begin();
  void end();
  host::Graphics& graphics() { return *g_; }

  void fill(Rect rect, Color color);
  void box(Rect rect, float radius, Color color);
  void ring(Rect rect, float radius, float thickness, Color color);
  void fade(Rect rect, Color color, bool down = true);  // full at the top (or the bottom), nothing at the other end
  void text(std::string_view text, float x, float baseline, Type type, Color color, Align align = Align::Left);
  void picture(const Ref<host::Surface>& picture, Rect rect, float alpha = 1);  // of a canvas: its colours carry their alpha
  void clip(Rect rect);
  void unclip() { g_->setScissor({}); }

  float alpha = 1;                    // of everything
  float scale() const { return k_; }  // px in a unit of the drawing
  Rect px(Rect rect) const;           // on whole px of the target

 private:
  host::Font* font(Type type);
  void nine(const Ref<host::Image>& image, int corner, bool hollow, Rect px, Color color);
  const Ref<host::Image>& corner(int radius, int thickness);  // 0: filled
  void use(Color color) { g_->setColor(faded(color, alpha)); }

  host::Graphics* g_;
  Layout layout_;
  float density_ = 1, k_ = 1;
  std::map<Type, Ref<host::Font>> fonts_;
  std::map<std::pair<int, int>, Ref<host::Image>> corners_;
  Ref<host::Image> fade_;
};

}  // namespace launcher
