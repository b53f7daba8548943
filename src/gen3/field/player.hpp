// `Player`: moves the avatar: walking, running, jumping, riding, surfing, by buttons, scripts and floors. Its state is `game.player`.
#pragma once

#include "core/input.hpp"
#include "gen3/session/cells.hpp"
#include "gen3/session/player_state.hpp"

namespace gen3 {

class Field;
struct Gen3Session;

class Player {
 public:
  explicit Player(Field& field);
  PlayerState& state;

  // --- once a step, and steps that other services start (player.cpp)
  void update(const core::Input* input);  // null: buttons are ignored, but a running step goes on
  struct StepOptions {
    bool keepFacing = false;
    std::optional<Cell> ledge = {};  // set: jumps to this cell instead
  };
  bool forcedStep(std::string_view dir, int frames, const StepOptions& options);
  bool forcedStep(std::string_view dir, int frames) { return forcedStep(dir, frames, {}); }
  bool forceStep(std::string_view dir, std::function<void()> done = {});  // walks one cell regardless of the buttons
  struct ScriptStep {
    bool run = false, keepFacing = false, inPlace = false;
    int frames = 16;
  };
  bool scriptStep(std::string_view dir, const ScriptStep& step);
  bool scriptStep(std::string_view dir) { return scriptStep(dir, {}); }
  void scriptFace(std::string_view dir);
  struct Action {  // an animation on the spot
    int frames = 16;
    std::string_view walk = {};  // "normal", "fast": walks on the spot
    std::string_view jump = {};  // "high", "normal", "low"
    std::string_view turn = {};  // the facing at its end
    Ref<Table> acroAnim = {};
    std::function<void()> done = {};
  };
  void startAction(Action action);
  struct BikeStep {
    std::string_view jump = {};
    Ref<Table> acroAnim = {};
  };
  bool bikeStep(int tx, int ty, std::string_view dir, int frames, const BikeStep& options);
  // Starts what walking in this direction triggers, and returns its kind: "sign" "door" "exit" "escalator" "arrow" "stair"; empty: nothing.
  std::string_view fieldTriggers(std::string_view dir);
  struct StepTime {
    int frames;
    bool running;
  };
  StepTime ordinaryStepFrames(bool run) const;
  void startStepAnim();
  void startFieldMove(int frames);
  void startSurfing(std::function<void()> done);  // onto the water ahead
  void cancelStep();                              // back to the cell where the step began, without its callback
  void matchGroundElevation();
  void place(Cell at);                                                         // stands on that cell; the facing is kept
  void placeForStep(Cell from, Cell to, std::string_view dir, StepTime time);  // over an edge, in cells of the new map

  bool atRest() const { return !state.moving && !action_; }
  static std::string_view heldDirection(const core::Input* input);  // empty: none
  void bumpSound(std::string_view dir) const;                       // silent in front of a door or an arrow warp
  void play(std::string_view effect) const;

  // --- position
  void syncFromSession(const Gen3Session& session);
  void reset(int x, int y, std::string_view facing);
  void syncSavePosition();  // writes the position into the session
  void syncToHost();
  bool isVisible() const { return state.visible; }
  void setVisible(bool visible) { state.visible = visible; }
  bool isOnCyclingRoad() const;

  // --- appearance (player_pose.cpp), computed from the state alone; none: the ordinary frame
  int walkPhase() const;
  bool drawFlip() const;
  bool runPose() const;
  std::optional<int> surfJumpFrame() const;
  std::optional<int> fieldMoveFrame() const;  // while the avatar raises its arm for a field move
  std::optional<int> acroFrame() const;
  int jumpSpriteY() const;

 private:
  struct RunningAction {  // the running `Action`, or a bump into an obstacle
    int frames, elapsed, stride;
    std::string_view turn;
    bool bump;
    std::function<void()> done;
  };
  struct StepPlan {
    Cell to;
    std::string_view dir;
    int frames;
    bool keepFacing = false;
    int jump = 0;  // height in px
  };

  // --- a step (player.cpp)
  bool begin(const StepPlan& way);
  bool dismountsAt(Cell cell) const;
  void advance();
  void arrive();
  void advanceAction();
  void endAction();
  Cell cellAhead(std::string_view dir);
  void handleFloor();
  bool triggerCellEvents(Cell cell);

  // --- the buttons (player_walk.cpp)
  void updateAtRest(const core::Input* input);
  bool isInputWithheld() const;
  bool canRun() const;
  void face(std::string_view dir);
  void turn(std::string_view dir);
  void walk(std::string_view dir, bool fast);
  void bump(std::string_view dir);
  bool pushBoulder(const StepPlan& way);

  Field& field_;
  std::optional<RunningAction> action_;
  int jump_ = 0;               // height of the running jump in px
  bool scripted_ = false;      // the running step was started by a script: arrival triggers nothing but the floor
  bool wasWalking_ = false;    // the avatar was just walking: a new direction needs no turn on the spot first
  bool floorHandled_ = false;  // `handleFloor` has handled the current cell
};

}  // namespace gen3
