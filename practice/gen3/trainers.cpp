/*
 * Writes the people of the game into the cartridge: their pictures from the front and from behind,
 * their classes, and the trainers with parties, items and habits. `CLASSES` ties it together,
 * since a trainer takes class number, habits, items and often the picture from the row that its
 * `trainerClass` names. `writeTrainers` joins the trainers of both families with those of the one
 * being built, and adds a sparring partner for each move that `sparringMoves` gives. Numbers of
 * classes differ between the families while numbers of pictures do not, so the two are worked out
 * apart. `portrait` and `throwing` compose the pictures.
 */
#include "practice/gen3/pictures.hpp"
#include "practice/gen3/tables.hpp"

namespace practice::gen3 {
namespace {

// The fields with defaults come last, so that a row can stop early. `trainerClass` has to be the
// `id` of a row in `CLASSES`, because the lookup takes a match for granted.
struct Trainer {
  // `id` is the key in the written table, so it may occur only once among the trainers that are
  // joined for one family.
  int id, trainerClass;
  std::string_view constant, name, party;  // "5 9, 6 7": level and species
  int gender = 0;
  // 0 leaves the choice to the class or to the rule for the league; any other number wins over
  // both.
  int face = 0;      // of trainers without a class
  bool two = false;  // a double battle
};
// The rival takes the starter that is strong against the player's: three parties for each meeting.
constexpr Trainer BOTH_TRAINERS[] = {
    {1, 1, "KITE_BOY_PIP", "PIP", "4 7, 4 9"},
    {2, 2, "GARDENER_FERN", "FERN", "6 11", 1},
    {3, 3, "RIVAL_FIRST_2", "{RIVAL}", "5 3"},
    {4, 3, "RIVAL_FIRST_0", "{RIVAL}", "5 5"},
    {5, 3, "RIVAL_FIRST_1", "{RIVAL}", "5 1"},
    {6, 3, "RIVAL_SECOND_0", "{RIVAL}", "14 7, 14 62, 16 5"},
    {7, 3, "RIVAL_SECOND_1", "{RIVAL}", "14 7, 14 62, 16 1"},
    {8, 3, "RIVAL_SECOND_2", "{RIVAL}", "14 7, 14 62, 16 3"},
    {9, 3, "RIVAL_THIRD_0", "{RIVAL}", "18 8, 19 64, 20 6"},
    {10, 3, "RIVAL_THIRD_1", "{RIVAL}", "18 8, 19 64, 20 2"},
    {11, 3, "RIVAL_THIRD_2", "{RIVAL}", "18 8, 19 64, 20 4"},
    {219, 8, "KITE_GIRL_ANNE", "ANNE", "5 72, 5 55", 1},
};
// Ids 221 and 410 to 413 stand in the list for Dunmere too. They do not clash, since only one of
// the two lists is joined to `BOTH_TRAINERS`.
constexpr Trainer KESTMAR_TRAINERS[] = {
    {20, 6, "ANGLER_HUGH", "HUGH", "7 17, 7 17"},
    {21, 6, "ANGLER_WALT", "WALT", "11 17, 12 18"},
    {217, 5, "MINER_GUS", "GUS", "7 13, 8 60"},
    {218, 2, "GARDENER_MOSS", "MOSS", "7 11, 8 70"},
    {22, 10, "TWINS_IVY_AND_MAY", "IVY & MAY", "8 11, 8 11", 1, 0, true},
    {23, 5, "MINER_DOT", "DOT", "8 62, 9 66", 1},
    {216, 84, "LEADER_MINA", "MINA", "7 13, 8 60, 9 66", 1},
    {30, 9, "RAMBLER_OPAL", "OPAL", "14 83, 14 72", 1},
    {31, 2, "GARDENER_REED", "REED", "14 70, 14 12"},
    {32, 5, "MINER_SANDY", "SANDY", "13 66, 14 83"},
    {33, 84, "LEADER_HOLLIS", "HOLLIS", "15 104, 15 16, 17 63", 0, 106},
    {34, 4, "GENTLEMAN_AMBROSE", "AMBROSE", "17 90, 17 113", 0, 0, true},
    {35, 6, "ANGLER_BRINE", "BRINE", "16 65, 17 77"},
    {36, 84, "LEADER_IDA", "IDA", "18 63, 18 201, 20 202", 1},
    {37, 9, "RAMBLER_SKYE", "SKYE", "18 8, 19 83", 1},
    {38, 2, "GARDENER_PEAT", "PEAT", "18 90, 19 5", 1},
    {410, 87, "ELITE_ADA", "ADA", "19 15, 19 386, 20 77", 1},
    {411, 87, "ELITE_KNUT", "KNUT", "19 161, 19 65, 20 18"},
    {412, 87, "ELITE_OLGA", "OLGA", "19 57, 19 90, 20 105", 1},
    {413, 87, "ELITE_DUNSTAN", "DUNSTAN", "20 60, 20 13, 21 148"},
    {221, 90, "CHAMPION_ODELL", "ODELL", "20 8, 20 59, 21 64, 21 10, 23 2"},
};
// The ids 410 to 413 have to stay with the four of the league: their pictures and their extra
// constants are counted from 410.
constexpr Trainer DUNMERE_TRAINERS[] = {
    {213, 1, "SWEEP_COLE", "COLE", "8 62, 9 62"},
    {214, 1, "RACER_TESS", "TESS", "12 72, 13 9", 1},
    {215, 4, "GENTLEMAN_ERNEST", "ERNEST", "14 90, 14 83"},
    {40, 84, "LEADER_EWAN", "EWAN", "4 72, 6 35", 0, 106},
    {41, 84, "LEADER_BERTHA", "BERTHA", "8 132, 8 58, 10 62", 1, 107},
    {42, 84, "LEADER_OTIS", "OTIS", "10 33, 10 52, 12 31", 0, 109},
    {43, 84, "LEADER_FINN", "FINN", "11 16, 11 104, 13 77", 0, 106},
    {44, 84, "LEADER_SOLLY", "SOLLY", "13 386, 13 58, 15 64", 0, 108},
    {45, 84, "LEADER_SETH", "SETH", "15 17, 15 31, 16 77", 0, 110},
    {46, 84, "LEADER_POPPY", "POPPY", "20 63, 20 104, 21 57", 1, 107},
    {47, 84, "LEADER_HOLLY", "HOLLY", "18 161, 19 35, 20 65", 1},
    {50, 6, "DIVER_MILO", "MILO", "13 17, 13 74"},
    {51, 5, "STOKER_ASH", "ASH", "8 60, 8 66"},
    {52, 9, "RAMBLER_NORA", "NORA", "16 83, 17 123", 1, 0, true},
    {53, 1, "SKATER_ELSIE", "ELSIE", "20 161, 20 183", 1},
    {54, 6, "ANGLER_MOE", "MOE", "16 17, 16 65"},
    {55, 4, "GENTLEMAN_BASIL", "BASIL", "14 90"},
    {56, 9, "RAMBLER_OLIVE", "OLIVE", "14 72", 1},
    {410, 87, "ELITE_NORTH", "NORTH", "21 161, 21 65, 22 18"},
    {411, 87, "ELITE_EAST", "EAST", "21 72, 22 12, 23 8", 1},
    {412, 87, "ELITE_SOUTH", "SOUTH", "22 386, 22 64, 23 59"},
    {413, 87, "ELITE_WEST", "WEST", "23 65, 23 77, 24 148", 1},
    {221, 90, "CHAMPION_GALE", "{RIVAL}", "24 8, 24 10, 24 64, 24 12, 26 61"},
};
// Rules know the classes of the league by number, and the families number them differently.
struct Class {
  // What `trainerClass` and `GUESTS` refer to, in either family. The number that is written out
  // may be another one, see `second`.
  int id;
  std::string_view name, picture, dyes;  // dyes of the clothes, the skin and the dark parts
  // Each bit of `habits` switches on one habit: 1 is `careful`, 3 adds `thoughtful`, 7 adds
  // `finisher`.
  int money, habits;                     // `habits`: the AI's bits, for the list in `trainer_ai.cpp`
  std::initializer_list<int> items = {};
  // 0 means no other number: the picture then has the number `id`, and the class keeps `id` in
  // both families. LEADER has picture 105 and is class 84, or 25 in the second family.
  int face = 0, second = 0;  // other numbers: of its picture, and of the class in the second family
  std::string_view constant = {};
};
// Two names in `picture`, as for TWINS, make `portrait` draw two people.
const Class CLASSES[] = {{1, "KITE BOY", "kite_boy", "yhb", 4, 1},
                         {2, "GARDENER", "gardener", "gjw", 5, 1},
                         {3, "RIVAL", "rival1", "yhb", 10, 7},
                         {4, "GENTLEMAN", "boss", "sis", 12, 3},
                         {5, "MINER", "digger", "wis", 9, 1},
                         {6, "ANGLER", "mentor", "ghw", 8, 1},
                         {7, "MASTER OF", "mentor", "vhb", 0, 0},
                         {8, "KITE GIRL", "kite_boy", "rjv", 4, 1},
                         {9, "RAMBLER", "scout", "gjw", 10, 1},
                         {10, "TWINS", "gardener gardener", "rjw", 6, 1},
                         {84, "LEADER", "scout", "rhs", 25, 7, {}, 105, 25, "LEADER"},
                         {87, "INSPECTOR", "boss", "vhb", 25, 7, {13}, 112, 31, "ELITE_FOUR"},
                         {90, "CHAMPION", "rival1", "jhw", 25, 7, {22}, 125, 32, "CHAMPION"}};
constexpr int RIVAL = 3, PLAYERS = 135;  // the boy, then the girl

// Leaders, and the four of the league.
struct Face {
  int number;
  std::string_view picture, dyes;
};
// 113 to 115 belong to trainers 411 to 413. The picture for 410 is 112, which the class INSPECTOR
// already draws as its own.
constexpr Face FACES[] = {{106, "mentor", "wis"}, {107, "gardener", "rjw"}, {108, "boss", "yhs"},  {109, "rival1", "gjb"},
                          {110, "digger", "bjs"}, {113, "mentor", "nhb"},   {114, "scout", "sis"}, {115, "digger", "rjs"}};
// Trainer 410 gets picture 112, and each id after it the next one, so 412 gets 112 + 412 - 410 =
// 114.
constexpr int FIRST_OF_LEAGUE = 410, FIRST_FACE = 112;

// A sparring partner has one creature for each effect of a move. It knows that move and nothing else, except for a plain attack.
constexpr int MASTER = 7, SPARRING_LEVEL = 20, BUMP = 33, GLARE = 45;

// With two names both people stand beside each other, the second one a little behind.
Picture portrait(const Pictures& pictures, std::string_view names) {
  const std::vector<std::string> all = split(names, ' ');
  Picture made(SIDE, SIDE);
  // Goes from the last name to the first, so that the first person covers the second. The test
  // comes before the decrement, which lets an unsigned index count down to 0.
  for (size_t i = all.size(); i-- > 0;) {
    const Picture one = pictures.front("battle/trainers/" + all[i], Who::Person);
    // A single person stays in the middle. Of two, the first moves 12 pixels to the left, the
    // second 14 to the right and 3 up.
    const int aside = all.size() == 1 ? 0 : i ? 14 : -12, behind = i ? 3 : 0;
    // Starting at `behind` drops the top rows that would land above the picture. Tone 0 is
    // skipped, or the empty parts of the front person would wipe out the one behind.
    for (int y = behind; y < SIDE; ++y)
      for (int x = 0; x < SIDE; ++x)
        if (const uint8_t tone = one.at(x, y); tone && x + aside >= 0 && x + aside < SIDE) made.set(x + aside, y - behind, tone);
  }
  return made;
}

// The player from behind: standing, then four pictures of a throw. The head moves first, the hand last.
Picture throwing(const Picture& standing) {
  struct Pose {
    int lean, x, y;  // `lean`: of the head; `x`, `y`: the hand
  };
  constexpr Pose POSES[] = {{-3, 7, 43}, {-6, 9, 20}, {4, 24, 5}, {8, 34, 12}};
  constexpr int SHOULDER_X = 19, SHOULDER_Y = 46, COAT = 0, SKIN = 1, OUTLINE = 4;
  // Five pictures one above the other: the standing one, then one for each pose.
  Picture sheet(SIDE, SIDE * 5);
  sheet.paste(standing, 0, 0);
  int top = 0;
  for (const Pose& pose : POSES) {
    top += SIDE;
    // Draws a filled circle into the current pose. `py` is held within one picture, because a
    // spill would land in the neighbouring pose. The left edge is not tested: hands stay at x 7 or
    // more and the radius at 4 or less, so `px` is at least 3.
    auto dot = [&](double x, double y, int radius, uint8_t tone) {
      // The + 1 takes the points off the circle: with radius 3 the limit is 10, so the outermost
      // row is three pixels wide instead of one.
      for (int dy = -radius; dy <= radius; ++dy)
        for (int dx = -radius; dx <= radius; ++dx)
          if (const int px = int(x) + dx, py = int(y) + dy; dx * dx + dy * dy <= radius * radius + 1 && py >= 0 && py < SIDE && px < SIDE)
            sheet.set(px, top + py, tone);
    };
    // Shifts each row on its own, by the full `lean` at the top and by nothing at the feet. With a
    // lean of 8, a row halfway down moves by 4.
    for (int y = 0; y < SIDE; ++y) sheet.paste(standing.part(0, y, SIDE, 1), pose.lean * (SIDE - y) / SIDE, top + y);
    // The whole arm is drawn in the outline's tone first and filled afterwards with a smaller
    // radius, which leaves a rim of one pixel. Doing both dot by dot would put outlines across the
    // filled part. Of the 17 dots from shoulder to hand, the last three are skin.
    for (bool outline : {true, false})
      for (int i = 0; i <= 16; ++i)
        dot(SHOULDER_X + (pose.x - SHOULDER_X) * i / 16., SHOULDER_Y + (pose.y - SHOULDER_Y) * i / 16., outline ? 4 : 3,
            ink(i > 13 && !outline ? SKIN : COAT, outline ? OUTLINE : 1));
  }
  return sheet;
}

}  // namespace

// `dunmere` picks the family: its own trainers, other numbers for three classes and a fixed name
// for the rival. Names for the numbers go to `constants` along the way.
void writeTrainers(Cartridge& cartridge, Constants& constants, bool dunmere) {
  auto trainers = table(), classes = table(), money = table();
  Pictures pictures;
  // The number of a class as this family writes it. Use it wherever a class is written, so that
  // trainers, names and money keep matching.
  const auto number = [dunmere](const Class& kind) { return dunmere && kind.second ? kind.second : kind.id; };
  const auto face = [](const Class& kind) { return kind.face ? kind.face : kind.id; };
  const auto front = [&](int n, std::string_view picture, std::string_view dyes) {
    cartridge.sheet(ROOT + "trainers/front/" + std::to_string(n) + ".rgba", portrait(pictures, picture), colours(dyes));
  };
  for (const Class& kind : CLASSES) {
    // In Dunmere the class of the four has a name of its own instead of the one in its row.
    classes->set(number(kind), dunmere && kind.constant == "ELITE_FOUR" ? "WIND OF THE" : kind.name);
    money->set(number(kind), kind.money);
    // Goes by `face` and not by `number`, so a picture keeps its number in both families.
    front(face(kind), kind.picture, kind.dyes);
    // Names the renumbered classes, for example TRAINER_CLASS_LEADER as 25.
    if (dunmere && kind.second) constants.add("trainer_classes", "TRAINER_CLASS_" + std::string(kind.constant), kind.second);
  }
  for (const Face& own : FACES) front(own.number, own.picture, own.dyes);
  // Writes pictures 135 and 136. The dyes are the same as for backs 0 and 1 below, so a player
  // wears the same colours from both sides.
  for (int gender : {0, 1}) front(PLAYERS + gender, gender ? "scout" : "rival1", gender ? "bhr" : "rhb");
  constexpr std::tuple<int, const char*, const char*> BACKS[] = {
      {0, "player", "rhb"},
      {1, "player", "bhr"},
      {4, "mentor", "wis"},
      {5, "oldman", "gjw"}};  // the last two are for battles that show how to catch
  for (const auto& [n, picture, dyes] : BACKS)
    cartridge.sheet(ROOT + "trainers/back/" + std::to_string(n) + ".rgba",
                    throwing(pictures.back("battle/back/" + std::string(picture), Who::Person)), colours(dyes));
  std::vector<Trainer> all(std::begin(BOTH_TRAINERS), std::end(BOTH_TRAINERS));
  // The span is needed because the two arrays differ in length and so have no type in common.
  const std::span<const Trainer> own = dunmere ? std::span<const Trainer>(DUNMERE_TRAINERS) : KESTMAR_TRAINERS;
  all.insert(all.end(), own.begin(), own.end());
  for (const Trainer& trainer : all) {
    const Class& kind = *std::ranges::find(CLASSES, trainer.trainerClass, &Class::id);
    auto party = list(), things = list();
    // Goes by the constant and not by the class, since later meetings with the rival have the same
    // class. A new first meeting needs this prefix to get the simple moves.
    const bool beginner = trainer.constant.starts_with("RIVAL_FIRST");
    for (int item : kind.items)
      if (!beginner) things->append(item);
    for (const std::string& entry : split(trainer.party)) {
      auto parts = split(entry, ' ');
      // The level is written first in the text: "5 3" is species 3 at level 5.
      party->append(table({{"species", std::stoi(parts[1])}, {"level", std::stoi(parts[0])}, {"iv", 0}}));
      // Has to follow the append. Parties of a first meeting hold a single creature, so entry 1 is
      // all of it; the two moves are filled up with 0 to four.
      if (beginner) party->get(1).table()->set("moves", list({BUMP, GLARE, 0, 0}));
    }
    // The picture comes from the trainer's own `face` if there is one, then from the place in the
    // league, then from the class. LEADER_EWAN gets 106, trainer 413 gets 115 and LEADER_MINA gets
    // 105.
    trainers->set(trainer.id, table({{"class", number(kind)},
                                     {"name", dunmere && trainer.name == "{RIVAL}" ? "GALE" : trainer.name},
                                     {"gender", trainer.gender},
                                     {"pic", trainer.face                    ? trainer.face
                                             : kind.constant == "ELITE_FOUR" ? FIRST_FACE + trainer.id - FIRST_OF_LEAGUE
                                                                             : face(kind)},
                                     {"party", party},
                                     {"double", trainer.two},
                                     {"aiFlags", kind.habits},
                                     {"items", things}}));
    constants.add("trainers", "TRAINER_" + std::string(trainer.constant), trainer.id);
    // Tests the class of the row, so a champion named {RIVAL} is left out, being of class 90.
    if (trainer.trainerClass == RIVAL) trainers->get(trainer.id).table()->set("musicRole", "battleRival");
  }
  // Second names for ids that already have one: in Dunmere 410 is both TRAINER_ELITE_NORTH and
  // TRAINER_ELITE_FOUR_1.
  for (int i = 0; dunmere && i < 4; ++i) constants.add("trainers", "TRAINER_ELITE_FOUR_" + std::to_string(i + 1), 410 + i);
  const auto creatures = creatureInfo();
  for (const MoveInfo& move : sparringMoves()) {
    // The remainder keeps the index inside the list when `third` is larger than it: with 100
    // creatures, 105 would take the one at index 5. The list must not be empty.
    auto member = table({{"species", creatures[size_t(move.third) % creatures.size()].number},
                         {"level", SPARRING_LEVEL},
                         {"iv", 0},
                         {"item", 0},
                         {"moves", list({move.number, BUMP, 0, 0})}});
    // `third` makes the id, so two moves with the same one would overwrite each other. `MASTER`
    // can serve as class and as picture because its row has neither `second` nor `face`. With
    // flags of 0 the partner has no habits.
    trainers->set(SPARRING + move.third, table({{"class", MASTER},
                                                {"name", move.name},
                                                {"gender", 0},
                                                {"pic", MASTER},
                                                {"party", list({member})},
                                                {"aiFlags", 0},
                                                {"baseMoney", 1}}));
  }
  // The looks of players in the union room, by their numbers: eight men, eight women.
  constexpr int GUESTS[] = {1, 2, 4, 5, 6, 9, 1, 4, 8, 2, 5, 9, 6, 8, 2, 9};
  auto guests = table({{"trainerClass", table()}, {"trainerPic", table()}});
  // Keys count from 0 here. Guest 8 is `GUESTS[8]`, class 8, with picture 8.
  for (int i = 0; i < 16; ++i) {
    const Class& kind = *std::ranges::find(CLASSES, GUESTS[i], &Class::id);
    guests->get("trainerClass").table()->set(i, number(kind));
    guests->get("trainerPic").table()->set(i, face(kind));
  }
  cartridge.data(ROOT + "trainers/union_room_classes.tdat", guests);
  // `classes` and `money` have the same keys as the `class` field of a trainer, all from `number`.
  cartridge.data(ROOT + "trainers/trainers.tdat",
                 table({{"trainers", trainers}, {"classes", classes}, {"money", money}, {"moneyDefault", 5}}));
  auto looks = table();  // the tower lists trainers by their clothes
  // Clothes and classes share one numbering, so each number leads to itself: 25 to 25 for a LEADER
  // in Dunmere, 84 to 84 otherwise.
  for (const Class& kind : CLASSES) looks->set(number(kind), number(kind));
  cartridge.data(ROOT + "trainers/trainer_tower.tdat", table({{"facilityClassTrainerClass", looks}}));
}

}  // namespace practice::gen3
