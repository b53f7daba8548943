// The effect of a held item, by its number. held_triggers.cpp has the moments at which items act.
#include "gen3/battle/held_items.hpp"

#include "events/contexts.hpp"
#include "gen3/battle/types.hpp"

namespace gen3::held {

// --- by number

static std::optional<Effect> builtIn(int item) {
  // One row covers the items `first` to `last`. The effect moves on by `step` for each item after
  // the first, while all of them share the parameter.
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
  // Item 135 is the third in the row from 133, so its effect is CURE_PAR + 2, which is CURE_PSN.
  // Rows with a step rely on the order of `Hold`: a constant inserted there shifts the effects of
  // the items behind it.
  for (const Row& row : ROWS)
    if (item >= row.first && item <= row.last) return Effect{row.effect + (item - row.first) * row.step, row.parameter, item};
  return {};
}

static constexpr int MOST = 0xFFFF;  // the highest strength that a mod can give an effect

Effect effectOf(int item, const ItemsData* items) {
  // The built-in rows win over the item data, so data cannot give these items another effect here.
  // Only the hook in `of` can.
  if (const auto own = builtIn(item)) return *own;
  if (const auto info = items && item ? items->info(item) : std::nullopt)  // mostly for items of mods
    if (info->holdEffect > NOTHING && info->holdEffect < HOLDS) return {info->holdEffect, std::clamp(info->holdEffectParam, 0, MOST), item};
  // Effects outside `Hold` are dropped here, which keeps later lookups in `NAMES` inside the
  // array. The item number survives even without an effect.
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

// A nature likes the flavour of the stat that it raises, and dislikes that of the one it lowers.
int flavorRelation(uint32_t personality, int flavor) {
  static constexpr int FLAVORS[] = {0, 4, 2, 1, 3};  // of attack, defense, speed and both specials
  // Of the 25 natures, the quotient is the raised stat and the remainder the lowered one. Nature 3
  // raises stat 0 and lowers stat 3, so it likes flavour 0 and dislikes flavour 1. Nature 6 has 1
  // for both and is neutral.
  const int nature = Kivvet::natureId(personality), up = nature / 5, down = nature % 5;
  return up == down ? 0 : FLAVORS[up] == flavor ? 1 : FLAVORS[down] == flavor ? -1 : 0;
}

// --- the names that mods use: those of generation 2, wherever both have such an item

static constexpr std::string_view NAMES[] = {"HELD_NONE",           "HELD_BERRY",          "HELD_HEAL_PARALYZE",
                                             "HELD_HEAL_SLEEP",     "HELD_HEAL_POISON",    "HELD_HEAL_BURN",
                                             "HELD_HEAL_FREEZE",    "HELD_RESTORE_PP",     "HELD_HEAL_CONFUSION",
                                             "HELD_HEAL_STATUS",    "HELD_CONFUSE_SPICY",  "HELD_CONFUSE_DRY",
                                             "HELD_CONFUSE_SWEET",  "HELD_CONFUSE_BITTER", "HELD_CONFUSE_SOUR",
                                             "HELD_ATTACK_UP",      "HELD_DEFENSE_UP",     "HELD_SPEED_UP",
                                             "HELD_SP_ATTACK_UP",   "HELD_SP_DEFENSE_UP",  "HELD_PINCH_CRITICAL_UP",
                                             "HELD_RANDOM_STAT_UP", "HELD_BRIGHTPOWDER",   "HELD_RESTORE_STATS",
                                             "HELD_MACHO_BRACE",    "HELD_EXP_SHARE",      "HELD_QUICK_CLAW",
                                             "HELD_FRIENDSHIP_UP",  "HELD_CURE_ATTRACT",   "HELD_CHOICE_BAND",
                                             "HELD_FLINCH",         "HELD_BUG_BOOST",      "HELD_AMULET_COIN",
                                             "HELD_CLEANSE_TAG",    "HELD_SOUL_DEW",       "HELD_DEEP_SEA_TOOTH",
                                             "HELD_DEEP_SEA_SCALE", "HELD_ESCAPE",         "HELD_PREVENT_EVOLVE",
                                             "HELD_FOCUS_BAND",     "HELD_LUCKY_EGG",      "HELD_CRITICAL_UP",
                                             "HELD_STEEL_BOOST",    "HELD_LEFTOVERS",      "HELD_DRAGON_SCALE",
                                             "HELD_LIGHT_BALL",     "HELD_GROUND_BOOST",   "HELD_ROCK_BOOST",
                                             "HELD_GRASS_BOOST",    "HELD_DARK_BOOST",     "HELD_FIGHTING_BOOST",
                                             "HELD_ELECTRIC_BOOST", "HELD_WATER_BOOST",    "HELD_FLYING_BOOST",
                                             "HELD_POISON_BOOST",   "HELD_ICE_BOOST",      "HELD_GHOST_BOOST",
                                             "HELD_PSYCHIC_BOOST",  "HELD_FIRE_BOOST",     "HELD_DRAGON_BOOST",
                                             "HELD_NORMAL_BOOST",   "HELD_UP_GRADE",       "HELD_SHELL_BELL",
                                             "HELD_LUCKY_PUNCH",    "HELD_METAL_POWDER",   "HELD_THICK_CLUB",
                                             "HELD_STICK"};
// `NAMES` is indexed by `Hold`. This catches a missing name but not two that are swapped, so both
// lists have to be changed in the same place.
static_assert(std::size(NAMES) == HOLDS);

// The effects whose parameter is a percentage. Mods see it in 256ths; other parameters pass
// through unscaled.
static bool hasChance(int effect) { return effect == QUICK_CLAW || effect == EVASION_UP || effect == FOCUS_BAND || effect == FLINCH; }

// The row is copied deeply, so that a mod can write to the definition without changing the shared
// item data. An item without a row still gets a table with its id, and no item at all gives none.
static Value itemDefinition(const Effect& own, const ItemsData* items) {
  if (!own.item) return {};
  const auto info = items ? items->info(own.item) : std::nullopt;
  const Value row = info ? base::deepCopy(info->row) : Value();
  const Ref<Table> def = row.isTable() ? Ref<Table>(row.table()) : table();
  def->set("id", own.item);
  return def;
}

// Asks mods by name and strength, then translates their answer back into an `Effect`. `changed`
// tells later rules, such as the flinch chance in `kingsRockShellBell`, that the strength is the
// mod's and not the item's.
static Effect effectAfterMods(const Gen3Battler& who, const Gen3BattleState& st, std::string_view occasion, const Effect& own) {
  events::HeldItemTrigger context;
  // The state is const here, but the context takes a reference that is not.
  context.battle = Ref<Gen3BattleState>(const_cast<Gen3BattleState*>(&st));
  context.dez = who.dez;
  context.item = own.item;
  if (own.effect) context.effect = NAMES[own.effect];
  // A chance of 20 percent becomes 20 * 256 / 100 = 51.
  context.parameter = hasChance(own.effect) ? own.parameter * 256 / 100 : own.parameter;
  context.def = itemDefinition(own, st.env->items);
  context.trigger = occasion;
  if (Table* def = context.def.table()) {
    def->set("heldEffect", context.effect);
    def->set("heldParameter", context.parameter);
  }

  const Results answer = events::ask(st.env->mods, events::Hook::HeldItemTrigger, context,
                                     [](events::HeldItemTrigger& c) { return Results(c.effect, c.parameter); });
  // An answer without a number for the strength keeps the one that was sent.
  const Value &name = answer[0], &parameter = answer[1].isNumber() ? answer[1] : context.parameter;
  // An untouched answer returns the original effect, so its exact percentage does not go through
  // the rounding to 256ths and back.
  if (name == context.effect && parameter == context.parameter) return own;
  const auto known = std::ranges::find(NAMES, name.text());
  // A name that is not in the list, or none at all, removes the effect. Only a text counts as a
  // change by a mod.
  if (!name.isText() || known == std::end(NAMES)) return {NOTHING, 0, own.item, name.isText()};
  const int effect = int(known - NAMES);
  const int strength = std::clamp(parameter.whole(), 0, MOST);
  if (!hasChance(effect)) return {effect, strength, own.item, true};
  const int chanceOf256 = std::min(strength, 256);
  // 51 of 256 is 19.9 percent, and (5100 + 255) / 256 gives 20. The exact 51 is kept beside it for
  // `chance`.
  return {effect, (chanceOf256 * 100 + 255) / 256, own.item, true,
          chanceOf256};  // rounded up: a whole number is below 19.9 as often as below 20
}

// --- for a battler

// The effect of the enigma berry that this battler holds; none: in this edition it is an item like any other.
static std::optional<Effect> enigma(const Gen3Battler& who, const Gen3BattleState& st) {
  const Enigma* berries = st.env->enigma;
  if (!berries || !berries->matches(st.session.get())) return {};
  // A berry stored with the battler comes first, then the one for its place in the battle. The
  // mask keeps the index within four places.
  const Ref<Table>& sent = who.enigmaBerry ? who.enigmaBerry : st.enigmaBerries[size_t(who.id & 3)];
  std::optional<Enigma::Hold> hold;
  if (sent)
    hold = berries->battleInfo(*sent);
  else if (!st.link && !who.linkPeer && who.side == Side::Player)
    hold = berries->localBattleInfo(st.session.get());
  // A berry without a usable effect gives NOTHING rather than no value. No value would send `of`
  // on to the ordinary item data.
  return hold && hold->effect > NOTHING && hold->effect < HOLDS ? Effect{hold->effect, hold->parameter, ENIGMA_BERRY}
                                                                : Effect{NOTHING, 0, ENIGMA_BERRY};
}

// The item's own effect is settled first, then mods may replace it. If no mod wants the hook, the
// context and the copied definition are not built, which matters because rules ask this often.
Effect of(const Gen3Battler& who, const Gen3BattleState& st, std::string_view occasion) {
  std::optional<Effect> own;
  if (who.item == ENIGMA_BERRY) own = enigma(who, st);
  if (!own) own = effectOf(who.item, st.env->items);
  return st.env->mods.wantsHook(events::Hook::HeldItemTrigger) ? effectAfterMods(who, st, occasion, *own) : *own;
}

}  // namespace gen3::held
