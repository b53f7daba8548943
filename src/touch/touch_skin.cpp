/*
 * Turns the bind strings of a skin into controls, splits areas into eight controls, and tells
 * which orientation a page is meant for. setBind sorts the names of a string into buttons, keys
 * and actions by the tables below. newControl uses it, and both expand functions build their
 * controls through newControl. A name that the tables do not know adds nothing, and a control left
 * with nothing is decorative.
 */
#include "touch/touch_skin_parts.hpp"

namespace touch {

// Names are in lower case because setBind lowers them before the lookup. Several may share a
// meaning: "l1", "l2" and "trigger_l" all press "l".
static constexpr BindName GB_BUTTONS[] = {
    {"a", "a"},          {"b", "b"},         {"start", "start"}, {"select", "select"}, {"up", "up"},       {"down", "down"},
    {"left", "left"},    {"right", "right"}, {"l", "l"},         {"l1", "l"},          {"l2", "l"},        {"trigger_l", "l"},
    {"shoulder_l", "l"}, {"r", "r"},         {"r1", "r"},        {"r2", "r"},          {"trigger_r", "r"}, {"shoulder_r", "r"},
};
// The right column is what TouchControls::fire and the hotkey handler receive; `fire` and
// `turnsPage` test for "overlay_next" and "overlay_prev" literally.
static constexpr BindName HOTKEYS[] = {
    {"overlay_next", "overlay_next"},
    {"overlay_previous", "overlay_prev"},
    {"menu_toggle", "menu"},
    {"reset", "soft_reset"},
    {"hold_fast_forward", "fast_forward_hold"},
    {"fast_forward", "fast_forward_hold"},
    {"toggle_fast_forward", "fast_forward_toggle"},
    {"screenshot", "screenshot"},
    {"pause_toggle", "pause"},
    {"exit_emulator", "quit"},
};
// Sides are in the order up, down, left, right. "x" and "y" are in neither table above, so a side
// bound to one of them alone becomes decorative.
static constexpr AreaDefault AREA_DEFAULTS[] = {
    {"dpad_area", "up", "down", "left", "right"},
    {"abxy_area", "x", "b", "y", "a"},
    {"analog_left", "up", "down", "left", "right"},
    {"analog_right", "up", "down", "left", "right"},
};
// Eight sectors of 45 degrees fill the circle.
const double SECTOR_SPAN = M_PI / 4;

const std::array<std::string_view, 20> BINDS = {"nul",
                                                "up",
                                                "down",
                                                "left",
                                                "right",
                                                "a",
                                                "b",
                                                "l",
                                                "r",
                                                "start",
                                                "select",
                                                "left|up",
                                                "right|up",
                                                "left|down",
                                                "right|down",
                                                "hold_fast_forward",
                                                "toggle_fast_forward",
                                                "reset",
                                                "menu_toggle",
                                                "overlay_next"};

std::span<const BindName> hotkeys() { return HOTKEYS; }
std::span<const AreaDefault> areaDefaults() { return AREA_DEFAULTS; }

// The first exact match wins; an empty result is how callers recognise an unknown name.
static std::string_view meaning(std::span<const BindName> table, std::string_view name) {
  for (const BindName& row : table)
    if (row.name == name) return row.means;
  return {};
}
std::string_view gbButton(std::string_view name) { return meaning(GB_BUTTONS, name); }

void Skin::warn(std::string text) {
  static constexpr size_t MOST = 100, LONGEST = 300;  // a hostile file may have any number of faults
  // Cut before the search for duplicates, so long texts that share their first 300 bytes are kept
  // once.
  if (text.size() > LONGEST) text.resize(LONGEST);
  if (warnings.size() < MOST && std::find(warnings.begin(), warnings.end(), text) == warnings.end()) warnings.push_back(std::move(text));
}

// The name must be longer than the prefix, so a bare "key:" is no key, while "key:f1" gives "f1".
// The result points into `name`, which is why setBind copies it.
static std::string_view keyName(std::string_view name) {
  for (std::string_view start : {"key:", "retrok_"})
    if (name.size() > start.size() && name.starts_with(start)) return name.substr(start.size());
  return {};
}

// Replaces earlier binds entirely. "A|key:F1|menu_toggle" gives the button "a", the key "f1" and
// the action "menu". The stored spec keeps its original case.
SkinControl& setBind(SkinControl& control, std::string_view spec) {
  control.spec = budget::cut(spec, budget::MESSAGE);  // every key in it would be pressed
  control.buttons.clear();
  control.hotkeys.clear();
  control.keys.clear();
  // Each round starts one past the last bar. For "a|b" the pieces start at 0 and 2, and the next
  // start, 4, is past the size of 3. An empty spec makes one round that adds nothing.
  for (size_t at = 0; at <= control.spec.size();) {
    size_t end = std::min(control.spec.find('|', at), control.spec.size());
    std::string name = lower(trim(std::string_view(control.spec).substr(at, end - at)));
    at = end + 1;
    if (name.empty() || name == "nul") continue;
    if (std::string_view key = keyName(name); !key.empty())
      control.keys.emplace_back(key);
    else if (std::string_view button = gbButton(name); !button.empty())
      control.buttons.push_back(button);
    else if (std::string_view action = meaning(HOTKEYS, name); !action.empty())
      control.hotkeys.push_back(action);
  }
  control.decorative = control.buttons.empty() && control.hotkeys.empty() && control.keys.empty();
  return control;
}

// Lists buttons, then actions, then keys, whatever their order in the spec: "left|up" reads "GB
// LEFT + GB UP".
std::string describeBind(std::string_view spec) {
  SkinControl control;
  setBind(control, spec);
  if (control.decorative) return "decoration";
  std::string text;
  auto add = [&](const std::string& part) { (text += text.empty() ? "" : " + ") += part; };
  for (std::string_view button : control.buttons) {
    std::string name(button);
    std::transform(name.begin(), name.end(), name.begin(), [](char c) { return c >= 'a' && c <= 'z' ? char(c - 32) : c; });
    add("GB " + name);
  }
  for (std::string_view action : control.hotkeys) add(std::string(action));
  for (const std::string& key : control.keys) add("key " + key);
  return text;
}

// Takes full width and height, while a control stores half of each as its range.
SkinControl newControl(std::string_view spec, double x, double y, double w, double h, bool radial) {
  SkinControl control;
  setBind(control, spec);
  control.x = x;
  control.y = y;
  control.rangeX = w / 2;
  control.rangeY = h / 2;
  control.radial = radial;
  return control;
}

// --- areas

namespace {
struct Directions {
  int x, y;  // -1 left or up, 1 right or down
};
// Clockwise from the right, with y growing downwards. The order is binding: expandSectors numbers
// the controls by it, and sectorHit computes angles from that number.
constexpr Directions SECTOR_CELLS[] = {{1, 0}, {1, 1}, {0, 1}, {-1, 1}, {-1, 0}, {-1, -1}, {0, -1}, {1, -1}};
constexpr Directions DIRECTIONAL_CELLS[] = {{-1, -1}, {0, -1}, {1, -1}, {-1, 0}, {1, 0}, {-1, 1}, {0, 1}, {1, 1}};
}  // namespace

// The horizontal side comes first, so up and to the left gives "left|up". A side without a name is
// left out, and "nul" remains if both are missing.
static std::string sideBinds(Directions to, const AreaNames& names) {
  std::string spec = to.x < 0 ? names.left : to.x > 0 ? names.right : "";
  const std::string vertical = to.y < 0 ? names.up : to.y > 0 ? names.down : "";
  if (!vertical.empty()) (spec += spec.empty() ? "" : "|") += vertical;
  return spec.empty() ? "nul" : spec;
}

// Leaves out the reaches, which the two expand functions treat differently.
static void inherit(SkinControl& control, const SkinControl& base) {
  control.rangeMod = base.rangeMod;
  control.alphaMod = base.alphaMod;
  control.pixelCoords = base.pixelCoords;
  control.movable = base.movable;
  control.exclusive = base.exclusive;
}

// All eight controls keep the centre and full size of the area; only the sector tells them apart.
// Numbers run from 1 to 8, because 0 stands for a control without a sector.
std::vector<SkinControl> expandSectors(const SkinControl& base, const AreaNames& names) {
  std::vector<SkinControl> controls;
  for (Directions to : SECTOR_CELLS) {
    SkinControl& control = controls.emplace_back(
        newControl(sideBinds(to, names), base.x, base.y, 2 * std::fabs(base.rangeX), 2 * std::fabs(base.rangeY), base.radial));
    inherit(control, base);
    control.sector = int(controls.size());
    control.areaKind = base.areaKind;
    control.areaNames = base.areaNames;
    control.reachUp = base.reachUp;
    control.reachDown = base.reachDown;
    control.reachLeft = base.reachLeft;
    control.reachRight = base.reachRight;
  }
  return controls;
}

// Lays eight cells around an empty middle. With a half width of 90 each cell has a half width of
// 30, and the outer columns are centred 60 to either side.
std::vector<SkinControl> expandDirectional(const SkinControl& base, const AreaNames& names) {
  std::vector<SkinControl> controls;
  double halfW = std::fabs(base.rangeX) / 3, halfH = std::fabs(base.rangeY) / 3;
  // Keeps the overhang equal in units: a reach of 1.2 on a half width of 90 adds 18, and so does
  // 1.6 on a cell's 30.
  auto outward = [](double reach) { return 1 + 3 * (reach - 1); };  // a cell is a third of the pad
  for (Directions to : DIRECTIONAL_CELLS) {
    SkinControl& control =
        controls.emplace_back(newControl(sideBinds(to, names), base.x + to.x * 2 * halfW, base.y + to.y * 2 * halfH, 2 * halfW, 2 * halfH));
    inherit(control, base);
    // Only sides on the pad's outer edge are extended, so cells do not grow into their neighbours.
    if (to.x < 0) control.reachLeft = outward(base.reachLeft);
    if (to.x > 0) control.reachRight = outward(base.reachRight);
    if (to.y < 0) control.reachUp = outward(base.reachUp);
    if (to.y > 0) control.reachDown = outward(base.reachDown);
  }
  return controls;
}

// Measures the turn from the sector's starting edge, half a span before its middle. For sector 1
// that edge is at -22.5 degrees, so a point at -10 has turned 12.5 and hits. The far edge belongs
// to the next sector, so a direction falls into one sector.
bool sectorHit(int sector, double dx, double dy) {
  double turn = std::fmod(std::atan2(dy, dx) - ((sector - 1) * SECTOR_SPAN - SECTOR_SPAN / 2), 2 * M_PI);
  // std::fmod keeps the sign of its first argument, so a negative turn would pass the test below
  // without this.
  if (turn < 0) turn += 2 * M_PI;
  return turn < SECTOR_SPAN;
}

// --- orientation

Orient namedOrient(std::string_view pageName) {
  // A name with both words counts as landscape.
  return containsWord(pageName, "landscape") ? Orient::Landscape : containsWord(pageName, "portrait") ? Orient::Portrait : Orient::None;
}

// An explicit `Any` ends the matter without a look at the name; a page that states nothing is
// judged by its name.
Orient pageOrient(const SkinPage* page) {
  if (!page || page->orient == Orient::Any) return Orient::None;
  return page->orient == Orient::None ? namedOrient(page->name) : page->orient;
}

// A page has one orientation at most, so a pair takes at least two pages.
bool hasOrientPair(const Skin& skin) {
  auto has = [&](Orient orient) {
    return std::any_of(skin.pages.begin(), skin.pages.end(), [&](const SkinPage& page) { return pageOrient(&page) == orient; });
  };
  return has(Orient::Portrait) && has(Orient::Landscape);
}

}  // namespace touch
