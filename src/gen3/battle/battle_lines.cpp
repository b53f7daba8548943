/*
 * Chooses the ids of battle messages and fills in their names and numbers, leaving the wording to
 * the battle's texts through `lineOf`. Most functions only read the state and return a line, so
 * the caller decides when it is shown. The exceptions are `unveilGhost`, `stampSwitchIn` and the
 * switching functions at the end. `stampSwitchIn` has to run when battlers come in, since
 * `returnText` later measures the foe's loss against its note. A switch is made silently by
 * `exchange`, and `entryEvents` then gathers what the arrival sets off, to be played back
 * afterwards.
 */
#include "gen3/battle/battle_lines.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/residual_handlers.hpp"
#include "gen3/creatures/trainers.hpp"

namespace gen3 {

// --- the opening

std::string introText(const Gen3BattleState& st) { return lineOf(st, "STRINGID_INTROMSG"); }

std::string sendOutText(const Gen3BattleState& st, Side side) {
  // The second place of a side is 2 for the player and 3 for the foe. A double battle with only
  // one creature left to send uses the line for one.
  const bool both = st.isDouble && st.isPresent(side == Side::Player ? 2 : 3);
  return lineOf(st, "STRINGID_INTROSENDOUT", {.isDouble = both, .side = side});
}

void unveilGhost(Gen3BattleState& st) {
  Gen3Battler* ghost = st.at(1);
  // The nickname is dropped only while it is still the ghost's label, so a real nickname survives
  // and a second call does no harm.
  if (ghost && ghost->dez && ghost->dez->nickname == lineOf(st, "gText_Ghost")) ghost->dez->nickname.reset();
}

// Two trainers at once and linked players have the cartridge's common lines, a single trainer has lines of his own.
Challenge challengeOf(const Game& game, const Gen3BattleState& st) {
  const bool known = !st.link && st.trainerId && game.trainers;
  const auto own = known ? game.trainers->introStrings(*st.trainerId, displayName(st, st.at(1)), st.rivalName) : std::nullopt;
  // The two lines are chosen apart. A second trainer makes the challenge a common one, while the
  // trainer's own send-out line gives way only when two foes stand on the field, as it is made
  // with the name at position 1 alone.
  return {own && !st.trainerB ? own->wants : introText(st),
          own && !(st.isDouble && st.isPresent(3)) ? own->sentOut : sendOutText(st, Side::Enemy)};
}

std::vector<std::string> openingLines(const Game& game, Gen3BattleState& st) {
  std::vector<std::string> lines;
  if (st.wild) {
    const bool unveiled = st.ghostBattle && st.ghostUnveiled;
    // Has to come before the lines are built, because they take the names from the state as it is
    // at that moment.
    if (unveiled) unveilGhost(st);
    lines.push_back(introText(st));
    if (unveiled)
      for (const char* line : {"STRINGID_SCOPEUNVEILED", "STRINGID_GHOSTIDENTIFIED"}) lines.push_back(lineOf(st, line));
  } else {
    const Challenge challenge = challengeOf(game, st);
    lines = {challenge.wants, challenge.sentOut};
  }
  // In these two kinds of battle the player sends out no creature of his own.
  if (!st.safari && !st.oldManTutorial) lines.push_back(sendOutText(st, Side::Player));
  return lines;
}

// --- switches

// How much HP the foe has lost since a battler last came in, from 0 to 3. The cartridge keeps only a byte of the earlier HP.
static int withdrawScale(const Gen3BattleState& st, const Gen3Battler& who) {
  const Gen3Battler* foe = st.at(who.side == Side::Player ? 1 : 0);
  // 0 means no remark about the loss. It is also the answer in double battles and when no HP has
  // been noted.
  if (st.isDouble || !foe || !st.hpOnSwitchout[size_t(foe->side)]) return 0;
  // Only the earlier HP is cut to a byte: a noted 300 becomes 44, so a foe now at 120 seems to
  // have lost nothing and gives 0.
  const int before = *st.hpOnSwitchout[size_t(foe->side)] & 0xFF, now = Adapter::hp(foe);
  // Also catches a stored byte of 0, by which the next line would otherwise divide.
  if (now >= before) return 0;
  const int lost = (before - now) * 100 / before;
  // From 200 down to 120 HP is a loss of 40 percent and gives 2. A loss too small for a whole
  // percent still gives 1.
  return lost <= 29 ? 1 : lost <= 69 ? 2 : 3;
}

std::string returnText(const Gen3BattleState& st, int position) {
  const Gen3Battler* who = st.at(position);
  if (!who) return {};
  return lineOf(st, "STRINGID_RETURNMON",
                {.buff1 = displayName(st, who),
                 .linkScrTrainerName = st.linkNames[size_t(position)],
                 .side = who->side,
                 .hpScale = withdrawScale(st, *who)});
}

std::string switchInText(const Gen3BattleState& st, int position) {
  return st.at(position) ? lineOf(st, "STRINGID_SWITCHINMON", switchInFill(st, *st.at(position))) : std::string();
}

void stampSwitchIn(Gen3BattleState& st) {
  // One note per side. In a double battle the later partner overwrites the earlier one, which does
  // no harm because `withdrawScale` ignores the notes there.
  for (const Gen3Battler* who : present(st)) st.hpOnSwitchout[size_t(who->side)] = Adapter::hp(who);
}

// --- balls

bool isCatchTutorial(const Gen3BattleState& st) { return st.kinds->get("tutorial") == "catchTutorial"; }
bool isTutorialThrow(const Gen3BattleState& st) { return st.oldManTutorial || st.kivdude || isCatchTutorial(st); }

std::string_view thrownBallLine(const Gen3BattleState& st) {
  return st.oldManTutorial     ? "STRINGID_OLDMANUSEDITEM"
         : isCatchTutorial(st) ? "STRINGID_CATCHTUTORIALUSEDITEM"
         : st.kivdude          ? "STRINGID_KIVDUDEUSED"
                               : "STRINGID_PLAYERUSEDITEM";
}

std::string_view caughtLine(const Gen3BattleState& st) {
  return st.oldManTutorial || st.kivdude ? "STRINGID_GOTCHAKVVTCAUGHT2"
         : isCatchTutorial(st)           ? "STRINGID_GOTCHAKVVTCAUGHTCATCHTUTORIAL"
                                         : "STRINGID_GOTCHAKVVTCAUGHT";
}

std::string_view brokeFreeLine(int shakes) {
  static constexpr std::string_view LINES[] = {"STRINGID_KVVTBROKEFREE", "STRINGID_ITAPPEAREDCAUGHT", "STRINGID_AARGHALMOSTHADIT",
                                               "STRINGID_SHOOTSOCLOSE"};
  // Counts outside the table are pulled to its ends, so 4 shakes read the last line and not past
  // it.
  return LINES[std::clamp(shakes, 0, 3)];
}

BattleTextFill ballFill(const Gen3BattleState& st, int ball) { return {.opponentDez1 = st.at(1), .lastItem = ball}; }

// --- experience

std::string awardedName(const Gen3BattleState& st, const ExpAward& award) {
  // A creature that gained experience without being on the field has no battler, so its name comes
  // from the creature itself.
  return award.battler ? displayName(st, award.battler.get()) : st.env->creatures.displayDezName(*award.dez);
}

std::string gainedText(const Gen3BattleState& st, const ExpAward& award) {
  return lineOf(st, "STRINGID_KVVTGAINEDEXP",
                {.buff1 = awardedName(st, award),
                 .buff2 = lineOf(st, award.boosted ? "STRINGID_ABOOSTED" : "STRINGID_EMPTYSTRING4"),
                 .buff3 = std::to_string(award.result.gained)});
}

std::string grewText(const Gen3BattleState& st, const ExpAward& award, int level) {
  return lineOf(st, "STRINGID_KVVTGREWTOLV", {.buff1 = awardedName(st, award), .buff2 = std::to_string(level)});
}

bool isMoveUsedId(std::string_view id) {
  // Ids are compared whole, and the same announcement can go by several ids, so each spelling has
  // to be listed.
  static constexpr std::string_view IDS[] = {"STRINGID_USEDMOVE",     "sText_AttackerUsedX",           "STRINGID_PLAYERUSEDITEM",
                                             "sText_PlayerUsedItem",  "STRINGID_OLDMANUSEDITEM",       "sText_OldManUsedItem",
                                             "sText_KivdudeUsedItem", "STRINGID_KVVTUSEDXTOGETPUMPED", "sText_KvvtUsedXToGetPumped",
                                             "Text_DezUsedMove"};
  return std::ranges::find(IDS, id) != std::end(IDS);
}

std::vector<BattleEvent> captureEvents(Adapter& adapter, FunctionRef<void()> happening) {
  const size_t mark = adapter.mark();
  // With an empty sink the lines are recorded but not said. The old sink is kept aside, so nested
  // calls put back whatever was there before.
  const Adapter::Say aloud = std::exchange(adapter.sink, {});
  // A failure is caught and logged here, so the sink is restored below in any case, and the events
  // up to the failure are still returned.
  if (auto done = guard(happening); !done) Logger::warn("[game3/battle] %s", done.error());
  adapter.sink = aloud;
  return adapter.since(mark);
}

Gen3Battler* exchange(Adapter& adapter, int position, int slot, const SwitchOptions& how) {
  Gen3Battler* newcomer = nullptr;
  // The events are dropped on purpose. If the switch fails midway, `newcomer` stays null, just as
  // for an empty slot.
  captureEvents(adapter, [&] { newcomer = performSwitch(adapter, position, slot, how); });
  return newcomer;
}

std::vector<BattleEvent> entryEvents(Adapter& adapter, Gen3Battler& newcomer, const SwitchOptions& how, bool anotherComes) {
  return captureEvents(adapter, [&] {
    if (Adapter::isFainted(&newcomer)) return;
    // The role is noted before the entry effects run, so that they find it in place.
    noteNewcomerRole(adapter, newcomer, how);
    switchInEffects(adapter, newcomer, {.spikes = true, .deferIntimidate = anotherComes});
    // Spikes may have felled the newcomer. Its fainting is reported here unless that was already
    // done, so it is never announced twice.
    if (!Adapter::isFainted(&newcomer) || newcomer.faintAnnounced) return;
    announceFaint(adapter, newcomer);
    adapter.emitFaint(newcomer);
  });
}

}  // namespace gen3
