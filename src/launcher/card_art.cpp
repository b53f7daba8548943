/*
 * Paints the game cards of the launcher from shapes, gradients and text, and keeps the finished
 * pictures. `draw` asks `bake` for a picture, which is painted at four times its size, halved
 * twice for smooth edges and then lettered at its final size. All shapes use units of a hundredth
 * of the card's width, and the same outline and label measures serve the painting, the cover and
 * the moving effects. `cover` and `finish` are separate from the kept picture, because they change
 * with progress and time.
 */
#include "launcher/card_art.hpp"

#include <cmath>
#include <numbers>

#include "base/digests.hpp"

namespace launcher {

static constexpr float MARGIN = 6;  // space for the shadow; like all sizes here in hundredths of the card's width
static constexpr float TURN = 2 * std::numbers::pi_v<float>;

// Projects the pixel onto `along`: 0 at `start`, 1 at its far end, and clamped beyond both. The
// result is multiplied by the current colour, which must therefore be white for the pure gradient.
static constexpr std::string_view GRADIENT = R"(
uniform vec4 first, last;
uniform vec2 start, along;
vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) {
  return mix(first, last, clamp(dot(pixel - start, along) / dot(along, along), 0.0, 1.0)) * color;
}
)";

static Color parsed(std::string_view hex, Color otherwise) {
  // Accepts just the form "#rrggbb", 7 characters long; an empty text or another length gives
  // `otherwise`.
  if (hex.size() != 7 || hex[0] != '#') return otherwise;
  return rgb(unsigned(std::strtoul(std::string(hex.substr(1)).c_str(), nullptr, 16)));
}

Color CardLook::shellColor() const {
  Color plain = rgb(edition->generation == 1 ? 0xb8b2a6 : 0x4a4f60);
  // The card's own colour comes first, then that of the edition, then a plain one for the
  // generation. The inner call is the fallback of the outer one.
  return parsed(shell, parsed(edition->cartShell, plain));
}

Color CardLook::labelColor() const {
  static constexpr struct {
    std::string_view edition;
    Color color;
  } LABELS[] = {{"tobrin", rgb(0xc8843a)}, {"semmet", rgb(0x3f8f86)}, {"vessik", rgb(0x94608f)},
                {"ostrel", rgb(0x5b7fb5)}, {"lirrow", rgb(0x87994a)}, {"nevrin", rgb(0xb8604c)}};
  for (const auto& row : LABELS)
    if (row.edition == edition->id) return row.color;
  // An edition without a row in the table gets a label slightly darker than its shell.
  return darker(shellColor(), 0.12f);
}

// An outline of straight lines, quarter circles and curves.
class Outline {
 public:
  std::vector<float> points;
  void to(float x, float y) { points.insert(points.end(), {x, y}); }
  void bend(float cx, float cy, float x, float y) {  // a quadratic curve with the control point c
    // The curve starts at the last point, so there must be one already. It is copied first,
    // because `to` changes which point is last. From (96, 14.5) with control point (96, 17) to
    // (98, 18.2), the middle step gives (96.5, 16.675).
    float fromX = points[points.size() - 2], fromY = points.back();
    for (int i = 1; i <= 8; ++i) {
      float t = float(i) / 8, s = 1 - t;
      to(s * s * fromX + 2 * s * t * cx + t * t * x, s * s * fromY + 2 * s * t * cy + t * t * y);
    }
  }
  void corner(float cx, float cy, float r, float from) {  // a quarter circle, clockwise around its centre
    // Eleven points, both ends included. Since y grows downwards, an angle of half a turn points
    // left: centre (4, 4) with radius 4 runs from (0, 4) to (4, 0), the upper left corner.
    for (int i = 0; i <= 10; ++i) {
      float angle = from + TURN / 4 * float(i) / 10;
      to(cx + r * std::cos(angle), cy + r * std::sin(angle));
    }
  }
};

// Lists the points clockwise from the upper left. The pieces are joined by straight lines, so
// their order matters. The flat form is narrower above and widens to the full 100 at its
// shoulders; the tall one has a step at the upper right.
static std::vector<float> outlineOf(bool flat) {
  Outline o;
  if (flat) {
    o.corner(9, 5, 5, TURN / 2);
    o.corner(91, 5, 5, -TURN / 4);
    o.to(96, 14.5f);
    o.bend(96, 17, 98, 18.2f);
    o.bend(100, 19.4f, 100, 22);
    o.corner(95, 57, 5, 0);
    o.corner(5, 57, 5, TURN / 4);
    o.to(0, 22);
    o.bend(0, 19.4f, 2, 18.2f);
    o.bend(4, 17, 4, 14.5f);
  } else {
    o.corner(4, 4, 4, TURN / 2);
    o.corner(87.5f, 2.5f, 2.5f, -TURN / 4);
    o.to(90, 11.5f);
    o.bend(90, 13, 91.5f, 13);
    o.corner(97, 16, 3, -TURN / 4);
    o.corner(96, 110, 4, 0);
    o.corner(4, 110, 4, TURN / 4);
  }
  return o.points;
}

// The measures must fit `outlineOf`: 57 + 5 gives the height 62 of the flat form, 110 + 4 the 114
// of the tall one.
static Rect labelOf(bool flat) { return flat ? Rect{10, 11, 80, 41} : Rect{11, 24, 78, 74}; }
static float heightOf(bool flat) { return flat ? 62 : 114; }

static Rect badgeOf(const CardLook& look, float scale) {
  Rect label = labelOf(look.flat());
  Ref<host::Font> font = look.badge.empty() ? nullptr : typeface(4.8f, scale, true);
  // The plate grows with its text, and its right edge stays 3 units inside the label. The font
  // must have the size and weight that `paintNames` uses for the badge, or the text won't fit.
  float width = font ? font->width(look.badge) + 7 : 0;
  return {label.x + label.w - width - 3, label.y + 3, width, 7.4f};
}

// Each edition has its own flower: the number of petals follows from its place on the shelf.
static std::vector<float> rosette(const core::Edition& edition, float x, float y, float radius, bool turned) {
  // Takes the position from the address, so `edition` must be a reference into `editions()`
  // itself, not a copy. The first edition gets 3 petals, the second 4.
  int petals = int(&edition - core::GameVersion::editions().data()) + 3;
  std::vector<float> points;
  int steps = petals * 24;
  for (int i = 0; i < steps; ++i) {
    // The radius swings between 0.48 and 1 times `radius`, once for each petal, with 24 steps per
    // swing.
    float angle = TURN * float(i) / float(steps), r = radius * (0.74f + 0.26f * std::cos(float(petals) * angle));
    // The first petal points upwards. `turned` rotates by half a petal, 60 degrees for three
    // petals, so that a second flower fills the gaps of the first.
    float at = angle - TURN / 4 + (turned ? TURN / 2 / float(petals) : 0);
    points.insert(points.end(), {x + r * std::cos(at), y + r * std::sin(at)});
  }
  return points;
}

// Fills shapes with a gradient across `box` until the next call.
void CardArt::gradient(Color from, Color to, Rect box, bool diagonal) {
  if (!gradient_) gradient_ = g_->newShader(GRADIENT).value_or(nullptr);
  // The mean colour stands in if the shader isn't available; the shape is then filled evenly.
  g_->setColor(mix(from, to, 0.5f));
  if (!gradient_) return;
  g_->setColor(WHITE);
  g_->setShader(gradient_);
  // The shader compares positions in pixels of the target, so the corners of `box` are put through
  // the current transformation first.
  auto [x, y] = g_->transformPoint(box.x, box.y);
  auto [right, bottom] = g_->transformPoint(box.x + box.w, box.y + box.h);
  gradient_->send("first", {from.r, from.g, from.b, from.a});
  gradient_->send("last", {to.r, to.g, to.b, to.a});
  gradient_->send("start", {x, y});
  gradient_->send("along", {diagonal ? right - x : 0, bottom - y});
}
void CardArt::plain() { g_->setShader(nullptr); }

void CardArt::emblem(const CardLook& look, float x, float y, float large, float small, float disc) {
  g_->setColor(faded(WHITE, 0.22f));
  g_->polygon(true, rosette(*look.edition, x, y, large, false));
  g_->setColor(faded(WHITE, 0.88f));
  g_->polygon(true, rosette(*look.edition, x, y, small, true));
  g_->setColor(darker(look.labelColor(), 0.25f));
  g_->ellipse(true, x, y, disc, disc);
}

void CardArt::paintLabel(const CardLook& look, Rect label) {
  Color color = look.labelColor();
  // On a tall label without art, the gradient ends above the strip of 16 units that is painted
  // below for the name.
  gradient(lighter(color, 0.34f), darker(color, 0.22f), {label.x, label.y, label.w, label.h - (look.flat() || look.art ? 0 : 16)}, true);
  g_->rectangle(true, label);
  plain();
  if (auto picture = look.art ? g_->newImage(*look.art) : nullptr) {
    picture->setFilter(host::Filter::Linear);
    // The larger scale fills the label completely, and the overhang is cut off equally on both
    // sides. A picture of 64 by 64 on the tall label of 78 by 74 is scaled by 1.21875; its full
    // width is used, but only about 60.7 rows of its height.
    float w = float(picture->width()), h = float(picture->height()), scale = std::max(label.w / w, label.h / h);
    host::Quad part{(w - label.w / scale) / 2, (h - label.h / scale) / 2, label.w / scale, label.h / scale};
    g_->setColor(WHITE);
    g_->draw(picture, part, label.x, label.y, {.sx = scale, .sy = scale});
    return;
  }
  if (look.flat()) return emblem(look, 30, 31, 17, 10.5f, 3.6f);
  emblem(look, 50, 54, 26, 16, 5.5f);
  g_->setColor(faded(DEEP, 0.82f));
  g_->rectangle(true, {label.x, label.y + label.h - 16, label.w, 16});
}

void CardArt::paintCard(const CardLook& look) {
  bool flat = look.flat();
  Color shell = look.shellColor();
  std::vector<float> outline = outlineOf(flat), shadow = outline;
  for (size_t i = 0; i < shadow.size(); i += 2) {
    shadow[i] += 1.2f;
    shadow[i + 1] += 2.4f;
  }
  g_->setColor(faded(BLACK, 0.2f));
  g_->polygon(true, shadow);
  // Two faint lines around the shadow overlap and soften its edge. The farthest reach below the
  // card is 2.4 + 1.3 = 3.7 units, which still lies within `MARGIN`.
  for (float width : {1.2f, 2.6f}) {
    g_->setColor(faded(BLACK, 0.08f));
    g_->setLineWidth(width);
    g_->polygon(false, shadow);
  }

  gradient(lighter(shell, 0.16f), darker(shell, 0.16f), {0, 0, 100, heightOf(flat)}, false);
  g_->polygon(true, outline);
  plain();
  g_->setColor(faded(WHITE, 0.3f));
  g_->setLineWidth(0.8f);
  g_->polygon(false, outline);

  if (flat) {
    g_->setColor(darker(shell, 0.2f));
    g_->rectangle(true, {32, 3.4f, 36, 4}, 2);
  } else {  // recessed, with a shadow at the upper edge
    g_->setColor(darker(shell, 0.16f));
    g_->rectangle(true, {14, 6.5f, 62, 10}, 5);
    g_->setColor(darker(shell, 0.055f));
    // The lighter area starts 0.9 lower but ends at the same 16.5, which leaves the dark rim at
    // the top only.
    g_->rectangle(true, {14, 7.4f, 62, 9.1f}, 4.6f);
    g_->setColor(faded(darker(shell, 0.24f), 0.6f));
    for (int i = 0; i < 3; ++i)
      for (float x : {3.2f, 91.2f}) g_->rectangle(true, {x + float(i) * 2.3f, 101, 1, 9}, 0.4f);
  }

  Rect label = labelOf(flat);
  paintLabel(look, label);
  g_->setColor(darker(shell, 0.22f));  // hides the square corners of the label
  g_->setLineWidth(1.7f);
  g_->rectangle(false, {label.x - 0.8f, label.y - 0.8f, label.w + 1.6f, label.h + 1.6f}, 3.4f);

  g_->setColor(darker(shell, 0.24f));
  float x = flat ? 45 : 44, y = flat ? 54.6f : 103.5f, w = flat ? 10 : 12, h = flat ? 4.6f : 6;
  g_->polygon(true, std::array{x, y, x + w, y, x + w / 2, y + h});
}

void CardArt::paintOutline(const CardLook& look) {
  bool flat = look.flat();
  Color color = look.cart.empty() ? WHITE : lighter(look.shellColor(), 0.3f);
  std::vector<float> outline = outlineOf(flat);
  g_->setColor(faded(color, look.cart.empty() ? 0.05f : 0.09f));
  g_->polygon(true, outline);
  g_->setColor(faded(color, 0.1f));
  // The flower of the edition shows faintly in the middle, so an empty place can still be
  // recognised.
  g_->polygon(true, flat ? rosette(*look.edition, 50, 28.5f, 12, false) : rosette(*look.edition, 50, 54, 20, false));

  g_->setColor(faded(color, 0.28f));
  g_->setLineWidth(0.9f);
  for (size_t i : {0, 1}) outline.push_back(outline[i]);  // closes the outline
  float left = 3.4f;                                      // of the current dash or gap
  bool drawing = true;
  std::vector<float> dash{outline[0], outline[1]};
  // Walks along the outline and cuts it into dashes of 3.4 and gaps of 2.1, carrying the rest of a
  // piece around corners. On a line of length 5 the first dash ends at 3.4, and the remaining 1.6
  // belong to the gap, of which 0.5 are left for the next line.
  for (size_t i = 2; i < outline.size();) {
    float fromX = dash[dash.size() - 2], fromY = dash.back(), length = std::hypot(outline[i] - fromX, outline[i + 1] - fromY);
    if (length <= left) {
      dash.insert(dash.end(), {outline[i], outline[i + 1]});
      left -= length;
      i += 2;
      continue;
    }
    // The cut lies within the present line, so `i` stays where it is and the rest of the line is
    // measured again from the new start.
    float share = left / length;
    dash.insert(dash.end(), {fromX + (outline[i] - fromX) * share, fromY + (outline[i + 1] - fromY) * share});
    if (drawing) g_->line(dash);
    dash = {dash[dash.size() - 2], dash.back()};
    drawing = !drawing;
    left = drawing ? 3.4f : 2.1f;
  }
}

// Drawn last and at the final size, so that letters are sharp.
void CardArt::paintNames(const CardLook& look, float scale) {
  auto print = [&](std::string text, float x, float baseline, float size, float room, bool bold, Color color, bool centred) {
    // The font shrinks in steps of 0.75 until the text fits or the size is down to 6. Only then
    // are letters cut off. The badge, at 4.8, is never shrunk.
    Ref<host::Font> font = typeface(size, scale, bold);
    while (font && font->width(text) > room && size > 6) font = typeface(size -= 0.75f, scale, bold);
    if (!font) return;
    while (font->width(text) > room && text.size() > 4) {
      // "…" takes three bytes in UTF-8, so a text that ends with it loses the character before it.
      // The next loop steps back over continuation bytes, so that no character is split: "Kivvet"
      // becomes "Kivve…", then "Kivv…".
      size_t last = text.size() - (text.ends_with("…") ? 4 : 1);
      while (last > 0 && (uint8_t(text[last]) & 0xC0) == 0x80) --last;
      text = text.substr(0, last) + "…";
    }
    g_->setFont(font);
    g_->setColor(color);
    float left = centred ? x - font->width(text) / 2 : x;
    // Position and baseline are rounded to whole pixels and turned back into units, which keeps
    // the letters from blurring.
    g_->print(text, std::round(left * scale) / scale, std::round(baseline * scale) / scale - std::ceil(size * scale * 0.9282f) / scale);
  };
  bool flat = look.flat();
  // A card that hasn't been added shows nothing but its name, faint and without a badge.
  if (!look.added) return print(look.name(), 50, flat ? 48.3f : 92, flat ? 9 : 10.5f, 84, true, faded(TEXT, 0.5f), true);
  if (!look.art && flat) {
    print("Kivvet", 49, 30, 6, 38, false, faded(WHITE, 0.85f), false);
    print(look.name(), 49, 39.5f, 9, 39, true, WHITE, false);
  } else if (!look.art) {
    // The baseline lies in the dark strip that `paintLabel` leaves between 82 and 98.
    print(look.name(), 50, 93.7f, 10.5f, 72, true, WHITE, true);
  }
  Rect badge = badgeOf(look, scale);
  print(look.badge, badge.x + badge.w / 2, badge.y + 5.45f, 4.8f, 70, true, WHITE, true);
}

// Reduces a canvas to half its size; with the linear filter each new pixel is the mean of four old
// ones. The new canvas stays the target afterwards, and `bake` relies on that for the lettering.
Ref<host::Canvas> CardArt::halve(const Ref<host::Canvas>& canvas) {
  auto half = g_->newCanvas({.width = canvas->width() / 2, .height = canvas->height() / 2, .filter = host::Filter::Linear});
  if (!half) return canvas;
  g_->setTarget(half);
  g_->origin();
  g_->setColor(WHITE);
  // Copies the colours together with their transparency; blending them onto the new canvas would
  // change the soft edges.
  g_->setBlend(host::Blend::Replace);
  g_->draw(canvas, 0, 0, {.sx = 0.5f, .sy = 0.5f});
  g_->setBlend(host::Blend::Alpha);
  return half;
}

const CardArt::Baked& CardArt::bake(const CardLook& look, float scale) {
  // Whatever changes the picture must be part of the key, or an old one is shown. Of the art only
  // its presence counts: another picture for the same cart doesn't cause a repaint.
  std::string key = look.cart + "/" + std::string(look.edition->id) + "/" + look.badge + (look.added ? "/" : "/-") + (look.art ? "a" : "") +
                    std::to_string(int(std::lround(scale * 100))) + look.title + look.shell;
  Baked& baked = baked_[key];
  // A picture that is no longer alive is painted again under the same key. An entry left without a
  // picture is tried again in the next call.
  if (baked.picture && baked.picture->alive()) return baked;
  baked.scale = scale;
  // At a scale of 1.5 a tall card with its margins takes 168 by 189 pixels, and the first canvas
  // is 672 by 756.
  int width = int(std::ceil((100 + 2 * MARGIN) * scale)), height = int(std::ceil((heightOf(look.flat()) + 2 * MARGIN) * scale));
  Ref<host::Canvas> canvas = g_->newCanvas({.width = width * 4, .height = height * 4, .filter = host::Filter::Linear});
  if (!canvas) return baked;

  host::SavedAll saved(*g_);
  g_->setScissor({});
  g_->setTarget(canvas);
  g_->origin();
  g_->setBlend(host::Blend::Alpha);
  g_->clear({0, 0, 0, 0});
  g_->scale(scale * 4, scale * 4);
  g_->translate(MARGIN, MARGIN);
  if (look.added)
    paintCard(look);
  else
    paintOutline(look);
  if (look.added && !look.badge.empty()) {
    g_->setColor(faded(DEEP, 0.86f));
    g_->rectangle(true, badgeOf(look, scale), 3.7f);
  }
  // Two halvings undo the factor of 4. The names come after them, so the letters are drawn at
  // their true size and not scaled down.
  baked.picture = halve(halve(canvas));
  g_->origin();
  // The margin is rounded to whole pixels so that the rounding in `paintNames` still meets the
  // pixel grid.
  g_->translate(std::round(MARGIN * scale), std::round(MARGIN * scale));
  g_->scale(scale, scale);
  paintNames(look, scale);
  return baked;
}

void CardArt::draw(Paint& paint, const CardLook& look, Rect box, float size, float alpha) {
  if (!g_) return;
  // The picture is made for `size`, not for `box.w`. While a card grows or shrinks the same
  // picture is stretched, and no new one has to be baked for each step.
  const Baked& baked = bake(look, size * paint.scale() / 100);
  if (!baked.picture) return paint.box(box, 8, faded(look.shellColor(), alpha));  // without a canvas: a plain card
  float unit = box.w / 100, w = float(baked.picture->width()) / baked.scale, h = float(baked.picture->height()) / baked.scale;
  // The picture includes the margin for the shadow, so it is placed further out by that much and
  // the card itself fills `box`.
  Rect place{box.x - MARGIN * unit, box.y - MARGIN * unit, w * unit, h * unit};
  if (std::abs(box.w - size) < 0.01f) {  // at rest: aligned to whole px
    place.x = std::round(place.x * paint.scale()) / paint.scale();
    place.y = std::round(place.y * paint.scale()) / paint.scale();
  }
  paint.picture(baked.picture, place, alpha);
}

static Rect within(Rect part, Rect box) {
  float unit = box.w / 100;
  return {box.x + part.x * unit, box.y + part.y * unit, part.w * unit, part.h * unit};
}

void CardArt::cover(Paint& paint, const CardLook& look, Rect box, double progress) {
  Rect label = labelOf(look.flat());
  // The upper edge stays and the height shrinks, so the label is uncovered from below. On a tall
  // card the name strip stays free: at 0.5 the cover is (74 - 16) * 0.5 = 29 units high.
  label.h = (label.h - (look.flat() ? 0 : 16)) * float(1 - progress);
  paint.box(within(label, box), 2.6f * box.w / 100, faded(DEEP, 0.72f));
}

// A star with four thin points, and a seamless pattern of rainbow colours.
static host::ImageData glintPicture() {
  // All pixels are white and differ only in alpha, so smoothing between them brings no dark
  // fringe.
  host::ImageData data(32, 32, {255, 255, 255, 0});
  for (int y = 0; y < 32; ++y)
    for (int x = 0; x < 32; ++x) {
      // The square roots make the sides curve inwards. Near the centre alpha reaches 255; at (25,
      // 15) on an arm it is 28, and at (10, 10) on the diagonal 0.
      float dx = std::abs(float(x) - 15.5f) / 15.5f, dy = std::abs(float(y) - 15.5f) / 15.5f;
      data.row(y)[x].a = uint8_t(255 * std::clamp((1 - std::sqrt(dx) - std::sqrt(dy)) * 3, 0.f, 1.f));
    }
  return data;
}
static host::ImageData rainbowPicture() {
  host::ImageData data(64, 64);
  // One full wave spans the 64 pixels of a row, so the right edge continues at the left. The three
  // channels are about a third of a wave apart.
  auto wave = [](int at, float shift) { return uint8_t(127.5f + 127.5f * std::cos(TURN * (float(at) / 64 + shift))); };
  for (int y = 0; y < 64; ++y)
    for (int x = 0; x < 64; ++x) data.row(y)[x] = {wave(x + y / 2, 0), wave(x + y / 2, 0.33f), wave(x + y / 2, 0.67f), 255};
  return data;
}

void CardArt::finish(Paint& paint, const CardLook& look, Rect box, double time) {
  if (!g_ || look.finish.empty() || !look.added) return;
  Rect label = labelOf(look.flat());
  // The words are searched for within the text, so one card can have both effects.
  if (look.finish.find("holo") != std::string::npos) {
    if (!rainbow_ || !rainbow_->alive()) {
      if (!(rainbow_ = g_->newImage(rainbowPicture()))) return;
      rainbow_->setFilter(host::Filter::Linear);
      rainbow_->setWrap(host::Wrap::Repeat);
    }
    Rect r = paint.px(within(label, box));
    g_->setBlend(host::Blend::Add);
    g_->setColor(faded(WHITE, 0.18f * paint.alpha));
    // The pattern moves by its full width in 4 units of `time`. The offset is 0 or negative, for
    // example -16 at time 1, so the repeating wrap has to be set.
    g_->draw(rainbow_, {float(std::fmod(-time / 4, 1) * 64), 0, 64, 64}, r.x, r.y, {.sx = r.w / 64, .sy = r.h / 64});
    g_->setBlend(host::Blend::Alpha);
  }
  if (look.finish.find("sparkle") == std::string::npos) return;
  if (!glint_ || !glint_->alive()) {
    if (!(glint_ = g_->newImage(glintPicture()))) return;
    glint_->setFilter(host::Filter::Linear);
  }
  std::string places = sha256(look.cart);  // always the same positions for a cart
  uint32_t place = uint32_t(std::strtoul(places.substr(0, 8).c_str(), nullptr, 16));
  // A simple generator whose 32 bits wrap around; the upper 24 give a number from 0 up to but not
  // including 1. The sequence restarts from the cart's hash in every frame, so the calls must keep
  // their number and order, or the glints would jump.
  auto next = [&] { return float((place = place * 1664525 + 1013904223) >> 8) / float(1 << 24); };
  for (int i = 0; i < 24; ++i) {
    float x = 0, y = 0;
    do {  // on the shell, not on the label
      x = 5 + 90 * next();
      y = 5 + (heightOf(look.flat()) - 10) * next();
    } while ((x > label.x - 3 && x < label.x + label.w + 3 && y > label.y - 3 && y < label.y + label.h + 3) || (x > 86 && y < 18));
    // The light swings between 0.35 and 1, with another phase for each glint. `size` is half the
    // width, from 2 to 4.8 units.
    float light = 0.35f + 0.65f * float(std::max(0.0, std::sin(time * 1.7 + i * 2.4))), size = 2 + 2.8f * next();
    Rect r = paint.px(within({x - size, y - size, 2 * size, 2 * size}, box));
    g_->setColor(faded(WHITE, light * paint.alpha));
    g_->draw(glint_, r.x, r.y, {.sx = r.w / 32, .sy = r.h / 32});
  }
}

}  // namespace launcher
