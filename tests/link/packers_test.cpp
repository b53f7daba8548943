// Creatures from another machine: what cannot be is refused with a word, the rest arrives as it left.
#include "link/packers.hpp"

#include <gtest/gtest.h>

#include "base/json.hpp"
#include "base/random.hpp"
#include "gen1/creatures/kivvet.hpp"
#include "practice/imported.hpp"

namespace links {
namespace {

TEST(Packers, AStrangersPartyIsCheckedAndOursArrives) {
  practice::Imported edition("tobrin");
  const Value data = Ref<Table>(edition.data.tables());
  SeededRandom random(3);
  auto party = list();
  for (const char* species : {"STARTER_FIRE", "STARTER_WATER"}) party->append(gen1::Kivvet::make(data, species, 37, random));
  auto& first = *party->get(1).as<creatures::Creature>();
  first.status = "PSN";
  first.hp -= 5;
  first.move(1)->pp -= 2;

  const std::string text = *Json::encode(packGen1(*party));
  auto there = unpackGen1(*Json::decode(text), data);
  ASSERT_TRUE(there) << there.error();
  EXPECT_EQ(*Json::encode(packGen1(**there)), text);
  EXPECT_TRUE((*there)->get(1).as<creatures::Creature>()->stats->sameFields(*first.stats));

  struct Case {
    const char *field, *value, *word;
  };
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
    Value packed = *Json::decode(text);
    packed[1].table()->set(c.field, *Json::decode(c.value));
    auto refused = unpackGen1(packed, data);
    ASSERT_FALSE(refused);
    EXPECT_EQ(refused.error(), c.word);
  }
  for (const char* shape : {"{}", "[]", "7", "[{},{}]", "[[[]]]"}) EXPECT_FALSE(unpackGen1(*Json::decode(shape), data)) << shape;
}

}  // namespace
}  // namespace links
