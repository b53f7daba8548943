// Two machines run the same battle, each from its own side: after every turn both have the same state, down to the next random number.
// Moves, abilities and items are random, so that in time every combination occurs.
#include "gen3/battle/battle_fixture.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/residuals.hpp"
#include "gen3/battle/turn_plan.hpp"

using namespace gen3;
using base::SeededRandom;
using base::table;
using tests::BattleFixture;

namespace {

// A battle that nobody has won after TURNS turns simply stops there; that is no failure.
constexpr int TURNS = 30, PARTY = 3;

struct Noted final : base::Random {  // lists all draws: a failure shows the first one that only one machine made
  SeededRandom dice{1};
  std::string drawn;
  int draw(int low, int high) override {
    const int value = dice.draw(low, high);
    // A draw(0, 1) that gives 1 is noted as " 1/1"; the lower bound is left out.
    drawn += " " + std::to_string(value) + "/" + std::to_string(high);
    return value;
  }
  std::string state() const override { return dice.state(); }
  bool restore(std::string_view state) override { return dice.restore(state); }
};

// One of the two linked machines. begin() sets up a battle, turn() plays one whole turn of it, and
// now() writes the state down for comparison. What comes in and goes out uses the first machine's
// positions; inside, the second machine sees itself as the player, and here() translates between
// the two.
struct Machine : BattleFixture {
  bool second;
  Noted dice;
  std::optional<Adapter> hands;
  std::string said;

  Machine(std::string_view edition, bool second) : BattleFixture(edition), second(second) {}
  ~Machine() { st->drop(); }

  // Can be called again for each battle. The old state is dropped before it is replaced, and hands
  // is rebuilt because the earlier Adapter was made for that old state.
  void begin(uint64_t seed, bool isDouble, const std::array<Ref<Table>, 2>& parties) {
    st->drop();
    st = base::make<Gen3BattleState>();
    // Only the generator inside is replaced, so st->rng can point to the same Noted every time.
    // Both machines start from the same seed.
    dice.dice = SeededRandom(seed);
    st->env = &env;
    st->rng = &dice;
    st->session = game->session;
    st->link = true;
    st->linkMaster = !second;
    // The first machine takes parties[0] as its own and parties[1] as the foe's; the second takes
    // them the other way round.
    setUpBattle(*st, {.playerParty = copyOf(parties[second]), .foeParty = copyOf(parties[!second]), .isDouble = isDouble});
    battleStartEffects(hands.emplace(*st));
  }
  // A battle changes its creatures, and both machines get the same two parties, so each must fight
  // with copies.
  static Ref<Table> copyOf(const Ref<Table>& party) {
    auto copies = base::list();
    for (const auto& [slot, dez] : *party) copies->append(dez.as<Creature>()->copy());
    return copies;
  }

  // On the second machine this swaps 0 with 1 and 2 with 3; on the first it changes nothing.
  // Applied twice it gives the position back, so it serves in both directions.
  int here(int position) const { return position ^ int(second); }  // positions are those of the first machine

  void bringIn(int position, int slot, const char* reason) {
    // performSwitch gives null when the slot holds nobody who can come; then there is nobody for
    // the effects either.
    if (Gen3Battler* came = performSwitch(*hands, position, slot, {.reason = reason})) switchInEffects(*hands, *came, {.spikes = true});
  }

  // Takes the actions by this machine's own positions and returns the rows in the order in which
  // they are run.
  TurnRows plan(const std::array<Ref<BattleAction>, 4>& chosen) {
    if (st->isDouble) return planTurnActions(*hands, chosen);
    TurnPlan plan = planTurnFromActions(*hands, chosen[0], chosen[1]);
    // If both players switch, the first machine's does so first.
    if (plan.leadingAction) plan.rows.insert(plan.rows.begin() + (second && plan.rows[0]->kind == "switch"), plan.leadingAction);
    return plan.rows;
  }

  void use(const BattleAction& row) {
    const int position = *row.battler;
    // With this set, a move can stop at a choice of the player's. The loop below answers with the
    // last candidate until none is open, and takes no random number for it.
    st->interactiveChoices = true;
    MoveResolution made = resolveMove(at(position), st->at(row.target.value_or(position ^ 1)), row.move, row.slot, *hands);
    while (made.pendingChoice) made = resumeChoice(*hands, made.pendingChoice->candidates.back());
  }

  // Plays the wanted actions, the end of the turn and the replacements, and returns how the battle
  // stands: empty while it goes on. The texts and draws of this turn alone are gathered in said,
  // which is printed with a failure but not compared.
  std::string_view turn(const std::array<Ref<BattleAction>, 4>& wanted) {
    said.clear();
    dice.drawn.clear();
    ++st->turn;
    const size_t mark = hands->mark();
    std::array<Ref<BattleAction>, 4> chosen;
    for (int position = 0; position < 4; ++position)
      if (const Ref<BattleAction>& action = wanted[size_t(position)]; action && st->at(here(position))) {
        // A copy, because the positions are rewritten in place and the other machine is given the
        // same actions. On the second machine an action of 0 against 1 becomes one of 1 against 0.
        const Ref<BattleAction> own = chosen[size_t(here(position))] = base::make<BattleAction>(*action);
        own->battler = here(position);
        if (own->target) own->target = here(*own->target);
        // The chosen slot has to be noted before planning, as a player's own menu would have done.
        if (own->kind == "switch") st->dezToSwitchInto[size_t(here(position))] = own->slot;
      }
    for (const Ref<BattleAction>& row : plan(chosen)) {
      const int position = *row->battler;
      // Asked just before each row, since an earlier row can have felled this battler or sent him
      // away.
      if (!actionRunnable(*st, *row) || Adapter::isFainted(st->at(position))) continue;
      row->done = true;
      if (row->kind == "switch")
        bringIn(position, *row->slot, "switch");
      else
        use(*row);
      if (!checkEnd(*hands).empty()) break;
    }
    collectResiduals(*hands);
    // Each pass settles the first fainted position, by marking it absent or by filling it, and
    // then asks anew. That is why the loop ends, even if newcomers faint as well.
    while (checkEnd(*hands).empty() && !faintedBattlers(*st).empty()) {  // spikes may make a replacement faint
      const int position = faintedBattlers(*st).front();
      const std::vector<int> slots = replacementCandidates(*st, position);
      if (slots.empty())
        markAbsent(*st, position);
      else
        bringIn(position, slots.front(), "replace");
    }
    for (const BattleEvent& event : hands->since(mark))
      if (event.kind == BattleEvent::Kind::Msg) said += event.id.substr(event.id.find('_') + 1) + " ";
    said += dice.drawn;
    return checkEnd(*hands);
  }

  // The places are walked in the first machine's order, so two equal battles give equal texts
  // although each machine numbers its battlers differently.
  std::string now() const {  // as the first machine sees it
    // The generator's state stands first: a draw that only one machine made shows at once, even if
    // it has changed nothing else yet.
    std::string all = dice.state() + " " + st->weather + std::to_string(st->weatherTurns);
    for (int position = 0; position < 4; ++position) {
      const Gen3Battler* who = st->at(here(position));
      if (!who) continue;
      all += "\n" + std::to_string(position) + (st->absent[size_t(here(position))] ? " absent" : "");
      // Fields are compared by name, and those without a value are left out. A new field of the
      // battler is not compared until its name is added here.
      for (std::string_view field :
           {"species",       "item",          "ability",       "status",          "confusionTurns", "substituteHP", "expPerishTurns",
            "expTrapTurns",  "expLockedMove", "expEncoreMove", "expDisabledMove", "lastMoveId",     "expStockpile", "semiInvulnerable",
            "expInfatuated", "expSeeded",     "expCursed",     "toxicCounter",    "sleepTurns",     "type1"})
        if (const Value value = who->get(field); !value.isNone()) all += " " + std::string(field) + "=" + base::toText(value);
      all += " hp=" + std::to_string(Adapter::hp(who));
      for (Stat stat : {Stat::Attack, Stat::Defense, Stat::Speed, Stat::SpAtk, Stat::SpDef, Stat::Accuracy, Stat::Evasion})
        all += " " + std::to_string((*who->stages)[stat]);
    }
    return all;
  }
};

// The same luck gives the same party, because the entries of a braced list are evaluated from left
// to right. Moving an entry that draws changes the battle behind every seed.
Ref<Table> anyParty(BattleFixture& fixture, SeededRandom& luck) {
  auto party = base::list();
  for (int slot = 0; slot < PARTY; ++slot) {
    auto moves = base::list(), pp = base::list();
    while (moves->length() < 4) {
      const int move = luck.draw(1, 354);
      // Numbers that the move data does not know are drawn again. The same move may come twice.
      if (fixture.moves.find(move)) {
        moves->append(move);
        pp->append(fixture.kivvet.movePp(move));
      }
    }
    // The second draw for the item is made only if the first says that there is one. maxPp gets
    // its own copy of the list, or spending PP would lower the maximum too.
    party->append(Creature::from(table({{"species", luck.draw(1, 30)},
                                        {"level", luck.draw(30, 50)},
                                        {"personality", luck.draw(0, 65535)},
                                        {"ability", luck.draw(1, 77)},
                                        {"heldItem", luck.draw(0, 1) ? luck.draw(133, 225) : 0},
                                        {"moves", moves},
                                        {"pp", pp},
                                        {"maxPp", base::deepCopy(pp)}}),
                                 &fixture.kivvet));
  }
  return party;
}

// luck chooses the parties and actions, once for both machines; the machines draw from their own
// dice. The two start from the same seed but never share a generator. A failed ASSERT leaves only
// this function, so the caller has to ask for it.
void fight(Machine& one, Machine& other, uint64_t seed, bool isDouble) {
  SeededRandom luck(seed);
  const std::array<Ref<Table>, 2> parties{anyParty(one, luck), anyParty(one, luck)};
  for (Machine* machine : {&one, &other}) machine->begin(seed, isDouble, parties);
  // Effects at the start of a battle can already differ, and would otherwise be blamed on the
  // first turn.
  ASSERT_EQ(one.now(), other.now()) << "seed " << seed << " at the start";
  for (int turn = 0; turn < TURNS; ++turn) {
    std::array<Ref<BattleAction>, 4> wanted;
    std::string chosen;
    for (int position = 0; position < (isDouble ? 4 : 2); ++position) {
      // An empty place leaves a null action, which turn() skips.
      if (!one.st->isPresent(position)) continue;
      const std::vector<int> slots = switchCandidates(*one.st, position);
      const int slot = luck.draw(1, 4);
      // Even positions aim at 1 and odd ones at 0; in a double battle 2 is added half of the time,
      // so position 0 aims at 1 or 3.
      auto action = BattleAction::use(position, one.at(position).move(slot), slot, (isDouble ? luck.draw(0, 1) * 2 : 0) + !(position % 2));
      // One time in eight, and drawn only if there is somebody to switch to.
      if (!slots.empty() && luck.draw(0, 7) == 0) {
        action->kind = "switch";
        action->slot = slots[0];
        // Noted at once, before the partner's candidates are asked for in the next pass.
        one.st->dezToSwitchInto[size_t(position)] = slots[0];
      }
      wanted[size_t(position)] = action;
      chosen += " " + std::to_string(position) + ":" + (action->kind == "move" ? std::to_string(action->move) : "switch");
    }
    const std::string_view end = one.turn(wanted), others = other.turn(wanted);
    ASSERT_EQ(one.now(), other.now()) << "seed " << seed << ", turn " << turn + 1 << chosen << "\n" << one.said << "\n" << other.said;
    // Each machine tells the end from its own side: a win here must be a loss there, while a draw
    // or no end yet reads the same on both.
    ASSERT_EQ(end.empty() || end == "draw" ? end : end == "win" ? "lose" : "win", others);
    if (!end.empty()) return;
  }
}

}  // namespace

TEST(TurnMirror, BothMachinesComeToTheSame) {
  const char* asked = std::getenv("TARNWICK_BATTLES");  // after many changes to the rules: some thousands
  // Without the variable, 140 seeds in 3 editions, single and double, make 840 battles. Text that
  // is no number gives 0, and then no battle is fought.
  const uint64_t last = asked ? std::strtoull(asked, nullptr, 10) : 140;
  for (const char* edition : {"brakken", "garrith", "torvane"}) {
    Machine one(edition, false), other(edition, true);
    // The seed loop stops at the first fatal failure, so the output ends near the battle that went
    // wrong; running on would bury it.
    for (uint64_t seed = 1; seed <= last && !HasFatalFailure(); ++seed)
      for (bool isDouble : {false, true}) fight(one, other, seed, isDouble);
  }
}
