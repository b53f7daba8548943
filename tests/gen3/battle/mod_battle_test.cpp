// What mods add to battles: it is found by name, called at its moment, and harmless where it fails.
#include "gen3/battle/mod_battle.hpp"

#include "gen3/battle/battle_text_fixture.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/hit.hpp"
#include "gen3/battle/party_view.hpp"

using namespace gen3;
using base::function;
using base::list;
using base::Results;
using base::table;
using base::Value;
using tests::BattleTextFixture;

namespace {

// Tests how the engine calls what mods register: move effects, statuses, trainers' minds, type
// changes and animations. The fixture points the engine's texts at its own table of registries,
// bring() puts records into it, and the engine looks them up by id when their moment comes. The
// function of a move effect gets a context, whose steps act on the battle while it runs. An error
// thrown by a mod doesn't stop the battle but reaches the sink, which gathers its text in errors.
struct ModdedBattleFixture : BattleTextFixture {
  ModdedBattleFixture() {
    words.registries = data.get();
    game->runtime.setErrorSink([this](std::string_view, std::string_view text) { errors.emplace_back(text); });
  }
  // Bringing a record under an id already in use replaces the old one; the tests use this to
  // change a mod's behaviour halfway.
  void bring(const char* registry, const char* id, const Value& record) { data->child(registry).set(id, record); }
  base::Ref<base::Table> data = table();
  std::vector<std::string> errors;
};

Value fails() {
  return function([](Args) -> Results { throw std::runtime_error("oh no"); });
}

}  // namespace

TEST(ModsInBattle, AMoveOfTheirOwn) {
  ModdedBattleFixture fixture;
  base::Value kept;
  auto run = function([&kept](Args a) {
    kept = a[0];
    // Calls a step as a mod does, with the context itself as the first argument, and gives back
    // the first result.
    auto call = [&](const char* name, std::initializer_list<Value> rest) {
      std::vector<Value> all{a[0]};
      all.insert(all.end(), rest);
      return a[0][name].function()->call(all)[0];
    };
    // The fraction is cut off, not rounded: 5.7 does 5 damage, as the HP below confirm.
    EXPECT_EQ(call("damage", {a[0]["target"], 5.7}), 5);
    EXPECT_TRUE(call("changeStage", {a[0]["user"], "special", 2})["failed"].isNone());
    // A status that nobody registered gives a failed result, whereas a battler that doesn't exist
    // throws, as seen two steps on.
    EXPECT_TRUE(call("inflict", {a[0]["target"], "nothing"})["failed"].truthy());
    const Value lines = call("inflict", {a[0]["target"], "soaked"});
    EXPECT_THROW(call("damage", {"somebody", 5}), std::invalid_argument);
    return Results(lines);
  });
  fixture.bring("gen3Statuses", "soaked", table({{"label", "wet feet"}}));
  // Effect and power are set to 0, so that only modEffect says what the move does.
  MoveRow row = fixture.move(33);
  row.effect = row.power = 0;
  row.modEffect = "splash";
  MoveUse use{.adapter = fixture.adapter, .st = *fixture.st, .user = &fixture.at(0), .target = &fixture.at(1), .move = row};
  EXPECT_FALSE(mod_battle::effectRecord(*fixture.st, row));
  fixture.bring("gen3MoveEffects", "splash", table({{"kind", "primary"}, {"run", run}}));
  const int hp = Adapter::hp(&fixture.at(1));
  EXPECT_TRUE(mod_battle::runPrimary(use, mod_battle::effectRecord(*fixture.st, row)));
  EXPECT_FALSE(use.now.failed);
  EXPECT_EQ(Adapter::hp(&fixture.at(1)), hp - 5);
  EXPECT_EQ(fixture.at(0).stages->spAtk, 2);
  EXPECT_TRUE(fixture.at(1).modStatus == "soaked" && mod_battle::label(*fixture.st, fixture.at(1)) == "wet feet");
  EXPECT_TRUE(fixture.adapter.events.back().text.ends_with("was afflicted by wet feet!"));
  // The context is good only while run is running; a step called on it later throws.
  const Value late[] = {kept, "too late"};
  EXPECT_THROW(kept["say"].function()->call(late), std::runtime_error);

  fixture.bring("gen3MoveEffects", "splash", table({{"kind", "primary"}, {"run", fails()}}));
  // Run twice to show that the same error is reported once, though runPrimary answers false both
  // times.
  for (int i = 0; i < 2; ++i) EXPECT_FALSE(mod_battle::runPrimary(use, mod_battle::effectRecord(*fixture.st, row)));
  EXPECT_EQ(fixture.errors.size(), 1u);
}

// Built-in steps that a mod's move uses: each is tested, shown and said once, whatever the mod returns.
TEST(ModsInBattle, AMoveMadeOfKnownOnes) {
  struct Case {
    const char* step;
    std::vector<Value> given;
    // The battler whose stage moves: 0 is the user, 1 the target.
    int position;
    Stat stat;
    int by;
  };
  const Case CASES[] = {{"growl", {}, 1, Stat::Attack, -1},
                        {"tailWhip", {}, 1, Stat::Defense, -1},
                        {"leer", {}, 1, Stat::Defense, -1},
                        {"harden", {}, 0, Stat::Defense, 1},
                        {"swordsDance", {}, 0, Stat::Attack, 2},
                        {"agility", {}, 0, Stat::Speed, 2},
                        {"amnesia", {}, 0, Stat::SpDef, 2},
                        {"statUp", {"evasion", 3}, 0, Stat::Evasion, 3},
                        {"statDown", {"speed", -2}, 1, Stat::Speed, -2},
                        {"multiUp", {list({"spAtk", "speed"})}, 0, Stat::Speed, 1}};
  for (const Case& c : CASES) {
    ModdedBattleFixture fixture;
    fixture.bring("gen3MoveEffects", "known", table({{"kind", "primary"}, {"run", function([&](Args a) {
                                                                             std::vector<Value> all{a[0]};
                                                                             all.insert(all.end(), c.given.begin(), c.given.end());
                                                                             return a[0][c.step].function()->call(all);
                                                                           })}}));
    MoveRow row = fixture.move(33);
    row.effect = row.power = 0;
    row.accuracy = 100;
    row.modEffect = "known";
    // First from 0, then from the limit in the same direction, where the stage can't go further.
    for (int stage : {0, c.by > 0 ? 6 : -6}) {
      fixture.adapter.events.clear();
      (*fixture.at(c.position).stages)[c.stat] = stage;
      // multiUp raises two stats, and spAtk would still rise if it didn't start at the limit as
      // well.
      if (c.step == std::string("multiUp")) fixture.at(0).stages->spAtk = stage;
      // Lowering aims at the target and takes an accuracy draw; raising one's own stages takes
      // none.
      if (c.by < 0) fixture.draws.add({1});  // it hits
      MoveUse use{.adapter = fixture.adapter, .st = *fixture.st, .user = &fixture.at(0), .target = &fixture.at(1), .move = row};
      EXPECT_TRUE(mod_battle::runPrimary(use, mod_battle::effectRecord(*fixture.st, row)));
      EXPECT_EQ((*fixture.at(c.position).stages)[c.stat], stage ? stage : c.by) << c.step;
      // A raise at 6 counts as failed. A drop at -6 leaves the stage alone too, but doesn't set
      // failed.
      EXPECT_EQ(use.now.failed, stage > 0) << c.step;
      // One Move event if the stage changed from 0, none at the limit; this is why the events are
      // cleared before each pass.
      EXPECT_EQ(std::ranges::count(fixture.adapter.events, BattleEvent::Kind::Move, &BattleEvent::kind), !stage) << c.step;
    }
  }
}

TEST(ModsInBattle, DamageAsTheyWantIt) {
  ModdedBattleFixture fixture;
  std::vector<int> found;
  auto run = function([&](Args a) {
    // The options leave nothing to chance. A forced critical hit doubles and a roll of 50 halves,
    // so the second result equals the first. fixedDamage goes before power, so the third is 7.
    for (const auto& options :
         {table({{"noCrit", true}, {"noRandom", true}, {"power", 90}}), table({{"forceCrit", true}, {"forceRoll", 50}, {"power", 90}}),
          table({{"fixedDamage", 7}, {"power", 90}})}) {
      const Value all[] = {a[0], options};
      found.push_back(a[0]["computeDamage"].function()->call(all)[0].whole());
    }
    return Results(list());
  });
  fixture.bring("gen3MoveEffects", "sure", table({{"kind", "primary"}, {"run", run}}));
  MoveRow row = fixture.move(33);
  row.effect = row.power = 0;
  row.modEffect = "sure";
  MoveUse use{.adapter = fixture.adapter, .st = *fixture.st, .user = &fixture.at(0), .target = &fixture.at(1), .move = row};
  EXPECT_TRUE(mod_battle::runPrimary(use, mod_battle::effectRecord(*fixture.st, row))) << "without a draw";
  ASSERT_EQ(found.size(), 3u);
  EXPECT_GT(found[0], 2);
  EXPECT_EQ(found[1], found[0]) << "twice as much, and half of it";
  EXPECT_EQ(found[2], 7);
}

// A damage that a mod calculates alone still counts as physical, like the move's: "counter" returns it.
TEST(ModsInBattle, ADamageOfTheirOwn) {
  ModdedBattleFixture fixture;
  // The wrapper doesn't call next, so the engine's own calculation is left out and 12 is the whole
  // damage.
  fixture.game->runtime.wrap(
      events::Hook::BattleDamage, [](events::Next, Args) { return Results(12); }, "mod");
  MoveUse use = fixture.use(0, 1, 33);
  EXPECT_TRUE(hitOnce(use).landed());
  EXPECT_EQ(fixture.at(1).lastPhysicalDamageTaken, 12);
}

TEST(ModsInBattle, AStatusOfTheirOwn) {
  ModdedBattleFixture fixture;
  Gen3Battler& who = fixture.at(0);
  // Kept in a variable because the registry holds this same table: changing burden later changes
  // the registered status.
  auto burden = table({{"label", "BURDEN"},
                       {"beforeMovePriority", 21},
                       {"beforeMove", function([](Args) { return Results(false, list({"Too heavy!"})); })},
                       {"residual", function([](Args a) {
                          EXPECT_FALSE(a[0]["dez"].object()->set("hp", "few")) << "no number";
                          // A number below 0 is accepted but ends at 0: he faints, and the last
                          // event goes to 0 and not to -3.
                          a[0]["dez"].object()->set("hp", -3);
                          return Results(list({"It weighs."}));
                        })},
                       {"statPenalty", table({{"stat", "special"}, {"div", 2}})},
                       {"catchBonus", 7}});
  fixture.bring("gen3Statuses", "burden", burden);
  who.modStatus = "burden";
  who.modStatusState = table({{"weight", 4}});
  MoveUse use = fixture.use(0, 1, 33);
  // The flag tells two moments before a move apart. This record, with its priority of 21, acts
  // only when the flag is true, and there its false holds him back.
  EXPECT_TRUE(mod_battle::beforeMove(use, false));
  EXPECT_FALSE(mod_battle::beforeMove(use, true));
  EXPECT_TRUE(who.expUnableToMove);
  // "special" covers spDef: 41 / 2 gives 20, rounded down. Attack isn't covered and stays 41.
  EXPECT_EQ(mod_battle::penalty(who, *fixture.st, "spDef", 41), 20);
  EXPECT_EQ(mod_battle::penalty(who, *fixture.st, "attack", 41), 41);
  EXPECT_EQ(mod_battle::catchBonus(*fixture.st, who), 7);

  // Switched out, and in again as a new battler.
  mod_battle::switchOut(*fixture.st, who);
  const Ref<Gen3Battler> back = makeBattler(*fixture.st, who.dez, 0, 1);
  mod_battle::switchIn(*fixture.st, *back);
  EXPECT_TRUE(back->modStatus == "burden" && back->modStatusState->get("weight") == 4);
  const Ref<Gen3Battler> again = makeBattler(*fixture.st, who.dez, 0, 1);
  mod_battle::switchIn(*fixture.st, *again);
  EXPECT_FALSE(again->modStatus);

  mod_battle::residual(fixture.adapter, who);
  EXPECT_TRUE(who.fainted && who.dez->hp == 0);
  EXPECT_EQ(fixture.adapter.events.back().to, 0);
  // A function that throws counts as one that lets him move, so the answer for true changes from
  // false to true.
  burden->set("beforeMove", fails());
  EXPECT_TRUE(mod_battle::beforeMove(use, true)) << "he goes on";
}

TEST(ModsInBattle, ATrainersMind) {
  ModdedBattleFixture fixture;
  fixture.st->aiClass = "mine";
  // True bars a move. Slots count from 1 but this array from 0, so only slot 1 is open, and an
  // answer of 2 is refused just like 5, 1.5 or a word.
  const std::array<bool, 4> limits{false, true, true, true};
  struct Case {
    // A brain may answer with the number itself or with a table that has a slot.
    Value answer;
    std::optional<int> slot;
  };
  for (const Case& c :
       {Case{1, 1}, Case{table({{"slot", 1}}), 1}, Case{2, {}}, Case{1.5, {}}, Case{5, {}}, Case{"one", {}}, Case{{}, {}}}) {
    fixture.bring("gen3AiClasses", "mine", table({{"kind", "brain"}, {"brain", function([&](Args) { return Results(c.answer); })}}));
    EXPECT_EQ(mod_battle::aiBrainSlot(*fixture.st, fixture.at(1), fixture.at(0), limits), c.slot) << toText(c.answer);
  }
  fixture.bring("gen3AiClasses", "mine", table({{"score", function([](Args a) { return Results(a[2].number() + 5); })}}));
  fixture.bring("gen3AiClasses", "other",
                table({{"kind", "layer"}, {"score", function([](Args a) { return Results(a[2].number() * 2); })}}));
  fixture.st->aiMods = list({"other", "nobody"});
  std::array scores{100, 100, 100, 100};
  mod_battle::applyLayers(*fixture.st, fixture.at(1), fixture.at(0), scores, limits);
  // The layers of aiMods come before the class's own score: 100 * 2 + 5 = 205, where the other
  // order would give 210. Barred moves keep their 100, and "nobody", which has no record, is
  // passed over.
  EXPECT_EQ(scores, (std::array{205, 100, 100, 100}));

  // The habit works twice for each creature; after that there is not even a draw.
  fixture.bring("gen3AiClasses", "mine", table({{"uses", 2}, {"switchChance", 64}, {"chance", 64}}));
  // Someone to switch to: the answers below name him as slot 2.
  fixture.st->foeParty->append(fixture.at(0).dez->copy());
  // A draw has to be below 64, so 64 fails while 63 and 0 succeed. The question for position 0
  // takes no draw, which leaves all three to position 1.
  fixture.draws.add({64, 63, 0});
  EXPECT_FALSE(mod_battle::classAction(*fixture.st, 1));
  EXPECT_FALSE(mod_battle::classAction(*fixture.st, 0));
  for (int i = 0; i < 2; ++i) EXPECT_EQ(mod_battle::classAction(*fixture.st, 1)->slot, 2);
  EXPECT_FALSE(mod_battle::classAction(*fixture.st, 1));
  EXPECT_EQ(fixture.draws.left(), 0u);
}

TEST(ModsInBattle, TypesMeetAnew) {
  ModdedBattleFixture fixture;
  // Multipliers are given in tenths: 5 means 0.5 and 20 means 2.
  auto matchup = [](const char* attacker, const char* defender, int multiplier) {
    return table({{"attacker", attacker}, {"defender", defender}, {"multiplier", multiplier}});
  };
  fixture.data->child("type_chart")
      .set("matchups", list({matchup("WATER", "FIRE", 5), matchup("NORMAL", "WATER", 20), matchup("SOUND", "FIRE", 0)}));
  // The records take effect through this call, so it has to be repeated after each change to them.
  mod_battle::applyModTypes(fixture.words);
  EXPECT_EQ(effectiveness(fixture.words, Type::WATER, Type::FIRE, {}), 0.5);
  EXPECT_EQ(effectiveness(fixture.words, Type::NORMAL, Type::WATER, {}), 2);
  EXPECT_EQ(typeCalc(fixture.words, Type::NORMAL, Type::WATER, {}, {}, true).product, 2) << "also for who is known";

  fixture.data->child("type_chart")
      .set("types", table({{"FIRE", table({{"category", "physical"}})}, {"GHOST", table({{"category", "special"}})}, {"ROCK", 3}}));
  mod_battle::applyModTypes(fixture.words);
  // ROCK's record is no table and is passed over, so the type stays physical; WATER has no record
  // and stays special.
  for (auto [type, physical] : {std::pair{Type::FIRE, true}, {Type::GHOST, false}, {Type::ROCK, true}, {Type::WATER, false}})
    EXPECT_EQ(isPhysical(fixture.words, type), physical) << type;

  fixture.data->clear();
  // Each call starts again from the built-in types, so with empty registries the mods' changes are
  // gone.
  mod_battle::applyModTypes(fixture.words);
  EXPECT_EQ(effectiveness(fixture.words, Type::WATER, Type::FIRE, {}), 2);
  EXPECT_TRUE(isPhysical(fixture.words, Type::GHOST) && !isPhysical(fixture.words, Type::MYSTERY));
}

TEST(ModsInBattle, AMoveLooksAsTheySay) {
  ModdedBattleFixture fixture;
  // Two lists with the same content: the checks compare addresses, and so show which record was
  // found.
  const auto splash = list({table({{"op", "end"}})}), wave = list({table({{"op", "end"}})});
  fixture.bring("gen3BattleAnims", "33", table({{"seq", splash}}));
  fixture.bring("gen3BattleAnims", "big wave", table({{"seq", wave}}));
  fixture.bring("gen3BattleAnims", "45", table({{"seq", list()}}));
  // The pointer stays good after the returned reference is gone, because the registry still holds
  // the list. A number is looked up as text, 33 under "33".
  auto script = [&](const Value& move) { return mod_battle::animScript(fixture.data.get(), &fixture.names, move).get(); };
  EXPECT_EQ(script(33), splash.get());
  EXPECT_EQ(script("big wave"), wave.get());
  // An empty sequence counts as no animation, just like a missing record.
  EXPECT_TRUE(!script(45) && !script("nothing"));
}

TEST(BattleParty, IsACopy) {
  BattleTextFixture fixture;
  // The hole at 3 ends the copy, so the creature at 4 isn't taken. The plain table at 2 becomes a
  // Creature in the copy.
  const auto party = list({fixture.at(0).dez,
                           table({{"species", 7}, {"level", 200}, {"moves", list({table({{"id", 33}, {"pp", 3}})})}}),
                           {},
                           fixture.at(1).dez});
  const auto overlay = table();
  overlay->set(1, table());
  // For the creature at 1, move slot 2 becomes 320 in the copy. Its PP stay as they were, and the
  // session's own creature still knows 33.
  overlay->get(1).table()->set(2, table({{"kestmarMoveId", 320}}));
  const int pp = fixture.at(0).dez->pp->get(2).whole();
  const auto [copy, remaps] = party_view::fromSession(party, overlay, fixture.kivvet);
  ASSERT_EQ(copy->length(), 2u) << "up to the hole";
  const auto &first = *copy->get(1).as<Creature>(), &second = *copy->get(2).as<Creature>();
  EXPECT_TRUE(first.move(2) == 320 && first.pp->get(2) == pp && fixture.at(0).dez->move(2) == 33);
  EXPECT_TRUE(second.move(1) == 33 && second.pp->get(1) == 3);
  ASSERT_EQ(remaps.size(), 1u);
  const auto old = [&] {
    auto dez = fixture.at(0).dez->copy();
    dez->level = 200;
    dez->hp = 5;
    return dez;
  };
  // Three separate creatures, so that changing the HP of one leaves the others alone.
  auto team = list({old(), old(), old()});
  // Two levels of 200 add up to 400, which wraps at 256 and leaves 144.
  EXPECT_EQ(party_view::doubleTransitionLevels(*team, *team, fixture.kivvet), (std::pair{144, 144}));
  team->get(1).as<Creature>()->hp = 0;
  team->get(2).as<Creature>()->hp = 0;
  // The first number counts only those with HP left, here the third alone with 200. The second
  // doesn't look at HP and still adds the first two: 400 - 256 = 144.
  EXPECT_EQ(party_view::doubleTransitionLevels(*team, *team, fixture.kivvet), (std::pair{200, 144}));
}
