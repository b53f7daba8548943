// What A does on the map: talk, pick up, search, use a machine.
#include "base/logger.hpp"
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_moves.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "creatures/bag.hpp"
#include "gen1/overworld/follower.hpp"
#include "gen1/overworld/overworld_controller.hpp"
#include "gen1/scripts/commands.hpp"
#include "mods/loader.hpp"

namespace gen1 {

using core::Cell;
using core::CollPermissions;
using ::creatures::Bag;

// Looks for something that answers the press, from the most to the least specific: a person, the
// follower, the map's hook, a sign, a hidden item, a machine, and last a field move. The first
// that answers ends the search, so a hook can take over a sign, but not a person.
void OverworldController::interact() {
  captureSave(*game.save);  // screens read from it where the player stands
  const Cell from{player->cellX, player->cellY};
  const Spot ahead = spotAt(from + core::towards(player->facing));
  if (!ahead.grid) return;
  // Beyond the edge of the map only water is of interest; people and signs there do not answer.
  if (ahead.beyond) return offerSurf(ahead);
  const int x = ahead.cell.x, y = ahead.cell.y;
  Ref<Actor> object = npcAtCell(x, y);
  // A counter is talked across: with the player at x 3 facing right and the counter at 4, the
  // person at 5 answers.
  if (!object && ahead.code() == CollPermissions::COUNTER) {
    const Cell behind = ahead.cell + core::towards(player->facing);
    object = npcAtCell(behind.x, behind.y);
  }
  if (!object) object = npcAtCell(from.x, from.y);  // people from other machines can be walked through, so one may share the player's cell
  // A boulder is not talked to. It stays in `object`, so that hooks and signs go first and
  // `offerFieldMove` can deal with it at the end.
  if (object && object->def && object->def->get("move") != "push") return talkTo(object);
  if (follower_->pressedAt(ahead.cell)) return;
  bool over = false;
  if (!guarded("a press", [&] { over = scripts.onInteract(*this, x, y); }) || over || !player) return;
  if (Value sign = map->sign(x, y); !sign.isNone()) {
    beginTalk(nullptr);
    return speak(sign["text"].text(), nullptr, EndOfTalk{this});
  }
  if (Value item = hiddenItemAt(x, y); !item.isNone()) return findHidden(item);
  if (runSeparator(ahead.cell) || sitAtSlotMachine(ahead.cell)) return;
  offerFieldMove(ahead, object);
}

// --- a talk, from its first word to its last

void OverworldController::beginTalk(const Ref<Actor>& object) {
  talking_ = true;
  talkedTo_ = object;
}

// Also the way out after a failed hook. The person is let go before the old facing is restored, so
// a second call finds nobody to turn.
void OverworldController::endTalk() {
  talking_ = false;
  engaging = {};
  Ref<Actor> object = std::exchange(talkedTo_, nullptr);
  if (object && object->facingBeforeTalk) object->facing = *std::exchange(object->facingBeforeTalk, std::nullopt);
}

void OverworldController::talkTo(const Ref<Actor>& object) {
  if (object->moving && !scripted(*object)) {  // a person who had just begun a step goes back to the cell first
    object->targetX = object->cellX;
    object->targetY = object->cellY;
    // Once he is back, the talk starts over from the top and this time passes the check.
    return scriptMove(object, object->facing, 0, [this, object] { talkTo(object); });
  }
  beginTalk(object);
  Value text = object->def->get("text");
  if (!noNpcFacePlayer && !scripts.talk(map->id, text.text()).keepFacing) {
    // Must be noted before he turns, as `endTalk` turns him back to it.
    object->facingBeforeTalk = object->facing;
    object->facePlayer(*player);
  }
  speak(text.text(), object, EndOfTalk{this});
}

void OverworldController::showMapText(std::string_view text, const Ref<Actor>& object, Done after) {
  speak(text, object, std::move(after));
}

// Finds out what a text id stands for. A script for it wins over everything, then come the
// object's own roles as item or trainer, then the machines and shops of the dataset, and plain
// words last. Each way out must pass on `done`, or the talk would not end and the player would
// stand still for good.
void OverworldController::speak(std::string_view text, const Ref<Actor>& object, Done done) {
  if (Talk talk = scripts.talk(map->id, text))
    return runner->run(std::move(talk.script),
                       {.npc = object, .onDone = std::move(done), .checkpointOnDone = "release_npc", .source = talk.source});
  const Value row = object ? Value(object->def) : Value();
  if (row["item"].isText()) return pickUp(object, std::move(done));
  if (row["trainerClass"].isText()) {
    if (!trainerDefeated(*object)) return engageTrainer(object, std::move(done));
    // A beaten trainer without a line for afterwards falls through to the ordinary text of the
    // map.
    if (std::string after = line(headerOf(*object)["after"]); !after.empty()) return say(after, std::move(done));
  }
  std::string_view label = map->def->get("label").text();
  const Value pointer = game.dataset.textEntry(label, text);
  // Holds a copy of `done`, since the branches below still need the original.
  const auto end = [done](const Value&) { done(); };
  if (pointer["mart"].isTable()) return open("Mart", {pointer["mart"]}, end);
  if (pointer["nurse"].truthy()) return open("Nurse", {}, end);
  if (pointer["pc"].truthy()) return open("Computer", {}, end);
  if (pointer["statue"].truthy()) return say(statueText(), std::move(done));
  if (searchTrashCan(text, done)) return;
  const core::Data::Line words = game.dataset.resolveText(label, text);
  const bool silent = words.script || !words.text.isText();
  // The mods are asked only if there are no words and the dataset has no row either. If the fault
  // is laid on a mod, the warning below is left out.
  const bool isFromMod =
      silent && pointer.isNone() &&
      mods::blame(game.mods, "maps", map->id, map->id + ": '" + std::string(text) + "' is said there, but has no rows in map_scripts");
  if (silent && !isFromMod) Logger::warn("%s on %s needs a script", text, map->id);
  say(words.text.text(), std::move(done));
}

// --- items that lie on the map

void OverworldController::pickUp(const Ref<Actor>& ball, Done done) {
  std::string item(ball->def->get("item").text()), name = itemName(game, item);
  // The item goes into the bag first. If there is no room, the ball is not hidden and can be
  // picked up later.
  if (!Bag::add(*game.save, item, 1, game.data))
    return say(game.strings("{PLAYER} found\n%s!\fBut there is no\nroom for it!", name), std::move(done));
  hideObject(*this, map->id, std::string(ball->name()));
  say(game.strings("{PLAYER} found\n%s!", name), std::move(done), sounds::Get_Item1);
}

std::string OverworldController::hiddenFlag(const Value& item) const {
  // The flag is built from map and cell: on a map CAVE, an item at 3, 5 has `CAVE_hidden_3_5`. It
  // is part of the save, so moving an item in the dataset makes it count as not yet found.
  return map->id + "_hidden_" + std::to_string(item["x"].whole()) + "_" + std::to_string(item["y"].whole());
}

// An item already found is skipped, so another one listed for the same cell can still turn up.
Value OverworldController::hiddenItemAt(int x, int y) const {
  Value items = map->def->get("hiddenItems");
  for (int i = 1; items[i].isTable(); ++i)
    if (items[i]["x"] == x && items[i]["y"] == y && !game.save->get("flags")[hiddenFlag(items[i])].truthy()) return items[i];
  return {};
}

void OverworldController::findHidden(const Value& item) {
  beginTalk(nullptr);
  std::string id(item["item"].text()), name = itemName(game, id);
  if (!Bag::add(*game.save, id, 1, game.data))
    return say(game.strings("{PLAYER} found\n%s!\fBut there is no\nroom for it!", name), EndOfTalk{this});
  // Set only after the bag has taken the item; with a full bag it stays hidden here for another
  // try.
  flags().set(Value(hiddenFlag(item)), true);
  say(game.strings("{PLAYER} found\n%s!", name), EndOfTalk{this}, sounds::Get_Item1);
}

void OverworldController::offerMove(std::string_view move, std::string_view question) {
  // The answer comes after this call has returned and `move` is only a view, so its text must
  // outlive the box. The names from `moves` do.
  ask(game.strings(question, nameOf(move)), [this, move](bool yes) {
    if (yes) fieldMove(move, nullptr);
  });
}

void OverworldController::offerSurf(const Spot& ahead) {
  // Stays silent when the move cannot be used, unlike the tree and the boulder, which at least
  // describe themselves.
  if (CollPermissions::isWater(ahead.code()) && !player->surfing && partyMemberFor(moves::SURF))
    offerMove(moves::SURF, "The water is calm.\nUse %s?");
}

// Water, a young tree, a boulder: offers the field move for it if a creature of the party can use it.
void OverworldController::offerFieldMove(const Spot& ahead, const Ref<Actor>& object) {
  // `words` arrive translated, but `question` does not: `offerMove` translates it while filling in
  // the name of the move.
  auto offer = [this](std::string_view move, std::string_view words, std::string_view question) {
    if (partyMemberFor(move))
      offerMove(move, question);
    else
      say(words);
  };
  if (object) {
    // With strength already in use there is nothing to offer, only a reminder.
    if (canPushBoulders_) return say(game.strings("Boulders can be\nmoved now."));
    return offer(moves::STRENGTH, game.strings("A big boulder. A\nstrong KIVVET can\vmove it."), "A big boulder.\nUse %s?");
  }
  if (ahead.code() == CollPermissions::TREE)
    return offer(moves::CUT, game.strings("This tree can\nbe cut down."), "This tree can\nbe cut down.\fUse %s?");
  offerSurf(ahead);
}

// --- gyms

std::string OverworldController::statueText() const {
  auto about = [&](const char* key) { return scripts.get(map->id, key); };
  // A gym without a city name shows the map's id. The rival is listed from the start, the player
  // once the badge is in his inventory.
  std::string text = game.strings("%s\nKIVVET GYM\vLEADER: %s\fWINNERS:\n{RIVAL}", about("city").text(map->id), about("leader").text());
  if (game.save->get("inventory")[about("badge").text()].truthy()) text += "\v{PLAYER}";
  return text;
}

// Fifteen trash cans, however they are numbered. One hides the first switch, a can beside it the second.
bool OverworldController::searchTrashCan(std::string_view text, const Done& done) {
  static constexpr int APART = 2;
  static constexpr std::string_view STEM = "TEXT_TOWN5GYM_CAN";
  if (!text.starts_with(STEM)) return false;
  // The number after the stem: `TEXT_TOWN5GYM_CAN12` gives 12.
  const int can = std::atoi(std::string(text.substr(STEM.size())).c_str());
  Table &puzzle = game.save->child("trashPuzzle"), &set = flags();
  if (set.get(flags::EVENT_2ND_LOCK_OPENED).truthy()) {
    say(game.strings("Nope! There's\nonly trash here."), done);
    return true;
  }
  // Twice the draw, so the first switch lies under a can with an even number: a draw of 3 gives
  // can 6.
  auto hide = [&] { puzzle.set("first", 2 * game.services.chance.draw(0, 7)); };
  if (!puzzle.get("first").isNumber()) hide();
  if (!set.get(flags::EVENT_1ST_LOCK_OPENED).truthy()) {
    if (can != puzzle.get("first").whole()) {
      say(game.strings("Nope! There's\nonly trash here."), done);
      return true;
    }
    set.set(flags::EVENT_1ST_LOCK_OPENED, true);
    // The second switch is measured from this can, so it is stored apart from `first`, which may
    // change before the player returns.
    puzzle.set("opened", can);  // `first` is drawn anew in the town outside the gym
    say(game.strings("Hey! There's a\nswitch under the\vtrash!\fThe 1st lock\nopened!"), done, sounds::Switch);
    return true;
  }
  // Finds a can's cell through the sign that carries its text, so the puzzle depends on where the
  // cans stand and not on how they are numbered.
  auto place = [&, signs = map->def->get("signs")](int number) {
    int i = 1;
    while (signs[i].isTable() && !(signs[i]["text"] == std::string(STEM) + std::to_string(number))) ++i;
    return Cell{signs[i]["x"].whole(), signs[i]["y"].whole()};
  };
  // If no opened can is stored, `first` takes its place.
  const Cell here = place(can), opened = place(puzzle.get("opened").whole(puzzle.get("first").whole()));
  // Columns and rows apart are added up. From a can at 1, 7 the one at 3, 7 is 2 away and opens
  // the lock; the same can again is 0 away and resets both.
  if (std::abs(here.x - opened.x) + std::abs(here.y - opened.y) == APART) {
    set.set(flags::EVENT_2ND_LOCK_OPENED, true);
    undoBlock(2, 2);
    say(game.strings("The 2nd lock\nopened!\fThe door is open!"), done, sounds::Go_Inside);
    return true;
  }
  // A wrong guess closes the first lock too and draws a new can for it. The old `opened` may stay,
  // as the next first switch overwrites it.
  set.set(flags::EVENT_1ST_LOCK_OPENED, {});
  hide();
  say(game.strings("Nope! There's\nonly trash here.\fHey! The locks\nwere reset!"), done, sounds::Denied);
  return true;
}

// --- machines

bool OverworldController::runSeparator(Cell cell) {
  // Armed between the request and the use. The box's callback clears the one flag and sets the
  // other, so the machine runs once.
  const bool armed = flags().get(flags::EVENT_TINKER_SAID_USE_CELL_SEPARATOR).truthy() &&
                     !flags().get(flags::EVENT_USED_CELL_SEPARATOR_ON_TINKER).truthy();
  if (map->id != maps::TINKERS_HOUSE || cell != Cell{1, 4} || !armed) return false;
  beginTalk(nullptr);
  say(
      game.strings("{PLAYER} started\nthe CELL\vSEPARATOR!"),
      [this] {
        Table& set = flags();
        for (std::string_view flag : {flags::EVENT_USED_CELL_SEPARATOR_ON_TINKER, flags::EVENT_MET_TINKER, flags::EVENT_MET_TINKER_2})
          set.set(flag, true);
        set.set(flags::EVENT_TINKER_SAID_USE_CELL_SEPARATOR, {});
        // The two objects change places only after the text has closed, and the talk ends last, so
        // the player cannot act in between.
        hideObject(*this, maps::TINKERS_HOUSE, objects::TINKERSHOUSE_TINKER_KIVVET);
        showObject(*this, maps::TINKERS_HOUSE, objects::TINKERSHOUSE_TINKER1);
        endTalk();
      },
      sounds::Switch);
  return true;
}

bool OverworldController::sitAtSlotMachine(Cell cell) {
  Value seats = game.dataset["field"]["slotMachines"][map->id];
  for (int seat = 1; seats[seat].isTable(); ++seat) {
    if (seats[seat]["x"] != cell.x || seats[seat]["y"] != cell.y) continue;
    beginTalk(nullptr);
    const Table& save = *game.save;
    // The last seat in the list is the broken one, recognised by having no row after it. With a
    // single seat listed, that one is broken.
    if (seats[seat + 1].isNone()) {
      say(game.strings("OUT OF ORDER\nThis one is\vbroken."), EndOfTalk{this});
      return true;
    }
    if (!save.get("inventory")[items::COIN_CASE].truthy()) {
      say(game.strings("You need a\n%s to play.", itemName(game, items::COIN_CASE)), EndOfTalk{this});
      return true;
    }
    if (save.get("coins").whole() <= 0) {
      say(game.strings("You have no\ncoins."), EndOfTalk{this});
      return true;
    }
    // The talk stays open through the question and the game. A refusal ends it here, otherwise the
    // closing of the machine does.
    ask(game.strings("A slot machine!\nWant to play?"), [this, seat](bool yes) {
      if (!yes) return endTalk();
      open("SlotMachine", {seat}, [this](const Value&) { endTalk(); });
    });
    return true;
  }
  return false;
}

// --- guards who count badges

void OverworldController::badgeGuardCheck(std::string_view badge, std::string_view flag, Done done) {
  // `stopAtBadgeGuard` passes over guards whose flag is set, so this answer is for other callers.
  if (flags().get(flag).truthy()) return say(game.strings("Go right ahead!"), std::move(done));
  std::string name = itemName(game, badge);
  if (game.save->get("inventory")[badge].truthy()) {
    // From now on the flag alone lets the player pass, and the inventory is not looked at again.
    flags().set(flag, true);
    return say(game.strings("Oh! That is the\n%s!\fGo right ahead!", name), std::move(done), sounds::Get_Item1);
  }
  // The player is walked back one cell, out of the guard's row if he came straight at it. `done`
  // runs after that walk, so the talk holds him until he has arrived.
  say(game.strings("Only those with\nthe %s\vmay pass!", name),
      [this, done = std::move(done)] { scriptMove(player, core::opposite(player->facing), 1, done, true); });
}

}  // namespace gen1
