/*
 * Plays items against a practice game and checks what they do to a creature, to the session and to
 * the bag. The fixture loads species and item data from the game's cache and hooks them, with a
 * recording field port, into the game that ItemUse works on. Most tests go through with(), which
 * stocks the bag and uses the item, and then compare the returned kind with what really changed.
 * The evolution tests replace a species' rows before asking for a target. LearnMove is driven
 * through callbacks that answer at once, so its whole talk is over when begin() returns.
 */
#include "gen3/items/item_use.hpp"

#include <gtest/gtest.h>

#include "../session/bench.hpp"
#include "../session/recording_field_port.hpp"
#include "gen3/creatures/growth.hpp"
#include "gen3/creatures/learn_move.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/items/evolution.hpp"

namespace gen3 {

struct ItemUseTest : testing::Test, tests::PracticeGame {
  Kivvet kivvet;
  ItemsData items{Profile::of("brakken")};
  tests::RecordingFieldPort port;
  ItemUse use{*game};

  ItemUseTest() : PracticeGame("brakken") {
    // The cache has to be filled before the two loads below read from it.
    hydrate();
    EXPECT_TRUE(kivvet.install(game->cache));
    EXPECT_TRUE(items.load(game->cache));
    kivvet.holdEffect = [this](int item) { return items.info(item)->holdEffect; };
    game->kivvet = &kivvet;
    game->itemsData = &items;
    game->field = &port;
    game->session->name = "IVY";
    game->session->bag = Bag::make();
    if (auto texts = game->cache.loadDataTable(game->cache.paths.CACHE_ROOT + "/text/rom_text.tdat")) game->texts.load(texts);
  }
  // The game belongs to the base and outlives these members, so it must not keep pointers to them
  // while it is torn down.
  ~ItemUseTest() override {
    game->kivvet = nullptr;
    game->itemsData = nullptr;
    game->field = nullptr;
  }

  Ref<Creature> join(int species, int level) { return Party::giveDez(*game, *game->session, species, level).dez; }
  int held(int item) { return Bag::get(items, *game->session->bag, item); }
  // The bag is set to 2 before every use, whatever was left. Afterwards held() gives 1 if the item
  // was spent and 2 if it was kept, without any counting across calls.
  Used with(int item, std::optional<int> slot = {}, std::optional<int> move = {}) {
    Bag::set(items, *game->session->bag, item, 2);
    return use.useField(item, slot, move);
  }
};

TEST_F(ItemUseTest, MedicineHealsWhoNeedsIt) {
  const Ref<Creature> dez = join(1, 20);
  dez->hp = dez->maxHp - 5;
  EXPECT_EQ(with(13).kind, "need_slot");
  EXPECT_EQ(with(13, 1).kind, "heal");
  EXPECT_EQ(held(13), 1);
  EXPECT_EQ(dez->hp, dez->maxHp);
  EXPECT_EQ(with(13, 1).kind, "noeffect");
  EXPECT_EQ(held(13), 2);

  dez->status = "BRN";
  EXPECT_EQ(with(14, 1).kind, "noeffect");  // that one cures poison
  EXPECT_TRUE(with(15, 1).ok);
  EXPECT_TRUE(dez->status.empty());

  dez->hp = 0;
  // At 0 HP ordinary medicine is refused. Item 24 revives, with half of the maximum rounded down.
  EXPECT_FALSE(with(13, 1).ok);
  EXPECT_TRUE(with(24, 1).ok);
  EXPECT_EQ(dez->hp, dez->maxHp / 2);
}

TEST_F(ItemUseTest, RareCandyStopsAtTheHighestLevel) {
  const Ref<Creature> dez = join(4, 99);
  dez->hp = 10;
  const int maximum = dez->maxHp;
  EXPECT_EQ(with(68, 1).kind, "level");
  EXPECT_EQ(dez->level, 100);
  EXPECT_EQ(Growth::levelForExp(kivvet.growthRate(4), dez->exp), 100) << "boxes and cartridges read the level from it";
  // HP grows by as much as the maximum did, so the damage taken before stays the same.
  EXPECT_EQ(dez->hp, 10 + dez->maxHp - maximum);
  EXPECT_EQ(with(68, 1).kind, "noeffect");
}

TEST_F(ItemUseTest, VitaminsWorkAtOnceAndNotOnEggs) {
  const Ref<Creature> dez = join(4, 50);
  const int maximum = dez->maxHp;
  EXPECT_EQ(with(63, 1).kind, "vitamin");
  // The creature was at full HP, and the new maximum must be worked out at once for it to be full
  // again.
  EXPECT_TRUE(dez->evs->hp == 10 && dez->maxHp > maximum && dez->hp == dez->maxHp);
  dez->isEgg = true;
  for (int item : {63, 68, 93}) EXPECT_EQ(with(item, 1).kind, "noeffect") << item;
}

TEST_F(ItemUseTest, PpItemsRaiseMaximumPp) {
  const Ref<Creature> dez = join(1, 5);
  dez->moves->set(1, 33);  // it has 35 PP
  const int base = kivvet.movePp(33);
  dez->pp->set(1, base);
  dez->maxPp->set(1, base);
  EXPECT_EQ(with(69, 1).kind, "need_move");
  for (int bonus = 1; bonus <= 3; ++bonus) {
    EXPECT_EQ(with(69, 1, 1).kind, "pp");
    // Each use adds a fifth of the base, not of the raised value: 35 becomes 42, 49 and 56. The
    // fourth use is refused.
    EXPECT_EQ(dez->pp->get(1), base + base * bonus / 5);
  }
  EXPECT_EQ(with(69, 1, 1).kind, "noeffect");
}

TEST_F(ItemUseTest, ASecondRepelIsNotUsedUp) {
  EXPECT_TRUE(with(86).ok);
  EXPECT_EQ(game->session->repelSteps, 100);
  // The kind names the sort of item even when nothing was used, so only the count shows that the
  // steps still running kept this one in the bag.
  EXPECT_EQ(with(83).kind, "repel");
  EXPECT_EQ(held(83), 2);
}

TEST_F(ItemUseTest, MachinesTeachAndAreSpent) {
  const Ref<Creature> dez = join(1, 5);
  int machine = 0;
  // Which machines a species can learn comes from the loaded data, so one is searched for that it
  // can learn and does not know yet.
  for (int tm = ItemsData::FIRST_TM; tm <= ItemsData::LAST_TM && !machine; ++tm)
    if (kivvet.canLearnTmItem(1, tm) && !Kivvet::knowsMove(*dez, kivvet.moveFromTmItem(tm))) machine = tm;
  ASSERT_TRUE(machine);
  // Fills the moves up to three, leaving exactly one free slot for the machine.
  for (int slot = Kivvet::moveSlotCount(*dez) + 1, move = 100; slot <= 3; ++slot, ++move) dez->moves->set(slot, move);
  EXPECT_EQ(with(machine, 1).kind, "tm");
  EXPECT_EQ(held(machine), 1);
  EXPECT_EQ(with(machine, 1).kind, "knows");
  // Overwrites the move just taught. The machine's move is unknown again, but all four slots are
  // taken, so the answer changes from knows to full.
  dez->moves->set(4, 101);
  EXPECT_EQ(with(machine, 1).kind, "full");
  EXPECT_EQ(held(machine), 2);
}

TEST_F(ItemUseTest, CreaturesHoldOneItem) {
  const Ref<Creature> dez = join(1, 5);
  Table& bag = *game->session->bag;
  Bag::add(items, bag, 13, 1);
  Bag::add(items, bag, 14, 1);
  EXPECT_EQ(use.giveToDez(13, 1).kind, "give");
  EXPECT_EQ(dez->heldItem, 13);
  // checkGive only answers and moves nothing; the exchange happens in giveToDez, which puts the
  // old item back into the bag.
  EXPECT_EQ(use.checkGive(14, 1).kind, "switch");
  EXPECT_TRUE(use.giveToDez(14, 1).ok);
  EXPECT_EQ(held(13), 1);
  EXPECT_EQ(use.checkGive(261, 1).kind, "cant_hold");
  items.items()->set("MOD_STONE", table({{"name", "MOD STONE"}, {"pocket", "ITEMS"}}));
  EXPECT_EQ(use.checkGive("MOD_STONE", 1).kind, "cant_hold") << "it has no number, and would be lost";
  dez->heldItem = 121;  // a letter
  EXPECT_EQ(use.giveToDez(13, 1).kind, "mail");
  EXPECT_EQ(dez->heldItem, 121);
}

TEST_F(ItemUseTest, FieldItemsWorkOnlyInTheirPlaces) {
  game->session->map = "BK_ROUTE_1";
  game->map.def = Ref<MapDef>(&map("BK_ROUTE_1"));
  game->map.def->allowEscaping = 0;
  EXPECT_FALSE(with(85).ok);
  EXPECT_EQ(held(85), 2);
  game->map.def->allowEscaping = 1;
  EXPECT_TRUE(with(85).ok);
  EXPECT_EQ(held(85), 1);
  EXPECT_EQ(with(4).kind, "battle");
  EXPECT_EQ(with(263).kind, "rod");
  // An unset value allows the bike and only an explicit 0 forbids it. The second use is refused
  // although the player is already riding.
  game->map.def->bikingAllowed.reset();
  EXPECT_TRUE(with(360).ok);
  EXPECT_TRUE(game->player->biking);
  game->map.def->bikingAllowed = 0;
  EXPECT_FALSE(with(360).ok);
}

// --- evolution

struct EvolutionTest : ItemUseTest {
  Evolution evolution{*game};
  void rows(int species, std::initializer_list<std::array<int, 3>> list) {
    // The parameter hides the function of the same name, hence the qualified call.
    auto made = base::list();
    for (const auto& [method, param, target] : list) made->append(table({{"method", method}, {"param", param}, {"target", target}}));
    kivvet.tables.evolutions->set(species, made);
  }
};

TEST_F(EvolutionTest, EvolutionRowsDecide) {
  const Ref<Creature> dez = join(1, 20);
  rows(1, {{Evolution::EVO_LEVEL, 16, 2}, {Evolution::EVO_LEVEL, 18, 3}, {Evolution::EVO_ITEM, 93, 4}, {Evolution::EVO_ITEM, 93, 5}});
  // Level and item rows are resolved in opposite ways. At level 20 both level rows apply and the
  // last one wins, giving 3; of the two rows for item 93 the first wins, giving 4.
  EXPECT_EQ(evolution.levelTarget(*dez).species, 3);
  EXPECT_EQ(evolution.itemTarget(*dez, 93), 4);
  dez->heldItem = Evolution::ITEM_EVERSTONE;
  EXPECT_EQ(evolution.levelTarget(*dez).species, 0);
  // The held stone stops evolution by level but not by item.
  EXPECT_EQ(evolution.itemCheck(*dez, 93), 4);
  dez->heldItem = 0;
  // The threshold is 220: with 219 there is no target, which is reported as species 0.
  for (const auto& [friendship, target] : {std::pair(219, 0), {220, 6}}) {
    rows(1, {{Evolution::EVO_FRIENDSHIP, 0, 6}});
    dez->friendship = friendship;
    EXPECT_EQ(evolution.levelTarget(*dez).species, target);
  }
}

TEST_F(EvolutionTest, KeepsDamageAndNamesAndLeavesAShell) {
  const Ref<Creature> dez = join(1, 20);
  rows(1, {{Evolution::EVO_LEVEL_SHEDDER, 20, 2}, {Evolution::EVO_LEVEL_SHELL, 20, Kivvet::ONE_HP_SPECIES}});
  dez->hp = dez->maxHp - 7;
  // A nickname that equals the species name apart from blanks counts as none, so it follows the
  // new species. PIP, a real nickname, stays.
  dez->nickname = " " + *kivvet.name(1) + " ";
  EXPECT_TRUE(evolution.apply(dez, 2));
  EXPECT_EQ(dez->hp, dez->maxHp - 7);
  EXPECT_EQ(dez->nickname, *kivvet.name(2));
  // The shell row adds a second member to the party. This must stop the test on failure, since the
  // next line reads that member.
  ASSERT_EQ(game->session->party->length(), 2u);
  EXPECT_EQ(Party::at(*game->session, 2, &kivvet)->hp, 1);
  dez->nickname = "PIP";
  evolution.apply(dez, 3);
  EXPECT_EQ(dez->nickname, "PIP");
}

TEST_F(ItemUseTest, AFifthMoveAsksWhichOneToForget) {
  const Ref<Creature> dez = join(1, 5);
  for (int slot = 1; slot <= 4; ++slot) dez->moves->set(slot, slot == 1 ? 15 : 30 + slot);  // the first is a hidden machine's
  LearnMove learn(*game);
  std::vector<std::string> questions;
  int pick = 0;
  std::optional<bool> learned;
  // Reading, yes and no, and forgetting are answered from inside the call. After the sixth entry
  // yes is no longer given, which ends a talk that would go round forever.
  const LearnMove::Options talk{.pushMsg = [](std::string_view, std::function<void()> read) { read(); },
                                .askYesNo =
                                    [&](std::string_view, std::function<void(bool)> answer) {
                                      questions.emplace_back("yes?");
                                      if (questions.size() < 6) answer(true);
                                    },
                                .askForget =
                                    [&](const std::vector<std::string>& labels, std::function<void(int)> answer) {
                                      EXPECT_EQ(labels.size(), 4u);
                                      questions.emplace_back("which?");
                                      answer(pick++);
                                    },
                                .onDone = [&](bool done) { learned = done; }};
  learn.begin(dez, 100, talk);
  EXPECT_EQ(learned, true);
  EXPECT_EQ(dez->move(1), 15);  // a hidden machine's move is never forgotten
  EXPECT_EQ(dez->move(2), 100);
  // The first pick is index 0, the hidden machine's move, and is turned down; the second is index
  // 1, which is slot 2. That makes two of each question.
  EXPECT_EQ(questions.size(), 4u);
  learn.begin(dez, 100, talk);
  EXPECT_EQ(learned, false);
  // With four moves and nobody to ask, the new move is given up.
  learn.begin(dez, 101, {.headless = true, .onDone = [&](bool done) { learned = done; }});
  EXPECT_EQ(learned, false);
}

// The bytes of a card say what its berry does.
TEST_F(ItemUseTest, TheBerryOfACard) {
  struct Berry final : Enigma {
    // Null stands for having no card: packet() then returns nothing and the berry falls back to
    // its ordinary kind.
    Ref<Table> bytes;
    bool matches(const Gen3Session*) const override { return true; }
    Ref<Table> packet(const Gen3Session*) const override { return bytes ? table({{"holdEffect", 0}, {"itemEffect", bytes}}) : nullptr; }
  };
  constexpr int BERRY = 175;
  auto owned = std::make_unique<Berry>();
  // Taken before ownership moves into the game. The object itself stays where it is, so its bytes
  // can still be changed for each case.
  Berry& berry = *owned;
  game->small.enigma = std::move(owned);
  EXPECT_EQ(use.fieldUseKind(BERRY), items.fieldUseKind(BERRY)) << "no card: like any berry";

  struct Case {
    std::vector<int> bytes;
    std::string_view kind;
    // A positive hpAfter is the exact result, such as 10 and 12 giving 22. Zero asks only for more
    // HP than before, and -1 means the berry does nothing and is kept.
    int hp;
    std::string_view status;  // before the berry is used
    int hpAfter, levelAfter, speedEffort;
  };
  // At level 20, with some 40 HP.
  const Case CASES[] = {{{0, 0, 0, 0, 4, 0, 12}, "heal", 10, "", 22, 20, 0},
                        {{0, 0, 0, 0, 4, 0, 254}, "heal", 1, "", 0, 20, 0},  // half of the maximum
                        {{0, 0, 0, 0, 4, 0, 12}, "heal", 0, "", -1, 20, 0},
                        {{0, 0, 0, 0, 0x44, 0, 255}, "revive", 0, "", 0, 20, 0},
                        {{0, 0, 0, 0x3E, 4, 0, 5}, "status", 10, "BRN", 15, 20, 0},
                        {{0, 0, 0, 0x40, 0, 0}, "level", 10, "", 0, 21, 0},
                        {{0, 0, 0, 0, 0, 2, 10}, "vitamin", 10, "", 10, 20, 10},
                        {{5, 0, 0, 0, 0, 0}, "none", 10, "", -1, 20, 0},
                        {{0, 0, 0, 1, 0, 0}, "none", 10, "", -1, 20, 0}};
  for (const Case& c : CASES) {
    // A new party puts the fresh creature into slot 1, where with() looks for it.
    game->session->party = list();
    const Ref<Creature> dez = join(1, 20);
    dez->hp = c.hp;
    dez->status = std::string(c.status);
    berry.bytes = list();
    for (int byte : c.bytes) berry.bytes->append(byte);
    // The kind follows from the bytes alone. The third case is still heal although the creature
    // has fainted and the use fails.
    EXPECT_EQ(use.fieldUseKind(BERRY), c.kind);
    const Used used = with(BERRY, 1);
    const bool works = c.hpAfter >= 0;
    EXPECT_EQ(used.ok, works) << c.kind;
    EXPECT_EQ(held(BERRY), works ? 1 : 2);
    EXPECT_FALSE(used.text.empty());
    EXPECT_TRUE(c.hpAfter > 0 ? dez->hp == c.hpAfter : !works || dez->hp.value_or(0) > c.hp) << c.kind << " " << *dez->hp;
    EXPECT_TRUE(dez->status.empty());
    EXPECT_EQ(dez->level, c.levelAfter);
    EXPECT_EQ(Kivvet::evsOf(*dez).spe, c.speedEffort);
  }

  // A preview changes nothing.
  const Ref<Creature> dez = join(1, 20);
  dez->hp = 3;
  const ItemUse::CardDone would = use.applyCard(dez, 1, {.bytes = {0, 0, 0, 0x40, 4, 0, 9}, .preview = true});
  EXPECT_TRUE(would.changed && would.restored == 9);
  EXPECT_TRUE(dez->hp == 3 && dez->level == 20);
  // Six stats at 85 make 510 in all. The same bytes that gave 10 points of speed above are now
  // refused.
  for (std::string_view stat : {"atk", "def", "spa", "spd", "spe", "hp"}) *Kivvet::evsOf(*dez).find(stat) = 85;
  EXPECT_TRUE(use.applyCard(dez, 1, {.bytes = {0, 0, 0, 0, 0, 2, 10}}).aborted) << "he can't be trained any further";
}

}  // namespace gen3
