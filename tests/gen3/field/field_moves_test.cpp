// Field moves: when each may be used, what it answers, and what it does to the field.
#include "gen3/creatures/field_moves.hpp"

#include "gen3/field/field_bench.hpp"
#include "gen3/session/mb.hpp"

namespace gen3 {

constexpr int CUT = 15, FLY = 19, SURF = 57, STRENGTH = 70, DIG = 91, TELEPORT = 100, FLASH = 148, SWEET_SCENT = 230, TACKLE = 33;

// Builds a creature whose moves are bare numbers. Its hp is not set, so a test that depends on hp
// has to set it itself.
static Ref<Creature> knowing(std::initializer_list<int> moves, std::string_view name = "PIP") {
  auto dez = make<Creature>();
  dez->species = 7;
  dez->name = name;
  dez->maxHp = 50;
  dez->moves = list();
  for (int move : moves) dez->moves->append(move);
  return dez;
}

TEST(FieldMovesTest, NamesOfMovesHaveManySpellings) {
  auto id = [](Value move) { return FieldMoves::normalizeMoveId(move).value_or(0); };
  // Case, hyphens and spaces make no difference, and neither do two spaces in a row, as in "milk
  // drink" below. A table is read by its "id".
  for (const char* name : {"rock-smash", "Rock Smash", "ROCKSMASH"}) EXPECT_EQ(id(name), 249) << name;
  EXPECT_EQ(id("soft boiled"), 135);
  EXPECT_EQ(id("milk  drink"), 208);
  EXPECT_EQ(id(table({{"id", "cut"}})), CUT);
  // A real move that has no use in the field gives no number, just like an empty value;
  // value_or(0) turns both into 0.
  EXPECT_EQ(id("Tackle"), 0);
  EXPECT_EQ(id({}), 0);
}

struct FieldMovesIn : testing::Test {
  tests::Gen3Bench kestmar{"brakken"},
      dunlow{"garrith"};  // without a cartridge the badge flags of the second family are unknown: they do not count
  tests::PracticeGame torvane{"torvane"};
};

TEST_F(FieldMovesIn, BadgesAllowThem) {
  Game& game = *kestmar.game;
  game.flags.setFlag(Value(game.session), 0x821, true);
  // With 0x821 as the one flag set, CUT is allowed and FLASH is not. DIG passes although no
  // further flag was given.
  EXPECT_TRUE(FieldMoves::hasBadge(game, "CUT"));
  EXPECT_FALSE(FieldMoves::hasBadge(game, "FLASH"));
  EXPECT_TRUE(FieldMoves::hasBadge(game, "DIG"));
  game.session->badges = table({{"FLASH", true}, {"SURF", true}});  // as a game of another generation keeps them
  EXPECT_TRUE(FieldMoves::hasBadge(game, "FLASH"));
  // A flag that was written wins over the badges table, even when it is false: SURF is refused
  // although the table says true. FLASH has no written flag, so the table decides and allows it.
  game.session->flags->set(0x824, false);
  EXPECT_FALSE(FieldMoves::hasBadge(game, "SURF"));
  EXPECT_EQ(FieldMoves::tempSysFlags(game), (std::vector{0x803, 0x804, 0x805}));
  EXPECT_EQ(FieldMoves::menuBadgeKey(game, "WATERFALL"), "");
  EXPECT_EQ(FieldMoves::menuBadgeKey(*torvane.game, "WATERFALL"), "WATERFALL");
  EXPECT_EQ(FieldMoves::menuBadgeKey(*torvane.game, "TELEPORT"), "");
  EXPECT_EQ(FieldMoves::text(game, "TREE_CAN_BE_CUT"), "This tree looks like it can be CUT down!");
  EXPECT_EQ(FieldMoves::text(game, "BADGE_REQUIRED"), "");
}

TEST_F(FieldMovesIn, TheFirstWhoKnowsItDoesIt) {
  Game& game = *kestmar.game;
  // The egg stands first and knows SURF, but eggs are passed over. Slots count from 0, so the
  // third member is slot 2.
  const Ref<Creature> egg = knowing({SURF}), third = knowing({TACKLE, SURF});
  egg->isEgg = true;
  game.session->party = list({egg, knowing({CUT}), third});
  EXPECT_EQ(FieldMoves::partyMoveUser(game, "SURF").dez, third);
  EXPECT_EQ(FieldMoves::partyMoveUser(game, "SURF").slot, 2);
  EXPECT_EQ(FieldMoves::partyMoveUser(game, "FLY").slot, FieldMoves::NOBODY);

  // The hook captures this variable by reference, so each assignment below changes its next answer
  // without another wrap. An answer counts if it is the very object in the party and not an egg;
  // an equal copy is turned down.
  Ref<Creature> answer = third->copy();
  kestmar.runtime.wrap(
      events::Hook::FieldmoveEligibility, [&](events::Next, Args) -> Results { return Value(answer); }, "mod");
  EXPECT_FALSE(FieldMoves::partyMoveUser(game, "FLY").dez) << "a copy is not of the party";
  answer = egg;
  EXPECT_FALSE(FieldMoves::partyMoveUser(game, "FLY").dez);
  // The hook's choice stands although this creature knows no FLY, so a mod can let somebody do a
  // move he has not learned.
  answer = third;
  EXPECT_EQ(FieldMoves::partyMoveUser(game, "FLY").slot, 2);
}

// Each row: what the menu answers in a place.
TEST_F(FieldMovesIn, TheMenuAnswers) {
  const auto tree = make<ObjectEvent>();
  tree->localId = 4;
  tree->def = table({{"graphicsId", 95}});
  // The plain context that the rows start from. with() copies it and changes the copy, so no row
  // affects another.
  const auto nothing = FieldMoveContext{.dez = knowing({CUT})};
  auto with = [&](auto change) {
    FieldMoveContext context = nothing;
    change(context);
    return context;
  };
  using C = FieldMoveContext;
  // Sets the eight flags 0x820 to 0x827 for kestmar, so that its refusals below come from the
  // place and not from a missing badge. The game of torvane gets none, which the check after the
  // loop uses.
  for (int badge = 0; badge < 8; ++badge) kestmar.game->flags.setFlag(Value(kestmar.game->session), 0x820 + badge, true);
  struct Row {
    Game& game;
    std::string_view move;
    FieldMoveContext context;
    std::string_view answer;  // an action, or the key of a refusal's text
  } rows[] = {
      {*kestmar.game, "HEADBUTT", nothing, "CANT_USE_HERE"},
      {*kestmar.game, "CUT", nothing, "CUT_NOTHING"},
      {*kestmar.game, "CUT", with([&](C& c) { c.facingObject = tree; }), "cut_tree"},
      {*kestmar.game, "CUT", with([](C& c) { c.hasCuttableGrass = true; }), "cut_grass"},
      {*kestmar.game, "CUT", with([&](C& c) {
         // The door comes before the tree: he faces a tree here too, yet the answer is not
         // "cut_tree". In the next row he stands in the same cell but looks left with nothing
         // before him, and the cut is refused.
         c.mapId = "BK_ISLANDCHAIN_VALLEY";
         c.x = 24;
         c.y = 25;
         c.facing = "up";
         c.facingObject = tree;
       }),
       "valley_door"},
      {*kestmar.game, "CUT", with([](C& c) {
         c.mapId = "BK_ISLANDCHAIN_VALLEY";
         c.x = 24;
         c.y = 25;
         c.facing = "left";
       }),
       "CUT_NOTHING"},
      {*kestmar.game, "STRENGTH", nothing, "strength"},
      {*dunlow.game, "STRENGTH", nothing, "CANT_USE_HERE"},
      {*dunlow.game, "STRENGTH", with([](C& c) { c.chamber = "STRENGTH"; }), "braille_dunlow_strength"},
      {*kestmar.game, "FLASH", nothing, "CANT_USE_HERE"},
      {*kestmar.game, "FLASH", with([](C& c) { c.isCave = true; }), "flash"},
      {*kestmar.game, "SURF", with([](C& c) { c.isSurfing = c.isFastCurrent = true; }), "ALREADY_SURFING"},
      {*kestmar.game, "SURF", with([](C& c) { c.isFacingWater = true; }), "surf"},
      {*kestmar.game, "WATERFALL", with([](C& c) {
         // Swimming before a waterfall is not enough, he must also look up. The next row differs
         // in nothing but the direction.
         c.isSurfing = c.isFacingWaterfall = true;
         c.facing = "left";
       }),
       "CANT_USE_HERE"},
      {*kestmar.game, "WATERFALL", with([](C& c) {
         c.isSurfing = c.isFacingWaterfall = true;
         c.facing = "up";
       }),
       "waterfall"},
      {*kestmar.game, "FLY", with([](C& c) { c.mapType = 5; }), "CANT_USE_HERE"},
      {*kestmar.game, "FLY", with([](C& c) { c.mapType = 6; }), "fly"},
      {*kestmar.game, "DIG", with([](C& c) { c.isCave = true; }), "CANT_USE_HERE"},
      {*dunlow.game, "DIG", with([](C& c) {
         // The chamber does not replace the general condition for DIG: without canEscapeRope the
         // move is refused here as well. With it, the chamber turns the plain "dig" into its own
         // action.
         c.isCave = true;
         c.chamber = "DIG";
       }),
       "CANT_USE_HERE"},
      {*dunlow.game, "DIG", with([](C& c) {
         c.isCave = c.canEscapeRope = true;
         c.chamber = "DIG";
       }),
       "braille_dunlow_dig"},
      {*torvane.game, "DIG", with([](C& c) {
         // The same context as in the row before, but this game does not look at the chamber and
         // digs as usual.
         c.isCave = c.canEscapeRope = true;
         c.chamber = "DIG";
       }),
       "dig"},
      {*kestmar.game, "SWEET_SCENT", nothing, "CANT_USE_HERE"},
      {*torvane.game, "SECRET_POWER", nothing, "CANT_USE_HERE"},
  };
  for (const Row& row : rows) {
    const FieldMoveResult result = FieldMoves::fromMenu(row.game, row.move, row.context);
    const std::string what = std::string(row.move) + " → " + std::string(row.answer);
    // The case of the first letter tells the two kinds of answers apart: actions are written
    // small, and keys of refusals in capitals. A new row has to keep to this, or the wrong branch
    // below checks it.
    EXPECT_EQ(result.ok, std::islower(row.answer[0]) != 0) << what;  // refusals may have no text here
    if (result.ok)
      EXPECT_EQ(result.action, row.answer) << what;
    else
      EXPECT_EQ(result.text, FieldMoves::text(row.game, row.answer)) << what;
  }
  // A tree is in front of him, so the place allows the cut. The badge is what is missing, and the
  // result names it for the caller.
  const FieldMoveResult refused = FieldMoves::fromMenu(*torvane.game, "CUT", with([&](C& c) { c.facingObject = tree; }));
  EXPECT_FALSE(refused.ok);
  EXPECT_EQ(refused.badge, "CUT");
}

TEST_F(FieldMovesIn, SharingHpCostsAFifth) {
  const Ref<Creature> user = knowing({208}), friendly = knowing({TACKLE});
  // Sets the hp and asks the menu again. The cost is a fifth of maxHp, here 50 / 5 = 10, and the
  // user must have more than that: 10 is refused, 11 is enough and leaves him 1.
  auto ask = [&](int hp) {
    user->hp = hp;
    return FieldMoves::fromMenu(*kestmar.game, "milk drink", {.dez = user});
  };
  EXPECT_FALSE(ask(10).ok);
  EXPECT_EQ(ask(11).cost, 10);
  friendly->hp = 45;
  // The user still has the 11 hp from the last question and comes down to 1. The other would reach
  // 45 + 10 = 55 but is capped at his maxHp of 50.
  const auto moved = FieldMoves::softboiledTransfer(user, friendly, 10);
  EXPECT_TRUE(moved.ok);
  EXPECT_EQ(moved.user, 1);
  EXPECT_EQ(moved.recipient, 50);
  // Neither somebody without hp nor somebody with full hp can receive any, and the user cannot
  // choose himself.
  for (int hp : {0, 50}) {
    friendly->hp = hp;
    EXPECT_FALSE(FieldMoves::softboiledTargetOk(user, friendly)) << hp;
  }
  EXPECT_FALSE(FieldMoves::softboiledTargetOk(user, user));
  // A fifth of 4 is 0 in whole numbers, so nothing could be given, and the move is refused even at
  // full hp.
  user->maxHp = 4;
  EXPECT_FALSE(ask(4).ok);
}

TEST_F(FieldMovesIn, ABoulderMovesUntilTheNextMap) {
  Game& game = *kestmar.game;
  // No badge is given in this test. In kestmar the flag 0x805 is enough for the move to count as
  // active; in torvane its flag 0x881 does not count until the badge is there too.
  game.flags.setFlag(Value(game.session), 0x805, true);
  EXPECT_TRUE(FieldMoves::tryStrengthOW(game, {}).alreadyActive);
  torvane.game->flags.setFlag(Value(torvane.game->session), 0x881, true);
  EXPECT_FALSE(FieldMoves::tryStrengthOW(*torvane.game, {}).alreadyActive) << "not without the badge";
}

// --- grass

TEST(FieldMovesTest, MowsNineCells) {
  std::map<std::pair<int, int>, int> cells;
  for (int y = 0; y < 5; ++y)
    for (int x = 0; x < 5; ++x) cells[{x, y}] = 0x00D;
  cells[{1, 1}] = 0x001;
  // at() throws for a cell that is not in the map, so reading or writing outside the 5 by 5 field
  // would make the test fail.
  auto read = [&](int x, int y) { return cells.at({x, y}); };
  auto write = [&](int x, int y, int mid) { cells.at({x, y}) = mid; };
  // Of the nine cells around (2, 2), (1, 1) is already 0x001 and (3, 3) is refused by the last
  // function, which leaves 7. Cells with x = 0 lie outside the square and keep their grass.
  EXPECT_EQ(FieldMoves::mowGrass3x3(2, 2, read, write, [](int x, int y) { return !(x == 3 && y == 3); }), 7);
  EXPECT_EQ(cells.at({2, 2}), 0x001);
  EXPECT_EQ(cells.at({3, 3}), 0x00D);
  EXPECT_EQ(cells.at({0, 2}), 0x00D);
}

// Letters: t tall grass, e the edge of long grass, X tall grass that is blocked, u tall grass a floor higher.
static std::string planned(std::string_view rows, bool hyper) {
  // A row is five letters and its line break, six characters in all, so (3, 1) is found at 1 * 6 +
  // 3 = 9. The player stands in the middle, at (2, 2).
  auto at = [&](int x, int y) { return rows[size_t(y * 6 + x)]; };
  const CutGrassQuery query{
      .x = 2,
      .y = 2,
      .elevation = 3,
      .elevationAt = [&](int x, int y) { return at(x, y) == 'u' ? 4 : 3; },
      .behavior =
          [&](int x, int y) {
            const char letter = at(x, y);
            // Blocked and higher cells count as tall grass too, so that only impassable or
            // elevationAt can keep them out of the plan.
            return letter == 'e' ? MB::id("LONG_GRASS_SOUTH_EDGE") : letter == '.' ? std::optional<int>() : MB::id("TALL_GRASS");
          },
      .impassable = [&](int x, int y) { return at(x, y) == 'X'; }};
  const auto plan = FieldMoves::cutGrassPlan(query, hyper);
  if (!plan) return "nothing";
  std::string cells;
  for (const Cell& cell : plan->cells) cells += std::to_string(cell.x) + std::to_string(cell.y) + " ";
  return cells;
}

TEST(FieldMovesTest, PlansACut) {
  // Edges of long grass do not make a cut by themselves. With one cell of tall grass beside them,
  // as in the next line, they are cut along with it, while the grass a floor higher is left out.
  EXPECT_EQ(planned(".....\n.eee.\n.....\n.....\n.....\n", false), "nothing");
  EXPECT_EQ(planned(".....\n.eet.\n.u...\n.....\n.....\n", false), "11 21 31 ");
  // The blocked cell itself is cut, since it is in the inner square. It only keeps the cut from
  // reaching (2, 0) behind it.
  EXPECT_EQ(planned("..t..\n..X..\n.....\n.....\n.....\n", true), "21 ") << "nobody reaches over a wall";
  EXPECT_EQ(planned("....t\n....t\n....t\n....t\n.....\n", true), "40 41 42 43 ");
  // (4, 0) lies behind the higher cell (3, 1) and (4, 2) behind the blocked (3, 2), so both drop
  // out. (4, 3) lies behind the free (3, 3) and stays. Of the inner cells, (3, 2) is cut and (3,
  // 1) is not, being on another floor.
  EXPECT_EQ(planned("....t\n...u.\n...Xt\n....t\n.....\n", true), "32 43 ") << "each by its own inner cell";
}

TEST(FieldMovesTest, PushesOneCell) {
  ObjectEvent boulder;
  boulder.cellX = boulder.cellY = 5;
  // The function calls every cell free, so "inwards" below can fail for no other reason than that
  // it is not a direction.
  const auto push = FieldMoves::canPushBoulder(&boulder, "left", [](int, int) { return true; });
  EXPECT_TRUE(push.passable);
  EXPECT_EQ(push.x, 4);
  EXPECT_FALSE(FieldMoves::canPushBoulder(&boulder, "inwards", [](int, int) { return true; }).passable);
}

}  // namespace gen3
