/*
 * Decides whether an entry of the help may be read yet. A table pairs groups of entries with what
 * opens them: nothing at all, a flag of the story, or a condition that needs code, such as enough
 * creatures caught. enabled() finds the group and tests its condition against the session at that
 * moment, so nothing is stored and an entry opens as soon as its condition holds. The page of help
 * asks for each entry when it fills its lists.
 */
#include "gen3/screens/help_rules.hpp"

#include "gen3/creatures/dex.hpp"
#include "gen3/items/bag.hpp"

namespace gen3 {

static constexpr int TOWN_MAP = 361;
static constexpr std::string_view OPEN = "", HIDDEN_MOVES = "hm", MAP = "map", CAUGHT = "caught";

struct Gate {
  int topic;
  std::string_view opens;  // a flag, or one of the above
  std::initializer_list<uint8_t> entries;
};
static const Gate GATES[] = {
    {1, OPEN, {1, 2, 3, 5, 8, 34, 38, 41, 42, 43}},
    {1, "FLAG_VISITED_MENTORS_LAB", {4}},
    {1, "FLAG_WORLD_MAP_SECOND_TOWN", {6, 10, 16, 19, 22, 35, 36}},
    {1, "FLAG_WORLD_MAP_PORT_TOWN", {7}},
    {1, "FLAG_WORLD_MAP_FIRST_FOREST", {11, 24}},
    {1, "FLAG_SYS_KIVVET_GET", {9, 13, 14, 15, 17, 18, 20, 26, 29, 31, 37}},
    {1, "FLAG_SYS_KIVDEX_GET", {21, 23}},
    {1, "FLAG_BADGE01_GET", {12, 25, 27, 30, 32, 33}},
    {1, HIDDEN_MOVES, {28, 40}},
    {1, "FLAG_GOT_FAME_CHECKER", {39}},
    {1, "FLAG_WORLD_MAP_THIRD_TOWN", {44}},
    {2, OPEN, {6, 10, 11, 12, 19, 20, 21, 22, 23, 24, 25, 26, 27, 28, 29, 31, 36, 38, 39, 40, 41, 42, 45, 46, 47}},
    {2, "FLAG_SYS_KIVDEX_GET", {1, 30, 37}},
    {2, MAP, {14}},
    {2, "FLAG_SYS_KIVVET_GET", {2, 3, 5, 7, 8, 9, 13, 32, 33, 35, 43, 44}},
    {2, CAUGHT, {4, 34}},
    {2, "FLAG_BADGE01_GET", {15}},
    {2, HIDDEN_MOVES, {16, 17}},
    {2, "FLAG_GOT_BICYCLE", {18}},
    {2, "FLAG_SYS_GAME_CLEAR", {48}},
    {3, OPEN, {14, 17, 22, 23, 24, 25, 26, 27, 28, 29, 30, 31, 32, 33, 34, 35, 38}},
    {3, "FLAG_SYS_KIVVET_GET", {1, 2, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 16, 19, 20, 21}},
    {3, HIDDEN_MOVES, {36, 37}},
    {3, "FLAG_WORLD_MAP_FIRST_FOREST", {3, 15, 18, 39}},
    {4, "FLAG_BADGE01_GET", {5}},
    {4, "FLAG_BADGE02_GET", {6}},
};

static const Gate* gateOf(int topic, int id) {
  for (const Gate& gate : GATES)
    if (gate.topic == topic && std::ranges::find(gate.entries, id) != gate.entries.end()) return &gate;
  return nullptr;
}

bool HelpRules::flag(const Game& game, std::string_view name) {
  // The number of a flag is looked up for the version played. Without a session `id` stays empty,
  // and the answer is false.
  const auto id = game.session ? game.flags.forVersion(game.version()).flag(name) : std::nullopt;
  return id && game.flags.getFlag(Value(game.session), *id);
}

static bool hasHiddenMoves(const Game& game) {
  for (std::string_view machine : {"GOT_HM01", "GOT_HM02", "GOT_HM03", "GOT_HM04", "GOT_HM05", "GOT_HM06"})
    if (HelpRules::flag(game, machine)) return true;
  return HelpRules::flag(game, "HIDE_ICE_CAVE_1F_HM07");  // the ball that held the machine is gone
}

bool HelpRules::enabled(const Game& game, int topic, int id) {
  const Gate* gate = gateOf(topic, id);
  // Entries in no group are open from topic 3 on and closed in topics 1 and 2: entry 1 of topic 4
  // shows at once, entry 45 of topic 1 doesn't.
  if (!gate) return topic >= 3;
  if (gate->opens == OPEN) return true;
  if (gate->opens == HIDDEN_MOVES) return hasHiddenMoves(game);
  if (gate->opens == MAP)
    return game.session && game.session->bag && game.itemsData && Bag::has(*game.itemsData, *game.session->bag, TOWN_MAP);
  if (gate->opens == CAUGHT) {
    const Ref<Table> dex = game.session ? (game.session->dex ? game.session->dex : game.session->kivdex) : nullptr;
    // One caught creature isn't enough; the second opens these entries.
    return dex && Dex::countCaught(dex.get(), "region1") > 1;
  }
  return flag(game, gate->opens);
}

}  // namespace gen3
