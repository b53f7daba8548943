// The routines that scripts call by name, a function for each family.
#pragma once

#include "gen3/battle_anims/flow.hpp"

namespace gen3 {

void addTravels(AnimNames& names);   // what flies from one to the other
void addGestures(AnimNames& names);  // marks and letters, battlers that nod and flail
void addColors(AnimNames& names);
void addWater(AnimNames& names);
void addElectric(AnimNames& names);
void addRocks(AnimNames& names);
void addBugs(AnimNames& names);
void addWeather(AnimNames& names);
void addSmoke(AnimNames& names);   // clouds, marks
void addLights(AnimNames& names);  // stars, beams, orbs
void addBodies(AnimNames& names);  // battlers that swell, rock, melt, change

// Some cartridges call routines by other names.
void addOtherNames(AnimNames& names);

inline void addAnimations(AnimNames& names) {
  for (auto* add : {addTravels, addColors, addGestures, addWater, addElectric, addRocks, addBugs, addWeather, addSmoke, addLights,
                    addBodies, addOtherNames})
    add(names);
}

using SpriteNames = std::initializer_list<std::pair<std::string_view, SpriteCallback>>;
using TaskNames = std::initializer_list<std::pair<std::string_view, TaskFunc>>;
void add(AnimNames& names, SpriteNames sprites, TaskNames tasks = {});

}  // namespace gen3
