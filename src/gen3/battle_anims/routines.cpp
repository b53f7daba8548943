/*
 * Fills the table through which scripts find routines by name. `add` serves the files that
 * register their own particles and tasks, and `addAliases` then gives some of those routines a
 * second name. Aliases copy what the table holds at that moment, so they have to come after the
 * rest, as they do in `addAnimations`.
 */
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {

// A particle name registered twice keeps the later callback, so the order in which files are added
// can matter.
void add(AnimNames& names, SpriteNames sprites, TaskNames tasks) {
  for (const auto& [name, callback] : sprites) names.callbacks.insert_or_assign(std::string(name), callback);
  for (const auto& [name, func] : tasks) names.add(name, func);
}

// Nothing ties an alias to its source afterwards: if the source is replaced later, the alias keeps
// the earlier routine.
void addAliases(AnimNames& names) {
  // Rows that name one of these particles without a picture mean its task.
  for (const char* name : {"SimplePaletteBlend", "ComplexPaletteBlend", "BowDez", "ShakeDezOrBattleTerrain", "SlideDezToOffset",
                           "SlideDezToOriginalPos", "SlideDezToOffsetAndBack", "DoHorizontalLunge", "DoVerticalDip"})
    names.add("_noGfx_" + std::string(name), names.task(name));
  using Pair = std::pair<std::string_view, std::string_view>;
  // In each pair the name to add comes first, and the one already known second.
  static constexpr Pair SPRITES[] = {{"sub_80E27A0", "HitSplatBasic"},
                                     {"sub_80E27E8", "HitSplatPersistent"},
                                     {"sub_80E2838", "HitSplatHandleInvert"},
                                     {"sub_80E2870", "HitSplatRandom"},
                                     {"sub_80E2908", "HitSplatOnDezEdge"},
                                     {"sub_80793C4", "SpriteOnDezPos"},
                                     {"sub_80794A8", "ThrowProjectile"},
                                     {"sub_8079534", "TravelDiagonally"},
                                     {"sub_80D5210", "BurnFlame"},
                                     {"sub_81300F4", "RoarNoiseLine"},
                                     {"sub_80E29C0", "FlashingHitSplat"},
                                     {"sub_80D37FC", "WaterGunDroplet"},
                                     {"sub_80CA9A8", "AbsorptionOrb"},
                                     {"sub_812C80C", "Leer"},
                                     {"sub_80CDF0C", "EndureEnergy"},
                                     {"sub_80DA034", "EllipticalGust"},
                                     {"sub_80D90F4", "FistOrFootRandomPos"}},
                        TASKS[] = {{"sub_80E1F8C", "BlendColorCycle"},
                                   {"sub_80E2DD8", "TraceDezBlended"},
                                   {"sub_80DA09C", "AnimateGustTornadoPalette"},
                                   {"sub_80A8EFC", "RotateDezToSideAndRestore"}};
  // A source that isn't registered is skipped, so no empty callback is stored; an entry already
  // under the other name is overwritten.
  for (const auto& [other, name] : SPRITES)
    if (const auto known = names.callbacks.find(name); known != names.callbacks.end()) names.callbacks[std::string(other)] = known->second;
  // Tasks have a lookup of their own, where an empty result means an unknown name and the pair is
  // left out.
  for (const auto& [other, name] : TASKS)
    if (const TaskFunc known = names.task(name)) names.add(other, known);
}

}  // namespace gen3
