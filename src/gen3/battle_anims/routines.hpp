// The routines that scripts call by name: each file has a function that adds its own. There `args: 0 battler, 1 frames` says what a
// script's arguments 0 and 1 mean; battler 0 is the attacker, 1 the target.
#pragma once

#include "gen3/battle_anims/flow.hpp"

namespace gen3 {

inline void doNothing(TaskFlow&) {}                                       // for what only the handheld had to do
inline void mix(AnimFlow& f, int own) { f.vm->share = {own, 16 - own}; }  // weight of translucent particles, in sixteenths

void addTravels(AnimNames& names);  // particles that fly from one battler to the other
void addImpacts(AnimNames& names);
void addOrbs(AnimNames& names);  // energy, powder
void addLeaves(AnimNames& names);
void addItems(AnimNames& names);  // items that change hands
void addSlices(AnimNames& names);
void addShields(AnimNames& names);
void addSparkles(AnimNames& names);  // stars, the moon, sleep
void addTunes(AnimNames& names);     // notes, and fingers beside a battler
void addQueries(AnimNames& names);
void addLunges(AnimNames& names);  // battlers that leave their place,
void addTurns(AnimNames& names);   // lean and shrink,
void addShakes(AnimNames& names);  // shake
void addTraces(AnimNames& names);  // and leave copies of themselves
void addBackgrounds(AnimNames& names);
void addDigs(AnimNames& names);      // into the ground, into ice
void addGestures(AnimNames& names);  // marks and letters, battlers that nod and flail
void addColors(AnimNames& names);
void addWater(AnimNames& names);
void addElectric(AnimNames& names);
void addRocks(AnimNames& names);
void addBugs(AnimNames& names);
void addWeather(AnimNames& names);
void addSmoke(AnimNames& names);   // clouds, marks
void addLights(AnimNames& names);  // stars, beams, orbs
void addSparks(AnimNames& names);
void addGround(AnimNames& names);  // dirt, bones, poison; shaking
void addIce(AnimNames& names);     // snow, fog and gas, too
void addSounds(AnimNames& names);
void addThrows(AnimNames& names);  // balls and bait; battlers that return to their balls
void addBodies(AnimNames& names);  // battlers that swell, rock, melt, change
void addDragons(AnimNames& names);
void addMissiles(AnimNames& names);   // blades, coins, seeds, pincers
void addStretches(AnimNames& names);  // battlers that lean, splash, dash and flicker
void addDrawings(AnimNames& names);   // a pencil, rings, an egg, dust
void addMelodies(AnimNames& names);
void addFaces(AnimNames& names);  // faces that fill the sky
void addFists(AnimNames& names);
void addFlames(AnimNames& names);
void addFlights(AnimNames& names);  // gusts, feathers, and battlers that leave the ground
void addHearts(AnimNames& names);
void addWalls(AnimNames& names);
void addEruptions(AnimNames& names);
void addShadows(AnimNames& names);
void addSigns(AnimNames& names);  // crosses, hands, a magnifying glass
void addTricks(AnimNames& names);
void addGhosts(AnimNames& names);
void addMinds(AnimNames& names);
void addStats(AnimNames& names);      // stats that rise and fall
void addFallbacks(AnimNames& names);  // fills `AnimNames::fallback`

// The names that some cartridges have for the same routines.
void addAliases(AnimNames& names);

inline void addAnimations(AnimNames& names) {
  for (auto* add : {addTravels, addImpacts,  addOrbs,   addLeaves,  addItems,     addSlices,      addShields,   addSparkles, addTunes,
                    addQueries, addLunges,   addTurns,  addShakes,  addTraces,    addBackgrounds, addDigs,      addColors,   addGestures,
                    addWater,   addElectric, addSparks, addRocks,   addGround,    addBugs,        addIce,       addWeather,  addSmoke,
                    addLights,  addBodies,   addSounds, addThrows,  addDragons,   addMissiles,    addStretches, addDrawings, addMelodies,
                    addFaces,   addFists,    addFlames, addFlights, addHearts,    addWalls,       addEruptions, addShadows,  addSigns,
                    addTricks,  addGhosts,   addMinds,  addStats,   addFallbacks, addAliases})
    add(names);
}

// Routines that several files use.
void glideToTarget(AnimSprite& s,
                   SpriteFlow& f);              // args: 0, 1 offset, 2, 3 offset at the end, 4 frames, 5 from feet, to feet (a byte each)
void driftApart(AnimSprite& s, SpriteFlow& f);  // from the target, in a random direction. args: 0, 1 offset
void travelDiagonally(AnimSprite& s,
                      SpriteFlow& f);  // past a battler. args: 0, 1 offset, 2, 3 last offset, 4 frames, 5 battler, 6 at its feet
void standAtBattler(AnimSprite& s, SpriteFlow& f);  // in place while its lists play. args: 0, 1 offset, 2 battler, 3 at its feet
void twinkle(AnimSprite& s, SpriteFlow& f);         // a small star that others leave behind

using SpriteNames = std::initializer_list<std::pair<std::string_view, SpriteCallback>>;
using TaskNames = std::initializer_list<std::pair<std::string_view, TaskFunc>>;
void add(AnimNames& names, SpriteNames sprites, TaskNames tasks = {});

}  // namespace gen3
