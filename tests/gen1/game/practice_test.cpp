// The practice edition as the player gets it: imported from its cartridge, then run by its owner.
#include "practice/practice.hpp"

#include "core/allocations.hpp"
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_moves.hpp"
#include "core/ids/gen1_species.hpp"
#include "gen1/battle/battle_fx.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/creatures/kivvet.hpp"
#include "gen1/game/owner_fixture.hpp"
#include "gen1/overworld/field_defaults.hpp"
#include "gen1/overworld/overworld_controller.hpp"
#include "import/importer.hpp"
#include "practice/memory_files.hpp"
#include "tests/save/older/older.hpp"

namespace gen1 {
namespace {

struct PracticeTest : ScreenTest {
  // The owner is built from these parts at each boot, so they are set before a test body runs:
  // here the full overworld of the game and the field defaults.
  PracticeTest() { parts = {makeOverworld, seedFieldDefaults}; }
  // Runs the whole import in memory: image and manifest go in, the job is stepped until it is no
  // longer busy, and what it wrote for the edition replaces the cache of the bench. Call it before
  // newGame() or pressThroughTitle(), which boot the game from that cache.
  void insert(const std::string& edition) {
    import::MemoryFiles files;
    auto made = practice::practiceImage(edition);
    files.files["assets/practice/x.bin"] = made.image;
    files.files[core::GameVersion::find(edition)->manifest()] = made.manifest;
    import::Importer importer(files, bench.versions, bench.clock);
    // The second argument is the error text, and it is empty on success. A failure is reported
    // here, while the loop below watches only busy.
    auto job = importer.newImportJob([](const std::string&, const std::string& wrong) { EXPECT_EQ(wrong, ""); });
    job->start("assets/practice/x.bin");
    while (job->busy) job->update();
    // Old entries go first, so that nothing but the result of the import can be read.
    bench.cache.files.clear();
    // The edition and its slash are cut off, seven characters for "tobrin": "tobrin/data/a"
    // becomes "data/a". Paths without that prefix, such as the image itself, stay behind.
    for (auto& [path, bytes] : files.files)
      if (path.starts_with(edition + "/")) bench.cache.files[path.substr(edition.size() + 1)] = std::move(bytes);
    bench.versions.set(edition);
  }
};

TEST_F(PracticeTest, IsPlayedFromTheTitleToASave) {
  insert("tobrin");
  pressThroughTitle();
  // read() stops where a choice is wanted, which happens twice before the map; "da" goes one row
  // down and takes it.
  for (int i = 0; i < 2; ++i) {
    read();
    press("da");
  }
  read();
  ASSERT_EQ(game->stack->top(), game->overworld) << top();
  EXPECT_EQ(game->world()->map->id, "HOME_HOUSE_2F");
  hold("right", 20);
  frames(30);
  ASSERT_TRUE(game->writeSave());
  const int x = game->world()->player->cellX;
  // Captured after the save and kept aside. It holds the direction as well, which is why restoring
  // it at the end turns the player to the right again.
  auto record = Checkpoint::capture(*game);
  ASSERT_TRUE(record) << record.error().message;

  // This boots a new game on the same persistence, and the first row of the title now continues
  // the save.
  pressThroughTitle();
  ASSERT_EQ(game->stack->top(), game->overworld) << top();
  EXPECT_EQ(game->world()->player->cellX, x);
  EXPECT_EQ(game->world()->player->facing, "down");  // the direction is not saved
  frames(120);
  EXPECT_FALSE(game->unsaved()) << "he only looked in";
  auto restored = Checkpoint::restore(*game, *record);
  EXPECT_TRUE(restored) << restored.error().message;
  EXPECT_EQ(game->world()->player->facing, "right");
}

TEST_F(PracticeTest, AnOlderSaveGoesOnAsItWas) {
  insert("tobrin");
  // The file has to lie there before the boot, or the title would have no save to continue.
  tests::putOlderSave(bench.persistence, "save.tdat");
  pressThroughTitle();
  ASSERT_EQ(game->stack->top(), game->overworld) << top();
  EXPECT_EQ(game->world()->map->id, "HOME_TOWN");
  EXPECT_EQ(game->world()->player->cellX, 12);
  EXPECT_EQ(game->save->get("money"), 3175);
  const Ref<Creature> first = Creature::at(game->save->child("party"), 1, game->data);
  ASSERT_TRUE(first);
  EXPECT_EQ(first->species, "STARTER_GRASS");
  EXPECT_EQ(first->level, 6);
  frames(120);
  EXPECT_FALSE(game->unsaved());
  EXPECT_TRUE(game->writeSave());
}

TEST_F(PracticeTest, ALitCaveIsStillLitInItsSave) {
  insert("tobrin");
  newGame();
  frames(60);
  // Looks the world up at each call, because pressThroughTitle() replaces the game. A world of
  // another type would make the cast throw.
  auto dark = [&] { return dynamic_cast<OverworldController&>(*game->world()).dark(); };
  auto walkInto = [&](std::string_view map) {
    game->world()->startWarpTo(map, 5, 5, "down");
    frames(120);
    ASSERT_EQ(game->world()->map->id, map);
  };
  walkInto("DIM_TUNNEL");
  ASSERT_TRUE(dark());
  // Badges lie in the inventory like items, and a field move can be refused for want of one. The
  // empty answer below means that the move was accepted.
  game->save->child("inventory").set("R1_BADGE_1", 1);
  ASSERT_EQ(game->useFieldMove("FLASH", nullptr), "");
  frames(10);
  read();
  ASSERT_FALSE(dark());
  ASSERT_TRUE(game->writeSave());
  pressThroughTitle();
  ASSERT_EQ(game->world()->map->id, "DIM_TUNNEL");
  EXPECT_FALSE(dark());
  // The light outlasts a save but not a change of map, so one walk out and back must bring the
  // dark again.
  walkInto("ROUTE_10");
  walkInto("DIM_TUNNEL");
  EXPECT_TRUE(dark()) << "the light was left outside";
}

TEST_F(PracticeTest, StandingStillTakesNothingFromTheHeap) {
  insert("tobrin");
  open(480, 432);
  newGame();
  // Whatever is made on first use is made in these frames and this first draw, before the count is
  // taken.
  frames(120);
  game->draw();
  size_t before = tests::allocations;
  frames(60);
  EXPECT_EQ(tests::allocations, before);
  // Drawing is checked apart from updating, so a failure tells which of the two allocates.
  game->draw();
  EXPECT_EQ(tests::allocations, before);
}

// On every screen that a player can open, and on the map. If the player gets stuck, the failure names the seed.
TEST_F(PracticeTest, RandomPressesHurtNobodyAndNoSave) {
  insert("tobrin");
  const char* screens[] = {"StartMenu",    "BagMenu", "PartyMenu",    "KivdexMenu",  "TrainerCard",    "SaveMenu",
                           "OptionsMenu",  "TownMap", "Computer",     "BoxMenu",     "Mart",           "Nurse",
                           "PrizeCounter", "Diploma", "NamingScreen", "SlotMachine", "SurfingMinigame"};
  for (int seed = 1; seed <= 6; ++seed) {
    SCOPED_TRACE(seed);
    // The presses have a random source of their own, so the same seed gives the same presses
    // whatever the game draws from chance.
    SeededRandom fingers(seed);
    newGame();
    frames(60);
    for (int i = 0; i < 3; ++i)
      game->save->child("party").append(
          Kivvet::make(game->data, game->dataset["field"]["introSpeech"]["demoSpecies"].text(), 30 + i, chance));
    for (const char* item : {"POTION", "KIV_BALL", "TOWN_MAP", "REPEL", "ESCAPE_ROPE"}) game->save->child("inventory").set(item, 5);
    // A press may quit to the title, and there has to be a save to continue from.
    ASSERT_TRUE(game->writeSave());
    // A failed ASSERT leaves only this lambda, not the whole test.
    auto presses = [&](int count) {
      for (int i = 0; i < count; ++i) {
        // Fifteen letters for the draws 0 to 14: a comes four times in fifteen, b and each
        // direction twice, and start once.
        press(std::string(1, "aaaabblrudlruds"[fingers.draw(0, 14)]));
        frames(int(fingers.draw(0, 20)));
        if (top() == "TitleState") pressThroughTitle();  // after quitting it continues the save and starts no new game
        ASSERT_TRUE(game->stack->top());
        ASSERT_GE(game->save->get("party").table()->length(), 1u) << top();
      }
    };
    for (const char* screen : screens) {
      SCOPED_TRACE(screen);
      // The screen before may still be open, so they can pile up on the stack.
      game->screens.push(*game, screen);
      presses(60);
    }
    presses(3000);
    EXPECT_TRUE(game->writeSave());
    pressThroughTitle();
    ASSERT_EQ(game->stack->top(), game->overworld) << top();
    EXPECT_GE(game->save->get("party").table()->length(), 1u);
  }
}

TEST_F(PracticeTest, TheRivalsFirstBattleGoesOnWhereItWasLeft) {
  insert("tobrin");
  // Used twice: for the game that is recorded and for the fresh one that takes the record. The
  // starter is not added here, so the second game has to get it from the record.
  auto begin = [&] {
    newGame();
    frames(60);
    for (std::string_view flag : {flags::EVENT_FOLLOWED_MENTOR_INTO_LAB, flags::EVENT_GOT_STARTER, flags::EVENT_CHOSE_STARTER_FIRE})
      game->save->child("flags").set(flag, true);
  };
  begin();
  game->save->child("party").append(Kivvet::make(game->data, species::STARTER_FIRE, 50, chance));
  game->world()->startWarpTo(maps::MENTORS_LAB, 5, 8, "up");
  frames(60);
  hold("up", 30);
  Ref<Table> record;
  // Tries a capture every 30 frames and presses a only while there is no battle to record. The
  // loop thus stops at the first moment of the battle that can be captured, with no button pressed
  // after it.
  for (int i = 0; i < 200 && !record; ++i) {
    frames(30);
    auto kept = Checkpoint::capture(*game);
    if (kept && (*kept)->get("kind") == "battle")
      record = *kept;
    else
      press("a");
  }
  ASSERT_TRUE(record);
  begin();
  // A record is refused in another playthrough, and begin() has just started one, so its id is
  // taken over first.
  game->save->child("meta").set("playthroughId", record->get("identity")["playthroughId"]);
  auto put = Checkpoint::restore(*game, record);
  ASSERT_TRUE(put) << put.error().message;
  // Both conditions are needed: the script of the map goes on talking after the battle has left
  // the stack.
  for (int i = 0; i < 400 && (game->stack->top() != game->overworld || game->world()->runner->isRunning()); ++i) {
    press("a");
    frames(30);
  }
  EXPECT_TRUE(game->save->get("flags")[flags::EVENT_BATTLED_RIVAL_IN_MENTORS_LAB].truthy());
  EXPECT_FALSE(game->world()->npcByName("MENTORSLAB_RIVAL"));
  const int y = game->world()->player->cellY;
  hold("down", 40);
  EXPECT_GT(game->world()->player->cellY, y);
}

TEST_F(PracticeTest, ABattleGoesOnWhereItWasLeft) {
  insert("tobrin");
  newGame();
  frames(60);
  // Points into the save of this game. fight() asks for the party anew, because startNewGame()
  // comes between its two calls.
  Table& party = game->save->child("party");
  party.append(Kivvet::make(game->data, game->dataset["field"]["introSpeech"]["demoSpecies"].text(), 9, chance));
  const std::string species(party.get(1)["species"].text());
  Ref<BattleState> battle = newWild(*game, species, 4);
  // An encounter on the map fills this in; a battle made by hand has to be given it.
  battle->checkpointOrigin = table({{"kind", "wild_encounter"}, {"map", game->world()->map->id}});
  game->world()->pushBattle(battle);
  // A refusal means that the moment cannot be captured. No button is pressed in the menu, or a
  // move would be chosen before the record is taken.
  for (int i = 0; i < 100 && Checkpoint::inspect(*game).refusal; ++i) {
    frames(60);
    if (battle->phase != BattlePhase::Menu) press("a");
  }
  auto record = Checkpoint::capture(*game);
  ASSERT_TRUE(record) << record.error().message;
  EXPECT_EQ((*record)->get("kind"), "battle");

  auto fight = [&] {  // one round, to the next decision or the end
    press("aa");
    for (int i = 0; i < 100 && game->stack->top() != game->overworld && Checkpoint::inspect(*game).refusal; ++i) {
      frames(60);
      // Asked again after the frames, since the next decision may have come up in the meantime and
      // a would answer it.
      if (Checkpoint::inspect(*game).refusal) press("a");
    }
    return SaveSerializer::encode(game->save->get("party")).value();
  };
  const std::string once = fight();
  game->stack->clear();
  game->startNewGame({.intro = false});
  frames(60);
  auto put = Checkpoint::restore(*game, *record);
  ASSERT_FALSE(put);
  EXPECT_EQ(put.error().code, "wrong_playthrough");
  game->save->child("meta").set("playthroughId", (*record)->get("identity")["playthroughId"]);
  put = Checkpoint::restore(*game, *record);
  ASSERT_TRUE(put) << put.error().message;
  // The encoded party holds every value, so one different hit between the two rounds would show.
  EXPECT_EQ(fight(), once);
}

// The first turn hides the attacker, and only the animation of the second one shows it again.
TEST_F(PracticeTest, WhoAttacksFromBelowOrAboveIsSeenAgain) {
  insert("vessik");
  newGame();
  frames(60);
  game->save->child("party").append(Kivvet::make(game->data, species::FOLLOWER, 9, chance));
  Ref<BattleState> battle = newWild(*game, species::FOLLOWER, 4);
  for (std::string_view move : {moves::DIG, moves::FLY}) {
    // Set by hand, as the first turn would leave it; just the animation of the second turn is
    // played.
    battle->fx->picFxFor(battle->enemy).hidden = true;
    ASSERT_TRUE(battle->fx->startAnimation({.anim = std::string(move)}));
    // stepAnimation() answers true at the end, and 400 steps are the limit for one that does not
    // end.
    for (int i = 0; i < 400 && !battle->fx->stepAnimation(); ++i) continue;
    EXPECT_FALSE(battle->fx->picFx(*battle->enemy).hidden) << move;
  }
}

}  // namespace
}  // namespace gen1
