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
  void continueHeadless();  // goes on without a screen

  // battle_finish.cpp
  void finish(std::string_view result);
  void stop();  // ends it without its callbacks
  void endLink(std::string_view result, const std::string& text, std::string_view reason);
  void recordTvResults(std::string_view outcome);

  Game& game;
  Battle& battle;
  BattleEnv& env;
  Presentation show;
  Ref<Gen3BattleState> st = make<Gen3BattleState>();
  std::unique_ptr<Adapter> adapter;
  BattlePhase phase = BattlePhase::None;
  bool active = false;
  bool automatic = false;  // the player's side chooses by itself
  bool headless = false;   // without a screen

 private:
  using Row = Ref<BattleAction>;

  // --- used in all of these files
  void say(std::string_view id, const BattleTextFill& fill = {}) { show.ui.push(lineOf(*st, id, fill)); }
  Say lineHandler();       // shows a line for as long as the caller asks
  Say timedLineHandler();  // for lines of an animation sequence, which go on by themselves
  bool linesRead() { return show.ui.pump(); }
  bool settled() { return !show.anim.busy() && linesRead(); }
  bool eventsShown() { return settled() && show.events.update(); }
  void showEvents(const std::vector<BattleEvent>& events, Done then = {});
  // Asks the player which party member comes in. `then` gets none if the player cancels or the battle goes on without a screen.
  void askForParty(int position, BattleUi::PartyChoice choice, std::function<void(std::optional<int> slot)> then);
  void playSound(const char* effect) const;
  bool isInBag(int item) const;  // in the bag
  // Wraps a callback that comes in a later step: it is ignored unless this battle is still in the phase that asked.
  template <class F>
  auto ifStillInPhase(F then) {
    return [self = weak_from_this(), asked = phase, then = std::move(then)](auto&&... given) {
      const std::shared_ptr<BattleRun> run = self.lock();
      if (run && run->active && run->phase == asked) then(std::forward<decltype(given)>(given)...);
    };
  }

  // battle_start.cpp
  Result<Ref<Table>> makeFoeParty(const BattleStartOptions& options);
  Result<> applyBattleFacts(const BattleStartOptions& options);
  Result<> applyTrainerFacts(const BattleStartOptions& options);
  Result<int> towerTrainerClass(const Value& looks) const;
  void prepareSafari();
  bool isGhostBattle(const BattleStartOptions& options) const;
  uint32_t aiFlags(const BattleStartOptions& options) const;
  void markFoesSeen() const;
  void playMusic(const BattleStartOptions& options) const;
  bool startEffects();  // true: there is something to see

  // battle_phases.cpp
  void step(double dt);
  void stepGuarded(double dt);
  void settlePendingInput(const catching::Stored& stored, std::string_view caught);
  void stepCommand();
  void stepFacility(double dt);
  bool beginFacilityTurn();
  bool endFacilityTurn();
  void stepShiftPrompt();
  void askForShift(int next);
  void afterIntro();
  void afterResiduals();
  void updateLowHpAlarm();
  void setLowHpAlarm(bool on);
  bool offerStartToMods();
  void quitLesson();

  // battle_turn.cpp
  void startCommandPhase();                         // opens the menu for the next action
  void refuseCommand(const std::string& why = {});  // the action is not possible: says why and asks again
  void beginTurn(Row action);
  void resolveTurn(const Row& player, const Row& enemy);
  void announceFocusPunches();
  void openTurn(const Row& player, const Row& enemy, bool all);
  void closeTurn();
  Row autoAction();
  void stepAction();
  void useMove(Gen3Battler& user, Gen3Battler* target, const BattleAction& row, bool pursuit = false, Done then = {});
  void resolveAndShowMove(FunctionRef<MoveResolution()> move);
  void afterAnimation();
  void askPendingChoice();
  void continueTurn();  // the next row, or the end of the turn
  void afterActions();
  void afterReplacement();
  bool endIfOver();
  void end(std::string_view result);  // the result is known: its lines are read first, then comes `finish`

  // battle_player.cpp
  void runPlayerAction(const BattleAction& action);
  void flee();
  void forfeit();
  void useBag(const BattleAction& action);
  void throwBall(int ball);
  void showThrow(const CatchSeq::Throw& ball);
  void useItem(const BattleAction& action);
  bool removeBall(int ball);
  void afterThrow();
  void showHealed(int partySlot);
  void switchPlayer(int slot);
  void switchOut(int slot);
  void foeFlees();
  void foeSwitches(const BattleAction& row);
  void foeUsesItem(const BattleAction& row);
  Row pursuitRow(int pursuer, int target);
  void sendOut(int position, int slot, SwitchSeq::Options options, Done then);

  // battle_faints.cpp
  bool checkFaints();  // true: a battler has fainted or the battle is over, and what follows is under way
  void playerFaints(Done then = {});
  void foeFaints(bool mutual = false, std::function<void(std::optional<int> next)> then = {});
  std::optional<int> nextFoe(int position);
  void replaceFoe(std::optional<int> next, bool mutual);
  void chooseReplacement(int position, std::function<void(int slot)> then);
  void showAwards(const std::vector<ExpAward>& awards, Done then);
  void sendOutFoe(int slot, Done then = {});
  bool awardExpForCatch(Done then);
  void playVictorySong();

  // battle_victory.cpp
  void win();
  void slideInBeatenTrainers(std::string firstSpeech, Done then);
  std::string defeatSpeech() const;  // of the first trainer
  void showDefeatAndPrize(bool firstHasSpoken);
  void collectCoinsAndItems();
  void lose();
  void showMentorAdvice(std::string_view key);  // a comment of the mentor in the first battle
  void endInDraw();
  void evolveOrEnd();
  std::string linkEndText(std::string_view outcome, bool ran = false) const;

  // battle_safari.cpp
  void runSafariAction(const BattleAction& action);
  void throwSafariBall();
  void runSafariFoeAction(const BattleAction& row);
  bool endIfOutOfSafariBalls();
  void syncSafariBalls();

  // battle_catch.cpp
  void afterCatch();
  void storePendingCatch();
  void askNickname();
  void afterNickname(bool named);

  // battle_link.cpp: the choices of other machines
  bool isLinked() const;                                                     // the other machines are connected
  bool isEnding() const { return !active || phase == BattlePhase::Ending; }  // any call to `battle.link` may end the battle
  bool isRemote(int position) const;
  int seatOf(int position) const;
  void sendTurn(const std::array<Row, 4>& own);
  void stepLinkTurn();
  void stepSpectator();
  void stepLinkSwitch();
  void awaitSwitch(int position, int otherwise, std::function<void(int slot)> then);  // `otherwise`: the slot if nobody is connected
  void checkMissingChoice(int seat, int turn, std::string_view component);
  bool acceptChoice(const LinkBattle::Choice& choice, std::span<const int> positions, std::array<Row, 4>& actions);
  Row validatedAction(const BattleAction& sent, int position) const;
  bool canComeIn(int position, int slot) const;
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
  size_t nextRow_ = 0;
  Row leadingAction_;  // the player's action that comes before all rows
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

  std::array<Row, 4> sentActions_;  // what this machine has chosen, while it waits for the others
  struct AwaitedSwitch {
    int position, otherwise;
    std::function<void(int slot)> then;
  };
  std::optional<AwaitedSwitch> awaitedSwitch_;
  bool linkFault_ = false;  // a failed step has been reported already

  std::string pendingEnd_;
  bool fadesOut_ = true, lowHpAlarm_ = false, victorySongPlayed_ = false, resultsReady_ = false, startEffectsDone_ = false;
  bool catchAwarded_ = false;
  std::unique_ptr<KivdudeBattle> lesson_;  // null: not a television lesson
  std::function<void(std::string_view, Gen3BattleState&)> onDone_, onResultsReady_;
};

}  // namespace gen3
