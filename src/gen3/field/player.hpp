// `Player`: the avatar. It walks, runs, jumps, rides and surfs as buttons, scripts and floors have it; its record is `game.player`.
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

  // --- one step of the clock, and the steps of others (player.cpp)
  void update(const core::Input* input);  // null: it does not walk by itself, but ends what it began
  struct StepOptions {
    bool keepFacing = false;
    std::optional<Cell> ledge = {};  // jumps there instead
  };
  bool forcedStep(std::string_view dir, int frames, const StepOptions& options);
  bool forcedStep(std::string_view dir, int frames) { return forcedStep(dir, frames, {}); }
  bool forceStep(std::string_view dir, std::function<void()> done = {});  // a cell, whatever the buttons say
  struct ScriptStep {
    bool run = false, keepFacing = false, inPlace = false;
    int frames = 16;
  };
  bool scriptStep(std::string_view dir, const ScriptStep& step);
  bool scriptStep(std::string_view dir) { return scriptStep(dir, {}); }
  void scriptFace(std::string_view dir);
  struct Action {  // in place
    int frames = 16;
    std::string_view walk = {};  // "normal", "fast": moves its feet
    std::string_view jump = {};  // "high", "normal", "low"
    std::string_view turn = {};  // its facing at the end
    Ref<Table> acroAnim = {};
    std::function<void()> done = {};
  };
  void startAction(Action action);
  struct BikeStep {
    std::string_view jump = {};
    Ref<Table> acroAnim = {};
  };
  bool bikeStep(int tx, int ty, std::string_view dir, int frames, const BikeStep& options);
  // What begins when the player walks against the cell ahead: "sign" "door" "exit" "escalator" "arrow" "stair"; empty: nothing began.
  std::string_view fieldTriggers(std::string_view dir);
  struct StepTime {
    int frames;
    bool running;
  };
  StepTime ordinaryStepFrames(bool run) const;
  void startStepAnim();
  void startFieldMove(int frames);
  void startSurfing(std::function<void()> done);  // onto the water ahead
  void cancelStep();                              // back where it came from, and nobody is called
  void fitsGround();
  void place(Cell at);                                                         // standing there, looking as before
  void placeForStep(Cell from, Cell to, std::string_view dir, StepTime time);  // over an edge, in the cells of the new map

  bool atRest() const { return !state.moving && !action_; }
  static std::string_view heldDirection(const core::Input* input);  // empty: none
  void bumpSound(std::string_view dir) const;                       // silent where the way is only closed until one turns
  void play(std::string_view effect) const;

  // --- where it stands
  void syncFromSession(const Gen3Session& session);
  void reset(int x, int y, std::string_view facing);
  void syncSavePosition();  // into the session
  void syncToHost();
  bool isVisible() const { return state.visible; }
  void setVisible(bool visible) { state.visible = visible; }
  bool isOnCyclingRoad() const;

  // --- how it looks (player_pose.cpp): answers from the record alone; none: nothing special
  int walkPhase() const;
  bool drawFlip() const;
  bool runPose() const;
  std::optional<int> surfJumpFrame() const;
  std::optional<int> fieldMoveFrame() const;  // while his arm is raised
  std::optional<int> acroFrame() const;
  int jumpSpriteY() const;

 private:
  struct Doing {  // in place
    int frames, elapsed, stride;
    std::string_view turn;
    bool bump;
    std::function<void()> done;
  };
  struct Way {
    Cell to;
    std::string_view dir;
    int frames;
    bool keepFacing = false;
    int jump = 0;  // px at its top
  };

  // --- a step (player.cpp)
  bool begin(const Way& way);
  bool landsAt(Cell cell) const;
  void advance();
  void arrive();
  void act();
  void endAction();
  Cell cellAhead(std::string_view dir);
  void settle();
  bool happensAt(Cell cell);

  // --- the buttons (player_walk.cpp)
  void rest(const core::Input* input);
  bool withheld() const;
  bool mayRun() const;
  void face(std::string_view dir);
  void turn(std::string_view dir);
  void walk(std::string_view dir, bool fast);
  void bump(std::string_view dir);
  bool pushBoulder(const Way& way);

  Field& field_;
  std::optional<Doing> action_;
  int jump_ = 0;           // px at the top of the running jump
  bool scripted_ = false;  // a step that only the floor answers
  bool onTheWay_ = false;  // he goes on without turning on the spot first
  bool settled_ = false;   // the floor under him has had its turn
};

}  // namespace gen3
