/*
 * Turns constant rows into the tables a Cartridge holds: trainers, items, species, map spots,
 * trades and slot machine seats. It also fills two tables handed in by the caller, one with icons
 * and one with songs. Parties and aiMods are packed into text and taken apart only while writing,
 * so a slip in them shows up at run time and not when compiling. NEWCOMERS feeds both
 * writeStorySpecies() and addStoryIcons(), so one new row reaches both. The songs are worked out
 * from the places of storyRegions(), with a few rules that override each other.
 */
#include "practice/gen1/story_places.hpp"
#include "practice/words/words.hpp"

namespace practice::gen1 {
namespace {

// In `parties`, commas part the members of one party and a blank parts level from species: "12
// DEZ_013, 12 DEZ_015 | 34 DEZ_016, 34 DEZ_015" is two parties of two. Their order counts, since
// people on the maps choose a party by its number, so a new one belongs at the end or the numbers
// in use shift. `aiMods` is a comma list of whole numbers and may be left out.
struct Class {
  std::string_view id, name, picture;
  int baseMoney;
  std::string_view parties;  // "|" between them
  std::string_view aiMods = {};
};

// Long texts run over several literals, which the compiler joins with nothing in between, so each
// piece has to bring its own bar or blank. OPP_RAMBLER breaks after "44 " and goes on with
// "DEZ_008"; without that blank, level and species would be one word. The three parties of
// OPP_RIVAL3 share their first four members and differ only in the one at level 65: DEZ_004,
// DEZ_006 or DEZ_002.
constexpr Class CLASSES[] = {
    {"OPP_LEADER1", "HAZEL", "gardener", 99, "12 DEZ_011, 14 DEZ_012", "1"},
    {"OPP_LEADER2", "MIZZLE", "scout", 99, "18 DEZ_017, 21 DEZ_004", "1, 3"},
    {"OPP_LT_LEADER3", "WICK", "digger", 99, "21 DEZ_013, 18 DEZ_015, 24 DEZ_015", "1"},
    {"OPP_GANG", "MOLE GANG", "boss", 30,
     "13 DEZ_009, 13 DEZ_013 | 14 DEZ_013 | 20 DEZ_010 | 21 DEZ_013, 21 DEZ_009 | 17 DEZ_009, 17 DEZ_013 | 15 DEZ_009, 15 DEZ_013 |"
     "23 DEZ_010, 23 DEZ_015 | 25 DEZ_016 | 26 DEZ_013, 24 DEZ_010 | 20 DEZ_010, 20 DEZ_013 | 21 DEZ_013, 21 DEZ_010 | 22 DEZ_010 |"
     "23 DEZ_013, 23 DEZ_015 | 23 DEZ_010, 23 DEZ_013 | 24 DEZ_016 | 28 DEZ_010, 28 DEZ_013 | 29 DEZ_016, 29 DEZ_010 |"
     "30 DEZ_014 | 32 DEZ_010, 32 DEZ_016"},
    {"OPP_LEADER4", "FALLOW", "gardener", 99, "29 DEZ_012, 24 DEZ_011, 29 DEZ_006", "1, 3"},
    {"OPP_LEADER5", "CADDY", "mentor", 99, "37 DEZ_017, 39 DEZ_016, 43 DEZ_018", "1, 3"},
    {"OPP_LEADER6", "WINDROSE", "scout", 99, "38 DEZ_008, 37 DEZ_015, 43 DEZ_016", "1, 3"},
    {"OPP_LEADER7", "SIMMER", "digger", 99, "42 STARTER_FIRE, 40 DEZ_002, 47 DEZ_002", "1, 3"},
    {"OPP_ELITE1", "RIME", "gardener", 99, "52 DEZ_018, 53 SEASTEED, 54 ICE_BIRD", "1, 3"},
    {"OPP_ELITE2", "MORTAR", "digger", 99, "53 DEZ_014, 55 KICKFIGHTER, 55 PUNCHFIGHTER, 56 DEZ_014", "1, 3"},
    {"OPP_ELITE3", "DUSK", "mentor", 99, "56 DEZ_016, 56 DEZ_105, 58 DEZ_016", "1, 3"},
    {"OPP_ELITE4", "SCALE", "boss", 99, "58 DEZ_147, 60 DEZ_006, 60 RESIN_DEZ, 62 DEZ_147", "1, 3"},
    {"OPP_RIVAL3", "RIVAL", "rival1", 99,
     "61 DEZ_008, 59 DEZ_016, 61 DEZ_014, 63 DEZ_015, 65 DEZ_004 | 61 DEZ_008, 59 DEZ_016, 61 DEZ_014, 63 DEZ_015, 65 DEZ_006 |"
     "61 DEZ_008, 59 DEZ_016, 61 DEZ_014, 63 DEZ_015, 65 DEZ_002",
     "1, 3"},
    {"OPP_BLACKBELT", "BELT", "digger", 25, "37 DEZ_010, 37 DEZ_014 | 31 DEZ_013, 31 DEZ_010 | 43 DEZ_014", "1"},
    {"OPP_CHIEF", "OLD CHIEF", "boss", 99, "60 DEZ_014, 60 DEZ_010, 62 DEZ_016", "1, 3"},
    {"OPP_PEDANT", "PEDANT", "mentor", 25, "12 DEZ_013, 12 DEZ_015 | 34 DEZ_016, 34 DEZ_015 | 33 DEZ_012, 34 DEZ_016"},
    {"OPP_BERRY_BOY", "BERRY BOY", "kite_boy", 15, "9 DEZ_009, 9 DEZ_011 | 11 DEZ_011 | 14 DEZ_011, 14 DEZ_009"},
    {"OPP_RAMBLER", "RAMBLER", "scout", 25,
     "10 DEZ_007 | 15 DEZ_013, 15 DEZ_007 | 17 DEZ_007, 17 DEZ_015 | 20 DEZ_008 | 36 DEZ_008, 36 DEZ_015 | 30 DEZ_008, 30 DEZ_010 | 44 "
     "DEZ_008, 44 DEZ_014"},
    {"OPP_FLORIST", "FLORIST", "gardener", 18,
     "12 DEZ_011, 12 DEZ_011 | 16 STARTER_GRASS | 19 DEZ_017 | 22 DEZ_012, 22 STARTER_GRASS | 24 DEZ_012, 24 DEZ_011 | 25 DEZ_006 | 31 "
     "DEZ_012, 31 DEZ_006"},
    {"OPP_MINER", "MINER", "digger", 35,
     "10 DEZ_013, 10 DEZ_013 | 13 DEZ_013 | 21 DEZ_015 | 18 DEZ_013, 18 DEZ_015 | 38 DEZ_002 | 40 DEZ_002, 40 DEZ_013 | 41 DEZ_014"},
    {"OPP_ANGLER", "ANGLER", "scout", 35, "16 DEZ_017, 16 DEZ_017 | 14 DEZ_017, 14 DEZ_017 | 28 DEZ_018 | 34 DEZ_018, 34 DEZ_017"},
    {"OPP_SAILOR", "SAILOR", "scout", 30, "21 DEZ_015 | 18 DEZ_017, 18 DEZ_009 | 20 DEZ_018"},
};

struct Machine {
  std::string_view id, name, move;
};
// Only the last column decides what is taught, and the id may name a different move: TM_ROCK_SLIDE
// teaches ROCK_THROW, and TM_TRI_ATTACK and TM_HYPER_BEAM both teach HYPER_BEAM.
constexpr Machine MACHINES[] = {
    {"TM_BUBBLEBEAM", "TM11", "BUBBLEBEAM"},
    {"TM_THUNDERBOLT", "TM24", "THUNDERBOLT"},
    {"TM_MEGA_DRAIN", "TM21", "MEGA_DRAIN"},
    {"TM_TOXIC", "TM06", "TOXIC"},
    {"TM_CONFUSION", "TM46", "CONFUSION"},
    {"TM_FLAMETHROWER", "TM38", "FLAMETHROWER"},
    {"TM_ICE_BEAM", "TM13", "ICE_BEAM"},
    {"TM_PSYCHIC_M", "TM29", "PSYCHIC_M"},
    {"TM_MIMIC", "TM31", "MIMIC"},
    {"TM_ROCK_SLIDE", "TM48", "ROCK_THROW"},
    {"TM_TRI_ATTACK", "TM49", "HYPER_BEAM"},
    {"TM_HYPER_BEAM", "TM15", "HYPER_BEAM"},
    {"TM_DRAGON_RAGE", "TM23", "FLAMETHROWER"},
    {"TM_SUBSTITUTE", "TM50", "SUBSTITUTE"},
    {"TM_DOUBLE_KICK", "TM18", "DOUBLE_KICK"},
    {"TM_WING_ATTACK", "TM39", "WING_ATTACK"},
    {"TM_REST", "TM41", "REST"},
    {"TM_METRONOME", "TM35", "METRONOME"},
    {"TM_SELFDESTRUCT", "TM36", "SELFDESTRUCT"},
};

// Their moves follow from their type.
struct Newcomer {
  // The id also leads to the picture files and, through numberOf(), to the dex number, so it can't
  // be changed on its own. Several rows may share one icon. The type has to be one that TRICKS in
  // writeStorySpecies() lists.
  std::string_view id, name, icon, type, kind;
  int strength;        // of all five values
  int height, weight;  // in tenths of a metre and of a kilogram
  std::string_view text;
};
// By the units above, SLEEPER with 27 and 3870 is 2.7 m tall and weighs 387 kg. The bars in the
// texts stay in place here and are handed on to page().
constexpr Newcomer NEWCOMERS[] = {
    {"SLEEPER", "BOULDOZE", "bear", "NORMAL", "SNORE", 95, 27, 3870,
     "It lay down for a moment, before the road was built.|The road was asked to go around."},
    {"FLOPFISH", "FLOPPLE", "fish", "WATER", "FLOP", 24, 2, 14,
     "It knows one trick and is proud of it.|Please clap. It has practised all week."},
    {"SEASTEED", "FERRYFIN", "fish", "WATER", "FERRY", 85, 31, 2640,
     "It takes anyone across for nothing.|It hoots when it leaves, and when it lands."},
    {"ROOFLING", "TILEPIP", "mouse", "NORMAL", "ROOF", 55, 2, 27,
     "It sits on the roof and counts the tiles.|One is missing. It is sitting on it."},
    {"KICKFIGHTER", "CLOGGET", "walker", "FIGHTING", "CLOG", 78, 13, 372,
     "It dances on the cobbles until the street wakes up.|Then the street dances, too. What else can it do?"},
    {"PUNCHFIGHTER", "MITTENK", "walker", "FIGHTING", "MITTEN", 78, 12, 418,
     "Its mittens hang on a string, so it can't lose them.|It shakes hands before a fight. Often that is all."},
    {"HELIX_DEZ", "CURLICUE", "shell", "ROCK", "CURL", 62, 3, 52,
     "It slept in a stone and got up on the left side.|It has turned left ever since."},
    {"DOME_DEZ", "PUDDOLD", "ball", "ROCK", "PUDDING", 62, 4, 163,
     "It set hard before anybody had thought of spoons.|It still wobbles when it is happy."},
    {"RESIN_DEZ", "AMBERLY", "bird", "ROCK", "RESIN", 86, 11, 308,
     "It only stopped to smell a tree. That was long ago.|It has kept the summer in its feathers."},
    {"SPARKBALL", "FIZZBALL", "ball", "ELECTRIC", "FIZZ", 60, 3, 21, "Do not shake it.|Any good joke will do that for you."},
    {"BLASTBALL", "BANGBALL", "ball", "ELECTRIC", "BANG", 78, 9, 87,
     "It has read the note that says DO NOT SHAKE.|It thinks that is meant for others."},
    {"VOLT_BIRD", "CHANDELARK", "bird", "ELECTRIC", "CHANDELIER", 98, 19, 331,
     "When it sings, every lamp in the valley hums along.|Moths write it letters."},
    {"ICE_BIRD", "SORBETERN", "bird", "ICE", "SORBET", 98, 14, 242,
     "Winter begins wherever it comes down for tea.|It takes it cold, with a straw."},
    {"FIRE_BIRD", "CHIMNEST", "bird", "FIRE", "CHIMNEY", 98, 22, 708,
     "It nests in chimneys and lights the stove.|Nobody has ever seen it pay for coal."},
    {"LONE_DEZ", "NOBODY", "walker", "PSYCHIC_TYPE", "ALIBI", 125, 16, 3,
     "Who broke the window? Who ate the cake?|It would like people to stop saying its name."},
    {"DEZ_105", "LULLAMUM", "ghost", "GHOST", "LULLABY", 60, 12, 38,
     "It hums below the window when a child can't sleep.|Grown-ups hear nothing. They only yawn."},
    {"DEZ_063", "SPOONET", "ball", "PSYCHIC_TYPE", "SPOON", 58, 6, 19,
     "It can bend a spoon just by looking at it.|It can't bend it back. Soup takes a while."},
    {"DEZ_035", "MOONPUFF", "ball", "NORMAL", "PUFF", 55, 5, 2,
     "On clear nights it floats up to say good evening.|In the morning somebody fetches it out of a tree."},
    {"DEZ_030", "BRAMBLET", "ball", "POISON", "BRAMBLE", 60, 7, 134, "It hugs everybody.|Everybody has learned to wear gloves."},
    {"DEZ_033", "BURRBLE", "ball", "POISON", "BURR", 60, 1, 4, "It travels a lot and never buys a ticket.|Look at your socks."},
    {"DEZ_147", "DRAGLET", "fish", "DRAGON", "RIBBON", 56, 14, 8,
     "It was tied round a present once. It had a nice time.|It still likes a bow."},
    {"DEZ_123", "SNIPPER", "bug", "BUG", "SCISSOR", 88, 13, 216,
     "It trims hedges by night. By morning they are rabbits.|The rabbits complain about their ears."},
    {"DEZ_127", "TONGSON", "bug", "BUG", "TONGS", 88, 10, 187,
     "It will pass you the sugar. It will pass you the cat.|It can't stop passing things."},
    {"DEZ_137", "BUTTONE", "ball", "NORMAL", "BUTTON", 72, 1, 3,
     "Sewn on in the evening, gone by the morning.|All over the land, coats are waiting for it."},
};

}  // namespace

// Works from the inside out: slots fill a party, parties fill a list, and the finished list goes
// into the trainer's table, which is stored under the class id.
void writeStoryTrainers(Cartridge& cartridge) {
  auto trainers = table();
  for (const Class& row : CLASSES) {
    auto parties = list(), mods = list();
    for (const std::string& slots : split(row.parties, '|')) {
      auto party = list();
      for (const std::string& slot : split(slots)) {
        // A slot such as "21 DEZ_004" gives the level in parts[0] and the species in parts[1].
        // Slots are written with blanks around the commas and bars, and the code counts on split()
        // not to return those as pieces: an empty parts[0] would make std::stoi throw.
        auto parts = split(slot, ' ');
        party->append(table({{"species", parts[1]}, {"level", std::stoi(parts[0])}}));
      }
      parties->append(party);
    }
    // "1, 3" becomes the two numbers 1 and 3. A class without mods relies on split() giving no
    // pieces at all, for std::stoi throws on text without a number.
    for (const std::string& mod : split(row.aiMods)) mods->append(std::stoi(mod));
    auto trainer = table({{"id", row.id},
                          {"name", row.name},
                          {"baseMoney", row.baseMoney},
                          {"parties", parties},
                          {"pic", "assets/generated/battle/trainers/" + std::string(row.picture) + ".png"}});
    // Classes such as OPP_PEDANT get no aiMods key instead of an empty list, so a reader of the
    // table has to expect that it is absent.
    if (mods->length()) trainer->set("aiMods", mods);
    trainers->set(row.id, trainer);
  }
  cartridge.data("trainers", trainers);
}

void writeStoryItems(Cartridge& cartridge) {
  auto items = table();
  // The number of a machine lives only in its name: the item TM_TOXIC is called TM06, costs 0 and
  // teaches TOXIC.
  for (const Machine& machine : MACHINES) items->set(machine.id, table({{"name", machine.name}, {"price", 0}, {"teaches", machine.move}}));
  cartridge.data("items", items);
}

void writeStorySpecies(Cartridge& cartridge) {
  // Gives the one move besides TACKLE that a newcomer knows, by its type. A newcomer of a new type
  // needs a row here first, because the search below uses what it finds without asking whether
  // there was a match.
  static constexpr std::pair<std::string_view, std::string_view> TRICKS[] = {
      {"NORMAL", "BODY_SLAM"}, {"WATER", "WATER_GUN"}, {"FIGHTING", "DOUBLE_KICK"},   {"ROCK", "ROCK_THROW"}, {"ELECTRIC", "THUNDERSHOCK"},
      {"ICE", "ICE_BEAM"},     {"FIRE", "EMBER"},      {"PSYCHIC_TYPE", "CONFUSION"}, {"GHOST", "LICK"},      {"POISON", "TOXIC"},
      {"DRAGON", "WRAP"},      {"BUG", "LEECH_LIFE"}};
  auto rows = table();
  for (const Newcomer& row : NEWCOMERS) {
    std::string_view trick = std::find_if(std::begin(TRICKS), std::end(TRICKS), [&](auto pair) { return pair.first == row.type; })->second;
    auto stats = table();
    // One number stands for all five values, so newcomers differ in overall power but not in their
    // strong and weak sides. SLEEPER has 95 in each, and its baseExp below is twice that, 190.
    for (std::string_view stat : {"hp", "attack", "defense", "speed", "special"}) stats->set(stat, row.strength);
    // The front and back pictures share this file name, taken from the id and not from the name
    // that is shown. Each newcomer therefore has its own two pictures, while icons are shared.
    std::string picture = lower(row.id);
    // Both moves of the learnset are at level 1, so a newcomer has them from the start and learns
    // nothing by level later. Only those of type WATER can be taught SURF; for the others the tmhm
    // list is empty, and nobody here evolves.
    rows->set(
        row.id,
        table({{"dex", numberOf(row.id)},
               {"name", row.name},
               {"types", list({row.type})},
               {"baseStats", stats},
               {"catchRate", 90},
               {"baseExp", row.strength * 2},
               {"growthRate", "GROWTH_MEDIUM_FAST"},
               {"learnset", list({table({{"level", 1}, {"move", "TACKLE"}}), table({{"level", 1}, {"move", trick}})})},
               {"evolutions", list()},
               {"tmhm", row.type == "WATER" ? list({"SURF"}) : list()},
               {"dexEntry",
                table({{"height", row.height}, {"weight", row.weight}, {"kind", row.kind}, {"text", page(row.text, PageKind::Book)}})},
               {"spriteFront", "assets/generated/battle/front/" + picture + ".png"},
               {"spriteBack", "assets/generated/battle/back/" + picture + ".png"}}));
  }
  cartridge.data("kivvet", rows);
}

void addStoryIcons(Table& icons) {
  // The path comes from `icon`, not from the id, so KICKFIGHTER and PUNCHFIGHTER both show
  // walker.png.
  for (const Newcomer& row : NEWCOMERS) icons.set(row.id, table({{"image", "assets/generated/icons/" + std::string(row.icon) + ".png"}}));
}

void writeStoryField(Cartridge& cartridge) {
  // `x` and `y` place the name on the town map, while `flyX` and `flyY` are a cell on the map
  // itself. For TOWN8_CITY that cell is (4,8), just below the door of TOWN8_KIVCENTER at (4,7), so
  // when that door moves, this cell has to follow.
  struct Spot {
    std::string_view map, name;
    int x, y, flyX, flyY;
  };
  static constexpr Spot SPOTS[] = {
      {"TOWN3_CITY", "ACORN CROSS", 8, 3, 24, 18}, {"ROUTE_3", "ROUTE 3", 10, 3, 0, 0},
      {"MT_CRAG_1F", "MT CRAG", 12, 3, 0, 0},      {"ROUTE_4", "ROUTE 4", 13, 3, 0, 0},
      {"TOWN4_CITY", "WETBRIDGE", 15, 4, 4, 12},   {"ROUTE_24", "ROUTE 24", 15, 2, 0, 0},
      {"ROUTE_25", "ROUTE 25", 17, 2, 0, 0},       {"ROUTE_5", "ROUTE 5", 15, 5, 0, 0},
      {"ROUTE_6", "ROUTE 6", 15, 8, 0, 0},         {"TOWN5_CITY", "LANTERN QUAY", 15, 10, 4, 8},
      {"ROUTE_10", "ROUTE 10", 18, 4, 0, 0},       {"TOWN6_CITY", "LULLABY HILL", 18, 6, 10, 12},
      {"ROUTE_8", "ROUTE 8", 17, 7, 0, 0},         {"ROUTE_7", "ROUTE 7", 13, 7, 0, 0},
      {"TOWN7_CITY", "CLOVERTON", 11, 7, 4, 16},   {"TOWN9_CITY", "MIDDLEMOST", 15, 7, 4, 16},
      {"ROUTE_11", "ROUTE 11", 17, 10, 0, 0},      {"ROUTE_12", "ROUTE 12", 18, 9, 0, 0},
      {"ROUTE_15", "ROUTE 15", 16, 13, 0, 0},      {"ROUTE_16", "ROUTE 16", 9, 7, 0, 0},
      {"ROUTE_18", "ROUTE 18", 9, 12, 0, 0},       {"TOWN8_CITY", "MEADOWMERE", 13, 13, 4, 8},
      {"ROUTE_20", "ROUTE 20", 10, 16, 0, 0},      {"TOWN10_ISLAND", "KETTLE ISLE", 8, 16, 6, 13},
      {"ROUTE_23", "ROUTE 23", 5, 6, 0, 0},        {"SUMMIT_PLATEAU", "THE SUMMIT", 5, 3, 14, 6},
  };
  for (const Spot& spot : SPOTS) {
    auto row = table({{"name", spot.name}, {"x", spot.x}, {"y", spot.y}});
    // A flyX of 0 means that nobody can fly there, as for ROUTE_3, and the key is left out. Column
    // 0 can therefore never be a landing cell.
    if (spot.flyX) row->set("fly", table({{"x", spot.flyX}, {"y", spot.flyY}}));
    // Each spot is stored by a call of its own, with the map id as the last part of the path, so
    // the rows go in one by one beside each other. The id is made a std::string first because a
    // string_view can't be added to a literal with +.
    cartridge.data("field", row, "townMap.locations." + std::string(spot.map));
  }
  struct Trade {
    std::string_view give, get, name;
  };
  static constexpr Trade TRADES[] = {{"DEZ_009", "DEZ_017", "SIPPY"}, {"DEZ_011", "DEZ_015", "GLIM"},   {"DEZ_007", "DEZ_013", "PEBBLE"},
                                     {"DEZ_010", "DEZ_016", "PEGGY"}, {"DEZ_013", "DEZ_018", "DOILY"},  {"DEZ_015", "DEZ_012", "PATCH"},
                                     {"DEZ_017", "DEZ_008", "STAMP"}, {"DEZ_012", "DEZ_014", "BELFRY"}, {"DEZ_008", "DEZ_010", "LACES"},
                                     {"DEZ_009", "DEZ_011", "REEL"}};
  auto trades = list();
  // The length is read before the new row is appended, so `dialogset` goes 1, 2, 3, 1 and so on,
  // and a trade put in the middle shifts it for all that follow. The flag names both sides because
  // one side isn't enough: DEZ_009 is given in the first trade and in the last.
  for (const Trade& trade : TRADES)
    trades->append(table({{"give", trade.give},
                          {"get", trade.get},
                          {"dialogset", int(trades->length()) % 3 + 1},
                          {"nickname", trade.name},
                          {"flag", "EVENT_TRADED_" + std::string(trade.give) + "_FOR_" + std::string(trade.get)}}));
  cartridge.data("field", trades, "trades");

  struct Row {
    int x, y, length;
  };
  // Inside this function the name hides the list of teaching machines above; these are columns of
  // seats. Each starts at its cell and runs down: {2, 7, 4} gives (2,7), (2,8), (2,9) and (2,10).
  // All six end in row 10, and together they make 22 seats.
  static constexpr Row MACHINES[] = {{2, 7, 4}, {5, 7, 4}, {8, 8, 3}, {11, 8, 3}, {14, 7, 4}, {17, 7, 4}};
  auto seats = list();
  for (const Row& row : MACHINES)
    for (int i = 0; i < row.length; ++i) seats->append(table({{"x", row.x}, {"y", row.y + i}}));
  // The seats are stored for GAME_CORNER alone and are plain cells, so they have to be changed by
  // hand when the machines on that map move.
  cartridge.data("field", seats, "slotMachines.GAME_CORNER");
}

void addStorySongs(Table& mapSongs) {
  // The second rule for a song: a tileset listed here beats the choice by id. Outdoor tilesets
  // aren't listed, so towns and routes keep what their id gave them.
  static constexpr std::pair<std::string_view, std::string_view> BY_TILE_SET[] = {
      {"CENTRE", "Music_HealingHouse"},  {"SHOP", "Music_Mart"},   {"GYMS", "Music_Gym"},     {"CAVES", "Music_Dungeon1"},
      {"HALLS", "Music_House2"},         {"HOMES", "Music_House"}, {"DOCK", "Music_Cities2"}, {"MANSION", "Music_Dungeon1"},
      {"LEAGUE_ROAD", "Music_Dungeon1"}, {"LEAGUE", "Music_Gym"},  {"LEAGUE_3", "Music_Gym"}, {"LEAGUE_4", "Music_Gym"}};
  // The last rule, for single maps that should sound unlike others of their kind. It beats the
  // other two, so SAFARI_ZONE_CENTER gets Music_Safari and not the song for towns.
  static constexpr std::pair<std::string_view, std::string_view> BY_PLACE[] = {
      {"TOWN5_CITY", "Music_Cities2"},        {"TOWN7_CITY", "Music_Cities2"},         {"TOWN9_CITY", "Music_Cities2"},
      {"SAFARI_ZONE_CENTER", "Music_Safari"}, {"CHAMPIONS_ROOM", "Music_FinalBattle"}, {"HALL_OF_FAME", "Music_HallOfFame"}};
  for (const Region& region : storyRegions())
    for (const Place& place : region.places) {
      // The weakest rule goes first, and each later match overwrites it, so the order of these
      // three steps is what makes the special cases win. ROUTE_16_GATE_1F starts with
      // Music_Routes3 for its id and ends with Music_House for its tileset HOMES. An id that fits
      // nothing at all keeps Music_Cities1, so each place gets some song.
      std::string_view song = place.id.starts_with("ROUTE") ? "Music_Routes3" : "Music_Cities1";
      for (auto [tileset, label] : BY_TILE_SET)
        if (place.tileset == tileset) song = label;
      for (auto [id, label] : BY_PLACE)
        if (place.id == id) song = label;
      mapSongs.insert(place.id, song);
    }
}

}  // namespace practice::gen1
