// `MoveRun`: one use of a move, from its announcement to its last consequence. Each step returns whether the move has ended there.
#pragma once

#include "gen2/battle/move_effects.hpp"

namespace gen2 {

struct MoveRun {
  Battle& b;
  Dez &user, &target;
  std::string id;
  Value def;  // its row; a copy if the user's own values decide power and type
  Value effectId = def["effect"];
  std::string_view effect = effectId.text();
  bool targetHadSubstitute = behindSubstitute(target);
  bool called = b.copyDepth > 0, continues = false;  // `continues`: the second turn of a move that charged
  bool sure = false;
  std::optional<int> power{};  // in place of the row's
  int dealt = 0;
  std::optional<Damage> jumpKick{};  // computed before the accuracy roll: a miss hurts the user by a part of it

  Volatile& own() const { return volatileOf(user); }
  std::string userName() const { return battlerName(b, &user); }
  bool unaffected() const { return typeMultiplierAgainst(b, def["type"].text(), target) == 0; }
  bool missesRoll() const { return !sure && !accuracyRoll(b, def, user, target); }
  MoveUse use(bool sureHit) const { return {b, user, target, def, id, sureHit}; }
  template <class... V>
  bool fails(std::string_view source, const V&... values) const {
    use(sure).failWith(source, values...);
    return true;
  }
  bool failsRom(std::string_view label, std::string_view protectedLabel = {}) const {
    failText(b, user, target, label, protectedLabel);
    return true;
  }

  // battle_move.cpp
  bool begin();
  bool callAnother();
  bool charge();
  bool counterattack();  // COUNTER and its like
  bool stopAtProtect();
  bool missVanishedTarget();
  bool runOwnHandler();
  bool choosePower();
  bool missOrSelfdestruct();
  bool substitute();
  bool fixedDamage();
  // battle_move_hits.cpp
  bool strike();
  bool changeStages();
  bool inflictStatus();

 private:
  bool needsTurn() const;
  bool failsWithoutPp();
  void continueRampage();
  bool failToReach(std::string_view source, const Dez& named);
  bool choosePresentPower();
  bool callMove(const std::optional<std::string>& move);

  struct Hits {
    int landed = 0, dealt = 0;
    bool over = false;  // the target is immune: nothing follows
  };
  int rampPower(int base);
  double finalMultiplier() const;
  Hits hits(int base);
  void afterHits(int landed);
  void applyRecoilOrDrain();  // recoil, or drained HP
  void trap();
  void removeTrapsBySpin();
  void thief();
  void changeStagesByChance();
};

}  // namespace gen2
