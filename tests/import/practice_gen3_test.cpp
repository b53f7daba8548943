// The practice editions of generation 3, as they come out of the importer: every file in the form that its readers expect, and a world in
// which every place can be reached.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <deque>
#include <set>

#include "base/format.hpp"
#include "base/save_serializer.hpp"
#include "import/cell_codes.hpp"
#include "import/importer.hpp"
#include "practice/imported.hpp"

namespace practice {
namespace {

using base::Ref;
using base::Table;
using base::Value;

// The entries of a table; none where there is no table.
struct In {
  // An absent table is replaced by an empty one, so a loop over an optional key simply runs zero
  // times. The table is kept as a Value, not as a reference, because callers often pass a
  // temporary.
  explicit In(const Value& value) : table(value.isTable() ? value : Value(base::table())) {}
  Table::Iterator begin() const { return table.table()->begin(); }
  std::default_sentinel_t end() const { return {}; }
  Value table;
};

// Four bytes of a layout file: the metatile takes two, the code and the elevation one each. The
// walk looks at the code alone.
struct Cell {
  int metatile, code, elevation;
};

struct Map {
  std::string pair;
  int width = 0, height = 0;
  std::vector<Cell> cells;
  std::vector<int> border;
  // Cells lie row after row: with a width of 20, the cell at (3, 2) has index 43. Outside the map
  // the result is null, which walk() uses to notice that a step leaves over an edge.
  const Cell* at(int x, int y) const { return x < 0 || y < 0 || x >= width || y >= height ? nullptr : &cells[size_t(y * width + x)]; }
};

// Reads the files of one edition and collects faults as text, so that a test goes on after the
// first one and shows them together at its end. files_ only refers to the map that importedFiles
// returns, so that map has to outlive the Cache.
class Cache {
 public:
  explicit Cache(const std::string& edition) : edition_(edition), files_(importedFiles(edition).files) {}

  // A missing file is a fault and gives an empty view. Callers that go on to read numbers from it
  // with word() get an exception from at().
  std::string_view bytes(const std::string& path) {
    auto found = files_.find(edition_ + "/data/generated/gba/" + path);
    if (found != files_.end()) return found->second;
    fault("no file " + path);
    return {};
  }
  // A file that cannot be decoded gives an empty Value after the fault is noted; In treats that as
  // a table without entries, so later loops pass over it.
  Value data(const std::string& path) {
    base::SaveSerializer::Limits limits;
    limits.allowArray = true;
    limits.maxNodes = 4'000'000;
    auto value = base::SaveSerializer::decode(bytes(path), limits);
    if (!value) fault(path + ": " + value.error());
    return value ? Value(*value) : Value();
  }
  void fault(const std::string& what) {
    // Faults after the thirtieth are dropped: one broken table can produce a fault per row, and
    // the first few are enough to fail the test.
    if (faults.size() < 30) faults.push_back(what);
  }
  // A pixel takes four bytes, so a picture of 64 by 64 has to have exactly 16384.
  void pixels(const std::string& path, int width, int height) {
    if (bytes(path).size() != size_t(width * height * 4)) fault(path + " has another size");
  }

  std::vector<std::string> faults;

 private:
  std::string edition_;
  const std::map<std::string, std::string>& files_;
};

// The low byte comes first: 0x34 0x12 gives 0x1234. Without the casts, a byte above 0x7F could
// count as negative and spoil the sum. Reading past the end throws.
int word(std::string_view bytes, size_t at) {
  return static_cast<unsigned char>(bytes.at(at)) | static_cast<unsigned char>(bytes.at(at + 1)) << 8;
}

constexpr int WHEREVER = 0x7F;  // leads back to where the player came from

// The constructor loads the tables and layouts of one edition, and the methods then build on each
// other: walk() fills ferries and reached, checkPlaces() reads both and fills sheets, and
// checkSheets() reads those. In another order the checks would work on empty or incomplete sets.
struct World {
  explicit World(const std::string& edition) : cache(edition) {
    registry = cache.data("registry.tdat");
    warps = cache.data("warps.tdat");
    connections = cache.data("connections.tdat");
    bundle = cache.data("scripts/bundle.tdat");
    behaviours = cache.data("native/behaviors.tdat");
    Value layouts = cache.data("native/manifest.tdat")["layouts"];
    // readMap() looks up behaviours, so that table has to be loaded before this loop.
    for (const auto& [id, layout] : In(layouts)) readMap(std::string(id.text()), layout);
  }

  // Turns one layout file into a Map and compares each cell with the tables of its pair. A file
  // with a wrong signature or size is reported and left out of maps; a cell with a fault is
  // reported but kept.
  void readMap(const std::string& id, const Value& layout) {
    std::string_view bytes = cache.bytes("native/" + std::string(layout["file"].text()));
    Map map{std::string(layout["pair"].text()), word(bytes, 10), word(bytes, 12)};
    // The header takes 16 bytes, with the size of the border in its last two. After it come the
    // border at two bytes each and the cells at four: a border of 2 by 2 puts the first cell at
    // 24, and a map of 20 by 20 then ends at 1624.
    size_t border = size_t(bytes.at(14)) * size_t(bytes.at(15)), at = 16 + border * 2;
    if (!bytes.starts_with("MID1") || bytes.size() != at + size_t(map.width * map.height) * 4) return cache.fault(id + ": broken layout");
    for (size_t i = 0; i < border; ++i) map.border.push_back(word(bytes, 16 + i * 2));
    for (; at < bytes.size(); at += 4) map.cells.push_back({word(bytes, at), static_cast<unsigned char>(bytes[at + 2]), bytes[at + 3]});
    std::set<int> known = metatilesOf(map.pair);
    for (int metatile : map.border)
      if (!known.contains(metatile)) cache.fault(id + ": unknown metatile around it");
    for (const Cell& cell : map.cells) {
      Value behaviour = behaviours[map.pair][cell.metatile];
      // A behaviour is stored either by name or by number. Anything that is neither becomes -1 and
      // is reported as unknown.
      int number = behaviour.isText() ? import::behaviourId(behaviour.text()) : behaviour.whole(-1);
      if (!known.contains(cell.metatile) || number < 0) cache.fault(id + ": unknown metatile");
      // The code has to agree with the behaviour, but cellCode also takes a flag that is not known
      // here. Either answer is therefore accepted.
      if (cell.code != import::cellCode(false, number) && cell.code != import::cellCode(true, number)) cache.fault(id + ": another code");
    }
    maps.emplace(id, std::move(map));
  }

  // Checks the index and the palettes of a pair and returns the ids that the index lists. Faults
  // do not stop it, so the caller still gets what could be read.
  std::set<int> metatilesOf(const std::string& pair) {
    std::string_view index = cache.bytes("native/pairs/" + pair + "/mids.idx");
    // Each entry accounts for 258 bytes, two for its id and 256 that are only counted here, after
    // a header of 10: an index of 100 entries has 25810 bytes. The ids stand together directly
    // behind the header.
    size_t count = size_t(word(index, 8));
    if (!index.starts_with("IDX1") || index.size() != 10 + count * 258 || word(index, 4) * word(index, 6) < int(count))
      cache.fault(pair + ": broken index");
    if (cache.bytes("native/pairs/" + pair + "/palettes.bin").size() != 512) cache.fault(pair + ": broken palettes");
    std::set<int> known;
    for (size_t i = 0; i < count; ++i) known.insert(word(index, 10 + i * 2));
    return known;
  }

  // Checks the moving metatiles of a pair: each has to be in the index of the pair, and the
  // pictures of each bank have to be whole frames.
  void checkWaves(const std::string& pair) {
    const std::string folder = "native/pairs/" + pair + "/";
    std::set<int> known = metatilesOf(pair);
    for (const auto& [n, bank] : In(cache.data(folder + "anim_manifest.tdat")["banks"])) {
      for (const auto& [i, metatile] : In(bank["mids"]))
        if (!known.contains(metatile.whole())) cache.fault(pair + ": unknown metatile moves");
      // A bank without a file of its own kind under "file" has to name one under "overFile".
      const Value file = bank["file"].isNone() ? bank["overFile"] : bank["file"];
      // One frame holds all metatiles of the bank at 1024 bytes each. A bank of four has frames of
      // 4096 bytes, so its file needs at least 8192, two frames, and must be a multiple of 4096.
      size_t frame = bank["mids"].table()->length() * 16 * 16 * 4, size = cache.bytes(folder + std::string(file.text())).size();
      if (size < frame * 2 || size % frame) cache.fault(pair + ": broken frames");
    }
  }

  // These three codes stop the walk, and so does a null cell, which is what Map::at gives outside
  // the map. Every other code can be entered, including water.
  static bool canStand(const Cell* cell) { return cell && cell->code != 0x07 && cell->code != 0x90 && cell->code != 0xFF; }

  // Walls that a script can open do not count.
  void openWalls() {
    // The cell at column 24 of row 24 is changed by hand, since the loop below only follows
    // set_metatile rows.
    if (maps.contains("BK_ISLANDCHAIN_VALLEY"))  // cutting there opens it
      maps["BK_ISLANDCHAIN_VALLEY"].cells.at(size_t(24 * maps["BK_ISLANDCHAIN_VALLEY"].width + 24)).code = 0x71;
    for (const auto& [key, rows] : In(bundle["scripts"]))
      for (const auto& [n, row] : In(rows)) {
        // In such a row, 2 and 3 are the column and the row of the cell and 4 is the new metatile.
        // Where 5 is true the cell keeps its code, so a wall put up by a script does not close a
        // way here.
        if (!(row[1] == "set_metatile") || row[5].truthy()) continue;
        // The key of a script begins with the id of its map, up to the first dot. An id that is
        // not in maps throws.
        Map& map = maps.at(std::string(key.text().substr(0, key.text().find('.'))));
        const Value behaviour = behaviours[map.pair][row[4].whole()];
        const int number = behaviour.isText() ? import::behaviourId(behaviour.text()) : behaviour.whole(-1);
        if (number < 0) cache.fault(*base::format("%s puts down what its set lacks", key.text()));
        // After a negative number has been reported, 0 takes its place so that the remaining rows
        // are still handled.
        map.cells.at(size_t(row[3].whole() * map.width + row[2].whole())).code = import::cellCode(false, std::max(0, number));
      }
  }

  using Spot = std::tuple<std::string, int, int>;

  // A way names its map, or its group and number.
  std::string destination(const Value& map) const {
    // Given a name, the loop has no entries and the text itself is returned. Only a table is
    // searched for by group and number, and both have to match, as a number alone can occur in
    // several groups.
    for (const auto& [id, row] : In(map.isTable() ? registry["maps"] : Value()))
      if (row["group"] == map["group"] && row["num"] == map["num"]) return std::string(id.text());
    return std::string(map.text());
  }

  // Finds the ferrymen, and where each one goes. The man with the timetable is left out: he would lead everywhere at once.
  void findFerries() {
    for (const auto& [id, map] : maps)
      for (const auto& [n, person] : In(bundle["events"][id]["objects"])) {
        const std::string_view script = person["scriptKey"].text();
        // Everyone gets an entry under the place where they stand, even those who take the player
        // nowhere. An empty list adds no way to the walk.
        auto& harbours = ferries[{id, person["x"].whole(), person["y"].whole()}];
        // The end of the person's script key selects the scripts to search. On a map M, a key that
        // ends in ".driver" collects the warp rows of every script whose key begins with
        // "M.ferry."; the target map is at 2 and the landing cell at 4 and 5.
        for (const auto& [who, prefix] :
             {std::pair{".ferry", ".ferry."}, {".driver", ".ferry."}, {".mover", ".mover."}, {".referee", ".house."}})
          for (const auto& [key, rows] : In(script.ends_with(who) ? bundle["scripts"] : Value()))
            if (key.text().starts_with(id + prefix))
              for (const auto& [m, row] : In(rows))
                if (row[1] == "warp") harbours.emplace_back(destination(row[2]), row[4].whole(), row[5].whole());
        for (const auto& [room, map] : maps)  // the string leads to rooms of its own
          if (script.ends_with(".club") &&
              (room.ends_with("_COLOSSEUM") || room.ends_with("_TRADE_CENTER") || room.ends_with("_UNION_ROOM")))
            harbours.emplace_back(room, warps[room][1]["x"].whole(), warps[room][1]["y"].whole());
      }
  }

  // Visits all that can be reached from the first cell: on foot, swimming, diving, by boat and through every way. Ledges are hopped over
  // downwards. Every place that is reached must have a way back, too.
  void walk() {
    findFerries();
    std::deque<Spot> open;
    std::map<Spot, std::vector<Spot>> before;
    Spot from;
    // The step is recorded even when its target was reached before, since the way home may depend
    // on exactly that step. The starting point is taken from the variable outside, so from has to
    // be set before each call.
    auto visit = [&](const std::string& id, int x, int y) {
      if (!canStand(maps.at(id).at(x, y))) return;
      const Spot to{id, x, y};
      before[to].push_back(from);
      if (reached.insert(to).second) open.push_back(to);
    };
    const Value start = registry["newGameStart"];
    const Spot home{start["map"].text(), start["x"].whole(), start["y"].whole()};
    // Home is entered directly, without a test of its cell and without a place it was reached
    // from.
    reached.insert(home);
    open.push_back(home);
    // The second start counts as one step away from home. It therefore has to have a way back like
    // any other place.
    if (const Value ride = registry["rideStart"]; ride.isTable()) {
      from = home;
      visit(std::string(ride["map"].text()), ride["x"].whole(), ride["y"].whole());
    }
    while (!open.empty()) {
      from = open.front();
      // These names refer to from, which is a copy, so they stay valid when the front of the queue
      // is removed.
      const auto& [id, x, y] = from;
      open.pop_front();
      const Map& map = maps.at(id);
      for (auto [dx, dy] : {std::pair{0, 1}, {0, -1}, {1, 0}, {-1, 0}}) {
        const Cell* next = map.at(x + dx, y + dy);
        // Codes 0xA0 to 0xAF are ledges. Moving down from y = 4 onto a ledge at 5 lands at 6; from
        // the other sides a ledge is not entered at all. The landing cell goes through visit(), so
        // a blocked one ends the hop.
        if (next && next->code >> 4 == 0xA) {
          if (dy > 0) visit(id, x, y + 2);
        } else if (next) {
          visit(id, x + dx, y + dy);
        } else {
          cross(id, x + dx, y + dy, visit);
        }
        // The ferryman is spoken to from a neighbouring cell, so the four cells around the player
        // are looked up, whether or not they can be entered.
        if (auto ferry = ferries.find({id, x + dx, y + dy}); ferry != ferries.end())
          for (const auto& [isle, landX, landY] : ferry->second) visit(isle, landX, landY);
      }
      // Diving and coming up change the map but keep the position.
      for (const auto& [n, next] : In(connections[id]))
        if (next["dir"] == "dive" || next["dir"] == "emerge") visit(std::string(next["map"].text()), x, y);
      for (const auto& [n, way] : In(warps[id])) {
        if (way["x"].whole() != x || way["y"].whole() != y) continue;
        // Such a way has no target of its own. Every way that leads to this map could be the one
        // the player came by, so all of them count as exits.
        if (way["mapNum"].whole() == WHEREVER) {
          for (const auto& [there, ways] : In(warps))
            for (const auto& [m, other] : In(ways))
              if (other["destMap"] == id) visit(std::string(there.text()), other["x"].whole(), other["y"].whole());
          // The player lands on the cell below the ferryman, hence y + 1.
          for (const auto& [who, harbours] : ferries)  // a ferryman who goes there also comes back
            for (const auto& [there, landX, landY] : harbours)
              if (there == id) visit(std::get<0>(who), std::get<1>(who), std::get<2>(who) + 1);
          continue;
        }
        // A way names another way on the target map, and the player arrives at the position of
        // that one.
        Value landing = warps[way["destMap"].text()][way["destWarp"].whole()];
        visit(std::string(way["destMap"].text()), landing["x"].whole(), landing["y"].whole());
      }
    }
    // Goes backwards from home along the recorded steps. A place that was reached but is not found
    // again here is a trap: after a hop from (3, 4) to (3, 6), the lower cell needs some other
    // route home, because the hop is recorded in one direction only.
    std::set<Spot> returning{home};
    for (open.push_back(home); !open.empty(); open.pop_front())
      for (const Spot& spot : before[open.front()])
        if (returning.insert(spot).second) open.push_back(spot);
    for (const auto& [id, x, y] : reached)
      if (!returning.contains({id, x, y})) cache.fault(*base::format("%s: no way home from %d, %d", id, x, y));
  }

  // Carries a step over the edge into the neighbouring map. x and y lie just outside this map, and
  // the offset tells how far the neighbour is shifted along the seam. Leaving northwards at (8,
  // -1) with an offset of 5 into a map 30 cells high arrives at (3, 29).
  template <class Visit>
  void cross(const std::string& id, int x, int y, Visit visit) {
    const Map& map = maps.at(id);
    // Connections are numbered from 1, and the first missing number ends the list. Entries for
    // diving match none of the four sides and are passed over.
    for (int i = 1; !connections[id][i].isNone(); ++i) {
      Value next = connections[id][i];
      std::string there(next["map"].text());
      const Map& other = maps.at(there);
      int offset = next["offset"].whole();
      std::string_view side = next["dir"].text();
      if (side == "north" && y < 0) visit(there, x - offset, other.height + y);
      if (side == "south" && y >= map.height) visit(there, x - offset, y - map.height);
      if (side == "west" && x < 0) visit(there, other.width + x, y - offset);
      if (side == "east" && x >= map.width) visit(there, x - map.width, y - offset);
    }
  }

  // Tells whether some boat lands on the map, which counts as a way in and out. It needs the
  // ferries that walk() has gathered.
  bool isLedTo(const std::string& id) const {
    for (const auto& [who, harbours] : ferries)
      for (const auto& [there, x, y] : harbours)
        if (there == id) return true;
    return false;
  }

  // An event can be used from its own cell, from the four around it, or from two cells below: one
  // at (5, 3) also counts when (5, 5) was reached.
  bool canReach(const std::string& id, int x, int y) const {
    for (auto [dx, dy] : {std::pair{0, 0}, {0, 1}, {0, -1}, {1, 0}, {-1, 0}, {0, 2}})  // two: over a counter
      if (reached.contains({id, x + dx, y + dy})) return true;
    return false;
  }

  // Compares what walk() has reached with what the tables promise: each map is visited, each way
  // works in both directions and each event can be got at.
  void checkPlaces() {
    for (const auto& [id, map] : maps) {
      if (std::ranges::none_of(reached, [&](const auto& spot) { return std::get<0>(spot) == id; })) cache.fault("nobody can walk to " + id);
      for (const char* field : {"regionMapSectionId", "mapType", "music", "group", "num", "borderWidth"})
        if (!registry["maps"][id][field].isNumber()) cache.fault(id + " lacks " + field);
      for (const auto& [n, way] : In(warps[id])) {
        const Cell* cell = map.at(way["x"].whole(), way["y"].whole());
        if (way["mapNum"].whole() == WHEREVER) continue;
        Value landing = warps[way["destMap"].text()][way["destWarp"].whole()];
        // A way has to lie on a cell with a code from 0x60 to 0x7F; on any other code, or outside
        // the map, it is reported as dead.
        if (!cell || cell->code < 0x60 || cell->code > 0x7F) cache.fault(*base::format("%s: dead way %d", id, n.whole()));
        const bool hole = cell && cell->code == 0x76;
        // A way needs a partner that leads back here, with some exceptions: holes are one-way, a
        // map served by a boat can be left by it, a way within the same map needs no return, and a
        // landing that leads back to wherever the player came from will do.
        if (!hole && !isLedTo(id) && way["destMap"] != Value(id) && landing["destMap"] != Value(id) &&
            landing["mapNum"].whole() != WHEREVER)
          cache.fault(*base::format("%s: no way back from %d", id, n.whole()));
      }
      checkEvents(id);
    }
    for (const auto& [id, list] : In(connections))
      for (const auto& [n, next] : In(list)) {
        // The neighbour has to list this map with the opposite offset: a seam of 5 on one side
        // needs -5 on the other. Otherwise crossing and turning back would end at a different
        // cell.
        bool back = false;
        for (const auto& [m, other] : In(connections[next["map"].text()]))
          back |= other["map"] == id && other["offset"].whole() == -next["offset"].whole();
        if (!back) cache.fault(std::string(id.text()) + ": a seam from one side only");
      }
  }

  // The three kinds of events share the fields that are read here. A script key may be absent, but
  // one that is present has to lead to a script.
  void checkEvents(const std::string& id) {
    Value events = bundle["events"][id];
    for (const char* kind : {"objects", "bgEvents", "coordEvents"})
      for (const auto& [n, event] : In(events[kind])) {
        std::string where = *base::format("%s: %s %d", id, kind, n.whole());
        if (!canReach(id, event["x"].whole(), event["y"].whole())) cache.fault(where + " is out of reach");
        if (Value key = event["scriptKey"]; !key.isNone() && !bundle["scripts"][key.text()].isTable())
          cache.fault(where + " has no script");
        // Collected for checkSheets(), which is why that method has to run later. The set keeps
        // each number once, however many people share a picture.
        if (Value sheet = event["graphicsId"]; sheet.isNumber()) sheets.insert(sheet.whole());
      }
  }

  // No line is wider than the box; what fills a slot counts as a long name.
  void checkWidths() {
    const Value fonts = cache.data("font/fonts.tdat"), widths = fonts["normal"]["widths"];
    for (const auto& [key, text] : In(bundle["text"])) {
      std::string_view rest = text.text();
      int width = 0;
      while (!rest.empty()) {
        constexpr int BOX = 208, SLOT = 48;
        size_t size = 1;
        // Both signs start a new line, so the width is counted afresh. They have no entry of their
        // own to look up.
        if (rest[0] == '\n' || rest[0] == '\f') {
          width = 0;
        } else if (size_t end = rest.find('}'); rest[0] == '{' && end != rest.npos) {
          // A slot counts 48 whatever its name, so four of them leave room for 16 more. An opening
          // brace without a closing one is treated as an ordinary letter.
          width += SLOT;
          size = end + 1;
        } else {
          while (size < rest.size() && (rest[size] & 0xC0) == 0x80) ++size;
          // The loop above has added the continuation bytes of UTF-8, which begin with the bits
          // 10. A letter such as é is therefore looked up by both of its bytes and not by halves.
          const Value code = fonts["chars"][rest.substr(0, size)];
          if (code.isNone()) cache.fault(*base::format("%s: no letter for %s", key.text(), rest.substr(0, size)));
          width += widths[code.whole()].whole();
        }
        // The first text that is too wide ends the whole check, so one fault here does not mean
        // that the other texts fit.
        if (width > BOX) return cache.fault(*base::format("%s: too wide", key.text()));
        rest.remove_prefix(size);
      }
    }
  }

  // Everything that a row names by number exists.
  void checkGoods(const std::string& where, const Value& row) {
    // Says for a command which file holds the rows it refers to, and under which key. An empty
    // table means that the file itself is the list.
    struct Named {
      std::string_view command, file, table;
    };
    constexpr Named NAMED[] = {{"give_item", "items/pack.tdat", "items"},
                               {"take_item", "items/pack.tdat", "items"},
                               {"check_item", "items/pack.tdat", "items"},
                               {"give_kivvet", "kivvet/names.tdat", ""},
                               {"set_wild", "kivvet/names.tdat", ""},
                               {"trainer_battle", "trainers/trainers.tdat", "trainers"},
                               {"set_respawn", "region_map/heal_locations.tdat", "whiteout"},
                               {"play_sound", "audio/songs.tdat", ""},
                               {"play_fanfare", "audio/songs.tdat", ""},
                               {"play_music", "audio/songs.tdat", ""}};
    for (const Named& named : NAMED) {
      if (!(row[1] == named.command)) continue;
      // Each file is decoded on first use and kept in files_, because this runs for every row of
      // every script.
      auto known = files_.try_emplace(std::string(named.file));
      if (known.second) known.first->second = cache.data(std::string(named.file));
      const Value rows = named.table.empty() ? known.first->second : known.first->second[named.table];
      const Value id = row[named.command == "trainer_battle" ? 3 : 2];
      // Numbers from 0x4000 up are not looked up as rows. An operand that is no number becomes -1
      // and is then looked for like any other id.
      if (id.whole(-1) < 0x4000 && rows[id.whole(-1)].isNone()) cache.fault(where + ": there is no such thing");
    }
  }
  std::map<std::string, Value> files_;

  void checkScripts() {
    for (const auto& [key, rows] : In(bundle["scripts"]))
      for (const auto& [n, row] : In(rows)) {
        std::string_view command = row[1].text();
        std::string where = *base::format("%s, row %d", key.text(), n.whole());
        checkGoods(where, row);
        // A plain jump has its target at 2, a conditional one at 3 behind the condition. For other
        // commands the target stays empty and the test below is skipped.
        Value target = command == "goto" || command == "call" ? row[2] : command == "goto_if" || command == "call_if" ? row[3] : Value();
        if (!target.isNone() && !bundle["scripts"][target.text()].isTable()) cache.fault(where + " leads nowhere");
        if ((command == "show_text" || command == "ask") && !bundle["text"][row[2].text()].isText()) cache.fault(where + " says nothing");
        // FLAG_NATIONAL_DEX would be reported, HomeTown would not, since it has small letters and
        // no underscore. The two warp commands are left out because they may name maps in
        // capitals.
        for (const auto& [m, operand] : In(row))  // a name in capitals was not replaced by a number
          if (m.whole() > 1 && operand.text().find('_') != std::string_view::npos &&
              operand.text().find_first_of("abcdefghijklmnopqrstuvwxyz") == std::string_view::npos && command != "warp" &&
              command != "set_warp")
            cache.fault(where + " does not know " + std::string(operand.text()));
      }
    for (const auto& [n, key] : In(bundle["std"]))
      if (!bundle["scripts"][key.text()].isTable()) cache.fault("a standard script is missing");
  }

  void checkSheets() {
    // The first four pictures are checked even when no event uses them.
    for (int id = 0; id < 4; ++id) sheets.insert(id);
    for (int id : sheets) {
      Value meta = cache.data(*base::format("ow_sprites/%d.meta", id));
      // Frames are stacked downwards: nine frames of 16 by 32 make a picture of 16 by 288, which
      // is 18432 bytes.
      cache.pixels(*base::format("ow_sprites/%d.rgba", id), meta["width"].whole(), meta["height"].whole() * meta["frameCount"].whole());
    }
  }

  Cache cache;
  Value registry, warps, connections, bundle, behaviours;
  std::map<std::string, Map> maps;
  std::set<Spot> reached;
  // Leads from the place where a person stands to the cells where that person lets the player off.
  std::map<Spot, std::vector<Spot>> ferries;
  std::set<int> sheets;
};

constexpr const char* EDITIONS[] = {"brakken", "sollow", "torvane", "garrith", "velmar"};

TEST(ThirdPracticeEdition, IsAWholeWorld) {
  for (const char* edition : EDITIONS) {
    World world(edition);
    // Walls have to be opened before the walk, or the places behind them would be reported as out
    // of reach.
    world.openWalls();
    world.walk();
    world.checkPlaces();
    world.checkScripts();
    world.checkWidths();
    world.checkSheets();
    for (const auto& [pair, name] : In(world.registry["voidFill"]["primary"])) world.checkWaves(std::string(pair.text()));
    // A lower bound, so that an import which loses maps cannot pass merely because fewer of them
    // are checked.
    EXPECT_GE(world.maps.size(), 19u);
    EXPECT_THAT(world.cache.faults, testing::IsEmpty()) << edition;
  }
}

// What one table names, the others have.
TEST(ThirdPracticeEdition, TablesFitTogether) {
  for (const char* edition : EDITIONS) {
    Cache cache(edition);
    auto kivvet = [&](const char* name) { return cache.data(*base::format("kivvet/%s.tdat", name)); };
    Value names = kivvet("names"), moves = kivvet("battle_moves")["moves"], moveNames = kivvet("move_names"),
          learnsets = kivvet("learnsets"), items = cache.data("items/pack.tdat")["items"], abilities = kivvet("abilities"),
          abilityNames = kivvet("ability_names");
    for (int move : {0, 33, 45, 165}) EXPECT_TRUE(moves[move].isTable()) << move;
    for (int item : {4, 13, 289, 346}) EXPECT_TRUE(items[item]["name"].isText()) << item;
    constexpr int HATS = 385;  // one frame for each weather
    for (const auto& [species, name] : In(names)) {
      const int n = species.whole();
      for (const char* name : {"types", "stats", "meta", "dex", "tmhm"})
        if (!kivvet(name)[n].isTable()) cache.fault(*base::format("species %d has no %s", n, name));
      // A move that can be learned needs both a name and a row of battle data, which come from
      // different files.
      for (const auto& [i, row] : In(learnsets[n]))
        if (!moveNames[row["move"].whole()].isText() || !moves[row["move"].whole()].isTable())
          cache.fault(*base::format("species %d learns nothing", n));
      if (!abilityNames[abilities[n][1].whole()].isText()) cache.fault(*base::format("species %d has no ability", n));
      for (const char* folder : {"front", "front_shiny"})
        cache.pixels(*base::format("kivvet/pics/%s/%d.rgba", folder, n), 64,
                     n == HATS                                               ? 256
                     : core::GameVersion::find(edition)->layout == "dunmere" ? 128
                                                                             : 64);
      cache.pixels(*base::format("kivvet/pics/back/%d.rgba", n), 64, 64);
      cache.pixels(*base::format("kivvet/icons/%d.rgba", n), 32, 64);
    }
    struct Area {
      const char* name;
      size_t slots;
    };
    // An area may be missing, but one that is present needs exactly its number of slots, and each
    // slot has to name a known species. The variants of a map go through the same check.
    auto checkWild = [&](const std::string& map, const Value& table) {
      for (const Area& area : {Area{"land", 12}, {"water", 5}, {"rocks", 5}, {"fishing", 10}}) {
        if (!table[area.name].isTable()) continue;
        if (table[area.name]["slots"].table()->length() != area.slots) cache.fault(map + ": " + area.name + " has other slots");
        for (const auto& [i, slot] : In(table[area.name]["slots"]))
          if (!names[slot["species"].whole()].isText()) cache.fault("nobody lives in " + map);
      }
    };
    for (const auto& [map, table] : In(cache.data("encounters.tdat"))) {
      checkWild(std::string(map.text()), table);
      for (const auto& [n, variant] : In(table["variants"])) checkWild(std::string(map.text()), variant);
    }
    for (const auto& [id, trainer] : In(cache.data("trainers/trainers.tdat")["trainers"]))
      for (const auto& [i, member] : In(trainer["party"]))
        if (!names[member["species"].whole()].isText()) cache.fault(*base::format("trainer %d brings nobody", id.whole()));
    for (const char* sheet : {"normal_fg", "normal_sh", "small_fg", "small_sh"})
      cache.pixels(*base::format("font/%s.rgba", sheet), 256, 512);
    for (const char* folder : {"chrome", "common", "title", "region_map", "storage"})
      for (const auto& [name, sheet] : In(cache.data(*base::format("ui/%s/manifest.tdat", folder))))
        if (sheet["file"].isText())
          cache.pixels(*base::format("ui/%s/%s", folder, sheet["file"].text()), sheet["w"].whole(),
                       sheet["h"].whole() * sheet["frames"].whole());
    // Every effect that does something, every evolution method and ability occurs somewhere.
    std::set<int> effects, methods, knownAbilities;
    for (const auto& [n, move] : In(moves)) effects.insert(move["effect"].whole());
    for (const auto& [n, rows] : In(kivvet("evolutions")))
      for (const auto& [i, row] : In(rows)) methods.insert(row["method"].whole());
    for (const auto& [n, pair] : In(abilities))
      for (const auto& [i, ability] : In(pair)) knownAbilities.insert(ability.whole());
    // Sets count each number once, so these are counts of different values. The first two are
    // exact: a new effect or method in the data also fails the test until the number here is
    // changed.
    EXPECT_EQ(effects.size(), 199u) << edition;
    EXPECT_EQ(methods.size(), 15u) << edition;
    EXPECT_GE(knownAbilities.size(), 77u) << edition;
    EXPECT_THAT(cache.faults, testing::IsEmpty()) << edition;
  }
}

TEST(ThirdPracticeEdition, SongsAndCriesCanBePlayed) {
  for (const char* edition : EDITIONS) {
    Cache cache(edition);
    Value index = cache.data("audio/index.tdat"), songs = cache.data("audio/songs.tdat");
    const size_t size = cache.bytes("audio/samples.bin").size();
    for (const auto& [id, song] : In(songs)) {
      auto fault = [&](const char* what) { cache.fault(*base::format("song %d %s", id.whole(), what)); };
      for (const auto& [n, track] : In(song["tracks"])) {
        const int rows = int(track.table()->length());
        // Rows are numbered from 1, so the length is also the number of the last one.
        Value last = track[rows];
        if (!(last[2] == "end" || last[2] == "loop")) fault("does not end");
        int round = 0;  // ticks from where it goes on
        // The target of a loop counts from 0 and the rows from 1, hence the + 1: with ten rows and
        // a target of 4, the ticks of rows 5 to 10 are added. A sum of zero would mean going round
        // forever while no time passes. For "end" nothing is added.
        for (int i = last[2] == "loop" ? last[3].whole() + 1 : rows + 1; i <= rows; ++i) round += track[i][1].whole();
        if (last[2] == "loop" && round <= 0) fault("goes round without any time");
        for (const auto& [i, row] : In(track))
          if (row[1].whole(-1) < 0 || (row[2] == "voice" && !song["voices"][row[3].whole()].isTable())) fault("has a broken row");
      }
      EXPECT_GT(song["duration"].number(), 0);
    }
    for (const auto& [map, song] : In(index["mapSongs"])) EXPECT_TRUE(songs[song.whole()].isTable()) << map.text();
    for (const auto& [role, song] : In(index["roles"])) EXPECT_TRUE(songs[song.whole()].isTable()) << role.text();
    // The roles that trainers ask for: without one, a battle would keep the song that was playing.
    for (const char* who : {"Trainer", "Leader", "Champion"})
      for (const char* when : {"battle", "victory"}) EXPECT_TRUE(index["roles"][std::string(when) + who].isNumber()) << when << who;
    // The role is optional; a trainer without one passes.
    for (const auto& [id, trainer] : In(cache.data("trainers/trainers.tdat")["trainers"]))
      EXPECT_TRUE(trainer["musicRole"].isNone() || index["roles"][trainer["musicRole"].text()].isNumber()) << id.whole();
    // Instruments are in tune: the loop repeats itself exactly after eight periods of a middle C.
    const std::string_view bytes = cache.bytes("audio/samples.bin");
    for (const auto& [id, sample] : In(index["samples"])) {
      if (!sample["loop"].isNumber()) continue;
      // The loop runs from its start to the end of the sample. Eight periods are measured in
      // samples: at a rate of 8372 they take 256, and that is the distance at which the wave
      // should look the same.
      const size_t from = size_t(sample["offset"].whole() + sample["loop"].whole()),
                   round = size_t(sample["length"].whole() - sample["loop"].whole()),
                   later = size_t(std::lround(sample["freq"].number() / 261.6256 * 8));
      double same = 0, all = 0;
      for (size_t i = 0; i < round; ++i) {
        // Samples are signed bytes. The remainder lets the comparison run on from the end of the
        // loop to its beginning, as playback does.
        const double now = int8_t(bytes.at(from + i)), then = int8_t(bytes.at(from + (i + later) % round));
        same += now * then;
        all += now * now;
      }
      // For a perfect repetition both sums are equal, and a wave out of step gives a much smaller
      // one. A silent loop fails too, as zero is not greater than zero.
      EXPECT_GT(same, all * 0.6) << edition << " " << id.whole();
    }
    for (const auto& [species, cry] : In(index["cryIds"])) {
      // A species leads to a cry, the cry to a sample, and the sample to a stretch of the common
      // file, which has to end within it.
      Value sample = index["samples"][index["cries"][cry.whole()]["sampleId"].whole()];
      EXPECT_TRUE(sample["length"].whole() > 1000 && size_t(sample["offset"].whole() + sample["length"].whole()) <= size)
          << species.whole();
    }
    EXPECT_THAT(cache.faults, testing::IsEmpty()) << edition;
  }
}

// Numbers that no rule prints reach the program through the manifest.
TEST(ThirdPracticeEdition, NamesConstants) {
  import::MemoryFiles files;
  // Only the manifests are copied, so the constants below cannot come from any other imported
  // file.
  for (const char* edition : EDITIONS)
    files.files[core::GameVersion::find(edition)->manifest()] =
        importedFiles(edition).files.at(core::GameVersion::find(edition)->manifest());
  core::GameVersion versions;
  import::Manifests manifests(files, versions);
  auto of = [&](const char* edition, const char* kind, const char* name) { return manifests.constants({edition}, kind)->get(name); };
  EXPECT_EQ(of("brakken", "songs", "SE_SLIDING_DOOR").whole(), 18);
  EXPECT_EQ(of("brakken", "event_objects", "OBJ_EVENT_GFX_YOUNGSTER").whole(), 18);
  // The same name stands for 18 in one edition and 35 in another, so constants have to be looked
  // up per edition.
  EXPECT_EQ(of("torvane", "event_objects", "OBJ_EVENT_GFX_YOUNGSTER").whole(), 35);
  EXPECT_EQ(of("torvane", "map_groups", "MAP_HOME_TOWN")["name"].text(), "HomeTown");
  for (const char* flag : {"FLAG_DEFEATED_CHAMP", "FLAG_SYS_USE_FLASH", "FLAG_SYS_CTRL_OBJ_DELETE", "FLAG_NATIONAL_DEX"})
    for (const char* edition : EDITIONS) EXPECT_TRUE(of(edition, "flags", flag).isNumber()) << flag;
  EXPECT_TRUE(of("torvane", "metatile_labels", "METATILE_SecretBase_PC").isNumber());
}

}  // namespace
}  // namespace practice
