// A battle on the screen until one side has lost: nothing waits for ever.
#include "gen3/battle/battle.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/creatures/trainers.hpp"
#include "gen3/game/owner_fixture.hpp"
#include "gen3/items/bag.hpp"

namespace gen3 {

// Fights battles of three kinds to their end, first with random presses and then twice over, to
// compare a battle that is shown with one that is not. options() builds the start of a battle and
// clears end, the battle's callback fills it, and the loops press on until it is no longer empty.
// begin() must come first, since options() copies the first three creatures of the session.
struct WholeBattles : OwnerTest {
  std::string end;
  void begin(const std::string& edition) {
    boot(edition);
    game->newGame({.action = BootAction::NewGame, .name = "ANA"});
    for (int species : {7, 9, 11}) Party::giveDez(*game, *game->session, species, 30);
    Bag::add(*game->itemsData, *game->session->bag, 1, 5);
    frames(60);
  }
  BattleStartOptions options(int kind) {
    end.clear();
    auto party = list();
    // Copies, so that damage from one battle does not reach the session and the next one starts
    // with a fresh party. Places count from 1.
    for (int place = 1; place <= 3; ++place) party->append(Party::at(*game->session, place, game->kivvet)->copy());
    // Kind 0 is a wild creature, 1 a trainer and 2 a double battle against the same trainer, who
    // replaces the wild foe below.
    BattleStartOptions made{.playerParty = party, .foe = table({{"species", 5}, {"level", 20}}), .wild = !kind, .isDouble = kind == 2};
    if (kind) made.foe = game->trainers->foeFromId(410);
    made.onDone = [this](std::string_view result, Gen3BattleState&) { end = result; };
    return made;
  }
  void play(const std::string& what) {  // presses any button
    SCOPED_TRACE(what);
    static constexpr const char* KEYS[] = {"a", "a", "a", "a", "b", "b", "up", "down", "left", "right"};
    // A fixed seed, so that a battle that gets stuck does so again with the same presses.
    SeededRandom thumb{3};
    for (int i = 0; i < 20000 && end.empty(); ++i) {
      frames(7);
      press(KEYS[thumb.draw(0, 9)]);
    }
    if (!end.empty()) return;
    // Reached only if 20000 presses brought no result; the phase, the turn and the open screens
    // tell where it hangs.
    ADD_FAILURE() << "phase " << int(game->battle->phase()) << " turn " << game->battle->state()->turn << " screens "
                  << game->stack->states.size();
  }
};

TEST_F(WholeBattles, EachKindComesToAnEnd) {
  for (const char* edition : {"brakken", "torvane", "garrith"}) {
    begin(edition);
    for (int kind : {0, 1, 2}) {
      ASSERT_TRUE(game->battle->start(options(kind)));
      play(std::string(edition) + " " + std::to_string(kind));
      frames(200);
    }
  }
}

// The same draws and the same events, with the screen and without it.
TEST_F(WholeBattles, TheScreenChangesNothing) {
  begin("torvane");
  for (int kind : {0, 1, 2}) {
    std::array<std::string, 2> told;
    for (size_t watched : {0, 1}) {
      // Both passes start from the same two seeds, so a difference can only come from the screen.
      GbaRandom chance(77);
      game->rng.main.seed = 5;
      BattleStartOptions how = options(kind);
      how.rng = &chance;
      how.autoFight = true;
      how.headless = !watched;
      const Adapter* adapter = nullptr;
      // Kept from the start, because the callback at the end reads the events from it.
      how.onStarted = [&](Gen3BattleState&) { adapter = game->battle->adapter(); };
      how.onDone = [&](std::string_view result, Gen3BattleState&) {
        for (const BattleEvent& event : adapter->events)
          told[watched] += std::to_string(int(event.kind)) + event.text + event.name + std::to_string(event.to) + "\n";
        end = result;
        // The state of the generator is added as well, so one draw too many is noticed even when
        // the events agree.
        told[watched] += end + chance.state();
      };
      ASSERT_TRUE(game->battle->start(how));
      for (int i = 0; i < 6000 && end.empty(); ++i) {
        frames(7);
        press("a");
      }
      ASSERT_FALSE(end.empty());
      frames(100);
    }
    EXPECT_EQ(told[0], told[1]) << kind;
  }
}

}  // namespace gen3
