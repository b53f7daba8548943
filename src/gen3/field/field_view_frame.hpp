// What `FieldView` keeps between frames, and what it knows during one. For its own source files.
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
  float camX, camY;  // the world's pixel in the left top corner
  Cell screen;       // where the handheld's own picture lies in this one
  int mosaic;        // 0: none

  bool whole() const { return pass.part != FieldPass::Part::Actors; }  // ground, sky and all
  bool people() const { return pass.part != FieldPass::Part::Ground; }
  bool weather() const { return !shot || shot->weather; }
  bool upright() const { return pass.part == FieldPass::Part::Actors && pass.world; }
};

struct FieldView::Picture {
  explicit Picture(Field& field) : tiles(field) {}

  FieldTiles tiles;
  std::vector<FieldActor> actors;
  DrawOrder order;

  struct Named {  // characters of mods, whose sheets the cartridge does not know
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
