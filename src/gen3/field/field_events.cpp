// Events of cells: hidden items, cells that start a script or change the weather, holes and switches for boulders.
#include "gen3/audio/audio.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/coord_weather.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/itemfinder.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/items/bag.hpp"
#include "gen3/scripts/space.hpp"
#include "gen3/video/message_box.hpp"

namespace gen3 {

// Turns the events recorded for a map's cells into actions: it finds and hands over hidden items,
// starts scripts or weather when a cell is entered, and lets a moved boulder fall or press a
// switch. A found item is marked by a flag, which `isFound` checks and `showObtained` sets once
// the bag or coin case has taken the goods. The closing line is parked in `obtained_`, and
// `pollObtainSequence` has to be called repeatedly to show it. In the Dunmere profile a script
// does this work instead, and the code only passes it the numbers.
static constexpr int STDSTRING_COINS = 23, FIRST_HIDDEN_FLAG = 0x3E8, FLAG_COIN_CASE = 0x243;
static constexpr std::string_view FANFARE = "MUS_LEVEL_UP", HIDDEN_ITEM_SCRIPT = "EventScript_HiddenItemScript";

// --- the map's lists of events

Value Field::bgEvents(std::string_view map) const {
  // An empty name means the current map, whose loaded definition is used instead of a lookup.
  const std::string_view id = map.empty() ? std::string_view(game.map.current) : map;
  const MapDef* def = id == game.map.current ? game.map.def.get() : game.data->get("maps")[id].as<MapDef>();
  // The map's own list wins and the script bundle is the fallback. With neither, the result is no
  // table, so callers test `isTable` before they walk it.
  if (def && def->bgEvents) return def->bgEvents;
  return game.space ? game.space->ensureBundle().get("events")[id]["bgEvents"] : Value();
}

Value Field::coordEvents() const {
  if (game.map.def && game.map.def->coordEvents) return game.map.def->coordEvents;
  return game.space ? game.space->ensureBundle().get("events")[game.map.current]["coordEvents"] : Value();
}

static bool isHiddenItem(const Value& event) { return event["type"] == "hidden_item" || event["kind"] == 7; }

// An explicit flag wins; otherwise the item's number counts from 0x3E8, so that number 5 gives
// 1000 + 5 = 1005.
static std::optional<int> flagOf(const Value& hidden) {
  if (hidden["flag"].isNumber()) return hidden["flag"].whole();
  if (hidden["hiddenItemId"].isNumber()) return FIRST_HIDDEN_FLAG + hidden["hiddenItemId"].whole();
  return {};
}

// A record without a flag counts as found. It is therefore not offered, and code past this check
// may dereference `flagOf`.
static bool isFound(const Game& game, const Value& hidden) {
  const std::optional<int> flag = flagOf(hidden);
  return !flag || game.flags.getFlag(Value(game.session), *flag);
}

// Gives the first item on the cell that is not yet found, so two on one cell turn up one after the
// other. Items underfoot are included; `interactBuiltIn` sorts them out itself.
Value Field::hiddenItemAt(int x, int y) const {
  const Value events = bgEvents();
  for (int i = 1; events.isTable() && i <= int(events.table()->length()); ++i)
    if (Value event = events[i]; event["x"] == x && event["y"] == y && isHiddenItem(event) && !isFound(game, event)) return event;
  return {};
}

// --- hidden items

bool Field::pickUpHiddenItem(const Value& hidden) {
  if (hidden.isNone() || isFound(game, hidden)) return false;
  const int quantity = hidden["quantity"].whole(1);
  // Item 0 stands for coins.
  if (!game.profile().dunmere())
    return hidden["item"] == 0 ? obtainCoins(hidden, quantity) : obtainItem(hidden, quantity, "Text_FoundOneItem", 0);

  const std::string key = game.space ? game.space->scriptKey(HIDDEN_ITEM_SCRIPT) : std::string();
  if (key.empty()) return false;
  // Nothing is added or flagged here: the flag and the item go to the script as presets, which
  // must be in place before it starts.
  std::map<int, int>& arguments = game.space->vm.presetSpecial;
  arguments[0x8004] = *flagOf(hidden);
  arguments[0x8005] = hidden["item"].whole();
  if (game.space->startScript(key)) return true;
  arguments.clear();  // they must not reach the next script
  return false;
}

// A missing text gives an empty line, so an edition without it still completes the pickup.
static std::string eventLine(const Game& game, std::string_view key, const std::array<std::string, 3>& words) {
  const TextContext names{.playerName = game.session->name, .rivalName = game.session->rivalName, .stringVars = words};
  return game.texts.has(key) ? game.texts.box(key, names) : std::string();
}

// The flag is set and the session stored before anything is shown, so a lost message cannot bring
// the item back. Callers must have stored the goods already.
void Field::showObtained(const Value& hidden, std::string_view found, std::string_view put, const std::array<std::string, 3>& words,
                         int delay) {
  game.flags.setFlag(Value(game.session), *flagOf(hidden), true);
  if (game.space) game.space->persistSession();
  if (game.audio) game.audio->playFanfare(FANFARE);
  if (!game.messageBox) return;
  obtained_ = Obtained{game.messageBox->showStay(eventLine(game, found, words)), delay, eventLine(game, put, words)};
}

// Refusals also answer true, because the press of A has been used up, but they leave the flag
// alone so that the coins stay where they are. The amount is taken whole or not at all: with room
// for 5, a find of 10 is refused.
bool Field::obtainCoins(const Value& hidden, int quantity) {
  static constexpr std::string_view FOUND = "Text_FoundXCoins";
  const std::array<std::string, 3> words{std::to_string(quantity), game.texts.at("stdStrings", STDSTRING_COINS)};
  auto refuse = [&](std::string_view why) {
    say(eventLine(game, FOUND, words) + "\f" + eventLine(game, why, words));
    return true;
  };
  if (!game.flags.getFlag(Value(game.session), FLAG_COIN_CASE)) return refuse("Text_NothingToPutThemIn");
  if (Coins::get(session()) + quantity > Coins::MAX_COINS) return refuse("Text_CoinCaseIsFull");
  Coins::add(session(), quantity);
  showObtained(hidden, FOUND, "Text_PutCoinsAwayInCoinCase", words, 0);
  return true;
}

// The pockets' names follow each other from string 24, in the order of `Bag::POCKETS`; an unknown
// pocket gets the first one's name.
static int pocketString(std::string_view pocket) {
  static constexpr int FIRST_POCKET = 24;
  for (size_t i = 0; i < std::size(Bag::POCKETS); ++i)
    if (Bag::POCKETS[i] == pocket) return FIRST_POCKET + int(i);
  return FIRST_POCKET;
}

bool Field::obtainItem(const Value& hidden, int quantity, std::string_view foundText, int delay) {
  const Value item = hidden["item"];
  const ItemsData* items = game.itemsData;
  std::array<std::string, 3> words{"", items ? items->displayName(item) : toText(item)};
  // `Bag::add` stands last because it needs both the item data and a bag. If it fails, the flag
  // stays unset and the item can be found again later.
  if (!items || !session().bag || !Bag::add(*items, *session().bag, item, quantity, &game)) {
    say(eventLine(game, foundText, words) + "\f" + eventLine(game, "Text_TooBadBagFull", words));
    return true;
  }
  words[2] = game.texts.at("stdStrings", pocketString(items->pocketOf(item)));
  showObtained(hidden, foundText, "Text_PutItemAway", words, delay);
  return true;
}

// Digs up a single item whatever quantity is recorded, with a pause of 60 polls before the second
// line. In the Dunmere profile it merely closes the message.
bool Field::digUpUnderfootItem(const Value& hidden) {
  if (game.profile().dunmere()) {
    if (game.messageBox) game.messageBox->close();
    return false;
  }
  return !hidden.isNone() && !isFound(game, hidden) && obtainItem(hidden, 1, "Text_DugUpItemFromGround", 60);
}

void Field::pollObtainSequence() {
  if (!obtained_) return;
  const MessageBox* box = game.messageBox;
  // Another message has taken the box, so the second line is dropped instead of interrupting it.
  if (!box || box->number() != obtained_->message) return obtained_.reset();
  if (!box->isWaiting() || (game.audio && !game.audio->isFanfareFinished())) return;
  // The pause starts only after the text and the fanfare have ended. A delay of 60 takes 60 calls,
  // and the next one shows the line.
  if (obtained_->delay > 0) {
    --obtained_->delay;
    return;
  }
  // Taken out first, since the reset destroys the string.
  const std::string next = std::move(obtained_->after);
  obtained_.reset();
  say(next);
}

// --- the itemfinder

static std::string itemfinderText(Field& field, const std::optional<Itemfinder::Found>& found) {
  return eventLine(field.game, field.itemfinder->textKey(!found ? "nothing" : found->underfoot ? "onTop" : "nearby"), {});
}

Field::ItemfinderAnswer Field::scanForItems() {
  const auto found = itemfinder->scan();
  ItemfinderAnswer answer{found.has_value(), itemfinderText(*this, found)};
  if (found) {
    // The scan gives offsets from the avatar: at column 10, an offset of -3 means column 7.
    answer.x = game.player->cellX + found->itemX;
    answer.y = game.player->cellY + found->itemY;
    answer.underfoot = found->underfoot;
  }
  return answer;
}

// Used from the bag, the search starts once the bag is closed.
bool Field::useItemfinder() {
  const auto found = itemfinder->scan();
  if (!found) {
    say(itemfinderText(*this, found));
    return false;
  }
  // Locked before the bag closes, so that the avatar cannot walk away from the place where the
  // scan was made. `onDone` unlocks.
  lock();
  game.tasks.spawn([this, found = *found] {
    // False keeps the task for another try; true ends it.
    if (uiBusy()) return false;
    itemfinder->start({.result = found,
                       .facing = game.player->facing,
                       .onMessage = [this](std::string_view key, Done done) { say(eventLine(game, key, {}), std::move(done)); },
                       .onDone =
                           [this, found] {
                             if (found.underfoot) digUpUnderfootItem(found.item);
                             unlock();
                           }});
    return true;
  });
  return true;
}

// --- cells that trigger events

bool Field::tryCoordEvents(int cx, int cy) {
  if (!running_ || isLocked() || !game.space || !game.space->active() || scriptRunning()) return false;
  const Value events = coordEvents();
  for (int i = 1; events.isTable() && i <= int(events.table()->length()); ++i) {
    const Value event = events[i];
    if (!(event["x"] == cx && event["y"] == cy)) continue;
    if (CoordWeather::isWeatherEvent(event)) {
      const int elevation = event["elevation"].whole();
      // Elevation 0 fits every height. Weather does not end the search, so a script on the same
      // cell can still start.
      if (!elevation || elevation == game.player->currentElevation) coordWeather->run(event["var"].whole());
      continue;
    }
    const Value key = event["scriptKey"];
    if (!key.isText()) continue;
    const auto variable = ItemsData::asNumber(event["var"]);
    // An event without a variable is unconditional; otherwise it starts only while the variable
    // holds exactly the event's value.
    if (variable && game.flags.getVar(game.space->store(), int(*variable)) != event["value"].whole()) continue;
    if (game.linkPlayers) game.linkPlayers->forceSeatFacing(cx, cy);
    game.space->startScript(key.text(), {}, directionNumber(game.player->facing));
    return true;
  }
  return false;
}

// --- boulders

static bool fallThroughHole(Field& field, ObjectEvent& boulder) {
  Game& game = field.game;
  if (!Behaviors::isFallWarp(field.collision->behavior(boulder.cellX, boulder.cellY))) return false;
  // Keeps the boulder alive, since the list may give up its reference in `removeObject` while the
  // object is still used below.
  const Ref<ObjectEvent> kept(&boulder);
  if (game.audio) game.audio->playSe("SE_FALL");
  field.objects->removeObject(boulder.localId);
  boulder.moving = false;
  // The hole leads one floor down: clearing this flag shows the boulder there.
  const int below = boulder.def["trainerType"].whole();
  // 0 and 0xFFFF name no flag: the boulder has fallen, but none appears below.
  if (below <= 0 || below == 0xFFFF) return true;
  game.flags.setFlag(Value(game.session), below, false);
  field.objects->syncFlagVisibility(below, false);
  return true;
}

// Unlike `tryCoordEvents`, this ignores the event's variable: the first script on the cell starts.
static bool pressSwitch(Field& field, const Cell& at) {
  Game& game = field.game;
  if (!Behaviors::isStrengthButton(field.collision->behavior(at.x, at.y))) return false;
  if (!game.space || !game.space->active() || field.scriptRunning()) return false;
  const Value events = field.coordEvents();
  for (int i = 1; events.isTable() && i <= int(events.table()->length()); ++i) {
    const Value event = events[i];
    if (!(event["x"] == at.x && event["y"] == at.y) || !event["scriptKey"].isText()) continue;
    game.space->startScript(event["scriptKey"].text(), {}, directionNumber(game.player->facing));
    return true;
  }
  return false;
}

bool Field::onBoulderMoved(ObjectEvent& boulder) {
  if (!running_ || isLocked()) return false;
  const Cell at{boulder.cellX, boulder.cellY};
  const bool fell = fallThroughHole(*this, boulder);
  // The switch is asked first so that `||` cannot skip it after a fall. It gets the cell saved
  // above, because the boulder may be gone by now.
  return pressSwitch(*this, at) || fell;
}

}  // namespace gen3
