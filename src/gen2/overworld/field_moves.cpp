// Field moves and items on the map. Most moves need a badge, given by its number in the league.
#include "creatures/bag.hpp"
#include "gen2/battle/encounter.hpp"
#include "gen2/creatures/item_effects.hpp"
#include "gen2/creatures/learn_move.hpp"
#include "gen2/overworld/map_view.hpp"
#include "gen2/overworld/world_controller.hpp"
#include "gen2/scripts/decorations.hpp"
#include "gen2/session/clock.hpp"
#include "gen2/session/dialogue.hpp"
#include "gen2/session/save.hpp"

namespace gen2 {

using core::Cell;
using core::CollPermissions;

namespace {

// Cell codes that are compared with the code of the cell in front of the player.
constexpr int HEADBUTT_TREE = 0x15, WHIRLPOOL = 0x24, WATERFALL = 0x33;

struct FieldMove {
  std::string_view move;
  int badge;  // 0: none is needed
};
// A move missing from this table is refused by badgeFor(), so a new field move needs a row here as
// well as a branch in useFieldMove().
constexpr FieldMove FIELD_MOVES[] = {{"FLASH", 1}, {"CUT", 2},       {"STRENGTH", 3},   {"SURF", 4},
                                     {"FLY", 5},   {"WHIRLPOOL", 7}, {"WATERFALL", 8},  {"HEADBUTT", 0},
                                     {"DIG", 0},   {"TELEPORT", 0},  {"SOFTBOILED", 0}, {"MILK_DRINK", 0}};

// The number becomes part of the badge's key: SURF has 4 and asks for R2_BADGE_4. Moves with 0
// pass without a look at the badges.
bool badgeFor(const Game& game, std::string_view move) {
  for (const FieldMove& row : FIELD_MOVES)
    if (row.move == move)
      return row.badge == 0 || Save::holdsBadge(game.save->get("player")["badges"], "R2_BADGE_" + std::to_string(row.badge));
  return false;
}

// Move slots count from 1 and may be empty, so each is tested before its id is read.
bool knows(const Dez& dez, std::string_view move) {
  for (int i = 1; i <= dez.moveCount(); ++i)
    if (dez.move(i) && dez.move(i)->id == move) return true;
  return false;
}

}  // namespace

// Gives the first member in party order that knows the move, or null. Eggs are passed over, but HP
// is not looked at, so a fainted member counts too.
Ref<Dez> WorldController::memberWith(std::string_view move) const {
  for (int i = 1; i <= int(party().length()); ++i)
    if (Ref<Dez> dez = Dez::at(party(), i); dez && !dez->isEgg.value_or(false) && knows(*dez, move)) return dez;
  return nullptr;
}

// --- offered by A

bool WorldController::offerFieldMove(Cell at) {
  // Returns true only when a question was opened. A plain hint about a tree or wild water still
  // gives false.
  const Spot spot = spotAt(at);
  const int code = spot.code();
  // An empty move means that the cell has nothing to offer.
  struct Offer {
    std::string_view move;
    const char* question = "";
  };
  Offer offer;
  // Whirlpool and waterfall are tested before water in general, so that they get their own
  // question and not the one for SURF. A waterfall is offered only to a player who faces up.
  if (code == CollPermissions::TREE)
    offer = {"CUT", "This tree can\nbe cut down.\fUse %s?"};
  else if (code == HEADBUTT_TREE)
    offer = {"HEADBUTT", "A KIVVET could be\nin this tree.\fUse %s?"};
  else if (code == WHIRLPOOL)
    offer = {"WHIRLPOOL", "It is a vicious\nwhirlpool!\fUse %s?"};
  else if (code == WATERFALL && player->facing == "up")
    offer = {"WATERFALL", "It is a large\nwaterfall.\fUse %s?"};
  else if (CollPermissions::isWater(code) && !player->surfing)
    offer = {"SURF", "The water is calm.\nUse %s?"};
  if (offer.move.empty()) return false;
  // This fails when nobody in the party knows the move or its badge is missing. Trees to cut,
  // whirlpools and waterfalls then get a hint, while headbutt trees and calm water stay silent.
  if (askFieldMove(offer.move, offer.question)) return true;
  if (code == CollPermissions::TREE)
    game.say(game.strings("This tree can\nbe cut down."));
  else if (code == WHIRLPOOL || code == WATERFALL)
    game.say(game.strings("The water is too\nwild."));
  return false;
}

// False: no creature can do it.
bool WorldController::askFieldMove(std::string_view move, const char* question) {
  Ref<Dez> dez = memberWith(move);
  if (!dez || !badgeFor(game, move)) return false;
  // The dialogue outlives this call, so the move is copied into a string and the creature is held
  // by a Ref. The question stays a bare pointer and must therefore be a literal or something else
  // that lasts as long.
  Dialogue::start(game, [this, dez, question, move = std::string(move)](Dialogue& talk) {
    const std::string name = moveName(game.data, move);
    if (!talk.ask(game.strings(question, name))) return;
    talk.say(game.strings("%s used\n%s!", Dez::displayName(dez.get()), name));
    // An empty string means the move worked. The conditions are tested again in there, because the
    // party's menu calls the same method without an offer.
    if (std::string refusal = useFieldMove(move, dez); !refusal.empty()) talk.say(refusal);
  });
  return true;
}

// --- chosen in the party's menu, or accepted when offered

std::string WorldController::useFieldMove(std::string_view move, const Ref<Dez>& dez) {
  // Returns an empty string when the move was carried out, otherwise the text of the refusal for
  // the caller to show. The badge is tested before the place, so a missing badge is what the
  // player hears of first.
  const core::Strings& strings = game.strings;
  if (!badgeFor(game, move)) return strings("Sorry! A new BADGE\nis required.");
  const Cell at = Cell{player->cellX, player->cellY} + core::towards(player->facing);
  const int code = spotAt(at).code();
  std::string nowhere = strings("Can't use that here.");
  const std::string_view environment = map->def->get("environment").text();
  if (move == "FLASH") {
    // Works only on a map marked as dark, and is refused while flashUsed is still set.
    if (!map->def->get("dark").truthy() || flashUsed) return nowhere;
    flashUsed = true;
    sound("Sfx_Flash");
    dropBakes();
    return "";
  }
  if (move == "CUT") {
    if (code != CollPermissions::TREE) return nowhere;
    cutAhead(at, "Sfx_Cut");
    return "";
  }
  if (move == "WHIRLPOOL") {
    if (code != WHIRLPOOL) return nowhere;
    cutAhead(at, "Sfx_Surf");
    return "";
  }
  if (move == "STRENGTH") {
    // STRENGTH looks at no cell: it only sets the permission to push, and the boulder comes later.
    canPushBoulders_ = true;
    game.say(strings("%s can\nmove boulders!", Dez::displayName(dez.get())));
    return "";
  }
  if (move == "SURF") {
    if (player->surfing || !CollPermissions::isWater(code)) return nowhere;
    // Whether a person on the water cell stops the player from starting to surf depends on the
    // active version's setting.
    if (game.services.versions.active().fixed("surfOntoNpc") && npcAtCell(at.x, at.y)) return nowhere;
    surf();
    return "";
  }
  if (move == "WATERFALL") {
    // The climb starts from the water, so the player must already be surfing.
    if (code != WATERFALL || !player->surfing) return nowhere;
    climbWaterfall();
    return "";
  }
  if (move == "HEADBUTT") {
    if (code != HEADBUTT_TREE) return nowhere;
    headbutt();
    return "";
  }
  if (move == "FLY" || move == "TELEPORT") {
    // Both moves work only under the open sky, in towns and on routes. TELEPORT leaves at once for
    // the KIVVET center, while FLY first asks for a destination on the town map.
    if (environment != "TOWN" && environment != "ROUTE") return nowhere;
    if (move == "TELEPORT") {
      escape();
      return "";
    }
    Dialogue::start(game, [this](Dialogue& talk) {
      auto to = talk.open("Gen2TownMap", table({{"fly", true}}), {"onDone"});
      if (!to.event.empty()) talk.close();
      // The chosen map's townFly table holds the landing cell. A map without one leaves the player
      // where they are.
      const Value there = game.data->get("gen2Maps")[to.first.text()], spot = there["townFly"];
      if (!spot.isTable()) return;
      // Set before the journey, so that a player who was surfing or cycling lands on foot.
      setPlayerState("walk");
      travel(std::string(to.first.text()), {spot["x"].whole(), spot["y"].whole()}, "down", "Sfx_Fly", {});
    });
    return "";
  }
  // DIG anywhere but in a cave falls through to the refusal at the end.
  if (move == "DIG" && environment == "CAVE") {
    escape();
    return "";
  }
  return nowhere;
}

// Shared by CUT and WHIRLPOOL. A block is two cells wide and two high, so the cell (7, 4) lies in
// block (3, 2), and the whole block is exchanged for the one that the tile set's cutBlocks names
// for it.
void WorldController::cutAhead(Cell at, std::string_view noise) {
  const int bx = at.x / 2, by = at.y / 2;
  const Value without = game.data->get("gen2Tilesets")[map->grid->tileset]["cutBlocks"][map->grid->blockAt(bx, by)];
  // A block with no replacement listed stays as it is, and no sound is played.
  if (!without.isNumber()) return;
  sound(noise);
  replaceBlock(bx, by, without.whole());
}

// The state changes before the step, so the player is already surfing when the walk onto the water
// cell begins.
void WorldController::surf() {
  setPlayerState("surf");
  walk(player, {player->facing}, {});
}

// Counts upwards until the first cell that is not waterfall and walks one step onto it. With three
// waterfall cells above the player the count ends at 4, so four steps up lead past the edge.
void WorldController::climbWaterfall() {
  int cells = 1;
  while (spotAt({player->cellX, player->cellY - cells}).code() == WATERFALL) ++cells;
  sound("Sfx_Surf");
  walk(player, std::vector<std::string>(size_t(cells), "up"), {});
}

void WorldController::headbutt() {
  sound("Sfx_Headbutt");
  // The tree is searched only in the callback, once the shaking is over.
  shake(32, [this] {
    const std::string_view engine = game.services.versions.active().engine, time = daytime();
    const Value tables = game.data->get("gen2Encounters");
    const auto pick = Encounter::treeSlot(tables, map->id, player->cellX, player->cellY, game.services.chance,
                                          {.engine = std::string(engine), .otId = game.save->get("player")["id"].whole()});
    Dez::Options options;
    options.wild = true;
    // A tree without a pick and a creature that can't be made end in the same message, with no
    // battle.
    Ref<Dez> wild = pick ? Dez::make(game, pick->species, pick->level, options) : nullptr;
    if (!wild) return game.say(game.strings("Nope. Nothing…"));
    // Some species sleep in their tree at certain times of day. Status and turn count are set
    // together before the battle starts, so that it begins with the creature asleep.
    if (Encounter::treeDezAsleep(wild->species, time, engine, tables)) {
      wild->status = "sleep";
      wild->statusTurns = Encounter::TREEMON_SLEEP_TURNS;
    }
    meetWild(wild, BattleRequest::Cause::Tree);
  });
}

// The common way out for DIG, TELEPORT and the ESCAPE_ROPE. Walking is set before the warp, so
// neither bicycle nor surfing is carried along.
void WorldController::escape() {
  setPlayerState("walk");
  sound("Sfx_WarpFrom");
  warpToKivvetCenter({});
}

// --- items

World::ItemUse WorldController::useSelectItem() {
  const std::string item(game.save->get("registeredItem").text());
  // The registered item may have been used up or given away since. The registration is then
  // cleared, so the next press finds nothing registered.
  if (item.empty() || game.save->get("inventory")[item].whole() <= 0) {
    game.save->set("registeredItem", {});
    return {"not_registered", ""};
  }
  return useItem(item);
}

// Returns the name of an outcome together with the item and leaves the reply to the caller. Items
// that are used up leave the bag only after their conditions hold, so a refused use costs nothing.
World::ItemUse WorldController::useItem(std::string_view given) {
  const std::string item(given);
  auto outcome = [&](const char* name) { return ItemUse{name, item}; };
  const Value row = game.data->get("items")[item];
  const std::string_view environment = map->def->get("environment").text();
  const bool outside = environment == "TOWN" || environment == "ROUTE";
  if (!ItemEffects::worldUse(item, game.data)) return outcome("cant_use");
  if (item == "BICYCLE") {
    // The bicycle works outside and in caves, but not while surfing. Using it again gets the
    // player off.
    if ((!outside && environment != "CAVE") || player->surfing) return outcome("nowhere");
    setPlayerState(playerState == "bike" ? "walk" : "bike");
    return outcome("done");
  }
  if (item.ends_with("_ROD")) {
    const Cell ahead = Cell{player->cellX, player->cellY} + core::towards(player->facing);
    // A rod needs water in front of the player, who must stand on land.
    if (!CollPermissions::isWater(spotAt(ahead).code()) || player->surfing) return outcome("nowhere");
    fish(item);
    return outcome("done");
  }
  if (item == "ITEMFINDER") {
    searchItems();
    return outcome("done");
  }
  if (item == "TOWN_MAP") {
    Dialogue::start(game, [](Dialogue& talk) {
      if (!talk.open("Gen2TownMap", table(), {"onDone"}).event.empty()) talk.close();
    });
    return outcome("done");
  }
  if (item == "ESCAPE_ROPE") {
    if (environment != "CAVE") return outcome("nowhere");
    creatures::Bag::remove(*game.save, item, 1);
    escape();
    return outcome("done");
  }
  // The number of steps also tells whether the item is a repel at all: 0 makes the condition false
  // and the search goes on below. encounter() reads the stored steps and countSteps() counts them
  // down.
  if (const int steps = item == "REPEL" ? 100 : item == "SUPER_REPEL" ? 200 : item == "MAX_REPEL" ? 250 : 0) {
    // A second repel is refused while the first still has steps left, and it stays in the bag.
    if (game.save->get("repelSteps").whole() > 0) return outcome("repel_active");
    game.save->set("repelSteps", steps);
    creatures::Bag::remove(*game.save, item, 1);
    return outcome("repel_used");
  }
  if (Value trophy = row["trophy"]; trophy.isText()) {
    Decorations::own(*game.save, trophy.text());
    creatures::Bag::remove(*game.save, item, 1);
    return outcome("trophy_sent");
  }
  // Items whose row names a script run it and are not taken from the bag here.
  if (Value key = row["script"]; key.isText()) {
    run(key.text());
    return outcome("done");
  }
  return outcome("cant_use");
}

// The catch is drawn before the bubble appears, since the bubble over the player already tells
// whether something bites.
void WorldController::fish(std::string_view rod) {
  Dialogue::start(game, [this, rod = std::string(rod)](Dialogue& talk) {
    sound("Sfx_ThrowBall");
    const auto pick = Encounter::fishSlot(game.data->get("gen2Encounters"), map->id, rod, game.services.chance, game.data->get("gen2Maps"),
                                          game.save->get("daily")["fishSwarm"].whole(), daytime());
    // The dialogue waits here until the bubble is gone, so the text doesn't cover it.
    talk.await([&](auto done) { emote(player, pick ? "shock" : "", std::move(done)); });
    Dez::Options options;
    options.wild = true;
    Ref<Dez> wild = pick ? Dez::make(game, pick->species, pick->level, options) : nullptr;
    if (!wild) return talk.say(game.strings("Not even a nibble!"));
    talk.say(game.strings("Oh!\nA bite!"));
    meetWild(wild, BattleRequest::Cause::Rod);
  });
}

// Only tells whether something is near, never where or how many. An item at (3, 7) has the event
// name of its map followed by _hidden_3_7, and once that event is set the item no longer counts.
void WorldController::searchItems() {
  const Table* items = map->def->get("hiddenItems").table();
  bool near = false;
  for (size_t i = 1; items && i <= items->length(); ++i) {
    const Value row = items->get(double(i));
    const int x = row["x"].whole(), y = row["y"].whole();
    const std::string event = map->id + "_hidden_" + std::to_string(x) + "_" + std::to_string(y);
    // The search covers 5 cells to each side and 4 up and down, an area of 11 by 9 cells around
    // the player.
    near |= !has(event) && std::abs(x - player->cellX) <= 5 && std::abs(y - player->cellY) <= 4;
  }
  if (near) return game.say(game.strings("Yes! ITEMFINDER\nhas found an item\vnearby."), {}, render::TextBox::soundOpts(game, "Sfx_Item"));
  game.say(game.strings("Nope! ITEMFINDER\nisn't responding."));
}

}  // namespace gen2
