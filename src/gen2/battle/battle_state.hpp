// `BattleState`: the screen of a generation-2 battle. A whole turn is decided before its first event is shown, so the screen reads `shown`
// and never the creatures. Everything it shows and asks runs as one fiber, which waits wherever the player has to read, choose or watch.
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

struct ShownBattler : Object {  // a battler as far as its events have been shown
  RECORD(ShownBattler)
  std::string species, name, gender;
  bool shiny = false, substitute = false, vanished = false, inside = true;  // `inside`: it is not on the field
  int level = 1, hp = 0, maxHp = 1, experience = 0;
  std::optional<int> letter;
  std::string status;
};

struct ShownSides : Object {
  RECORD(ShownSides)
  Ref<ShownBattler> player = make<ShownBattler>(), enemy = make<ShownBattler>();
  ShownBattler& of(std::string_view side) const { return side == sides::PLAYER ? *player : *enemy; }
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
  Ref<ShownSides> shown = make<ShownSides>();

  // What a press does. Returns a refusal; empty: done. A tutorial refuses them all, since it plays itself.
  std::string chooseMenu(std::string_view choice);  // "fight" "party" "item" "run"
  std::string chooseMove(int slot);
  std::string cancelMove();
  std::optional<double> catchChance(std::string_view ball);

  void enter(Args) override;
  void exit() override;
  void update(double) override;
  void paint() override;
  std::string_view bgMode() const override;
  bool drawsWidescreen() const override { return true; }
  void drawWidescreen(float w, float h) override;

 private:
  using Action = Ref<Gen2BattleAction>;
  struct Place {                                                     // what stands on a side, besides `shown`
    Ref<Dez> dez;                                                    // the creature that `shown` follows
    bool person = true, box = false, balls = false, blinks = false;  // `person`: the trainer stands there
    int away = 0, sunk = 0;                                          // px: towards the screen's edge, into the ground
  };
  Place& place(std::string_view side) { return places_.of(side == sides::PLAYER); }

  // --- the course of the battle (battle_flow.cpp)
  void run();
  void waitUntil(FunctionRef<bool()> met);  // checked in each step in which no screen lies over the battle
  void pause(int steps);
  void open();
  void finish();
  void leaveField();
  void runTurn(const Action& action);
  void replaceFainted();
  void offerShift();
  BattleEvents await(FunctionRef<void(std::function<void(BattleEvents)>)> start);
  Dialogue::Answer ask(std::string_view screen, const Ref<Table>& options, std::initializer_list<std::string_view> callbacks);
  void runDialogue(std::function<void(Dialogue&)> body);
  bool confirm(std::string_view question);

  // --- the player's choices (battle_menus.cpp)
  Action chosenAction();  // null: the battle is over
  Action chosenMove(Dez& dez);
  Action chosenSwitch();
  std::string whyNotOut(const Dez& dez) const;  // empty: it may fight
  std::string whyNotMove(int slot) const;
  void stepMenu();
  void stepMoveList();
  void reorderMoves();
  void leaveMoves();

  // --- showing events (battle_show.cpp)
  void show(BattleEvents events);
  void show(const Gen2BattleEvent& event);
  void say(std::string_view text, std::string_view sfx = {}, bool waitSfx = false);
  void animateHpBar(std::string_view side, int hp);
  void sendOutCreature(std::string_view side);
  void slideTrainer(std::string_view side, bool in);  // moves the trainer in or out
  void showSend(const Gen2BattleEvent& event);
  void showMove(const Gen2BattleEvent& event, std::string_view move);
  void showDamage(const Gen2BattleEvent& event);
  void showStatus(const Gen2BattleEvent& event);
  void showFaint(const Gen2BattleEvent& event);
  void showExperience(const Gen2BattleEvent& event);
  void showLevel(const Gen2BattleEvent& event);
  void forgetMove(const Gen2BattleEvent& event);
  const Gen2BattleEvent* findLaterEvent(FunctionRef<bool(const Gen2BattleEvent&)> fits) const;  // finds a later event of those being shown
  const Gen2BattleEvent* nextTransformOf(std::string_view side) const;
  void follow(std::string_view side, const Ref<Dez>& dez);
  void syncShown();  // updates `shown` with what no event has told
  void cry(std::string_view side, int longer = 0);

  // --- items (battle_throw.cpp)
  Action useItem();
  Action useOnMember(const std::string& item);
  Action throwBall(const std::string& ball);
  int animateThrow(const std::string& ball, FunctionRef<int(int wobbles)> answer);  // returns how often it shook
  void storeCaughtDez(const Ref<Dez>& dez, const std::string& ball, bool isNew);
  void registerInDex(const Dez& dez);

  // --- drawing (battle_draw.cpp, battle_boxes.cpp)
  struct Art {
    std::string path;
    host::Quad part{};  // without a width: the whole picture
    std::string species{};
  };
  Art artOf(std::string_view side, const PicOverride& instead = {}) const;
  std::optional<host::ImageData> pictureOf(std::string_view side, const PicOverride& instead) const;
  render::Palette colorsOf(std::string_view side) const;
  AnimStage stage();
  void animate(std::string_view id, std::string_view side, int param = 0);
  AnimOptions animOptions(std::string_view id, std::string_view side, int param);
  void playAnimation(AnimOptions options, bool strobes = false);
  void paintBattler(std::string_view side);
  void paintBoxes();
  void paintBox(std::string_view side);
  void paintBalls(std::string_view side);
  void paintMenu();
  void paintMoves();
  void paintStats();
  host::ImageData boxesPicture();

  BattleOptions options_;
  std::shared_ptr<BattleDriver> driver_;
  render::TypedLines lines_;
  AnimView anims_;
  FunctionRef<bool()>* waitCondition_ = nullptr;
  Sides<Place> places_;

  BattleEvents shownEvents_;  // the events that are being shown; `eventIndex_`: the current one
  size_t eventIndex_ = 0;
  int hits_ = 0;                                                           // hits of the move that was announced last
  std::string announcedMove_, moveSide_;                                   // that move, and its side
  std::optional<int> strikingMember_;                                      // place in the party of the member whose hit is shown
  bool mustReplace_ = false, mayShift_ = false, keepsSubstitute_ = false;  // `keepsSubstitute_`: the next creature keeps the substitute
  std::vector<int> leveledUp_;                                             // places in the party that have reached a new level
  Ref<Stats> stats_;                                                       // the stats on display after a level

  std::string menuChoice_;         // from the menu, until the fiber takes it
  std::optional<int> pickedMove_;  // the chosen move
  Fiber flow_;                     // the last member, so destroyed first: its stack may still use all the others
};

}  // namespace gen2
