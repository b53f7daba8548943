// The kept picture of a page: an idle frame draws it once, and nothing else.
#include "host/files.hpp"
#include "launcher/desk.hpp"
#include "launcher/window_fit.hpp"

namespace launcher {

// Keeps the launcher's page in a canvas and copies it to the window each frame. `draw` fits the
// layout first, replaces a canvas that no longer matches, and renders the page again only if it is
// new or marked as fresh. Without a canvas the page is drawn directly.
void Desk::fit() {
  Layout layout = fitToWindow(services, paint);
  if (layout == ui.layout) return;
  ui.layout = layout;
  ui.changed();
}

// On its way from one card to the next the page takes on the colour in between.
Color Desk::accent() const {
  float at = shelf.at.at();
  // Needs at least one card. At 2.25 the colour is a quarter of the way from card 2 to card 3; on
  // the last card both sides are the same.
  size_t left = size_t(std::clamp(at, 0.f, float(shelf.cards.size() - 1))), right = std::min(left + 1, shelf.cards.size() - 1);
  return mix(shelf.cards[left].look.accent(), shelf.cards[right].look.accent(), std::clamp(at - float(left), 0.f, 1.f));
}

void Desk::drawPage() {
  Color color = accent();
  Rect window = ui.layout.window;
  paint.begin();
  paint.fill(window, DEEP);
  paint.fade(window, mix(GROUND, color, 0.16f));
  paint.end();
  ui.draw(color);
}

void Desk::draw(const std::string& capturePath) {
  host::Graphics* g = services.graphics;
  if (!g || !g->active()) return;
  fit();
  const Rect& window = ui.layout.window;
  int width = int(std::lround(window.w * ui.layout.u)), height = int(std::lround(window.h * ui.layout.u));
  float density = paint.scale() / ui.layout.u;
  if (!page_ || !page_->alive() || page_->width() != width || page_->height() != height || page_->density() != density) {
    page_ = g->newCanvas({.width = width, .height = height, .density = density});
    fresh_ = true;
  }
  if (page_ && fresh_) {
    // Restores the graphics state at the end of the block, so the copy below goes to the window
    // and not into the page.
    host::SavedAll saved(*g);
    g->setTarget(page_);
    drawPage();
  }
  fresh_ = false;
  g->setColor(WHITE);
  if (page_)
    g->draw(page_, 0, 0);
  else
    drawPage();

  // The finish moves, so it is drawn over the copy and never becomes part of the kept page.
  if (screen == "games" && ui.sheet().empty() && !shelf.card().look.finish.empty()) {
    paint.begin();
    art.finish(paint, shelf.card().look, cardBox(shelf.chosen), shine_);
    paint.end();
  }
  if (!capturePath.empty()) (void)host::NativeFiles::write(capturePath, g->capture().encodePng());
}

}  // namespace launcher
