/*
 * Works out what a defeat costs, from the badges and the highest level in the party, or as half of
 * the money.
 */
#include "gen3/battle/battle_money.hpp"

#include "gen3/battle/policies.hpp"

namespace gen3 {

int calcMoneyLossKestmar(const Game& game, const Gen3BattleState* lost) {
  static constexpr int BY_BADGES[] = {2, 4, 6, 9, 12, 16, 20, 25, 30};
  Table* party = game.session ? game.session->party.get() : nullptr;
  if (!party || !party->length()) return 0;
  size_t badges = 0;
  for (int badge = 1; badge <= 8; ++badge) badges += game.flags.hasBadge(game.session, badge);
  int level = 1;
  auto look = [&](Table& members, int count) {
    // Eggs and empty places don't count; the level stays at least 1.
    for (int place = 1; place <= count; ++place)
      if (const Ref<Creature> dez = Creature::at(members, place, game.kivvet); dez && !dez->egg()) level = std::max(level, dez->level);
  };
  look(*party, int(party->length()));
  if (lost) look(*lost->playerParty, lost->playerHalf.value_or(int(lost->playerParty->length())));  // without a partner's creatures
  // Three badges and level 40: 40 * 4 * 9 = 1440.
  return level * 4 * BY_BADGES[badges];
}

int defeatCost(const Game& game) {
  const int money = game.session->money;
  const bool half = BattleProfile::of(game.profile().id).rules->whiteout == "half";
  // Half is rounded up: of 101, 51 are lost. Otherwise the loss stops at what the player has.
  return half ? money - money / 2 : std::min(money, calcMoneyLossKestmar(game));
}

}  // namespace gen3
