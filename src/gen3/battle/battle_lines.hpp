// What is said around the fight itself: who comes, who goes, what a ball did, what was learned. With a screen and without one it is the
// same, in the same words.
#pragma once

#include "base/function_ref.hpp"
#include "gen3/battle/battle_text.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/presentation.hpp"

namespace gen3 {

inline std::string lineOf(const Gen3BattleState& st, std::string_view id, const BattleTextFill& fill = {}) {
  return st.env->texts.get(id, st, fill);
}

// --- how it begins
std::string introText(const Gen3BattleState& st);
std::string sendOutText(const Gen3BattleState& st, Side side);
struct Challenge {
  std::string wants, sentOut;
};
Challenge challengeOf(const Game& game, const Gen3BattleState& st);            // of the opponent that is named first
void unveilGhost(Gen3BattleState& st);                                         // its own name shows again
std::vector<std::string> openingLines(const Game& game, Gen3BattleState& st);  // all of them, up to the first choice

// --- who comes and goes
std::string returnText(const Gen3BattleState& st, int position);
std::string switchInText(const Gen3BattleState& st, int position);
void stampSwitchIn(Gen3BattleState& st);  // what `returnText` compares with

// --- balls
std::string_view thrownBallLine(const Gen3BattleState& st);
std::string_view caughtLine(const Gen3BattleState& st);
std::string_view brokeFreeLine(int shakes);
BattleTextFill ballFill(const Gen3BattleState& st, int ball);
bool catchLesson(const Gen3BattleState& st);     // this battle is a lesson in catching
bool throwIsALesson(const Gen3BattleState& st);  // a lesson: the caught creature is not kept

// --- what was learned
std::string gainedText(const Gen3BattleState& st, const ExpAward& award);
std::string grewText(const Gen3BattleState& st, const ExpAward& award, int level);
std::string awardedName(const Gen3BattleState& st, const ExpAward& award);

bool isMoveUsedId(std::string_view id);  // such a line goes on by itself

// What happens meanwhile is told later: its events, and not a line of it yet.
std::vector<BattleEvent> capture(Adapter& adapter, FunctionRef<void()> happening);

// Puts another creature into a position. It says nothing: the code that shows the switch does.
Gen3Battler* exchange(Adapter& adapter, int position, int slot, const SwitchOptions& how);  // null: nobody came
// What happens to a creature that has just come in. `anotherComes`: abilities that look at the other side wait, since another creature is
// still to come there.
std::vector<BattleEvent> entryEvents(Adapter& adapter, Gen3Battler& newcomer, const SwitchOptions& how, bool anotherComes = false);

}  // namespace gen3
