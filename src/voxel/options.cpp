/*
 * Holds the menu's option table and turns it into the rows that the mod registers. Each entry
 * becomes a table with key, label, type and default, and entries with choices also get a list of
 * them. Whether an entry is a choice or a toggle is read from its first choice slot alone, so
 * choices must be filled from the front.
 */
#include "voxel/options.hpp"

#include "base/table.hpp"

namespace voxel {

// The header's extern declaration lets other files link to this constexpr array. Its size must be
// changed in both places: too many rows do not compile, while too few leave empty options that
// would still be registered. A default must be one of the option's values, or "on" or "off" for a
// toggle.
constexpr Option OPTIONS[35] = {
    {"mode", "VOXEL VIEW", "OFF", {{"OFF", "OFF"}, {"LOW", "LOW"}, {"MID", "MID"}, {"HIGH", "HIGH"}}},
    {"quality", "VOXEL QUALITY", "potato", {{"AUTO", "auto"}, {"HIGH", "high"}, {"BALANCED", "balanced"}, {"POTATO", "potato"}}},
    {"height", "VOXEL HEIGHT", "100", {{"75%", "75"}, {"100%", "100"}, {"125%", "125"}, {"150%", "150"}}},
    {"resolution", "VOXEL RES", "pixel", {{"AUTO", "auto"}, {"FULL", "full"}, {"HALF", "half"}, {"PIXEL", "pixel"}}},
    {"yaw", "CAMERA TURN", "0", {{"LEFT 30", "-30"}, {"LEFT 15", "-15"}, {"STRAIGHT", "0"}, {"RIGHT 15", "15"}, {"RIGHT 30", "30"}}},
    {"zoom", "VOXEL ZOOM", "100", {{"100%", "100"}, {"125%", "125"}, {"150%", "150"}, {"175%", "175"}, {"200%", "200"}}},
    {"indoorZoom", "INDOOR ZOOM", "fit", {{"FIT", "fit"}, {"OFF", "off"}}},
    {"relief", "LEAF RELIEF", "off"},
    {"sunShadows", "SUN SHADOWS", "off"},
    {"weather3d", "3D WEATHER", "off"},
    {"daynight", "DAY/NIGHT", "off", {{"GAME CLOCK", "game"}, {"DEVICE CLOCK", "device"}, {"OFF", "off"}}},
    {"blur", "DISTANCE BLUR", "off"},
    {"roundTrees", "ROUND TREES", "off"},
    {"treeStyle", "TREE STYLE", "classic", {{"CLASSIC", "classic"}, {"ROUNDED", "rounded"}, {"ROUNDED+", "roundedplus"}}},
    {"roofs", "SLOPED ROOFS", "off"},
    {"solid", "SOLID CHARACTERS", "0", {{"OFF", "0"}, {"THIN", "2"}, {"SLAB", "3"}, {"THICK", "5"}}},
    {"breath", "BREATH", "off", {{"OFF", "off"}, {"SUBTLE", "subtle"}, {"NORMAL", "normal"}}},
    {"blink", "BLINK", "off"},
    {"nightlights", "NIGHT LIGHTS", "off"},
    {"reflect", "REFLECTIONS", "off"},
    {"sway", "SWAYING TREES", "off"},
    {"critters", "FIREFLIES & BIRDS", "off"},
    {"smoke", "CHIMNEY SMOKE", "off"},
    {"footprints", "FOOTPRINTS", "off"},
    {"clouds", "CLOUDS & STARS", "off"},
    {"waves", "WAVES & FOAM", "off"},
    {"caveFx", "CAVE ATMOSPHERE", "off"},
    {"falls", "WATERFALLS", "off"},
    {"wholeMaps", "BUILD AHEAD", "on"},
    {"nearMaps", "BUILD NEIGHBOURS", "off"},
    {"prebuild", "PRE-BUILD AT START", "off"},
    {"shadows", "SHADOWS", "off"},
    {"xray", "SEE-THROUGH", "off"},
    {"rate", "3D RATE", "half", {{"AUTO", "auto"}, {"FULL", "full"}, {"HALF", "half"}}},
    {"perf", "PERF STATS", "off"},
};

Value optionRows() {
  auto rows = list();
  for (const Option& option : OPTIONS) {
    auto row = table({{"key", option.key}, {"label", option.label}});
    const bool chosen = !option.choices[0].label.empty();
    row->set("type", chosen ? "choice" : "toggle");
    // A choice keeps its default as text, so "100" stays a string, while a toggle gets a real
    // boolean.
    row->set("default", chosen ? Value(option.byDefault) : Value(option.byDefault == "on"));
    if (chosen) {
      auto choices = list();
      // Slots beyond the last choice have empty labels and are skipped: INDOOR ZOOM yields two
      // choices out of five slots.
      for (const Option::Choice& choice : option.choices)
        if (!choice.label.empty()) choices->append(table({{"label", choice.label}, {"value", choice.value}}));
      row->set("choices", choices);
    }
    rows->append(row);
  }
  return rows;
}

}  // namespace voxel
