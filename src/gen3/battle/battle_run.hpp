// `BattleRun`: one battle, from its first line to its result. `Battle` steps it; each phase waits for what it has begun and sets the next
// one. Battles without a screen run the same code: there, no phase has anything to wait for.
#pragma once

#include "gen3/battle/battle.hpp"
#include "gen3/battle/battle_lines.hpp"
#include "gen3/battle/kivdude_battle.hpp"
#include "gen3/battle/turn_plan.hpp"

namespace gen3 {

class BattleRun final : public std::enable_shared_from_this<BattleRun> {
 public:
  BattleRun(Game& game, Battle& battle, BattleEnv& env, const Presentation& show) : game(game), battle(battle), env(env), show(show) {}
  ~BattleRun();

  // battle_start.cpp
  Result<> prepare(const BattleStartOptions& options);  // fills in the state: parties, trainers, kind; nothing is shown yet
  void open(const BattleStartOptions& options);

  // battle_phases.cpp
  void update(double dt);
  void goQuiet();  // goes on without a screen

  // battle_finish.cpp
  void finish(std::string_view result);
  void stop();  // ends it without its callbacks
  void endLink(std::string_view result, const std::string& text, std::string_view reason);
  void keepResults(std::string_view outcome);

  Game& game;
  Battle& battle;
  BattleEnv& env;
  Presentation show;
  Ref<Gen3BattleState> st = make<Gen3BattleState>();
  std::unique_ptr<Adapter> adapter;
  BattlePhase phase = BattlePhase::None;
  bool active = false;
  bool automatic = false;  // the player's side chooses by itself
  bool quiet = false;      // without a screen

 private:
  using Row = Ref<BattleAction>;

  // --- used in all of these files
  void say(std::string_view id, const BattleTextFill& fill = {}) { show.ui.push(lineOf(*st, id, fill)); }
  Say plainly();  // shows a line for as long as the caller asks
  Say timed();    // for lines of an animation sequence, which go on by themselves
  bool read() { return show.ui.pump(); }
  bool settled() { return !show.anim.busy() && read(); }
  bool shown() { return settled() && show.events.update(); }
  void present(const std::vector<BattleEvent>& events, Done then = {});
  // Asks the player which party member comes in. `then` gets none if the player cancels or the battle goes on without a screen.
  void askForParty(int position, BattleUi::PartyChoice choice, std::function<void(std::optional<int> slot)> then);
  void playSound(const char* effect) const;
  bool holds(int item) const;  // in the bag
  // Wraps a callback that comes in a later step: it is ignored unless this battle is still in the phase that asked.
  template <class F>
  auto later(F then) {
    return [self = weak_from_this(), asked = phase, then = std::move(then)](auto&&... given) {
      const std::shared_ptr<BattleRun> run = self.lock();
      if (run && run->active && run->phase == asked) then(std::forward<decltype(given)>(given)...);
    };
  }

  // battle_start.cpp
  Result<Ref<Table>> makeFoes(const BattleStartOptions& options);
  Result<> nameWhoFights(const BattleStartOptions& options);
  Result<> nameTrainer(const BattleStartOptions& options);
  Result<int> towerClass(const Value& looks) const;
  void prepareSafari();
  bool isGhostBattle(const BattleStartOptions& options) const;
  uint32_t aiFlags(const BattleStartOptions& options) const;
  void rememberFoes() const;
  void playMusic(const BattleStartOptions& options) const;
  bool startEffects();  // true: there is something to see

  // battle_phases.cpp
  void step(double dt);
  void stepGuarded(double dt);
  void answerForHim(const catching::Stored& stored, std::string_view caught);
  void stepCommand();
  void stepFacility(double dt);
  bool facilityBegins();
  bool facilityEnds();
  void stepShiftPrompt();
  void askForShift(int next);
  void afterIntro();
  void afterResiduals();
  void updateAlarm();
  void soundAlarm(bool on);
  bool modTakesStart();
  void quitLesson();

  // battle_turn.cpp
  void openCommand();                               // opens the menu for the next action
  void refuseCommand(const std::string& why = {});  // the action is not possible: says why and asks again
  void beginTurn(Row action);
  void resolveTurn(const Row& player, const Row& enemy);
  void prepareFocus();
  void openTurn(const Row& player, const Row& enemy, bool all);
  void closeTurn();
  Row autoAction();
  void stepAction();
  void useMove(Gen3Battler& user, Gen3Battler* target, const BattleAction& row, bool pursuit = false, Done then = {});
  void tellMove(FunctionRef<MoveResolution()> move);
  void afterAnimation();
  void askPendingChoice();
  void goOn();  // the next row, or the end of the turn
  void afterActions();
  void resumeTurn();
  bool endIfOver();
  void end(std::string_view result);  // the result is known: its lines are read first, then comes `finish`

  // battle_player.cpp
  void playerActs(const BattleAction& action);
  void flee();
  void forfeit();
  void useBag(const BattleAction& action);
  void throwBall(int ball);
  void fly(const CatchSeq::Throw& ball);
  void useItem(const BattleAction& action);
  bool takeBall(int ball);
  void afterThrow();
  void showHealed(int partySlot);
  void switchPlayer(int slot);
  void switchOut(int slot);
  void foeFlees();
  void foeSwitches(const BattleAction& row);
  void foeUsesItem(const BattleAction& row);
  Row pursuitRow(int pursuer, int target);
  void send(int position, int slot, SwitchSeq::Options options, Done then);

  // battle_faints.cpp
  bool checkFaints();  // true: a battler has fainted or the battle is over, and what follows is under way
  void playerFaints(Done then = {});
  void foeFaints(bool mutual = false, std::function<void(std::optional<int> next)> then = {});
  std::optional<int> nextFoe(int position);
  void afterFoe(std::optional<int> next, bool mutual);
  void chooseReplacement(int position, std::function<void(int slot)> then);
  void showAwards(const std::vector<ExpAward>& awards, Done then);
  void sendFoe(int slot, Done then = {});
  bool awardCatch(Done then);
  void victorySong();

  // battle_victory.cpp
  void win();
  void bringTrainersBack(std::string firstSpeech, Done then);
  std::string defeatSpeech() const;  // of the first trainer
  void tellDefeat(bool firstHasSpoken);
  void collect();
  void lose();
  void advise(std::string_view key);  // a comment of the mentor in the first battle
  void draw();
  void evolveOrEnd();
  std::string linkEnd(std::string_view outcome, bool ran = false) const;

  // battle_safari.cpp
  void safariActs(const BattleAction& action);
  void safariThrows();
  void safariFoe(const BattleAction& row);
  bool safariOutOfBalls();
  void keepSafariBalls();

  // battle_catch.cpp
  void afterCatch();
  void keepCaught();
  void askNickname();
  void afterNickname(bool named);

  // battle_link.cpp: the choices of other machines
  bool linked() const;                                                         // the other machines are connected
  bool settledEnd() const { return !active || phase == BattlePhase::Ending; }  // any call to `battle.link` may end the battle
  bool isRemote(int position) const;
  int seatOf(int position) const;
  void sendTurn(const std::array<Row, 4>& own);
  void stepLinkTurn();
  void stepSpectator();
  void stepLinkSwitch();
  void awaitSwitch(int position, int otherwise, std::function<void(int slot)> then);  // `otherwise`: the slot if nobody is connected
  void waitOn(int seat, int turn, std::string_view component);
  bool hear(const LinkBattle::Choice& choice, std::span<const int> positions, std::array<Row, 4>& actions);
  Row heard(const BattleAction& sent, int position) const;
  bool mayCome(int position, int slot) const;
  void endByRunning(bool own, bool theirs);

  // battle_doubles.cpp: choosing the actions of both battlers
  struct Selection {
    std::array<Row, 4> chosen;
    int index = 0, active = -1;  // place in the order of asking; position whose menu is open
    bool targeting = false;
  };
  struct TargetPlan {
    bool asked = false;
    int target = 1, start = 1;
  };
  void startSelection();
  void advanceSelection();
  void stepSelection();
  void finishSelection();
  void choose(Row action);
  void commit(Row action);
  void cancelPartner();
  Row lockedAction(int position) const;
  Row autoActionOf(int position);
  TargetPlan targetPlan(int position, const BattleAction& action) const;

  // battle_doubles_turn.cpp
  void resolveDoubleTurn(const std::array<Row, 4>& chosen);
  void stepDoubleAction();
  void afterEach();
  void endDoubleTurn();
  void settleFaints(Done then);
  void stepFaints();
  void beginDoubleSwitch(const BattleAction& row);
  void stepDoubleSwitch();
  void useDoubleBag(const BattleAction& row);
  void runFromDouble(const BattleAction& row);

  // The turn.
  TurnRows rows_;
  size_t next_ = 0;
  Row before_;  // the player's action that comes before all rows
  Done afterAnimation_;
  std::function<void(std::optional<int>)> partyAsked_;
  CatchSeq::Throw thrown_{};
  bool midTurn_ = false, turnOpen_ = false, endShown_ = false;

  // Between two turns.
  Done facilityResume_, afterAwards_, afterDexPage_;
  std::optional<int> shiftSlot_;  // of the foe that is about to come in
  bool shiftAsked_ = false;
  std::vector<int> leveled_;  // party slots that have gained a level
  catching::Stored caught_;

  std::optional<Selection> selection_;
  struct Faints {
    enum Stage { Awards, Check, Replace } stage = Awards;
    Done done;
  };
  std::optional<Faints> faints_;
  struct DoubleSwitch {
    int position, slot;
    std::vector<int> pursuers;
  };
  std::optional<DoubleSwitch> doubleSwitch_;

  std::array<Row, 4> sent_;  // what this machine has chosen, while it waits for the others
  struct AwaitedSwitch {
    int position, otherwise;
    std::function<void(int slot)> then;
  };
  std::optional<AwaitedSwitch> awaited_;
  bool linkFault_ = false;  // a failed step has been reported already

  std::string pendingEnd_;
  bool fade_ = true, alarm_ = false, victorySong_ = false, resultsReady_ = false, startEffectsDone_ = false;
  bool catchAwarded_ = false;
  std::unique_ptr<KivdudeBattle> lesson_;  // null: not a television lesson
  std::function<void(std::string_view, Gen3BattleState&)> onDone_, onResultsReady_;
};

}  // namespace gen3
