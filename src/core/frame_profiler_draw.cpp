/*
 * Paints the profiler's overlay text on a dark box in the top left corner, and does nothing while
 * the profiler is off.
 */
#include "core/frame_profiler.hpp"
#include "host/graphics.hpp"

namespace core {

void FrameProfiler::draw(host::Graphics& graphics, float windowHeight) {
  if (!enabled_) return;
  const std::string& text = overlayText();
  host::SavedAll saved(graphics);
  graphics.origin();
  // Whole steps only and at least 1: a height of 1080 gives 2, 800 gives 1.
  float scale = std::max(1.0f, std::floor(windowHeight / 540));
  graphics.scale(scale, scale);
  auto font = graphics.font();
  float width = font ? font->width(text) : 0, lines = 1 + float(std::count(text.begin(), text.end(), '\n'));
  graphics.setColor({0, 0, 0, 0.6f});
  graphics.rectangle(true, {4, 4, width + 8, (font ? font->height() : 0) * lines + 8});
  graphics.setColor({1, 1, 1, 1});
  graphics.print(text, 8, 8);
}

}  // namespace core
