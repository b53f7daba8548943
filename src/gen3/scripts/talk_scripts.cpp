/*
 * Converts a mod's talk, a table of simple rows, into script commands, so that `ScriptVm` executes
 * it like one of the cartridge's scripts. `adopt` stores the result in the bundle under a key made
 * from the owner, and `run` also starts it. `Writer` goes through the rows twice: first it
 * collects the labels, then it appends the converted rows to the script begun last. A row that it
 * cannot convert is reported to the owner, and the conversion goes on.
 */
#include "gen3/scripts/talk_scripts.hpp"

#include <set>

#include "gen3/creatures/kivvet.hpp"
#include "gen3/items/items_data.hpp"
#include "gen3/session/cells.hpp"

namespace gen3 {
namespace {

constexpr int EQUAL = 1, OTHER = 5;  // conditions

// A talk command whose name and operands are taken over unchanged. `check_item`, for instance,
// copies two operands and is followed by a comparison of the result with 1.
struct PlainCommand {
  std::string_view name;
  bool answers = false;  // it sets the result, which is compared with 1
  int operands = 1;
};
constexpr PlainCommand PLAIN_COMMANDS[] = {{"check_flag"},          {"set_flag"},          {"clear_flag"}, {"check_item", true, 2},
                                           {"take_item", false, 2}, {"check_money", true}, {"take_money"}, {"face_player", false, 0},
                                           {"play_sound"},          {"play_music"},        {"wait"}};

// Converts one talk. Each label begins a new script, and the rows before it end with a jump there.
class Writer {
 public:
  Writer(Space& space, std::string key, std::string_view owner) : space_(space), key_(std::move(key)), owner_(owner) { begin(key_); }

  void write(const Table& rows) {
    // The labels are collected first, because a jump may lead forward to one that is not yet
    // written.
    for (const auto& [place, row] : rows)
      if (row[1] == "label") labels_.insert(toText(row[2]));
    // A talk may jump to `end` without having that label; it is then added after the last row.
    const bool endsByItself = labels_.insert("end").second;
    for (const auto& [place, row] : rows) {
      row_ = place;
      if (row.isTable()) add(*row.table());
    }
    if (endsByItself) add(*list({"label", "end"}));
    put({"release"});
    put({"end"});
  }

 private:
  std::string labelKey(const Value& label) const { return key_ + "." + toText(label); }
  std::string target(const Value& label) const {
    if (!labels_.contains(toText(label))) report("a talk jumps to '" + toText(label) + "', which is no label of it");
    return labelKey(label);
  }
  void report(const std::string& what) const { space_.game.runtime.reportError(owner_, what + " (row " + toText(row_) + ")"); }
  // Replaces a script of the same key, so converting a talk again starts with an empty list. The
  // list is stored before it is filled; later rows reach it through `rows_`.
  void begin(const std::string& key) { space_.bundle->child("scripts").set(std::string_view(key), rows_ = list()); }
  void put(std::initializer_list<Value> row) { rows_->append(list(row)); }
  void compareResult(int with) { put({"compare", Flags::VAR_RESULT, with}); }

  static std::string words(const Value& text) {  // replaces the first generation's placeholder
    std::string made(text.text());
    // Replaces up to the closing brace, or to the end of the text if there is none. In `Hi
    // {RAM:name}!` the placeholder begins at 3 and the brace is at 12, so 12 + 1 - 3 = 10
    // characters give way: `Hi {STRVAR1}!`.
    for (size_t at = made.find("{RAM:"); at != made.npos; at = made.find("{RAM:", at))
      made.replace(at, std::min(made.find('}', at), made.size() - 1) + 1 - at, "{STRVAR1}");
    return made;
  }

  // `who`: "player", the local id of a person of the map, or the name of an NPC of this mod.
  void walk(const Value& who, const Value& way, int cells) {
    constexpr int LONGEST = 100;
    const Direction* dir = directionOf(way.text());
    if (!dir) return report("a talk leads somebody '" + toText(way) + "'");
    std::string step = "WALK_NORMAL_";
    // Subtracting 32 makes a lower-case letter upper-case, so `up` becomes `WALK_NORMAL_UP`.
    for (char c : dir->name) step += char(c - 32);
    auto track = list();
    for (int i = 0; i < std::min(cells, LONGEST); ++i) track->append(std::string_view(step));
    moveObject(who, track);
  }
  void moveObject(const Value& who, const Ref<Table>& track) {
    constexpr int AVATAR = 255;
    // A name becomes `owner:name`, which keeps people of different owners apart; a number passes
    // unchanged.
    put({"move", who == "player" ? Value(AVATAR) : who.isText() ? Value(owner_ + ":" + std::string(who.text())) : who, track});
    put({"wait_move", 0});
  }

  void giveKivvet(const Value& species, const Value& level) {
    const Kivvet* kivvet = space_.game.kivvet;
    const auto number = species.isNumber() || !kivvet ? std::optional(species.whole()) : kivvet->speciesFromName(species.text());
    if (!number) return report("a talk gives a '" + toText(species) + "', which nobody knows");
    put({"give_kivvet", *number, level.whole(5)});
  }

  void give(const Table& row) {
    const auto item = space_.game.itemsData->info(row.get(2));
    // Id 0 is accepted if the item has a row of its own.
    if (!item || (item->id == 0 && item->row.isNone())) return report("a talk gives a '" + toText(row.get(2)) + "', which is no item");
    const std::string full = key_ + ".full" + std::to_string(++full_);
    const Value &received = row.get(4), &noRoom = row.get(5);
    // Put before both texts, so that their `{STRVAR1}` can show the item's name.
    put({"string", 1, "item", row.get(2)});
    put({"give_item", row.get(2), row.get(3).whole(1)});
    // On result 0 the script `full` shows the refusal and ends the talk, so the rows after this
    // `give_item` are not executed. Its key carries a number because a talk can give several
    // items.
    compareResult(0);
    put({"goto_if", EQUAL, full});
    put({"play_fanfare", "MUS_OBTAIN_ITEM"});
    if (received.isText()) put({"show_text", words(received)});
    const std::string line = noRoom.isText() ? words(noRoom) : space_.game.strings("You have no room\nfor this!");
    space_.bundle->child("scripts").set(std::string_view(full), list({list({"show_text", line}), list({"end"})}));
  }

  void add(const Table& row) {
    const std::string_view name = row.get(1).text();
    if (name == "label") {
      const std::string key = labelKey(row.get(2));
      put({"goto", key});
      return begin(key);
    }
    if (name == "jump") return put({"goto", target(row.get(2))});
    if (name == "jump_if_true") return put({"goto_if", EQUAL, target(row.get(2))});
    if (name == "jump_if_false") return put({"goto_if", OTHER, target(row.get(2))});
    if (name == "show_text") return put({"show_text", words(row.get(2))});
    if (name == "heal_party") return put({"special", "HealPlayerParty"});
    if (name == "give_item") return give(row);
    if (name == "give_kivvet") return giveKivvet(row.get(2), row.get(3));
    if (name == "move_player") return walk("player", row.get(2), row.get(3).whole(1));
    if (name == "move_npc") return walk(row.get(2), row.get(3), row.get(4).whole(1));
    if (name == "emote") return moveObject(row.get(2), list({"EMOTE_EXCLAMATION_MARK"}));
    if (name == "push_screen") return put({"special", row.get(2)});
    if (name == "warp") {
      constexpr int BY_CELL = 0xFF;
      return put({"warp", TalkScripts::mapId(space_.game, row.get(2).text()), BY_CELL, row.get(3), row.get(4)});
    }
    if (name == "ask") {
      put({"ask", words(row.get(2))});
      // After a question `jump_if_true` therefore jumps on result 1.
      return compareResult(1);
    }
    for (const PlainCommand& plain : PLAIN_COMMANDS) {
      if (plain.name != name) continue;
      auto made = list({name});
      for (int i = 0; i < plain.operands; ++i) made->set(i + 2, row.get(i + 2));
      rows_->append(made);
      if (plain.answers) compareResult(1);
      return;
    }
    report("the talk row '" + std::string(name) + "' has no meaning here");
  }

  Space& space_;
  const std::string key_;
  const std::string owner_;
  Value row_;  // number of the mod's row, from 1, for error messages
  Ref<Table> rows_;
  std::set<std::string, std::less<>> labels_;
  int full_ = 0;
};

}  // namespace

std::string TalkScripts::mapId(const Game& game, std::string_view name) {
  const std::string id = game.catalog.resolve(name);
  // An id that the catalog does not count among this game's maps gets the profile's prefix.
  return game.catalog.isGame3Map(id) ? id : std::string(game.profile().map.enginePrefix) + id;
}

Result<std::string> TalkScripts::adopt(Space& space, const Value& script, std::string_view owner) {
  if (script.isFunction()) return fail("a talk that is a function needs the first generation");
  if (!script.isTable()) return fail("no talk");
  // `Writer` uses the bundle without a check, so it has to be loaded by now.
  space.ensureBundle();
  const std::string key = "talk:" + std::string(owner);
  Writer(space, key, owner).write(*script.table());
  return key;
}

Result<int> TalkScripts::run(Space& space, const Value& script, std::string_view owner, const Value& localId, int dir) {
  // Checked before the conversion, which could replace the rows of a talk while it is being
  // executed: `ScriptVm` looks up the script by its key for each row.
  if (space.vm.isRunning()) return fail("a script runs");
  const Result<std::string> key = adopt(space, script, owner);
  if (!key) return fail(key.error());
  if (!space.startScript(*key, localId, dir)) return fail("it has no rows");
  // The caller can compare this with `runs()` later to see whether another run has started.
  return space.vm.runs();
}

}  // namespace gen3
