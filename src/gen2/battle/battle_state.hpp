// `BattleState`: a battle of generation 2 on the screen. A whole turn is over before its first event is shown, so it looks at `shown` and
// never at the creatures. What it shows and asks runs as one flow, which waits wherever the player has to read, choose or watch.
#pragma once

#include "base/fiber.hpp"
#include "gen2/battle/anim_view.hpp"
#include "gen2/battle/battle_rules.hpp"
#include "gen2/battle/battle_start.hpp"
#include "gen2/battle/hp_bar.hpp"
#include "gen2/session/dialogue.hpp"
#include "gen2/session/screen_look.hpp"
#include "render/screen.hpp"
#include "render/typed_lines.hpp"

namespace gen2 {

struct ShownBattler : Object {  // of a side, as the player knows it by now
  RECORD(ShownBattler)
  std::string species, name, gender;
  bool shiny = false, substitute = false, vanished = false, inside = false;  // `inside`: it is not out
  int level = 1, hp = 0, maxHp = 1, experience = 0;
  std::string status;
};

struct BattleState final : render::Screen, ScreenLook {
  RECORD(BattleState)
  static const Operation OPERATIONS[3];
  BattleState(Game& game, const Ref<Battle>& battle, BattleOptions options);
  ~BattleState() override;

  Game& game;
  Ref<Battle> battle;
  bool isGen2BattleState = true, tutorial = false;
  std::string phase = "intro";  // "menu" "moves" "play" "ask" "end"
  std::optional<std::string> message;
  int messageTimer = 0;
  int menuIndex = 1, moveIndex = 1;
  std::optional<int> moveSwapIndex;  // while SELECT holds a move
  Ref<ShownBattler> shownPlayer, shownEnemy;

  // What a press does. A refusal, or empty: done.
  std::string chooseMenu(std::string_view choice);  // "fight" "party" "item" "run"
  std::string chooseMove(int slot);
  std::string cancelMove();
  std::optional<double> catchChance(std::string_view ball);

  void enter(Args) override;
  void exit() override;
  void update(double) override;
  void paint() override;
  std::string_view bgMode() const override;

 private:
  // --- the flow (battle_flow.cpp)
  void run();
  void until(FunctionRef<bool()> met);  // in each step in which nothing lies over the battle
  void pause(int steps);
  void open();
  void playTurns();
  void answerQuestions();
  void finish();
  void steerMenu();
  void steerMoves();
  Ref<Gen2BattleAction> chosenAction();
  void act(const Ref<Gen2BattleAction>& action);
  BattleEvents await(FunctionRef<void(std::function<void(BattleEvents)>)> ask);
  Dialogue::Answer ask(std::string_view screen, const Ref<Table>& options, std::initializer_list<std::string_view> callbacks);
  void talk(std::function<void(Dialogue&)> body);
  bool confirm(std::string_view question);

  // --- what is shown (battle_show.cpp)
  void show(BattleEvents events);
  void show(const Gen2BattleEvent& event);
  void say(std::string_view text);
  void animate(std::string_view id, std::string_view side, int param = 0, const Value& ball = {}, std::function<int()> wobble = {});
  void runBar(std::string_view side, int hp, int maxHp);
  void sendOut(const Gen2BattleEvent& event);
  void showMove(const Gen2BattleEvent& event);
  void showDamage(const Gen2BattleEvent& event);
  void forgetMove(const Gen2BattleEvent& event);
  void copyShown(std::string_view side, const Dez* dez);
  void settle();  // what no event told
  ShownBattler& shown(std::string_view side) { return side == sides::PLAYER ? *shownPlayer : *shownEnemy; }
  void cry(std::string_view side);

  // --- items (battle_throw.cpp)
  Ref<Gen2BattleAction> useItem();
  Ref<Gen2BattleAction> throwBall(const std::string& ball);
  void keep(const Ref<Dez>& dez);

  // --- drawing (battle_draw.cpp)
  void paintBattlers();
  void paintBoxes();
  void paintEnemyBox();
  void paintPlayerBox();
  void paintMenus();
  host::ImageData boxesPicture();
  AnimStage stage();
  std::string pathOf(std::string_view side) const;

  BattleOptions options_;
  std::shared_ptr<BattleDriver> driver_;
  render::TypedLines lines_;
  AnimView anims_;
  FunctionRef<bool()>* met_ = nullptr;
  std::vector<int> grown_;  // places in the party that have reached a new level
  bool mustReplace_ = false, mayShift_ = false, boxesOut_[2] = {false, false};
  int slide_ = 0, sunk_[2] = {0, 0}, flicker_[2] = {0, 0};
  int expShown_ = 0;
  bool trainerOut_ = false, playerOut_ = true;
  std::string trainerPicture_;
  std::string choice_;         // of the menu, until the flow takes it
  std::optional<int> picked_;  // the move
  Fiber flow_;                 // the last member: what stands on it may use all others until it has gone
};

}  // namespace gen2
