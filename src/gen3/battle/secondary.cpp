/*
 * Decides which additional effect a move has, whether it happens, and carries it out. secondaryOf
 * or secretPowerEffect names the effect, rollSideEffect draws for it, and applySideEffect tests
 * what shields the affected battler before SideEffectRun does the work. Callers that need no draw
 * can enter at applySideEffect. The results go into the battlers, the side and the `MoveUse`,
 * while the adapter receives animations and texts in the order of the calls. The functions at the
 * end keep held items and spikes consistent wherever they are stored.
 */
#include "gen3/battle/secondary.hpp"

#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/effect_ids.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/rules.hpp"

namespace gen3 {

Secondary secondaryOf(int moveEffect) {
  struct Row {
    int effect;
    Secondary what;
  };
  using L = MoveSideEffect;
  // The flags after an effect are "certain" and "on the user". Recoil has both, while a raised
  // Defense is on the user but still has to be drawn for. An effect without a row gives an empty
  // Secondary.
  static constexpr Row ROWS[] = {
      {Effect::POISON_HIT, {L::Poison}},
      {Effect::BURN_HIT, {L::Burn}},
      {Effect::FREEZE_HIT, {L::Freeze}},
      {Effect::PARALYZE_HIT, {L::Paralysis}},
      {Effect::FLINCH_HIT, {L::Flinch}},
      {Effect::PAY_DAY, {L::PayDay}},
      {Effect::TRI_ATTACK, {L::TriAttack}},
      {Effect::TRAP, {L::Wrap}},
      {Effect::RECOIL, {L::Recoil25, true, true}},
      {Effect::ATTACK_DOWN_HIT, {statDown(Stat::Attack)}},
      {Effect::DEFENSE_DOWN_HIT, {statDown(Stat::Defense)}},
      {Effect::SPEED_DOWN_HIT, {statDown(Stat::Speed)}},
      {Effect::SPECIAL_ATTACK_DOWN_HIT, {statDown(Stat::SpAtk)}},
      {Effect::SPECIAL_DEFENSE_DOWN_HIT, {statDown(Stat::SpDef)}},
      {Effect::ACCURACY_DOWN_HIT, {statDown(Stat::Accuracy)}},
      {Effect::SKY_ATTACK, {L::Flinch}},
      {Effect::CONFUSE_HIT, {L::Confusion}},
      {Effect::TWINEEDLE, {L::Poison}},
      {Effect::RECHARGE, {L::Recharge, true, true}},
      {Effect::SNORE, {L::Flinch}},
      {Effect::THIEF, {L::StealItem}},
      {Effect::THAW_HIT, {L::Burn}},
      {Effect::RAPID_SPIN, {L::RapidSpin, true}},
      {Effect::DEFENSE_UP_HIT, {statUp(Stat::Defense), false, true}},
      {Effect::ATTACK_UP_HIT, {statUp(Stat::Attack), false, true}},
      {Effect::ALL_STATS_UP_HIT, {L::AllStatsUp, false, true}},
      {Effect::TWISTER, {L::Flinch}},
      {Effect::FLINCH_MINIMIZE_HIT, {L::Flinch}},
      {Effect::THUNDER, {L::Paralysis}},
      {Effect::FAKE_OUT, {L::Flinch, true}},
      {Effect::UPROAR, {L::Uproar, false, true}},
      {Effect::SMELLINGSALT, {L::RemoveParalysis, true}},
      {Effect::SUPERPOWER, {L::AtkDefDown, true, true}},
      {Effect::KNOCK_OFF, {L::KnockOff}},
      {Effect::DOUBLE_EDGE, {L::Recoil33, true, true}},
      {Effect::BLAZE_KICK, {L::Burn}},
      {Effect::POISON_FANG, {L::Toxic}},
      {Effect::OVERHEAT, {L::SpAtkTwoDown, true, true}},
      {Effect::POISON_TAIL, {L::Poison}},
  };
  for (const Row& row : ROWS)
    if (row.effect == moveEffect) return row.what;
  return {};
}

Secondary secretPowerEffect(int terrain) {
  static constexpr MoveSideEffect GROUND[] = {MoveSideEffect::Poison,    MoveSideEffect::Sleep,  statDown(Stat::Accuracy),
                                              statDown(Stat::Defense),   statDown(Stat::Attack), statDown(Stat::Speed),
                                              MoveSideEffect::Confusion, MoveSideEffect::Flinch};
  // Terrain 2 lowers accuracy. Terrain 8, which terrainOf gives by default, lies past the eight
  // entries and paralyses, as does a negative number.
  return {terrain >= 0 && size_t(terrain) < std::size(GROUND) ? GROUND[terrain] : MoveSideEffect::Paralysis};
}

bool rollSideEffect(MoveUse& use, const Secondary& what) {
  if (what.effect == MoveSideEffect::Nothing || use.now.noEffect) return false;
  // A certain effect uses up no random number.
  if (what.certain) return applySideEffect(use, what.effect, {.certain = true, .user = what.user});
  const int chance = use.move.secondaryChance * (use.adapter.abilityOf(*use.user) == SERENE_GRACE ? 2 : 1);
  // A chance of 30 succeeds on draws 0 to 30; with Serene Grace it counts as 60. From 100 on the
  // effect is passed on as certain, which also lets a preventing ability announce itself in
  // `status`.
  return use.adapter.roll(0, 99) <= chance && applySideEffect(use, what.effect, {.certain = chance >= 100, .user = what.user});
}

// --- the effects

namespace {

// One effect being carried out. `who` is the user or the target, as `how.user` chose, while `user`
// is the move's user in either case. The references below are initialised from `use`, so it must
// stay declared before them.
struct SideEffectRun {
  MoveUse& use;
  MoveSideEffect effect;
  SideEffectOptions how;
  Gen3Battler& who;  // the battler that is affected

  Adapter& adapter = use.adapter;
  Gen3BattleState& st = use.st;
  Gen3Battler& user = *use.user;

  int ability() const { return adapter.abilityOf(who); }
  // Gives `from` to `from + most`: turns(3, 2) is 2 to 5, and turns(2, 0) is an index from 0 to 2.
  int turns(int most, int from) const { return adapter.roll(0, most) % (most + 1) + from; }

  bool status() {
    struct Row {
      std::string_view code, line;
      int ability;
      std::string_view prevents;
    };
    static constexpr Row ROWS[] = {{"SLP", "STRINGID_KVVTFELLASLEEP", 0, {}},
                                   {"PSN", "STRINGID_KVVTWASPOISONED", IMMUNITY, "STRINGID_KVVTPREVENTSPOISONINGWITH"},
                                   {"BRN", "STRINGID_KVVTWASBURNED", WATER_VEIL, "STRINGID_KVVTSXPREVENTSBURNS"},
                                   {"FRZ", "STRINGID_KVVTWASFROZEN", 0, {}},
                                   {"PAR", "STRINGID_KVVTWASPARALYZED", LIMBER, "STRINGID_KVVTPREVENTSPARALYSISWITH"},
                                   {"TOX", "STRINGID_KVVTBADLYPOISONED", IMMUNITY, "STRINGID_KVVTPREVENTSPOISONINGWITH"}};
    // The rows are found by their distance from Sleep, so they must keep the order of the enum:
    // Burn is two after Sleep and takes row 2.
    const Row& row = ROWS[int(effect) - int(MoveSideEffect::Sleep)];
    // An effect that came by chance skips this text and goes on to whyNotStatus.
    if ((how.primary || how.certain) && row.ability && ability() == row.ability) {
      adapter.sayText(row.prevents, {.eff = who, .defAbility = row.ability, .effAbility = row.ability});
      use.statusAbilityEffect = false;
      return false;
    }
    // Safeguard is left out here because applySideEffect has already tested it for effects that
    // come by the way.
    if (adapter.whyNotStatus(who, row.code, &user, {.ignoreSafeguard = true})) return false;
    adapter.applyStatus(who, row.code, &user, {.ignoreSafeguard = true, .force = true});
    // applySideEffect reads this mark to pass over Shield Dust and Safeguard, so it is taken back
    // once the status is settled.
    use.statusAbilityEffect = false;
    adapter.statusAnim(who);
    adapter.sayText(row.line, {.eff = who});
    if (row.code != "SLP" && row.code != "FRZ") adapter.syncEffect = row.code;
    return true;
  }

  bool confusion() {
    if (ability() == OWN_TEMPO || !adapter.applyConfusion(who)) return false;
    adapter.playAnim("status", "CONFUSION", &who, &who);
    adapter.sayText("STRINGID_KVVTWASCONFUSED", {.eff = who});
    return true;
  }

  bool flinch() {
    if (ability() == INNER_FOCUS) {
      if (how.primary || how.certain) adapter.sayText("STRINGID_KVVTSXPREVENTSFLINCHING", {.eff = who, .effAbility = INNER_FOCUS});
      return false;
    }
    // A battler that has already moved can't lose its turn, so the flag stays off, yet the effect
    // counts as done.
    if (!who.expMovedThisTurn) who.flinched = true;
    return true;
  }

  void lockIn() {
    who.expLockedMove = use.move.id;
    who.expLockedSlot = use.slot;
  }

  bool uproar() {
    // An uproar under way keeps its count and its locked move.
    if (who.expUproarTurns.value_or(0) > 0) return false;
    lockIn();
    who.expUproarTurns = turns(3, 2);
    adapter.sayText("STRINGID_KVVTCAUSEDUPROAR", {.atk = who});
    return true;
  }

  bool wrap() {
    static constexpr std::pair<int, std::string_view> LINES[] = {
        {20, "STRINGID_KVVTSQUEEZEDBYBIND"}, {35, "STRINGID_KVVTWRAPPEDBY"},        {83, "STRINGID_KVVTTRAPPEDINVORTEX"},
        {128, "STRINGID_KVVTCLAMPED"},       {250, "STRINGID_KVVTTRAPPEDINVORTEX"}, {328, "STRINGID_KVVTTRAPPEDBYSANDTOMB"}};
    // A second trap neither lengthens the first nor changes its source. The source is kept because
    // refreshLinks frees the battler once that source has left, and rapidSpin names it.
    if (who.expTrapTurns.value_or(0) > 0) return false;
    who.expTrapTurns = rollTrapTurns(*st.rng);
    who.expTrapMove = use.mnum;
    who.expTrapSource = &user;
    std::string_view line = "STRINGID_KVVTWRAPPEDBY";  // also of a mod's move
    for (const auto& [move, own] : LINES)
      if (move == use.mnum) line = own;
    adapter.sayText(line, {.atk = user, .def = who});
    return true;
  }

  bool recoil(int share) {
    // Struggle hurts its user even with Rock Head.
    if (adapter.abilityOf(user) == ROCK_HEAD && use.mnum != BattleAction::STRUGGLE) return false;
    // Based on the HP really taken: 50 with a share of 4 costs 12, and 2 would cost 0 but is
    // raised to 1.
    adapter.applyHpLoss(user, std::max(1, use.now.hpDealt / share));
    use.checkUserFaint = true;
    adapter.sayText("STRINGID_KVVTHITWITHRECOIL", {.atk = user});
    return true;
  }

  // Works even on a target that has just fainted.
  bool steal() {
    // Nobody steals in the trainer tower. Elsewhere a battler that isn't on the player's side may
    // do so in link, battle tower, e-reader and secret base battles alone.
    if (st.trainerTower || (user.side != Side::Player && !st.link && !st.battleTower && !st.eReader && !st.secretBase)) return false;
    if (user.expKnockedOff || isKnockedOff(st, user)) return false;
    Gen3Battler& target = *use.target;
    const int item = target.item;
    // Tested before the user's own hands, so Sticky Hold is announced even if the user already
    // holds something and could take nothing.
    if (item && adapter.abilityOf(target) == STICKY_HOLD) return sticks(target);
    constexpr int ENIGMA_BERRY = 175;
    if (user.item || !item || item == ENIGMA_BERRY || isMail(item)) return false;
    user.item = item;
    target.item = 0;
    // Both lasting copies change along with the battlers, or the item would exist twice, or not at
    // all, after the battle.
    persistItem(user, item);
    persistItem(target, 0);
    adapter.playAnim("general", "ITEM_STEAL", &user, &target);
    adapter.sayText("STRINGID_KVVTSTOLEITEM", {.atk = user, .def = target, .lastItem = item});
    return true;
  }

  bool sticks(Gen3Battler& holder) {
    adapter.sayText("STRINGID_KVVTSXMADEYINEFFECTIVE", {.def = holder, .currentMove = use.mnum, .defAbility = STICKY_HOLD});
    return false;
  }

  bool knockOff() {
    const int item = who.item;
    if (!item) return false;
    if (ability() == STICKY_HOLD) return sticks(who);
    // There is no persistItem here, so the lasting copy keeps the item. The loss is noted on the
    // battler and in the state, and `steal` refuses a user with either note.
    who.item = 0;
    who.expKnockedOff = true;
    markKnockedOff(st, who);
    adapter.playAnim("general", "ITEM_KNOCKOFF", &user, &who);
    adapter.sayText("STRINGID_KVVTKNOCKEDOFF", {.atk = user, .def = who, .lastItem = item});
    return true;
  }

  bool rapidSpin() {
    bool freed = false;
    if (user.expTrapTurns.value_or(0) > 0) {
      // Without a recorded source the text names the current target. It has to be said before the
      // resets, since it reads the trapping move.
      const Ref<Gen3Battler> by = user.expTrapSource ? user.expTrapSource : use.target;
      adapter.sayText("STRINGID_KVVTGOTFREE",
                      {.atk = user, .def = by.get(), .buff1 = st.env->creatures.moveName(user.expTrapMove.value_or(0)).value_or("")});
      user.expTrapTurns.reset();
      user.expTrapMove.reset();
      user.expTrapSource = nullptr;
      freed = true;
    }
    if (user.expSeeded) {
      user.expSeeded = false;
      user.expSeedSource = nullptr;
      adapter.sayText("STRINGID_KVVTSHEDLEECHSEED", {.atk = user});
      freed = true;
    }
    if (BattleSide& side = adapter.ownSide(user); spikeLayers(side)) {
      setSpikes(side, 0);
      adapter.sayText("STRINGID_KVVTBLEWAWAYSPIKES", {.atk = user});
      freed = true;
    }
    return freed;
  }

  bool allUp() {
    static constexpr std::initializer_list<Stat> FIVE = {Stat::Attack, Stat::Defense, Stat::Speed, Stat::SpAtk, Stat::SpDef};
    // One animation stands for all five stats, so the single changes run without their own. Zero
    // means that all are at the limit and nothing happens.
    if (!multiStatAnim(adapter, user, FIVE, 1)) return false;
    for (Stat stat : FIVE)
      if ((*user.stages)[stat] < Stages::LIMIT) changeStat(adapter, user, stat, 1, {.user = true, .noAnim = true});
    return true;
  }

  bool bothDown() {
    // The user pays this price itself, so nothing can prevent it. A stat already at the bottom is
    // passed with `noMsg` and stays silent.
    multiStatAnim(adapter, user, std::array{Stat::Attack, Stat::Defense}, -1, true);
    for (Stat stat : {Stat::Attack, Stat::Defense})
      changeStat(adapter, user, stat, -1,
                 {.certain = true, .allowPtr = true, .user = true, .noMsg = (*user.stages)[stat] <= -Stages::LIMIT, .noAnim = true});
    return true;
  }

  bool run() {
    if (effect >= MoveSideEffect::StatUp && effect < MoveSideEffect::Uproar) {
      // Seven raising effects come first, then the lowering ones, both in the order of `Stat`. Row
      // 2 raises Speed; row 9 is 9 % 7 = 2 and lowers it.
      const int row = int(effect) - int(MoveSideEffect::StatUp);
      return changeStat(adapter, who, Stat(row % 7), row < 7 ? 1 : -1, {.certain = how.certain, .user = how.user}) == StageChange::Worked;
    }
    switch (effect) {
      case MoveSideEffect::Sleep:
      case MoveSideEffect::Poison:
      case MoveSideEffect::Burn:
      case MoveSideEffect::Freeze:
      case MoveSideEffect::Paralysis:
      case MoveSideEffect::Toxic:
        return status();
      case MoveSideEffect::Confusion:
        return confusion();
      case MoveSideEffect::Flinch:
        return flinch();
      case MoveSideEffect::TriAttack:
        // A battler with a status ends this before the draw. The chosen status goes through
        // applySideEffect again, with no options set, and so meets its own shields.
        return who.status.empty() &&
               applySideEffect(
                   use, std::array{MoveSideEffect::Burn, MoveSideEffect::Freeze, MoveSideEffect::Paralysis}[size_t(turns(2, 0))], {});
      case MoveSideEffect::Uproar:
        return uproar();
      case MoveSideEffect::PayDay:
        // A user at level 30 adds 150 coins, up to 65535 in total. The text is said for either
        // side.
        if (user.side == Side::Player) st.payDayCoins = std::min(0xFFFF, st.payDayCoins + user.dez->level * 5);
        adapter.sayText("STRINGID_COINSSCATTERED");
        return true;
      case MoveSideEffect::Wrap:
        return wrap();
      case MoveSideEffect::Recoil25:
        return recoil(4);
      case MoveSideEffect::Recoil33:
        return recoil(3);
      case MoveSideEffect::Recharge:
        // clearTurnFlags takes one off per call: the first leaves 1 and the duty to recharge, the
        // second lifts both.
        who.expRechargeTurns = 2;
        who.expMustRecharge = true;
        return true;
      case MoveSideEffect::Rage:
        user.rage = true;
        return true;
      case MoveSideEffect::StealItem:
        return steal();
      case MoveSideEffect::PreventEscape:
        use.target->expTrapped = true;
        use.target->expTrappedBy = &user;
        return true;
      case MoveSideEffect::Nightmare:
        use.target->expNightmare = true;
        return true;
      case MoveSideEffect::AllStatsUp:
        return allUp();
      case MoveSideEffect::RapidSpin:
        return rapidSpin();
      case MoveSideEffect::RemoveParalysis:
        if (use.target->status != "PAR") return false;
        adapter.clearStatus(*use.target);
        adapter.sayText("STRINGID_KVVTHEALEDPARALYSIS", {.def = *use.target});
        return true;
      case MoveSideEffect::AtkDefDown:
        return bothDown();
      case MoveSideEffect::SpAtkTwoDown:
        // At the bottom there is neither animation nor text, but the effect still counts as done.
        if (user.stages->spAtk > -Stages::LIMIT) {
          adapter.playAnim("general", "STATS_CHANGE", &user, &user, statAnimArg(Stat::SpAtk, -2));
          changeStat(adapter, user, Stat::SpAtk, -2, {.certain = true, .allowPtr = true, .user = true, .noAnim = true});
        }
        return true;
      case MoveSideEffect::Thrash:
        // A running rampage keeps its count, or using the move again would prolong it without end.
        if (who.expRampageTurns.value_or(0) > 0) return false;
        lockIn();
        who.expRampageTurns = turns(1, 2);
        return true;
      case MoveSideEffect::KnockOff:
        return knockOff();
      default:
        return false;
    }
  }
};

}  // namespace

bool applySideEffect(MoveUse& use, MoveSideEffect effect, SideEffectOptions how) {
  Gen3Battler* who = (how.user ? use.user : use.target).get();
  if (!who) return false;
  if (use.st.kivdude && effect != MoveSideEffect::Sleep && who->side == Side::Enemy) return false;
  // By the way means neither a status move's own effect, nor one on the user, nor one marked by
  // statusAbilityEffect. The two tests below compare enum values, so moving an effect across
  // TriAttack or Confusion changes what Shield Dust and Safeguard stop.
  const bool byTheWay = !how.primary && !how.user && !use.statusAbilityEffect;
  if (byTheWay && effect <= MoveSideEffect::TriAttack && use.adapter.abilityOf(*who) == SHIELD_DUST) return false;
  if (byTheWay && effect <= MoveSideEffect::Confusion && use.adapter.ownSide(*who).expSafeguardTurns.value_or(0) > 0) return false;
  // Coins and theft still work on a target without HP.
  if (Adapter::hp(who) <= 0 && effect != MoveSideEffect::PayDay && effect != MoveSideEffect::StealItem) return false;
  // A substitute also stops a status move's own effect; what falls on the user passes.
  if (!how.user && who->substituteHP.value_or(0) > 0) return false;
  return SideEffectRun{use, effect, how, *who}.run();
}

// --- held items, spikes

void persistItem(Gen3Battler& who, int item) {
  if (who.dez) who.dez->heldItem = item;
}

int spikeLayers(const BattleSide& side) {
  // Layers can stand in the side's number, under the "spikes" key or in a listed entry. The
  // largest wins, so a place that lags behind does no harm.
  int layers = std::max(side.spikes, side.hazards->get("spikes").whole());
  for (const auto& [key, entry] : *side.hazards)
    if (entry["id"] == "SPIKES") layers = std::max(layers, entry["layers"].whole(1));
  return layers;
}

void setSpikes(BattleSide& side, int layers) {
  // Builds a fresh table instead of erasing during the loop. Numbered entries are appended and so
  // close up without gaps, while named keys stay. Then all three places that spikeLayers reads are
  // written, so they agree; 0 layers leaves no entry at all.
  auto others = table();
  for (const auto& [key, entry] : *side.hazards)
    if (key != "spikes" && entry["id"] != "SPIKES") {
      if (key.isNumber())
        others->append(entry);
      else
        others->set(key, entry);
    }
  if (layers > 0) {
    others->append(table({{"id", "SPIKES"}, {"layers", layers}}));
    others->set("spikes", layers);
  }
  side.hazards = others;
  side.spikes = std::max(0, layers);
}

}  // namespace gen3
