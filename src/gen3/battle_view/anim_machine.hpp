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

struct AnimCtx {  // the fight as it was when the animation began
  int movePower = 0, moveDmg = 0, friendship = 0, furyCutter = 0, rolloutTimer = 0, attackerHp = 0, attackerMaxHp = 1, playerGender = 0;
  int battlerAttacker = 0, battlerTarget = 1;  // at first: a script may exchange those it is about
  int animArg = 0, ballThrowCaseId = 0, safariReaction = 0, kivball = 0;
  std::string weather;
  std::optional<int> battleTerrain, lastUsedItem, effectBattler;
  std::array<bool, 4> behindSubstitute{};
  std::array<int, 2> ballItem{};  // by side
  bool catchTutorial = false, oldManTutorial = false, isContest = false;
};

struct AnimLaunch {
  int attacker = 0, target = 1;  // positions
  std::array<int, 4> species{};  // as they show
  std::array<int, 4> born{};     // and what they are
  int turn = 0;                  // of a move that takes several
  bool isStatus = false;         // it sounds where the attacker stands
  bool afterTasks = false;       // its rows run at the end of a frame
  bool quietBgm = false;
  std::array<std::optional<AnimPlaces::Point>, 4> moved{};
  AnimCtx ctx{};
  std::function<void()> onEnd{};  // also when there is nothing to play; never for one that another cut short
};

using SpriteCallback = void (*)(AnimSprite&, AnimVm&);
using TaskFunc = void (*)(AnimTask&, AnimVm&);
void fadeOut(AnimSprite& s, AnimVm& vm);  // what a particle does whose routine nobody knows

// What scripts call by name. Batches add to it once for each mounted edition, in a fixed order; a later one wins.
struct AnimNames {
  std::map<std::string, TaskFunc, std::less<>> tasks;
  std::map<std::string, SpriteCallback, std::less<>> callbacks;
  std::shared_ptr<const AnimNames> plain;  // plainer forms, for names that have no other, or whose routine failed

  TaskFunc task(std::string_view name) const;            // with and without "AnimTask_" and a leading g; null: there is none
  SpriteCallback callback(std::string_view name) const;  // with and without "Anim"; one that nobody knows fades out
  void add(std::string_view name, TaskFunc task);
  void failed(TaskFunc task);  // where there is a plainer form, that runs from now on
  void failed(SpriteCallback callback);
};

class AnimVm {
 public:
  static constexpr int WAIT_CAP = 900, MOST_ROWS = 2048, MOST_FRAMES = 1800, PAN_ATTACKER = -64, PAN_TARGET = 63, RESULT = 7;

  AnimVm(AnimNames& names, Random& chance) : names(names), chance(chance) {}

  AnimNames& names;
  Random& chance;  // for what only shows
  Audio* audio = nullptr;
  AnimPack* pack = nullptr;  // null: every move is the built-in hit
  const SpriteTemplate* look(std::string_view name) const { return pack ? pack->look(name) : templateOf(name); }

  // For scripts that open and throw balls; set by the code that shows the balls. A throw answers whether the ball is still on its way.
  BallOpen* balls = nullptr;
  using OnItsWay = std::function<bool()>;
  std::function<OnItsWay(bool byTrainer)> throwBall;

  AnimPlaces places;
  std::array<BattlerPresent, 4> present;
  BattleStage stage;
  AnimSprites sprites;  // their routines put battlers back when they go
  AnimTasks tasks;

  // --- an animation
  bool launch(const Ref<Table>& script, AnimLaunch launch);  // false: there was nothing to play
  void update();                                             // a frame
  void reset();
  bool active = false, headless = false;
  std::vector<std::function<bool(AnimVm&)>> hooks;  // before the sprites of each frame, the last one first; false: no more

  // --- who is meant
  AnimLaunch now;
  bool isReversed() const { return now.attacker % 2 == 1; }
  int at(BattlerKey key) const;               // his position now; −1: nobody
  BattlerKey named(const Value& word) const;  // as scripts name them; a side stays a side
  void setBattlers(int attacker, int target) { now.attacker = attacker, now.target = target; }
  BattlerPresent* shown(BattlerKey key);  // null: nobody stands there
  AnimPlaces::Point center(BattlerKey key) const;
  bool isThere(int position) const { return position >= 0 && (position < 2 || places.isDouble) && !absent[size_t(position)]; }
  std::array<bool, 4> absent{};

  // --- what scripts, tasks and sprites share
  std::array<int16_t, 16> args{};  // the first eight are the row's; a task leaves its answer in `RESULT`
  int customPan = 0;
  std::optional<Share> share;  // of what is half seen
  AnimPlaces::Layers layers;
  AnimTints tints;
  std::optional<Value> ground;                // the animation's own background …
  AnimPalette groundPalette;                  // … its colours; a task that draws another one has them itself
  std::optional<Blend> groundBlend, bgBlend;  // … and of the battle's
  std::optional<PalAffine> bgPalAffine;
  int bg3X = 0, bg3Y = 0;
  int groundDark() const { return fade_ ? std::clamp(fade_->level, 0, 16) : 0; }
  void showGround(const Value& key);

  AnimSprite* newSprite();                                                            // null: all are taken; the log says so once
  SlotRef spawn(std::string_view name, const Ref<Table>& args, AnimTask::Kind kind);  // by name; it runs once at once
  AnimTask& add(std::string_view name, AnimTask::Kind kind, TaskFunc func);           // one of ours; it begins with the next round
  int waitedFor(AnimTask::Kind kind);                                                 // how many hold the script up
  void play(const Value& sound, int pan);
  void unknown(std::string_view what, const Value& name);  // a line in the log for each, once
  int adjustPan(int pan) const;                            // as the script has it, for where the two stand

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
  void fadeTo(const Value& ground);

  Ref<Table> script_, returnScript_;
  int row_ = 1, returnRow_ = 0, wait_ = 0, polls_ = 0, frames_ = 0;
  bool waiting_ = false, full_ = false;
  uint32_t serial_ = 0;  // rises with each launch
  std::set<std::string> unknown_;
  struct GroundFade {
    Value to;
    int level = 0, state = 0;
  };
  std::optional<GroundFade> fade_;
};

}  // namespace gen3
