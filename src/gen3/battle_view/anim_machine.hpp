// `AnimVm`: the machine that plays one animation at a time. A script's rows make sprites and tasks and wait for them; each frame steps all
// of them once. It only writes numbers: `AnimPainter` draws them.
#pragma once

#include <set>

#include "base/random.hpp"
#include "gen3/battle_view/anim_pack.hpp"
#include "gen3/battle_view/anim_places.hpp"
#include "gen3/battle_view/tints.hpp"

namespace gen3 {

class Audio;
class BallOpen;

struct AnimCtx {  // the battle as it was when the animation began
  int movePower = 0, moveDmg = 0, friendship = 0, furyCutter = 0, rolloutTimer = 0, attackerHp = 0, attackerMaxHp = 1, playerGender = 0;
  int battlerAttacker = 0, battlerTarget = 1;  // as launched: a script may exchange attacker and target later
  int animArg = 0, ballThrowCaseId = 0, safariReaction = 0, kivball = 0;
  std::string weather;
  std::optional<int> battleTerrain, lastUsedItem, effectBattler;
  std::array<bool, 4> behindSubstitute{};
  std::array<int, 2> ballItem{};  // by side: the ball that its battler came out of
  bool catchTutorial = false, oldManTutorial = false, isContest = false;
};

struct AnimLaunch {
  int attacker = 0, target = 1;     // positions
  std::array<int, 4> species{};     // by position: the species that is shown
  std::array<int, 4> ownSpecies{};  // … and the battler's own, also when it has transformed
  int turn = 0;                     // for a move that takes several turns: which one this is
  bool isStatus = false;            // all sounds come from the attacker's side
  bool afterTasks = false;          // the script's rows run at the end of a frame, not at its beginning
  bool quietBgm = false;
  std::array<std::optional<AnimPlaces::Point>, 4> moved{};
  AnimCtx ctx{};
  std::function<void()> onEnd{};  // also called when there is nothing to play; never for an animation that another one cut short
};

using SpriteCallback = void (*)(AnimSprite&, AnimVm&);
using TaskFunc = void (*)(AnimTask&, AnimVm&);
void fadeOut(AnimSprite& s, AnimVm& vm);  // the callback of particles whose routine is unknown

// The routines that scripts call by name. They are added once for each mounted edition, in a fixed order; a later one replaces an earlier
// one.
struct AnimNames {
  std::map<std::string, TaskFunc, std::less<>> tasks;
  std::map<std::string, SpriteCallback, std::less<>> callbacks;
  std::shared_ptr<const AnimNames> fallback;  // simpler routines, for names that have no other and for routines that failed

  TaskFunc task(std::string_view name) const;            // looked up with and without "AnimTask_" and a leading g; null: unknown
  SpriteCallback callback(std::string_view name) const;  // looked up with and without "Anim"; unknown ones get `fadeOut`
  void add(std::string_view name, TaskFunc task);
  void useFallbackFor(TaskFunc task);  // from now on its simpler form runs instead, if there is one
  void useFallbackFor(SpriteCallback callback);
};

class AnimVm {
 public:
  static constexpr int WAIT_CAP = 900, MAX_ROWS = 2048, MAX_FRAMES = 1800, PAN_ATTACKER = -64, PAN_TARGET = 63, RESULT = 7;

  AnimVm(AnimNames& names, Random& chance) : names(names), chance(chance) {}

  AnimNames& names;
  Random& chance;  // for cosmetic chance: the rules never draw from it
  Audio* audio = nullptr;
  AnimPack* pack = nullptr;  // null: every move is the built-in hit
  const SpriteTemplate* look(std::string_view name) const { return pack ? pack->look(name) : templateOf(name); }

  // For scripts that open and throw balls; set by the code that shows the balls. `throwBall` returns a function that says whether the ball
  // is still on its way.
  BallOpen* balls = nullptr;
  using IsBallFlying = std::function<bool()>;
  std::function<IsBallFlying(bool byTrainer)> throwBall;

  AnimPlaces places;
  std::array<BattlerPresent, 4> present;
  BattleStage stage;
  AnimSprites sprites;  // declared after `present`: some routines restore battlers when they are freed
  AnimTasks tasks;

  // --- an animation
  bool launch(const Ref<Table>& script, AnimLaunch launch);  // false: there was nothing to play
  void update();                                             // one frame
  void reset();
  bool active = false, headless = false;
  std::vector<std::function<bool(AnimVm&)>> hooks;  // before the sprites of each frame, the newest first; one that answers false is removed

  // --- attacker, target and the others
  AnimLaunch now;
  bool isReversed() const { return now.attacker % 2 == 1; }
  int at(BattlerKey key) const;               // its position now; −1: none
  BattlerKey named(const Value& word) const;  // from a script's word such as "target". Attacker and target are returned as sides
  void setBattlers(int attacker, int target) {
    now.attacker = attacker;
    now.target = target;
  }
  BattlerPresent* shown(BattlerKey key);  // null: this battle has no such position
  AnimPlaces::Point center(BattlerKey key) const;
  bool isThere(int position) const { return position >= 0 && (position < 2 || places.isDouble) && !absent[size_t(position)]; }
  std::array<bool, 4> absent{};

  // --- what scripts, tasks and sprites share
  std::array<int16_t, 16> args{};  // the first eight are those of the script's row; a task leaves its answer in `RESULT`
  int customPan = 0;
  std::optional<BlendWeights> share;  // the weights of translucent particles
  AnimPlaces::Layers layers;
  AnimTints tints;
  std::optional<Value> background;                // the animation's own background …
  AnimPalette backgroundPalette;                  // … its palette; tasks that draw other backgrounds keep their own
  std::optional<Blend> backgroundBlend, bgBlend;  // tints of the animation's and of the battle's background
  std::optional<PalAffine> bgPalAffine;
  int bg3X = 0, bg3Y = 0;
  int backgroundDarkness() const { return fade_ ? std::clamp(fade_->level, 0, 16) : 0; }
  void showBackground(const Value& key);

  AnimSprite* newSprite();                                                            // null: all slots are taken; logged once
  SlotRef spawn(std::string_view name, const Ref<Table>& args, AnimTask::Kind kind);  // a task by name; its first step runs at once
  AnimTask& add(std::string_view name, AnimTask::Kind kind, TaskFunc func);  // by function; it first runs in the next round of tasks
  int pendingCount(AnimTask::Kind kind);                                     // how many the script has to wait for
  void play(const Value& sound, int pan);
  void warnUnknown(std::string_view what, const Value& name);  // logs each name once
  int adjustPan(int pan) const;                                // a script's pan, adapted to the sides on which attacker and target stand

 private:
  friend struct AnimOps;
  enum class Answer { Done, Again, Jumped, Ended };
  void step();
  void finish();
  void clear();
  void runSprites();
  void run(AnimSprite& sprite);
  void run(AnimTask& task);
  void runTasks();
  void stepFade();
  bool jump(const Value& label);
  void fadeToBackground(const Value& background);

  Ref<Table> script_, returnScript_;
  int row_ = 1, returnRow_ = 0, wait_ = 0, polls_ = 0, frames_ = 0;
  bool waiting_ = false, full_ = false;
  uint32_t serial_ = 0;  // rises with each launch
  std::set<std::string> unknown_;
  struct BackgroundFade {
    Value to;
    int level = 0, state = 0;
  };
  std::optional<BackgroundFade> fade_;
};

}  // namespace gen3
