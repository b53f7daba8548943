// Flying to a place on the region map.
#include <stdexcept>

#include "base/format.hpp"
#include "core/option_values.hpp"
#include "gen3/creatures/field_moves.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_effects.hpp"
#include "gen3/field/field_move_show.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/player.hpp"
#include "gen3/field/travel.hpp"
#include "gen3/field/warp.hpp"

namespace gen3 {

static std::string pathOf(const Game& game) { return game.cache.paths.CACHE_ROOT + "/region_map/fly_destinations.tdat"; }

// Fills two local tables and moves them into place only after the last row was read. A malformed
// row throws before that, and the destinations loaded earlier stay in use.
int Travel::installFlyDestinations(const Value& pack) {
  const Table* rows = pack["fly_destinations"].table();
  if (!rows) throw std::runtime_error("fly_destinations pack has no fly_destinations table");
  std::map<std::string, FlyDestination, std::less<>> byId;
  std::map<int, FlyDestination> byNumber;
  for (const auto& [key, row] : *rows) {
    const auto x = core::readNumber(row["x"]), y = core::readNumber(row["y"]), own = core::readNumber(key);
    if (!row.isTable() || !row["map"].isText() || !x || !y)
      throw std::runtime_error("fly_destinations row " + toText(key) + " is malformed");
    FlyDestination dest{.map = std::string(row["map"].text()), .x = int(*x), .y = int(*y)};
    if (row["healLocation"].isNumber()) dest.healLocation = row["healLocation"].whole();
    if (key.isText()) byId[std::string(key.text())] = dest;
    // A key that reads as a number wins over the row's `mapsec`: key 12 with `mapsec` 30 is filed
    // under 12 only. A text key is filed by its text as well, so one row can stand in both tables.
    if (own)
      byNumber[int(*own)] = dest;
    else if (row["mapsec"].isNumber())
      byNumber[row["mapsec"].whole()] = dest;
  }
  flyById_ = std::move(byId);
  flyByNumber_ = std::move(byNumber);
  // Remembering the root marks the tables as loaded. If the game switches to another cache root,
  // the comparison fails and the next lookup reads that cache.
  flyRoot_ = field_.game.cache.paths.CACHE_ROOT;
  return int(rows->size());
}

int Travel::loadFlyDestinations() {
  Game& game = field_.game;
  const std::string path = pathOf(game);
  if (!game.cache.exists(path)) throw std::runtime_error("missing cache file " + path);
  const Ref<Table> pack = game.cache.loadDataTable(path);
  if (!pack) throw std::runtime_error("damaged cache file " + path);
  return installFlyDestinations(pack);
}

// A missing file gives false here, but a damaged one still throws from `loadFlyDestinations`.
bool Travel::flyDestinationsMounted() {
  if (flyRoot_ == field_.game.cache.paths.CACHE_ROOT) return true;
  if (!field_.game.cache.exists(pathOf(field_.game))) return false;
  loadFlyDestinations();
  return true;
}

// Destroys the entries to which `flyDestination` has returned pointers. The next lookup loads the
// tables again.
void Travel::invalidateFlyDestinations() {
  flyById_.clear();
  flyByNumber_.clear();
  flyRoot_.reset();
}

// Tries a text as an id first, then the section as a number, and at last turns the number into its
// constant's name and looks that up as an id. So a pack keyed by names alone also answers to
// numbers. The pointer leads into the tables and holds only until they are installed again or
// invalidated.
auto Travel::flyDestination(const Value& section) -> const FlyDestination* {
  if (section.isNone() || section == "") return nullptr;
  if (flyRoot_ != field_.game.cache.paths.CACHE_ROOT) loadFlyDestinations();
  auto called = [&](std::string_view id) -> const FlyDestination* {
    const auto found = flyById_.find(id);
    return found == flyById_.end() ? nullptr : &found->second;
  };
  if (section.isText())
    if (const FlyDestination* dest = called(section.text())) return dest;
  const auto number = core::readNumber(section);
  if (!number) return nullptr;
  if (const auto found = flyByNumber_.find(int(*number)); found != flyByNumber_.end()) return &found->second;
  const std::string_view id = field_.game.constantSet().name("region_map_sections", int(*number), "MAPSEC_");
  return id.empty() ? nullptr : called(id);
}

// The bike road and the safari are reset before the map is loaded, so this has happened even when
// the result is false. The player is moved only on a map that did load.
bool Travel::landAt(const FlyDestination& dest) {
  resetBikeRoadAfterTravel();
  field_.game.small.safari->reset(field_.session());
  if (!field_.map->load(dest.map, {.x = dest.x, .y = dest.y, .depth1Connections = true})) return false;
  field_.player->reset(dest.x, dest.y, "down");
  field_.player->syncSavePosition();
  field_.player->syncToHost();
  field_.player->setVisible(true);
  return true;
}

bool Travel::flyTo(const Value& section, const Value& dez, const FlyDestination* chosen) {
  Game& game = field_.game;
  if (!chosen) chosen = flyDestination(section);
  // Thrown before the field is locked, so a failed call leaves no lock behind.
  if (!chosen || !field_.map->ensureMidLayout(chosen->map)) throw std::runtime_error("no fly destination for mapsec " + toText(section));
  // A copy, because the callbacks below run after this call has returned and `chosen` may point
  // into tables that are reloaded by then.
  const FlyDestination dest = *chosen;
  if (dest.healLocation && FieldModules::enabled("questLog", game.profile())) {
    const Ref<Creature> bird = Ref<Creature>(dez.as<Creature>());
    const Value arguments[] = {bird ? FieldMoves::dezName(game, bird) : std::string(), game.small.questLog->location(dest.map)};
    game.small.questLog->event(field_.session(), "UsedFly", arguments);
  }
  field_.lock();
  // Without pictures there is nothing to wait for: the player lands and the lock is released
  // within this call.
  if (!game.renderer || !game.fade) {
    landAt(dest);
    field_.flyLanding = false;
    field_.unlock();
    return true;
  }
  Fade& fade = *game.fade;
  fade.clear();
  fade.begin(Fade::FROM_BLACK);
  // Each stage starts the next from its callback: the creature's pose, the flight out, the fade,
  // the scene between the maps, then `landAt` and `flyIn`. The call returns true when the first
  // has begun, long before the landing.
  field_.moveShow->start(dez, {.pose = true}, [this, dest] {
    field_.effects->startFlyOut([this, dest] {
      field_.game.fade->clear();
      field_.game.fade->begin(field_.warp->fadeModes(dest.map).out, 1, [this, dest] {
        field_.warp->mapTransition(dest.map, [this, dest] {
          landAt(dest);
          flyIn();
        });
      });
    });
  });
  return true;
}

// `flyLanding` keeps the field locked until the bird has set the player down.
void Travel::flyIn() {
  // `landAt` has just made the player visible. He is hidden again until the flight in ends, and
  // only its callback shows him and unlocks the field.
  field_.player->setVisible(false);
  field_.flyLanding = true;
  field_.lock();
  field_.game.fade->clear();
  field_.game.fade->begin(Fade::FROM_BLACK);
  field_.effects->startFlyIn([this] {
    field_.flyLanding = false;
    field_.player->setVisible(true);
    field_.unlock();
  });
}

}  // namespace gen3
