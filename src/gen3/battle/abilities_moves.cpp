// What abilities do to a move that is being used, and to its user.
#include "gen3/battle/abilities.hpp"
#include "gen3/battle/rules.hpp"
#include "gen3/battle/types.hpp"

namespace gen3::abilities {

// --- before the move hits

static void markNoEffect(MoveUse& use) {
  use.now.noEffect = true;
  // The animation is told as well, so that picture and result agree; a use without one needs only
  // the flag above.
  if (use.anim) use.anim->missed = true;
}

bool soundproofBlocks(MoveUse& use) {
  static constexpr int SOUNDS[] = {45, 46, 47, 48, 103, 173, 253, 304, 319, 320};
  // A move that a battler uses on itself is not stopped by its own ability.
  if (!use.target || use.target == use.user || use.adapter.abilityOf(*use.target) != SOUNDPROOF) return false;
  if (std::ranges::find(SOUNDS, use.mnum) == std::end(SOUNDS)) return false;
  // Has to come before ppReduce() below, or the flag would be set too late for it.
  if (use.user->expLockedMove) use.noPP = true;
  use.attackString();
  use.ppReduce();
  use.adapter.sayText("STRINGID_KVVTSXBLOCKSY", {.def = use.target.get(), .currentMove = use.mnum, .defAbility = SOUNDPROOF});
  if (use.anim) use.anim->statusOnly = true;
  markNoEffect(use);
  return true;
}

bool absorb(MoveUse& use) {
  if (use.absorbChecked || !use.target || use.target == use.user) return false;
  // Set before the outcome is known, so the test runs once for each use. A second call returns
  // false even if the move was absorbed; `absorbed` keeps that result.
  use.absorbChecked = true;
  Adapter& adapter = use.adapter;
  Gen3Battler& target = *use.target;
  const int ability = adapter.abilityOf(target), type = use.moveType.value_or(use.move.type);
  // FLASH_FIRE also takes fire moves without power, but does not work while its owner is frozen.
  // The two abilities below need a move with power.
  const bool fire = ability == FLASH_FIRE && type == Type::FIRE && target.status != "FRZ";
  const bool drinks =
      use.move.power && ((ability == VOLT_ABSORB && type == Type::ELECTRIC) || (ability == WATER_ABSORB && type == Type::WATER));
  if (!fire && !drinks) return false;
  use.attackString();
  use.absorbed = true;
  markNoEffect(use);
  const bool full = Adapter::hp(&target) >= Adapter::maxHp(&target);
  // The first fire move switches the boost on; later ones are still absorbed, but only with a
  // message. The other two abilities heal unless HP is full.
  if (fire && !target.expFlashFire) {
    target.expFlashFire = true;
    adapter.sayText("STRINGID_KVVTRAISEDFIREPOWERWITH", {.def = target, .defAbility = ability});
  } else if (fire || full) {
    adapter.sayText(fire ? "STRINGID_KVVTSXMADEYINEFFECTIVE" : "STRINGID_KVVTSXMADEYUSELESS",
                    {.def = target, .currentMove = use.mnum, .defAbility = ability});
  } else {
    // A quarter of the maximum, but at least 1: 100 gives 25, and 3 would give 0 and is raised to
    // 1.
    adapter.heal(target, std::max(1, Adapter::maxHp(&target) / 4));
    adapter.sayText("STRINGID_KVVTRESTOREDHPUSING", {.def = target, .defAbility = ability});
  }
  return true;
}

// --- a status that an ability gives

namespace {
struct AbilityStatus {
  std::string_view status, line;
  int raw;      // the cartridge's number
  int ability;  // the ability that prevents it
  std::array<int, 2> types;
};
}  // namespace
// Must differ from every real type, since the unused cells of the table are compared with the
// victim's types as well.
static constexpr int NO_TYPE = -1;
// Sleep names no ability because more than one prevents it; inflictAbilityStatus() tests those
// itself.
static constexpr AbilityStatus ABILITY_STATUSES[] = {{"SLP", "STRINGID_KVVTMADESLEEP", 1, NO_ABILITY, {NO_TYPE, NO_TYPE}},
                                                     {"PSN", "STRINGID_KVVTPOISONEDBY", 2, IMMUNITY, {Type::POISON, Type::STEEL}},
                                                     {"TOX", "STRINGID_KVVTBADLYPOISONED", 2, IMMUNITY, {Type::POISON, Type::STEEL}},
                                                     {"BRN", "STRINGID_KVVTBURNEDBY", 3, WATER_VEIL, {Type::FIRE, NO_TYPE}},
                                                     {"PAR", "STRINGID_KVVTWASPARALYZEDBY", 5, LIMBER, {NO_TYPE, NO_TYPE}}};

static void recordEffect(MoveUse& use, std::optional<int> raw, bool byAbility) {
  if (use.nativeMoveEffect) use.nativeMoveEffect(raw, byAbility);
}

// `shared`: "synchronize" gives the status back to the battler that caused it; then a failure is explained.
static bool inflictAbilityStatus(MoveUse& use, Gen3Battler& holder, Gen3Battler& victim, const AbilityStatus& what, bool shared) {
  Adapter& adapter = use.adapter;
  // A substitute protects the victim unless the victim is the user of the move.
  if (Adapter::hp(&victim) <= 0 || (victim.substituteHP.value_or(0) > 0 && &victim != use.user)) return false;
  const int theirs = adapter.abilityOf(victim), own = adapter.abilityOf(holder);
  if (what.status == "SLP" && ((adapter.uproarActive() && theirs != SOUNDPROOF) || theirs == VITAL_SPIRIT || theirs == INSOMNIA))
    return false;
  // The ability is compared only if the row names one. Without `shared` the failure passes
  // silently.
  if (what.ability && theirs == what.ability) {
    if (!shared) return false;
    recordEffect(use, {}, false);
    adapter.sayText("STRINGID_KVVTSXPREVENTSYSZ", {.atk = use.user.get(),
                                                   .def = use.target.get(),
                                                   .atkAbility = adapter.abilityOf(*use.user),
                                                   .defAbility = adapter.abilityOf(*use.target)});
    return false;
  }
  // The types are tested after the ability, so a victim that is protected by both gets the
  // ability's message.
  if (victim.is(what.types[0]) || victim.is(what.types[1])) {
    if (shared) adapter.sayText("STRINGID_KVVTSXHADNOEFFECTONY", {.eff = victim, .scrActive = holder, .scrActiveAbility = own});
    return false;
  }
  // A refusal at this point ends it without a message, even if the status was being given back.
  if (!adapter.applyStatus(victim, what.status, &holder, {.ignoreSafeguard = true, .force = true})) return false;
  recordEffect(use, {}, false);
  adapter.statusAnim(victim);
  // Leaves a note for synchronize(), which may later give the same status back: after STATIC has
  // paralysed the user, the note is "PAR". Sleep is not noted and so is not given back.
  if (what.status != "SLP") adapter.syncEffect = what.status;
  if (what.status == "TOX")
    adapter.sayText(what.line, {.eff = victim});
  else
    adapter.sayText(what.line, {.eff = victim, .scrActive = holder, .scrActiveAbility = own});
  return true;
}

static const AbilityStatus* findAbilityStatus(std::string_view status) {
  for (const AbilityStatus& row : ABILITY_STATUSES)
    if (row.status == status) return &row;
  return nullptr;
}

bool synchronize(MoveUse& use, Gen3Battler& holder, Gen3Battler& victim) {
  if (use.adapter.syncEffect.empty() || use.adapter.abilityOf(holder) != SYNCHRONIZE) return false;
  // The note is taken out before anything else happens, so one status is answered once.
  // inflictAbilityStatus() may write a new note afterwards.
  const std::string status = std::exchange(use.adapter.syncEffect, {});
  // Bad poisoning is given back as ordinary poisoning.
  const AbilityStatus* what = findAbilityStatus(status == "TOX" ? "PSN" : status);
  if (!what) return true;
  recordEffect(use, what->raw, true);
  inflictAbilityStatus(use, holder, victim, *what, true);
  // True means that the ability acted, even if the other battler turned out to be immune.
  return true;
}

// --- when the target is hit

static bool cuteCharm(MoveUse& use) {
  Gen3Battler &user = *use.user, &target = *use.target;
  if (Adapter::hp(&target) <= 0) return false;
  // The number is drawn first, and 1 or 2 ends it; only 0 goes on to the user's ability and the
  // genders.
  if (use.adapter.roll(0, 2) % 3 || use.adapter.abilityOf(user) == OBLIVIOUS) return false;
  const std::string own = genderOf(use.st, user), theirs = genderOf(use.st, target);
  // Needs one "M" and one "F"; a user that is already infatuated keeps its present partner.
  if (own == theirs || own == "U" || theirs == "U" || user.expInfatuated) return false;
  user.expInfatuated = true;
  user.expInfatuatedBy = target.side;
  user.expInfatuatedWith = &target;
  use.adapter.playAnim("status", "INFATUATION", &user, &user);
  use.adapter.sayText("STRINGID_KVVTSXINFATUATEDY", {.atk = user, .def = target, .defAbility = CUTE_CHARM});
  return true;
}

static bool changeColor(MoveUse& use) {
  Gen3Battler& target = *use.target;
  const int type = use.moveType.value_or(use.move.type);
  // A target that already has the type, even as one of two, keeps both of its types.
  if (use.mnum == BattleAction::STRUGGLE || !use.move.power || target.is(type) || Adapter::hp(&target) <= 0) return false;
  target.type1 = type;
  target.type2.reset();
  use.adapter.sayText("STRINGID_KVVTCHANGEDTYPEWITH", {.def = target, .buff1 = typeName(*use.st.env, type), .defAbility = COLOR_CHANGE});
  return true;
}

static bool infectAttacker(MoveUse& use, std::string_view status) {
  // The status must have a row in the table, since the pointer is used without a test.
  const AbilityStatus& what = *findAbilityStatus(status);
  recordEffect(use, what.raw, true);
  inflictAbilityStatus(use, *use.target, *use.user, what, false);
  // True even if the user resisted: the effect has been recorded and the ability has had its turn.
  return true;
}

bool onDamage(MoveUse& use) {
  if (!use.target || use.target == use.user || use.now.noEffect || !use.now.targetDamaged) return false;
  Adapter& adapter = use.adapter;
  Gen3Battler &user = *use.user, &target = *use.target;
  const int ability = adapter.abilityOf(target);
  // Stands before the contact test because this ability also answers moves without contact, and
  // does not depend on the user still having HP.
  if (ability == COLOR_CHANGE) return changeColor(use);
  if (!use.move.has(MoveRow::CONTACT) || Adapter::hp(&user) <= 0) return false;
  auto oneInThree = [&] { return adapter.roll(0, 2) % 3 == 0; };
  switch (ability) {
    case ROUGH_SKIN:
      adapter.applyHpLoss(user, chipAmount(Adapter::maxHp(&user)));
      adapter.sayText("STRINGID_KVVTHURTSWITH", {.atk = user, .def = target, .defAbility = ability});
      // Comes after the loss and its message, so that the fainting is shown last.
      use.tryFaintUser();
      return true;
    case EFFECT_SPORE: {
      // One time in ten it goes on. Then 0 is drawn again until 1, 2 or 3 comes up, so sleep,
      // poison and paralysis are equally likely, each about one in thirty.
      if (adapter.roll(0, 9) % 10) return false;
      int which = 0;
      while (!which) which = adapter.roll(0, 3) % 4;
      return infectAttacker(use, std::array{"SLP", "PSN", "PAR"}[size_t(which - 1)]);
    }
    case POISON_POINT:
      return oneInThree() && infectAttacker(use, "PSN");
    case STATIC:
      return oneInThree() && infectAttacker(use, "PAR");
    case FLAME_BODY:
      return oneInThree() && infectAttacker(use, "BRN");
    case CUTE_CHARM:
      return cuteCharm(use);
    default:
      return false;
  }
}

// --- cures after a move

// The ailment that the battler has although its ability prevents it; empty: none.
static std::string_view preventedAilment(const Gen3Battler& who, int ability) {
  struct Cure {
    int ability;
    std::string_view first, second;
  };
  // Each row has two codes because IMMUNITY covers both kinds of poison; the rest repeat theirs.
  // The first is returned, so "TOX" is reported as "PSN".
  static constexpr Cure CURES[] = {{IMMUNITY, "PSN", "TOX"},     {LIMBER, "PAR", "PAR"},     {INSOMNIA, "SLP", "SLP"},
                                   {VITAL_SPIRIT, "SLP", "SLP"}, {WATER_VEIL, "BRN", "BRN"}, {VAVIZ_ARMOR, "FRZ", "FRZ"}};
  // Confusion and infatuation are kept outside of `status`, so they are tested apart from the
  // table.
  if (ability == OWN_TEMPO) return who.confusionTurns.value_or(0) > 0 ? "confusion" : "";
  if (ability == OBLIVIOUS) return who.expInfatuated ? "love" : "";
  for (const Cure& row : CURES)
    if (row.ability == ability && (who.status == row.first || who.status == row.second)) return row.first;
  return {};
}

bool immunityCure(Adapter& adapter) {
  bool any = false;
  // All battlers are handled in one call, unlike in runIntimidate() and runTrace().
  for (Gen3Battler* who : adapter.activeBattlers()) {
    const int ability = adapter.abilityOf(*who);
    const std::string_view what = preventedAilment(*who, ability);
    if (what.empty()) continue;
    if (what == "confusion") {
      who->confusionTurns.reset();
    } else if (what == "love") {
      endInfatuation(*who);
    } else {
      // A nightmare lasts only as long as the sleep, so it has to end along with it.
      if (what == "SLP") who->expNightmare = false;
      adapter.clearStatus(*who);
    }
    // Uses `what` because the battler's own status has been cleared by now; `what` points to
    // constant text and stays valid.
    adapter.sayText("STRINGID_KVVTSXCUREDYPROBLEM", {.scrActive = *who, .buff1 = statusWord(adapter, what), .scrActiveAbility = ability});
    any = true;
  }
  return any;
}

}  // namespace gen3::abilities
