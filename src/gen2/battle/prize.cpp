/*
 * Works out the money for a won battle, splits it between the player's wallet and the mother's
 * savings, and words the result. The prize is handled as four equal payments: the saving mode says
 * how many go to the savings, and the wallet gets the others. award both writes the new sums into
 * the save and returns them in a record, from which message then picks its line. Coins picked up
 * in battle take a separate path through payDay, straight to the wallet. Wallet and savings are
 * held between 0 and MAX_MONEY.
 */
#include "gen2/battle/prize.hpp"

#include "gen2/creatures/dez.hpp"

namespace gen2 {

FIELDS(PrizeAward, quarter, total, toMom, mode, wallet, saved)

static constexpr int REWARD_CAP = 0xFFFFFF, QUARTERS = 4;
static constexpr std::string_view CURRENCY = "\u00A5";
static constexpr int TO_MOM[] = {0, 1, 2, 4};  // payments, by mode

static int doubled(int amount) { return std::min(REWARD_CAP, amount * 2); }
// Adds in 64 bits before clamping, so a large amount cannot overflow.
static int sum(const Value& money, int64_t amount) { return int(std::clamp<int64_t>(money.whole() + amount, 0, Prize::MAX_MONEY)); }
static std::string_view nameOr(std::string_view name) { return name.empty() ? "PLAYER" : name; }

// Keeps 16 bits, so large products wrap: 2000 * 40 = 80000 gives 14464. Negative input counts as
// 0.
int Prize::reward(int baseMoney, int level) { return int(int64_t(std::max(0, baseMoney)) * std::max(0, level) % 65536); }

int Prize::rewardLevel(Table& party) {
  Ref<Dez> last = Dez::at(party, int(party.length()));
  // An empty party gives level 0, and with it a reward of 0.
  return last ? last->level : 0;
}

int Prize::savingMode(const Table& save) {
  const Value& mom = save.get("mom");
  const Value mode = mom["savingMoney"];
  if (!mom["active"].truthy()) return 0;
  // A number keeps its low three bits, 0 to 7; any other value that counts as true means mode 1.
  return mode.isNumber() ? mode.whole() & 7 : int(mode.truthy());
}

// For base money 100 at level 20 a quarter is 2000 and the total 8000. Mode 2 sends two payments,
// so 4000 are saved and 4000 go to the wallet.
Ref<PrizeAward> Prize::award(Table& save, const Win& win) {
  auto award = make<PrizeAward>();
  award->quarter = reward(win.baseMoney, win.level);
  if (win.amuletCoin) award->quarter = doubled(award->quarter);
  award->total = doubled(doubled(award->quarter));
  const Value money = save.get("player")["money"], savings = save.get("mom")["savedMoney"];
  // Savings that are already full take nothing, and the wallet gets the whole prize. If they fill
  // up during this payment, the excess is cut off and does not return to the wallet.
  award->mode = savings.whole() >= MAX_MONEY ? 0 : savingMode(save);
  // Modes 4 to 7 have no entry and send nothing to the savings.
  award->toMom = award->mode < int(std::size(TO_MOM)) ? TO_MOM[award->mode] : 0;
  award->saved = sum(savings, int64_t(award->quarter) * award->toMom);
  award->wallet = sum(money, int64_t(award->quarter) * (QUARTERS - award->toMom));
  if (Table* player = save.get("player").table()) player->set("money", award->wallet);
  if (Table* mom = save.get("mom").table()) mom->set("savedMoney", award->saved);
  return award;
}

std::string Prize::message(const core::Strings& strings, const PrizeAward* award, std::string_view playerName) {
  // Without an award the line reports 0 and no savings.
  const int mode = award ? award->mode : 0, total = award ? award->total : 0;
  if (mode == 3) return strings("Sent all to MOM!");
  if (mode == 2) return strings("Sent half to MOM!");
  return strings(mode == 1 ? "%s got %s%d\nfor winning!\vSent some to MOM!" : "%s got %s%d for winning!", nameOr(playerName), CURRENCY,
                 total);
}

std::optional<int> Prize::payDay(Table& save, int amount, bool amuletCoin) {
  Table* player = save.get("player").table();
  if (!player || amount <= 0) return {};
  // Capped before doubling, so the product fits an int. The result is the amount paid out, even if
  // the wallet's limit swallows part of it.
  const int paid = std::min(amount, MAX_MONEY) * (amuletCoin ? 2 : 1);
  player->set("money", sum(player->get("money"), paid));
  return paid;
}

std::string Prize::payDayMessage(const core::Strings& strings, int amount, std::string_view playerName) {
  return strings("%s picked up %s%d!", nameOr(playerName), CURRENCY, amount);
}

}  // namespace gen2
