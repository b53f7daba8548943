// When held items act: berries and herbs between moves, bells and bands during one.
#include "gen3/battle/abilities.hpp"
#include "gen3/battle/held_items.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/rules.hpp"
#include "gen3/battle/secondary.hpp"

namespace gen3::held {

// The item is noted for both the battler and its side before it is cleared. Without an item this
// returns at once, so a second call does not overwrite the note with 0.
void consume(Adapter& adapter, Gen3Battler& who) {
  if (!who.item) return;
  who.expUsedHeldItem = adapter.ownSide(who).expUsedHeldItem = int(who.item);
  who.item = 0;
  persistItem(who, 0);
}

namespace {

// One check of one battler's item. The effect is looked up once, when the holder is made, and
// stays valid after `consume` has cleared `who.item`, so messages can still name the item. `hp`
// and `maxHp` are also taken at that moment and do not follow later healing; make a new holder for
// each check.
struct Holder {
  Adapter& adapter;
  Gen3Battler& who;
  Effect item;

  int hp = Adapter::hp(&who), maxHp = Adapter::maxHp(&who);

  void show() const { adapter.playAnim("general", "HELD_ITEM_EFFECT", &who, &who); }
  void say(std::string_view line, BattleTextFill fill = {}) const {
    fill.scrActive = who;
    fill.lastItem = item.item;
    adapter.sayText(line, fill);
  }
  bool used() const {
    consume(adapter, who);
    return true;
  }
  // With 50 max HP and a share of 4 the limit is 12. A share of 0, which a mod can set, counts as
  // 1 and so is met at any HP.
  bool isHpLow(int share) const { return hp <= maxHp / std::max(1, share); }

  // --- HP and PP

  bool restoreHp() const {
    if (!isHpLow(2)) return false;
    show();
    say("STRINGID_KVVTSITEMRESTOREDHEALTH");
    adapter.heal(who, item.parameter);
    return used();
  }

  // Refills the first slot that has a move but exactly 0 PP, and no other. Slots count from 1.
  bool restorePp() const {
    const Table *moves = who.moves(), *pp = who.pp();
    for (int slot = 1; moves && pp && slot <= Creature::MOVES; ++slot) {
      const int move = who.move(slot);
      if (!move || !(pp->get(slot) == 0)) continue;
      const Value most = who.dez->maxPp ? who.dez->maxPp->get(slot) : Value();
      const MoveRow* row = adapter.st.env->moves.find(move);
      // The maximum comes from the creature, else from the move's row, else from the item. As the
      // slot was at 0, the item's strength is the new value: 10, or 5 for a move with at most 5.
      const int value = std::min(most.whole(row ? row->pp : item.parameter), item.parameter);
      show();
      say("STRINGID_KVVTSITEMRESTOREDPP", {.buff1 = adapter.st.env->creatures.moveName(move).value_or("")});
      consume(adapter, who);
      // While battle moves are in use, only a slot marked permanent has its battle PP set. The
      // creature's own list is written in either case. `permanent` counts from 0, hence the −1.
      if (!who.battleMoves || who.battleMoves->permanent[size_t(slot - 1)]) who.pp()->set(slot, value);
      if (who.dez->pp) who.dez->pp->set(slot, value);
      return true;
    }
    return false;
  }

  bool leftovers(bool moveTurn) const {
    // Acts at the end of a turn only, and is not used up.
    if (hp >= maxHp || moveTurn) return false;
    show();
    say("STRINGID_KVVTSITEMRESTOREDHPALITTLE");
    adapter.heal(who, chipAmount(maxHp));
    return true;
  }

  // It heals also a creature that dislikes the taste, and then confuses it.
  bool eatFlavoredBerry() const {
    if (!isHpLow(2)) return false;
    // The distance from CONFUSE_SPICY is the flavour number that `flavorRelation` expects, so the
    // five constants have to stay together and in order.
    const int flavor = item.effect - CONFUSE_SPICY;
    show();
    say("STRINGID_KVVTSITEMRESTOREDHEALTH");
    // With 100 max HP and a parameter of 8 this heals 12, and at least 1 for small creatures.
    adapter.heal(who, std::max(1, maxHp / std::max(1, item.parameter)));
    if (flavorRelation(who.dez->personality, flavor) < 0) {
      say("STRINGID_FORXCOMMAYZ", {.buff1 = adapter.st.env->texts.entry("gKivblockWasTooXStringTable", flavor)});
      // The remark about the taste is made even if the ability or `applyConfusion` then prevents
      // the confusion.
      if (adapter.abilityOf(who) != OWN_TEMPO && adapter.applyConfusion(who)) {
        adapter.playAnim("status", "CONFUSION", &who, &who);
        adapter.sayText("STRINGID_KVVTWASCONFUSED", {.eff = who});
      }
    }
    return used();
  }

  // --- stages

  bool raise(Stat stat, int by) const {
    // Callers test `canRaise` first. The item is used up here without another test, so a call at
    // the limit would waste it.
    int& stage = (*who.stages)[stat];
    show();
    stage = std::min(Stages::LIMIT, stage + by);
    adapter.playAnim("general", "STATS_CHANGE", &who, &who, statAnimArg(stat, by));
    say("STRINGID_USINGITEMSTATOFKVVTROSE", {.buff1 = statName(adapter, stat),
                                             .buff2 = by >= 2 ? sharpChange(adapter, "STRINGID_STATSHARPLY", "STRINGID_STATROSE")
                                                              : adapter.st.env->texts.get("STRINGID_STATROSE", adapter.st, {}),
                                             .stat = stat,
                                             .delta = by});
    return used();
  }

  // In the order of ATTACK_UP to SP_DEFENSE_UP, because `raiseOne` uses the distance from
  // ATTACK_UP as index: SPEED_UP is 2 further and gives Speed.
  static constexpr Stat BERRY_STATS[] = {Stat::Attack, Stat::Defense, Stat::Speed, Stat::SpAtk, Stat::SpDef};
  bool canRaise(Stat stat) const { return (*who.stages)[stat] < Stages::LIMIT; }

  bool raiseOne() const {
    const Stat stat = BERRY_STATS[item.effect - ATTACK_UP];
    return isHpLow(item.parameter) && canRaise(stat) && raise(stat, 1);
  }

  bool raiseAny() const {
    // The test for a stat that can still rise has to come before the loop below, which would not
    // end if all five were at the limit.
    if (!isHpLow(item.parameter) || std::ranges::none_of(BERRY_STATS, [&](Stat stat) { return canRaise(stat); })) return false;
    Stat stat;
    do {
      // Stats at the limit are drawn and thrown away, so the number of random values used varies
      // with the stages.
      stat = BERRY_STATS[adapter.roll(0, 4) % 5];
    } while (!canRaise(stat));
    return raise(stat, 2);
  }

  bool raiseCriticalRate() const {
    if (!isHpLow(item.parameter) || who.focusEnergy || who.expFocusEnergy) return false;
    who.focusEnergy = who.expFocusEnergy = true;
    show();
    say("STRINGID_KVVTUSEDXTOGETPUMPED");
    return used();
  }

  // --- cures

  bool cured(std::string_view line, const BattleTextFill& fill = {}) const {
    show();
    say(line, fill);
    return used();
  }
  // Serves every status, not only sleep. The nightmare is tested first, while the status can still
  // be read.
  void wake() const {
    if (who.status == "SLP") who.expNightmare = false;
    adapter.clearStatus(who);
  }

  // Only lowered stages go back to 0; raised ones stay. If none was lowered, the item is kept.
  bool restoreStats() const {
    bool any = false;
    for (int stat = 0; stat <= int(Stat::Evasion); ++stat)
      if (int& stage = (*who.stages)[Stat(stat)]; stage < 0) {
        stage = 0;
        any = true;
      }
    return any && cured("STRINGID_KVVTSITEMRESTOREDSTATUS");
  }

  bool cureAll(bool both) const {
    const bool confused = who.confusionTurns.value_or(0) > 0, ill = !who.status.empty();
    if (!confused && !ill) return false;
    // The word has to be found before the cures below wipe the status. If the battler is both
    // confused and ill, it names the confusion.
    const std::string word = abilities::statusWord(adapter, confused ? "confusion" : std::string_view(who.status));
    wake();
    who.confusionTurns.reset();
    // Both troubles are cured in either case. `both` only decides whether the message says so or
    // names one of them.
    return both && confused && ill ? cured("STRINGID_KVVTSITEMNORMALIZEDSTATUS") : cured("STRINGID_KVVTSITEMCUREDPROBLEM", {.buff1 = word});
  }

  // Returns false without touching the item if its effect does not fit what the battler suffers
  // from. Both kinds of poison share one effect and one line, hence two rows.
  bool cure(bool both) const {
    struct Row {
      int effect;
      std::string_view status, line;
    };
    static constexpr Row ROWS[] = {
        {CURE_PAR, "PAR", "STRINGID_KVVTSITEMCUREDPARALYSIS"}, {CURE_PSN, "PSN", "STRINGID_KVVTSITEMCUREDPOISON"},
        {CURE_PSN, "TOX", "STRINGID_KVVTSITEMCUREDPOISON"},    {CURE_BRN, "BRN", "STRINGID_KVVTSITEMHEALEDBURN"},
        {CURE_FRZ, "FRZ", "STRINGID_KVVTSITEMDEFROSTEDIT"},    {CURE_SLP, "SLP", "STRINGID_KVVTSITEMWOKEIT"}};
    for (const Row& row : ROWS)
      if (row.effect == item.effect && who.status == row.status) {
        wake();
        return cured(row.line);
      }
    switch (item.effect) {
      case CURE_CONFUSION:
        if (who.confusionTurns.value_or(0) <= 0) return false;
        who.confusionTurns.reset();
        return cured("STRINGID_KVVTSITEMSNAPPEDOUT");
      case CURE_ATTRACT:
        if (!who.expInfatuated) return false;
        abilities::endInfatuation(who);
        return cured("STRINGID_KVVTSITEMCUREDPROBLEM", {.buff1 = abilities::statusWord(adapter, "love")});
      case CURE_STATUS:
        return cureAll(both);
      case RESTORE_STATS:
        return restoreStats();
      default:
        return false;
    }
  }
};

}  // namespace

// The check outside a move, for a battler that still stands. Effects without a case of their own
// go to `cure`, which ignores those that it does not know.
bool normal(Adapter& adapter, Gen3Battler& who, bool moveTurn) {
  if (Adapter::hp(&who) <= 0) return false;
  const Holder holder{adapter, who, of(who, adapter.st, "residual")};
  switch (holder.item.effect) {
    case NOTHING:
      return false;
    case RESTORE_HP:
      return holder.restoreHp();
    case RESTORE_PP:
      return holder.restorePp();
    case LEFTOVERS:
      return holder.leftovers(moveTurn);
    case CONFUSE_SPICY:
    case CONFUSE_DRY:
    case CONFUSE_SWEET:
    case CONFUSE_BITTER:
    case CONFUSE_SOUR:
      return holder.eatFlavoredBerry();
    case ATTACK_UP:
    case DEFENSE_UP:
    case SPEED_UP:
    case SP_ATTACK_UP:
    case SP_DEFENSE_UP:
      return holder.raiseOne();
    case CRITICAL_UP:
      return holder.raiseCriticalRate();
    case RANDOM_STAT_UP:
      return holder.raiseAny();
    default:
      return holder.cure(true);
  }
}

bool moveEnd(Adapter& adapter, bool includeFainted) {
  const Gen3BattleState& st = adapter.st;
  std::vector<Gen3Battler*> holders;
  // Only a double battle without `includeFainted` filters out the fainted. Otherwise the positions
  // are walked in order, four or two, and empty ones are skipped.
  if (!includeFainted && st.isDouble) {
    for (Gen3Battler* who : adapter.activeBattlers())
      if (!Adapter::isFainted(who)) holders.push_back(who);
  } else {
    for (int position = 0; position < (st.isDouble ? 4 : 2); ++position)
      if (st.at(position)) holders.push_back(st.at(position));
  }
  bool any = false;
  // `|=` does not stop at the first success, so each holder has its turn.
  for (Gen3Battler* who : holders) any |= Holder{adapter, *who, of(*who, st, "residual")}.cure(false);
  return any;
}

// Runs after a hit, for the user's item. `firstDmg` is the gate: at 0 nothing happens.
bool kingsRockShellBell(MoveUse& use) {
  if (!use.user || !use.target || !use.now.firstDmg) return false;
  Adapter& adapter = use.adapter;
  Gen3Battler &user = *use.user, &target = *use.target;
  const Effect own = of(user, use.st, "flinch");
  if (own.effect == FLINCH) {
    // The chance comes from the item of the first battler in `battlerOrder`, not from the user's own. So linked machines use the same one.
    const Gen3Battler* first = use.st.at(battlerOrder(use.st)[0]);
    const int chance = own.changed ? own.parameter : first ? of(*first, use.st, "flinch").parameter : 0;
    // The roll comes after the tests for a hit but before those for the move and the target's HP.
    // It therefore uses a random number even if these then fail; moving it would shift every later
    // roll.
    if (use.now.noEffect || !use.now.targetDamaged || adapter.roll(0, 99) >= chance) return false;
    if (!use.move.has(MoveRow::KINGS_ROCK_AFFECTED) || Adapter::hp(&target) <= 0) return false;
    constexpr int RAW_FLINCH = 8;
    if (use.nativeMoveEffect) use.nativeMoveEffect(RAW_FLINCH, {});
    applySideEffect(use, MoveSideEffect::Flinch, {});
    return true;
  }
  const Holder holder{adapter, user, own};
  if (own.effect != SHELL_BELL || use.now.noEffect || &user == &target || holder.hp <= 0 || holder.hp >= holder.maxHp) return false;
  // Taking the damage also sets it to 0, so the gate at the top stops a second heal from the same
  // damage. With a parameter of 8, 50 damage heals 6, and 5 damage heals 1.
  const int amount = std::max(1, std::exchange(use.now.firstDmg, 0) / std::max(1, own.parameter));
  holder.show();
  holder.say("STRINGID_KVVTSITEMRESTOREDHPALITTLE");
  adapter.heal(user, amount);
  return true;
}

// Only two effects act on entering: the prize and the lowered stages. The multiplier is set, not
// multiplied, so a second holder or another entry leaves it at 2.
bool onSwitchIn(Adapter& adapter, Gen3Battler& who) {
  const Holder holder{adapter, who, of(who, adapter.st)};
  if (holder.item.effect == DOUBLE_PRIZE && (who.side == Side::Player || !BattleProfile::rulesOf(adapter.st).amuletCoinPlayerOnly))
    adapter.st.moneyMultiplier = 2;
  return holder.item.effect == RESTORE_STATS && holder.restoreStats();
}

bool rollFocusBand(Adapter& adapter, Gen3Battler& who) {
  const Effect item = of(who, adapter.st, "endure");
  // The effect is tested before the roll, so battlers without the band use no random number. A
  // parameter of 10 succeeds on 0 to 9.
  if (item.effect != FOCUS_BAND || adapter.roll(0, 99) >= item.parameter) return false;
  who.expFocusBanded = true;
  return true;
}

void focusBandMessage(Adapter& adapter, Gen3Battler& who) {
  adapter.playAnim("general", "FOCUS_BAND", &who, &who);
  adapter.sayText("STRINGID_KVVTHUNGONWITHX", {.def = who, .lastItem = int(who.item)});
}

}  // namespace gen3::held
