/*
 * Works out how well an attacking type does against one or two defending types, by going through a
 * list of rows in order. Each row that fits changes a running result: the damage, the product of
 * the factors and the flags behind the messages. Damage is rounded at every row, so the order of
 * the rows is part of the result. The other two functions ask for the product alone, and the AI's
 * one turns it into whole units.
 */
#include "gen3/battle/types.hpp"

namespace gen3 {

// By attacking type.
static constexpr TypeRow CHART[] = {
    {0, 5, 5},    {0, 8, 5},                                                                                                   //
    {10, 10, 5},  {10, 11, 5},  {10, 12, 20}, {10, 15, 20}, {10, 6, 20}, {10, 5, 5},   {10, 16, 5}, {10, 8, 20},               //
    {11, 10, 20}, {11, 11, 5},  {11, 12, 5},  {11, 4, 20},  {11, 5, 20}, {11, 16, 5},                                          //
    {13, 11, 20}, {13, 13, 5},  {13, 12, 5},  {13, 4, 0},   {13, 2, 20}, {13, 16, 5},                                          //
    {12, 10, 5},  {12, 11, 20}, {12, 12, 5},  {12, 3, 5},   {12, 4, 20}, {12, 2, 5},   {12, 6, 5},  {12, 5, 20}, {12, 16, 5},  //
    {12, 8, 5},                                                                                                                //
    {15, 11, 5},  {15, 12, 20}, {15, 15, 5},  {15, 4, 20},  {15, 2, 20}, {15, 16, 20}, {15, 8, 5},  {15, 10, 5},               //
    {1, 0, 20},   {1, 15, 20},  {1, 3, 5},    {1, 2, 5},    {1, 14, 5},  {1, 6, 5},    {1, 5, 20},  {1, 17, 20}, {1, 8, 20},   //
    {3, 12, 20},  {3, 3, 5},    {3, 4, 5},    {3, 5, 5},    {3, 7, 5},   {3, 8, 0},                                            //
    {4, 10, 20},  {4, 13, 20},  {4, 12, 5},   {4, 3, 20},   {4, 2, 0},   {4, 6, 5},    {4, 5, 20},  {4, 8, 20},                //
    {2, 13, 5},   {2, 12, 20},  {2, 1, 20},   {2, 6, 20},   {2, 5, 5},   {2, 8, 5},                                            //
    {14, 1, 20},  {14, 3, 20},  {14, 14, 5},  {14, 17, 0},  {14, 8, 5},                                                        //
    {6, 10, 5},   {6, 12, 20},  {6, 1, 5},    {6, 3, 5},    {6, 2, 5},   {6, 14, 20},  {6, 7, 5},   {6, 17, 20}, {6, 8, 5},    //
    {5, 10, 20},  {5, 15, 20},  {5, 1, 5},    {5, 4, 5},    {5, 2, 20},  {5, 6, 20},   {5, 8, 5},                              //
    {7, 0, 0},    {7, 14, 20},  {7, 17, 5},   {7, 8, 5},    {7, 7, 20},                                                        //
    {16, 16, 20}, {16, 8, 5},                                                                                                  //
    {17, 1, 5},   {17, 14, 20}, {17, 7, 20},  {17, 17, 5},  {17, 8, 5},                                                        //
    {8, 10, 5},   {8, 11, 5},   {8, 13, 5},   {8, 15, 20},  {8, 5, 20},  {8, 8, 5},                                            //
    {-1, -1, 0},  {0, 7, 0},    {1, 7, 0},
};
// A row lost or doubled while editing the chart stops the build.
static_assert(std::size(CHART) == 111);

std::span<const TypeRow> typeChart() { return CHART; }

std::string typeName(const BattleEnv& env, int type) { return std::string(env.creatures.tables.typeNames->get(type).text()); }

// A copied type replaces the battler's own only if it is a number; otherwise the own one stays.
Types::Types(const Gen3Battler& who) : first(who.type1), second(who.type2) {
  if (!who.expTransform) return;
  const Value one = who.expTransform->get("type1"), two = who.expTransform->get("type2");
  if (one.isNumber()) first = one.whole();
  if (two.isNumber()) second = two.whole();
}

static void apply(TypeResult& result, int tenths, bool hits) {
  result.product = result.product * tenths / 10;
  if (hits) {
    // Cut to a whole number at each row: 7 becomes 3 at factor 5 and then 6 at factor 20, but the
    // other way round 14 and then 7. The 64 bits keep the multiplication from overflowing.
    result.damage = int(int64_t(result.damage) * tenths / 10);
    if (!result.damage && tenths) result.damage = 1;  // even after a row with factor 0: immunity is told by the flag
  }
  TypeFlags& flags = result.flags;
  // Immunity wipes the other flags, and no later row can set them again.
  if (!tenths) flags = {.immune = true};
  if (flags.immune) return;
  // A half and a double cancel out and leave neither flag, while two doubles leave `super` set.
  // The product tells 2 from 4, the flags do not.
  if (tenths == 5) {
    if (flags.super)
      flags.super = false;
    else
      flags.notVery = true;
  }
  if (tenths == 20) {
    if (flags.notVery)
      flags.notVery = false;
    else
      flags.super = true;
  }
}

// Without `damage` the product and the flags are still worked out. Type 13 against 11 and 2 meets
// two rows of 20: damage 30 becomes 60, then 120, and the product is 4.
TypeResult typeCalc(const BattleEnv& env, int attack, int type1, std::optional<int> type2, std::optional<int> damage, bool identified) {
  TypeResult result{.damage = damage.value_or(0)};
  for (const TypeRow& row : env.types) {
    // The row with -1 divides the list. For an identified target the rows after it do not count,
    // so in the chart above types 0 and 1 lose their factor 0 against type 7.
    if (row.attack == -1 && identified) break;
    if (row.attack != attack) continue;
    if (row.defend == type1) apply(result, row.tenths, damage.has_value());
    // A second type equal to the first counts once, and an empty one fits no row.
    if (row.defend == type2 && type1 != type2) apply(result, row.tenths, damage.has_value());
  }
  return result;
}

double effectiveness(const BattleEnv& env, int attack, int type1, std::optional<int> type2) {
  return typeCalc(env, attack, type1, type2, {}, false).product;
}

int aiTypeCalcUnits(const BattleEnv& env, int attack, int type1, std::optional<int> type2, bool own) {
  // 40 units are neutral. The small addend keeps a product just below a whole number from being
  // cut to the one beneath.
  const int units = int(40 * effectiveness(env, attack, type1, type2) * (own ? 1.5 : 1) + 1e-9);
  switch (units) {
    // Takes the bonus for the own type off again: a double gives 40 * 2 * 1.5 = 120 and becomes
    // 80. The neutral 60 has no case and keeps its bonus.
    case 120:
      return 80;
    case 240:
      return 160;
    case 30:
      return 20;
    case 15:
      return 10;
    default:
      return units;
  }
}

}  // namespace gen3
