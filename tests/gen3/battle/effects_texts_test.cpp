// Every move without power has an effect, and all its messages are in the cartridge.
#include <set>

#include "gen3/battle/battle_fixture.hpp"
#include "gen3/battle/effect_ids.hpp"
#include "gen3/battle/engine.hpp"

using namespace gen3;
using tests::BattleFixture;

namespace {

// Plays moves without power on practice cartridges and gathers the message ids for which no text
// comes back. The listener stands between the engine and the cartridge's texts: it hands on what
// they answer and notes the id when the answer is empty. For each edition the test resolves the
// first move of each effect twice on the shared fixture, and in the end fails once for each id
// noted.
struct Listener : BattleTexts {  // notes the messages for which the cartridge has no text
  explicit Listener(Game& game) : words(game) {}
  std::string get(std::string_view id, const Gen3BattleState& st, const BattleTextFill& fill) override {
    const std::string said = words.get(id, st, fill);
    if (said.empty()) mute.emplace(id);
    return said;
  }
  std::string entry(std::string_view list, int index) override { return words.entry(list, index); }
  EditionTexts words;
  std::set<std::string, std::less<>> mute;
};

}  // namespace

TEST(MoveEffects, EachHasItsWords) {
  BattleFixture fixture("brakken");
  constexpr std::pair<const char*, const char*> EDITIONS[] = {{"brakken", "brakken"}, {"torvane", "torvane"}, {"garrith", "torvane"}};
  for (const auto& [edition, wordsOf] : EDITIONS) {  // the last two share their texts
    tests::PracticeGame cartridge(wordsOf);
    DatasetCache& cache = cartridge.game->cache;
    cartridge.game->texts.load(cache.loadDataTable(cache.paths.CACHE_ROOT + "/text/rom_text.tdat"));
    Listener texts(*cartridge.game);
    BattleEnv env{.creatures = fixture.kivvet,
                  .moves = fixture.moves,
                  .texts = texts,
                  .mods = fixture.game->runtime,
                  .local = fixture.local,
                  .cosmetic = fixture.game->cosmetic(),
                  .profile = BattleProfile::of(edition),
                  .items = &fixture.items};
    std::set<int> done, idle;
    for (int number = 1; number < 355; ++number) {
      const MoveRow* move = fixture.moves.find(number);
      // insert(...).second is false for an effect already tried, so only the first move number
      // with that effect is played.
      if (!move || move->power || !move->effect || !done.insert(move->effect).second) continue;
      // Twice, since the second time the effect may already be there.
      for (int position : {0, 1}) fixture.enter(position, 7, 20, {number, 33, 46, 57});
      // The state holds just the address of env, which lives for one pass over an edition, so the
      // state may not use it after that.
      fixture.st->env = &env;
      fixture.st->over = false;
      fixture.st->wild = number % 2;
      Adapter adapter(*fixture.st);
      for (int time = 0; time < 2; ++time) {
        // Set before both tries, so that healing has room each time: of 60 points 40 are left.
        fixture.at(0).dez->hp = fixture.at(0).dez->maxHp * 2 / 3;
        fixture.at(1).lastMoveId = fixture.at(1).expLastPrinted = 33;
        const MoveResolution made = resolveMove(fixture.at(0), &fixture.at(1), number, 1, adapter);
        EXPECT_FALSE(made.events.empty()) << number;
        // The size is tested first, since a resolution may hold a single text.
        if (made.texts.size() > 1 && made.texts[1] == "Nothing happened!") idle.insert(move->effect);
      }
    }
    EXPECT_GT(done.size(), 100u);
    EXPECT_EQ(idle, std::set<int>{Effect::SPLASH});
    for (const std::string& id : texts.mute) ADD_FAILURE() << edition << " has no words for " << id;
    // This request is itself noted in mute, so it has to come after the loop above, or it would
    // count as a failure.
    EXPECT_EQ(texts.get("STRINGID_TARGETFAINTED", *fixture.st, {}), "") << "nobody has";
    fixture.st->drop();
  }
}
