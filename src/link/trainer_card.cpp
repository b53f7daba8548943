/*
 * Packs the player's progress into a small table for a peer, and turns a peer's table back into a
 * record that the card page can show. Both functions rely on the same short field names, such as
 * "dex" and "wins", so a name changed in one must change in the other. Limits are applied on
 * reading, not on packing.
 */
#include "link/trainer_card.hpp"

#include "creatures/box_dez.hpp"
#include "gen3/creatures/dex.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/screens/screen.hpp"
#include "link/link.hpp"

namespace links {

constexpr int BADGES = 8, MAX_MONEY = 999999, MAX_BATTLES = 9999;

Ref<Table> cardOf(gen3::Game& game) {
  const gen3::Gen3Session& session = *game.session;
  const auto badges = game.flags.forVersion(game.version()).BADGES;
  int won = 0;
  // Bit i stands for badge i of this version's list: the first and third badges alone give 1 + 4 =
  // 5.
  for (size_t i = 0; i < badges.size() && i < BADGES; ++i) won |= int(game.flags.getFlag(game.session, badges[i].flag)) << i;
  const Value time = session.playTime, battles = session.trainerCard;
  return table({{"money", session.money},
                {"hours", time["hours"].whole()},
                {"minutes", time["minutes"].whole()},
                {"dex", gen3::PlayerSummary::of(game, game.session).dexCount},
                {"badges", won},
                {"wins", battles["linkBattleWins"].whole()},
                {"losses", battles["linkBattleLosses"].whole()}});
}

Ref<Table> readCard(gen3::Game& game, const Table& hello) {
  const Value card = hello.get("card");
  // Pulls what the peer sent to the nearest bound: -5 becomes 0, and 1200000 as money becomes
  // 999999.
  auto number = [&](const char* field, int most) { return std::clamp(card[field].whole(), 0, most); };
  const auto badges = game.flags.forVersion(game.version()).BADGES;  // the peer's edition numbers its badges otherwise, but has as many
  auto flags = table();
  for (size_t i = 0; i < badges.size() && i < BADGES; ++i)
    if (number("badges", 255) >> i & 1) flags->set(badges[i].flag, true);
  // The id keeps its low 16 bits, so 65537 becomes 1; a gender other than 1 becomes 0.
  return table(
      {{"version", game.version()},
       {"name", plainName(hello.get("name").text(), creatures::BoxDez::TRAINER)},
       {"trainerId", hello.get("trainerId").whole() & 0xFFFF},
       {"gender", hello.get("gender") == 1 ? 1 : 0},
       {"money", number("money", MAX_MONEY)},
       {"playTime", table({{"hours", number("hours", 999)}, {"minutes", number("minutes", 59)}})},
       {"dexCount", number("dex", gen3::Dex::NATIONAL_MAX)},
       {"flags", flags},
       {"trainerCard", table({{"linkBattleWins", number("wins", MAX_BATTLES)}, {"linkBattleLosses", number("losses", MAX_BATTLES)}})}});
}

}  // namespace links
