/*
 * Draws the launcher from state that `update` prepared, and does nothing without active graphics.
 * The page goes through `page_`, while the chosen card's finish is painted over it separately, so
 * its animation does not mark the page as changed. The capture is taken last and includes both.
 */
#include "host/files.hpp"
#include "launcher/launcher_context.hpp"
#include "launcher/window_fit.hpp"

namespace launcher {

void LauncherContext::fit() {
  if (Layout layout = fitToWindow(services, paint); layout != ui.layout) ui.fit(layout);
}

// While the shelf moves, the accent colour is mixed from both cards.
Color LauncherContext::accent() const {
  // At 1.25 the colour lies a quarter of the way from card 1 to card 2. Clamping covers positions
  // beyond either end.
  float at = shelf.at.at();
  size_t left = size_t(std::clamp(at, 0.f, float(shelf.cards.size() - 1))), right = std::min(left + 1, shelf.cards.size() - 1);
  return mix(shelf.cards[left].look.accent(), shelf.cards[right].look.accent(), std::clamp(at - float(left), 0.f, 1.f));
}

void LauncherContext::drawPage() {
  Color color = accent();
  Rect window = ui.layout.window;
  paint.begin();
  paint.fill(window, DEEP);
  paint.fade(window, mix(GROUND, color, 0.16f));
  paint.end();
  ui.draw(color);
}

void LauncherContext::draw(const std::string& capturePath) {
  host::Graphics* g = services.graphics;
  if (!g || !g->active()) return;
  fit();
  page_.draw(*g, ui.layout, paint, [this] { drawPage(); });

  if (screen == "games" && ui.sheet().empty() && !shelf.card().look.finish.empty()) {
    paint.begin();
    art.finish(paint, shelf.card().look, cardBox(shelf.chosen), shine_);
    paint.end();
  }
  if (!capturePath.empty()) (void)host::NativeFiles::write(capturePath, g->capture().encodePng());
}

}  // namespace launcher
