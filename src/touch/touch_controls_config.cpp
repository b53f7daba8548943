/*
 * Turns stored option values into a PadConfig and back, and works out where the pad's controls lie
 * by default. Reading is lenient: a place without two usable numbers is dropped, and scales are
 * clamped. For generation 3, padOptions edits the options table in place while it moves the switch
 * and skin to the machine's record, whereas storedPadOptions works on copies. Haptic names go
 * through levelOf first, so an old or unknown name becomes a current level before it is shown,
 * cycled or played.
 */
#include "touch/touch_controls_config.hpp"

#include <algorithm>
#include <cmath>

#include "core/option_values.hpp"
#include "host/system.hpp"

namespace touch {

// Comparisons with NaN are false, so std::clamp would hand a NaN straight back; the test must come
// first.
double clampScale(double scale) { return std::isnan(scale) ? 1 : std::clamp(scale, SCALE_MIN, SCALE_MAX); }

// All sizes derive from the pad's width. A 400 by 800 window at scale 1 gives min(180, 136) = 136
// and a margin of 16.32, so the cross is centred at x = 84.32, y = 715.68.
PadLayout defaultLayout(double ww, double wh, double ox, double oy, double scale) {
  const double pad = std::min(180.0, 0.34 * std::min(ww, wh)) * clampScale(scale), margin = 0.12 * pad;
  const double face = 0.46 * pad, small = 0.3 * pad, shoulder = 0.56 * pad;
  const double left = ox + margin, right = ox + ww - margin, bottom = oy + wh - margin, middle = ox + ww / 2;
  const double line = bottom - pad - (ww > wh ? 0.65 : 0.9) * shoulder / 2 - 0.09 * wh;  // the height of L and R, above both clusters

  PadLayout zones;
  zones[DPAD] = {left + pad / 2, bottom - pad / 2, pad};
  zones[BUTTON_A] = {right - 0.55 * face, bottom - 1.75 * face, face};
  zones[BUTTON_B] = {right - 1.6 * face, bottom - 0.55 * face, face};
  zones[START] = {middle + 0.6 * small, bottom - 0.95 * small, small};
  zones[SELECT] = {middle - 0.6 * small, bottom - 0.95 * small, small};
  zones[HOTBAR] = {right - 0.7 * small, oy + margin + 0.7 * small, small};
  zones[SHOULDER_L] = {left + 0.65 * shoulder, line, shoulder, shoulder / 2};
  zones[SHOULDER_R] = {right - 0.65 * shoulder, line, shoulder, shoulder / 2};
  return zones;
}

static PadBucket bucketOf(const Value& stored) {
  PadBucket bucket;
  for (size_t i = 0; i < CONTROLS.size(); ++i) {
    Value place = stored["positions"][CONTROLS[i]], x = place["x"], y = place["y"];
    // A NaN would survive the clamp below. Skipping the control leaves its place unset and keeps
    // the others.
    if (!x.isNumber() || !y.isNumber() || std::isnan(x.number()) || std::isnan(y.number())) continue;
    bucket.positions[i] = {std::clamp(x.number(), 0.0, 1.0), std::clamp(y.number(), 0.0, 1.0)};
  }
  bucket.scale = clampScale(stored["scale"].number(1));
  return bucket;
}

// Only a stored false switches the pad off; a missing or odd value leaves it on.
PadConfig PadConfig::of(const Value& stored) {
  PadConfig config{.enabled = !stored["enabled"].is(false), .skin = std::string(stored["skin"].text())};
  for (size_t i = 0; i < ORIENTATIONS.size(); ++i) {
    Value own = stored["layouts"][ORIENTATIONS[i]];
    config.layouts[i] = bucketOf(own.isTable() ? own : stored);  // older options have one set of places for both orientations
  }
  return config;
}

// Unset places get no key. Both orientations are written as tables, so reading the record back
// takes each from its own bucket and not from the fallback in `of`.
Ref<Table> PadConfig::record() const {
  auto buckets = table();
  for (size_t i = 0; i < ORIENTATIONS.size(); ++i) {
    auto positions = table();
    for (size_t k = 0; k < CONTROLS.size(); ++k)
      if (const auto& place = layouts[i].positions[k]) positions->set(CONTROLS[k], table({{"x", place->x}, {"y", place->y}}));
    buckets->set(ORIENTATIONS[i], table({{"positions", positions->size() ? Value(positions) : Value()}, {"scale", layouts[i].scale}}));
  }
  return table({{"enabled", enabled}, {"skin", skin.empty() ? Value() : Value(skin)}, {"layouts", buckets}});
}

PadOptions padOptions(Table& options, int generation) {
  PadOptions result{table({{"haptics", options.get("haptics")}, {"hotbar", options.get("hotbar")}, {"generation", generation}})};
  if (generation != 3) {
    result.record->set("touchControls", options.get("touchControls"));
    return result;
  }
  Table &machine = options.child("touchControls"), &block = options.child("game3");
  block.set("haptics", {});
  block.set("hotbar", {});
  Ref<Table> layout(block.get("touchControls").table());
  if (layout && (layout->has("enabled") || layout->has("skin"))) {
    // Only a false is carried over: a block that says true does not switch on a machine that is
    // off.
    if (layout->get("enabled").is(false)) machine.set("enabled", false);
    machine.insert("skin", layout->get("skin"));
    layout->set("enabled", {});
    layout->set("skin", {});
    result.moved = true;
  }
  // Must follow the move above, which would otherwise treat the machine's own record as an older
  // block and clear its switch and skin.
  if (!layout) layout = Ref<Table>(&machine);
  auto controls = table({{"enabled", machine.get("enabled")}, {"skin", machine.get("skin")}});
  // `positions` and `scale` go along because PadConfig::of reads them when an orientation has no
  // table under `layouts`.
  for (const char* key : {"layouts", "positions", "scale"}) controls->set(key, layout->get(key));
  result.record->set("touchControls", controls);
  return result;
}

Ref<Table> storedPadOptions(const PadConfig& config, const Table& options, int generation) {
  Ref<Table> record = config.record();
  if (generation != 3) return table({{"touchControls", record}});
  const Value &machine = options.get("touchControls"), &block = options.get("game3");
  // Deep copies keep the caller's options unchanged and preserve the other keys of both tables.
  auto copied = [](const Value& value) { return value.isTable() ? Ref<Table>(deepCopy(value).table()) : table(); };
  Ref<Table> shared = copied(machine), own = copied(block);
  shared->set("enabled", config.enabled);
  shared->set("skin", record->get("skin"));
  // Replaces the block's whole touchControls entry, so older `positions` and `scale` in it are not
  // carried on.
  own->set("touchControls", table({{"layouts", record->get("layouts")}}));
  return table({{"touchControls", shared}, {"game3", own}});
}

struct HapticLevel {
  std::string_view name, label;
  double seconds;         // motors can only be told how long to run
  std::string_view once;  // its name in older options
};
// The second row is the fallback of levelOf and has to stay the one named by HAPTIC_DEFAULT.
static constexpr HapticLevel HAPTICS[] = {{"off", "OFF", 0, {}},
                                          {"light", "LIGHT", 0.012, "physical"},
                                          {"normal", "NORMAL", 0.025, "medium"},
                                          {"strong", "STRONG", 0.045, "heavy"}};
// Must hold the same names as HAPTICS, since cycleHaptics looks up a name from there in this list.
static constexpr std::array<std::string_view, 4> LEVELS = {"off", "light", "normal", "strong"};

// Matches current and older names alike: a stored "medium" finds the normal level, 0.025 seconds.
static const HapticLevel& levelOf(const Value& stored) {
  for (const HapticLevel& level : HAPTICS)
    if (stored == level.name || (!level.once.empty() && stored == level.once)) return level;
  return HAPTICS[1];
}

std::string_view normalizeHaptics(const Value& level) { return levelOf(level).name; }
std::string_view hapticLabel(const Value& level) { return levelOf(level).label; }
std::string_view cycleHaptics(const Value& level, int direction) { return core::cycleEntry(LEVELS, levelOf(level).name, direction); }

// The off level has 0 seconds, so the system is not called for it.
bool buzz(host::System& system, const Value& level) {
  double seconds = levelOf(level).seconds;
  return seconds > 0 && system.vibrate(seconds);
}

}  // namespace touch
