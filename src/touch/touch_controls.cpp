/*
 * Keeps the settings of the pad on the screen and works out where its controls lie and when they
 * show. `init` clears the state for a game, then `applyOptions` brings in the stored choices.
 * `layout` computes `zones_` and the label font from the usable window area and keeps them until
 * that area changes; `applyOptions`, `clearPositions` and `setScale` empty `safe_` to force a new
 * computation. Changes of place and scale go to the bucket of the current orientation.
 */
#include "touch/touch_controls.hpp"

#include <cmath>

#include "core/frame_window.hpp"
#include "display/screen_position.hpp"
#include "host/system.hpp"

namespace touch {

static bool hasTouchScreen(host::System& system) {
  // The environment variable decides if it is "1" or "0"; with other values the platform does.
  auto asked = system.env("VASTREL_TOUCH");
  if (asked == "1" || asked == "0") return asked == "1";
  return system.os() == "Android" || system.os() == "iOS";
}

void TouchControls::init(core::Game* game, std::function<void(std::string_view, bool)> hotkey, std::function<bool()> freeRoam) {
  hotkey_ = nullptr;  // the last game, which it belongs to, may be gone already
  reset();
  playing_ = game != nullptr;
  hotkey_ = hotkey;
  active_ = hasTouchScreen(links_.system);
  if (links_.watch) links_.watch->init(game, std::move(hotkey), std::move(freeRoam));
  links_.skins.setOverlayLive(active_);
  links_.skins.setActive(nullptr);
  skin_.clear();
  skinError_.clear();
  enabled = hotbarEnabled = true;
  haptics = HAPTIC_DEFAULT;
  generation_ = 0;
  shoulders_ = preview_ = controllerHidden_ = false;
  layouts_ = {};
  safe_ = {};
  if (active_ && !links_.watch) ensureImages();
}

int TouchControls::generationFor(const Value& options) const {
  // In order of precedence: a given generation other than 0, the edition of the given version, the
  // generation known from before, the active version.
  if (int given = options["generation"].whole()) return given;
  if (const core::Edition* edition = core::GameVersion::find(options["version"].text())) return edition->generation;
  return generation_ ? generation_ : links_.versions.active().generation;
}

void TouchControls::applyOptions(const Value& options) {
  PadConfig config = PadConfig::of(options["touchControls"]);
  enabled = config.enabled;
  generation_ = generationFor(options);
  shoulders_ = generation_ == 3 || options["shoulders"].is(true);
  haptics = normalizeHaptics(options["haptics"]);
  hotbarEnabled = !options["hotbar"].is(false);
  hotbarOpen_ &= hotbarEnabled;
  links_.skins.setOverlayLive(active_);
  // A hidden skin must not place the game's picture.
  (void)selectSkin(enabled && !links_.watch ? config.skin : "");
  // `selectSkin` has stored an empty name if the controls are off or a watch is there. The
  // configured one goes back in, so that `config` does not lose it.
  skin_ = config.skin;
  layouts_ = config.layouts;
  safe_ = {};
  if (enabled) return;
  controllerHidden_ = false;
  reset();
}

Result<> TouchControls::selectSkin(std::string_view id) {
  // The name alone is not enough: `skin_` may name a skin that is not selected or failed to load.
  // Choosing the one in use again leaves held fingers alone.
  if (id == skin_ && !id.empty() && links_.skins.active) return {};
  reset();
  skinError_.clear();
  skin_ = id;
  if (id.empty()) {
    links_.skins.setActive(nullptr);
    return {};
  }
  auto selected = links_.skins.select(id);
  if (selected) return {};
  links_.skins.setActive(nullptr);
  skinError_ = selected.error();
  return fail(skinError_);
}

PadConfig TouchControls::config() const { return {.enabled = enabled, .skin = skin_, .layouts = layouts_}; }

// --- visibility

bool TouchControls::visible() const {
  if (gestures()) return false;  // the gestures draw themselves
  const bool skin = links_.skins.active != nullptr;
  if (!skin && !art_.loaded()) return false;
  // The preview overrules `enabled` and `controllerHidden_`, but still needs a skin or the
  // pictures.
  if (preview_) return true;
  if (!enabled) return false;
  return skin || (active_ && !controllerHidden_);  // a skin is a frame around the picture, too
}

void TouchControls::setPreview(bool on) {
  preview_ = on;
  if (!on) return;
  ensureImages();
  controllerHidden_ = false;
}

// --- places

std::span<const PadControl> TouchControls::buttons() const {
  static constexpr std::array BUTTONS = {BUTTON_A, BUTTON_B, START, SELECT, SHOULDER_L, SHOULDER_R};
  // The shoulder buttons stand last, so a shorter span leaves them out.
  return {BUTTONS.data(), shoulders_ ? 6u : 4u};
}

PadBucket& TouchControls::currentBucket() {
  host::Rect safe = links_.safeArea.windowRect();
  return layouts_[safe.w > safe.h];
}

// A control larger than the screen sticks to its left and upper edge.
static void keepInside(PadZone& zone, const host::Rect& safe) {
  const double x = zone.w / 2, y = zone.height() / 2;
  zone.cx = std::max(safe.x + x, std::min(safe.x + safe.w - x, zone.cx));
  zone.cy = std::max(safe.y + y, std::min(safe.y + safe.h - y, zone.cy));
}

const PadLayout& TouchControls::layout() {
  const host::Rect safe = links_.safeArea.windowRect();
  if (safe == safe_) return zones_;
  safe_ = safe;
  const PadBucket& bucket = currentBucket();
  zones_ = defaultLayout(safe.w, safe.h, safe.x, safe.y, bucket.scale);
  for (size_t i = 0; i < controls().size(); ++i) {
    const auto& place = bucket.positions[i];
    if (!place) continue;
    // Places are stored as fractions of the usable area: 0.95 of 800 units from x = 40 is 800, and
    // `keepInside` then moves a control 120 wide back to 780.
    zones_[i].cx = safe.x + place->x * safe.w;
    zones_[i].cy = safe.y + place->y * safe.h;
    keepInside(zones_[i], safe);
  }
  auto mode = links_.window.mode();
  const int columns = links_.window.pixelSize().first;
  // Px per unit: 2400 px across a window of 800 units give 3. Without a usable mode it is 1.
  const float density = mode && mode->width > 0 && columns > 0 ? float(columns) / float(mode->width) : 1;
  const float size = std::max(8.f, std::floor(0.26f * float(zones_[START].w)));
  if (!font_ || size != fontSize_ || density != density_)
    if (auto font = host::Font::make({}, {.size = size, .density = density})) font_ = *font;
  fontSize_ = size;
  density_ = density;
  return zones_;
}

bool TouchControls::covers(const host::Rect& part) {
  if (!visible() || links_.skins.active) return false;
  const PadLayout& zones = safe_.w > 0 ? zones_ : layout();  // this is asked often; the drawing of each frame brings the places up to date
  auto on = [&](PadControl control) {
    const PadZone& zone = zones[control];
    // Distance from the control's centre to the nearest point of `part`, per axis. With a width of
    // 100 the disc reaches 58: 40 and 40 away is covered (3200 < 3364), 42 and 42 is not (3528).
    const double dx = std::max({part.x - zone.cx, zone.cx - part.x - part.w, 0.0}),
                 dy = std::max({part.y - zone.cy, zone.cy - part.y - part.h, 0.0});
    if (zone.h > 0) return dx < 0.54 * zone.w && dy < 0.54 * zone.h;
    return dx * dx + dy * dy < 0.58 * 0.58 * zone.w * zone.w;  // as large as the disc behind it
  };
  return on(DPAD) || (hotbarShown() && on(HOTBAR)) || std::ranges::any_of(buttons(), on);
}

void TouchControls::setControlCenter(PadControl control, double cx, double cy) {
  // Brings `zones_` and `safe_` up to date: after `clearPositions` the area is empty, and
  // `keepInside` would push the control to the upper left.
  layout();
  PadZone& zone = zones_[control];
  zone.cx = cx;
  zone.cy = cy;
  keepInside(zone, safe_);
  auto part = [](double way, double whole) { return whole > 0 ? way / whole : 0; };
  currentBucket().positions[control] = {part(zone.cx - safe_.x, safe_.w), part(zone.cy - safe_.y, safe_.h)};
}

void TouchControls::clearPositions() {
  // Drops the scale of this orientation too, not just the places.
  currentBucket() = {};
  safe_ = {};
}

double TouchControls::setScale(double scale) {
  safe_ = {};
  return currentBucket().scale = clampScale(scale);
}

// --- quick actions: each types one key, which the game receives like any other

HotbarStrip TouchControls::hotbarStrip() {
  HotbarStrip strip = {{{"f1", "SAVE"}, {"f2", "LOAD"}, {"1", "SPEED"}, {"2", "COLOR"}, {"3", "TILT"}, {"4", "ZOOM"}}};
  const PadZone& button = layout()[HOTBAR];
  const double height = 0.95 * button.w, gap = 0.14 * height;
  double pitch = 1.9 * height;
  // Of the three gaps one separates the cells and one stays on each side of the label. `layout`
  // above has already refreshed the font.
  if (font_)
    for (const HotbarCell& cell : strip) pitch = std::max(pitch, font_->width(cell.label) + 3 * gap);
  // In a narrow area the cells shrink, even below their labels: a button 40 wide wants at least 6
  // x 72.2 = 433 units, but an area of 400 leaves 389 and a pitch of 64.9.
  const double width = std::min(safe_.w - 2 * gap, pitch * double(strip.size()));
  pitch = width / double(strip.size());
  // The strip ends at the button's centre, unless it has to move to stay within the area.
  const double left = std::max(safe_.x + gap, std::min(button.cx - width, safe_.x + safe_.w - gap - width));
  const double top = std::min(button.cy + 0.8 * button.w, safe_.y + safe_.h - height);
  for (size_t i = 0; i < strip.size(); ++i) {
    HotbarCell& cell = strip[i];
    cell.x = left + double(i) * pitch;
    cell.y = top;
    cell.w = pitch - gap;
    cell.h = height;
  }
  return strip;
}

std::optional<size_t> TouchControls::hotbarCellAt(double x, double y) {
  if (!hotbarOpen_ || !hotbarShown()) return {};
  const HotbarStrip strip = hotbarStrip();
  for (size_t i = 0; i < strip.size(); ++i) {
    const HotbarCell& cell = strip[i];
    // The edges belong to a cell, the gaps between cells to none.
    if (x >= cell.x && x <= cell.x + cell.w && y >= cell.y && y <= cell.y + cell.h) return i;
  }
  return {};
}

}  // namespace touch
