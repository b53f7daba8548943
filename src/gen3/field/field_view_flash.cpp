// Darkness in caves, with a lit circle around the avatar; and the mosaic effect.
#include "base/logger.hpp"
#include "gen3/field/field_effects.hpp"
#include "gen3/field/field_view_frame.hpp"
#include "gen3/field/step_events.hpp"

namespace gen3 {

// --- the level of darkness

const std::vector<int>& FieldView::flashRadii() const {
  // The table is built on the first call and kept. It is never empty once built, which is what
  // lets radiusForLevel() fall back to entry 0.
  if (!radii_.empty()) return radii_;
  Game& game = field_.game;
  const Ref<Table> manifest =
      game.profile().dunmere() ? game.cache.loadDataTable(game.cache.paths.CACHE_ROOT + "/field_fc/manifest.tdat") : nullptr;
  if (const Value radii = manifest ? manifest->get("flashRadii") : Value(); radii.isTable())
    for (const auto& [level, radius] : *radii.table())
      if (const int at = level.whole(-1); at >= 0 && at < 64) {
        // Levels may come in any order, so the list grows to fit the highest one seen. Levels the
        // manifest leaves out in between get radius 0.
        radii_.resize(std::max(radii_.size(), size_t(at) + 1));
        radii_[size_t(at)] = radius.whole();
      }
  // Used when there is no manifest or it gives no usable level. These five radii make 4 the
  // highest level.
  if (radii_.empty()) radii_ = {200, 72, 56, 40, 24};
  return radii_;
}

int FieldView::maxFlashLevel() const { return int(flashRadii().size()) - 1; }

int FieldView::radiusForLevel(int level) const {
  const std::vector<int>& radii = flashRadii();
  return radii[level >= 0 && size_t(level) < radii.size() ? size_t(level) : 0];
}

// A level out of range becomes 0, which means no darkness. Dropping radius_ matters, because
// flashRadius() prefers it to the radius of the level.
void FieldView::setFlashLevel(int level) {
  flashMap_ = field_.game.map.current;
  flashLevel_ = level < 0 || level > maxFlashLevel() ? 0 : level;
  radius_.reset();
  if (field_.game.session) field_.game.session->flashLevel = flashLevel_;
}

// On a new map the level starts with that map's default.
int FieldView::getFlashLevel() {
  return flashMap_ == field_.game.map.current ? flashLevel_ : setDefaultFlashLevel(field_.game.map.current);
}

std::optional<int> FieldView::flashRadius() const {
  // An explicit radius_ wins over the level. Without one, level 0 gives no radius at all, and
  // drawDarkness() then draws nothing.
  return radius_ ? radius_ : flashLevel_ ? std::optional(radiusForLevel(flashLevel_)) : std::nullopt;
}

// If the effect does not take on the change, the target level is set at once and false is
// returned.
bool FieldView::animateFlashLevel(int from, int to) {
  if (field_.effects->animateFlashLevel(from, to)) return true;
  setFlashLevel(to);
  return false;
}

int FieldView::defaultFlashLevel(std::string_view map) const {
  const Ref<MapDef> def = field_.map->defOf(map);
  if (!def || !def->cave.value_or(0)) return 0;
  const Game& game = field_.game;
  const std::optional<int> flag = game.sem.flag(game.profile(), "flashActive");
  const bool lit = flag && game.session && game.flags.getFlag(Value(game.session), *flag);
  // With the five fallback radii, a dark cave gets level 3 (radius 40) under the dunmere profile,
  // and level 1 (radius 72) once the flag is set. Other profiles go from level 4 (radius 24) to no
  // darkness.
  return game.profile().dunmere() ? (lit ? 1 : maxFlashLevel() - 1) : lit ? 0 : 4;
}

int FieldView::setDefaultFlashLevel(std::string_view map) {
  setFlashLevel(defaultFlashLevel(map));
  // setFlashLevel() has just noted the current map. It must be replaced afterwards, since the map
  // asked for may be a different one.
  flashMap_ = map;
  return flashLevel_;
}

// --- the lit circle

// Drawn as the handheld does: row by row, clipped to its 255 columns where the picture is no wider.
std::vector<FlashSpan> FieldView::flashSpans(int radius, int w, int h, int centerX, int centerY) {
  struct Row {
    int left = 0, right = 0;
    bool operator==(const Row&) const = default;
  };
  // Rows the circle does not reach keep 0, 0 and so are dark over their full width.
  std::vector<Row> rows(size_t(std::max(h, 0)));
  const int widest = std::max(255, w);
  auto light = [&](int y, int half) {
    if (y >= 0 && y < h) rows[size_t(y)] = {std::clamp(centerX - half, 0, widest), std::clamp(centerX + half, 0, widest)};
  };
  // A circle in whole numbers: b climbs by one per round, and a shrinks when the error falls below
  // zero. Each round lights four rows by symmetry. A row may be written repeatedly and the last
  // write counts: for radius 2, the row two below the centre gets half widths 0, 1 and then 2.
  int a = radius, b = 0, error = radius;
  while (a >= b) {
    light(centerY - b, a);
    light(centerY + b, a);
    light(centerY - a, b);
    light(centerY + a, b);
    error -= 2 * b - 1;
    ++b;
    if (error < 0) {
      error += 2 * (a - 1);
      --a;
    }
  }
  std::vector<FlashSpan> spans;
  for (int y = 0; y < h; ++y) {
    const Row& row = rows[size_t(y)];
    // Equal neighbouring rows join into one span, so fewer rectangles are needed. The spans still
    // cover all rows from 0 to h without gaps. Row 0 has no row before it and opens the first
    // span.
    if (y && row == rows[size_t(y) - 1])
      ++spans.back().height;
    else
      spans.push_back({y, 1, row.left, row.right});
  }
  return spans;
}

void FieldView::drawDarkness(const Frame& frame) {
  const std::optional<int> radius = flashRadius();
  if (!radius) return;
  Picture::Darkness& dark = picture_->darkness;
  // The rectangles are laid again only if the radius or the picture's size has changed, or the
  // texture is gone. Otherwise last frame's batch is drawn as it is.
  if (!dark.batch || !dark.batch->getTexture()->alive() || dark.radius != *radius || dark.w != frame.w || dark.h != frame.h) {
    if (!dark.batch || !dark.batch->getTexture()->alive())
      dark.batch = make<host::SpriteBatch>(frame.graphics.newImage(host::ImageData(1, 1, {0, 0, 0, 255})), 2 * Display::H);
    dark.radius = *radius;
    dark.w = frame.w;
    dark.h = frame.h;
    dark.batch->clear();
    auto fill = [&](int x, int y, int w, int h) {
      // The width can be zero or negative: in a picture 240 wide, a span may end at column 255,
      // which leaves -15 for the right side.
      if (w > 0) dark.batch->add({0, 0, 1, 1}, float(x), float(y), float(w), float(h));
    };
    for (const FlashSpan& span : flashSpans(*radius, frame.w, frame.h, frame.w / 2, frame.h / 2)) {
      fill(0, span.y, span.left, span.height);
      fill(span.right, span.y, frame.w - span.right, span.height);
    }
  }
  frame.graphics.setColor({});
  frame.graphics.draw(dark.batch);
}

// --- mosaic

int FieldView::bgMosaicLevel() const { return std::max(field_.stepEvents->bgMosaic().value_or(0), 0); }

// Each pixel takes the colour at the top left of its block: with corner 0 and block 4, column 6
// reads column 4. Blocks cut off by the left or top edge would start outside the picture, hence
// the max. The added 0.5 aims at the middle of a texel.
static constexpr std::string_view MOSAIC = R"(
uniform vec2 size, corner;
uniform float block;

vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) {
  vec2 at = floor(uv * size);
  vec2 from = max(corner + floor((at - corner) / block) * block, vec2(0.0));
  return texture(image, (from + 0.5) / size) * color;
}
)";

static bool fitCanvas(host::Graphics& graphics, Ref<host::Canvas>& canvas, const host::Canvas& like) {
  if (canvas && canvas->alive() && canvas->width() == like.width() && canvas->height() == like.height()) return true;
  canvas = graphics.newCanvas({.width = like.width(), .height = like.height()});
  return bool(canvas);
}

void FieldView::drawThroughMosaic(const Frame& frame, int level, const Ref<host::Canvas>& picture, host::Blend blend) {
  Picture::Mosaic& mosaic = picture_->mosaic;
  host::Graphics& graphics = frame.graphics;
  // Compiled at the first use. A failure is remembered, so it is not tried and warned about on
  // each frame; the picture is then drawn without the effect.
  if (!mosaic.shader && !mosaic.failed) {
    auto made = graphics.newShader(MOSAIC);
    if (!made) Logger::warn("[game3/field] the ground stays sharp: %s", made.error());
    mosaic.shader = made.value_or(nullptr);
    mosaic.failed = !mosaic.shader;
  }
  const int block = level + 1;
  if (mosaic.shader) {
    mosaic.shader->send("size", {float(picture->width()), float(picture->height())});
    // Shifts the grid so that a block starts exactly at the corner of the handheld's screen: for x
    // = 10 and blocks of 4 the corner is 2, and 2 + 2 * 4 = 10.
    mosaic.shader->send("corner", {float(frame.screen.x % block), float(frame.screen.y % block)});
    mosaic.shader->send("block", {float(block)});
  }
  // The picture is as large as the target, so an offset or clip left by the caller would misplace
  // or cut it. Both callers hold a SavedAll that puts this state back.
  graphics.origin();
  graphics.setScissor({});
  graphics.setColor({});
  graphics.setShader(mosaic.shader);
  graphics.setBlend(blend);
  graphics.draw(picture, 0, 0);
}

// Applies the mosaic to everything drawn on the canvas so far.
void FieldView::applyMosaic(const Frame& frame, int level) {
  host::Graphics& graphics = frame.graphics;
  const Ref<host::Canvas> target = graphics.target();
  Picture::Mosaic& mosaic = picture_->mosaic;
  // A canvas cannot be read while it is being drawn to, so its content goes to a copy first and
  // comes back through the shader.
  if (!target || !fitCanvas(graphics, mosaic.copy, *target)) return;
  const host::SavedAll saved(graphics);
  graphics.origin();
  graphics.setScissor({});
  graphics.setShader(nullptr);
  graphics.setColor({});
  graphics.setBlend(host::Blend::Replace);
  graphics.setTarget(mosaic.copy);
  graphics.draw(target, 0, 0);
  graphics.setTarget(target);
  drawThroughMosaic(frame, level, mosaic.copy, host::Blend::Replace);
}

void FieldView::drawMosaic(const Frame& frame, int level, FunctionRef<void()> draw) {
  host::Graphics& graphics = frame.graphics;
  const Ref<host::Canvas> target = graphics.target();
  Picture::Mosaic& mosaic = picture_->mosaic;
  // Without a canvas to work on, the content is drawn directly and stays sharp.
  if (!target || !fitCanvas(graphics, mosaic.layer, *target)) return draw();
  {
    // The inner scope ends before the layer is used, so the former target is back in place when
    // the layer is drawn onto it.
    const host::SavedAll saved(graphics);
    graphics.setTarget(mosaic.layer);
    graphics.clear({0, 0, 0, 0});
    draw();
  }
  const host::SavedAll saved(graphics);
  // Blending onto the transparent layer has already multiplied the colours by their alpha.
  // Ordinary alpha blending would do so twice and darken soft edges.
  drawThroughMosaic(frame, level, mosaic.layer, host::Blend::AlphaPre);
}

}  // namespace gen3
