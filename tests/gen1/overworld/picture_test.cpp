/*
 * Draws the overworld through the real renderer and compares the captured frames, pixel by pixel,
 * with pictures worked out separately from the dataset. One object joins a drawing stage to a
 * practice world on the same bench; tests move the player, take a frame and count the pixels that
 * disagree. The ground calculation shares the colouring of tiles with the renderer, but chooses
 * map, block and tile by its own arithmetic. People are left out of that count, and a separate
 * test checks the player's picture and the grass in front of it.
 */
#include <gtest/gtest.h>

#include "gen1/overworld/practice_world.hpp"
#include "render/atlas_prefetch.hpp"
#include "render/renderer_fixture.hpp"

namespace gen1 {
namespace {

// The order of members matters: the practice world borrows the stage's bench, and the game
// reference comes from the practice world. Destruction runs the other way, so the stage outlives
// the practice world.
struct Painted {
  render::Stage stage{160, 144};
  PracticeWorld practice{stage.bench};
  Game& game = *practice.game;

  Painted() { game.renderer = &*stage.renderer; }
  // A destructor's body runs before its members are destroyed, so the theme is cleared while game
  // and stage still exist.
  ~Painted() { game.set("theme", {}); }
  OverworldController& world() { return static_cast<OverworldController&>(*game.overworld); }

  // Draws the current state without advancing the game, so two calls in a row show the same
  // moment. The picture is captured after the viewport has finished and before it is presented.
  host::ImageData frame() {
    stage.viewport->begin(1);
    stage.renderer->beginFrame(true);
    game.stack->draw();
    stage.renderer->endFrame({}, world().sgbWorldZones());
    stage.viewport->finish({});
    host::ImageData shown = stage.g().capture();
    stage.g().present();
    return shown;
  }

  // Computes the ground a second time: which tile of which map lies under a pixel, straight from the dataset.
  host::Pixel ground(int x, int y) {
    Value maps = game.data->get("maps"), map = maps[world().map->id];
    auto inside = [&](const Value& one, int px, int py) {
      return px >= 0 && py >= 0 && px < one["width"].whole() * 32 && py < one["height"].whole() * 32;
    };
    // The border block stays the answer when the pixel lies neither in this map nor in a joined
    // one.
    int block = map["borderBlock"].whole();
    // Blocks are 32 pixels wide and listed row by row from index 1. In a map 10 blocks wide, pixel
    // (70, 40) gives 1 * 10 + 2 + 1 = 13. Call it only after the bounds check: division rounds
    // towards zero, so a small negative coordinate would pass for the first row or column.
    auto blockOf = [&](const Value& one, int px, int py) { return one["blocks"][py / 32 * one["width"].whole() + px / 32 + 1].whole(); };
    std::string tileset(map["tileset"].text());
    if (inside(map, x, y)) {
      block = blockOf(map, x, y);
    } else {
      for (const char* side : {"north", "south"}) {  // the practice edition's roads join only to the north and south
        Value link = map["connections"][side], next = maps[link["map"].text()];
        // Turns the pixel into the neighbour's own coordinates; offsets count cells of 16 pixels.
        // Going north, y = -1 with a neighbour 18 blocks high becomes 575, its bottom row. Going
        // south, the first row below this map becomes 0.
        int px = x - link["offset"].whole() * 16, py = side[0] == 'n' ? y + next["height"].whole() * 32 : y - map["height"].whole() * 32;
        if (!next.isTable() || !inside(next, px, py)) continue;
        block = blockOf(next, px, py);
        tileset = next["tileset"].text();
      }
    }
    // Coloured sheets are kept by tileset name, because one comparison can ask for 23040 pixels. A
    // change of colours during a test would not reach a sheet already kept.
    if (!sheets.contains(tileset))
      sheets[tileset] = render::colorTiles(*render::Theme::of(game).assets.imageData(game.data->get("tilesets")[tileset]["image"].text()),
                                           stage.renderer->palettes.tileColors(*game.data, tileset));
    // The remainder of a negative number is negative in C++, so 32 is added before the second
    // remainder: x = -5 gives -5, then 27.
    int inX = (x % 32 + 32) % 32, inY = (y % 32 + 32) % 32;
    // A block is 4 by 4 tiles of 8 pixels, and both lists start at 1. For inX = 27 and inY = 10
    // the index is 1 * 4 + 3 + 1 = 8. The sheet has 16 tiles to a row, so tile 35 begins at pixel
    // (24, 16).
    int tile = game.data->get("tilesets")[tileset]["blocks"][block + 1][inY / 8 * 4 + inX / 8 + 1].whole();
    return sheets[tileset].at(tile % 16 * 8 + inX % 8, tile / 16 * 8 + inY % 8);
  }
  std::map<std::string, host::ImageData> sheets;

  // Counts the pixels that differ from the calculation, except for people.
  int wrong(const host::ImageData& shown) {
    int count = 0;
    const Actor& player = *world().player;
    const int camX = int(player.px) - 64, camY = int(player.py) - 64;
    std::vector<std::pair<double, double>> people{{player.px, player.py}};
    for (const auto& npc : world().npcs) people.emplace_back(npc->px, npc->py);
    // People on the neighbouring maps are visible too. Their positions are relative to their own
    // map, whose place is given in cells, hence the factor 16.
    for (const auto& next : world().beyond())
      for (const auto& npc : next.npcs) people.emplace_back(npc->px + next.at.x * 16, npc->py + next.at.y * 16);
    for (int y = 0; y < 144; ++y)
      for (int x = 0; x < 160; ++x) {
        // A figure is 16 by 16 pixels and drawn 4 pixels above its cell. For whole positions this
        // leaves out dx 0 to 16 and dy -4 to 12, one pixel more than the figure to the right and
        // below.
        bool person = std::any_of(people.begin(), people.end(), [&](auto& at) {
          double dx = x + camX - at.first, dy = y + camY - at.second;
          return dx > -1 && dx < 17 && dy > -5 && dy < 13;
        });
        count += !person && !(shown.at(x, y) == ground(x + camX, y + camY));
      }
    return count;
  }
};

TEST(Picture, TheWalkedMapIsTheOneOfTheDataset) {
  Painted p;
  p.practice.enter("HOME_TOWN", 11, 3);
  p.game.save->child("flags").set("EVENT_GOT_STARTER", true);
  Walker& walker = p.practice.walker;
  EXPECT_EQ(p.wrong(p.frame()), 0);
  p.game.input->sourcePress("up", "test");
  // The button stays down throughout, so the frames fall after 9, 29, 54, 65 and 95 steps of one
  // continuous walk.
  for (int steps : {9, 20, 25, 11, 30}) {  // over the seam, with stops between cells
    for (int i = 0; i < steps; ++i) walker.step();
    EXPECT_EQ(p.wrong(p.frame()), 0) << walker.where();
  }
  EXPECT_EQ(p.world().map->id, "ROUTE_1");
  p.game.input->sourceRelease("up", "test");

  // A changed block shows in the next frame, and the picture is the same without canvases.
  walker.settle();
  const Actor& player = *p.world().player;
  // A block covers two cells each way, so this is the block to the right of the player's: cell 7
  // lies in block 3, and block 4 is changed.
  p.world().replaceBlock(player.cellX / 2 + 1, player.cellY / 2, p.world().map->grid->borderBlock);
  host::ImageData kept = p.frame();
  EXPECT_EQ(p.wrong(kept), 0);
  // This comparison includes people, so the game must not step between the two frames.
  p.stage.renderer->canvases = false;
  EXPECT_EQ(p.frame().pixels(), kept.pixels());
}

TEST(Picture, ThePlayerStandsInTheMiddleAndInTheGrass) {
  Painted p;
  p.practice.enter("ROUTE_1", 12, 10);
  auto sheet = render::recolored(*render::Theme::of(p.game).assets.imageData(p.game.data->get("sprites")["PLAYER"]["image"].text()),
                                 p.stage.renderer->palettes.spriteObp(*p.game.data, "PLAYER")->colors);
  // Counts opaque pixels of the sprite that are not on the screen, in the given rows only. The
  // figure's corner is at (64, 60). Entering a map makes the player face down, and the first 16
  // rows of the sheet are compared with that.
  auto differing = [&](const host::ImageData& shown, int from, int to) {
    int count = 0;
    for (int y = from; y < to; ++y)
      for (int x = 0; x < 16; ++x) count += sheet.at(x, y).a == 255 && !(shown.at(64 + x, 60 + y) == sheet.at(x, y));
    return count;
  };
  EXPECT_EQ(differing(p.frame(), 0, 16), 0);
  p.practice.enter("ROUTE_1", 17, 12);
  EXPECT_EQ(differing(p.frame(), 0, 8), 0);
  EXPECT_GT(differing(p.frame(), 8, 16), 10) << "blades before the legs";
}

}  // namespace
}  // namespace gen1
