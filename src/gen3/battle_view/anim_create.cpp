/*
 * Decides which routine a particle row of a script runs, and whether it runs as a sprite's
 * callback or as a task. The template's name leads to a small table of known templates, which
 * supplies a routine when the row names none and tells whether there is anything to draw. The
 * routine's name is then checked against the tasks, in a fixed order from the most special to the
 * most general; what matches none of them stays a sprite's callback.
 */
#include "gen3/battle_view/anim_create.hpp"

namespace gen3 {

// `name` is stored without the leading g and the ending that `findKnownTemplate` cuts off. Without
// a picture, a row counts as unseen unless its own `noGfx` says otherwise.
struct KnownTemplate {
  std::string_view name, routine;
  bool hasPicture = true;
};
static constexpr KnownTemplate TEMPLATES[] = {
    {"HorizontalLunge", "HorizontalLunge", false},
    {"VerticalDip", "VerticalDip", false},
    {"SlideDezToOffset", "SlideDezToOffset", false},
    {"SlideDezToOriginalPos", "SlideDezToOriginalPos", false},
    {"SimplePaletteBlend", "BlendBattleAnimPal", false},
    {"ComplexPaletteBlend", "ComplexPaletteBlend", false},
    {"RoarNoiseLine", "RoarNoiseLine"},
    {"Ember", "TranslateAnimSpriteToTargetDezLocation"},
    {"EmberFlare", "EmberFlare"},
    {"BurnFlame", "BurnFlame"},
    {"FireSpiralInward", "FireSpiralInward"},
    {"FireSpread", "FireSpread"},
    {"LargeFlame", "LargeFlame"},
    {"LargeFlameScatter", "LargeFlame"},
    {"FirePlume", "FirePlume"},
    {"SunlightRay", "Sunlight"},
    {"FireBlastRing", "FireRing"},
    {"FireBlastCross", "FireCross"},
    {"FireSpiralOutward", "FireSpiralOutward"},
    {"WeatherBallFireDown", "WeatherBallDown"},
    {"EruptionLaunchRock", "EruptionLaunchRock"},
    {"EruptionFallingRock", "EruptionFallingRock"},
    {"WillOWispOrb", "WillOWispOrb"},
    {"WillOWispFire", "WillOWispFire"},
    {"Leer", "SimpleFadeOut"},
    {"MusicNotes", "SimpleFadeOut"},
    {"ConfusionDuck", "SimpleFadeOut"},
};
// Routines that only move battlers or change colours: they run as tasks.
static constexpr std::pair<std::string_view, std::string_view> TASKS[] = {{"HorizontalLunge", "HorizontalLunge"},
                                                                          {"DoHorizontalLunge", "HorizontalLunge"},
                                                                          {"ReverseHorizontalLungeDirection", "HorizontalLunge"},
                                                                          {"VerticalDip", "VerticalDip"},
                                                                          {"DoVerticalDip", "VerticalDip"},
                                                                          {"ReverseVerticalDipDirection", "VerticalDip"},
                                                                          {"SlideDezToOffset", "SlideDezToOffset"},
                                                                          {"SlideDezToOriginalPos", "SlideDezToOriginalPos"},
                                                                          {"SlideDezToOffsetAndBack", "SlideDezToOffsetAndBack"},
                                                                          {"BowDez", "BowDez"},
                                                                          {"ShakeDezOrBattleTerrain", "ShakeDezOrBattleTerrain"},
                                                                          {"SimplePaletteBlend", "BlendBattleAnimPal"},
                                                                          {"ComplexPaletteBlend", "ComplexPaletteBlend"}};

// Takes the name with or without its decoration: "gEmberSpriteTemplate" and "Ember" both find the
// row "Ember". The result points into the static table, or is null for a name that is not listed.
static const KnownTemplate* findKnownTemplate(std::string_view name) {
  constexpr std::string_view ENDING = "SpriteTemplate";
  if (name.starts_with('g')) name.remove_prefix(1);
  if (name.ends_with(ENDING)) name.remove_suffix(ENDING.size());
  const auto found = std::ranges::find(TEMPLATES, name, &KnownTemplate::name);
  return found == std::end(TEMPLATES) ? nullptr : found;
}

RowRoutine routineOf(const AnimVm& vm, const Value& row) {
  const std::string_view name = row["template"].text();
  const SpriteTemplate* look = vm.look(name);
  const KnownTemplate* own = findKnownTemplate(name);
  // The row's own callback wins, then the known template's routine, then the callback of the
  // template that the machine knows. With none of them the name stays empty.
  const std::string routine(row["callback"].text(own ? own->routine : look ? look->callback : ""));
  const std::string_view bare = std::string_view(routine).substr(routine.starts_with("Anim") ? 4 : 0);
  const Value without = row["noGfx"];
  // A `noGfx` in the row decides alone, even when it is false; the table is asked only when the
  // row has none.
  const bool unseen = without.isNone() ? own && !own->hasPicture : without.truthy();
  // The special version for rows without a picture must be tried first, since the table below
  // would catch many of the same names.
  if (unseen && !routine.empty() && vm.names.task("_noGfx_" + routine)) return {"_noGfx_" + routine, true};
  // This applies to rows with a picture too: the callback "AnimDoVerticalDip" becomes the task
  // "VerticalDip".
  const auto task = std::ranges::find(TASKS, bare, &std::pair<std::string_view, std::string_view>::first);
  if (task != std::end(TASKS)) return {std::string(task->second), true};
  if (unseen && !routine.empty() && vm.names.task(routine)) return {routine, true};
  return {routine};
}

}  // namespace gen3
