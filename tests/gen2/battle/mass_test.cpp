// Thousands of random battles: two linked machines stay equal, and no battle hangs, loses a creature or leaves its ranges.
#include <gtest/gtest.h>

#include <cstdlib>

#include "gen2/battle/small_rules.hpp"
#include "practice/imported.hpp"

namespace gen2 {
namespace {

// Text that is not a number reads as 0, because atoi reports no error.
int setting(const char* name, int otherwise) {
  const char* text = std::getenv(name);
  return text ? std::atoi(text) : otherwise;
}

// One set of rules with the ids that random parties are drawn from. Its game is used for battle
// after battle, so whatever a battle changes in the save has to be set again by the test.
struct Arena {
  SmallRules rules;
  std::vector<std::string> itemIds, species;

  // On its own rows, or on those of a whole edition.
  explicit Arena(std::string_view edition, const Ref<Table>& dataset = nullptr) : rules(edition) {
    const Ref<Table>& data = rules.game->data;
    if (dataset) {
      // The table is emptied and filled in place rather than replaced, so whoever holds a
      // reference to it sees the new rows. The move ids gathered from the old rows must then be
      // read anew.
      data->clear();
      for (const auto& [name, table] : *dataset) data->set(name, table);
      rules.moveIds = idsOf(data->get("moves"), "effect");
      // STRUGGLE is what a creature falls back on when it has no usable move, so it must not be
      // learnt as one of the four.
      std::erase(rules.moveIds, "STRUGGLE");
    }
    itemIds = idsOf(data->get("items"), "name");
    species = idsOf(data->get("kivvet"), "baseStats");
  }
  // Takes only the rows that have the given field, which leaves out incomplete entries.
  static std::vector<std::string> idsOf(const Value& rows, const char* field) {
    std::vector<std::string> ids;
    for (const auto& [id, row] : *rows.table())
      if (!row[field].isNone()) ids.emplace_back(id.text());
    return ids;
  }
  // The list must not be empty, since both ends of a draw are included and the upper one would be
  // -1. The result refers into the list.
  static const std::string& any(const std::vector<std::string>& ids, Random& random) { return ids[random.draw(0, int(ids.size()) - 1)]; }

  // `random` is not the battle's own: the draws in that one are what is tested.
  Ref<Table> party(Random& random) {
    auto made = list();
    for (int left = random.draw(1, 4); left > 0; --left) {
      Ref<Dez> dez = rules.creature(any(species, random), random.draw(5, 60));
      dez->moves = list();
      // Moves already known are drawn again, so this ends only if there are at least four
      // different ids to choose from.
      while (dez->moveCount() < 4) {
        const std::string& id = any(rules.moveIds, random);
        if (!findMove(*dez, id)) dez->moves->append(Dez::newMove(rules.game->data, id));
      }
      if (random.draw(0, 2) == 0) dez->item = any(itemIds, random);
      // The draw stands first so that it happens for creatures of unknown gender too, and later
      // draws do not shift with the species.
      if (random.draw(0, 1) && dez->gender != "unknown") dez->gender = "female";
      dez->happiness = random.draw(0, 255);
      // Id 1 is the one RandomOnesEndWhole gives the player, so about half of the creatures belong
      // to someone else.
      dez->otId = random.draw(1, 2);
      made->append(dez);
    }
    return made;
  }
};

// Copying a Dez alone would leave both sharing values, stats and moves, and a battle on one would
// change the other. These are therefore made anew, down to each move entry with its PP.
Ref<Table> copyOf(Table& party) {
  auto made = list();
  for (int place = 1; place <= int(party.length()); ++place) {
    Ref<Dez> dez = Dez::at(party, place), copy = make<Dez>(*dez);
    copy->dvs = make<Dvs>(*dez->dvs);
    copy->statExp = make<StatExp>(*dez->statExp);
    copy->stats = make<Stats>(*dez->stats);
    copy->moves = list();
    for (int i = 1; i <= dez->moveCount(); ++i) copy->moves->append(make<MoveEntry>(*dez->move(i)));
    made->append(copy);
  }
  return made;
}

// Of twenty kinds, 0 and 1 switch, 2 uses an item, 3 runs and the rest choose a move. Without
// items, 2 and 3 are moves as well. The draws come from the test's own source, not from the
// battle's.
Ref<Gen2BattleAction> choose(Battle& b, Random& random, bool items) {
  auto action = make<Gen2BattleAction>();
  int kind = random.draw(0, 19);
  if (kind < 2) {
    action->kind = "switch";
    action->index = random.draw(1, int(b.party->length()));
    // If the switch is not allowed, control falls through and the kind is overwritten below; the
    // index stays set. The place drawn may be that of the creature already out.
    if (!switchLocked(b) && Dez::at(*b.party, *action->index)->able()) return action;
  }
  if (kind == 2 && items) {
    constexpr std::string_view BAG[] = {"X_ATTACK", "X_SPECIAL", "X_ACCURACY", "DIRE_HIT", "GUARD_SPEC"};
    action->item = BAG[random.draw(0, 4)];
    // The item takes effect here, before the turn is played. The action only tells the turn
    // whether it was used, and an item without effect still costs the turn.
    action->kind = useBattleItem(b, *action->item) == ItemUse::Used ? "item" : "skip";
    return action;
  }
  action->kind = kind == 3 && items ? "run" : "move";
  auto usable = usableMoves(*b.player);
  // With no usable move left, the action goes out without a move id.
  if (!usable.empty()) action->move = usable[random.draw(0, int(usable.size()) - 1)]->id;
  return action;
}

// What a screen shows that reads only the events.
struct Shown {
  // Changed only by events after the start, so a missing or wrong event shows up as a difference
  // from the real creature.
  struct Box {
    Ref<Dez> dez;
    int hp = 0;
    std::string status;
  } player, enemy;

  explicit Shown(const Battle& b) : player(boxOf(b.player)), enemy(boxOf(b.enemy)) {}
  static Box boxOf(const Ref<Dez>& dez) { return {dez, dez->hpLeft(), labelOf(dez->status.value_or(""))}; }
  // The screen has one label for both kinds of poison, so they must compare as equal.
  static std::string labelOf(std::string_view status) { return std::string(status == "toxic" ? "poison" : status); }

  void follow(const Battle& b, const BattleEvents& events) {
    for (const auto& event : events) {
      Box& box = event->side == sides::ENEMY ? enemy : player;
      if (event->kind == "send") box.dez = event->dez;
      // A creature on the bench can gain a level too, and its HP must not land in the box of the
      // one that is out.
      if (event->kind == "level" && Dez::at(*b.party, *event->index) != player.dez) continue;
      if (event->hp) box.hp = *event->hp;
      // A newcomer brings its own status, which replaces that of the creature before it, even if
      // it has none.
      if (event->kind == "send" || event->kind == "status") box.status = labelOf(event->status.text());
    }
  }
  // Empty means that all is well. A wrong creature is reported in the words for HP as well, so two
  // equal numbers in the message mean that the box holds another creature.
  std::string wrong(const Battle& b) const {
    for (const auto& [box, dez] : {std::pair(&player, b.player), {&enemy, b.enemy}}) {
      Box real = boxOf(dez);
      if (box->dez != dez || box->hp != real.hp) return "shows " + std::to_string(box->hp) + " HP, not " + std::to_string(real.hp);
      // The status of a fainted creature is not compared.
      if (real.hp > 0 && box->status != real.status) return "shows '" + box->status + "', not '" + real.status + "'";
    }
    return {};
  }
};

// Gives the first broken rule by name, or an empty string. Having no status is an absent value, so
// a status that is present but empty counts as broken.
std::string wrong(const Battle& b, const Dez& dez) {
  if (dez.hpLeft() < 0 || dez.hpLeft() > maxHpOf(dez)) return "hp " + std::to_string(dez.hpLeft());
  if (dez.moveCount() < 1 || dez.moveCount() > 4) return "moves";
  for (int i = 1; i <= dez.moveCount(); ++i)
    if (!dez.move(i) || dez.move(i)->pp < 0 || !b.moveDef(dez.move(i)->id).isTable()) return "move " + std::to_string(i);
  if (dez.statusTurns.value_or(0) < 0 || (dez.status && dez.status->empty())) return "status";
  for (int stat : {dez.stats->attack, dez.stats->defense, dez.stats->speed, dez.stats->specialAttack})
    if (stat < 1 || stat > 999) return "stats";
  return {};
}

std::string wrong(const Battle& b, Table& party, int size) {
  if (int(party.length()) != size) return "the size of a party";
  for (int place = 1; place <= size; ++place) {
    Ref<Dez> dez = Dez::at(party, place);
    if (!dez) return "a creature is gone";
    if (std::string found = wrong(b, *dez); !found.empty()) return dez->species + ": " + found;
  }
  return {};
}

bool knows(Table& party, std::string_view move) {
  for (int place = 1; place <= int(party.length()); ++place)
    if (findMove(*Dez::at(party, place), move)) return true;
  return false;
}

// The creatures on the field must be the very objects in the parties, not equal copies, or damage
// would not reach the party.
std::string wrong(const Battle& b) {
  for (std::string_view side : {sides::PLAYER, sides::ENEMY})
    for (std::string_view stat : Stages::ORDER)
      if (std::abs(b.stages->of(side)->of(stat)) > 6) return "stage";
  if (b.player != Dez::at(*b.party, b.playerIndex) || b.enemy != Dez::at(*b.enemyParty, b.enemyIndex)) return "who stands on the field";
  return {};
}

}  // namespace

// Plays each battle to its end, comparing state and screen after each step, then checks that the
// party kept what a battle may not change.
TEST(Battles, RandomOnesEndWhole) {
  int battles = setting("BATTLES", 600), seed = setting("BATTLE_SEED", 1);
  practice::Imported practice("ostrel");
  // The battles take turns on these three, so a BATTLES of less than 3 leaves some of them out.
  Arena arenas[] = {Arena("ostrel"), Arena("nevrin"), Arena("ostrel", practice.gen2Dataset())};
  std::map<std::string, int> outcomes;
  long turns = 0;
  for (int i = 0; i < battles; ++i) {
    Arena& arena = arenas[i % 3];
    // One source makes the parties and choices, the other is the battle's own. Seed and number
    // alone fix both, so a failing battle stays the same under another BATTLES. The cast comes
    // first so that the product does not overflow an int.
    SeededRandom random(uint64_t(seed) * 1'000'003 + i), chance(uint64_t(seed) * 7 + i);
    Battle::Options options;
    options.party = arena.party(random);
    // The copy is taken before the battle is made, while nothing has touched the party yet.
    Ref<Table> enemies = arena.party(random), before = copyOf(*options.party);
    arena.rules.game->save->get("player").table()->set("id", 1);
    arena.rules.game->save->get("player").table()->set("money", 500);
    options.save = arena.rules.game->save;
    options.random = &chance;
    options.timeOfDay = random.draw(0, 3);
    // A wild battle uses only the first of the enemies, a trainer all of them. Braced lists are
    // evaluated from left to right, so the draws in the attributes keep their order and a seed
    // gives the same trainer.
    if (random.draw(0, 1))
      options.wild = Dez::at(*enemies, 1);
    else
      options.trainer = table({{"name", "ROY"},
                               {"party", enemies},
                               {"baseMoney", 25},
                               {"items", list({"POTION", "X_ATTACK", "FULL_HEAL"})},
                               {"attributes", list({0, 0, 25, random.draw(0, 255), random.draw(0, 3), 1 << random.draw(0, 2), 0, 0})}});
    Ref<Battle> battle = Battle::make(*arena.rules.game, options);
    Battle& b = *battle;
    int size = int(b.party->length()), others = int(b.enemyParty->length());
    bool sketches = knows(*b.party, "SKETCH") || knows(*b.enemyParty, "SKETCH");  // SKETCH lasts, and writes even into a copied list
    Shown shown(b);
    std::string last;
    SCOPED_TRACE("battle " + std::to_string(i) + " of BATTLE_SEED " + std::to_string(seed));
    // The limit turns an endless battle into a failure at the check of b.over below.
    while (!b.over && b.turn < 2000) {
      if (b.pendingSwitch) {
        // The place is drawn without looking at its HP, so the call must succeed for a fainted
        // creature's place too.
        ASSERT_TRUE(forcedReplacement(b, sides::PLAYER, random.draw(1, size))) << last;
      } else {
        auto action = choose(b, random, true);
        last = action->kind + " " + action->move.value_or("");
        shown.follow(b, takeTurn(b, action));
      }
      // Takes what is still waiting, such as the events of a replacement, before the boxes are
      // compared.
      shown.follow(b, takeEvents(b));
      ASSERT_EQ(wrong(b) + wrong(b, *b.party, size) + wrong(b, *b.enemyParty, others) + shown.wrong(b), "") << last;
    }
    ASSERT_TRUE(b.over) << "does not end: " << last << " against " << b.enemy->species;
    turns += b.turn;
    ++outcomes[*b.outcome];

    // Has to come before the checks, which expect no volatiles to be left.
    clearAllVolatiles(b);
    for (int place = 1; place <= size; ++place) {
      Ref<Dez> dez = Dez::at(*b.party, place), was = Dez::at(*before, place);
      ASSERT_FALSE(dez->volatiles);
      ASSERT_EQ(dez->species, was->species);
      ASSERT_EQ(dez->types, was->types);
      ASSERT_EQ(dez->moveCount(), was->moveCount());
      for (int slot = 1; slot <= was->moveCount() && !sketches; ++slot) ASSERT_EQ(dez->move(slot)->id, was->move(slot)->id) << slot;
      // A new level brings new stats, so only creatures that stayed at theirs can be compared.
      if (dez->level == was->level) {
        ASSERT_TRUE(dez->stats->sameFields(*was->stats));
      }
    }
  }
  // Each way to end must have occurred at least once, so a very small BATTLES can fail here.
  for (const char* outcome : {"win", "lose", "run", "fled"}) EXPECT_GT(outcomes[outcome], 0) << outcome;
  RecordProperty("turns", std::to_string(turns));
}

// On each machine its own player is the player. One of them decides ties as the other does.
TEST(Battles, TwoMachinesOfALinkStayEqual) {
  int battles = setting("BATTLES", 600), seed = setting("BATTLE_SEED", 1);
  practice::Imported practice("ostrel");
  // Each pair links two editions over the same kind of rows. Parties are drawn from one arena
  // only, so their ids must exist in the other too.
  Arena heres[] = {Arena("ostrel"), Arena("ostrel", practice.gen2Dataset())},
        theres[] = {Arena("nevrin"), Arena("nevrin", practice.gen2Dataset())};
  for (int i = 0; i < battles; ++i) {
    SCOPED_TRACE("battle " + std::to_string(i) + " of BATTLE_SEED " + std::to_string(seed));
    Arena &here = heres[i % 2], &there = theres[i % 2];
    // The two sources start alike and must stay in step: one draw more on either machine and their
    // states differ from then on.
    SeededRandom random(uint64_t(seed) * 1'000'003 + i), first(i + 1), second(i + 1);
    Ref<Table> host = here.party(random), guest = here.party(random);
    auto start = [](Arena& arena, const Ref<Table>& own, const Ref<Table>& others, Random& chance) {
      Battle::Options options;
      // Both machines get copies, or damage would be dealt twice to the same creatures.
      options.party = copyOf(*own);
      options.trainer = table({{"name", "PEER"}, {"party", copyOf(*others)}});
      options.random = &chance;
      Ref<Battle> battle = Battle::make(*arena.rules.game, options);
      battle->linkBattle = true;
      return battle;
    };
    Ref<Battle> a = start(here, host, guest, first), b = start(there, guest, host, second);
    // Set on one machine only. Given the same draw, each would otherwise settle a tie for its own
    // player, and those are opposite creatures.
    b->mirrored = true;
    std::string last;
    while (!a->over && a->turn < 1000) {
      // Both are read before any replacement, which would put a healthy creature in the place of
      // the fainted one.
      bool aDown = a->player->hpLeft() <= 0, bDown = b->player->hpLeft() <= 0;
      if (aDown || bDown) {
        int places[] = {random.draw(1, int(a->party->length())), random.draw(1, int(b->party->length()))};
        // The host's creature is replaced first on both machines, so that whatever follows from it
        // happens in the same order.
        if (aDown) {
          ASSERT_TRUE(a->pendingSwitch && b->pendingEnemySwitch) << last;
          forcedReplacement(*a, sides::PLAYER, places[0]);
          forcedReplacement(*b, sides::ENEMY, places[0]);
        }
        if (bDown) {
          ASSERT_TRUE(b->pendingSwitch && a->pendingEnemySwitch) << last;
          forcedReplacement(*a, sides::ENEMY, places[1]);
          forcedReplacement(*b, sides::PLAYER, places[1]);
        }
        last += " then replaced";
      } else {
        auto own = choose(*a, random, false), peers = choose(*b, random, false);
        last = own->kind + " " + own->move.value_or("") + " against " + peers->kind + " " + peers->move.value_or("");
        // The same two actions go to both machines, with own and peer exchanged.
        takeLinkTurn(*a, own, peers);
        takeLinkTurn(*b, peers, own);
      }
      LinkSignature hosts = linkSignature(*a, "host"), guests = linkSignature(*b, "guest");
      ASSERT_EQ(hosts.actives, guests.actives) << last << ", turn " << a->turn;
      ASSERT_EQ(hosts.volatiles, guests.volatiles) << last << ", turn " << a->turn;
      ASSERT_EQ(hosts.bench, guests.bench) << last << ", turn " << a->turn;
      // Equal creatures are not enough: a differing number of draws would only show turns later,
      // so the sources are compared too.
      ASSERT_EQ(first.state(), second.state()) << last << ", turn " << a->turn;
    }
    ASSERT_TRUE(a->over && b->over) << last;
    // What one side wins the other loses, and any other end must be a draw on both.
    ASSERT_EQ(*b->outcome, *a->outcome == "win" ? "lose" : *a->outcome == "lose" ? "win" : "draw");
  }
}

}  // namespace gen2
