/*
 * Checks the dynamic values: Value, which can hold nothing, a boolean, a number, text or a
 * reference; Table, which maps numbers and texts to values in order of insertion; and Object
 * records, whose C++ fields answer to get and set by name. Setting nothing removes an entry from a
 * table. A refused key or field value is reported by a false return, whereas deepCopy throws on
 * endless or very long chains. Creature and Fighter are sample records for the last two tests.
 */
#include <gtest/gtest.h>

#include <bit>
#include <map>

#include "base/object.hpp"
#include "base/random.hpp"
#include "base/table.hpp"

namespace base {

TEST(Value, AbsentFalseAndZeroDiffer) {
  const Value values[] = {{}, false, 0, "", table()};
  for (size_t i = 0; i < std::size(values); ++i)
    for (size_t k = 0; k < std::size(values); ++k) EXPECT_EQ(values[i] == values[k], i == k) << i << " " << k;
  EXPECT_FALSE(Value().truthy());
  EXPECT_FALSE(Value(false).truthy());
  EXPECT_TRUE(Value(0).truthy());
  // whole() drops the fraction and falls back to its argument when the number is too large.
  EXPECT_EQ(Value(2.9).whole(), 2);
  EXPECT_EQ(Value(1e300).whole(7), 7);
}

TEST(Table, NumbersAndTextsAreDifferentKeys) {
  auto t = table({{"3", "text"}});
  t->set(3, "number");
  // -0.0 and 0 are one key. true and NaN are refused as keys; NaN equals nothing, so it could not
  // be found again.
  t->set(-0.0, "zero");
  EXPECT_EQ(t->get("3"), "text");
  EXPECT_EQ(t->get(3), "number");
  EXPECT_EQ(t->get(0), "zero");
  EXPECT_FALSE(t->set(Value(true), 1));
  EXPECT_FALSE(t->set(std::nan(""), 1));
}

// Random changes against a plain model: content, order of insertion, and the length of the list part.
TEST(Table, KeepsContentAndOrderThroughAnyChange) {
  SeededRandom random(7);
  for (int round = 0; round < 60; ++round) {
    Table t;
    std::vector<std::pair<Value, int>> model;
    int keys = random.draw(2, 60);
    for (int step = 0; step < 300; ++step) {
      int n = random.draw(1, keys);
      // Three of four keys are numbers from a small range, so keys are often overwritten, removed
      // and added again.
      Value key = random.draw(0, 3) ? Value(n) : Value("key" + std::to_string(n));
      auto at = std::find_if(model.begin(), model.end(), [&](auto& e) { return e.first == key; });
      if (random.draw(0, 2) == 0) {
        t.set(key, Value());
        // A key that comes back later goes to the end, while overwriting keeps its place.
        if (at != model.end()) model.erase(at);
      } else {
        t.set(key, step);
        if (at == model.end())
          model.emplace_back(key, step);
        else
          at->second = step;
      }
      ASSERT_EQ(t.size(), model.size());
    }
    size_t i = 0;
    for (const auto& [key, value] : t) {
      ASSERT_EQ(key, model[i].first);
      ASSERT_EQ(value, model[i++].second);
      ASSERT_EQ(t.get(key), value);
    }
    // Counts 1, 2, 3 and so on up to the first gap: keys 1, 2 and 4 give 2.
    size_t length = 0;
    while (std::any_of(model.begin(), model.end(), [&](auto& e) { return e.first == length + 1; })) ++length;
    ASSERT_EQ(t.length(), length);
  }
}

TEST(Table, EntriesMayBeRemovedWhileWalking) {
  auto t = list();
  for (int i = 1; i <= 40; ++i) t->append(i);
  int seen = 0;
  for (const auto& [key, value] : *t) {
    ++seen;
    // Removing the current entry must neither end the walk nor skip a neighbour.
    if (value.whole() % 2) t->set(Value(key), {});
  }
  EXPECT_EQ(seen, 40);
  EXPECT_EQ(t->size(), 20u);
}

TEST(Table, LongChainsAndCirclesHarmNobody) {
  auto first = table();
  auto last = first;
  // Releasing the chain at the end also has to work without one nested destructor call per link,
  // or 200000 links could exhaust the stack.
  for (int i = 0; i < 200000; ++i) {
    auto next = table();
    last->set("next", next);
    last = next;
  }
  EXPECT_ANY_THROW(deepCopy(first));
  auto circle = table();
  circle->set("a", circle);
  circle->set("b", circle);
  EXPECT_ANY_THROW(deepCopy(circle));
  // The table holds references to itself, so it would stay alive without this.
  circle->clear();
}

// Keys made to collide in the index, by an attacker who knows the hash function but not the seed of this run: they would take minutes.
TEST(Table, NobodyChoosesWhereKeysFall) {
  auto t = table();
  size_t count = 0;
  for (uint64_t i = 1; i <= 400000; ++i) {
    // The multiplier is odd and the shift step reversible, so the bit patterns all differ. Those
    // that are NaN are refused, hence the count of accepted keys.
    const uint64_t bits = i * 0xF1DE83E19937733Du, once = bits ^ bits >> 32;
    count += t->set(std::bit_cast<double>(once), true);
  }
  EXPECT_EQ(t->size(), count);
}

TEST(Table, DeepCopyIsDetachedAndEqual) {
  auto inner = list({1, 2, 3});
  auto outer = table({{"inner", inner}, {"name", "x"}});
  Value copy = deepCopy(outer);
  EXPECT_TRUE(deepEqual(copy, outer));
  inner->append(4);
  EXPECT_FALSE(deepEqual(copy, outer));
}

struct Creature : Object {
  RECORD(Creature)
  int hp = 0;
  std::string name;
};
struct Fighter : Object {
  RECORD(Fighter)
  Ref<Creature> creature;
  Weak<Fighter> rival;
  std::optional<int> confusedTurns;
  std::vector<int> stages;
  uint8_t small = 0;
  static constexpr Alias ALIASES[] = {{"confusion", "confusedTurns"}};
};
FIELDS(Creature, hp, name)
FIELDS(Fighter, creature, rival, confusedTurns, stages, small)

TEST(Object, FieldsByName) {
  auto fighter = make<Fighter>();
  fighter->creature = make<Creature>();
  EXPECT_TRUE(fighter->get("confusedTurns").isNone());
  EXPECT_TRUE(fighter->set("confusion", 0));
  EXPECT_EQ(fighter->confusedTurns, 0);
  // Wrong types, a fraction, 3e9 beyond int, 256 and -1 outside 0 to 255, a Creature where a
  // Fighter belongs, and a list with one text among its numbers.
  const std::pair<const char*, Value> refused[] = {
      {"confusedTurns", true}, {"confusedTurns", 1.5}, {"confusedTurns", 3e9},       {"confusedTurns", std::nan("")}, {"small", 256},
      {"small", -1},           {"creature", table()},  {"rival", fighter->creature}, {"stages", list({1, "2"})}};
  for (const auto& [name, value] : refused) EXPECT_FALSE(fighter->set(name, value)) << name;
  EXPECT_EQ(fighter->confusedTurns, 0);
  EXPECT_EQ(Value(fighter)["creature"]["hp"], 0);
  EXPECT_EQ(fighter->get("creature").object(), fighter->creature.get());
  EXPECT_TRUE(fighter->set("modField", 5));
  EXPECT_EQ(fighter->get("modField"), 5);

  auto copy = make<Fighter>();
  copy->copyFrom(*fighter);
  EXPECT_TRUE(copy->sameFields(*fighter));
  // Extra fields are compared as well, and the copy keeps its own set of them.
  copy->set("modField", 6);
  EXPECT_FALSE(copy->sameFields(*fighter));
  EXPECT_EQ(fighter->get("modField"), 5);
}

TEST(Object, WeakReferencesEndWithTheirTarget) {
  auto a = make<Fighter>(), b = make<Fighter>();
  a->rival = b;
  b->rival = a;
  EXPECT_EQ(a->rival.get(), b.get());
  b = nullptr;
  EXPECT_FALSE(a->rival);
  EXPECT_TRUE(a->get("rival").isNone());
}

}  // namespace base
