/*
 * Turns the names and numbers of movement steps into actions with a kind, a direction, a duration
 * and a distance. `decode` takes a number, has the game's constant set name it and passes the name
 * to `read`. `read` compares whole names first, then strips known words from the front until only
 * the direction is left. It returns nothing for a name it can't parse, where `decode` returns a
 * delay.
 */
#include "gen3/scripts/movement.hpp"

#include <charconv>

#include "gen3/session/cells.hpp"

namespace gen3 {

static constexpr std::string_view PREFIX = "MOVEMENT_ACTION_";
static constexpr int BREAKS = 32;

struct Pace {
  std::string_view word;
  int frames;
};
// The first match wins, so a longer word must stand before its own beginning. With SLOW first,
// "SLOWER_UP" would leave "ER_UP", which lacks the underscore that `read` expects.
static constexpr Pace PACES[] = {{"SLOWER", 64}, {"SLOW", 32}, {"NORMAL", 16}, {"FASTEST", 2}, {"FASTER", 4}, {"FAST", 8}};

struct PlainMovement {
  std::string_view word;
  MovementAction action;
};
static constexpr PlainMovement PLAIN_MOVEMENTS[] = {{"FACE_PLAYER", {"face_player"}},
                                                    {"LOCK_FACING_DIRECTION", {"lock_facing"}},
                                                    {"UNLOCK_FACING_DIRECTION", {"unlock_facing"}},
                                                    {"SET_INVISIBLE", {"hide"}},
                                                    {"SET_VISIBLE", {"show"}},
                                                    {"EMOTE_EXCLAMATION_MARK", {"emote", "exclamation"}},
                                                    {"EMOTE_QUESTION_MARK", {"emote", "question"}},
                                                    {"EMOTE_HEART", {"emote", "heart"}}};

static bool removePrefix(std::string_view& name, std::string_view word) {
  const bool there = name.starts_with(word);
  if (there) name.remove_prefix(word.size());
  return there;
}

// The index links both lists, so `WORDS` must keep the order of `DIRECTIONS`.
static std::string_view directionIn(std::string_view name) {
  static constexpr std::string_view WORDS[] = {"DOWN", "UP", "LEFT", "RIGHT"};
  for (size_t i = 0; i < std::size(WORDS); ++i)
    if (name.starts_with(WORDS[i])) return DIRECTIONS[i].name;
  return {};
}

std::optional<MovementAction> Movement::read(std::string_view name) {
  removePrefix(name, PREFIX);
  // Must come before the prefixes: "FACE_PLAYER" would otherwise lose its "FACE_" and fail, as
  // "PLAYER" is no direction.
  for (const PlainMovement& plain : PLAIN_MOVEMENTS)
    if (name == plain.word) return plain.action;
  if (removePrefix(name, "DELAY_")) {
    int frames = 0;
    std::from_chars(name.data(), name.data() + name.size(), frames);
    // `frames` stays 0 if no digits follow, so such a name counts as unknown, as does a delay of
    // 0.
    return frames > 0 ? std::optional(MovementAction{.kind = "delay", .frames = frames}) : std::nullopt;
  }
  MovementAction action;
  if (removePrefix(name, "FACE_")) {
    action.kind = "face";
  } else if (removePrefix(name, "WALK_")) {
    action.kind = "walk";
    if (removePrefix(name, "IN_PLACE_")) action.cells = 0;
    // The test itself strips the word from `name`, which happens once because the search stops at
    // the first match. "WALK_IN_PLACE_FAST_LEFT" has `cells` 0 by now, gets 8 frames here and
    // leaves "_LEFT".
    const Pace* pace = std::ranges::find_if(PACES, [&](const Pace& p) { return removePrefix(name, p.word); });
    if (pace == std::end(PACES) || !removePrefix(name, "_")) return {};
    action.frames = pace->frames;
  } else if (removePrefix(name, "JUMP_")) {
    const bool two = removePrefix(name, "2_");
    // "JUMP_2_DOWN" covers two cells in 32 frames, "JUMP_DOWN" one in 16, and "JUMP_IN_PLACE_DOWN"
    // none in 16.
    action = {.kind = "jump", .frames = two ? 32 : 16, .cells = two ? 2 : removePrefix(name, "IN_PLACE_") ? 0 : 1};
  }
  action.dir = directionIn(name);
  return action.dir.empty() ? std::nullopt : std::optional(action);
}

MovementAction Movement::decode(const Game& game, int action) {
  // These two are matched by number before any name is looked up, so they don't depend on the
  // constant set.
  if (action == SHATTER) return {.kind = "shatter", .frames = BREAKS};
  if (action == FALL) return {.kind = "fall", .frames = BREAKS};
  return read(game.constantSet().name("movement", action, PREFIX)).value_or(MovementAction{.kind = "delay"});
}

}  // namespace gen3
