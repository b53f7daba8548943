// `MoveUse`: one use of a move by one battler, from its announcement to its last consequence, with all that its steps pass on to each
// other.
#pragma once

#include "gen3/battle/state.hpp"

namespace gen3 {

class Adapter;

struct TypeFlags {
  bool super = false, notVery = false, immune = false;
};

struct DamageInfo {
  double effectiveness = 1, stab = 1;
  bool critical = false, physical = false, fixed = false, failed = false, setDamage = false, status = false;
  int moveType = 0, power = 0, magnitude = 0;
  TypeFlags typeFlags{};
};

struct HpChange {
  Side side;
  int battler, from, to, maxHp;
};

struct MoveAnim {  // what is shown of it; moves that it calls write into the same one
  int moveId = 0;
  Ref<Gen3Battler> user, target;
  std::vector<HpChange> hits, heals;
  std::vector<int> faints;  // positions
  std::optional<int> calledBy;
  std::optional<double> effectiveness;  // of the first hit
  bool missed = false, statusOnly = false, cancelled = false, charging = false;
};

struct MoveOptions {
  bool called = false, pursuitSwitch = false, noRetarget = false, bounced = false, futureSight = false;
  std::optional<int> calledBy{};
  std::shared_ptr<MoveAnim> anim{};  // of the calling move
  PausedMove* pause = nullptr;       // likewise
};

// The additional effects that a move may leave on a battler.
enum class MoveSideEffect : uint8_t {
  Nothing,
  // The ability "shield dust" blocks all from here to `TriAttack`, the move "safeguard" all up to `Confusion`.
  Sleep,
  Poison,
  Burn,
  Freeze,
  Paralysis,
  Toxic,
  Confusion,
  Flinch,
  TriAttack,
  // A stage up or down, in the order of `Stat`.
  StatUp,
  StatDown = StatUp + 7,
  Uproar = StatDown + 7,
  PayDay,
  Wrap,
  Recoil25,
  Recoil33,
  Recharge,
  Rage,
  StealItem,
  PreventEscape,
  Nightmare,
  AllStatsUp,
  RapidSpin,
  RemoveParalysis,
  AtkDefDown,
  SpAtkTwoDown,
  Thrash,
  KnockOff,
};
constexpr MoveSideEffect statUp(Stat stat) { return MoveSideEffect(int(MoveSideEffect::StatUp) + int(stat)); }
constexpr MoveSideEffect statDown(Stat stat) { return MoveSideEffect(int(MoveSideEffect::StatDown) + int(stat)); }

struct Secondary {
  MoveSideEffect effect = MoveSideEffect::Nothing;
  bool certain = false, user = false;  // `certain`: always happens; `user`: to the battler that used the move
};

struct EffectChanceDescriptor {
  std::string_view site;  // "hit" "multiHitEnd" "tripleKickEnd" "brickBreak"
  Secondary what{};
  bool consumed = false;
};

struct MoveUse {
  Adapter& adapter;
  Gen3BattleState& st;
  Ref<Gen3Battler> user, target;
  const MoveRow& move;
  std::optional<int> slot;  // whose PP are used; none: no PP
  std::shared_ptr<MoveAnim> anim;
  MoveOptions opts{};
  PausedMove* pause = nullptr;  // null: no questions; the first candidate is taken
  int mnum = move.id, effect = move.effect;

  // Of the whole use.
  int animTurn = 0, animTargetsHit = 0, totalDealt = 0;
  bool printedUsed = false, ppDone = false, noPP = false, subLowered = false, secondTurn = false, startRampage = false,
       explosionStarted = false, stopTargets = false, deferUserFaint = false, checkUserFaint = false, notObeyed = false,
       absorbChecked = false, absorbed = false;
  std::optional<int> accOverride, moveType;
  std::optional<std::pair<int, int>> magnitude;  // power, and the number that is announced
  std::optional<Secondary> extraEffect;
  std::vector<int> targets;  // positions
  size_t targetIndex = 0;

  struct PerTarget {  // reset for each target
    bool failed = false, noEffect = false, ignoreOnAir = false, ignoreUnderground = false, ignoreUnderwater = false, targetDamaged = false,
         specialHit = false, hitSubstitute = false, brokeWall = false;
    std::string_view missReason{};  // "protected" "fail" "miss" "absorbed"
    int dmgMultiplier = 1, hpDealt = 0, firstDmg = 0, hitsLanded = 0, animDmg = 0, animPower = 0;
  } now;

  // For the steps that the older pair takes in an order of its own.
  std::string_view multiHit;  // "multiHitEnd" "tripleKickEnd"
  std::function<void(std::optional<int> raw, std::optional<bool> byAbility)> nativeMoveEffect;
  bool statusAbilityEffect = false;
  std::vector<Ref<Gen3Battler>> banded;

  int ask(ChoiceRequest request) {
    const int first = request.candidates.front();
    return pause ? pause->ask(std::move(request)) : first;
  }

  // --- each at most once for a use (move_use.cpp)
  void attackString();
  void ppReduce();

  // --- these may run several times
  void attackAnimation(std::optional<int> turn = {}, int multihitLeft = 0);
  bool isProtected() const;
  enum class Accuracy { Normal, NoRoll, LockOn };
  bool accuracyCheck(Accuracy mode, bool print);
  bool faintMessage(Gen3Battler& who, int selector, Gen3Battler* scriptTarget = nullptr);
  void tryFaintTarget();
  void tryFaintUser(Gen3Battler* scriptTarget = nullptr);
};

struct MoveResolution {
  std::vector<std::string> texts;
  std::vector<BattleEvent> events;
  std::shared_ptr<MoveAnim> anim;
  const ChoiceRequest* pendingChoice = nullptr;  // the move is paused until this is answered
};

void moveFails(MoveUse& use);  // and says so

}  // namespace gen3
