// Tables that go with the maps: wild creatures, shops, the phone.
#include "practice/gen2/tables.hpp"
#include "practice/words/words.hpp"

namespace practice::gen2 {
namespace {

// "7 3": species and level.
Value slots(std::string_view text) {
  // Entries are parted by commas, species and level by a space. Their order is kept and repeats
  // are allowed: the morning in LANE has species 7 at level 3 and again at level 4.
  auto rows = list();
  for (const std::string& slot : split(text)) {
    auto words = split(slot, ' ');
    // The number goes through creatureInfo, so a wild creature needs an entry there. The level is
    // taken as it stands.
    rows->append(table({{"species", speciesId(creatureInfo(std::stoi(words[0])).number)}, {"level", std::stoi(words[1])}}));
  }
  return rows;
}

// The wild creatures in the grass of one map, with a list for each time of day.
struct Grass {
  std::string_view map;
  // Holds for morning and day; encounters adds 10 for the night.
  int rate;
  // The number of entries is not counted when the text is read, so whoever edits one has to keep
  // it at seven.
  std::string_view morning, day, night;  // seven each
};
constexpr Grass GRASS[] = {
    {"LANE", 25, "7 3, 55 3, 11 3, 7 4, 83 4, 58 4, 35 5", "7 3, 9 3, 72 3, 11 4, 83 4, 29 4, 32 4",
     "55 3, 62 3, 16 4, 9 3, 62 4, 57 8, 104 5"},
    {"PARK", 40, "11 12, 67 12, 12 14, 123 13, 127 13, 33 12, 70 13", "11 12, 33 12, 123 13, 127 13, 12 14, 70 13, 90 15",
     "62 12, 67 12, 12 14, 16 13, 64 15, 33 12, 213 20"},
    {"DEN", 15, "13 10, 66 10, 13 11, 161 11, 66 12, 60 12, 170 16", "13 10, 66 10, 13 11, 161 11, 66 12, 60 12, 170 16",
     "13 10, 62 10, 16 11, 161 11, 66 12, 60 12, 170 16"},
    {"R1_PORT", 25, "7 20, 9 20, 22 20, 8 22, 19 24, 30 20, 25 22", "7 20, 9 20, 22 20, 8 22, 19 24, 30 20, 25 22",
     "16 20, 62 20, 64 24, 105 22, 202 24, 63 20, 31 22"},
};

// Gathers the ways to meet a wild creature into one table: grass, water, fishing and trees. Maps
// are the keys for grass, water and trees, while fish are kept in named groups.
Value encounters() {
  auto grass = table(), water = table(), rods = table(), fish = table(), swarm = table(), trees = table();
  // Nights are busier by 10: LANE has 25 by day and 35 at night, PARK 40 and 50.
  for (const Grass& row : GRASS)
    grass->set(row.map, table({{"rates", table({{"MORN", row.rate}, {"DAY", row.rate}, {"NITE", row.rate + 10}})},
                               {"slots", table({{"MORN", slots(row.morning)}, {"DAY", slots(row.day)}, {"NITE", slots(row.night)}})}}));
  // The first pair spells out its type and the braces after it take theirs from it. Without that
  // the compiler could not tell what the list holds.
  for (auto [map, living] : {std::pair<std::string_view, std::string_view>{"YARD", "17 8, 74 9, 65 12"},
                             {"LANE", "17 8, 20 8, 74 10"},
                             {"PARK", "17 12, 74 13, 18 16"},
                             {"DEN", "65 14, 77 15, 18 18"},
                             {"R1_PORT", "20 20, 17 20, 21 26"}})
    water->set(map, table({{"rate", 20}, {"slots", slots(living)}}));
  // One entry of a rod or a tree, made from a chance, a species number and a level.
  auto row = [](int chance, int species, int level) {
    return table({{"chance", chance}, {"species", speciesId(species)}, {"level", level}});
  };
  // Builds the three rods of a group from two species. Species 20 comes first for the old and the
  // good rod in whatever group, and the rare one bites at the super rod alone.
  auto group = [&](int common, int rare) {
    // Made apart from the others because it carries one more field. Its timeGroup 1 is the key
    // that is set in swarm below.
    auto timed = row(256, rare, 22);
    timed->set("timeGroup", 1);
    // The chances rise within a rod, as in 180 and 220. They are not shares that add up to a
    // whole, unlike those of the trees below.
    return table({{"old", list({row(180, 20, 8), row(220, common, 8)})},
                  {"good", list({row(128, 20, 14), row(230, common, 16)})},
                  {"super", list({row(100, common, 22), timed})}});
  };
  fish->set("FISHGROUP_POND", group(17, 18));
  fish->set("FISHGROUP_SWARMFISH_1", group(74, 65));
  // The species that swarms stands in both places, so 65 fills every entry that does not belong to
  // species 20.
  fish->set("FISHGROUP_SWARMFISH_1_SWARM", group(65, 65));
  fish->set("FISHGROUP_SWARMFISH_2", group(17, 77));
  fish->set("FISHGROUP_SWARMFISH_2_SWARM", group(77, 77));
  // Holds the fish that depend on the time of day and goes out as "timeFishGroups". The swarms
  // themselves are the _SWARM groups above.
  swarm->set(1, table({{"day", table({{"species", "DEZ_018"}, {"level", 22}})}, {"nite", table({{"species", "DEZ_077"}, {"level", 22}})}}));
  // Ties maps to sets by name, so these names have to be the same as the keys of sets below.
  for (auto [map, set] : {std::pair{"YARD", "TREEMON_SET_CITY"}, {"LANE", "TREEMON_SET_LANE"}, {"PARK", "TREEMON_SET_PARK"}})
    trees->set(map, set);
  // Two lists for a tree, each with chances that add up to 100: 50 + 35 + 15 and 60 + 40. Species
  // 11 is in the common list of every set, whatever the arguments.
  auto falls = [&](int common, int rare) {
    return table({{"common", list({row(50, common, 8), row(35, 11, 8), row(15, rare, 9)})},
                  {"rare", list({row(60, rare, 10), row(40, common, 9)})}});
  };
  auto sets = table({{"TREEMON_SET_CITY", falls(7, 9)}, {"TREEMON_SET_LANE", falls(55, 58)}, {"TREEMON_SET_PARK", falls(12, 123)}});
  // Which creatures are asleep when they fall, by time of day. The ids are written out here, not
  // made by speciesId.
  auto asleep =
      table({{"MORN", list({"DEZ_057"})}, {"DAY", list({"DEZ_055", "DEZ_057"})}, {"NITE", list({"DEZ_011", "DEZ_012", "DEZ_007"})}});
  return table({{"grass", grass},
                {"water", water},
                {"fishGroups", fish},
                {"timeFishGroups", swarm},
                {"trees", trees},
                {"treeSets", sets},
                {"treeMonsAsleep", asleep}});
}

// In the order of their numbers; the numbers in between are unused.
constexpr std::pair<int, std::pair<std::string_view, std::string_view>> LANDMARKS[] = {{1, {"LANDMARK_TICKHAVEN", "TICKHAVEN"}},
                                                                                       {2, {"LANDMARK_HALL", "COG HALL"}},
                                                                                       {3, {"LANDMARK_LANE", "LANE"}},
                                                                                       {4, {"LANDMARK_DEN", "THE DEN"}},
                                                                                       {19, {"LANDMARK_CONTEST_PARK", "CLOVER PARK"}},
                                                                                       {46, {"LANDMARK_R1_PORT", "NOOKTON QUAY"}},
                                                                                       {87, {"LANDMARK_LEAGUE_ROAD", "CLOCK TOWER"}},
                                                                                       {94, {"LANDMARK_FAST_SHIP", "ROWING BOAT"}}};

// Writes the named places with their spots on the map, and a list of ids in which the position of
// each id is its number.
void writeLandmarks(Cartridge& cartridge) {
  // Goes with LANDMARKS by position, not by number: the fifth spot, 80 and 88, belongs to the
  // fifth entry, which has number 19. A new landmark needs a spot at the same place in this list.
  static constexpr std::pair<int, int> SPOTS[] = {{40, 80}, {48, 72}, {64, 80}, {72, 64}, {80, 88}, {112, 96}, {80, 56}, {96, 104}};
  auto rows = table(), order = list();
  // Runs through the unused numbers too, for a gap in the list would shift the ids after it. 94 is
  // the last number in LANDMARKS, so a higher one needs a higher bound.
  for (int n = 0, next = 0; n <= 94; ++n) {
    // Just the entry at next is compared, which is why LANDMARKS has to be in rising order. An
    // entry out of order would not be met, and those after it would wait behind it. The first test
    // stops reading beyond the table once its entries are used up.
    bool named = next < int(std::size(LANDMARKS)) && LANDMARKS[next].first == n;
    std::string id = named ? std::string(LANDMARKS[next].second.first) : "LANDMARK_" + std::to_string(n);
    order->append(id);
    // Unused numbers have their id in the order by now, LANDMARK_5 for instance, but get no row.
    if (!named) continue;
    rows->set(std::string_view(id),
              table({{"index", n}, {"name", LANDMARKS[next].second.second}, {"x", SPOTS[next].first}, {"y", SPOTS[next].second}}));
    ++next;
  }
  cartridge.data("landmarks", table({{"landmarks", rows}, {"image", "assets/generated/region_map.png"}}));
  // writeConstants hands over a table under "constants" as well. The keys of the two differ and
  // have to stay different.
  cartridge.value("constants", table({{"landmarkOrder", order}}));
}

// Writes the creatures with special habits: who flees and how readily, who roams, and along which
// maps.
void writeConstants(Cartridge& cartridge) {
  // Turns numbers parted by commas into a list of species ids, by way of creatureInfo as in slots.
  auto species = [](std::string_view numbers) {
    auto rows = list();
    for (const std::string& number : split(numbers)) rows->append(speciesId(creatureInfo(std::stoi(number)).number));
    return rows;
  };
  // The level is the same for each roamer; just the species and the map where it begins differ.
  auto roamer = [](int number, std::string_view map) { return table({{"species", speciesId(number)}, {"level", 28}, {"map", map}}); };
  // The three that always flee are the three that roam. In roamRoutes each map that is named as a
  // goal also has an entry of its own, so no route ends on a map without a way on. A new map has
  // to keep to that.
  cartridge.value(
      "constants",
      table({{"berryJuiceSpecies", "DEZ_066"},
             {"flee", table({{"always", species("211, 212, 213")}, {"often", species("63, 35")}, {"sometimes", species("72, 31, 7, 16")}})},
             {"roamers", list({roamer(211, "LANE"), roamer(212, "PARK"), roamer(213, "LANE")})},
             {"roamRoutes", table({{"LANE", list({"PARK", "YARD"})}, {"PARK", list({"LANE"})}, {"YARD", list({"LANE"})}})}}));
}

// Collects what belongs to people and rooms rather than to wild creatures, and stores it as one
// table, "events".
void writeEvents(Cartridge& cartridge) {
  // The values under dvs and the trainer's name and number are fixed here, so further trades would
  // share them. Just the two species, the nickname and the item vary.
  auto trade = [](int give, int get, std::string_view name, std::string_view item) {
    return table({{"give", speciesId(give)},
                  {"get", speciesId(get)},
                  {"nickname", name},
                  {"item", item},
                  {"dvs", table({{"attack", 9}, {"defense", 6}, {"speed", 6}, {"special", 6}})},
                  {"ot", "MILLIE"},
                  {"otId", 20331}});
  };
  // The keys stand for the contacts, and the scripts are given by name. The second contact also
  // has hours and a callScript, which the first does without.
  auto phone = table(
      {{"MOM", table({{"name", "MOM"}, {"map", "HOUSE"}, {"script", "house.mom_call"}})},
       {"BOY",
        table(
            {{"name", "PIP"}, {"map", "LANE"}, {"hours", list({9, 18})}, {"script", "lane.boy_call"}, {"callScript", "lane.boy_rings"}})}});
  auto floors =
      table({{"tower",
              list({table({{"label", "TOP"}, {"map", "TOP"}, {"warp", 1}}), table({{"label", "HALL"}, {"map", "HALL"}, {"warp", 1}})})}});
  // The sprite is stated apart from the key and the name and need not resemble them: CLOCK uses
  // KIVDEX.
  auto decorations = table({{"DOLL", table({{"kind", "doll"}, {"name", "RAG BEAR"}, {"sprite", "BEAR"}})},
                            {"CLOCK", table({{"kind", "ornament"}, {"name", "MANTEL CLOCK"}, {"sprite", "KIVDEX"}})}});
  // The text is laid out by page with its default kind, not as a Book page like the descriptions
  // in the kivdex.
  auto station = [](std::string_view name, int dial, std::string_view song, std::string_view text) {
    return table({{"name", name}, {"dial", dial}, {"song", song}, {"text", page(text)}});
  };
  auto radio = table({{"TIME", station("SPEAKING CLOCK", 10, "Music_KivCenter", "At the third stroke it will be... Please hold.")},
                      {"HARBOUR", station("HARBOUR NEWS", 32, "Music_Surf", "Fog, then fish. Later on, chips.")},
                      {"DANCE", station("FIVE O'CLOCK TEA", 56, "Music_Contest", "")}});
  auto fruits = table();
  // Pairs each fruit with one ball. As with the water above, the first pair sets the type for the
  // braces that follow.
  for (auto [fruit, ball] : {std::pair{"BERRY", "LEVEL_BALL"},
                             {"GREAT_BERRY", "HEAVY_BALL"},
                             {"PSNCUREBERRY", "LURE_BALL"},
                             {"PRZCUREBERRY", "FAST_BALL"},
                             {"MINT_BERRY", "MOON_BALL"},
                             {"MIRACLEBERRY", "LOVE_BALL"},
                             {"BITTER_BERRY", "FRIEND_BALL"}})
    fruits->set(fruit, ball);
  cartridge.data("events", table({{"phone", phone},
                                  {"trades", list({trade(9, 13, "PEBBLE", "HARD_STONE")})},
                                  {"floors", floors},
                                  {"decorations", decorations},
                                  {"radio", radio},
                                  {"fruits", fruits}}));
}

// Writes what each shop sells, under the name of the shop.
void writeShops(Cartridge& cartridge) {
  // Keeps the order of the text. The names go out as they are written, without a lookup, so they
  // have to be spelt exactly like the item ids.
  auto shelf = [](std::string_view items) {
    auto rows = list();
    for (const std::string& item : split(items)) rows->append(item);
    return rows;
  };
  cartridge.data(
      "marts",
      table(
          {{"TICKHAVEN", shelf("KIV_BALL, GREAT_BALL, POTION, SUPER_POTION, ANTIDOTE, PARLYZ_HEAL, AWAKENING, BURN_HEAL, ICE_HEAL, REVIVE, "
                               "ETHER, REPEL, ESCAPE_ROPE, X_ATTACK, PLAIN_MAIL")},
           {"HAWKER", shelf("FIRE_STONE, WATER_STONE, MOON_STONE, DRUMSTICKS, EVERSTONE, QUICK_CLAW, LEFTOVERS, RARE_CANDY, HP_UP, "
                            "ULTRA_BALL, GRANDFATHER_BOX")}}));
}

}  // namespace

// Writes the start of the game and the badges, then calls the writers above for the rest.
void writeField(Cartridge& cartridge) {
  auto badges = table();
  static constexpr std::string_view COGS[] = {"HARBOUR COG", "STITCH COG", "BISCUIT COG", "NIGHT COG",
                                              "SOUP COG",    "HILL COG",   "POND COG",    "SASH COG"};
  static constexpr std::string_view PINS[] = {"ACORN PIN",  "PUDDLE PIN",  "LANTERN PIN", "CLOVER PIN",
                                              "TEAPOT PIN", "COMPASS PIN", "KETTLE PIN",  "SPADE PIN"};
  // Badge ids count from 1 and the arrays from 0: HARBOUR COG is R2_BADGE_1 and ACORN PIN is
  // R1_BADGE_1. Both arrays need eight names.
  for (int i = 0; i < 8; ++i) {
    badges->set(Value("R2_BADGE_" + std::to_string(i + 1)), COGS[i]);
    badges->set(Value("R1_BADGE_" + std::to_string(i + 1)), PINS[i]);
  }
  // Goes into the start as lastHeal, so there is a place of healing on record before the player
  // has visited one.
  auto bed = table({{"map", "YARD"}, {"x", 5}, {"y", 6}});
  cartridge.data("field", table({{"start", table({{"map", "ROOM"}, {"x", 3}, {"y", 6}, {"facing", "down"}, {"lastHeal", bed}})},
                                 {"presetNames", table({{"boy", list({"WREN", "TOBY", "FINN"})}, {"girl", list({"ALMA", "WREN", "IVY"})}})},
                                 {"badges", badges}}));
  cartridge.data("encounters", encounters());
  writeLandmarks(cartridge);
  writeConstants(cartridge);
  writeEvents(cartridge);
  writeShops(cartridge);
}

}  // namespace practice::gen2
