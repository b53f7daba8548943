// Commands for items, money and creatures, and for battles.
#include "base/one_more.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/creatures/trainers.hpp"
#include "gen3/items/bag.hpp"
#include "gen3/scripts/commands.hpp"
#include "gen3/scripts/natives.hpp"
#include "gen3/video/fade.hpp"

namespace gen3 {

// --- items

template <auto BODY>
static void withBagItem(const Call& c) {
  const Game& game = c.game;
  // An item may be given by name and is then passed on as text; a number may also come from a
  // variable.
  const Value item = c.raw(1).isText() ? c.raw(1) : Value(c.number(1));
  const bool there = game.session && game.session->bag && game.itemsData && !(item == 0);
  // && leaves out BODY when something is missing, so the pointers are used only after the test
  // above. The result is then 0. A missing or zero count becomes 1.
  c.result(there && BODY(c.game, *game.session->bag, item, std::max(1, c.number(2, 1))));
}

// --- money. Operands are amounts, never variables.

static constexpr int MOST_MONEY = 999999;

static void changeMoney(const Call& c, int sign) {
  if (!c.game.session) return;
  int& money = c.game.session->money;
  const int sum = std::clamp(c.raw(1).whole(), 0, MOST_MONEY);
  // Set before the money changes, since it tells whether there was enough. Taking 500 from 300
  // answers 0 and still leaves 0 money.
  c.result(sign > 0 || money >= sum);
  money = std::clamp(money + sign * sum, 0, MOST_MONEY);
}

static void window(const Call& c, std::string_view id) {
  if (!c.game.hud) return;
  if (c.isOff(1))
    c.game.hud->hide(id);
  else
    c.game.hud->show(id, c.number(1), c.number(2));
}

// --- creatures

static int giveResultCode(const Party::Given& given) { return !given.ok ? 2 : given.where == "party" ? 0 : 1; }

// Answers 0 if the creature joined the party, 1 if it went elsewhere, 2 if it was not given. A
// missing level means 5.
static void giveDez(const Call& c) {
  constexpr int NOWHERE = 2;
  const int species = c.number(1);
  if (!c.game.session || !c.game.kivvet || !c.game.kivvet->name(species)) return c.result(NOWHERE);
  const Party::Options options{.item = c.number(3)};
  c.result(
      giveResultCode(Party::giveDez(c.game, *c.game.session, species, std::clamp(c.number(2, 5), 1, Creature::MAX_LEVEL), {}, options)));
}

static void giveEgg(const Call& c) {
  constexpr int NOWHERE = 2;
  const int species = c.number(1);
  if (!c.game.session || !c.game.kivvet || !c.game.kivvet->name(species)) return c.result(NOWHERE);
  const Value arguments[] = {species, false};
  const Value made = c.game.small.dunmere.call("breeding", "createEgg", {}, {}, arguments).result;
  // Null if the call gave back something other than a creature; the script then gets 2, as for an
  // unknown species.
  const Ref<Creature> egg(made.as<Creature>());
  c.result(egg ? giveResultCode(Party::place(*c.game.session, egg, *c.game.kivvet)) : NOWHERE);
}

// Answers with the place from 0, although Party::at counts from 1: the third creature gives 2.
// Eggs are passed over, and Party::SIZE, which is no place, means that nobody knows the move.
static void checkMove(const Call& c) {
  const int wanted = c.number(1);
  for (int slot = 0; c.game.session && slot < Party::SIZE; ++slot)
    if (const Ref<Creature> dez = Party::at(*c.game.session, slot + 1, c.game.kivvet))
      if (!dez->isEgg.value_or(false) && Kivvet::knowsMove(*dez, wanted)) return c.result(slot);
  c.result(Party::SIZE);
}

static void openMart(const Call& c) {
  const Value items = c.raw(1);
  // With nothing to sell no screen opens and the script goes straight on.
  if (!items.isTable() || !items.table()->length()) return;
  const Value kind = c.raw(2).isText() ? c.raw(2) : Value("item");
  openScreen(c.game, c.run, "shop_menu", table({{"items", items}, {"kind", kind}}), [](const Value&) {});
}

std::span<const Command> Commands::goods() {
  static constexpr Command ROWS[] = {
      {"give_item", withBagItem<[](Game& game, Table& bag, const Value& item, int count) {
         return Bag::add(*game.itemsData, bag, item, count, &game).ok;
       }>},
      {"take_item",
       withBagItem<[](Game& game, Table& bag, const Value& item, int count) { return Bag::remove(*game.itemsData, bag, item, count); }>},
      {"check_item",
       withBagItem<[](Game& game, Table& bag, const Value& item, int count) { return Bag::has(*game.itemsData, bag, item, count); }>},
      {"check_room",
       withBagItem<[](Game& game, Table& bag, const Value& item, int count) { return Bag::canAdd(*game.itemsData, bag, item, count); }>},

      {"give_money", [](const Call& c) { changeMoney(c, 1); }},
      {"take_money", [](const Call& c) { changeMoney(c, -1); }},
      {"check_money", [](const Call& c) { c.result(c.game.session && c.game.session->money >= c.raw(1).whole()); }},
      {"give_coins", [](const Call& c) { c.result(c.game.session && Coins::add(*c.game.session, c.raw(1).whole())); }},
      {"take_coins", [](const Call& c) { c.result(c.game.session && Coins::remove(*c.game.session, c.raw(1).whole())); }},
      {"coins", [](const Call& c) { c.setVar(c.raw(1).whole(Flags::VAR_RESULT), c.game.session ? Coins::get(*c.game.session) : 0); }},
      {"money_box", [](const Call& c) { window(c, "money_box"); }},
      {"coins_box", [](const Call& c) { window(c, "coins_box"); }},

      {"give_kivvet", giveDez},
      {"give_egg", giveEgg},
      {"check_move", checkMove},
      {"open_mart", openMart, true},
  };
  return ROWS;
}

// --- battles

struct Fight {
  std::optional<std::string> word;                  // how it ended
  std::function<void(std::string_view word)> told;  // called even if a defeat ends the script
};

// Waits for the fade after the battle too, so that the next message is not shown in the dark.
static bool isOver(const Call& c, const Fight& fight) { return fight.word && !(c.game.fade && c.game.fade->isActive()); }

// A forfeited battle is not among them: countFacilityResult() adds it itself, and afterTrainer()
// lets it end the script even if the battle was friendly.
static bool isLoss(std::string_view word) { return word == "lose" || word == "whiteout" || word == "blackout"; }

// The three callbacks and the caller's wait share one Fight, which lives as long as one of them
// does. Whichever is called fills in the word.
static Value requestFor(const std::shared_ptr<Fight>& fight, bool isDouble) {
  auto ends = [fight](std::string_view word) {
    return function([fight, word = std::string(word)](Args given) {
      // An empty word stands for the regular end: the battle passes the outcome itself, and
      // without one it counts as a draw.
      fight->word = word.empty() ? std::string(argument(given, 0).text("draw")) : word;
      if (fight->told) fight->told(*fight->word);
      return Results();
    });
  };
  return table({{"double", isDouble}, {"done", ends("")}, {"cancel", ends("cancelled")}, {"failed", ends("failed")}});
}

// What one trainer_battle row says, read once at its start and then copied into the waits, since
// the call that built it has returned by then.
struct TrainerRow {
  int id, second;     // `second`: the second trainer of a double battle; 0: none
  std::string house;  // a battle facility, where trainers can be fought any number of times
  bool isDouble, goesOn;
  bool friendly;              // after a defeat the party is healed and the script goes on
  std::string defeat, after;  // `after`: a script
  std::string words;          // or a text instead of a script
  std::string secondDefeat;
};

// Counts wins, losses and the longest streak for each battle facility. To give up is a loss.
static void countFacilityResult(Gen3Session& session, const std::string& house, std::string_view word) {
  const bool won = word == "win";
  // A draw, a cancelled or a failed battle leaves the records as they are.
  if (!won && !isLoss(word) && word != "forfeited") return;
  if (!session.frontier) session.frontier = table();
  Table& record = session.frontier->child("records").child(house);
  const char* kind = won ? "wins" : "losses";
  record.set(kind, oneMore(record.get(kind)));
  // The running streak comes first, since the longest one is taken from it. With now 3 and streak
  // 5, a win gives 4 and 5, a loss 0 and 5.
  record.set("now", won ? oneMore(record.get("now")) : 0);
  record.set("streak", std::max(record.get("streak").whole(), record.get("now").whole()));
}

static void afterTrainer(const Call& c, const TrainerRow& row, std::string_view word) {
  // A friendly battle goes on after a win or a loss without marking the trainer as defeated; other
  // outcomes fall through.
  if (row.friendly && (word == "win" || isLoss(word))) return;
  if (word != "win") return ScriptVm::leave(c.run);
  // Marked before goesOn is looked at, so that scripts that go on find it set too. A facility
  // marks nobody, since its trainers can be fought again.
  for (int id : {row.id, row.second})
    if (id && row.house.empty()) c.game.flags.setFlag(c.space.store(), Flags::trainerFlagId(id), true);
  if (row.goesOn) return;
  if (!row.after.empty()) return c.vm.jumpTo(c.run, row.after);
  if (row.words.empty()) return ScriptVm::leave(c.run);
  c.vm.say(row.words, false);
  // Reports false even after the text was read, since leave() has ended the script and there is no
  // next row to go on to.
  c.wait([c] {
    if (c.vm.read()) ScriptVm::leave(c.run);
    return false;
  });
}

// Sets the wait before it requests the battle, since a mod may delay or answer the request.
static void fightTrainer(const Call& c, const TrainerRow& row) {
  auto fight = std::make_shared<Fight>();
  c.wait([c, row, fight] {
    if (!isOver(c, *fight)) return false;
    afterTrainer(c, row, *fight->word);
    return true;
  });
  c.game.trainers->setDialogs(row.id, row.defeat, {});
  const Ref<Table> foe = c.game.trainers->foeFromId(row.id);
  const Value request = requestFor(fight, row.isDouble);
  if (row.second) {
    c.game.trainers->setDialogs(row.second, row.secondDefeat, {});
    request.table()->set("twoOpponents", true);
    request.table()->set("trainerIdB", row.second);
  }
  if (!row.house.empty()) {
    Table& facts = *request.table();
    facts.set(std::string_view(row.house), true);
    facts.set("defeatText", row.defeat);
    facts.set("frontier", row.house != "trainerTower");  // badges do not count there, and the player may give up
    fight->told = [&game = c.game, house = row.house](std::string_view word) { countFacilityResult(*game.session, house, word); };
  }
  if (row.friendly) {
    constexpr int HEALED = 1;
    Table& facts = *request.table();
    facts.set("earlyRival", true);
    facts.set("rivalFlags", HEALED);
    // Operand 5 is what the foe says on winning; in a double battle the same place holds the text
    // for a player with too few creatures.
    facts.set("victoryText", c.text(5));
    facts.set("firstBattle", c.word(1) == "first");
  }
  const Result<> began = foe ? c.field().startBattle(foe, request) : fail("nobody has this number");
  if (began) return;
  c.space.warnOnce("trainer %s: %s", row.id, began.error());
  // No battle has begun, so the word is set here. isOver() then ends the wait, and afterTrainer()
  // leaves the script.
  fight->word = "failed";
}

// Operands: 1 the kind, 2 the trainer, 3 the words before, 4 the words on defeat, 6 a script or a
// text for afterwards, 7 and 8 the second trainer and its words on defeat. The words before are
// shown first, and fightTrainer() begins when they have been read.
static void trainerBattle(const Call& c) {
  const std::string_view kind = c.word(1);
  static constexpr std::pair<std::string_view, const char*> HOUSES[] = {
      {"arena", "arena"}, {"dome", "dome"}, {"palace", "palace"}, {"tower", "trainerTower"}};
  const auto* house = std::ranges::find(HOUSES, kind, &std::pair<std::string_view, const char*>::first);
  const TrainerRow row{.id = c.number(2),
                       .second = kind == "double" ? c.number(7) : 0,
                       .house = house == std::end(HOUSES) ? "" : house->second,
                       .isDouble = kind == "double",
                       .goesOn = kind == "go_on" || house != std::end(HOUSES),
                       .friendly = kind == "friendly" || kind == "first",
                       .defeat = c.text(4),
                       .after = c.space.scriptKey(c.word(6)),
                       .words = c.text(6),
                       .secondDefeat = c.text(8)};
  const bool again = kind == "rematch" || !row.house.empty() || row.friendly;
  // A trainer already beaten is passed over without a wait, so the script goes on with its next
  // row.
  if (!c.game.trainers || (!again && c.game.flags.isTrainerDefeated(c.space.store(), row.id))) return;
  // A double battle needs two creatures able to fight; with fewer, the text of operand 5 is shown
  // and the script ends.
  const bool alone = row.isDouble && c.game.session && c.game.session->party &&
                     Party::monsStateToDoubles(*c.game.session->party, c.game.kivvet) != Party::PLAYER_HAS_TWO_USABLE_MONS;
  const std::string before = alone ? c.text(5) : kind == "plain" ? std::string() : c.text(3);
  if (!before.empty()) c.vm.say(before, false);
  c.wait([c, row, alone] {
    if (!c.vm.read()) return false;
    c.vm.closeText();
    if (alone)
      ScriptVm::leave(c.run);
    else
      fightTrainer(c, row);
    return true;
  });
}

// Sets the wait before calling start, whose battle may answer at once. start itself is not kept:
// it runs before this function returns, which is why wildBattle() and firstBattle() can capture by
// reference.
static void fightWild(const Call& c, bool endsWhenLost, const std::function<Result<>(const Value& request)>& start) {
  auto fight = std::make_shared<Fight>();
  c.wait([c, fight, endsWhenLost] {
    if (!isOver(c, *fight)) return false;
    if (endsWhenLost && isLoss(*fight->word)) ScriptVm::leave(c.run);
    return true;
  });
  if (const Result<> began = start(requestFor(fight, false)); !began) {
    c.space.warnOnce("%s: no battle: %s", c.run.pc.key, began.error());
    // Ends the wait; a failed battle is no loss, so the script goes on even with endsWhenLost.
    fight->word = "failed";
  }
}

static void wildBattle(const Call& c) {
  // Without a pending creature, which set_wild prepares, there is no battle and the script goes
  // on.
  const Value foe = c.field().takePendingWild();
  if (foe.isNone()) return;
  const bool lesson = c.word(1) == "lesson";  // after a lesson the script must go on, to give the player's own party back
  fightWild(c, !lesson, [&](const Value& request) {
    request.table()->set("lesson", lesson);
    return c.field().startWild(foe, request);
  });
}

// The first battle of the game, right after the player has received a creature.
static void firstBattle(const Call& c) {
  fightWild(c, false, [&](const Value& request) { return c.field().startFirstBattle(request); });
}

// special keeps its answer in VAR_RESULT. special_var names a variable first, so its special
// stands in operand 2, and the variable's id is read raw.
std::span<const Command> Commands::battles() {
  static constexpr Command ROWS[] = {
      {"trainer_battle", trainerBattle, true},
      {"set_wild", [](const Call& c) { c.field().setWildBattle(c.number(1), c.number(2, 1), c.number(3)); }},
      {"wild_battle", wildBattle, true},
      {"first_battle", firstBattle, true},
      {"special", [](const Call& c) { runSpecial(c, c.raw(1), Flags::VAR_RESULT); }},
      {"special_var", [](const Call& c) { runSpecial(c, c.raw(2), c.raw(1).whole()); }},
  };
  return ROWS;
}

}  // namespace gen3
