/*
 * Turns the neutral table into the species and move tables that the battle rules look things up
 * in, with tokens in place of names. `tablesOf` builds them; the constructor gives them to
 * `creatures_`, loads `moves_` from that, and offers everything to the battle through `env`.
 * `Match` looks at `local` after each step to learn whether something drew random numbers from
 * outside.
 */
#include "link/match_env.hpp"

#include "gen3/battle/policies.hpp"
#include "gen3/battle/types.hpp"
#include "link/match_events.hpp"

namespace links {

using namespace gen3;

static SpeciesTables tablesOf(const NeutralTable& neutral) {
  constexpr int ABILITIES = 77;
  SpeciesTables tables;
  // Both ends are included. Types count from 0, so their last number is `COUNT - 1`; species,
  // moves and abilities count from 1.
  auto name = [](Table& names, std::string_view kind, int first, int last) {
    for (int number = first; number <= last; ++number) names.set(number, nameToken(kind, number));
  };
  name(*tables.names, "species", 1, int(neutral.species.size()));
  name(*tables.moveNames, "move", 1, int(neutral.moves.size()));
  name(*tables.typeNames, "type", 0, Type::COUNT - 1);
  name(*tables.abilityNames, "ability", 1, ABILITIES);

  int number = 0;
  // The number is raised before use, so the first entry of the vector becomes number 1, in line
  // with the tokens above.
  for (const NeutralTable::Move& move : neutral.moves)
    tables.battleMoves->set(++number, table({{"power", move[NeutralTable::POWER]},
                                             {"type", move[NeutralTable::TYPE]},
                                             {"accuracy", move[NeutralTable::ACCURACY]},
                                             {"pp", move[NeutralTable::PP]},
                                             {"effect", move[NeutralTable::EFFECT]},
                                             {"secondaryChance", move[NeutralTable::CHANCE]},
                                             {"target", move[NeutralTable::TARGET]},
                                             {"priority", move[NeutralTable::PRIORITY]},
                                             {"flags", move[NeutralTable::FLAGS]}}));
  number = 0;
  for (const NeutralTable::Species& one : neutral.species) {
    tables.types->set(++number, list({one[NeutralTable::TYPE1], one[NeutralTable::TYPE2]}));
    tables.stats->set(number, table({{"hp", one[NeutralTable::HP]},
                                     {"atk", one[NeutralTable::ATTACK]},
                                     {"def", one[NeutralTable::DEFENSE]},
                                     {"spe", one[NeutralTable::SPEED]},
                                     {"spa", one[NeutralTable::SP_ATTACK]},
                                     {"spd", one[NeutralTable::SP_DEFENSE]}}));
  }
  return tables;
}

// `env` is declared last in the class, so the members it is given here have been constructed
// already.
MatchEnv::MatchEnv(const NeutralTable& table)
    : creatures_(tablesOf(table)),
      env{.creatures = creatures_,
          .moves = moves_,
          .texts = texts_,
          .mods = noListeners_,
          .local = local,
          .cosmetic = unused_,
          .profile = BattleProfile::of("")} {
  moves_.load(creatures_);
  local.armed = true;
}

}  // namespace links
