/*
 * Gathers the kinds of a battle in one table of names and answers questions about rules from it.
 * setBattleKinds merges the state's flags with the facts given at the start and stores the table
 * in st.kinds. hasKind, noCrit and controllerOf read that table, so they need it to be filled
 * first, while noExp uses the plain flags.
 */
#include "gen3/battle/kinds.hpp"

#include "gen3/battle/policies.hpp"

namespace gen3 {

// Kinds without a flag in the list below. They are known only from the facts.
static constexpr std::string_view KINDS_FROM_FACTS[] = {
    "twoOpponents", "partner",  "recordedLink", "frontier", "trainerHill", "seaLandTitan", "golemTrio", "landTitan",
    "seaTitan",     "skyTitan", "dome",         "palace",   "arena",       "factory",      "pike",      "pyramid"};

Result<> setBattleKinds(Gen3BattleState& st, const Value& facts) {
  const std::pair<std::string_view, bool> own[] = {{"wild", st.wild},
                                                   {"double", st.isDouble},
                                                   {"link", st.link},
                                                   {"multi", st.multi},
                                                   {"safari", st.safari},
                                                   {"roamer", st.roamer},
                                                   {"legendary", st.legendary},
                                                   {"wildScripted", st.wildScripted},
                                                   {"trainerTower", st.trainerTower},
                                                   {"eReader", st.eReader},
                                                   {"battleTower", st.battleTower},
                                                   {"secretBase", st.secretBase},
                                                   {"kivdude", st.kivdude},
                                                   {"ghostBattle", st.ghostBattle},
                                                   {"oldManTutorial", st.oldManTutorial},
                                                   {"unionRoom", st.unionRoom},
                                                   {"spectate", st.spectate}};
  auto kinds = table();
  // Only kinds that hold get a key, so a missing key means no.
  for (const auto& [name, on] : own)
    if (on) kinds->set(name, true);
  for (std::string_view name : KINDS_FROM_FACTS)
    if (facts[name].truthy()) kinds->set(name, true);
  if (!st.wild) kinds->set("trainer", true);

  // Each edition has one kind of first battle and one kind of tutorial; the facts may not ask for another.
  const BattleRules& rules = BattleProfile::rulesOf(st);
  // Settles a kind whose value is a name instead of true. With flagWins, a set flag overrides
  // whatever the facts ask for; otherwise the flag counts only if they ask for nothing. A request
  // for a kind that the edition lacks is an error.
  auto variant = [&](std::string_view kind, std::string_view asked, bool flag, bool flagWins, std::string_view itsOwn) -> Result<> {
    const Value wanted = facts[asked];
    if (flag && (flagWins || wanted.isNone())) {
      kinds->set(kind, itsOwn);
      return Result<>();
    }
    if (wanted.isNone()) return {};
    if (wanted == itsOwn) {
      kinds->set(kind, itsOwn);
      return Result<>();
    }
    return fail("battle kinds: " + std::string(st.env->profile.gameId) + " has no " + (flagWins ? "first battle" : "tutorial") + " kind " +
                std::string(wanted.text("?")));
  };
  if (auto done = variant("firstBattle", "firstBattleKind", st.firstBattle, true, rules.firstBattle); !done) return done;
  if (auto done = variant("tutorial", "tutorialKind", st.oldManTutorial, false, rules.tutorial); !done) return done;
  // Stored only after both variants have passed, so a failure leaves st.kinds untouched.
  st.kinds = kinds;
  return {};
}

bool hasKind(const Gen3BattleState& st, std::string_view kind) { return st.kinds->get(kind).truthy(); }

bool noCrit(const Gen3BattleState& st) {
  const BattleRules& rules = BattleProfile::rulesOf(st);
  // The tutorial is compared by name, because only the catching tutorial rules out critical hits.
  return (rules.noCritInFirstBattle && hasKind(st, "firstBattle")) ||
         (rules.noCritInTutorial && st.kinds->get("tutorial") == "catchTutorial");
}

bool noExp(const Gen3BattleState& st) { return st.link || st.trainerTower || st.eReader; }

Controller controllerOf(const Gen3BattleState& st, int position) {
  // Odd positions are the opponents, even ones the player's side.
  if (position % 2) return st.link ? Controller::Link : Controller::Ai;
  // The order of the checks matters: in a linked multi battle with linkOwn 0, position 2 belongs
  // to the other player, before a computer partner is considered.
  if (st.multi && st.linkOwn && position != *st.linkOwn) return Controller::Link;
  if (position == 2 && hasKind(st, "partner")) return Controller::AiPartner;
  if (st.kinds->get("tutorial") == "catchTutorial") return Controller::Tutorial;
  if (st.kivdude) return Controller::Kivdude;
  return st.oldManTutorial ? Controller::Tutorial : Controller::Player;
}

}  // namespace gen3
