// The safari, and a creature that roams from map to map.
#include "gen3/field/fight_bench.hpp"
#include "gen3/field/roamer.hpp"
#include "gen3/field/safari_park.hpp"
#include "gen3/field/step_events.hpp"
#include "gen3/field/travel.hpp"
#include "tests/gen3/field/journey_fixture.hpp"

namespace gen3 {

// Runs safari and roamer through real talks, fights and steps. Most of the state looked at here
// lives in the session's tables, which the tests also change directly to reach an end quickly.
struct SafariAndRoamer : testing::Test {
  FightBench in{"brakken"};
  void SetUp() override {
    in.enter("HOME_TOWN", 4, 14);
    in.give({33, 47}, 20);
  }
  Gen3Session& session() { return *in.game->session; }
  // Presses on through whatever is left to read until no message is open, the field is free and no
  // warp is running, or until 100 rounds are over.
  void readOn() {
    for (int i = 0; i < 100 && (in.ui.message.isOpen() || in.field().isLocked() || in.field().warpBusy()); ++i) {
      in.steps(8);
      in.press("a");
      in.game->map.mapSetup = false;
    }
  }
};

TEST_F(SafariAndRoamer, ASafariEndsAtItsGate) {
  auto& park = static_cast<SafariPark&>(*in.game->small.safari);
  for (const char* end : {"balls", "steps"}) {
    in.enter("MEADOW", 20, 9, "up");  // in front of a person who asks a question
    in.press("a");
    for (int i = 0; i < 100 && in.field().isLocked(); ++i) {
      in.steps(8);
      in.press("a");
    }
    // Flag 0x800 goes with the safari: it is set on the way in and has to be cleared again at the
    // end.
    EXPECT_TRUE(in.flag(0x800) && park.isActive(session()) && park.balls(session()) == SafariPark::BALLS);
    // The player is moved away from the gate, so standing at (20, 9) afterwards proves that the
    // end of the safari brought them back.
    in.field().resetPlayer(10, 9, "up");
    if (end == std::string("balls")) {
      ASSERT_TRUE(in.field().battles->startWild({.species = 7, .level = 3}));
      ASSERT_TRUE(in.arrive());
      EXPECT_TRUE(in.battle.state()->safari && in.battle.state()->safariState->get("balls") == SafariPark::BALLS);
      // The battle keeps its own safari state, but the session's count is what the field looks at
      // afterwards. It is emptied by hand and the fight ended with the matching result.
      session().safari->set("balls", 0);
      in.battle.abort("no_safari_balls");
    } else {
      // With one step left, the next one ends the safari. step() itself reports nothing; the
      // ending waits until showPending() is called.
      session().safari->set("steps", 1);
      EXPECT_FALSE(in.field().stepEvents->step());
      EXPECT_TRUE(in.field().stepEvents->showPending());
    }
    in.steps(2);
    EXPECT_TRUE(in.field().isLocked()) << end;
    readOn();
    EXPECT_FALSE(in.flag(0x800) || park.isActive(session()) || in.field().isLocked()) << end;
    EXPECT_TRUE(in.avatar().cellX == 20 && in.avatar().cellY == 9) << end;
  }
}

TEST(SafariParkTest, EndsWhenThePlayerLeavesTheMeadow) {
  const struct { const char *edition, *neighbour; } EDITIONS[] = {{"brakken", "SECOND_TOWN"}, {"torvane", "HOME_TOWN"}};
  for (const auto& edition : EDITIONS) {
    tests::Journey way(edition.edition);
    const std::string town = way.id(edition.neighbour);
    // Three ways out that do not pass the gate. Each must end the safari, or it would still be
    // running on a map where it has no place.
    const std::pair<const char*, std::function<void()>> WAYS[] = {
        {"on foot", [&] { way.field().map->load(town, {.x = 10, .y = 6}); }},
        {"by air", [&] { way.field().travel->flyTo(way.game->catalog.mapSection(town).value(), {}); }},
        {"by a rope", [&] { way.field().travel->respawnAtHeal({.fieldMove = true}); }}};
    for (const auto& [how, leave] : WAYS) {
      // A fresh start for each way, since the one before has already left the meadow.
      way.begin("MEADOW", 10, 10);
      static_cast<SafariPark&>(*way.game->small.safari).enter();
      leave();
      EXPECT_NE(way.session().map, way.id("MEADOW")) << how;
      EXPECT_FALSE(way.game->small.safari->isActive(way.session())) << edition.edition << ' ' << how;
    }
  }
}

TEST_F(SafariAndRoamer, TheRoamerKeepsItsHpAndStatus) {
  auto& guest = static_cast<WanderingDez&>(*in.game->small.roamer);
  // Before release() there is nothing to meet, on whatever map the player is.
  EXPECT_TRUE(guest.tryEncounter(session(), session().map, "land").isNone());
  guest.release(7);
  // The roamer is put on the player's map, since it can be met only where it is.
  session().roamer->set("map", session().map);
  auto meet = [&] {
    Value met;
    // A meeting is a matter of chance, so it is tried up to 99 times and stops at the first
    // success.
    for (int i = 0; i < 99 && met.isNone(); ++i) met = guest.tryEncounter(session(), session().map, "land");
    return met;
  };
  EXPECT_TRUE(guest.tryEncounter(session(), "BK_NOWHERE", "land").isNone());
  for (const char* result : {"run", "win"}) {
    ASSERT_TRUE(in.field().startWild(meet(), {}));
    ASSERT_TRUE(in.arrive());
    Gen3BattleState& st = *in.battle.state();
    EXPECT_TRUE(st.roamer && st.at(1)->dez->level == 50);
    const bool again = result == std::string("win");
    // The first fight leaves it with 5 HP and ends in "run"; the second must begin with exactly
    // those 5. Then it is beaten with 0 HP, after which it roams no more.
    EXPECT_EQ(st.at(1)->dez->hpLeft() == 5, again);
    st.at(1)->dez->hp = again ? 0 : 5;
    in.battle.abort(result);
  }
  EXPECT_FALSE(session().roamer->get("active").truthy());
}

TEST(WanderingDezTest, ChangesItsMapWithThePlayer) {
  FightBench isles("torvane");
  isles.enter("MEADOW", 6, 7, "up");
  isles.give({33});
  isles.press("a");  // its shepherd
  for (int i = 0; i < 300 && isles.field().isLocked(); ++i) {
    isles.steps(8);
    isles.press("a");
  }
  // The Ref points to the session's own table, so each change of map below can be read from it
  // without fetching it again.
  const Ref<base::Table> guest = isles.game->session->roamer;
  ASSERT_TRUE(guest && guest->get("active").truthy() && guest->get("species") == 35);
  std::set<std::string> seen;
  for (int i = 0; i < 60; ++i) {
    isles.game->small.roamer->onMapChange(*isles.game->session, "TN_MEADOW");
    seen.emplace(guest->get("map").text());
  }
  // Sixty changes give chance enough room to reach all four maps. As the sets must be equal, the
  // roamer may not turn up anywhere else either.
  EXPECT_EQ(seen, (std::set<std::string>{"TN_ASHFIELD", "TN_CRATER_CITY", "TN_MEADOW", "TN_SOUND"}));
}

}  // namespace gen3
