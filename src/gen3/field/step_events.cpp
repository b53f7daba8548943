/*
 * Does the work that is due when the player has walked a cell, and shows its results later. `step`
 * counts, hurts poisoned creatures and queues messages and eggs. `update` lets the poison effect
 * run out, then shows what is queued under a lock of its own. Each message calls for the next when
 * it closes, and the last one leads to `whiteOut` or `release`. `locks_` remembers the field's set
 * of locks, which reveals a restart.
 */
#include "gen3/field/step_events.hpp"

#include "gen3/creatures/party.hpp"
#include "gen3/field/daycare.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_effects.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/field/player.hpp"
#include "gen3/field/puzzles.hpp"
#include "gen3/field/travel.hpp"
#include "gen3/video/fade.hpp"

namespace gen3 {

static constexpr std::string_view STEP_LOCK = "steps";
static constexpr int MOSAIC_BLOCK = 8;

// --- once for each cell

// A counter in a script variable. It uses the session's store directly, which is cheap enough for every step.
struct Counter {
  Game& game;
  std::optional<int> id;
  Counter(Game& game, std::string_view name) : game(game), id(game.sem.var(game.profile(), name)) {}
  Value store() const { return game.session->store ? Value(game.session->store) : Value(game.session); }
  int get() const { return id ? game.flags.getVar(store(), *id) : 0; }
  // Needs an `id`, so callers must make sure that the variable exists before they call this.
  void set(int value) const { game.flags.setVar(store(), *id, value); }
};

bool StepEvents::step() {
  Game& game = field_.game;
  if (!game.session || field_.scriptRunning() || (game.linkPlayers && game.linkPlayers->inLinkRoom())) return false;
  updateRepel();
  updateFriendship();
  partyFainted_ = applyPoison();
  constexpr int MOST_MASSAGES = 500;
  if (const Counter massages(game, "massageSteps"); massages.id && massages.get() < MOST_MASSAGES) massages.set(massages.get() + 1);
  hideAndSeek();
  if (Table* safari = game.session->safari.get(); safari && safari->get("steps").whole() > 0)
    safari->set("steps", safari->get("steps").whole() - 1);
  field_.rockPuzzle->incrementStepCount();
  if (const auto egg = field_.daycare->step()) egg_ = egg;
  // True only if the whole party has fainted. Other messages wait for `showPending`.
  return partyFainted_ && lockForMessages();
}

bool StepEvents::showPending() {
  if (!messages_.empty()) return lockForMessages();
  // An egg that hatches without its screen returns false, so the safari is still checked in the
  // same call.
  if (hatch()) return true;
  Safari& safari = *field_.game.small.safari;
  Gen3Session& session = field_.session();
  if (!safari.isActive(session)) return false;
  const bool late = session.safari && session.safari->get("steps") == 0;
  return (late || safari.balls(session) <= 0) && safari.outOfBalls(session);
}

std::optional<int> StepEvents::countSteps(std::string_view name, int rounds) {
  const Counter counter(field_.game, name);
  if (!counter.id) return {};
  // With 128 rounds, 127 is followed by 0. Callers act on 0; the empty answer for a missing
  // variable is unequal to 0, so they then do nothing.
  const int now = (counter.get() + 1) % rounds;
  counter.set(now);
  return now;
}

void StepEvents::updateRepel() {
  const Counter counter(field_.game, "repelSteps");
  const int left = counter.get() - 1;
  // A counter at 0 or a missing variable gives -1 and ends here, before `set`. The message comes
  // once, on the step from 1 to 0.
  if (left < 0) return;
  counter.set(left);
  field_.session().repelSteps = left;
  if (left == 0) messages_.push_back(field_.game.strings("The repellent's effect has worn off."));
}

void StepEvents::updateFriendship() {
  constexpr int ROUND = 128;
  Game& game = field_.game;
  if (countSteps("happinessSteps", ROUND) != 0 || !game.kivvet || !game.session->party) return;
  const Kivvet::Circumstances here{.mapSec = Kivvet::currentMapSec(game)};
  for (int place = 1; place <= Party::SIZE; ++place)
    if (const Ref<Creature> dez = Party::at(*game.session, place, game.kivvet); dez && (game.rng.Random() & 1))
      game.kivvet->adjustFriendship(*dez, FRIENDSHIP_EVENT_WALKING, here);
}

bool StepEvents::applyPoison() {
  constexpr int ROUND = 4;
  Game& game = field_.game;
  if (countSteps("poisonSteps", ROUND) != 0 || !game.session->party) return false;
  const Kivvet::Circumstances here{.mapSec = Kivvet::currentMapSec(game)};
  bool hurt = false, fainted = false, able = false;
  for (int place = 1; place <= Party::SIZE; ++place) {
    const Ref<Creature> dez = Party::at(*game.session, place, game.kivvet);
    if (!dez || dez->egg()) continue;
    if (const int hp = dez->hpLeft(); hp > 0 && (dez->status == "PSN" || dez->status == "TOX")) {
      hurt = true;
      dez->hp = hp - 1;
      if (hp == 1) {
        fainted = true;
        dez->status.clear();
        if (game.kivvet) game.kivvet->adjustFriendship(*dez, FRIENDSHIP_EVENT_FAINT_FIELD, here);
        messages_.push_back(game.strings("%s fainted…", FieldMoves::dezName(game, dez)));
      }
    }
    // Checked after the damage. Eggs were skipped above, so a party with nothing but eggs left
    // counts as unable to go on.
    able |= dez->hpLeft() > 0;
  }
  if (hurt) {
    mosaic_ = MOSAIC_BLOCK;
    field_.player->play("SE_FIELD_POISON");
  }
  if (!fainted || able) return false;
  messages_.push_back(game.strings("%s has nobody left who could go on.", game.session->name));
  return true;
}

bool StepEvents::hatch() {
  // Cleared at once, so one notice from the daycare leads to at most one attempt.
  const auto place = std::exchange(egg_, {});
  const Ref<Creature> egg = place ? Party::at(*field_.game.session, *place, field_.game.kivvet) : nullptr;
  if (!egg || !egg->egg()) return false;  // it may have left the party since
  if (field_.game.screens.push(field_.game, "egg_hatch", table({{"slot", *place}}))) return true;
  field_.daycare->hatch(*place);  // without the animation
  return false;
}

void StepEvents::hideAndSeek() {
  HideAndSeekIsland& island = *field_.hideAndSeek;
  island.updateStepCounter();
  if (!island.shouldShakeGrass()) return;
  for (const Ref<ObjectEvent>& object : field_.objects->live().order)
    if (island.isHider(*object)) field_.effects->tallGrassAt(object->cellX, object->cellY, false);
}

// --- messages, after the poison effect is over

std::optional<int> StepEvents::bgMosaic() const {
  if (mosaic_ <= 0) return {};
  // As `mosaic_` falls from 8 to 1, the size goes 1, 2, 3, 4, 4, 3, 2, 1: the blocks grow and
  // shrink again.
  return std::min(mosaic_, MOSAIC_BLOCK - mosaic_ + 1);
}

bool StepEvents::lockForMessages() {
  field_.lock(STEP_LOCK);
  locks_ = field_.locks();
  messagesStarted_ = false;
  return true;
}

void StepEvents::update() {
  if (locks_ && locks_ != field_.locks()) release();  // the field has been restarted
  // In the step that reaches 0 the code goes on, so messages begin as soon as the effect ends.
  if (mosaic_ > 0 && --mosaic_ > 0) return;
  if (locks_ && !messagesStarted_) {
    messagesStarted_ = true;
    showNextMessage();
  }
  // Without a lock of our own, messages and eggs wait until the field is idle and the player
  // stands still.
  const bool waits = !locks_ && (!messages_.empty() || egg_);
  if (waits && !field_.isLocked() && !field_.uiBusy() && field_.player->atRest()) showPending();
}

void StepEvents::flush() {
  mosaic_ = 0;
  // Setting `messagesStarted_` here keeps `update` from starting a second chain of messages.
  if (!locks_ || std::exchange(messagesStarted_, true)) return;
  showNextMessage();
}

void StepEvents::showNextMessage() {
  // This also runs when a message closes, and by then the field may have been restarted.
  if (!locks_ || locks_ != field_.locks()) return;
  if (!messages_.empty()) {
    const std::string line = std::move(messages_.front());
    messages_.pop_front();
    return field_.say(line, [this] { showNextMessage(); });
  }
  if (partyFainted_) return whiteOut();
  release();
  // The egg comes after `release`, so its screen opens without the step lock.
  hatch();
}

void StepEvents::whiteOut() {
  partyFainted_ = false;
  Fade* fade = field_.game.fade;
  if (fade) fade->begin(Fade::TO_BLACK);
  // The task is asked again while the fade runs. The lock is held until the screen is black, and
  // released just before the respawn.
  field_.addFrameTask([this, fade] {
    if (fade && fade->isActive()) return false;
    release();
    field_.travel->respawnAtHeal({});
    return true;
  });
}

void StepEvents::release() {
  // Compared before `locks_` is cleared. After a restart the current locks belong to a new run and
  // are left alone.
  const bool ours = locks_ == field_.locks();
  locks_ = nullptr;
  messages_.clear();
  messagesStarted_ = true;
  partyFainted_ = false;
  if (ours) field_.unlock(STEP_LOCK);
}

}  // namespace gen3
