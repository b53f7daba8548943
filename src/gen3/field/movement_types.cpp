/*
 * Moves people of the map cell by cell. For a person at rest, `think` looks up its movement type,
 * counts down the pause and may turn the person or start a step with `begin`. `advance` then
 * shifts the pixels a little on each call and ends the step through `place`. Until then the cell
 * is still the one being left and the target the one being entered; at rest both are equal.
 */
#include "gen3/field/movement_types.hpp"

#include <algorithm>
#include <cmath>

namespace gen3 {

// --- movement of a person

void Person::place(Cell at) {
  cellX = targetX = at.x;
  cellY = targetY = at.y;
  px = at.x * CELL;
  py = at.y * CELL;
  moving = false;
  if (height) {
    raiseY = height = 0;
    jumpArc = {};
  }
}

void Person::turn(std::string_view dir) {
  if (const Direction* way = directionOf(dir); way && !facingLocked) facing = way->name;
}

void Person::begin(Cell to, std::string_view dir, int steps, int jump) {
  turn(dir);
  targetX = to.x;
  targetY = to.y;
  moving = true;
  // `advance` divides by this, so it must not be zero.
  frames = std::max(steps, 1);
  elapsed = 0;
  height = jump;
  stepFlip = !stepFlip;
  if (jump) jumpArc = Value(table({{"shadow", true}}));
}

bool Person::advance() {
  ++elapsed;
  // Multiplied before the division, since whole numbers would otherwise lose the fraction.
  const int dx = (targetX - cellX) * CELL * elapsed / frames, dy = (targetY - cellY) * CELL * elapsed / frames;
  px = cellX * CELL + dx;
  py = cellY * CELL + dy;
  // An arc that is 0 at both ends and highest halfway: height 12 over 16 frames gives -12 at frame
  // 8.
  if (height) raiseY = -4 * height * elapsed * (frames - elapsed) / (frames * frames);
  if (elapsed < frames) return false;
  place({targetX, targetY});
  if (const std::string_view way = std::exchange(turnsTo, {}); !way.empty()) turn(way);
  return true;
}

int Person::walkPhase() const {
  constexpr int SHORTEST = 8;  // in quicker steps the feet alternate from cell to cell
  if (!moving || height) return 0;
  return frames < SHORTEST ? stepFlip : elapsed < frames / 2;
}

// --- types

enum class Way { Stand, Look, Wander, Pace };
struct Type {
  Way way = Way::Stand;
  std::string_view facing = "down";
  int first = 0, count = 4;  // the range of directions that it uses, of four
};
// The position in the table is the type number. `first` and `count` pick from `DIRECTIONS`, so
// these rows depend on its order.
static constexpr Type TYPES[] = {{},
                                 {Way::Look},
                                 {Way::Wander},
                                 {Way::Wander, "up", 0, 2},
                                 {Way::Wander, "down", 0, 2},
                                 {Way::Wander, "left", 2, 2},
                                 {Way::Wander, "right", 2, 2},
                                 {Way::Stand, "up"},
                                 {Way::Stand, "down"},
                                 {Way::Stand, "left"},
                                 {Way::Stand, "right"}};
static constexpr Type PACES[] = {{Way::Pace, "up"}, {Way::Pace, "down"}, {Way::Pace, "left"}, {Way::Pace, "right"}};
static constexpr int FIRST_PACE = 25, LAST_PACE = 32;

// 25 to 32 run through `PACES` twice, so 25 and 29 both face up. An unlisted number stands and
// faces down.
static constexpr Type typeOf(int type) {
  if (type >= 0 && type < int(std::size(TYPES))) return TYPES[type];
  return type >= FIRST_PACE && type <= LAST_PACE ? PACES[(type - FIRST_PACE) % 4] : Type{};
}

std::string_view MovementTypes::initialFacing(int type) { return typeOf(type).facing; }

static constexpr int WALK = 16, PAUSE = 32;

static bool isInRange(const Person& person, Cell to) {
  const Cell way = to - person.home;
  return !person.range || (std::abs(way.x) <= person.range && std::abs(way.y) <= person.range);
}

static bool walk(Person& person, const Direction& dir, const MovementTypes::Ground& ground) {
  const Cell to = person.cell() + dir.delta;
  if (!ground.free(person, to, dir.name)) return false;
  person.begin(to, dir.name, WALK);
  return true;
}

static void pace(Person& person, const MovementTypes::Ground& ground) {
  const Direction& ahead = *directionOf(person.facing);
  if (walk(person, ahead, ground) || walk(person, *directionOf(ahead.opposite), ground)) return;
  // Blocked both ways: tries again after 16 steps.
  person.wait = WALK;
}

// A pause, then a direction. Each random number is drawn only when it is needed.
void MovementTypes::think(Person& person, const Ground& ground) {
  const Type type = typeOf(person.movement);
  if (type.way == Way::Stand) return;
  if (person.wait > 0 && --person.wait > 0) return;
  if (type.way == Way::Pace) return pace(person, ground);
  // Takes turns: one pass draws a pause of 32, 64, 96 or 128 steps and returns, the next one draws
  // a direction.
  if (!std::exchange(person.rested, !person.rested)) {
    person.wait = PAUSE * (1 + ground.chance.draw(0, 3));
    return;
  }
  const Direction& dir = DIRECTIONS[type.first + ground.chance.draw(0, type.count - 1)];
  person.turn(dir.name);
  // The turn has already happened, so a person that is blocked or at the edge of its range still
  // looks that way.
  if (type.way == Way::Wander && isInRange(person, person.cell() + dir.delta)) walk(person, dir, ground);
}

}  // namespace gen3
