// Searching and sorting the warehouse.
#include "box/collection.hpp"
#include "program.hpp"

namespace box {
namespace {

// One creature of the test warehouse: where it stands and what the searches and sorts below look
// at.
struct Who {
  int box, slot;
  const char *name, *species, *types, *moves;
  int national, level;
};
// The rows receive the ids 1 to 4 in this order, so "13" in an expected search result means Café
// and Zed, the two at level 50.
constexpr Who EVERYBODY[] = {{1, 4, "Café", "BIRD", "Normal / Flying", "GUST, STEEL WING", 25, 50},
                             {1, 9, "Ann", "DOG", "Fire", "BITE", 125, 5},
                             {2, 1, "Zed", "FISH", "Water / Fire", "SPLASH", 7, 50},
                             {3, 2, "Bo", "DOG", "Fire", "BITE, ROAR", 125, 9}};

// Builds the warehouse from EVERYBODY. A few properties hang on the id instead of the row: 1 is
// female, 2 carries a marking, 3 has a tag and 4 is shiny. Adding or reordering rows therefore
// changes who has them, and with that the expected results.
Ref<Table> inhabitedStore() {
  Draft made(*Store::empty());
  for (const Who& who : EVERYBODY) {
    const int id = int(made.takeId());
    made.put({who.box, who.slot}, table({{"id", id},
                                         {"version", "tobrin"},
                                         {"generation", 1},
                                         {"markings", id == 2 ? 8 : 0},
                                         {"tags", id == 3 ? Value("pond friend") : Value()},
                                         {"dez", table({{"species", who.species}})},
                                         {"display", table({{"name", who.name},
                                                            {"species", who.species},
                                                            {"types", who.types},
                                                            {"moves", who.moves},
                                                            {"national", who.national},
                                                            {"level", who.level},
                                                            {"gender", id == 1 ? "Female" : "Male"},
                                                            {"location", "Cave"},
                                                            {"shiny", id == 4},
                                                            {"egg", false}})}}));
  }
  return made.done();
}

// Lists the creatures in the order in which an empty query returns them, by box and then by slot,
// so one string comparison checks both places and names.
std::string namesOf(const Table& state) {  // with their slots
  std::string all;
  for (const Store::Found& found : Search::find(state, ""))
    all += std::to_string(found.place.box) + "." + std::to_string(found.place.slot) + " " +
           std::string(found.entry["display"]["name"].text()) + "; ";
  return all;
}

// A rule with a single condition. Both ends of the box range belong to it: 2 and 2 means box 2
// alone.
Value rule(const char* field, const Value& value, int first, int last) {
  return table(
      {{"match", "all"}, {"firstBox", first}, {"lastBox", last}, {"conditions", list({table({{"field", field}, {"value", value}})})}});
}
Ref<Table> config(const char* sort, bool descending = false) {
  return table({{"mode", "sort"}, {"sort", sort}, {"descending", descending}});
}
// Starts from the sort by level, so creatures that fall under the same rule stand by ascending
// level. The fallback decides about those that no rule matches: "keep" leaves them in their slots,
// "sort" moves them to boxes outside the rules.
Ref<Table> rules(std::initializer_list<Value> all, const char* fallback) {
  auto made = config("level");
  made->set("mode", "rules");
  made->set("rules", list(all));
  made->set("fallback", fallback);
  return made;
}

}  // namespace

TEST(Search, FindsWhatSomebodyTypes) {
  const Ref<Table> state = inhabitedStore();
  // The expected text is the ids found, strung together. "dex:25" also finds 125 because part of
  // the number is enough, while "gender:male" must not find the Female. Nobody has a recorded hp,
  // so "hp>100" matches nobody and its negation everybody. A place needs its prefix: "cave" alone
  // finds nothing.
  const std::pair<const char*, const char*> queries[] = {
      {"", "1234"},           {" \" ", "1234"},        {"CAFE", "1"},          {"cafÉ", "1"},
      {"level>=50", "13"},    {"LV<9", "2"},           {"level=>50", ""},      {"level > 50", ""},
      {"-hp>100", "1234"},    {"gender:male", "234"},  {"dex:25", "124"},      {"type:fire", "234"},
      {"mark:heart", "2"},    {"mark:star", ""},       {"-mark:star", "1234"}, {"location:cave", "1234"},
      {"cave", ""},           {"\"steel wing\"", "1"}, {"tag:pond", "3"},      {"type:fire -shiny bite", "2"},
      {"box:\"box 3\"", "4"}, {"game:tob dog", "24"},  {"nonsense:x", ""}};
  for (const auto& [query, expected] : queries) {
    std::string found;
    for (const Store::Found& row : Search::find(*state, query)) found += toText(row.entry["id"]);
    EXPECT_EQ(found, expected) << query;
  }
  // Sorting box 1 brings Ann (level 5) before Café (level 50) and closes the gaps between them.
  // The other boxes keep their slots.
  const auto arranged = Search::arrange(*state, 1, "level");
  EXPECT_EQ(namesOf(**arranged), "1.1 Ann; 1.2 Café; 2.1 Zed; 3.2 Bo; ");
  EXPECT_TRUE(StoreCheck::state(*arranged));
  EXPECT_EQ(Search::arrange(*state, 26, "level").error(), "Choose a Box.");
}

TEST(Collection, CountsWhatIsThere) {
  Draft next(*inhabitedStore());
  // Adds a creature with national number 201 to box 9. The parameters are what the counts below
  // depend on: the data its form is read from, the generation and whether it is an egg.
  auto add = [&](int slot, const Value& dez, int generation, bool egg = false) {
    next.put({9, slot}, table({{"id", next.takeId()},
                               {"version", "torvane"},
                               {"generation", generation},
                               {"dez", dez},
                               {"display", table({{"national", 201}, {"egg", egg}})}}));
  };
  // The letter C and personality 2 both lead to form 2, counted from A as 0. The third one has
  // nothing to read a form from and must not add one.
  add(1, table({{"formLetter", "C"}}), 2);
  add(2, table({{"personality", 2}}), 3);
  add(3, table(), 2);
  add(4, table(), 3, true);
  const Value save = table({{"kivdex", table({{"owned", table({{"DOG", true}, {"BIRD", false}})}})},
                            {"modData", table({{"cartImport", table({{"dexOwned", list({58, 7})}})}})}});
  Program p({});
  const Collection found = Collection::dashboard(*next.done(), save, &p.catalog.get("tobrin"));
  EXPECT_EQ(found.total, 8);
  EXPECT_EQ(found.eggs, 1);
  EXPECT_EQ(found.shiny, 1);
  // Four creatures with number 201 were added, but the egg does not count as held, so 201 appears
  // three times. The egg does count in the total and in byGame.
  EXPECT_EQ(found.held, (std::map<int, int>{{7, 1}, {25, 1}, {125, 2}, {201, 3}}));
  EXPECT_EQ(found.forms, std::set<int>{2});
  EXPECT_EQ(found.byGame.at("torvane"), 4);
  // The four numbers held, 7, 25, 125 and 201, and the 382 missing ones make 386 together.
  EXPECT_EQ(found.missing.size(), 382u);
  EXPECT_EQ(found.caught, 2);

  const Ref<Table> caught = table({{"2", true}, {"3", true}});  // 58 and 333
  // The same species now stands under the text "2", under the number 2 and as 58 in the imported
  // list. It must count once, which together with 333 gives 2.
  caught->set(2, true);
  const Value young =
      table({{"dex", table({{"caught", caught}})}, {"modData", table({{"cartImport", table({{"dexOwned", list({58})}})}})}});
  EXPECT_EQ(Collection::dashboard(*next.done(), young, &p.catalog.get("torvane")).caught, 2);
}

TEST(Organizer, PutsTheWarehouseInOrder) {
  const Ref<Table> state = inhabitedStore();
  // Compared again at the end, because organizing has to return a new state and leave the one it
  // was given untouched.
  const std::string before = text(state);
  Ref<Table> onlyOne = config("name");
  onlyOne->set("box", 1);
  // Zed and Café share level 50, and Zed comes first in both directions, so a tie does not follow
  // the old slots. In the third case Zed holds 2.1 and is kept, so the dogs start at 2.2. In the
  // last one "wing" is not the whole name of a move; the rule matches nobody, and everybody is
  // sorted into box 6, behind the rule's boxes 1 to 5.
  const std::pair<Value, const char*> cases[] = {
      {config("level", true), "1.1 Zed; 1.2 Café; 1.3 Bo; 1.4 Ann; "},
      {onlyOne, "1.1 Ann; 1.2 Café; 2.1 Zed; 3.2 Bo; "},
      {rules({rule("species", "dog", 2, 2)}, "keep"), "1.4 Café; 2.1 Zed; 2.2 Ann; 2.3 Bo; "},
      {rules({rule("type", "FIRE", 1, 5), rule("move", "gust", 5, 6)}, "sort"), "1.1 Ann; 1.2 Bo; 1.3 Zed; 5.1 Café; "},
      {rules({rule("move", "wing", 1, 5)}, "sort"), "6.1 Ann; 6.2 Bo; 6.3 Zed; 6.4 Café; "}};
  for (const auto& [how, expected] : cases) {
    const auto done = Organizer::applyWarehouse(*state, how);
    ASSERT_TRUE(done) << done.error();
    EXPECT_EQ(namesOf(*done->next), expected);
    EXPECT_EQ(done->report.total, 4);
  }
  EXPECT_EQ(text(state), before);

  // Fills the free slots of box 2 with nameless entries, so that a rule aiming there finds room
  // only if somebody leaves.
  Draft full(*state);
  for (int slot = 1; slot <= Store::SLOTS; ++slot)
    if (full.at({2, slot}).isNone()) full.put({2, slot}, table({{"id", full.takeId()}, {"display", table()}}));
  EXPECT_EQ(Organizer::applyWarehouse(*full.done(), rules({rule("level", 1, 1, 1)}, "keep")).error(), "A rule condition is invalid.");
  // The first rule takes Zed out of box 2, and Ann gets the slot that this frees. That makes two
  // moves.
  EXPECT_EQ(Organizer::applyWarehouse(*full.done(), rules({rule("tag", "pond", 4, 4), rule("name", "ann", 2, 2)}, "keep"))->report.moved,
            2);
  // Here the first rule moves Bo, who stands in box 3. Box 2 stays full and Ann finds no slot.
  EXPECT_EQ(Organizer::applyWarehouse(*full.done(), rules({rule("shiny", true, 4, 4), rule("name", "ann", 2, 2)}, "keep")).error(),
            "Rule 2 needs more room in its destination. Widen its box range.");
  // The rule claims boxes 2 to 25, which leaves box 1 for the rest. Those are a full box 2 plus
  // Café and Ann, two more than one box holds.
  EXPECT_EQ(Organizer::applyWarehouse(*full.done(), rules({rule("shiny", true, 2, 25)}, "sort")).error(),
            "The remaining Kivvet need more room outside the rule boxes. Keep their boxes or free a destination.");
}

TEST(Organizer, PutsThePCOfASaveInOrder) {
  Program p(shelf());
  ASSERT_TRUE(p.box.open());
  auto save = SaveSerializer::decode(p.disk.files[OLD]).value();
  // Gives PC box 3 two creatures, of which the rule below matches one.
  save->get("boxes").table()->set(3, list({first("DOG", "TIM", 1), first("BIRD", "IDA", 1)}));
  p.disk.files[OLD] = text(save);
  const BoxSource old = source(OLD);

  EXPECT_EQ(p.box.previewOrganize(rules({rule("nature", "Hardy", 1, 2)}, "sort"), old).error(),
            "Tobrin's Game PC doesn't record Nature. Choose another condition.");
  // IDA goes to box 2, and TIM, whom no rule matches, keeps his slot.
  const auto agreed = p.box.previewOrganize(rules({rule("species", "bird", 2, 2)}, "keep"), old);
  ASSERT_TRUE(agreed) << agreed.error();
  EXPECT_EQ(agreed->report.moved, 1);
  ASSERT_TRUE(p.box.applyOrganize(*agreed));
  const auto after = p.box.read(old);
  EXPECT_EQ(after->record->get("boxes")[2][1]["nickname"], "IDA");
  EXPECT_EQ(after->record->get("boxes")[3][1]["nickname"], "TIM");
  EXPECT_EQ(after->record->get("boxes")[3].table()->size(), 1u);

  // A preview belongs to the state it was made from. Applying it has changed that state, so the
  // same preview cannot be used twice.
  EXPECT_EQ(p.box.applyOrganize(*agreed).error(), "Box changed since the preview. Preview it again.");
  const auto again = p.box.previewOrganize(agreed->config, old);
  EXPECT_EQ(p.box.applyOrganize(*again).error(), "Everything is already in place.");
  // This is the save as it was before organizing. The text "3" and the number 3 are different keys
  // of the table but name the same slot, so two creatures claim it.
  save->get("boxes").table()->get(3).table()->set("3", first("DOG", "TWO", 1));
  save->get("boxes")[3].table()->set(3, first("DOG", "ONE", 1));
  p.disk.files[OLD] = text(save);
  // The comparison with the previewed save comes first; the doubled slot is reported by the next
  // new preview.
  EXPECT_EQ(p.box.applyOrganize(*again).error(), "The game save changed since the preview. Preview it again.");
  EXPECT_EQ(p.box.previewOrganize(config("level"), old).error(), "A PC record is invalid or appears twice in one slot.");

  // A save without any storage yet. Organizing has to create it, taking the box name from boxNames
  // and giving the box wallpaper 0 and no creatures.
  const Value young = table({{"boxNames", list({"FIRST"})}, {"party", list()}});
  const auto made = Organizer::applyGame(young, "torvane", p.catalog, config("level"));
  EXPECT_EQ(text(made->next->get("storage")["boxes"][1]), text(table({{"name", "FIRST"}, {"wallpaper", 0}, {"mons", table()}})));
}

}  // namespace box
