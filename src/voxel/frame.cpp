/*
 * Turns a captured picture of the flat map into a three-dimensional one. `drawFrame` passes one
 * `Frame` through the steps: whether the picture can be relied on, where the camera looks, which
 * land to show, then the people and the drawing. What must outlast a frame, such as the smoothed
 * floor and the times of jumps, stays in `Framing`.
 */
#include "voxel/frame.hpp"

#include "gen3/field/field.hpp"
#include "gen3/field/field_view.hpp"
#include "voxel/diorama.hpp"

namespace voxel {

std::optional<int> Diorama::darkness() const {
  const gen3::Field* field = gen3::Field::of(game);
  const std::optional<int> radius = field ? field->view->flashRadius() : std::nullopt;
  return radius.value_or(0) > 0 ? radius : std::nullopt;
}

// When the player crosses into another map, the game may switch its data over several frames. Nothing must be built or learned from those.
static void checkSettled(Diorama& b, Frame& frame) {
  // At four times the speed, the wait after a switch shrinks from .25 to .0625 seconds.
  const double toSwitch = .25 / b.frameState.gameSpeed, toJump = .3 / b.frameState.gameSpeed;  // seconds
  Framing& f = b.framing;
  const double now = b.now();
  if (f.map != frame.map.id) {
    f.map = frame.map.id;
    f.switchedAt = now;
    f.floor.reset();
    b.wholes.soon.reset();
  }
  // `defMap` changes only together with `def`. If the id goes from A to B while `def` is still
  // A's, `defMap` stays A, and the frame is late until `def` follows.
  if (f.def != frame.map.def) {
    f.def = frame.map.def;
    f.defMap = frame.map.id;
  }
  frame.late = f.defMap != frame.map.id;

  // Without an earlier offset the current one stands in for it, so the first frame does not count
  // as a jump.
  const Vector offset = playerFocus(b).value_or(frame.focus) - frame.focus, last = f.offset.value_or(offset);
  if (std::abs(offset.x - last.x) > 3 * CELL || std::abs(offset.y - last.y) > 3 * CELL) f.jumpedAt = now;
  f.offset = offset;

  std::string why;
  if (frame.late)
    why = "map data late";
  else if (now - f.switchedAt <= toSwitch)
    why = "map just switched";
  else if (now - f.jumpedAt < toJump)
    why = *format("camera jump %d,%d", std::floor(offset.x), std::floor(offset.y));
  else if (now - f.misalignedAt < toJump)
    why = "picture misaligned " + f.aligned;
  // A change from one reason to another keeps the time at which the unsettled spell began.
  if (f.unsettled.empty() && !why.empty()) f.unsettledSince = now;
  f.unsettled = why;
  frame.settled = why.empty();
}

static void aimCamera(Diorama& b, Frame& frame) {
  Framing& f = b.framing;
  const double floor = b.land.floor(frame.focus.x, frame.focus.y);
  f.floor = f.floor ? *f.floor + (floor - *f.floor) / 5 : floor;  // smoothed, so that the camera does not bob while surfing
  frame.focus.z = *f.floor;
  frame.camera = cameraAt(b, frame.focus);
  const WorldRect& seen = f.seen = frame.camera.visibleRect(40 * b.settings.heightScale, b.preset().view);
  auto cell = [](double px) { return int(std::floor(px / CELL)); };
  auto past = [](double px) { return int(std::ceil(px / CELL)); };
  f.cells = frame.cells = {cell(seen.x1) - 1, cell(seen.y1) - 3, past(seen.x2) + 1, past(seen.y2) + 1};  // tall objects lean into view
}

Result<bool> drawFrame(Diorama& b) {
  // The picture must be there, which `endWorld` checks first. It is taken out even if a later step
  // gives up.
  const CapturedFrame captured = *std::exchange(b.view.captured, std::nullopt);
  auto map = MapCells::current(b.game, b.maps);
  if (!map) return false;  // while the game changes maps
  Frame frame{.map = std::move(*map), .captured = captured, .focus = b.view.focus.value_or(Vector{})};
  checkSettled(b, frame);
  aimCamera(b, frame);
  if (!updateLand(b, frame)) return false;
  const std::vector<Figure> people = placePeople(b, frame);
  leavePrints(b, frame, people);
  partGrass(b, frame, people);
  setPeople(b, frame, people);
  Result<bool> drawn = drawPicture(b, frame);
  if (drawn) checkAtlas(b, people, frame.captured.h);
  return drawn;
}

}  // namespace voxel
