#include "practice/gen3/pictures.hpp"
#include "practice/gen3/tables.hpp"

namespace practice::gen3 {
namespace {

struct Trainer {
  int id, trainerClass;
  std::string_view constant, name, party;  // "5 9, 6 7": level and species
  int gender = 0;
};
constexpr Trainer TRAINERS3[] = {
    {1, 1, "KITE_BOY_PIP", "PIP", "4 7, 4 9"},
    {2, 2, "GARDENER_FERN", "FERN", "6 11", 1},
    {3, 3, "RIVAL_FIRST", "{RIVAL}", "5 3"},
    {213, 1, "SWEEP_COLE", "COLE", "11 62, 12 62"},
    {214, 1, "RACER_TESS", "TESS", "12 72, 12 9", 1},
    {215, 4, "GENTLEMAN_ERNEST", "ERNEST", "14 90"},
    {216, 84, "LEADER_MINA", "MINA", "12 13, 14 66", 1},
    {217, 4, "MINER_GUS", "GUS", "10 13, 10 60"},
    {218, 2, "GARDENER_MOSS", "MOSS", "8 11, 9 70"},
    {219, 1, "KITE_GIRL_ANNE", "ANNE", "9 72", 1},
    {410, 87, "ELITE_ADA", "ADA", "40 56, 41 202, 42 61", 1},
    {221, 90, "RIVAL_LAST", "{RIVAL}", "44 8, 44 14, 46 2"},
};
// Rules know those of the league by their numbers, which the families count differently.
struct Class {
  int id;
  std::string_view name, picture, dyes;  // clothes, skin, what is dark
  int money, habits;                     // how they think: bits for the list in `minds.cpp`
  std::initializer_list<int> items = {};
  int face = 0, second = 0;  // other numbers for its picture, and for itself in the second family
  std::string_view constant = {};
};
const Class CLASSES[] = {{1, "KITE BOY", "kite_boy", "yhb", 4, 1},
                         {2, "GARDENER", "gardener", "gjw", 5, 1},
                         {3, "RIVAL", "rival1", "bhw", 10, 7, {13}},
                         {4, "GENTLEMAN", "digger", "wis", 12, 3},
                         {84, "LEADER", "scout", "rhs", 25, 7, {19, 13}, 5, 25, "LEADER"},
                         {87, "ELITE FOUR", "boss", "vhb", 25, 7, {19, 19}, 112, 31, "ELITE_FOUR"},
                         {90, "CHAMPION", "rival1", "jhw", 25, 7, {19, 19}, 125, 32, "CHAMPION"}};
constexpr int RIVAL = 3, PLAYERS = 135;  // he, then she

// Somebody who spars has one creature for each thing that a move can do. It knows that and nothing else, but for a bump.
constexpr int SPARRING = 500, SPARRING_LEVEL = 20, BUMP = 33;

// From behind: he stands, then he throws in four pictures. His head goes first, his mitten last.
Picture throwing(const Picture& standing) {
  struct Pose {
    int lean, x, y;  // of his head; where his hand is
  };
  constexpr Pose POSES[] = {{-3, 7, 43}, {-6, 9, 20}, {4, 24, 5}, {8, 34, 12}};
  constexpr int SHOULDER_X = 19, SHOULDER_Y = 46, COAT = 0, SKIN = 1, OUTLINE = 4;
  Picture sheet(SIDE, SIDE * 5);
  sheet.paste(standing, 0, 0);
  int top = 0;
  for (const Pose& pose : POSES) {
    top += SIDE;
    auto dot = [&](double x, double y, int radius, uint8_t tone) {
      for (int dy = -radius; dy <= radius; ++dy)
        for (int dx = -radius; dx <= radius; ++dx)
          if (const int px = int(x) + dx, py = int(y) + dy; dx * dx + dy * dy <= radius * radius + 1 && py >= 0 && py < SIDE && px < SIDE)
            sheet.set(px, top + py, tone);
    };
    for (int y = 0; y < SIDE; ++y) sheet.paste(standing.part(0, y, SIDE, 1), pose.lean * (SIDE - y) / SIDE, top + y);
    for (bool outline : {true, false})
      for (int i = 0; i <= 16; ++i)
        dot(SHOULDER_X + (pose.x - SHOULDER_X) * i / 16., SHOULDER_Y + (pose.y - SHOULDER_Y) * i / 16., outline ? 4 : 3,
            ink(i > 13 && !outline ? SKIN : COAT, outline ? OUTLINE : 1));
  }
  return sheet;
}

}  // namespace

void writeTrainers(Cartridge& cartridge, Constants& constants, bool dunmere) {
  auto trainers = table(), classes = table(), money = table();
  Pictures pictures;
  const auto number = [dunmere](const Class& kind) { return dunmere && kind.second ? kind.second : kind.id; };
  const auto face = [](const Class& kind) { return kind.face ? kind.face : kind.id; };
  const auto front = [&](int n, std::string_view picture, std::string_view dyes) {
    cartridge.sheet(ROOT + "trainers/front/" + std::to_string(n) + ".rgba",
                    pictures.front("battle/trainers/" + std::string(picture), Who::Person), colours(dyes));
  };
  for (const Class& kind : CLASSES) {
    classes->set(number(kind), kind.name), money->set(number(kind), kind.money);
    front(face(kind), kind.picture, kind.dyes);
    if (dunmere && kind.second) constants.add("trainer_classes", "TRAINER_CLASS_" + std::string(kind.constant), kind.second);
  }
  for (int gender : {0, 1}) front(PLAYERS + gender, gender ? "scout" : "rival1", gender ? "vjs" : "rhb");
  constexpr std::tuple<int, const char*, const char*> BACKS[] = {
      {0, "player", "rhb"}, {1, "player", "vjs"}, {4, "mentor", "wis"}, {5, "oldman", "gjw"}};  // the last two show how it is done
  for (const auto& [n, picture, dyes] : BACKS)
    cartridge.sheet(ROOT + "trainers/back/" + std::to_string(n) + ".rgba",
                    throwing(pictures.back("battle/back/" + std::string(picture), Who::Person)), colours(dyes));
  for (const Trainer& trainer : TRAINERS3) {
    const Class& kind = *std::ranges::find(CLASSES, trainer.trainerClass, &Class::id);
    auto party = list(), things = list();
    for (int item : kind.items) things->append(item);
    for (const std::string& entry : split(trainer.party)) {
      auto parts = split(entry, ' ');
      party->append(table({{"species", std::stoi(parts[1])}, {"level", std::stoi(parts[0])}, {"iv", 0}}));
    }
    trainers->set(trainer.id, table({{"class", number(kind)},
                                     {"name", trainer.name},
                                     {"gender", trainer.gender},
                                     {"pic", face(kind)},
                                     {"party", party},
                                     {"aiFlags", kind.habits},
                                     {"items", things}}));
    constants.add("trainers", "TRAINER_" + std::string(trainer.constant), trainer.id);
    if (trainer.trainerClass == RIVAL) trainers->get(trainer.id).table()->set("musicRole", "battleRival");
  }
  if (dunmere) constants.add("trainers", "TRAINER_ELITE_FOUR_1", constants.of("TRAINER_ELITE_ADA"));
  const auto creatures = creatureWords();
  for (const MoveWords& move : allMoves()) {
    const int id = SPARRING + move.third;
    if (trainers->has(id)) continue;
    auto member = table({{"species", creatures[size_t(move.third) % creatures.size()].number},
                         {"level", SPARRING_LEVEL},
                         {"iv", 0},
                         {"item", 0},
                         {"moves", list({move.number, BUMP, 0, 0})}});
    trainers->set(
        id,
        table({{"class", 4}, {"name", move.name}, {"gender", 0}, {"pic", 4}, {"party", list({member})}, {"aiFlags", 0}, {"baseMoney", 0}}));
  }
  cartridge.data(ROOT + "trainers/trainers.tdat",
                 table({{"trainers", trainers}, {"classes", classes}, {"money", money}, {"moneyDefault", 5}}));
}

}  // namespace practice::gen3
