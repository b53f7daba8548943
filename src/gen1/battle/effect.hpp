// `Effect`: what a move's effect does at each stage of the move. One record for each effect id, the program's own and mods' alike; handlers
// reach the battle only through their context.
#pragma once

#include "gen1/battle/battle_state.hpp"

namespace gen1 {

// The messages of an effect, in order; none: nothing happened.
struct Messages {
  std::vector<std::string> lines;
  bool failed = false;      // the move's animation is dropped
  bool restLead = false;    // the first message comes before the animation
  bool hpBarFirst = false;  // the HP bars move before the messages

  Messages() = default;
  Messages(std::string line) : lines{std::move(line)} {}
  static Messages failure(std::string line) {
    Messages messages(std::move(line));
    messages.failed = true;
    return messages;
  }
  Value toValue() const;
  static Messages from(const Value& value);
};

// The sound of a hit, by its effectiveness.
struct HitSound {
  std::string_view sound;
  int pitch;
  Value toValue() const { return table({{"sound", sound}, {"pitch", pitch}}); }
};
inline constexpr HitSound NEUTRAL_HIT{"Damage", 0x20}, SUPER_HIT{"Super_Effective", 0xE0}, WEAK_HIT{"Not_Very_Effective", 0x50};

struct DamageInfo {
  bool crit = false;
  int typeMult = 10;  // times ten
  bool ohko = false, missed = false;
  Value toValue() const;
  static DamageInfo from(const Value& value);
};
struct Damage {
  std::optional<int> amount;  // none: the move ends with `failure`
  DamageInfo info;
  std::string failure;
};

struct EffectContext : Object {
  RECORD(EffectContext)
  static constexpr Alias ALIASES[] = {{"rng", "draws"}};
  EffectContext(BattleState& battle, Ref<Gen1Battler> user, Ref<Gen1Battler> target, Value move, Ref<MoveSlot> moveInst, bool isCalled);

  Ref<BattleState> battle;
  Ref<Table> data;
  Ref<Gen1Battler> user, target;
  Value move;
  Ref<MoveSlot> moveInst;
  bool isCalled = false;
  Ref<BattleField> field;
  Value ruleset, draws;
  std::optional<bool> thrashing, brokeSub;
  std::optional<int> rawDamage, totalDealt, hits;
  Value hitSfx;

  int rng(int low, int high) const { return battle->rng.draw(low, high); }
  const Ruleset& rules() const { return battle->ruleset; }
  bool struggles() const { return moveInst->get("struggle").truthy(); }
  std::string name(const Gen1Battler& battler) const { return battle->displayName(battler); }

  static const Operation OPERATIONS[13];  // `say`, `anim`, `damage`, `inflict` … for mods
};

// An effect's handlers for the stages of a move. A mod's record is a table with the same names.
struct Effect {
  enum class Kind { Primary, Secondary, Full };
  Kind kind = Kind::Full;
  std::function<Messages(EffectContext&)> run{};
  bool accuracyChecked = false, neverMiss = false, explode = false, announceAnim = true;
  std::string missText{};  // "didntAffect", "butItFailed", "evadedAttack"
  std::function<std::string(EffectContext&)> callsMove{};
  struct Charge {
    std::string anim, enemyAnim{};
    bool invulnerable = false;
  };
  std::optional<Charge> charge{};
  std::function<void(EffectContext&)> perform{}, beforeAccuracy{};
  std::function<std::optional<std::string>(EffectContext&)> gate{};  // none: go on; a text, perhaps empty: it failed
  std::function<int(EffectContext&)> hitCount{};
  std::function<Damage(EffectContext&)> chooseDamage{};
  std::function<void(EffectContext&, std::string_view reason)> onMiss{};
  std::function<void(EffectContext&, int totalDealt)> afterDamage{};
};

}  // namespace gen1
