// What moves, balls and hits do to the screen and to the two pictures.
#include "base/logger.hpp"
#include "gen1/battle/battle_fx.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/battle/timing.hpp"
#include "render/renderer.hpp"
#include "sound/sound.hpp"

namespace gen1 {

using Kind = PictureFx::Kind;

// --- one picture

struct KindEnd {
  // The effect ends on the step that brings its frame counter to this number, so it is drawn with
  // counter values from 0 to one less.
  int frames;
  // Whether the picture stays hidden once the effect has run out.
  bool hidden;
};
// Indexed by the numeric value of Kind, so the rows must keep the enum's order and a new kind
// needs its row at the same place.
static constexpr KindEnd KIND_ENDS[] = {{0, false}, {24, true}, {19, false},  {14, false}, {21, true},
                                        {19, true}, {96, true}, {105, false}, {24, true},  {78, false}};

// Derives the drawn place from the frame counter on every call and stores nothing, so an effect
// that stops drops the picture back to ox and oy unless those are changed too.
std::pair<int, int> PictureFx::offset(bool isPlayer) const {
  int out = isPlayer ? -8 : 8;  // a tile towards its own edge of the screen
  switch (kind) {
    case Kind::SlideOff:
      // One tile at once and another every three frames: t 0 gives 8 pixels, t 6 gives 24, and
      // from t 21 on it stays at 64.
      return {ox + out * std::min(8, t / 3 + 1), oy};
    case Kind::SlideHalf:
      // One tile every four frames up to 32 pixels, reached at t 12. stepPictures stores the same
      // 32 at the end, so the picture doesn't jump.
      return {ox + out * std::min(4, t / 4 + 1), oy};
    case Kind::SlideDown:
      return {ox, oy + 8 * std::min(6, t / 3)};
    case Kind::SlideDownHide:
      // Unlike the other slides this has no limit of its own: 16 pixels for t 0 to 7, 32 for t 8
      // to 15, and so on until the effect ends.
      return {ox, oy + 16 * (t / 8 + 1)};
    case Kind::Bounce:
      // Falls from 0 to 48 pixels in steps of 8, then starts again at 0 every 21 frames.
      return {ox, oy + 8 * std::min(6, t % 21 / 3)};
    case Kind::ShakeBackForth:
      // Changes side every three frames: -8 for t 0 to 2, 8 for t 3 to 5.
      return {ox + (t / 3 % 2 ? 8 : -8), oy};
    default:
      return {ox, oy};
  }
}

// From 0 to 7, where 7 is the whole picture and holds for every other kind. SlideUp gives 0 at t
// 0, 1 at t 1 and 7 from t 13 on.
int PictureFx::risen() const { return kind == Kind::SlideUp ? std::min(7, (t + 1) / 2) : 7; }

// Squeezed from the right and from the left in turn.
std::array<int, 7> PictureFx::columns() const {
  // Each entry names the picture column shown at that place, counted from 1; 0 leaves the place
  // empty.
  std::array<int, 7> shown{1, 2, 3, 4, 5, 6, 7};
  if (kind != Kind::Squish) return shown;
  // Replays all passes from the full picture, one more every three frames. Each pass drops the
  // middle entry and closes the gap from one side: the first gives 1 2 3 5 6 7 0, the second 0 1 2
  // 3 6 7 0. The seventh, at t 18, leaves nothing.
  for (int pass = 1; pass <= std::min(8, t / 3 + 1); ++pass) {
    if (pass % 2)
      shown = {shown[0], shown[1], shown[2], shown[4], shown[5], shown[6], 0};
    else
      shown = {0, shown[0], shown[1], shown[2], shown[4], shown[5], shown[6]};
  }
  return shown;
}

// A blinking picture is off for the first five of every 13 frames, and a rising one is off at t 0,
// when nothing of it is up yet.
bool PictureFx::isVisible() const { return !hidden && !(kind == Kind::Blink && t % 13 < 5) && risen() > 0; }

// Leaves ox, oy, minimized and persistHide as they are; callers that want those cleared must do it
// themselves.
static void stopEffect(PictureFx& fx, bool hidden = false) {
  fx.kind = Kind::None;
  fx.t = 0;
  fx.hidden = hidden;
}

// --- the two pictures

PictureFx& BattleFx::picFxFor(const Ref<Gen1Battler>& battler) {
  // Each side has one slot. When another battler asks for it, the slot starts over with plain
  // state, so a newcomer doesn't inherit the offsets or hiding of the one before. The battler must
  // not be null.
  Picture& picture = pictures_[battler->isPlayer ? 0 : 1];
  if (picture.battler != battler) picture = {battler, {}};
  return picture.fx;
}

// Only reads: a battler that doesn't hold its side's slot gets a plain state and the slot stays as
// it is. The plain state is static because a reference to it is returned.
const PictureFx& BattleFx::picFx(const Gen1Battler& battler) const {
  static constexpr PictureFx PLAIN;
  const Picture& picture = pictures_[battler.isPlayer ? 0 : 1];
  return picture.battler == &battler ? picture.fx : PLAIN;
}

// Makes a hidden picture visible again and starts from its current ox and oy. It also clears
// persistHide, so an effect that needs the flag must set it after this call.
void BattleFx::startPicKind(const Ref<Gen1Battler>& battler, Kind kind) {
  if (!battler) return;
  PictureFx& fx = picFxFor(battler);
  stopEffect(fx);
  fx.kind = kind;
  fx.persistHide = false;
}

void BattleFx::stepPictures() {
  for (auto& [battler, fx] : pictures_) {
    const KindEnd& end = KIND_ENDS[size_t(fx.kind)];
    // The counter advances inside the condition, and the test for None comes first so that an idle
    // picture doesn't count.
    if (fx.kind == Kind::None || ++fx.t < end.frames) continue;
    // The half-way place becomes the resting place. stopEffect keeps ox, so the picture stays
    // there until something resets its position.
    if (fx.kind == Kind::SlideHalf) fx.ox = battler->isPlayer ? -32 : 32;
    stopEffect(fx, end.hidden);
  }
}

// Prepares both pictures for a new animation. startAnimation must set animName and the attacker's
// side first, since both are read here.
void BattleFx::reset() {
  bool leaves = battle_.animName == "DIG" || battle_.animName == "FLY";
  for (auto& [battler, fx] : pictures_) {
    if (!battler) continue;
    // Reasons for a hidden picture to stay hidden: its battler is invulnerable, it is the attacker
    // in DIG or FLY, or an earlier effect asked for it to last.
    bool away = battler->invulnerable.value_or(false) || (leaves && battler->isPlayer == battle_.animAttackerIsPlayer) || fx.persistHide;
    // This can keep a picture hidden but never hides one that was showing.
    stopEffect(fx, fx.hidden && away);
    fx.ox = fx.oy = 0;
  }
}

// --- the screen

void BattleFx::Shake::update() {
  // The offsets are cleared first, so the screen is back in place on the update after the last
  // step.
  x = y = 0;
  while (at < steps.size() && steps[at].frames <= 0) ++at;
  if (at == steps.size()) return;
  // The steps themselves are counted down and thus used up; another shake needs a fresh list. A
  // step of {8, 0, 5} gives x 8 for five updates.
  --steps[at].frames;
  x = steps[at].x;
  y = steps[at].y;
}

// The list must not be empty. Its first duration is read before the list is moved into the flash.
void BattleFx::startFlash(std::vector<Flash::Step> steps) {
  int left = steps[0].frames;
  flash_ = Flash{std::move(steps), 0, left};
}

void BattleFx::stepScreen() {
  shake_.update();
  hudShake_.update();
  // Counts the current step down and goes on to the next when it is used up; after the last one
  // the flash is removed, so `at` stays a valid index while a flash exists.
  if (flash_ && --flash_->left <= 0) {
    if (++flash_->at < flash_->steps.size())
      flash_->left = flash_->steps[flash_->at].frames;
    else
      flash_.reset();
  }
  if (!wave_) return;
  // The wave moves on by two per frame until its time is up.
  wave_->phase += 2;
  if (--wave_->left <= 0) wave_.reset();
}

// A flash hides the lasting palette without replacing it, so bgp_ shows again once the flash is
// over. Null means that neither applies.
const BattleFx::Shades* BattleFx::activeBgp() const { return flash_ ? &flash_->steps[flash_->at].map : bgp_ ? &*bgp_ : nullptr; }

std::pair<int, int> BattleFx::shake() const {
  // The substitute shake moves the picture only while the real one is at rest: two frames at 2
  // pixels, two at -2.
  if (shake_.x == 0 && shake_.y == 0 && fallbackShake_ > 0) return {battle_.frame % 4 < 2 ? 2 : -2, 0};
  return {shake_.x, shake_.y};
}

bool BattleFx::whiteFlash() const { return fallbackFlash_ > 0 && battle_.frame % 4 < 2; }

std::span<const AnimSprite> BattleFx::sprites() const {
  // After the animation a locked ball is still drawn from the sprites that stepAnimation kept.
  if (battle_.animPlaying) return player_.sprites();
  return lockedBall ? std::span<const AnimSprite>(ball_) : std::span<const AnimSprite>();
}

// A struck picture is hidden for five frames of every thirteen.
bool BattleFx::blinksOff(const Gen1Battler& battler) const { return blink_ && blink_->battler == &battler && blink_->frame % 13 < 5; }

// Without a renderer this counts as true.
bool BattleFx::onSgb() const { return !battle_.game.renderer || !battle_.game.renderer->palettes.mode().runsNotSGB; }

// --- effects that animations ask for

static void resetPosition(PictureFx& fx) {
  // Also shows a hidden picture, but leaves persistHide set, unlike showPicture.
  stopEffect(fx);
  fx.ox = fx.oy = 0;
}

static void showPicture(PictureFx& fx) {
  resetPosition(fx);
  fx.persistHide = false;
}

// Shows the battler's own picture again.
static void restorePicture(PictureFx& fx) {
  // Keeps ox and oy, so a picture that was moved aside reappears there.
  stopEffect(fx);
  fx.minimized = fx.persistHide = false;
}

// Shakes to one side, each time a pixel less.
static std::vector<ShakeStep> fastShake(int far) {
  // For 8: five frames at 8, four at 0, then five at 0 and four at 7, and so on down to 1, 72
  // frames in all.
  std::vector<ShakeStep> steps{{far, 0, 5}, {0, 0, 4}};
  for (int i = far - 1; i >= 1; --i) {
    steps.push_back({0, 0, 5});
    steps.push_back({i, 0, 4});
  }
  return steps;
}
// Moves to one side and back, twice.
static std::vector<ShakeStep> slowShake(int far) {
  // For 6, each round goes 1 to 6 and back to 0 in 12 steps of two frames, so both rounds take 48
  // frames.
  std::vector<ShakeStep> steps;
  for (int round = 0; round < 2; ++round) {
    for (int i = 1; i <= far; ++i) steps.push_back({i, 0, 2});
    for (int i = far - 1; i >= 0; --i) steps.push_back({i, 0, 2});
  }
  return steps;
}
// Shakes downwards, each time a pixel less.
static std::vector<ShakeStep> verticalShake() {
  // Eight rounds of three frames down and three at rest: 48 frames.
  std::vector<ShakeStep> steps;
  for (int i = 8; i >= 1; --i) {
    steps.push_back({0, i, 3});
    steps.push_back({0, 0, 3});
  }
  return steps;
}
static std::vector<ShakeStep> hudShakeProgram() {
  // Waits 19 frames, then swings between 2 and -2 every two frames for another 32.
  std::vector<ShakeStep> steps{{0, 0, 19}};
  for (int i = 0; i < 16; ++i) steps.push_back({i % 2 ? -2 : 2, 0, 2});
  return steps;
}

// Through dark and light three times, at half the speed the first time.
void BattleFx::startLongFlash() {
  // Each map gives the new shade for shades 0 to 3. This set keeps shade 0 unchanged except at the
  // darkest step, while the other set darkens it throughout.
  static constexpr Shades ON_SGB[] = {{0, 2, 3, 3}, {0, 3, 3, 3}, {3, 3, 3, 3}, {0, 3, 3, 3}, {0, 2, 3, 3}};
  static constexpr Shades ELSEWHERE[] = {{1, 2, 3, 3}, {2, 3, 3, 3}, {3, 3, 3, 3}, {2, 3, 3, 3}, {1, 2, 3, 3}};
  static constexpr Shades LIGHT[] = {{0, 1, 2, 3}, {0, 0, 1, 2}, {0, 0, 0, 1}, {0, 0, 0, 0}, {0, 0, 0, 1}, {0, 0, 1, 2}, {0, 1, 2, 3}};
  std::vector<Flash::Step> steps;
  // Each round has five dark and seven light steps, so the rounds take 24, 12 and 12 frames. The
  // two dark sets need equal lengths, or the choice between them would no longer be an array to
  // loop over.
  for (int frames : {2, 1, 1}) {
    for (const Shades& map : onSgb() ? ON_SGB : ELSEWHERE) steps.push_back({map, frames});
    for (const Shades& map : LIGHT) steps.push_back({map, frames});
  }
  startFlash(std::move(steps));
}

// Handles one event: its sound first, then the effect looked up by name. Most effects only set
// state that the step functions advance later.
void BattleFx::applyAnimEffect(const AnimEvent& event) {
  using Who = const Ref<Gen1Battler>&;
  struct Code {
    std::string_view name;
    void (*run)(BattleFx& fx, Who who);  // `who`: the attacker
    bool flipped = false;                // `who`: the other battler
  };
  // The entries capture nothing, so they fit plain function pointers and the table can be
  // constexpr. Effects on a battler may use `who` unchecked, as it is tested before the call.
  static constexpr Code CODES[] = {
      {"SFX_BALL_TOSS", [](BattleFx& fx, Who) { playSfx(fx.battle_, "Ball_Toss"); }},
      {"SFX_TINK", [](BattleFx& fx, Who) { playSfx(fx.battle_, "Tink"); }},

      {"SE_DARK_SCREEN_PALETTE",
       [](BattleFx& fx, Who) {
         // Stays in force after the event; SE_RESET_SCREEN_PALETTE takes it away.
         fx.bgp_ = Shades{3, 3, 2, 1};
       }},
      {"SE_LIGHT_SCREEN_PALETTE",
       [](BattleFx& fx, Who) {
         fx.bgp_ = Shades{0, 0, 1, 2};
       }},
      {"SE_DARKEN_DEZ_PALETTE",
       [](BattleFx& fx, Who) {
         fx.bgp_ = fx.onSgb() ? Shades{0, 1, 3, 3} : Shades{1, 2, 3, 3};
       }},
      {"SE_RESET_SCREEN_PALETTE", [](BattleFx& fx, Who) { fx.bgp_.reset(); }},
      {"SE_DARK_SCREEN_FLASH",
       [](BattleFx& fx, Who) {
         // Two frames with the shades reversed, then two with everything at shade 0.
         fx.startFlash({{{3, 2, 1, 0}, 2}, {{0, 0, 0, 0}, 2}});
       }},
      {"SE_FLASH_SCREEN_LONG", [](BattleFx& fx, Who) { fx.startLongFlash(); }},
      {"SE_SHAKE_SCREEN", [](BattleFx& fx, Who) { fx.shake_.start(fastShake(8)); }},
      {"SE_ROCK_SLIDE_SHAKE",
       [](BattleFx& fx, Who) {
         fx.shake_.start({{1, 0, 5}, {0, 0, 4}, {0, 1, 3}, {0, 0, 3}});
       }},
      {"SE_SHAKE_ENEMY_HUD", [](BattleFx& fx, Who) { fx.hudShake_.start(hudShakeProgram()); }},
      {"SE_WAVY_SCREEN", [](BattleFx& fx, Who) { fx.wave_ = Wave(); }},

      {"SE_SLIDE_DEZ_OFF", [](BattleFx& fx, Who who) { fx.startPicKind(who, Kind::SlideOff); }},
      {"SE_SLIDE_ENEMY_DEZ_OFF", [](BattleFx& fx, Who who) { fx.startPicKind(who, Kind::SlideOff); }, true},
      {"SE_SLIDE_DEZ_HALF_OFF", [](BattleFx& fx, Who who) { fx.startPicKind(who, Kind::SlideHalf); }},
      {"SE_SLIDE_DEZ_UP", [](BattleFx& fx, Who who) { fx.startPicKind(who, Kind::SlideUp); }},
      {"SE_SLIDE_DEZ_DOWN", [](BattleFx& fx, Who who) { fx.startPicKind(who, Kind::SlideDown); }},
      {"SE_SLIDE_DEZ_DOWN_AND_HIDE",
       [](BattleFx& fx, Who who) {
         fx.startPicKind(who, Kind::SlideDownHide);
         // Must follow startPicKind, which clears the flag. With it, reset keeps the picture
         // hidden in later animations too.
         fx.picFxFor(who).persistHide = true;
       }},
      {"SE_SHAKE_BACK_AND_FORTH", [](BattleFx& fx, Who who) { fx.startPicKind(who, Kind::ShakeBackForth); }},
      {"SE_BOUNCE_UP_AND_DOWN", [](BattleFx& fx, Who who) { fx.startPicKind(who, Kind::Bounce); }},
      {"SE_SQUISH_DEZ_PIC", [](BattleFx& fx, Who who) { fx.startPicKind(who, Kind::Squish); }},
      {"SE_BLINK_DEZ", [](BattleFx& fx, Who who) { fx.startPicKind(who, Kind::Blink); }},
      {"SE_BLINK_ENEMY_DEZ", [](BattleFx& fx, Who who) { fx.startPicKind(who, Kind::Blink); }, true},

      {"SE_MOVE_DEZ_HORIZONTALLY",
       [](BattleFx& fx, Who who) {
         showPicture(fx.picFxFor(who));
         // Set after showPicture, which zeroes ox. The step goes away from the battler's own edge,
         // the reverse of the slides in offset.
         fx.picFxFor(who).ox = who->isPlayer ? 8 : -8;
       }},
      {"SE_RESET_DEZ_POSITION", [](BattleFx& fx, Who who) { resetPosition(fx.picFxFor(who)); }},
      {"SE_SHOW_DEZ_PIC", [](BattleFx& fx, Who who) { showPicture(fx.picFxFor(who)); }},
      {"SE_SHOW_ENEMY_DEZ_PIC", [](BattleFx& fx, Who who) { showPicture(fx.picFxFor(who)); }, true},
      {"SE_HIDE_DEZ_PIC", [](BattleFx& fx, Who who) { stopEffect(fx.picFxFor(who), true); }},
      {"SE_HIDE_ATTACKER_PIC", [](BattleFx& fx, Who who) { stopEffect(fx.picFxFor(who), true); }},
      {"SE_HIDE_ENEMY_DEZ_PIC", [](BattleFx& fx, Who who) { stopEffect(fx.picFxFor(who), true); }, true},
      {"SE_MINIMIZE_DEZ",
       [](BattleFx& fx, Who who) {
         stopEffect(fx.picFxFor(who));
         fx.picFxFor(who).minimized = true;
       }},
      {"SE_FLASH_DEZ_PIC", [](BattleFx& fx, Who who) { restorePicture(fx.picFxFor(who)); }},
      {"SE_FLASH_ENEMY_DEZ_PIC", [](BattleFx& fx, Who who) { restorePicture(fx.picFxFor(who)); }, true},
      {"SE_TRANSFORM_DEZ",
       [](BattleFx& fx, Who who) {
         BattlePicture picture = copiedSprite(fx.battle_, fx.battle_.other(*who).dez->species, who->isPlayer);
         // An empty path means there is no picture to copy, and the battler keeps its own.
         if (!picture.path.empty()) who->sprite = picture;
         fx.picFxFor(who).minimized = false;
       }},
      {"SE_SUBSTITUTE_DEZ",
       [](BattleFx& fx, Who who) {
         who->substitutePending.reset();
         resetPosition(fx.picFxFor(who));
       }},
  };
  // Comes before the lookup, so an event whose effect has no entry is still heard.
  if (!event.sound.empty()) playAnimSound(event.sound);
  auto code = std::ranges::find(CODES, event.effect, &Code::name);
  if (code == std::end(CODES)) return;  // a pause, or a pattern of sprites
  // The two flags act as an exclusive or: with the player attacking, a flipped effect compares
  // true with true and goes to the enemy.
  Ref<Gen1Battler> who = battle_.animAttackerIsPlayer != code->flipped ? battle_.player : battle_.enemy;
  if (who) code->run(*this, who);
}

void BattleFx::playAnimSound(const std::string& move) {
  if (!battle_.game.sound) return;
  Value animation = battle_.moveData(move)["anim"];
  const Ref<Gen1Battler>& attacker = battle_.animAttackerIsPlayer ? battle_.player : battle_.enemy;
  // Decided by the running animation and not by `move`: these two sound the attacker's cry, at
  // tempo 0x80 if the data gives none.
  if ((battle_.animName == "GROWL" || battle_.animName == "ROAR") && attacker)
    battle_.game.sound->playMoveCry(battle_.data, attacker->dez->species, animation["tempo"].whole(0x80));
  else if (animation["sound"].truthy())
    battle_.game.sound->playMove(battle_.data, animation);
}

// --- one animation

// A plain shake or flash, where the animation cannot play.
bool BattleFx::playFallbackEffect(const std::string& anim) {
  Value animation = battle_.moveData(anim)["anim"];
  if (animation["shake"].truthy()) fallbackShake_ = 24;
  if (animation["flash"].truthy()) fallbackFlash_ = 16;
  // Always false, so startAnimation can return it directly to say that there is no animation to
  // step.
  return false;
}

bool BattleFx::startAnimation(const AnimationRow& row) {
  if (!battle_.data->get("battle_anims")["moveAnims"].isTable()) return playFallbackEffect(row.anim);
  // The ball's data is looked up only when the row names a ball.
  AnimPlayer::Options options{.shakes = row.shakes,
                              .ballFlicker = !row.ball.empty() && Catching::ballDef(battle_, row.ball)["flicker"].truthy()};
  auto started = player_.start(row.anim, row.attackerIsPlayer, options);
  if (!started) {
    // insert reports true only for a new name, so each animation is warned about once.
    if (battle_.animStartWarned.insert(row.anim).second) Logger::warn("battle animation %s failed to start: %s", row.anim, started.error());
    return playFallbackEffect(row.anim);
  }
  // Both must be set before reset and applyAnimEffect, which use them to find the attacker.
  battle_.animName = row.anim;
  battle_.animAttackerIsPlayer = row.attackerIsPlayer;
  reset();
  // Events due at the very start are carried out now instead of on the first step.
  for (const AnimEvent& event : player_.pollEffects()) applyAnimEffect(event);
  return true;
}

// Advances one frame and returns true when the animation is over and the hit may follow.
bool BattleFx::stepAnimation() {
  player_.update();
  for (const AnimEvent& event : player_.pollEffects()) applyAnimEffect(event);
  // The wait for the sound is asked about only once the sprites are done, and it delays the end
  // without stopping the updates.
  if (!player_.isDone() || holdForMoveSfx()) return false;
  if (!lockedBall) ball_ = player_.finalSprites();
  return true;
}

// --- the hit after it

static int hitType(const HitEffect& hit) {
  // A positive type is taken as given. Otherwise the blinking battler decides: 1 when the player's
  // side is struck, 4 for the enemy.
  if (hit.animType > 0 || !hit.blink) return hit.animType;
  return hit.blink->isPlayer ? 1 : 4;
}

// A hit waits until the move's sound has ended, except while the low-health alarm sounds.
bool BattleFx::holdForMoveSfx() {
  int type = battle_.pendingHit ? hitType(*battle_.pendingHit) : 0;
  sound::Sound* sound = battle_.game.sound;
  // Types 3 and 6, and no hit at all, don't wait. A sound that ends early also leads here and
  // drops the rest of the count.
  if ((type != 1 && type != 2 && type != 4 && type != 5) || lowHealthAlarmActive() || !sound || !sound->moveSfxBusy()) {
    hitSfxWait_.reset();
    return false;
  }
  // Taken once per hit, then counted down by one per call: 10 holds ten calls and lets the
  // eleventh through. The limit of 180 frames times the rate keeps a long sound from stalling the
  // battle.
  if (!hitSfxWait_) hitSfxWait_ = std::clamp(sound->moveSfxWaitFrames(), 0, int(180 * sound->rate()));
  if (*hitSfxWait_ > 0) {
    --*hitSfxWait_;
    return true;
  }
  hitSfxWait_.reset();
  return false;
}

// Plays the hit's sound, then starts its motion. The sound comes before the type is checked, so a
// hit without motion is still heard.
void BattleFx::applyHit(const HitEffect& hit) {
  if (battle_.game.sound && hit.sfx.isTable()) battle_.game.sound->playMove(battle_.data, hit.sfx);
  if (battle_.game.sound && hit.sfx.isText()) battle_.game.sound->play(battle_.data, hit.sfx.text());
  int type = hitType(hit);
  // Keeps the index into Timing::SHAKES within 1 to 6, and type 4 from blinking without a battler.
  if (type < 1 || type > 6 || (type == 4 && !hit.blink)) return;
  battle_.waitFrames = Timing::SHAKES[type];
  switch (type) {
    case 1:
      return shake_.start(verticalShake());
    case 2:
      return shake_.start(fastShake(8));
    case 3:
      return shake_.start(slowShake(6));
    case 4:
      blink_ = Change{hit.blink};
      return;
    case 5:
      return shake_.start(fastShake(2));
    case 6:
      return shake_.start(slowShake(3));
  }
}

}  // namespace gen1
