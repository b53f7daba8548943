// `Battle`: the one battle that a running edition can have. The owner steps it in place of the field, and draws it.
#pragma once

#include "gen3/battle/engine.hpp"
#include "gen3/battle/facility.hpp"
#include "gen3/battle/link_battle.hpp"
#include "gen3/battle/presentation.hpp"

namespace gen3 {

class BattleRun;

// How a battle is started. What only some kinds of battle need is in `facts`, by name.
struct BattleStartOptions {
  Ref<Table> playerParty;  // copies, since the battle changes them
  Value foe;               // a creature, or a trainer's record with a `party`
  bool wild = false, isDouble = false, link = false, headless = false, autoFight = false, fade = true;
  std::optional<int> song{};
  Random* rng = nullptr;  // null: the game's own
  std::shared_ptr<Facility> facility{};
  Value facts{};
  Done onPartyCreated{};
  std::function<void(Gen3BattleState&)> onStarted{};
  std::function<void(std::string_view result, Gen3BattleState&)> onDone{};
  std::function<void(std::string_view outcome, Gen3BattleState&)> onResultsReady{};
};

enum class BattlePhase : uint8_t {
  None,
  Intro,
  StartEffects,
  Command,  // the player's side chooses
  Facility,
  SafariBlock,  // the player picks a kivblock to throw
  LinkWait,
  LinkSwitch,
  PreTurn,  // "focus punch" is announced before any action
  Actions,
  Animating,
  ShiftPrompt,
  Switching,
  Catching,
  Awarding,
  Evolving,
  Residuals,
  DexPage,
  DexReturn,
  NicknamePrompt,
  Naming,
  BoxMessage,
  Ending,
  FadeOut
};

class Battle {
 public:
  Battle(Game& game, BattleEnv& env, Presentation show);
  ~Battle();

  Result<> start(
      const BattleStartOptions& options);  // a headless battle is over when this returns, unless it is linked or `facts.autoFight` is false
  void update(double dt);                  // a logic step
  void draw();
  void drawOverlay();  // what covers even the menus opened from the battle
  bool isActive() const;
  Gen3BattleState* state();    // also of the last battle, once it is over
  Gen3BattleState* running();  // null: no battle is running
  Adapter* adapter();          // likewise; menus ask the rules through it
  BattlePhase phase() const;
  bool automatic() const;  // the player's side chooses by itself
  std::string_view result() const;
  std::string_view runToEnd();  // finishes the running battle at once, without a screen
  void abort(std::string_view result = "run");
  void reset();  // ends it without its callbacks
  bool linkEnd(std::string_view result, const std::string& text, std::string_view reason);
  BattleEnv& env() { return env_; }
  uint64_t serial() const { return serial_; }  // rises with each start, so that late callbacks notice that their battle is over

  LinkBattle* link = nullptr;
  std::shared_ptr<Facility> nextFacility;  // for the next battle whose facts say `frontier`

 private:
  Game& game_;
  BattleEnv& env_;
  Presentation show_;
  std::shared_ptr<BattleRun> run_;  // the last one stays until the next begins
  uint64_t serial_ = 0;
};

}  // namespace gen3
