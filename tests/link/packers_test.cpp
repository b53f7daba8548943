// Creatures received from another machine: impossible ones are refused with one word, all others arrive unchanged.
#include "link/packers.hpp"

#include <gtest/gtest.h>

#include "base/json.hpp"
#include "base/random.hpp"
#include "gen1/creatures/kivvet.hpp"
#include "gen2/battle/small_rules.hpp"
#include "gen3/battle/headless_battle.hpp"
#include "link/packers_gen3.hpp"
#include "practice/imported.hpp"
#include "spoiled.hpp"

namespace links {
namespace {

// Starts from a party that arrives intact, then spoils one field of it at a time and expects the
// matching word. The intact arrival comes first because it shows that a later refusal is due to
// the spoiled field.
TEST(Packers, AStrangersPartyIsCheckedAndOursArrives) {
  practice::Imported edition("tobrin");
  const Value data = Ref<Table>(edition.data.tables());
  SeededRandom random(3);
  auto party = list();
  for (const char* species : {"STARTER_FIRE", "STARTER_WATER"}) party->append(gen1::Kivvet::make(data, species, 37, random));
  // Lists count from 1, so this is the STARTER_FIRE. Status, hp and pp are moved off their fresh
  // values, so that an unpacker which merely built the creature anew would be noticed.
  auto& first = *party->get(1).as<creatures::Creature>();
  first.status = "PSN";
  first.hp -= 5;
  first.move(1)->pp -= 2;

  // The encoded text is the yardstick: packing the arrival again must give the same characters,
  // which compares the packed fields in one go. Stats are compared separately below, since equal
  // text says nothing about values that are not packed.
  const std::string text = *Json::encode(packGen1(*party));
  auto there = unpackGen1(*Json::decode(text), data);
  ASSERT_TRUE(there) << there.error();
  EXPECT_EQ(*Json::encode(packGen1(**there)), text);
  EXPECT_TRUE((*there)->get(1).as<creatures::Creature>()->stats->sameFields(*first.stats));

  // `value` is JSON source, not the value itself: "101" becomes a number, while a word needs its
  // own escaped quotes.
  struct Case {
    const char *field, *value, *word;
  };
  // The word names the rule that was broken, which need not be the field's name: an exp of 9999999
  // does not fit level 37 and is answered with "level". In a move's entry both numbers after the
  // name belong to "pp", while a number in place of the name is "moves". "ELEVENTH ONE" is a name
  // of 12 characters.
  const Case cases[] = {{"species", "\"NOBODY\"", "species"},
                        {"level", "101", "level"},
                        {"level", "36.5", "level"},
                        {"exp", "9999999", "level"},
                        {"dvs", "[16,0,0,0]", "genes"},
                        {"statExp", "[0,0,0,0]", "genes"},
                        {"hp", "999", "hp"},
                        {"hp", "1e300", "hp"},
                        {"moves", "{}", "moves"},
                        {"moves", "[[\"TACKLE\",64,0]]", "pp"},
                        {"moves", "[[\"TACKLE\",1,9]]", "pp"},
                        {"moves", "[[1,1,0]]", "moves"},
                        {"nickname", "\"{PLAYER}\"", "name"},
                        {"nickname", "\"ELEVENTH ONE\"", "name"},
                        {"status", "\"DIZZY\"", "status"}};
  for (const Case& c : cases) {
    SCOPED_TRACE(std::string(c.field) + " = " + c.value);
    // Decoded anew for each case, so that the damage of one case cannot cause the refusal expected
    // in the next.
    Value packed = *Json::decode(text);
    packed[1].table()->set(c.field, *Json::decode(c.value));
    auto refused = unpackGen1(packed, data);
    ASSERT_FALSE(refused);
    EXPECT_EQ(refused.error(), c.word);
  }
  // Here the outer shape itself is wrong, down to a bare number. Just the refusal matters, so no
  // word is compared.
  for (const char* shape : {"{}", "[]", "7", "[{},{}]", "[[[]]]"}) EXPECT_FALSE(unpackGen1(*Json::decode(shape), data)) << shape;
}

TEST(Packers, Generation2BringsItemsEggsAndItsPast) {
  gen2::SmallRules rules;
  const Ref<gen2::Dez> dez = rules.creature("MOSS", 37, {"TACKLE", "TOXIC"});
  dez->nickname = "PIP";
  dez->ot = dez->otName = "ANA";
  dez->otId = 4711;
  dez->item = "BERRY";
  dez->status = "burn";
  dez->hp = 3;
  // The caught data travels with the creature as `caught`, which is why a damaged pair in that
  // field is among the cases below.
  gen2::Dez::setCaughtData(*dez, {.timeOfDay = "NITE", .playerGender = "girl", .level = 12, .landmark = 7});
  const std::string text = *Json::encode(packOne(*dez));
  const auto there = unpackOne(*Json::decode(text), *rules.game);
  ASSERT_TRUE(there) << there.error();
  EXPECT_EQ(*Json::encode(packOne(**there)), text);
  EXPECT_TRUE((*there)->stats->sameFields(*dez->stats));

  // An exp of 1 contradicts level 37 and so yields "level". The last gene of 16 is one more than
  // four bits hold. "shape" stands for fields of the wrong build, such as a table where happiness
  // needs a number.
  const std::tuple<const char*, const char*, const char*> cases[] = {{"species", "\"growthRates\"", "species"},
                                                                     {"exp", "1", "level"},
                                                                     {"dvs", "[1,2,3,16]", "genes"},
                                                                     {"hp", "-1", "hp"},
                                                                     {"moves", "[[\"TACKLE\",99,0]]", "pp"},
                                                                     {"item", "\"NOTHING\"", "item"},
                                                                     {"ot", "\"%s%n\"", "name"},
                                                                     {"happiness", "{}", "shape"},
                                                                     {"caught", "[1,999]", "shape"},
                                                                     {"status", "7", "status"}};
  for (const auto& [field, value, word] : cases) {
    Value packed = *Json::decode(text);
    packed.table()->set(field, *Json::decode(value));
    const auto refused = unpackOne(packed, *rules.game);
    ASSERT_FALSE(refused) << field;
    EXPECT_EQ(refused.error(), word) << field;
  }
}

TEST(Packers, Generation3TravelsAsOnItsCartridge) {
  tests::HeadlessBattle fixture;
  const Ref<gen3::Creature> dez = fixture.creature(7, 37);
  dez->nickname = "PIP";
  dez->otName = "ANA";
  // Fresh genes with an attack of 31 change the stats, so applyStats has to run before hp is
  // lowered and before the creature is packed. Otherwise the stats compared below would not belong
  // to these genes.
  dez->ivs = make<gen3::SixStats>();
  dez->ivs->atk = 31;
  fixture.kivvet.applyStats(*dez);
  dez->hp = *dez->hp - 5;
  dez->status = "PSN";
  const std::string text = *Json::encode(packGen3(*dez, fixture.kivvet));
  // Without a level the creature keeps its own. With one it is brought to that level on arrival:
  // at 50 instead of 37 maxHp grows, and the hurt creature must come out neither healed nor
  // fainted.
  auto unpack = [&](const Value& entry, std::optional<int> level = {}) { return unpackGen3(entry, fixture.kivvet, fixture.items, level); };
  const auto there = unpack(*Json::decode(text));
  ASSERT_TRUE(there) << there.error();
  for (const char* field : {"species", "level", "hp", "maxHp", "attack", "speed", "status", "nickname", "otName", "personality"})
    EXPECT_EQ((*there)->get(field), dez->get(field)) << field;
  const auto raised = unpack(*Json::decode(text), 50);
  EXPECT_EQ((*raised)->level, 50);
  EXPECT_TRUE((*raised)->maxHp > dez->maxHp && *(*raised)->hp<(*raised)->maxHp&&*(*raised)->hp> 0);

  // A case changes either the packed entry or the creature before packing. The first kind tests
  // the fields beside `raw`, the second the contents of `raw` itself.
  struct Case {
    const char* word;
    std::function<void(Table& entry, gen3::Creature& sent)> change;
  };
  // Replacing two characters by two keeps the length of `raw`, so the entry still passes as well
  // shaped and fails at the checksum. Species 8 and level 38 are plausible in themselves but
  // disagree with the creature of species 7 and level 37 inside `raw`.
  const Case cases[] = {{"shape", [](Table& e, auto&) { e.set("raw", "AAAA"); }},
                        {"checksum", [](Table& e, auto&) { e.set("raw", std::string(e.get("raw").text()).replace(60, 2, "zz")); }},
                        {"species", [](Table& e, auto&) { e.set("species", 8); }},
                        {"level", [](Table& e, auto&) { e.set("level", 38); }},
                        {"level", [](Table& e, auto&) { e.set("level", 36.5); }},
                        {"hp", [](Table& e, auto&) { e.set("hp", 999); }},
                        {"status", [](Table& e, auto&) { e.set("status", "DIZZY"); }},
                        {"moves", [](Table&, auto& sent) { sent.moves->set(1, 999); }},
                        {"pp", [](Table&, auto& sent) { sent.pp->set(1, 99); }},
                        {"item", [](Table&, auto& sent) { sent.heldItem = 9999; }},
                        {"genes", [](Table&, auto& sent) {
                           // Three times 255 makes 765, although 255 alone still fits into a byte.
                           sent.evs = make<gen3::SixStats>();
                           sent.evs->hp = sent.evs->atk = sent.evs->def = 255;
                         }}};
  for (const Case& c : cases) {
    const Ref<gen3::Creature> sent = dez->copy();
    Value entry = *Json::decode(text);
    c.change(*entry.table(), *sent);
    // A changed creature is packed again, so that its `raw` carries a fitting checksum and the
    // refusal comes from the later check that the case is about. The second condition keeps a
    // `raw` that the case has damaged on purpose.
    if (!sent->sameFields(*dez->copy()) && entry["raw"] == (*Json::decode(text))["raw"])
      entry.table()->set("raw", packGen3(*sent, fixture.kivvet)["raw"]);
    const auto refused = unpack(entry);
    ASSERT_FALSE(refused) << c.word;
    EXPECT_EQ(refused.error(), c.word);
  }
}

// Changes a packed creature at random. If it is accepted, it must be valid, so that packing and unpacking it again succeeds.
template <class Unpack, class Pack>
void stranger(const Value& packed, Unpack unpack, Pack pack) {
  const std::string text = *Json::encode(packed);
  // Every round has its own seed, so a failure can be repeated from the seed in its message
  // without the rounds before it.
  for (uint64_t seed = 1; seed <= 1500; ++seed) {
    SeededRandom dice(seed);
    // The entry lies in a list because spoil works on a table's contents; this way the entry as a
    // whole is among them.
    auto sent = list({*Json::decode(text)});
    tests::spoil(*sent, dice);
    const auto came = unpack(sent->get(1));
    if (!came) {
      EXPECT_LT(came.error().size(), 100u);
      continue;
    }
    // Whatever was accepted must survive a second trip. The size limit catches a creature that
    // brings along ballast from the sender: at most about 100 characters may be added to the
    // original.
    const Value again = pack(**came);
    EXPECT_TRUE(unpack(again)) << "seed " << seed;
    EXPECT_LT(Json::encode(again)->size(), text.size() + 100) << "seed " << seed;
  }
}

TEST(Packers, NothingStrangeGetsThrough) {
  practice::Imported edition("tobrin");
  const Value data = Ref<Table>(edition.data.tables());
  SeededRandom random(3);
  stranger(
      packOne(*gen1::Kivvet::make(data, "STARTER_FIRE", 37, random)), [&](const Value& sent) { return unpackOne(sent, data); },
      [](const creatures::Creature& dez) { return packOne(dez); });
  gen2::SmallRules rules;
  const Ref<gen2::Dez> second = rules.creature("MOSS", 37, {"TACKLE", "TOXIC"});
  second->nickname = "PIP";
  second->ot = "ANA";
  second->otId = 4711;
  second->item = "BERRY";
  second->status = "sleep";
  stranger(
      packOne(*second), [&](const Value& sent) { return unpackOne(sent, *rules.game); }, [](const gen2::Dez& dez) { return packOne(dez); });
  tests::HeadlessBattle fixture;
  stranger(
      packGen3(*fixture.creature(7, 37), fixture.kivvet),
      [&](const Value& sent) { return unpackGen3(sent, fixture.kivvet, fixture.items); },
      [&](const gen3::Creature& dez) { return packGen3(dez, fixture.kivvet); });
}

}  // namespace
}  // namespace links
