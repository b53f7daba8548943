// What the A button starts, and signs that are read by walking against them.
#include "base/guard.hpp"
#include "base/logger.hpp"
#include "core/coll_permissions.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/dive.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/scripts/space.hpp"
#include "gen3/video/choice.hpp"
#include "gen3/video/message_box.hpp"

namespace gen3 {

using events::Event;
using events::Hook;

// --- messages and questions

void Field::say(std::string_view text, Done done) {
  // Without a message box `done` still runs, at once and before `say` returns, so that callers who
  // unlock in it do not stay locked.
  if (game.messageBox)
    game.messageBox->show(text, {.done = std::move(done)});
  else if (done)
    done();
}

void Field::ask(std::string_view question, std::function<void(bool)> answer) {
  // A question that cannot be shown counts as a no.
  if (!game.messageBox || !game.choice) return answer(false);
  // The number identifies this message, so that the task can tell whether the box still shows it.
  const int number = game.messageBox->showStay(question);
  game.tasks.spawn([this, number, answer = std::move(answer)] {
    // The task ends here without calling `answer`, so callers must not depend on getting a reply.
    if (game.messageBox->number() != number) return true;  // another message has replaced the question
    if (!game.messageBox->isWaiting()) return false;
    game.choice->yesNo([this, number, answer](bool yes) {
      // Closed before the answer, which may open a message of its own. The number is compared
      // again because the box may have changed while the choice was open.
      if (game.messageBox->number() == number) game.messageBox->close();
      answer(yes);
    });
    return true;
  });
}

void Field::emitInteracted(const Cell& at, std::string_view kind, const Value& target) {
  // The table is built only if somebody listens.
  if (!game.runtime.wants(Event::WorldInteracted)) return;
  game.runtime.emit(Event::WorldInteracted,
                    table({{"mapId", session().map}, {"x", at.x}, {"y", at.y}, {"kind", kind}, {"target", target}}));
}

// --- the A button

bool Field::interact() {
  if (!running_ || startingTalk_) return false;
  if (inInteractHook_ || !game.runtime.wantsHook(Hook::WorldInteract)) return interactBuiltIn();
  inInteractHook_ = true;  // a mod that calls `interact` from its hook gets the built-in behaviour
  const Value face = table({{"game", Ref<Object>(&game)}, {"player", game.player}, {"map", session().map}});
  // The guard turns an error in a mod into a value, so that the flag below is cleared even then;
  // otherwise the hook would be passed over from then on. A failed call counts as no reaction.
  const auto asked = guard([&] {
    return game.runtime
        .call(
            Hook::WorldInteract, [&](Args) -> Results { return Value(interactBuiltIn()); }, Args(&face, 1))[0]
        .truthy();
  });
  inInteractHook_ = false;
  if (!asked) Logger::warn("[game3/field] pressing A failed: %s", asked.error());
  return asked && *asked;
}

int Field::elevationHere() const {
  // Ground without an elevation, or with 0, leaves the avatar's own: ground 3 gives 3, but ground
  // 0 under an avatar at 4 gives 4.
  const int ground = collision->elevationAt(game.player->cellX, game.player->cellY).value_or(0);
  return ground ? ground : game.player->elevation;
}

// Tries everything that can react, in this order, until something does.
bool Field::interactBuiltIn() {
  PlayerState& avatar = *game.player;
  if (uiBusy() || isLocked() || !game.space || !game.space->active() || avatar.moving || avatar.boulderPush) return false;
  Space& space = *game.space;
  const Cell ahead = facingCell();
  const int dir = directionNumber(avatar.facing), elevation = elevationHere();
  if (game.linkPlayers && game.linkPlayers->tryInteract(ahead.x, ahead.y)) return true;
  // None lets the search go on, while false ends it although nothing reacted.
  if (const auto answered = interactObject(ahead, dir)) return *answered;

  const Value signs = bgEvents();
  for (int i = 1; signs.isTable() && i <= int(signs.table()->length()); ++i) {
    const Value sign = signs[i], key = sign["scriptKey"];
    if (!key.isText() || !InteractionScripts::backgroundMatches(sign, ahead.x, ahead.y, elevation, dir)) continue;
    // If the script does not start, the remaining signs are skipped, but hidden items, the cell's
    // script and water still get their turn.
    if (!space.startScript(key.text(), {}, dir)) break;
    emitInteracted(ahead, "sign", sign);
    return true;
  }
  if (game.profile().dunmere()) {
    const Value arguments[] = {ahead.x, ahead.y, std::string_view(avatar.facing), elevation};
    if (game.small.dunmere.call("secretBase", "interactBg", {}, {}, arguments).result.truthy()) {
      emitInteracted(ahead, "secret_base", {});
      return true;
    }
  }
  // Items underfoot do not react to A; `digUpUnderfootItem` gets them after a search.
  if (const Value hidden = hiddenItemAt(ahead.x, ahead.y); !hidden.isNone() && !hidden["underfoot"].truthy() && pickUpHiddenItem(hidden)) {
    emitInteracted(ahead, "hidden_item", hidden);
    return true;
  }

  const Behaviors::Id behaviour = collision->behavior(ahead.x, ahead.y);
  const bool sameElevation = collision->elevationAt(ahead.x, ahead.y) == elevation;
  // A cell with a behaviour finds its script by that; one without is looked up by its collision
  // value.
  const std::string key = behaviour ? space.interactions.scriptFor(space.ensureBundle(), behaviour, avatar.facing, sameElevation)
                                    : std::string(space.ensureBundle().get("collisionScripts")[collision->cell(ahead.x, ahead.y)].text());
  if (!key.empty() && space.startScript(key, {}, dir)) {
    emitInteracted(ahead, "script", key);
    return true;
  }
  return interactWater(ahead, behaviour);
}

// --- people and things

static Value localIdOf(const ObjectEvent& object) {
  // The first identifier present wins, the object's own before those of its definition; 0 if there
  // is none.
  for (const Value& id : {object.localId, object.def["localId"], object.def["index"]})
    if (!id.isNone()) return id;
  return 0;
}

// Answers none if nothing here reacts, so that the caller tries the next thing on the cell. True
// and false are both final.
std::optional<bool> Field::interactObject(const Cell& ahead, int dir) {
  const bool counter = collision->cell(ahead.x, ahead.y) == core::CollPermissions::COUNTER;
  // A counter passes the talk on to the cell behind it, so a clerk two steps away can be
  // addressed.
  const Cell at = counter ? ahead + deltaOf(game.player->facing) : ahead;
  const Ref<ObjectEvent> object(objects->at(at.x, at.y));
  if (!object || object->def.isNone()) return {};
  const Value& def = object->def;
  if (def["runtime"].truthy()) {
    // A person supplied at run time who does not respond ends the search, instead of letting a
    // sign on the same cell answer.
    if (!interactRuntimeNpc(*object, dir)) return false;
    emitInteracted(at, "npc", Value(object));
    return true;
  }

  // In editions with scripts for them, trees and rocks are handled by their own script instead.
  const bool speaks = game.profile().field.fieldMoveScripts && def["scriptKey"].isText();
  struct Obstacle {
    std::string_view kind;
    FieldMoveResult (*look)(Game& game, const FieldMoveContext& context);
  };
  static constexpr Obstacle OBSTACLES[] = {
      {"CUT_TREE", FieldMoves::tryCutOW}, {"ROCK_SMASH_ROCK", FieldMoves::tryRockSmashOW}, {"PUSHABLE_BOULDER", FieldMoves::tryStrengthOW}};
  const Value look = !def["graphicsId"].isNone() ? def["graphicsId"] : def["gfx"];
  for (const Obstacle& obstacle : OBSTACLES) {
    // With a script of its own the object matches no obstacle here and falls through to `talkTo`.
    const std::optional<int> kind = speaks ? std::nullopt : FieldMoves::gfxId(game, obstacle.kind);
    if (!kind || look != Value(*kind)) continue;
    FieldMoveResult result = obstacle.look(game, moveContext());
    // Neither a question nor a text: the obstacle counts as not reacting, and the search goes on
    // with the cell itself.
    if (result.ask.empty() && result.text.empty()) return {};
    if (result.ask.empty()) {
      say(result.text);
      return true;
    }
    // The result is captured by copy, since the answer comes after this function has returned.
    ask(result.ask, [this, result](bool yes) {
      if (yes) runFieldMove(result);
    });
    return true;
  }
  if (!talkTo(*object, dir)) return {};
  emitInteracted(at, "npc", Value(object));
  return true;
}

// A gift card may bring a script that replaces that of one person on one map.
std::string Field::savedScript(const Value& localId, std::string_view otherwise) const {
  static constexpr std::string_view KEY = "saved_script";
  const Ref<Table>& saved = session().ramScript;
  // Both the person and the map must match, and the rows must be a table; otherwise the object
  // keeps its own script.
  if (!saved || !game.profile().dunlow() || saved->get("localId") != localId || !(saved->get("map") == session().map) ||
      !saved->get("rows").isTable())
    return std::string(otherwise);
  // The bundle has to exist before the rows are stored in it. They go under one fixed key, which
  // is then started like any other script.
  game.space->ensureBundle();
  game.space->bundle->child("scripts").set(KEY, saved->get("rows"));
  return std::string(KEY);
}

// False: the object has no script. A script that fails to start still counts as a talk.
bool Field::talkTo(ObjectEvent& object, int dir) {
  const Value id = localIdOf(object), record = Ref<Object>(&object);
  const std::string key = savedScript(id, object.def["scriptKey"].text());
  if (key.empty()) return false;
  const Value face = Value(game.player);
  if (game.runtime.wantsHook(Hook::WorldTalkTo)) {
    const Value arguments[] = {face, record};
    // A mod takes the talk over only by answering exactly true; the default answers false.
    if (game.runtime
            .call(
                Hook::WorldTalkTo, [](Args) -> Results { return Value(false); }, arguments)[0]
            .is(true))
      return true;
  }
  auto talk = [&](Args) -> Results {
    objects->freeze(id);
    objects->facePlayer(id);
    const bool begun = game.space->startScript(key, id, dir);
    // On success the object stays frozen for the script. Only a failed start releases it here, or
    // it would stand still with no script to end that.
    if (!begun) objects->release();
    return Value(begun);
  };
  if (!game.runtime.wantsHook(Hook::WorldTalk)) {
    talk({});
    return true;
  }
  const Value arguments[] = {Ref<Object>(&game), record};
  // The hook receives `talk` as its default and decides whether it runs. The talk counts as done
  // either way.
  game.runtime.call(Hook::WorldTalk, talk, arguments);
  return true;
}

// --- water

std::string_view Field::waterScript(int x, int y, std::optional<int> behaviour) const {
  // Surfing is considered first, and only for an avatar neither surfing nor diving who has the
  // badge and a party member with the move. An empty label means that the water offers nothing.
  const PlayerState& avatar = *game.player;
  if (!avatar.surfing && !avatar.underwater && collision->isWater(x, y) && FieldMoves::hasBadge(game, "SURF") &&
      FieldMoves::partyMoveUser(game, "SURF").dez)
    return "EventScript_UseSurf";
  if (!FieldMoves::isWaterfallBehavior(behaviour)) return {};
  // Climbing needs an avatar who is already surfing and faces up; all others get the script that
  // refuses.
  const bool may = avatar.surfing && avatar.facing == "up" && FieldMoves::hasBadge(game, "WATERFALL");
  return may ? "EventScript_UseWaterfall" : "EventScript_CannotUseWaterfall";
}

// Dunmere answers by script and tries a dive if there is none or it fails to start. Elsewhere a
// question is asked first, and the move runs only after a yes.
bool Field::interactWater(const Cell& ahead, std::optional<int> behaviour) {
  if (game.profile().dunmere()) {
    const std::string_view label = waterScript(ahead.x, ahead.y, behaviour);
    if (!label.empty() && game.space->startLabel(label, {}, directionNumber(game.player->facing))) {
      emitInteracted(ahead, "script", label);
      return true;
    }
    return dive->tryDiveDown();
  }
  auto carryOut = [this](const FieldMoveResult& result) {
    ask(result.ask, [this, result](bool yes) {
      if (yes) runFieldMove(result);
    });
    return true;
  };
  // If surfing has nothing to ask, the waterfall check below still gets its chance.
  if (!game.player->surfing && collision->isWater(ahead.x, ahead.y))
    if (const FieldMoveResult surf = FieldMoves::trySurfOW(game, moveContext()); !surf.ask.empty()) return carryOut(surf);
  if (!FieldMoves::isWaterfallBehavior(behaviour)) return false;
  const FieldMoveResult fall = FieldMoves::tryWaterfallOW(game, moveContext());
  if (!fall.ask.empty()) return carryOut(fall);
  // A text without a question is a refusal: it is shown and counts as a reaction, while an empty
  // result does not.
  if (!fall.text.empty()) say(fall.text);
  return !fall.text.empty();
}

// --- signs that are read by walking against them

namespace {
struct WalkIntoSign {
  int behaviour;
  std::string_view script;  // empty: the script of the sign's own event
  bool upOnly;
};
// Rows with a script start it wherever they stand; the first one takes the script from the map's
// event on that cell. `upOnly` rows do not react when walked against downwards.
constexpr WalkIntoSign SIGNS[] = {{0x84, {}, false},
                                  {0x87, "EventScript_KivcenterSign", true},
                                  {0x88, "EventScript_KivmartSign", true},
                                  {0x91, "EventScript_Quilder_UltimateGoal", false},
                                  {0x92, "EventScript_Quilder_HighestAuthority", false}};
}  // namespace

// With `probe` it only tells whether a script was found and starts nothing, so a later real call
// can still fail.
bool Field::tryWalkIntoSign(std::string_view dir, bool probe) {
  if ((dir != "up" && dir != "down") || !game.profile().field.walkIntoSigns) return false;
  // Holding a sideways key as well means walking past, not reading.
  if (game.input->isDown("left") || game.input->isDown("right")) return false;
  if (!running_ || isLocked() || !game.space || scriptRunning()) return false;
  const Cell at = Cell{game.player->cellX, game.player->cellY} + deltaOf(dir);
  const Behaviors::Id behaviour = collision->behavior(at.x, at.y);
  const auto* sign = std::find_if(std::begin(SIGNS), std::end(SIGNS), [&](const WalkIntoSign& row) { return row.behaviour == behaviour; });
  if (sign == std::end(SIGNS) || (sign->upOnly && dir != "up")) return false;
  std::string key(sign->script);
  const Value events = key.empty() ? bgEvents() : Value();
  // Stops at the first event that yields a script; a match without one leaves `key` empty, and the
  // search goes on.
  for (int i = 1; key.empty() && events.isTable() && i <= int(events.table()->length()); ++i) {
    const Value event = events[i];
    const int elevation = event["elevation"].whole();
    if (event["x"] == at.x && event["y"] == at.y && (!elevation || elevation == elevationHere())) key = event["scriptKey"].text();
  }
  if (key.empty()) return false;
  if (probe) return true;
  const std::string script = game.space->scriptKey(key);
  // The key may be a label that has to be translated first; if no translation exists, it is used
  // as it stands.
  if (!game.space->startScript(script.empty() ? key : script, {}, directionNumber(dir))) return false;
  // Set only after a successful start, so that these settings apply to the sign's script and a
  // failed start changes nothing.
  ScriptContext& run = game.space->vm.ctx;
  run.walkAwayFromSignInhibitTimer = 6;
  run.msgBoxIsCancelable = run.canWalkAway = true;
  emitInteracted(at, "sign", key);
  return true;
}

}  // namespace gen3
