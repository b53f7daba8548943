// Field moves and items on the map. Each function returns a refusal; empty: it has begun.
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_moves.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "gen1/creatures/kivvet.hpp"
#include "gen1/overworld/encounters.hpp"
#include "gen1/overworld/overworld_controller.hpp"
#include "gen1/scripts/commands.hpp"
#include "gen1/session/item_actions.hpp"
#include "sound/music.hpp"
#include "sound/sound.hpp"

namespace gen1 {

using core::Cell;
using core::CollPermissions;

static constexpr std::string_view NOT_NOW = "This isn't the\ntime to use that!";

// --- waiting for menus to close

// An action on the map that a menu asked for: it waits on the stack until all menus have closed, then runs.
struct AfterMenus final : core::ScreenState {
  AfterMenus(Game& game, std::function<void()> act) : game(game), act(std::move(act)) { name = "Errand"; }
  void update(double) override {
    // This state is popped along with the menus, so the extra reference keeps it and the `act` it
    // is running alive until act() returns. The loop stops at the overworld or at the last state
    // left.
    Ref<ScreenState> kept(this);
    while (game.stack->states.size() > 1 && game.stack->top() != game.overworld) game.stack->pop();
    act();
  }
  Game& game;
  std::function<void()> act;
};

// With the overworld on top the action runs before this returns; otherwise it runs in a later
// update, once the errand has popped the menus and itself. Callers therefore do their checks first
// and capture copies, because their locals may be gone by then.
void OverworldController::afterMenus(Done act) {
  if (game.stack->top() == this) return act();
  game.stack->push(make<AfterMenus>(game, std::move(act)));
}

// The hooks capture the bare `this`, so they must not be called once the controller is gone.
// `escape` turns the refusal text into a bool: an empty text becomes true.
void OverworldController::provideFieldActions() {
  auto items = std::make_shared<FieldItemActions>();
  items->useFieldItem = [this](std::string_view item) { return useItem(item); };
  items->escape = [this] { return escape().empty(); };
  items->playFlute = [this] { return playFlute(); };
  game.fieldItems = items;
  game.useFieldMove = [this](std::string_view move, const Ref<creatures::Creature>& user) { return useMove(move, user); };
}

void OverworldController::useFieldItem(std::string_view item) { say(useItem(item)); }
void OverworldController::fieldMove(std::string_view move, const Ref<creatures::Creature>& creature) { say(useMove(move, creature)); }

std::string OverworldController::useItem(std::string_view item) {
  if (!player) return game.strings(NOT_NOW);
  if (item == items::BICYCLE) return rideBicycle();
  if (item == items::ITEMFINDER) return findItems();
  if (item == items::OLD_ROD) return fish("old");
  if (item == items::GOOD_ROD) return fish("good");
  if (item == items::SUPER_ROD) return fish("super");
  if (item == items::TOWN_MAP && game.screens.push(game, "TownMap", table(), Value())) return {};
  return game.strings(NOT_NOW);
}

// --- moves

namespace {

struct FieldMove {
  std::string_view move, badge;  // the badge that allows it; empty: none is needed
};
constexpr FieldMove BADGES[] = {{moves::FLASH, items::R1_BADGE_1},
                                {moves::CUT, items::R1_BADGE_2},
                                {moves::FLY, items::R1_BADGE_3},
                                {moves::STRENGTH, items::R1_BADGE_4},
                                {moves::SURF, items::R1_BADGE_5}};

// A move without a row needs no badge: CUT looks for R1_BADGE_2 in the inventory, while DIG finds
// no row and is allowed.
bool allowed(const Game& game, std::string_view move) {
  for (const FieldMove& row : BADGES)
    if (row.move == move) return game.save->get("inventory")[row.badge].truthy();
  return true;
}

}  // namespace

// Null means either that the badge is missing or that nobody knows the move. Slots count from 1
// and the first gap ends the search. HP is not looked at, so a fainted creature counts too.
Ref<creatures::Creature> OverworldController::partyMemberFor(std::string_view move) const {
  if (!allowed(game, move)) return nullptr;
  Table& party = game.save->child("party");
  for (int i = 1; Ref<Creature> creature = Creature::at(party, i, game.data); ++i)
    if (Kivvet::knows(*creature, move)) return creature;
  return nullptr;
}

// Plays the move's sound, as in a battle.
void OverworldController::playMoveSound(std::string_view move) const {
  const Value animation = game.dataset["moves"][move]["anim"];
  if (game.sound && animation["sound"].truthy()) game.sound->playMove(game.data, animation);
}

// The badge is checked before the place, so a missing badge is reported even where the move could
// not work anyway. SOFTBOILED needs its user and without one is refused like an unknown move.
std::string OverworldController::useMove(std::string_view move, const Ref<creatures::Creature>& creature) {
  if (!player) return game.strings(NOT_NOW);
  if (!allowed(game, move)) return game.strings("No! A new badge\nis required.");
  if (move == moves::CUT) return cut();
  if (move == moves::SURF) return surf();
  if (move == moves::FLY) return fly();
  if (move == moves::FLASH) return flash();
  if (move == moves::STRENGTH) return strength(creature);
  if (move == moves::DIG) return escape();
  if (move == moves::TELEPORT) return teleport();
  if (move == moves::SOFTBOILED && creature) return softboiled(creature);
  return game.strings(NOT_NOW);
}

std::string OverworldController::cut() {
  const Cell at = Cell{player->cellX, player->cellY} + core::towards(player->facing);
  // A block is two cells wide and high: cell (7, 4) lies in block (3, 2).
  const int block = map->blockAt(at.x / 2, at.y / 2);
  // The number of the block to put in its place. A TREE cell whose block has no number here cannot
  // be cut.
  Value without = game.dataset["tilesets"][map->grid->tileset]["cutBlocks"][block];
  if (map->grid->codeAt(at.x, at.y) != CollPermissions::TREE || !without.isNumber()) return game.strings("There isn't\nanything to cut!");
  afterMenus([this, at, without] {
    playMoveSound(moves::CUT);
    // The block changes when the animation ends. The 24 must match the one in
    // MapView::drawFieldAction, which works out the length of the cut from it.
    play(&Overworld::cutAnim, 24, [this, at, without] { map->setBlock(at.x / 2, at.y / 2, without.whole()); });
  });
  return {};
}

std::string OverworldController::surf() {
  const Spot ahead = spotAt(Cell{player->cellX, player->cellY} + core::towards(player->facing));
  if (player->surfing || !CollPermissions::isWater(ahead.code()) || taken(ahead, player.get()))
    return game.strings("There is no place\nto surf here!");
  afterMenus([this] {
    // He gets off first, so that he does not cycle and surf at once; the step that follows takes
    // him from the shore onto the water.
    if (game.save->get("onBike").truthy()) setCycling(false);
    setSurfing(true);
    scriptMove(player, player->facing, 1);
  });
  return {};
}

std::string OverworldController::fly() {
  if (!map->def->get("outdoor").truthy()) return game.strings(NOT_NOW);
  afterMenus([this] {
    open("TownMap", {table({{"fly", true}})}, [this](const Value& town) {
      Value land = game.dataset["field"]["townMap"]["locations"][town.text()]["fly"];
      // A choice without a landing place ends here, before the save or the follower has been
      // touched.
      if (!land.isTable()) return;
      game.save->set("safari", {});
      playMoveSound(moves::FLY);
      followerMakeWay();  // it comes along
      play(&Overworld::flyAnim, 48, [this, town, land] {
        hideUntilArrival();
        startWarpTo(town.text(), land["x"].whole(), land["y"].whole(), "down", [this] {
          // MapView leaves the player out while this is set, so the arrival would otherwise play
          // without him.
          flyHidden = {};
          play(&Overworld::flyArrive, 48, nullptr);
        });
      });
    });
  });
  return {};
}

std::string OverworldController::flash() {
  if (!dark()) return game.strings(NOT_NOW);
  afterMenus([this] {
    game.save->set("flashUsed", true);  // until the player is outside
    say(game.strings("A blinding light\nfills the place!"));
  });
  return {};
}

std::string OverworldController::strength(const Ref<creatures::Creature>& user) {
  // This may still be null, when nobody in the party knows the move. Boulders can then be pushed
  // all the same, with no cry and a text without a name.
  const Ref<Creature> who = user ? user : partyMemberFor(moves::STRENGTH);
  afterMenus([this, who] {
    canPushBoulders_ = true;
    if (who && game.sound) game.sound->playCry(game.data, who->species);
    say(who ? game.strings("%s can\nmove boulders!", Kivvet::displayName(game.data, *who)) : game.strings("Boulders can be\nmoved now."));
  });
  return {};
}

// --- ways out

bool OverworldController::canEscape() const { return !map->def->get("outdoor").truthy() && game.dataset["encounters"][map->id].isTable(); }

std::string OverworldController::escape() {
  // The player is tested here because the `escape` hook comes in without passing useItem() or
  // useMove().
  if (!player || !canEscape()) return game.strings(NOT_NOW);
  escapeToHealPoint();
  return {};
}

std::string OverworldController::teleport() {
  if (!map->def->get("outdoor").truthy()) return game.strings(NOT_NOW);
  escapeToHealPoint();
  return {};
}

// Hides the player until the next map is there, where he arrives on foot.
void OverworldController::hideUntilArrival() {
  flyHidden = true;
  game.save->set("onBike", false);
}

// The order is spin and rise, hide, travel, show, come down and spin. The player stays hidden from
// the end of the first animation until toHealPoint() calls back, so he is not seen standing about
// during the change of map.
void OverworldController::escapeToHealPoint() {
  afterMenus([this] {
    game.save->set("safari", {});
    sound(sounds::Ledge_Jump);
    followerMakeWay();
    play(&Overworld::teleportOut, SPIN, [this] {
      hideUntilArrival();
      toHealPoint([this] {
        flyHidden = {};
        // Both animations use the same counter; this flag makes MapView::gatherFigures run the
        // height the other way.
        landing_ = true;
        play(&Overworld::teleportOut, SPIN, [this] { landing_ = false; });
      });
    });
  });
}

// --- healing each other

std::string OverworldController::softboiled(const Ref<creatures::Creature>& giver) {
  // A fifth of the giver's full HP, rounded down: 103 gives 20. The giver must keep at least 1, so
  // with 20 left it is refused and with 21 it may give. Without stats the share is 0, which is
  // refused as well.
  const int share = giver->stats ? giver->stats->hp / 5 : 0;
  if (share <= 0 || giver->hp <= share) return game.strings("Not enough HP!");
  Value chosen = function(whileAlive(*this, [this, giver, share](Args a) {
    auto* taker = argument(a, 0).as<Creature>();
    // HP changes hands only past this test: no creature picked, the giver itself, a fainted one or
    // one at full HP all leave both sides as they were.
    if (!taker || taker == giver.get() || taker->hp <= 0 || !taker->stats || taker->hp >= taker->stats->hp) {
      say(game.strings("It won't have\nany effect."));
      return Results();
    }
    giver->hp -= share;
    // Capped at the full HP: 95 of 100 with a share of 20 becomes 100, and the giver still pays
    // 20.
    taker->hp = std::min(taker->stats->hp, taker->hp + share);
    sound(sounds::Heal_HP);
    say(game.strings("%s\nrecovered %d HP!", Kivvet::displayName(game.data, *taker), share));
    return Results();
  }));
  game.screens.push(game, "PartyMenu", table({{"pickOnly", true}, {"prompt", game.strings("Use it on which?")}, {"onSwitch", chosen}}));
  return {};
}

// --- items

bool OverworldController::canRide() const { return map->def->get("outdoor").truthy() || canEscape(); }

std::string OverworldController::rideBicycle() {
  const bool riding = game.save->get("onBike").truthy();
  if (player->surfing || map->grid->warpAt(player->cellX, player->cellY) || !canRide()) return game.strings(NOT_NOW);
  afterMenus([this, riding] { setCycling(!riding); });
  return {};
}

std::string OverworldController::findItems() {
  static constexpr int ACROSS = 5, ALONG = 4;  // cells that the handheld shows
  Value items = map->def->get("hiddenItems");
  // The list counts from 1 and ends at the first entry that is no table. The field is 11 cells
  // wide and 9 high with the player in the centre, so an item 5 to the side and 4 down is still
  // found.
  for (int i = 1; items[i].isTable(); ++i) {
    const int x = items[i]["x"].whole(), y = items[i]["y"].whole();
    if (std::abs(x - player->cellX) > ACROSS || std::abs(y - player->cellY) > ALONG || hiddenItemAt(x, y).isNone()) continue;
    afterMenus([this] { say(game.strings("Yes! There's an\nitem nearby!"), nullptr, sounds::Tink); });
    return {};
  }
  return game.strings("Nope! %s\nisn't responding.", itemName(game, items::ITEMFINDER));
}

std::string OverworldController::fish(std::string_view rod) {
  const Spot ahead = spotAt(Cell{player->cellX, player->cellY} + core::towards(player->facing));
  if (player->surfing || !CollPermissions::isWater(ahead.code())) return game.strings(NOT_NOW);
  // `rod` is a view that the later steps read, so its text must outlive them; useItem() passes
  // literals.
  afterMenus([this, rod] {
    play(&Overworld::fishPose, 64, [this, rod] {
      auto wild = Encounters::slot(game.dataset["field"]["fishing"][rod], game.services.chance);
      if (!wild || !Party::firstHealthy(game.save->child("party"), game.data)) return say(game.strings("Not even a nibble!"));
      // Zero still counts as set: MapView draws the rod until the pose is none, which the emote's
      // `done` sees to.
      fishPose = 0;  // the rod stays out
      emote = make<Emote>();
      emote->object = player;
      emote->bubble = Emote::EXCLAMATION;
      emote->frames = 40;
      emote->done = [this, wild] {
        fishPose = {};
        say(game.strings("Oh! It's a bite!"), [this, wild] { startWildBattle(*wild, true); });
      };
    });
  });
  return {};
}

// Wakes a sleeping creature right beside the player; anywhere else it is only a tune.
std::string OverworldController::playFlute() {
  if (!player) return game.strings(NOT_NOW);
  const Value sleeper = scripts.get(map->id, "sleeperWake");
  const Ref<Actor> there = sleeper.isTable() ? npcByName(sleeper["objName"].text()) : nullptr;
  // Zero stands for nobody there, and only 1 passes below: a neighbour on the diagonal, one cell
  // off both ways, gives 2.
  const int cells = there ? std::abs(there->cellX - player->cellX) + std::abs(there->cellY - player->cellY) : 0;
  if (cells == 1 && !game.save->get("flags")[sleeper["beatFlag"].text()].truthy()) {
    afterMenus([this, sleeper, there] {
      sound(sounds::Kivflute);
      runner->run(Script(Ref<Table>(sleeper["script"].table())), {.npc = there});
    });
    return {};
  }
  // The text returned here is no refusal: the flute has been played, and this tells what came of
  // it.
  sound(sounds::Kivflute);
  return game.strings("{PLAYER} played the\nKIV FLUTE.\fNow, that's a\ncatchy tune!");
}

}  // namespace gen1
