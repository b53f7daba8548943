// Who walks over what. People come from the game itself, not from the flat picture, where they tremble by a pixel or two.
#include "gen3/field/field.hpp"
#include "gen3/field/field_actor.hpp"
#include "gen3/field/field_effects.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/field/people.hpp"
#include "gen3/session/mb.hpp"
#include "voxel/bridge.hpp"

namespace voxel {

using Ground = Footprints::Ground;

static Ground groundOf(const CellInfo& cell, bool foam) {
  static const std::pair<std::optional<int>, Ground> BEHAVIORS[] = {{gen3::MB::id("PUDDLE"), Ground::Wet},
                                                                    {gen3::MB::id("SHALLOW_WATER"), Ground::Wet},
                                                                    {gen3::MB::id("SAND"), Ground::Sand},
                                                                    {gen3::MB::id("DEEP_SAND"), Ground::Sand},
                                                                    {gen3::MB::id("FOOTPRINTS"), Ground::Sand}};
  const auto* found = std::ranges::find_if(BEHAVIORS, [&](const auto& row) { return row.first && row.first == cell.beh; });
  const Ground known = found == std::end(BEHAVIORS) ? Ground::None : found->second;
  if (known == Ground::Wet) return known;
  if (cell.kind == CellKind::Water) return foam ? Ground::Water : Ground::None;
  if (known == Ground::Sand) return known;
  const bool open = (cell.kind == CellKind::Ground && !cell.canopy) || cell.kind == CellKind::Door || cell.kind == CellKind::Ledge;
  return open ? Ground::Open : Ground::None;
}

namespace {

class Walkers {
 public:
  Walkers(const Land& land, std::span<const Stander> shown) : land_(land), shown_(shown) {}

  // Of a cell's corner. Off screen the game moves people, too, but nobody sees them leave prints.
  void add(Footprints::Walker who, bool always = false) {
    who.x += 8, who.y += 12;
    if ((!always && !isShown(who.x, who.y)) || land_.inside(who.x, who.y)) return;
    who.floor = land_.floor(who.x, who.y);
    all.push_back(who);
  }
  std::vector<Footprints::Walker> all;

 private:
  bool isShown(double x, double y) const {
    constexpr double NEAR = 5;
    return std::ranges::any_of(
        shown_, [&](const Stander& one) { return !one.effect && std::abs(one.x - x) <= NEAR && std::abs(one.y - y) <= NEAR; });
  }
  const Land& land_;
  std::span<const Stander> shown_;
};

}  // namespace

void layPrints(Bridge& b, const Frame& frame, std::span<const Stander> people) {
  Walks& walks = b.walks;
  const gen3::Field* field = gen3::Field::of(b.game);
  const gen3::MapDef* def = frame.map.def.get();
  if (!b.settings.footprints || !b.outdoors(def) || !field) {
    b.scene.fill(Layer::Prints, {});
    return b.scene.fill(Layer::Wakes, {});
  }

  Walkers walkers(b.land, people);
  for (const Ref<gen3::ObjectEvent>& object : field->objects->forDraw())
    if (object->foreignMap.isNone()) walkers.add({.id = object.get(), .x = object->px, .y = object->py, .moving = object->moving});
  if (const auto& player = b.game.player; player && player->visible) {
    walks.drawnByGame |= field->effects->count("tracks") > 0;
    walkers.add({.id = player.get(),
                 .x = player->px,
                 .y = player->py,
                 .moving = player->moving,
                 .bike = player->biking,
                 .sand = frame.map.kestmar && !walks.drawnByGame},
                true);
  }
  if (const auto follower = field->follower->actor())
    walkers.add({.id = field->follower.get(), .x = follower->x, .y = follower->y, .moving = follower->walkPhase == 1});

  walks.moving = int(std::ranges::count_if(walkers.all, &Footprints::Walker::moving));
  walks.effects = int(std::ranges::count_if(people, &Stander::effect));
  const double now = b.now(), dt = std::max(0., now - std::exchange(walks.at, now));
  auto groundAt = [&](double x, double y) {
    return groundOf(frame.map.cell(int(std::floor(x / CELL)), int(std::floor(y / CELL))), b.settings.waves);
  };
  walks.prints.update(dt, frame.map.id, walkers.all, groundAt, fallingOn(b, def) == Falling::Ash);
  walks.prints.build(walks.shown, walks.foam);
  b.scene.fill(Layer::Prints, walks.shown);
  b.scene.fill(Layer::Wakes, walks.foam);
}

}  // namespace voxel
