// The course of a battle on the screen, from the first picture to the last text, and what it waits for.
#include "gen2/battle/battle_music.hpp"
#include "gen2/battle/battle_state.hpp"
#include "gen2/battle/berry_juice.hpp"
#include "gen2/creatures/evolution.hpp"
#include "gen2/creatures/kivrus.hpp"
#include "gen2/creatures/roaming.hpp"
#include "gen2/session/clock.hpp"
#include "render/transition.hpp"

namespace gen2 {

// Argument 0 is the state itself, so the caller's own value is argument 1: a text for the menu, a
// number for the move list.
constexpr Operation BattleState::OPERATIONS[3] = {
    {"chooseMenu", [](Args a) { return Results(self<BattleState>(a).chooseMenu(argument(a, 1).text())); }},
    {"chooseMove", [](Args a) { return Results(self<BattleState>(a).chooseMove(argument(a, 1).whole())); }},
    {"cancelMove", [](Args a) { return Results(self<BattleState>(a).cancelMove()); }},
};
FIELDS(ShownBattler, species, name, gender, shiny, substitute, vanished, inside, level, hp, maxHp, experience, letter, status)
FIELDS(ShownSides, player, enemy)
FIELDS(BattleState, screenId, name, isOpaque, isBattle, battle, isGen2BattleState, tutorial, phase, message, messageTimer, menuIndex,
       moveIndex, moveSwapIndex, shown)

namespace {

// Decides the turns on this machine.
struct LocalDriver final : BattleDriver {
  // Calls `done` before returning, so `BattleState::await` has its events at once and never shows
  // the waiting text.
  explicit LocalDriver(Ref<Battle> battle) : battle(std::move(battle)) {}
  void take(const Ref<Gen2BattleAction>& action, std::function<void(BattleEvents)> done) override { done(takeTurn(*battle, action)); }
  void replace(int slot, std::function<void(BattleEvents)> done) override {
    forcedReplacement(*battle, sides::PLAYER, slot);
    done(takeEvents(*battle));
  }
  const Ref<Battle> battle;
};

}  // namespace

// `options` is moved into `options_`, so the driver is chosen from the member. Without a driver in
// the options, turns are decided locally.
BattleState::BattleState(Game& owner, const Ref<Battle>& made, BattleOptions options)
    : Screen(owner, "Gen2BattleState"),
      game(owner),
      battle(made),
      tutorial(options.tutorial),
      options_(std::move(options)),
      driver_(options_.driver ? options_.driver : std::make_shared<LocalDriver>(made)),
      lines_(owner),
      flow_([this] { run(); }) {
  isBattle = true;
  isMenu = false;
}

BattleState::~BattleState() = default;

void BattleState::enter(Args) {
  follow(sides::PLAYER, battle->player);
  follow(sides::ENEMY, battle->enemy);
}

// Also covers a screen that is closed before `finish` has cleared the volatiles.
void BattleState::exit() { clearAllVolatiles(*battle); }

// --- waiting

void BattleState::update(double) {
  // Keeps this object alive to the end of the step, even if something called below drops the last
  // other reference.
  const Ref<core::ScreenState> kept(this);
  // The driver and the menus go first, so an answer that arrives in this step can already meet the
  // condition tested below.
  driver_->step();
  lines_.scroll();
  if (phase == "menu")
    stepMenu();
  else if (phase == "moves")
    stepMoveList();
  if ((waitCondition_ && !(*waitCondition_)()) || flow_.done()) return;
  flow_.resume();
}

// Call this only from the battle's own fiber. `update` tests the condition and resumes the fiber
// when it holds. The stored pointer refers to a parameter of this call, which stays valid because
// the call does not return while paused.
void BattleState::waitUntil(FunctionRef<bool()> met) {
  waitCondition_ = &met;
  Fiber::pause();
  waitCondition_ = nullptr;
}

// `pause(30)` goes on at the 30th update from here. Even `pause(0)` costs one update, since the
// fiber pauses before the first test.
void BattleState::pause(int steps) {
  waitUntil([&] { return --steps <= 0; });
}

// Runs a conversation to its end before returning. The lambda captures `body` and `over` by
// reference, which is sound only because this function waits until `over` is set.
void BattleState::runDialogue(std::function<void(Dialogue&)> body) {
  bool over = false;
  Dialogue::start(game, [&](Dialogue& dialogue) {
    body(dialogue);
    over = true;
  });
  if (over) return;
  const std::weak_ptr<render::Conversation> waiting = game.dialogues.back();
  waitUntil([&] {  // the battle is on top again: the conversation is over, or a mod has closed a screen that still owes its answer
    if (auto left = over ? nullptr : waiting.lock()) left->step();
    return over;
  });
}

// The phase is "ask" meanwhile, so `update` steps neither the menu nor the move list. An empty
// `event` in the answer means that no callback came, and then there is no screen to close here.
Dialogue::Answer BattleState::ask(std::string_view screen, const Ref<Table>& options, std::initializer_list<std::string_view> callbacks) {
  const std::string before = std::exchange(phase, "ask");
  Dialogue::Answer answer;
  runDialogue([&](Dialogue& dialogue) {
    answer = dialogue.open(screen, options, callbacks);
    if (!answer.event.empty()) dialogue.close();
  });
  phase = before;
  return answer;
}

bool BattleState::confirm(std::string_view question) {
  bool yes = false;
  runDialogue([&](Dialogue& dialogue) { yes = dialogue.ask(question); });
  return yes;
}

// `start` must arrange for its callback to run exactly once. If that happens at once, the events
// are returned without a pause; otherwise the waiting text stays up until they come. The callback
// writes to locals of this call.
BattleEvents BattleState::await(FunctionRef<void(std::function<void(BattleEvents)>)> start) {
  BattleEvents events;
  bool there = false;
  start([&](BattleEvents given) {
    events = std::move(given);
    there = true;
  });
  if (there) return events;
  lines_.show(game.strings("Waiting…"));
  waitUntil([&] { return there; });
  lines_.clear();
  return events;
}

// --- the turns

void BattleState::run() {
  open();
  // With a side that cannot fight, no turn would ever end the battle.
  if (!firstHealthy(*battle->party))
    endBattle(*battle, tutorial ? "draw" : "lose");
  else if (!firstHealthy(*battle->enemyParty))
    endBattle(*battle, "win");
  while (!battle->over) {
    // A watcher chooses nothing: the driver gets a default action and supplies the events of the
    // turn.
    const Action action = driver_->watches ? make<Gen2BattleAction>() : chosenAction();
    // No action ends the loop with the battle undecided, which `finish` treats as a draw unless an
    // outcome is set.
    if (!action) break;
    runTurn(action);
    replaceFainted();
    // In a link battle the peer picks the replacement, so its events are fetched until the enemy
    // has HP again. It is a loop because the newcomer may faint on arrival.
    while (battle->linkBattle && !battle->over && battle->enemy->hpLeft() <= 0)
      show(await([&](auto done) { driver_->follow(std::move(done)); }));
    offerShift();
  }
  finish();
}

void BattleState::open() {
  const core::Strings& strings = game.strings;
  constexpr int SLIDE = 72;
  place(sides::ENEMY).person = !battle->wild;
  shown->enemy->inside = !battle->wild;
  // Both sides move from -144 to 0 in steps of 2, which takes 73 updates.
  for (int left = SLIDE; left >= 0; --left) {
    place(sides::PLAYER).away = place(sides::ENEMY).away = left * -2;
    pause(1);
  }
  if (battle->wild) {
    cry(sides::ENEMY);
    if (battle->save) markSeen(*battle->save, shown->enemy->species);
    if (shown->enemy->shiny) animate("ANIM_SHINY", sides::ENEMY);
    place(sides::ENEMY).box = true;
    const bool hooked = battle->battleType == BATTLETYPE_FISH, fell = battle->battleType == BATTLETYPE_TREE;
    say(strings(hooked ? "The hooked\n%s\vattacked!" : fell ? "%s fell\nout of the tree!" : "Wild %s\nappeared!", shown->enemy->name));
  } else {
    const std::string foe(battle->trainer["name"].text("?"));
    say(strings("%s\nwants to battle!", foe));
    place(sides::ENEMY).balls = place(sides::PLAYER).balls = true;
    pause(30);
    if (battle->enemy) {
      say(sentOutText(*battle, foe, *battle->enemy));
      sendOutCreature(sides::ENEMY);
    }
  }
  if (battle->player) {
    say(strings("Go! %s!", shown->player->name));
    sendOutCreature(sides::PLAYER);
  }
  // Events already queued in the battle are shown only now, when both creatures are out.
  show(takeEvents(*battle));
}

void BattleState::runTurn(const Action& action) {
  phase = "play";
  show(await([&](auto done) { driver_->take(action, std::move(done)); }));
}

// In a loop, since the new one may faint at once, on spikes.
void BattleState::replaceFainted() {
  // The flag is taken down before asking and may be raised again by the events shown below or by a
  // refused choice; either leads to another round.
  while (std::exchange(mustReplace_, false) && !battle->over) {
    if (driver_->watches) {
      show(await([&](auto done) { driver_->replace(0, std::move(done)); }));
      continue;
    }
    auto choice = ask("Gen2PartyMenu", table({{"prompt", "forced"}, {"party", battle->party}}), {"onChoose"});
    int slot = choice.first.whole();
    if (choice.event.empty()) slot = firstHealthy(*battle->party);  // no menu could ask
    Ref<Dez> next = Dez::at(*battle->party, slot);
    // An empty place counts as refused, too, so `replace` gets only a slot whose creature may come
    // out.
    if (std::string refusal = next ? whyNotOut(*next) : "?"; !refusal.empty()) {
      mustReplace_ = true;
      say(refusal);
      continue;
    }
    show(await([&](auto done) { driver_->replace(slot, std::move(done)); }));
  }
}

// The enemy trainer has sent in the next creature: the player may switch, too.
void BattleState::offerShift() {
  // The offer is used up even when another condition rules it out, so it cannot turn up after a
  // later turn.
  if (!std::exchange(mayShift_, false) || battle->over || battle->linkBattle || game.options->get("battleStyle") == "set") return;
  bool others = false;
  // There is nothing to offer unless some creature other than the one now out is able to fight.
  for (int i = 1; i <= int(battle->party->length()); ++i)
    if (Ref<Dez> dez = Dez::at(*battle->party, i); dez && dez != battle->player) others |= dez->able();
  if (!others || !confirm(game.strings("Will you switch?"))) return;
  const Action change = chosenSwitch();
  if (!change) return;
  shiftSwitch(*battle, *change->index);
  show(takeEvents(*battle));
  // The creature just switched in may have fainted on arrival and need a replacement before the
  // next turn.
  replaceFainted();
}

// --- the end

// Clears the field: what follows has no battle behind it.
void BattleState::leaveField() {
  lines_.clear();
  for (std::string_view side : {sides::PLAYER, sides::ENEMY}) {
    place(side).person = place(side).box = false;
    shown->of(side).inside = true;
  }
}

void BattleState::finish() {
  phase = "end";
  // A battle that ended without an outcome is reported as a draw.
  const std::string outcome = battle->outcome.value_or("draw");
  clearAllVolatiles(*battle);  // before anything can save the party
  Table& party = *battle->party;
  if (outcome == "win" && !tutorial && !battle->linkBattle) {
    BerryJuice::convertAfterBattle(game.data, *game.save, party, battle->chance);
    Kivrus::afterBattle(*game.save, party, battle->chance);
  }
  if (battle->roaming && battle->enemy) Roaming::afterBattle(*game.save, *battle->roaming, outcome, *battle->enemy);
  // Creatures that gained a level may evolve after any outcome but a loss, and never after a
  // tutorial. The list holds party places, and a place that is empty or has no evolution due is
  // passed over.
  for (int index : outcome == "lose" || tutorial ? std::vector<int>() : leveledUp_) {
    Ref<Dez> dez = Dez::at(party, index);
    const Value entry = dez ? Evolution::checkDez(game.data, *dez, Clock::daytime(game)) : Value();
    if (entry.isNone()) continue;
    leaveField();
    ask("Gen2EvolutionAnim", table({{"dez", dez}, {"entry", entry}, {"index", index}, {"party", battle->party}, {"save", game.save}}),
        {"onDone"});
  }
  // The fade removes this screen, since its own fiber cannot.
  const auto self = [this] { return Ref<BattleState>(this); };
  // The first callback takes the battle off the stack, the second reports the outcome. Each holds
  // a reference, so the state survives its own removal until `onDone` has run. The `exchange`
  // makes sure that `onDone` is called once at most.
  game.stack->push(make<render::Transition>(
      game, [kept = self()] { core::leave(*kept->game.stack, kept.get()); },
      [kept = self(), outcome] {
        if (auto done = std::exchange(kept->options_.onDone, nullptr)) done(outcome, *kept->battle);
      }));
}

}  // namespace gen2
