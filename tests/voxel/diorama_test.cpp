// The practice town in three dimensions, with the running game's own picture on it: what a frame takes from the field, and where it goes.
#include <filesystem>
#include <fstream>

#include "gen3/field/field.hpp"
#include "gen3/field/field_view.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/player.hpp"
#include "gen3/game/owner_fixture.hpp"
#include "voxel/lighting.hpp"
#include "voxel/mesher.hpp"
#include "voxel/scene.hpp"

namespace gen3 {
namespace {

using voxel::Camera;

using voxel::HeightGrid, voxel::PER, voxel::VOXEL;

// A stretch of one column of cells that stands so high: its facade is drawn on its last rows, and its top shows what is left.
void stamp(HeightGrid& grid, int cx, int top, int bottom, float h) {
  const float first = float(top * CELL), length = float((bottom + 1 - top) * CELL), ramp = std::min(length, float(voxel::RAMP));
  const float k = std::max(ramp - h, 4.f) / ramp, c = first + ramp - h - k * (first + ramp);
  for (int y = (top - grid.y0) * PER; y < (bottom + 1 - grid.y0) * PER; ++y)
    for (int x = (cx - grid.x0) * PER; x < (cx + 1 - grid.x0) * PER; ++x) {
      if (!grid.inside(x, y)) continue;
      const size_t i = grid.at(x, y);
      const bool far = float(grid.py + y * VOXEL) >= first + ramp;
      grid.H[i] = grid.S[i] = h;
      grid.K[i] = far ? 1 : k;
      grid.C[i] = far ? -h : c;
      grid.B[i] = h > 16;
    }
}

struct DioramaTest : OwnerTest {
  static constexpr int SLOT_W = voxel::SLOT_W, SLOT_H = voxel::SLOT_H, SLOTS = 12;
  Ref<host::Canvas> ground, atlas, final;
  std::unique_ptr<voxel::Scene> scene;
  Cell corner_;
  std::vector<voxel::Stander> stood;
  Camera camera;
  int drawn = 0;

  void open(int w, int h) {
    frameWindow.now = {.width = w, .height = h};
    playfield.measure();
    window = std::move(*host::Window::open("tests", {.width = w, .height = h, .swapInterval = 0}, host::Window::Driver::Offscreen));
    viewport = std::make_unique<render::GameViewport>(playfield, runtime, window->graphics());
  }
  host::Graphics& g() { return *window->graphics(); }
  Field& field() { return *Field::of(*game); }

  // The map without people, and the people without a map, each in a place of his own.
  bool capture(const FieldPass& pass) {
    if (!pass.world || pass.part != FieldPass::Part::Whole) return false;
    const PlayerState& avatar = *game->player;
    const render::Size size = game->renderer->frameRects();
    camera = {.focus = {avatar.px + 8, avatar.py + 8},
              .pitch = 45,
              .scale = double(game->renderer->worldScale()),
              .width = double(size.w),
              .height = double(size.h)};
    const voxel::WorldRect seen = camera.solve().visibleRect(40, 560);
    auto whole = [](double px) { return int(std::ceil(px / 64)) * 64; };
    const double margin = 112, south = seen.y2 - camera.focus.y + margin, north = camera.focus.y - seen.y1 + margin + 48;
    const int w = whole(2 * (std::max(camera.focus.x - seen.x1, seen.x2 - camera.focus.x) + margin)), h = whole(north + south);
    if (!ground || ground->width() != w || ground->height() != h) {
      ground = g().newCanvas({.width = w, .height = h});
      atlas = g().newCanvas({.width = std::max(w, SLOTS * SLOT_W), .height = h + 4 * SLOT_H});
    }
    const int pan = -int(std::floor(h / 2. - std::min(south, h / 2.)));
    const host::SavedAll saved(g());
    g().origin();
    g().setTarget(ground);
    g().clear({.86f, .93f, .99f, 1});
    corner_ = *field().view->take({.w = w, .h = h, .panY = pan});
    stood.clear();
    g().setTarget(atlas);
    g().clear({0, 0, 0, 0});
    field().view->take({.w = w, .h = h, .panY = pan, .stand = [&](const FieldActor& actor, float x, float y) {
                          const int n = int(stood.size()), sx = n % SLOTS * SLOT_W, sy = h + n / SLOTS * SLOT_H;
                          if (actor.kind != FieldActor::Kind::Effect)
                            stood.push_back({.x = x + corner_.x, .y = y + corner_.y - 4., .sx = sx, .sy = sy});
                          return std::pair(float(sx + voxel::FOOT_X), float(sy + voxel::FOOT_Y));
                        }});
    return true;
  }

  HeightGrid heights() {
    const host::ImageData art = ground->read();
    auto colour = [&](int x, int y) { return art.at(x - corner_.x, y - corner_.y); };
    HeightGrid grid;
    grid.x0 = int(std::floor(corner_.x / float(CELL))), grid.y0 = int(std::floor(corner_.y / float(CELL)));
    grid.cols = ground->width() / CELL - 1, grid.rows = ground->height() / CELL - 1;
    grid.vcols = grid.cols * PER, grid.vrows = grid.rows * PER, grid.px = grid.x0 * CELL, grid.py = grid.y0 * CELL;
    const auto all = size_t(grid.vcols * grid.vrows);
    for (auto* zero : {&grid.H, &grid.S, &grid.C}) zero->assign(all, 0);
    for (auto* one : {&grid.K, &grid.L}) one->assign(all, 1);
    grid.B.assign(all, 0);
    const LayoutNative& cells = *game->map.def->midLayout.get();
    auto solid = [&](int x, int y) { return cells.collAt(x, y) == 0x07 || cells.collAt(x, y) == 0xFF; };
    for (int x = grid.x0; x < grid.x0 + grid.cols; ++x)
      for (int y = grid.y0 - 1; y < grid.y0 + grid.rows; ++y) {
        int bottom = y;
        while (solid(x, bottom) && bottom - y < 60) ++bottom;
        const int deep = bottom - y;
        if (deep == 0) continue;
        stamp(grid, x, y, bottom - 1, deep > 2 ? 32 : deep == 2 ? 16 : 8);
        for (int cy = y; cy < bottom && deep <= 2; ++cy)  // what looks like the lawn before it lies flat
          for (int i = 0; i < PER * PER; ++i) {
            const int px = x * CELL + i % PER * VOXEL + 2, py = cy * CELL + i / PER * VOXEL + 2;
            const host::Pixel own = colour(px, py);
            bool lawn = false;
            for (int j = 0; j < PER * PER; ++j) {
              const host::Pixel other = colour(x * CELL + j % PER * VOXEL + 2, bottom * CELL + j / PER * VOXEL + 2);
              lawn |= std::max({std::abs(own.r - other.r), std::abs(own.g - other.g), std::abs(own.b - other.b)}) < 23;
            }
            const int vx = (x - grid.x0) * PER + i % PER, vy = (cy - grid.y0) * PER + i / PER;
            if (!grid.inside(vx, vy)) continue;
            const size_t at = grid.at(vx, vy);
            if (lawn) grid.H[at] = 0;
            grid.S[at] = grid.C[at] = 0, grid.K[at] = 1;
          }
        y = bottom;
      }
    return grid;
  }

  void render() {
    if (!ground || stood.empty()) return;
    if (!scene) {
      scene = std::make_unique<voxel::Scene>(g());
      ASSERT_FALSE(scene->trouble());
      final = g().newCanvas({.width = int(camera.width), .height = int(camera.height)});
      HeightGrid grid = heights();
      ASSERT_TRUE(scene->setTerrain(voxel::meshOf(grid)));
      voxel::bakeLight(grid);
      scene->setLight(g().newImage(voxel::lightImage(grid)),
                      {double(grid.px), double(grid.py), double(grid.px + grid.cols * CELL), double(grid.py + grid.rows * CELL)});
    }
    scene->setActors(stood, {.depth = 3});
    const voxel::Colour sky{.52f, .76f, .96f};
    ASSERT_TRUE(scene->render({.target = final,
                               .camera = camera,
                               .sky = {.top = sky, .bottom = sky},
                               .fog = {.start = 4000, .end = 5000},
                               .ground = ground,
                               .atlas = atlas,
                               .groundX = float(corner_.x),
                               .groundY = float(corner_.y),
                               .atlasY = float(ground->height())}));
    game->renderer->setWorldOverride(final);
    ++drawn;
  }
};

TEST_F(DioramaTest, WallsShowTheArtThatStandsUpright) {
  open(960, 640);
  boot("brakken");
  game->newGame({.action = BootAction::NewGame, .name = "ANA"});
  frames(60);
  ASSERT_TRUE(field().map->load("BK_HOME_TOWN", {.x = 8, .y = 9}));
  frames(120);
  game->fieldPainter = [this](const FieldPass& pass) { return capture(pass); };
  game->renderer->setWorldPassListener({.ending = [this] { render(); }});
  game->draw();
  const host::ImageData shown = g().capture(), flat = ground->read();
  if (const char* folder = std::getenv("PICTURES")) {
    std::filesystem::create_directories(folder);
    auto keep = [&](const char* name, const host::ImageData& picture) {
      std::ofstream(std::filesystem::path(folder) / name, std::ios::binary) << picture.encodePng();
    };
    keep("diorama.png", shown), keep("ground.png", flat), keep("atlas.png", atlas->read());
  }
  g().present();
  EXPECT_EQ(drawn, 1);

  // The player's house: its front wall stands on the southern edge of its last row of cells.
  const int x = 4 * CELL + 3, south = 6 * CELL;
  int same = 0, all = 0;
  for (int z = 2; z < 30; ++z) {
    const auto at = camera.project({x + .5, double(south), z + .5});
    const host::Pixel drawn = shown.at(int(at->x), int(at->y)), art = flat.at(x - corner_.x, south - 1 - z - corner_.y);
    const double shade = .8 * std::lerp(.78, 1, (z + .5) / 32);  // darker at its foot
    auto near = [&](int a, int b) { return std::abs(a - b * shade) <= 3; };
    same += near(drawn.r, art.r) && near(drawn.g, art.g) && near(drawn.b, art.b);
    ++all;
  }
  EXPECT_GE(same, all - 2);
}

}  // namespace
}  // namespace gen3
