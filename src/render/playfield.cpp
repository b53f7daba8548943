/*
 * Works out where a handheld picture lies in the window and keeps the rectangles that drawing has
 * entered. `measure` stores the window's size and density, on which `fit` relies. `fit` asks in
 * turn for the faithful scale, the watch, a touch skin and at last the ordinary layout for the
 * generation; the first that applies wins. `push` and `pop` must come in pairs, with the same
 * graphics, because they also save and restore its state.
 */
#include "render/playfield.hpp"

#include "display/display.hpp"

namespace render {

static constexpr double NEARLY = 1e-6;   // a px that rounding took away
static constexpr double SMALLEST = 0.5;  // the smallest size of a picture beside touch controls, as a fraction of what the window holds

void Playfield::measure() {
  size_ = {};
  auto mode = window_.mode();
  // Without a usable window the size stays 0 and the density 1, and `fit` falls back on the
  // picture's own size.
  if (!mode || mode->width <= 0 || mode->height <= 0) return;
  float w = float(mode->width), h = float(mode->height);
  auto [columns, rows] = window_.pixelSize();
  size_ = {w, h, columns > 0 ? float(columns) / w : 1, rows > 0 ? float(rows) / h : 1};
}

std::optional<int> Playfield::faithfulScale() const {
  if (!display_) return {};
  return display_->faithfulRes.scaleCap();
}

int Playfield::modeSerial() const { return display_ ? display_->faithfulRes.modeSerial() : 0; }

Fit Playfield::fit(float w, float h, int uiW, int uiH, int generation, bool fill) const {
  double dx = size_.dpiX, dy = size_.dpiY;
  // Written as a negation so that NaN is replaced as well.
  if (!(w > 0)) w = size_.w > 0 ? size_.w : float(uiW);
  if (!(h > 0)) h = size_.h > 0 ? size_.h : float(uiH);
  auto largest = [&](double width, double height) {
    // 1000 × 700 px for a picture of 160 × 144 gives min(6.25, 4.86), so 4 without `fill`. The
    // scale does not go below 1, even if the picture is then larger than its room.
    double k = std::min(width * dx / uiW, height * dy / uiH);
    return fill ? k : std::max(1.0, std::floor(k + NEARLY));
  };
  // The corner lies on a whole px, whatever the middle is.
  auto at = [&](double k, double x, double y) {
    // At 2 px per unit, 10.3 units are 20.6 px; rounded down to 20 they give 10 units.
    double ox = std::floor(x * dx + NEARLY) / dx, oy = std::floor(y * dy + NEARLY) / dy;
    return Fit{float(k / dx), float(k / dy), float(ox), float(oy), float(uiW * k / dx), float(uiH * k / dy), float(k)};
  };
  auto middle = [&](double k, const host::Rect& in, double lift = 0) {
    return at(k, in.x + (in.w - uiW * k / dx) / 2, in.y + (in.h - uiH * k / dy) / 2 - lift);
  };
  auto lifted = [&](double k) {
    bool centred = !display_ || generation == 3 || display_->screenPosition.mode() == "center";
    if (centred || display_->screenPosition.skinActive(w, h)) return middle(k, {0, 0, w, h});
    auto& position = display_->screenPosition;
    return middle(k, {0, 0, w, h}, position.lift(h * dy, uiH * k, position.safeTop() * dy) / dy);
  };
  // Keeps the text readable: the picture moves, or becomes smaller, until no touch control lies on it. Its frame may be covered if there is
  // no place for all of it.
  auto besideThumbs = [&](double most, auto place) {
    auto clear = [&](const Fit& fit, float frame) {
      const float edge = frame * fit.sx;
      return !display_->screenPosition.covered({fit.ox + edge, fit.oy + edge, fit.vpw - 2 * edge, fit.vph - 2 * edge});
    };
    const Fit wished = place(most);
    // Controls are considered only for the measured window; for another size the wished place
    // stands.
    if (!display_ || w != size_.w || h != size_.h || clear(wished, 0)) return wished;
    const host::Rect safe = display_->safeArea.windowRect();
    // Size matters most, then a clear frame, then a short move. With `most` 4 the scales 4, 3 and
    // 2 are tried, each first with the whole picture clear, then with 8 handheld px at each edge
    // allowed under a control.
    for (double k = most; k >= SMALLEST * most; --k)
      for (const float frame : {0.f, 8.f}) {
        Fit fit = place(k);
        const float step = (frame > 0 ? 4.f : 2.f) * fit.sy, y = fit.oy, above = y - safe.y, below = safe.y + safe.h - fit.vph - y;
        for (float by = 0; by <= std::max({above, below, 0.f}); by += step)
          for (float way : {-by, by}) {
            // Moves that would leave the safe area are skipped. Up is tried before down at equal
            // distance.
            if (by > 0 && (-way > above || way > below)) continue;
            fit.oy = y + way;
            if (clear(fit, frame)) return fit;
          }
      }
    return wished;
  };

  // The faithful scale is an upper limit: 3 stays 3 where 5 would fit, but becomes 2 where only 2
  // fits.
  if (auto exact = faithfulScale()) return lifted(std::min(double(*exact), largest(w, h)));
  if (const WatchLinks& watch = links.watch; watch.active && watch.uiScale && watch.screenRect) {
    host::Rect square = watch.screenRect(w, h);
    if (auto k = watch.uiScale(square.w * dx, square.h * dy, uiW, uiH); k && *k > 0) return middle(*k, square);
  }
  if (auto skin = cutout(w, h)) {
    const auto& [x, y, width, height] = skin->rect;
    if (!skin->fill || generation == 3) return middle(largest(width, height), skin->rect);
    float sx = width / float(uiW), sy = height / float(uiH);
    // Stretching may give the axes different scales; `k` reports the smaller one.
    return {sx, sy, x, y, width, height, float(std::min(sx * dx, sy * dy))};
  }
  if (generation != 3) return besideThumbs(largest(w, h), lifted);

  host::Rect safe{0, 0, w, h};
  if (display_ && w == size_.w && h == size_.h) safe = display_->safeArea.windowRect();
  if (safe.h <= safe.w) return besideThumbs(largest(safe.w, safe.h), [&](double k) { return middle(k, safe); });
  return besideThumbs(std::max(1.0, std::floor(safe.w * dx / uiW + NEARLY)), [&](double k) {  // held upright, it lies above the controls
    // Centres the picture in the upper 48% of the safe height, at least 4 units from its top: of
    // 800 units, 384 are used, and a picture 240 high starts at 72.
    return at(k, safe.x + (safe.w - uiW * k / dx) / 2, safe.y + std::max(4.0, (safe.h * 0.48 - uiH * k / dy) / 2));
  });
}

std::optional<SkinRect> Playfield::cutout(float w, float h) const {
  if (!links.skinRect) return {};
  auto skin = links.skinRect(w, h, 0, 0);
  return skin && skin->rect.w > 0 && skin->rect.h > 0 ? skin : std::nullopt;
}

host::Rect Playfield::rect(float w, float h) const {
  if (!entered_.empty()) return entered_.back();
  auto skin = cutout(w, h);
  return skin ? skin->rect : host::Rect{0, 0, w, h};
}

int Playfield::pixelScale(float w, float h, int nativeW, int nativeH, float ratio) {
  return std::max(1, int(std::floor(std::min(double(w) * ratio / nativeW, double(h) * ratio / nativeH) + NEARLY)));
}

host::Rect Playfield::push(host::Graphics* graphics, float w, float h) {
  host::Rect field = rect(w, h);
  // Remembers the count before this entry, so that `pop` also drops whatever `enter` added since.
  frames_.push_back(entered_.size());
  entered_.push_back(field);
  if (graphics) {
    graphics->pushAll();
    graphics->intersectScissor(field);
    graphics->translate(field.x, field.y);
  }
  return field;
}

void Playfield::pop(host::Graphics* graphics) {
  // A `pop` without a `push` does nothing, not even to the graphics state.
  if (frames_.empty()) return;
  entered_.resize(frames_.back());
  frames_.pop_back();
  if (graphics) graphics->popAll();
}

}  // namespace render
