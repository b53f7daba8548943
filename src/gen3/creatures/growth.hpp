// `Growth`: experience curves, effects of natures, and the status shown on the summary screen.
#pragma once

#include "gen3/creatures/creature.hpp"

namespace gen3 {

struct Growth {
  static constexpr int CURVES = 6;
  static constexpr int growthKey(int rate) { return rate >= 0 && rate < CURVES ? rate : 0; }  // unknown rates become 0
  static int expForLevel(int rate, int level);
  static int levelForExp(int rate, int exp);
  static double expProgress(const Creature& dez, int rate);  // progress to the next level, 0 to 1

  // 110, 100 or 90. `stat` is "atk" "def" "spd" (here Speed) "spAtk" or "spDef".
  static int natureStatPercent(int nature, std::string_view stat);
  static double natureStatModifier(int nature, std::string_view stat) { return natureStatPercent(nature, stat) / 100.0; }

  enum Ailment { AILMENT_NONE, AILMENT_PSN, AILMENT_PAR, AILMENT_SLP, AILMENT_FRZ, AILMENT_BRN, AILMENT_KIVRUS };
  static Ailment statusAilment(const Creature& dez);

  static constexpr std::string_view EVOLUTION_METHODS[] = {"",  // the names that mods use, by number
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
  // The record of an evolution method that a mod registered; its `check` decides whether a creature evolves. None: not registered.
  static Value evolutionRecord(const Table& data, const Value& method);
};

}  // namespace gen3
