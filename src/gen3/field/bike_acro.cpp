// The trick bicycle: turns the last presses into wheelies, hops and jumps.
#include "gen3/field/bike.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/player.hpp"

namespace gen3 {

// Durations in frames, handed to stepTo or startAction: a wheelie step takes 8 where a plain ride
// step takes 6, and a ledge hop lasts twice as long as a level one.
static constexpr int RIDE = 6, WHEELIE = 8, HOP = 16, LEDGE = 32;

// --- the last eight presses

static void recordInput(uint32_t entry, uint32_t& history, std::array<uint8_t, 8>& timers, int& speed) {
  // Each press takes four bits with the newest lowest, so 32 bits hold eight entries, and
  // timers[i] belongs to the i-th nibble. Letting go is an entry too: pressing 2, releasing and
  // pressing 2 again ends in 0x202. An entry must therefore fit in 0..15.
  constexpr uint32_t NEWEST = 0xF;
  if (entry == (history & NEWEST)) {
    // The count stops at 255, because wrapping to 0 would make a long hold look like a fresh press
    // to jumpDirection.
    if (timers[0] < 255) ++timers[0];
    return;
  }
  // The ranges overlap, so the copy runs from the back. The oldest timer drops out just as the
  // shift below drops the top nibble, which keeps the two in step.
  std::copy_backward(timers.begin(), timers.end() - 1, timers.end());
  timers[0] = 1;
  history = history << 4 | entry;
  // A change of direction or buttons puts the speed back to STANDING, the value riding requires
  // before it raises a moving wheelie.
  speed = Bike::STANDING;
}

void Bike::historyUpdate(const core::Input* input) {
  // While the field is locked neither history nor timers advance, so a press keeps the age it had
  // when the lock began.
  if (field_.isLocked()) return;
  const std::string_view dir = Player::heldDirection(input);
  recordInput(dir.empty() ? 0 : uint32_t(directionNumber(dir)), state.dirHistory, state.dirTimers, state.speed);
  // B alone gives 2 and A with B gives 3. jumpDirection compares with exactly 2, so the order of
  // BITS matters and a second button spoils the jump.
  uint32_t buttons = 0;
  static constexpr std::string_view BITS[] = {"a", "b", "select", "start"};
  for (size_t bit = 0; bit < std::size(BITS); ++bit)
    if (input && input->isDown(BITS[bit])) buttons |= 1u << bit;
  recordInput(buttons, state.abHistory, state.abTimers, state.speed);
}

// Gives the direction held now if B alone is held too and both entries are at most 4 updates old;
// otherwise an empty view. With the direction held for 3 updates and B for 5, the answer is empty.
// The two may be pressed in either order.
std::string_view Bike::jumpDirection() const {
  constexpr uint32_t B_ALONE = 2;
  constexpr int WINDOW = 4;
  const int dir = int(state.dirHistory & 0xF);
  if ((state.abHistory & 0xF) != B_ALONE || !dir || state.dirTimers[0] > WINDOW || state.abTimers[0] > WINDOW) return {};
  return directionName(dir);
}

// --- from input to a transition

auto Bike::acroInput(std::string_view dir, Held held) -> Transition {
  using Handler = Transition (Bike::*)(std::string_view, Held);
  // Indexed by acroState without a range check, so the order here must match the values of the
  // states. A handler may change the state and dispatch again within the same input; the longest
  // such chain is sideJump, riding, turning.
  static constexpr Handler HANDLERS[] = {&Bike::riding,        &Bike::turning,  &Bike::wheelieStanding, &Bike::bunnyHop,
                                         &Bike::wheelieMoving, &Bike::sideJump, &Bike::turnJump};
  const Handler handler = HANDLERS[state.acroState];  // in a call straight from the table GCC 12 checks an uninitialized index
  return (this->*handler)(dir, held);
}

auto Bike::riding(std::string_view dir, Held held) -> Transition {
  const std::string_view now = movementDirection();
  // turning and wheelieStanding count in this same field, so it has to be zero before either state
  // is entered from here.
  state.frameCounter = 0;
  if (dir.empty()) {
    state.running = NOT_MOVING;
    // From a standstill only held.bNew raises the front wheel, whereas the moving wheelie below
    // accepts held.b.
    if (!held.bNew) return {"face", now};
    state.acroState = WHEELIE_STANDING;
    return {"normalToWheelie", now};
  }
  if (dir == now && held.b && state.speed == STANDING) {
    ++state.speed;
    state.acroState = WHEELIE_MOVING;
    return {"wheelieRisingMoving", dir};
  }
  // A rider who is already MOVING skips this and steers into the new direction at once through
  // "moving". Only one who is not moving passes through TURNING, which leaves time for a jump.
  if (dir != now && state.running != MOVING) {
    state.acroState = TURNING;
    state.newDirBackup = dir;
    state.running = NOT_MOVING;
    // Dispatching at once makes this input the first that turning counts.
    return acroInput(dir, held);
  }
  state.running = MOVING;
  return {"moving", dir};
}

// Waits for a jump before it turns. The first six calls face the old way unless jumpDirection
// matches the wanted direction; the seventh gives up waiting and turns. It uses newDirBackup and
// not its argument, so the turn goes through even if the key is released meanwhile.
auto Bike::turning(std::string_view, Held) -> Transition {
  constexpr int PATIENCE = 6;
  const std::string_view now = movementDirection(), to = state.newDirBackup;
  if (++state.frameCounter > PATIENCE) {
    state.running = TURN_DIRECTION;
    state.acroState = RIDING;
    resetSpeed();
    return {"turnDirection", to};
  }
  if (to != jumpDirection()) return {"face", now};
  resetSpeed();
  state.speed = NORMAL;
  // Facing up, a jump towards down is a turn jump, while left or right is a side jump.
  if (to == directionOf(now)->opposite) {
    state.acroState = TURN_JUMP;
    return {"turnJump", to};
  }
  state.running = MOVING;
  state.acroState = SIDE_JUMP;
  return {"sideJump", to};
}

// Holding B counts towards the bunny hop, which starts on the 40th counted call and takes
// precedence over any direction. Without B the wheel comes down, except on a bumpy slope, where
// the wheelie stays up with its counter at zero and the directions below still apply.
auto Bike::wheelieStanding(std::string_view dir, Held held) -> Transition {
  constexpr int PATIENCE = 40;
  const std::string_view now = movementDirection();
  state.running = NOT_MOVING;
  if (held.b) {
    ++state.frameCounter;
  } else {
    state.frameCounter = 0;
    if (!isOnBumpySlope()) {
      state.acroState = RIDING;
      resetSpeed();
      return {"wheelieToNormal", now};
    }
  }
  if (state.frameCounter >= PATIENCE) {
    state.acroState = BUNNY_HOP;
    resetSpeed();
    return {"wheelieHoppingStanding", now};
  }
  if (dir == now) {
    state.running = MOVING;
    state.acroState = WHEELIE_MOVING;
    resetSpeed();
    return {"wheelieMoving", dir};
  }
  if (dir.empty()) return {"wheelieIdle", now};
  // Another direction only turns the rider on the spot. The state stays WHEELIE_STANDING, so the
  // count towards the bunny hop goes on.
  state.running = TURN_DIRECTION;
  return {"wheelieIdle", dir};
}

auto Bike::bunnyHop(std::string_view dir, Held held) -> Transition {
  const std::string_view now = movementDirection();
  if (!held.b) {
    resetSpeed();
    // On a bumpy slope releasing B must not end the wheelie. wheelieStanding handles the same
    // input, clears the counter and keeps the wheel up.
    if (isOnBumpySlope()) {
      state.acroState = WHEELIE_STANDING;
      return acroInput(dir, held);
    }
    state.running = NOT_MOVING;
    state.acroState = RIDING;
    return {"wheelieToNormal", now};
  }
  if (dir.empty()) {
    state.running = NOT_MOVING;
    return {"wheelieHoppingStanding", now};
  }
  // From standing, a new direction first gives a hop on the spot that way; a rider already MOVING
  // hops straight into it.
  if (dir != now && state.running != MOVING) {
    state.running = TURN_DIRECTION;
    return {"wheelieHoppingStanding", dir};
  }
  state.running = MOVING;
  return {"wheelieHoppingMoving", dir};
}

auto Bike::wheelieMoving(std::string_view dir, Held held) -> Transition {
  const std::string_view facing = directionName(directionNumber(field_.game.player->facing));
  // True only for a rider who is not MOVING and presses another direction: that turns on the spot,
  // while a moving rider simply steers.
  const bool turns = !dir.empty() && dir != facing && state.running != MOVING;
  if (!held.b) {
    resetSpeed();
    if (isOnBumpySlope()) {
      state.acroState = WHEELIE_STANDING;
      return acroInput(dir, held);
    }
    state.acroState = RIDING;
    // With B released, no direction or a turn on the spot ends the wheelie in place; otherwise the
    // wheel comes down during one more step.
    state.running = dir.empty() || turns ? NOT_MOVING : MOVING;
    if (dir.empty()) return {"wheelieToNormal", facing};
    return {turns ? "wheelieToNormal" : "wheelieLoweringMoving", dir};
  }
  if (dir.empty()) {
    state.acroState = WHEELIE_STANDING;
    state.running = NOT_MOVING;
    resetSpeed();
    return {"wheelieIdle", facing};
  }
  state.running = turns ? NOT_MOVING : MOVING;
  return {turns ? "wheelieIdle" : "wheelieMoving", dir};
}

// Runs on the first input after a side jump. It lifts the lock set by jumpSideways and brings
// moveDir back to facing, since the jump moved the rider one way while they looked another. The
// input then counts as ordinary riding.
auto Bike::sideJump(std::string_view dir, Held held) -> Transition {
  PlayerState& avatar = *field_.game.player;
  avatar.facingLocked = false;
  avatar.moveDir = avatar.facing;
  state.acroState = RIDING;
  return acroInput(dir, held);
}

auto Bike::turnJump(std::string_view dir, Held held) -> Transition {
  state.acroState = RIDING;
  return acroInput(dir, held);
}

// --- carrying transitions out

void Bike::animateOnSpot(std::string_view dir, int frames, std::string_view anim, std::string_view jump) {
  faceDir(dir);
  field_.player->startAction({.frames = frames, .jump = jump, .acroAnim = table({{"kind", anim}, {"clock", 0}})});
}

void Bike::idleWheelie(std::string_view dir) {
  faceDir(dir);
  Ref<Table>& anim = field_.game.player->acroAnim;
  // This can run on input after input while the wheelie idles. A paused animation is kept, because
  // a new table would set its clock back to 0 each time.
  if (!anim || !anim->get("paused").truthy()) anim = table({{"kind", "pedal"}, {"clock", 0}, {"paused", true}});
}

void Bike::endWheelie(std::string_view dir) {
  faceDir(dir);
  // The animation is cleared only when the action ends, and the callback holds `this`, so the bike
  // must outlive the action.
  field_.player->startAction({.frames = WHEELIE, .acroAnim = table({{"kind", "standBack"}, {"clock", 0}}), .done = [this] {
                                field_.game.player->acroAnim = nullptr;
                              }});
}

void Bike::standingHop(std::string_view dir) {
  field_.player->play("SE_BIKE_HOP");
  animateOnSpot(dir, HOP, "back", "low");
}

void Bike::rideForward(std::string_view dir) {
  // The collision is looked up before faceDir, so at a rotating gate that refuses the way the
  // rider does not even turn.
  const Collision kind = collision(dir);
  if (kind == LEDGE_JUMP) return jumpLedge(dir);
  if (kind == ROTATING_GATE) return;
  if (blocks(kind)) return bump(dir);
  faceDir(dir);
  if (!stepTo(dir, RIDE)) bump(dir);
}

static bool blocksHop(Bike::Collision kind) {
  // A range test on the enumeration: the kinds from IMPASSABLE to OBJECT_EVENT must stay next to
  // each other, and a kind inserted between them would block hops too.
  return (kind >= Bike::IMPASSABLE && kind <= Bike::OBJECT_EVENT) || kind == Bike::ISOLATED_VERTICAL_RAIL ||
         kind == Bike::ISOLATED_HORIZONTAL_RAIL;
}

void Bike::hopForward(std::string_view dir) {
  const Collision kind = collision(dir);
  if (kind == ROTATING_GATE) return;
  if (kind == LEDGE_JUMP) return hopOverLedge(dir);
  // A blocked hop is done on the spot instead of bumping, so the bunny hop keeps its rhythm.
  if (blocksHop(kind)) return standingHop(dir);
  field_.player->play("SE_BIKE_HOP");
  faceDir(dir);
  stepTo(dir, HOP, {.jump = "low", .anim = "back"});
}

// A jump to the side without turning: off a rail, never along it.
void Bike::jumpSideways(std::string_view dir) {
  const Collision kind = collision(dir);
  const bool upright = dir == "up" || dir == "down";
  // Up or down onto a vertical rail is along it, and so is left or right onto a horizontal one.
  const bool along =
      upright ? kind == VERTICAL_RAIL || kind == ISOLATED_VERTICAL_RAIL : kind == HORIZONTAL_RAIL || kind == ISOLATED_HORIZONTAL_RAIL;
  // Relies on the order of the enumeration: kinds below ISOLATED_VERTICAL_RAIL other than NONE
  // refuse the jump, those from it upwards allow it unless they lie along the jump. Left onto
  // ISOLATED_VERTICAL_RAIL jumps; up onto it does not.
  if (along || (kind != NONE && kind < ISOLATED_VERTICAL_RAIL))
    return faceWithoutTrick(canFaceDir(dir, behaviorHere()) ? dir : movementDirection());
  field_.player->play("SE_BIKE_HOP");
  // Set before faceDir, so the lock already holds when that call runs; sideJump releases it.
  field_.game.player->facingLocked = true;
  faceDir(dir);
  stepTo(dir, HOP, {.jump = "normal"});
}

void Bike::jumpAndTurn(std::string_view dir) {
  field_.player->play("SE_BIKE_HOP");
  // `dir` is where the rider will look afterwards. The action starts facing the opposite way and
  // gets `dir` as its turn, and no step to another cell is asked for.
  faceDir(directionOf(dir)->opposite);
  field_.player->startAction({.frames = HOP, .jump = "normal", .turn = dir});
}

// Shared by raising and continuing a wheelie, which differ only in the animation. A wall gives a
// sound and pedalling on the spot, or a silent idle on a bumpy slope; whatever else blocks does
// nothing.
void Bike::rideWheelie(std::string_view dir, std::string_view anim) {
  const Collision kind = collision(dir);
  if (kind == LEDGE_JUMP) return hopOverLedge(dir);
  if (kind == WHEELIE_HOP) return idleWheelie(dir);
  if (kind >= IMPASSABLE && kind <= OBJECT_EVENT) {
    if (isOnBumpySlope()) return idleWheelie(dir);
    field_.player->play("SE_WALL_HIT");
    return animateOnSpot(dir, WHEELIE, "pedal");
  }
  if (blocks(kind)) return;
  faceDir(dir);
  stepTo(dir, WHEELIE, {.anim = anim});
  // riding enters WHEELIE_MOVING without setting this. Without it wheelieMoving would take the
  // next change of direction for a turn on the spot.
  state.running = MOVING;
}

void Bike::hopOverLedge(std::string_view dir) {
  field_.player->play("SE_BIKE_HOP");
  faceDir(dir);
  stepTo(dir, LEDGE, {.jump = "high", .anim = "back"});
}

void Bike::lowerWheelie(std::string_view dir) {
  const Collision kind = collision(dir);
  if (kind == LEDGE_JUMP) return jumpLedge(dir);
  if (kind == ROTATING_GATE) return;
  if (blocks(kind)) return endWheelie(dir);
  faceDir(dir);
  stepTo(dir, WHEELIE, {.anim = "standBack"});
}

// Nobody can turn on a rail: there `otherwise` is done instead, in the direction of travel.
void Bike::acroAct(const Transition& transition) {
  using Act = void (Bike::*)(std::string_view dir);
  // Names must equal those the handlers return; a name with no row does nothing. Where `otherwise`
  // is null the rail test is skipped, and jumpSideways makes that test itself.
  struct Row {
    std::string_view name;
    Act act, otherwise;
  };
  static constexpr Act START = &Bike::startWheelie, RAISE = &Bike::startMovingWheelie, KEEP = &Bike::continueWheelie;
  static constexpr Row ROWS[] = {{"face", &Bike::faceWithoutTrick, nullptr},
                                 {"turnDirection", &Bike::faceWithoutTrick, &Bike::faceWithoutTrick},
                                 {"moving", &Bike::rideForward, &Bike::faceWithoutTrick},
                                 {"normalToWheelie", START, START},
                                 {"wheelieToNormal", &Bike::endWheelie, &Bike::endWheelie},
                                 {"wheelieIdle", &Bike::idleWheelie, &Bike::idleWheelie},
                                 {"wheelieHoppingStanding", &Bike::standingHop, &Bike::standingHop},
                                 {"wheelieHoppingMoving", &Bike::hopForward, &Bike::standingHop},
                                 {"sideJump", &Bike::jumpSideways, nullptr},
                                 {"turnJump", &Bike::jumpAndTurn, nullptr},
                                 {"wheelieMoving", KEEP, &Bike::idleWheelie},
                                 {"wheelieRisingMoving", RAISE, START},
                                 {"wheelieLoweringMoving", &Bike::lowerWheelie, &Bike::endWheelie}};
  for (const Row& row : ROWS) {
    if (row.name != transition.name) continue;
    if (row.otherwise && !canFaceDir(transition.dir, behaviorHere())) return (this->*row.otherwise)(movementDirection());
    return (this->*row.act)(transition.dir);
  }
}

void Bike::startWheelie(std::string_view dir) { animateOnSpot(dir, WHEELIE, "back"); }
void Bike::startMovingWheelie(std::string_view dir) { rideWheelie(dir, "back"); }
void Bike::continueWheelie(std::string_view dir) { rideWheelie(dir, "pedal"); }

}  // namespace gen3
