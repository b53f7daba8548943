/*
 * Works out what a battle leaves behind: trainer money, coins gathered during the fight, and items
 * found by the player's creatures. The rules returned by `BattleProfile::rulesOf` choose between
 * two families of formulas, with fixed tables here for one and loaded data tables for the other.
 * The money functions return amounts without touching the purse, which changes in `addMoney`
 * alone. `pickup`, by contrast, writes its finds straight into the party. It also draws from the
 * battle's random generator, so the number and order of its draws are part of the result.
 */
#include "gen3/battle/prize.hpp"

#include "base/logger.hpp"
#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/facility.hpp"
#include "gen3/battle/kinds.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/creatures/trainers.hpp"

namespace gen3::prize {
namespace {

// By trainer class, where the cartridge does not say it itself.
constexpr uint8_t PAYS[] = {5,  5,  20, 5,  10, 15, 12, 1,  1, 12, 6,  50, 20, 50, 15, 2, 8,  8,  8,  4,  15, 6, 20, 25, 25, 5, 4,
                            20, 10, 4,  50, 10, 10, 12, 8,  3, 6,  10, 2,  4,  3,  8,  5, 15, 15, 10, 12, 20, 5, 4,  4,  10, 8, 10,
                            3,  10, 10, 4,  3,  4,  8,  5,  5, 12, 6,  9,  5,  22, 12, 9, 1,  6,  18, 18, 1,  5, 6,  10, 10, 6, 6,
                            4,  12, 25, 25, 8,  9,  25, 18, 9, 25, 8,  3,  6,  7,  6,  1, 25, 1,  6,  1,  7,  9, 7,  12, 50, 4};
constexpr int DEFAULT_PAY = 5;
static_assert(std::size(PAYS) == 107);

// The class is checked against the table first, so a negative or too large one gets the default of
// 5.
int payOfClass(int trainerClass) { return trainerClass >= 0 && size_t(trainerClass) < std::size(PAYS) ? PAYS[trainerClass] : DEFAULT_PAY; }

// In both families the prize depends on the level of the last creature in the trainer's party.
int prizeOfTrainer(Game& game, const Gen3BattleState& st, int id) {
  const bool second = BattleProfile::rulesOf(st).money == "dunmere";
  const auto who = game.trainers->info(id);
  int level = who && who->partySize ? who->lastLevel : 0, pays = 0;
  if (second) {
    const Table& pack = game.trainers->pack();
    if (!who) Logger::warn("[game3/battle] no trainer row %d", id);
    if (!pack.get("money").isTable() || !pack.get("moneyDefault").isNumber())
      Logger::warn("[game3/battle] trainers.tdat has no money table");
    else if (who)
      pays = pack.get("money")[who->trainerClass].whole(pack.get("moneyDefault").whole());
  } else {
    // Without a level from the trainer's data, the creature now at position 1 gives it, and the
    // line below raises it to at least 1, so this family's prize has no zero level.
    if (level < 1 && st.at(1) && st.at(1)->dez) level = st.at(1)->dez->level;
    level = std::max(1, level);
    pays = payOfClass(who ? who->trainerClass : st.trainerClass.value_or(0));
  }
  // A trainer's own base value replaces the one found by class, in both families. For example,
  // level 10, multiplier 1 and class 2, which pays 20, give 4 * 10 * 1 * 20 = 800.
  if (who && who->baseMoney) pays = *who->baseMoney;
  return 4 * level * std::max(1, st.moneyMultiplier) * pays;
}

// --- pickup

struct Find {
  int item, below;  // found if a draw from 0 to 99 is below it
};
constexpr Find FINDS[] = {{139, 15}, {133, 25}, {134, 35}, {135, 45}, {136, 55}, {137, 65}, {140, 75}, {298, 80},
                          {69, 85},  {68, 90},  {110, 95}, {163, 96}, {164, 97}, {165, 98}, {166, 99}, {167, 100}};

int found(int draw) {
  // The first row whose limit lies above the draw wins: 14 gives item 139, 15 gives item 133. The
  // result is dereferenced unchecked, so the draw must stay below 100, the last limit.
  return std::ranges::find_if(FINDS, [draw](const Find& find) { return draw < find.below; })->item;
}

// In the second family creatures of higher levels find better items.
int foundByLevel(const Value& tables, int level, int draw) {
  // Ten levels share a band: level 25 gives (25 - 1) / 10 = 2. The band shifts the window into the
  // item lists, so the same draw finds a later entry at a higher level.
  const int band = std::clamp((level - 1) / 10, 0, 9);
  const Value chances = tables["pickupProbabilities"];
  for (int place = 0; chances[place + 1].isNumber(); ++place) {
    if (chances[place + 1].number() > draw) return tables["pickupItems"][band + place + 1]["id"].whole();
    // Draws of 98 and 99 go to the rare list unless the first chance already exceeds them. In band
    // 2, a draw of 99 takes entry 3 and 98 takes entry 4, counted from 1.
    if (draw >= 98) return tables["rarePickupItems"][band + (99 - draw) + 1]["id"].whole();
  }
  return 0;
}

}  // namespace

int trainerPrize(Game& game, const Gen3BattleState& st) {
  if (!game.trainers) return 0;
  const BattleRules& rules = BattleProfile::rulesOf(st);
  if (rules.secretBasePrize && st.secretBase) {
    const Ref<Creature> first = partyDez(st, Side::Enemy, 1);
    return 20 * (first ? first->level : 1) * std::max(1, st.moneyMultiplier);
  }
  if (!st.trainerId) return 0;
  const int first = prizeOfTrainer(game, st, *st.trainerId);
  // With two opponents this family adds up two separate prizes. Otherwise a double battle pays the
  // one trainer's prize twice.
  if (rules.money == "dunmere" && hasKind(st, "twoOpponents"))
    return first + (st.trainerIdB ? prizeOfTrainer(game, st, *st.trainerIdB) : 0);
  return st.isDouble ? 2 * first : first;
}

// The coins are limited before they are multiplied: 70000 coins with multiplier 2 give 131070.
int payDay(const Gen3BattleState& st) { return st.link ? 0 : std::clamp(st.payDayCoins, 0, 65535) * std::max(1, st.moneyMultiplier); }

int addMoney(Gen3Session& session, int amount) {
  const int before = session.money;
  // The outer `max` keeps a purse that is already above the limit from shrinking. Adding 500 to
  // 999900 leaves 999999 and returns 99.
  session.money = std::max(before, std::min(MAX_MONEY, before + std::clamp(amount, 0, MAX_MONEY)));
  return session.money - before;
}

static std::string moneyLine(const Gen3BattleState& st, std::string_view line, int amount) {
  return st.env->texts.get(line, st, {.buff1 = std::to_string(amount)});
}
std::string moneyMessage(const Gen3BattleState& st, int amount) { return moneyLine(st, "STRINGID_PLAYERGOTMONEY", amount); }
std::string payDayMessage(const Gen3BattleState& st, int amount) { return moneyLine(st, "STRINGID_PLAYERPICKEDUPMONEY", amount & 0xFFFF); }

std::vector<PickedItem> pickup(Game& game, const Gen3BattleState& st) {
  std::vector<PickedItem> picks;
  const std::string_view how = BattleProfile::rulesOf(st).pickup;
  const auto lying = st.facility ? st.facility->pickupItem() : std::nullopt;
  // An empty rule name means no pickup at all. A facility that answers 0 also ends it here, before
  // any random draw, while no answer leaves the ordinary tables in charge.
  if (how.empty() || lying == 0) return picks;
  for (int slot = 1; slot <= 6; ++slot) {
    const Ref<Creature> dez = partyDez(st, Side::Player, slot);
    if (!dez || !dez->species || dez->egg() || dez->heldItem || st.env->creatures.abilityOf(*dez) != PICKUP) continue;
    // The draw comes after all the checks, so creatures that cannot find anything use up no random
    // number. One in ten goes on, and a second draw follows unless the facility has fixed the
    // item.
    if (st.rng->draw(0, 9) != 0) continue;
    const int draw = lying ? 0 : st.rng->draw(0, 99);
    const int item =
        lying ? *lying
        : how == "level_bands"
            ? foundByLevel(game.cache.loadDataTable(game.cache.paths.CACHE_ROOT + "/kivvet/battle/dunmere_data.tdat"), dez->level, draw)
            : found(draw);
    if (!item) continue;
    dez->heldItem = item;
    picks.push_back({slot, item});
  }
  return picks;
}

}  // namespace gen3::prize
