// What the older pair's television later tells about a battle. The record is a table, since it is read by name long after the battle.
#include "creatures/text_ir.hpp"
#include "gen3/battle/adapter.hpp"
#include "gen3/battle/dunlow_policies.hpp"
#include "gen3/battle/kinds.hpp"

namespace gen3::dunlow {

// Ten glyphs make the longest name; its end byte then takes an eleventh place.
static constexpr int GLYPHS = 10, KINDS_OF_BALLS = 11;

// Fills places 1 to `count` with zeros, in the table that is already there if there is one. Places
// beyond `count` keep what they held.
static Ref<Table> zeros(const Table& from, const char* name, int count) {
  const Value before = from.get(name);
  Ref<Table> numbers = before.isTable() ? Ref<Table>(before.table()) : base::list();
  for (int i = 1; i <= count; ++i) numbers->set(i, 0);
  return numbers;
}

// Starts the record for a new battle. A previous table is used again, so entries not named here
// survive, while the listed numbers, flags and names go back to 0, false and empty.
Ref<Table> TvRecord::reset(const Ref<Table>& previous) const {
  static constexpr const char* NUMBERS[] = {"battleTurnCounter",    "playerFaintCounter", "opponentFaintCounter", "totalDezSwitchCounter",
                                            "numHealingItemsUsed",  "reviveCount",        "lastOpponentSpecies",  "lastUsedMovePlayer",
                                            "lastUsedMoveOpponent", "playerDez1Species",  "opponentSpecies",      "caughtDezSpecies"};
  Ref<Table> results = previous ? previous : table();
  for (const char* name : NUMBERS) results->set(name, 0);
  for (const char* name : {"playerDezWasDamaged", "usedMasterBall", "_dunlowFinishSnapshot"}) results->set(name, false);
  for (const char* name : {"playerDez1Name", "opponentName", "caughtDezNick"}) results->set(name, {});
  for (const char* name : {"playerDez1NameBytes", "opponentNameBytes", "caughtDezNickBytes"})
    results->set(name, zeros(*results, name, GLYPHS));
  results->set("catchAttempts", zeros(*results, "catchAttempts", KINDS_OF_BALLS));
  // recordOf looks for this mark; a table without it is ignored by every hook below.
  results->set("_dunlowInitialized", true);
  return results;
}

static Table* recordOf(const Gen3BattleState& st) {
  return st.battleResults && st.battleResults->get("_dunlowInitialized").truthy() ? st.battleResults.get() : nullptr;
}
// The species held with the battle moves goes before the battler's own, if there is one.
static int shownSpecies(const Gen3Battler& who) { return who.battleMoves ? who.battleMoves->species.value_or(who.species) : who.species; }
// Stops at 255 instead of wrapping: 254 becomes 255, and 255 stays.
static bool count(Table& results, const char* name) { return results.set(name, std::min(255, results.get(name).whole() + 1)); }

bool TvRecord::moveDispatch(Gen3BattleState& st, const MoveUse& use, bool initiallyAbsent) const {
  Table* results = recordOf(st);
  // A move called by another move, or a pursuit of a battler that switches out, leaves the last
  // used move as it was.
  if (!results || use.opts.called || use.opts.pursuitSwitch || initiallyAbsent) return false;
  return results->set(use.user->side == Side::Player ? "lastUsedMovePlayer" : "lastUsedMoveOpponent", use.mnum);
}

// One hit with damage above 0 on the player's side is enough; the flag then stays true until the
// next reset.
bool TvRecord::healthbar(Gen3BattleState& st, const Gen3Battler& who, int damage) const {
  Table* results = recordOf(st);
  return results && who.side == Side::Player && damage > 0 && results->set("playerDezWasDamaged", true);
}

bool TvRecord::tryFaint(Gen3BattleState& st, const Gen3Battler& who) const {
  Table* results = recordOf(st);
  // Counts only a battler that is still present and has exactly 0 HP.
  if (!results || !st.isPresent(who.id) || Adapter::hp(&who) != 0) return false;
  if (who.side == Side::Player) return count(*results, "playerFaintCounter");
  return results->set("lastOpponentSpecies", shownSpecies(who)) && count(*results, "opponentFaintCounter");
}

bool TvRecord::hpItem(Gen3BattleState& st, const Value& use) const {
  // Battler ids run from 0 to 3, so 4 stands for no battler; a missing id is read as 4 too.
  constexpr int NOBODY = 4;
  Table* results = recordOf(st);
  const int before = use["hpBefore"].whole();
  const bool heals = use["hpEffect"].truthy() && !use["revive"].truthy() && use["inBattle"].truthy() && !use["effectMode"].whole() &&
                     use["committed"].truthy();
  // The HP before must be neither 0 nor the maximum. With 20 of 50 HP, an item used by side 0 on
  // battler 0 counts; with 50 of 50, or on a creature that isn't battling, it doesn't.
  return results && heals && before && before != use["maxHP"].whole() && use["battleId"].whole(NOBODY) != NOBODY &&
         !use["usingSide"].whole() && count(*results, "numHealingItemsUsed");
}

// --- names, as the cartridge writes them

static void recordName(Table& results, const char* species, const char* bytes, const char* name, const Creature& dez, int number,
                       const Kivvet& creatures) {
  const std::string called = creatures.displayDezName(dez);
  // The end byte is appended here, so the loop below meets one before it can run past the string.
  const std::string written = creatures::TextIr::encodeName(called, GLYPHS) + char(creatures::TextIr::END);
  Table* into = results.get(bytes).table();
  // A name of five glyphs writes places 1 to 6, the sixth being the end byte. If the entry is no
  // table, only the species and the readable name are recorded.
  for (int i = 0; into && i <= GLYPHS; ++i) {
    into->set(i + 1, uint8_t(written[size_t(i)]));
    if (uint8_t(written[size_t(i)]) == creatures::TextIr::END) break;  // the bytes behind it are not cleared
  }
  // The number comes from the caller, since the species shown in battle can differ from that of
  // the creature.
  results.set(species, number);
  results.set(name, called);
}

bool TvRecord::giveCaughtDez(Gen3BattleState& st, const Creature& dez) const {
  Table* results = recordOf(st);
  if (results) recordName(*results, "caughtDezSpecies", "caughtDezNickBytes", "caughtDezNick", dez, dez.species, st.env->creatures);
  return results;
}

// --- once, at the end

static bool isReportable(const Gen3BattleState& st) {
  // One of these kinds is enough to keep the names out of the record, and so is the tutorial on
  // catching.
  for (const char* kind : {"link", "firstBattle", "safari", "battleTower", "eReader"})
    if (hasKind(st, kind)) return false;
  return st.kinds->get("tutorial") != "catchTutorial";
}

bool TvRecord::captureFinishState(Gen3BattleState& st, std::string_view) const {
  Table* results = recordOf(st);
  // Works once for each reset. A battle that isn't reportable sets the flag too, without names.
  if (!results || results->get("_dunlowFinishSnapshot").truthy()) return false;
  if (isReportable(st)) {
    const int last = st.isDouble ? 2 : 0;
    // All positions are tested before anything is written, so a call that gives up leaves neither
    // half a record nor the flag.
    for (int position = 0; position <= last; position += 2)
      if (!st.at(position) || !st.at(position)->dez) return false;  // a later call may succeed
    for (int position = 0; position <= last; position += 2) {
      const Gen3Battler& who = *st.at(position);
      // The choice goes by whether the first species is still 0, not by side: in a double battle
      // position 0 fills the "playerDez1" entries, and position 2 then finds them taken and fills
      // the "opponent" entries.
      if (!results->get("playerDez1Species").whole())
        recordName(*results, "playerDez1Species", "playerDez1NameBytes", "playerDez1Name", *who.dez, shownSpecies(who), st.env->creatures);
      else
        recordName(*results, "opponentSpecies", "opponentNameBytes", "opponentName", *who.dez, shownSpecies(who), st.env->creatures);
    }
  }
  return results->set("_dunlowFinishSnapshot", true);
}

}  // namespace gen3::dunlow
