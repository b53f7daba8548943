// `Growth`: experience curves, natures, and what a summary shows of a creature's health.
#pragma once

#include "gen3/creatures/creature.hpp"

namespace gen3 {

struct Growth {
  static constexpr int CURVES = 6;
  static constexpr int growthKey(int rate) { return rate >= 0 && rate < CURVES ? rate : 0; }  // a number is its own key
  static int expForLevel(int rate, int level);
  static int levelForExp(int rate, int exp);
  static double expProgress(const Creature& dez, int rate);  // 0 to 1 of the way to the next level

  // 110, 100 or 90. Stats by the names "atk" "def" "spd" (Speed here) "spAtk" "spDef".
  static int natureStatPercent(int nature, std::string_view stat);
  static double natureStatModifier(int nature, std::string_view stat) { return natureStatPercent(nature, stat) / 100.0; }

  enum Ailment { AILMENT_NONE, AILMENT_PSN, AILMENT_PAR, AILMENT_SLP, AILMENT_FRZ, AILMENT_BRN, AILMENT_KIVRUS };
  static Ailment statusAilment(const Creature& dez);

  static constexpr std::string_view EVOLUTION_METHODS[] = {"",  // as mods know them, by number
                                                           "EVO_FRIENDSHIP",
                                                           "EVO_FRIENDSHIP_DAY",
                                                           "EVO_FRIENDSHIP_NIGHT",
                                                           "EVO_LEVEL",
                                                           "EVO_TRADE",
                                                           "EVO_TRADE_ITEM",
                                                           "EVO_ITEM",
                                                           "EVO_LEVEL_ATK_GT_DEF",
                                                           "EVO_LEVEL_ATK_EQ_DEF",
                                                           "EVO_LEVEL_ATK_LT_DEF",
                                                           "EVO_LEVEL_PERSONALITY_LOW",
                                                           "EVO_LEVEL_PERSONALITY_HIGH",
                                                           "EVO_LEVEL_SHEDDER",
                                                           "EVO_LEVEL_SHELL",
                                                           "EVO_BEAUTY"};
  // While mods run: a record whose `check` says whether a creature evolves so. None: nobody registered it.
  static Value evolutionRecord(const Table& data, const Value& method);
};

}  // namespace gen3
