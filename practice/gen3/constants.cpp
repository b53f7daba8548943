/*
 * Gives numbers to the names that scripts and tables use, for one of two families of cartridges.
 * Fixed numbers go in first, then runs such as badges and temporary flags, and last the long
 * lists, which fill the numbers still free from a given start. Each name ends up in one map for
 * lookup, and all but the movements also in a table for their kind, from which they are written to
 * the cartridge. That order matters, because the lists step around whatever is there before them.
 */
#include "practice/gen3/constants.hpp"

#include <set>
#include <stdexcept>
#include <tuple>

#include "base/format.hpp"

namespace practice::gen3 {
namespace {

// The pieces join into one string, so each needs its comma at the end, or two names would melt
// into one. Numbers follow the order of the list: a name put into the middle shifts those behind
// it, one at the end does not.
constexpr std::string_view SYSTEM_FLAGS =
    "CTRL_OBJ_DELETE, ENC_UP_ITEM, ENC_DOWN_ITEM, USE_FLASH, WEATHER_CTRL, BIKE_ROAD, ON_BIKE_ROAD, CYCLING_ROAD, KIVVET_GET, KIVDEX_GET,"
    "GAME_CLEAR, KIVNAV_GET, ALTFORM_AWAKENED, BRAILLE_DIG, BRAILLE_STRENGTH, BRAILLE_FLY, BRAILLE_ICE_GOLEM_COMPLETED, "
    "ROCK_GOLEM_PUZZLE_COMPLETED,"
    "STEEL_GOLEM_PUZZLE_COMPLETED";
constexpr std::string_view STORY_FLAGS =
    "DEFEATED_CHAMP, DEFEATED_ELITE_FOUR_1, DEFEATED_ELITE_FOUR_2, DEFEATED_ELITE_FOUR_3, DEFEATED_ELITE_FOUR_4,"
    "NURSE_UNION_ROOM_REMINDER, DONT_TRANSITION_MUSIC, NATIONAL_DEX, WORLD_MAP_HOME_TOWN, WORLD_MAP_SECOND_TOWN, WORLD_MAP_THIRD_TOWN,"
    "WORLD_MAP_PORT_TOWN, WORLD_MAP_FIRST_FOREST, VISITED_MENTORS_LAB, GOT_FAME_CHECKER, GOT_BICYCLE, LEGENDARIES_IN_CRATER_CITY,"
    "HIDE_HIDER, CAUGHT_HIDER, RUNNING_SHOES, GOT_STARTER, HIDE_TOWN_BALL, HIDE_TOWN_TREE, HIDE_TOWN_ROCK, HIDE_FALLEN_BOULDER,"
    "HIDE_CAVE_BALL, HIDE_ALTFORM, HAS_BEGUN, WEATHERCOCK_TURNS, HIDE_DEEP_BALL, FOUND_NOSE, HIDE_BUS, BUS_CAME, GOT_BELL, GOT_TIMETABLE,"
    "FOUND_DRIVER, HIDE_FISHING_DRIVER, GOT_BICYCLE_BELL, GOT_SCARF,"
    "HAD_MIST_TICKET, HAD_KITE_TICKET, HAD_BELL_TICKET, HAD_OLD_CHART, HIDE_RIVAL_AT_HOME, BEAT_RIVAL, HIDE_RIVAL_AT_LEAGUE";
// In the Kestmar family two of these, the step counter and the number of the ALTFORM_INTERACTION,
// have fixed numbers and are passed over here.
constexpr std::string_view VARIABLES =
    "MAP_SCENE_BIKE_ROAD_ROUTE, MAP_SCENE_KIVVET_LEAGUE, WEATHER_INSTITUTE_STATE, LEGEND_CITY_STATE, SKY_TOWER_STATE, SPACE_CITY_STATE,"
    "CYCLING_CHALLENGE_STATE, VARIANT_CAVE_WILD_SET, ICE_GOLEM_STEPS_1, ICE_GOLEM_STEPS_2, ICE_GOLEM_STEPS_3,"
    "HIDE_AND_SEEK_ISLAND_STEP_COUNTER, ALTFORM_INTERACTION_STEP_COUNTER, ALTFORM_INTERACTION_NUM, CONTEST_CATEGORY, MAP_SCENE_HOME_TOWN, "
    "MAP_SCENE_CRATER_CITY, MAP_SCENE_ISLANDCHAIN_VALLEY, OWN_STARTER, MAP_SCENE_TRUCK";

// Counts from 257 or 369, depending on the family. In Kestmar ISLANDS gets 296, and PORT gets 298,
// since 297 belongs to MUS_VS_TRAINER.
constexpr std::string_view MUSIC =
    "LEVEL_UP, OBTAIN_ITEM, OBTAIN_KEY_ITEM, OBTAIN_BADGE, EVOLVED, CYCLING, SURF, UNDERWATER, TITLE, INTRO, HOME_TOWN, HOUSE, ROUTE, CITY,"
    "HEALING_HOUSE, SHOP, LABORATORY, CAVE, CAUGHT, CAUGHT_INTRO, EVOLUTION, VS_WILD, VS_LEGEND, VS_ALTFORM, VS_CLONE_LEGEND,"
    "ENCOUNTER_BOY, ENCOUNTER_GIRL, ENCOUNTER_LAND_TEAM, MOUNTAIN_TOP, DESERT, DESERT_ROUTE, SPLIT_ROUTE, SPLIT_WEST, SPLIT_EAST,"
    "ABNORMAL_WEATHER, HALL_OF_FAME, CREDITS, HELP, FAIR, ISLANDS, PORT, FROST, HUSH, LEAGUE, FAIRWEATHER,"
    "VS_LEADER, VS_CHAMPION, VS_RIVAL, VICTORY_LEADER, CHAMBER, MEADOW, CRATER, COTTAGE";
// In the order of their numbers, from 1; three have numbers that doors fall back on.
constexpr std::string_view EFFECT_NAMES =
    "SELECT, SAVE, WALL_HIT, LEDGE, BANG, WARP_IN, WARP_OUT, FALL, PIN, PC_ON, PC_OFF, PC_LOGIN, ITEMFINDER, BOO, SUCCESS, FAILURE,"
    "SHOP, USE_ITEM, BALL, BALL_OPEN, BALL_THROW, BALL_TRADE, BALL_CLICK, BALL_BOUNCE_1, BALL_BOUNCE_2, BALL_BOUNCE_3, BALL_BOUNCE_4,"
    "BALL_TRAY_BALL, BALL_TRAY_ENTER, BALL_TRAY_EXIT, EXP, EFFECTIVE, SUPER_EFFECTIVE, NOT_EFFECTIVE, FAINT, FLEE, LOW_HEALTH, SHINY,"
    "MUGSHOT, BIKE_BELL, BIKE_HOP, PUDDLE, ICE_CRACK, ICE_BREAK, ICE_STAIRS, GLASS_FLUTE, SWITCH, UNLOCK, ELEVATOR, ESCALATOR, SHIP,"
    "TRUCK_MOVE, TRUCK_STOP, TRUCK_UNLOAD, TRUCK_DOOR, RAIN, RAIN_STOP, DOWNPOUR, DOWNPOUR_STOP, THUNDER, THUNDER2, THUNDERSTORM,"
    "THUNDERSTORM_STOP, NOTE_C, NOTE_D, NOTE_E, NOTE_F, NOTE_G, NOTE_A, NOTE_B, NOTE_C_HIGH, MUD_BALL, BREAKABLE_DOOR, BALLOON_RED,"
    "BALLOON_BLUE, BALLOON_YELLOW, ARENA_TIMEUP1, ARENA_TIMEUP2, ALTFORM_MOVE, DUNLOW_SHOP, FIELD_POISON, REPEL, EGG_HATCH, CARD,"
    "CLICK, WIN_OPEN, M_CUT, M_DIG, M_DIVE, M_FLY, M_TELEPORT, M_ROCK_THROW, M_HEADBUTT, M_STRENGTH, M_SWEET_SCENT, M_BUBBLE2,"
    "M_CONFUSE_RAY, M_THUNDERBOLT, M_SKETCH, M_LEER, M_MORNING_SUN, M_ENCORE, M_STAT_INCREASE, M_STAT_DECREASE, M_SCRATCH, M_REFLECT,"
    "M_RAZOR_WIND2, M_POISON_POWDER, M_METRONOME, M_HEAL_BELL, M_FLAME_WHEEL, M_SWAGGER2, M_LOCK_ON, M_HORN_ATTACK, M_BLIZZARD2";

// Metatiles of the second family that rules put down or look for.
constexpr std::string_view LABEL_NAMES =
    "General_LongGrass, General_TallGrass_TreeLeft, General_TallGrass_TreeRight, General_TallGrass_TreeUp, General_Grass_TreeLeft,"
    "General_Grass_TreeRight, General_Grass_TreeUp, Canopy_LongGrass_Root, Canopy_SecretBase_LongGrass_BottomLeft,"
    "Canopy_SecretBase_LongGrass_BottomMid, Canopy_SecretBase_LongGrass_BottomRight, Canopy_SecretBase_LongGrass_TopLeft,"
    "Canopy_SecretBase_LongGrass_TopMid, Canopy_SecretBase_LongGrass_TopRight, Cinderfoot_NormalGrass, Cinderfoot_AshGrass,"
    "Cinderfoot_LavaField, Greyash_NormalGrass, Greyash_AshGrass, Greyash_AshField, Cave_BrailleChamberEntrance_TopLeft,"
    "Cave_BrailleChamberEntrance_TopMid, Cave_BrailleChamberEntrance_TopRight, Cave_BrailleChamberEntrance_BottomLeft,"
    "Cave_BrailleChamberEntrance_BottomMid, Cave_BrailleChamberEntrance_BottomRight, SecretBase_PC, SecretBase_PC_On,"
    "SecretBase_RegisterPC, SecretBase_Ground, SecretBase_Wall_TopMid, SecretBase_SandOrnament_TopWall, SecretBase_SandOrnament_BrokenTop,"
    "SecretBase_SandOrnament_BrokenBase, SecretBase_MudBall, SecretBase_BreakableDoor_BottomOpen, SecretBase_BreakableDoor_TopOpen,"
    "SecretBase_NoteMat_C_Low, SecretBase_NoteMat_D, SecretBase_NoteMat_E, SecretBase_NoteMat_F, SecretBase_NoteMat_G,"
    "SecretBase_NoteMat_A, SecretBase_NoteMat_B, SecretBase_NoteMat_C_High";
constexpr std::string_view BALLOONS =
    "SecretBase_RedBalloon, SecretBase_BlueBalloon, SecretBase_YellowBalloon";  // three frames behind each

// The kind is the name of the table that the number goes into. Unlike in the lists above, the name
// is written out with its prefix.
struct Fixed {
  std::string_view kind, name;
  int number;
};
constexpr Fixed KESTMAR_FIXED[] = {
    {"flags", "FLAG_SYS_SAFARI_MODE", 0x800},
    {"flags", "FLAG_SYS_WHITE_FLUTE_ACTIVE", 0x803},
    {"flags", "FLAG_SYS_BLACK_FLUTE_ACTIVE", 0x804},
    {"flags", "FLAG_SYS_USE_STRENGTH", 0x805},
    {"flags", "FLAG_SYS_FLASH_ACTIVE", 0x806},
    {"flags", "FLAG_SYS_GOT_BERRY_POUCH", 0x847},
    {"flags", "FLAG_GOT_COIN_CASE", 0x243},
    {"flags", "FLAG_PENDING_DAYCARE_EGG", 0x266},
    {"flags", "FLAG_SYS_ALTFORM_AWAKENED", 0x848},
    {"vars", "VAR_ALTFORM_INTERACTION_NUM", 0x403E},
    {"vars", "VAR_ALTFORM_INTERACTION_STEP_COUNTER", 0x4026},
    {"songs", "MUS_HEAL", 256},
    {"songs", "MUS_VS_TRAINER", 297},
    {"songs", "MUS_VICTORY", 310},
    {"songs", "MUS_KIV_FLUTE", 338},
};
// A name may stand here and in a list above, as the list then passes it over. It must not stand in
// BOTH_FIXED as well, because add() throws on a second number.
constexpr Fixed DUNMERE_FIXED[] = {
    {"flags", "FLAG_SYS_SAFARI_MODE", 0x880},
    {"flags", "FLAG_SYS_USE_STRENGTH", 0x881},
    {"flags", "FLAG_PENDING_DAYCARE_EGG", 0x86},
    {"flags", "FLAG_TEMP_ICE_GOLEM_PUZZLE_STARTED", 0x1E},
    {"flags", "FLAG_TEMP_ICE_GOLEM_PUZZLE_FAILED", 0x1F},
    {"vars", "VAR_REPEL_STEP_COUNT", 0x4021},
    {"vars", "VAR_CYCLING_ROAD_RECORD_COLLISIONS", 0x4027},
    {"vars", "VAR_CYCLING_ROAD_RECORD_TIME_L", 0x4028},
    {"vars", "VAR_CYCLING_ROAD_RECORD_TIME_H", 0x4029},
    {"songs", "MUS_HEAL", 368},
    {"songs", "MUS_VS_TRAINER", 420},
    {"songs", "MUS_VICTORY", 421},
    {"songs", "MUS_KIV_FLUTE", 422},
    {"metatile_labels", "METATILE_General_Grass", 0x001},
    {"metatile_labels", "METATILE_General_TallGrass", 0x00D},
};
constexpr Fixed BOTH_FIXED[] = {
    {"songs", "MUS_DUMMY", 0}, {"songs", "MUS_NONE", 0xFFFF},  {"songs", "SE_SLIDING_DOOR", 18}, {"songs", "SE_EXIT", 238},
    {"songs", "SE_DOOR", 241}, {"vars", "VAR_FACING", 0x800C}, {"vars", "VAR_RESULT", 0x800D},   {"vars", "VAR_LAST_TALKED", 0x800F},
};

}  // namespace

// The fixed rows have to come before the calls of number(), which respects only what it finds. In
// the other order a list could take a fixed number, or a name could be added twice and throw.
Constants::Constants(bool dunmere) {
  for (const Fixed& row : BOTH_FIXED) add(row.kind, row.name, row.number);
  if (dunmere)
    for (const Fixed& row : DUNMERE_FIXED) add(row.kind, row.name, row.number);
  else
    for (const Fixed& row : KESTMAR_FIXED) add(row.kind, row.name, row.number);
  for (int i = 0; i < 8; ++i) add("flags", "FLAG_BADGE0" + std::to_string(i + 1) + "_GET", (dunmere ? 0x870 : 0x820) + i);
  // The names count in hexadecimal: 10 gives FLAG_TEMP_A with number 10 and VAR_TEMP_A with
  // 0x400A.
  for (int i = 1; i < 16; ++i) {
    add("flags", *base::format("FLAG_TEMP_%X", i), i);
    add("vars", *base::format("VAR_TEMP_%X", i), 0x4000 + i);
  }
  // Ends at 0x800B, as 0x800C, 0x800D and 0x800F have names of their own in BOTH_FIXED.
  for (int i = 0; i < 12; ++i) add("vars", *base::format("VAR_0x%X", 0x8000 + i), 0x8000 + i);
  // Movements of people in scripts; the program has these numbers built in.
  constexpr std::string_view WAYS[] = {"DOWN", "UP", "LEFT", "RIGHT"};
  // The way is added to the first number of its group, so WAYS must keep its order: WALK_LEFT is
  // 16 + 2 = 18 in Kestmar and 8 + 2 = 10 in Dunmere. These go straight into all_ and belong to no
  // kind, so find() knows them but write() leaves them out.
  for (int i = 0; i < 4; ++i)
    for (auto [name, kestmar, second] :
         {std::tuple{"FACE_", 0, 0}, {"WALK_", 16, 8}, {"HURRY_", 29, 21}, {"JUMP_", 20, 12}, {"MARCH_", 41, 33}})
      all_.emplace(name + std::string(WAYS[i]), (dunmere ? second : kestmar) + i);
  all_.emplace("PAUSE", dunmere ? 20 : 28);
  number("flags", SYSTEM_FLAGS, 0x850, "FLAG_SYS_");
  number("flags", STORY_FLAGS, 0x300, "FLAG_");
  number("vars", VARIABLES, 0x4050, "VAR_");
  number("songs", MUSIC, dunmere ? 369 : 257, "MUS_");
  number("songs", EFFECT_NAMES, 1, "SE_");
  if (!dunmere) return;
  number("metatile_labels", LABEL_NAMES, 0x200, "METATILE_");
  int at = 0x300;
  // Steps of four leave room for the frames: the balloons start at 0x300, 0x304 and 0x308.
  for (const std::string& name : split(BALLOONS)) add("metatile_labels", "METATILE_" + name, std::exchange(at, at + 4));
}

// Hands out free numbers in rising order from first. Only numbers of the same kind count as taken,
// so a flag and a song may share one.
void Constants::number(std::string_view kind, std::string_view names, int first, std::string_view prefix) {
  // Gathered once, before the loop: numbers given out below need not be added, since first only
  // climbs.
  std::set<int> taken;
  for (const auto& [name, number] : kinds_->child(kind)) taken.insert(number.whole());
  for (const std::string& name : split(names)) {
    // A name passed over uses up no number. FLAG_SYS_ALTFORM_AWAKENED is fixed in Kestmar, so
    // BRAILLE_DIG gets 0x85C there, but 0x85D in Dunmere.
    if (!find(std::string(prefix) + name).isNone()) continue;  // fixed already
    while (taken.contains(first)) ++first;
    add(kind, std::string(prefix) + name, first++);
  }
}

// Names must be unique across all kinds, since they share one map; numbers need not be. The check
// comes first, so a name that is refused changes neither the tables nor the songs.
void Constants::add(std::string_view kind, std::string_view name, const Value& number) {
  if (!all_.emplace(name, number).second) throw std::runtime_error("two numbers for " + std::string(name));
  kinds_->child(kind).set(name, number);
  if (kind == "songs") songs_.emplace(name, number.whole());
}

// An unknown name gives an empty Value instead of an error, which number() uses to ask whether a
// name is still free.
Value Constants::find(std::string_view name) const {
  auto found = all_.find(name);
  return found == all_.end() ? Value() : found->second;
}

// For callers that cannot go on without the number: throws where find() would come back empty, and
// also if the value is not a number.
int Constants::of(std::string_view name) const {
  Value found = find(name);
  if (!found.isNumber()) throw std::runtime_error("no constant called " + std::string(name));
  return found.whole();
}

void Constants::write(Cartridge& cartridge) const {
  for (const auto& [kind, names] : *kinds_)
    for (const auto& [name, number] : *names.table()) cartridge.constant(kind.text(), name.text(), number);
}

}  // namespace practice::gen3
