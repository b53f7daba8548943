// How a battle begins and ends, and its fields for mods.
#include "gen2/battle/battle.hpp"

#include <charconv>

#include "core/ids/gen2_trainers.hpp"
#include "gen2/battle/battle_rules.hpp"
#include "gen2/creatures/happiness.hpp"

namespace gen2 {

// Builds a battle from its options, closes it again, and publishes the fields of its records by
// name. `Battle::make` takes the first creature able to fight from each party, settles who the
// enemy is, clears leftover volatile state, recomputes stats and fills the side records, and only
// then announces the start. `endBattle` takes back temporary changes on the two active creatures
// and announces the result at most once. Places in a party count from 1.
FIELDS(Stages, attack, defense, speed, specialAttack, specialDefense, accuracy, evasion)
FIELDS(Screens, lightScreen, reflect, safeguard)
FIELDS(FutureSight, count, damage)
FIELDS(BattleSide, index, key, battlers, screens, hazards, tokens)
FIELDS(Battle, data, rng, randomFunction, party, enemyParty, playerIndex, enemyIndex, player, enemy, trainer, save, wild, roaming,
       battleType, inBattleTowerBattle, timeOfDay, events, turn, over, outcome, endedEmitted, turnOpen, pendingPlayerMove, pendingEnemyMove,
       firstMover, faintInterrupt, forcedSwitch, runAttempts, runRefused, pendingSwitch, pendingEnemySwitch, pendingEnemyIndex,
       faintAnnounced, enemyFaintAnnounced, participantsCleared, moveEvent, copyDepth, participants, payDay, prize, amuletCoin,
       caughtHandled, stages, weather, weatherTurns, spikes, screens, sides, field, moveRuleFirstSide, moveRuleLastSide, moveRuleSwitching,
       moveRuleLastDamage, moveRuleLastTurn, moveRuleTurnDez, moveRulePursuitSpent, moveRuleFutureSight, identifiedMatchups, moveIds,
       linkBattle, mirrored, rngDraws)

#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Winvalid-offsetof"
template <class T>
const base::RecordType& PerSide<T>::TYPE() {
  // The names given here are those by which a mod reads the two values, as in `stages.player`.
  // `offsetof` on a type that is not standard layout is what the silenced warning is about.
  static constexpr base::Field LIST[] = {{"player", uint32_t(offsetof(PerSide, player)), &base::FIELD_TYPE<T>},
                                         {"enemy", uint32_t(offsetof(PerSide, enemy)), &base::FIELD_TYPE<T>}};
  // Built on the first call for each `T` and shared by later calls.
  static const base::RecordType type("PerSide", LIST, {}, {}, false);
  return type;
}
#pragma GCC diagnostic pop
// `TYPE` is defined in this source file, so other files can link only against the instantiations
// listed here. A `PerSide` of another type needs its own line.
template struct PerSide<bool>;
template struct PerSide<int>;
template struct PerSide<Ref<Stages>>;
template struct PerSide<Ref<Screens>>;
template struct PerSide<Ref<FutureSight>>;

// --- stages

static constexpr int Stages::*BY_ORDER[] = {&Stages::attack,         &Stages::defense,  &Stages::speed,  &Stages::specialAttack,
                                            &Stages::specialDefense, &Stages::accuracy, &Stages::evasion};

// The place of the name in `ORDER` selects the member pointer at the same place in `BY_ORDER`, so
// both lists must keep the same length and order. For "speed" `i` is 2 and the result points at
// `speed`, through which a caller can change the stage.
int* Stages::find(std::string_view stat) {
  for (size_t i = 0; i < std::size(ORDER); ++i)
    if (ORDER[i] == stat) return &(this->*BY_ORDER[i]);
  return nullptr;
}
int Stages::of(std::string_view stat) const {
  // The cast only lets the const method share `find`; nothing is written through the pointer. An
  // unknown stat counts as 0.
  const int* stage = const_cast<Stages*>(this)->find(stat);
  return stage ? *stage : 0;
}

// --- random numbers for mods

static Value oneBased(Random& chance) {
  // The function holds `chance` by reference, so the generator must outlive every copy that a mod
  // keeps.
  return function([&chance](Args a) {
    // In a call as a method the object itself arrives first; it is dropped so that the limits move
    // to the front.
    if (argument(a, 0).isObject()) a = a.subspan(1);
    int low = argument(a, 0).whole(1), high = argument(a, 1).whole(low);
    // A single argument is the upper limit: with 6, `low` starts as 6 and the range becomes 1 to
    // 6. With 0 it becomes 1 to 1, never an empty range.
    if (argument(a, 1).isNone()) std::tie(low, high) = std::pair(1, std::max(1, low));
    if (high < low) std::swap(low, high);
    return Results(chance.draw(low, high));
  });
}

// --- types of battles

static constexpr std::string_view TYPE_NAMES[] = {"normal",     "canlose", "debug", "tutorial",  "fish",   "roaming", "contest",
                                                  "forceshiny", "tree",    "trap",  "forceitem", "shrine", "beast"};

// A number is taken as it is, without a check of its range. A name is compared without regard to
// case, and its place in `TYPE_NAMES` is the result, so that list must follow the order of
// `BattleType`: "Trap" is at 9, which is `BATTLETYPE_TRAP`.
std::optional<int> battleTypeId(const Value& value) {
  if (value.isNumber()) return value.whole();
  std::string name(value.text());
  // Without the cast a negative `char` would be undefined behaviour in `tolower`.
  for (char& letter : name) letter = char(std::tolower(static_cast<unsigned char>(letter)));
  for (size_t i = 0; i < std::size(TYPE_NAMES); ++i)
    if (TYPE_NAMES[i] == name) return int(i);
  int number = 0;
  auto [end, error] = std::from_chars(name.data(), name.data() + name.size(), number);
  // The digits must fill the whole text: "7" gives 7, while "7x" gives nothing.
  return error == std::errc() && end == name.data() + name.size() ? std::optional(number) : std::nullopt;
}

// --- sides

static void newSides(Battle& b) {
  // The player's side must come first: `sideRecord` takes it from place 0 and the enemy's from
  // place 1.
  for (std::string_view key : {sides::PLAYER, sides::ENEMY}) {
    auto side = make<BattleSide>();
    side->index = int(b.sides.size()) + 1;
    side->key = key;
    b.sides.push_back(side);
  }
  syncSides(b);
}

// The side records hold their own reference to the active creature, which goes stale when `player`
// or `enemy` changes; this copies both again. With an empty party the single entry is null.
void syncSides(Battle& b) {
  for (const Ref<BattleSide>& side : b.sides) {
    side->battlers.resize(1);
    side->battlers[0] = b.active(side->key);
  }
}

Ref<BattleSide> sideRecord(Battle& b, const Dez& dez) {
  syncSides(b);
  // Any creature other than the player's active one counts as the enemy's, even one waiting in the
  // player's party.
  return b.sides[b.player == &dez ? 0 : 1];
}

// Gives the place of the first creature that can fight, skipping places without one, or 0 if there
// is none.
int firstHealthy(Table& party) {
  for (int place = 1; place <= int(party.length()); ++place)
    if (Ref<Dez> dez = Dez::at(party, place); dez && dez->able()) return place;
  return 0;
}

// --- the beginning

Battle::Battle(Game& game, Random& chance)
    : game(game),
      chance(chance),
      data(game.data),
      rng(oneBased(chance)),
      randomFunction(events::rngValue(chance)),
      participants(table()),
      stages(base::make<PerSide<Ref<Stages>>>()),
      spikes(base::make<PerSide<bool>>()),
      screens(base::make<PerSide<Ref<Screens>>>()),
      moveRulePursuitSpent(base::make<PerSide<int>>()),
      moveRuleFutureSight(base::make<PerSide<Ref<FutureSight>>>()) {
  // `stagesOf` and `screensOf` dereference these entries unchecked, so both sides need a record
  // from the start. Those of `moveRuleFutureSight` stay null here.
  for (std::string_view side : {sides::PLAYER, sides::ENEMY}) {
    stages->of(side) = base::make<Stages>();
    screens->of(side) = base::make<Screens>();
  }
}

static Ref<Table> trainersParty(Battle& b) {
  Ref<Table> party = b.trainer["party"].table();
  // A missing party becomes an empty table, since the caller dereferences the result.
  if (!b.trainer.truthy() || !b.game.runtime.wantsHook(events::Hook::TrainerParty)) return party ? party : table();
  const Value& trainer = b.trainer;
  Value id = trainer["classId"].isNone() ? trainer["class"] : trainer["classId"];
  Value member = trainer["memberId"].isNone() ? trainer["index"] : trainer["memberId"];
  const Value arguments[] = {id, member.isNone() ? Value(1) : member, party};
  // The fallback returns its third argument, so the trainer's own party stands unless a mod
  // answers otherwise.
  Value answer = b.game.runtime.call(
      events::Hook::TrainerParty, [](Args a) { return Results(argument(a, 2)); }, arguments)[0];
  if (answer.isTable() && answer.table()->length() > 0) return answer.table();  // an empty party cannot fight
  return party ? party : table();
}

static void refresh(Game& game, Table& party) {
  for (int place = 1; place <= int(party.length()); ++place)
    if (Ref<Dez> dez = Dez::at(party, place)) Dez::refreshStats(game, *dez);
}

static void announceStart(Battle& b) {
  if (!b.game.runtime.wants(events::Event::BattleStarted)) return;
  Value id = b.trainer["classId"].isNone() ? b.trainer["class"] : b.trainer["classId"];
  b.game.runtime.emit(events::Event::BattleStarted, table({{"battle", Ref<Battle>(&b)},
                                                           {"kind", b.wild ? "wild" : "trainer"},
                                                           {"trainerId", id},
                                                           {"species", b.enemy ? Value(b.enemy->species) : Value()},
                                                           {"level", b.enemy ? Value(b.enemy->level) : Value()},
                                                           {"battleType", b.battleType ? Value(*b.battleType) : Value()},
                                                           {"trainer", b.trainer}}));
}

Ref<Battle> Battle::make(Game& game, const Options& options) {
  // The battle keeps a reference to the generator, so one passed in the options must live as long
  // as the battle.
  Ref<Battle> battle = base::make<Battle>(game, options.random ? *options.random : game.services.chance);
  Battle& b = *battle;
  b.party = options.party ? options.party : table();
  b.trainer = options.trainer;
  b.save = options.save;
  b.battleType = battleTypeId(options.battleType);
  b.inBattleTowerBattle = options.battleTower;
  b.timeOfDay = options.timeOfDay;

  // If nobody can fight, `firstHealthy` gives 0 and place 1 is used, so `player` is null only when
  // nothing stands there.
  b.playerIndex = std::max(1, firstHealthy(*b.party));
  b.player = Dez::at(*b.party, b.playerIndex);
  if (b.player) {
    b.participants->set(b.playerIndex, true);
    checkAmuletCoin(b, *b.player);
  }
  b.wild = bool(options.wild);
  if (b.wild) {
    // A wild opponent wins over a trainer passed along with it.
    b.trainer = {};
    b.enemyParty = list({options.wild});
    b.roaming = options.roaming;
  } else {
    b.enemyParty = trainersParty(b);
  }
  b.enemyIndex = std::max(1, firstHealthy(*b.enemyParty));
  b.enemy = Dez::at(*b.enemyParty, b.enemyIndex);

  clearAllVolatiles(b);  // left by a battle that was never ended; cleared first, since a transformed creature has copied stats
  refresh(game, *b.party);
  refresh(game, *b.enemyParty);
  // Comes after both active creatures are chosen, because it copies them into the side records.
  newSides(b);
  if (classes::isGymLeader(b.trainer["class"].text())) Happiness::changeParty(*b.party, Happiness::GYMBATTLE);
  announceStart(b);
  return battle;
}

// --- the end

void endBattle(Battle& b, std::string_view outcome) {
  b.over = true;
  b.outcome = outcome;
  const Ref<Dez> both[] = {b.player, b.enemy};
  // Each step runs for both creatures before the next one begins. `untransform` comes last, so the
  // two steps before it still see a transformed creature as it fought.
  for (const Ref<Dez>& dez : both)
    if (dez) pinIdentity(b, *dez);
  for (const Ref<Dez>& dez : both)
    if (dez) restoreMimickedMoves(*dez);
  for (const Ref<Dez>& dez : both)
    if (dez) untransform(*dez);
  // The flag is set even when nobody listens, so a repeated call can change `outcome` but never
  // emits a second event.
  if (std::exchange(b.endedEmitted, true) || !b.game.runtime.wants(events::Event::BattleEnded)) return;
  b.game.runtime.emit(events::Event::BattleEnded, table({{"battle", Ref<Battle>(&b)}, {"result", outcome}}));
}

}  // namespace gen2
