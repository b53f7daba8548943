// How a transition is drawn: the field anew where the effect moves it, what has gone black, and the fade over everything.
#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen3/battle_view/transition.hpp"

namespace gen3 {

static void paint(host::Graphics& g, host::Color color, const TransitionView& view) {
  g.setColor(color);
  g.rectangle(true, {float(view.x0), float(view.y0), float(view.x1 - view.x0), float(view.y1 - view.y0)});
  g.setColor({});
}

void BattleTransition::drawWorld(const Ref<host::Canvas>& world, int w, int h) {
  if (phase_ == Idle || options_.overUi || !world || !game_.ui->graphics) return;
  host::Graphics& g = *game_.ui->graphics;
  // Tells the next draw() that this frame is done. draw() uses the flag up, so the transition is
  // not painted twice.
  worldDrawn_ = true;
  // The handheld's picture sits in the middle of the world. With 320 by 180 around 240 by 160,
  // left is 40 and top 10, and the view runs from -40 to 280 and from -10 to 170.
  const int left = (w - TransitionView::W) / 2, top = (h - TransitionView::H) / 2;
  const host::SavedAll saved(g);
  const Ref<host::Canvas> field = effect_ && effect_->redraws() ? captured(g, world) : nullptr;
  g.setTarget(world);
  g.origin();
  g.translate(float(left), float(top));
  render(g, {-left, w - left, -top, h - top}, field);
}

void BattleTransition::draw() {
  if (phase_ == Idle || std::exchange(worldDrawn_, false) || !game_.ui->graphics) return;
  host::Graphics& g = *game_.ui->graphics;
  const host::SavedAll saved(g);
  Ref<host::Canvas> field;
  // Only a transition over the interface takes the current target as its field. Otherwise just
  // pictures, black and fade are laid on top.
  if (const Ref<host::Canvas> target = g.target(); options_.overUi && target && effect_ && effect_->redraws()) {
    g.origin();
    field = captured(g, target);
  }
  render(g, {}, field);
}

// Takes the picture out of the source: it is copied and the source cleared to black, so the caller
// must draw the result back. If no canvas can be made, the source is untouched and nullptr lets
// render() skip the field. The copy is kept and made anew only when the size changes.
Ref<host::Canvas> BattleTransition::captured(host::Graphics& g, const Ref<host::Canvas>& from) {
  if (!copy_ || copy_->width() != from->width() || copy_->height() != from->height())
    copy_ = g.newCanvas({.width = from->width(), .height = from->height(), .wrap = host::Wrap::Repeat});
  if (!copy_) return nullptr;
  const host::SavedAll saved(g);
  g.setTarget(copy_);
  g.origin();
  g.setScissor({});
  g.clear({0, 0, 0, 1});
  g.draw(from, 0, 0);
  g.setTarget(from);
  g.clear({0, 0, 0, 1});
  return copy_;
}

// The order counts: moved field, the effect's pictures, black, the fade over all of these, and
// last post(), which the fade does not darken. A fade is painted even without an effect.
void BattleTransition::render(host::Graphics& g, const TransitionView& view, const Ref<host::Canvas>& field) {
  auto drawn = guard([&] {
    if (effect_) {
      if (field) {
        if (effect_->mosaic())
          drawMosaic(g, view, field);
        else
          drawField(g, view, field);
      }
      effect_->draw(g, view);
      drawBlack(g, view);
    }
    // Channels are full at 31 and the strength at 16, so y = 8 covers the view by half.
    if (const FxParams fade = pal_.fx(0); fade.y > 0)
      paint(g, {fade.color[0] / 31, fade.color[1] / 31, fade.color[2] / 31, fade.y / 16}, view);
    if (effect_) effect_->post(g, view);
  });
  if (!drawn) Logger::warn("[game3/battle_transition] %s", drawn.error());
}

// Neighbouring rows with the same shift are drawn as one piece. What leaves on one side comes in on the other.
void BattleTransition::drawField(host::Graphics& g, const TransitionView& view, const Ref<host::Canvas>& field) {
  for (int y = view.y0; y < view.y1;) {
    const TransitionEffect::Offset offset = effect_->shift(y, view);
    int end = y + 1;
    while (end < view.y1 && effect_->shift(end, view) == offset) ++end;
    // The source is in canvas pixels, the target in view coordinates: with y0 = -10, row -10 reads
    // canvas row 0. A shift reads past the canvas edge and relies on the Repeat wrap set in
    // captured().
    g.draw(field, {float(offset.x), float(y + offset.y - view.y0), float(view.x1 - view.x0), float(end - y)}, float(view.x0), float(y));
    y = end;
  }
}

// Scales the field down, so that each block is one pixel, and up again.
void BattleTransition::drawMosaic(host::Graphics& g, const TransitionView& view, const Ref<host::Canvas>& field) {
  const int side = effect_->mosaic() + 1;
  // Rounds down below zero too: with side 4, -10 gives -3, where plain division would give -2.
  // This keeps the blocks aligned to the corner of the handheld's picture.
  auto down = [side](int v) { return (v - ((v % side) + side) % side) / side; };
  const int left = down(view.x0), top = down(view.y0), w = down(view.x1 - 1) - left + 1, h = down(view.y1 - 1) - top + 1;
  if (!blocks_ || blocks_->width() < w || blocks_->height() < h) blocks_ = g.newCanvas({.width = w, .height = h});
  if (!blocks_) return;
  g.draw(field, float(view.x0), float(view.y0));  // blocks that begin beyond the edge stay as they are
  {
    const host::SavedAll saved(g);
    const float part = 1 / float(side);
    g.setTarget(blocks_);
    g.origin();
    g.setScissor({});
    g.clear({0, 0, 0, 0});
    // The offsets lay the centre of a block's first pixel on the centre of its pixel in blocks_,
    // so the block takes the colour of its upper left corner.
    g.draw(field, .5f - float(left) - (.5f - float(view.x0)) * part, .5f - float(top) - (.5f - float(view.y0)) * part,
           {.sx = part, .sy = part});
  }
  g.draw(blocks_, {0, 0, float(w), float(h)}, float(left * side), float(top * side), {.sx = float(side), .sy = float(side)});
}

void BattleTransition::drawBlack(host::Graphics& g, const TransitionView& view) const {
  // Windows know only the handheld's rows, while black() answers for every row of the view.
  const bool window = effect_->inWindow();
  auto spansOf = [&](int y) { return window ? effect_->window(std::clamp(y, 0, TransitionView::H - 1)) : effect_->black(y, view); };
  g.setColor({0, 0, 0, 1});
  for (int y = window ? 0 : view.y0, last = window ? TransitionView::H : view.y1; y < last;) {
    const Spans spans = spansOf(y);
    int end = y + 1;
    while (end < last && spansOf(end) == spans) ++end;
    for (int i = 0; i < spans.count; ++i) {
      const auto [from, to] = spans.at[size_t(i)];
      g.rectangle(true, {float(from), float(y), float(to - from), float(end - y)});
    }
    y = end;
  }
  // Outside the handheld's picture its edges continue, away from the middle.
  constexpr float X = TransitionView::W / 2., Y = TransitionView::H / 2., FAR = 64;
  // Fills the wedge from the segment to points 64 times as far from the middle: x = 240 goes to
  // 120 + 120 * 64 = 7800.
  auto ray = [&](float ax, float ay, float bx, float by) {
    auto away = [](float v, float middle) { return middle + (v - middle) * FAR; };
    g.polygon(true, std::array{ax, ay, bx, by, away(bx, X), away(by, Y), away(ax, X), away(ay, Y)});
  };
  // drawWorld() rounds the left and upper margins down, so the right and lower ones are never
  // smaller and testing them is enough.
  if (window && (view.x1 > TransitionView::W || view.y1 > TransitionView::H)) {
    for (int y : {0, TransitionView::H - 1}) {
      const Spans spans = spansOf(y);
      const float edge = y ? TransitionView::H : 0;
      for (int i = 0; i < spans.count; ++i) ray(float(spans.at[size_t(i)].from), edge, float(spans.at[size_t(i)].to), edge);
    }
    for (int x : {0, TransitionView::W - 1})
      for (int y = 0; y < TransitionView::H; ++y) {
        const Spans spans = spansOf(y);
        const float edge = x ? TransitionView::W : 0;
        for (int i = 0; i < spans.count; ++i)
          if (spans.at[size_t(i)].from <= x && x < spans.at[size_t(i)].to) ray(edge, float(y), edge, float(y + 1));
      }
  }
  g.setColor({});
}

}  // namespace gen3
