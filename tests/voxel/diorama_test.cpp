// The practice town in three dimensions, with the running game's own picture on it: what a frame takes from the field, and where it goes.
#include <filesystem>
#include <fstream>

#include "gen3/field/field.hpp"
#include "gen3/field/field_view.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/player.hpp"
#include "gen3/game/owner_fixture.hpp"
#include "voxel/camera.hpp"

namespace gen3 {
namespace {

using voxel::Camera;

constexpr std::string_view SCENE = R"(
#ifdef VERTEX
layout(location = 3) in vec2 billOffset;
uniform mat4 uView, uProj;
uniform vec2 uBillN;
uniform float uKRef;
out vec3 texel;
vec4 position(vec4 clip, vec4 vertex) {
  vec4 seen = uView * vertex;
  float k = 1.0;
  if (billOffset != vec2(0.0)) {  // a card faces the camera, but is as deep as an upright one
    vec3 corner = seen.xyz + vec3(billOffset, 0.0), normal = mat3(uView) * vec3(uBillN, 0.0);
    seen = vec4(corner * dot(normal, seen.xyz) / dot(normal, corner), 1.0);
    k = -seen.z / uKRef;
  }
  texel = vec3(hostTexel * k, k);
  return uProj * seen;
}
#else
in vec3 texel;
uniform vec2 uOrigin, uSize;
uniform float uCutout;
vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) {
  vec4 seen = texture(image, (texel.xy / texel.z - uOrigin) / uSize) * color;
  if (seen.a < uCutout) discard;
  return seen;
}
#endif
)";

constexpr int VOXEL = 4, PER = CELL / VOXEL;
constexpr float SUN_X = .7f, SUN_Y = .45f;

struct Grid {  // a window of cells; heights in px, and which row of the flat picture a top shows: k · y + c
  int x0, y0, cols, rows;
  struct Voxel {
    float h = 0, s = 0, k = 1, c = 0;
  };
  std::vector<Voxel> voxels = std::vector<Voxel>(size_t(cols * rows * PER * PER));
  int width() const { return cols * PER; }
  int height() const { return rows * PER; }
  Voxel& at(int x, int y) { return voxels[size_t(y * width() + x)]; }
  bool inside(int x, int y) const { return x >= 0 && y >= 0 && x < width() && y < height(); }

  void stamp(int cx, int top, int bottom, float h) {
    const float first = float(top * CELL), length = float((bottom + 1 - top) * CELL), ramp = std::min(length, 192.f);
    const float k = std::max(ramp - h, 4.f) / ramp, c = first + ramp - h - k * (first + ramp);
    for (int y = (top - y0) * PER; y < (bottom + 1 - y0) * PER; ++y)
      for (int i = 0; i < PER; ++i)
        if (const int x = (cx - x0) * PER + i; inside(x, y)) {
          const bool far = float(y0 * CELL + y * VOXEL) >= first + ramp;
          at(x, y) = {h, h, far ? 1 : k, far ? -h : c};
        }
  }
  bool lit(int x, int y) {
    const float own = at(x, y).h;
    for (float t = VOXEL / SUN_X; t < 48; t += VOXEL / SUN_X) {
      const int sx = int(std::floor(float(x) + .5f - SUN_X * t / VOXEL)), sy = int(std::floor(float(y) + .5f - SUN_Y * t / VOXEL));
      if (!inside(sx, sy)) return true;
      if (at(sx, sy).h > own + t + 2.5f) return false;
    }
    return true;
  }
};

struct Shape {
  std::vector<host::MeshVertex> corners;
  std::vector<uint32_t> triangles;
  void quad(std::array<host::MeshVertex, 4> q) {
    const auto first = uint32_t(corners.size());
    corners.insert(corners.end(), q.begin(), q.end());
    for (uint32_t i : {0, 1, 2, 0, 2, 3}) triangles.push_back(first + i);
  }
};
host::MeshVertex corner(float x, float y, float z, float u, float v, float light, bool shaded = false) {
  auto byte = [&](float tint) { return uint8_t(std::lround(std::min(1.f, light * (shaded ? tint : 1)) * 255)); };
  return {x, y, z, u, v, 0, 0, byte(.58f), byte(.62f), byte(.76f), 255};
}

Shape meshOf(Grid& grid) {
  constexpr float SOUTH = .8f, WEST = .9f, EAST = .68f;
  Shape shape;
  auto wall = [&](const Grid::Voxel& v, float ax, float ay, float bx, float by, float low, float shade, float aside, float back) {
    float from = low;
    for (float to : {std::clamp(v.s, low, v.h), v.h}) {
      if (to <= from) continue;
      auto row = [&](float y, float z) { return v.k * (y + back) + v.c + v.s - std::clamp(z, 0.f, v.s); };
      shape.quad({corner(ax, ay, from, ax + aside, row(ay, from), shade), corner(bx, by, from, bx + aside, row(by, from), shade),
                  corner(bx, by, to, bx + aside, row(by, to), shade), corner(ax, ay, to, ax + aside, row(ay, to), shade)});
      from = to;
    }
  };
  for (int y = 0; y < grid.height(); ++y)
    for (int x = 0; x < grid.width(); ++x) {
      const Grid::Voxel& v = grid.at(x, y);
      const float x1 = float(grid.x0 * CELL + x * VOXEL), y1 = float(grid.y0 * CELL + y * VOXEL), x2 = x1 + VOXEL, y2 = y1 + VOXEL;
      const bool shaded = !grid.lit(x, y);
      shape.quad({corner(x1, y1, v.h, x1, v.k * y1 + v.c, 1, shaded), corner(x2, y1, v.h, x2, v.k * y1 + v.c, 1, shaded),
                  corner(x2, y2, v.h, x2, v.k * y2 + v.c, 1, shaded), corner(x1, y2, v.h, x1, v.k * y2 + v.c, 1, shaded)});
      auto lower = [&](int nx, int ny) { return grid.inside(nx, ny) && grid.at(nx, ny).h < v.h; };
      if (lower(x, y + 1)) wall(v, x1, y2, x2, y2, grid.at(x, y + 1).h, SOUTH, 0, -.5f);
      if (lower(x + 1, y)) wall(v, x2, y2, x2, y1, grid.at(x + 1, y).h, EAST, -.5f, 0);
      if (lower(x - 1, y)) wall(v, x1, y2, x1, y1, grid.at(x - 1, y).h, WEST, .5f, 0);
    }
  return shape;
}

struct DioramaTest : OwnerTest {
  static constexpr int SLOT_W = 160, SLOT_H = 96, FOOT_X = 48, FOOT_Y = 80, SLOTS = 12;
  struct Stood {
    float x, y;
    int sx, sy;
    bool effect;
  };
  Ref<host::Canvas> ground, atlas, final;
  Ref<host::DepthBuffer> depth;
  Ref<host::Shader> scene;
  Ref<host::Mesh> terrain;
  Cell corner_;
  std::vector<Stood> stood;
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
                          stood.push_back({x + float(corner_.x), y + float(corner_.y) - 4, sx, sy, actor.kind == FieldActor::Kind::Effect});
                          return std::pair(float(sx + FOOT_X), float(sy + FOOT_Y));
                        }});
    return true;
  }

  void build() {
    const host::ImageData art = ground->read();
    auto colour = [&](int x, int y) { return art.at(x - corner_.x, y - corner_.y); };
    Grid grid{corner_.x / CELL, corner_.y / CELL, ground->width() / CELL - 1, ground->height() / CELL - 1};
    const LayoutNative& cells = *game->map.def->midLayout.get();
    auto solid = [&](int x, int y) { return cells.collAt(x, y) == 0x07 || cells.collAt(x, y) == 0xFF; };
    for (int x = grid.x0; x < grid.x0 + grid.cols; ++x)
      for (int y = grid.y0 - 1; y < grid.y0 + grid.rows; ++y) {
        int bottom = y;
        while (solid(x, bottom) && bottom - y < 60) ++bottom;
        const int deep = bottom - y;
        if (deep == 0) continue;
        grid.stamp(x, y, bottom - 1, deep > 2 ? 32 : deep == 2 ? 16 : 8);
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
            Grid::Voxel& voxel = grid.at(vx, vy);
            voxel = {lawn ? 0 : voxel.h, 0, 1, 0};
          }
        y = bottom;
      }
    const Shape shape = meshOf(grid);
    terrain = g().newMesh(shape.corners.size());
    ASSERT_TRUE(terrain);
    terrain->setVertices(0, shape.corners);
    terrain->setIndices(shape.triangles);
  }

  Shape cards() const {
    Shape shape;
    for (const Stood& who : stood)
      for (int layer = 9; layer >= 0; --layer) {
        const float light = layer ? .32f : 1, y = who.y - float(layer) / 3;
        auto at = [&](int x, int top) {
          host::MeshVertex v = corner(who.x, y, 0, float(who.sx + x), float(who.sy + top), light);
          v.r = v.g = v.b = uint8_t(light * 255), v.extraX = float(x - FOOT_X), v.extraY = float(FOOT_Y - top);
          return v;
        };
        shape.quad({at(0, 0), at(SLOT_W, 0), at(SLOT_W, SLOT_H), at(0, SLOT_H)});
      }
    return shape;
  }

  void render() {
    if (!ground || stood.empty()) return;
    const host::SavedAll saved(g());
    const int w = int(camera.width), h = int(camera.height);
    if (!final) final = g().newCanvas({.width = w, .height = h}), depth = g().newDepthBuffer(w, h), scene = *g().newShader(SCENE);
    if (!terrain) build();
    g().origin();
    g().setScissor({});
    g().setTarget(final, depth);
    g().clear({.52f, .76f, .96f, 1});
    g().setShader(scene);
    scene->send("uView", camera.view());
    scene->send("uProj", camera.projection(true));
    scene->send("uBillN", {0, 1});
    scene->send("uKRef", {float(camera.dist)});
    auto texture = [&](const Ref<host::Canvas>& canvas, Cell origin, float cutout) {
      scene->send("uOrigin", {float(origin.x), float(origin.y)});
      scene->send("uSize", {float(canvas->width()), float(canvas->height())});
      scene->send("uCutout", {cutout});
    };
    texture(ground, corner_, -1);
    g().draw(terrain, ground, {host::DepthTest::Show::NearOrEqual, true});
    texture(atlas, {}, .5f);
    const Shape people = cards();
    auto mesh = g().newMesh(people.corners.size(), true);
    mesh->setVertices(0, people.corners);
    mesh->setIndices(people.triangles);
    g().setColor({.55f, .65f, .9f, .6f});
    g().draw(mesh, atlas, {host::DepthTest::Show::Behind});
    g().setColor({});
    g().draw(mesh, atlas, {host::DepthTest::Show::NearOrEqual, true});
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
    auto near = [](int a, int b) { return std::abs(a - int(std::lround(b * .8))) <= 2; };
    same += near(drawn.r, art.r) && near(drawn.g, art.g) && near(drawn.b, art.b);
    ++all;
  }
  EXPECT_GE(same, all - 2);
}

}  // namespace
}  // namespace gen3
