/*
 * Holds one cartridge's types, moves and species as constant text tables and turns them into
 * lists, records and texts on a `Cartridge`. Rows refer to each other by id, so a move names its
 * type and a species names its moves, and the records keep those ids next to the name of the list
 * they belong to. `writeMoves` writes the types and the chart first, then the moves with the
 * effects and sounds they use; `writeSpecies` names the type and move lists that `writeMoves`
 * supplies. Names, texts and nested lists travel in parallel vectors, matched to the ids by
 * position alone.
 */
#include "base/format.hpp"
#include "practice/gen1/tables.hpp"
#include "practice/words/words.hpp"

namespace practice::gen1 {
namespace {

// One species as it is typed in by hand. The lists inside a row are packed into strings, which
// keeps the whole table `constexpr`; `writeSpecies` takes them apart at run time. The id and the
// name are not here: they come from the species list at the same index.
struct Species {
  // One or two type ids with a comma between them. The first goes to `types.#1` and must be there;
  // the second is optional.
  std::string_view types;
  // Each of these is written as a u8, so 0 to 255 is the whole range, and some catch rates already
  // stand at 255.
  int hp, attack, defense, speed, special, catchRate, baseExp;
  // `growth` must be one of the names in `GROWTH` below. A learnset entry is a level, one space
  // and a move id, as in "7 EMBER", and a level may occur more than once. `machines` has bare move
  // ids without levels. `evolution` has room for one way to evolve, and stays empty for a species
  // that has none.
  std::string_view growth, learnset, machines, evolution;  // "16 DEZ_002", "WATER_STONE DEZ_018", "TRADE DEZ_014"
  std::string_view kind;
  // Whole numbers keep the table exact; the decimal point appears only when the text is made, so 5
  // and 98 become "0.5m" and "9.8kg".
  int height, weight;  // in tenths of a metre and of a kilogram
  // Goes through `page` as book text before it is written, unlike `kind`, which is written as it
  // stands.
  std::string_view text;
};

// In the order of `SPECIES`.
constexpr Species ROWS[] = {
    {"FIRE", 48, 56, 46, 50, 54, 45, 64, "GROWTH_MEDIUM_SLOW",
     "1 TACKLE, 1 GROWL, 7 EMBER, 11 HARDEN, 15 RAGE, 20 BODY_SLAM, 26 FLAMETHROWER, 32 RECOVER, 38 SELFDESTRUCT",
     "CUT, STRENGTH, DIG, BIDE", "16 DEZ_002", "STOVE BEAR", 5, 98,
     "Warm as a kitchen and nearly as useful. Sit beside one on a wet day and your socks will dry.|Please do not poke the embers. It "
     "tickles."},
    {"FIRE", 82, 88, 74, 62, 84, 45, 168, "GROWTH_MEDIUM_SLOW",
     "1 TACKLE, 1 GROWL, 7 EMBER, 11 HARDEN, 15 RAGE, 22 BODY_SLAM, 29 FLAMETHROWER, 36 RECOVER, 44 SELFDESTRUCT, 50 HYPER_BEAM",
     "CUT, STRENGTH, DIG, BIDE", "", "HEARTH", 17, 1480,
     "Whole villages gather round it in winter and tell stories until it yawns.|It knows the endings of all of them."},
    {"WATER", 44, 46, 50, 66, 58, 45, 64, "GROWTH_MEDIUM_SLOW",
     "1 POUND, 1 TAIL_WHIP, 7 WATER_GUN, 11 DOUBLE_KICK, 15 AGILITY, 20 BUBBLEBEAM, 26 MIST, 32 BODY_SLAM, 38 HAZE",
     "SURF, DIG, BIDE, SWIFT", "16 DEZ_004", "PUDDLE", 3, 41,
     "It finds every puddle between two towns and jumps into each of them. Twice.|Its boots are always someone else's."},
    {"WATER", 70, 72, 72, 98, 86, 45, 168, "GROWTH_MEDIUM_SLOW",
     "1 POUND, 1 TAIL_WHIP, 7 WATER_GUN, 11 DOUBLE_KICK, 15 AGILITY, 22 BUBBLEBEAM, 29 MIST, 36 BODY_SLAM, 44 HAZE, 50 HYPER_BEAM",
     "SURF, STRENGTH, DIG, BIDE, SWIFT", "", "DOWNPOUR", 12, 335,
     "When it stamps its boots, clouds come over to see what the noise is about.|It shares its umbrella with anyone smaller."},
    {"GRASS", 52, 50, 64, 40, 56, 45, 64, "GROWTH_MEDIUM_SLOW",
     "1 TACKLE, 1 HARDEN, 7 VINE_WHIP, 11 LEECH_SEED, 15 STUN_SPORE, 20 RAZOR_LEAF, 26 SLEEP_POWDER, 32 MEGA_DRAIN, 38 REFLECT",
     "CUT, DIG, FLASH, BIDE", "16 DEZ_006", "ARTICHOKE", 4, 87,
     "Frightened, it rolls up and looks like lunch. This has led to misunderstandings.|Its heart is said to be the best part. It means "
     "well."},
    {"GRASS", 80, 78, 100, 52, 82, 45, 168, "GROWTH_MEDIUM_SLOW",
     "1 TACKLE, 1 HARDEN, 7 VINE_WHIP, 11 LEECH_SEED, 15 STUN_SPORE, 22 RAZOR_LEAF, 29 SLEEP_POWDER, 36 MEGA_DRAIN, 44 REFLECT, 50 "
     "HYPER_BEAM",
     "CUT, STRENGTH, DIG, FLASH, BIDE", "", "THISTLE", 14, 1120,
     "Bees follow it for miles when the flower on its tail is open.|It pretends not to notice and walks slowly."},
    {"NORMAL, FLYING", 40, 46, 40, 62, 36, 255, 52, "GROWTH_MEDIUM_FAST",
     "1 GUST, 5 PECK, 9 SAND_ATTACK, 13 QUICK_ATTACK, 19 WING_ATTACK, 25 SWIFT", "FLY, SWIFT", "18 DEZ_008", "LETTER", 3, 19,
     "Carries any letter that has an address, and some that have only a drawing.|It has never lost one. It has read a few."},
    {"NORMAL, FLYING", 74, 76, 66, 96, 62, 90, 148, "GROWTH_MEDIUM_FAST",
     "1 GUST, 5 PECK, 9 SAND_ATTACK, 13 QUICK_ATTACK, 21 WING_ATTACK, 28 SWIFT, 36 MIRROR_MOVE", "FLY, SWIFT, STRENGTH", "", "PARCEL", 18,
     164, "One wing stroke, one county. It sleeps on the way and still arrives early.|It expects a signature."},
    {"NORMAL", 46, 42, 36, 46, 32, 255, 50, "GROWTH_FAST", "1 TACKLE, 4 TAIL_WHIP, 8 WRAP, 12 FURY_SWIPES, 18 REST, 24 DISABLE",
     "CUT, DIG, BIDE", "17 DEZ_010", "SOCK", 2, 12,
     "There are always two socks in the wash, and only one on the line. Now you know.|It prefers wool."},
    {"NORMAL", 82, 74, 80, 40, 56, 120, 130, "GROWTH_FAST",
     "1 TACKLE, 4 TAIL_WHIP, 8 WRAP, 12 FURY_SWIPES, 20 REST, 27 BODY_SLAM, 34 THRASH, 41 SUPER_FANG", "CUT, DIG, BIDE, STRENGTH", "",
     "BOOT", 6, 58,
     "It moved out of the sock when the winters got longer.|Guests are asked to wipe their feet. It has seen where boots go."},
    {"BUG", 40, 32, 44, 36, 26, 255, 48, "GROWTH_MEDIUM_FAST", "1 TACKLE, 1 STRING_SHOT, 9 LEECH_LIFE", "", "10 DEZ_012", "BOBBIN", 3, 21,
     "It measures everything it meets, and writes the numbers down in thread.|You are one hundred and eleven inches around, it says. It is "
     "new at this."},
    {"BUG, FLYING", 64, 50, 54, 72, 84, 90, 134, "GROWTH_MEDIUM_FAST",
     "1 STRING_SHOT, 9 LEECH_LIFE, 12 CONFUSION, 15 STUN_SPORE, 19 TWINEEDLE, 24 HYPNOSIS, 30 DREAM_EATER", "FLASH, SWIFT", "", "PATCHWORK",
     9, 97,
     "Each patch on its wings is a place it liked. There is always room for one more.|On cold nights it covers whoever forgot a blanket."},
    {"ROCK", 46, 60, 86, 20, 30, 190, 66, "GROWTH_MEDIUM_SLOW", "1 TACKLE, 1 HARDEN, 8 ROCK_THROW, 14 BIDE, 20 DIG, 26 EARTHQUAKE",
     "DIG, STRENGTH, BIDE", "TRADE DEZ_014", "COBBLE", 4, 260,
     "Old streets are full of them. They hop aside for carts, most of the time.|If the road has a mouth, walk around it."},
    {"ROCK, GROUND", 86, 94, 126, 30, 60, 45, 174, "GROWTH_MEDIUM_SLOW",
     "1 TACKLE, 1 HARDEN, 8 ROCK_THROW, 14 BIDE, 20 DIG, 28 EARTHQUAKE, 36 TAKE_DOWN, 45 FISSURE", "DIG, STRENGTH, BIDE, FISSURE", "",
     "CHAPEL", 21, 3450, "People built the chapel on a hill. The hill got up one Sunday and left.|The bell still rings on time."},
    {"ELECTRIC, FLYING", 60, 58, 50, 84, 88, 75, 142, "GROWTH_MEDIUM_FAST",
     "1 THUNDERSHOCK, 1 PECK, 8 FLASH, 13 THUNDER_WAVE, 20 LIGHT_SCREEN, 27 THUNDERBOLT, 34 SKY_ATTACK", "FLY, FLASH, SWIFT", "", "LANTERN",
     13, 66, "It stands at dark corners until everyone is home.|Fishermen thank it. Burglars do not."},
    {"GHOST", 50, 46, 44, 80, 82, 90, 128, "GROWTH_MEDIUM_SLOW",
     "1 LICK, 1 CONFUSE_RAY, 10 NIGHT_SHADE, 17 SUBSTITUTE, 24 TOXIC, 31 DREAM_EATER", "", "", "LAUNDRY", 7, 1,
     "It only wants to be hung out in the sun with everybody else.|Smells of soap and, faintly, of the year 1702."},
    {"WATER", 42, 36, 62, 48, 52, 200, 58, "GROWTH_MEDIUM_FAST", "1 SPLASH, 1 WITHDRAW, 7 WATER_GUN, 13 SING, 20 BUBBLEBEAM", "SURF",
     "WATER_STONE DEZ_018", "TEACUP", 1, 6, "Lives in lost cups on the bottom of ponds. A chip in the rim is its front door.|Stir gently."},
    {"WATER, PSYCHIC_TYPE", 76, 64, 92, 66, 94, 60, 156, "GROWTH_MEDIUM_FAST",
     "1 WATER_GUN, 1 SING, 15 CONFUSION, 22 BUBBLEBEAM, 29 REFLECT, 36 PSYCHIC_M, 45 HYDRO_PUMP", "SURF, FLASH", "", "SAUCER", 15, 212,
     "It glides over the seabed and leaves rings, as any saucer does.|At four o'clock precisely, it comes up."},
    {"ELECTRIC", 45, 48, 42, 72, 58, 190, 80, "GROWTH_MEDIUM_FAST",
     "1 PECK, 1 TAIL_WHIP, 5 THUNDERSHOCK, 10 QUICK_ATTACK, 15 THUNDER_WAVE, 21 SWIFT, 28 THUNDERBOLT, 36 AGILITY", "FLASH, SWIFT, SURF",
     "", "GOSLING", 3, 15, "It takes the first face it sees for its mother.|No argument has ever helped. The plug is for rainy days."},
};
// This compares the number of rows only. Two rows that have changed places still compile, and each
// species would then get the other's stats, moves and texts, so a new row has to go in at the same
// position as its entry in the species list.
static_assert(std::size(ROWS) == std::size(SPECIES));

// One move. Other tables refer to it by `id`, while `name` is only the text to show, so a name can
// be changed freely but an id must be changed in every learnset and machine list that uses it.
struct Move {
  std::string_view id, name, type;
  // All three are written as u8. Power 0 stands on moves such as GROWL and HARDEN, whose work lies
  // in the effect, while FISSURE, SUPER_FANG and NIGHT_SHADE carry 1, so 0 and 1 are not
  // interchangeable. Accuracy goes up to 100 here, not to 255.
  int power, accuracy, pp;
  // Neither is checked against a fixed set in this table: `writeMoves` gathers whatever names it
  // meets, so a misspelt effect becomes a new entry in the effect list instead of an error there.
  std::string_view effect, sound;
  // The default lets a row leave it out. Letters can be combined in either order, as in "sf", and
  // a letter other than these two has no effect.
  std::string_view marks = {};  // s: the screen shakes, f: it flashes
};

// At least one for each way in which a move can work.
constexpr Move MOVES[] = {
    {"POUND", "PAT", "NORMAL", 40, 100, 35, "NO_ADDITIONAL_EFFECT", "Damage"},
    {"TACKLE", "BUMP", "NORMAL", 35, 95, 35, "NO_ADDITIONAL_EFFECT", "Damage"},
    {"STRUGGLE", "FLAIL ABOUT", "NORMAL", 50, 100, 10, "RECOIL_EFFECT", "Damage", "s"},
    {"GROWL", "GRUMBLE", "NORMAL", 0, 100, 40, "ATTACK_DOWN1_EFFECT", "Move_Gust"},
    {"TAIL_WHIP", "WHEEDLE", "NORMAL", 0, 100, 30, "DEFENSE_DOWN1_EFFECT", "Move_Twinkle"},
    {"SAND_ATTACK", "KICK UP DUST", "NORMAL", 0, 100, 15, "ACCURACY_DOWN1_EFFECT", "Move_Gust"},
    {"QUICK_ATTACK", "HEAD START", "NORMAL", 40, 100, 30, "NO_ADDITIONAL_EFFECT", "Run"},
    {"HARDEN", "SIT TIGHT", "NORMAL", 0, 100, 30, "DEFENSE_UP1_EFFECT", "Tink"},
    {"WITHDRAW", "TUCK AWAY", "WATER", 0, 100, 40, "DEFENSE_UP1_EFFECT", "Tink"},
    {"SWORDS_DANCE", "SHARPEN UP", "NORMAL", 0, 100, 30, "ATTACK_UP2_EFFECT", "Move_Slash"},
    {"AGILITY", "SECOND WIND", "PSYCHIC_TYPE", 0, 100, 30, "SPEED_UP2_EFFECT", "Run"},
    {"AMNESIA", "TEA BREAK", "PSYCHIC_TYPE", 0, 100, 20, "SPECIAL_UP2_EFFECT", "Move_Twinkle"},
    {"DOUBLE_TEAM", "HERE, THERE", "NORMAL", 0, 100, 15, "EVASION_UP1_EFFECT", "Run"},
    {"RAGE", "BAD MOOD", "NORMAL", 20, 100, 20, "RAGE_EFFECT", "Damage"},
    {"BIDE", "WAIT FOR IT", "NORMAL", 0, 100, 10, "BIDE_EFFECT", "Damage"},
    {"BODY_SLAM", "BIG FLOP", "NORMAL", 80, 100, 15, "PARALYZE_SIDE_EFFECT2", "Damage", "s"},
    {"TAKE_DOWN", "NO BRAKES", "NORMAL", 90, 85, 20, "RECOIL_EFFECT", "Damage", "s"},
    {"THRASH", "TANTRUM", "NORMAL", 90, 100, 20, "THRASH_PETAL_DANCE_EFFECT", "Damage", "s"},
    {"FURY_SWIPES", "PITTER-PAT", "NORMAL", 18, 80, 15, "TWO_TO_FIVE_ATTACKS_EFFECT", "Move_Slash"},
    {"DOUBLE_KICK", "BOTH BOOTS", "FIGHTING", 30, 100, 30, "ATTACK_TWICE_EFFECT", "Damage"},
    {"JUMP_KICK", "HOP AND HOPE", "FIGHTING", 70, 95, 25, "JUMP_KICK_EFFECT", "Damage"},
    {"COUNTER", "RIGHT BACK", "FIGHTING", 1, 100, 20, "NO_ADDITIONAL_EFFECT", "Damage"},
    {"WRAP", "TUCK IN", "NORMAL", 15, 85, 20, "TRAPPING_EFFECT", "Move_Leaf"},
    {"DISABLE", "TUT-TUT", "NORMAL", 0, 55, 20, "DISABLE_EFFECT", "Tink"},
    {"SUPER_FANG", "HALF A BITE", "NORMAL", 1, 90, 10, "SUPER_FANG_EFFECT", "Damage"},
    {"SONICBOOM", "TWANG", "NORMAL", 1, 90, 20, "SPECIAL_DAMAGE_EFFECT", "Move_Gust"},
    {"SWIFT", "PAPER PLANES", "NORMAL", 60, 100, 20, "SWIFT_EFFECT", "Move_Twinkle"},
    {"SELFDESTRUCT", "BOIL OVER", "FIRE", 130, 100, 5, "EXPLODE_EFFECT", "Move_Flame", "sf"},
    {"HYPER_BEAM", "EVERYTHING", "NORMAL", 150, 90, 5, "HYPER_BEAM_EFFECT", "Move_Spark", "sf"},
    {"PAY_DAY", "LOOSE CHANGE", "NORMAL", 40, 100, 20, "PAY_DAY_EFFECT", "Purchase"},
    {"SPLASH", "FLOP", "NORMAL", 0, 100, 40, "SPLASH_EFFECT", "Move_Splash"},
    {"SING", "HUM A TUNE", "NORMAL", 0, 55, 15, "SLEEP_EFFECT", "Move_Twinkle"},
    {"REST", "FORTY WINKS", "PSYCHIC_TYPE", 0, 100, 10, "HEAL_EFFECT", "Heal_HP"},
    {"RECOVER", "WARM UP", "NORMAL", 0, 100, 20, "HEAL_EFFECT", "Heal_HP"},
    {"FOCUS_ENERGY", "SQUINT", "NORMAL", 0, 100, 30, "FOCUS_ENERGY_EFFECT", "Tink"},
    {"MIST", "STEAM UP", "ICE", 0, 100, 30, "MIST_EFFECT", "Move_Gust"},
    {"HAZE", "OPEN WINDOW", "ICE", 0, 100, 30, "HAZE_EFFECT", "Move_Gust"},
    {"LIGHT_SCREEN", "LAMPSHADE", "PSYCHIC_TYPE", 0, 100, 30, "LIGHT_SCREEN_EFFECT", "Move_Twinkle", "f"},
    {"REFLECT", "POLISH", "PSYCHIC_TYPE", 0, 100, 20, "REFLECT_EFFECT", "Move_Twinkle", "f"},
    {"SUBSTITUTE", "RAG DOLL", "NORMAL", 0, 100, 10, "SUBSTITUTE_EFFECT", "Ball_Poof"},
    {"MIMIC", "ME TOO", "NORMAL", 0, 100, 10, "MIMIC_EFFECT", "Move_Twinkle"},
    {"MIRROR_MOVE", "SAME TO YOU", "FLYING", 0, 100, 20, "MIRROR_MOVE_EFFECT", "Move_Twinkle"},
    {"METRONOME", "LUCKY DIP", "NORMAL", 0, 100, 10, "METRONOME_EFFECT", "Move_Twinkle"},
    {"TRANSFORM", "DRESS UP", "NORMAL", 0, 100, 10, "TRANSFORM_EFFECT", "Ball_Poof"},
    {"CONVERSION", "FIT IN", "NORMAL", 0, 100, 30, "CONVERSION_EFFECT", "Move_Twinkle"},
    {"ROAR", "SHOO", "NORMAL", 0, 100, 20, "SWITCH_AND_TELEPORT_EFFECT", "Move_Gust"},
    {"TELEPORT", "SLIP AWAY", "PSYCHIC_TYPE", 0, 100, 20, "SWITCH_AND_TELEPORT_EFFECT", "Run"},
    {"EMBER", "HOT COALS", "FIRE", 40, 100, 25, "BURN_SIDE_EFFECT1", "Move_Flame"},
    {"FLAMETHROWER", "OPEN HATCH", "FIRE", 90, 100, 15, "BURN_SIDE_EFFECT1", "Move_Flame", "f"},
    {"WATER_GUN", "SPLOSH", "WATER", 40, 100, 25, "NO_ADDITIONAL_EFFECT", "Move_Splash"},
    {"BUBBLEBEAM", "SOAPY WATER", "WATER", 65, 100, 20, "SPEED_DOWN_SIDE_EFFECT", "Move_Splash"},
    {"HYDRO_PUMP", "BURST PIPE", "WATER", 115, 80, 5, "NO_ADDITIONAL_EFFECT", "Move_Splash", "s"},
    {"VINE_WHIP", "PRICKLE", "GRASS", 40, 100, 25, "NO_ADDITIONAL_EFFECT", "Move_Leaf"},
    {"RAZOR_LEAF", "SHARP SALAD", "GRASS", 55, 95, 25, "NO_ADDITIONAL_EFFECT", "Move_Slash"},
    {"MEGA_DRAIN", "LONG SIP", "GRASS", 40, 100, 15, "DRAIN_HP_EFFECT", "Move_Leaf"},
    {"LEECH_SEED", "BURRS", "GRASS", 0, 90, 10, "LEECH_SEED_EFFECT", "Move_Leaf"},
    {"SLEEP_POWDER", "DROWSY DUST", "GRASS", 0, 75, 15, "SLEEP_EFFECT", "Move_Leaf"},
    {"STUN_SPORE", "ITCHY DUST", "GRASS", 0, 75, 30, "PARALYZE_EFFECT", "Move_Leaf"},
    {"TOXIC", "OLD MILK", "POISON", 0, 85, 10, "POISON_EFFECT", "Move_Splash"},
    {"GUST", "DRAUGHT", "FLYING", 40, 100, 35, "NO_ADDITIONAL_EFFECT", "Move_Gust"},
    {"PECK", "PICK AT", "FLYING", 35, 100, 35, "NO_ADDITIONAL_EFFECT", "Peck"},
    {"WING_ATTACK", "EXPRESS MAIL", "FLYING", 60, 100, 35, "NO_ADDITIONAL_EFFECT", "Move_Gust"},
    {"SKY_ATTACK", "LONG WAY UP", "FLYING", 130, 90, 5, "CHARGE_EFFECT", "Move_Gust", "f"},
    {"STRING_SHOT", "LOOSE THREAD", "BUG", 0, 95, 40, "SPEED_DOWN1_EFFECT", "Move_Leaf"},
    {"TWINEEDLE", "KNIT ONE", "BUG", 25, 100, 20, "TWINEEDLE_EFFECT", "Peck"},
    {"LEECH_LIFE", "NIBBLE", "BUG", 20, 100, 15, "DRAIN_HP_EFFECT", "Peck"},
    {"ROCK_THROW", "PEBBLEDASH", "ROCK", 50, 90, 15, "NO_ADDITIONAL_EFFECT", "Damage", "s"},
    {"DIG", "CELLAR DOOR", "GROUND", 80, 100, 10, "CHARGE_EFFECT", "Push_Boulder", "s"},
    {"EARTHQUAKE", "HILL SHRUG", "GROUND", 95, 100, 10, "NO_ADDITIONAL_EFFECT", "Push_Boulder", "s"},
    {"FISSURE", "TRAPDOOR", "GROUND", 1, 30, 5, "OHKO_EFFECT", "Push_Boulder", "s"},
    {"THUNDERSHOCK", "CRACKLE", "ELECTRIC", 40, 100, 30, "PARALYZE_SIDE_EFFECT1", "Move_Spark"},
    {"THUNDERBOLT", "BLOWN FUSE", "ELECTRIC", 90, 100, 15, "PARALYZE_SIDE_EFFECT1", "Move_Spark", "f"},
    {"THUNDER_WAVE", "PINS+NEEDLES", "ELECTRIC", 0, 100, 20, "PARALYZE_EFFECT", "Move_Spark"},
    {"LICK", "COLD BREATH", "GHOST", 20, 100, 30, "PARALYZE_SIDE_EFFECT2", "Move_Gust"},
    {"CONFUSE_RAY", "WRONG TURN", "GHOST", 0, 100, 10, "CONFUSION_EFFECT", "Move_Twinkle"},
    {"NIGHT_SHADE", "BOO", "GHOST", 1, 100, 15, "SPECIAL_DAMAGE_EFFECT", "Move_Gust", "f"},
    {"CONFUSION", "HARD THINK", "PSYCHIC_TYPE", 50, 100, 25, "CONFUSION_SIDE_EFFECT", "Move_Twinkle"},
    {"PSYCHIC_M", "HARDER THINK", "PSYCHIC_TYPE", 90, 100, 10, "SPECIAL_DOWN_SIDE_EFFECT", "Move_Twinkle", "f"},
    {"HYPNOSIS", "COUNT SHEEP", "PSYCHIC_TYPE", 0, 60, 20, "SLEEP_EFFECT", "Move_Twinkle"},
    {"DREAM_EATER", "DREAM SNACK", "PSYCHIC_TYPE", 100, 100, 15, "DREAM_EATER_EFFECT", "Move_Twinkle"},
    {"ICE_BEAM", "COLD SPOON", "ICE", 90, 100, 10, "FREEZE_SIDE_EFFECT1", "Move_Twinkle"},
    {"CUT", "SNIP", "NORMAL", 50, 95, 30, "NO_ADDITIONAL_EFFECT", "Move_Slash"},
    {"FLY", "UP AND AWAY", "FLYING", 70, 95, 15, "FLY_EFFECT", "Move_Gust"},
    {"SURF", "SET SAIL", "WATER", 90, 100, 15, "NO_ADDITIONAL_EFFECT", "Move_Splash", "s"},
    {"STRENGTH", "HEAVE-HO", "NORMAL", 80, 100, 15, "NO_ADDITIONAL_EFFECT", "Damage", "s"},
    {"FLASH", "LIGHT UP", "NORMAL", 0, 70, 20, "ACCURACY_DOWN1_EFFECT", "Move_Twinkle", "f"},
    {"MEGA_PUNCH", "BIG MITTEN", "NORMAL", 80, 85, 20, "NO_ADDITIONAL_EFFECT", "Damage", "s"},
    {"ABSORB", "SHORT SIP", "GRASS", 20, 100, 20, "DRAIN_HP_EFFECT", "Move_Leaf"},
    {"BARRIER", "STONE WALL", "PSYCHIC_TYPE", 0, 100, 30, "DEFENSE_UP2_EFFECT", "Tink"},
    {"PSYWAVE", "ODD NOTION", "PSYCHIC_TYPE", 1, 80, 15, "SPECIAL_DAMAGE_EFFECT", "Move_Twinkle"},
    {"FIRE_BLAST", "CHIMNEY FIRE", "FIRE", 120, 85, 5, "BURN_SIDE_EFFECT2", "Move_Flame", "f"},
    {"BLIZZARD", "WINTER", "ICE", 120, 90, 5, "FREEZE_SIDE_EFFECT1", "Move_Gust", "f"},
    {"LIMBER_UP", "LIMBER UP", "NORMAL", 0, 100, 30, "ATTACK_UP1_EFFECT", "Run"},
    {"OIL_WHEELS", "OIL WHEELS", "NORMAL", 0, 100, 30, "SPEED_UP2_EFFECT", "Run"},
    {"READ_UP", "READ UP", "PSYCHIC_TYPE", 0, 100, 30, "SPECIAL_UP1_EFFECT", "Tink"},
    {"WIPE_GLASSES", "WIPE GLASSES", "NORMAL", 0, 100, 30, "SPECIAL_UP1_EFFECT", "Tink"},
    {"SPYGLASS", "SPYGLASS", "NORMAL", 0, 100, 20, "SPECIAL_UP2_EFFECT", "Tink"},
    {"UNDER_A_RUG", "UNDER A RUG", "NORMAL", 0, 100, 20, "EVASION_UP1_EFFECT", "Run"},
    {"SWEET_TALK", "SWEET TALK", "NORMAL", 0, 100, 20, "ATTACK_DOWN1_EFFECT", "Move_Twinkle"},
    {"UNBUTTON", "UNBUTTON", "NORMAL", 0, 85, 20, "DEFENSE_DOWN2_EFFECT", "Tink"},
    {"TIE_LACES", "TIE LACES", "NORMAL", 0, 85, 20, "SPEED_DOWN1_EFFECT", "Tink"},
    {"SMALL_TALK", "SMALL TALK", "PSYCHIC_TYPE", 0, 100, 30, "CONFUSION_EFFECT", "Move_Twinkle"},
    {"LONG_LECTURE", "LONG LECTURE", "PSYCHIC_TYPE", 0, 85, 20, "SLEEP_EFFECT", "Move_Twinkle"},
    {"BLOW_SOOT", "BLOW SOOT", "FIRE", 0, 85, 20, "ACCURACY_DOWN1_EFFECT", "Move_Gust"},
    {"PIN_A_BELL", "PIN A BELL", "NORMAL", 0, 100, 30, "DEFENSE_DOWN1_EFFECT", "Tink"},
    {"PAINT_POT", "PAINT POT", "WATER", 0, 85, 20, "DEFENSE_DOWN2_EFFECT", "Move_Splash"},
    {"COLD_SHOWER", "COLD SHOWER", "WATER", 40, 100, 20, "ATTACK_DOWN_SIDE_EFFECT", "Move_Splash"},
    {"SOUR_SPRAY", "SOUR SPRAY", "POISON", 40, 100, 30, "DEFENSE_DOWN_SIDE_EFFECT", "Move_Splash"},
    {"NETTLES", "NETTLES", "POISON", 15, 100, 35, "POISON_SIDE_EFFECT1", "Move_Leaf"},
    {"BAD_PICKLE", "BAD PICKLE", "POISON", 65, 100, 20, "POISON_SIDE_EFFECT2", "Move_Splash"},
    {"DOOR_SLAM", "DOOR SLAM", "NORMAL", 60, 100, 15, "FLINCH_SIDE_EFFECT1", "Damage", "s"},
    {"LOUD_PAN", "LOUD PAN", "NORMAL", 70, 100, 15, "FLINCH_SIDE_EFFECT2", "Damage", "s"},
};

// A type as moves, species and the chart name it by `id`; `name` is the text to show.
struct Type {
  std::string_view id, name;
  // Whether damage counts as special belongs to the type and not to the move, since `Move` has no
  // such field. EMBER is special because FIRE is, and GUST is physical because FLYING is.
  bool special = false;
};
// The order of these rows becomes the order of the `type` list, so moving a row moves that type's
// place in it.
constexpr Type TYPES[] = {
    {"NORMAL", "PLAIN"},
    {"FIGHTING", "SCUFFLE"},
    {"FLYING", "AIR"},
    {"POISON", "SOUR"},
    {"GROUND", "EARTH"},
    {"ROCK", "STONE"},
    {"BUG", "BUG"},
    {"GHOST", "GHOST"},
    {"FIRE", "FIRE", true},
    {"WATER", "WATER", true},
    {"GRASS", "LEAF", true},
    {"ELECTRIC", "SPARK", true},
    {"PSYCHIC_TYPE", "MIND", true},
    {"ICE", "FROST", true},
    {"DRAGON", "DRAGON", true},
};

// Types against which an attacker's moves do double damage, half of it, none: "attacker: double; half; none".
constexpr std::pair<std::string_view, std::array<std::string_view, 3>> MATCHUPS[] = {
    {"WATER", {"FIRE, GROUND, ROCK", "WATER, GRASS, DRAGON", ""}},
    {"FIRE", {"GRASS, ICE, BUG", "FIRE, WATER, ROCK, DRAGON", ""}},
    {"GRASS", {"WATER, GROUND, ROCK", "FIRE, GRASS, POISON, BUG, FLYING", ""}},
    {"ELECTRIC", {"WATER, FLYING", "GRASS, ELECTRIC, DRAGON", "GROUND"}},
    {"GROUND", {"FIRE, ELECTRIC, ROCK, POISON", "GRASS, BUG", "FLYING"}},
    {"ROCK", {"FIRE, FLYING, BUG, ICE", "GROUND, FIGHTING", ""}},
    {"FLYING", {"GRASS, BUG, FIGHTING", "ROCK, ELECTRIC", ""}},
    {"BUG", {"GRASS, PSYCHIC_TYPE", "FIRE, FLYING, FIGHTING, GHOST", ""}},
    {"NORMAL", {"", "ROCK", "GHOST"}},
    {"FIGHTING", {"NORMAL, ROCK, ICE", "FLYING, BUG, PSYCHIC_TYPE", "GHOST"}},
    {"POISON", {"GRASS, BUG", "POISON, GROUND, ROCK, GHOST", ""}},
    {"GHOST", {"GHOST, PSYCHIC_TYPE", "", "NORMAL"}},
    {"PSYCHIC_TYPE", {"FIGHTING, POISON", "PSYCHIC_TYPE", ""}},
    {"ICE", {"GRASS, GROUND, FLYING, DRAGON", "WATER, ICE, FIRE", ""}},
    {"DRAGON", {"DRAGON", "", ""}},
};

// Writes the list of type ids, then a single `type_chart` with the names and categories and all
// the matchups. Each attacker's three strings are flattened into one row per attacker and
// defender. A pair that no string names, such as WATER against NORMAL, gets no row at all, so a
// reader has to treat a missing pair as ordinary damage.
void writeTypes(Cartridge& cartridge) {
  std::vector<Value> ids;
  auto types = table();
  // One pass fills both the list and the table, so the two cannot disagree on which types there
  // are.
  for (const Type& type : TYPES) {
    ids.push_back(type.id);
    types->set(type.id, table({{"name", type.name}, {"category", type.special ? "special" : "physical"}}));
  }
  // Fields of moves and species that are marked `type` further down refer to this list.
  cartridge.list("type", ids);
  auto matchups = list();
  // `group` picks both the string and the multiplier, so the order double, half, none must be the
  // same in `MATCHUPS` and in the array of 20, 5 and 0. The multipliers are in tenths, which keeps
  // a half a whole number. ELECTRIC gives six rows: WATER and FLYING with 20, GRASS, ELECTRIC and
  // DRAGON with 5, and GROUND with 0.
  for (const auto& [attacker, groups] : MATCHUPS)
    for (int group = 0; group < 3; ++group)
      for (const std::string& defender : split(groups[size_t(group)]))
        matchups->append(table({{"attacker", attacker}, {"defender", defender}, {"multiplier", std::array{20, 5, 0}[size_t(group)]}}));
  cartridge.data("type_chart", table({{"types", types}, {"matchups", matchups}}));
}

// By the numbers that all generations share; "-" where this cartridge has none.
Ref<Table> moveOrder(std::span<const Value> ids) {
  // How many of the shared numbers are covered. `first` needs at least this many entries in
  // `moveInfo()`, and what comes after them is left out of the order.
  constexpr size_t NUMBERS = 165;
  auto order = list();
  // A missing move still takes up a place. If it were skipped, each later move would slide down by
  // one and no longer stand at its shared number: with the third of four missing, the result has
  // to be first, second, "-", fourth. The search goes through all ids for each number, which is
  // cheap at this size.
  for (const MoveInfo& move : moveInfo().first(NUMBERS)) order->append(std::ranges::find(ids, Value(move.id)) == ids.end() ? "-" : move.id);
  return order;
}

}  // namespace

// Goes through `MOVES` once and gathers everything the later calls need. The effect and sound
// lists are not typed in anywhere but grow from the moves in order of first use: effects begin
// with NO_ADDITIONAL_EFFECT from POUND and RECOIL_EFFECT from STRUGGLE, sounds with "Damage" and
// then "Move_Gust" from GROWL. Putting in or moving a row can therefore shift places in those two
// lists as well.
void writeMoves(Cartridge& cartridge) {
  // The types go first because each move record below names one.
  writeTypes(cartridge);
  std::vector<Value> ids, effects, sounds;
  std::vector<std::string> names;
  std::vector<Cartridge::Record> rows;
  // Appends an id only if it is not there yet, so that each effect and sound keeps the place of
  // its first use. A set would lose that order.
  auto add = [](std::vector<Value>& values, std::string_view id) {
    if (std::find(values.begin(), values.end(), id) == values.end()) values.push_back(id);
  };
  // `ids`, `names` and `rows` each grow by one in every pass, and so index i means the same move
  // in all three.
  for (const Move& move : MOVES) {
    ids.push_back(move.id);
    names.emplace_back(move.name);
    add(effects, move.effect);
    add(sounds, move.sound);
    // Turns a letter into 1 or 0 for the flag fields: "sf" gives 1 for both, "s" gives 1 for the
    // shake and 0 for the flash.
    auto marked = [&](char mark) { return int(move.marks.find(mark) != std::string_view::npos); };
    // The values have no labels here, so their order must be that of the field list given to
    // `records` below, eleven in both. Pitch 0 and tempo 0x80 are the same for every move, which
    // is why `Move` has no fields for them.
    rows.push_back({move.id, move.type, move.power, move.accuracy, move.pp, move.effect, move.sound, 0, 0x80, marked('s'), marked('f')});
  }
  // Takes the order of `MOVES`; learnsets refer to this list through their `move` field.
  cartridge.list("move", ids);
  // Needs the finished `ids`, since a move counts as missing when it is not among them.
  cartridge.value("constants", table({{"moveOrder", moveOrder(ids)}}));
  // Effects and sounds can be written only after the loop, when the last move has had its chance
  // to add one.
  cartridge.list("effect", effects);
  cartridge.list("sound", sounds);
  // Each field has a path, a width and, where the value is an id, the list that the id comes from.
  // A u8 can tell no more than 256 entries apart, so the lists of moves, types, effects and sounds
  // must not grow beyond that.
  cartridge.records("moves", "move", "*",
                    {{"id", "u8", "move"},
                     {"type", "u8", "type"},
                     {"power", "u8"},
                     {"accuracy", "u8"},
                     {"pp", "u8"},
                     {"effect", "u8", "effect"},
                     {"anim.sound", "u8", "sound"},
                     {"anim.pitch", "u8"},
                     {"anim.tempo", "u8"},
                     {"anim.shake", "u8", "flag"},
                     {"anim.flash", "u8", "flag"}},
                    rows);
  // Names are matched to moves by position, so this vector must have one entry for each id, in the
  // same order.
  cartridge.texts("moves", "move", "*.name", names);
}

// Joins the species list of this edition with `ROWS` by index and spreads each species over
// several outputs: fixed numbers go to `stats`, lists of varying length to `learnsets` and
// `evolutions`, strings to `names`, `kinds` and `texts`, and the remainder to `rest`. All of it is
// written under "kivvet" after the loop.
void writeSpecies(Cartridge& cartridge) {
  // The growth names that a row may use. A new one has to be added here before a row in `ROWS` can
  // refer to it.
  static constexpr std::string_view GROWTH[] = {"GROWTH_MEDIUM_FAST", "GROWTH_MEDIUM_SLOW", "GROWTH_FAST"};
  // Written where a species has no second type or an evolution needs no item. It shares a u8 with
  // real entries of those lists, so neither list may grow far enough to use 255 itself.
  static constexpr int NONE = 255;
  // The edition decides which species there are and in what order. `ROWS` is read with the same
  // index, so it must follow that order and be at least as long.
  const auto all = speciesOf(cartridge.edition());
  std::vector<Value> species;
  for (const SpeciesArt& row : all) species.push_back(row.id);
  cartridge.list("species", species);
  cartridge.list("growth", {std::begin(GROWTH), std::end(GROWTH)});
  // The empty first entry takes up place 0, so that the real methods start at 1 and a zero does
  // not mean EVOLVE_LEVEL.
  cartridge.list("evolution", {{}, "EVOLVE_LEVEL", "EVOLVE_ITEM", "EVOLVE_TRADE"});

  // For what does not fit into fixed u8 fields: the machine list, the measurements as text and the
  // paths of the pictures.
  auto rest = table();
  std::vector<Cartridge::Record> stats;
  std::vector<std::vector<Cartridge::Record>> learnsets, evolutions;
  std::vector<std::string> names, kinds, texts;
  // Every pass must add exactly one entry to each vector, even an empty one, because the calls
  // after the loop know a species only by its position.
  for (size_t i = 0; i < all.size(); ++i) {
    const Species& row = ROWS[i];
    std::string_view id = all[i].id;
    auto types = split(row.types);
    // Same order as the field list of the `kivvet` records below, twelve or so lines of which no
    // name is repeated here. A species with the types "NORMAL, FLYING" gets both ids; one with
    // "FIRE" alone gets FIRE and 255.
    stats.push_back({numberOf(id), types[0], types.size() > 1 ? Value(types[1]) : Value(NONE), row.hp, row.attack, row.defense, row.speed,
                     row.special, row.catchRate, row.baseExp, row.growth});
    // Added before it is filled. The reference stays good because `learnsets` does not grow again
    // until the next pass.
    auto& learnset = learnsets.emplace_back();
    for (const std::string& entry : split(row.learnset)) {
      // "7 EMBER" becomes the level 7 and the id EMBER. The level must come first and be a number,
      // or `std::stoi` throws; exactly one space is expected between the two.
      auto parts = split(entry, ' ');
      learnset.push_back({std::stoi(parts[0]), parts[1]});
    }
    // Added for final forms too, which then have an empty list and keep later species at their own
    // index.
    auto& next = evolutions.emplace_back();
    // Anything but two words counts as no evolution and is passed over silently, so a slip such as
    // a missing space loses the evolution without an error.
    if (auto parts = split(row.evolution, ' '); parts.size() == 2) {
      // The first word decides the method. "16 DEZ_002" gives EVOLVE_LEVEL, 16, 255, DEZ_002;
      // "TRADE DEZ_014" gives EVOLVE_TRADE, 0, 255, DEZ_014; "WATER_STONE DEZ_018" gives
      // EVOLVE_ITEM, 0, WATER_STONE, DEZ_018. Any word that is neither a number nor TRADE is taken
      // for an item, so those two have to be tested first, and no item id may begin with a digit.
      if (std::isdigit(parts[0][0]))
        next.push_back({"EVOLVE_LEVEL", std::stoi(parts[0]), NONE, parts[1]});
      else if (parts[0] == "TRADE")
        next.push_back({"EVOLVE_TRADE", 0, NONE, parts[1]});
      else
        next.push_back({"EVOLVE_ITEM", 0, parts[0], parts[1]});
    }
    // Kept as plain move ids in `rest`, not as records, since a machine move has no level to go
    // with it.
    auto machines = list();
    for (const std::string& move : split(row.machines)) machines->append(move);
    // The point in `10.` matters: with whole numbers a height of 5 would be divided down to 0. A
    // weight of 1480 comes out as "148.0kg", with the unit already in the text.
    auto entry = table({{"height", *base::format("%.1fm", row.height / 10.)}, {"weight", *base::format("%.1fkg", row.weight / 10.)}});
    // The picture paths are built from the id in lower case, so the files must be named that way,
    // which counts where file names are case-sensitive.
    rest->set(id, table({{"tmhm", machines},
                         {"dexEntry", entry},
                         {"spriteFront", "assets/generated/battle/front/" + lower(id) + ".png"},
                         {"spriteBack", "assets/generated/battle/back/" + lower(id) + ".png"}}));
    // The name comes from the species list and not from `ROWS`, which has only the kind and the
    // text.
    names.emplace_back(all[i].name);
    kinds.emplace_back(row.kind);
    texts.push_back(page(row.text, PageKind::Book));
  }
  // `dexEntry` is filled from two sides: height and weight arrive here, kind and text by their
  // paths in the last two calls.
  cartridge.data("kivvet", rest);
  // Fields are matched to the values in `stats` by position, so a field added here needs its value
  // at the same place in the loop above.
  cartridge.records("kivvet", "species", "*",
                    {{"dex", "u8"},
                     {"types.#1", "u8", "type"},
                     {"types.#2", "u8", "type"},
                     {"baseStats.hp", "u8"},
                     {"baseStats.attack", "u8"},
                     {"baseStats.defense", "u8"},
                     {"baseStats.speed", "u8"},
                     {"baseStats.special", "u8"},
                     {"catchRate", "u8"},
                     {"baseExp", "u8"},
                     {"growthRate", "u8", "growth"}},
                    stats);
  cartridge.texts("kivvet", "species", "*.name", names);
  // One inner list per species, each of its own length, in the order in which the row gives the
  // moves.
  cartridge.recordLists("kivvet", "species", "*.learnset", {{"level", "u8"}, {"move", "u8", "move"}}, learnsets);
  // The four fields match the four values of each evolution. Level is 0 unless the method is
  // EVOLVE_LEVEL, and item is 255 unless it is EVOLVE_ITEM, so a reader should look at the method
  // first.
  cartridge.recordLists("kivvet", "species", "*.evolutions",
                        {{"method", "u8", "evolution"}, {"level", "u8"}, {"item", "u8", "item"}, {"species", "u8", "species"}}, evolutions);
  cartridge.texts("kivvet", "species", "*.dexEntry.kind", kinds);
  cartridge.texts("kivvet", "species", "*.dexEntry.text", texts);
}

}  // namespace practice::gen1
