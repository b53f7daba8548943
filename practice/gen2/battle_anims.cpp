// Battle animations. A sheet holds two figures of 2 × 2 tiles, so that any object can show any frameset. Twenty moves were made by hand;
// the others take turns with everything that objects and backgrounds can do.
#include "practice/gen2/tables.hpp"
#include "practice/words/words.hpp"

namespace practice::gen2 {
namespace {

// FIX_COORDS and MIRROR go unchanged into the flags and fixY of each mover that objectOf writes.
// TILES is two figures of four tiles; sheetOf makes its strip that wide, and the same number is
// written beside each sheet's image, so the two can't drift apart.
constexpr int FIX_COORDS = 0x01, MIRROR = 0x90, TILES = 8;

// Tile numbers count along rows of sixteen in the drawn picture. Below 64 a number names the upper
// left of a 2 × 2 block: 14 stands for 14, 15, 30 and 31.
struct Sheet {
  std::string_view name, from;
  int first, second;  // tiles where the figures begin; from 64 on they are small ones, of a single tile
};
// The position of a row is the number that a gfx command carries, and battleAnimGfxOrder is
// written from the same rows, so a new sheet can stand anywhere. Where both numbers are equal, as
// for SHIELD and WAVE, both figures look the same.
constexpr Sheet SHEETS[] = {
    {"BALL", "battle/anim0", 0, 6},     {"PUFF", "battle/anim0", 8, 10},       {"STARS", "battle/anim0", 12, 74},
    {"HIT", "battle/anim0", 14, 12},    {"FLAME", "battle/anim0", 32, 34},     {"BUBBLE", "battle/anim0", 36, 77},
    {"SPLASH", "battle/anim0", 38, 64}, {"LIGHTNING", "battle/anim0", 40, 42}, {"ROCK", "battle/anim0", 44, 70},
    {"ICE", "battle/anim0", 46, 74},    {"NOTE", "battle/anim0", 66, 71},      {"SLEEP", "battle/anim0", 67, 72},
    {"HEART", "battle/anim0", 68, 73},  {"DUST", "battle/anim0", 69, 70},      {"SEED", "battle/anim0", 78, 71},
    {"MARKS", "battle/anim0", 75, 76},  {"SPARK", "battle/anim0", 65, 74},     {"GUST", "battle/anim1", 0, 46},
    {"WEB", "battle/anim1", 2, 66},     {"SHIELD", "battle/anim1", 4, 4},      {"FIST", "battle/anim1", 8, 10},
    {"CLAWS", "battle/anim1", 12, 14},  {"BEAM", "battle/anim1", 32, 34},      {"GHOST", "battle/anim1", 36, 38},
    {"LETTER", "battle/anim1", 40, 67}, {"WAVE", "battle/anim1", 42, 42},      {"LEAF", "battle/anim1", 44, 64},
};

// "a3 b3 -4 restart": first and second figure with the frames that each stays, nothing for 4, from the beginning. "A" is a mirrored.
constexpr std::pair<std::string_view, std::string_view> FRAMESETS[] = {
    {"PLAIN", "a4 b4 restart"},
    {"STILL", "a8 end"},
    {"ONCE", "a4 b4 a4 b4 delete"},
    {"KIV_BALL_1", "a4 A4 restart"},
    {"KIV_BALL_2", "a2 A2 restart"},
    {"KIV_BALL_3", "b8 end"},
    {"KIV_BALL_4", "a8 end"},
    {"KIV_BALL_5", "a4 A4 a4 A4 end"},
    {"FLAMETHROWER", "a2 b2 restart"},
    {"EMBER", "a3 b3 restart"},
    {"BURNED", "b2 a2 b2 delete"},
    {"RAZOR_LEAF_1", "a8 restart"},
    {"RAZOR_LEAF_2", "a3 A3 a3 A3 a3 A3 b3 B3 restart"},
    {"BIG_ROCK", "a8 end"},
    {"SMALL_ROCK", "b8 end"},
    {"PULSING_BUBBLE", "a5 b5 restart"},
    {"MUSIC_NOTE_1", "a8 restart"},
    {"MUSIC_NOTE_2", "A8 restart"},
    {"MUSIC_NOTE_3", "b8 restart"},
    {"WATER_GUN_1", "a4 end"},
    {"WATER_GUN_2", "b4 end"},
    {"WATER_GUN_3", "b2 -2 b2 delete"},
    {"LEECH_SEED_1", "a4 A4 restart"},
    {"LEECH_SEED_2", "a4 end"},
    {"LEECH_SEED_3", "b4 B4 restart"},
    {"EGG_WOBBLE", "a3 A3 restart"},
    {"EGG_CRACKED_BOTTOM", "b8 end"},
    {"EGG_CRACKED_TOP", "B8 end"},
    {"CONFUSE_RAY_1", "a3 b3 restart"},
    {"CONFUSE_RAY_2", "b3 a3 restart"},
    {"THUNDER_WAVE_EXTRA", "a2 -2 restart"},
    {"BITE_1", "a6 end"},
    {"BITE_2", "A6 end"},
    {"SOUND_1", "a3 -1 restart"},
    {"SOUND_2", "b3 -1 restart"},
    {"SOUND_3", "A3 -1 restart"},
    {"AMNESIA_1", "a9 end"},
    {"AMNESIA_2", "b9 end"},
    {"AMNESIA_3", "A9 end"},
    {"STRING_SHOT_1", "a4 b4 end"},
    {"STRING_SHOT_2", "A4 b4 end"},
    {"STRING_SHOT_3", "b4 a4 end"},
    {"PARALYZED", "a2 -2 restart"},
    {"PARALYZED_FLIPPED", "A2 -2 restart"},
    {"SPEED_LINE_1", "a3 delete"},
    {"SPEED_LINE_2", "b3 delete"},
    {"SPEED_LINE_3", "A3 delete"},
    {"SLUDGE_BUBBLE_BURST", "b2 B2 delete"},
    {"PLAYERHEAD_1ROW", "h8 end"},
    {"PLAYERHEAD_2ROW", "H8 end"},
    {"ENEMYFEET_1ROW", "f8 end"},
    {"ENEMYFEET_2ROW", "F8 end"},
};

// All that an object can do: its function, its sheet and its first frameset. One object each.
struct Mover {
  // These names are without their beginnings; objectOf puts them on with full(). The sheet must be
  // a name from SHEETS and the frameset one from FRAMESETS, and nothing here checks that a
  // frameset exists.
  std::string_view function, sheet, frameset = "PLAIN";
  // This isn't part of the object's own row: madeFor writes it as the last number of the obj
  // command, so it reaches only the scripts made by turns and must fit a byte. Rows made by hand
  // give their own.
  int param = 0;
};
// These come first in the numbering of objects, so THROW_TO_TARGET is 0. A function may stand only
// once in both lists together, since it is the key of the object and the word by which scripts
// find it.
constexpr Mover TRAVELLERS[] = {
    {"THROW_TO_TARGET", "ROCK", "PLAIN", 0x20},
    {"THROW_TO_TARGET_DISAPPEAR", "SEED", "PLAIN", 0x20},
    {"WAVE_TO_TARGET", "WAVE", "PLAIN", 2},
    {"USER_TO_TARGET", "BEAM", "PLAIN", 2},
    {"USER_TO_TARGET_DISAPPEAR", "LETTER", "PLAIN", 3},
    {"KIVBALL", "BALL", "KIV_BALL_1", 0x40},
    {"KIVBALL_BLOCKED", "BALL", "KIV_BALL_1", 0x40},
    {"EMBER", "FLAME", "EMBER", 0x14},
    {"USER_TO_TARGET_SPIN", "STARS", "PLAIN", 2},
    {"FIRE_BLAST", "FLAME", "FLAMETHROWER", 7},
    {"RAZOR_LEAF", "LEAF", "RAZOR_LEAF_1", 0x30},
    {"ROCK_SMASH", "ROCK", "BIG_ROCK", 0x30},
    {"BUBBLE", "BUBBLE", "PLAIN", 0x93},
    {"SURF", "WAVE", "PLAIN", 0x30},
    {"SING", "NOTE", "MUSIC_NOTE_1", 1},
    {"WATER_GUN", "SPLASH", "WATER_GUN_1"},
    {"GUST", "GUST"},
    {"ABSORB", "SEED", "PLAIN", 2},
    {"LEECH_SEED", "SEED", "LEECH_SEED_1", 0x20},
    {"SPIKES", "ROCK", "PLAIN", 0x20},
    {"KICK", "FIST", "STILL"},
    {"EGG", "BALL", "STILL", 1},
    {"DIG", "DUST"},
    {"POISON_GAS", "PUFF"},
    {"PRESENT_SMOKESCREEN", "LETTER"},
    {"HORN", "CLAWS", "STILL", 1},
    {"NEEDLE", "SPARK", "PLAIN", 0x14},
    {"THIEF_PAYDAY", "HEART", "PLAIN", 1},
    {"ABSORB_CIRCLE", "BUBBLE", "PLAIN", 0x10},
    {"CONFUSE_RAY", "GHOST", "CONFUSE_RAY_1", 0x80},
    {"BONEMERANG", "CLAWS"},
    {"SKY_ATTACK", "GUST", "STILL"},
    {"STRENGTH_SEISMIC_TOSS", "ROCK", "STILL"},
    {"HEAL_BELL_NOTES", "NOTE", "MUSIC_NOTE_1", 2},
    {"AGILITY", "SPARK", "PLAIN", 6},
    {"CURSE", "GHOST", "STILL"},
    {"BATTLE_ANIM_OBJ_B0", "LETTER", "PLAIN", 0x20},
};
// Their numbers go on after the 37 travellers, so NULL is object 37. What sets them apart is where
// madeFor puts them: at the spot where they are to be seen, not at a starting point near the user.
constexpr Mover STAYERS[] = {
    {"NULL", "HIT", "ONCE"},
    {"MOVE_IN_CIRCLE", "STARS", "PLAIN", 0x20},
    {"DROP", "ICE", "PLAIN", 0x20},
    {"SHAKE", "CLAWS", "STILL", 4},
    {"POWDER", "DUST"},
    {"RECOVER", "SPARK", "PLAIN", 0x18},
    {"THUNDER_WAVE", "LIGHTNING"},
    {"CLAMP_ENCORE", "FIST", "PLAIN", 0x20},
    {"BITE", "CLAWS", "BITE_1", 0x18},
    {"SOLAR_BEAM", "SPARK", "PLAIN", 0x10},
    {"WRAP", "WEB"},
    {"RAZOR_WIND", "GUST", "PLAIN", 0x20},
    {"MOVE_UP", "PUFF", "PLAIN", 1},
    {"SOUND", "NOTE", "SOUND_1", 1},
    {"DIZZY", "STARS", "CONFUSE_RAY_1", 0x20},
    {"AMNESIA", "MARKS", "AMNESIA_1", 1},
    {"FLOAT_UP", "HEART"},
    {"STRING", "WEB", "STRING_SHOT_1", 1},
    {"PARALYZED", "LIGHTNING", "PARALYZED"},
    {"SPIRAL_DESCENT", "LEAF"},
    {"PETAL_DANCE", "LEAF"},
    {"SMOKE_FLAME_WHEEL", "FLAME", "FLAMETHROWER", 8},
    {"SACRED_FIRE", "FLAME", "FLAMETHROWER", 0x30},
    {"CONVERSION", "SHIELD", "PLAIN", 0x20},
    {"SHINY", "STARS", "PLAIN", 8},
    {"GROWTH_SWORDS_DANCE", "CLAWS", "PLAIN", 0x10},
    {"SPEED_LINE", "SPARK", "SPEED_LINE_1", 1},
    {"SLUDGE", "BUBBLE"},
    {"METRONOME_HAND", "FIST", "STILL"},
    {"METRONOME_SPARKLE_SKETCH", "SPARK"},
    {"SAFEGUARD_PROTECT", "SHIELD", "STILL", 0x20},
    {"LOCK_ON_MIND_READER", "MARKS", "BIG_ROCK", 0x10},
    {"BATON_PASS", "BALL", "KIV_BALL_1", 0x20},
    {"ENCORE_BELLY_DRUM", "FIST", "PLAIN", 2},
    {"SWAGGER_MORNING_SUN", "NOTE", "PLAIN", 0x24},
    {"HIDDEN_POWER", "SPARK", "PLAIN", 8},
    {"PERISH_SONG", "NOTE", "MUSIC_NOTE_1", 0x10},
    {"RAPID_SPIN", "GUST"},
    {"BETA_PURSUIT", "GHOST"},
    {"RAIN_SANDSTORM", "SPLASH", "PLAIN", 1},
    {"PSYCH_UP", "MARKS", "PLAIN", 0x10},
    {"COTTON", "PUFF", "PLAIN", 0x10},
    {"ANCIENT_POWER", "ROCK", "PLAIN", 0x10},
};

// What backgrounds can do, and how they are asked: state, turn, parameter; those that wait are sent on before the end.
struct Background {
  std::string_view name;
  // The order is that of the three numbers behind a bgeffect command, and each has to fit a byte.
  int state, turn, param;
};
// The position of a row is the number written into bgeffect and incbgeffect, and
// battleBgEffectOrder is written from it too. Changing the order also changes which background
// each move from madeFor gets.
constexpr Background BACKGROUNDS[] = {
    {"END", 0, 0, 0},
    {"FLASH_INVERTED", 4, 3, 4},
    {"FLASH_WHITE", 4, 3, 4},
    {"WHITE_HUES", 4, 6, 0},
    {"BLACK_HUES", 4, 6, 0},
    {"ALTERNATE_HUES", 4, 4, 0},
    {"CYCLE_OBPALS_GRAY_AND_YELLOW", 2, 2, 0},
    {"CYCLE_MID_OBPALS_GRAY_AND_YELLOW", 2, 2, 0},
    {"CYCLE_BGPALS_INVERTED", 2, 4, 0},
    {"HIDE_DEZ", 0, 0, 0},
    {"SHOW_DEZ", 0, 0, 0},
    {"ENTER_DEZ", 0, 1, 0},
    {"RETURN_DEZ", 0, 1, 0},
    {"SURF", 0, 0, 0},
    {"WHIRLPOOL", 0, 0, 0},
    {"TELEPORT", 0, 1, 0},
    {"NIGHT_SHADE", 0, 0, 8},
    {"BATTLEROBJ_1ROW", 0, 1, 0},
    {"BATTLEROBJ_2ROW", 0, 1, 0},
    {"DOUBLE_TEAM", 0, 1, 0},
    {"ACID_ARMOR", 0, 1, 8},
    {"RAPID_FLASH", 0, 0, 0x20},
    {"FADE_DEZ_TO_LIGHT", 0, 0, 0x40},
    {"FADE_DEZ_TO_BLACK", 0, 0, 0x40},
    {"FADE_DEZ_TO_LIGHT_REPEATING", 0, 1, 0x40},
    {"FADE_DEZ_TO_BLACK_REPEATING", 0, 1, 0x40},
    {"CYCLE_DEZ_LIGHT_DARK_REPEATING", 0, 1, 0x40},
    {"FLASH_DEZ_REPEATING", 0, 1, 0x20},
    {"FADE_MONS_TO_BLACK_REPEATING", 0, 0, 0x40},
    {"FADE_DEZ_TO_WHITE_WAIT_FADE_BACK", 0, 0, 0x40},
    {"FADE_DEZ_FROM_WHITE", 0, 0, 0x40},
    {"SHAKE_SCREEN_X", 24, 2, 0x11},
    {"SHAKE_SCREEN_Y", 24, 2, 0x11},
    {"WITHDRAW", 0, 1, 0x60},
    {"BOUNCE_DOWN", 0, 1, 0},
    {"DIG", 0, 1, 0},
    {"TACKLE", 0, 1, 0},
    {"BODY_SLAM", 0, 1, 0},
    {"WOBBLE_DEZ", 0, 0, 0},
    {"REMOVE_DEZ", 0, 1, 0},
    {"WAVE_DEFORM_DEZ", 0, 1, 0},
    {"PSYCHIC", 0, 0, 0},
    {"BETA_SEND_OUT_DEZ1", 0, 1, 0},
    {"BETA_SEND_OUT_DEZ2", 0, 1, 0},
    {"FLAIL", 0, 1, 0},
    {"BETA_PURSUIT", 0, 1, 0},
    {"ROLLOUT", 40, 2, 0x11},
    {"VITAL_THROW", 0, 1, 0},
    {"START_WATER", 0, 0, 0},
    {"WATER", 28, 0, 0},
    {"END_WATER", 0, 0, 0},
    {"VIBRATE_DEZ", 0, 1, 0},
    {"WOBBLE_PLAYER", 0, 1, 0},
    {"WOBBLE_SCREEN", 0, 0, 0},
};
// This catches a row that was dropped or added by mistake, but not a misspelt name or one that
// stands twice in place of another.
static_assert(std::size(TRAVELLERS) + std::size(STAYERS) == 80 && std::size(BACKGROUNDS) == 54);

// Rows by ";": names are without their beginnings. "x:" can be jumped to.
struct Play {
  // The id becomes both the name of the script and the key in the moves table. The rows are the
  // small language that addPlay reads.
  std::string_view id, rows;
};
// An id that is also a move's id keeps that move from getting a script by turns; other ids get
// their script all the same. A label must be a row of its own, as in "more:;", and holds only
// within its script. The closing ret may be left out, because addPlay adds one.
constexpr Play BY_HAND[] = {
    {"TACKLE", "1gfx HIT; bgeffect TACKLE 0 1 0; wait 5; sound Sfx_Damage; obj NULL 136 48 0; wait 16"},
    {"POUND", "1gfx HIT; sound Sfx_Damage; obj NULL 136 56 0; wait 16"},
    {"EMBER",
     "1gfx FLAME; sound Sfx_MoveFlame; obj EMBER 64 96 20; wait 4; obj EMBER 64 88 18; wait 4; obj EMBER 64 104 19; wait 30; incobj 1; "
     "incobj 2; incobj 3; wait 16"},
    {"FLAMETHROWER",
     "1gfx FLAME; bgeffect FLASH_INVERTED 2 2 4; more:; sound Sfx_MoveFlame; obj USER_TO_TARGET_DISAPPEAR 64 88 4; wait 4; loop 8 more; "
     "wait 24"},
    {"WATER_GUN", "1gfx SPLASH; sound Sfx_MoveSplash; obj WATER_GUN 64 88 0; wait 8; obj WATER_GUN 64 76 0; wait 44"},
    {"BUBBLE", "1gfx BUBBLE; more:; sound Sfx_MoveSplash; obj BUBBLE 64 92 147; wait 6; loop 4 more; wait 40"},
    {"SURF", "1gfx WAVE; bgeffect SURF 0 0 0; sound Sfx_MoveSplash; obj SURF 88 104 48; wait 70; incobj 1; wait 30"},
    {"RAZOR_LEAF",
     "1gfx LEAF; more:; sound Sfx_MoveLeaf; obj RAZOR_LEAF 48 88 40; wait 3; loop 5 more; wait 60; incobj 1; incobj 2; incobj 3; wait 40"},
    {"LEECH_SEED", "1gfx SEED; sound Sfx_MoveLeaf; obj LEECH_SEED 48 80 32; wait 8; obj LEECH_SEED 48 80 48; wait 70"},
    {"THUNDERSHOCK", "1gfx LIGHTNING; sound Sfx_MoveSpark; obj PARALYZED 136 56 0; bgeffect FLASH_INVERTED 2 3 4; wait 32"},
    {"THUNDERBOLT",
     "2gfx LIGHTNING SPARK; more:; sound Sfx_MoveSpark; obj THUNDER_WAVE 136 48 0; bgeffect FLASH_WHITE 0 2 4; wait 12; loop 3 more; wait "
     "16"},
    {"GUST", "1gfx GUST; sound Sfx_MoveGust; obj GUST 72 100 0; wait 100; incobj 1; wait 60"},
    {"ICE_BEAM",
     "2gfx BEAM ICE; sound Sfx_MoveTwinkle; more:; obj USER_TO_TARGET_DISAPPEAR 64 88 6; wait 3; loop 8 more; obj NULL 136 56 0; wait 20"},
    {"CONFUSION", "1gfx MARKS; bgeffect PSYCHIC 0 0 0; sound Sfx_MoveTwinkle; wait 64; incbgeffect PSYCHIC; wait 4"},
    {"EARTHQUAKE", "bgeffect SHAKE_SCREEN_Y 60 3 17; more:; sound Sfx_Strength; wait 12; loop 5 more"},
    {"QUICK_ATTACK",
     "1gfx HIT; bgeffect HIDE_DEZ 0 1 0; sound Sfx_Run; wait 12; obj NULL 136 56 0; sound Sfx_Damage; wait 8; bgeffect SHOW_DEZ 0 1 0; "
     "wait 8"},
    {"SLASH", "1gfx CLAWS; sound Sfx_MoveSlash; obj NULL 128 48 0; wait 6; obj NULL 140 60 0; wait 16"},
    {"SING", "1gfx NOTE; more:; sound Sfx_MoveTwinkle; obj SING 64 92 0; wait 8; obj SING 64 92 1; wait 8; loop 3 more; wait 60"},
    {"RECOVER", "1gfx SPARK; sound Sfx_Potion; obj RECOVER 44 88 48; obj RECOVER 44 88 49; obj RECOVER 44 88 56; wait 60"},
    {"ROAR", "bgeffect SHAKE_SCREEN_X 24 2 17; cry 1; wait 40"},
    {"TRANSFORM", "1gfx PUFF; sound Sfx_BallPoof; obj NULL 48 88 0; wait 10; transform; wait 20"},
    // Animations that belong to no move
    {"ANIM_THROW_BALL",
     "2gfx BALL PUFF; sound Sfx_ThrowBall; if_param_equal 0 blocked; obj KIVBALL 68 92 28; wait 38; obj NULL 136 60 0; sound Sfx_BallPoof; "
     "bgeffect RETURN_DEZ 0 0 "
     "0; wait 16; "
     "incobj 1; wait 132; rock:; checkkivball; if_var_equal 1 stay; if_var_equal 2 free; setobj 1 6; sound Sfx_Bump; wait 44; jump rock; "
     "stay:; keepsprites; ret; free:; setobj 1 11; obj NULL 136 60 0; sound Sfx_BallPoof; bgeffect ENTER_DEZ 0 0 0; wait 24; ret; "
     "blocked:; obj "
     "KIVBALL_BLOCKED 68 92 64; wait 60"},
    {"ANIM_SEND_OUT", "1gfx PUFF; sound Sfx_BallPoof; obj NULL 48 96 0; bgeffect ENTER_DEZ 0 1 0; wait 30"},
    {"ANIM_RETURN", "1gfx PUFF; sound Sfx_SwitchKivvet; bgeffect RETURN_DEZ 0 1 0; wait 32"},
    {"ANIM_SHINY", "1gfx STARS; more:; sound Sfx_MoveTwinkle; obj SHINY 48 88 8; wait 6; loop 4 more; wait 30"},
    {"ANIM_DAMAGE", "more:; bgeffect HIDE_DEZ 0 0 0; wait 4; bgeffect SHOW_DEZ 0 0 0; wait 4; loop 3 more"},
    {"ANIM_STAT_DOWN", "sound Sfx_MoveGust; bgeffect WOBBLE_DEZ 0 0 0; wait 32; incbgeffect WOBBLE_DEZ; wait 2"},
    {"ANIM_SLP", "1gfx SLEEP; obj FLOAT_UP 56 72 0; wait 20; obj FLOAT_UP 60 72 0; wait 40"},
    {"ANIM_FRZ", "1gfx ICE; sound Sfx_MoveTwinkle; obj NULL 40 84 0; obj NULL 56 92 0; wait 24"},
    {"ANIM_PAR", "1gfx LIGHTNING; sound Sfx_MoveSpark; obj PARALYZED 40 88 0; wait 32"},
    {"ANIM_BRN", "1gfx FLAME; sound Sfx_MoveFlame; obj NULL 40 96 0; obj NULL 56 96 0; wait 20"},
    {"ANIM_PSN", "1gfx BUBBLE; sound Sfx_MoveSplash; obj FLOAT_UP 44 92 0; wait 8; obj FLOAT_UP 56 92 0; wait 40"},
    {"ANIM_SAP", "1gfx SEED; sound Sfx_MoveLeaf; more:; obj ABSORB 128 48 2; wait 6; loop 4 more; wait 40"},
    {"ANIM_IN_SANDSTORM", "1gfx DUST; sound Sfx_MoveGust; more:; obj RAIN_SANDSTORM 88 0 1; wait 8; loop 4 more; wait 30"},
    {"ANIM_IN_NIGHTMARE", "1gfx GHOST; sound Sfx_MoveGust; bgeffect BLACK_HUES 2 4 0; obj NULL 48 80 0; wait 32"},
    {"ANIM_HIT_CONFUSION", "1gfx HIT; sound Sfx_Damage; obj NULL 48 88 0; wait 16"},
};

// Types that aren't listed here, NORMAL for one, fall back to Sfx_Damage in madeFor.
constexpr std::pair<std::string_view, std::string_view> TYPE_SOUNDS[] = {
    {"FIRE", "Sfx_MoveFlame"},           {"WATER", "Sfx_MoveSplash"}, {"GRASS", "Sfx_MoveLeaf"},
    {"ELECTRIC", "Sfx_MoveSpark"},       {"FLYING", "Sfx_MoveGust"},  {"ICE", "Sfx_MoveGust"},
    {"PSYCHIC_TYPE", "Sfx_MoveTwinkle"}, {"STEEL", "Sfx_MoveSlash"},  {"GHOST", "Sfx_MoveGust"}};

// full("ANIM_OBJ", "EMBER") gives BATTLE_ANIM_OBJ_EMBER. Table keys and order lists both go
// through here, so that they are spelt alike.
std::string full(std::string_view kind, std::string_view name) { return "BATTLE_" + std::string(kind) + "_" + std::string(name); }

// As the cartridge keeps them: a byte below the first command is a wait. "o" is an object, "g" a sheet, "b" a background, "s" a sound,
// "n" a number, "@" a place in the script.
constexpr int FIRST_COMMAND = 0xD0;
// The position gives the command byte: obj is 0xD0, loop 0xDA and ret 0xE3. The letters tell how
// many operands follow; each takes one byte, but "@" takes two. addPlay writes by these rows and
// commandTable describes the bytes by them, so one change here serves both.
constexpr std::pair<std::string_view, std::string_view> COMMANDS[] = {
    {"obj", "onnn"},     {"1gfx", "g"},        {"2gfx", "gg"},          {"3gfx", "ggg"},          {"incobj", "n"},
    {"setobj", "nn"},    {"incbgeffect", "b"}, {"bgeffect", "bnnn"},    {"sound", "ns"},          {"cry", "n"},
    {"loop", "n@"},      {"jump", "@"},        {"if_var_equal", "n@"},  {"if_param_equal", "n@"}, {"transform", ""},
    {"keepsprites", ""}, {"checkkivball", ""}, {"battlergfx_1row", ""}, {"battlergfx_2row", ""},  {"ret", ""}};

// The field is a pointer to a member, which lets one search serve sheets, movers, backgrounds and
// pairs. The first match wins, and -1 means that there is none.
template <class Rows, class Field>
int placeIn(const Rows& rows, Field field, std::string_view name) {
  auto found = std::ranges::find(rows, name, field);
  return found == std::end(rows) ? -1 : int(found - std::begin(rows));
}

// Turns one operand into its number. Names are looked up by the kind of operand; under "n" only
// digits will do, so a name there ends in the exception, as does a negative number.
int numberOf(char kind, const std::string& word) {
  int number = -1;
  // Digits are taken as they are for each kind, before any name is looked up. They are read in
  // base ten: "0x20" would give 0, which is why the rows say 32. addPlay keeps one byte of the
  // result, so it has to stay below 256.
  if (std::isdigit(word[0])) return std::stoi(word);
  if (kind == 'g') number = placeIn(SHEETS, &Sheet::name, word);
  if (kind == 'b') number = placeIn(BACKGROUNDS, &Background::name, word);
  if (kind == 's') number = effectNumber(word);
  if (kind == 'o') {
    int later = placeIn(STAYERS, &Mover::function, word);
    // The numbers must follow the order in which writeBattleAnims lists the objects, travellers
    // before stayers. EMBER is row 7 of the travellers and stays 7; MOVE_IN_CIRCLE is row 1 of the
    // stayers and becomes 38.
    number = later < 0 ? placeIn(TRAVELLERS, &Mover::function, word) : later + int(std::size(TRAVELLERS));
  }
  if (number < 0) throw std::runtime_error("what is " + word + "?");
  return number;
}

// Appends one script to the bytes that all scripts share. The rows are turned into bytes in one
// pass, with gaps left for jump targets; the second pass fills these once each label has its
// place. A word that can't be resolved throws, so a bad row stops the writing.
void addPlay(Cartridge::Code& code, std::string_view id, std::string_view text) {
  std::map<std::string, size_t> labels;
  // Where a gap lies and which label belongs in it. Labels may come after their use, as "blocked"
  // does in ANIM_THROW_BALL.
  std::vector<std::pair<size_t, std::string>> jumps;
  code.starts.emplace_back(id, code.bytes.size());
  // The added ret keeps a script from running on into the one that is appended after it. Behind a
  // row that already ends with ret it would merely be a spare byte.
  for (const std::string& line : split(std::string(text) + "; ret", ';')) {
    auto words = split(line, ' ');
    if (line.ends_with(':')) {
      // A label takes no byte of its own: it stands for whatever is written next. The number
      // counts from the start of all scripts, not of this one.
      labels[line.substr(0, line.size() - 1)] = code.bytes.size();
    } else if (words[0] == "wait") {
      // The number of frames is itself the byte, so a single wait must stay below 208: a 208 would
      // be read as the command obj. Longer pauses need several waits.
      code.bytes += char(std::stoi(words[1]));
    } else {
      int command = placeIn(COMMANDS, &std::pair<std::string_view, std::string_view>::first, words[0]);
      if (command < 0) throw std::runtime_error("no command " + words[0]);
      code.bytes += char(FIRST_COMMAND + command);
      if (words[0] == "sound") words.insert(words.begin() + 1, "0");  // on both sides, without a set duration
      // A row with too few words throws at words.at; words beyond the expected operands are not
      // read.
      for (size_t i = 0; i < COMMANDS[command].second.size(); ++i) {
        char kind = COMMANDS[command].second[i];
        // The position is noted before the two zero bytes are added, so it points at the first of
        // them.
        if (kind == '@') jumps.emplace_back(code.bytes.size(), words.at(i + 1));
        code.bytes += kind == '@' ? std::string(2, 0) : std::string(1, char(numberOf(kind, words.at(i + 1))));
      }
    }
  }
  // The low byte goes first: a label at 0x0123 is stored as 0x23, 0x01, so all scripts together
  // must stay within 16 bits. Each place is also put into code.pointers, because these bytes hold
  // a position and not plain data. A label that was never set throws here.
  for (const auto& [at, label] : jumps) {
    code.bytes[at] = char(labels.at(label) & 255);
    code.bytes[at + 1] = char(labels.at(label) >> 8);
    code.pointers.push_back(at);
  }
}

// Describes for the reader of the scripts what addPlay writes. Each byte from 0 to 207 gets a row
// of its own that waits as many frames; after them come the commands, so that 218 is loop with
// "u8" and "near".
Value commandTable() {
  auto ops = table();
  for (int frames = 0; frames < FIRST_COMMAND; ++frames) ops->set(Value(std::to_string(frames)), list({"wait", frames}));
  for (size_t i = 0; i < std::size(COMMANDS); ++i) {
    auto row = list({COMMANDS[i].first});
    // Objects, sheets, backgrounds, sounds and plain numbers are all one byte by now, so only
    // places in the script need a different word.
    for (char kind : COMMANDS[i].second) row->append(kind == '@' ? "near" : "u8");
    ops->set(Value(std::to_string(FIRST_COMMAND + int(i))), row);
  }
  return ops;
}

// Writes a script in the same language as BY_HAND, for the n-th move that has none. Mover and
// background are counted round separately: n = 60 gives CONVERSION, row 23 of the stayers, with
// background 6, CYCLE_OBPALS_GRAY_AND_YELLOW. As 80 and 54 share the factor 2, the same pair comes
// back only after 2160 moves.
std::string madeFor(const MoveInfo& move, size_t n) {
  constexpr size_t ALL = std::size(TRAVELLERS) + std::size(STAYERS);
  bool travels = n % ALL < std::size(TRAVELLERS);
  const Mover& mover = travels ? TRAVELLERS[n % ALL] : STAYERS[n % ALL - std::size(TRAVELLERS)];
  const Background& ground = BACKGROUNDS[n % std::size(BACKGROUNDS)];
  auto sound = std::ranges::find(TYPE_SOUNDS, move.type, &std::pair<std::string_view, std::string_view>::first);
  auto number = [](int value) { return " " + std::to_string(value); };
  std::string name(ground.name),
      text = "1gfx " + std::string(mover.sheet) + "; sound " + std::string(sound == std::end(TYPE_SOUNDS) ? "Sfx_Damage" : sound->second);
  if (name.starts_with("BATTLEROBJ"))
    text += name.ends_with("1ROW") ? "; battlergfx_2row" : "; battlergfx_1row";  // each shows the other's number of rows
  text += "; bgeffect " + name + number(ground.state) + number(ground.turn) + number(ground.param);
  // Travellers set out from 56 92. Stayers appear at 136 56 if the move has power and at 48 88 if
  // it has none. The numbers bring their own leading blank.
  text += "; obj " + std::string(mover.function) + (travels ? " 56 92" : move.power ? " 136 56" : " 48 88") + number(mover.param);
  // The script makes a single object, so incobj 1 means that one. Object and background get 48
  // frames before both are sent on, and 16 more to finish.
  text += "; wait 48; incobj 1; incbgeffect " + name + "; wait 16";
  // These three take a figure off the screen, so it is shown again before the script ends. The
  // turn comes from the same row, so that SHOW_DEZ is asked for the same side as the background
  // was.
  if (name == "HIDE_DEZ" || name == "RETURN_DEZ" || name == "REMOVE_DEZ")
    text += "; bgeffect SHOW_DEZ" + number(0) + number(ground.turn) + number(0) + "; wait 4";
  return text;
}

// "a3 -4 restart" becomes {FIRST, 3, 0}, {wait, 4} and {restart}.
Value framesetOf(std::string_view text) {
  auto rows = list();
  for (const std::string& word : split(text, ' ')) {
    // Length alone tells a command such as "end" from a figure, so a figure can stay for one digit
    // of frames at most: "a10" would be passed on as a command.
    if (word.size() > 2) {
      rows->append(list({word}));
      continue;
    }
    int frames = word[1] - '0';
    if (word[0] == '-') {
      rows->append(list({"wait", frames}));
      continue;
    }
    // The large H and F are sets of their own and not mirrored ones. The names must match the keys
    // of the oamsets that writeBattleAnims writes.
    static constexpr std::pair<char, std::string_view> SETS[] = {{'a', "FIRST"},     {'b', "SECOND"},    {'h', "HEAD_1ROW"},
                                                                 {'H', "HEAD_2ROW"}, {'f', "FEET_1ROW"}, {'F', "FEET_2ROW"}};
    auto set = std::ranges::find(SETS, word[0], &std::pair<char, std::string_view>::first);
    // The letter is first sought as it stands, so H and F are found and remain unmirrored. Only a
    // letter that isn't there, such as A or B, counts as mirrored and is sought again in its small
    // form, which has to exist, since the result is used without another check.
    bool mirrored = set == std::end(SETS);
    if (mirrored) set = std::ranges::find(SETS, char(std::tolower(word[0])), &std::pair<char, std::string_view>::first);
    rows->append(list({set->second, frames, mirrored ? 0x20 : 0}));
  }
  return rows;
}

Value oamset(int vtile, int columns, int rows, std::optional<int> top = {}) {
  auto sprites = list();
  // Tiles run row by row around the middle: with 2 × 2 they lie at x -8 and 0 and at y -8 and 0. A
  // given top replaces only the upper edge. With seven columns x runs from -28 to 20.
  for (int i = 0; i < columns * rows; ++i)
    sprites->append(
        table({{"y", i / columns * 8 + top.value_or(-rows * 4)}, {"x", i % columns * 8 - columns * 4}, {"tile", i}, {"attr", 0}}));
  return table({{"vtile", vtile}, {"sprites", sprites}});
}

Value objectOf(const Mover& mover) {
  static constexpr std::pair<std::string_view, std::string_view> COLOURS[] = {
      {"FLAME", "RED"},        {"BUBBLE", "BLUE"},  {"SPLASH", "BLUE"},  {"WAVE", "BLUE"},  {"ICE", "BLUE"},
      {"LIGHTNING", "YELLOW"}, {"SPARK", "YELLOW"}, {"STARS", "YELLOW"}, {"SEED", "GREEN"}, {"LEAF", "GREEN"},
      {"ROCK", "BROWN"},       {"DUST", "BROWN"},   {"BALL", "BROWN"},   {"HEART", "RED"}};
  // The colour hangs on the sheet alone, so all objects of one sheet look alike; sheets without a
  // row are gray. Each colour here needs its PAL_BATTLE_OB_ entry among the battle palettes in
  // colours.cpp.
  auto colour = std::ranges::find(COLOURS, mover.sheet, &std::pair<std::string_view, std::string_view>::first);
  return table({{"flags", FIX_COORDS},
                {"fixY", MIRROR},
                {"frameset", full("ANIM_FRAMESET", mover.frameset)},
                {"func", full("ANIM_FUNC", mover.function)},
                {"palette", "PAL_BATTLE_OB_" + std::string(colour == std::end(COLOURS) ? "GRAY" : colour->second)},
                {"gfx", full("ANIM_GFX", mover.sheet)}});
}

// Two figures, eight tiles in a row: each from its upper left to its lower right.
Picture sheetOf(const Picture& drawn, const Sheet& sheet) {
  // A strip of 64 × 8 pixels: tiles 0 to 3 are the first figure and 4 to 7 the second, which is
  // why the oamset SECOND begins at 4.
  Picture made(TILES * 8, 8);
  for (int figure = 0; figure < 2; ++figure) {
    int first = figure ? sheet.second : sheet.first;
    Picture cell(16, 16);
    // Tile 46 is cut at x 112, y 16 as a block of 16 × 16 pixels. Tile 74 is cut at x 80, y 32 as
    // a single tile and pasted 4 pixels in from the left and the top, which puts it in the middle
    // of the cell, so both kinds use the same oamsets.
    cell.paste(drawn.part(first % 16 * 8, first / 16 * 8, first < 64 ? 16 : 8, first < 64 ? 16 : 8), first < 64 ? 0 : 4,
               first < 64 ? 0 : 4);
    // The order is upper left, upper right, lower left, lower right, as oamset numbers its tiles.
    for (int i = 0; i < 4; ++i) made.paste(cell.part(i % 2 * 8, i / 2 * 8, 8, 8), (figure * 4 + i) * 8, 0);
  }
  return made;
}

}  // namespace

void writeBattleAnims(Cartridge& cartridge) {
  // The keys are views and own no text, so art stays in a variable for as long as drawn is used.
  std::map<std::string_view, Picture> drawn;
  std::vector<Artwork> art = sceneArt("tobrin");
  for (Artwork& one : art) drawn[one.name] = one.picture;
  auto gfx = table(), objects = table(), framesets = table(), moves = table();
  auto sheetOrder = list(), objectOrder = list(), framesetOrder = list(), groundOrder = list();
  // A sheet whose picture wasn't drawn throws at drawn.at. The order list grows along with the
  // table and in the order of SHEETS, on which the numbers in the scripts depend.
  for (const Sheet& sheet : SHEETS) {
    std::string name = full("ANIM_GFX", sheet.name), path = "battle/anims/" + lower(sheet.name);
    cartridge.picture(path, sheetOf(drawn.at(sheet.from), sheet), Cartridge::Clear::Everywhere);
    gfx->set(std::string_view(name), table({{"tiles", TILES}, {"image", "assets/generated/" + path + ".png"}}));
    sheetOrder->append(name);
  }
  for (auto [name, rows] : FRAMESETS) {
    framesets->set(Value(full("ANIM_FRAMESET", name)), framesetOf(rows));
    framesetOrder->append(full("ANIM_FRAMESET", name));
  }
  auto add = [&](const std::string& name, const Value& row) {
    objects->set(std::string_view(name), row);
    objectOrder->append(name);
  };
  // Travellers have to come before stayers, as numberOf counts them that way.
  for (std::span<const Mover> movers : {std::span<const Mover>(TRAVELLERS), std::span<const Mover>(STAYERS)})
    for (const Mover& mover : movers) add(full("ANIM_OBJ", mover.function), objectOf(mover));
  // These follow the 80 movers and so get the numbers 80 to 83 without shifting any other. Scripts
  // can't name them, since numberOf searches only the movers.
  for (std::string_view piece : {"PLAYERHEAD_1ROW", "PLAYERHEAD_2ROW", "ENEMYFEET_1ROW", "ENEMYFEET_2ROW"})
    add(full("ANIM_OBJ", piece), table({{"flags", 0},
                                        {"frameset", full("ANIM_FRAMESET", piece)},
                                        {"func", "BATTLE_ANIM_FUNC_NULL"},
                                        {"palette", piece[0] == 'P' ? "PAL_BATTLE_OB_PLAYER" : "PAL_BATTLE_OB_ENEMY"},
                                        {"gfx", full("ANIM_GFX", piece[0] == 'P' ? "ENEMYFEET" : "PLAYERHEAD")}}));
  for (const Background& ground : BACKGROUNDS) groundOrder->append(full("BG_EFFECT", ground.name));
  // One block for all scripts: addPlay only appends, and the labels count from its beginning.
  Cartridge::Code code;
  auto play = [&](std::string_view id, std::string_view rows) {
    addPlay(code, id, rows);
    moves->set(id, id);
  };
  // The scripts made by hand must go first, because the loop over the moves leaves out those that
  // already have an entry.
  for (const Play& row : BY_HAND) play(row.id, row.rows);
  // Counts only the moves that need a script made for them. Adding one by hand therefore shifts
  // mover and background of each later made move by one.
  size_t n = 0;
  for (const MoveInfo& move : moveInfo())
    if (moves->get(move.id).isNone()) play(move.id, madeFor(move, n++));
  auto sets = table({{"FIRST", oamset(0, 2, 2)},
                     {"SECOND", oamset(4, 2, 2)},
                     {"HEAD_1ROW", oamset(0, 6, 1, 0)},
                     {"HEAD_2ROW", oamset(0, 6, 2, 0)},
                     {"FEET_1ROW", oamset(0, 7, 1, 0)},
                     {"FEET_2ROW", oamset(0, 7, 2, -8)}});
  cartridge.data("battle_anims",
                 table({{"moves", moves}, {"gfx", gfx}, {"objects", objects}, {"framesets", framesets}, {"oamsets", sets}}));
  cartridge.code("battle_anims", "scripts.*", commandTable(), list({"ret", "jump"}), std::move(code));
  // The scripts hold bare numbers; these lists give the names behind them, so they have to be
  // written from the same arrays that numberOf searches.
  cartridge.value("constants", table({{"battleAnimGfxOrder", sheetOrder},
                                      {"battleAnimObjectOrder", objectOrder},
                                      {"battleAnimFramesetOrder", framesetOrder},
                                      {"battleBgEffectOrder", groundOrder}}));
}

}  // namespace practice::gen2
