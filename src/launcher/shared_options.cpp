/*
 * Builds option rows in the order in which the launcher shows them: picture, then sound, then
 * touch. A row pairs callbacks that turn a stored value into text and step it onwards, and some
 * rows also apply the changed options at once. The modules and flags passed in decide which groups
 * appear. The picture rows capture the display by reference, so it has to outlive the rows.
 */
#include "launcher/shared_options.hpp"

#include "display/display.hpp"

namespace launcher {

using core::OptionRow;

static void addDisplayRows(core::OptionRows& rows, display::Display& display) {
  auto text = [](std::string_view label) { return std::string(label); };
  if (!display.videoMode.fixedDisplay())
    rows.add({"videoMode", "Picture", "Window", [=](const Value& v) { return text(display::VideoMode::modeLabel(v)); },
              [](const Value& v, int by) { return Value(display::VideoMode::cycle(v, by)); },
              [&display](const Value& options) { display.videoMode.applyOptions(options); }});
  // Where vertical sync does not work it can only be switched off.
  rows.add({"vsync", "Picture", "Vertical sync", [&display, text](const Value& v) { return text(display.presentSync.vsync.label(v)); },
            [&display](const Value& v, int by) {
              // A refused step gives back the old value, so the press leaves the option as it was.
              return display.presentSync.vsyncStepAllowed(v, by) ? Value(display.presentSync.vsync.cycle(v, by)) : v;
            },
            [&display](const Value& options) { display.presentSync.vsync.apply(options["vsync"]); }});
  rows.add({"faithfulRes", "Picture", "Exact size", [&display](const Value& v) { return display.faithfulRes.label(v); },
            [&display](const Value& v, int by) { return Value(display.faithfulRes.cycle(v, by)); }});
  rows.add({"screenPos", "Picture", "Place in the window",
            [&display, text](const Value& v) { return text(display.screenPosition.label(v)); },
            [&display](const Value& v, int by) { return Value(display.screenPosition.cycle(v, by)); }});
  rows.add({"performance", "Picture", "Extras", [=](const Value& v) { return text(display::Performance::label(v)); },
            [](const Value& v, int by) { return Value(display::Performance::cycle(v, by)); }});
}

static OptionRow touchControls() {
  // Only an explicit false counts as off; a record with anything else in "enabled" shows ON.
  auto on = [](const Value& v) { return !v["enabled"].is(false); };
  return {"touchControls", "Touch", "On-screen controls", [=](const Value& v) { return std::string(on(v) ? "ON" : "OFF"); },
          [=](const Value& v, int) {
            auto record = v.isTable() ? Ref<Table>(deepCopy(v).table()) : table();  // a copy, so that its layouts are kept
            // The direction of the step is ignored, as there are just two states. The old value
            // decides: false becomes true, anything else becomes false.
            record->set("enabled", !on(v));
            return Value(record);
          }};
}

void addSharedRows(core::OptionRows& rows, const SharedOptionModules& parts) {
  if (parts.display) addDisplayRows(rows, *parts.display);
  if (parts.phone) {
    // The row is built by itself first, because its callback has to be set before the row is moved
    // into the list.
    OptionRow orientation =
        OptionRow::of("orientation", "Picture", "Turned",
                      {{"auto", "AUTO"}, {"portrait", "PORTRAIT"}, {"landscape", "LANDSCAPE"}, {"reverseLandscape", "REVERSE LANDSCAPE"}});
    orientation.apply = parts.orientation;
    rows.add(std::move(orientation));
  }
  rows.add(OptionRow::level("musicVol", "Sound", "Music", 7));
  rows.add(OptionRow::level("sfxVol", "Sound", "Effects", 7));
  rows.add(OptionRow::level("musicFilter", "Sound", "Softer music", 3));
  OptionRow mode = OptionRow::of("audioMode", "Sound", "Sound of other programs",
                                 {{"both", "TOGETHER"}, {"game_only", "ONLY THE GAME"}, {"external_only", "NO MUSIC OF OURS"}});
  mode.apply = parts.audioMode;
  rows.add(std::move(mode));
  // The touch rows must stay last: a row added below this return would be missing on devices
  // without on-screen controls.
  if (!parts.touch) return;
  rows.add(touchControls());
  rows.add(
      OptionRow::of("haptics", "Touch", "Vibration", {{"off", "OFF"}, {"light", "LIGHT"}, {"normal", "NORMAL"}, {"strong", "STRONG"}}));
  // The values are booleans, unlike the strings of the row above.
  rows.add(OptionRow::of("hotbar", "Touch", "Quick actions", {{true, "ON"}, {false, "OFF"}}));
}

}  // namespace launcher
