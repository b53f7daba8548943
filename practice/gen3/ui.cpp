// What screens are made of: frames, backdrops, plates and small signs. Plain so far, but of the right size.
#include <cmath>

#include "practice/brush.hpp"
#include "practice/gen3/pictures.hpp"
#include "practice/gen3/script_text.hpp"
#include "practice/gen3/tables.hpp"

namespace practice::gen3 {
namespace {

constexpr int SCREEN = 240, LINES = 160;

// A picture's colours: three dyes of four shades.
std::vector<uint16_t> dyes(std::string_view names) {
  std::vector<uint16_t> made = {0};
  for (char name : names)
    for (uint16_t colour : dye(name)) made.push_back(colour);
  return made;
}
constexpr uint8_t ink(int dye, int shade) { return uint8_t(1 + dye * 4 + shade); }

void print(Picture& picture, int x, int y, std::string_view text, uint8_t colour, int size = 1) {
  static const Picture sheet = letters();
  for (char letter : text) {
    for (int j = 0; j < 8 * size; ++j)
      for (int i = 0; i < 8 * size; ++i)
        if (sheet.at(letter % 16 * 8 + i / size, letter / 16 * 8 + j / size)) picture.set(x + i, y + j, colour);
    x += 7 * size;
  }
}

void plate(Picture& picture, int x, int y, int width, int height, int dye) {
  fill(picture, x, y, width, height, ink(dye, 3));
  fill(picture, x + 1, y + 1, width - 2, height - 2, ink(dye, 1));
  fill(picture, x + 1, y + 1, width - 2, 1, ink(dye, 0));
}

void disc(Picture& picture, int x, int y, int side, int dye) {
  for (int j = 0; j < side; ++j)
    for (int i = 0; i < side; ++i) {
      double far = std::hypot(i + 0.5 - side / 2., j + 0.5 - side / 2.) / (side / 2.);
      if (far < 1) picture.set(x + i, y + j, ink(dye, far > 0.85 ? 3 : i + j < side * 0.8 ? 0 : 1));
    }
}

class Folder {
 public:
  Folder(Cartridge& cartridge, std::string_view name) : cartridge_(cartridge), path_(ROOT + "ui/" + std::string(name) + "/") {}
  void finish() const { cartridge_.data(path_ + "manifest.tdat", rows); }

  // Frames lie one above the other.
  void add(std::string_view name, const Picture& picture, int height, std::string_view colours) {
    const std::string file = std::string(name) + ".rgba";
    cartridge_.sheet(path_ + file, picture, dyes(colours));
    rows->set(name, table({{"file", file}, {"w", picture.width}, {"h", height}, {"frames", picture.height / height}}));
  }

  Ref<Table> rows = table();

 private:
  Cartridge& cartridge_;
  std::string path_;
};

// Nine tiles: a corner, turned, and what lies between. The kind gives the lines, the colours go round.
Picture frame(int kinds) {
  constexpr int EDGE = 24;
  Picture made(EDGE, EDGE * kinds);
  for (int kind = 0; kind < kinds; ++kind) {
    const int dye = kind % 3, style = kind / 3;
    for (int y = 0; y < EDGE; ++y) {
      for (int x = 0; x < EDGE; ++x) {
        int in = std::min({x, y, EDGE - 1 - x, EDGE - 1 - y});
        bool corner = std::min(x, EDGE - 1 - x) + std::min(y, EDGE - 1 - y) < 3 && style % 2;
        bool line = in == 1 || (style > 1 && in == 4) || (style > 3 && in == 3), dots = style == 6 && in == 1 && (x + y) % 3 == 0;
        if (in > 0 && !corner) made.set(x, kind * EDGE + y, ink(dye, line && !dots ? 3 : in < 4 ? 1 : 0));
      }
    }
  }
  return made;
}

Picture backdrop(int count, int width, int height) {
  Picture made(width, height * count);
  for (int n = 0; n < count; ++n)
    for (int y = 0; y < height; ++y)
      for (int x = 0; x < width; ++x) {
        int size = 8 << n / 6, stripe = n % 6 < 3 ? (x + y) / size : x / size + y / size;  // stripes, then checks
        made.set(x, n * height + y, ink(n % 3, stripe % 2));
      }
  return made;
}

void writeChrome(Cartridge& cartridge) {
  Folder chrome(cartridge, "chrome");
  chrome.add("frames", frame(20), 24, "brg");
  chrome.add("dialogue", frame(1), 24, "srg");
  chrome.add("sign", frame(1), 24, "wrg");
  Picture cursor(8, 16);
  for (int y = 0; y < 9; ++y)
    for (int x = 0; x <= (y < 5 ? y : 8 - y); ++x) cursor.set(x + 1, y + 3, ink(0, 3));
  chrome.add("cursor", cursor, 16, "srg");
  chrome.finish();
}

void writeCommon(Cartridge& cartridge) {
  constexpr std::string_view TYPES[] = {"PLN", "SCF",  "AIR",  "SOUR", "ERTH", "STON", "BUG",  "GHST", "TIN",
                                        "???", "FIRE", "WATR", "LEAF", "SPRK", "MIND", "FRST", "DRGN", "MSCH"};
  constexpr std::string_view AILMENTS[] = {"PSN", "PAR", "SLP", "FRZ", "BRN", "KVR", "OFF"}, POCKETS[] = {"I", "K", "B", "M", "F"};
  Folder common(cartridge, "common");
  common.add("backs", backdrop(8, SCREEN, LINES), LINES, "bge");
  Picture types(32, 12 * 18), status(24, 8 * 7), badges(16, 16 * 8), pockets(24, 24 * 5), players(SIDE, SIDE * 2);
  for (int i = 0; i < 18; ++i) plate(types, 0, i * 12, 32, 12, i % 3), print(types, 2, i * 12 + 2, TYPES[i], ink(i % 3, 3));
  for (int i = 0; i < 7; ++i) plate(status, 0, i * 8, 24, 8, i % 3), print(status, 2, i * 8, AILMENTS[i], ink(i % 3, 3));
  for (int i = 0; i < 8; ++i)
    disc(badges, 0, i * 16, 16, i % 3), print(badges, 5, i * 16 + 4, std::string(1, char('1' + i)), ink(i % 3, 3));
  for (int i = 0; i < 5; ++i) plate(pockets, 2, i * 24 + 4, 20, 18, i % 3), print(pockets, 9, i * 24 + 9, POCKETS[i], ink(i % 3, 3));
  Pictures pictures;
  players.paste(pictures.front("battle/trainers/rival1"), 0, 0), players.paste(pictures.front("battle/trainers/scout"), 0, SIDE);
  common.add("types", types, 12, "rgb");
  common.add("status", status, 8, "vyb");
  common.add("badges", badges, 16, "yrb");
  common.add("pockets", pockets, 24, "wrb");
  common.add("players", players, SIDE, "srb");

  // One picture a pocket does for all that lies in it.
  constexpr std::pair<int, int> FIRST[] = {{1, 2}, {13, 0}, {133, 4}, {176, 0}, {250, 1}, {289, 3}, {347, 1}};
  common.add("items", pockets, 24, "yrg");
  Table& frames = common.rows->child("itemFrame");
  for (int item = 1; item <= 376; ++item)
    for (auto [first, pocket] : FIRST)
      if (item >= first) frames.set(item, pocket);
  common.finish();
}

void writeTitle(Cartridge& cartridge) {
  Folder title(cartridge, "title");
  Picture back(SCREEN, LINES * 2), logo(160, 64);
  for (int y = 0; y < LINES; ++y)
    for (int x = 0; x < SCREEN; ++x) {
      back.set(x, y, ink(0, y < 60 ? 0 : 1));
      int hill = 110 + int(std::lround(14 * std::sin(x * 0.0524)));  // joins at the edges: it slides past
      if (y > hill) back.set(x, LINES + y, ink(1, y < hill + 3 ? 0 : 1));
    }
  std::string name = cartridge.edition();
  for (char& letter : name) letter = char(std::toupper(letter));
  print(logo, 25, 17, name, ink(0, 3), 2), print(logo, 24, 16, name, ink(0, 0), 2);
  print(logo, 52, 44, "PRACTICE", ink(1, 3));
  title.add("back", back, LINES, "bgr");
  title.add("logo", logo, 64, "ryb");
  title.add("mentor", Pictures().front("battle/trainers/mentor"), SIDE, "wrb");
  title.rows->set("species", 7);
  title.finish();
}

void writeMap(Cartridge& cartridge, const Constants& constants) {
  constexpr int COLUMNS = 30, ROWS = 17, CELLS = 8;
  Folder map(cartridge, "region_map");
  std::vector<std::array<int, COLUMNS>> grid(ROWS);
  Picture region(SCREEN, ROWS * CELLS, ink(0, 1));
  int n = 0;
  for (const auto& [name, number] : *constants.kind("region_map_sections")) {  // two cells by two, in rows
    int left = 2 + n % 6 * 4, top = 2 + n / 6 * 4;
    plate(region, left * CELLS, top * CELLS, 2 * CELLS, 2 * CELLS, 1);
    for (int i = 0; i < 4; ++i) grid[size_t(top + i / 2)][size_t(left + i % 2)] = number.whole();
    ++n;
  }
  auto rows = list();
  for (const auto& line : grid) {
    auto row = list();
    for (int section : line) row->append(section);
    rows->append(row);
  }
  map.add("regions", region, ROWS * CELLS, "bge");
  map.rows->set("grid", list({rows}));
  for (auto [section, flag] : {std::pair{"MAPSEC_NOOKTON", "FLAG_WORLD_MAP_HOME_TOWN"},
                               {"MAPSEC_MARKET_BARROW", "FLAG_WORLD_MAP_SECOND_TOWN"},
                               {"MAPSEC_FAIRWEATHER", "FLAG_WORLD_MAP_HOME_TOWN"}})
    if (Value number = constants.find(section); number.isNumber()) map.rows->child("visited").set(number, flag);
  map.finish();
}

void writeStorage(Cartridge& cartridge) {
  Folder storage(cartridge, "storage");
  storage.add("walls", backdrop(16, 168, 136), 136, "grb");
  Picture hand(16, 32);
  for (int frame : {0, 1}) plate(hand, 3, frame * 16 + 2, 10, 12 - frame * 3, 0);
  storage.add("hand", hand, 16, "hrb");
  storage.finish();
}

void writeReading(Cartridge& cartridge) {
  struct Entry {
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
    help.rows->child("topics").set(i + 1, table({{"name", TOPICS[i]}, {"entries", entries}}));
  }
  help.finish();

  constexpr std::string_view PEOPLE[] = {"THE MENTOR", "HAZEL", "MIZZLE", "WICK", "FALLOW", "CADDY",     "WINDROSE",   "SIMMER",
                                         "THE CHIEF",  "RIME",  "MORTAR", "DUSK", "SCALE",  "THE BAKER", "THE ANGLER", "THE OLD RIVAL"};
  constexpr std::string_view HEARSAY[] = {"was seen at the market with an umbrella, in July.",
                                          "never takes sugar.",
                                          "once lost to a duck.",
                                          "writes letters and forgets the stamps.",
                                          "sings on the stairs.",
                                          "has a soft spot for toads."};
  Folder fame(cartridge, "fame_checker");
  for (int i = 0; i < 16; ++i) {
    auto texts = table();
    for (int j = 0; j < 6; ++j) texts->set(j, speech(std::string(PEOPLE[i]) + " " + std::string(HEARSAY[(i + j) % 6])));
    fame.rows->child("people").set(i, table({{"name", PEOPLE[i]}, {"texts", texts}}));
  }
  fame.finish();
}

}  // namespace

void writeScreens(Cartridge& cartridge, const Constants& constants) {
  writeChrome(cartridge);
  writeCommon(cartridge);
  writeTitle(cartridge);
  writeMap(cartridge, constants);
  writeStorage(cartridge);
  writeReading(cartridge);
}

}  // namespace practice::gen3
