// Abilities that act when a battler enters or leaves, and at the end of a turn. Those that act on moves are in abilities_moves.cpp.
#include "gen3/battle/abilities.hpp"

#include "gen3/battle/positions.hpp"
#include "gen3/battle/rules.hpp"
#include "gen3/battle/secondary.hpp"
#include "gen3/battle/types.hpp"

namespace gen3::abilities {

// --- weather, and the creature whose form follows it

static void becomeType(Gen3Battler& who, int type) {
  // Both slots are written, or the old second type would remain beside the new one.
  who.type1 = type;
  who.type2.reset();
}

namespace {
// The values are stored in the battler and passed to the animation as numbers, so their order
// matters.
enum class Form : uint8_t { Normal, Sun, Rain, Hail };
}

// None: it has no such form, or its form is already right.
static std::optional<Form> weatherForm(Adapter& adapter, Gen3Battler& who) {
  constexpr int WEATHER_SPECIES = 385;
  if (who.species != WEATHER_SPECIES || adapter.abilityOf(who) != FORECAST || Adapter::hp(&who) <= 0) return {};
  struct Look {
    int type;
    Form form;
  };
  static constexpr Look LOOKS[] = {// in the order of `Weather`
                                   {Type::NORMAL, Form::Normal},
                                   {Type::FIRE, Form::Sun},
                                   {Type::WATER, Form::Rain},
                                   {Type::NORMAL, Form::Normal},
                                   {Type::ICE, Form::Hail}};
  // The index is not checked, so each value of `Weather` needs its row in LOOKS.
  const Look& look = LOOKS[int(effectiveWeather(adapter))];
  // The present form is judged by type alone. Rows 0 and 3 are both Normal, so a change between
  // those two weathers shows nothing.
  if (who.is(look.type)) return {};
  becomeType(who, look.type);
  return look.form;
}

static bool changeForm(Adapter& adapter, Gen3Battler& who) {
  const std::optional<Form> form = weatherForm(adapter, who);
  if (!form) return false;
  constexpr int BEHIND_SUBSTITUTE = 128;
  who.expWeatherFormForm = int(*form);
  // One argument carries both facts: the rain form is 2, and behind a substitute it becomes 2 +
  // 128 = 130.
  adapter.playAnim("general", "WEATHERFORM_CHANGE", &who, &who, int(*form) + (who.substituteHP.value_or(0) > 0 ? BEHIND_SUBSTITUTE : 0));
  adapter.sayText("STRINGID_KVVTTRANSFORMED", {.scrActive = who});
  return true;
}

bool forecast(Adapter& adapter) {
  // Stops after the first battler that changes, so that each change is shown by itself; a caller
  // that wants the next one has to call again.
  for (Gen3Battler* who : adapter.activeBattlers())
    if (changeForm(adapter, *who)) return true;
  return false;
}

// --- entering

static bool bringWeather(Adapter& adapter, Gen3Battler& who, int ability) {
  struct Bringer {
    int ability;
    std::string_view weather, line, anim;
  };
  static constexpr Bringer BRINGERS[] = {
      {DRIZZLE, "RAIN", "STRINGID_KVVTMADEITRAIN", "RAIN_CONTINUES"},
      {SAND_STREAM, "SAND", "STRINGID_KVVTSXWHIPPEDUPSANDSTORM", "SANDSTORM_CONTINUES"},
      {DROUGHT, "SUN", "STRINGID_KVVTSXINTENSIFIEDSUN", "SUN_CONTINUES"},
  };
  for (const Bringer& row : BRINGERS) {
    if (row.ability != ability) continue;
    // The same weather without an end is already there, so the ability stays silent. If that
    // weather still has turns to run, it is replaced by one that does not end.
    if (weatherKind(adapter.st.weather) == weatherKind(row.weather) && adapter.st.weatherTurns <= 0) return false;
    adapter.setWeather(row.weather, 0);  // 0 turns: it does not end by itself
    adapter.sayText(row.line, {.scrActive = who, .scrActiveAbility = ability});
    adapter.playAnim("general", std::string(row.anim));
    // Each call changes one battler at most; the second reaches another one whose form is now
    // wrong.
    if (forecast(adapter)) forecast(adapter);
    return true;
  }
  return false;
}

bool switchIn(Adapter& adapter, Gen3Battler& who) {
  if (Adapter::isFainted(&who)) return false;
  const int ability = adapter.abilityOf(who);
  const bool nobodyKnowsIt = adapter.st.ghostBattle && !adapter.st.ghostUnveiled;
  switch (ability) {
    case INTIMIDATE:
      // Only a mark is set here, and runIntimidate() acts on it later. `expIntimidated` stays set
      // after that, so another call does not mark the battler again. While a ghost is not unveiled
      // nothing is marked, and a later call can still do it.
      if (!nobodyKnowsIt && !who.expIntimidated) who.expIntimidatePending = who.expIntimidated = true;
      return false;
    case TRACE:
      if (!nobodyKnowsIt && !who.expTraced) who.expTracePending = who.expTraced = true;
      return false;
    case FORECAST:
      return changeForm(adapter, who);
    case CLOUD_NINE:
    case AIR_LOCK:
      // The entering battler may change which weather is in effect, so the forms of all active
      // battlers are looked at again.
      return forecast(adapter);
    default:
      return bringWeather(adapter, who, ability);
  }
}

static std::string nameOf(const Adapter& adapter, int ability) { return adapter.st.env->creatures.abilityName(ability).value_or(""); }

static void intimidate(Adapter& adapter, Gen3Battler& who, Gen3Battler& foe) {
  // A substitute stops the ability without a message, and it is tested before the abilities and
  // the mist that do explain themselves.
  if (Adapter::isFainted(&foe) || foe.substituteHP.value_or(0) > 0) return;
  const int theirs = adapter.abilityOf(foe);
  if (theirs == CLEAR_BODY || theirs == HYPER_CUTTER || theirs == WHITE_SMOKE) {
    adapter.sayText("STRINGID_PREVENTEDFROMWORKING",
                    {.def = foe, .scrActive = who, .buff1 = nameOf(adapter, INTIMIDATE), .defAbility = theirs});
  } else if (adapter.ownSide(foe).expMistTurns.value_or(0) > 0) {
    if (!foe.statLoweredMsg) adapter.sayText("STRINGID_KVVTPROTECTEDBYMIST", {.scrActive = foe});
    // The flag keeps the mist message from being repeated for the same battler while it is set.
    foe.statLoweredMsg = true;
  } else if (foe.stages->attack > -Stages::LIMIT) {
    // Reached only above the lowest stage; a foe that is already there gets neither animation nor
    // message.
    --foe.stages->attack;
    adapter.playAnim("general", "STATS_CHANGE", &foe, &foe, statAnimArg(Stat::Attack, -1));
    adapter.sayText("STRINGID_KVVTCUTSATTACKWITH", {.def = foe, .scrActive = who, .scrActiveAbility = INTIMIDATE});
  }
}

bool runIntimidate(Adapter& adapter) {
  for (Gen3Battler* who : adapter.activeBattlers()) {
    if (!who->expIntimidatePending || adapter.abilityOf(*who) != INTIMIDATE) continue;
    // The mark is cleared before the foes are affected, and the function returns after one
    // battler. A caller that loops until false therefore handles each mark once and comes to an
    // end.
    who->expIntimidatePending = false;
    if (adapter.st.isDouble) {
      for (Gen3Battler* foe : adapter.foesOf(*who)) intimidate(adapter, *who, *foe);
    } else if (Gen3Battler* foe = adapter.foeOf(*who)) {
      intimidate(adapter, *who, *foe);
    }
    return true;
  }
  return false;
}

static Gen3Battler* traceTarget(Adapter& adapter, const Gen3Battler& who) {
  // A foe can be traced only if it has an ability and is still standing; otherwise it counts as no
  // target.
  auto ifTraceable = [&](Gen3Battler* foe) { return foe && adapter.abilityOf(*foe) && Adapter::hp(foe) > 0 ? foe : nullptr; };
  if (!adapter.st.isDouble) return ifTraceable(adapter.foeOf(who));
  // Positions of one side are two apart: a battler with id 2 looks at positions 1 and 3, one with
  // id 1 at 0 and 2.
  const int first = who.id % 2 ? 0 : 1;
  Gen3Battler *left = ifTraceable(adapter.st.at(first)), *right = ifTraceable(adapter.st.at(first + 2));
  // The random number is drawn only if there is a real choice; with a single candidate the random
  // sequence stays untouched.
  if (left && right) return adapter.roll(0, 1) ? right : left;
  return left ? left : right;
}

bool runTrace(Adapter& adapter) {
  for (Gen3Battler* who : adapter.activeBattlers()) {
    if (!who->expTracePending || adapter.abilityOf(*who) != TRACE) continue;
    Gen3Battler* foe = traceTarget(adapter, *who);
    if (!foe) continue;  // it stays pending
    who->expTracePending = false;
    // The ability is noted as a number at this moment, and the message below takes its name from
    // that note.
    who->expTracedAbility = adapter.abilityOf(*foe);
    adapter.sayText("STRINGID_KVVTTRACED", {.scrActive = *who,
                                            .buff1 = prefixedName(adapter.st, foe->side, displayName(adapter.st, foe)),
                                            .buff2 = nameOf(adapter, *who->expTracedAbility)});
    return true;
  }
  return false;
}

// --- leaving

bool switchOut(Adapter& adapter, Gen3Battler& who) {
  if (adapter.abilityOf(who) != NATURAL_CURE || who.status.empty()) return false;
  adapter.clearStatus(who);
  return true;
}

std::optional<Blocker> escapeBlocker(const Adapter& adapter, const Gen3Battler& who) {
  // Flying and floating battlers escape ARENA_TRAP alone, and MAGNET_PULL holds only steel ones;
  // SHADOW_TAG asks for neither.
  const bool flies = adapter.abilityOf(who) == LEVITATE || who.is(Type::FLYING), steel = who.is(Type::STEEL);
  auto holds = [&](const Gen3Battler& other, int ability) { return !Adapter::isFainted(&other) && adapter.abilityOf(other) == ability; };
  auto foes = adapter.foesOf(who);
  if (!adapter.st.isDouble) {
    // In a single battle there may be no foe at all; the list is then empty and nothing blocks the
    // escape.
    Gen3Battler* foe = adapter.foeOf(who);
    foes = foe ? std::vector{foe} : std::vector<Gen3Battler*>();
  }
  // The first match is returned. If a foe could hold the battler in both ways, SHADOW_TAG is the
  // one that is named.
  for (Gen3Battler* foe : foes) {
    if (holds(*foe, SHADOW_TAG)) return Blocker{foe, SHADOW_TAG};
    if (!flies && holds(*foe, ARENA_TRAP)) return Blocker{foe, ARENA_TRAP};
  }
  if (steel)  // in double battles the partner's ability holds it, too
    for (Gen3Battler* other : adapter.st.isDouble ? adapter.activeBattlers() : foes)
      if (other != &who && holds(*other, MAGNET_PULL)) return Blocker{other, MAGNET_PULL};
  return {};
}

// --- the end of a turn

bool endTurn(Adapter& adapter, Gen3Battler& who) {
  if (Adapter::hp(&who) <= 0) return false;
  const int ability = adapter.abilityOf(who);
  switch (ability) {
    case RAIN_DISH:
      if (effectiveWeather(adapter) != Weather::Rain || Adapter::hp(&who) >= Adapter::maxHp(&who)) return false;
      adapter.sayText("STRINGID_KVVTSXRESTOREDHPALITTLE2", {.atk = who, .atkAbility = ability});
      adapter.heal(who, chipAmount(Adapter::maxHp(&who)));
      return true;
    case SHED_SKIN: {
      // A healthy battler uses up no random number. Of the results 0, 1 and 2 only 0 goes on to
      // the cure, which makes it one in three.
      if (who.status.empty() || adapter.roll(0, 2) % 3) return false;
      // The word is fetched before the status is cleared, because the message that needs it comes
      // afterwards.
      const std::string word = statusWord(adapter, who.status);
      adapter.clearStatus(who);
      if (BattleProfile::rulesOf(adapter.st).shedSkinClearsNightmare) who.expNightmare = false;
      adapter.sayText("STRINGID_KVVTSXCUREDYPROBLEM", {.scrActive = who, .buff1 = word, .scrActiveAbility = ability});
      return true;
    }
    case SPEED_BOOST:
      if (who.stages->speed >= Stages::LIMIT || who.isFirstTurn == 2) return false;
      ++who.stages->speed;
      adapter.playAnim("general", "STATS_CHANGE", &who, &who, statAnimArg(Stat::Speed, 1));
      adapter.sayText("STRINGID_KVVTRAISEDSPEED", {.scrActive = who, .scrActiveAbility = ability});
      return true;
    case TRUANT:
      // The counter flips at the end of each turn: unset or 0 becomes 1, and then 0 again.
      // truantLoafs() reads it, so the battler loafs every other time. False is returned because
      // nothing is shown here.
      who.expTruantCounter = who.expTruantCounter.value_or(0) ? 0 : 1;
      return false;
    default:
      return false;
  }
}

bool truantLoafs(Adapter& adapter, Gen3Battler& who) { return adapter.abilityOf(who) == TRUANT && who.expTruantCounter.value_or(0); }

// --- also for other files

std::string genderOf(const Gen3BattleState& st, const Gen3Battler& who) {
  if (!who.dez) return "U";
  std::string own = who.dez->gender.value_or("");
  // A gender that is given outright wins; any other text, also an empty one, leads to the
  // calculation from species and personality.
  if (own == "M" || own == "F" || own == "U") return own;
  // A battler without a species number of its own falls back on that of its creature.
  return std::string(st.env->creatures.gender(who.species ? who.species : who.dez->species, who.dez->personality));
}

std::string statusWord(const Adapter& adapter, std::string_view status) {
  // Both kinds of poison share one word. A status that is not listed gives an empty string.
  static constexpr std::pair<std::string_view, std::string_view> WORDS[] = {
      {"PSN", "gText_Poison"}, {"TOX", "gText_Poison"}, {"SLP", "gText_Sleep"},           {"PAR", "gText_Paralysis"},
      {"BRN", "gText_Burn"},   {"FRZ", "gText_Ice"},    {"confusion", "gText_Confusion"}, {"love", "gText_Love"}};
  for (const auto& [code, word] : WORDS)
    if (code == status) return adapter.st.env->texts.get(word, adapter.st, {});
  return {};
}

void endInfatuation(Gen3Battler& who) {
  // cuteCharm() sets these three together, and they must go together, or a pointer to the other
  // battler would outlast the infatuation.
  who.expInfatuated = false;
  who.expInfatuatedBy.reset();
  who.expInfatuatedWith = nullptr;
}

}  // namespace gen3::abilities
