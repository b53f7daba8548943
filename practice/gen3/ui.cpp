// The pictures of screens: frames, backdrops, plates and small signs. Plain so far, but of the right size.
#include <cmath>

#include "practice/brush.hpp"
#include "practice/gen3/emblems.hpp"
#include "practice/gen3/gossip.hpp"
#include "practice/gen3/icons.hpp"
#include "practice/gen3/letters.hpp"
#include "practice/gen3/page_backgrounds.hpp"
#include "practice/gen3/pictures.hpp"
#include "practice/gen3/script_text.hpp"
#include "practice/gen3/tables.hpp"

namespace practice::gen3 {
namespace {

// A picture's colours: three dyes of four shades.
std::vector<uint16_t> dyes(std::string_view names) {
  // Place 0 is kept for pixels with nothing drawn on them, so the first dye starts at place 1.
  // Each letter adds its shades in order, and flat counts on there being four: dyes("brg") gives
  // 13 places, 0 to 12.
  std::vector<uint16_t> made = {0};
  for (char name : names)
    for (uint16_t colour : dye(name)) made.push_back(colour);
  return made;
}
// The place of a shade in what dyes returns: flat(0, 0) is 1 and flat(2, 3) is 12, the last of
// three dyes. It is never 0 for a real dye, so a drawn pixel can't turn clear by accident.
constexpr uint8_t flat(int dye, int shade) { return uint8_t(1 + dye * 4 + shade); }

// Copies letters from a sheet of 8 by 8 cells, sixteen in a row, with the letter's code as the
// place: 'A' is 65, so column 1, row 4, pixel (8, 32). Every pixel becomes a square of the given
// size. Only set pixels are drawn, so what is behind the text stays.
void print(Picture& picture, int x, int y, std::string_view text, uint8_t colour, int size = 1) {
  // The sheet is made at the first call and kept for all later ones.
  static const Picture sheet = letters();
  for (char letter : text) {
    for (int j = 0; j < 8 * size; ++j)
      for (int i = 0; i < 8 * size; ++i)
        if (sheet.at(letter % 16 * 8 + i / size, letter / 16 * 8 + j / size)) picture.set(x + i, y + j, colour);
    // A step is 7, one less than a cell, so neighbouring cells share a column. That works because
    // empty pixels of the next letter don't wipe out the last one.
    x += 7 * size;
  }
}

// Nine tiles: a corner, turned, and what lies between. The kind gives the lines, the colours go round.
Picture boxFrame(int kinds) {
  // The frames stand below each other, 24 pixels apart. With 20 kinds the last is 19, which is dye
  // 1 and style 6, so there are seven styles, the last of them in two colours only.
  constexpr int EDGE = 24;
  Picture made(EDGE, EDGE * kinds);
  for (int kind = 0; kind < kinds; ++kind) {
    const int dye = kind % 3, style = kind / 3;
    for (int y = 0; y < EDGE; ++y) {
      for (int x = 0; x < EDGE; ++x) {
        // Steps to the nearest edge: 0 on the rim, which stays clear, and 11 in the middle.
        int in = std::min({x, y, EDGE - 1 - x, EDGE - 1 - y});
        // Odd styles get round corners. Six pixels at each corner pass the test, but five lie on
        // the clear rim anyway, so only the one at (1, 1) and its three mirror images are really
        // taken away.
        bool corner = std::min(x, EDGE - 1 - x) + std::min(y, EDGE - 1 - y) < 3 && style % 2;
        // Styles 0 and 1 have one line, 2 and 3 a second one further in, and from 4 on the inner
        // line is two pixels thick. Style 6 also breaks its outer line at each third pixel.
        bool line = in == 1 || (style > 1 && in == 4) || (style > 3 && in == 3), dots = style == 6 && in == 1 && (x + y) % 3 == 0;
        // Lines take shade 3. What lies between them and the rim takes 1, as do the gaps of the
        // broken line, and the inside from step 4 on takes 0.
        if (in > 0 && !corner) made.set(x, kind * EDGE + y, flat(dye, line && !dots ? 3 : in < 4 ? 1 : 0));
      }
    }
  }
  return made;
}

void writeChrome(Cartridge& cartridge) {
  Folder chrome(cartridge, "chrome");
  chrome.add("frames", boxFrame(20), 24, dyes("brg"));
  // One kind means kind 0, which uses the first dye alone. So this frame and the sign's have the
  // same shape, and only the letters "s" and "w" set them apart.
  chrome.add("dialogue", boxFrame(1), 24, dyes("srg"));
  chrome.add("sign", boxFrame(1), 24, dyes("wrg"));
  Picture cursor(8, 16);
  // A triangle that points right: the rows are 1, 2, 3, 4, 5, 4, 3, 2 and 1 pixels wide, from
  // column 1 and row 3 on.
  for (int y = 0; y < 9; ++y)
    for (int x = 0; x <= (y < 5 ? y : 8 - y); ++x) cursor.set(x + 1, y + 3, flat(0, 3));
  chrome.add("cursor", cursor, 16, dyes("srg"));
  chrome.finish();
}

// Draws an icon of 12 by 12 at double size into the 24 rows from top on. Shade 0 is a real colour
// here, so empty pixels are marked with 255 and skipped when the rest is copied.
void icon(Picture& sheet, int top, const Icon& icon) {
  constexpr uint8_t CLEAR = 255;
  Picture small(12, 12, CLEAR);
  stamp(small, 0, 0, icon.rows);
  const Picture large = doubled(small);
  for (int y = 0; y < large.height; ++y)
    for (int x = 0; x < large.width; ++x)
      if (uint8_t shade = large.at(x, y); shade != CLEAR) sheet.set(x, top + y, flat(icon.dye, shade));
}

void writeCommon(Cartridge& cartridge, bool dunmere) {
  constexpr std::string_view TYPES[] = {"PLAIN", "SCUFF", "AIR",   "SOUR", "EARTH", "STONE", "BUG",   "GHOST",  "TIN",
                                        "???",   "FIRE",  "WATER", "LEAF", "SPARK", "MIND",  "FROST", "DRAGON", "MISCH."};
  constexpr std::string_view AILMENTS[] = {"PSN", "PAR", "SLP", "FRZ", "BRN", "KVR", "OFF"};
  Folder common(cartridge, "common");
  common.add("backs", backdrops(), SCREEN_HEIGHT, pastels());
  // The heights hold the counts: 18 types, 7 ailments, 8 badges, 5 pockets. A further type needs a
  // name, a letter in TYPE_DYES at the same place, a taller sheet and a longer loop.
  Picture types(32, 12 * 18), status(24, 8 * 7), badges(16, 16 * 8), pockets(24, 24 * 5), players(SIDE, SIDE * 2);
  constexpr std::string_view TYPE_DYES = "wrbvesgvssrbgyvnvs", HUES = "wrbvesgyn";
  // Place 0 is clear and 1 is white, so the plates' colours start at 2, in the order of HUES.
  std::vector<uint16_t> hues = {0, 0x7FFF};
  for (char hue : HUES) hues.push_back(dye(hue)[2]);
  for (int i = 0; i < 18; ++i) {
    // SOUR is type 3, its letter is "v", which is at 3 in HUES, so its plate has colour 5. Each
    // letter of TYPE_DYES has to be in HUES: for one that isn't, find gives npos, and adding 2
    // wraps round to 1, the white.
    fill(types, 0, i * 12, 32, 12, uint8_t(2 + HUES.find(TYPE_DYES[size_t(i)])));
    // The four corner pixels are made clear again, which rounds the plate. This has to come after
    // the fill.
    for (int x : {0, 31}) {
      types.set(x, i * 12, 0);
      types.set(x, i * 12 + 11, 0);
    }
    printSmall(types, 16, i * 12 + 2, TYPES[i], 1);
  }
  for (int i = 0; i < 7; ++i) {
    // Two overlapping boxes make a plate with round corners: the first is full height but
    // narrower, the second a pixel wider on both sides but without the top and bottom rows. The
    // colours 2 to 8 follow the order of AILMENTS in the palette given below.
    fill(status, 2, i * 8, 20, 8, uint8_t(2 + i));
    fill(status, 1, i * 8 + 1, 22, 6, uint8_t(2 + i));
    printTiny(status, 12, i * 8 + 2, AILMENTS[i], 1);
  }
  // Feathers for the weathercock, tickets for the bus.
  constexpr std::string_view FEATHER = R"(
            ##
          ##.#
        ##.-.#
      ##.-.-+#
     #.-.--+#
    #.-.--++#
   #.-.--+##
   #-.--++#
  #-.-++##
  #.++##
  #####
 #+#
 ##
##)",
                             TICKET = R"(


 ##############
 #....#.......#
 #....#.-----.#
 ##...#.......#
  #...#.---.-.#
  #...#.......#
 ##...#.-----.#
 #....#.......#
 #....#.------#
 ##############)";
  // All eight badges share one drawing. Only the dye changes, in turns of three, so the last one,
  // 7, has dye 1.
  for (int i = 0; i < 8; ++i) {
    Picture badge(16, 16, 255);
    stamp(badge, 0, 0, dunmere ? FEATHER : TICKET);
    for (int p = 0; p < 256; ++p)
      if (uint8_t shade = badge.at(p % 16, p / 16); shade != 255) badges.set(p % 16, i * 16 + p / 16, flat(i % 3, shade));
  }
  constexpr IconName POCKETS[] = {BOTTLE, KEY, BASKET, CARD, BERRY};
  for (int i = 0; i < 5; ++i) icon(pockets, i * 24, ICONS[POCKETS[i]]);
  Pictures pictures;
  players.paste(pictures.front("battle/trainers/rival1", Who::Person), 0, 0);
  Picture second = pictures.front("battle/trainers/scout", Who::Person);
  // This is an exchange: 1 to 5 go up by ten and those above 10 go down by ten, so 3 becomes 13
  // and 13 becomes 3. The shades 6 to 10 stay, and 0 stays clear. Both ways are decided from the
  // old shade, so nothing is moved twice.
  for (uint8_t& shade : second.shades)  // gives the coat the colour of the trousers
    if (shade) shade = uint8_t(shade <= 5 ? shade + 10 : shade > 10 ? shade - 10 : shade);
  players.paste(second, 0, SIDE);
  common.add("types", types, 12, hues);
  common.add("status", status, 8,
             {0, 0x7FFF, rgb(20, 9, 23), rgb(24, 16, 2), rgb(13, 14, 18), rgb(7, 17, 26), rgb(27, 9, 5), rgb(25, 8, 17), rgb(18, 4, 5)});
  common.add("badges", badges, 16, dyes("yrb"));
  common.add("pockets", pockets, 24, dyes("yrb"));
  common.add("players", players, SIDE, colours("rhb"));

  // From each number on, items have this icon.
  constexpr std::pair<int, IconName> FIRST[] = {{1, BASKET},   {13, BOTTLE}, {24, CUP},    {26, BOTTLE}, {34, BUN},    {42, CHARM},
                                                {44, BOTTLE},  {63, BUN},    {73, BOTTLE}, {85, CHARM},  {86, BOTTLE}, {93, STONE},
                                                {121, LETTER}, {133, BERRY}, {176, CHARM}, {251, WHEEL}, {253, KEY},   {262, ROD},
                                                {265, KEY},    {289, CARD},  {347, KEY},   {360, WHEEL}, {361, KEY}};
  // The icons stand in the order of ICONS, so an IconName is also the number of its picture in
  // this sheet. The table of item frames below relies on that.
  Picture items(24, 24 * int(std::size(ICONS)));
  for (size_t i = 0; i < std::size(ICONS); ++i) icon(items, int(i) * 24, ICONS[i]);
  common.add("items", items, 24, dyes("yrb"));
  Table& frames = common.rows->child("itemFrame");
  // Every row that starts at or before the item is set in turn, and the last one wins, so FIRST
  // must stay in rising order. Item 25 gets BASKET, then BOTTLE, then CUP, and keeps CUP.
  for (int item = 1; item <= 376; ++item)
    for (auto [first, look] : FIRST)
      if (item >= first) frames.set(item, int(look));
  common.finish();
}

// The sky and the far distance; in front of it the land, which slides faster.
Picture scenery(bool dunmere) {
  constexpr int ORDER[4][4] = {{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};
  // Two pictures of a screen each: the upper is the distance, the lower the near land. What isn't
  // drawn in the lower one stays 0, so the distance can show through.
  Picture made(SCREEN_WIDTH, SCREEN_HEIGHT * 2);
  auto wave = [](int x, int times, double shift) { return std::sin(x * times * 2 * M_PI / SCREEN_WIDTH + shift); };  // joins at the edges
  for (int y = 0; y < SCREEN_HEIGHT; ++y)
    for (int x = 0; x < SCREEN_WIDTH; ++x) {
      // ORDER adds 0 to 15 in a pattern of four by four, which mixes neighbouring shades instead
      // of leaving hard bands. At y = 55 the depth runs from 8 to 23, so seven pixels of sixteen
      // get the deepest shade and the others the middle one.
      const int depth = (110 - y) * 32 / 110 + ORDER[y % 4][x % 4] - 8;  // light below, deeper above
      made.set(x, y, flat(0, depth > 16 ? 2 : depth > 4 ? 1 : 0));
      // A flat oval in each stretch of 120 columns, 34 wide and 7 high from its centre. The first
      // centre is (60, 34), the next one 18 rows lower. The quick wave frays the outline, and the
      // outer fifth gets a darker shade.
      const double cloud = std::hypot((x % 120 - 60) / 34., (y - 34 - x / 120 * 18) / 7.) + wave(x, 12, 0) * 0.12;
      if (cloud < 1) made.set(x, y, flat(0, cloud > 0.8 ? 1 : 0));
      // Rows count downwards, so the min lets the far hills rise but never sink below row 102. The
      // near land starts at 112 at the lowest, which keeps the road, from row 113 on, wholly on
      // land.
      const int far = std::min(102, 104 + int(std::lround(wave(x, 2, 1) * 9 + wave(x, 5, 0) * 3))),  // the speaker stands on it
          near = 104 + int(std::lround(wave(x, 1, 0) * 5 + wave(x, 3, 2) * 3));
      if (dunmere) {  // the sea before a long beach, and isles in it
        // Sand from row 103 to 112, with a light first row and a darker speck now and then. The
        // next line paints the water over everything from 113 on, so the two must keep this order.
        if (y > 102) made.set(x, y, flat(2, y < 104 ? 0 : (x * 5 + y * 3) % 19 ? 1 : 2));
        if (y > 112) made.set(x, y, flat(0, (x + y * 7) % 23 < 3 && y % 4 == 0 ? 0 : y < 114 ? 3 : 2));
        constexpr int SURF = 140;  // below the words of the title, which are as white
        // Only the upper halves of the slow wave raise land, up to about 21 rows. Elsewhere at
        // most two rows of it are left above the surf.
        const int isle = SURF - 2 - int(std::lround(std::max(0.0, wave(x, 2, 0)) * 20 + wave(x, 7, 0)));
        if (y > isle && y < SURF) made.set(x, SCREEN_HEIGHT + y, flat(1, y < isle + 2 ? 0 : y < isle + 9 ? 1 : 2));
        if (y >= SURF) made.set(x, SCREEN_HEIGHT + y, flat(0, (x + y * 5) % 19 < 4 && y % 5 == 0 ? 1 : y < SURF + 2 ? 0 : 2));
      } else {
        if (y > far) made.set(x, y, flat(1, y < far + 2 ? 1 : 2));
        if (y > near) made.set(x, SCREEN_HEIGHT + y, flat(1, y < near + 2 ? 0 : (x * 3 + y * 5) % 17 ? 1 : 2));
        // Counted from the top of the road, which has 11 rows: the first and the last two are
        // dark, and row 6 carries the dashes, ten pixels of each twenty.
        const int road = y - 112;  // above the words of the title: the bus drives behind none of them
        if (road > 0 && road < 12) made.set(x, SCREEN_HEIGHT + y, flat(2, road < 2 || road > 9 ? 3 : road == 6 && x % 20 < 10 ? 0 : 1));
      }
    }
  // Draws a thing, enlarged, into the near picture only. It has to run after the loop above, or
  // the land would be painted over it. Pixels left at 255 are skipped, so the land shows around
  // its shape.
  auto put = [&](std::string_view rows, int left, int top, int dye, int size) {
    Picture thing(32, 32, 255);
    stamp(thing, 0, 0, rows);
    for (int y = 0; y < 32 * size; ++y)
      for (int x = 0; x < 32 * size; ++x)
        if (uint8_t shade = thing.at(x / size, y / size); shade != 255) made.set(left + x, SCREEN_HEIGHT + top + y, flat(dye, shade));
  };
  if (dunmere)
    put(COCK, 22, 66, 2, 2);
  else
    put(BUS, 96, 78, 2, 2);
  return made;
}

void writeTitle(Cartridge& cartridge, bool dunmere) {
  Folder title(cartridge, "title");
  Picture logo(160, 64);
  std::string name = cartridge.edition();
  for (char& letter : name) letter = char(std::toupper(letter));
  constexpr int SIZE = 3, TOP = 6;
  // A letter takes 21 pixels here. A name of seven letters is 147 wide, which leaves 13 of 160, so
  // it starts at 7.
  const int LEFT = (logo.width - int(name.size()) * 7 * SIZE) / 2 + 1;
  // Seven dark copies lie under the name: four make an outline, and three to the lower right make
  // a shadow. The coloured name has to be printed after them.
  for (auto [dx, dy] : {std::pair{-1, 0}, {1, 0}, {0, -1}, {0, 1}, {2, 2}, {1, 2}, {2, 1}})
    print(logo, LEFT + dx, TOP + dy, name, flat(0, 3), SIZE);
  print(logo, LEFT, TOP, name, flat(1, 1), SIZE);
  // The top nine rows are three rows of the letter sheet, enlarged. Only pixels that have the
  // colour of the name are lightened, so outline and shadow stay dark.
  for (int y = TOP; y < TOP + 9; ++y)  // the light comes from above
    for (int x = 0; x < logo.width; ++x)
      if (logo.at(x, y) == flat(1, 1)) logo.set(x, y, flat(1, 0));
  const std::string_view below = dunmere ? "EIGHT FEATHERS" : "THE BUS IS LATE";
  const int left = (logo.width - int(below.size()) * 7) / 2;
  for (auto [dx, dy] : {std::pair{-1, 0}, {1, 0}, {0, -1}, {0, 1}}) print(logo, left + dx, 38 + dy, below, flat(0, 3));
  print(logo, left, 38, below, flat(2, 0));
  title.add("back", scenery(dunmere), SCREEN_HEIGHT, dyes(dunmere ? "bgy" : "bgr"));
  constexpr std::pair<std::string_view, std::string_view> LOGOS[] = {
      {"brakken", "ryn"}, {"sollow", "gyn"}, {"torvane", "byn"}, {"garrith", "wyn"}, {"velmar", "vyn"}};
  // The first letter of a row colours the outlines, the second the name, the third the line below.
  // The edition is looked up without a check for a miss, so each edition that gets a title needs a
  // row in LOGOS.
  title.add("logo", logo, 64, dyes(std::ranges::find(LOGOS, cartridge.edition(), [](const auto& row) { return row.first; })->second));
  title.add("mentor", Pictures().front("battle/trainers/mentor", Who::Person), SIDE, colours("whs"));
  title.rows->set("species", dunmere ? 7 : 1);
  title.finish();
}

// A letter for each place, "," for land, "-" and "|" for a road.
struct MapPlace {
  char letter;
  // The section is the name of a constant without its "MAPSEC_". A place without a flag in visited
  // gets no entry in the table of that name.
  std::string_view section, visited = {};
  // Towns are drawn in one plain colour of the third dye, other places as a chequered patch of the
  // second.
  bool town = false;
};
constexpr MapPlace KESTMAR_PLACES[] = {{'N', "NOOKTON", "FLAG_WORLD_MAP_HOME_TOWN", true},
                                       {'1', "ROUTE_1"},
                                       {'M', "MARKET_BARROW", "FLAG_WORLD_MAP_SECOND_TOWN", true},
                                       {'L', "LONG_MEADOW"},
                                       {'T', "TEACUP_BAY"},
                                       {'C', "THE_CRAG"},
                                       {'F', "THE_FAIR", "FLAG_WORLD_MAP_THIRD_TOWN", true},
                                       {'I', "THE_ISLANDS"},
                                       {'P', "TRIANGLE_ISLE"},
                                       {'E', "THE_LEAGUE"}};
// Must be 17 lines of exactly 30 letters, since cells are found by counting. A letter that has no
// row among the places is drawn as plain land and belongs to no section.
constexpr std::string_view KESTMAR_MAP = R"(
..............................
......,,,,,,,,,,,,.......,,...
....,,,,,,LLLL,,,,,,....,EE,..
...,,,,,,,LLLL,,,,,,,...,EE,..
..,,,,,,,,,||,,,,CC,,,...,,...
.TTT--MMMM,||,,,,CC,,,,.......
.TTTT-MMMM-----,,,--,,,..,,,..
.TTT,,MMMM--FFF-----,,,.,II,,.
..,,,,,,||,,FFF,,,,,,,..,II,..
...,,,,,11,,,,,,,,,,,....,,...
...,,,,,11,,,,,,,,,,..........
....,,,,11,,,,,,,,,......,,...
....,,,,||,,,,,,,.......,PP,..
.....,,NNN,,,,,,........,PP,..
.....,,NNN,,,,,..........,,...
......,,,,,,,.................
..............................)";
constexpr MapPlace DUNMERE_PLACES[] = {{'N', "FAIRWEATHER", "FLAG_WORLD_MAP_HOME_TOWN", true},
                                       {'L', "LONG_MEADOW"},
                                       {'J', "THE_FAIR", "FLAG_WORLD_MAP_THIRD_TOWN", true},
                                       {'A', "CINDER_HOLM"},
                                       {'R', "THE_LONG_ROAD"},
                                       {'S', "THE_SOUND"},
                                       {'K', "KETTLE_CRATER", "FLAG_WORLD_MAP_SECOND_TOWN", true},
                                       {'T', "THUNDER_RIVER"},
                                       {'H', "PEEKABOO_ISLE"},
                                       {'F', "FROST_HOLM"}};
constexpr std::string_view DUNMERE_MAP = R"(
..............................
....,,,.............,,,,,.....
...,FFF,...........,KKK,,,....
...,FFF,,.........,,KKK,,.....
....,,,............,,,,,......
..............................
............,,,,,,.......,,...
...,,......,LLLL,,,.....,TT,..
..,HH,.....,LLLL,JJ,....,TT,..
..,HH,.....,,||,,JJ,....,TT,..
...,,......,NNNN---,.....,,...
............NNNN,.............
......,,,..............,,,,...
.....,SS,,....RRRRRR..,AAA,,..
.....,SS,.............,AAA,...
......,,...............,,,....
..............................)";

void writeMap(Cartridge& cartridge, const Constants& constants, bool dunmere) {
  constexpr int COLUMNS = 30, ROWS = 17, CELLS = 8;
  // Drops the line break that follows the opening bracket, so that the plan starts with its first
  // cell.
  const std::string_view plan = (dunmere ? DUNMERE_MAP : KESTMAR_MAP).substr(1);
  const auto places = dunmere ? std::span<const MapPlace>(DUNMERE_PLACES) : std::span<const MapPlace>(KESTMAR_PLACES);
  // A line is 31 long with its line break, so cell (3, 2) is at 65. Everything outside counts as
  // sea, which spares the search for coasts any care at the edges.
  auto at = [&](int x, int y) { return x < 0 || y < 0 || x >= COLUMNS || y >= ROWS ? '.' : plan[size_t(y * (COLUMNS + 1) + x)]; };
  Folder map(cartridge, "region_map");
  Picture region(SCREEN_WIDTH, ROWS * CELLS);
  auto rows = list();
  for (int y = 0; y < ROWS; ++y) {
    auto row = list();
    for (int x = 0; x < COLUMNS; ++x) {
      const char letter = at(x, y);
      auto place = std::ranges::find(places, letter, &MapPlace::letter);
      // Sea, open land and roads get 0 in the grid; a place gets the number of its section.
      row->append(place == places.end() ? 0 : constants.of("MAPSEC_" + std::string(place->section)));
      for (int i = 0; i < CELLS * CELLS; ++i) {
        const int px = i % CELLS, py = i / CELLS;
        // Coasts are a pixel of dark and a pixel of foam.
        auto sea = [&](int dx, int dy) { return at(x + dx, y + dy) == '.'; };
        // Looks at the four straight neighbours only, so a cell that meets the sea just at a
        // corner has no coast there.
        const bool coast =
            (px == 0 && sea(-1, 0)) || (py == 0 && sea(0, -1)) || (px == CELLS - 1 && sea(1, 0)) || (py == CELLS - 1 && sea(0, 1));
        // The colour is chosen in layers, and the last that fits wins: land, sea, road, place. So
        // a road runs over a coast, while a place keeps its coast because it asks again.
        uint8_t colour = flat(1, coast ? 3 : (x * 5 + y * 3 + i) % 23 == 0 ? 2 : 1);
        if (letter == '.') colour = flat(0, (px + py * 3 + x % 2 * 4) % 16 == 0 ? 0 : 2);
        // Three pixels wide, 3 to 5, at the same offset in every cell, so that the pieces join.
        const bool road = (letter == '-' && py > 2 && py < 6) || (letter == '|' && px > 2 && px < 6);
        if (road) colour = flat(2, 0);
        if (place != places.end()) colour = coast ? flat(1, 3) : place->town ? flat(2, 1) : flat(1, (px + py) % 2 ? 0 : 1);
        region.set(x * CELLS + px, y * CELLS + py, colour);
      }
    }
    rows->append(row);
  }
  map.add("regions", region, ROWS * CELLS, dyes("bgr"));
  // The outer list has a single entry, the one map of this region.
  map.rows->set("grid", list({rows}));
  for (const MapPlace& place : places)
    if (!place.visited.empty()) map.rows->child("visited").set(constants.of("MAPSEC_" + std::string(place.section)), place.visited);
  map.finish();
}

void writePreviews(Cartridge& cartridge, const Constants& constants) {
  Folder folder(cartridge, "map_preview");
  // A picture is named by the number of its section, not by the section's name.
  for (const Preview& view : previews())
    folder.add(std::to_string(constants.of("MAPSEC_" + std::string(view.section))), view.picture, SCREEN_HEIGHT, view.colours);
  folder.finish();
}

void writeStorage(Cartridge& cartridge) {
  Folder storage(cartridge, "storage");
  storage.add("walls", wallpapers(), 136, pastels());
  Picture hand(16, 32);
  // It points, or holds on.
  constexpr std::string_view HANDS[] = {R"(
    #######
   #.......#
  #........-#
  #.........#
  #...-.-.-.#
  #..-#-#-#-#
  #..#-#-#-#
  #..# # # #
  #..#
  #.-#
   ##)",
                                        R"(


    #######
   #.......#
  #........-#
  #.........#
  #.-.-.-.-.#
  #.#.#.#.#-#
  #-#-#-#-#-#
   #########)"};
  // The name hides the function boxFrame inside this loop. 0 is the pointing hand, 1 the one that
  // holds on, and they stand below each other in the sheet.
  for (int boxFrame : {0, 1}) {
    Picture one(16, 16, 255);
    stamp(one, 2, 1, HANDS[boxFrame]);
    for (int p = 0; p < 256; ++p)
      if (uint8_t shade = one.at(p % 16, p / 16); shade != 255) hand.set(p % 16, boxFrame * 16 + p / 16, flat(0, shade));
  }
  storage.add("hand", hand, 16, dyes("hrb"));
  storage.finish();
}

void writeReading(Cartridge& cartridge, bool dunmere) {
  struct Entry {
    // Topics count from 1, as places in TOPICS plus one. An id is a key within its topic, so 6 may
    // appear under two topics but not twice under one.
    int topic, id;
    std::string_view title, text;
  };
  constexpr Entry ENTRIES[] = {
      {1, 1, "Where to begin", "Out of the door, then north. Everybody does."},
      {1, 2, "Feeling lost", "Read the signs. They were painted with care."},
      {1, 6, "A second town", "There is a healing house there. The tea is free."},
      {2, 6, "The bag", "It has pockets. Things go where they belong by themselves."},
      {2, 10, "Saving", "Choose SAVE from the menu, as often as you like."},
      {2, 2, "Looking after a party", "Somebody tired goes to the back of the line."},
      {3, 14, "HP", "How much longer somebody feels like it."},
      {3, 17, "PP", "How many more times somebody can be bothered."},
      {4, 5, "Badges", "Bus tickets, strictly speaking."},
  };
  constexpr std::string_view TOPICS[] = {"WHAT NOW?", "HOW DOES IT WORK?", "WHAT IS THAT?", "THE GAME ITSELF"};
  Folder help(cartridge, "help");
  for (int i = 0; i < 4; ++i) {
    auto entries = table();
    for (const Entry& entry : ENTRIES)
      if (entry.topic == i + 1) entries->set(entry.id, table({{"title", entry.title}, {"text", speech(entry.text)}}));
    // Keys here run from 1 to 4, whereas the people and their texts further down are counted from
    // 0.
    help.rows->child("topics").set(i + 1, table({{"name", TOPICS[i]}, {"entries", entries}}));
  }
  help.finish();

  Folder fame(cartridge, "fame_checker");
  for (int i = 0; i < int(std::size(TALKED_ABOUT)); ++i) {
    auto texts = table();
    for (int j = 0; j < PIECES; ++j) texts->set(j, speech(hearsay(i, j)));
    fame.rows->child("people").set(i, table({{"name", TALKED_ABOUT[i]}, {"texts", texts}}));
  }
  fame.finish();

  constexpr std::string_view BUS[] = {"THE BUS",
                                      "Driven by\nWALT",
                                      "First in the queue\n{PLAYER}",
                                      "Second in the queue\nsomebody has to be",
                                      "Scarf by\nyour mother",
                                      "The fish were asked.",
                                      "Lost umbrellas may be called for\nat the TERMINUS.",
                                      "THE END\nPlease mind the step."},
                             FEATHERS[] = {"EIGHT FEATHERS",
                                           "Fetched by\n{PLAYER}",
                                           "Weather by\nNORTH, EAST, SOUTH and WEST",
                                           "Soup cooled by\nGALE",
                                           "The lighthouse was found\nby its keeper. Twice.",
                                           "The mayor's nose\ncame out of a soup.",
                                           "THE END\nIt will be fine again tomorrow."};
  Folder credits(cartridge, "credits");
  auto pages = list();
  // The two lists differ in length and so in type; the span gives both sides of the choice a
  // common one. Pages are stored as written, with {PLAYER} and line breaks, and don't pass through
  // speech as the other texts do.
  for (std::string_view page : dunmere ? std::span<const std::string_view>(FEATHERS) : BUS) pages->append(page);
  credits.rows->set("pages", pages);
  credits.finish();
}

}  // namespace

// Each step fills and finishes folders of its own, and none reads what another has made. Only the
// previews depend on the edition as a whole: they are left out when dunmere is set.
void writeScreens(Cartridge& cartridge, const Constants& constants, bool dunmere) {
  writeChrome(cartridge);
  writeCommon(cartridge, dunmere);
  writeTitle(cartridge, dunmere);
  writeMap(cartridge, constants, dunmere);
  if (!dunmere) writePreviews(cartridge, constants);
  writeStorage(cartridge);
  writeReading(cartridge, dunmere);
}

}  // namespace practice::gen3
