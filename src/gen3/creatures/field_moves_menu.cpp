// Field moves chosen in the party menu.
#include "gen3/creatures/field_moves.hpp"

namespace gen3 {
namespace {

using Outcome = FieldMoveResult;
using Context = FieldMoveContext;

Outcome refuse(const Game& game, std::string_view key) { return {.text = FieldMoves::text(game, key)}; }

// The creature chosen in the menu, or the first that knows the move.
Ref<Creature> userOf(Game& game, const Context& context, std::string_view move) {
  return context.dez ? context.dez : FieldMoves::partyMoveUser(game, move).dez;
}

bool facing(const Game& game, const Context& context, std::string_view kind) {
  if (!context.facingObject) return false;
  const std::optional<int> id = FieldMoves::gfxId(game, kind);
  return id && (context.facingObject->def["graphicsId"] == *id || context.facingObject->graphicsId == *id);
}

Outcome cut(Game& game, const Context& context) {
  Outcome result{.ok = true, .dez = userOf(game, context, "CUT"), .se = "SE_M_CUT"};
  // The order decides: the door check comes first, then a tree in front, and grass only if neither
  // applies. A refusal replaces the whole prepared result, so no creature or sound goes with it.
  if (FieldMoves::valleyDoorCutCheck(game, context)) {
    result.action = "valley_door";
    return result;
  }
  if (facing(game, context, "CUT_TREE")) {
    result.action = "cut_tree";
    result.target = context.facingLocalId();
    return result;
  }
  result.action = "cut_grass";
  // With a query in this profile the plan alone decides and `hasCuttableGrass` is ignored;
  // otherwise that flag decides.
  if (game.profile().dunmere() && context.cutGrassQuery) {
    result.cutPlan = FieldMoves::cutGrassPlan(*context.cutGrassQuery, context.hyperCutter);
    return result.cutPlan ? result : refuse(game, "CUT_NOTHING");
  }
  return context.hasCuttableGrass ? result : refuse(game, "CUT_NOTHING");
}

Outcome flash(Game& game, const Context& context) {
  // Tested before the flag and the cave, so the chamber answers even where the move is already
  // active.
  if (context.chamber == "FLASH") return {.ok = true, .action = "braille_steel_golem", .dez = userOf(game, context, "FLASH")};
  const std::optional<int> lit = FieldMoves::sysFlag(game, "FLASH_ACTIVE");
  // If the game has no such flag, this test is skipped and the result's `flag` is empty too. The
  // flag is only reported here, not set.
  if (lit && game.flags.getFlag(Value(game.session), *lit)) return refuse(game, "FLASH_IN_USE");
  if (!context.isCave) return refuse(game, "CANT_USE_HERE");
  return {.ok = true, .action = "flash", .dez = userOf(game, context, "FLASH"), .se = "SE_M_REFLECT", .flag = lit};
}

Outcome surf(Game& game, const Context& context) {
  if (context.isSurfing) return refuse(game, "ALREADY_SURFING");
  if (context.isFastCurrent) return refuse(game, "CURRENT_TOO_FAST");
  // Facing water wins over the cycling road, which only changes the text of the refusal.
  if (context.isFacingWater) return {.ok = true, .action = "surf", .dez = userOf(game, context, "SURF")};
  return refuse(game, context.onCyclingRoad ? "ENJOY_CYCLING" : "CANT_SURF_HERE");
}

Outcome strength(Game& game, const Context& context) {
  const Ref<Creature> dez = userOf(game, context, "STRENGTH");
  // Only this profile demands a boulder in front, and the chamber is tested first because it needs
  // none. In other profiles the place does not matter.
  if (game.profile().dunlow()) {
    if (context.chamber == "STRENGTH") return {.ok = true, .action = "braille_dunlow_strength", .dez = dez};
    if (!facing(game, context, "PUSHABLE_BOULDER")) return refuse(game, "CANT_USE_HERE");
  }
  return {.ok = true,
          .action = "strength",
          .text = FieldMoves::dezText(game, "USED_STRENGTH", dez),
          .dez = dez,
          .flag = FieldMoves::sysFlag(game, "USE_STRENGTH")};
}

Outcome rockSmash(Game& game, const Context& context) {
  const bool chamber = context.chamber == "ROCK_SMASH";
  if (!chamber && !facing(game, context, "ROCK_SMASH_ROCK")) return refuse(game, "CANT_USE_HERE");
  const Ref<Creature> dez = userOf(game, context, "ROCK_SMASH");
  // The chamber wins even with a rock in front, and its result names no target.
  if (chamber) return {.ok = true, .action = "braille_rock_golem", .dez = dez};
  return {.ok = true, .action = "rock_smash", .dez = dez, .se = "SE_M_ROCK_THROW", .target = context.facingLocalId()};
}

Outcome waterfall(Game& game, const Context& context) {
  if (!context.isSurfing || !context.isFacingWaterfall || context.facing != "up") return refuse(game, "CANT_USE_HERE");
  return {.ok = true, .action = "waterfall", .dez = userOf(game, context, "WATERFALL")};
}

Outcome fly(Game& game, const Context& context) {
  if (context.chamber == "FLY") return {.ok = true, .action = "braille_dunlow_fly", .dez = userOf(game, context, "FLY")};
  if (!FieldMoves::isOutdoors(context.mapType)) return refuse(game, "CANT_USE_HERE");
  return {.ok = true, .action = "fly", .dez = userOf(game, context, "FLY")};
}

Outcome dig(Game& game, const Context& context) {
  if (!FieldMoves::isDungeon(context.mapType, context.isCave) || !context.canEscapeRope) return refuse(game, "CANT_USE_HERE");
  // Unlike in fly, the chamber does not lift the map test: it only changes the action, and the
  // escape warp goes along with both.
  const bool chamber = context.chamber == "DIG" && game.profile().dunlow();
  return {.ok = true, .action = chamber ? "braille_dunlow_dig" : "dig", .dez = userOf(game, context, "DIG"), .warp = context.escapeWarp};
}

Outcome teleport(Game& game, const Context& context) {
  if (!FieldMoves::isOutdoors(context.mapType)) return refuse(game, "CANT_USE_HERE");
  return {.ok = true, .action = "teleport", .dez = userOf(game, context, "TELEPORT"), .se = "SE_WARP_OUT", .warp = context.lastHealWarp};
}

Outcome sweetScent(Game& game, const Context& context) {
  const Ref<Creature> dez = userOf(game, context, "SWEET_SCENT");
  // A creature without PP for the move is refused, but a place without encounters is not: `ok` is
  // still true there, and `hasEncounter` and the fail text let the caller tell the difference.
  if (!dez || !FieldMoves::hasMovePp(dez, *FieldMoves::normalizeMoveId("SWEET_SCENT"))) return refuse(game, "CANT_USE_HERE");
  return {.ok = true,
          .action = "sweet_scent",
          .dez = dez,
          .se = "SE_M_SWEET_SCENT",
          .failText = FieldMoves::text(game, "NO_SWEET_SCENT_MONS"),
          .failKey = FieldMoves::textKey(game, "NO_SWEET_SCENT_MONS"),
          .hasEncounter = context.hasWildEncounters};
}

Outcome softboiled(Game& game, const Context& context) {
  if (!context.dez) return refuse(game, "CANT_USE_HERE");
  // A fifth of the maximum, rounded down, and the user must keep at least 1 HP. With a maximum of
  // 104 the cost is 20, so 20 HP left is refused and 21 passes. A maximum below 5 makes the cost
  // 0, which is refused as well.
  const int cost = context.dez->maxHp / 5;
  if (!cost || context.dez->hpLeft() <= cost) return refuse(game, "NOT_ENOUGH_HP");
  return {.ok = true, .action = "softboiled", .dez = context.dez, .cost = cost};
}

Outcome dive(Game& game, const Context& context) {
  if (!context.canDive || !context.canDive()) return refuse(game, "CANT_USE_HERE");
  if (context.dez) return {.ok = true, .action = "dive", .dez = context.dez};
  // The slot is known only from a search, so a creature chosen in the menu is returned without
  // one.
  const FieldMoves::User user = FieldMoves::partyMoveUser(game, "DIVE");
  return {.ok = true, .action = "dive", .dez = user.dez, .slot = user.slot};
}

// Secret bases decide what the move does.
Outcome secretPower(Game& game, const Context& context) {
  // The answer counts only if the call was handled and its `ok` is truthy. Its action and creature
  // are optional: "secret_power" and the creature from the menu take their place.
  const Value arguments[] = {table({{"dez", context.dez}, {"x", context.x}, {"y", context.y}, {"facing", context.facing}})};
  const auto answer = game.small.dunmere.call("secretBaseField", "setUpFieldMove", "SetUpFieldMove_SecretPower", {}, arguments);
  if (!answer.handled || !answer.result["ok"].truthy()) return refuse(game, "CANT_USE_HERE");
  auto* dez = answer.result["dez"].as<Creature>();
  return {.ok = true, .action = std::string(answer.result["action"].text("secret_power")), .dez = dez ? Ref<Creature>(dez) : context.dez};
}

struct Handler {
  std::string_view move;
  Outcome (*run)(Game& game, const Context& context);
};
// Moves are found here by name, and a move not listed has no menu action. SOFTBOILED and
// MILK_DRINK share one handler. A new move also needs a place in DUNMERE_MENU_ORDER, which holds
// the same names in another order.
constexpr Handler MENU_HANDLERS[] = {{"CUT", cut},
                                     {"FLY", fly},
                                     {"SURF", surf},
                                     {"STRENGTH", strength},
                                     {"FLASH", flash},
                                     {"ROCK_SMASH", rockSmash},
                                     {"WATERFALL", waterfall},
                                     {"DIG", dig},
                                     {"TELEPORT", teleport},
                                     {"SWEET_SCENT", sweetScent},
                                     {"SOFTBOILED", softboiled},
                                     {"MILK_DRINK", softboiled},
                                     {"DIVE", dive},
                                     {"SECRET_POWER", secretPower}};

constexpr std::string_view DUNMERE_MENU_ORDER[] = {"CUT",          "FLASH",      "ROCK_SMASH", "STRENGTH",   "SURF",
                                                   "FLY",          "DIVE",       "WATERFALL",  "TELEPORT",   "DIG",
                                                   "SECRET_POWER", "MILK_DRINK", "SOFTBOILED", "SWEET_SCENT"};

const Handler* handlerOf(int move) {
  const std::string_view key = FieldMoves::keyOf(move);
  for (const Handler& handler : MENU_HANDLERS)
    if (handler.move == key) return &handler;
  return nullptr;
}

}  // namespace

bool FieldMoves::hasMenuHandler(int move) { return handlerOf(move) != nullptr; }

// An empty span means that there is no fixed order for this profile. Otherwise the span views a
// static table, so callers may keep it.
std::span<const std::string_view> FieldMoves::menuOrder(const Game& game) {
  if (!game.profile().dunmere()) return {};
  return DUNMERE_MENU_ORDER;
}

Outcome FieldMoves::fromMenu(Game& game, const Value& move, const Context& context) {
  const std::optional<int> id = normalizeMoveId(move);
  const Handler* handler = id ? handlerOf(*id) : nullptr;
  if (!handler) return refuse(game, "CANT_USE_HERE");
  // The badge is tested before the handler runs, so without it the player gets this text wherever
  // the move is tried. `badge` carries the name of the move, not of a badge.
  if (!hasBadge(game, handler->move)) return {.text = text(game, "BADGE_REQUIRED"), .badge = handler->move};
  return handler->run(game, context);
}

bool FieldMoves::hasMovePp(const Ref<Creature>& dez, int move) {
  if (!dez || !dez->moves) return false;
  // The first slot with the move decides, even if another holds it too. A `pp` in the move's own
  // record wins over the creature's `pp` table, and if neither has a value the move counts as
  // usable.
  for (const auto& [slot, known] : *dez->moves) {
    if (normalizeMoveId(known) != move) continue;
    if (const Value own = known["pp"]; !own.isNone()) return own.number() > 0;
    const Value left = dez->pp ? dez->pp->get(slot) : Value();
    return left.isNone() || left.number() > 0;
  }
  return false;
}

bool FieldMoves::softboiledTargetOk(const Ref<Creature>& user, const Ref<Creature>& recipient) {
  return user && recipient && user != recipient && !recipient->egg() && recipient->hpLeft() > 0 && recipient->hpLeft() < recipient->maxHp;
}

FieldMoves::Transfer FieldMoves::softboiledTransfer(const Ref<Creature>& user, const Ref<Creature>& recipient, std::optional<int> cost) {
  if (!softboiledTargetOk(user, recipient)) return {};
  // Only calculates; neither creature is changed. With a cost of 20, a user at 60 HP and a
  // recipient at 30 of 40, the results are 40 and 40: the user pays in full though only 10 HP are
  // needed. The lower bound of 0 matters when a caller passes a cost above the user's HP.
  const int given = cost.value_or(user->maxHp / 5);
  return {true, std::max(0, user->hpLeft() - given), std::min(recipient->maxHp, recipient->hpLeft() + given)};
}

}  // namespace gen3
