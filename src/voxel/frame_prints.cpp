// Finds out who walks where in this frame, and on which ground, for `Footprints`.
#include "gen3/field/field.hpp"
#include "gen3/field/field_actor.hpp"
#include "gen3/field/field_effects.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/field/people.hpp"
#include "gen3/session/mb.hpp"
#include "voxel/diorama.hpp"

namespace voxel {

using Walker = Footprints::Walker;

// The order of the tests decides overlaps: a wet behaviour wins over the water kind, even with
// waves off, and sand counts as sand even under a canopy.
static Footprints::Ground groundOf(const CellInfo& cell, bool waves) {
  using enum Footprints::Ground;
  using gen3::MB;
  static const std::array<std::optional<int>, 2> WETS = {MB::id("PUDDLE"), MB::id("SHALLOW_WATER")};
  static const std::array<std::optional<int>, 3> SANDS = {MB::id("SAND"), MB::id("DEEP_SAND"), MB::id("FOOTPRINTS")};
  // An empty behaviour is turned away first, as it would equal a list entry whose id was not
  // found.
  auto isOne = [&](const auto& known) { return cell.beh && std::ranges::find(known, cell.beh) != known.end(); };
  if (isOne(WETS)) return Wet;
  if (cell.kind == CellKind::Water) return waves ? Water : None;
  if (isOne(SANDS)) return Sand;
  const bool open = (cell.kind == CellKind::Ground && !cell.canopy) || cell.kind == CellKind::Door || cell.kind == CellKind::Ledge;
  return open ? Open : None;
}

// The field is used without a check, so callers must make sure that there is one, as `leavePrints`
// does.
static std::vector<Walker> walkersOf(Diorama& b, const Frame& frame, std::span<const Figure> people) {
  const gen3::Field& field = *gen3::Field::of(b.game);
  std::vector<Walker> walkers;
  // Turns the corner of a cell into the point where the feet stand. The result is null inside a
  // building; otherwise it points into the vector and holds only until the next walker is added.
  auto add = [&](Walker::Kind kind, const void* id, double px, double py, bool moving, int number = 0) -> Walker* {
    const double x = px + CELL / 2., y = py + CELL - Capture::FOOT_INSET;
    if (b.land.inside(x, y)) return nullptr;
    walkers.push_back({.kind = kind, .id = id, .number = number, .x = x, .y = y, .floor = b.land.floor(x, y), .moving = moving});
    return &walkers.back();
  };
  auto isSeen = [&](double px, double py) {  // others move on outside the picture
    constexpr double NEAR = 5;
    return std::ranges::any_of(people, [&](const Figure& one) {
      return !one.effect && std::abs(one.x - px - CELL / 2.) <= NEAR && std::abs(one.y - py - CELL + Capture::FOOT_INSET) <= NEAR;
    });
  };
  for (const Ref<gen3::ObjectEvent>& object : field.objects->forDraw())
    if (object->foreignMap.isNone() && isSeen(object->px, object->py))
      add(Walker::Kind::Object, object.get(), object->px, object->py, object->moving,
          (object->localId.isNumber() ? object->localId : object->virtualId).whole());
  // The player needs no matching figure, unlike the others, only the visible flag.
  if (const gen3::PlayerState& player = *b.game.player; player.visible) {
    if (Walker* he = add(Walker::Kind::Player, &player, player.px, player.py, player.moving)) {
      he->bike = player.biking;
      he->sand = frame.map.kestmar && !b.air.gameDrawsTracks;
    }
  }
  if (const auto follower = field.follower->actor(); follower && isSeen(follower->x, follower->y))
    add(Walker::Kind::Follower, field.follower.get(), follower->x, follower->y, follower->walkPhase == 1);
  // Visitors have no object to serve as id, so they are told apart by number. They are always
  // passed as moving.
  for (const CapturedFrame::Visitor& one : frame.captured.visitors)
    if (isSeen(one.x, one.y))
      if (Walker* he = add(Walker::Kind::Visitor, nullptr, one.x, one.y, true, one.number)) he->wakes = false;
  return walkers;
}

void leavePrints(Diorama& b, const Frame& frame, std::span<const Figure> people) {
  Air& air = b.air;
  const gen3::Field* field = gen3::Field::of(b.game);
  // Both lists are emptied even when prints are off, so that the fills at the end remove what was
  // shown before.
  air.first.clear();
  air.second.clear();
  if (b.settings.footprints && field && b.outdoors(frame.map.def.get())) {
    // Once set, this stays set here. It must be updated before `walkersOf`, which reads it to
    // decide on the player's sand prints.
    air.gameDrawsTracks |= field->effects->count("tracks") > 0;
    // The clamp covers a clock that went back, and a long gap such as a time with prints turned
    // off, when `printsAt` is not updated.
    const double dt = std::clamp(b.now() - std::exchange(air.printsAt, b.now()), 0., AirStep::LONGEST);
    auto ground = [&](double x, double y) {
      return groundOf(frame.map.cell(int(std::floor(x / CELL)), int(std::floor(y / CELL))), b.settings.waves);
    };
    const std::vector<Walker> walkers = walkersOf(b, frame, people);
    air.walkers = walkers.size();
    // Visitors are left out, since their moving flag says nothing about whether they really walk.
    air.walking = size_t(std::ranges::count_if(walkers, [](const Walker& w) { return w.moving && w.kind != Walker::Kind::Visitor; }));
    air.effects = size_t(std::ranges::count(people, true, &Figure::effect));
    air.prints.update(dt, frame.map.id, walkers, ground, precipitationOn(b, frame.map.def.get()) == Precipitation::Ash);
    air.prints.build(air.first, air.second);
  }
  b.scene.fill(Layer::Prints, air.first);
  b.scene.fill(Layer::Wakes, air.second);
}

}  // namespace voxel
