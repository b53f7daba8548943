/*
 * Turns the state of an `AnimVm` into draw calls, one frame at a time. `begin` keeps the VM and
 * lists what is to be seen, so it has to run before the bands. `band` then draws the records whose
 * depths fall into one gap between the battlers' pictures, and the last band lays the veil over
 * them. `sprite` picks the shader: palette indices go through `color`, copies of battlers through
 * `tint`. Colours are premultiplied: `mixed` supplies them, and `band` sets the blend mode they
 * need.
 */
#include "gen3/battle_view/anim_painter.hpp"

#include "gen3/battle_view/battler_effects.hpp"
#include "gen3/video/handheld.hpp"
#include "host/shaders.hpp"

namespace gen3 {

// Tints a picture: each channel times `factor`, plus `added`; transparent pixels stay transparent.
static constexpr std::string_view TINT = R"(
uniform float factor;
uniform vec3 added;
uniform float gray;
vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) {
  vec4 texel = texture(image, uv);
  vec3 shown = clamp(texel.rgb * factor + added, 0.0, 1.0);
  if (gray > 0.5) shown = vec3((shown.r + shown.g + shown.b) / 3.0);
  return vec4(shown * texel.a * color.rgb, texel.a * color.a);
}
)";

// A shader that cannot be made stays null. `sprite` and `background` test `palette_` before they
// call `color`, which does not test it itself.
AnimPainter::AnimPainter(host::Graphics& graphics)
    : graphics(graphics),
      palette_(graphics.newShader(host::shaders::PALETTE).value_or(nullptr)),
      tint_(graphics.newShader(TINT).value_or(nullptr)) {}

// --- colours, as the handheld's palette would have had them

static uint16_t changed(uint16_t color, const std::optional<Blend>& blend, const std::optional<PalAffine>& affine, bool gray) {
  std::array<int, 3> c{color & 31, color >> 5 & 31, color >> 10 & 31};
  auto towards = [&](int coeff, std::array<int, 3> goal) {
    for (size_t i = 0; i < 3; ++i) c[i] = handheld::blend5(c[i], goal[i], coeff);
  };
  if (blend && blend->coeff > 0) towards(blend->coeff, {blend->color & 31, blend->color >> 5 & 31, blend->color >> 10 & 31});
  if (affine) {
    const std::array<float, 3> add{affine->r, affine->g, affine->b};
    auto whole = [](float v) { return std::clamp(int(std::floor(v * 31 + .5f)), 0, 31); };
    // A multiplier from 0 to 1 is redone as a blend in sixteenths: with `m` .5 and `r` .5, `k` is
    // .5, so red goes 8/16 of the way towards 31. With `m` 1 nothing changes, whatever is added;
    // the threshold also keeps the division from zero. Below 0 the sum is taken directly: `m` -1
    // and `r` 1 turn 31 into 0.
    const float k = 1 - affine->m;
    if (affine->m < 0)
      for (size_t i = 0; i < 3; ++i) c[i] = whole(float(c[i]) / 31 * affine->m + add[i]);
    else if (k > .0001f)
      towards(int(std::floor(16 * k + .5f)), {whole(add[0] / k), whole(add[1] / k), whole(add[2] / k)});
  }
  if (gray) c.fill((c[0] + c[1] + c[2]) / 3);
  return uint16_t(c[0] | c[1] << 5 | c[2] << 10);
}

void AnimPainter::color(const AnimColors& colors, const Coloring& how) {
  std::array<float, 64> all{};
  // Entry 0 stays all zero, thus transparent, unless the picture is opaque.
  for (size_t i = how.opaque ? 0 : 1; i < 16; ++i) {
    const uint16_t c = changed(colors[i], how.blend, how.affine, how.gray);
    all[i * 4] = float(c & 31) / 31;
    all[i * 4 + 1] = float(c >> 5 & 31) / 31;
    all[i * 4 + 2] = float(c >> 10 & 31) / 31;
    all[i * 4 + 3] = 1;
  }
  // The palette is sent only when it differs from the last one. The first call does send, since
  // the stored copy starts as zeros and entries 1 to 15 have alpha 1 here.
  if (all != sentPalette_) palette_->send("pal", sentPalette_ = all);
  graphics.setShader(palette_);
}

void AnimPainter::tint(const PalAffine& colors, const std::optional<Blend>& blend, bool gray) {
  if (!tint_) return graphics.setShader(nullptr);
  // Both effects fold into one factor and one sum, the blend coming last: a coefficient of 8
  // halves the picture with its affine change and adds half the goal.
  const float k = blend ? float(std::clamp(blend->coeff, 0, 16)) / 16 : 0, rest = 1 - k;
  const Rgb goal = blend ? fractions(blend->color) : Rgb();
  tint_->send("factor", {colors.m * rest});
  tint_->send("added", {colors.r * rest + goal.r * k, colors.g * rest + goal.g * k, colors.b * rest + goal.b * k});
  tint_->send("gray", {float(gray)});
  graphics.setShader(tint_);
}

// One pass for every way of blending: what is drawn adds `own` of itself and covers `covers` of what lies below.
static host::Color mixed(float own, float covers) { return {own, own, own, covers}; }
// `evb` is what remains of the ground, so the cover is its complement. Weights 8 and 8 give .5 and
// .5; 16 and 16 give 1 and 0, which is purely additive. `alpha` scales both, so at 0 the ground is
// left as it was.
static host::Color mixed(float alpha, const BlendWeights& share) {
  return mixed(alpha * float(std::clamp(share.eva, 0, 16)) / 16, alpha * (1 - float(std::clamp(share.evb, 0, 16)) / 16));
}

// --- a frame

void AnimPainter::begin(AnimVm& shown) {
  vm = &shown;
  order_.clear();
  tasks_.clear();
  holes_.clear();
  for (size_t i = 0; i < vm->sprites.size(); ++i)
    if (const AnimSprite& s = vm->sprites[i]; s.active && s.visible && s.hole)
      holes_.push_back(i);
    else if (s.active && s.visible)
      order_.push_back({vm->places.depth(s, vm->layers), i});
  for (size_t i = 0; i < vm->tasks.size(); ++i)
    if (const AnimTask& t = vm->tasks[i]; t.active && t.draw) tasks_.push_back({t.z, i});
  // Back to front. At equal depth the lower slot is drawn later and so lies on top; the sort is
  // not stable, hence the explicit tie-break.
  std::ranges::sort(order_, [](const Drawn& a, const Drawn& b) { return a.z != b.z ? a.z < b.z : a.slot > b.slot; });
}

void AnimPainter::band(size_t k) {
  graphics.setBlend(host::Blend::AlphaPre);
  if (k == 0) {
    if (vm->background)
      background(*vm->background, vm->backgroundPalette, {.x = double(vm->bg3X), .y = double(vm->bg3Y), .blend = vm->backgroundBlend});
    graphics.setShader(nullptr);
    graphics.setColor(mixed(0, float(vm->backgroundDarkness()) / 16));
    if (vm->backgroundDarkness() > 0) graphics.rectangle(true, {0, 0, 240, 160});
  }
  const std::pair<int, int> depths = vm->places.band(k);
  auto within = [&](const Drawn& d) { return d.z >= float(depths.first) && d.z <= float(depths.second); };
  // Tasks come before the sprites of the same band, in order of their slots; their `z` chooses the
  // band and nothing more.
  for (const Drawn& d : tasks_)
    if (within(d)) vm->tasks[d.slot].draw(vm->tasks[d.slot], *this);
  for (const Drawn& d : order_)
    if (within(d)) sprite(vm->sprites[d.slot]);
  if (k == vm->places.drawOrder().size()) veil();
  graphics.setShader(nullptr);
  graphics.setBlend(host::Blend::Alpha);
  graphics.setColor({});
}

// White or black over the field, down to the panel, with holes where spotlights fall.
void AnimPainter::veil() {
  constexpr host::Rect FIELD{0, 0, 240, 112};
  const auto& [shown, level] = vm->tints.veil;
  if (level <= 0 || !shown) return;
  const float share = float(std::min(level, 16)) / 16, white = shown == AnimTints::Veil::White ? share : 0;
  const host::Color color{white, white, white, share};
  // The canvas is needed only for holes, and is made again once it is no longer alive. Without one
  // the veil falls back to a plain rectangle.
  if (!holes_.empty() && (!veil_ || !veil_->alive())) veil_ = graphics.newCanvas({.width = 240, .height = 112});
  graphics.setShader(nullptr);
  if (holes_.empty() || !veil_) {
    graphics.setColor(color);
    return graphics.rectangle(true, FIELD);
  }
  {
    // The inner block restores target, scissor and blend mode before the canvas is drawn to the
    // screen. Holes are erased from the canvas, not from the field, so what lies below shows
    // through them.
    const host::SavedAll saved(graphics);
    graphics.setTarget(veil_);
    graphics.setScissor({});
    graphics.origin();
    graphics.clear(color);
    graphics.setBlend(host::Blend::Erase);
    for (size_t slot : holes_) sprite(vm->sprites[slot]);
  }
  graphics.setColor({});
  graphics.draw(veil_, FIELD, 0, 0);
}

void AnimPainter::sprite(const AnimSprite& s) {
  if (s.draw) return s.draw(s, *this);
  AnimTag* colors = s.palTag ? s.palTag : s.tag;
  if (s.alpha <= 0 || (!s.tag && !s.picture && s.copyOf < 0)) return;
  const Battler copied = s.copyOf >= 0 && battler ? battler(s.copyOf, s.copiedLook) : Battler();
  if (s.copyOf >= 0 && !copied.picture) return;
  const Ref<host::Image>& picture = copied.picture ? copied.picture : s.picture;
  // Without a picture `s.tag` cannot be null here: the returns above have dropped sprites with no
  // source and copies whose battler has no picture.
  const AnimPicture* sheet = picture ? nullptr : &vm->pack->sheet(graphics, *s.tag, s.w);
  if (sheet && !sheet->image) return;

  // The sprite's own blend wins over that of its palette's sheet, but one with coefficient 0
  // counts as absent.
  const std::optional<Blend> blend = s.blend && s.blend->coeff > 0 ? s.blend : colors ? colors->blend : std::nullopt;
  const AnimColors* shown = sheet && sheet->indexed ? colors->colors.shown() : nullptr;
  if (!shown && sheet && sheet->indexed) shown = s.tag->colors.shown();
  if (shown && palette_)
    color(*shown, {.blend = blend, .affine = s.palAffine.value_or(vm->tints.shown(colors)), .gray = s.gray});
  else if (copied.picture)
    tint(s.palAffine.value_or(vm->tints.faded[size_t(AnimTints::BATTLERS + s.copyOf)]), s.blend, s.gray);
  else
    graphics.setShader(nullptr);

  // A hole ignores the shared weights, since its cover decides how much of the veil is erased.
  if (s.blended && vm->share && !s.hole)
    graphics.setColor(mixed(s.alpha, *vm->share));
  else
    graphics.setColor(mixed(s.alpha, s.additive ? 0 : s.alpha));
  const auto [px, py] = s.pivot.value_or(std::pair(float(s.w) / 2, float(s.h) / 2));
  const host::Placement at{s.rotation, s.hFlip ? -s.scaleX : s.scaleX, s.vFlip ? -s.scaleY : s.scaleY, px, py};
  const float x = std::floor(s.x + s.ox + .5f), y = std::floor(s.y + s.oy + copied.down + .5f);
  if (sheet)
    tiles(s, *sheet, at, x, y);
  else
    graphics.draw(picture, x, y, at);
}

// A frame is a run of tiles. One that begins in the middle of a row is drawn in strips.
void AnimPainter::tiles(const AnimSprite& s, const AnimPicture& sheet, const host::Placement& at, float x, float y) {
  // With a width of 32 there are 4 columns, so tile 6 starts at column 2 of the row at y 8. Each 8
  // px of height then takes two strips: columns 2 and 3 of that row, and columns 0 and 1 of the
  // next, placed to their right.
  const int columns = std::max(s.w / 8, 1), start = s.tile % columns, top = s.tile / columns * 8;
  auto part = [&](int column, int row, int wide, int high, int toColumn, int toRow) {
    host::Placement moved = at;
    // Shifting the origin instead of the position lets all strips turn, scale and flip about the
    // same pivot.
    moved.ox -= float(toColumn * 8);
    moved.oy -= float(toRow);
    const int left = std::min(high, sheet.h - row);
    if (left > 0) graphics.draw(sheet.image, {float(column * 8), float(row), float(wide * 8), float(left)}, x, y, moved);
  };
  if (start == 0) return part(0, top, columns, s.h, 0, 0);
  for (int row = 0; row < s.h; row += 8) {
    part(start, top + row, columns - start, 8, 0, row);
    part(0, top + row + 8, start, 8, columns - start, row);
  }
}

void AnimPainter::rows(int position, const Rows& look) {
  const BattlerPresent* who = vm->shown(position);
  const Battler shown = who && battler ? battler(position, NOBODY) : Battler();
  if (!shown.picture) return;
  const auto [x, y] = vm->places.center(position);
  const AnimPlaces::Figure& figure = vm->places.figures[size_t(position)];
  const int wide = shown.picture->width(), high = shown.picture->height(), left = int(std::floor(float(x - wide / 2) + who->ox + .5f)),
            top = int(std::floor(float(y + figure.offset - (position % 2 ? figure.elevation : 0) - high / 2) + who->oy + shown.down + .5f));
  tint(look.colors.value_or(vm->tints.faded[size_t(AnimTints::BATTLERS + position)]), {}, false);
  graphics.setColor(mixed(1, look.share.value_or(BlendWeights())));
  for (int line = 0; line < 160; ++line) {
    const std::optional<AnimPlaces::Point> from = look.of(line);
    const int row = from ? from->y - top : -1;
    if (row < 0 || row >= high) continue;
    const int at = left + from->x, first = std::max(look.left, at), last = std::min(look.right, at + wide);
    if (first >= last) continue;
    // A mirrored picture is cut from its other end. With `at` 40, `wide` 64 and a left limit of
    // 50, 54 px are seen: from column 10 normally, from column 0 when flipped. Drawing about the
    // strip's middle mirrors it in place.
    const int column = who->hFlip ? at + wide - last : first - at;
    graphics.draw(shown.picture, {float(column), float(row), float(last - first), 1}, float(first + last) / 2, float(line),
                  {.sx = who->hFlip ? -1.f : 1.f, .ox = float(last - first) / 2});
  }
}

bool AnimPainter::background(const Value& key, AnimPalette& colors, const BackgroundLook& look) {
  AnimBackground* background = vm->pack ? vm->pack->background(key) : nullptr;
  if (!background) return false;
  const AnimPicture& picture = vm->pack->picture(graphics, *background);
  if (!picture.image) return false;
  // Nothing is drawn at weight 0, yet the answer is true, because the background exists.
  if (look.share && look.share->eva <= 0) return true;
  const AnimColors* shown = colors.shown() ? colors.shown() : background->colors ? &*background->colors : nullptr;
  if (picture.indexed && shown && palette_)
    color(*shown, {.blend = look.blend, .opaque = background->opaque});
  else
    graphics.setShader(nullptr);
  graphics.setColor(mixed(1, look.share.value_or(BlendWeights())));
  // Rounding down keeps negative scroll in range: -3 in a width of 256 becomes 253.
  auto wrapped = [](double at, int size) { return float(std::floor(at) - std::floor(std::floor(at) / size) * size); };
  graphics.draw(picture.image, {wrapped(look.x, picture.w), wrapped(look.y, picture.h), look.window.w, look.window.h}, look.window.x,
                look.window.y);
  return true;
}

}  // namespace gen3
