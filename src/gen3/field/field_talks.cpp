// NPCs that mods add. They run a script, a talk that their mod registered, or say a plain text.
#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/scripts/talk_scripts.hpp"
#include "gen3/video/message_box.hpp"
#include "mods/map_layers.hpp"

namespace gen3 {

using events::Hook;

// A talk with such an NPC. While it is the field's current one, its lock keeps the player in place.
struct Field::RuntimeTalk {
  std::string lock;  // a tag unique to this talk
  Ref<Gen3Session> session;
  uint64_t mods;  // serial of the set of mods when the talk began
  std::string mapId, owner;
  Ref<ObjectEvent> object;
  bool frozen;      // whether the NPC was frozen before the talk
  int message = 0;  // the number of the message box …
  int run = 0;      // … or of the script's run
  bool done = false;
};

// The last test compares the object itself and not just its id, so the talk also ends when another
// NPC has taken over the `localId`.
bool Field::runtimeTalkValid(const RuntimeTalk& talk) const {
  return !talk.done && running_ && game.session == talk.session && game.runtime.serial() == talk.mods && objects->mapId() == talk.mapId &&
         objects->find(talk.object->localId) == talk.object.get();
}

void Field::finishRuntimeTalk(const std::shared_ptr<RuntimeTalk>& ended) {
  const std::shared_ptr<RuntimeTalk> talk = ended;  // a copy: the argument may be `talk_`, which is cleared here
  if (!talk || talk->done) return;
  // Set before the script is halted and the box closed, so that a callback from either one returns
  // at the test above.
  talk->done = true;
  if (talk_ == talk) talk_ = nullptr;
  locks_->erase(talk->lock);  // directly, since `unlock` may refuse during an arrival
  // An NPC that was frozen before the talk, or that a script still holds, stays frozen.
  if (!talk->frozen && !talk->object->scriptBusy) talk->object->frozen = false;
  // The numbers of run and box are compared so that a script or message that began later is left
  // alone.
  if (talk->run && scriptRunning() && game.space->vm.runs() == talk->run) game.space->vm.halt(true);
  MessageBox* box = game.messageBox;
  if (!box || !talk->message || box->number() != talk->message) return;
  // The callback leads back to this method, so it is taken out before the box closes.
  box->done() = {};
  box->close();
}

void Field::pollRuntimeTalk() {
  if (!talk_) return;
  // `run` stays 0 for a plain message, so a number other than 0 means that the script is watched
  // instead of the box.
  const bool speaks = talk_->run ? scriptRunning() && game.space->vm.runs() == talk_->run
                                 : game.messageBox && game.messageBox->isOpen() && game.messageBox->number() == talk_->message;
  if (!speaks || !runtimeTalkValid(*talk_)) finishRuntimeTalk(talk_);
}

// `startingTalk_` refuses a second talk that a hook tries to start from inside the first.
bool Field::interactRuntimeNpc(ObjectEvent& object, int dir) {
  if (object.moving || startingTalk_) return false;
  // The owner in the NPC's definition goes before the one on the object; "base" stands in when
  // neither is a text.
  const Value owner = !object.def["owner"].isNone() ? object.def["owner"] : object.get("owner");
  const auto talk = std::make_shared<RuntimeTalk>(RuntimeTalk{"talk " + std::to_string(uintptr_t(&object)), game.session,
                                                              game.runtime.serial(), objects->mapId(), std::string(owner.text("base")),
                                                              Ref<ObjectEvent>(&object), object.frozen});
  std::optional<bool> said;
  auto builtIn = [&](Args) -> Results {
    if (!said) said = talkToRuntimeNpc(talk, dir);  // at most once, however often a mod calls it
    return Value(*said);
  };
  startingTalk_ = true;
  const auto handled = guard([&] {
    const Value record = Ref<Object>(&object), withPlayer[] = {Value(game.player), record}, withGame[] = {Ref<Object>(&game), record};
    // A mod that answers exactly true here takes the talk over, and neither the other hook nor the
    // built-in talk runs. Without such an answer the default gives false.
    if (game.runtime.wantsHook(Hook::WorldTalkTo) && game.runtime
                                                         .call(
                                                             Hook::WorldTalkTo, [](Args) -> Results { return Value(false); }, withPlayer)[0]
                                                         .is(true))
      return true;
    if (game.runtime.wantsHook(Hook::WorldTalk))
      game.runtime.call(Hook::WorldTalk, builtIn, withGame);
    else
      builtIn({});
    // When a hook never called the built-in talk, `said` is empty and the interaction counts as
    // handled.
    return said.value_or(true);
  });
  startingTalk_ = false;
  if (handled) return *handled;
  // The built-in talk may already have begun when a mod's hook failed, so its lock and box are
  // taken back here.
  finishRuntimeTalk(talk);
  game.runtime.reportError(talk->owner, handled.error());
  return false;
}

// Tries a script key first, then a talk registered for the map, then plain text. The NPC is turned
// only once the tests of the chosen way have passed.
bool Field::talkToRuntimeNpc(const std::shared_ptr<RuntimeTalk>& talk, int dir) {
  if (!runtimeTalkValid(*talk) || isLocked() || scriptRunning()) return false;
  const Ref<ObjectEvent> object = talk->object;
  const Value& def = object->def;
  auto turn = [&] {
    objects->freeze(object->localId);
    objects->facePlayer(object->localId);
  };
  auto failed = [&](const std::string& why) {
    finishRuntimeTalk(talk);
    game.runtime.reportError(talk->owner, why);
    return false;
  };
  if (const Value key = def["scriptKey"]; key.isText()) {
    turn();
    if (game.space && game.space->startScript(key.text(), object->localId, dir)) return true;
    return failed("runtime NPC script could not start: " + std::string(key.text()));
  }

  const Value id = !def["textId"].isNone() ? def["textId"] : def["text"];
  const mods::MapLayers layers(game.runtime, *game.data);
  auto own = layers.talk(talk->mapId, id.text());
  if (own.entry.isNone()) own = layers.talk(TalkScripts::gen1MapId(game, talk->mapId), id.text());
  if (!own.entry.isNone()) {
    // Later errors are then reported for the mod that registered the talk, which may not be the
    // one that added the NPC.
    if (!own.source.empty()) talk->owner = own.source;
    if (!game.space || (game.messageBox && game.messageBox->isOpen())) return false;
    turn();
    const Result<int> run = TalkScripts::run(*game.space, own.entry, talk->owner, object->localId, dir);
    if (!run) return failed("runtime NPC registered talk script could not start: " + run.error());
    talk->run = *run;
    talk_ = talk;
    locks_->insert(talk->lock);
    return true;
  }

  Value text = id;
  // Both tables are searched, so an entry in "text" wins over one in "gen3Text". If neither knows
  // the id, the id itself is shown as the text.
  for (const char* texts : {"gen3Text", "text"})
    if (const Value known = game.data->get(texts)[id.text()]; id.isText() && !known.isNone()) text = known;
  if (!text.isText() && !text.isTable()) return false;
  if (!game.messageBox || game.messageBox->isOpen()) return false;
  // Talk and lock are set before the box opens; if it does not, `failed` takes both back and
  // releases the NPC.
  talk_ = talk;
  locks_->insert(talk->lock);
  turn();
  talk->message = game.messageBox->show(text, {.done = [this, talk] { finishRuntimeTalk(talk); }});
  return game.messageBox->isOpen() || failed("runtime NPC message could not open");
}

}  // namespace gen3
