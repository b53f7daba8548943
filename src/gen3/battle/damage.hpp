// What one hit does, in numbers. It changes nothing and says nothing; trainers reckon with it, too.
#pragma once

#include "gen3/battle/rules.hpp"
#include "gen3/battle/types.hpp"

namespace gen3 {

struct DamageOptions {
  Random* rng = nullptr;                   // none: whatever would be drawn must be given
  std::optional<int> power{}, moveType{};  // given: the move's own way to find it is left out
  Weather weather = Weather::None;
  int multiplier = 1;
  bool pursuitSwitch = false, reflect = false, lightScreen = false, doubleScreens = false, spread = false, mudSport = false,
       waterSport = false;
  std::optional<bool> forceCrit{}, highCrit{}, foresight{};        // absent: by chance, by the move, as the defender is identified
  std::optional<int> forceRoll{}, magnitudeRoll{}, psywaveRoll{};  // in place of a draw
  std::optional<int> fixedDamage{};                                // of a move that has none of its own
  bool deferAdjustment = false;                                    // chance, mercy and what no type minds are the caller's
};

struct Damage {
  int damage = 0;
  DamageInfo info;

  // Of one hit, from the first number to the last.
  static Damage calc(const Adapter& adapter, const Gen3Battler& attacker, const Gen3Battler& defender, const MoveRow& move,
                     const DamageOptions& options);
  // Before chance, types and all that multiplies; also of who hits himself in confusion.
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
  static std::pair<int, int> magnitude(int draw);  // power, and what is announced
};

}  // namespace gen3
