// How touches and the crown are understood. The drawing, its hints and the switch for 3D: watch_gestures_draw.cpp.
#include "touch/watch_gestures.hpp"

#include <algorithm>
#include <cmath>

#include "base/guard.hpp"
#include "host/clock.hpp"
#include "host/system.hpp"

namespace touch {

// Names of sources; each holds one button.
static constexpr std::string_view WALK = "watch:dir", RUN = "watch:run", PAIR_WALK = "watch:two_dir";

// Each button has a source of its own, so that taps of different buttons may overlap without
// ending one another. An unknown button gives an empty source.
static std::string_view tapSource(std::string_view button) {
  static constexpr std::string_view SOURCES[] = {"watch:tap:a",     "watch:tap:b",      "watch:tap:l",  "watch:tap:r",
                                                 "watch:tap:start", "watch:tap:select", "watch:tap:up", "watch:tap:down"};
  static constexpr size_t PREFIX = std::string_view("watch:tap:").size();
  for (std::string_view source : SOURCES)
    if (source.substr(PREFIX) == button) return source;
  return {};
}

void WatchGestures::init(core::Game* game, std::function<void(std::string_view, bool)>, std::function<bool()> freeRoam) {
  reset();
  game_ = game;
  freeRoam_ = std::move(freeRoam);
  directionSince_ = 0;
  lastActivity_ = links_.clock.now();
  hintShown_ = false;
  hintUntil_ = NEVER;
  debug_ = watch_.config.debugOverlay;
}

void WatchGestures::reset() {
  // The list is emptied before the releases go out, so hold() finds none of the old entries while
  // they run.
  for (const Hold& held : std::exchange(holds_, {})) links_.input.sourceRelease(held.button, held.source);
  fingers_.clear();
  primary_.reset();
  pair_.reset();
  direction_ = {};
  running_ = false;
}

void WatchGestures::activity() {
  lastActivity_ = links_.clock.now();
  hintUntil_ = NEVER;
}

bool WatchGestures::freeRoam() {
  if (!game_ || !freeRoam_) return false;
  // A callback from which guard brings back no result counts as "not roaming".
  const auto free = guard([&] { return freeRoam_(); });
  return free && *free;
}

// --- buttons

WatchGestures::Hold* WatchGestures::hold(std::string_view source) {
  // The pointer leads into holds_, so it must not be used after a press or release has changed the
  // list.
  const auto found = std::find_if(holds_.begin(), holds_.end(), [&](const Hold& h) { return h.source == source; });
  return found == holds_.end() ? nullptr : &*found;
}

void WatchGestures::press(std::string_view source, std::string_view button) {
  // A source that already holds a button keeps it, even if another one is asked for. To change
  // buttons, callers release first.
  if (hold(source)) return;
  holds_.push_back({source, button, {}});
  links_.input.sourcePress(button, source);
}

void WatchGestures::release(std::string_view source) {
  const Hold* held = hold(source);
  if (!held) return;
  // Copied out first, because the erase invalidates `held`.
  const std::string_view button = held->button;
  holds_.erase(holds_.begin() + (held - holds_.data()));
  links_.input.sourceRelease(button, source);
}

void WatchGestures::releaseAt(std::string_view source, double time) {
  // Only notes the time; tick() does the release once it has come. A source that holds nothing is
  // left alone.
  if (Hold* held = hold(source)) held->until = time;
}

// Releases the button first, so that each of several fast taps is a press.
void WatchGestures::tap(std::string_view button, bool felt) {
  const std::string_view source = tapSource(button);
  release(source);
  press(source, button);
  releaseAt(source, links_.clock.now() + watch_.config.tapHold);
  if (!felt) return;
  flash(button);
  if (button != "a" && button != "b") links_.system.vibrate(0.015);
}

void WatchGestures::setDirection(std::string_view direction) {
  const Hold* held = hold(WALK);
  // The same direction is no change, unless its hold has a timed end, as endWalk() may leave it:
  // then the old hold is ended now and a given direction is pressed afresh.
  if (direction == direction_ && !(held && held->until)) return;
  release(WALK);
  direction_ = direction;
  if (direction.empty()) return;
  press(WALK, direction);
  directionSince_ = links_.clock.now();
}

// A flick is held long enough for one step, however short it was.
void WatchGestures::endWalk() {
  if (direction_.empty()) return;
  // With a minHold of 0.14, a direction pressed at 5.00 and let go at 5.05 is held until 5.14; let
  // go at 5.30, it ends at once.
  const double least = directionSince_ + watch_.config.minHold;
  if (least > links_.clock.now())
    releaseAt(WALK, least);
  else
    release(WALK);
  // Cleared even while the hold runs out, so that the next finger starts without a direction.
  direction_ = {};
}

// The direction of a stroke. Near a diagonal it keeps its axis.
std::string_view WatchGestures::directionOf(Point d, std::string_view current) {
  // The current axis wins until the other is more than 1.25 times as long: walking left, a stroke
  // of (-10, 12) stays left, but (-10, 13) turns down. The sign comes from the stroke itself, so
  // left may become right at once. With no current direction, a tie goes sideways.
  static constexpr double KEEP = 1.25;
  const double x = std::abs(d.x), y = std::abs(d.y);
  const bool across = current == "left" || current == "right", along = current == "up" || current == "down";
  const bool horizontal = (across && x * KEEP >= y) || (!(along && y * KEEP >= x) && x >= y);
  if (horizontal) return d.x < 0 ? "left" : "right";
  return d.y < 0 ? "up" : "down";
}

std::string_view WatchGestures::tapButton(double x, double y) {
  const auto [cx, cy, r] = watch_.face();
  // With a radius of 100 and the default config, the middle band reaches 45 units up and down from
  // the centre, and "select" takes the 60 units between L and R in the upper cap.
  const double band = watch_.config.tapBand * r, side = watch_.config.shoulderX * r;
  if (y <= cy - band) return x <= cx - side ? "l" : x >= cx + side ? "r" : "select";
  if (y >= cy + band) return "start";
  return x >= cx ? "a" : "b";
}

// --- fingers

WatchGestures::Finger* WatchGestures::finger(int id) {
  const auto found = std::find_if(fingers_.begin(), fingers_.end(), [&](const Finger& f) { return f.id == id; });
  return found == fingers_.end() ? nullptr : &*found;
}

bool WatchGestures::touchpressed(int id, double x, double y) {
  activity();
  const double now = links_.clock.now(), window = watch_.config.twoFingerWindow;
  // A second press with a known id replaces the old finger, whose release was never seen.
  std::erase_if(fingers_, [&](const Finger& f) { return f.id == id; });
  Finger landed{.id = id, .kind = Finger::Ignored, .anchor = {x, y}, .at = {x, y}, .since = now, .stroke = {}};
  Finger* first = primary_ ? finger(*primary_) : nullptr;
  // Further fingers join the count for twice the window, 0.7 s by default, but stay Ignored. They
  // mark the pair as done, which rules out its swipe, its run and the drawer; liftPair() then goes
  // by the count.
  if (pair_ && (!pair_->done || pair_->fingers > 2) && now - pair_->since < 2 * window) {
    pair_->done = true;
    ++pair_->fingers;
  } else if (!first) {
    landed.kind = Finger::Pending;
    primary_ = id;
  } else if (first->kind == Finger::Pending && !pair_ && now - first->since < window) {
    // Only a first finger that has neither walked nor been lifted can form a pair. A finger that
    // lands beside a walking one stays Ignored.
    first->kind = landed.kind = Finger::OfPair;
    const Point middle{(first->at.x + x) / 2, (first->at.y + y) / 2};
    pair_ = Pair{.from = middle, .at = middle, .since = now, .direction = {}};
  }
  // Comes after the last use of `first`, which points into fingers_ and may be invalid once the
  // list grows.
  fingers_.push_back(landed);
  tick();
  return true;
}

void WatchGestures::touchmoved(int id, double x, double y) {
  Finger* moved = finger(id);
  // Ignored fingers do not count as activity here, so they cannot keep the display awake by
  // moving.
  if (!moved || moved->kind == Finger::Ignored) return;
  activity();
  moved->at = {x, y};
  if (moved->kind == Finger::OfPair) {
    if (pair_) movePair();
    return;
  }
  steer(*moved);
  tick();
}

// The finger is a stick whose middle trails behind it, so that a short stroke turns the walk however far it has gone.
void WatchGestures::steer(Finger& f) {
  const double r = radius(), swipe = watch_.config.swipe * r;
  if (f.kind == Finger::Walking && !direction_.empty()) {
    // `stroke` is where the latest stroke began, apart from `anchor`, the middle of the stick. The
    // first measures turns, the second how far the stick is pushed.
    if (!f.stroke) f.stroke = f.at;
    const Point d{f.at.x - f.stroke->x, f.at.y - f.stroke->y};
    const double length = std::hypot(d.x, d.y), turn = watch_.config.turn * r;
    if (length >= turn && length > 0) {
      auto behind = [&](double distance) { return Point{f.at.x - d.x * distance / length, f.at.y - d.y * distance / length}; };
      const double larger = std::max(std::abs(d.x), std::abs(d.y)), smaller = std::min(std::abs(d.x), std::abs(d.y));
      // Only a stroke clearly along one axis turns the walk: (4, -6) does, (5, -6) does not.
      if (directionOf(d) != direction_ && larger >= 1.5 * smaller) {
        // The middle moves to just behind the finger along the new stroke. At 1.2 swipes it is far
        // enough for the checks below to keep walking, in the new direction.
        f.anchor = behind(1.2 * swipe);
        f.stroke = f.at;
      } else if (length > 2 * turn) {
        // A long stroke that does not turn drags its start along, so that the next turn is again
        // measured over a short way.
        f.stroke = behind(turn);
      }
    }
  }
  Point d{f.at.x - f.anchor.x, f.at.y - f.anchor.y};
  double distance = std::hypot(d.x, d.y);
  if (const double most = watch_.config.joystickMax * r; distance > most) {
    // Pulls the middle along: at radius 100 and a joystickMax of 0.25, a finger 40 units away
    // moves it 15 units closer.
    d = {d.x * most / distance, d.y * most / distance};
    f.anchor = {f.at.x - d.x, f.at.y - d.y};
    distance = most;
  }
  if (f.kind == Finger::Pending) {
    if (distance < swipe) return;
    f.kind = Finger::Walking;
    f.stroke = f.at;
    setDirection(directionOf(d));
  } else if (distance < 0.5 * swipe) {
    if (!direction_.empty()) setDirection({});
  } else if (distance >= 0.8 * swipe || !direction_.empty()) {
    setDirection(directionOf(d, direction_));
  }
}

void WatchGestures::movePair() {
  Point sum;
  int count = 0;
  for (const Finger& f : fingers_)
    if (f.kind == Finger::OfPair) {
      sum = {sum.x + f.at.x, sum.y + f.at.y};
      ++count;
    }
  Pair& pair = *pair_;
  // The count is at least 1, since a finger of the pair has just moved. As the middle counts, one
  // finger must travel two swipes if the other rests, and opposite movements cancel out.
  pair.at = {sum.x / count, sum.y / count};
  const Point d{pair.at.x - pair.from.x, pair.at.y - pair.from.y};
  // Once running, a middle that comes back within a swipe keeps the last direction. The game is
  // asked last, when all else allows the run.
  if (pair.done || pair.fingers > 2 || std::hypot(d.x, d.y) < watch_.config.swipe * radius() || !freeRoam()) return;
  if (!pair.running) {
    pair.running = running_ = true;
    press(RUN, "b");
    flash(B);
  }
  const std::string_view direction = directionOf(d, pair.direction);
  if (direction == pair.direction) return;
  pair.direction = direction;
  release(PAIR_WALK);
  press(PAIR_WALK, direction);
}

void WatchGestures::stopRunning() {
  pair_->running = running_ = false;
  pair_->direction = {};
  // Keeps the finger that is still down from starting the run again.
  pair_->done = true;
  release(RUN);
  release(PAIR_WALK);
}

// One of the two fingers was lifted, which decides what the gesture meant.
void WatchGestures::liftPair() {
  if (pair_->running) return stopRunning();
  Pair& pair = *pair_;
  const double now = links_.clock.now(), age = now - pair.since, swipe = watch_.config.swipe * radius();
  const double dx = pair.at.x - pair.from.x, dy = pair.at.y - pair.from.y;
  const bool still = std::abs(dx) < swipe && std::abs(dy) < swipe;
  // Set at the first lift, so that the second one does not repeat the gesture. It is already set
  // if the drawer's time was reached or a third finger came.
  if (!std::exchange(pair.done, true)) {
    if (std::abs(dx) >= swipe && std::abs(dx) > std::abs(dy)) {
      twoTaps_ = 0;
      tap(dx < 0 ? "l" : "r");
    } else if (age < 0.45 && still) {
      // Counts two-finger taps that follow one another within twoTapGap, 0.6 s by default: lifts
      // at 1.0, 1.5 and 2.0 count 1, 2, 3 and switch 3D.
      twoTaps_ = now - lastTwoTap_ < watch_.config.twoTapGap ? twoTaps_ + 1 : 1;
      lastTwoTap_ = now;
      if (twoTaps_ == 3) {
        twoTaps_ = 0;
        lastTwoTap_ = NEVER;
        toggle3D();
      }
    }
  }
  // From here on only three or more fingers matter, and `decided` lets just the first lift count.
  if (pair.fingers == 2 || std::exchange(pair.decided, true) || age >= 0.6 || !still) return;
  if (pair.fingers > 3) {
    debug_ = !debug_;
    lastThreeTap_ = NEVER;
  } else if (now - lastThreeTap_ < watch_.config.threeTapGap) {
    lastThreeTap_ = NEVER;
    toggle3D();
  } else {
    lastThreeTap_ = now;
  }
}

void WatchGestures::touchreleased(int id, double x, double y) {
  const Finger* known = finger(id);
  if (!known) return;
  // A copy, because the finger leaves the list before its gesture is judged.
  Finger lifted = *known;
  lifted.at = {x, y};  // a fast flick may have no other movement
  std::erase_if(fingers_, [&](const Finger& f) { return f.id == id; });
  lastLift_ = links_.clock.now();
  activity();
  const bool first = primary_ == id;
  if (first) primary_.reset();
  if (lifted.kind == Finger::OfPair) {
    if (pair_) liftPair();
    // The pair lasts until both its fingers are up; Ignored ones do not prolong it.
    if (std::none_of(fingers_.begin(), fingers_.end(), [](const Finger& f) { return f.kind == Finger::OfPair; })) pair_.reset();
  } else if (lifted.kind == Finger::Pending) {
    const Point d{lifted.at.x - lifted.anchor.x, lifted.at.y - lifted.anchor.y};
    // A flick needs less than a swipe: at radius 100 and the default config 7.8 units instead of
    // 12. Setting and at once ending the direction gives it the minimum hold.
    if (std::hypot(d.x, d.y) >= 0.65 * watch_.config.swipe * radius()) {
      setDirection(directionOf(d));
      endWalk();
    } else {
      // The place where the finger landed chooses the button, not where it slid to.
      tap(tapButton(lifted.anchor.x, lifted.anchor.y));
    }
  } else if (lifted.kind == Finger::Walking) {
    endWalk();
    release(RUN);
    running_ = false;
  }
  tick();
}

// --- time

// Call it last everywhere: the drawer that it may open forgets every finger.
void WatchGestures::tick() {
  const double now = links_.clock.now();
  if (pair_ && !pair_->done && pair_->fingers == 2 && !pair_->running && now - pair_->since >= watch_.config.menuHold) {
    const double swipe = watch_.config.swipe * radius();
    if (std::abs(pair_->at.x - pair_->from.x) < swipe && std::abs(pair_->at.y - pair_->from.y) < swipe) {
      pair_->done = true;
      if (openDrawer) {
        guard(openDrawer);
        // The fingers and holds may be gone by now, so the rest waits for the next tick.
        return;
      }
    }
  }
  // Runs backwards, because release() removes the entry and shifts those behind it, which have
  // been visited already.
  for (size_t i = holds_.size(); i-- > 0;)
    if (holds_[i].until && now >= *holds_[i].until) release(holds_[i].source);

  const Finger* first = primary_ ? finger(*primary_) : nullptr;
  const bool walking = first && first->kind == Finger::Walking && !direction_.empty();
  if ((pair_ && pair_->running) || (watch_.config.alwaysRun && walking && freeRoam())) {
    // Repeated at every tick without harm, since press() ignores a source that already holds.
    press(RUN, "b");
    running_ = true;
  } else if (hold(RUN)) {
    release(RUN);
    running_ = false;
  }

  const bool sleepy = now - lastActivity_ >= watch_.config.idleSleep;
  // The system is told only when the state changes, not at every tick.
  if (maySleep_ == sleepy) return;
  maySleep_ = sleepy;
  links_.system.displaySleep(sleepy);
}

WatchGestures::Wheel WatchGestures::wheelmoved(double steps) {
  // Written this way round, the test also turns away a NaN.
  if (!(std::abs(steps) > 0)) return {false, steps};
  // Some watches report a finger on the rim as a turning bezel.
  if (!fingers_.empty() || links_.clock.now() - lastLift_ < watch_.config.wheelTouchGuard) return {true, 0};
  activity();
  // While roaming, the steps go back to the caller with their sign turned. Elsewhere one report is
  // one tap, however many steps it has, without flash or vibration.
  if (freeRoam()) return {false, -steps};
  tap(steps > 0 ? "up" : "down", false);
  return {true, steps};
}

}  // namespace touch
