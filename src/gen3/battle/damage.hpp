// The damage formula. It changes nothing and says nothing, so that the AI can estimate with it too.
#pragma once

#include "gen3/battle/rules.hpp"
#include "gen3/battle/types.hpp"

namespace gen3 {

struct DamageOptions {
  Random* rng = nullptr;                   // null: draws that are not given take their highest value
  std::optional<int> power{}, moveType{};  // given: used in place of the move's own
  Weather weather = Weather::None;
  int multiplier = 1;
  bool pursuitSwitch = false, reflect = false, lightScreen = false, doubleScreens = false, spread = false, mudSport = false,
       waterSport = false;
  std::optional<bool> forceCrit{}, highCrit{}, foresight{};        // absent: by chance, by the move, by the defender's state
  std::optional<int> forceRoll{}, magnitudeRoll{}, psywaveRoll{};  // in place of a draw
  std::optional<int> fixedDamage{};                                // of a move that has none of its own
  bool deferAdjustment = false;  // the random factor, "false swipe" and immunity to fixed damage are left to the caller
};

struct Damage {
  int damage = 0;
  DamageInfo info;

  // The whole calculation of one hit.
  static Damage calc(const Adapter& adapter, const Gen3Battler& attacker, const Gen3Battler& defender, const MoveRow& move,
                     const DamageOptions& options);
  // The damage before multipliers, types and the random factor; also that of a battler that hits itself in confusion.
  struct Base {
    int power, type;
    bool critical = false, solarBeam = false, explosion = false;
  };
  static int base(const Adapter& adapter, const Gen3Battler& attacker, const Gen3Battler& defender, const Base& hit,
                  const DamageOptions& options);

  struct HiddenPower {
    int power, type;
  };
  static HiddenPower hiddenPower(const SixStats* ivs);
  static int flailPower(int hp, int maxHp);
  static int weightPower(const Kivvet& creatures, const Gen3Battler& who);
  static std::pair<int, int> magnitude(int draw);  // power, and the number that is announced
};

}  // namespace gen3
