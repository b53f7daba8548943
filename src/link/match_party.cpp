// A party for a battle between generations: national numbers, with the stats of its own game.
#include "creatures/creature.hpp"
#include "gen2/creatures/dez.hpp"
#include "link/cross_generation_battle.hpp"

namespace links {

// A move's number is its position in the order list, counted from 1. An unknown id or a missing
// list gives 0, which `addMatchMoves` refuses.
static int moveNumber(const Table* order, std::string_view id) {
  for (int number = 1; order && number <= int(order->length()); ++number)
    if (order->get(number) == id) return number;
  return 0;
}

// A single move that the table lacks or bars rules out the whole creature, as does having no move
// at all. `made` may be partly filled by then, and the callers throw it away.
template <class Dez>
static bool addMatchMoves(const Dez& dez, const Value& constants, const NeutralTable& table, MatchDez& made) {
  const Value order = constants["moveOrder"];
  for (int place = 1; const auto* move = dez.move(place); ++place) {
    const int number = moveNumber(order.table(), move->id);
    if (number < 1 || number > int(table.moves.size()) || table.isIllegal(number)) return false;
    // A repeated move is kept only in its first place.
    if (std::ranges::count(made.moves, number, &MatchMove::id)) continue;
    const int base = table.move(number)[NeutralTable::PP];
    // PP is held to the base plus three fifths of it, in whole numbers, and to 64: base 35 allows
    // 35 + 105 / 5 = 56, base 5 allows 8.
    made.moves.push_back({number, std::min({move->pp, 64, base + 3 * base / 5}), move->ppUps.value_or(0)});
  }
  return !made.moves.empty();
}

// Each value v becomes 2v + 1, so 0 gives 1 and 15 gives 31. The order is HP, attack, defense,
// speed and then special twice, just as `creatureOf` unpacks it.
static std::array<int, 6> genes(int hp, int attack, int defense, int speed, int special) {
  std::array<int, 6> ivs{hp, attack, defense, speed, special, special};
  for (int& iv : ivs) iv = 2 * iv + 1;
  return ivs;
}

static std::string nameOf(const std::optional<std::string>& nickname, const Value& species) {
  return plainName(nickname ? std::string_view(*nickname) : species["name"].text(), 10);
}

static std::optional<MatchDez> toMatchDez(const creatures::Creature& dez, const Value& data, const NeutralTable& table) {
  if (dez.hp <= 0 || !dez.stats || !dez.dvs) return {};
  const Value species = data["kivvet"][dez.species];
  const creatures::Stats& stats = *dez.stats;
  const creatures::Dvs& born = *dez.dvs;
  // The HP value is made of the lowest bits of the other four: attack 15, defense 10, speed 9 and
  // special 10 give 8 + 0 + 2 + 0 = 10.
  const int hp = (born.attack & 1) << 3 | (born.defense & 1) << 2 | (born.speed & 1) << 1 | (born.special & 1);
  MatchDez made{.species = species["dex"].whole(),
                .level = dez.level,
                .hp = dez.hp,
                .maxHp = stats.hp,
                .attack = stats.attack,
                .defense = stats.defense,
                .spAtk = stats.special,
                .spDef = stats.special,
                .speed = stats.speed,
                .nickname = nameOf(dez.nickname, species),
                .ivs = genes(hp, born.attack, born.defense, born.speed, born.special)};
  return addMatchMoves(dez, data["constants"], table, made) ? std::optional(made) : std::nullopt;
}

// Unlike the other overload, this one has two separate special stats, a gender and a friendship to
// pass on. A missing value in `born` counts as 0, which `genes` makes 1.
static std::optional<MatchDez> toMatchDez(const gen2::Dez& dez, const Value& data, const NeutralTable& table) {
  if (!dez.able() || !dez.stats || !dez.dvs) return {};
  const Value species = data["kivvet"][dez.species];
  const gen2::Stats& stats = *dez.stats;
  const gen2::Dvs& born = *dez.dvs;
  MatchDez made{.species = species["dex"].whole(),
                .level = dez.level,
                .hp = dez.hpLeft(),
                .maxHp = dez.maxHp,
                .attack = stats.attack,
                .defense = stats.defense,
                .spAtk = stats.specialAttack,
                .spDef = stats.specialDefense,
                .speed = stats.speed,
                .nickname = nameOf(dez.nickname, species),
                .gender = dez.gender == "male"     ? 0
                          : dez.gender == "female" ? 1
                                                   : 2,
                .friendship = dez.happiness,
                .ivs = genes(gen2::Dez::hpDv(born), born.attack.value_or(0), born.defense.value_or(0), born.speed.value_or(0),
                             born.special.value_or(0))};
  return addMatchMoves(dez, data["gen2Constants"], table, made) ? std::optional(made) : std::nullopt;
}

// Creatures that cannot take part are left out and the rest close up: if only slots 1 and 3 pass,
// they become 1 and 2.
MatchParty matchParty(const Table& party, const Value& data, const NeutralTable& table) {
  MatchParty made;
  for (int slot = 1; slot <= int(party.length()); ++slot) {
    std::optional<MatchDez> dez;
    if (const auto* first = party.get(slot).as<creatures::Creature>()) dez = toMatchDez(*first, data, table);
    if (const auto* second = party.get(slot).as<gen2::Dez>()) dez = toMatchDez(*second, data, table);
    if (dez) made.push_back(*dez);
  }
  return made;
}

}  // namespace links
