// Running field effects: a record for each kind, with its step function and what it draws. Only `FieldEffects`' own source files include
// this. An effect without a function for a drawing pass is skipped there.
#pragma once

#include <variant>

#include "gen3/field/effect_stage.hpp"
#include "gen3/field/field_effects.hpp"
#include "gen3/field/surf_bob.hpp"

namespace gen3 {
namespace effect {

using Stage = EffectStage;
using Camera = EffectCamera;
using Actors = std::vector<FieldActor>;

struct Frames {  // which frame shows, and how many steps
  int frame, duration;
};
std::optional<int> frameAt(std::span<const Frames> frames, int t, bool looping);  // none: it is over

// Each `step` answers whether it is over; `timer` is 1 in the first.
struct CutGrass {
  static constexpr std::string_view KIND = "cut_grass_scatter";
  struct Leaf {
    float x, y, vx, vy;
  };
  std::array<Leaf, 8> leaves;
  bool step(Stage&, int& timer);
  void drawFront(Stage& stage, const Camera& camera) const;
};

struct Flash {
  static constexpr std::string_view KIND = "flash";
  float alpha = 1;
  bool step(Stage&, int& timer);
  void drawOverlay(Stage& stage, int timer) const;
};

struct BgFlash {
  static constexpr std::string_view KIND = "bg_flash";
  int length = 8;
  bool step(Stage&, int& timer) { return timer >= length; }
};

struct FlashLevel {
  static constexpr std::string_view KIND = "flash_level";
  int radius, dest, delta, level;
  int state = 0;
  bool step(Stage& stage, int& timer);
};

struct CameraShake {
  static constexpr std::string_view KIND = "camera_shake";
  int amp = 4, ticks = 0;
  bool step(Stage& stage, int& timer);
};

// The bird, in pixels of the handheld's screen, where the avatar stands at 120, 72.
struct Bird {
  enum class Routine { None, Leave, Swoop, WithPlayer, Return };
  struct Scaling {
    enum class Kind { Leave, Return, Out, In } kind;
    int k = 0, scale = 256, rot = 0;  // `scale` in 256ths; `rot` in 65536ths of a full turn
    void step();
  };
  Routine routine = Routine::None;
  int x = 255, y = 180, x2 = 0, y2 = 0, frame = 0;
  bool attached = false, began = false, done = false, invisible = false;
  int d1 = 0, d2 = 0, d3 = 0, d4 = 0;
  std::optional<Scaling> scaling = {};

  void step(const Field& field, int gender);
  void swoop();
  void carry(int frame, Scaling::Kind kind);
  void draw(Stage& stage, const Camera& camera) const;

 private:
  void leave(int gender);
  void goBack(int gender);
  void fly(const Field& field, int width, int speed);
  Cell place(const Field& field) const;
};

struct FlyOut {
  static constexpr std::string_view KIND = "fly_out";
  enum class State { LeaveBall, WaitLeave, Swoop, JumpOn, FlyOff, WaitOff } state = State::LeaveBall;
  int gender = 0, wait = 0;
  std::optional<Bird> bird = {};
  std::optional<int> jump = {};
  bool step(Stage& stage, int& timer);
  void drawFront(Stage& stage, const Camera& camera) const;
};

struct FlyIn {
  static constexpr std::string_view KIND = "fly_in";
  enum class State { Swoop, WithBird, JumpOff, Pose, Return, WaitReturn, End } state = State::Swoop;
  int gender = 0, wait = 0, baseY = 0;
  std::optional<Bird> bird = {};
  bool step(Stage& stage, int& timer);
  void drawFront(Stage& stage, const Camera& camera) const;
};

struct TeleportOut {
  static constexpr std::string_view KIND = "teleport_out";
  std::string from;  // the avatar's facing at the start
  bool rising = false;
  int turnIn = 0, turns = 0, speed = 1, change = 8, height = 0;
  bool step(Stage& stage, int& timer);
};

struct TeleportIn {
  static constexpr std::string_view KIND = "teleport_in";
  bool landed = false;
  int y2 = -88, speed = 8, turnIn = 1, turns = 0;
  bool step(Stage& stage, int& timer);
};

struct SweetScent {
  static constexpr std::string_view KIND = "sweet_scent";
  static constexpr int LENGTH = 50;
  bool step(Stage&, int& timer) { return timer >= LENGTH; }
  void drawOverlay(Stage& stage, int timer) const;
};

struct RockMove {
  static constexpr std::string_view KIND = "puzzle_rock_move";
  Value localId;
  double fromX, fromY, toX, toY;
  int length;
  bool step(Stage& stage, int& timer);
};

struct RockDestroy {
  static constexpr std::string_view KIND = "puzzle_rock_destroy";
  struct Shard {
    float x, y;
    bool gone = false;
  };
  Value localId;
  double px, py;
  float fromX, fromY;
  std::array<Shard, 4> shards = {};
  bool shattered = false;
  int amp = 4;
  bool step(Stage& stage, int& timer);
  void drawFront(Stage& stage, const Camera& camera) const;

 private:
  void hide(Stage& stage) const;
  void scatter();
};

struct Emote {
  static constexpr std::string_view KIND = "emote";
  static constexpr int LENGTH = 60;
  Ref<ObjectEvent> over = {};  // null: the avatar
  bool nobody = false;         // a script named an object that does not exist: nothing is drawn
  int base = 0, frame = 0;
  bool bounces = false;  // the second family's bouncing icons
  int height = 0, speed = -5;
  bool step(Stage&, int& timer);
  void collect(Stage& stage, Actors& actors, int index) const;
};

// --- under the avatar's feet
struct Splash {
  static constexpr std::string_view KIND = "splash";
  int frame = 0;
  bool step(Stage&, int& timer);
  void collect(Stage& stage, Actors& actors, int index) const;
};

struct FeetWater {
  static constexpr std::string_view KIND = "feet_water";
  int frame = 0;
  std::optional<Cell> at = {};
  bool step(Stage& stage, int& timer);
  void collect(Stage& stage, Actors& actors, int index) const;
};

struct Ripple {
  static constexpr std::string_view KIND = "ripple";
  Cell cell;
  int frame = 0;
  bool step(Stage&, int& timer);
  void drawBehind(Stage& stage, const Camera& camera) const;
};

struct HotSprings {
  static constexpr std::string_view KIND = "hot_springs";
  bool step(Stage& stage, int&) { return !stage.ground.hot; }
  void collect(Stage& stage, Actors& actors, int index) const;
};

struct Dust {
  static constexpr std::string_view KIND = "dust";
  Cell cell;
  int frame = 0;
  bool step(Stage&, int& timer);
  void collect(Stage& stage, Actors& actors, int index) const;
};

struct Tracks {
  static constexpr std::string_view KIND = "tracks";
  std::string_view sheet;
  Cell cell;
  int frame = 0;
  bool hflip = false, vflip = false, visible = true;
  bool step(Stage&, int& timer);
  void drawBehind(Stage& stage, const Camera& camera) const;
};

}  // namespace effect

struct FieldEffects::Running {
  using What =
      std::variant<effect::CutGrass, effect::Flash, effect::BgFlash, effect::FlashLevel, effect::CameraShake, effect::FlyOut, effect::FlyIn,
                   effect::TeleportOut, effect::TeleportIn, effect::SweetScent, effect::RockMove, effect::RockDestroy, effect::Emote,
                   effect::Splash, effect::FeetWater, effect::Ripple, effect::HotSprings, effect::Dust, effect::Tracks>;
  What what;
  Done done = {};
  std::string_view effectName = {};  // "FLDEFF_…", for scripts that wait
  int timer = 0;

  std::string_view kind() const {
    return std::visit([](const auto& it) { return std::decay_t<decltype(it)>::KIND; }, what);
  }
};

struct FieldEffects::Grass {  // the one that the avatar is in
  Cell cell;
  std::string_view sheet = "tall_grass";
  std::vector<effect::Frames> frames;
  size_t at = 0;
  int timer = 0;
  bool leaving = false;
  int frame() const { return frames[at].frame; }
  bool step();  // → the avatar has left and the grass has closed again
};

struct FieldEffects::Surf {
  SurfBob bob;
  bool underwater = false;
};

}  // namespace gen3
