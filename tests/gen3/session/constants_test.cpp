// Names and numbers of the three groups of editions.
#include <gtest/gtest.h>

#include "gen3/session/bench.hpp"
#include "gen3/session/mb.hpp"

namespace gen3 {

// Gives the message of what the action throws, or "nothing" if it returns, so that a missing
// exception shows up as a plain difference of texts. Anything not derived from std::exception
// passes through.
static std::string thrownBy(const std::function<void()>& action) {
  try {
    action();
  } catch (const std::exception& e) {
    return e.what();
  }
  return "nothing";
}

TEST(Constants, AnswerByName) {
  struct Case {
    std::string_view kind, name;
    // 64 bits wide because STATUS2_TORMENT, 2147483648, is one more than a signed 32-bit number
    // can hold.
    int64_t torvane, brakken, garrith;  // −1: none
  };
  const Case cases[] = {
      {"flags", "FLAG_TEMP_1F", 31, 31, 31},
      {"flags", "FLAG_TEMP_20", -1, -1, 32},
      {"vars", "VAR_STARTER_DEZ", 0x4023, 0x4031, 0x4023},
      {"vars", "VAR_POISON_STEP_COUNTER", 0x402B, 0x4022, 0x402B},
      {"vars", "VAR_PC_BOX_TO_SEND_DEZ", 0x4036, 0x4037, -1},
      {"vars", "VAR_NATIONAL_DEX", -1, -1, 0x4046},
      {"specials", "SavePlayerParty", 40, 39, 39},
      {"specials", "CloseLink", 32, 31, 31},
      {"easy_chat", "EC_GROUP_KIVVET", 0, 21, -1},
      {"easy_chat", "EC_NUM_GROUPS", 22, 22, -1},
      {"battle", "B_TRANSITION_CLOCKWISE_WIPE", 5, 5, -1},
      {"battle", "B_TRANSITION_ANGLED_WIPES", 11, 11, -1},
      {"battle", "B_TRANSITION_FRONTIER_CIRCLES_SYMMETRIC_SPIRAL_IN_SEQ", 41, -1, -1},
      {"battle", "BATTLE_TYPE_WILD", -1, -1, 4},
      {"battle", "STATUS2_TORMENT", -1, 2147483648, 2147483648},
      {"abilities", "ABILITY_AIR_LOCK", 77, 77, 77},
      {"abilities", "ABILITY_CUTE_CHARM", 56, 56, 56},
      {"items", "ITEM_03E", 62, 62, 62},
      {"decorations", "DECOR_COUNT", -1, -1, 121},
      {"trainer_classes", "TRAINER_CLASS_CHAMPION", -1, 90, 32},
      {"region_map_sections", "METLOC_FATEFUL_ENCOUNTER", -1, -1, 255},
      {"metatile_behaviors", "MB_ICE", 0x20, 0x23, 0x20},
      {"metatile_behaviors", "MB_HOT_SPRINGS", 0x28, 0x28, 0x28},
      {"metatile_behaviors", "MB_HIDEOUT_MONITOR", -1, 0xA3, -1},
      {"event_objects", "OBJ_EVENT_GFX_YOUNGSTER", 35, 18, 35},
      {"movement", "MOVEMENT_ACTION_WALK_SLOW_DOWN", 4, 12, 4},
      {"field_effects", "FLDEFF_MOVE_PUZZLE_ROCK", 66, 67, -1},
      {"field_effects", "FLDEFF_PAL_TAG_SMALL_SPARKLE", 4111, 4111, -1},
      {"weather", "WEATHER_SANDSTORM", 8, 8, 8},
      {"weather", "WEATHER_RAIN", 3, 3, -1},
      {"script_cmds", "goto_if", 6, 6, 6},
  };
  Constants constants;
  // Two of the groups are asked through another of their editions, sollow for brakken and velmar
  // for garrith, so this also checks that editions of a group share their numbers.
  for (const Case& c : cases) {
    // A missing name becomes the −1 of the table, so a constant whose real value is −1 could not
    // be told from a missing one here.
    EXPECT_EQ(constants.of("torvane").id(c.kind, c.name).value_or(-1), c.torvane) << c.name;
    EXPECT_EQ(constants.of("sollow").id(c.kind, c.name).value_or(-1), c.brakken) << c.name;
    EXPECT_EQ(constants.of("velmar").id(c.kind, c.name).value_or(-1), c.garrith) << c.name;
  }
}

// Several constants of a kind can share a number, and the prefix picks among them: weather 7 is
// WEATHER_VOLCANIC_ASH or COORD_EVENT_WEATHER_FOG_DIAGONAL in torvane. An empty answer means that
// no name fits. Specials answer even though "ignored" begins none of their names.
TEST(Constants, AnswerByNumber) {
  struct Case {
    std::string_view kind;
    int64_t id;
    std::string_view prefix, torvane, brakken, garrith;
  };
  const Case cases[] = {
      {"flags", 32, "FLAG_", "FLAG_UNUSED_0x020", "FLAG_0x020", "FLAG_TEMP_20"},
      {"flags", 0, "", "", "", ""},
      {"specials", 0, "ignored", "HealPlayerParty", "HealPlayerParty", "ScrSpecial_HealPlayerParty"},
      {"script_cmds", 12, "", "", "returnram", "gotoram"},
      {"battle", 1, "B_OUTCOME_", "B_OUTCOME_WON", "B_OUTCOME_WON", "B_OUTCOME_WON"},
      {"battle", 11, "B_OUTCOME_", "", "", ""},
      {"battle", 13, "BATTLE_ENVIRONMENT_", "", "", ""},
      {"battle", 13, "BATTLE_TERRAIN_", "", "BATTLE_TERRAIN_INDOOR_2", ""},
      {"battle", 9, "TRAINER_BATTLE_", "TRAINER_BATTLE_PYRAMID", "TRAINER_BATTLE_EARLY_RIVAL", ""},
      {"abilities", 78, "", "", "", ""},
      {"decorations", 121, "DECOR_", "", "", ""},
      {"metatile_behaviors", 3, "", "MB_LONG_GRASS", "", "MB_LONG_GRASS"},
      {"metatile_behaviors", 240, "", "", "", ""},
      {"movement", 20, "MOVEMENT_ACTION_", "MOVEMENT_ACTION_DELAY_16", "MOVEMENT_ACTION_JUMP_2_DOWN", "MOVEMENT_ACTION_DELAY_16"},
      {"field_effects", 61, "FLDEFF_", "FLDEFF_PCTURN_ON", "FLDEFF_PCTURN_ON", "FLDEFF_SECRET_BASE_PC_TURN_ON"},
      {"weather", 0, "WEATHER_", "WEATHER_PAL_STATE_CHANGING_WEATHER", "WEATHER_PAL_STATE_CHANGING_WEATHER",
       "WEATHER_PAL_STATE_CHANGING_WEATHER"},
      {"weather", 7, "COORD_EVENT_WEATHER_", "COORD_EVENT_WEATHER_FOG_DIAGONAL", "COORD_EVENT_WEATHER_FOG_DIAGONAL",
       "COORD_EVENT_WEATHER_FOG_2"},
      {"weather", 7, "WEATHER_", "WEATHER_VOLCANIC_ASH", "WEATHER_VOLCANIC_ASH", "WEATHER_ASH"},
  };
  Constants constants;
  for (const Case& c : cases) {
    // Kind and number are printed without a space, so a failure reads "weather7".
    EXPECT_EQ(constants.of("torvane").name(c.kind, c.id, c.prefix), c.torvane) << c.kind << c.id;
    EXPECT_EQ(constants.of("brakken").name(c.kind, c.id, c.prefix), c.brakken) << c.kind << c.id;
    EXPECT_EQ(constants.of("garrith").name(c.kind, c.id, c.prefix), c.garrith) << c.kind << c.id;
  }
}

TEST(Constants, HaveCompleteTables) {
  Constants constants;
  // Follows the pointer from raw without a check, so it may only be asked for kinds that all three
  // groups have.
  auto sizes = [&](const char* kind) {
    return std::array{constants.of("torvane").raw(kind)->entries().size(), constants.of("brakken").raw(kind)->entries().size(),
                      constants.of("garrith").raw(kind)->entries().size()};
  };
  // The order is torvane, brakken, garrith. A row added to or lost from a built-in table shows up
  // here even if no other test names it.
  EXPECT_EQ(sizes("field_effects"), (std::array<size_t, 3>{79, 75, 64}));
  EXPECT_EQ(sizes("weather"), (std::array<size_t, 3>{35, 35, 34}));
  EXPECT_EQ(sizes("battle")[1], 153u);
  EXPECT_EQ(sizes("battle")[2], 135u);
  EXPECT_EQ(sizes("metatile_behaviors")[1], 112u);  // and their count
  // The first 6 is the number of the command, goto_if in AnswerByName, and the second is its size.
  EXPECT_EQ(constants.of("torvane").opcode(6)->size(), 6);
  EXPECT_EQ(constants.of("torvane").opcode(8)->constant, "SCR_OP_GOTO_STD");
  // The command exists in garrith too, but without a constant, which is an empty text and not a
  // missing command.
  EXPECT_EQ(constants.of("garrith").opcode(8)->constant, "");
  // Fits AnswerByNumber, where command 12 has no name in torvane.
  EXPECT_FALSE(constants.of("torvane").opcode(12));
}

TEST(Constants, SayWhatIsMissing) {
  Constants constants;
  // Asked for velmar, the message names garrith, the group whose table was searched.
  EXPECT_EQ(thrownBy([&] { constants.of("velmar").require("battle", "B_TRANSITION_CLOCKWISE_WIPE"); }),
            "game3 constants: garrith has no battle B_TRANSITION_CLOCKWISE_WIPE");
  EXPECT_EQ(thrownBy([&] { constants.of("tobrin"); }), "game3 constants: no tables for game tobrin");
  // An empty edition is reported as "nil", so the message does not end in a blank.
  EXPECT_EQ(thrownBy([&] { constants.of(""); }), "game3 constants: no tables for game nil");
  // An unknown kind gives null here and does not throw, so callers of raw have to check for it.
  EXPECT_EQ(constants.of("brakken").raw("shoes"), nullptr);
  // Compares addresses: both editions must share one set, not hold equal copies.
  EXPECT_EQ(&constants.of("sollow"), &constants.of("brakken"));
}

TEST(Constants, ComeFromTheCartridgeToo) {
  // Two games at once, of different groups, so that numbers leaking from one set into the other
  // would be noticed.
  tests::PracticeGame kestmar("brakken"), dunmere("torvane");
  const ConstantSet& set = dunmere.game->constantSet();
  EXPECT_EQ(set.require("flags", "FLAG_BADGE01_GET"), 0x870);
  EXPECT_EQ(set.require("vars", "VAR_STARTER_DEZ"), 0x4023);  // built-in numbers win
  EXPECT_TRUE(set.map("MAP_HOME_TOWN"));
  // Goes from the name to the number and back. The song numbers themselves are not fixed here,
  // only that both directions agree.
  EXPECT_EQ(set.name("songs", *set.song("MUS_HEAL"), "MUS_"), "MUS_HEAL");
  EXPECT_EQ(kestmar.game->constantSet().require("items", "ITEM_NONE"), 0);
  // A real cartridge of the same edition never gets the practice edition's made-up numbers.
  Constants real(&dunmere.importer.manifests(), false);
  // The same flag had the number 0x870 above. With false as the second argument it has to be
  // missing, although the importer's manifests are the same.
  EXPECT_FALSE(real.of("torvane").flag("FLAG_BADGE01_GET"));
}

TEST(MB, TranslatesIntoEachGroup) {
  Constants constants;
  // These ids belong to no group; raw turns them into the number a group uses. ICE becomes 0x23 or
  // 0x20, the same values that MB_ICE has in AnswerByName.
  const int ice = MB::strictId("ICE"), deepSand = MB::strictId("DEEP_SAND");
  EXPECT_EQ(MB::raw(constants.of("brakken"), ice), 0x23);
  EXPECT_EQ(MB::raw(constants.of("torvane"), ice), 0x20);
  EXPECT_EQ(MB::raw(constants.of("garrith"), deepSand), 6);
  EXPECT_EQ(MB::raw(constants.of("torvane"), MB::strictId("RUNNING_DISALLOWED")), 0x0A);
  // A behavior that a group lacks gives no number at all, so it cannot be mistaken for another
  // cell's.
  EXPECT_FALSE(MB::raw(constants.of("brakken"), deepSand));
  // Names are matched with their case, in capitals.
  EXPECT_FALSE(MB::id("ice"));
}

}  // namespace gen3
