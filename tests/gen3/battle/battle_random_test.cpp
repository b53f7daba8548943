// Random battles with random choices: each of them ends, and no creature is lost.
#include "gen3/battle/random_player.hpp"

using namespace gen3;
using base::list;
using base::table;

namespace {

// A small generator that depends on nothing but its seed, so that a failing battle can be repeated
// from the number in the trace. It has no state to save: `state` is empty and `restore` refuses.
struct Dice final : Random {
  explicit Dice(int seed) : seed(uint64_t(seed) * 2654435761u + 1) {}
  int draw(int low, int high) override {
    // Unsigned arithmetic wraps around at 64 bits, which is intended here.
    seed = seed * 6364136223846793005u + 1442695040888963407u;
    // Both ends are included. The upper bits are used because the lowest bits of such a generator
    // repeat after a few steps. If `high` lies below `low`, the divisor is still 1 and the result
    // is `low`.
    return low + int((seed >> 33) % uint64_t(std::max(1, high - low + 1)));
  }
  std::string state() const override { return {}; }
  bool restore(std::string_view) override { return false; }
  uint64_t seed;
};

struct Words final : BattleTexts {  // the cartridge's texts: no line may be missing or have an open slot
  explicit Words(Game& game) : own(game) {}
  std::string get(std::string_view id, const Gen3BattleState& state, const BattleTextFill& fill) override {
    const std::string text = own.get(id, state, fill);
    // An empty text means a missing line, and a brace means a slot that nobody filled. Either
    // fails the test at the moment the line is asked for, with its key in the message.
    EXPECT_TRUE(anyhow || (!text.empty() && text.find('{') == text.npos)) << id << ": " << text;
    return text;
  }
  std::string_view keyOf(std::string_view id, const Gen3BattleState& state, const BattleTextFill& fill) override {
    return own.keyOf(id, state, fill);
  }
  std::string entry(std::string_view list, int index) override { return own.entry(list, index); }
  EditionTexts own;
  bool anyhow = false;  // mods take part: they may have written things that have no name
};

// A mod that writes random values into any field, and gives random answers.
struct Meddler {
  Meddler(events::Runtime& runtime, Random& dice) : runtime(runtime), dice(dice) {
    using Hook = events::Hook;
    // Three calls in four pass on to the real rule; the fourth is answered with two odd values,
    // whatever types the rule expects.
    for (Hook hook : {Hook::BattleEnemyAction, Hook::BattleEnemySwitchOrItem, Hook::BattleTurnOrder, Hook::BattleAccuracy, Hook::BattleCrit,
                      Hook::BattleDamage, Hook::HeldItemTrigger, Hook::BattleFieldResidual, Hook::BattleRun, Hook::ExpGain,
                      Hook::BattleExpAward, Hook::BattleCatchExp, Hook::CatchRate})
      runtime.wrap(
          hook, [this](events::Next next, base::Args a) { return this->dice.draw(0, 3) ? next(a) : base::Results(odd(), odd()); }, "mod");
    using Event = events::Event;
    // The fields are changed while these events are told, that is in the middle of a battle and
    // not between two of them.
    for (Event event :
         {Event::BattleStarted, Event::BattleTurnStarted, Event::BattleMoveUsed, Event::BattleDamageDealt, Event::BattleStatusInflicted,
          Event::BattleFainted, Event::BattleBattlerSwitched, Event::BattleTurnEnded, Event::BattleExpGained, Event::BattleBallThrown})
      runtime.listen(
          event, [this](const Value& told) { meddle(told["battle"]); }, 0, "mod");
  }
  // The handlers hold `this`, so they must go before the object does; otherwise the next battle
  // would call into a dead one.
  ~Meddler() { runtime.remove("mod"); }

  // Values that a rule may not expect: nothing, negative and huge numbers, text where a number
  // belongs, empty lists, a slot or target out of range, and one that is not a number.
  Value odd() {
    const Value ODD[] = {{},
                         -1,
                         0,
                         1,
                         3,
                         77,
                         1e300,
                         -1e300,
                         true,
                         false,
                         "x",
                         "77",
                         "FIRE",
                         list(),
                         list({1, "x", -5}),
                         table({{"kind", "switch"}, {"slot", 9}}),
                         table({{"kind", "move"}, {"target", 99}}),
                         std::nan("")};
    return ODD[dice.draw(0, int(std::size(ODD)) - 1)];
  }
  void write(base::Object* record) {
    if (!record) return;
    // The record lists its own fields, so a field added later is written to without a change here.
    const auto fields = record->type().fields();
    const std::string_view name = fields[size_t(dice.draw(0, int(fields.size()) - 1))].name;
    const Value wanted = odd(), there = record->get(name);
    if (!wanted.isNone() || !(there.isTable() || there.isObject())) record->set(name, wanted);  // mods can't remove tables and objects
  }
  void meddle(const Value& battle) {
    const auto* st = battle.as<Gen3BattleState>();
    if (!st) return;
    // Any of the four positions in a double battle, one of two otherwise. The position may be
    // empty, so `write` accepts null and the check below ends the rest.
    Gen3Battler* who = st->at(dice.draw(0, st->isDouble ? 3 : 1));
    write(who);
    write(st->playerSide.get());
    write(st->enemySide.get());
    if (!who || !who->dez) return;
    write(who->dez.get());
    write(who->stages.get());
    // One list in ten gets a value in a place from 1 to 6. That fits a party, but lies beyond the
    // four moves in a third of the cases.
    for (const Ref<base::Table>& one : {who->dez->moves, who->dez->pp, st->playerParty, st->foeParty})
      if (one && !dice.draw(0, 9)) one->set(dice.draw(1, 6), odd());
  }

  events::Runtime& runtime;
  Random& dice;
};

// Makes random parties for one edition and fights with them. The import, the bag and the list of
// species are set up once and used by all battles of that edition.
struct Anybody {
  explicit Anybody(std::string_view edition) : fixture(edition) {
    // `Words` checks real lines, so the cartridge's texts must be loaded before the first battle.
    fixture.game->texts.load(fixture.game->cache.loadDataTable(fixture.game->cache.paths.CACHE_ROOT + "/text/rom_text.tdat"));
    // Names without stats are left out, so that each number in `kinds` can become a creature.
    for (const auto& [species, name] : *fixture.kivvet.tables.names)
      if (species.isNumber() && fixture.kivvet.stats(species.whole()).isTable()) kinds.push_back(species.whole());
    for (int item = 1; item <= 376; ++item) Bag::add(fixture.items, *fixture.game->session->bag, item, 50);
  }

  Ref<Creature> somebody(Random& dice, int level) {
    // The level strays by up to four but stays within 1 and 100. The personality is put together
    // from two halves as a double, since 65535 * 65536 does not fit into an int. One creature in
    // three holds an item.
    auto given = table({{"species", kinds[size_t(dice.draw(0, int(kinds.size()) - 1))]},
                        {"level", std::clamp(level + dice.draw(-4, 4), 1, 100)},
                        {"personality", dice.draw(0, 65535) * 65536.0 + dice.draw(0, 65535)},
                        {"item", dice.draw(0, 2) ? 0 : dice.draw(1, 376)}});
    auto moves = list(), pp = list();
    for (int slot = 0; slot < 4; ++slot) {
      // The first slot is never left empty on purpose; the others are, one time in seven.
      int move = slot && !dice.draw(0, 6) ? 0 : dice.draw(1, 354);
      // A number without a move in the table leaves a later slot empty, but the first falls back
      // to move 33, so each creature knows something.
      if (!fixture.moves.find(move)) move = slot ? 0 : 33;
      moves->append(move);
      // One move in ten starts without points, so that battles also reach the case where nothing
      // is left to use.
      pp->append(dice.draw(0, 9) ? fixture.kivvet.movePp(move) : 0);
    }
    given->set("moves", moves);
    given->set("pp", pp);
    const Ref<Creature> made = Creature::from(given, &fixture.kivvet);
    if (!dice.draw(0, 7)) {
      made->status = Status::IDS[dice.draw(0, 5)];
      // Sleep needs a count of turns beside the status; with another status the count must be
      // absent.
      made->sleep = made->status == "SLP" ? std::optional(3) : std::nullopt;
    }
    // Parties may hold fainted creatures and eggs, even in the first place, so the battle has to
    // find somebody who can fight.
    if (!dice.draw(0, 9)) made->hp = 0;
    if (!dice.draw(0, 30)) made->isEgg = true;
    return made;
  }
  Ref<base::Table> party(Random& dice, int level) {
    auto made = list();
    for (int left = dice.draw(1, 6); left; --left) made->append(somebody(dice, level));
    return made;
  }

  void fight(int seed, bool watched, bool meddled = false);

  // Declared before the texts and the environment, because both are built from it.
  tests::HeadlessBattle fixture;
  Words texts{*fixture.game};
  // The same as the fixture's own environment except for the texts, which go through the checks of
  // `Words`.
  BattleEnv words{.creatures = fixture.kivvet,
                  .moves = fixture.moves,
                  .texts = texts,
                  .mods = fixture.game->runtime,
                  .local = fixture.local,
                  .cosmetic = fixture.game->cosmetic(),
                  .profile = fixture.env.profile,
                  .items = &fixture.items,
                  .minds = &fixture.minds,
                  .names = &fixture.names};
  std::vector<int> kinds;
};

void Anybody::fight(int seed, bool watched, bool meddled) {
  SCOPED_TRACE("seed " + std::to_string(seed));
  // Three separate sources: one for the parties and the player's choices, one for the battle, one
  // for the mods. What a mod draws does not shift the numbers of the others.
  Dice dice(seed), own(seed + 77), odd(seed + 99);
  // Declared before the battle, so the handlers are removed only after the battle is gone.
  std::optional<Meddler> mods;
  if (meddled) mods.emplace(fixture.runtime, odd);
  tests::RandomPlayer player(dice);
  texts.anyhow = player.anyhow = meddled;
  Presentation faces = fixture.quiet.faces();
  Battle battle(
      *fixture.game, words,
      {player, faces.anim, faces.events, faces.intro, faces.switches, faces.catching, faces.exp, faces.evolution, faces.backdrop});
  // The kind decides the form: 0 to 3 are wild, 4 and 5 a single trainer, 6 and up double. From 8
  // on there are two opponents, and 9 adds a partner.
  const int level = dice.draw(1, 100), kind = dice.draw(0, 9);
  // The session outlives a battle, so what the last one left there is replaced first.
  fixture.game->session->party = list();
  fixture.game->session->money = dice.draw(0, 3000);
  fixture.game->session->storage = nullptr;
  BattleStartOptions options{.playerParty = party(dice, level), .foe = table(), .wild = kind < 4, .isDouble = kind >= 6, .rng = &own};
  const auto facts = table();
  if (kind == 0) facts->set("safari", true);
  if (kind == 1 && watched) facts->set("ghost", true);  // a ghost battle ends only when the player runs, which automatic play never does
  if (kind >= 8) {
    facts->set("twoOpponents", true);
    facts->set("foeHalf", 3);
    facts->set("trainerIdB", 2);
  }
  if (kind == 9) {
    facts->set("partner", true);
    facts->set("playerHalf", 3);
  }
  if (kind == 5) {
    facts->set("firstBattle", true);
    facts->set("earlyRival", true);
  }
  if (kind == 2) facts->set("roamer", true);
  static constexpr const char* SKIES[] = {"RAIN", "SAND", "SUN", ""};
  facts->set("overworldWeather", SKIES[dice.draw(0, 3)]);
  if (kind >= 4) {
    facts->set("aiFlags", dice.draw(0, 511));
    facts->set("trainerItems", list({19, dice.draw(13, 80), dice.draw(13, 80)}));
  }
  if (kind >= 4) options.foe.table()->set("trainerId", 1);
  facts->set("foeParty", options.wild ? list({somebody(dice, level)}) : party(dice, level));
  options.facts = facts;
  options.headless = !watched;
  // These references keep the creatures alive and allow a comparison by identity at the end.
  std::vector<Ref<Creature>> before;
  for (int slot = 1; slot <= int(options.playerParty->length()); ++slot)
    before.push_back(Creature::at(*options.playerParty, slot, &fixture.kivvet));
  int ends = 0;
  // Counts the ends that carry a result. Once the battle is over there must be exactly one.
  options.onDone = [&](std::string_view result, Gen3BattleState&) { ends += !result.empty(); };
  ASSERT_TRUE(battle.start(options));

  int steps = 0;
  // The limit turns a battle that hangs into a failure with its phase and last words instead of a
  // test that never returns.
  for (; battle.isActive() && steps < 20000; ++steps) {
    battle.update(1 / 60.0);
    if (const Gen3BattleState* st = battle.running(); st && st->isDouble)
      for (int position : {0, 1})
        if (st->isPresent(position) && st->isPresent(position + 2)) {
          ASSERT_TRUE(meddled || st->at(position)->dez != st->at(position + 2)->dez) << "he stands there twice";
        }
  }
  EXPECT_FALSE(battle.isActive()) << "it never ends; phase " << int(battle.phase()) << ", turn " << battle.state()->turn << ", kind "
                                  << kind << ", the last words: " << (player.log.empty() ? "" : player.log.back());
  EXPECT_EQ(ends, battle.isActive() ? 0 : 1);
  // Mods may have written anything into the creatures, so beyond this point only battles without
  // them can be judged.
  if (meddled) return;
  ASSERT_EQ(options.playerParty->length(), before.size());
  for (size_t place = 0; place < before.size(); ++place) {
    const Ref<Creature> dez = Creature::at(*options.playerParty, int(place) + 1, &fixture.kivvet);
    // The same object in the same place: the battle must neither copy nor reorder the party it was
    // given.
    EXPECT_EQ(dez.get(), before[place].get());
    EXPECT_TRUE(dez->hpLeft() >= 0 && dez->hpLeft() <= dez->maxHp) << dez->hpLeft() << " of " << dez->maxHp;
    EXPECT_TRUE(dez->level >= 1 && dez->level <= 100);
    for (int slot = 1; slot <= 4; ++slot) {
      const int pp = dez->pp->get(slot).whole();
      // 64 is the most there can be: 40 points, raised three times by a fifth.
      EXPECT_TRUE(pp >= 0 && pp <= 64) << "PP " << pp;
      EXPECT_TRUE(dez->move(slot) >= 0 && dez->move(slot) < 355);
    }
  }
  EXPECT_TRUE(fixture.game->session->money >= 0 && fixture.game->session->money <= 999999);
}

}  // namespace

static void fightAll(int usually, bool meddled) {
  const char* many = std::getenv("TARNWICK_BATTLES");
  const int count = many ? std::atoi(many) : usually;
  for (const char* edition : {"brakken", "torvane", "garrith"}) {
    Anybody anybody(edition);
    // Stops at the first failure, so the seed in the trace is the one to repeat. Without mods each
    // fourth battle runs without a screen; with mods all are watched.
    for (int seed = 1; seed <= count && !testing::Test::HasFailure(); ++seed) anybody.fight(seed, meddled || seed % 4, meddled);
  }
}

TEST(RandomBattle, EndsWhoeverFights) { fightAll(700, false); }
TEST(RandomBattle, EndsWhateverModsWrite) { fightAll(200, true); }

// The sanitizer counts what is in use.
extern "C" __attribute__((weak)) size_t __sanitizer_get_current_allocated_bytes();

TEST(RandomBattle, LeavesNothingBehind) {
  // The symbol is weak: without the sanitizer its address is null and there is nothing to measure.
  if (!__sanitizer_get_current_allocated_bytes) GTEST_SKIP();
  Anybody anybody("brakken");
  auto after = [&](int battles) {
    for (int seed = 1; seed <= battles; ++seed) anybody.fight(seed, seed % 4);
    return __sanitizer_get_current_allocated_bytes();
  };
  // The first round fills what is loaded once and then kept. The second plays the same seeds, so
  // anything above the first count was left over by a battle.
  const size_t before = after(60);
  EXPECT_LE(after(60), before);
}
