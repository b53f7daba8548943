// `Battle`: the one battle that a running edition can have. The owner steps it in place of the field, and draws it.
#pragma once

#include "gen3/battle/engine.hpp"
#include "gen3/battle/facility.hpp"
#include "gen3/battle/link_battle.hpp"
#include "gen3/battle/presentation.hpp"

namespace gen3 {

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

class Battle {
 public:
  Battle(Game& game, BattleEnv& env, Presentation show);
  ~Battle();

  Result<> start(const BattleStartOptions& options);
  void update(double dt);  // a logic step
  void draw();
  void drawOverlay();  // over the screens that lie on it
  bool isActive() const { return active_; }
  Gen3BattleState* state() { return st_.get(); }  // of the last one too
  Gen3BattleState* running() { return active_ ? st_.get() : nullptr; }
  std::string_view result() const { return st_ ? std::string_view(st_->result) : std::string_view(); }
  std::string_view runToEnd();  // without a screen, whatever it has come to
  void abort(std::string_view result = "run");
  void reset();
  bool linkEnd(std::string_view result, const std::string& text, std::string_view reason);
  bool statWindowPhase() const;
  uint64_t serial() const { return serial_; }  // rises with each start: what comes late looks whether it is still meant

  LinkBattle* link = nullptr;

 private:
  Game& game_;
  BattleEnv& env_;
  Presentation show_;
  Ref<Gen3BattleState> st_;
  std::unique_ptr<Adapter> adapter_;
  bool active_ = false;
  uint64_t serial_ = 0;
};

}  // namespace gen3
