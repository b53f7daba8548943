// `Display`: a frame of generation 3 as the player sees it. Says in which order world, layers, sprites and screens are drawn and how the
// shared renderer places them. What there is to draw, the game lends.
#pragma once

#include "gen3/video/bg.hpp"
#include "render/renderer.hpp"

namespace gen3 {

struct FieldPass {  // one drawing of the map
  enum class Part {
    Whole,
    Ground,  // of a slanted world: all but its people …
    Actors,  // … who are drawn apart, each upright on his own point of the ground
  };
  Part part = Part::Whole;
  int w = 240, h = 160;          // how much of the world is seen
  render::Renderer* world = {};  // offers its canvas to weather, and hides people behind what lies overhead; null: a plain picture
  bool transition = false;       // one leads to a battle and is drawn over it
};

struct DisplayLinks {                // every entry may be empty: not there. Questions never start what they ask about.
  std::function<bool()> battle;      // is there one?
  std::function<bool()> fullscreen;  // does a page or a minigame hide the world?
  std::function<bool()> shop;        // does the camera look at a shop, beside its menu?
  std::function<bool()> transition;  // does one lead to a battle?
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
  // Between `begin` and `finish` of the viewport; the answer is what mods' HUDs get. `owner`: the game, for mods.
  const Ref<render::FrameViewport>& present(const Value& owner);
  // A frame that `draw` alone fills: boot screens, the quest log.
  const Ref<render::FrameViewport>& presentUi(const Value& owner, Kind kind, FunctionRef<void()> draw);

  bool planesBroken() const { return planesBroken_; }  // from then on the world is drawn as small as on the handheld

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
