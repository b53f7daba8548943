// Moves that rules name, types, statuses and growth rates.
#pragma once

#include <string_view>

#include "core/ids/gen1.hpp"

namespace core::gen1::moves {
#define ID(name) inline constexpr std::string_view name = #name
ID(TACKLE);
ID(STRUGGLE);
ID(CUT);
ID(FLY);
ID(SURF);
ID(STRENGTH);
ID(FLASH);
ID(COUNTER);
ID(QUICK_ATTACK);
ID(MIMIC);
ID(MIRROR_MOVE);
ID(METRONOME);
ID(SUBSTITUTE);
ID(REST);
ID(TOXIC);
ID(THRASH);
ID(TELEPORT);
ID(ROAR);
ID(WHIRLWIND);
ID(GROWL);
ID(TWINEEDLE);
ID(HYPER_BEAM);
ID(MEGA_PUNCH);
ID(SOFTBOILED);
ID(KARATE_CHOP);
ID(RAZOR_LEAF);
ID(CRABHAMMER);
ID(SLASH);
ID(SONICBOOM);
ID(DRAGON_RAGE);
ID(SEISMIC_TOSS);
ID(NIGHT_SHADE);
ID(PSYWAVE);
ID(DIG);
ID(RAZOR_WIND);
ID(SOLARBEAM);
ID(SKULL_BASH);
ID(SKY_ATTACK);
ID(BIDE);
ID(BUBBLEBEAM);
ID(THUNDERBOLT);
ID(MEGA_DRAIN);
ID(FIRE_BLAST);
ID(FISSURE);
ID(BLIZZARD);
ID(BARRIER);
#undef ID
}  // namespace core::gen1::moves

namespace core::gen1::types {
#define ID(name) inline constexpr std::string_view name = #name
ID(NORMAL);
ID(FIGHTING);
ID(FLYING);
ID(POISON);
ID(GROUND);
ID(ROCK);
ID(BUG);
ID(GHOST);
ID(FIRE);
ID(WATER);
ID(GRASS);
ID(ELECTRIC);
ID(PSYCHIC_TYPE);
ID(ICE);
ID(DRAGON);
#undef ID
}  // namespace core::gen1::types

namespace core::gen1::statuses {
#define ID(name) inline constexpr std::string_view name = #name
ID(SLP);
ID(PSN);
ID(PAR);
ID(BRN);
ID(FRZ);
#undef ID
}  // namespace core::gen1::statuses

namespace core::gen1::growth {
#define ID(name) inline constexpr std::string_view name = #name
ID(GROWTH_MEDIUM_FAST);
ID(GROWTH_SLIGHTLY_FAST);
ID(GROWTH_SLIGHTLY_SLOW);
ID(GROWTH_MEDIUM_SLOW);
ID(GROWTH_FAST);
ID(GROWTH_SLOW);
#undef ID
}  // namespace core::gen1::growth
