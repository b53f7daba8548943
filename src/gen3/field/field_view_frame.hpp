// What `FieldView` keeps between frames, and the facts of the frame being drawn. Only its own source files include this.
#pragma once

#include "gen3/field/field.hpp"
#include "gen3/field/field_tiles.hpp"
#include "gen3/field/field_view.hpp"
#include "render/sprite_renderer.hpp"

namespace gen3 {

struct FieldView::Frame {
  const FieldPass& pass;
  const FieldShot* shot;  // null: an ordinary frame
  host::Graphics& graphics;
  const MapDef& def;
  int w, h;
  float camX, camY;  // the world pixel at the top left corner
  Cell screen;       // where the handheld's screen lies in this picture
  int mosaic;        // 0: none

  bool whole() const { return pass.part != FieldPass::Part::Actors; }  // ground, weather and everything else
  bool people() const { return pass.part != FieldPass::Part::Ground; }
  bool weather() const { return !shot || shot->weather; }
  bool upright() const { return pass.part == FieldPass::Part::Actors && pass.world; }
};

struct FieldView::Picture {
  explicit Picture(Field& field) : tiles(field) {}

  FieldTiles tiles;
  std::vector<FieldActor> actors;
  DrawOrder order;

  struct Named {  // characters of mods, with sheets of their own
    std::unique_ptr<render::ObjectSheets> sheets;
    std::map<std::string, std::unique_ptr<render::SpriteRenderer>, std::less<>> renderers;
  } named;

  struct Blocks {
    std::string path;
    Ref<host::Image> image;
    bool toldAtlas = false, toldColours = false;
  } blocks;

  struct Darkness {
    Ref<host::SpriteBatch> batch;
    int radius = 0, w = 0, h = 0;
  } darkness;
  struct Mosaic {
    Ref<host::Shader> shader;
    Ref<host::Canvas> copy, layer;
    bool failed = false;
  } mosaic;
};

}  // namespace gen3
