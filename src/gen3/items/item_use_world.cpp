// Ropes, bicycles, rods, flutes: items that act on the map or on the whole party.
#include "base/guard.hpp"
#include "gen3/audio/audio.hpp"
#include "gen3/creatures/field_moves.hpp"
#include "gen3/items/item_use.hpp"
#include "gen3/session/cells.hpp"
#include "gen3/session/field_port.hpp"
#include "gen3/session/mb.hpp"
#include "gen3/video/message_box.hpp"

namespace gen3 {

// --- the escape rope

Used ItemUse::useEscapeRope(const Value& item) {
  const MapDef* map = game_.map.def.get();
  // A map without a definition, or one that does not say whether escaping is allowed, refuses like
  // one that forbids it. This comes before the removal below, so a refused rope stays in the bag.
  if (!map || !map->allowEscaping.value_or(0) || !game_.field) return {false, "escape", notTheTime()};
  Bag::remove(items(), bag(), item);
  std::string text = rom("gText_PlayerUsedVar2", {}, items().displayName(item));
  const Gen3Session& session = *game_.session;
  std::string to = session.healMap.value_or("BK_PLAYERS_HOUSE_1F");
  // Without a heal map both the map and the cell take their defaults, so that 8, 5 is never
  // combined with another map's name.
  Cell cell{session.healMap ? session.healX : 8, session.healMap ? session.healY : 5};
  if (session.escapeWarp && session.escapeWarp->get("map").isText()) {
    // A stored escape warp that names a map overrides the heal place; a coordinate it lacks keeps
    // the value chosen above.
    to = session.escapeWarp->get("map").text();
    cell = {session.escapeWarp->get("x").whole(cell.x), session.escapeWarp->get("y").whole(cell.y)};
  }
  // Destination and text are captured by value, because these steps may run after this function
  // has returned.
  auto leave = [field = game_.field, to, cell] { field->leaveByRope(to, cell.x, cell.y); };
  auto tell = [this, text, leave] {
    if (!game_.messageBox || text.empty()) return leave();
    game_.messageBox->show(text, {.done = leave});
  };
  // The steps run at once only if setUpOnFieldCallback did not take them; running them in both
  // cases would show the text and warp twice.
  if (!setUpOnFieldCallback(tell)) tell();
  return {true, "escape", std::move(text)};
}

// --- bicycles

// A guess for maps whose header does not say whether they are outdoors.
static bool looksOutdoor(const Game& game) {
  const std::string& map = game.session->map;
  if (game.map.def && game.map.def->pair.find("outdoor") != std::string::npos) return true;
  auto has = [&](std::initializer_list<std::string_view> words) {
    return std::ranges::any_of(words, [&](std::string_view word) { return map.find(word) != std::string::npos; });
  };
  // Indoor words are tested first, since a name may hold both kinds: one with CITY and HOUSE
  // counts as indoors. A name with neither kind is refused as well.
  if (has({"HOUSE", "CENTER", "GYM", "MART", "LAB", "CAVE", "TUNNEL", "TOWER", "MANSION"})) return false;
  return has({"ROUTE", "TOWN", "CITY", "ISLAND"});
}

Used ItemUse::useBike(const Value& item) {
  if (!game_.field || !game_.session) return {false, "bike", notTheTime()};
  FieldPort& field = *game_.field;
  const std::optional<int> allowed = game_.map.def ? game_.map.def->bikingAllowed : std::nullopt;
  auto flag = [&](std::string_view name) {
    const auto id = game_.constantSet().flag(name);
    return id && game_.flags.getFlag(game_.session->store, int(*id));
  };
  if (game_.has("machAcroBike")) {
    if (flag("FLAG_SYS_CYCLING_ROAD") || field.onRail()) return {false, "bike", cantDismountBikeText()};
    // Here a map that does not state bikingAllowed forbids it; the guess by name serves only the
    // other branch below.
    if (!allowed.value_or(0) || field.bikingDisallowed()) return {false, "bike", notTheTime()};
    const auto acro = game_.constantSet().id("items", "ITEM_ACRO_BIKE");
    field.getOnOff(acro && numberOf(item) == *acro ? "acro" : "mach");
    return {true, "bike"};
  }
  PlayerState& player = *game_.player;
  if (player.biking && flag("FLAG_SYS_ON_BIKE_ROAD")) return {false, "bike", cantDismountBikeText()};
  // During a step the cell being entered counts, not the one being left.
  const Cell cell = player.moving ? Cell{player.targetX, player.targetY} : Cell{player.cellX, player.cellY};
  const bool forbidden = player.surfing || player.underwater || field.behavior(cell.x, cell.y) == MB::id("RUNNING_DISALLOWED");
  // A value in the header wins over the guess, even when it is 0. The test holds for getting off
  // as well as on, since the same call toggles both.
  if (forbidden || !(allowed ? *allowed != 0 : looksOutdoor(game_))) return {false, "bike", notTheTime()};
  player.biking = !player.biking;
  player.bikeType.reset();
  game_.session->biking = player.biking;
  if (game_.audio)
    (void)guard([&] {
      // The bell rings only on getting on, while bikeMusic hears of both directions.
      if (player.biking) game_.audio->playSe("SE_BIKE_BELL");
      game_.audio->bikeMusic(player.biking);
    });
  return {true, "bike"};
}

// --- rods, the watering can

Used ItemUse::useRod(const Value& item) {
  if (!game_.field || !game_.field->canFish()) return {false, "rod", notTheTime()};
  const auto info = items().info(item);
  // The rod is told apart by its secondaryId, passed on as text; an item without info fishes as
  // "0".
  game_.field->startFishing(std::to_string(info ? info->secondaryId : 0));
  return {true, "rod"};
}

Used ItemUse::useWateringCan() {
  const Cell ahead = Cell{game_.player->cellX, game_.player->cellY} + deltaOf(game_.player->facing);
  ObjectEvent* object = game_.field ? game_.field->objectAt(ahead.x, ahead.y) : nullptr;
  std::string_view label;
  if (object) {
    const auto mimic = game_.constantSet().id("event_objects", "OBJ_EVENT_GFX_TREE_MIMIC");
    // The mimic tree is tested before berry trees and not at all in dunlow() editions. An object
    // that is neither leaves the label empty and is refused below.
    if (!dunlow() && mimic && object->graphicsId == *mimic)
      label = "BattleFrontier_OutsideEast_EventScript_WaterTreeMimic";
    else if (!object->berryTree.isNone())
      label = dunlow() ? "S_WaterBerryTreeFromBag" : "BerryTree_EventScript_ItemUseWateringCan";
  }
  if (!object || label.empty()) return {false, "key", notTheTime()};
  // Keeps the object's id instead of its pointer, since the script may start later.
  auto water = [this, label, id = object->localId] { game_.field->startScript(label, id); };
  if (!setUpOnFieldCallback(water)) water();
  return {true, "on_field"};
}

// --- flutes

Used ItemUse::useKivFlute() {
  bool woke = false;
  // The |= evaluates its right side even when woke is already true, so the whole party is treated;
  // a short-circuiting || would stop at the first one woken. Eggs are skipped, and the first empty
  // place ends the loop.
  for (int place = 1; const Ref<Creature> dez = member(place); ++place) woke |= !dez->egg() && !clearStatus(*dez, ITEM_AWAKENING).empty();
  if (!woke) return {true, "flute", rom("gText_PlayedKivFluteCatchy")};
  static constexpr int MUS_KIV_FLUTE = 338;
  if (game_.audio) (void)guard([&] { game_.audio->playFanfare(MUS_KIV_FLUTE); });
  return {true, "flute", rom("gText_PlayedKivFlute") + "\f" + rom("gText_KivFluteAwakenedDez")};
}

Used ItemUse::useBlackWhiteFlute(const Value& item) {
  static constexpr int WHITE = 43;
  const bool white = numberOf(item) == WHITE;
  // Both flags are written, so playing one flute switches the other off. Any number but 43 counts
  // as the black one. The sound is left to playBlackWhiteFlute.
  for (const auto& [key, on] : {std::pair("WHITE_FLUTE_ACTIVE", white), {"BLACK_FLUTE_ACTIVE", !white}})
    if (const auto flag = FieldMoves::sysFlag(game_, key)) game_.flags.setFlag(game_.session->store, *flag, on);
  return {true, "black_white_flute", rom(white ? "gText_UsedVar2WildLured" : "gText_UsedVar2WildRepelled", {}, items().displayName(item))};
}

void ItemUse::playBlackWhiteFlute() const {
  if (game_.audio) (void)guard([&] { game_.audio->playSe("SE_GLASS_FLUTE"); });
}

}  // namespace gen3
