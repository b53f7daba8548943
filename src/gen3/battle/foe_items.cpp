// Items that a trainer uses on the active battler. They never fail, and are announced even where they change nothing.
#include <bit>

#include "gen3/battle/ai_items.hpp"
#include "gen3/battle/secondary.hpp"

namespace gen3::battle_items {

// Each part tests first whether it would change anything, so an effect that is already running is
// not started again. `changeStat` is kept silent because `enemyUse` does the announcing.
static void raise(Adapter& adapter, Gen3Battler& who, const Effect& effect) {
  if (effect.infatuation && who.expInfatuated) {
    who.expInfatuated = false;
    who.expInfatuatedWith = nullptr;
  }
  if (effect.critical && !who.expFocusEnergy) who.expFocusEnergy = who.focusEnergy = true;
  for (const auto& [stat, stages] : effect.boosts)
    if (stages > 0 && (*who.stages)[stat] < Stages::LIMIT) changeStat(adapter, who, stat, stages, {.noMsg = true, .noAnim = true});
  // Mist belongs to the side, not to the battler. Five turns are set only if none are left; a
  // running mist is not prolonged.
  if (std::optional<int>& mist = adapter.ownSide(who).expMistTurns; effect.mist && !mist.value_or(0)) mist = 5;
}

// `cures` is a set of bits. Confusion is kept apart from `status`, so one item can end both.
static void cure(Adapter& adapter, Gen3Battler& who, int cures) {
  if (const int ailment = Effect::cureOf(who.status); cures & ailment) {
    // A nightmare depends on sleep and has to end with it.
    if (ailment == Effect::SLEEP) who.expNightmare = false;
    adapter.clearStatus(who);
  }
  if (cures & Effect::CONFUSION) who.confusionTurns.reset();
}

static void heal(Adapter& adapter, Gen3Battler& who, const Effect& effect) {
  const int hp = Adapter::hp(&who), maxHp = Adapter::maxHp(&who);
  // A fainted battler needs an item that revives, and one that still stands cannot use such an
  // item; the comparison refuses both mismatches. Full HP is refused too.
  if (!effect.heals || (hp <= 0) != effect.revives || hp >= maxHp) return;
  // Half of 75 is 37, and half of 1 is raised to 1. An amount that is none of the special values
  // is taken as plain HP.
  adapter.heal(who, effect.hp == Effect::FULL       ? maxHp
                    : effect.hp == Effect::HALF     ? std::max(1, maxHp / 2)
                    : effect.hp == Effect::BY_LEVEL ? 0
                                                    : effect.hp);
}

// Returns false only if there is no battler, no creature or no item, and then nothing has been
// shown or changed. Otherwise the item counts as used, even if its effect is unknown or does
// nothing.
bool enemyUse(Adapter& adapter, const BattleAction& action) {
  Gen3BattleState& st = adapter.st;
  Gen3Battler* who = st.at(action.battler.value_or(1));
  const int item = action.item.value_or(0);
  if (!who || !who->dez || !item) return false;
  const std::optional<Effect> effect = Effect::of(st, item);
  // A type chosen along with the action wins; without one it is worked out from the item's effect.
  const auto type = action.aiItemType ? AiItem(*action.aiItemType) : effect ? aiItemType(item, *effect) : AiItem::Unknown;
  // `lowest` is the index of the lowest bit that is set: flags of 0x10 give 4. Zero is handled
  // apart, because `countr_zero` would return 32 for it.
  const int flags = action.aiItemFlags.value_or(0), lowest = flags ? std::countr_zero(unsigned(flags)) : 0;

  who->expFuryCutter = 0;
  who->expDestinyBond = who->expGrudge = false;
  const BattleTextFill fill{.atk = *who, .scrActive = *who, .lastItem = item};
  auto shown = [&](BattleEvent::Kind kind) { return BattleEvent{.kind = kind, .side = who->side, .battler = who->id, .item = item}; };
  adapter.push(shown(BattleEvent::Kind::ItemUse));
  adapter.sayText("STRINGID_TRAINER1USEDITEM", fill);
  if (effect) {
    raise(adapter, *who, *effect);
    cure(adapter, *who, effect->cures);
    heal(adapter, *who, *effect);
  }

  // Indexed by the lowest bit of the flags, so the order of the lines has to follow the order of
  // the bits: bit 4 picks the line for poison. The `min` below keeps higher bits inside the array.
  static constexpr std::string_view CURED[] = {"STRINGID_KVVTSITEMSNAPPEDOUT",  "STRINGID_KVVTSITEMCUREDPARALYSIS",
                                               "STRINGID_KVVTSITEMDEFROSTEDIT", "STRINGID_KVVTSITEMHEALEDBURN",
                                               "STRINGID_KVVTSITEMCUREDPOISON", "STRINGID_KVVTSITEMWOKEIT"};
  switch (type) {
    case AiItem::FullRestore:
    case AiItem::Heal:
      adapter.sayText("STRINGID_KVVTSITEMRESTOREDHEALTH", fill);
      break;
    case AiItem::Cure: {
      const bool both = (flags & Effect::CONFUSION) && (flags & Effect::AILMENTS);
      adapter.sayText(CURED[both ? 5 : std::min(lowest, 5)], fill);
      break;
    }
    case AiItem::Boost: {
      BattleTextFill raised = fill;
      // Here the lowest bit names the stat instead. It is capped at the last stat, so that a
      // higher bit still gives a valid `Stat`.
      raised.buff1 = statName(adapter, Stat(std::min(lowest, int(Stat::Evasion))));
      raised.buff2 = st.env->texts.get("STRINGID_STATROSE", st, {});
      adapter.sayText(flags & 0x80 ? "STRINGID_KVVTUSEDXTOGETPUMPED" : "STRINGID_USINGITEMSTATOFKVVTROSE", raised);
      return true;
    }
    case AiItem::Mist:
      adapter.sayText(st.isDouble ? "STRINGID_KVVTGETTINGPUMPED" : "STRINGID_KVVTSHROUDEDINMIST", fill);
      return true;
    case AiItem::Unknown:
      return true;
  }
  // Reached only after healing and curing, the cases that leave the switch by `break`. The others
  // return earlier, as they leave HP and status alone.
  adapter.push(shown(BattleEvent::Kind::Status));
  return true;
}

}  // namespace gen3::battle_items
