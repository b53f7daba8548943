/*
 * Advances the walkable map one step of the clock at a time and keeps the state that outlasts a
 * step: queued scripts, the emote, one timed effect and a screen that still owes an answer.
 * `enter` makes the player and loads a map, `update` moves everything in a fixed order, and `exit`
 * drops both again, so a null `player` means that there is nothing to run or draw. `busy` is the
 * gate they share: a queued script waits behind it until the player is free. The first `draw`
 * creates the view, which reads this state.
 */
#include "gen1/overworld/overworld_controller.hpp"

#include "base/logger.hpp"
#include "gen1/overworld/follower.hpp"
#include "gen1/overworld/map_view.hpp"
#include "render/renderer.hpp"
#include "render/text_box.hpp"

namespace gen1 {

Ref<Overworld> makeOverworld(Game& game) { return make<OverworldController>(game); }

OverworldController::OverworldController(Game& owner) : Overworld(owner), follower_(std::make_unique<Follower>(*this)) {
  provideFieldActions();
}
OverworldController::~OverworldController() = default;

// --- the stack

void OverworldController::enter(Args a) {
  Value entry = argument(a, 4);
  std::string_view via = entry["via"].text();
  // A game that starts with a `via` first takes back the block changes of the previous one; a
  // plain entry leaves them as they are.
  if (!via.empty()) undoChangedBlocks();
  player = make<Actor>();
  Journey journey{.map = std::string(argument(a, 0).text()),
                  .cell = {argument(a, 1).whole(), argument(a, 2).whole()},
                  .facing = std::string(argument(a, 3).text("down")),
                  .keepMusic = entry["keepMusic"].truthy(),
                  .scripts = via != "checkpoint"};
  if (enterMap(journey)) return;
  // The requested map could not be entered, so the same journey is tried with the start map and
  // cell of the dataset. Facing, music and scripts stay as asked.
  Value boot = game.dataset["field"]["boot"];
  journey.map = boot["startMap"].text();
  journey.cell = {boot["startX"].whole(), boot["startY"].whole()};
  // Without a map there is no player either, and `update` and `draw` then return at once.
  if (!enterMap(journey)) player = nullptr;
}

void OverworldController::exit() {
  retiredRunner_ = std::exchange(runner, make<ScriptRunner>(*this));  // kept alive: the script that runs may be the one that ends the game
  scriptMoves.clear();
  pendingScripts.clear();
  pendingMessages_.clear();
  npcs.clear();
  neighbours_.clear();
  emote = nullptr;
  engaging = followerHop = healAnim = flyHidden = fishPose = {};
  // The field must be cleared through the old effect before the effect itself is reset, or its
  // last count would stay behind.
  if (timedEffect_.field) this->*timedEffect_.field = {};
  timedEffect_ = {};
  nextJourney_ = nullptr;
  talkedTo_ = nullptr;
  opened_ = {};
  prizeWindow = {};
  menuWanted_ = talking_ = transitioning = doorWarp = noNpcFacePlayer = keepMusic = canPushBoulders_ = landing_ = false;
  hopLeft_ = 0;
  forcedDirection_.clear();
  screenFade = nullptr;
  view_ = nullptr;
  prizes_ = nullptr;
  map = nullptr;
  player = nullptr;
}

// Scripts, timers and scripted walks go first, then a waiting script may start, and only then do
// people and the player walk by themselves. A script that starts here is thus already under way
// when `walk` runs.
void OverworldController::update(double) {
  if (!player) return;
  // A screen that is gone without an answer gets an empty one, so that whoever waits for it can go
  // on.
  if (opened_.lost(*game.stack)) opened_.answer({});
  runner->update();
  tickEmote();
  tickTimedEffect();
  if (poisonFlashLeft_ > 0) --poisonFlashLeft_;
  moveScripted();
  startPending();
  if (!player) return;  // one of them has ended the game
  wander();
  walk();
  follower_->update();
}

void OverworldController::draw() {
  if (!player || !game.renderer || !game.renderer->graphics) return;
  if (!view_) view_ = std::make_unique<MapView>(*this);
  view_->draw();
  // The counter is built once for each showing of the prize window and dropped when the window is
  // gone, so the next showing starts from its own rows.
  if (prizeWindow.isNone()) {
    prizes_ = nullptr;
    return;
  }
  if (!prizes_) {
    const Value rows[] = {prizeWindow["prizes"], {}, {}, prizeWindow["index"]};
    prizes_ = game.screens.build(game, "PrizeCounter", rows);
  }
  if (prizes_) prizes_->draw();
}

std::optional<std::span<const render::Zone>> OverworldController::sgbPalettes() {
  return view_ ? view_->surfaceZones() : std::span<const render::Zone>();
}
std::span<const render::Zone> OverworldController::sgbWorldZones() { return view_ ? view_->worldZones() : std::span<const render::Zone>(); }

// --- what lasts for some steps

bool OverworldController::busy() const {
  // The last test makes any box, menu or battle above the map count as busy, even if no talk was
  // begun for it.
  return talking_ || transitioning || emote || !engaging.isNone() || timedEffect_.field || !scriptMoves.empty() || runner->isRunning() ||
         game.stack->top() != this;
}

void OverworldController::queueScript(Script script, RunOptions options) {
  auto pending = make<PendingScript>();
  pending->script = std::move(script);
  pending->options = std::move(options);
  pendingScripts.push_back(pending);
}

void OverworldController::startPending() {
  // Queued scripts start one at a time, in the order in which they came, and not while the player
  // is between two cells.
  if (pendingScripts.empty() || busy() || !player || player->moving) return;
  Ref<PendingScript> next = pendingScripts.front();
  // Taken off the queue before it runs, since the script may queue others.
  pendingScripts.erase(pendingScripts.begin());
  runner->run(std::move(next->script), std::move(next->options));
}

void OverworldController::tickEmote() {
  if (!emote || --emote->frames > 0) return;
  // The emote is removed before its callbacks run: they find the map free of it, and one that sets
  // a new emote does not lose it.
  const Ref<Emote> over = std::exchange(emote, nullptr);
  if (over->done) over->done();
  if (over->doneByMod) game.runtime.run(over->doneByMod, {});
}

void OverworldController::play(Value Overworld::*field, int steps, Done done) {
  this->*field = steps;
  timedEffect_ = {field, steps, std::move(done)};
}

// Counts the field down. With 3 steps it holds 3, then 2, then 1; the third tick empties it and
// calls `done`. The effect is taken out before that call, so `done` may start another with `play`.
void OverworldController::tickTimedEffect() {
  if (!timedEffect_.field) return;
  this->*timedEffect_.field = --timedEffect_.left;
  if (timedEffect_.left > 0) return;
  TimedEffect over = std::exchange(timedEffect_, {});
  this->*over.field = {};
  if (over.done) over.done();
}

// --- boxes and screens

void OverworldController::say(std::string_view text, Done then, std::string_view sound) {
  // Without words no box opens, but `then` still runs, so a talk that waits for it comes to its
  // end.
  if (text.empty()) {
    if (then) then();
    return;
  }
  render::TextBoxOptions options;
  if (!sound.empty())  // played once the text is typed; then a button is awaited
    options.automatic = render::TextBoxOptions::Auto{
        .sound = [this, name = std::string(sound)] { return render::Theme::of(game).play(name); }, .wait = true};
  game.stack->push(make<render::TextBox>(game, text, std::move(then), std::move(options)));
}

void OverworldController::ask(std::string_view question, std::function<void(bool)> answer) {
  game.stack->push(make<render::TextBox>(game, question, nullptr, render::TextBoxOptions{.choice = std::move(answer)}));
}

void OverworldController::open(std::string_view screen, std::initializer_list<Value> arguments,
                               const std::function<void(const Value&)>& done) {
  opened_.open(game, screen, arguments, done);
}

// Ending the talk gives control back to the player after a hook has failed halfway; after `exit`
// there is no player and nothing to release.
void OverworldController::report(std::string_view what, const std::string& error) {
  Logger::error("%s on %s: %s", what, map ? map->id : "no map", error);
  if (player) endTalk();
}

void OverworldController::sound(std::string_view name) const { render::Theme::of(game).play(name); }

}  // namespace gen1
