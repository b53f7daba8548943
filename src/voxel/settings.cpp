/*
 * Turns the mod's option values into a `Settings` value and derives from it what the scene needs.
 * Numbers and menu choices go through two helpers that fall back to a default, and flags are
 * copied through a table of member pointers. The result then selects a level of detail and a key
 * that tells whether built shapes are still valid. Apart from this, `Outdoors` decides whether a
 * map lies under the open sky, sampling its cells where the map type does not settle it and
 * remembering the share it found.
 */
#include "voxel/settings.hpp"

#include <charconv>

#include "base/format.hpp"
#include "mods/handle.hpp"
#include "voxel/options.hpp"

namespace voxel {

using Round = BuildOptions::Round;

// In the order of `Quality` without `Auto`, which has its own table below. `preset` depends on
// this order.
static constexpr Preset PRESETS[] = {
    {"HIGH", 2'000'000, 2, 2, 560, false, Round::Full},
    {"BAL", 1'000'000, 2, 4, 560, false, Round::Soft},
    {"POTATO", 350'000, 4, 4, 420, true, Round::None, false, true},
};
// Steps for automatic quality, from fine to coarse: the budget shrinks from 1,000,000 to 350,000
// px, and the last one matches POTATO in all but its name.
static constexpr Preset TIERS[] = {
    {"AUTO", 1'000'000, 2, 4, 560, false, Round::Soft},
    {"AUTO-1", 700'000, 2, 4, 560, false, Round::Soft},
    {"AUTO-2", 500'000, 2, 4, 500, true, Round::Ridge},
    {"AUTO-3", 350'000, 4, 4, 420, true, Round::None, false, true},
};

// `tier` must be 0 … 3 when the quality is automatic, and is ignored otherwise. The - 1 skips
// `Auto`, so `High` (1) reads row 0.
const Preset& Settings::preset(int tier) const { return quality == Quality::Auto ? TIERS[tier] : PRESETS[int(quality) - 1]; }

// --- reading the options

static double numberOf(const mods::ModHandle& mod, std::string_view key, double otherwise) {
  // Kept in a variable because `text` is a view that may point into it.
  const Value chosen = mod.option(key);
  const std::string_view text = chosen.text();
  double number = chosen.number(otherwise);
  // Leaves `number` alone if the text does not begin with a number, so the value from the line
  // before stands. Trailing characters are ignored: "80%" gives 80.
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number;
}

template <class Choice>
static Choice choiceOf(const mods::ModHandle& mod, std::string_view key, Choice otherwise) {
  const Value chosen = mod.option(key);
  // The key must be listed in OPTIONS, since the result of the search is used without a check.
  const Option& option = *std::ranges::find(OPTIONS, key, &Option::key);
  // The position in the menu becomes the enumerator, so menu and enum must keep the same order.
  // Entries without a label cannot be chosen but still count: a match on the third entry gives 2
  // even if the second is blank.
  for (int i = 0; i < int(std::size(option.choices)); ++i)
    if (!option.choices[i].label.empty() && chosen == option.choices[i].value) return Choice(i);
  return otherwise;
}

int Settings::levelOf(const mods::ModHandle& mod) { return choiceOf(mod, "mode", 0); }

Settings Settings::of(const mods::ModHandle& mod) {
  static constexpr std::pair<std::string_view, bool Settings::*> FLAGS[] = {
      {"relief", &Settings::relief},
      {"sunShadows", &Settings::sunShadows},
      {"weather3d", &Settings::weather3d},
      {"blur", &Settings::blur},
      {"roundTrees", &Settings::roundTrees},
      {"roofs", &Settings::roofs},
      {"blink", &Settings::blink},
      {"nightlights", &Settings::nightlights},
      {"reflect", &Settings::reflect},
      {"sway", &Settings::sway},
      {"critters", &Settings::critters},
      {"smoke", &Settings::smoke},
      {"footprints", &Settings::footprints},
      {"clouds", &Settings::clouds},
      {"waves", &Settings::waves},
      {"caveFx", &Settings::caveFx},
      {"falls", &Settings::falls},
      {"wholeMaps", &Settings::wholeMaps},
      {"nearMaps", &Settings::nearMaps},
      {"prebuild", &Settings::prebuild},
      {"shadows", &Settings::shadows},
      {"xray", &Settings::xray},
      {"perf", &Settings::perf},
  };
  Settings chosen;
  // Replaces the defaults of the struct for every flag in the table, `wholeMaps` included. A new
  // flag needs a row above, or it keeps its default whatever the player chooses.
  for (const auto& [key, flag] : FLAGS) chosen.*flag = mod.option(key).truthy();
  chosen.level = levelOf(mod);
  chosen.yaw = numberOf(mod, "yaw", 0);
  // Height and zoom are options in percent and become factors: 120 gives 1.2, and a missing number
  // gives 1.
  chosen.heightScale = numberOf(mod, "height", 100) / 100;
  chosen.zoom = numberOf(mod, "zoom", 100) / 100;
  chosen.solid = numberOf(mod, "solid", 0);
  chosen.quality = choiceOf(mod, "quality", Quality::Balanced);
  chosen.resolution = choiceOf(mod, "resolution", Resolution::Full);
  chosen.indoorZoom = choiceOf(mod, "indoorZoom", IndoorZoom::Fit);
  chosen.daynight = choiceOf(mod, "daynight", DayNight::Device);
  chosen.treeStyle = choiceOf(mod, "treeStyle", TreeStyle::Classic);
  chosen.breath = choiceOf(mod, "breath", Breath::Off);
  chosen.rate = choiceOf(mod, "rate", Rate::Full);
  return chosen;
}

// Balanced quality with round trees in the style `Rounded` gives "2:4:soft/art"; with round trees
// off it is "2:4:nil/art". Without relief, block and step are left out, so a change of those alone
// does not alter the key. Both tables are indexed by enum values and must follow their order.
std::string Settings::reliefKey(const Preset& preset) const {
  static constexpr std::string_view ROUNDS[] = {"nil", "full", "soft", "ridge"}, STYLES[] = {"", "/art", "/art+"};
  std::string crowns(ROUNDS[int(round(preset))]);
  crowns += STYLES[int(treeStyle)];
  return relief ? *format("%d:%d:%s", preset.block, preset.step, crowns) : "off:" + crowns;
}

// --- outdoor maps

std::optional<double> Outdoors::green(const gen3::MapDef& def) {
  const gen3::LayoutNative* cells = def.midLayout.get();
  if (!cells || !cells->width) return {};
  if (const auto known = known_.find(def.id); known != known_.end()) return known->second;
  int all = 0, wet = 0;
  for (int y = 0; y < cells->trueHeight; y += 2)
    for (int x = 0; x < cells->trueWidth; x += 2, ++all) {
      const int code = cells->collAt(x, y);
      wet += code == 0x29 || code == 0x18 || code == 0x14;
    }
  // A map without a single sample counts as 0, which avoids a division by zero.
  return known_[def.id] = all ? double(wet) / all : 0;
}

// No map at all counts as outdoors. Clear map types are settled first, then the ground, and the
// names of environment and kind are consulted last, for maps whose type is `None` or lower.
bool Outdoors::operator()(const gen3::MapDef* def) {
  enum { None, Town, City, Route, Underground, Underwater, OceanRoute, Unknown, Indoor, SecretBase };
  if (!def) return true;
  const int type = def->mapType;
  if (type == Underground || type == SecretBase) return false;
  if (type == Town || type == City || type == Route || type == Underwater || type == OceanRoute) return true;
  // An indoor map needs half its samples to count as outdoors, others 8 %: a share of .1 is enough
  // for `Unknown` but not for `Indoor`. A map without cells is treated as 0 and goes on to the
  // next test.
  if (green(*def).value_or(0) >= (type == Indoor ? .5 : .08)) return true;
  if (type > None || (def->environment != "TOWN" && def->environment != "ROUTE")) return false;
  return def->kind == "route" || def->kind == "town";
}

}  // namespace voxel
