/*
 * Runs small animations tied to things on the map, each with its own step counter. The computer,
 * the escalator and the healing machine are optional states: an empty one means that nothing runs,
 * and the update or step methods advance a filled one. The draw methods only read these counters
 * to choose a frame and a place, while the computer has no sprite and changes the map's metatile
 * instead. Healing also keeps a list of callbacks, which are called when its fanfare is over.
 */
#include "gen3/field/fixture_animations.hpp"

#include "gen3/audio/audio.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/effect_stage.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_effects.hpp"
#include "gen3/field/warp.hpp"
#include "gen3/session/mb.hpp"

namespace gen3 {

// --- a computer, switched on while its script runs

void FixtureAnimations::updatePc() {
  constexpr int EVERY = 4, LAST = 20;
  // The end of the script is what switches the computer off. The state is emptied in the same
  // step, so this happens once.
  if (!field_.scriptRunning()) {
    if (computer_) show(*std::exchange(computer_, {}), false);
    return;
  }
  if (!computer_) {
    const Cell ahead = field_.facingCell();
    static const int PC = MB::strictId("PC");
    if (field_.collision->behavior(ahead.x, ahead.y) != PC) return;
    // The cell is remembered, so the same computer is switched off later even if the avatar no
    // longer faces it.
    computer_ = Computer{ahead};
  }
  if (computer_->steps > LAST) return;
  if (computer_->steps % EVERY == 0) show(*computer_, computer_->steps / EVERY % 2 == 0);  // it flickers before it stays on
  ++computer_->steps;
}

void FixtureAnimations::show(const Computer& computer, bool on) {
  const LayoutNative* cells = field_.game.map.def ? field_.game.map.def->midLayout.get() : nullptr;
  const ConstantSet& names = field_.game.constantSet();
  const auto dark = names.id("metatile_labels", "METATILE_Building_PCOff"), lit = names.id("metatile_labels", "METATILE_Building_PCOn");
  if (!cells || !dark || !lit) return;
  const int mid = cells->midAt(computer.cell.x, computer.cell.y);
  // The cell is changed only while it still shows one of the two computer metatiles. If a script
  // has put something else there, that stays.
  if (mid == *dark || mid == *lit) field_.setMetatile(computer.cell.x, computer.cell.y, int(on ? *lit : *dark), true);
}

// --- the escalator, while it moves the player

void FixtureAnimations::updateEscalator() {
  if (!field_.warp->isEscalatorActive()) return;
  const PlayerState& avatar = *field_.game.player;
  const Cell at{avatar.cellX, avatar.cellY};
  // A new cell restarts the counter. The direction is read from the warp only at the first cell.
  if (!escalator_ || escalator_->cell != at) {
    const auto hit = field_.collision->isEscalatorWarp(at.x, at.y);
    escalator_ =
        Escalator{.cell = at, .up = escalator_ ? escalator_->up : hit && hit->escDir == "up"};  // on the other floor it keeps its direction
  }
  ++escalator_->steps;
}

void FixtureAnimations::drawEscalator(EffectStage& stage, float camX, float camY) const {
  const EffectSheet* sheet = escalator_ ? stage.sheets.load("escalator") : nullptr;
  if (!sheet) return;
  constexpr int EACH = 4;
  const int frame = escalator_->steps / EACH % sheet->frames;
  // Going down plays the same frames backwards: with 3 frames, 0, 1, 2 becomes 2, 1, 0.
  stage.draw(sheet, escalator_->up ? frame : sheet->frames - 1 - frame, float(escalator_->cell.x * CELL), float(escalator_->cell.y * CELL),
             {camX, camY});
}

// --- the healing machine: a ball for each creature, then a fanfare

bool FixtureAnimations::startHealing() {
  // A second start is refused while the machine runs, so the callbacks already waiting are kept.
  if (healing_) return false;
  const Ref<Table> party = field_.game.session ? field_.game.session->party : nullptr;
  healing_ = Healing{.balls = party ? std::min(int(party->length()), 6) : 0};
  return true;
}

void FixtureAnimations::stepHealing() {
  constexpr int EACH = 25;
  if (!healing_) return;
  // With 3 balls, sounds play at steps 0, 25 and 50, and the fanfare starts at step 75. An empty
  // party goes straight to the fanfare.
  const int now = healing_->steps++;
  if (healing_->sounds) return;
  Audio* audio = field_.game.audio;
  if (now < healing_->balls * EACH) {
    if (now % EACH == 0 && audio) audio->playSe("SE_BALL");
    return;
  }
  healing_->sounds = true;
  // With no audio or no fanfare there is nothing to wait for, so the run ends here; otherwise the
  // waiting callbacks would never be called.
  if (!audio || !audio->playFanfare("MUS_HEAL")) return finishHealing();
  // The run's number is kept, because the callback may come after this run has ended and another
  // has begun. It must not end the later one.
  audio->waitFanfare([this, run = runs_] {
    if (run == runs_) finishHealing();
  });
}

void FixtureAnimations::finishHealing() {
  if (!healing_) return;
  // The state is emptied before the callbacks are called, so one of them may start the machine
  // again or call waitHealing() without touching the list being walked.
  const Healing over = std::move(*std::exchange(healing_, {}));
  ++runs_;
  for (const Done& done : over.waiting) done();
}

void FixtureAnimations::waitHealing(Done done) {
  if (!done) return;
  if (healing_)
    healing_->waiting.push_back(std::move(done));
  else
    done();
}

void FixtureAnimations::drawHealing(float, float) {
  static constexpr Cell FIRST{92, 36}, BALLS[] = {{0, 0}, {6, 0}, {0, 4}, {6, 4}, {0, 8}, {6, 8}};
  constexpr int EACH = 25, SHINES = 8;
  EffectStage& stage = field_.effects->stage();
  const EffectSheet* sheet = healing_ ? stage.sheets.load("kivball_glow") : nullptr;
  if (!sheet) return;
  // Rounded up, so a ball appears in the same step as its sound: after the first step the counter
  // is 1 and one ball shows, after the 26th there are two.
  const int shown = std::min(healing_->balls, (healing_->steps + EACH - 1) / EACH);
  const int frame = healing_->sounds ? healing_->steps / SHINES % sheet->frames : 0;
  const Cell corner = FIRST - Cell{sheet->w / 2, sheet->h / 2};
  for (int i = 0; i < shown; ++i) stage.draw(sheet, frame, float(corner.x + BALLS[i].x), float(corner.y + BALLS[i].y), {});
}

// --- the arrow on a warp at the edge of a room

void FixtureAnimations::drawWarpArrow(EffectStage& stage, float camX, float camY) const {
  const PlayerState& avatar = *field_.game.player;
  if (avatar.moving || !avatar.visible || field_.warp->isBusy()) return;
  const std::string_view way = Collision::arrowWarpDir(field_.collision->behavior(avatar.cellX, avatar.cellY));
  const EffectSheet* sheet = !way.empty() && way == avatar.facing ? stage.sheets.load("warp_arrow") : nullptr;
  if (!sheet) return;
  constexpr int SWINGS = 32;
  const Cell ahead = deltaOf(way);
  // The arrow moves between one cell ahead and 2 pixels further, 16 steps each.
  const float far = float(CELL + (arrowClock_ % SWINGS < SWINGS / 2 ? 0 : 2));
  // Numbers above 3 share the third frame; the arrow to the right is the one drawn mirrored.
  const int frame = std::min(directionNumber(way) - 1, 2);
  stage.draw(sheet, frame, float(avatar.px) + float(ahead.x) * far, float(avatar.py) + float(ahead.y) * far, {camX, camY}, way == "right");
}

}  // namespace gen3
