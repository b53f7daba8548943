// Battle messages besides those of moves: the opening, switches, thrown balls, experience. Battles with and without a screen take them from
// here, so that both say the same.
#pragma once

#include "base/function_ref.hpp"
#include "gen3/battle/battle_text.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/presentation.hpp"

namespace gen3 {

inline std::string lineOf(const Gen3BattleState& st, std::string_view id, const BattleTextFill& fill = {}) {
  return st.env->texts.get(id, st, fill);
}

// --- the opening
std::string introText(const Gen3BattleState& st);
std::string sendOutText(const Gen3BattleState& st, Side side);
struct Challenge {
  std::string wants, sentOut;
};
Challenge challengeOf(const Game& game, const Gen3BattleState& st);            // of the first opponent
void unveilGhost(Gen3BattleState& st);                                         // from now on its real name is shown
std::vector<std::string> openingLines(const Game& game, Gen3BattleState& st);  // all of them, up to the first choice

// --- switches
std::string returnText(const Gen3BattleState& st, int position);
std::string switchInText(const Gen3BattleState& st, int position);
void stampSwitchIn(Gen3BattleState& st);  // notes the HP that `returnText` compares with

// --- balls
std::string_view thrownBallLine(const Gen3BattleState& st);
std::string_view caughtLine(const Gen3BattleState& st);
std::string_view brokeFreeLine(int shakes);
BattleTextFill ballFill(const Gen3BattleState& st, int ball);
bool isCatchTutorial(const Gen3BattleState& st);  // the second family's lesson in catching
bool isTutorialThrow(const Gen3BattleState& st);  // any lesson: the caught creature is not kept

// --- experience
std::string gainedText(const Gen3BattleState& st, const ExpAward& award);
std::string grewText(const Gen3BattleState& st, const ExpAward& award, int level);
std::string awardedName(const Gen3BattleState& st, const ExpAward& award);

bool isMoveUsedId(std::string_view id);  // true: it announces a move or an item, and no pause follows it

// Runs `happening` without saying its lines, and returns its events to be shown later.
std::vector<BattleEvent> captureEvents(Adapter& adapter, FunctionRef<void()> happening);

// Puts another party member into a position, silently: the code that shows the switch says its lines.
Gen3Battler* exchange(Adapter& adapter, int position, int slot, const SwitchOptions& how);  // null: the party slot is empty
// What happens to a creature that has just come in: spikes, abilities, items. `anotherComes`: the foe is still to be replaced, so abilities
// that look at it wait.
std::vector<BattleEvent> entryEvents(Adapter& adapter, Gen3Battler& newcomer, const SwitchOptions& how, bool anotherComes = false);

}  // namespace gen3
