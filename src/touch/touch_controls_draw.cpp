// The pad's picture, in units of the window: the last step of every frame.
#include "touch/touch_controls.hpp"

namespace touch {

static constexpr float DIMMED = 0.45f;  // while the pad is switched off and only shown
static constexpr host::Color GREY{0.15f, 0.15f, 0.15f, 0.55f};

static host::Color faded(host::Color color, float alpha) { return {color.r, color.g, color.b, color.a * alpha}; }

// The watch's gestures replace the pad altogether, and a skin's page replaces the built-in
// picture. Otherwise the cross, the buttons, the hotbar's sign and the letters follow in that
// order, later ones on top.
void TouchControls::draw() {
  if (gestures()) return links_.watch->draw();
  host::Graphics* g = links_.graphics;
  if (!g || !g->active() || !visible()) return;
  const float alpha = preview_ && !enabled ? DIMMED : 1;
  host::SavedAll saved(*g);
  g->origin();
  if (drawSkin(alpha)) return;

  const PadLayout& zones = layout();
  art_.fit(*g, zones, density_);
  TouchArt::Piece pad = TouchArt::PAD;
  // touchpressed lets one finger at a time own the cross, so there is at most one direction to
  // find. An empty button is a thumb resting in the middle; the picture then stays the plain PAD.
  for (const Finger& finger : fingers_) {
    if (finger.on != Finger::On::Pad || finger.button.empty()) continue;
    const char way = finger.button[0];
    pad = way == 'u' ? TouchArt::UP : way == 'd' ? TouchArt::DOWN : way == 'l' ? TouchArt::LEFT : TouchArt::RIGHT;
  }
  drawControl(DPAD, pad, TouchArt::PAD_DISC, pad != TouchArt::PAD, alpha);
  for (PadControl control : buttons()) {
    // Indexed by PadControl, so the rows must keep the order of that enum. The rows of the cross
    // and the hotbar are empty because draw paints those two itself.
    static constexpr std::array<std::pair<TouchArt::Piece, TouchArt::Piece>, CONTROLS.size()> ART = {{
        {},
        {TouchArt::A, TouchArt::FACE_DISC},
        {TouchArt::B, TouchArt::FACE_DISC},
        {TouchArt::START_SIGN, TouchArt::SMALL_DISC},
        {TouchArt::SELECT_SIGN, TouchArt::SMALL_DISC},
        {},
        {TouchArt::L, TouchArt::PLATE},
        {TouchArt::R, TouchArt::PLATE},
    }};
    // Asks the counts by name, so a button lights up whichever finger holds it.
    const bool pressed = std::ranges::any_of(held_, [&](const Count& count) { return count.name == CONTROLS[control]; });
    drawControl(control, ART[control].first, ART[control].second, pressed, alpha);
  }
  const bool hotbar = hotbarShown();
  if (hotbar) {
    const PadZone& zone = zones[HOTBAR];
    art_.draw(*g, TouchArt::SMALL_DISC, zone.cx, zone.cy, faded(GREY, alpha));
    for (double at : {-0.25, 0.0, 0.25}) art_.draw(*g, TouchArt::DOT, zone.cx + at * zone.w, zone.cy, {1, 1, 1, 0.85f * alpha});
  }
  // drawLabel uses the font without a check, so both the words and the open hotbar depend on this
  // return.
  if (!font_) return;
  g->setFont(font_);
  auto below = [&](PadControl control, std::string_view text) {
    const PadZone& zone = zones[control];
    // The disc's rim is at 0.5 of the width, which leaves a gap of 0.16: on a width of 50 the text
    // starts 33 below the centre, 8 under the rim.
    drawLabel(text, zone.cx, zone.cy + 0.66 * zone.w, 0.85f, alpha);
  };
  below(START, "START");
  below(SELECT, "SELECT");
  if (hotbar && hotbarOpen_ && !preview_) drawHotbar(alpha);
}

// Reads `zones_` directly; draw has called layout() before it gets here.
void TouchControls::drawControl(PadControl control, TouchArt::Piece piece, TouchArt::Piece backing, bool pressed, float alpha) {
  const PadZone& zone = zones_[control];
  art_.draw(*links_.graphics, backing, zone.cx, zone.cy, {1, 1, 1, (pressed ? 0.38f : 0.24f) * alpha});
  art_.draw(*links_.graphics, piece, zone.cx, zone.cy, {1, 1, 1, (pressed ? 0.95f : 0.65f) * alpha});
}

void TouchControls::drawLabel(std::string_view text, double cx, double top, float white, float alpha) {
  host::Graphics& g = *links_.graphics;
  // Rounds to whole pixels: at density 2, 10.3 becomes 20.6, then 21, then 10.5.
  auto whole = [&](double v) { return float(std::round(v * density_)) / density_; };  // letters stay sharp
  const float x = whole(cx - font_->width(text) / 2), y = whole(top);
  g.setColor({0, 0, 0, 0.6f * alpha});
  g.print(text, x + 1, y + 1);
  g.setColor({1, 1, 1, white * alpha});
  g.print(text, x, y);
}

// Needs a strip with at least one cell and a font. The backing spans the first to the last cell
// plus a rim, 5.6 wide for cells 40 high.
void TouchControls::drawHotbar(float alpha) {
  host::Graphics& g = *links_.graphics;
  const HotbarStrip strip = hotbarStrip();
  const HotbarCell &first = strip.front(), &last = strip.back();
  const float height = float(first.h), rim = 0.14f * height;
  g.setColor(faded(GREY, alpha));
  g.rectangle(true, {float(first.x) - rim, float(first.y) - rim, float(last.x + last.w - first.x) + 2 * rim, height + 2 * rim},
              0.3f * height);
  for (size_t i = 0; i < strip.size(); ++i) {
    const HotbarCell& cell = strip[i];
    const bool held = std::ranges::any_of(fingers_, [&](const Finger& f) { return f.on == Finger::On::Cell && f.cell == i; });
    g.setColor({0.3f, 0.3f, 0.3f, (held ? 0.85f : 0.6f) * alpha});
    g.rectangle(true, {float(cell.x), float(cell.y), float(cell.w), height}, 0.25f * height);
    drawLabel(cell.label, cell.x + cell.w / 2, cell.y + (cell.h - font_->height()) / 2, held ? 0.95f : 0.85f, alpha);
  }
}

// False sends draw on to the built-in pad. A page counts as drawn even if its images are missing.
bool TouchControls::drawSkin(float alpha) {
  const SkinPage* page = links_.skins.page();
  if (!page) return false;
  host::Graphics& g = *links_.graphics;
  auto stretched = [&](const SkinArt& art, const SkinBox& box, double opacity) {
    // Written as negated comparisons so that NaN is turned away along with zero and negative
    // values.
    if (!art || !art->surface || !(opacity > 0) || !(box.w > 0) || !(box.h > 0)) return;
    auto fit = imageFit(art->surface->width(), art->surface->height(), box.w, box.h);
    if (!fit) return;
    g.setColor({1, 1, 1, float(std::min(opacity, 1.0))});
    g.draw(art->surface, float(box.x), float(box.y), {.sx = float(fit->first), .sy = float(fit->second)});
  };
  const SkinBox surface = links_.skins.surface();
  const double opacity = skinOpacity * alpha;
  stretched(page->image, pageBox(page, surface), opacity);
  for (const SkinControl& control : page->controls) {
    if (!control.image && !control.pressedImage) continue;
    // Compares addresses in the fingers' lists, so of two controls with the same bind only the
    // touched one lights up.
    const bool pressed =
        std::ranges::any_of(fingers_, [&](const Finger& f) { return std::ranges::find(f.held, &control) != f.held.end(); });
    // A pressed image is shown at plain opacity. Without one, the normal image is kept and
    // `alphaMod` marks the press, which may exceed 1 and is capped above.
    const bool own = pressed && control.pressedImage;
    const ControlGeometry at = controlGeometry(*page, control, surface);
    stretched(own ? control.pressedImage : control.image, {at.x - at.rangeX, at.y - at.rangeY, 2 * at.rangeX, 2 * at.rangeY},
              pressed && !own ? opacity * control.alphaMod : opacity);
  }
  return true;
}

}  // namespace touch
