// `WatchGestures`: on a watch the whole round screen is the controller. A swipe walks and the finger then steers like a stick, a tap
// presses the button of its region, two fingers run, swipe L and R or open the drawer, the crown scrolls. Over the picture only what was
// just pressed lights up on the rim. To games it is their touch overlay.
#pragma once

#include <array>
#include <limits>

#include "core/game.hpp"
#include "touch/watch_text.hpp"

namespace touch {

class WatchGestures final : public core::TouchOverlay {
 public:
  struct Links {
    core::Input& input;
    host::Clock& clock;
    host::System& system;
    host::Files& files;
    core::FrameWindow& window;
    host::Graphics* graphics = nullptr;
  };
  WatchGestures(Watch& watch, WatchText& text, const Links& links) : watch_(watch), text_(text), links_(links) {}

  std::function<void()> openDrawer;  // opens the running game's drawer, which resets this object while a finger is being handled

  void init(core::Game* game, std::function<void(std::string_view action, bool pressed)> hotkey = {},
            std::function<bool()> freeRoam = {}) override;
  void applyOptions(const Value&) override {}  // the gestures have nothing to set up
  bool touchpressed(int id, double x, double y) override;
  void touchmoved(int id, double x, double y) override;
  void touchreleased(int id, double x, double y) override;
  void reset() override;
  void noteGamepad() override {}  // a pad and the gestures work side by side
  void joystickremoved() override { reset(); }
  void draw() override;  // also advances the timers

  struct Wheel {
    bool handled = false;  // the wheel was used here: the game does not see it
    double steps = 0;      // otherwise: the steps that the game gets
  };
  Wheel wheelmoved(double steps);  // the crown, or a turning bezel

  std::string_view tapButton(double x, double y);
  bool freeRoam();  // the player walks about, so that holding B interrupts nothing
  void tick();

  // Switches the diorama, or where it is not running the tilted world. True: one of them is on now.
  bool toggle3D();
  std::string threeDProblem();  // why the diorama that was asked for cannot be seen; empty: it can, or was not asked for
  std::vector<std::string> diagnostics();

 private:
  static constexpr double NEVER = -std::numeric_limits<double>::infinity();
  struct Point {
    double x = 0, y = 0;
  };
  struct Finger {
    enum Kind { Pending, Walking, OfPair, Ignored };
    int id = 0;
    Kind kind = Pending;
    Point anchor, at;  // the stick's middle, and the finger
    double since = 0;
    std::optional<Point> stroke;  // start of its latest stroke; none: it does not walk yet
  };
  struct Pair {      // two fingers that landed together
    Point from, at;  // the middle between them, at first and now
    double since = 0;
    int fingers = 2;       // how many, with those that joined later
    bool done = false;     // nothing more begins from it
    bool decided = false;  // the gesture of three or four fingers has been recognised
    bool running = false;
    std::string_view direction;
  };
  struct Hold {
    std::string_view source, button;
    std::optional<double> until;  // when it will be released
  };

  // --- buttons
  void press(std::string_view source, std::string_view button);
  void release(std::string_view source);
  void releaseAt(std::string_view source, double time);
  Hold* hold(std::string_view source);
  void tap(std::string_view button, bool felt = true);
  void setDirection(std::string_view direction);  // the direction of the walk; empty: none
  void endWalk();
  static std::string_view directionOf(Point d, std::string_view current = {});

  // --- fingers
  Finger* finger(int id);
  void activity();
  void steer(Finger& finger);
  void movePair();
  void liftPair();
  void stopRunning();
  double radius() { return watch_.face().radius; }

  // --- drawing (watch_gestures_draw.cpp)
  enum Sign { L, SELECT, R, B, A, START, TILT, FLAT, SIGNS };
  struct Look;
  static const std::array<Look, SIGNS> LOOKS;
  void flash(Sign sign) { flashed_[sign] = links_.clock.now(); }
  void flash(std::string_view button);
  void checkProblem(double now);
  bool stillLoading(double now);
  void drawSign(host::Graphics& g, const Watch::Face& face, const Look& look, float alpha);
  void drawHint(host::Graphics& g, const Watch::Face& face);
  void drawLoading(host::Graphics& g, const Watch::Face& face, double now);
  void drawProblem(host::Graphics& g, const Watch::Face& face);
  void drawDiagnostics(host::Graphics& g, const Watch::Face& face);
  Value voxel();  // the operations of the diorama's mod; none: it is not running
  std::optional<Value> ask(std::string_view operation, std::initializer_list<Value> arguments = {});

  Watch& watch_;
  WatchText& text_;
  const Links links_;
  core::Game* game_ = nullptr;
  std::function<bool()> freeRoam_;

  std::vector<Finger> fingers_;
  std::optional<int> primary_;  // the finger that walks or taps
  std::optional<Pair> pair_;
  std::vector<Hold> holds_;
  std::string_view direction_;
  double directionSince_ = 0, lastActivity_ = 0, lastLift_ = NEVER;
  bool running_ = false;
  int twoTaps_ = 0;
  double lastTwoTap_ = NEVER, lastThreeTap_ = NEVER;
  std::optional<bool> maySleep_;  // the setting that the display was given last

  std::array<double, SIGNS> flashed_ = [] {
    std::array<double, SIGNS> never;
    never.fill(NEVER);
    return never;
  }();
  bool hintShown_ = false, debug_ = false;
  double hintUntil_ = NEVER;
  float fittedTo_ = 0;  // the radius that the fonts below were made for
  WatchText::Fitted hint_;
  Ref<host::Font> label_;

  bool want3D_ = false;
  std::optional<double> loading3D_, firstCheck_;
  double nextCheck_ = NEVER, problemUntil_ = NEVER;
  std::string problem_;
};

}  // namespace touch
