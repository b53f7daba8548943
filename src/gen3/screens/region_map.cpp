// The map of the region: where one is, where one can fly, where somebody lives. And the player's card.
#include "base/format.hpp"
#include "gen3/field/encounters.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/travel.hpp"
#include "gen3/screens/dez_draw.hpp"
#include "gen3/screens/make.hpp"

namespace gen3 {
namespace {

constexpr int COLUMNS = 30, ROWS = 17;

// Whether any table of a map, however deep, names the species.
bool lives(const Value& table, int species) {
  const Table* rows = table.table();
  if (!rows) return false;
  if (rows->get("species") == species) return true;
  for (const auto& [key, row] : *rows)
    if (row.isTable() && lives(row, species)) return true;
  return false;
}

struct RegionMap final : Screen {
  RegionMap(Game& game, const Value& options)
      : Screen(game, "region_map", options, Kind::Page), flies_(options["mode"] == "fly"), map_(ui.pictures.manifest("region_map")) {
    here_ = game.catalog.mapSection(game.session->map).value_or(0);
    regions_ = std::max(1, int(map_.get("grid").isTable() ? map_.get("grid").table()->length() : 1));
    for (region_ = 1; region_ <= regions_; ++region_)
      if (find(here_)) break;
    if (region_ > regions_) region_ = 1;
    if (const Value species = options["species"]; species.isNumber()) search(species.whole());
  }

  int sectionAt(int x, int y) const { return map_.get("grid")[region_][y + 1][x + 1].whole(); }

  bool find(int section) {
    for (int y = 0; section && y < ROWS; ++y)
      for (int x = 0; x < COLUMNS; ++x)
        if (sectionAt(x, y) == section) {
          x_ = x, y_ = y;
          return true;
        }
    return false;
  }

  void search(int species) {
    Field* field = Field::of(game);
    if (!field) return;
    for (const auto& [id, row] : game.catalog.maps())
      if (const auto section = game.catalog.mapSection(id.text()); section && lives(field->encounters->tableFor(id.text()), species))
        homes_.insert(*section);
  }

  // The cell's number within its section, row by row, from 0.
  int position() const {
    const int section = sectionAt(x_, y_);
    int number = 0;
    for (int y = 0; y < ROWS; ++y)
      for (int x = 0; x < COLUMNS; ++x) {
        if (x == x_ && y == y_) return number;
        number += sectionAt(x, y) == section;
      }
    return number;
  }

  bool reachable(int section) const {
    Field* field = Field::of(game);
    if (!section || !field || !field->travel->flyDestinationsMounted() || !field->travel->flyDestination(section)) return false;
    const Value flag = map_.get("visited")[section];
    const auto id = flag.isText() ? game.constantSet().flag(flag.text()) : std::nullopt;
    return !flag.isText() || (id && game.flags.getFlag(game.session->store, int(*id)));
  }

  void step() override {
    if (moving_) {
      --moving_;
      return;
    }
    for (const Direction& way : DIRECTIONS)
      if (game.input->isDown(way.name)) {
        const int x = std::clamp(x_ + way.delta.x, 0, COLUMNS - 1), y = std::clamp(y_ + way.delta.y, 0, ROWS - 1);
        if (x == x_ && y == y_) break;
        x_ = x, y_ = y, moving_ = 3;
        break;
      }
    if (pressed("select") && regions_ > 1) region_ = region_ % regions_ + 1, ui.play("SE_SELECT");
    if (pressed("b") || (!flies_ && pressed("a"))) return ui.play("SE_SELECT"), finish("onClose");
    if (!pressed("a")) return;
    const int section = sectionAt(x_, y_);
    if (!reachable(section)) return ui.play("SE_WALL_HIT");
    ui.play("SE_SELECT");
    picked_ = {section, position()};
    finish("picked");
    if (const Value pick = options["onPick"]; pick.isFunction()) {
      const Value arguments[] = {picked_.first, picked_.second};
      game.tasks.spawn([pick, section = arguments[0], place = arguments[1], &game = this->game] {
        if (!game.stack->states.empty() && game.stack->top()->screenId == "region_map") return false;  // once it has gone
        pick.function()->call(std::array{section, place});
        return true;
      });
    }
  }

  void paint() override {
    host::Graphics& g = *ui.graphics;
    g.setColor({.35f, .55f, .78f, 1});
    g.rectangle(true, {0, 0, 240, 160});
    g.setColor({});
    ui.pictures.draw("region_map", "regions", 0, 0, region_ - 1);
    const bool blink = game.logicStep / 16 % 2;
    for (int y = 0; y < ROWS; ++y)
      for (int x = 0; x < COLUMNS; ++x) {
        const int section = sectionAt(x, y);
        if (!section) continue;
        const bool lit = flies_ ? reachable(section) : homes_.contains(section) && blink;
        if (!lit) continue;
        g.setColor(flies_ ? host::Color{1, .85f, .3f, .55f} : host::Color{.95f, .3f, .3f, .7f});
        g.rectangle(true, {float(x * 8), float(y * 8), 8, 8});
      }
    g.setColor({});
    mark(blink);
    g.setColor({1, 1, 1, 1});
    g.rectangle(false, {float(x_ * 8) - 2, float(y_ * 8) - 2, 12, 12});
    g.setColor({});
    box({0, 17, 30, 3});
    const int section = sectionAt(x_, y_);
    ui.window.printPx(section ? std::string_view(names(section)) : std::string_view(), 10, 139, {});
  }

  void mark(bool blink) {
    if (!blink) return;
    for (int y = 0; y < ROWS; ++y)
      for (int x = 0; x < COLUMNS; ++x)
        if (here_ && sectionAt(x, y) == here_) {
          ui.graphics->setColor({.9f, .25f, .3f, 1});
          ui.graphics->ellipse(true, float(x * 8) + 4, float(y * 8) + 4, 4, 4);
          ui.graphics->setColor({});
          return;
        }
  }

  const std::string& names(int section) {
    auto name = names_.find(section);
    if (name == names_.end()) name = names_.emplace(section, sectionName(game, section)).first;
    return name->second;
  }

 private:
  const bool flies_;
  const Table& map_;
  int here_ = 0, regions_ = 1, region_ = 1, x_ = 0, y_ = 0, moving_ = 0;
  std::pair<int, int> picked_;
  std::set<int> homes_;
  std::map<int, std::string> names_;
};

// Where one lands, as the second family asks: the section's own destination.
Results flyWarpDestination(core::Game& g, Args a) {
  Field* field = Field::of(static_cast<Game&>(g));
  const auto* dest = field && field->travel->flyDestinationsMounted() ? field->travel->flyDestination(argument(a, 1)) : nullptr;
  if (!dest) return {};
  return Results(table(
      {{"map", dest->map}, {"x", dest->x}, {"y", dest->y}, {"healLocation", dest->healLocation ? Value(*dest->healLocation) : Value()}}));
}

struct TrainerCard final : Screen {
  TrainerCard(Game& game, const Value& options)
      : Screen(game, "trainer_card", options, Kind::Page),
        record_(options["peer"].isTable() ? options["peer"] : Value(game.session)),
        summary_(PlayerSummary::of(game, record_)),
        badges_(game.flags.forVersion(game.version()).BADGES) {}

  void step() override {
    const std::string_view way = direction.step(*game.input);
    if (way == "left" || way == "right") badge_ = (badge_ + (way == "left" ? 7 : 1)) % 8, ui.play("SE_SELECT");
    if (pressed("a") || pressed("b")) ui.play("SE_SELECT"), finish("onClose");
  }

  void paint() override {
    const DezDraw draw{game, ui};
    backdrop(4);
    box({1, 1, 28, 18});
    ui.window.printPx(record_["name"].text(), 20, 18, {});
    draw.smallRight(game.strings("ID %s", *format("%05d", record_["trainerId"].whole() & 0xFFFF)), 216, 20);
    const std::pair<std::string_view, std::string> rows[] = {{core::Strings::source("MONEY"), std::to_string(record_["money"].whole())},
                                                             {core::Strings::source("KIVDEX"), std::to_string(summary_.dexCount)},
                                                             {core::Strings::source("TIME"), summary_.time}};
    float y = 44;
    for (const auto& [label, value] : rows) {
      draw.small(game.strings.lookup(label), 20, y);
      draw.smallRight(value, 140, y);
      y += 16;
    }
    ui.pictures.draw("common", "players", 152, 34, summary_.gender);
    for (int i = 0; i < 8; ++i) {
      const float x = 22 + 25 * float(i);
      const bool won = i < int(badges_.size()) && game.flags.getFlag(record_, badges_[size_t(i)].flag);
      if (i == badge_) {
        ui.graphics->setColor({1, .9f, .6f, 1});
        ui.graphics->rectangle(true, {x - 2, 108, 20, 20});
      }
      ui.graphics->setColor(won ? host::Color{} : host::Color{.2f, .22f, .3f, .35f});
      if (!ui.pictures.draw("common", "badges", x, 110, i)) ui.graphics->ellipse(true, x + 8, 118, 7, 7);
      ui.graphics->setColor({});
    }
    if (badge_ < int(badges_.size()) && game.flags.getFlag(record_, badges_[size_t(badge_)].flag))
      draw.small(game.strings.lookup(badges_[size_t(badge_)].name), 20, 134);
  }

 private:
  const Value record_;
  const PlayerSummary summary_;
  const std::vector<Badge> badges_;
  int badge_ = 0;
};

}  // namespace

void addRegionMap(Game& game) {
  add<RegionMap>(game, "region_map", {{"flyWarpDestination", flyWarpDestination}});
  add<TrainerCard>(game, "trainer_card");
}

}  // namespace gen3
