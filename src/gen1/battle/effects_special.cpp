// Status moves with rules of their own: screens, copied moves and forms, the substitute.
#include "gen1/battle/battle_fx.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/battle/timing.hpp"

namespace gen1 {
namespace {

// The pointer to member picks the flag, so one function serves all four effects registered with
// it. `exchange` sets the flag and reads its old value in one step; a repeated use finds it true
// and fails with nothing changed.
auto protection(std::optional<bool> Gen1Battler::*flag, const char* label, const char* text) {
  return [=](EffectContext& c) {
    if (std::exchange((*c.user).*flag, true).value_or(false)) return Messages::failure(butItFailed(*c.battle));
    return Messages(c.battle->romText(label, text, c.name(*c.user)));
  };
}

// Stages and passing conditions go for both battlers, but the ailment is cured only for the
// target: the user keeps its own.
Messages haze(EffectContext& c) {
  for (Gen1Battler* who : {c.user.get(), c.target.get()}) {
    who->stages = table();
    // Two loops, because a braced list of member pointers needs a single type, and counters and
    // flags differ in theirs.
    for (auto field : {&Gen1Battler::confusedTurns, &Gen1Battler::toxicCounter, &Gen1Battler::disabledSlot, &Gen1Battler::disabledTurns})
      (who->*field).reset();
    for (auto field : {&Gen1Battler::leechSeeded, &Gen1Battler::reflect, &Gen1Battler::lightScreen, &Gen1Battler::mist,
                       &Gen1Battler::focusEnergy, &Gen1Battler::xAccuracy})
      (who->*field).reset();
    // Stays set until `MoveEffects::changeStage` next changes one of this battler's stages.
    who->hazeStatReset = true;
    if (who->statusPenaltyStacks.isTable()) who->statusPenaltyStacks.table()->clear();
    who->badgeExtraBoosts = {};
  }
  Creature& other = *c.target->dez;
  // Has to be read before the status is reset below.
  if (other.status == "SLP" || other.status == "FRZ") c.target->skipMove = true;  // it wakes too late for this turn
  other.status.reset();
  return c.battle->romText("_StatusChangesEliminatedText", "All status changes\nare gone!");
}

Messages substitute(EffectContext& c) {
  BattleState& b = *c.battle;
  Gen1Battler& user = *c.user;
  b.waitBeforeMoveAnim(Timing::SUBSTITUTE_ENTRY);
  if (user.substituteHP) return Messages::failure(b.romText("_HasSubstituteText", "%s\nhas a SUBSTITUTE!", c.name(user)));
  // A quarter of the maximum, rounded down: with 103 HP the user pays 25 and the substitute gets
  // 26.
  int cost = user.maxHP() / 4;
  // With exactly the cost left, the move works only while the rule is on, and the user then stands
  // at 0 HP.
  if (user.dez->hp < cost || (user.dez->hp == cost && !b.ruleset.onUnlessFalse("substituteZeroHpBug")))
    return Messages::failure(b.romText("_TooWeakSubstituteText", "Too weak to make\na SUBSTITUTE!"));
  user.dez->hp -= cost;
  user.substituteHP = cost + 1;
  user.substitutePending = true;
  if (!animationsOn(b)) cancelMoveAnim(b);
  // The flag lasts until the queue reaches this row. The lambda copies the handle to the user,
  // because `c` need not exist any more by then.
  b.actNext([who = c.user] { who->substitutePending.reset(); });
  return b.romText("_SubstituteText", "It created a\nSUBSTITUTE!");
}

// Copies up to two types, counted from 1, and stops at the first gap. The list is new, so the two
// battlers never share one.
Value firstTypes(const Gen1Battler& battler) {
  auto types = list();
  for (int i = 1; i <= 2 && battler.curTypes[i].isText(); ++i) types->append(battler.curTypes[i]);
  return types;
}

Messages conversion(EffectContext& c) {
  if (c.target->invulnerable.value_or(false)) return Messages::failure(butItFailed(*c.battle));
  c.user->curTypes = firstTypes(*c.target);
  return c.battle->romText("_ConvertedTypeText", "Converted type to\n%s's!", c.name(*c.target));
}

Messages transform(EffectContext& c) {
  BattleState& b = *c.battle;
  Gen1Battler &user = *c.user, &target = *c.target;
  if (!animationsOn(b)) cancelMoveAnim(b);
  BattlePicture picture = copiedSprite(b, target.dez->species, user.isPlayer);
  // The rules change at once, the picture only when its row is played. `picture` and the user are
  // captured by value for that reason; `b` is a reference and must outlive the queue.
  if (!picture.path.empty())
    b.actNext([&b, who = c.user, picture] {
      who->sprite = picture;
      b.fx->picFxFor(who).minimized = false;
    });
  // A new object, since sharing the target's would let later changes to one battler reach the
  // other. The maximum HP stays the user's own.
  auto stats = make<Stats>();
  stats->hp = user.maxHP();
  stats->attack = target.curStats->attack;
  stats->defense = target.curStats->defense;
  stats->speed = target.curStats->speed;
  stats->special = target.curStats->special;
  user.curStats = stats;
  user.curTypes = firstTypes(target);
  // If the target already carries a replaced value, that one is passed on; otherwise the base
  // speed of its own species counts.
  user.critBaseSpeed = target.critBaseSpeed ? target.critBaseSpeed : std::optional(target.def["baseStats"]["speed"].whole());
  // A deep copy for the same reason: from now on the stages of the two move apart.
  user.stages = Ref<Table>(deepCopy(target.stages).table());
  user.curMoves = list();
  // Runs until the target has no further move. Each copy starts with 5 PP, whatever the target has
  // left.
  for (int i = 1; const MoveSlot* move = target.move(i); ++i) {
    auto copy = make<MoveSlot>();
    copy->id = move->id;
    copy->pp = 5;
    copy->mimic = true;
    user.curMoves->append(copy);
  }
  return b.romText("_TransformedText", "%s\ntransformed into\n%s!", c.name(user), target.name);
}

Messages disable(EffectContext& c) {
  BattleState& b = *c.battle;
  std::vector<int> slots;
  // Collects the slots, counted from 1, whose move still has PP.
  for (int i = 1; const MoveSlot* move = c.target->move(i); ++i)
    if (move->pp > 0) slots.push_back(i);
  // Tested before any draw: with no slots the range below would be empty.
  if (c.target->disabledSlot || slots.empty()) return Messages::failure(butItFailed(b));
  // With slots {1, 3} a draw of 2 reads index 1 and disables slot 3.
  int slot = slots[size_t(c.rng(1, int(slots.size()))) - 1];
  c.target->disabledSlot = slot;
  c.target->disabledTurns = c.rng(1, 8);
  const std::string& id = c.target->move(slot)->id;
  Value name = b.moveData(id)["name"];
  Value slotsByName = table({{"TARGET", c.name(*c.target)}, {"RAM:wNameBuffer", name.text(id)}});
  return b.romText("_MoveWasDisabledText", "The move was\ndisabled!", slotsByName);
}

}  // namespace

void addSpecialEffects(std::map<std::string_view, Effect>& records) {
  auto primary = [&](std::string_view id, std::function<Messages(EffectContext&)> run) {
    records[id] = {.kind = Effect::Kind::Primary, .run = std::move(run)};
  };
  primary("LIGHT_SCREEN_EFFECT",
          protection(&Gen1Battler::lightScreen, "_LightScreenProtectedText", "%s's\nprotected against\nspecial attacks!"));
  primary("REFLECT_EFFECT", protection(&Gen1Battler::reflect, "_ReflectGainedArmorText", "%s\ngained armor!"));
  primary("MIST_EFFECT", protection(&Gen1Battler::mist, "_ShroudedInMistText", "%s's\nshrouded in mist!"));
  primary("FOCUS_ENERGY_EFFECT", protection(&Gen1Battler::focusEnergy, "_GettingPumpedText", "%s's\ngetting pumped!"));
  primary("HAZE_EFFECT", haze);
  primary("SUBSTITUTE_EFFECT", substitute);
  primary("CONVERSION_EFFECT", conversion);
  primary("TRANSFORM_EFFECT", transform);
  primary("DISABLE_EFFECT", disable);
  // `primary` writes the whole record without these two fields, so they must be set after it.
  records["DISABLE_EFFECT"].accuracyChecked = true;
  records["DISABLE_EFFECT"].missText = "butItFailed";
  primary("SPLASH_EFFECT", [](EffectContext& c) { return Messages(c.battle->romText("_NoEffectText", "No effect!")); });
}

}  // namespace gen1
