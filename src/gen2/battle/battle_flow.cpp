// From the first picture to the last word: who acts when, and what is asked.
#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen2/battle/battle_music.hpp"
#include "gen2/battle/battle_state.hpp"
#include "gen2/battle/berry_juice.hpp"
#include "gen2/creatures/evolution.hpp"
#include "gen2/creatures/kivrus.hpp"
#include "gen2/creatures/roaming.hpp"
#include "gen2/session/clock.hpp"
#include "render/transition.hpp"
#include "sound/music.hpp"

namespace gen2 {

constexpr Operation BattleState::OPERATIONS[3] = {
    {"chooseMenu", [](Args a) { return Results(self<BattleState>(a).chooseMenu(argument(a, 1).text())); }},
    {"chooseMove", [](Args a) { return Results(self<BattleState>(a).chooseMove(argument(a, 1).whole())); }},
    {"cancelMove", [](Args a) { return Results(self<BattleState>(a).cancelMove()); }},
};
FIELDS(ShownBattler, species, name, gender, shiny, substitute, vanished, inside, level, hp, maxHp, experience, status)
FIELDS(BattleState, screenId, name, isOpaque, isBattle, battle, isGen2BattleState, tutorial, phase, message, messageTimer, menuIndex,
       moveIndex, moveSwapIndex, shownPlayer, shownEnemy)

namespace {

// Plays the turns on this machine.
struct LocalDriver final : BattleDriver {
  explicit LocalDriver(Ref<Battle> battle) : battle(std::move(battle)) {}
  void take(const Ref<Gen2BattleAction>& action, std::function<void(BattleEvents)> done) override { done(takeTurn(*battle, action)); }
  void replace(int slot, std::function<void(BattleEvents)> done) override {
    forcedReplacement(*battle, sides::PLAYER, slot);
    done(takeEvents(*battle));
  }
  const Ref<Battle> battle;
};

}  // namespace

BattleState::BattleState(Game& owner, const Ref<Battle>& made, BattleOptions options)
    : Screen(owner, "Gen2BattleState"),
      game(owner),
      battle(made),
      tutorial(options.tutorial),
      shownPlayer(make<ShownBattler>()),
      shownEnemy(make<ShownBattler>()),
      options_(std::move(options)),
      driver_(options_.driver ? options_.driver : std::make_shared<LocalDriver>(made)),
      lines_(owner),
      flow_([this] { run(); }) {
  isBattle = true;
}

BattleState::~BattleState() = default;

void BattleState::enter(Args) {
  copyShown(sides::PLAYER, battle->player.get());
  copyShown(sides::ENEMY, battle->enemy.get());
  shownPlayer->inside = true;
}

void BattleState::exit() { clearAllVolatiles(*battle); }

std::string_view BattleState::bgMode() const { return game.options->get("battleBg").text("white"); }

// --- waiting

void BattleState::update(double) {
  lines_.scroll();
  const Ref<core::ScreenState> kept(this);
  if (phase == "menu")
    steerMenu();
  else if (phase == "moves")
    steerMoves();
  if (met_ && !(*met_)()) return;
  if (flow_.done()) return;
  flow_.resume();
}

void BattleState::until(FunctionRef<bool()> met) {
  met_ = &met;
  Fiber::pause();
  met_ = nullptr;
}

void BattleState::pause(int steps) {
  until([&] { return --steps < 0; });
}

void BattleState::talk(std::function<void(Dialogue&)> body) {
  bool over = false;
  Dialogue::start(game, [&](Dialogue& dialogue) {
    body(dialogue);
    over = true;
  });
  if (!over) until([&] { return over; });
}

Dialogue::Answer BattleState::ask(std::string_view screen, const Ref<Table>& options, std::initializer_list<std::string_view> callbacks) {
  Dialogue::Answer answer;
  talk([&](Dialogue& dialogue) {
    answer = dialogue.open(screen, options, callbacks);
    if (!answer.event.empty()) dialogue.close();
  });
  return answer;
}

bool BattleState::confirm(std::string_view question) {
  bool yes = false;
  talk([&](Dialogue& dialogue) { yes = dialogue.ask(question); });
  return yes;
}

BattleEvents BattleState::await(FunctionRef<void(std::function<void(BattleEvents)>)> start) {
  BattleEvents events;
  bool there = false;
  start([&](BattleEvents given) {
    events = std::move(given);
    there = true;
  });
  if (!there) until([&] { return there; });
  return events;
}

// --- the battle

void BattleState::run() {
  open();
  playTurns();
  finish();
}

void BattleState::open() {
  const core::Strings& strings = game.strings;
  trainerOut_ = !battle->wild;
  shownEnemy->inside = trainerOut_;
  for (slide_ = 72; slide_ > 0; --slide_) pause(0);
  if (battle->wild) {
    boxesOut_[1] = true;
    cry(sides::ENEMY);
    if (shownEnemy->shiny) animate("ANIM_SHINY", sides::ENEMY);
    const bool hooked = battle->battleType == BATTLETYPE_FISH, fell = battle->battleType == BATTLETYPE_TREE;
    say(strings(hooked ? "The hooked\n%s\vattacked!" : fell ? "%s\nfell out of the\vtree!" : "Wild %s\nappeared!", shownEnemy->name));
  } else {
    const std::string foe(battle->trainer["name"].text("?"));
    say(strings("%s\nwants to battle!", foe));
    if (battle->enemy) say(sentOutText(*battle, foe, *battle->enemy));
    trainerOut_ = false;
    shownEnemy->inside = false;
    animate("ANIM_SEND_OUT", sides::ENEMY);
    boxesOut_[1] = true;
    cry(sides::ENEMY);
  }
  if (battle->player) {
    playerOut_ = false;
    say(strings("Go! %s!", shownPlayer->name));
    shownPlayer->inside = false;
    animate("ANIM_SEND_OUT", sides::PLAYER);
    boxesOut_[0] = true;
    cry(sides::PLAYER);
    if (shownPlayer->shiny) animate("ANIM_SHINY", sides::PLAYER);
  }
  show(takeEvents(*battle));
}

void BattleState::playTurns() {
  while (!battle->over) {
    Ref<Gen2BattleAction> action = chosenAction();
    if (battle->over) break;
    if (action) act(action);
    answerQuestions();
  }
}

void BattleState::act(const Ref<Gen2BattleAction>& action) {
  phase = "play";
  show(await([&](auto done) { driver_->take(action, std::move(done)); }));
}

// Who comes in, and whether the player changes too. What is over asks nothing more.
void BattleState::answerQuestions() {
  while (mustReplace_ && !battle->over) {
    mustReplace_ = false;
    phase = "ask";
    auto choice = ask("Gen2PartyMenu", table({{"prompt", "forced"}, {"party", battle->party}}), {"onChoose"});
    Ref<Dez> next = Dez::from(choice.second);
    if (choice.event.empty()) {  // nobody could ask: the first who can fight
      choice.first = firstHealthy(*battle->party);
      next = Dez::at(*battle->party, choice.first.whole());
    }
    if (!next || !next->able() || next == battle->player) {
      mustReplace_ = true;
      say(game.strings(next && next->isEgg.value_or(false) ? "An EGG can't battle!" : "%s has no energy\nleft to battle!",
                       Dez::displayName(next.get())));
      continue;
    }
    show(await([&](auto done) { driver_->replace(choice.first.whole(), std::move(done)); }));
  }
  if (!std::exchange(mayShift_, false) || battle->over || battle->linkBattle || game.options->get("battleStyle") == "set") return;
  bool others = false;
  for (int i = 1; i <= int(battle->party->length()); ++i)
    if (Ref<Dez> dez = Dez::at(*battle->party, i); dez && dez != battle->player) others |= dez->able();
  if (!others || !confirm(game.strings("Will {PLAYER}\nchange KIVVET?"))) return;
  auto choice = ask("Gen2PartyMenu", table({{"prompt", "switch"}, {"party", battle->party}}), {"onCancel", "onChoose"});
  Ref<Dez> next = Dez::from(choice.second);
  if (choice.event != "onChoose" || !next || !next->able() || next == battle->player) return;
  shiftSwitch(*battle, choice.first.whole());
  show(takeEvents(*battle));
}

// --- what the player wants

Ref<Gen2BattleAction> BattleState::chosenAction() {
  auto action = make<Gen2BattleAction>();
  Dez* dez = battle->player.get();
  if (!dez) return action;
  // In the midst of something it is not asked.
  if (dez->volatiles && dez->volatiles->recharge.value_or(false)) return action;
  if (auto locked = lockedInMove(*dez)) {
    action->move = locked;
    return action;
  }
  while (true) {
    phase = "menu";
    message.reset();
    lines_.show(game.strings("What will\n%s do?", shownPlayer->name));
    choice_.clear();
    until([&] { return !choice_.empty(); });
    const std::string choice = std::exchange(choice_, {});
    if (choice == "run") {
      action->kind = "run";
      return action;
    }
    if (choice == "item") {
      if (Ref<Gen2BattleAction> used = useItem()) return used;
      if (battle->over) return nullptr;
      continue;
    }
    if (choice == "party") {
      if (switchLocked(*battle)) {
        say(game.strings("%s\ncan't be recalled!", shownPlayer->name));
        continue;
      }
      auto picked = ask("Gen2PartyMenu", table({{"prompt", "switch"}, {"party", battle->party}}), {"onCancel", "onChoose"});
      Ref<Dez> next = Dez::from(picked.second);
      if (picked.event != "onChoose" || !next) continue;
      if (next == battle->player) {
        say(game.strings("%s\nis already out.", Dez::displayName(next.get())));
        continue;
      }
      if (!next->able()) {
        say(game.strings(next->isEgg.value_or(false) ? "An EGG can't battle!" : "There's no will to\nbattle!"));
        continue;
      }
      action->kind = "switch";
      action->index = picked.first.whole();
      return action;
    }
    if (auto forced = forcedMove(*dez)) {
      action->move = forced;
      return action;
    }
    if (usableMoves(*dez).empty()) return action;
    phase = "moves";
    moveIndex = std::clamp(moveIndex, 1, std::max(1, dez->moveCount()));
    picked_.reset();
    until([&] { return picked_.has_value() || phase == "menu"; });
    if (phase == "menu") continue;
    action->move = dez->move(*picked_)->id;
    return action;
  }
}

void BattleState::steerMenu() {
  const std::string_view way = direction.step(*game.input);
  if (way == "left" || way == "right") menuIndex = (menuIndex - 1) % 2 ? menuIndex - 1 : menuIndex + 1;
  if (way == "up" || way == "down") menuIndex = menuIndex > 2 ? menuIndex - 2 : menuIndex + 2;
  if (!pressed("a")) return;
  theme->press();
  static constexpr std::string_view CHOICES[] = {"fight", "party", "item", "run"};
  choice_ = CHOICES[menuIndex - 1];
}

void BattleState::steerMoves() {
  Dez& dez = *battle->player;
  const int count = std::max(1, dez.moveCount());
  const std::string_view way = direction.step(*game.input);
  if (way == "up") moveIndex = moveIndex > 1 ? moveIndex - 1 : count;
  if (way == "down") moveIndex = moveIndex < count ? moveIndex + 1 : 1;
  if (pressed("b")) {
    theme->press();
    cancelMove();
  } else if (pressed("select")) {
    const auto held = std::exchange(moveSwapIndex, moveSwapIndex ? std::nullopt : std::optional(moveIndex));
    if (!held || *held == moveIndex) return;
    const Value one = dez.moves->get(*held), other = dez.moves->get(moveIndex);
    dez.moves->set(*held, other);
    dez.moves->set(moveIndex, one);
  } else if (pressed("a")) {
    theme->press();
    if (std::string refusal = chooseMove(moveIndex); !refusal.empty()) {
      theme->play("Sfx_Wrong");
      game.say(refusal);
    }
  }
}

std::string BattleState::chooseMenu(std::string_view choice) {
  if (phase != "menu" || tutorial) return game.strings("Not now.");
  choice_ = choice;
  return "";
}

std::string BattleState::chooseMove(int slot) {
  if (phase != "moves") return game.strings("Not now.");
  const MoveEntry* move = battle->player->move(slot);
  if (!move) return game.strings("There is no move.");
  if (move->pp <= 0) return game.strings("There's no PP left\nfor this move!");
  if (moveDisabled(*battle->player, move->id)) return game.strings("The move is\nDISABLED!");
  picked_ = slot;
  return "";
}

std::string BattleState::cancelMove() {
  if (phase != "moves") return game.strings("Not now.");
  moveSwapIndex.reset();
  phase = "menu";
  return "";
}

// --- the end

void BattleState::finish() {
  phase = "end";
  answerQuestions();
  const std::string outcome = battle->outcome.value_or("draw");
  clearAllVolatiles(*battle);
  Table& party = *battle->party;
  if (outcome == "win") {
    BerryJuice::convertAfterBattle(game.data, *game.save, party, battle->chance);
    Kivrus::afterBattle(*game.save, party, battle->chance);
  }
  if (battle->roaming && battle->enemy) Roaming::afterBattle(*game.save, *battle->roaming, outcome, *battle->enemy);
  if (outcome != "lose") {
    for (int index : grown_) {
      Ref<Dez> dez = Dez::at(party, index);
      Value entry = dez && dez->hpLeft() > 0 ? Evolution::checkDez(game.data, *dez, Clock::daytime(game)) : Value();
      if (entry.isNone()) continue;
      ask("Gen2EvolutionAnim", table({{"dez", dez}, {"entry", entry}, {"index", index}, {"party", battle->party}, {"save", game.save}}),
          {"onDone"});
    }
  }
  // It goes from outside of its own flow: nothing may still stand on it.
  const Ref<BattleState> kept(this);
  game.stack->push(make<render::Transition>(
      game, [kept] { core::leave(*kept->game.stack, kept.get()); },
      [kept, outcome] {
        if (auto done = std::exchange(kept->options_.onDone, nullptr)) done(outcome, *kept->battle);
      }));
  until([] { return false; });
}

}  // namespace gen2
