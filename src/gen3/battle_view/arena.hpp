// `Arena`: the facility where each pair fights for three turns. Then a referee compares mind, skill and body, and the loser is out; after a
// draw both are.
#pragma once

#include "gen3/battle/facility.hpp"
#include "gen3/battle_view/show_flow.hpp"
#include "gen3/video/ui.hpp"

namespace gen3 {

class Arena final : public Facility {
 public:
  enum Category { MIND, SKILL, BODY };
  enum class Result { PlayerWon, PlayerLost, Tie };
  enum Icon { X, TRIANGLE, CIRCLE, LINE };
  using Pair = std::array<int, 2>;  // the player's, the foe's
  struct Judgment {
    Result result;
    std::array<std::array<Icon, 2>, 3> icons;
    std::array<Pair, 3> totals;  // after each row
  };

  // `windowText`: the colours of its windows.
  Arena(Game& game, Ref<Table> data, Value windowText) : game_(game), data_(std::move(data)), windowText_(std::move(windowText)) {}

  std::string_view kind() const override { return "arena"; }
  bool fixedOrder() const override { return true; }
  void start(Gen3BattleState& st) override;
  bool turnStart(Gen3BattleState& st, Adapter& adapter, bool headless) override;
  bool endTurn(Gen3BattleState& st, Adapter& adapter, bool headless) override;
  bool update(Gen3BattleState&, double) override { return flow_.step(); }
  void draw(Gen3BattleState& st) override;
  void actions(Gen3BattleState& st, Actions& chosen) override;
  std::optional<MoveResolution> resolveMove(Gen3BattleState& st, Adapter& adapter, const BattleAction& row) override;
  std::optional<std::string> refuseSwitch(Gen3BattleState& st, Adapter&, Gen3Battler& who) override;

  Pair mind{}, skill{}, hpStart{};
  uint8_t counter = 0;  // turns of this pair
  std::optional<Judgment> lastJudgment;

 private:
  enum Call { NOTHING_IS_DECIDED, THATS_IT, JUDGE_MIND, JUDGE_SKILL, JUDGE_BODY, PLAYER_WON, OPPONENT_WON, DRAW, COMMENCE_BATTLE };
  struct Window {
    int fade = 0, rows = 0;
    bool open = false;  // fully open: neither fading in nor out
  };

  void beginPair(const Gen3BattleState& st);
  Judgment judge(const Gen3BattleState& st) const;
  void apply(Gen3BattleState& st, Result result) const;

  // These run on `flow_`.
  void announceBattle();
  void showJudgment(Gen3BattleState& st, Adapter& adapter);
  void sound(const char* effect) const;
  void playGong() const { sound("SE_ARENA_TIMEUP1"); }
  void say(const Gen3BattleState& st, Call call);
  void fadeWindow(int target);

  std::string words(const Gen3BattleState& st, std::string_view text) const;
  host::Color color(const Value& index) const;
  void drawWindow(const Gen3BattleState& st);
  void drawText(int window, std::string_view text, bool fills);
  void drawIcon(Icon icon, float x, float y);

  Game& game_;
  const Ref<Table> data_;
  const Value windowText_;
  std::array<Ref<Creature>, 2> seen_;
  Adapter* adapter_ = nullptr;  // of the battle that runs
  std::optional<Window> window_;
  bool refereeBox_ = false;
  std::string referee_;
  size_t shown_ = 0;  // how many bytes of `referee_` are shown
  ShowFlow flow_;     // declared last: its fiber uses the other members
};

}  // namespace gen3
