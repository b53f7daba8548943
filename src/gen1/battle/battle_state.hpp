// `BattleState`: one battle of generation 1, as every rule reads and writes it. The rules themselves are functions in files
// of their own: entry, turn, actions, moves, effects, damage, faint, experience, catching, finish.
#pragma once

#include <set>

#include "gen1/battle/queue_rows.hpp"
#include "gen1/battle/ruleset.hpp"
#include "gen1/session/game.hpp"
#include "gen1/session/screen_look.hpp"
#include "render/typed_lines.hpp"

namespace gen1 {
enum class BattlePhase { Intro, Messages, Menu, MoveSelect, MimicSelect };
}
namespace base {
template <>
struct As<gen1::BattlePhase> {
  static Value get(gen1::BattlePhase phase);
  static bool set(gen1::BattlePhase& phase, const Value& name);
};
}  // namespace base

namespace gen1 {

struct BattleSide : Object {
  RECORD(BattleSide)
  int index = 1;  // 1 the player's, 2 the opponent's
  std::vector<Ref<Gen1Battler>> battlers;
  Ref<Table> screens, hazards, tokens;  // for mods to fill
  BattleSide() : screens(table()), hazards(table()), tokens(table()) {}
};

struct BattleField : Object {
  RECORD(BattleField)
  Value weather;
  Ref<Table> tokens;
  std::vector<Ref<BattleSide>> sides;
  BattleField() : tokens(table()) {}
};

enum class AfterQueue { Nothing, Menu, MoveSelect, Finish };

// What a side does in a turn. Mods see a move as its own slot {`id`, `pp`}, and all else as this record.
struct BattleAction : Object {
  RECORD(BattleAction)
  Ref<MoveSlot> move;
  std::string special;  // "recharge" "trapping" "bide" "bound" "aiItem" "aiSwitch"; empty: the move
  std::optional<std::string> item;
  std::optional<int> index;  // party position
};

class BattleFx;     // animations and effects, which take time
struct BattleView;  // pictures, palettes, drawing

struct BattleState;

// The other machine of a link battle. A choice takes effect once both machines know both choices.
struct BattlePeer {
  virtual ~BattlePeer() = default;
  // The player's choice: "move" or "switch", "next" to replace a fainted creature, "forfeit". `slot`: of the move, or a place in the party;
  // 0: there was no choice.
  virtual void sendChoice(std::string_view kind, int slot) = 0;
  virtual void step(BattleState& battle) = 0;  // called while the battle waits for the peer
  bool watches = false;                        // the player only watches: the peer chooses for both sides
};

struct BattleState : core::ScreenState, ScreenLook {
  RECORD(BattleState)
  static constexpr Alias ALIASES[] = {{"rng", "draws"}};
  explicit BattleState(Game& game, Random* chance = nullptr);  // `chance` null: the game's random numbers
  ~BattleState() override;

  // --- kind, rules, opponent, result
  Game& game;
  Ref<Table> data;
  std::string kind;       // "wild", "trainer", "link"
  bool mirrored = false;  // set on one of two linked machines, so that ties and the order of residual damage come out as on the other
  Ruleset ruleset;
  Random& rng;
  Value draws;  // `rng` for mods, which know it by that name
  std::optional<std::string> oppClass;
  std::optional<int> partyIndex;
  Value trainer, enemyAIMods;  // the class's row, perhaps with another name
  int aiUses = 0;
  std::optional<bool> dead, playerRan, noCatch, kivDollEscape, isGymLeader, hooked;
  std::function<void(const std::string& result, BattleState& battle)> onFinish;
  std::optional<std::string> result;  // "win", "lose", "run", "caught"
  std::optional<int> payDay;
  std::optional<std::string> endBattleText, endBattleSound, opponentName, musicKind, introText;
  std::optional<int> endBattleSoundPage;
  Value checkpointOrigin, checkpointScriptContinuation;

  // --- battlers, parties, sides
  Ref<Gen1Battler> player, enemy;
  Ref<Table> enemyParty, playerParty;  // lists of Creature; `playerParty` absent: the whole party
  int enemyIndex = 1;
  Value playerPartyIndices;
  std::vector<Ref<BattleSide>> sides;
  Ref<BattleField> field;
  std::vector<Ref<Creature>> participants, leveledUp;  // sets, by identity, in order of joining
  struct MimicRestore {
    Ref<Gen1Battler> battler;
    Ref<MoveSlot> move;
    std::string id;
  };
  std::vector<MimicRestore> mimicRestores;
  std::optional<int> lastDamage, lastSwitchInEnemyHP;
  Value sideToxic;

  std::shared_ptr<BattlePeer> peer;  // null: not a link battle
  bool awaitsPeer = false;

  // --- variants
  std::optional<bool> ghost, scopeReveal, demo, mentorDemo, demoFails;
  std::optional<std::string> demoName, lastBall, lockedBall;
  struct Disguise {
    std::string name;
    BattlePicture sprite;
  };
  std::optional<Disguise> ghostReal;
  std::optional<int> ghostReveal, demoTimer, safariCatchRate, baitFactor, escapeFactor, runAttempts;
  Ref<Table> safari;  // the save's own record

  // --- phase, menus, turn
  BattlePhase phase = BattlePhase::Intro;
  AfterQueue afterQueue = AfterQueue::Nothing;
  int menuIndex = 1, moveIndex = 1, playerMoveListIndex = 1;
  std::optional<int> moveSwapIndex, turnCount, mimicIndex;
  struct MimicChoice {
    int slot;
    std::string id;
  };
  std::vector<MimicChoice> mimicMoves;
  std::optional<MimicRow> mimicCtx;
  std::optional<bool> enemyActionForced, evolutionsChecked, followerMoodChecked;
  int idleTurns = 0;                    // turns in a row in which neither side lost or spent anything
  std::array<int, 2> strengthBefore{};  // of both sides, at the end of the last turn

  // --- the queue (battle_queue.cpp)
  std::list<RowPtr> queue;
  std::optional<int> nextInsert;  // rows inserted behind the running one
  RowPtr current, moveAnimRow;    // the running message; the announced move's animation
  int waitFrames = 0;
  bool waitingUI = false;
  std::optional<render::SoundHandle> waitingSound;
  std::optional<double> waitSoundLeft;
  bool draining = false, animPlaying = false, animAttackerIsPlayer = false;
  Ref<Gen1Battler> drainOnly;
  std::string animName;
  std::optional<HitEffect> pendingHit;
  std::set<std::string> animStartWarned;

  void say(std::string text);
  void sayAuto(std::string text, int delay = 0);
  void sayChoice(std::string text, std::function<void(bool)> answer, std::optional<render::BoxPlace> place = {});
  void act(std::function<void()> action);
  void ui(std::function<Ref<core::ScreenState>()> build);
  // Inserts a row behind the running action, in the order of the calls.
  RowPtr insertNext(Row row);
  void actNext(std::function<void()> action) { insertNext(ActionRow{std::move(action)}); }
  void sayNext(std::string text) { insertNext(MessageRow{.text = std::move(text)}); }
  void sayNextAuto(std::string text, int delay = 0) { insertNext(MessageRow{.text = std::move(text), .autoDelay = delay}); }
  void uiNext(std::function<Ref<core::ScreenState>()> build) { insertNext(ScreenRow{std::move(build)}); }
  void drainNext(Ref<Gen1Battler> battler = {}, std::optional<int> stopAt = {}) { insertNext(DrainRow{std::move(battler), stopAt}); }
  void waitNext(int frames) {
    if (frames > 0) insertNext(WaitRow{frames});
  }
  void waitSfxNext(std::function<render::SoundHandle()> start) { insertNext(SoundRow{std::move(start)}); }
  RowPtr animNext(std::string anim, bool attackerIsPlayer, std::optional<int> shakes = {}, std::string ball = {});
  void animBeforeMove(std::string anim, bool attackerIsPlayer);
  void waitBeforeMoveAnim(int frames);
  bool updateQueue();  // one step; false: the queue is empty
  std::vector<std::string> visibleText() const;

  // --- the message box
  render::TypedLines message;
  bool msgPrompt = false, msgHold = false;  // once the text is typed: a button is awaited; the text stays
  std::optional<int> msgPromptWait, msgAutoWait;

  // --- shared by the rules
  Gen1Battler& other(const Gen1Battler& battler) const { return battler.isPlayer ? *enemy : *player; }
  Ref<BattleSide> sideOf(const Gen1Battler& battler) const { return sides[battler.isPlayer ? 0 : 1]; }
  Ref<Table> playerPartyView() const;
  Value moveData(std::string_view id) const { return data->get("moves")[id]; }
  std::string displayName(const Gen1Battler& battler) const;  // "Enemy %s" for the other side
  template <class... V>
  std::string romText(std::string_view label, std::string_view otherwise, const V&... values) const {
    return game.romText(label, otherwise, values...);
  }

  void enter(Args arguments) override;
  void exit() override;
  void update(double dt) override;
  void draw() override;

  // --- battle_look.cpp
  Framing framing() const override;
  std::optional<std::span<const render::Zone>> sgbPalettes() override;
  void resumeCheckpoint() override;

  static const Operation OPERATIONS[4];  // called by the bag and by mods

  int frame = 0;
  bool enemyHidden = false;
  std::unique_ptr<BattleFx> fx;      // never null
  std::unique_ptr<BattleView> view;  // null: nothing is drawn; the timing stays the same
};

}  // namespace gen1
