/*
 * Looks for broken references and impossible places in a game's data and returns them as a list of
 * messages, not stopping at the first. One entry checks the whole world: maps, encounters,
 * creatures, texts, sounds and animations, and then walks from the place where the game starts.
 * The other walks too, and then compares the cells that scripted scenes count on with the maps.
 * Both collect into the fault list inherited from the walker and move it out at the end, so each
 * run needs a Check of its own. Data with a table of scripts goes to a separate world check
 * instead.
 */
#include "practice/world_check.hpp"

#include "practice/world_walk.hpp"

namespace practice {

namespace {

// Lines without which a battle stops; each with the number of its slots.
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

// Declared early because checkCell() takes a reference to it inside the class, while the tables of
// cells come after the class.
struct Cell;

// Inherits privately: the maps, the walk and the fault list are tools of the checks, and callers
// reach only world() and story().
class Check : WorldWalk {
 public:
  explicit Check(const core::Data& data) : WorldWalk(data) {}

  // The checks on single tables come first and do not need the walk. checkReached() judges a map
  // after the player has been sent through the world, so its loop has to stay behind walk(). The
  // parameter `exists` asks about files and hides the inherited exists(), which looks up a key in
  // a table; within this method the name means the former.
  std::vector<std::string> world(const std::function<bool(const std::string&)>& exists) {
    for (auto& [id, map] : maps_) {
      checkWarps(map);
      checkConnections(map);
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
    // A member is not moved by a plain return, hence the explicit move. It leaves the list without
    // defined content, so do not call world() or story() again on the same object.
    return std::move(faults_);
  }
  std::vector<std::string> story();

 private:
  void checkLine(const std::string& who, const Value& label) { exists("text", label, who); }

  // Texts are looked up under the label of the map, not under its id. Without an entry there is
  // one message and nothing more to follow. An entry need not have a text, as a shop may have only
  // its goods, so both parts are looked at separately.
  void checkPointer(const Map& map, const Value& text, const std::string& who) {
    Value entry = data_.textEntry(map.def["label"].text(), text.text());
    if (entry.isNone()) return addFault("%s: no text pointer %s", who, base::toText(text));
    if (!entry["text"].isNone()) checkLine(who, entry["text"]);
    each(entry["mart"], [&](const Value& item, int) { exists("items", item, who); });
  }

  // A sign has to stand on a cell that cannot be entered, since it is read from the cell before
  // it. A missing coordinate counts as -1, which lies outside of the map. Signs have no names, so
  // messages give their place in the list.
  void checkSigns(const Map& map) {
    each(map.def["hiddenItems"], [&](const Value& find, int) { exists("items", find["item"], map.id); });
    each(map.def["signs"], [&](const Value& sign, int i) {
      std::string who = map.id + ", sign " + std::to_string(i);
      if (isLand(map.code(sign["x"].whole(-1), sign["y"].whole(-1)))) addFault("%s: one can walk over it", who);
      checkPointer(map, sign["text"], who);
    });
  }

  // Both sets begin empty for each map: a name may return on another map, but not on the same one.
  void checkObjects(const Map& map) {
    std::set<std::string> names;
    std::set<std::pair<int, int>> places;
    each(map.def["objects"], [&](const Value& object, int i) {
      std::string name = base::toText(object["name"]);
      int x = object["x"].whole(-1), y = object["y"].whole(-1);
      if (!names.insert(name).second) addFault("%s: twice in %s", name, map.id);
      // Hidden objects are left out of `places` altogether, since scenes show them one after the
      // other. A hidden and a visible one may thus share (5,5), while a second visible one there
      // is reported.
      if (!object["hidden"].truthy() && !places.insert({x, y}).second) addFault("%s: somebody else stands there", name);
      if (x < 0 || y < 0 || x >= map.width || y >= map.height) addFault("%s: outside of %s", name, map.id);
      exists("sprites", object["sprite"], name);
      // An item to pick up ends here; neither a text nor a trainer is expected of it.
      if (!object["item"].isNone()) return exists("items", object["item"], name);
      checkPointer(map, object["text"], name);
      if (object["trainerClass"].isNone()) return;
      exists("trainers", object["trainerClass"], name);
      if (data_["trainers"][object["trainerClass"].text()]["parties"][object["party"].whole()].isNone())
        addFault("%s: no party %s", name, base::toText(object["party"]));
      // The lines of a trainer are found by the place of the object in the list, not by its name,
      // so a changed order of objects also changes which header belongs to whom.
      Value header = data_.trainerHeader(map.def["label"].text(), i);
      for (const char* line : {"battle", "won", "after"}) checkLine(name, header[line]);
    });
  }

  // The chances within a group are running totals, not shares. Totals of 128, 192 and 256 mean
  // shares of 128, 64 and 64 out of 256.
  void checkEncounters() {
    for (const auto& [id, groups] : *data_["encounters"].table()) {
      if (!find(id)) addFault("encounters on %s, which is no map", id.text());
      for (const auto& [kind, group] : *groups.table()) {
        int chance = 0;
        each(group["slots"], [&](const Value& slot, int) {
          exists("kivvet", slot["species"], std::string(id.text()));
          // A total that does not rise leaves its slot no share: after 128, another 128 could
          // never be drawn. Starting from 0 makes a first slot with 0 fail too.
          if (slot["chance"].whole() <= chance) addFault("encounters on %s: a slot without a chance", id.text());
          chance = slot["chance"].whole();
        });
        // The last total has to be exactly 256, or some draws would meet no slot. A group without
        // slots is reported as 0 of 256.
        if (chance != 256) addFault("encounters on %s: %d of 256", id.text(), chance);
      }
    }
  }

  // Follows the names by which creatures, moves, items and trainers refer to each other. Each id
  // has to lead to an entry of the other table; whether numbers such as levels make sense is not
  // looked at.
  void checkCreatures() {
    for (const auto& [id, species] : *data_["kivvet"].table()) {
      std::string who(id.text());
      each(species["types"], [&](const Value& type, int) {
        if (data_["type_chart"]["types"][type.text()].isNone()) addFault("%s: no type %s", who, type.text());
      });
      each(species["learnset"], [&](const Value& entry, int) { exists("moves", entry["move"], who); });
      each(species["tmhm"], [&](const Value& move, int) { exists("moves", move, who); });
      each(species["evolutions"], [&](const Value& next, int) {
        exists("kivvet", next["species"], who);
        // Only this kind of evolution names an item, so the others are not asked for one.
        if (next["method"] == "EVOLVE_ITEM") exists("items", next["item"], who);
      });
    }
    for (const auto& [id, move] : *data_["moves"].table())
      if (data_["type_chart"]["types"][move["type"].text()].isNone()) addFault("%s: no type %s", id.text(), base::toText(move["type"]));
    for (const auto& [id, item] : *data_["items"].table())
      if (!item["teaches"].isNone()) exists("moves", item["teaches"], std::string(id.text()));
    for (const auto& [id, trainer] : *data_["trainers"].table())
      each(trainer["parties"], [&](const Value& party, int) {
        // A party is itself a list of slots, hence the loop within the loop.
        each(party, [&](const Value& slot, int) { exists("kivvet", slot["species"], std::string(id.text())); });
      });
  }

  // The battle lines are checked for their slots, and then all texts, including those, for their
  // width.
  void checkTexts() {
    for (auto [label, slots] : BATTLE_TEXTS) {
      std::string_view text = data_["text"][label].text();
      // The number has to match exactly: a line for 2 slots fails with one "{" and with three. An
      // empty line is tested for by itself, because it has no "{" and would pass wherever 0 slots
      // are wanted.
      if (text.empty() || std::count(text.begin(), text.end(), '{') != slots) addFault("%s: needs %d slots", label, slots);
    }
    for (const auto& [label, line] : *data_["text"].table()) checkWidth(label.text(), line.text());
  }

  // Data without audio is accepted as it is. Otherwise each map, move and creature needs its
  // sound.
  void checkSounds() {
    Value audio = data_["audio"], songs = audio["songs"];
    if (audio.isNone()) return;
    for (const auto& [id, map] : maps_)
      if (songs[audio["mapSongs"][id].text()].isNone()) addFault("%s: no song", id);
    for (const auto& [id, move] : *data_["moves"].table())
      if (audio["sfx"][move["anim"]["sound"].text()].isNone()) addFault("%s: no sound", id.text());
    for (const auto& [id, species] : *data_["kivvet"].table())
      if (audio["cries"][id.text()].isNone()) addFault("%s: no cry", id.text());
  }

  // Follows each animation down to its tiles: a row names a subanimation, whose steps give a place
  // in `baseCoords` and a block in `frameBlocks`, and the block lists tiles of the sheet that the
  // row has chosen. The same block can therefore be right with one sheet and reach beyond the end
  // of another.
  void checkAnimations() {
    Value tables = data_["battle_anims"];
    if (!tables["moveAnims"].isTable()) return;
    for (const auto& [id, play] : *tables["moveAnims"].table()) {
      each(play["seq"], [&, id = id](const Value& row, int) {
        // A row with an effect draws no blocks, so there is nothing to follow.
        if (!row["effect"].isNone()) return;
        Value steps = tables["subanims"][row["subanim"].text()]["blocks"];
        int tiles = tables["tilesheets"][row["tileset"].whole(-1)]["tiles"].whole();
        if (!steps.isTable()) return addFault("%s: nothing to play", id.text());
        each(steps, [&](const Value& step, int) {
          if (tables["baseCoords"][step["coord"].whole()].isNone()) addFault("%s: no place", id.text());
          each(tables["frameBlocks"][step["block"].whole()], [&](const Value& tile, int) {
            // Tiles count from 0: on a sheet of 64, tile 63 is the last one and 64 is reported.
            if (tile["tile"].whole() >= tiles) addFault("%s: no tile %d", id.text(), tile["tile"].whole());
          });
        });
      });
    }
    // The loop above sees only animations that are there; this one finds moves that have none.
    for (const auto& [id, move] : *data_["moves"].table())
      if (tables["moveAnims"][id.text()].isNone()) addFault("%s: no animation", id.text());
  }

  void checkCell(const Cell& row);
};

// "free": the cell can be entered. "front": the player can stand before it and press A. A map's id: the door to it. Else the object there.
struct Cell {
  // "ledge" is possible too: a cell from which the player hops down.
  std::string_view map, what;
  std::initializer_list<std::pair<int, int>> cells;
  // With 0 the place does not matter. Any other value is compared with the index that each() hands
  // out.
  int object = 0;  // its place in the list, where scenes count
};
// Cells that are checked in all editions handled here. From (10,1) on, the cells of HOME_TOWN form
// an unbroken path, one step at a time, to (12,12), just below the door at (12,11). In TOWN2_CITY
// the ledge at (32,9) lies between two free cells, so the hop has a start and a landing. The two
// rivals of ROUTE_22 share (25,5) and are told apart by name and place in the list.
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

// The three balls take the places 2 to 4 in the list of the lab, so the mentor follows at 5. A new
// object before them would shift these numbers, and the scenes that use them.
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
// One ball instead of three moves the later objects of the lab up by two: MENTORSLAB_MENTOR1 is 3
// here and 5 above. (6,3), where a ball lies in the other table, has to be free here, because the
// scene leads around the table.
constexpr Cell STORY_OF_THE_THIRD[] = {
    {"HOME_TOWN", "free", {{10, 0}, {11, 0}, {11, 1}, {11, 2}}},  {"HOME_TOWN", "HOMETOWN_MENTOR", {{10, 4}}, 1},
    {"MENTORS_LAB", "free", {{6, 3}, {8, 5}, {7, 5}, {6, 5}}},  // around the table
    {"MENTORS_LAB", "MENTORSLAB_FOLLOWER_KIV_BALL", {{7, 3}}, 2}, {"MENTORS_LAB", "MENTORSLAB_MENTOR1", {{5, 2}}, 3},
    {"MENTORS_LAB", "MENTORSLAB_KIVDEX1", {{2, 1}}, 4},           {"MENTORS_LAB", "MENTORSLAB_KIVDEX2", {{3, 1}}, 5},
    {"MENTORS_LAB", "MENTORSLAB_MENTOR2", {{5, 10}}, 6},          {"TOWN2_CITY", "TOWN2CITY_TUTOR", {{18, 9}}},
};

// The walk comes before the cells, from the same start as in world(). The edition is told by its
// data: a creature with the id FOLLOWER selects the table of the third.
std::vector<std::string> Check::story() {
  Value boot = data_["field"]["boot"];
  walk(std::string(boot["startMap"].text()), boot["startX"].whole(), boot["startY"].whole());
  bool third = !data_["kivvet"]["FOLLOWER"].isNone();
  // The tables differ in length, so they are handled as spans. Naming the type for one branch is
  // enough; the other array is converted to it.
  for (std::span<const Cell> cells : {std::span<const Cell>(STORY), third ? std::span<const Cell>(STORY_OF_THE_THIRD) : STORY_OF_TWO})
    for (const Cell& row : cells) checkCell(row);
  return std::move(faults_);
}

// Tests each cell of a row by itself, so one row can give several messages. `what` is read in a
// fixed order: first the three key words, then the id of a map, and whatever is left is the name
// of an object. A map must therefore not share its id with an object that a row asks for.
void Check::checkCell(const Cell& row) {
  Map* map = find(row.map);
  // A map that the data does not have is passed over without a message.
  if (!map) return;
  for (auto [cx, cy] : row.cells) {
    int x = cx, y = cy;
    bool right = false;
    if (row.what == "free") {
      right = isLand(map->code(x, y));
    } else if (row.what == "front") {
      // Two things are needed: the cell itself is closed, and the player can face it from a place
      // where he can stand.
      right = !isLand(map->code(x, y)) && map->canTalkTo(x, y);
    } else if (row.what == "ledge") {
      right = hopsDown(map->code(x, y));
    } else if (find(row.what)) {
      // One fitting door is enough, hence the "|=". Position and destination have to agree in the
      // same warp, so a door at (12,11) to another map does not count.
      each(map->def["warps"], [&](const Value& warp, int) { right |= warp["x"] == x && warp["y"] == y && warp["destMap"] == row.what; });
    } else {
      each(map->def["objects"], [&](const Value& object, int i) {
        // Name, position and, if given, place in the list have to fit the same object.
        // ROUTE22_RIVAL2 at (25,5) fails if it is third in the list, although everything else is
        // right.
        right |= object["name"] == row.what && object["x"] == x && object["y"] == y && (!row.object || row.object == i);
      });
    }
    if (!right) addFault("%s (%d,%d): %s", row.map, x, y, row.what);
  }
}

}  // namespace

// A table of scripts marks data of the second generation, which has a check of its own. The choice
// is made before a Check is built, so that data never passes through the class above.
std::vector<std::string> worldFaults(const core::Data& data, const std::function<bool(const std::string&)>& exists) {
  return data["scripts"].isTable() ? gen2WorldFaults(data, exists) : Check(data).world(exists);
}
// Takes no `exists`, since the cells of the story are compared with the maps alone and no file is
// asked for.
std::vector<std::string> storyFaults(const core::Data& data) { return Check(data).story(); }

}  // namespace practice
