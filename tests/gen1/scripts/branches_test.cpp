// Beside the straight road: another starter, no room, no money. Nothing is given twice, and nothing is taken for nothing.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_species.hpp"
#include "creatures/boxes.hpp"
#include "gen1/scripts/stage.hpp"

namespace gen1 {
namespace {

// Checks script branches that depend on what the player chose or lacks. The first case runs a
// single script row under different starter flags; the second walks each giver from refusal to
// gift on one Stage, comparing flag, money and party after every talk.
TEST(Branches, TheRivalAnswersEachStarter) {
  constexpr ScriptRow BATTLE[] = {{"rival_battle", "OPP_RIVAL2", 4}};
  // The row names party 4, and the starter flag adds 0, 1 or 2 to it, which gives 4, 5 and 6.
  const std::pair<std::string_view, const char*> choices[] = {{flags::EVENT_CHOSE_STARTER_FIRE, "battle OPP_RIVAL2 4"},
                                                              {flags::EVENT_CHOSE_STARTER_WATER, "battle OPP_RIVAL2 5"},
                                                              {flags::EVENT_CHOSE_STARTER_GRASS, "battle OPP_RIVAL2 6"}};
  for (auto [flag, battle] : choices) {
    Stage stage;
    stage.addTrainer("OPP_RIVAL2", 12);
    stage.addMap(maps::ROUTE_1);
    stage.ow->enter(maps::ROUTE_1, 3, 3, "up");
    stage.set(flag);
    EXPECT_EQ(stage.run(BATTLE)[0], battle);
  }
}

TEST(Branches, CreaturesWaitUntilThereIsRoomAndMoney) {
  struct Giver {
    const char* edition;
    std::string_view map, text, species, flag;
    // A price of 0 marks a gift: the attempt with too little money is skipped, and the 1000 must
    // stay untouched.
    int price = 0;
  };
  const Giver givers[] = {
      {"tobrin", maps::MT_CRAG_KIVCENTER, texts::TEXT_MTCRAGKIVCENTER_SALESMAN, species::FLOPFISH, flags::EVENT_BOUGHT_FLOPFISH, 500},
      {"tobrin", maps::CORP_CO_7F, texts::TEXT_CORPCO7F_CORP_WORKER_M1, species::SEASTEED, flags::EVENT_GOT_SEASTEED},
      {"vessik", maps::ROUTE_24, texts::TEXT_ROUTE24_STARTER_GIVER, species::STARTER_FIRE, flags::EVENT_54F},
  };
  for (const Giver& giver : givers) {
    SCOPED_TRACE(giver.species);
    Stage stage(giver.edition);
    stage.addSpecies(giver.species);
    // Cutting five characters drops "TEXT_" and leaves the name of the object on the map.
    stage.addMap(giver.map, {{giver.text.substr(5)}});
    stage.ow->enter(giver.map, 3, 3, "up");
    Table& save = *stage.game->save;
    // Five companions leave one place free, so the first refusal can only be due to the money: 499
    // against a price of 500.
    for (int i = 0; i < 5; ++i) stage.join("MOSS");
    auto owned = [&] {
      int count = 0;
      for (const auto& [place, creature] : save.child("party")) count += creature["species"] == giver.species;
      return count;
    };
    if (giver.price) {
      save.set("money", giver.price - 1);
      stage.talk(giver.text);
      EXPECT_EQ(save.get("money"), giver.price - 1);
      EXPECT_EQ(owned(), 0);
    }
    save.set("money", 1000);
    Ref<creatures::Creature> last = stage.join("MOSS");
    while (creatures::Boxes::deposit(save, Kivvet::make(stage.game->data, "MOSS", 5, stage.chance))) {
    }
    // Now 1000 would be enough, but party and boxes are full. Neither the flag nor the money may
    // change, or the creature would be lost or paid for in vain.
    stage.talk(giver.text);
    EXPECT_FALSE(stage.has(giver.flag)) << "nobody has room for it";
    EXPECT_EQ(save.get("money"), 1000);

    save.child("party").set(6, Value());
    for (int i = 0; i < 2; ++i) {  // the second time nothing is given
      stage.talk(giver.text);
      EXPECT_TRUE(stage.has(giver.flag));
      // Both rounds expect the same sum: for the salesman 500 remain after the first talk and also
      // after the second.
      EXPECT_EQ(save.get("money"), 1000 - giver.price);
      EXPECT_EQ(owned(), 1);
    }
  }
}

}  // namespace
}  // namespace gen1
