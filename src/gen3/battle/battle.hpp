// `Battle`: the one battle that a running edition can have. The owner steps it in place of the field, and draws it.
#pragma once

#include "gen3/battle/engine.hpp"
#include "gen3/battle/facility.hpp"
#include "gen3/battle/link_battle.hpp"
#include "gen3/battle/presentation.hpp"

namespace gen3 {

class BattleRun;

// What every battle needs to be told; what only some kinds know stands in `facts`, by name.
struct BattleStartOptions {
  Ref<Table> playerParty;  // the battle's own copies
  Value foe;               // a creature, or a record with a `party` and who leads it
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
  SafariBlock,  // he looks for the block to throw
  LinkWait,
  LinkSwitch,
  PreTurn,  // some prepare before anybody acts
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
      const BattleStartOptions& options);  // without a screen it has ended when this returns, but where `facts.autoFight` is false
  void update(double dt);                  // a logic step
  void draw();
  void drawOverlay();  // over the screens that lie on it
  bool isActive() const;
  Gen3BattleState* state();    // of the last one too
  Gen3BattleState* running();  // only while there is one
  Adapter* adapter();          // likewise: menus ask the rules with it
  BattlePhase phase() const;
  bool automatic() const;  // the player's side chooses by itself
  std::string_view result() const;
  std::string_view runToEnd();  // without a screen, whatever it has come to
  void abort(std::string_view result = "run");
  void reset();  // without calling back
  bool linkEnd(std::string_view result, const std::string& text, std::string_view reason);
  BattleEnv& env() { return env_; }
  uint64_t serial() const { return serial_; }  // rises with each start, so that late callbacks notice that their battle is over

  LinkBattle* link = nullptr;
  std::shared_ptr<Facility> nextFacility;  // of the next battle whose facts say `frontier`

 private:
  Game& game_;
  BattleEnv& env_;
  Presentation show_;
  std::shared_ptr<BattleRun> run_;  // the last one stays until the next begins
  uint64_t serial_ = 0;
};

}  // namespace gen3
