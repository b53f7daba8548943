/*
 * Finds the hidden item nearest to the player and plays the response to it. `scan` only reads the
 * maps and returns a result; the caller hands that to `start` as part of a task. From then on
 * `update` drives everything: it chimes at fixed intervals, sends out an arrow or star with each
 * chime, then asks for the message and waits for its callback. `draw` shows the sprites that are
 * still in flight.
 */
#include "gen3/field/itemfinder.hpp"

#include "gen3/audio/audio.hpp"
#include "gen3/field/connections.hpp"
#include "gen3/field/effect_stage.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_effects.hpp"
#include "gen3/video/ui.hpp"

namespace gen3 {

// The search covers 7 cells to each side and 5 up and down, 15×11 in all. Chimes are 25 steps
// apart, and a sprite flies 100/256 of a pixel per step.
static constexpr int REACH_X = 7, REACH_Y = 5, PERIOD = 25, STAR_SPEED = 100, STAR = 4;
static constexpr int CENTER_X = 120, CENTER_Y = 76, STAR_SIDE = 16;

// --- the search

namespace {

bool isHidden(const Value& event) { return event["type"] == "hidden_item" || event["kind"] == 7; }

bool isTaken(const Game& game, const Value& event) {
  constexpr int FIRST_FLAG = 0x3E8;
  const Value own = event["flag"], id = event["hiddenItemId"];
  // An event with neither number could never be marked as found, so it counts as taken and is
  // ignored. With only a `hiddenItemId` of 5, the flag is 0x3E8 + 5 = 1005.
  if (!own.isNumber() && !id.isNumber()) return true;
  return game.flags.getFlag(Value(game.session), own.isNumber() ? own.whole() : FIRST_FLAG + id.whole());
}

// The nearer item first; at equal distance the one more to the side, then the one below.
bool closer(const Cell& a, const Cell& b) {
  const int far = std::abs(a.x) + std::abs(a.y), farB = std::abs(b.x) + std::abs(b.y);
  if (far != farB) return far < farB;
  // For example (3, 1) beats (2, 2), both being 4 cells away, and (2, 1) beats (2, -1).
  return std::abs(a.y) != std::abs(b.y) ? std::abs(a.y) < std::abs(b.y) : a.y > b.y;
}

}  // namespace

std::optional<Itemfinder::Found> Itemfinder::scan() const {
  const Game& game = field_.game;
  const Cell here{game.player->cellX, game.player->cellY};
  std::optional<Cell> best;
  auto offer = [&](const Cell& at) {
    if (!best || closer(at, *best)) best = at;
  };
  const Value events = field_.bgEvents();
  for (int i = 1; events.isTable() && i <= int(events.table()->length()); ++i) {
    const Value event = events[i];
    if (!isHidden(event) || isTaken(game, event)) continue;
    const Cell at = Cell{event["x"].whole(), event["y"].whole()} - here;
    const bool underfoot = event["underfoot"].truthy();
    // Such an item responds only on its own cell, but then at once, whatever else lies near. The
    // offset stays (0, 0).
    if (underfoot && at == Cell{}) return Found{.underfoot = true, .item = event, .dings = 3};
    if (!underfoot && std::abs(at.x) <= REACH_X && std::abs(at.y) <= REACH_Y) offer(at);
  }

  // The second pass covers the cells within reach that lie beyond the map's edge. Cells inside
  // were dealt with above and are skipped.
  const MapDef* def = game.map.def.get();
  const Cell size = def ? Connections::sizeOf(*def) : Cell{};
  for (int x = here.x - REACH_X; def && x <= here.x + REACH_X; ++x)
    for (int y = here.y - REACH_Y; y <= here.y + REACH_Y; ++y) {
      if (x >= 0 && y >= 0 && x < size.x && y < size.y) continue;
      const auto beyond = Connections::atPos(game.map.neighborList, x, y, size);
      const Value others = beyond ? field_.bgEvents(beyond->neighbour->map) : Value();
      for (int i = 1; others.isTable() && i <= int(others.table()->length()); ++i) {
        const Value event = others[i];
        if (!isHidden(event) || !(event["x"] == beyond->cell.x && event["y"] == beyond->cell.y)) continue;
        // The event is matched by the neighbour's coordinates but offered as a distance from the
        // player, so that `closer` can compare both passes. The first hidden item on a cell
        // decides; the rest of the list is not read.
        if (!event["underfoot"].truthy() && !isTaken(game, event)) offer(Cell{x, y} - here);
        break;
      }
    }
  if (!best) return {};
  // The longer of the two distances counts: (3, -2) gives 4 chimes, (4, 0) only 2.
  return Found{.itemX = best->x, .itemY = best->y, .dings = std::max(std::abs(best->x), std::abs(best->y)) > 3 ? 2 : 4};
}

std::string_view Itemfinder::textKey(std::string_view result) const {
  struct Row {
    std::string_view result, kestmar, dunmere;
  };
  static constexpr Row TEXT_KEYS[] = {{"nothing", "gText_NopeTheresNoResponse", "gText_ItemFinderNothing"},
                                      {"nearby", "gText_ItemfinderResponding", "gText_ItemFinderNearby"},
                                      {"onTop", "gText_ItemfinderShakingWildly", "gText_ItemFinderOnTop"}};
  for (const Row& row : TEXT_KEYS)
    if (row.result == result) return field_.game.profile().dunmere() ? row.dunmere : row.kestmar;
  return {};
}

// --- chimes, and the arrows that point to the item

void Itemfinder::start(Task task) {
  sprites_.clear();
  timer_ = played_ = 0;
  remaining_ = task.result.dings;
  message_ = false;
  task_ = std::move(task);
  // A new number disowns the message callback of an earlier search, which may still arrive.
  ++number_;
}

void Itemfinder::reset() {
  task_.reset();
  sprites_.clear();
}

void Itemfinder::chime() {
  struct Way {
    std::string_view facing;
    int dx, dy, turn;
  };
  static constexpr Way WAYS[] = {{"left", -1, 0, 0}, {"right", 1, 0, 0x80}, {"up", 0, -1, 0xC0}, {"down", 0, 1, 0x40}};
  if (field_.game.audio) field_.game.audio->playSe("SE_ITEMFINDER");
  const Found& found = task_->result;
  const int x = found.itemX, y = found.itemY;
  // The longer axis decides, and a tie goes to the vertical one: (2, 2) points down. With no
  // distance at all, the arrow follows the player's facing.
  std::string_view facing = !x && !y                    ? std::string_view(task_->facing)
                            : std::abs(x) > std::abs(y) ? (x < 0 ? "left" : "right")
                            : y < 0                     ? "up"
                                                        : "down";
  const Way* way = std::ranges::find(WAYS, facing, &Way::facing);
  if (way == std::end(WAYS)) way = &WAYS[3];
  // Each chime takes the next picture. Without an item underfoot there are at most 4 chimes, so
  // the arrows use 0 to 3 and never reach the star.
  Sprite sprite{.anim = played_, .dx = STAR_SPEED * way->dx, .dy = STAR_SPEED * way->dy, .x = CENTER_X, .y = CENTER_Y, .turn = way->turn};
  if (found.underfoot) {
    sprite.anim = STAR;
    sprite.dx = 0;
    sprite.dy = -STAR_SPEED;
    sprite.turn = 0;
  }
  sprites_.push_back(sprite);
  ++played_;
  --remaining_;
}

void Itemfinder::runTask() {
  if (!task_ || message_) return;
  // The first chime sounds on the first step, and one more period follows the last. With 4 chimes
  // they fall on steps 0, 25, 50 and 75, and the message on step 100.
  if (timer_ % PERIOD == 0) {
    if (!remaining_) {
      message_ = true;
      // Copied, because `tell` may call `over` immediately, and that destroys the task along with
      // its callbacks.
      const auto tell = task_->onMessage;
      auto over = [this, number = number_] {
        if (!task_ || number != number_) return;
        // Moved out before `reset` destroys the task. Being called last, `done` can start another
        // search without having it wiped.
        const auto done = std::move(task_->onDone);
        reset();
        if (done) done();
      };
      if (tell)
        tell(textKey(task_->result.underfoot ? "onTop" : "nearby"), over);
      else
        over();
      return;
    }
    chime();
  }
  ++timer_;
}

void Itemfinder::update() {
  runTask();
  for (Sprite& sprite : sprites_) {
    sprite.curX += sprite.dx;
    sprite.curY += sprite.dy;
    // The shift rounds down, also below zero: after 3 steps, 300 gives 1 pixel and -300 gives -2.
    sprite.x = CENTER_X + (sprite.curX >> 8);
    sprite.y = CENTER_Y + (sprite.curY >> 8);
  }
  // The limits are not symmetrical around the centre: an arrow to the right is gone after 34
  // steps, one to the left after 39.
  std::erase_if(sprites_, [](const Sprite& s) { return s.x <= 104 || s.x > 132 || s.y <= 60 || s.y > 88; });
}

void Itemfinder::draw() {
  Ui* ui = field_.game.ui;
  if (sprites_.empty() || !ui || !ui->graphics) return;
  const EffectSheet* sheet = field_.effects->stage().sheets.load("itemfinder_arrow_star", {STAR_SIDE, STAR_SIDE, STAR + 1});
  if (!sheet || !sheet->image) return;
  ui->graphics->setColor({});
  for (const Sprite& sprite : sprites_) {
    // The arrow's picture points left at 0. A `turn` of 0x40 is a quarter turn to down, 0x80 a
    // half turn to right.
    const float angle = -float(sprite.turn) / 128 * 3.14159265f;  // counterclockwise
    if (const auto frame = sheet->quad(sprite.anim))
      ui->graphics->draw(sheet->image, *frame, float(sprite.x), float(sprite.y),
                         {.angle = angle, .ox = STAR_SIDE / 2.f, .oy = STAR_SIDE / 2.f});
  }
}

}  // namespace gen3
