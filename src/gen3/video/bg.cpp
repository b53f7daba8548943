/*
 * Keeps four background layers and draws them onto a screen of 240×160 px. The setters store
 * values in a layer and ignore a number outside 0 to 3; nothing is drawn until `flushPriority` or
 * `flushAll` is called. From there `draw` sets clip, opacity and effects, and `drawCopies` places
 * the picture once or repeats it over the screen.
 */
#include "gen3/video/bg.hpp"

namespace gen3 {
namespace {

constexpr float W = 240, H = 160;

// A value of 512 is 2 px: from a scroll of 10, COORD_ADD gives 12, COORD_SUB 8, and any other mode
// 2.
double changed(double scroll, double value, int mode) {
  double px = value / 256;
  return mode == Bg::COORD_ADD ? scroll + px : mode == Bg::COORD_SUB ? scroll - px : px;
}

// Where copies begin: the last place at or before the screen's edge.
float firstCopy(float origin, float period) {
  // `fmod` keeps the sign of its input, hence the second round. With a period of 64, an origin of
  // 70 gives 6 and then -58; -20 gives 44 and then -20. The period must be above 0.
  float start = std::fmod(std::fmod(origin, period) + period, period);
  return start > 0 ? start - period : start;
}

}  // namespace

// Emptying the layers sets each `id` to 0, so they are numbered again.
void Bg::reset() {
  layers_ = {};
  for (int i = 0; i < COUNT; ++i) layers_[size_t(i)].id = i;
}

Bg::Layer* Bg::get(int bg) { return bg >= 0 && bg < COUNT ? &layers_[size_t(bg)] : nullptr; }

void Bg::initFromTemplates(std::span<const Template> templates) {
  reset();
  for (const Template& from : templates)
    if (Layer* layer = get(from.bg)) {
      layer->priority = from.priority;
      // Of several templates for one layer the last sets the priority, but a single visible one is
      // enough to show it.
      layer->visible |= from.visible;
    }
}

void Bg::setImage(int bg, const Ref<host::Surface>& image, const std::optional<host::Quad>& quad) {
  if (Layer* layer = get(bg)) {
    layer->image = image;
    layer->quad = quad;
  }
}
void Bg::setQuad(int bg, const std::optional<host::Quad>& quad) {
  if (Layer* layer = get(bg)) layer->quad = quad;
}
void Bg::setPriority(int bg, int priority) {
  // `flushAll` goes through 0 to 3, so it would not draw a layer outside them.
  if (Layer* layer = get(bg)) layer->priority = std::clamp(priority, 0, 3);
}
void Bg::show(int bg) {
  if (Layer* layer = get(bg)) layer->visible = true;
}
void Bg::hide(int bg) {
  if (Layer* layer = get(bg)) layer->visible = false;
}
void Bg::setAlpha(int bg, float alpha) {
  if (Layer* layer = get(bg)) layer->alpha = alpha;
}
void Bg::setOffset(int bg, std::optional<float> x, std::optional<float> y) {
  if (Layer* layer = get(bg)) {
    layer->offsetX = x.value_or(layer->offsetX);
    layer->offsetY = y.value_or(layer->offsetY);
  }
}
void Bg::setWrap(int bg, float w, float h) {
  if (Layer* layer = get(bg)) {
    layer->wrapW = w;
    layer->wrapH = h;
  }
}
void Bg::setScrollPx(int bg, std::optional<double> x, std::optional<double> y) {
  if (Layer* layer = get(bg)) {
    layer->scrollX = x.value_or(layer->scrollX);
    layer->scrollY = y.value_or(layer->scrollY);
  }
}
void Bg::changeBgX(int bg, double value, int mode) {
  if (Layer* layer = get(bg)) layer->scrollX = changed(layer->scrollX, value, mode);
}
void Bg::changeBgY(int bg, double value, int mode) {
  if (Layer* layer = get(bg)) layer->scrollY = changed(layer->scrollY, value, mode);
}
void Bg::setFx(int bg, const std::optional<FxParams>& fx) {
  if (Layer* layer = get(bg)) layer->fx = fx;
}
void Bg::setBlend(int bg, const std::optional<BlendParams>& blend) {
  if (Layer* layer = get(bg)) layer->blend = blend;
}
void Bg::setClip(int bg, const std::optional<host::Rect>& clip) {
  if (Layer* layer = get(bg)) layer->clip = clip;
}

bool Bg::hasVisible() const {
  return std::ranges::any_of(layers_, [](const Layer& layer) { return layer.visible && layer.image; });
}

void Bg::flushPriority(int priority) {
  if (!fx_.graphics) return;
  for (int i = COUNT - 1; i >= 0; --i)  // of layers with equal priority the first lies in front
    if (const Layer& layer = *get(i); layer.visible && layer.image && layer.priority == priority) draw(layer);
  // `draw` leaves the layer's opacity in the colour, which would otherwise carry over to what is
  // drawn next.
  fx_.graphics->setColor({});
}

void Bg::flushAll() {
  for (int priority = 3; priority >= 0; --priority) flushPriority(priority);
}

void Bg::draw(const Layer& layer) {
  // An empty clip hides the layer, whereas an absent one does not limit it.
  if (layer.clip && !(layer.clip->w > 0 && layer.clip->h > 0)) return;
  fx_.withClip(layer.clip, [&] {
    fx_.graphics->setColor({1, 1, 1, layer.alpha});
    fx_.draw([&] { drawCopies(layer); }, layer.fx, layer.blend);
  });
}

void Bg::drawCopies(const Layer& layer) {
  host::Quad quad = layer.quad.value_or(host::Quad{0, 0, float(layer.image->width()), float(layer.image->height())});
  // The scroll is rounded down to whole px: 2.5 moves the picture by -2, and -0.5 moves it by 1.
  float x = layer.offsetX - float(std::floor(layer.scrollX)), y = layer.offsetY - float(std::floor(layer.scrollY));
  // One copy, or as many as cover the screen and one more.
  float stepX = layer.wrapW, stepY = layer.wrapH, endX = W + stepX, endY = H + stepY;
  if (stepX > 0) x = firstCopy(x, stepX);
  if (stepY > 0) y = firstCopy(y, stepY);
  // With a step of 64 and a first copy at -20, columns run from -20 to 300, as 364 is not below
  // 240 + 64. The test comes after the drawing, so a step of 0 gives one copy.
  for (float row = y;; row += stepY) {
    for (float column = x;; column += stepX) {
      fx_.graphics->draw(layer.image, quad, column, row);
      if (!(stepX > 0 && column + stepX < endX)) break;
    }
    if (!(stepY > 0 && row + stepY < endY)) break;
  }
}

}  // namespace gen3
