// A frame: logic steps according to elapsed time and speed, then audio and everything else on real time, and the picture.
#include "gen3/game/owner.hpp"
#include "gen3/items/bag.hpp"
#include "gen3/items/item_use.hpp"
#include "gen3/session/battle_facilities.hpp"
#include "gen3/session/options.hpp"
#include "host/host.hpp"
#include "owner/saving.hpp"

namespace gen3 {

using events::Hook;

// Anything shared with another machine has to run at normal speed, and a screen on the stack can
// demand the same.
bool Owner::speedLocked() const { return phase == "arena" || linkSession.truthy() || (linkNet && !linkNet->closed) || stack->fixedSpeed(); }

// The order decides: a menu opened during a battle counts as "menu", not as "battle". Outside the
// field and battles the answer is also "menu".
std::string_view Owner::speedCategory() const {
  if (std::ranges::any_of(stack->states, [](const auto& state) { return state->isMenu; })) return "menu";
  if (battle && battle->isActive()) return "battle";
  return phase == "field" ? "overworld" : "menu";
}

// The first rule that applies wins: a lock, then an override, then boot screens with their own
// pace, then the player's setting. Results from an override or a setting are at least 1, so an
// override of 0.5 gives 1.
double Owner::logicSpeed() {
  if (speedLocked()) return 1;
  if (speedOverride) return std::max(1.0, *speedOverride);
  if (boot && boot->runsAtOwnPace()) return 1;
  const core::GameSpeed& ladder = services.pacing.speed;
  return ::owner::askedSpeed(*this, [&] {
    const std::string key = core::GameSpeed::optionKey(speedCategory());
    return std::max(1.0, double(ladder.clamp(options->get(std::string_view(key)))));
  });
}

// Runs once per frame with the real time passed. Game speed affects only what time_.run does; the
// renderer's effects get the unscaled dt, so they look the same at any speed.
void Owner::update(double dt) {
  services.pacing.writes.tick();
  time_.run(dt);
  host::Audio* device = services.host ? services.host->audio() : nullptr;
  auto sounds = [&] {
    audio_->update();
    if (device) device->advance(735);  // only has an effect in scripted runs
  };
  time_.realTime(dt, sounds, 1 / 60.0);  // audio advances in sixtieths of a second at any game speed
  if (renderer_) {
    renderer_->tilt.update(dt);
    renderer_->pipelines.update(dt);
  }
  streams_->update();
  warm_.step();
  // Cleaning up is spread out: one small step at frames 4, 8, 12 and so on, and only with mods.
  if (loader && ++frames_ % 4 == 0) loader->collectStep();
}

// Repairs what a mod may have broken: gaps in the party and impossible positions of the avatar.
static void repairModChanges(Game& game) {
  if (Table* party = game.session ? game.session->party.get() : nullptr) {
    // A member may be a plain table as well as a creature object.
    auto isSomebody = [](const Value& member) { return member.isTable() || member.as<Creature>(); };
    size_t count = 0;
    for (const auto& [place, member] : *party) count += isSomebody(member);
    if (count != party->size()) {
      // The party is rewritten only if some entry is not a member. The copy is needed because the
      // table is emptied before the members are put back.
      const Value all = deepCopy(Ref<Table>(party));
      party->clear();
      for (const auto& [place, member] : *all.table())
        if (isSomebody(member)) party->append(member);
    }
  }
  constexpr int FAR = 1 << 20;
  PlayerState& avatar = *game.player;
  // The cells are limited first, because the pixel positions below may be derived from them and
  // must then be within bounds too.
  for (int* cell : {&avatar.cellX, &avatar.cellY, &avatar.targetX, &avatar.targetY}) *cell = std::clamp(*cell, -FAR, FAR);
  // The test is negated on purpose: a position that is not a number fails every comparison and is
  // therefore reset as well.
  if (!(std::abs(avatar.px) <= FAR * CELL)) avatar.px = avatar.cellX * CELL;
  if (!(std::abs(avatar.py) <= FAR * CELL)) avatar.py = avatar.cellY * CELL;
}

// One logic step, which can run several times or not at all in a frame. Each phase takes its part
// and returns early, so the order below decides what still runs during an arena, a reset, the
// quest log or the help screen.
void Owner::step(double dt) {
  ++logicStep;
  // Set anew in every step, so a changed option works at once. Without a session the stored
  // options decide.
  const bool lIsA = session ? Options::lEqualsA(*session) : Options::block(*options).get("buttonMode") == 2;
  input->setButtonAlias("l", lIsA ? "a" : "");
  // Runs before input->step, so mods can still influence the input of this step. The default does
  // nothing.
  if (runtime.wantsHook(Hook::InputStep)) {
    const Value arguments[] = {Ref<Object>(this), dt};
    runtime.call(
        Hook::InputStep, [](Args) { return Results(); }, arguments);
  }
  // Directly after the hook, so that nothing below sees a broken party or position.
  if (loader) repairModChanges(*this);
  input->step();
  audio_->setCryStereo(Options::block(*options).get("sound"));
  // Returns before the soft reset and the random step, so neither happens in an arena.
  if (phase == "arena") {
    hud_->step();
    battle->update(dt);
    if (arena_) arena_->update(dt);
    return;
  }
  if (input->softResetStep() || get("softResetRequested").truthy()) {  // `softResetRequested` is set by mods and after the credits
    set("softResetRequested", {});
    input->reset();
    if (services.touch) services.touch->reset();
    return returnToTitle();
  }
  if (phase == "quest_log") return stepQuestLog();
  const bool help = shows("help");  // the game pauses, with softer music
  audio_->setHelpActive(help);
  if (help) return hud_->step();
  // Comes after the returns above, so the random numbers stand still during the quest log and
  // while help is open.
  rng.step();
  if (boot) {
    // The action may destroy boot and enter the field, so boot must not be used after this call.
    // The field gets its first update in the next step.
    if (auto action = boot->update()) handleBootAction(*action);
  } else if (phase == "field") {
    if (input->wasPressed("select")) useRegisteredItem();
    if (linkPlay_) linkPlay_->update();
    hud_->step();
    field_->update(dt);
    // The session and field are tested again because the update above may have ended the game.
    // Marking here makes changes caused by arriving not count as unsaved progress.
    if (arriving_ && session && field && !field->isLocked() && !fade->isActive()) {  // the player can act for the first time
      arriving_ = false;
      ::owner::markAsSaved(*this, *snapshot());
    }
  }
}

// Uses the item registered for SELECT.
void Owner::useRegisteredItem() {
  static constexpr std::string_view QUIET[] = {"bike", "rod", "map", "escape"};
  // Nothing happens while the player is busy, and below also not in link rooms or battle
  // facilities.
  if (!session || session->registeredItem.isNone() || field->uiBusy() || field->isLocked() || player->boulderPush) return;
  if (map.current.ends_with("UNION_ROOM") || (linkPlayers && linkPlayers->inLinkRoom()) || !battleFacility(*this).empty()) return;
  const Value item = session->registeredItem;
  // The item may have been sold or used up since it was registered. It is then forgotten without a
  // message.
  if (!session->bag || !Bag::has(*itemsData_, *session->bag, item)) {
    session->registeredItem = {};
    return;
  }
  const Used used = itemUse->useField(item);
  if (used.ok && used.kind == "vs_seeker") {
    small.vsSeeker->use(*session);
    return;
  }
  if (used.ok && used.kind == "itemfinder") {
    field->useItemfinder();
    return;
  }
  // These kinds show their success by what happens, so their text is left out. If the use fails,
  // even their text is shown: a bike that is refused still says why.
  const bool quiet = used.ok && std::ranges::find(QUIET, used.kind) != std::end(QUIET);
  if (!quiet && !used.text.empty()) hud_->openMessage(used.text);
}

// When the playback is done it is removed before the field is entered, since draw would go on
// showing it. Input and held buttons are cleared so that the press that ended it does not act in
// the field.
void Owner::stepQuestLog() {
  if (const auto song = playback_->song()) audio_->playSong(*song);
  playback_->advance(input->wasPressed("a"), input->wasPressed("b"));
  if (!playback_->done()) return;
  playback_ = nullptr;
  input->reset();
  presses_.releaseAll();
  enterField("continue");
}

void Owner::draw() {
  // Repeated here because mods can also change things after the last step, and a frame may have
  // had no step.
  if (loader) repairModChanges(*this);
  streams_->frameComplete();
  if (renderer_) {
    render::GameViewport& viewport = renderer_->viewport;
    viewport.begin(3);
    const Value self = Ref<Object>(this);
    Ref<render::FrameViewport> shown;
    // The first that applies is shown: quest log, boot screens, then the arena outside a battle.
    // An arena battle uses the normal picture at the end.
    if (playback_)
      shown = display_->presentUi(self, Display::Kind::Quest, [&] { playback_->draw(); });
    else if (boot)
      shown = display_->presentUi(self, Display::Kind::Boot, [&] { boot->draw(); });
    else if (arena_ && !battle->isActive())
      shown = display_->presentUi(self, Display::Kind::Boot, [&] { arena_->draw(); });
    else
      shown = display_->present(self);
    // After the picture, so that mods draw on top of it, and before the viewport is finished.
    if (runtime.wantsHook(Hook::RenderHud)) render::askMods(runtime, renderer_->graphics, Hook::RenderHud, {self, shown});
    viewport.finish(self);
  }
  if (services.touch) services.touch->draw();
}

}  // namespace gen3
