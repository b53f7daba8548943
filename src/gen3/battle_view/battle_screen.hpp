// `BattleScreen`: the player's side of a battle. Lines come one after the other, questions wait for an answer, and menus end in a
// `BattleAction`. `BattleScene` paints what stands here.
#pragma once

#include <deque>
#include <set>

#include "events/names.hpp"
#include "gen3/battle_view/battle_scene.hpp"
#include "gen3/session/game.hpp"

namespace gen3 {

// A party as a battle lists it: who fights comes first. Slots from 1.
std::vector<int> battlePartyOrder(const Gen3BattleState& st);
std::vector<int> partnersPlaces(const Gen3BattleState& st, const std::vector<int>& order);  // in it, from 1: whom one can't send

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

  // --- what moves while one chooses (battle_screen_motions.cpp)
  void tick() override;

  ShownScreen shown() const;  // as it stands in this frame

  // --- for others than buttons: mods choose by pressing, so that everything goes the same way
  void press(std::string_view button);  // for one step, and nothing else
  bool reordersMoves() const { return swap_.has_value(); }
  struct Pointer {
    int at, slot;  // whom it points at, with which move
  };
  std::optional<Pointer> pointer() const { return target_ ? std::optional(Pointer{target_->cursor, target_->slot}) : std::nullopt; }
  void pointAt(int position) { target_->cursor = position; }

 private:
  // What a window or a screen calls back counts only while the battle that opened it is there.
  template <class F>
  auto ours(F then) {
    return [this, here = std::weak_ptr(battle_), then = std::move(then)](const auto&... given) {
      if (const auto battle = here.lock(); battle && isOn()) then(given...);
    };
  }
  bool isOn() const;
  Gen3Battler* chooser() const;                        // for whom one chooses
  bool mods(events::Hook hook, bool otherwise) const;  // what a mod answers that is neither yes nor no counts as `otherwise`
  void select();                                       // its sound
  bool pressed(std::string_view button) const { return only_.empty() ? game_.input->wasPressed(button) : only_ == button; }
  std::string_view way() const;  // that was pressed

  struct Line {
    enum Kind { Plain, Timed, Gated, Voiceover } kind;
    std::string text;
    Done read{};
    int frames = 0;  // that it stays once it is to be read
    std::function<bool()> gate{};
    std::optional<int> pause{};
    int waited = 0, pageWaited = 0, number = 0;  // `number`: of the message box
  };
  void queue(Line line);
  bool readsAlone() const;  // lines go on by themselves
  void showNext();
  bool dimStep();
  bool leadLine();
  bool questionStep();
  bool boxBlocks() const;

  void restoreMenu();
  void closeBox();
  void openBag();
  void showLentBag();
  void openParty();
  void hand(Ref<BattleAction> action);
  void tell(const std::string& text, Mode back, Ref<BattleAction> then = {});  // a line; then the action, or back to a menu
  void askForfeit(Ref<BattleAction> run);
  Ref<BattleAction> own(std::string_view kind) const;

  void menuInput();
  void takeEntry();
  void run();
  void callPartnerBack();
  void moveInput();
  bool swapInput();
  void finishMove(std::optional<int> target);
  void targetInput();
  void beginTarget(int slot, int cursor, std::function<void(std::optional<int>)> chosen = {});
  int nextTarget(int step) const;
  int stepMoves(int from, std::string_view way, int count, bool toggles) const;
  struct Aim {
    bool asks;
    int cursor, start;  // where it goes unasked; where the cursor begins
  };
  Aim aim(int position, int slot) const;
  int targetBits(const Gen3Battler& who, int move) const;  // of `MoveRow::Target`

  enum class Bounce { Healthbox, Dez };
  static constexpr int CHOOSER = 7, AT_CURSOR = 15, BLINK = 8;  // how fast they bounce; frames
  void endBounces() { bounces_ = {}; }
  void bounce(Bounce what, int position, int speed);
  void moveBounces();
  void scriptedMenu();
  void previewMove();
  void stepPreview();
  void fadePreview(std::array<bool, 4> positions, int from, int delay);
  void clearPreview() { fadePreview({true, true, true, true}, 0, 0); }
  void resetPreview();

  Game& game_;
  AnimHost& anim_;
  BattleScene& scene_;
  Adapter* adapter_ = nullptr;
  std::shared_ptr<int> battle_ = std::make_shared<int>();  // another one for each battle
  bool headless_ = false;
  std::string_view only_;  // the one button that counts in this step; empty: the player's

  std::deque<Line> queue_;
  std::optional<Line> led_;                // is on the screen, and goes when its time has come
  bool showing_ = false, linger_ = false;  // `linger_`: its time has come, and the box stays until the next one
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
    Ref<Object> whose;  // another one begins at the top
    int row = 1;
  };
  std::array<Remembered, 4> entries_, moves_;
  Ref<BattleAction> partner_;
  Mode back_ = Mode::Moves;
  std::optional<int> swap_;                    // from 0
  std::optional<std::pair<int, int>> lesson_;  // he shows how it is done: his step, and its frames
  struct Target {
    int slot, cursor;
    std::function<void(std::optional<int>)> chosen;  // empty: it ends the choice of a move
    int counter = BLINK;
    bool hidden = false;
  };
  std::optional<Target> target_;

  struct Wave {
    int speed, phase, y = 0;
    bool fresh = true;
  };
  std::array<std::array<std::optional<Wave>, 4>, 2> bounces_;
  struct Preview {  // whom the highlighted move would meet
    bool active = false, finishing = false, writes = false;
    int ended = 0, delay = 0, delayed = 0, level = 0;
    std::array<bool, 4> positions{};
    std::array<int, 4> lit{};
  } preview_;
  std::array<bool, 4> numbers_{};  // HP in place of a bar
};

}  // namespace gen3
