/*
 * Moves a battle's pictures by counting frames, and answers with the offset or scale that belongs
 * to the current frame. The start and queue methods are called from the battle's queue and set up
 * small records, often inserting a wait of matching length so that the following rows hold until
 * the movement is over. update advances these records once per step and drops the finished ones.
 * The same step drives the unveiling of a ghost and the low-health alarm, both of which read the
 * battle's state directly.
 */
#include "gen1/battle/battle_fx.hpp"

#include <cmath>

#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/battle/timing.hpp"
#include "gen1/creatures/follower_creature.hpp"
#include "sound/sound.hpp"

namespace gen1 {

// Shared by the wait in startGrowIn and the end of the growth in update; if they differed, the
// queue would go on too early or too late.
static constexpr int GROWTH = 12;

BattleFx::BattleFx(BattleState& battle) : battle_(battle), player_(battle.data->get("battle_anims")) {}

// --- entering and leaving

void BattleFx::startGrowIn(const Ref<Gen1Battler>& battler) {
  growIn_ = Change{battler};
  battle_.waitNext(GROWTH);
}

// Adds no wait of its own: onFaint queues one of FAINT_SLIDE, the same length after which update
// drops the record.
void BattleFx::startFaint(const Ref<Gen1Battler>& battler) { faint_ = Change{battler}; }

void BattleFx::queueEnemySendOutCry(bool append) {
  // Set at once, before any row runs, and cleared only after the wait for the cry.
  enemyHudPending = true;
  auto cry = [this] {
    battle_.waitSfxNext([this] { return playEntranceCry(battle_, *battle_.enemy); });
    battle_.actNext([this] { enemyHudPending = false; });
  };
  if (append)
    battle_.act(cry);
  else
    battle_.actNext(cry);
}

void BattleFx::queueSendOutAnim(bool append) {
  auto add = [&](Row row) {
    if (append)
      battle_.queue.push_back(std::make_shared<Row>(std::move(row)));
    else
      battle_.insertNext(std::move(row));
  };
  bool follower = FollowerCreature(battle_.game).isStarterFollower(battle_.player->dez.get());
  auto cry = [this] { battle_.waitSfxNext([this] { return playEntranceCry(battle_, *battle_.player); }); };
  if (follower) {  // the follower walks in instead of leaving a ball
    add(ActionRow{[this, cry] {
      sendingOut = false;
      // 56 px at 8 px every second update are 7 moves, or 14 updates, so the wait of 16 covers
      // them. The later call without a target removes the finished slide.
      slidePic("playerDez", -56, 0, 8, 2);
      battle_.waitNext(16);
      battle_.actNext([this, cry] {
        slidePic("playerDez");
        cry();
      });
    }});
    return;
  }
  add(WaitRow{Timing::SEND_OUT_PIC_LOAD});
  add(AnimationRow{.anim = "POOF_ANIM"});
  add(ActionRow{[this, cry] {
    sendingOut = false;
    startGrowIn(battle_.player);
    cry();
  }});
}

void BattleFx::queueRetreatAnim() {
  if (FollowerCreature(battle_.game).isStarterFollower(battle_.player->dez.get())) {
    // 64 px at 8 px every third update take 8 moves, exactly the 24 updates waited for below.
    battle_.actNext([this] { slidePic("playerDez", 0, -64, 8, 3); });
    battle_.waitNext(24);
    battle_.actNext([this] {
      // Goes with removing the slide: without a slot picOffset is 0, which would put the picture
      // back in its place.
      sendingOut = true;
      slidePic("playerDez");
    });
    return;
  }
  battle_.actNext([this] { shrinkOut_ = Change{battle_.player}; });
  battle_.waitNext(7);
}

void BattleFx::slidePic(const std::string& slot, double from, std::optional<double> to, double step, int hold) {
  if (to)
    slides_[slot] = {from, *to, step, hold};
  else
    slides_.erase(slot);
}
double BattleFx::picOffset(const std::string& slot) const {
  auto at = slides_.find(slot);
  return at == slides_.end() ? 0 : at->second.x;
}

double BattleFx::entryScale(const Gen1Battler& battler) const {
  // Growing shows nothing for frames 0 to 2, 3/7 for 3 to 6 and 5/7 for 7 to 11; then update drops
  // the record and the scale is 1. Shrinking goes the other way and stays at 0 from frame 7 on.
  if (growIn_ && growIn_->battler == &battler) return growIn_->frame < 3 ? 0 : growIn_->frame < 7 ? 3 / 7.0 : 5 / 7.0;
  if (shrinkOut_ && shrinkOut_->battler == &battler) return shrinkOut_->frame < 4 ? 5 / 7.0 : shrinkOut_->frame < 7 ? 3 / 7.0 : 0;
  return 1;
}

int BattleFx::faintOffset(const Gen1Battler& battler) const { return isFainting(battler) ? faint_->frame * Timing::FAINT_SLIDE_STEP : 0; }

// --- update

void BattleFx::update() {
  if (introSlide > 0) --introSlide;
  for (auto& [slot, slide] : slides_) {
    // With a hold of 3 the picture moves on every third update. A slide that has reached its
    // target is clamped there and kept, so the picture stays in place until slidePic clears the
    // slot.
    if (++slide.held < slide.hold) continue;
    slide.held = 0;
    slide.x = slide.to > slide.x ? std::min(slide.to, slide.x + slide.step) : std::max(slide.to, slide.x - slide.step);
  }
  if (fallbackShake_ > 0) --fallbackShake_;
  if (fallbackFlash_ > 0) --fallbackFlash_;
  if (blink_ && ++blink_->frame >= Timing::SHAKES[4]) blink_.reset();
  if (faint_ && ++faint_->frame >= Timing::FAINT_SLIDE) faint_.reset();
  stepScreen();
  stepPictures();
  stepGhostReveal();
  if (growIn_ && ++growIn_->frame >= GROWTH) growIn_.reset();
  if (shrinkOut_) {
    ++shrinkOut_->frame;
    // Has no fixed length: it ends when another battler takes the player's place. Ending it sooner
    // would show the withdrawn creature at full size again.
    if (shrinkOut_->battler != battle_.player) shrinkOut_.reset();
  }
  stepAlarm();
}

// The ghost flashes and fades out, then fades in as the creature it really is.
void BattleFx::stepGhostReveal() {
  if (!battle_.ghostReveal) return;
  static constexpr int GONE = GHOST_FLASH_FRAMES + GHOST_FADE_OUT_FRAMES, BACK = GONE / 10;
  // `tens` numbers the blocks of ten frames from 0. The flash alternates between 1 and 0.5, the
  // fade-out ends at 0 in block BACK - 1, and the fade-in climbs from 1/4 in block BACK to 1 three
  // blocks later.
  int t = ++*battle_.ghostReveal, tens = (t - 1) / 10;
  std::optional<double>& fade = picFxFor(battle_.enemy).fade;
  if (t <= GHOST_FLASH_FRAMES)
    fade = tens % 2 ? 0.5 : 1;
  else if (t <= GONE)
    fade = (BACK - 1 - tens) / 3.0;
  else
    fade = std::min(4, tens - BACK + 1) / 4.0;
  // Name and sprite change on the first frame after the fade-out, when the ghost has just been
  // fully transparent, so the swap itself is not seen.
  if (t == GONE + 1 && battle_.ghostReal) {
    battle_.enemy->name = battle_.ghostReal->name;
    battle_.enemy->sprite = battle_.ghostReal->sprite;
  }
  if (t < GHOST_REVEAL_FRAMES) return;
  fade.reset();
  battle_.ghostReveal.reset();
  battle_.scopeReveal.reset();
}

bool BattleFx::lowHealthAlarmActive() const {
  const Gen1Battler* player = battle_.player.get();
  if (!player || battle_.safari || battle_.demo || battle_.result || lowHealthAlarmDisabled || showPlayerBack || introSlide > 0 ||
      player->fainted.value_or(false))
    return false;
  int hp = player->dez->hp, shown = int(std::ceil(player->shownHP));
  // While the alarm is off, a bar still draining towards the real HP holds it back until the two
  // meet.
  if (lowHealthAlarmOn)
    hp = std::max(hp, shown);  // once on, the alarm follows the visible bar, so it continues through the next hit
  else if (shown > hp)
    return false;
  // The bar's length is rounded down but is at least 1 px for a living creature; the alarm needs
  // fewer than 10 px.
  return hp > 0 && std::max(1, hp * Timing::HP_BAR_PIXELS / player->maxHP()) < 10;
}

void BattleFx::stepAlarm() {
  lowHealthAlarmOn = lowHealthAlarmActive();
  sound::Sound* sound = battle_.game.sound;
  auto sounding = [&](Args a) {
    bool on = argument(a, 0)["on"].truthy();
    if (sound) {
      if (on)
        sound->startLoop(battle_.data, "Low_Health_Alarm");
      else
        sound->stopLoop("Low_Health_Alarm");
    }
    return Results();
  };
  // A hook is called on every step, even without a change, and the default handler obeys the `on`
  // it is handed, which may differ from lowHealthAlarmOn. Without a hook the loop is touched only
  // when its state is not the wanted one.
  if (battle_.game.runtime.wantsHook(events::Hook::BattleLowHealthAlarm)) {
    const Value arguments[] = {table({{"on", lowHealthAlarmOn}, {"battle", Ref<BattleState>(&battle_)}})};
    battle_.game.runtime.call(events::Hook::BattleLowHealthAlarm, sounding, arguments);
  } else if (sound && lowHealthAlarmOn != sound->isLooping("Low_Health_Alarm")) {
    if (lowHealthAlarmOn)
      sound->startLoop(battle_.data, "Low_Health_Alarm");
    else
      sound->stopLoop("Low_Health_Alarm");
  }
}

}  // namespace gen1
