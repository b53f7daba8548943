// Which warps of the map are active, and where they lead.
#include "gen3/audio/audio.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/doors.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/warp.hpp"
#include "gen3/scripts/space.hpp"
#include "gen3/session/mb.hpp"
#include "import/cell_codes.hpp"

namespace gen3 {

// installWarps may replace the grid codes WALL and UNKNOWN_CODE with DOOR. DOOR lies inside the
// range of isWarpCode, so a cell corrected that way passes the test at the end of that loop.
static constexpr int WALL = 0x07, UNKNOWN_CODE = 0xFF, DOOR = 0x71;
// A warp whose mapNum is MAP_DYNAMIC_NUM takes its destination from the session's dynamicWarp
// record. WARP_ID_NONE in that record means that no landing warp is named and the stored cell
// counts instead.
static constexpr int MAP_DYNAMIC_NUM = 0x7F, WARP_ID_NONE = 0xFF;
static constexpr bool isWarpCode(int code) { return code >= 0x60 && code <= 0x7F; }

// --- active warps

// Some warps lie on cells that the layout marks as floor or wall. Their collision codes are corrected here, unless the cell's behaviour
// says that it is something else.
void Collision::installWarps(const MapDef& def) {
  // Cleared before the early return, so that a map without warps does not keep those of the map
  // installed before it.
  warps_.clear();
  if (!def.warps || grid_.empty()) return;
  LayoutNative* layout = def.midLayout.get();
  for (const auto& [place, warp] : *def.warps) {
    if (!warp["x"].isNumber() || !warp["y"].isNumber()) continue;
    const int x = warp["x"].whole(), y = warp["y"].whole();
    if (!inBounds(x, y)) continue;
    // A reference, so the corrections below change the grid itself. Rows follow one another: with
    // a width of 20, cell (3, 2) is entry 2 * 20 + 3 = 43. The bounds check above has to come
    // first.
    uint8_t& code = grid_[size_t(y) * size_t(width_) + size_t(x)];
    const Behaviors::Id id = behavior(x, y);
    const bool known = Behaviors::isWarpMetatileBehavior(id);
    if (known && code == 0) {
      // A derived code outside the warp range is dropped and the cell keeps 0. Its warp is then
      // installed only if isDunmereWarp accepts the behaviour.
      if (const uint8_t derived = import::cellCode(false, *id); isWarpCode(derived)) code = derived;
    } else if ((known || !id) && (code == WALL || code == UNKNOWN_CODE)) {
      code = DOOR;
      // The layout gets the same code as the grid, so that both agree about this cell. The cell is
      // read first and only its coll is changed, which keeps the rest of it.
      if (layout) {
        LayoutCell cell = layout->cellAt(x, y);
        cell.coll = DOOR;
        layout->applyOverride(x, y, cell);
      }
    }
    // Tested after the corrections, because they decide whether the cell counts. Of two accepted
    // warps on one cell the later replaces the earlier.
    if (isWarpCode(code) || Behaviors::isDunmereWarp(id)) warps_[LayoutNative::key(x, y)] = warp;
  }
}

// Finds only what installWarps accepted. A warp of the map definition that was left out there
// gives an empty value, just like a cell without one.
Value Collision::warpAt(int cx, int cy) const {
  const auto found = warps_.find(LayoutNative::key(cx, cy));
  return found == warps_.end() ? Value() : found->second;
}

// --- destinations

static std::string mapOf(const Game& game, std::initializer_list<Value> names, const Value& group, const Value& num) {
  // The first name that is a non-empty text decides, in the order given. The group and number are
  // used only if there is none, and an empty result means that no map is known.
  for (const Value& name : names)
    if (name.isText() && !name.text().empty()) return game.catalog.resolve(name.text());
  return group.isNumber() ? game.catalog.mapIdFor(group.whole(), num.whole()) : std::string();
}

static Value landingWarp(const MapDef* dest, int number) {  // from 1
  return dest && dest->warps ? dest->warps->get(number) : Value();
}

// Tries three places in turn: the landing warp with the stored id, the stored cell, and the middle
// of the map. A map of 20 by 15 cells without either of the first two gives (10, 7).
static std::optional<Collision::Destination> dynamicDestination(const Field& field) {
  const Table* row = field.session().dynamicWarp.get();
  if (!row) return {};
  const std::string map =
      mapOf(field.game, {row->get("map"), row->get("mapId"), row->get("destMap")}, row->get("mapGroup"), row->get("mapNum"));
  if (map.empty()) return {};
  const Ref<MapDef> dest = field.map->defOf(map);
  const int id = row->get("warpId").whole(WARP_ID_NONE);
  // The stored id counts from 0 but landingWarp from 1, so id 2 reads warp 3. A missing id became
  // WARP_ID_NONE above and skips this step.
  if (id >= 0 && id < WARP_ID_NONE)
    if (const Value landing = landingWarp(dest.get(), id + 1); !landing.isNone())
      return Collision::Destination{map, landing["x"].whole(), landing["y"].whole()};
  // Missing coordinates become -1 and fail the test, while (0, 0) is a valid cell.
  if (const int x = row->get("x").whole(-1), y = row->get("y").whole(-1); x >= 0 && y >= 0) return Collision::Destination{map, x, y};
  const Cell size = dest ? Connections::sizeOf(*dest) : Cell{};
  return Collision::Destination{map, size.x / 2, size.y / 2};
}

auto Collision::resolveWarpDestination(const Value& warp) const -> std::optional<Destination> {
  if (warp.isNone()) return {};
  // Comes before the names are read, so a dynamic warp ignores any destination of its own.
  if (warp["mapNum"] == MAP_DYNAMIC_NUM) return dynamicDestination(field_);
  const std::string map = mapOf(field_.game, {warp["destMap"], warp["map"]}, warp["mapGroup"], warp["mapNum"]);
  if (map.empty()) return {};
  const Ref<MapDef> dest = field_.map->defOf(map);
  // destWarp already counts from 1, unlike the warpId of the dynamic record, and a missing one
  // means the first warp. The warp's own destX and destY matter only if that landing warp does not
  // exist.
  if (const Value landing = landingWarp(dest.get(), warp["destWarp"].whole(1)); !landing.isNone())
    return Destination{map, landing["x"].whole(), landing["y"].whole()};
  if (warp["destX"].isNone()) return Destination{map, 0, 0};
  return Destination{map, warp["destX"].whole(), warp["destY"].whole()};
}

// On arrival at a warp that leads "back", remembers where the player came from.
bool Collision::noteDynamicWarpEntry(std::string_view destMap, int destX, int destY, std::optional<Cell> source) {
  const Ref<MapDef> dest = field_.map->defOf(destMap);
  if (!dest || !dest->warps || !field_.game.session) return false;
  bool dynamic = false;
  for (const auto& [place, warp] : *dest->warps) dynamic |= warp["mapNum"] == MAP_DYNAMIC_NUM && warp["x"] == destX && warp["y"] == destY;
  // An ordinary arrival leaves the earlier record as it is.
  if (!dynamic) return false;

  const PlayerState& avatar = *field_.game.player;
  const Cell here{avatar.cellX, avatar.cellY};
  // Looks for the warp that was taken on the source cell, then under the player, then on the cell
  // the player faces. If none has one, the player's own cell is remembered.
  Value taken = source ? warpAt(source->x, source->y) : Value();
  if (taken.isNone()) taken = warpAt(here.x, here.y);
  if (const Cell ahead = field_.facingCell(); taken.isNone()) taken = warpAt(ahead.x, ahead.y);
  const Cell back = taken.isNone() ? here : Cell{taken["x"].whole(), taken["y"].whole()};
  // currentMap() must still name the map being left here, since it becomes the map to return to.
  // WARP_ID_NONE makes dynamicDestination use x and y.
  field_.session().dynamicWarp = table({{"map", currentMap()}, {"warpId", WARP_ID_NONE}, {"x", back.x}, {"y", back.y}});
  return true;
}

// --- kinds of warps

const std::string& Collision::currentMap() const { return field_.game.map.current.empty() ? mapId_ : field_.game.map.current; }

// The tests for the kinds of warps below build on this one. It gives nothing both for a cell
// without an active warp and for a warp whose destination cannot be resolved.
std::optional<WarpHit> Collision::warpHitAt(int cx, int cy) const {
  const Value warp = warpAt(cx, cy);
  auto dest = resolveWarpDestination(warp);
  if (!dest) return {};
  return WarpHit{.warp = warp, .destMap = std::move(dest->map), .destX = dest->x, .destY = dest->y, .x = cx, .y = cy};
}

// A door warp needs a door entry on its own cell of the current map, whereas isExitWarp asks for
// one on the landing cell of the destination.
std::optional<WarpHit> Collision::isDoorWarp(int cx, int cy) const {
  if (warpAt(cx, cy).isNone() || !field_.doors->getDoorEntryAt(currentMap(), cx, cy)) return {};
  return warpHitAt(cx, cy);
}

std::optional<WarpHit> Collision::isExitWarp(int cx, int cy) const {
  auto hit = warpHitAt(cx, cy);
  if (!hit || !field_.doors->getDoorEntryAt(hit->destMap, hit->destX, hit->destY)) return {};
  return hit;
}

static bool containsText(std::string_view text, std::string_view part) { return text.find(part) != std::string_view::npos; }

// Where the cells do not say it, the names of the floors do.
static std::optional<std::string_view> escalatorByName(std::string_view here, std::string_view there, int code) {
  auto store = [](std::string_view map) {
    return containsText(map, "KIVCENTER") || containsText(map, "KIVVET_CENTER") || containsText(map, "DEPT_STORE");
  };
  if (!store(here) || !store(there)) return {};
  if (containsText(here, "2F") && (containsText(there, "1F") || !containsText(there, "2F"))) return "down";
  static constexpr std::string_view FLOORS[] = {"1F", "2F", "3F", "4F", "5F"};
  // Compares each floor from 3F up with all floors below it: from 4F to 2F gives "down". From 3F
  // to 4F nothing matches, and the collision code decides.
  for (size_t floor = 2; floor < std::size(FLOORS); ++floor)
    for (size_t below = 0; containsText(here, FLOORS[floor]) && below < floor; ++below)
      if (containsText(there, FLOORS[below])) return "down";
  return code == 0x6B ? "down" : "up";
}

std::optional<WarpHit> Collision::isEscalatorWarp(int cx, int cy) const {
  const Behaviors::Id id = behavior(cx, cy);
  // A cell with a behaviour must be an escalator by that behaviour. Only cells without one go on
  // to the test by map names.
  if (id && !Behaviors::isEscalator(id)) return {};
  auto hit = warpHitAt(cx, cy);
  if (!hit) return {};
  const auto dir =
      id ? std::optional<std::string_view>(*id == 0x6B ? "down" : "up") : escalatorByName(currentMap(), hit->destMap, cell(cx, cy));
  if (!dir) return {};
  hit->escDir = *dir;
  return hit;
}

std::optional<WarpHit> Collision::isArrowWarp(int cx, int cy, std::string_view dir) const {
  const Behaviors::Id id = behavior(cx, cy);
  // arrowWarpDir is empty for behaviours that are no arrow warps, so an empty dir would match them
  // all; hence the first test.
  if (dir.empty() || arrowWarpDir(id) != dir) return {};
  auto hit = warpHitAt(cx, cy);
  if (hit) hit->behavior = id;
  return hit;
}

std::optional<WarpHit> Collision::isStairWarp(int cx, int cy, std::string_view dir) const {
  const Behaviors::Id id = behavior(cx, cy);
  // An empty dir accepts a stair of either direction here, unlike in isArrowWarp.
  if (!Behaviors::isStairWarpBehavior(id) || (!dir.empty() && stairWarpDir(id) != dir)) return {};
  auto hit = warpHitAt(cx, cy);
  if (hit) hit->behavior = id;
  return hit;
}

// --- directions

namespace {
// An empty arrow or stair means that the behaviour is not of that kind. The arrival is the
// direction to face after landing on such a cell; where a row has an arrow or stair, it is the
// opposite one.
struct WarpLook {
  std::string_view name;  // of the behaviour
  std::string_view arrow, stair, arrival;
  Cell speed = {};  // of the walk on the stair
};
constexpr WarpLook LOOKS[] = {{"EAST_ARROW_WARP", "right", "", "left"},
                              {"WEST_ARROW_WARP", "left", "", "right"},
                              {"NORTH_ARROW_WARP", "up", "", "down"},
                              {"SOUTH_ARROW_WARP", "down", "", "up"},
                              {"UP_RIGHT_STAIR_WARP", "", "right", "left", {16, -10}},
                              {"UP_LEFT_STAIR_WARP", "", "left", "right", {-17, -10}},
                              {"DOWN_RIGHT_STAIR_WARP", "", "right", "left", {17, 3}},
                              {"DOWN_LEFT_STAIR_WARP", "", "left", "right", {-17, 3}},
                              {"STAIRS_OUTSIDE_WRECK", "up", "", "down"},
                              {"WATER_SOUTH_ARROW_WARP", "down", "", "up"},
                              {"SEA_CAVE_ENTRANCE", "down", "", "up"},
                              {"DEEP_SOUTH_WARP", "", "", "up"}};

// Null for a cell without behaviour or with one that is not listed, so callers must test the
// result.
const WarpLook* lookOf(Behaviors::Id id) {
  for (const WarpLook& row : LOOKS)
    if (id && *id == import::behaviourId(row.name)) return &row;
  return nullptr;
}
}  // namespace

std::string_view Collision::arrowWarpDir(Behaviors::Id id) {
  const WarpLook* look = lookOf(id);
  return look ? look->arrow : std::string_view();
}
std::string_view Collision::stairWarpDir(Behaviors::Id id) {
  const WarpLook* look = lookOf(id);
  return look ? look->stair : std::string_view();
}
std::string_view Collision::stairArrivalFacing(Behaviors::Id id) {
  // A non-empty stair direction proves that lookOf finds a row, which is why its result is used
  // without a test.
  return stairWarpDir(id).empty() ? std::string_view() : lookOf(id)->arrival;
}
Cell Collision::stairSpeeds(Behaviors::Id id) {
  const WarpLook* look = lookOf(id);
  return look ? look->speed : Cell{};
}

std::string_view Collision::arrivalFacing(Behaviors::Id id, std::string_view storedDir) {
  // Ladders keep the direction the player had. Other behaviours take theirs from LOOKS, or "down"
  // if they are not listed.
  if (Behaviors::isLadder(id)) return storedDir.empty() ? "down" : storedDir;
  const WarpLook* look = lookOf(id);
  return look ? look->arrival : "down";
}

std::string_view Collision::destArrivalFacing(std::string_view destMap, int destX, int destY, std::string_view storedDir) const {
  const Ref<MapDef> dest = field_.map->defOf(destMap);
  const Behaviors::Id id = behaviorOn(dest.get(), destX, destY);
  if (!id) return storedDir.empty() ? "down" : storedDir;
  return arrivalFacing(id, storedDir);
}

// --- the warp under the avatar

// Warp pads in certain buildings have no behaviour of their own; the maps' names tell them.
static bool isPadByName(std::string_view here, std::string_view there, int code) {
  static constexpr std::string_view BUILDINGS[] = {"_CORP_CO_", "_GYM", "HIDEOUT", "MANSION"},
                                    NOT_TO[] = {"ELEVATOR", "1F", "PLAYERS_HOUSE"};
  auto in = [](std::string_view map, const auto& parts) {
    return std::ranges::any_of(parts, [&](std::string_view part) { return containsText(map, part); });
  };
  return (code == 0x75 || code == 0x72) && in(here, BUILDINGS) && !in(there, NOT_TO);
}

// True means that a warp has begun. With `arrow` set, the checks that leave a warp to other
// triggers are skipped.
bool Collision::tryWarpAt(int cx, int cy, std::string_view facing, bool arrow) {
  if (field_.scriptRunning()) return false;
  const auto hit = warpHitAt(cx, cy);
  if (!hit) return false;
  const Behaviors::Id id = behavior(cx, cy);
  if (!arrow) {  // doors, exits and escalators are started by `Player::fieldTriggers`
    if (isDoorWarp(cx, cy) || isExitWarp(cx, cy) || isEscalatorWarp(cx, cy)) return false;
    if (id && !Behaviors::isStepWarpBehavior(id)) return false;
  }
  // Maps of another game go to the `leave` callback before any Gen 3 effect is chosen. Without a
  // callback the answer is false.
  if (!field_.game.catalog.isGame3Map(hit->destMap))
    return leave && leave(hit->destMap, hit->destX, hit->destY, facing.empty() ? "down" : facing);
  const int code = cell(cx, cy);
  // The behaviour decides if there is one, and the map names or the collision code only if not.
  // Pads are tested before falls, and what remains becomes an ordinary warp with a fade.
  if (id ? Behaviors::isWarpPad(id) : isPadByName(currentMap(), hit->destMap, code))
    return field_.warp->startTeleport(hit->destMap, hit->destX, hit->destY, {cx, cy});
  if (id ? Behaviors::isFallWarp(id) : code == 0x76) return field_.warp->startFall(hit->destMap, hit->destX, hit->destY, {cx, cy});
  const std::string_view arrival = destArrivalFacing(hit->destMap, hit->destX, hit->destY, facing);
  field_.warp->request(hit->destMap, hit->destX, hit->destY, arrival, {.fade = true, .door = false, .doorX = cx, .doorY = cy});
  return true;
}

}  // namespace gen3
