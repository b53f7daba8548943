// The functions behind `runEffect`, one for each kind of move, and the steps that they share. Most refusals with a message of their own do
// not set `use.now.failed`.
#pragma once

#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/effect_ids.hpp"
#include "gen3/battle/secondary.hpp"
#include "gen3/battle/types.hpp"

namespace gen3::effects {

inline constexpr Stat ALL_STATS[] = {Stat::Attack, Stat::Defense, Stat::Speed, Stat::SpAtk, Stat::SpDef, Stat::Accuracy, Stat::Evasion};

// --- steps
inline bool reaches(MoveUse& use, MoveUse::Accuracy mode = MoveUse::Accuracy::Normal) { return use.accuracyCheck(mode, true); }
inline bool hasSubstitute(const Gen3Battler& who) { return who.substituteHP.value_or(0) > 0; }
inline std::string moveName(const MoveUse& use, int move) { return use.st.env->creatures.moveName(move).value_or(""); }
bool actsLast(const MoveUse& use);  // no other battler acts after the user this turn
std::optional<int> slotOf(const Gen3Battler& who, int move);
void becomeType(MoveUse& use, int type);
// A whole move that changes stages, with its tests, animation and messages.
void raise(MoveUse& use, Stat stat, int by);            // of the user
void raise(MoveUse& use, std::span<const Stat> stats);  // one stage each
void lower(MoveUse& use, Stat stat, int by);            // of the target

// True: the move has no effect, and the reason has been said.
bool safeguarded(MoveUse& use);
bool preventsConfusion(MoveUse& use);  // the target can't be confused
bool cantSleep(Adapter& adapter, Gen3Battler& who);
bool hpFull(Adapter& adapter, Gen3Battler& who);

// --- effects_status.cpp
void inflictStatus(MoveUse& use);
void taunt(MoveUse& use);
void yawn(MoveUse& use);

// --- effects_volatiles.cpp
void protect(MoveUse& use);
void encore(MoveUse& use);
void perishSong(MoveUse& use);
void attract(MoveUse& use);
void spite(MoveUse& use);
void torment(MoveUse& use);

// --- effects_stats.cpp
void changeStage(MoveUse& use);
void raiseTwoStats(MoveUse& use);
void minimize(MoveUse& use);
void defenseCurl(MoveUse& use);
void tickle(MoveUse& use);
void raiseAndConfuse(MoveUse& use);
void psychUp(MoveUse& use);
void stockpile(MoveUse& use);
void charge(MoveUse& use);
void memento(MoveUse& use);

// --- effects_setup.cpp
void setUserFlag(MoveUse& use);
void meanLook(MoveUse& use);
void leechSeed(MoveUse& use);
void nightmare(MoveUse& use);
void foresight(MoveUse& use);
void lockOn(MoveUse& use);
void imprison(MoveUse& use);
void camouflage(MoveUse& use);
void rolePlay(MoveUse& use);
void skillSwap(MoveUse& use);
void futureSight(MoveUse& use);
void curse(MoveUse& use);
void helpingHand(MoveUse& use);
void confuse(MoveUse& use);
void haze(MoveUse& use);
void substitute(MoveUse& use);
void splash(MoveUse& use);

// --- effects_special.cpp
void batonPass(MoveUse& use);
void roar(MoveUse& use);
void teleport(MoveUse& use);
void conversion(MoveUse& use);
void conversion2(MoveUse& use);
void transform(MoveUse& use);
void mimic(MoveUse& use);
void sketch(MoveUse& use);
void disable(MoveUse& use);
void followMe(MoveUse& use);
void trick(MoveUse& use);
void recycle(MoveUse& use);

// --- effects_field.cpp
void screen(MoveUse& use);
void spikes(MoveUse& use);
void weather(MoveUse& use);

// --- effects_healing.cpp
void refresh(MoveUse& use);
void ingrain(MoveUse& use);
void recover(MoveUse& use);
void morningSun(MoveUse& use);
void rest(MoveUse& use);
void bellyDrum(MoveUse& use);
void wish(MoveUse& use);
void healBell(MoveUse& use);
void painSplit(MoveUse& use);
void swallow(MoveUse& use);

}  // namespace gen3::effects
