/*
 * Lets the player drag the on-screen controls into place over a preview and set their size,
 * vibration and quick actions. Edits go straight into the pad object reached through links_, while
 * options_ holds a copy of the saved options from which store() works out the changes. The
 * constructor loads the pad, starts its preview and records state(); back() compares with that
 * record to decide whether to ask. unload() ends the preview and resets the pad. A pad with a skin
 * gets no draggable spots, only a way into the studio if one is linked.
 */
#include "launcher/touch_editor.hpp"

#include <cmath>

#include "host/system.hpp"
#include "save/save_data.hpp"

namespace launcher {

using touch::PadControl;

// An edition that is not known counts as generation 1.
static int generationOf(const std::string& edition) {
  const core::Edition* known = core::GameVersion::find(edition);
  return known ? known->generation : 1;
}

TouchEditor::TouchEditor(const LauncherServices& given, const std::string& edition, Links links)
    : Editor("touch_editor", given, links.padNavigation), links_(std::move(links)), generation_(generationOf(edition)) {
  options_ = Ref<Table>(deepCopy(services.saves.loadOptions()).table());
  ui.still = options_->get("reduceMotion").truthy();
  touch::TouchControls& pad = links_.pad;
  pad.init(nullptr);
  pad.applyOptions(touch::padOptions(*options_, generation_).record);
  pad.setPreview(true);
  // Taken after the options have been applied, so that loading them does not count as a change by
  // the player.
  before_ = state();
  ui.setFocus("done");
}

void TouchEditor::unload() {
  links_.pad.setPreview(false);
  links_.pad.reset();
}

// Vibration and quick actions are set separately from the pad's config. On failure the player is
// told and false is returned, so callers can keep the editor open.
bool TouchEditor::store() {
  Ref<Table> changes = touch::storedPadOptions(links_.pad.config(), *options_, generation_);
  changes->set("haptics", links_.pad.haptics);
  changes->set("hotbar", links_.pad.hotbarEnabled);
  if (services.saves.saveOptions(*changes)) return true;
  ui.tell(S("Not saved"), S("Settings could not be saved."));
  return false;
}

void TouchEditor::save() {
  if (store()) close();
}

// Closes at once if nothing differs from the start. Discarding closes without store(), so the
// saved options stay as they were.
void TouchEditor::back() {
  if (state() == before_) return close();
  ui.open({.name = "question",
           .title = S("Save this layout?"),
           .answers = {{.id = "discard", .text = S("Discard"), .press = [this] { close(); }},
                       {.id = "save", .text = S("Save"), .press = [this] { save(); }}},
           .focus = "save"});
}

void TouchEditor::build(View& view) {
  view.backdrop = [this](Paint& paint) {  // evaluated while drawing, when a new window size has reached every module
    const Layout& l = ui.layout;
    Rect picture = links_.picture ? links_.picture() : Rect();
    // The picture arrives in window units. Its corner needs the full conversion, its size only the
    // scale: with u = 2, a width of 320 becomes 160.
    std::tie(picture.x, picture.y) = l.fromWindow(picture.x, picture.y);
    picture.w /= l.u;
    picture.h /= l.u;
    paint.fill(l.window, DEEP);
    paint.fill(picture, GROUND);
    paint.ring(picture, 2, 2, LINE);
  };
  view.front = [this](Paint&) { links_.pad.draw(); };
  if (!links_.pad.skin()) spots(view);
  panel(view);
}

// Added before the panel's rows, so that a control lying over them can be dragged away.
void TouchEditor::spots(View& view) {
  touch::TouchControls& pad = links_.pad;
  const touch::PadLayout& zones = pad.layout();
  for (size_t i = 0; i < pad.controls().size(); ++i) {
    // Skips without renumbering, because i is also the index into the zones, the names and
    // PadControl.
    if (i == touch::HOTBAR && !pad.hotbarEnabled) continue;
    const touch::PadZone& zone = zones[i];
    // Zones are measured in window units around a centre, whereas a control's box needs layout
    // units and its upper left corner.
    const float u = ui.layout.u, w = float(zone.w) / u, h = float(zone.height()) / u;
    auto [x, y] = ui.layout.fromWindow(zone.cx, zone.cy);
    Control c{.id = "pad:" + std::string(touch::CONTROLS[i]), .box = {x - w / 2, y - h / 2, w, h}, .style = Control::Style::Spot};
    c.on = ui.carried() == c.id;
    c.moveTo = [this, i](float toX, float toY) {
      // The way back: the dragged position is a centre in layout units and must be turned into
      // window units for the pad.
      const Rect at = ui.layout.toWindow({toX, toY, 0, 0});
      links_.pad.setControlCenter(PadControl(i), at.x, at.y);
    };
    view.controls.push_back(std::move(c));
  }
}

void TouchEditor::panel(View& view) {
  const Layout& l = ui.layout;
  touch::TouchControls& pad = links_.pad;
  const bool skin = pad.skin();
  // The panel keeps at least 20 free on either side. On a layout 300 wide that is not small, 320
  // is cut to 260.
  const float width = std::min(l.small() ? 190.f : 320.f, l.width - 40), height = l.small() ? 28 : 44;
  const float top = l.small() ? 6 : l.upright() ? 90 : 56;
  Column column(view, l, paint, "panel", {(l.width - width) / 2, top, width, l.height * 0.8f - top}, ui.scrolled("panel"));
  auto flag = [&](const char* id, const std::string& text, bool on, std::function<void()> press) {
    column.row({.id = id, .text = text, .mark = Control::Mark::Switch, .on = on, .press = std::move(press)}, height);
  };
  if (skin) {
    column.paragraph(S("This pad is a skin."), TEXT);
    if (links_.studio)
      column.row({.id = "studio",
                  .text = S("Edit the skin"),
                  .press =
                      [this] {
                        // Leaves only if there is nothing to save or saving succeeded, so a failed
                        // save does not lose the edits. The skin's id is copied when the row is
                        // pressed.
                        if (state() == before_ || store()) leave = [this, skin = links_.pad.config().skin] { links_.studio(skin); };
                      }},
                 height);
  } else {
    // The scale belongs to the pad's current bucket and is shown in percent, so 1.25 reads "125
    // %".
    column.row({.id = "size",
                .text = S("Size"),
                .value = std::to_string(std::lround(pad.currentBucket().scale * 100)) + " %",
                .mark = Control::Mark::Choice,
                .step = [&pad](int by) { pad.nudgeScale(by * touch::SCALE_STEP); }},
               height);
  }
  flag("enabled", S("On-screen controls"), pad.enabled, [&pad] {
    pad.enabled = !pad.enabled;
    if (pad.enabled) (void)pad.selectSkin(pad.config().skin);  // loads a skin that was chosen while the controls were off
  });
  std::string level(touch::hapticLabel(pad.haptics));
  // Adding 32 turns an ASCII capital into its small letter, so "OFF" would become "Off". This
  // works only while the labels consist of capitals A to Z.
  for (size_t i = 1; i < level.size(); ++i) level[i] = char(level[i] + 32);
  column.row({.id = "haptics",
              .text = S("Vibration"),
              .value = S(level),
              .mark = Control::Mark::Choice,
              .step =
                  [this](int by) {
                    links_.pad.haptics = touch::cycleHaptics(links_.pad.haptics, by);
                    // Buzzes after the new level is set, so the player feels the level just
                    // chosen.
                    touch::buzz(services.system, links_.pad.haptics);
                  }},
             height);
  if (!skin) {
    flag("hotbar", S("Quick actions"), pad.hotbarEnabled, [&pad] { pad.hotbarEnabled = !pad.hotbarEnabled; });
    column.row({.id = "reset", .text = S("Reset"), .press = [&pad] { pad.clearPositions(); }}, height);
  }
  column.pair({.id = "back", .text = S("Back"), .style = Control::Style::Button, .press = [this] { back(); }},
              {.id = "done", .text = S("Done"), .style = Control::Style::Main, .press = [this] { save(); }}, height);
  if (!skin) {
    const std::string os = services.system.os();
    // The text depends on the present proportions, and a square window counts as upright.
    column.paragraph((l.width > l.height ? S("This is the wide layout.") : S("This is the upright layout.")) + " " +
                     (os == "Android" || os == "iOS" ? S("Turn the device to arrange the other one.")
                                                     : S("Reshape the window to arrange the other one.")));
  }
  view.focus = "done";
}

}  // namespace launcher
