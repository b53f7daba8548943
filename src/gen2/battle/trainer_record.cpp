/*
 * Turns a trainer's entry in the game data into the table a battle works on. `build` finds the
 * party by number or id, has `member` create a creature for every row, and adds the name from
 * `nameOf`. Rows of unknown species are left out with a warning, and a party with no creature left
 * gives none.
 */
#include "gen2/battle/trainer_record.hpp"

#include "base/logger.hpp"
#include "creatures/record_of.hpp"

namespace gen2 {

// An id is searched up to the first gap. One that isn't found gives 0, which is no place in lists
// that count from 1, so `build` then finds no party there.
static int placeOf(const Value& parties, const Value& party) {
  if (!party.isText()) return party.whole(1);
  for (int i = 1; !parties[i].isNone(); ++i)
    if (parties[i]["id"] == party.text()) return i;
  return 0;
}

static Ref<Dez> member(Game& game, const Value& row, const Value& dvs) {
  Dez::Options options;
  if (row["item"].isText()) options.item = row["item"].text();
  if (dvs.isTable()) options.dvs = creatures::recordOf<Dvs>(dvs);  // the same for all creatures of a class
  if (const Table* moves = row["moves"].table()) {
    options.moves = list();
    for (size_t i = 1; i <= std::min<size_t>(moves->length(), Dez::MOVES); ++i)
      options.moves->append(Dez::newMove(game.data, moves->get(double(i)).text()));
  }
  // Without a list of moves, `Dez::make` picks the ones for the level.
  return Dez::make(game, row["species"].text(), row["level"].whole(5), options);
}

static std::string nameOf(const Game& game, const Value& trainer, const Value& party) {
  const std::string title(trainer["name"].text()), own(party["name"].text());
  if (own == "???") return std::string(game.save->get("player")["rival"].text(title));
  return own.empty() || own == title ? title : title + " " + own;
}

Value TrainerRecord::build(Game& game, std::string_view trainerClass, const Value& party) {
  const Value trainer = game.dataset["gen2Trainers"][trainerClass];
  const int place = placeOf(trainer["parties"], party);
  const Value chosen = trainer["parties"][place];
  if (!chosen["party"].isTable()) return {};
  auto members = list();
  for (const auto& [i, row] : *chosen["party"].table())
    if (Ref<Dez> dez = member(game, row, trainer["dvs"]))
      members->append(dez);
    else
      Logger::warn("%s %d: there is no species '%s'", trainerClass, place, toText(row["species"]));
  if (members->length() == 0) return {};
  return table({{"class", trainerClass},
                {"classId", trainerClass},
                {"name", nameOf(game, trainer, chosen)},
                {"party", members},
                {"memberId", chosen["id"]},
                {"index", place},
                {"baseMoney", trainer["attributes"][3]},
                {"attributes", trainer["attributes"]},
                {"items", trainer["items"].isTable() ? deepCopy(trainer["items"]) : Value(list())},
                {"winText", trainer["winText"]},
                {"lossText", trainer["lossText"]}});
}

}  // namespace gen2
