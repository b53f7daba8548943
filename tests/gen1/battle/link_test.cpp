// Two machines play the same battles, each with its own player as the player.
#include <gtest/gtest.h>

#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "practice/imported.hpp"
#include "tests_support.hpp"

namespace gen1 {
namespace {

// Only a missing variable gives the fallback. Text that is not a number is read by atoi as 0.
int setting(const char* name, int otherwise) {
  const char* text = std::getenv(name);
  return text ? std::atoi(text) : otherwise;
}

// The bench stands before the game because members are built in order and destroyed in reverse,
// and the game is made from the bench's services.
struct Machine {
  tests::Bench bench;
  Ref<Game> game;
  explicit Machine(const Table& data) {
    game = make<Game>(bench.services());
    for (const auto& [name, table] : data) game->data->set(name, table);
    game->save->child("player").set("name", "ANA");
  }
};

// Rows without the field are passed over, and STRUGGLE is left out so that no creature is dealt it
// as a known move.
std::vector<std::string> idsOf(const Value& rows, const char* field) {
  std::vector<std::string> ids;
  for (const auto& [id, row] : *rows.table())
    if (!row[field].isNone() && id != "STRUGGLE") ids.emplace_back(id.text());
  return ids;
}
// Needs a list that is not empty, since the draw runs from 0 to size - 1. The result points into
// the list, so the list must outlive it.
const std::string& any(const std::vector<std::string>& ids, Random& random) { return ids[size_t(random.draw(0, int(ids.size()) - 1))]; }

Ref<Table> partyOf(const Ref<Table>& data, uint64_t seed) {  // the same seed: the same creatures, as records of their own
  // Filled from the data of the first call and kept for later ones, which suits callers whose
  // games hold the same tables.
  static const std::vector<std::string> species = idsOf(data->get("kivvet"), "baseStats"), moves = idsOf(data->get("moves"), "effect");
  SeededRandom random(seed);
  auto party = list();
  for (int left = random.draw(1, 4); left > 0; --left) {
    Ref<Creature> dez = Kivvet::make(data, any(species, random), random.draw(5, 60), random);
    // Whatever moves the creature was made with give way to four drawn ones, which may repeat.
    dez->moves = list();
    for (int i = 0; i < 4; ++i) dez->moves->append(Kivvet::newMove(data, any(moves, random)));
    party->append(dez);
  }
  return party;
}

// Runs only the rows that change something, since nothing is drawn.
void play(BattleState& b) {
  while (!b.queue.empty()) {
    // The copied pointer keeps the row alive after the pop, while its action may add to the same
    // queue.
    const RowPtr row = b.queue.front();
    b.queue.pop_front();
    b.nextInsert = 0;
    if (const auto* action = std::get_if<ActionRow>(row.get())) action->run();
  }
  b.nextInsert.reset();
}

// Draws until linkAction accepts the choice for this machine's own player; about one try in ten is
// a switch. After 400 refusals it falls back on the first move, which the caller still checks.
std::pair<std::string, int> choose(const BattleState& b, Random& random) {
  for (int i = 0; i < 400; ++i) {
    std::string kind = random.draw(0, 9) ? "move" : "switch";
    int slot = random.draw(1, 4);
    if (linkAction(b, true, kind, slot)) return {kind, slot};
  }
  return {"move", 1};
}

}  // namespace

TEST(LinkedBattles, TwoMachinesStayEqual) {
  practice::Imported edition("tobrin");
  Machine here(*edition.data.tables()), there(*edition.data.tables());
  const int battles = setting("BATTLES", 600), from = setting("BATTLE_SEED", 1);
  std::map<std::string, int> results;
  for (int i = 0; i < battles; ++i) {
    // With BATTLE_SEED 1, battle 5 gets 1000008. Other starting seeds give other battles as long
    // as fewer than about a million are played.
    const uint64_t seed = uint64_t(from) * 1'000'003 + uint64_t(i);
    SCOPED_TRACE("battle " + std::to_string(i));
    // One generator makes the choices of both players. The other two start equal, one for each
    // machine, and have to stay in step.
    SeededRandom random(seed), first(i + 1), second(i + 1);
    // Doubling keeps the parties of neighbouring battles apart: seed 10 uses 20 and 21, seed 11
    // uses 22 and 23.
    auto party = [&](int whose) { return partyOf(here.game->data, seed * 2 + uint64_t(whose)); };
    Ref<BattleState> a = newLinked(*here.game, party(0), party(1), "BEN", first, false);
    Ref<BattleState> b = newLinked(*there.game, party(1), party(0), "ANA", second, true);
    std::string last = "start";
    for (int turn = 0; turn < 400 && !a->result; ++turn) {
      ASSERT_EQ(needsReplacement(*a, true), needsReplacement(*b, false)) << last;
      ASSERT_EQ(needsReplacement(*b, true), needsReplacement(*a, false)) << last;
      if (needsReplacement(*a, true) || needsReplacement(*b, true)) {
        // The search has no end of its own: it relies on needsReplacement being true only while
        // somebody in the party can still stand.
        auto next = [&](BattleState& own) {
          for (int place = 1;; ++place)
            if (Creature::at(*own.playerPartyView(), place, own.data)->hp > 0) return place;
        };
        for (int whose : {0, 1}) {  // the host replaces first
          BattleState &own = whose ? *b : *a, &other = whose ? *a : *b;
          if (!needsReplacement(own, true)) continue;
          const int place = next(own);
          sendLinkReplacement(own, true, place);
          sendLinkReplacement(other, false, place);
          play(own);
          play(other);
        }
        last += " and replaced";
      } else {
        // Where each player left the cursor.
        a->moveIndex = random.draw(1, 4);
        b->moveIndex = random.draw(1, 4);
        auto [hostKind, hostSlot] = choose(*a, random);
        auto [guestKind, guestSlot] = choose(*b, random);
        // Only the kind and the slot cross over. Each machine looks up the action among its own
        // records, with the side flag turned round.
        auto host = linkAction(*a, true, hostKind, hostSlot), hostThere = linkAction(*b, false, hostKind, hostSlot);
        auto guest = linkAction(*b, true, guestKind, guestSlot), guestHere = linkAction(*a, false, guestKind, guestSlot);
        ASSERT_TRUE(host && hostThere && guest && guestHere) << last;
        last = hostKind + " " + (host->move ? host->move->id : host->special) + " against " + guestKind + " " +
               (guest->move ? guest->move->id : guest->special);
        resolveLinkTurn(*a, host, guestHere);
        resolveLinkTurn(*b, guest, hostThere);
        play(*a);
        play(*b);
      }
      ASSERT_EQ(linkSignature(*a), linkSignature(*b)) << last << ", turn " << turn;
      // Equal states show that both machines made the same draws, even where an extra one has not
      // yet changed the battle.
      ASSERT_EQ(first.state(), second.state()) << last << ", turn " << turn;
    }
    const std::string result = a->result.value_or("none");
    ++results[result];
    ASSERT_EQ(b->result.value_or("none"), result == "win" ? "lose" : result == "lose" ? "win" : result) << last;
  }
  // Of 600 battles, more than 60 must end each way, so the choices do carry battles through to a
  // result.
  for (const char* result : {"win", "lose"}) EXPECT_GT(results[result], battles / 10) << result;
  for (auto& [result, count] : results) std::cout << result << " " << count << "\n";
}

TEST(LinkedBattles, ACopiedMoveHasTheSamePlaceOnBothMachines) {
  practice::Imported edition("tobrin");
  Machine here(*edition.data.tables()), there(*edition.data.tables());
  SeededRandom first(1), second(1);
  Ref<BattleState> a = newLinked(*here.game, partyOf(here.game->data, 1), partyOf(here.game->data, 2), "BEN", first, false);
  Ref<BattleState> b = newLinked(*there.game, partyOf(here.game->data, 2), partyOf(here.game->data, 1), "ANA", second, true);
  // Only one machine moves its cursor, so a copy placed by the cursor instead of by the given slot
  // 2 would make the signatures differ.
  a->moveIndex = 3;
  applyMimic(*a, a->player, a->enemy, Kivvet::newMove(here.game->data, "MIMIC"), 2);  // as another move calls it
  applyMimic(*b, b->enemy, b->player, Kivvet::newMove(here.game->data, "MIMIC"), 2);
  EXPECT_EQ(linkSignature(*a), linkSignature(*b));
}

}  // namespace gen1
