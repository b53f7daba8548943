// `Presentation`: all that the player sees of a battle and answers in it. Each `begin` returns whether there is something to wait for; if
// not, all of it has already happened, in order. So a battle runs the same way with and without a screen.
#pragma once

#include "gen3/battle/catching.hpp"
#include "gen3/battle/move_use.hpp"
#include "gen3/creatures/experience.hpp"
#include "gen3/items/evolution.hpp"

namespace gen3 {

struct SayOptions {
  std::optional<int> wait{};     // frames that a line stays; absent: until the player reads on
  std::string_view id{};         // its key
  std::function<bool()> gate{};  // it stays while this is true …
  std::optional<int> pause{};    // … and then this many frames; absent: until the player reads on
};
using Say = std::function<void(const std::string& text, const SayOptions& options)>;
using Done = std::function<void()>;

struct BattleUi {
  enum class Mode { None, Menu, Moves, Target, Bag, Party, Message };
  virtual ~BattleUi() = default;

  // Lines, one after the other.
  virtual void push(const std::string& text, Done read = {}) = 0;
  virtual void pushTimed(const std::string& text, int frames, Done read = {}) = 0;
  virtual void pushGated(const std::string& text, std::function<bool()> gate, std::optional<int> pause, Done read = {}) = 0;
  virtual void markVoiceover(const std::string& /*text*/, bool /*litHealthbox*/) {}
  virtual bool pump() = 0;  // one frame; true: all lines have been read
  virtual bool dialogPending() { return false; }
  virtual void clearLinger() {}

  // Questions.
  virtual void askYesNo(const std::string& prompt, std::function<void(bool yes)> answer) = 0;
  virtual void askForget(const std::vector<std::string>& moves, std::function<void(int index)> answer) = 0;  // −1: none of them
  virtual bool choiceActive() { return false; }

  // The player's choices. Not used where the battle chooses by itself.
  virtual void openMenu(int /*position*/, const Ref<BattleAction>& /*partner*/ = {}) {}
  virtual void openMoveMenu() {}
  virtual void chooseTarget(int /*position*/, int /*slot*/, std::function<void(std::optional<int> position)>) {}
  struct PartyChoice {
    bool forced = false;
    std::function<std::optional<std::string>(int slot)> refuse{};  // in place of the ordinary test
    std::function<void(std::optional<int> slot)> answer{};
  };
  virtual void openPartyMenu(int /*position*/, const PartyChoice&) {}
  virtual void refuseItems() {}
  virtual bool selectionPump() { return false; }  // true: a message in the menu is still shown
  virtual Ref<BattleAction> takeCommand() { return std::exchange(pendingCommand, {}); }
  virtual void handleInput() {}
  virtual void tick() {}

  // A frame.
  virtual void reset(bool headless) = 0;
  virtual void bind(Adapter* /*adapter*/) {}  // of the battle that begins, right after `reset`; menus ask its rules
  virtual void draw() {}
  virtual void drawOverlay() {}  // over menus, too
  virtual bool updateCaughtDexScene() { return true; }
  virtual void beginCaughtDexScene(const Ref<Creature>& /*dez*/) {}  // null: back to the battle

  std::vector<std::string> log;  // all that was said
  Mode mode = Mode::None;
  int menuIndex = 1, moveIndex = 1, active = 0;
  Ref<BattleAction> pendingCommand, selCmd;
  bool catchTutorial = false;  // the lesson chooses, not the player
};

// The colour of an HP bar, which depends on how full it is.
constexpr std::string_view hpBarLevel(int hp, int maxHp) {
  return hp >= maxHp ? "full" : hp * 2 > maxHp ? "green" : hp * 5 > maxHp ? "yellow" : "red";
}

struct BattleAnim {
  virtual ~BattleAnim() = default;
  virtual void reset(bool /*headless*/, bool /*isDouble*/) {}
  virtual void update(double /*dt*/) {}
  virtual bool busy() { return false; }
  struct Bar {
    int hp, maxHp;
  };
  virtual std::optional<Bar> shownHp(int /*position*/) { return {}; }  // none: the bar shows the present HP
  virtual void syncDisplayFromState(const Gen3BattleState&) {}
  virtual void tweenHp(int /*position*/, int /*from*/, int /*to*/, int /*maxHp*/, Done done = {}) { call(done); }
  virtual void tweenExp(int /*position*/, double /*from*/, double /*to*/, int /*level*/, Done done = {}) { call(done); }
  virtual void faintDez(int /*position*/, Done done = {}) { call(done); }

 protected:
  static void call(const Done& done) {
    if (done) done();
  }
};

struct Sequence {
  virtual ~Sequence() = default;
  virtual bool update() { return true; }  // one frame; true: it is over
  virtual bool busy() const { return false; }
  virtual void reset() {}
};

struct AnimSeq : Sequence {
  virtual void begin(const MoveResolution& resolution, Say say) { beginEvents(resolution.events, std::move(say)); }
  virtual void beginEvents(const std::vector<BattleEvent>& events, Say say) = 0;
};

struct IntroSeq : Sequence {
  virtual bool begin(Gen3BattleState&) { return false; }  // false: the battle says the opening lines itself
};

struct SwitchSeq : Sequence {
  struct Options {
    Say say{};
    Done done{};
    bool batonPass = false, withdraw = false, noWithdrawMsg = false;
    std::string_view reason{};  // empty: "switch" with `withdraw`, else "replace"
    // For trainers who come back into view after their defeat.
    std::optional<int> picId{}, backPic{};
    Ref<BattleTrainer> trainerB{};
    std::string loseText{};
  };
  virtual bool beginSwitch(Adapter&, int position, int slot, Options) = 0;
  virtual bool beginShiftSwitch(Adapter&, int playerSlot, int enemySlot, Options) = 0;
  virtual bool beginEventSwitchIn(Adapter&, int position, Options) = 0;  // the rules have already switched the battler
  virtual bool beginTrainerSlideIn(Adapter&, Options) = 0;
  virtual bool beginCatchTutorialThrow(Adapter&, Options) = 0;
};

struct CatchSeq : Sequence {
  struct Throw {
    int item;
    bool caught;
    int shakes, target = 1;
    bool ghostDodge = false;
  };
  virtual bool begin(Adapter&, const Throw&, Say) = 0;
  std::string_view result;  // "catch" "fail_catch"
  catching::Stored stored;  // where the caught creature went
};

struct ExpAward {
  Ref<Creature> dez;
  int partyIndex;
  Ref<Gen3Battler> battler;  // null: it is not on the field
  int expGetterBattlerId = 0, amount = 0;
  bool boosted = false, announce = true;
  Experience::ExpApplyResult result;
};

struct ExpSeq : Sequence {
  virtual bool begin(Gen3BattleState&, const std::vector<ExpAward>& awards, Say) = 0;
  std::vector<int> leveled;  // party slots that have gained a level
};

struct EvoSeq : Sequence {
  virtual bool begin(std::vector<Evolution::Pending> pending, Say, Done) = 0;
};

struct BattleBg {
  virtual ~BattleBg() = default;
  virtual void draw() {}
  int terrain = 8;
};

struct Presentation {
  BattleUi& ui;
  BattleAnim& anim;
  AnimSeq& events;
  IntroSeq& intro;
  SwitchSeq& switches;
  CatchSeq& catching;
  ExpSeq& exp;
  EvoSeq& evolution;
  BattleBg& backdrop;
};

}  // namespace gen3
