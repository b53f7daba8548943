// `BattleFx`: everything that moves in a battle besides its text: the pictures that come and go, and what moves, balls and hits do to them
// and to the screen. The queue waits for it, so it keeps time without graphics, too.
#pragma once

#include <map>

#include "gen1/battle/anim_player.hpp"
#include "gen1/battle/queue_rows.hpp"

namespace gen1 {

struct BattleState;

// The effect on a battler's picture that is running now.
struct PictureFx {
  enum class Kind { None, SlideOff, SlideHalf, SlideUp, SlideDown, SlideDownHide, ShakeBackForth, Bounce, Squish, Blink };
  Kind kind = Kind::None;
  int t = 0;                                 // frames since `kind` began
  int ox = 0, oy = 0;                        // px off its place
  bool hidden = false, persistHide = false;  // `persistHide`: also through the next animation
  bool minimized = false;                    // a tiny shape is drawn instead
  std::optional<double> fade{};              // opacity, while a ghost is unveiled

  // What `kind` does to the picture in this frame.
  std::pair<int, int> offset(bool isPlayer) const;  // px, with `ox` and `oy`; a sinking picture is cut off at its lower edge
  int risen() const;                                // sevenths of its height that are above the ground
  std::array<int, 7> columns() const;               // which column of 8 px is drawn at each of the seven places, from 1; 0: none
  bool isVisible() const;                           // false: nothing is drawn
};

struct ShakeStep {  // px off, for so many frames
  int x, y, frames;
};

class BattleFx {
 public:
  explicit BattleFx(BattleState& battle);

  void update();  // one step of the clock

  // --- moves
  bool startAnimation(const AnimationRow& row);  // false: it cannot play; only its sound does
  bool stepAnimation();                          // one frame; true once it is done and its sounds have ended
  void applyHit(const HitEffect& hit);           // sound, shake or blink; the queue waits for their length
  void reset();                                  // clears the pictures' effects before the next animation
  PictureFx& picFxFor(const Ref<Gen1Battler>& battler);
  void startPicKind(const Ref<Gen1Battler>& battler, PictureFx::Kind kind);

  // --- entering and leaving; each queues its rows behind the running one, `append`: at the end
  void startGrowIn(const Ref<Gen1Battler>& battler);
  void queueEnemySendOutCry(bool append = false);
  void queueSendOutAnim(bool append = false);
  void queueRetreatAnim();
  void startFaint(const Ref<Gen1Battler>& battler);
  // Slots: "foe", "back" (the trainers), "playerDez". Without `to` the slot stands still again.
  void slidePic(const std::string& slot, double from = 0, std::optional<double> to = {}, double step = 4, int hold = 1);

  // --- this frame: the screen
  using Shades = std::array<int, 4>;            // the shade that replaces each of the four greys
  const Shades* activeBgp() const;              // of background and pictures, not of sprites; null: as they are
  std::pair<int, int> shake() const;            // px, of everything but the sprites
  int hudShake() const { return hudShake_.x; }  // px to the right, of the enemy's status box
  std::optional<int> wavePhase() const { return wave_ ? std::optional(wave_->phase) : std::nullopt; }  // none: no waves
  bool whiteFlash() const;                      // replaces an animation that cannot play
  std::span<const AnimSprite> sprites() const;  // of a running animation, or the closed ball after a catch
  void drawSprites(render::Theme& theme, SpriteColorsAt colors) { player_.drawSprites(theme, sprites(), colors); }
  // --- this frame: the battlers
  const PictureFx& picFx(const Gen1Battler& battler) const;
  bool blinksOff(const Gen1Battler& battler) const;     // hidden in this frame, while it blinks after a hit
  double entryScale(const Gen1Battler& battler) const;  // its scale while it enters or leaves. 1: full size; 0: not there
  bool isRetreating(const Gen1Battler& battler) const { return shrinkOut_ && shrinkOut_->battler == &battler; }
  bool isFainting(const Gen1Battler& battler) const { return faint_ && faint_->battler == &battler; }
  int faintOffset(const Gen1Battler& battler) const;  // px that a fainting picture has sunk, at scale 1
  double picOffset(const std::string& slot) const;
  bool lowHealthAlarmActive() const;

  // --- what stands in the two places
  enum class Balls { None, Pending, Shown } introBalls = Balls::None;
  int introSlide = 0;
  std::string trainerPic, playerBackPic;
  bool showEnemyTrainer = false, showPlayerBack = false, enemySendingOut = false, sendingOut = false, showEnemyBalls = false,
       enemyHudPending = false;
  bool lockedBall = false;                   // the closed ball after a catch stays on the field
  bool blank = false, fieldCleared = false;  // `blank`: all white; `fieldCleared`: no pictures any more
  bool blackedOut = false;                   // the colours of a lost battle
  bool lowHealthAlarmOn = false, lowHealthAlarmDisabled = false, victoryMusicPlayed = false;

 private:
  struct Slide {
    double x, to, step;
    int hold, held = 0;
  };
  struct Change {  // a battler's picture that grows, shrinks, sinks or blinks
    Ref<Gen1Battler> battler;
    int frame = 0;
  };
  struct Picture {
    Ref<Gen1Battler> battler;
    PictureFx fx;
  };
  struct Shake {
    std::vector<ShakeStep> steps;
    size_t at = 0;
    int x = 0, y = 0;
    void start(std::vector<ShakeStep> program) {
      steps = std::move(program);
      at = 0;
    }
    void update();
  };
  struct Flash {
    struct Step {
      Shades map;
      int frames;
    };
    std::vector<Step> steps;
    size_t at = 0;
    int left = 0;
  };
  struct Wave {
    int left = 128, phase = 0;
  };

  bool playFallbackEffect(const std::string& anim);
  void applyAnimEffect(const AnimEvent& event);
  void playAnimSound(const std::string& move);
  void startFlash(std::vector<Flash::Step> steps);
  void startLongFlash();
  bool holdForMoveSfx();
  bool onSgb() const;
  void stepScreen();
  void stepPictures();
  void stepGhostReveal();
  void stepAlarm();

  BattleState& battle_;
  AnimPlayer player_;
  std::vector<AnimSprite> ball_;     // the closed ball, as the last animation left it
  std::array<Picture, 2> pictures_;  // the player's, the enemy's
  std::map<std::string, Slide> slides_;
  std::optional<Change> growIn_, shrinkOut_, faint_, blink_;
  Shake shake_, hudShake_;
  std::optional<Shades> bgp_;
  std::optional<Flash> flash_;
  std::optional<Wave> wave_;
  int fallbackShake_ = 0, fallbackFlash_ = 0;  // frames left of the replacements for an animation that cannot play
  std::optional<int> hitSfxWait_;
};

}  // namespace gen1
