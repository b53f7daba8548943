// `Display`: draws a frame of generation 3: in which order world, layers, sprites and screens come, and how the shared renderer places
// them. The game lends what there is to draw.
#pragma once

#include "gen3/video/bg.hpp"
#include "render/renderer.hpp"

namespace gen3 {

struct FieldPass {  // one drawing of the map
  enum class Part {
    Whole,
    Ground,  // of a slanted world: all but its people …
    Actors,  // … who are drawn separately, each upright at their own point of the ground
  };
  Part part = Part::Whole;
  int w = 240, h = 160;          // the size of the part of the world that is shown
  render::Renderer* world = {};  // offers its canvas to weather, and hides people behind what lies overhead; null: a plain picture
  bool transition = false;       // a transition to a battle is drawn over it
};

struct DisplayLinks {                // an empty entry: the game has no such thing. Asking never starts anything.
  std::function<bool()> battle;      // is a battle running?
  std::function<bool()> fullscreen;  // does a page or a minigame hide the world?
  std::function<bool()> shop;        // does the camera look at a shop, beside its menu?
  std::function<bool()> transition;  // does a transition lead to a battle?
  std::function<void(const FieldPass&)> drawField;
  std::function<void()> drawBattle, drawUi;
  std::function<void(const Ref<host::Canvas>& world, int w, int h)> drawTransition;  // over the world
};

class Display {
 public:
  static constexpr int W = 240, H = 160, TILE = 8, COLS = 30, ROWS = 20;

  Display(render::Renderer& renderer, Bg& bg) : renderer_(renderer), bg_(bg) {}
  DisplayLinks links;

  void applyOptions(const Value& options);

  enum class Kind { Boot, Quest, Battle, Field };
  // Draws a frame, between `begin` and `finish` of the viewport; answers what mods' HUDs get. `owner`: the game, for mods.
  const Ref<render::FrameViewport>& present(const Value& owner);
  // A frame that `draw` alone fills: boot screens, the quest log.
  const Ref<render::FrameViewport>& presentUi(const Value& owner, Kind kind, FunctionRef<void()> draw);

  bool planesBroken() const { return planesBroken_; }  // from then on the world is drawn no larger than on the handheld

 private:
  void prepare(Kind kind);
  const Ref<render::FrameViewport>& finish(const Value& owner);
  void drawPlanes();
  void drawFlat();
  void drawBattle();
  void drawWorld();
  void drawField(int w, int h, render::Renderer* world);
  void drawUi();

  render::Renderer& renderer_;
  Bg& bg_;
  render::Zones zones_;
  bool dynamic_ = false, planesBroken_ = false;
};

}  // namespace gen3
