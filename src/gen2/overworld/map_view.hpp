// `MapView`: draws the map. It only reads: without it everything moves and waits the same.
#pragma once

#include "gen2/overworld/world_controller.hpp"
#include "render/map_painter.hpp"
#include "render/renderer.hpp"
#include "render/theme.hpp"

namespace gen2 {

class MapView {
 public:
  explicit MapView(WorldController& world);

  void draw();
  void rebuild() { ground_.rebuild(); }
  void rebuildLooks();  // after a change of people or of their sprites
  void recolor();       // after a change of the hour, of the light in a cave, or of the colour ramp
  void updateDaytime();
  void seamCrossed(core::Cell by) { ground_->seamCrossed(by); }

 private:
  struct Look {
    Ref<Actor> actor;
    std::string sprite;
    render::SpriteRenderer drawing;
    bool still;  // an object with only one side
    int serial;
  };
  struct Holder {  // the ground's sheets contain its colours, so new colours need a new ground
    std::unique_ptr<render::MapPainter> ground;
    void rebuild() {
      if (ground) ground->rebuild();
    }
    render::MapPainter* operator->() const { return ground.get(); }
  };

  void buildGround();
  void paint();
  void placeCamera();
  void drawPeople();
  void drawFigure(Actor& actor, float x, float y, float lift);
  void drawBubble();
  void drawSign();
  std::pair<float, float> onScreen(float px, float py) const;
  std::string spriteOf(const Actor& actor) const;
  Look& lookOf(Actor& actor);

  WorldController& world_;
  Game& game_;
  render::Renderer& renderer_;
  host::Graphics& g_;
  const Ref<render::Theme> theme_;
  Holder ground_;
  std::string daytime_, environment_;
  int camX_ = 0, camY_ = 0, width_ = 0, height_ = 0;  // px
  std::vector<render::VisibleMap> visibleMaps_;
  std::vector<Actor*> order_;
  std::vector<std::unique_ptr<Look>> looks_;
};

}  // namespace gen2
