/*
 * Draws one battler from three sources: its look, its `BattlerPresent`, which the animations
 * change, and the highlight of the current choice. `draw` picks the substitute or the battler's
 * own picture, finds the middle with `place`, sets colour and tint, paints, and then lays the stat
 * mask on top. Shader, blend mode and draw colour are shared state of the graphics, so they are
 * set back before the next picture. `middleOf` goes through `place` too, so its point follows the
 * same offsets.
 */
#include "gen3/battle_view/battler_sprite.hpp"

#include "host/shaders.hpp"

namespace gen3 {

// Half of a 64 px frame. Pictures are turned and scaled around this point, so the positions passed
// on are middles, not corners.
static constexpr float HALF = 32;

Ref<host::Image> BattlerSprites::dollOf(int position) const {
  // Without a pack or graphics the battler itself is shown, even if it has a substitute.
  if (!vm_.present[size_t(position)].substitute || !vm_.pack || !ui_.graphics) return nullptr;
  return vm_.pack->doll(*ui_.graphics, position % 2);
}

// A substitute stands at a fixed height, whatever its owner looks like.
auto BattlerSprites::place(int position, const BattlerLook& look, bool doll, const BattlerHighlight& chosen) const -> Middle {
  const BattlerPresent& present = vm_.present[size_t(position)];
  if (!doll) {
    const auto [x, y] = pics.center(position, look);
    // The bounce of the highlight moves only the battler's own picture, not a substitute.
    return {float(x) + present.ox, float(y + chosen.dez) + present.oy};
  }
  const auto [x, y] = vm_.places.center(position);
  // `substituteY` replaces the standing height, and `oy` is still added to it.
  return {float(x) + present.ox, present.substituteY.value_or(float(y + (position % 2 ? 16 : 17))) + present.oy};
}

auto BattlerSprites::middleOf(const Gen3BattleState& st, int position, const BattlerHighlight& chosen) const -> std::optional<Middle> {
  const BattlerLook look = pics.lookOf(st, position);
  if (!look.who || st.absent[size_t(position)] || vm_.present[size_t(position)].hidden() || chosen.hidden) return {};
  return place(position, look, bool(dollOf(position)), chosen);
}

// Only the first effect that applies.
bool BattlerSprites::tint(int position, const BattlerLook& look, bool doll, const host::Surface& picture, const BattlerHighlight& chosen) {
  constexpr uint16_t WHITE = 0x7FFF;
  const BattlerPresent& present = vm_.present[size_t(position)];
  // The order is the precedence. Each effect answers false when it has nothing to do, and the
  // chain stops at the first true, because a second effect would replace the shader of the first.
  // So a ball's tint hides the grey, and the highlight shows only when nothing else does.
  return (present.ballTint && effects_.blend(*present.ballTint)) ||
         (vm_.tints.gray >> (AnimTints::BATTLERS + position) & 1 && effects_.gray(1)) ||
         effects_.affine(vm_.tints.faded[size_t(AnimTints::BATTLERS + position)]) || effects_.mosaic(present.mosaic, picture) ||
         (look.transformed && !doll && effects_.blend({6, WHITE})) || effects_.blend({chosen.light, WHITE});
}

static host::Placement placement(const BattlerPresent& present) {
  // A flip is a negative horizontal scale, which turns the picture around its middle without
  // moving it.
  return {present.rotation, (present.hFlip ? -1 : 1) * present.scale * present.sx, present.scale * present.sy, HALF, HALF};
}

void BattlerSprites::paint(const Ref<host::Image>& picture, const BattlerPresent& present, const Middle& at) {
  const host::Placement how = placement(present);
  // Shifts are given per line of the screen, so they fit only a picture that is upright and has
  // its full height. Otherwise it is drawn whole and the shifts are ignored.
  if (!present.hShift || how.angle != 0 || how.sy != 1) return ui_.graphics->draw(picture, at.x, at.y, how);
  // Neighbouring rows with the same shift are drawn as one strip.
  const int top = int(std::floor(at.y - HALF + .5f)), height = picture->height();
  // Rows above or below the 160 lines of the screen have no entry and are not shifted.
  auto shift = [&](int row) { return top + row >= 0 && top + row < 160 ? present.hShift->rows[size_t(top + row)] : int16_t(0); };
  // Shifts of 0, 0, 2, 2, 2 give two strips, of 2 and 3 rows. `end` begins after `row`, so each
  // pass advances.
  for (int row = 0, end; row < height; row = end) {
    for (end = row + 1; end < height && shift(end) == shift(row);) ++end;
    ui_.graphics->draw(picture, {0, float(row), float(picture->width()), float(end - row)}, at.x + shift(row), float(top + row),
                       {.sx = how.sx, .ox = HALF});
  }
}

void BattlerSprites::drawStatMask(const Ref<host::Image>& picture, const BattlerPresent& present, const Middle& at) {
  if (!present.statMask || present.statMask->eva <= 0 || !vm_.active || !vm_.pack) return;
  const BattlerPresent::StatMask& mask = *present.statMask;
  host::Placement how = placement(present);
  // The mask's shader takes the picture's place as an upright rectangle, so this pass is not
  // rotated.
  how.angle = 0;
  // Without its own weight the picture gets the rest: 10 sixteenths for the mask leave 6.
  const int eva = std::min(mask.eva, 16), evb = mask.evb ? std::min(*mask.evb, 16) : 16 - eva;
  const float wide = std::abs(how.sx), high = std::abs(how.sy);
  PictureEffects::Mask pass{.layer = vm_.pack->statMask(*ui_.graphics, mask.layer, mask.pal),
                            .x = at.x - HALF * wide,
                            .y = at.y - HALF * high,
                            .w = float(picture->width()) * wide,
                            .h = float(picture->height()) * high,
                            .scrollX = mask.x,
                            .scrollY = mask.y,
                            .mirrored = how.sx < 0};
  auto lay = [&](float share, bool black, host::Blend blend) {
    pass.share = share;
    pass.black = black;
    // Without the shader the pass must be skipped, or the plain picture would be drawn a second
    // time.
    if (!effects_.mask(pass)) return;
    ui_.graphics->setBlend(blend);
    ui_.graphics->draw(picture, at.x, at.y, how);
  };
  // If the weights add up to 16, one alpha pass does both. Otherwise black first dims the picture
  // to its share, then the mask is added: weights 8 and 12 lay black at 4/16, which leaves 12/16,
  // and add the layer at 8/16.
  const bool sums = eva + evb != 16;
  if (sums) lay(1 - float(evb) / 16, true, host::Blend::Alpha);
  lay(float(eva) / 16, false, sums ? host::Blend::Add : host::Blend::Alpha);
  ui_.graphics->setBlend(host::Blend::Alpha);
  effects_.clear();
}

// Stands in for a missing picture, so that motions are still visible.
void BattlerSprites::drawPlaceholder(int position, const BattlerPresent& present, const Middle& at, float alpha) {
  host::Graphics& g = *ui_.graphics;
  const float side = 24 * present.scale;
  const host::Saved saved(g);
  g.translate(at.x, at.y);
  g.rotate(present.rotation);
  g.scale(present.sx, present.sy);
  // The fill comes first, so that the white outline stays on top.
  for (bool filled : {true, false}) {
    const bool white = !filled || (present.flash > 0 && present.flash % 2 == 0);
    g.setColor(white          ? host::Color{1, 1, 1, filled ? alpha : .9f * alpha}
               : position % 2 ? host::Color{.95f, .45f, .35f, alpha}
                              : host::Color{.35f, .55f, .95f, alpha});
    g.rectangle(filled, {-side, -side, 2 * side, 2 * side});
  }
}

void BattlerSprites::draw(const Gen3BattleState& st, int position, const BattlerHighlight& chosen) {
  const BattlerPresent& present = vm_.present[size_t(position)];
  const BattlerLook look = pics.lookOf(st, position);
  if (!ui_.graphics || !look.who || present.hidden() || chosen.hidden) return;
  const Ref<host::Image> doll = dollOf(position), picture = doll ? doll : pics.picture(st, position, look);
  const Middle at = place(position, look, bool(doll), chosen);

  // Odd counts of `flash` make the picture fainter, even ones show it in full, so a falling count
  // flickers.
  const float alpha = present.flash > 0 && present.flash % 2 ? .58f * present.alpha : present.alpha;
  // Full darkening leaves 8/255 of the brightness, not black. A flash suspends it.
  const float shade = present.flash > 0 ? 1 : 1 - present.darken * (1 - 8.f / 255);
  if (!picture) {
    drawPlaceholder(position, present, at, present.alpha);
  } else {
    ui_.graphics->setColor({shade, shade, shade, alpha});
    const bool tinted = tint(position, look, bool(doll), *picture, chosen);
    paint(picture, present, at);
    // Must come before the next picture, which would otherwise get the same tint.
    if (tinted) effects_.clear();
    if (!doll) drawStatMask(picture, present, at);
  }
  // Also undoes the draw colour that the stat mask leaves behind.
  ui_.graphics->setColor({});
}

}  // namespace gen3
