#include "practice/gen3/pictures.hpp"
#include "practice/gen3/tables.hpp"

namespace practice::gen3 {
namespace {

struct Trainer {
  int id, trainerClass;
  std::string_view constant, name, party;  // "5 9, 6 7": level and species
  int gender = 0;
};
// From 4 to 209 the numbers are kept for somebody who spars: one for each thing that a move can do.
constexpr Trainer TRAINERS3[] = {
    {1, 1, "KITE_BOY_PIP", "PIP", "4 7, 4 9"},
    {2, 2, "GARDENER_FERN", "FERN", "6 11", 1},
    {3, 3, "RIVAL_FIRST", "{RIVAL}", "5 3"},
    {213, 1, "SWEEP_COLE", "COLE", "11 62, 12 62"},
    {214, 1, "RACER_TESS", "TESS", "12 72, 12 9", 1},
    {215, 4, "GENTLEMAN_ERNEST", "ERNEST", "14 90"},
    {216, 5, "LEADER_MINA", "MINA", "12 13, 14 66", 1},
    {217, 4, "MINER_GUS", "GUS", "10 13, 10 60"},
    {218, 2, "GARDENER_MOSS", "MOSS", "8 11, 9 70"},
    {219, 1, "KITE_GIRL_ANNE", "ANNE", "9 72", 1},
    {220, 5, "ELITE_ADA", "ADA", "40 56, 41 202, 42 61", 1},
    {221, 3, "RIVAL_LAST", "{RIVAL}", "44 8, 44 14, 46 2"},
};
struct Class {
  int id;
  std::string_view name, picture, dyes;  // clothes, skin, what is dark
  int money;
};
constexpr Class CLASSES[] = {{1, "KITE BOY", "kite_boy", "yhb", 4},
                             {2, "GARDENER", "gardener", "gjw", 5},
                             {3, "RIVAL", "rival1", "bhw", 10},
                             {4, "GENTLEMAN", "digger", "wis", 12},
                             {5, "LEADER", "scout", "rhs", 25}};

}  // namespace

void writeTrainers(Cartridge& cartridge, Constants& constants) {
  auto trainers = table(), classes = table(), money = table();
  Pictures pictures;
  for (const Class& kind : CLASSES) {
    classes->set(kind.id, kind.name), money->set(kind.id, kind.money);
    cartridge.sheet(ROOT + "trainers/front/" + std::to_string(kind.id) + ".rgba",
                    pictures.front("battle/trainers/" + std::string(kind.picture), Who::Person), colours(kind.dyes));
  }
  for (int gender : {0, 1})
    cartridge.sheet(ROOT + "trainers/back/" + std::to_string(gender) + ".rgba", pictures.back("battle/back/player", Who::Person),
                    colours(gender ? "vjs" : "rhb"));
  for (const Trainer& trainer : TRAINERS3) {
    auto party = list();
    for (const std::string& entry : split(trainer.party)) {
      auto parts = split(entry, ' ');
      party->append(table({{"species", std::stoi(parts[1])}, {"level", std::stoi(parts[0])}, {"iv", 0}}));
    }
    trainers->set(trainer.id, table({{"class", trainer.trainerClass},
                                     {"name", trainer.name},
                                     {"gender", trainer.gender},
                                     {"pic", trainer.trainerClass},
                                     {"party", party},
                                     {"aiFlags", 1}}));
    constants.add("trainers", "TRAINER_" + std::string(trainer.constant), trainer.id);
  }
  cartridge.data(ROOT + "trainers/trainers.tdat",
                 table({{"trainers", trainers}, {"classes", classes}, {"money", money}, {"moneyDefault", 5}}));
}

}  // namespace practice::gen3
