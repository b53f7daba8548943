#include "practice/world_check.hpp"

#include <deque>
#include <set>

#include "base/format.hpp"

namespace practice {

using base::Table;
using base::Value;

namespace {

constexpr int COUNTER = 0x90, TEXT_WIDTH = 18;
struct Direction {
  std::string_view name, opposite;
  int dx, dy;
};
constexpr Direction DIRECTIONS[] = {{"up", "south", 0, -1}, {"down", "north", 0, 1}, {"left", "east", -1, 0}, {"right", "west", 1, 0}};
constexpr std::string_view SIDES[] = {"north", "south", "west", "east"};  // in the order of `DIRECTIONS`

bool isLand(int code) {
  static constexpr int WALLS[] = {0x07, 0x0F, 0x12, 0x15, 0x1A, 0x1D, 0x27, 0x2F, 0x62, 0x6A, 0xFF};
  int high = code & 0xF8;
  bool wall = std::find(std::begin(WALLS), std::end(WALLS), code) != std::end(WALLS) || code < 0 || code >> 4 == 9 ||
              ((high == 0x80 || high == 0x88) && code % 8 < 5);
  bool water = (code >> 4 == 2 && code != 0x23 && code != 0x2B) || code >> 4 == 3 || code >> 4 == 0xC;
  return !wall && !water && code >> 4 != 0xA;
}
// Sooner or later the player cuts saplings, crosses water and calms its currents.
bool opensLater(int code) { return code == 0x12 || code >> 4 == 3 || (code >> 4 == 2 && code != 0x27 && code != 0x2F); }
// They stand in the way until the story lets them go.
bool stepsAside(std::string_view object) {
  static constexpr std::string_view GUARDS[] = {"TOWN4CITY_GUARD2", "TOWN4CITY_CAVE_GUARD", "TOWN4CITY_GANG",  "TOWN9CITY_GANG1",
                                                "TOWN9CITY_GANG8",  "GAMECORNER_GANG",      "ROUTE12_SLEEPER", "ROUTE16_SLEEPER"};
  return std::find(std::begin(GUARDS), std::end(GUARDS), object) != std::end(GUARDS) || object.find("BOULDER") != object.npos;
}
// Ledges: right, left, up, down, then the four corners.
bool hops(int code, int direction) {
  static constexpr int BY_CODE[] = {8, 4, 1, 2, 8 | 2, 4 | 2, 8 | 1, 4 | 1};
  return code >> 4 == 0xA && (code & 15) < 8 && BY_CODE[code & 15] >> direction & 1;
}

struct Map {
  std::string id;
  Value def;
  int width = 0, height = 0;  // in cells
  std::vector<int> codes;
  std::set<std::pair<int, int>> taken, reached;

  int code(int x, int y) const { return x < 0 || y < 0 || x >= width || y >= height ? 0xFF : codes[size_t(y * width + x)]; }
  bool free(int x, int y) const { return (isLand(code(x, y)) || opensLater(code(x, y))) && !taken.contains({x, y}); }
  // Next to it, or with a counter between.
  bool canTalkTo(int x, int y) const {
    return std::any_of(std::begin(DIRECTIONS), std::end(DIRECTIONS), [&](const Direction& d) {
      return reached.contains({x + d.dx, y + d.dy}) ||
             (code(x + d.dx, y + d.dy) == COUNTER && reached.contains({x + 2 * d.dx, y + 2 * d.dy}));
    });
  }
};

template <class F>
void each(const Value& list, F body) {
  for (size_t i = 1; list.isTable() && i <= list.table()->length(); ++i) body(list[int(i)], int(i));
}

// Without these a battle stops; each with the number of its slots.
constexpr std::pair<std::string_view, int> BATTLE_TEXTS[] = {
    {"_WildDezAppearedText", 1},
    {"_HookedDezAttackedText", 1},
    {"_EnemyAppearedText", 1},
    {"_GhostCantBeIDdText", 0},
    {"_TrainerSentOutText", 2},
    {"_EnoughText", 0},
    {"_GoodText", 0},
    {"_OKExclamationText", 0},
    {"_ComeBackText", 0},
    {"_PlayerDez2Text", 1},
    {"_NoMovesLeftText", 1},
    {"_MoveDisabledText", 0},
    {"_MoveNoPPText", 0},
    {"_OutOfSafariBallsText", 0},
    {"_ButItFailedText", 0},
    {"_ScaredText", 1},
    {"_HurtItselfText", 0},
    {"_AIBattleWithdrawText", 2},
    {"_AIBattleUseItemText", 3},
    {"_NothingHappenedText", 0},
    {"_MoveIsDisabledText", 2},
    {"_MoveWasDisabledText", 2},
    {"_CriticalHitText", 0},
    {"_OHKOText", 0},
    {"_SuperEffectiveText", 0},
    {"_NotVeryEffectiveText", 0},
    {"_MultiHitText", 1},
    {"_HitXTimesText", 1},
    {"_CoinsScatteredText", 0},
    {"_MirrorMoveFailedText", 0},
    {"_StatusChangesEliminatedText", 0},
    {"_TooWeakSubstituteText", 0},
    {"_SubstituteText", 0},
    {"_NoEffectText", 0},
    {"_PlayerDezFaintedText", 1},
    {"_EnemyDezFaintedText", 1},
    {"_AlreadyOutText", 1},
    {"_NoWillText", 0},
    {"_GotAwayText", 0},
    {"_CantEscapeText", 0},
    {"_LearnedMove1Text", 2},
    {"_DidNotLearnText", 2},
    {"_SafariZoneEatingText", 1},
    {"_SafariZoneAngryText", 1},
    {"_WildRanText", 1},
    {"_ItemUseBallText00", 0},
    {"_ItemUseBallText03", 0},
    {"_ItemUseBallText04", 0},
    {"_ItemUseBallText05", 1},
    {"_ItemUseBallText06", 1},
    {"_DoYouWantToNicknameText", 0},
    {"_ThrowBallAtTrainerDezText1", 0},
    {"_ThrowBallAtTrainerDezText2", 0},
    {"DisplayBattleMenu.oldManName", 0},
    {"DisplayBattleMenu.profMentorName", 0},
};

struct Cell;

class Check {
 public:
  explicit Check(const core::Data& data) : data_(data) {
    for (const auto& [id, def] : *data_["maps"].table()) load(std::string(id.text()), def);
  }

  std::vector<std::string> world(const std::function<bool(const std::string&)>& exists) {
    for (auto& [id, map] : maps_) {
      checkWarps(map);
      checkSeams(map);
      checkSigns(map);
      checkObjects(map);
    }
    checkEncounters();
    checkCreatures();
    checkTexts();
    checkSounds();
    checkAnimations();
    checkFiles(data_.tables(), exists);
    Value boot = data_["field"]["boot"];
    walk(std::string(boot["startMap"].text()), boot["startX"].whole(), boot["startY"].whole());
    for (const auto& [id, map] : maps_) checkReached(map);
    return std::move(faults_);
  }
  std::vector<std::string> story();

 private:
  template <class... V>
  void wrong(std::string_view format, const V&... values) {
    faults_.push_back(*base::format(format, values...));
  }
  void exists(std::string_view table, const Value& id, const std::string& who) {
    if (data_[table][id.text()].isNone()) wrong("%s: no %s called %s", who, table, base::toText(id));
  }

  void load(const std::string& id, const Value& def) {
    Map map{id, def, def["width"].whole() * 2, def["height"].whole() * 2, {}, {}, {}};
    Value tileset = data_["tilesets"][def["tileset"].text()], blocks = def["blocks"];
    exists("tilesets", def["tileset"], id);
    map.codes.resize(size_t(map.width * map.height), 0xFF);
    if (!blocks.isTable() || int(blocks.table()->length()) != map.width * map.height / 4)
      return wrong("%s: %dx%d cells, but other blocks", id, map.width, map.height);
    if (tileset["collision"][def["borderBlock"].whole(-1) + 1].isNone()) wrong("%s: no border", id);
    each(blocks, [&](const Value& block, int i) {
      Value codes = tileset["collision"][block.whole(-1) + 1];
      if (codes.isNone() || tileset["blocks"][block.whole() + 1].isNone()) return wrong("%s: no block %s", id, base::toText(block));
      int x = (i - 1) % (map.width / 2) * 2, y = (i - 1) / (map.width / 2) * 2;
      for (int cell = 0; cell < 4; ++cell) map.codes[size_t((y + cell / 2) * map.width + x + cell % 2)] = codes[cell + 1].whole(0xFF);
    });
    each(def["objects"], [&](const Value& object, int) {
      if (!object["hidden"].truthy() && !stepsAside(object["name"].text())) map.taken.insert({object["x"].whole(), object["y"].whole()});
    });
    maps_[id] = std::move(map);
  }

  Map* find(const Value& id) {
    auto found = maps_.find(id.text());
    return found == maps_.end() ? nullptr : &found->second;
  }

  // Where a warp leads: through "LAST_MAP" to every map outside that has a way in.
  std::vector<std::pair<Map*, Value>> behind(const Map& map, const Value& warp) {
    std::vector<std::pair<Map*, Value>> ends;
    for (auto& [id, other] : maps_) {
      bool last = warp["destMap"] == "LAST_MAP", entrance = false;
      if (last && other.def["outdoor"].truthy()) each(other.def["warps"], [&](const Value& w, int) { entrance |= w["destMap"] == map.id; });
      if (last ? entrance : warp["destMap"] == id) ends.emplace_back(&other, other.def["warps"][warp["destWarp"].whole()]);
    }
    return ends;
  }

  void checkWarps(Map& map) {
    each(map.def["warps"], [&](const Value& warp, int i) {
      std::string who = map.id + ", warp " + std::to_string(i);
      if (int code = map.code(warp["x"].whole(-1), warp["y"].whole(-1)); code < 0x60 || code > 0x7F)
        wrong("%s: lies on code %d", who, code);
      auto ends = behind(map, warp);
      if (ends.empty()) wrong("%s leads nowhere", who);
      for (auto& [to, arrival] : ends) {
        if (arrival.isNone()) {
          wrong("%s: %s has no warp %s", who, to->id, base::toText(warp["destWarp"]));
          continue;
        }
        auto back = behind(*to, arrival);
        if (std::none_of(back.begin(), back.end(), [&](const auto& end) { return end.first == &map; }))
          wrong("%s: no way back from %s", who, to->id);
      }
    });
  }

  void checkSeams(Map& map) {
    for (int side = 0; side < 4; ++side) {
      Value seam = map.def["connections"][SIDES[side]];
      if (seam.isNone()) continue;
      Map* other = find(seam["map"]);
      if (!other) {
        wrong("%s: no map %s beyond the %s side", map.id, base::toText(seam["map"]), SIDES[side]);
        continue;
      }
      Value back = other->def["connections"][DIRECTIONS[side].opposite];
      if (!(back["map"] == map.id) || back["offset"].whole() != -seam["offset"].whole()) wrong("%s and %s do not join", map.id, other->id);
    }
  }

  void checkLine(const std::string& who, const Value& label) { exists("text", label, who); }

  void checkPointer(const Map& map, const Value& text, const std::string& who) {
    Value entry = data_.textEntry(map.def["label"].text(), text.text());
    if (entry.isNone()) return wrong("%s: no text pointer %s", who, base::toText(text));
    if (!entry["text"].isNone()) checkLine(who, entry["text"]);
    each(entry["mart"], [&](const Value& item, int) { exists("items", item, who); });
  }

  void checkSigns(const Map& map) {
    each(map.def["hiddenItems"], [&](const Value& find, int) { exists("items", find["item"], map.id); });
    each(map.def["signs"], [&](const Value& sign, int i) {
      std::string who = map.id + ", sign " + std::to_string(i);
      if (isLand(map.code(sign["x"].whole(-1), sign["y"].whole(-1)))) wrong("%s: one can walk over it", who);
      checkPointer(map, sign["text"], who);
    });
  }

  void checkObjects(const Map& map) {
    std::set<std::string> names;
    std::set<std::pair<int, int>> places;
    each(map.def["objects"], [&](const Value& object, int i) {
      std::string name = base::toText(object["name"]);
      int x = object["x"].whole(-1), y = object["y"].whole(-1);
      if (!names.insert(name).second) wrong("%s: twice in %s", name, map.id);
      if (!object["hidden"].truthy() && !places.insert({x, y}).second) wrong("%s: somebody else stands there", name);
      if (x < 0 || y < 0 || x >= map.width || y >= map.height) wrong("%s: outside of %s", name, map.id);
      exists("sprites", object["sprite"], name);
      if (!object["item"].isNone()) return exists("items", object["item"], name);
      checkPointer(map, object["text"], name);
      if (object["trainerClass"].isNone()) return;
      exists("trainers", object["trainerClass"], name);
      if (data_["trainers"][object["trainerClass"].text()]["parties"][object["party"].whole()].isNone())
        wrong("%s: no party %s", name, base::toText(object["party"]));
      Value header = data_.trainerHeader(map.def["label"].text(), i);
      for (const char* line : {"battle", "won", "after"}) checkLine(name, header[line]);
    });
  }

  void checkEncounters() {
    for (const auto& [id, groups] : *data_["encounters"].table()) {
      if (!find(id)) wrong("encounters on %s, which is no map", id.text());
      for (const auto& [kind, group] : *groups.table()) {
        int chance = 0;
        each(group["slots"], [&](const Value& slot, int) {
          exists("kivvet", slot["species"], std::string(id.text()));
          if (slot["chance"].whole() <= chance) wrong("encounters on %s: a slot without a chance", id.text());
          chance = slot["chance"].whole();
        });
        if (chance != 256) wrong("encounters on %s: %d of 256", id.text(), chance);
      }
    }
  }

  void checkCreatures() {
    for (const auto& [id, species] : *data_["kivvet"].table()) {
      std::string who(id.text());
      each(species["types"], [&](const Value& type, int) {
        if (data_["type_chart"]["types"][type.text()].isNone()) wrong("%s: no type %s", who, type.text());
      });
      each(species["learnset"], [&](const Value& entry, int) { exists("moves", entry["move"], who); });
      each(species["tmhm"], [&](const Value& move, int) { exists("moves", move, who); });
      each(species["evolutions"], [&](const Value& next, int) {
        exists("kivvet", next["species"], who);
        if (next["method"] == "EVOLVE_ITEM") exists("items", next["item"], who);
      });
    }
    for (const auto& [id, move] : *data_["moves"].table())
      if (data_["type_chart"]["types"][move["type"].text()].isNone()) wrong("%s: no type %s", id.text(), base::toText(move["type"]));
    for (const auto& [id, item] : *data_["items"].table())
      if (!item["teaches"].isNone()) exists("moves", item["teaches"], std::string(id.text()));
    for (const auto& [id, trainer] : *data_["trainers"].table())
      each(trainer["parties"], [&](const Value& party, int) {
        each(party, [&](const Value& slot, int) { exists("kivvet", slot["species"], std::string(id.text())); });
      });
  }

  // Every letter is in the type, and no line is wider than the box. Slots count as nothing: they are filled later.
  void checkTexts() {
    for (auto [label, slots] : BATTLE_TEXTS) {
      std::string_view text = data_["text"][label].text();
      if (text.empty() || std::count(text.begin(), text.end(), '{') != slots) wrong("%s: needs %d slots", label, slots);
    }
    std::vector<std::string> letters;
    for (const auto& [letter, code] : *data_["font"]["chars"].table()) letters.emplace_back(letter.text());
    for (const auto& [label, line] : *data_["text"].table()) {
      int width = 0;
      for (std::string_view text = line.text(); !text.empty();) {
        if (size_t end = text[0] == '{' ? text.find('}') : std::string_view::npos; end != std::string_view::npos) {
          text.remove_prefix(end + 1);
          continue;
        }
        if (text[0] < 0x20 && text[0] > 0) {
          width = text[0] == 1 ? width : 0;
          text.remove_prefix(1);
          continue;
        }
        auto letter = std::find_if(letters.begin(), letters.end(), [&](const std::string& l) { return text.starts_with(l); });
        if (letter == letters.end()) {
          wrong("%s: no letter for %s", label.text(), text.substr(0, 3));
          break;
        }
        text.remove_prefix(letter->size());
        if (++width == TEXT_WIDTH + 1) wrong("%s: a line is too wide", label.text());
      }
    }
  }

  void checkSounds() {
    Value audio = data_["audio"], songs = audio["songs"];
    if (audio.isNone()) return;
    for (const auto& [id, map] : maps_)
      if (songs[audio["mapSongs"][id].text()].isNone()) wrong("%s: no song", id);
    for (const auto& [id, move] : *data_["moves"].table())
      if (audio["sfx"][move["anim"]["sound"].text()].isNone()) wrong("%s: no sound", id.text());
    for (const auto& [id, species] : *data_["kivvet"].table())
      if (audio["cries"][id.text()].isNone()) wrong("%s: no cry", id.text());
  }

  void checkAnimations() {
    Value tables = data_["battle_anims"];
    if (!tables["moveAnims"].isTable()) return;
    for (const auto& [id, play] : *tables["moveAnims"].table()) {
      each(play["seq"], [&, id = id](const Value& row, int) {
        if (!row["effect"].isNone()) return;
        Value steps = tables["subanims"][row["subanim"].text()]["blocks"];
        int tiles = tables["tilesheets"][row["tileset"].whole(-1)]["tiles"].whole();
        if (!steps.isTable()) return wrong("%s: nothing to play", id.text());
        each(steps, [&](const Value& step, int) {
          if (tables["baseCoords"][step["coord"].whole()].isNone()) wrong("%s: no place", id.text());
          each(tables["frameBlocks"][step["block"].whole()], [&](const Value& tile, int) {
            if (tile["tile"].whole() >= tiles) wrong("%s: no tile %d", id.text(), tile["tile"].whole());
          });
        });
      });
    }
    for (const auto& [id, move] : *data_["moves"].table())
      if (tables["moveAnims"][id.text()].isNone()) wrong("%s: no animation", id.text());
  }

  // Whatever names a file of the cache, wherever it stands.
  void checkFiles(const Value& value, const std::function<bool(const std::string&)>& exists) {
    for (const auto& [key, entry] : *value.table()) {
      if (entry.isTable()) checkFiles(entry, exists);
      std::string path(entry.text());
      if ((path.starts_with("assets/generated/") || path.starts_with("data/generated/")) && !exists(path)) wrong("no file %s", path);
    }
  }

  void walk(const std::string& start, int x, int y) {
    struct Step {
      Map* map;
      int x, y;
    };
    std::deque<Step> open;
    auto arrive = [&](Map* map, int cx, int cy) {
      if (map && map->reached.insert({cx, cy}).second) open.push_back({map, cx, cy});
    };
    arrive(find(start), x, y);
    while (!open.empty()) {
      auto [map, cx, cy] = open.front();
      open.pop_front();
      each(map->def["warps"], [&, map = map, cx = cx, cy = cy](const Value& warp, int) {
        if (warp["x"] == cx && warp["y"] == cy)
          for (auto& [to, arrival] : behind(*map, warp)) arrive(to, arrival["x"].whole(-1), arrival["y"].whole(-1));
      });
      for (int i = 0; i < 4; ++i) {
        int nx = cx + DIRECTIONS[i].dx, ny = cy + DIRECTIONS[i].dy;
        if (map->free(nx, ny)) arrive(map, nx, ny);
        if (hops(map->code(nx, ny), i) && map->free(nx + DIRECTIONS[i].dx, ny + DIRECTIONS[i].dy))
          arrive(map, nx + DIRECTIONS[i].dx, ny + DIRECTIONS[i].dy);
        Value seam = map->def["connections"][SIDES[i]];
        if (Map* other = nx < 0 || ny < 0 || nx >= map->width || ny >= map->height ? find(seam["map"]) : nullptr) {
          int shift = seam["offset"].whole(),
              ox = i < 2    ? cx - shift
                   : i == 2 ? other->width - 1
                            : 0,
              oy = i >= 2   ? cy - shift
                   : i == 0 ? other->height - 1
                            : 0;
          if (other->free(ox, oy)) arrive(other, ox, oy);
        }
      }
    }
  }

  void checkCell(const Cell& row);

  void checkReached(const Map& map) {
    if (map.reached.empty()) return wrong("nobody can walk to %s", map.id);
    each(map.def["warps"], [&](const Value& warp, int i) {
      if (!map.reached.contains({warp["x"].whole(), warp["y"].whole()})) wrong("nobody can walk to warp %d of %s", i, map.id);
    });
    for (const char* kind : {"signs", "objects", "hiddenItems"})
      each(map.def[kind], [&](const Value& thing, int i) {
        if (!map.canTalkTo(thing["x"].whole(), thing["y"].whole())) wrong("nobody can walk up to %s %d of %s", kind, i, map.id);
      });
  }

  const core::Data& data_;
  std::map<std::string, Map, std::less<>> maps_;
  std::vector<std::string> faults_;
};

// "free": one can stand there. "front": one can stand before it and press A. A map's id: the door to it. Else the object there.
struct Cell {
  std::string_view map, what;
  std::initializer_list<std::pair<int, int>> cells;
  int object = 0;  // its place in the list, where scenes count
};
constexpr Cell STORY[] = {
    {"HOME_HOUSE_2F", "free", {{3, 6}}},
    {"HOME_HOUSE_2F", "front", {{3, 5}}},
    {"HOME_TOWN",
     "free",
     {{5, 6},
      {10, 1},
      {10, 2},
      {10, 3},
      {10, 4},
      {10, 5},
      {10, 6},
      {10, 7},
      {9, 7},
      {9, 8},
      {9, 9},
      {9, 10},
      {9, 11},
      {9, 12},
      {10, 12},
      {11, 12},
      {12, 12}}},
    {"HOME_TOWN", "MENTORS_LAB", {{12, 11}}},
    {"MENTORS_LAB",
     "free",
     {{5, 11}, {5, 10}, {5, 9}, {5, 8}, {5, 7}, {5, 6}, {5, 5}, {5, 4}, {5, 3}, {6, 4}, {7, 4}, {8, 4}, {9, 4}, {4, 7}}},
    {"MENTORS_LAB", "front", {{4, 0}, {5, 0}, {0, 1}, {1, 1}}},
    {"MENTORS_LAB", "MENTORSLAB_RIVAL", {{4, 3}}, 1},
    {"TOWN2_CITY", "free", {{19, 9}, {19, 10}, {32, 8}, {32, 10}}},
    {"TOWN2_CITY", "ledge", {{32, 9}}},
    {"TOWN2_CITY", "TOWN2_GYM", {{32, 7}}},
    {"TOWN2_CITY", "TOWN2CITY_OLD_MAN_SLEEPY", {{18, 9}}},
    {"TOWN2_CITY", "TOWN2CITY_GIRL", {{17, 9}}},
    {"TOWN2_CITY", "TOWN2CITY_OLD_MAN", {{17, 5}}},
    {"TOWN2_MART", "free", {{3, 7}, {3, 6}, {3, 5}, {2, 5}}},
    {"TOWN2_MART", "TOWN2MART_CLERK", {{0, 5}}},
    {"TOWN2_SCHOOL_HOUSE", "front", {{3, 0}, {3, 4}}},
    {"ROUTE_22",
     "free",
     {{25, 5},
      {26, 5},
      {27, 5},
      {28, 5},
      {28, 4},
      {29, 4},
      {29, 5},
      {30, 4},
      {30, 5},
      {31, 4},
      {31, 5},
      {31, 6},
      {31, 7},
      {31, 8},
      {31, 9},
      {31, 10}}},
    {"ROUTE_22", "ROUTE22_RIVAL1", {{25, 5}}, 1},
    {"ROUTE_22", "ROUTE22_RIVAL2", {{25, 5}}, 2},
};

constexpr Cell STORY_OF_TWO[] = {
    {"HOME_TOWN", "free", {{8, 4}, {9, 4}, {9, 3}, {9, 5}, {11, 3}, {11, 2}, {10, 4}}},  // the mentor comes running
    {"HOME_TOWN", "HOMETOWN_MENTOR", {{8, 5}}, 1},
    {"MENTORS_LAB", "MENTORSLAB_STARTER_FIRE_KIV_BALL", {{6, 3}}, 2},
    {"MENTORS_LAB", "MENTORSLAB_STARTER_WATER_KIV_BALL", {{7, 3}}, 3},
    {"MENTORS_LAB", "MENTORSLAB_STARTER_GRASS_KIV_BALL", {{8, 3}}, 4},
    {"MENTORS_LAB", "MENTORSLAB_MENTOR1", {{5, 2}}, 5},
    {"MENTORS_LAB", "MENTORSLAB_KIVDEX1", {{2, 1}}, 6},
    {"MENTORS_LAB", "MENTORSLAB_KIVDEX2", {{3, 1}}, 7},
    {"MENTORS_LAB", "MENTORSLAB_MENTOR2", {{5, 10}}, 8},
};
constexpr Cell STORY_OF_THE_THIRD[] = {
    {"HOME_TOWN", "free", {{10, 0}, {11, 0}, {11, 1}, {11, 2}}},  {"HOME_TOWN", "HOMETOWN_MENTOR", {{10, 4}}, 1},
    {"MENTORS_LAB", "free", {{6, 3}, {8, 5}, {7, 5}, {6, 5}}},  // around the table
    {"MENTORS_LAB", "MENTORSLAB_FOLLOWER_KIV_BALL", {{7, 3}}, 2}, {"MENTORS_LAB", "MENTORSLAB_MENTOR1", {{5, 2}}, 3},
    {"MENTORS_LAB", "MENTORSLAB_KIVDEX1", {{2, 1}}, 4},           {"MENTORS_LAB", "MENTORSLAB_KIVDEX2", {{3, 1}}, 5},
    {"MENTORS_LAB", "MENTORSLAB_MENTOR2", {{5, 10}}, 6},          {"TOWN2_CITY", "TOWN2CITY_TUTOR", {{18, 9}}},
};

std::vector<std::string> Check::story() {
  Value boot = data_["field"]["boot"];
  walk(std::string(boot["startMap"].text()), boot["startX"].whole(), boot["startY"].whole());
  bool third = !data_["kivvet"]["FOLLOWER"].isNone();
  for (std::span<const Cell> cells : {std::span<const Cell>(STORY), third ? std::span<const Cell>(STORY_OF_THE_THIRD) : STORY_OF_TWO})
    for (const Cell& row : cells) checkCell(row);
  return std::move(faults_);
}

void Check::checkCell(const Cell& row) {
  Map* map = find(row.map);
  if (!map) return;
  for (auto [cx, cy] : row.cells) {
    int x = cx, y = cy;
    bool right = false;
    if (row.what == "free") {
      right = isLand(map->code(x, y));
    } else if (row.what == "front") {
      right = !isLand(map->code(x, y)) && map->canTalkTo(x, y);
    } else if (row.what == "ledge") {
      right = hops(map->code(x, y), 1);
    } else if (find(row.what)) {
      each(map->def["warps"], [&](const Value& warp, int) { right |= warp["x"] == x && warp["y"] == y && warp["destMap"] == row.what; });
    } else {
      each(map->def["objects"], [&](const Value& object, int i) {
        right |= object["name"] == row.what && object["x"] == x && object["y"] == y && (!row.object || row.object == i);
      });
    }
    if (!right) wrong("%s (%d,%d): %s", row.map, x, y, row.what);
  }
}

}  // namespace

std::vector<std::string> worldFaults(const core::Data& data, const std::function<bool(const std::string&)>& exists) {
  return Check(data).world(exists);
}
std::vector<std::string> storyFaults(const core::Data& data) { return Check(data).story(); }

}  // namespace practice
