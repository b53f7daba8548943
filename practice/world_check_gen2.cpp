/*
 * Collects the faults of a generation 2 dataset as lines of text. `gen2WorldFaults` builds a
 * `SecondCheck`, whose base class loads the maps as grids of cell codes, and `world` runs the
 * checks in a fixed order. The pass over the scripts has to come before the walk: it notes the
 * places to which scripts carry the player, and opens the blocks that scripts replace. The walk
 * then marks the cells that can be reached, and the last check reads those marks.
 */
#include "practice/world_check.hpp"
#include "practice/world_walk.hpp"

namespace practice {
namespace {

// The longest name of a move or item, in bytes.
constexpr size_t NAME_LENGTH = 12;

// Operands that name something: command, which operand (from 1), in which table.
struct Named {
  std::string_view command;
  // A script row holds its command at 1, so operand n is found at `row[n + 1]`: the third operand
  // of `give_kivvet` is `row[4]`.
  int operand;
  std::string_view table;
};
// A command has one entry for each operand that names something. Operands that a row leaves out
// are passed over, so optional ones can be listed too.
constexpr Named NAMED[] = {{"give_item", 1, "items"},    {"take_item", 1, "items"},        {"check_item", 1, "items"},
                           {"give_kivvet", 1, "kivvet"}, {"give_kivvet", 3, "items"},      {"open_mart", 1, "marts"},
                           {"warp", 1, "maps"},          {"variable_sprite", 2, "sprites"}};
// Commands whose last operand is the key of another script, whatever stands before it.
constexpr std::string_view JUMPS[] = {"jump", "jump_if_true", "jump_if_false", "jump_if", "call"};
// Commands whose first operand is the name of an object, or "player".
constexpr std::string_view OF_OBJECTS[] = {"face_object", "hide_object", "show_object", "place_npc",
                                           "walk_npc",    "follow",      "emote",       "set_beaten"};

template <class List>
bool has(const List& list, std::string_view name) {
  return std::ranges::find(list, name) != std::end(list);
}

// Serves for one run: `world` moves the list of faults out at its end.
class SecondCheck : WorldWalk {
 public:
  explicit SecondCheck(const core::Data& data) : WorldWalk(data) {}

  std::vector<std::string> world(const std::function<bool(const std::string&)>& exists) {
    for (auto& [id, map] : maps_) {
      checkWarps(map);
      checkConnections(map);
      checkPeople(map);
    }
    // Must precede `walk`, which needs the opened blocks and the complete `carried_`.
    for (const auto& [key, rows] : *data_["scripts"].table()) checkScript(std::string(key.text()), rows);
    checkEncounters();
    checkCreatures();
    checkBattles();
    checkSounds();
    for (const auto& [label, line] : *data_["rom_text"].table()) checkWidth(label.text(), line.text());
    for (const auto& [key, line] : *data_["text"].table()) checkWidth(key.text(), line.text());
    checkFiles(data_.tables(), exists);
    Value start = data_["field"]["start"];
    walk(std::string(start["map"].text()), start["x"].whole(), start["y"].whole());
    // Every destination of a script counts as a starting point, without asking whether the script
    // itself can be reached. Cells that an earlier walk marked are not walked again.
    for (const auto& [map, x, y] : carried_) walk(map, x, y);
    for (const auto& [id, map] : maps_) checkReached(map);
    return std::move(faults_);
  }

 private:
  // A missing key is no fault here; callers that require a script report that themselves.
  void checkKey(const std::string& who, const Value& key) {
    if (!key.isNone()) exists("scripts", key, who);
  }

  void checkPeople(const Map& map) {
    std::set<std::string> names;
    each(map.def["hiddenItems"], [&](const Value& find, int) { exists("items", find["item"], map.id); });
    each(map.def["signs"], [&](const Value& sign, int i) {
      std::string who = map.id + ", sign " + std::to_string(i);
      // A sign is read from beside it, so its cell must not be one to walk on.
      if (isLand(map.code(sign["x"].whole(-1), sign["y"].whole(-1)))) addFault("%s: one can walk over it", who);
      if (sign["script"].isNone()) addFault("%s: no script", who);
      checkKey(who, sign["script"]);
    });
    each(map.def["coordEvents"], [&](const Value& spot, int) { checkKey(map.id, spot["script"]); });
    // These are tables by condition and not lists, so `each` would not find their entries.
    for (const char* kind : {"callbacks", "scenes"})
      if (Value keys = map.def[kind]; keys.isTable())
        for (const auto& [when, key] : *keys.table()) checkKey(map.id, key);
    each(map.def["objects"], [&](const Value& object, int) {
      std::string name = base::toText(object["name"]);
      int x = object["x"].whole(-1), y = object["y"].whole(-1);
      // The set is made anew for each map, so two maps may use the same name.
      if (!names.insert(name).second) addFault("%s: twice in %s", name, map.id);
      if (!isLand(map.code(x, y)) && map.code(x, y) != 0x71) addFault("%s: stands in a wall, on %d", name, map.code(x, y));
      // Names that begin with `VAR_` stand for a sprite that a script sets; `NAMED` checks the one
      // given to `variable_sprite`.
      if (!object["sprite"].text().starts_with("VAR_")) exists("sprites", object["sprite"], name);
      checkKey(name, object["script"]);
      if (!object["item"].isNone()) exists("items", object["item"], name);
      if (!object["trainerClass"].isNone()) {
        checkParty(name, object["trainerClass"], object["party"].whole());
        for (const char* line : {"battle", "won", "after"}) exists("text", object[line], name);
      }
      // Items and things that can be pushed need no words; everybody else needs a script or a
      // trainer class.
      bool thing = !object["item"].isNone() || object["move"] == "push";
      if (!thing && object["script"].isNone() && object["trainerClass"].isNone()) addFault("%s: has nothing to say", name);
    });
  }

  // Parties are counted from 1. An unknown trainer gives two faults, since its party cannot be
  // found either.
  void checkParty(const std::string& who, const Value& trainer, int party) {
    exists("trainers", trainer, who);
    if (data_["trainers"][trainer.text()]["parties"][party].isNone()) addFault("%s: no party %d", who, party);
  }

  void checkScript(const std::string& key, const Value& rows) {
    const Map* map = nullptr;
    // A script belongs to the map whose id in lower case, with a dot, begins its key. The dot
    // keeps a map "ROUTE1" from claiming "route12.sign". With no such map, `map` stays null and
    // replaced blocks are ignored.
    for (const auto& [id, one] : maps_) {
      std::string place = id;
      for (char& letter : place) letter = char(std::tolower(letter));
      if (key.starts_with(place + ".")) map = &one;
    }
    each(rows, [&](const Value& row, int) {
      std::string_view command = row[1].text();
      for (const Named& named : NAMED)
        if (command == named.command && !row[named.operand + 1].isNone()) exists(named.table, row[named.operand + 1], key);
      // The length of the row is also the index of its last element, the target of the jump.
      if (has(JUMPS, command)) exists("scripts", row[int(row.table()->length())], key);
      if (command == "show_text" || command == "ask") checkWidth(key, row[2].text());
      if (command == "warp") carried_.emplace_back(row[2].text(), row[3].whole(), row[4].whole());
      if (command == "start_battle" && row[2] == "trainer") checkParty(key, row[3], row[4].whole());
      if (has(OF_OBJECTS, command) && !(row[2] == "player")) checkObject(key, row[2].text());
      if (command == "replace_block" && map) openUp(map->id, row[2].whole(), row[3].whole(), row[4].whole());
      // Only names with the prefix `Sfx_` are looked up as sounds; other `play_` commands may name
      // something else.
      if (command.starts_with("play_") && row[2].text().starts_with("Sfx_") && data_["audio"]["sfx"][row[2].text()].isNone())
        addFault("%s: no sound %s", key, row[2].text());
      if (command == "play_music" && data_["audio"]["songs"][row[2].text()].isNone()) addFault("%s: no song %s", key, row[2].text());
    });
  }

  // Searches all maps, not just the script's own, so a name that exists anywhere passes.
  void checkObject(const std::string& who, std::string_view name) {
    bool found = false;
    for (const auto& [id, map] : maps_) each(map.def["objects"], [&](const Value& object, int) { found |= object["name"] == name; });
    if (!found) addFault("%s: nobody is called %s", who, name);
  }

  // A block that a script can remove does not count as a wall.
  void openUp(const std::string& id, int bx, int by, int block) {
    Map& map = maps_.find(id)->second;
    // Blocks are numbered from 0, lists from 1.
    Value codes = data_["tilesets"][map.def["tileset"].text()]["collision"][block + 1];
    if (codes.isNone()) return addFault("%s: no block %d", id, block);
    // Visits the four cells of the block, row by row. On a map 20 cells wide, block (3, 2) with i
    // = 3 is row 5, column 7, index 107. A code is replaced only if the new one is land, so a
    // script that closes a way never shuts out the walk, and the order of the scripts does not
    // decide what is open.
    for (int i = 0; i < 4; ++i)
      if (int& code = map.codes[size_t((by * 2 + i / 2) * map.width + bx * 2 + i % 2)]; isLand(codes[i + 1].whole()))
        code = codes[i + 1].whole();
  }

  // Anything but a list of exactly `count` slots is a fault; the slots that do exist are still
  // checked.
  void checkSlots(const std::string& who, const Value& slots, size_t count) {
    if (!slots.isTable() || slots.table()->length() != count) addFault("%s: not %d slots", who, count);
    each(slots, [&](const Value& slot, int) { exists("kivvet", slot["species"], who); });
  }

  void checkEncounters() {
    Value tables = data_["encounters"];
    for (const auto& [id, grass] : *tables["grass"].table()) {
      exists("maps", id, "grass");
      for (const char* hour : {"MORN", "DAY", "NITE"}) checkSlots(std::string(id.text()), grass["slots"][hour], 7);
    }
    for (const auto& [id, water] : *tables["water"].table()) {
      exists("maps", id, "water");
      checkSlots(std::string(id.text()), water["slots"], 3);
    }
    for (const auto& [id, map] : maps_) {
      if (Value group = map.def["fishGroup"]; tables["fishGroups"][group.text()].isNone()) addFault("%s: no fish", id);
      // Landmarks are checked only if the edition has a table of them. Their numbers start at 0,
      // hence the 1 added for the list.
      if (data_["landmarks"]["landmarks"].isTable() && data_["constants"]["landmarkOrder"][map.def["landmark"].whole() + 1].isNone())
        addFault("%s: no landmark", id);
    }
  }

  void checkCreatures() {
    for (const auto& [id, species] : *data_["kivvet"].table()) {
      // Entries without a name are passed over, here and in `checkSounds`.
      if (species["name"].isNone()) continue;
      std::string who(id.text());
      each(species["types"], [&](const Value& type, int) {
        if (data_["type_chart"]["types"][type.text()].isNone()) addFault("%s: no type %s", who, type.text());
      });
      each(species["levelMoves"], [&](const Value& entry, int) { exists("moves", entry["move"], who); });
      each(species["tmhm"], [&](const Value& move, int) { exists("moves", move, who); });
      each(species["eggMoves"], [&](const Value& move, int) { exists("moves", move, who); });
      each(species["items"], [&](const Value& item, int) { exists("items", item, who); });
      // The item is optional, as not every evolution needs one.
      each(species["evolutions"], [&](const Value& next, int) {
        exists("kivvet", next["species"], who);
        if (!next["item"].isNone()) exists("items", next["item"], who);
      });
      if (data_["kivdex"][id.text()].isNone()) addFault("%s: no page in the book", who);
    }
    for (const char* kind : {"moves", "items"})
      for (const auto& [id, row] : *data_[kind].table())
        if (row["name"].text().empty() || row["name"].text().size() > NAME_LENGTH)
          addFault("%s: called \"%s\"", id.text(), row["name"].text());
  }

  void checkBattles() {
    for (const auto& [id, move] : *data_["moves"].table()) {
      if (data_["type_chart"]["types"][move["type"].text()].isNone()) addFault("%s: no type %s", id.text(), base::toText(move["type"]));
      // Checks only that the fields are present, not their values; a 0 passes.
      for (const char* field : {"accuracyRaw", "effectChanceRaw", "effect"})
        if (move[field].isNone()) addFault("%s: no %s", id.text(), field);
    }
    for (const auto& [id, trainer] : *data_["trainers"].table()) {
      std::string who(id.text());
      if (trainer["attributes"].table()->length() != 8) addFault("%s: not eight attributes", who);
      // Goes down from the trainer to its parties, from a party to its slots and from a slot to
      // its moves. Only a held item may be missing.
      each(trainer["parties"], [&](const Value& party, int) {
        each(party["party"], [&](const Value& slot, int) {
          exists("kivvet", slot["species"], who);
          if (!slot["item"].isNone()) exists("items", slot["item"], who);
          each(slot["moves"], [&](const Value& move, int) { exists("moves", move, who); });
        });
      });
    }
  }

  void checkSounds() {
    Value audio = data_["audio"];
    // Without songs a single fault is enough; going on would report every map.
    if (!audio["songs"].isTable()) return addFault("the edition is silent");
    for (const auto& [id, map] : maps_)
      if (audio["songs"][audio["mapSongs"][id].text()].isNone()) addFault("%s: no song", id);
    for (const auto& [id, species] : *data_["kivvet"].table())
      if (!species["name"].isNone() && audio["cries"][id.text()].isNone()) addFault("%s: no cry", id.text());
  }

  // Filled by `checkScript`, read by `world` once all scripts are done.
  std::vector<std::tuple<std::string, int, int>> carried_;  // where scripts take the player
};

}  // namespace

std::vector<std::string> gen2WorldFaults(const core::Data& data, const std::function<bool(const std::string&)>& exists) {
  return SecondCheck(data).world(exists);
}

}  // namespace practice
