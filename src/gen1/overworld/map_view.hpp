// `MapView`: draws the overworld. It only reads: without it everything moves and waits the same.
#pragma once

#include "gen1/overworld/overworld_controller.hpp"
#include "render/map_painter.hpp"
#include "render/theme.hpp"

namespace gen1 {

class MapView {
 public:
  explicit MapView(const OverworldController& world);

  void draw();
  std::span<const render::Zone> surfaceZones() const { return surfaceZones_; }
  std::span<const render::Zone> worldZones() const { return worldZones_; }

  void rebuild() { ground_.rebuild(); }
  void rebuildLooks();  // after a change of map: new people and doors
  void seamCrossed(core::Cell at) { ground_.seamCrossed(at); }

 private:
  struct Look {  // how a person or an object is drawn
    Ref<Actor> actor;
    std::string sprite;
    render::SpriteRenderer drawing;
    bool still;  // an object with only one side
    int serial;
  };
  struct Figure {
    Actor* actor;
    float x, y;  // px of the map; `y` without a hop
    float lift = 0;
  };

  void placeCamera();
  void gatherAreas();
  void gatherFigures();
  void add(Actor& actor, core::Cell at = {}, float lift = 0);
  void drawFigures();
  std::pair<float, float> onScreen(float px, float py) const;
  void drawFigure(const Figure& figure, float x, float y);
  void drawGrassOver(const Figure& figure);
  void drawBubble(const Actor& over);
  void drawFieldAction();
  void drawDarkness();
  void drawFade();
  void colorZones();
  Look& lookOf(Actor& actor);
  bool flying() const { return !world_.flyAnim.isNone() || !world_.flyArrive.isNone(); }
  std::string spriteOf(const Actor& actor) const;
  bool inGrass(const Figure& figure) const;
  std::optional<render::Palette> paletteOf(const Map& map) const;

  const OverworldController& world_;
  Game& game_;
  render::Renderer& renderer_;
  host::Graphics& g_;
  const Ref<render::Theme> theme_;
  render::MapPainter ground_;
  Ref<host::Image> bubble_;

  int camX_ = 0, camY_ = 0, width_ = 0, height_ = 0;  // px
  std::vector<render::VisibleMap> visibleMaps_;
  std::vector<Figure> figures_;
  std::vector<std::unique_ptr<Look>> looks_;
  render::Zones surfaceZones_, worldZones_;
};

}  // namespace gen1
