// The region map: where the player is, where he can fly, where a species lives. And the player's card.
#include "base/format.hpp"
#include "gen3/creatures/field_moves.hpp"
#include "gen3/creatures/kivvet.hpp"
#include "gen3/field/encounters.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/travel.hpp"
#include "gen3/screens/add_screens.hpp"
#include "gen3/screens/dez_draw.hpp"
#include "gen3/video/ow_sprites.hpp"

namespace gen3 {
namespace {

// In cells of 8 pixels this is 240 by 136, which leaves the strip from row 17 down for the name
// box.
constexpr int MAP_COLUMNS = 30, MAP_ROWS = 17;

// Whether any table of a map, however deep, names the species.
bool namesSpecies(const Value& table, int species) {
  // Anything but a table ends the descent with false. The search goes depth first and stops at the
  // first hit, and it needs tables that do not contain themselves.
  const Table* rows = table.table();
  if (!rows) return false;
  if (rows->get("species") == species) return true;
  for (const auto& [key, row] : *rows)
    if (row.isTable() && namesSpecies(row, species)) return true;
  return false;
}

// One page with three uses: with mode "fly" it picks a landing place, with a species number it
// marks habitats, and otherwise it is just looked at. The cursor `x_`, `y_` counts from 0, but
// `region_` counts from 1. Section 0 means an empty cell throughout.
struct RegionMap final : Screen {
  RegionMap(Game& game, const Value& options)
      : Screen(game, "region_map", options, Kind::Page), flies_(options["mode"] == "fly"), map_(ui.pictures.manifest("region_map")) {
    here_ = game.catalog.mapSection(game.session->map).value_or(0);
    // At least 1 even without a grid, because `step` takes a remainder by this number.
    regions_ = std::max(1, int(map_.get("grid").isTable() ? map_.get("grid").table()->length() : 1));
    // The loop runs on the member itself, since `find` reads the grid through `region_`. On a hit,
    // `region_` stays there and the cursor is already on the player's section. Without one it ends
    // at `regions_` + 1 and is set back to 1, with the cursor still at 0, 0.
    for (region_ = 1; region_ <= regions_; ++region_)
      if (find(here_)) break;
    if (region_ > regions_) region_ = 1;
    if (const Value species = options["species"]; species.isNumber()) findHabitats(species.whole());
  }

  // The grid's tables count from 1, so cell 0, 0 of region 2 is read from grid[2][1][1].
  int sectionAt(int x, int y) const { return map_.get("grid")[region_][y + 1][x + 1].whole(); }

  // Sets the cursor to the first matching cell, row by row. Section 0 is turned down in the loop
  // condition, as it would otherwise match the first empty cell.
  bool find(int section) {
    for (int y = 0; section && y < MAP_ROWS; ++y)
      for (int x = 0; x < MAP_COLUMNS; ++x)
        if (sectionAt(x, y) == section) {
          x_ = x;
          y_ = y;
          return true;
        }
    return false;
  }

  // Several maps can belong to one section; the set keeps it once. Without a field there are no
  // encounter tables to search, and the set stays empty.
  void findHabitats(int species) {
    Field* field = Field::of(game);
    if (!field) return;
    for (const auto& [id, row] : game.catalog.maps())
      if (const auto section = game.catalog.mapSection(id.text()); section && namesSpecies(field->encounters->tableFor(id.text()), species))
        habitats_.insert(*section);
  }

  // The cell's number within its section, row by row, from 0.
  int position() const {
    // The cursor's own cell returns before it is counted. If a section covers (3,2), (4,2) and
    // (3,3), the cursor on (3,3) gets 2.
    const int section = sectionAt(x_, y_);
    int number = 0;
    for (int y = 0; y < MAP_ROWS; ++y)
      for (int x = 0; x < MAP_COLUMNS; ++x) {
        if (x == x_ && y == y_) return number;
        number += sectionAt(x, y) == section;
      }
    return number;
  }

  bool reachable(int section) const {
    Field* field = Field::of(game);
    if (!section || !field || !field->travel->flyDestinationsMounted() || !field->travel->flyDestination(section)) return false;
    // A section with no flag name needs no earlier visit. One whose flag name is unknown to the
    // constants stays closed, since `id` is then empty.
    const Value flag = map_.get("visited")[section];
    const auto id = flag.isText() ? game.constantSet().flag(flag.text()) : std::nullopt;
    return !flag.isText() || (id && game.flags.getFlag(game.session->store, int(*id)));
  }

  void step() override {
    // The pause after a move also holds back the buttons. A move sets 3, the next three steps
    // count it down, and the fourth can move again, so a held direction goes one cell every four
    // steps.
    if (moving_) {
      --moving_;
      return;
    }
    // The first held direction in the order of DIRECTIONS wins. At the edge the clamp leaves the
    // cell unchanged, and the loop ends without a pause and without trying another direction.
    for (const Direction& way : DIRECTIONS)
      if (game.input->isDown(way.name)) {
        const int x = std::clamp(x_ + way.delta.x, 0, MAP_COLUMNS - 1), y = std::clamp(y_ + way.delta.y, 0, MAP_ROWS - 1);
        if (x == x_ && y == y_) break;
        x_ = x;
        y_ = y;
        moving_ = 3;
        break;
      }
    if (pressed("select") && regions_ > 1) {
      // Counts round from 1: with two regions, 1 becomes 2 and 2 becomes 1. The cursor keeps its
      // cell.
      region_ = region_ % regions_ + 1;
      ui.play("SE_CARD");
    }
    if (pressed("b") || (!flies_ && pressed("a"))) {
      ui.play("SE_SELECT");
      return finish("onClose");
    }
    if (!pressed("a")) return;
    const int section = sectionAt(x_, y_);
    if (!reachable(section)) return refuse(game.strings("There is nowhere to land."));
    ui.play("SE_SELECT");
    // The landing place is the section and the cell's number within it, so a section of several
    // cells can tell them apart.
    picked_ = {section, position()};
    finish("picked");
    if (const Value pick = options["onPick"]; pick.isFunction()) {
      const Value arguments[] = {picked_.first, picked_.second};
      // The task runs again until it returns true. It holds the function, both numbers and the
      // game, but not the screen, which may be gone by the time the function is called.
      game.tasks.spawn([pick, section = arguments[0], place = arguments[1], &game = this->game] {
        if (!game.stack->states.empty() && game.stack->top()->screenId == "region_map")
          return false;  // waits until the map page has closed
        pick.function()->call(std::array{section, place});
        return true;
      });
    }
  }

  void paint() override {
    const DezDraw draw{game, ui};
    draw.fill({.35f, .55f, .78f, 1}, {0, 0, 240, 160});
    ui.pictures.draw("region_map", "regions", 0, 0, region_ - 1);
    // Swings between .6 and .35 over 48 steps: step 0 gives .6, step 24 gives .35, and step 48
    // gives .6 again. Habitats add .2 to it.
    const float pulse = .35f + .25f * float(std::abs(game.logicStep % 48 - 24)) / 24;
    for (int y = 0; y < MAP_ROWS; ++y)
      for (int x = 0; x < MAP_COLUMNS; ++x) {
        const int section = sectionAt(x, y);
        if (!section || !(flies_ ? reachable(section) : habitats_.contains(section))) continue;
        draw.fill(flies_ ? host::Color{1, .9f, .3f, pulse} : host::Color{.95f, .2f, .2f, pulse + .2f}, {float(x * 8), float(y * 8), 8, 8});
      }
    paintPlayer(draw);
    pointer(draw);
    box({0, 17, 30, 3});
    const int section = sectionAt(x_, y_);
    draw.fitted(section ? std::string_view(names(section)) : std::string_view(), 10, 139, 150);
    // The option is asked too, because the set is also empty on a map opened without a species.
    const bool none = options["species"].isNumber() && habitats_.empty();
    draw.smallRight(none                           ? game.strings.lookup("NOBODY KNOWS")
                    : flies_ && reachable(section) ? game.strings.lookup("A: LAND HERE")
                    : regions_ > 1 && !section     ? game.strings.lookup("SELECT: ELSEWHERE")
                                                   : std::string_view(),
                    232, 142);
  }

  // The player's head, which blinks at his place.
  void paintPlayer(const DezDraw& draw) {
    // Shown for 24 steps and hidden for the next 24. Only the first cell of the section gets the
    // head, as both ways of drawing return from the loop.
    if (!here_ || game.logicStep / 24 % 2) return;
    for (int y = 0; y < MAP_ROWS; ++y)
      for (int x = 0; x < MAP_COLUMNS; ++x) {
        if (sectionAt(x, y) != here_) continue;
        const OwSprite* self = game.owSprites ? game.owSprites->getDraw(game.owSprites->playerGraphicsId()) : nullptr;
        if (!self || !self->image || self->height < 32) return draw.disc({.9f, .25f, .3f, 1}, float(x * 8) + 4, float(y * 8) + 4, 4, 4);
        // Cuts a square from the middle of the sprite, starting 26 pixels above its lower edge; a
        // sprite of 16 by 32 gives left 0 and top 6. The shift by 4 centres the 16 pixels on a
        // cell of 8.
        constexpr float HEAD = 16;
        const float left = float(self->width) / 2 - HEAD / 2;
        return ui.graphics->draw(self->image, host::Quad{left, float(self->height) - 26, HEAD, HEAD}, float(x * 8) - 4, float(y * 8) - 4);
      }
  }

  void pointer(const DezDraw& draw) {
    const auto [x, y] = pointer_.to(float(x_ * 8), float(y_ * 8), game.logicStep);
    const float out = float(game.logicStep / 12 % 2) + 3;
    // Draws four corner brackets, each first in a dark colour one pixel larger on every side and
    // then in white, which leaves an outline. `out` moves them between 3 and 4 pixels from the
    // cell every 12 steps.
    for (const auto& [right, below] : {std::pair(false, false), {true, false}, {false, true}, {true, true}}) {
      const float cx = right ? x + 7 + out : x - out, cy = below ? y + 7 + out : y - out;
      for (const auto& [color, grow] : {std::pair(host::Color{.1f, .12f, .25f, 1}, 1.f), std::pair(host::Color{1, 1, 1, 1}, 0.f)}) {
        draw.fill(color, {(right ? cx - 4 : cx) - grow, cy - grow, 5 + 2 * grow, 1 + 2 * grow});
        draw.fill(color, {cx - grow, (below ? cy - 4 : cy) - grow, 1 + 2 * grow, 5 + 2 * grow});
      }
    }
  }

  // `paint` asks for a name in each frame, so each section is looked up once and then kept, even
  // if its name is empty. References into a map stay valid when more names are added.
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
  std::set<int> habitats_;
  std::map<int, std::string> names_;
  Glide pointer_;
};

// Shows the player's own session, or the record in the option "peer". The badge cursor runs over
// eight places, whatever the length of the badge list.
struct TrainerCard final : Screen {
  TrainerCard(Game& game, const Value& options)
      : Screen(game, "trainer_card", options, Kind::Page),
        record_(options["peer"].isTable() ? options["peer"] : Value(game.session)),
        summary_(PlayerSummary::of(game, record_)),
        badges_(game.flags.forVersion(game.version()).BADGES) {}

  void enter(Args arguments) override {
    Screen::enter(arguments);
    openedAt_ = game.logicStep;
    ui.play("SE_CARD");
  }

  void step() override {
    const std::string_view way = direction.step(*game.input);
    if (way == "left" || way == "right") {
      // Adding 7 modulo 8 is one step to the left without a negative number: 0 becomes 7.
      badge_ = (badge_ + (way == "left" ? 7 : 1)) % 8;
      ui.play("SE_SELECT");
    }
    if (!pressed("a") && !pressed("b")) return;
    ui.play("SE_SELECT");
    const Table* met = game.session->linkBattleRecords.table();
    // On a peer's card, or with nobody met yet, A closes the card just as B does. When it turns,
    // the card stays on the stack beneath the records.
    const bool turns = pressed("a") && !options["peer"].isTable() && met && met->length();  // the back lists the people he met
    if (turns)
      game.screens.push(game, "link_records", table());
    else
      finish("onClose");
  }

  // A place beyond the end of the badge list counts as not won. The flags are read from `record_`,
  // so a peer's card shows the peer's badges.
  bool won(int badge) const { return badge < int(badges_.size()) && game.flags.getFlag(record_, badges_[size_t(badge)].flag); }

  // The card turns round as it appears.
  void paint() override {
    const DezDraw draw{game, ui};
    backdrop(4);
    // Half the width after 8 steps and all of it after 16; the floor keeps the scale from being
    // zero. Moving by 120 before and after scaling makes the card open from the middle of the
    // screen.
    const float wide = std::clamp(float(game.logicStep - openedAt_) / 16, .05f, 1.f);
    ui.graphics->push();
    ui.graphics->translate(120, 0);
    ui.graphics->scale(wide, 1);
    ui.graphics->translate(-120, 0);
    card(draw);
    ui.graphics->pop();
  }

  void card(const DezDraw& draw) {
    draw.fill(Tints::SHADE, {11, 12, 224, 144}, 6);
    box({1, 1, 28, 18});
    draw.fill(draw.titleColor(), {13, 13, 214, 18}, 3);
    ui.window.printPx(game.strings.lookup("TRAINER CARD"), 20, 14, {.colors = &render::KestmarFont::WHITE});
    // Only the low 16 bits are shown, so 65659 appears as 00123.
    draw.smallRight(game.strings("ID %s", *format("%05d", record_["trainerId"].whole() & 0xFFFF)), 220, 17, DezDraw::LIGHT);
    draw.fitted(record_["name"].text(), 20, 35, 120);
    std::vector<std::pair<std::string_view, std::string>> rows = {
        {core::Strings::source("MONEY"), std::to_string(record_["money"].whole())},
        {core::Strings::source("KIVDEX"), std::to_string(summary_.dexCount)},
        {core::Strings::source("TIME"), summary_.time}};
    const Value battles = record_["trainerCard"];
    if (const int won = battles["linkBattleWins"].whole(), lost = battles["linkBattleLosses"].whole(); won || lost)
      rows.emplace_back(core::Strings::source("LINK BATTLES"), std::to_string(won) + ":" + std::to_string(lost));
    // Four rows at a pitch of 12 end with a rule at 104, three at 16 with one at 100; both stay
    // above the badges, which begin at 106.
    const float pitch = rows.size() > 3 ? 12 : 16;
    float y = 56;
    for (const auto& [label, value] : rows) {
      draw.row(label, value, 20, 140, y);
      draw.fill(Tints::DIM, {20, y + 12, 120, 1});
      y += pitch;
    }
    draw.pedestal(154, 36);
    ui.pictures.draw("common", "players", 154, 36, summary_.gender);
    for (int i = 0; i < 8; ++i) {
      const float x = 22 + 25 * float(i);
      draw.fill(i == badge_ ? Tints::LIT : Tints::DIM, {x - 3, 106, 22, 22}, 4);
      // A badge not yet won is a faint dark shape. The colour is set back after each badge, or it
      // would tint what is drawn next.
      ui.graphics->setColor(won(i) ? host::Color{} : host::Color{.2f, .22f, .3f, .35f});
      if (!ui.pictures.draw("common", "badges", x, 109 - float(won(i) && i == badge_ && game.logicStep / 8 % 2), i))
        ui.graphics->ellipse(true, x + 8, 117, 7, 7);
      ui.graphics->setColor({});
    }
    draw.smallFitted(won(badge_) ? badgeText() : std::string(game.strings.lookup("Not won yet.")), 20, 132, 200);
  }

 private:
  // Cartridges name their badges in scripts alone, so this says what one allows.
  std::string badgeText() const {
    // `card` calls this only after `won(badge_)`, which has checked the index. If the move has no
    // name, the key itself is shown.
    const std::string key(badges_[size_t(badge_)].fieldMove);
    const int move = FieldMoves::normalizeMoveId(key).value_or(0);
    return game.strings("Badge %d allows %s.", badge_ + 1, game.kivvet->moveName(move).value_or(key));
  }

  const Value record_;
  const PlayerSummary summary_;
  const std::vector<Badge> badges_;
  int badge_ = 0, openedAt_ = 0;
};

}  // namespace

void addRegionMap(Game& game) {
  add<RegionMap>(game, "region_map");
  add<TrainerCard>(game, "trainer_card");
}

}  // namespace gen3
