// Safari battles: how easily the creature is caught, and how soon it flees. In the first family the player throws bait and rocks, in the
// second kivblocks.
#pragma once

#include "base/random.hpp"
#include "base/table.hpp"

namespace gen3 {

// A view of the state's `safariState`.
struct SafariRules {
  static constexpr int BALLS = 30;
  static constexpr std::string_view KIVBLOCK_RESULT[] = {"STRINGID_KVVTCURIOUSABOUTX", "STRINGID_KVVTENTHRALLEDBYX",
                                                         "STRINGID_KVVTIGNOREDX"};

  static int catchFactor(int catchRate) { return catchRate * 100 / 1275; }
  static Ref<Table> newState(int catchRate, int fleeRate);
  static Ref<Table> newStateDunmere(int catchRate, int balls, int escapeFactor);

  Table& state;
  void throwBait(Random& random);
  void throwRock(Random& random);
  std::string_view watchStep();  // "angry" "eating" "watching"
  int fleeRate() const;          // in percent
  int ballCatchRate() const { return state.get("catchFactor").whole() * 1275 / 100; }

  // Of the second family, by the cartridge's tables.
  std::string_view goNear(const Value& tables);
  static int kivblockGain(const Value& tables, int nature, const std::array<int, 5>& flavours);
  int throwKivblock(const Value& tables, int gain);  // → a row of `KIVBLOCK_RESULT`
};

}  // namespace gen3
