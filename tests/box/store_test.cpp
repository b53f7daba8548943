// The warehouse: validating its file, and moving entries.
#include "box/store.hpp"

#include <gtest/gtest.h>

#include <numbers>

#include "base/save_serializer.hpp"
#include "tests_support.hpp"

namespace box {
namespace {

// An entry with just enough fields to pass StoreCheck. The defaults agree with each other; the
// test below asks for generation 3 with the same version to have the entry refused.
Value creature(int id, const char* version = "tobrin", int generation = 1) {
  return table({{"id", id}, {"version", version}, {"generation", generation}, {"dez", table()}, {"display", table()}});
}

// The ids stay below nextId = 61, which the checks demand: an entry with id 61 is refused in the
// first test.
Ref<Table> stored(std::initializer_list<int> slots) {  // in box 1; an entry's id equals its slot
  auto state = Store::empty();
  // The write goes through the table pointer, so it lands in the state itself and not in a copy.
  for (int slot : slots) state->get("boxes")[1]["mons"].table()->set(slot, creature(slot));
  state->set("nextId", 61);
  return state;
}

// Lists "slot:id " for each filled slot in rising order and skips empty ones, so "5:8 " means that
// slot 5 holds entry 8. The last blank belongs to the result.
std::string order(const Table& state, int box) {
  std::string all;
  for (int slot = 1; slot <= Store::SLOTS; ++slot)
    if (Value entry = Store::at(state, {box, slot}); !entry.isNone())
      all += std::to_string(slot) + ":" + std::to_string(entry["id"].whole()) + " ";
  return all;
}

// Follows the keys one by one; each value on the way must be a table. An empty path gives the root
// itself. The result shares its table with the root, so setting a key there changes the root.
Value at(const Value& root, std::initializer_list<Value> path) {
  Value found = root;
  for (const Value& key : path) found = found.table()->get(key);
  return found;
}

}  // namespace

TEST(Store, TellsWhatIsWrongWithItsFile) {
  struct Case {
    const char* refusal;
    std::initializer_list<Value> place;
    Value key, value;
  };
  // The same member is used under two keys. Under tobrin/b the key disagrees with its version and
  // playthroughId; under tobrin/a it gets past that check and reaches the one for the save it
  // points to.
  const Value member = table({{"version", "tobrin"}, {"playthroughId", "a"}, {"path", "saves/tobrin/slot1.tdat"}, {"cartId", "moon"}});
  // The piece names entry 61. With nextId 61 there can be no such entry yet, so the store refuses
  // the stage, while the check at the end of this test passes 62 and accepts it. The rotation is
  // slightly above pi, so the limit must leave room for rounding.
  const Value stage =
      table({{"name", "S"},
             {"background", "Sky"},
             {"pattern", "Dots"},
             {"music", "Silent"},
             {"pieces", list({table({{"x", 0}, {"y", 1}, {"scale", 1}, {"rotation", 3.1415926535898}, {"entryId", 61}})})}});
  const Value rules = table({{"name", "N"}, {"target", "pc"}, {"config", table({{"mode", "sort"}, {"sort", "size"}})}});
  auto departed = table();
  // Entry 5 is still stored in box 1 when this departure is added.
  departed->set(5, table({{"entry", creature(5)}, {"path", "saves/tobrin/slot1.tdat"}}));
  // Each case writes one value under one key of a valid store. The empty value takes box 25 away,
  // and key 26 adds a box too many. Entry 5 in box 2 repeats an id, as does entry 6 in the
  // archives of entry 5.
  const Case cases[] = {
      {"The Box storage format is invalid.", {}, "revision", 0.5},
      {"A Box header is invalid.", {"boxes"}, 26, table({{"name", ""}, {"mons", table()}})},
      {"A Box is missing.", {"boxes"}, 25, {}},
      {"A Box theme is invalid.", {"boxes", 2}, "theme", "Desert"},
      {"A Box wallpaper is invalid.", {"boxes", 2}, "wallpaper", "box/showcase/../1.png"},
      {"A Box music track is invalid.", {"boxes", 2}, "showcaseMusic", "Waltz"},
      {"A stored Kivvet record is invalid.", {"boxes", 2, "mons"}, 1, creature(5)},
      {"A stored Kivvet record is invalid.", {"boxes", 2, "mons"}, 1, creature(61)},
      {"A stored Kivvet record is invalid.", {"boxes", 2, "mons"}, 1, creature(9, "tobrin", 3)},
      {"A stored Kivvet record is invalid.", {"boxes", 1, "mons", 5}, "archives", list({creature(6)})},
      {"A Kivvet's local labels are invalid.", {"boxes", 1, "mons", 5}, "markings", 16},
      {"Gift progress is invalid.", {}, "progress", table({{"k", 1501}})},
      {"The item locker is invalid.", {}, "items", table({{"gen3", table({{"4", table({{"name", "BALL"}, {"count", 0}})}})}})},
      {"Team presets are invalid.", {}, "presets", 1},
      {"An Auto Box preset is invalid.", {}, "organizerProfiles", list({rules})},
      {"A Box sync link is invalid.", {}, "syncMembers", table({{"tobrin/b", member}})},
      {"A Box sync link points to a different save.", {}, "syncMembers", table({{"tobrin/a", member}})},
      {"A departed Kivvet reference is invalid.", {}, "departures", departed},
      {"A stage Kivvet reference is invalid.", {}, "stages", list({stage})},
      {"A team reference is invalid.", {}, "presets", list({table({{"name", "T"}, {"ids", list({5, 5})}})})},
  };
  EXPECT_TRUE(StoreCheck::state(stored({5, 6})));
  for (const Case& c : cases) {
    // A new store for each case, because the change is made in place and would otherwise spoil the
    // following cases.
    auto state = stored({5, 6});
    at(state, c.place).table()->set(c.key, c.value);
    const auto checked = StoreCheck::state(state);
    EXPECT_EQ(checked ? "" : checked.error(), c.refusal);
  }
  EXPECT_TRUE(StoreCheck::stage(stage, 62)) << "half a turn is a little more in a file";
}

TEST(Store, MovesGroupsAndSharesWhatItDoesNotTouch) {
  const auto state = stored({5, 6, 7, 8});
  // Kept as text, since a second reference to the state would change along with it and prove
  // nothing.
  const std::string before = SaveSerializer::encode(state).value();
  // The three entries go to slots 6, 7 and 8 in the order of the list. Entry 8 was in the way and
  // gets slot 5, which the group has left.
  auto moved = Store::moveGroup(*state, {{1, 5}, {1, 6}, {1, 7}}, {1, 6});
  ASSERT_TRUE(moved);
  EXPECT_EQ(order(**moved, 1), "5:8 6:5 7:6 8:7 ");
  EXPECT_EQ((*moved)->get("revision"), 1);
  // Compares addresses, not contents: box 2 was not touched, so both states must share the very
  // same table.
  EXPECT_EQ((*moved)->get("boxes")[2].table(), state->get("boxes")[2].table());

  auto marked = Store::mark(**moved, {{1, 6}, {1, 7}}, 5, "for ANA");
  ASSERT_TRUE(marked);
  EXPECT_EQ(Store::at(**marked, {1, 7})["tags"], "for ANA");
  // The state before the marking has no tags, so mark has copied the entry before changing it.
  EXPECT_EQ(Store::at(**moved, {1, 7})["tags"], Value());
  EXPECT_EQ(Store::find(**marked, 8)->place, (BoxRef{1, 5}));
  EXPECT_EQ(SaveSerializer::encode(state).value(), before);

  // In order: two entries do not fit from slot 60 on, one slot is named twice, slot 1 is empty,
  // and the picture is not an accepted wallpaper. The sentences below are matched by index, so
  // both lists must keep the same order.
  const Result<Store::State> refused[] = {Store::moveGroup(*state, {{1, 5}, {1, 6}}, {1, 60}),
                                          Store::moveGroup(*state, {{1, 5}, {1, 5}}, {2, 1}), Store::move(*state, {1, 1}, {1, 2}),
                                          Store::theme(*state, 1, {.theme = "Sky", .wallpaper = "x.png"})};
  const char* sentences[] = {"Choose a destination with room for the entire group.", "A selected Box Kivvet is missing or repeated.",
                             "Choose valid Box slots.", "A Box wallpaper is invalid."};
  for (size_t i = 0; i < std::size(refused); ++i) EXPECT_EQ(refused[i] ? "" : refused[i].error(), sentences[i]);
}

TEST(Store, ComesBackFromItsBackupAndIsNeverReplacedByAnEmptyOne) {
  const std::string path = Store::PATH, good = SaveSerializer::encode(stored({5})).value();
  struct Case {
    tests::MemoryFs::Files files;
    const char* refusal;
    int there;
  };
  // With no file at all the store starts empty. A good .bak stands in for a missing file, but a
  // damaged .bak or a .box-bak alone gives an error instead of an empty store. A file that decodes
  // but has the wrong format is refused even with a good .bak beside it.
  const Case cases[] = {{{}, "", 0},
                        {{{path, good}}, "", 1},
                        {{{path + ".bak", good}}, "", 1},
                        {{{path + ".bak", "zeros"}}, "Box storage is missing and its backup could not be read.", 0},
                        {{{path + ".box-bak", good}}, "Box storage is missing. Its backup was kept in the box folder.", 0},
                        {{{path, "return {}"}, {path + ".bak", good}}, "The Box storage format is invalid.", 0}};
  for (const Case& c : cases) {
    tests::MemoryFs disk;
    disk.files = c.files;
    const auto loaded = Store::load(disk);
    EXPECT_EQ(loaded ? "" : loaded.error(), c.refusal);
    if (!loaded) {
      // A refused load must not write, so whatever is left on the disk can still be rescued.
      EXPECT_EQ(disk.files, c.files);
      continue;
    }
    EXPECT_EQ(Store::count(*loaded->state), c.there);
    // The text is there only if a file was read. The good file holds one creature, so a count
    // above zero tells the two apart.
    EXPECT_EQ(loaded->text.has_value(), c.there > 0);
  }
}

}  // namespace box
