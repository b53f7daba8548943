// Results of pressing A in front of a tree, a rock, a boulder, water or a waterfall.
#include "gen3/creatures/field_moves.hpp"

namespace gen3 {

using Outcome = FieldMoveResult;

// Searches for a user before checking the badge, so that the mods' hook is always called.
static std::optional<FieldMoves::User> findAllowedUser(Game& game, std::string_view move) {
  FieldMoves::User user = FieldMoves::partyMoveUser(game, move);
  // Both conditions give the same empty result, so callers cannot tell a missing badge from a
  // missing user.
  if (!FieldMoves::hasBadge(game, move) || !user.dez) return {};
  return user;
}

struct Obstacle {
  std::string_view move, refusal, question, action, se;
};

// Does not check what stands in front, so the caller must pick the function that fits; the
// object's local id is only passed on as the target.
static Outcome tryRemove(Game& game, const FieldMoveContext& context, const Obstacle& obstacle) {
  const auto user = findAllowedUser(game, obstacle.move);
  if (!user) return {.text = FieldMoves::text(game, obstacle.refusal)};
  return {.ok = true,
          .ask = FieldMoves::text(game, obstacle.question),
          .action = std::string(obstacle.action),
          .text = FieldMoves::dezText(game, "USED_MOVE", user->dez, FieldMoves::normalizeMoveId(obstacle.move)),
          .dez = user->dez,
          .slot = user->slot,
          .se = std::string(obstacle.se),
          .target = context.facingLocalId()};
}

Outcome FieldMoves::tryCutOW(Game& game, const FieldMoveContext& context) {
  return tryRemove(game, context, {"CUT", "TREE_CAN_BE_CUT", "ASK_CUT_TREE", "cut_tree", "SE_M_CUT"});
}

Outcome FieldMoves::tryRockSmashOW(Game& game, const FieldMoveContext& context) {
  return tryRemove(game, context, {"ROCK_SMASH", "DEZ_MAY_SMASH_ROCK", "ASK_ROCK_SMASH", "rock_smash", "SE_M_ROCK_THROW"});
}

Outcome FieldMoves::tryStrengthOW(Game& game, const FieldMoveContext&) {
  const auto tooHeavy = [&] { return Outcome{.text = text(game, "DEZ_MAY_PUSH_BOULDER")}; };
  // In this profile a missing badge hides the active flag; elsewhere the flag is tested first, so
  // the move can be reported as active without a badge. Both early returns skip the party search.
  if (game.profile().dunmere() && !hasBadge(game, "STRENGTH")) return tooHeavy();
  const std::optional<int> flag = sysFlag(game, "USE_STRENGTH");
  if (flag && game.flags.getFlag(Value(game.session), *flag)) return {.text = text(game, "STRENGTH_ACTIVE"), .alreadyActive = true};
  const auto user = findAllowedUser(game, "STRENGTH");
  if (!user) return tooHeavy();
  // The flag is only read in this function; it goes into the result for the caller, empty if the
  // game has none.
  return {.ok = true,
          .ask = text(game, "ASK_STRENGTH"),
          .action = "strength",
          .text = dezText(game, "USED_STRENGTH", user->dez),
          .dez = user->dez,
          .slot = user->slot,
          .flag = flag};
}

Outcome FieldMoves::trySurfOW(Game& game, const FieldMoveContext& context) {
  if (context.isSurfing) return {};
  // The current is reported before the tests for water, badge and user, so this text depends on
  // none of them. The other refusals are empty results without a text.
  if (context.isFastCurrent) return {.text = text(game, "CANT_SURF_CURRENT")};
  if (!context.isFacingWater) return {};
  const auto user = findAllowedUser(game, "SURF");
  if (!user) return {};
  return {.ok = true,
          .ask = text(game, "ASK_SURF"),
          .action = "surf",
          .text = dezText(game, "USED_SURF", user->dez, normalizeMoveId("SURF")),
          .dez = user->dez,
          .slot = user->slot};
}

Outcome FieldMoves::tryWaterfallOW(Game& game, const FieldMoveContext& context) {
  if (!context.isFacingWaterfall) return {};
  // Without a waterfall the result is empty, but in front of one a missing badge or user, not
  // surfing and a wrong direction all give the same text.
  const auto user = findAllowedUser(game, "WATERFALL");
  if (!user || !context.isSurfing || context.facing != "up") return {.text = text(game, "CANT_WATERFALL")};
  return {.ok = true,
          .ask = text(game, "ASK_WATERFALL"),
          .action = "waterfall",
          .text = dezText(game, "USED_WATERFALL", user->dez),
          .dez = user->dez,
          .slot = user->slot};
}

}  // namespace gen3
