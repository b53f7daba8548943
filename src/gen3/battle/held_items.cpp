#include "gen3/battle/held_items.hpp"

#include "gen3/battle/types.hpp"

namespace gen3::held {

Effect effectOf(int item) {
  struct Row {
    int first, last, effect, step, parameter;
  };
  static constexpr Row ROWS[] = {
      {44, 44, RESTORE_HP, 0, 20},      {133, 137, CURE_PAR, 1, 0},     {138, 138, RESTORE_PP, 0, 10},   {139, 139, RESTORE_HP, 0, 10},
      {140, 140, CURE_CONFUSION, 0, 0}, {141, 141, CURE_STATUS, 0, 0},  {142, 142, RESTORE_HP, 0, 30},   {143, 147, CONFUSE_SPICY, 1, 8},
      {168, 174, ATTACK_UP, 1, 4},      {179, 179, EVASION_UP, 0, 10},  {180, 182, RESTORE_STATS, 1, 0}, {183, 183, QUICK_CLAW, 0, 20},
      {184, 186, FRIENDSHIP_UP, 1, 0},  {187, 189, FLINCH, 1, 10},      {190, 195, REPEL, 1, 0},         {196, 196, FOCUS_BAND, 0, 10},
      {197, 198, LUCKY_EGG, 1, 0},      {199, 201, STEEL_POWER, 1, 10}, {202, 202, LIGHT_BALL, 0, 0},    {203, 217, GROUND_POWER, 1, 10},
      {218, 218, UP_GRADE, 0, 0},       {219, 219, SHELL_BELL, 0, 8},   {220, 220, WATER_POWER, 0, 5},   {221, 221, EVASION_UP, 0, 5},
      {222, 225, LUCKY_PUNCH, 1, 0}};
  for (const Row& row : ROWS)
    if (item >= row.first && item <= row.last) return {row.effect + (item - row.first) * row.step, row.parameter, item};
  return {NOTHING, 0, item};
}

int boostedType(int effect) {
  static constexpr std::pair<int, int> TYPES[] = {
      {BUG_POWER, Type::BUG},      {STEEL_POWER, Type::STEEL},     {GROUND_POWER, Type::GROUND},     {ROCK_POWER, Type::ROCK},
      {GRASS_POWER, Type::GRASS},  {DARK_POWER, Type::DARK},       {FIGHTING_POWER, Type::FIGHTING}, {ELECTRIC_POWER, Type::ELECTRIC},
      {WATER_POWER, Type::WATER},  {FLYING_POWER, Type::FLYING},   {POISON_POWER, Type::POISON},     {ICE_POWER, Type::ICE},
      {GHOST_POWER, Type::GHOST},  {PSYCHIC_POWER, Type::PSYCHIC}, {FIRE_POWER, Type::FIRE},         {DRAGON_POWER, Type::DRAGON},
      {NORMAL_POWER, Type::NORMAL}};
  for (const auto& [boost, type] : TYPES)
    if (boost == effect) return type;
  return -1;
}

Effect of(const Gen3Battler& who, const Gen3BattleState&, std::string_view) { return effectOf(who.item); }
int flavorRelation(uint32_t, int) { return 0; }
void consume(Adapter&, Gen3Battler& who) { who.item = 0; }
bool onSwitchIn(Adapter&, Gen3Battler&) { return false; }
bool normal(Adapter&, Gen3Battler&, bool) { return false; }
bool moveEnd(Adapter&, bool) { return false; }
bool kingsRockShellBell(MoveUse&) { return false; }
bool rollFocusBand(Adapter&, Gen3Battler&) { return false; }
void focusBandMessage(Adapter&, Gen3Battler&) {}

}  // namespace gen3::held
