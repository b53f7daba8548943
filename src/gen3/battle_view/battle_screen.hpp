// `BattleScreen`: the player's side of a battle: it queues messages, asks questions, and turns menu choices into a `BattleAction`.
// `BattleScene` draws it.
#pragma once

#include <deque>
#include <set>

#include "events/names.hpp"
#include "gen3/battle_view/battle_scene.hpp"
#include "gen3/session/game.hpp"

namespace gen3 {

// The party as a battle lists it: active battlers first. Slots from 1.
std::vector<int> battlePartyOrder(const Gen3BattleState& st);
std::vector<int> partnersPlaces(const Gen3BattleState& st, const std::vector<int>& order);  // places (from 1) of the partner's creatures

class BattleScreen final : public BattleUi {
 public:
  BattleScreen(Game& game, AnimHost& anim, BattleScene& scene) : game_(game), anim_(anim), scene_(scene) {}

  Gen3BattleState* state() const;  // null: there is no battle
  Adapter* adapter() const { return adapter_; }

  // --- lines and questions (battle_screen.cpp)
  void reset(bool headless) override;
  void bind(Adapter* adapter) override { adapter_ = adapter; }
  void push(const std::string& text, Done read) override;
  void pushTimed(const std::string& text, int frames, Done read) override;
  void pushGated(const std::string& text, std::function<bool()> gate, std::optional<int> pause, Done read) override;
  void markVoiceover(const std::string& text, bool litHealthbox) override;
  bool pump() override;
  bool dialogPending() override;
  void clearLinger() override;
  void askYesNo(const std::string& prompt, std::function<void(bool yes)> answer) override;
  void askForget(const std::vector<std::string>& moves, std::function<void(int index)> answer) override;
  bool choiceActive() override;
  void draw() override;
  void drawOverlay() override;
  bool updateCaughtDexScene() override { return headless_ || scene_.caught.update(); }
  void beginCaughtDexScene(const Ref<Creature>& dez) override;

  // --- the action menu, and the screens that it opens (battle_screen_menu.cpp)
  void openMenu(int position, const Ref<BattleAction>& partner) override;
  void openPartyMenu(int position, const PartyChoice& choice) override;
  void refuseItems() override;
  bool selectionPump() override;
  Ref<BattleAction> takeCommand() override;

  // --- buttons (battle_screen_input.cpp)
  void handleInput() override;
  void openMoveMenu() override;
  void chooseTarget(int position, int slot, std::function<void(std::optional<int> position)> chosen) override;

  // --- motions while the player chooses (battle_screen_motions.cpp)
  void tick() override;

  ShownScreen shown() const;  // as it stands in this frame

  // --- for mods: they choose by pressing buttons, and take the same path as the player
  void press(std::string_view button);  // the only button in this step
  bool reordersMoves() const { return swap_.has_value(); }
  struct Pointer {
    int at, slot;  // the position under the cursor, and the slot of the move
  };
  std::optional<Pointer> pointer() const { return target_ ? std::optional(Pointer{target_->cursor, target_->slot}) : std::nullopt; }
  void pointAt(int position) { target_->cursor = position; }

 private:
  // Wraps the callback of a window or a screen: it does nothing once the battle that opened it is over.
  template <class F>
  auto whileCurrent(F then) {
    return [this, here = std::weak_ptr(battle_), then = std::move(then)](const auto&... given) {
      if (const auto battle = here.lock(); battle && isOn()) then(given...);
    };
  }
  bool isOn() const;
  Gen3Battler* chooser() const;                             // the battler that the player chooses for
  bool modsAllow(events::Hook hook, bool otherwise) const;  // a mod's answer; anything but true and false counts as `otherwise`
  void select();                                            // plays the sound of a choice
  bool pressed(std::string_view button) const { return modButton_.empty() ? game_.input->wasPressed(button) : modButton_ == button; }
  std::string_view direction() const;  // the direction that was pressed; empty: none

  struct Line {
    enum Kind { Plain, Timed, Gated, Voiceover } kind;
    std::string text;
    Done read{};
    int frames = 0;  // that it stays after it is fully shown
    std::function<bool()> gate{};
    std::optional<int> pause{};
    int waited = 0, pageWaited = 0, number = 0;  // `number`: of the message box that shows it
  };
  void queue(Line line);
  bool autoAdvances() const;  // messages go on without a button
  void showNext();
  bool updateVoiceover();
  bool updateTimedLine();
  bool updateQuestion();
  bool boxBlocks() const;

  void restoreMenu();
  void closeBox();
  void openBag();
  void openTutorialBag();
  void openParty();
  void submitAction(Ref<BattleAction> action);
  void showMessageThen(const std::string& text, Mode back, Ref<BattleAction> then = {});  // a message; then the action, or back to a menu
  void askForfeit(Ref<BattleAction> run);
  Ref<BattleAction> own(std::string_view kind) const;

  void menuInput();
  void confirmMenuEntry();
  void run();
  void cancelPartnerAction();
  void moveInput();
  bool swapInput();
  void finishMove(std::optional<int> target);
  void targetInput();
  void beginTarget(int slot, int cursor, std::function<void(std::optional<int>)> chosen = {});
  int nextTarget(int step) const;
  int stepMoves(int from, std::string_view direction, int count, bool toggles) const;
  struct Aim {
    bool asks;
    int cursor, start;  // the target if the player is not asked; where the cursor begins
  };
  Aim aim(int position, int slot) const;
  int targetBits(const Gen3Battler& who, int move) const;  // of `MoveRow::Target`

  enum class Bounce { Healthbox, Dez };
  static constexpr int CHOOSER = 7, AT_CURSOR = 15, BLINK = 8;  // bounce speeds of the acting battler and the target; frames of a blink
  void endBounces() { bounces_ = {}; }
  void bounce(Bounce what, int position, int speed);
  void moveBounces();
  void stepTutorialMenu();
  void previewMove();
  void stepPreview();
  void fadePreview(std::array<bool, 4> positions, int from, int delay);
  void clearPreview() { fadePreview({true, true, true, true}, 0, 0); }
  void resetPreview();

  Game& game_;
  AnimHost& anim_;
  BattleScene& scene_;
  Adapter* adapter_ = nullptr;
  std::shared_ptr<int> battle_ = std::make_shared<int>();  // replaced for each battle: the callbacks of older ones expire
  bool headless_ = false;
  std::string_view modButton_;  // the only button that counts in this step; empty: the player's

  std::deque<Line> queue_;
  std::optional<Line> timedLine_;          // the message on the screen, if it goes away without a button
  bool showing_ = false, linger_ = false;  // `linger_`: its time is over, but the box stays until the next message
  struct Question {
    int number;  // of the message box that asks
    std::function<void(bool)> answer;
  };
  std::optional<Question> question_;
  bool choosing_ = false;
  struct Voice {  // a comment of the mentor in the first battle; meanwhile the rest is darkened
    int dim = 0, counter = 0;
    std::optional<Line> next;
    std::set<std::string, std::less<>> texts, lit;
    std::string shown;
  } voice_;

  struct Remembered {
    Ref<Object> whose;  // the battler whose cursor it was; for another one it begins at the top
    int row = 1;
  };
  std::array<Remembered, 4> entries_, moves_;
  Ref<BattleAction> partner_;
  Mode returnMode_ = Mode::Moves;
  std::optional<int> swap_;                          // the slot that the current move changes places with, from 0
  std::optional<std::pair<int, int>> tutorialStep_;  // the tutorial chooses by itself: its step, and frames
  struct Target {
    int slot, cursor;
    std::function<void(std::optional<int>)> chosen;  // empty: for the move that the player has chosen
    int counter = BLINK;
    bool hidden = false;
  };
  std::optional<Target> target_;

  struct Wave {
    int speed, phase, y = 0;
    bool fresh = true;
  };
  std::array<std::array<std::optional<Wave>, 4>, 2> bounces_;
  struct Preview {  // lights up the battlers that the highlighted move would hit
    bool active = false, finishing = false, writes = false;
    int ended = 0, delay = 0, delayed = 0, level = 0;
    std::array<bool, 4> positions{};
    std::array<int, 4> lit{};
  } preview_;
  std::array<bool, 4> numbers_{};  // by position: HP as numbers, not as a bar
};

}  // namespace gen3
