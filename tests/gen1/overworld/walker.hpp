// `Walker`: plays the overworld of generation 1 by its buttons, as a person would: it finds the way, reads every text, answers yes, and
// fights with the first move. It needs a game, and a function that runs one step of the clock.
#pragma once

#include <functional>
#include <set>
#include <stdexcept>

#include "gen1/battle/battle_state.hpp"
#include "gen1/scripts/overworld.hpp"
#include "render/text_box.hpp"

namespace gen1 {

class Walker {
 public:
  Walker(Game& game, std::function<void()> step) : game(game), step_(std::move(step)) {}

  Overworld& world() const { return static_cast<Overworld&>(*game.overworld); }
  bool free() const {  // the player can walk
    const Overworld& ow = world();
    return game.stack->top() == game.overworld && !ow.transitioning && !ow.runner->isRunning() && ow.scriptMoves.empty() &&
           ow.pendingScripts.empty() && !ow.emote && ow.engaging.isNone() && !ow.player->moving;
  }

  void press(std::string_view button) {
    hold(button, 1);
    step();
  }
  void hold(std::string_view button, int count) {
    game.input->sourcePress(button, "walker");
    for (int i = 0; i < count; ++i) step();
    game.input->sourceRelease(button, "walker");
  }
  void step() {
    ++steps;
    step_();
  }
  int steps = 0, battles = 0;
  std::vector<std::string> heard;  // every page of every box

  // Runs until the player can walk again.
  void settle() {
    bool fighting = false;
    for (int i = 0; i < 200000; ++i) {
      if (free()) {
        step();  // something may begin in this very step
        if (free()) return;
      }
      bool battle = game.stack->top() && game.stack->top()->isBattle;
      battles += battle && !fighting;
      fighting = battle || (fighting && game.stack->top() != game.overworld);
      auto* box = dynamic_cast<render::TextBox*>(game.stack->top().get());
      if (box && box->waiting) note(*box);
      // One press every few steps: boxes with choices have to appear first.
      if (i % 8 == 0 && game.stack->top() != game.overworld)
        press(choice());
      else
        step();
    }
    throw std::runtime_error("nothing happens any more on " + where());
  }

  // Whether the player could walk there now.
  bool finds(int x, int y) {
    settle();
    return at(x, y) || !firstStep({x, y}).empty();
  }

  // Walks to a cell of this map. False: something came between, and the player is elsewhere now.
  bool to(int x, int y) {
    const std::string map = world().map->id;
    for (int tries = 0; tries < 2000; ++tries) {
      settle();
      if (world().map->id != map) return false;
      if (at(x, y)) return true;
      std::string_view way = firstStep({x, y});
      if (way.empty())
        step();  // a person in the way will move on
      else
        cell(way);
    }
    throw std::runtime_error("no way to " + std::to_string(x) + "," + std::to_string(y) + " from " + where());
  }

  // Walks through the door or over the edge that leads to that map.
  void into(std::string_view map) {
    Overworld& ow = world();
    for (int tries = 0; tries < 50 && ow.map->id != map; ++tries) {
      settle();
      std::string_view outside = game.save->get("lastOutdoor")["id"].text();
      Value warps = ow.map->def->get("warps");
      bool gone = false;
      for (int i = 1; !gone && warps[i].isTable(); ++i) {
        std::string_view there = warps[i]["destMap"] == "LAST_MAP" ? outside : warps[i]["destMap"].text();
        if (there != map) continue;
        to(warps[i]["x"].whole(), warps[i]["y"].whole());
        for (std::string_view way : {"down", "up", "left", "right"})  // a mat at an edge
          if (settle(), ow.map->id != map && at(warps[i]["x"].whole(), warps[i]["y"].whole()) && edge(way)) hold(way, 8);
        settle();
        gone = true;
      }
      for (const core::MapGrid::Neighbour& next : ow.map->grid->neighbours())
        if (!gone && next.map == map) {
          cross(next);
          gone = true;
        }
      if (!gone) throw std::runtime_error("no way to " + std::string(map) + " from " + where());
    }
    settle();
  }

  void face(std::string_view way) {
    settle();
    if (world().player->facing != way) press(way);
    for (int i = 0; i < 4; ++i) step();
  }
  void talkTo(std::string_view object) {  // walks up to it first
    for (int tries = 0; tries < 20; ++tries) {
      settle();
      Ref<Actor> there = world().npcByName(object);
      if (!there) throw std::runtime_error("nobody called " + std::string(object) + " on " + world().map->id);
      for (std::string_view way : {"up", "left", "right", "down"}) {
        core::Cell from = core::Cell{there->cellX, there->cellY} + core::towards(core::opposite(way));
        if (!open(from) || (!at(from.x, from.y) && firstStep(from).empty())) continue;
        if (!to(from.x, from.y)) return;
        face(way);
        if (there->cellX != from.x + core::towards(way).x || there->cellY != from.y + core::towards(way).y) break;  // has moved on
        press("a");
        return settle();
      }
    }
    throw std::runtime_error("cannot reach " + std::string(object));
  }

  std::string where() const {
    const Overworld& ow = world();
    std::string top = game.stack->top() ? game.stack->top()->screenId + game.stack->top()->name : "nothing";
    return ow.map->id + " " + std::to_string(ow.player->cellX) + "," + std::to_string(ow.player->cellY) + " (" + top + ")";
  }

  Game& game;

 private:
  static constexpr std::string_view WAYS[] = {"up", "down", "left", "right"};

  bool at(int x, int y) const { return world().player->cellX == x && world().player->cellY == y; }
  bool edge(std::string_view way) const {
    core::Cell next = core::Cell{world().player->cellX, world().player->cellY} + core::towards(way);
    return !world().map->inBounds(next.x, next.y);
  }
  bool open(core::Cell cell) const { return world().map->isWalkableCell(cell.x, cell.y) && !world().npcAtCell(cell.x, cell.y); }

  void cell(std::string_view way) {
    const auto [x, y] = std::pair(world().player->cellX, world().player->cellY);
    game.input->sourcePress(way, "walker");
    for (int i = 0; i < 24 && at(x, y) && game.stack->top() == game.overworld; ++i) step();
    game.input->sourceRelease(way, "walker");
  }

  void cross(const core::MapGrid::Neighbour& next) {
    Overworld& ow = world();
    const std::string map = ow.map->id;
    const core::MapGrid::Neighbour beyond = next;
    std::unique_ptr<core::MapGrid> land = core::MapGrid::load(game.dataset["maps"], game.dataset["tilesets"], beyond.map);
    for (int y = 0; y < ow.map->grid->heightCells(); ++y)
      for (int x = 0; x < ow.map->widthCells; ++x)
        for (std::string_view way : WAYS) {
          core::Cell over = core::Cell{x, y} + core::towards(way);
          const core::Cell there{over.x - beyond.at.x, over.y - beyond.at.y};
          const bool inside = there.x >= 0 && there.y >= 0 && there.x < beyond.width && there.y < beyond.height;
          if (!inside || !open({x, y}) || !land->isWalkable(there.x, there.y)) continue;
          if (!at(x, y) && firstStep({x, y}).empty()) continue;
          if (to(x, y)) cell(way);
          return settle();
        }
    throw std::runtime_error("no way over the edge to " + beyond.map + " from " + where());
  }

  // The first direction of the shortest way; empty: there is none now. It passes doors only on purpose.
  std::string_view firstStep(core::Cell to) const {
    const Overworld& ow = world();
    const core::MapGrid& grid = *ow.map->grid;
    std::vector<std::string_view> first(size_t(ow.map->widthCells * grid.heightCells()));
    std::vector<core::Cell> reached{{ow.player->cellX, ow.player->cellY}};
    auto place = [&](core::Cell c) { return size_t(c.y * ow.map->widthCells + c.x); };
    std::set<size_t> seen{place(reached[0])};
    for (size_t i = 0; i < reached.size(); ++i)
      for (std::string_view way : WAYS) {
        core::Cell next = reached[i] + core::towards(way);
        int code = grid.codeAt(next.x, next.y);
        if (core::CollPermissions::isLedge(code) && core::CollPermissions::points(code, way)) next = next + core::towards(way);
        if (!open(next) || seen.contains(place(next)) || (next != to && grid.warpAt(next.x, next.y))) continue;
        seen.insert(place(next));
        first[place(next)] = i == 0 ? way : first[place(reached[i])];
        if (next == to) return first[place(next)];
        reached.push_back(next);
      }
    return {};
  }

  // A press that leads on: in battles it chooses the first row of the first menu.
  std::string_view choice() const {
    const core::ScreenState* top = game.stack->top().get();
    if (top && top->screenId == "PartyMenu" && steps % 3) return "down";  // past fainted creatures
    auto* battle = dynamic_cast<const BattleState*>(top);
    if (battle && battle->phase == BattlePhase::MoveSelect && battle->player->move(battle->moveIndex)->pp <= 0) return "down";
    if (!battle || battle->phase != BattlePhase::Menu || battle->menuIndex == 1) return "a";
    return battle->menuIndex > 2 ? "up" : "left";
  }

  void note(const render::TextBox& box) {
    std::string page;
    for (const std::string& line : box.visibleText()) page += (page.empty() ? "" : " ") + line;
    if (heard.empty() || heard.back() != page) heard.push_back(page);
  }

  std::function<void()> step_;
};

}  // namespace gen1
