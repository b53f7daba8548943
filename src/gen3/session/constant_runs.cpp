/*
 * Holds built-in names and numbers of constants as compact rows; nothing is computed here.
 * `ConstantSet::raw` picks the rows whose kind matches and whose groups share a bit with the
 * current game, and `addRun` unfolds them into single entries. These rows are read ahead of the
 * battle and field runs and of the manifests, and the first entry for a name wins, so a number
 * given here overrides a later one for the same name. Among names with the same prefix, the first
 * one for a number wins in the same way.
 */
#include "gen3/session/constant_runs.hpp"

namespace gen3 {

using enum ConstantRun::Groups;
using ConstantRun::NAME_ONLY;

// Numbers rise by one with each word, skipped ones included: the BRAKKEN run from 0x4031 gives
// `VAR_STARTER_DEZ` 0x4031, `VAR_RESET_RTC_ENABLE` 0x4032, `VAR_0x4034` 0x4034 and
// `VAR_PC_BOX_TO_SEND_DEZ` 0x4037. Words must be parted by exactly one space, also where a string
// continues on the next line; a second space would count as an empty word and shift what follows.
// Counts are `NAME_ONLY` because they equal the number after the last element: `ABILITY_AIR_LOCK`
// is 77 and `ABILITIES_COUNT` 78. The group bits matter, since `EC_GROUP_KIVVET_2` is 0 in BRAKKEN
// but 21 in GARRITH.
static constexpr ConstantRun GENERAL_RUNS[] = {
    {"flags", ALL, 1, "FLAG_TEMP_", "1 2 3 4 5 6 7 8 9 A B C D E F 10 11 12 13 14 15 16 17 18 19 1A 1B 1C 1D 1E 1F"},
    {"flags", TORVANE, 0x20, "FLAG_UNUSED_0x",
     "020 021 022 023 024 025 026 027 028 029 02A 02B 02C 02D 02E 02F 030 031 032 033 034 035 036 037 038 039 03A 03B 03C 03D 03E 03F 040 "
     "041"},
    {"flags", BRAKKEN, 0x20, "FLAG_0x", "020 021 022 023 024 025 026 027"},
    {"flags", GARRITH, 0x20, "FLAG_TEMP_", "20"},

    {"vars", ALL, 0x4000, "VAR_TEMP_", "0 1 2 3 4 5 6 7 8 9 A B C D E F"},
    {"vars", ALL, 0x4010, "VAR_OBJ_GFX_ID_", "0 1 2 3 4 5 6 7 8 9 A B C D E F"},
    {"vars", DUNMERE, 0x4021, "VAR_", "REPEL_STEP_COUNT - STARTER_DEZ"},
    {"vars", TORVANE, 0x402A, "VAR_", "FRIENDSHIP_STEP_COUNTER POISON_STEP_COUNTER RESET_RTC_ENABLE - WONDER_NEWS_STEP_COUNTER"},
    {"vars", TORVANE, 0x4036, "VAR_", "PC_BOX_TO_SEND_DEZ"},
    {"vars", GARRITH, 0x402A, "VAR_", "HAPPINESS_STEP_COUNTER POISON_STEP_COUNTER RESET_RTC_ENABLE"},
    {"vars", GARRITH, 0x4040, "VAR_", "DAYS - - - - - NATIONAL_DEX"},
    {"vars", BRAKKEN, 0x4021, "VAR_", "HAPPINESS_STEP_COUNTER POISON_STEP_COUNTER RENEWABLE_ITEM_STEP_COUNTER"},
    {"vars", BRAKKEN, 0x4028, "VAR_", "WONDER_NEWS_STEP_COUNTER 0x4029 0x402A 0x402B 0x402C 0x402D 0x402E 0x402F"},
    {"vars", BRAKKEN, 0x4031, "VAR_", "STARTER_DEZ RESET_RTC_ENABLE - 0x4034 - - PC_BOX_TO_SEND_DEZ"},

    {"songs", ALL, 0, "MUS_", "DUMMY"},
    {"songs", BRAKKEN, 256, "MUS_", "HEAL"},
    {"songs", BRAKKEN, 65535, "MUS_", "NONE"},
    {"songs", GARRITH, 349, "MUS_", "STOP"},
    {"songs", GARRITH, 368, "MUS_", "HEAL"},

    {"easy_chat", TORVANE, 0, "EC_GROUP_", "KIVVET"},
    {"easy_chat", BRAKKEN, 0, "EC_GROUP_", "KIVVET_2"},
    {"easy_chat", GARRITH, 0, "EC_GROUP_", "KIVVET_1"},
    {"easy_chat", ALL, 1, "EC_GROUP_",
     "TRAINER STATUS BATTLE GREETINGS PEOPLE VOICES SPEECH ENDINGS FEELINGS CONDITIONS ACTIONS LIFESTYLE HOBBIES TIME MISC ADJECTIVES "
     "EVENTS MOVE_1 MOVE_2 TRENDY_SAYING"},
    {"easy_chat", TORVANE, 21, "EC_GROUP_", "KIVVET_NATIONAL"},
    {"easy_chat", BRAKKEN, 21, "EC_GROUP_", "KIVVET"},
    {"easy_chat", GARRITH, 21, "EC_GROUP_", "KIVVET_2"},
    {"easy_chat", TORVANE | BRAKKEN, 22, "EC_", "NUM_GROUPS", NAME_ONLY},
    {"easy_chat", TORVANE, 65535, "EC_", "EMPTY_WORD", NAME_ONLY},
    {"easy_chat", BRAKKEN, 65535, "EC_", "WORD_UNDEFINED", NAME_ONLY},
    {"easy_chat", TORVANE, 9, "EC_MASK_", "BITS", NAME_ONLY},
    {"easy_chat", TORVANE, 127, "EC_MASK_", "GROUP", NAME_ONLY},
    {"easy_chat", TORVANE, 511, "EC_MASK_", "INDEX", NAME_ONLY},

    {"abilities", ALL, 0, "ABILITY_",
     "NONE STENCH DRIZZLE SPEED_BOOST BATTLE_ARMOR STURDY DAMP LIMBER SAND_VEIL STATIC VOLT_ABSORB WATER_ABSORB OBLIVIOUS CLOUD_NINE "
     "COMPOUND_EYES INSOMNIA COLOR_CHANGE IMMUNITY FLASH_FIRE SHIELD_DUST OWN_TEMPO SUCTION_CUPS INTIMIDATE SHADOW_TAG ROUGH_SKIN "
     "WONDER_GUARD LEVITATE EFFECT_SPORE SYNCHRONIZE CLEAR_BODY NATURAL_CURE LIGHTNING_ROD SERENE_GRACE SWIFT_SWIM CHLOROPHYLL "
     "ILLUMINATE TRACE HUGE_POWER POISON_POINT INNER_FOCUS VAVIZ_ARMOR WATER_VEIL MAGNET_PULL SOUNDPROOF RAIN_DISH SAND_STREAM PRESSURE "
     "THICK_FAT EARLY_BIRD FLAME_BODY RUN_AWAY KEEN_EYE HYPER_CUTTER PICKUP TRUANT HUSTLE CUTE_CHARM PLUS MINUS FORECAST STICKY_HOLD "
     "SHED_SKIN GUTS MARVEL_SCALE LIQUID_OOZE OVERGROW BLAZE TORRENT SWARM ROCK_HEAD DROUGHT ARENA_TRAP VITAL_SPIRIT WHITE_SMOKE "
     "PURE_POWER SHELL_ARMOR CACOPHONY AIR_LOCK"},
    {"abilities", ALL, 78, "ABILITIES_", "COUNT", NAME_ONLY},

    {"moves", ALL, 0, "MOVE_", "NONE POUND"},
    {"moves", ALL, 67, "MOVE_", "LOW_KICK"},

    {"species", ALL, 0, "SPECIES_", "NONE"},
    {"species", ALL, 412, "SPECIES_", "EGG"},
    {"items", ALL, 0, "ITEM_", "NONE"},
    {"items", ALL, 52, "ITEM_", "034 035 036 037 038 039 03A 03B 03C 03D 03E"},
    {"trainers", ALL, 0, "TRAINER_", "NONE"},
    {"trainer_classes", BRAKKEN, 84, "TRAINER_CLASS_", "LEADER - - ELITE_FOUR - - CHAMPION"},
    {"trainer_classes", GARRITH, 25, "TRAINER_CLASS_", "LEADER - - - - - - CHAMPION"},
    {"decorations", ALL, 0, "DECOR_", "NONE"},
    {"decorations", TORVANE, 120, "NUM_", "DECORATIONS", NAME_ONLY},
    {"decorations", GARRITH, 121, "DECOR_", "COUNT", NAME_ONLY},

    {"heal_locations", ALL, 0, "HEAL_LOCATION_", "NONE"},
    {"heal_locations", DUNMERE, 23, "NUM_", "HEAL_LOCATIONS", NAME_ONLY},
    {"heal_locations", BRAKKEN, 21, "NUM_", "HEAL_LOCATIONS", NAME_ONLY},
    {"region_map_sections", GARRITH, 86, "MAPSEC_", "SECRET_BASE DYNAMIC NONE"},
    {"region_map_sections", GARRITH, 89, "MAPSEC_", "COUNT", NAME_ONLY},
    {"region_map_sections", GARRITH, 253, "METLOC_", "SPECIAL_EGG IN_GAME_TRADE FATEFUL_ENCOUNTER", NAME_ONLY},

    {"specials", TORVANE | BRAKKEN, 0, "", "HealPlayerParty"},
    {"specials", GARRITH, 0, "", "ScrSpecial_HealPlayerParty"},
    {"specials", ALL, 1, "", "SetCableClubWarp DoCableClubWarp"},
    {"specials", TORVANE | BRAKKEN, 28, "", "TryBattleLinkup"},
    {"specials", BRAKKEN | GARRITH, 31, "", "CloseLink"},
    {"specials", TORVANE, 32, "", "CloseLink"},
    {"specials", BRAKKEN | GARRITH, 39, "", "SavePlayerParty"},
    {"specials", BRAKKEN, 40, "", "LoadPlayerParty"},
    {"specials", TORVANE, 40, "", "SavePlayerParty LoadPlayerParty"},
    {"specials", BRAKKEN, 6, "",
     "NullFieldSpecial NullFieldSpecial NullFieldSpecial NullFieldSpecial NullFieldSpecial NullFieldSpecial NullFieldSpecial "
     "NullFieldSpecial NullFieldSpecial NullFieldSpecial NullFieldSpecial NullFieldSpecial NullFieldSpecial NullFieldSpecial "
     "NullFieldSpecial NullFieldSpecial NullFieldSpecial NullFieldSpecial NullFieldSpecial NullFieldSpecial NullFieldSpecial "
     "NullFieldSpecial"},
    {"specials", BRAKKEN, 36, "", "NullFieldSpecial NullFieldSpecial NullFieldSpecial"},
    {"specials", BRAKKEN, 43, "",
     "NullFieldSpecial NullFieldSpecial NullFieldSpecial NullFieldSpecial NullFieldSpecial NullFieldSpecial NullFieldSpecial"},
    {"specials", BRAKKEN, 62, "", "NullFieldSpecial"},
};

// The span takes its length from the array, so a new row needs no other change. The array is
// private to this file and is reached through the span, which points into it without copying. A
// `const` object at namespace scope is local to its file by default; the `extern` declaration in
// the included header is what makes this one visible to others. The repeated `NullFieldSpecial`
// words are needed: looked up by name it gives 6, the first number, but 6 to 27 all have to lead
// back to that name.
const std::span<const ConstantRun> CONSTANT_RUNS = GENERAL_RUNS;

}  // namespace gen3
