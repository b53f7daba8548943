// Held items: their effects, and when they act. Rules ask `of`, with the occasion, so that the enigma berry and mods count everywhere.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3::held {

enum Hold : int {
  NOTHING,
  RESTORE_HP,
  CURE_PAR,
  CURE_SLP,
  CURE_PSN,
  CURE_BRN,
  CURE_FRZ,
  RESTORE_PP,
  CURE_CONFUSION,
  CURE_STATUS,
  CONFUSE_SPICY,
  CONFUSE_DRY,
  CONFUSE_SWEET,
  CONFUSE_BITTER,
  CONFUSE_SOUR,
  ATTACK_UP,
  DEFENSE_UP,
  SPEED_UP,
  SP_ATTACK_UP,
  SP_DEFENSE_UP,
  CRITICAL_UP,
  RANDOM_STAT_UP,
  EVASION_UP,
  RESTORE_STATS,
  MACHO_BRACE,
  EXP_SHARE,
  QUICK_CLAW,
  FRIENDSHIP_UP,
  CURE_ATTRACT,
  CHOICE_BAND,
  FLINCH,
  BUG_POWER,
  DOUBLE_PRIZE,
  REPEL,
  SOUL_DEW,
  DEEP_SEA_TOOTH,
  DEEP_SEA_SCALE,
  CAN_ALWAYS_RUN,
  PREVENT_EVOLVE,
  FOCUS_BAND,
  LUCKY_EGG,
  SCOPE_LENS,
  STEEL_POWER,
  LEFTOVERS,
  DRAGON_SCALE,
  LIGHT_BALL,
  GROUND_POWER,
  ROCK_POWER,
  GRASS_POWER,
  DARK_POWER,
  FIGHTING_POWER,
  ELECTRIC_POWER,
  WATER_POWER,
  FLYING_POWER,
  POISON_POWER,
  ICE_POWER,
  GHOST_POWER,
  PSYCHIC_POWER,
  FIRE_POWER,
  DRAGON_POWER,
  NORMAL_POWER,
  UP_GRADE,
  SHELL_BELL,
  LUCKY_PUNCH,
  METAL_POWDER,
  THICK_CLUB,
  STICK,
  HOLDS
};

constexpr int ENIGMA_BERRY = 175;

struct Effect {
  int effect = NOTHING, parameter = 0, item = 0;
  bool changed = false;  // by a mod
  int chanceOf256 = 0;   // a mod's chance in 256ths; `parameter` is then the next whole percentage
  std::pair<int, int> chance() const { return chanceOf256 ? std::pair(chanceOf256, 256) : std::pair(parameter, 100); }  // as a fraction
};
Effect effectOf(int item, const ItemsData* items = nullptr);  // the item's own effect, whatever the battler
// Occasions: "check" "residual" "flinch" "endure" "damage" "priority" "accuracy" "run".
Effect of(const Gen3Battler& who, const Gen3BattleState& st, std::string_view occasion = "check");
inline bool has(const Gen3Battler& who, int effect, const Gen3BattleState& st, std::string_view occasion = "check") {
  return of(who, st, occasion).effect == effect;
}
int boostedType(int effect);                           // −1: none
int flavorRelation(uint32_t personality, int flavor);  // −1 dislikes, 1 likes

void consume(Adapter& adapter, Gen3Battler& who);

// Each returns whether an item acted.
bool onSwitchIn(Adapter& adapter, Gen3Battler& who);
bool normal(Adapter& adapter, Gen3Battler& who, bool moveTurn);  // `moveTurn`: between moves, not at the end of a turn
bool moveEnd(Adapter& adapter, bool includeFainted = false);
bool kingsRockShellBell(MoveUse& use);
bool rollFocusBand(Adapter& adapter, Gen3Battler& who);  // true: the next hit leaves it 1 HP
void focusBandMessage(Adapter& adapter, Gen3Battler& who);

}  // namespace gen3::held
