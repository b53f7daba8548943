// A little world to walk through by buttons: a house, the yard before it, and a road behind the fence. It counts the steps of the clock.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "gen1/bench.hpp"
#include "gen1/creatures/kivvet.hpp"
#include "gen1/overworld/overworld_controller.hpp"
#include "gen1/scripts/commands.hpp"
#include "render/text_box.hpp"

namespace gen1 {

// Letters of a plan, one for each cell.
struct Land {
  char letter;
  int code;
};
inline constexpr Land LANDS[] = {{'.', 0x00}, {'#', 0x07}, {'"', 0x18}, {'~', 0x29}, {'t', 0x12}, {'v', 0xA3},
                                 {'D', 0x71}, {'m', 0x70}, {'c', 0x90}, {'>', 0x40}, {'^', 0x42}, {'w', 0x30}};

// Makes a block for every four cells that stand together.
struct Atlas {
  std::vector<std::string> blocks;
  int of(const std::string& cells) {
    auto known = std::find(blocks.begin(), blocks.end(), cells);
    if (known == blocks.end()) known = blocks.insert(known, cells);
    return int(known - blocks.begin());
  }
  base::Ref<base::Table> tileset() const {
    auto codes = base::list(), tiles = base::list();
    for (size_t block = 0; block < blocks.size(); ++block) {
      auto four = base::list(), sixteen = base::list();
      for (char letter : blocks[block])
        for (const Land& land : LANDS)
          if (land.letter == letter) four->append(land.code);
      for (int tile = 0; tile < 16; ++tile) {  // a tile for each kind of cell
        char letter = blocks[block][size_t(tile / 8 * 2 + tile % 4 / 2)];
        for (size_t i = 0; i < std::size(LANDS); ++i)
          if (LANDS[i].letter == letter) sixteen->append(int(i));
      }
      codes->append(four);
      tiles->append(sixteen);
    }
    return base::table({{"image", "tiles.png"}, {"tilesPerRow", 16}, {"collision", codes}, {"blocks", tiles}});
  }
};

struct Stage : tests::Gen1Bench {
  Atlas atlas;
  base::Ref<OverworldController> world;

  explicit Stage(const char* rows = "return {}") : Gen1Bench(rows) {
    atlas.of("####");
    world = base::make<OverworldController>(*game);
    game->overworld = world;
  }
  ~Stage() {
    game->stack->clear();
    game->overworld = nullptr;
  }

  // Adds a map from rows of letters, an even number of each.
  base::Table& map(const std::string& id, const std::string& plan,
                   std::initializer_list<std::pair<std::string_view, base::Value>> more = {}) {
    std::vector<std::string> lines;
    std::istringstream in(plan);
    for (std::string line; in >> line;) lines.push_back(line);
    auto made =
        base::table({{"label", id}, {"tileset", "T"}, {"width", lines[0].size() / 2}, {"height", lines.size() / 2}, {"borderBlock", 0}});
    base::Table& blocks = made->child("blocks");
    for (size_t y = 0; y < lines.size(); y += 2)
      for (size_t x = 0; x < lines[0].size(); x += 2) blocks.append(atlas.of(lines[y].substr(x, 2) + lines[y + 1].substr(x, 2)));
    for (const auto& [key, value] : more) made->set(key, value);
    game->data->child("maps").set(base::Value(id), made);
    game->data->child("tilesets").set("T", atlas.tileset());
    return *game->data->get("maps")[id].table();
  }

  void enter(std::string_view id, int x, int y, std::string_view facing = "down") {
    const base::Value place[] = {id, x, y, facing, base::table({{"via", "boot"}, {"freshBoot", true}})};
    game->stack->push(world, place);
  }

  void steps(int count) {
    for (int i = 0; i < count; ++i) {
      ++game->logicStep;
      input->step();
      game->stack->update(1 / 60.0);
    }
  }
  void press(std::string_view button) {
    input->sourcePress(button, "test");
    steps(1);
    input->sourceRelease(button, "test");
    steps(1);
  }
  void hold(std::string_view button, int count) {
    input->sourcePress(button, "test");
    steps(count);
    input->sourceRelease(button, "test");
  }
  // Walks so many cells, whichever way the player faces at first.
  void walk(std::string_view way, int cells = 1) {
    hold(way, (world->player->facing == way ? 0 : 4) + 16 * cells);
    steps(1);
  }

  // The text of the topmost box; empty: there is none.
  std::string words() const {
    auto* box = dynamic_cast<render::TextBox*>(game->stack->top().get());
    std::string all;
    if (box)
      for (const std::string& line : box->visibleText()) all += (all.empty() ? "" : " ") + line;
    return all;
  }
  // Reads box after box until the player can walk again or has to fight. Returns the texts, page by page.
  std::string read() {
    std::string all, last;
    for (int i = 0; i < 4000 && game->stack->top() != world && game->stack->top()->name != "BattleWipe"; ++i) {
      steps(1);
      std::string now = words();
      if (auto* box = dynamic_cast<render::TextBox*>(game->stack->top().get()); box && box->waiting) {
        if (now != last) all += (all.empty() ? "" : " / ") + now;
        last = now;
        press("a");
      }
    }
    return all;
  }

  std::pair<int, int> cell() const { return {world->player->cellX, world->player->cellY}; }
  std::string where() const {
    return world->map->id + " " + std::to_string(cell().first) + "," + std::to_string(cell().second) + " " + world->player->facing;
  }
};

}  // namespace gen1
