// Creates battles: wild ones, trainers, and their variants. Nothing shows before the battle is entered.
#pragma once

#include "gen1/battle/battle_state.hpp"

namespace gen1 {

// Against another machine: copies of both parties, and the random numbers that both machines share.
Ref<BattleState> newLinked(Game& game, const Ref<Table>& own, const Ref<Table>& peers, std::string peer, Random& chance, bool mirrored);
Ref<BattleState> newWild(Game& game, std::string_view species, int level, bool hooked = false);
// `playerPartyIndices`: the party positions that may fight; none: all. An unknown class or party is an error (an exception).
Ref<BattleState> newTrainer(Game& game, std::string_view trainerClass, int partyIndex = 1, const Value& playerPartyIndices = {});

void makeGhost(BattleState& battle);
void makeUnveiledGhost(BattleState& battle);
void queueScopeReveal(BattleState& battle);
void makeOldManDemo(BattleState& battle, bool mentor, bool fails);
void makeSafari(BattleState& battle, const Ref<Table>& safari);

Ref<Gen1Battler> makeBattler(const BattleState& battle, const Ref<Creature>& creature, bool isPlayer, const Table* save);
BattlePicture speciesSprite(const BattleState& battle, std::string_view species, bool back);
BattlePicture copiedSprite(const BattleState& battle, std::string_view species, bool back);  // in grey, for a transformed battler

static constexpr int GHOST_FLASH_FRAMES = 80, GHOST_FADE_OUT_FRAMES = 30, GHOST_FADE_IN_FRAMES = 40, GHOST_REVEAL_FRAMES = 150;

}  // namespace gen1
