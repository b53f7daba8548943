/*
 * Turns frame times into two decisions: which detail tier to use, and whether there is time for
 * extra work. Each has its own smoothed mean in `Quality`, so resetting the pace after a prebuild
 * leaves the tier's mean alone. Tier changes are held back until `settledAt`, which other code may
 * also push forward. Apart from this, the atlas is read back once to see whether any sprites
 * arrived in it.
 */
#include "voxel/quality.hpp"

#include "voxel/diorama.hpp"

namespace voxel {

// --- choosing a tier

constexpr double SETTLE = 3;

// A drop within 15 seconds of a climb shows that the finer tier is too much, so `atItsBest` bars
// further climbs and the tier does not swing back and forth.
static void stepDown(Diorama& b, double now) {
  constexpr double REGRET = 15;
  Quality& q = b.quality;
  ++q.tier;
  q.slowSince.reset();
  q.settledAt = now + SETTLE;
  if (now - q.climbedAt < REGRET) q.atItsBest = true;
  b.mod.info("voxel quality AUTO -> tier %d (%.0f fps)", q.tier, 1 / *q.mean);
}

static void stepUp(Diorama& b, double now) {
  Quality& q = b.quality;
  --q.tier;
  q.fastSince.reset();
  q.climbedAt = now;
  q.settledAt = now + SETTLE;
  b.mod.info("voxel quality AUTO -> tier %d", q.tier);
}

// Stepping down takes 1.5 slow seconds, stepping up 30 fast ones. Between 48 and 57 fps both
// timers are cleared and the tier stays.
void adaptQuality(Diorama& b) {
  constexpr double HITCH = .25, SLOW = 1 / 48., FAST = 1 / 57., LONG_SLOW = 1.5, LONG_FAST = 30;
  constexpr int LAST = 3;
  Quality& q = b.quality;
  const double dt = b.frameState.dt, now = b.now();
  if (b.settings.quality != Settings::Quality::Auto || dt > HITCH) return;
  // One long frame is not enough: from a mean of 16.7 ms, a frame of 50 ms gives about 19 ms,
  // still under the slow limit of 20.8 ms.
  q.mean = q.mean ? .93 * *q.mean + .07 * dt : dt;
  const bool settled = now >= q.settledAt;
  if (!settled || *q.mean <= SLOW) q.slowSince.reset();
  if (!settled || *q.mean >= FAST) q.fastSince.reset();
  if (!settled) return;
  if (*q.mean > SLOW) {
    if (!q.slowSince) q.slowSince = now;
    if (now - *q.slowSince > LONG_SLOW && q.tier < LAST) stepDown(b, now);
  } else if (*q.mean < FAST) {
    if (!q.fastSince) q.fastSince = now;
    if (now - *q.fastSince > LONG_FAST && q.tier > 0 && !q.atItsBest) stepUp(b, now);
  }
}

// --- spare time

constexpr double SLOW_FRAME = 1 / 30.;

// With `hard`, a slow frame still counts in the pace and in `slowAt`, but is not recorded as a
// hitch.
void watchPace(Diorama& b, bool hard) {
  constexpr double REMEMBERED = 30;
  Quality& q = b.quality;
  const double dt = b.frameState.dt, now = b.now();
  q.pace = q.pace ? .95 * *q.pace + .05 * dt : dt;
  if (dt > SLOW_FRAME) {
    q.slowAt = now;
    if (!hard) q.hitches.push_back(now);
  }
  while (!q.hitches.empty() && now - q.hitches.front() > REMEMBERED) q.hitches.pop_front();
}

bool hasTimeToSpare(const Diorama& b) { return b.quality.pace && *b.quality.pace < 1 / 50. && b.now() - b.quality.slowAt > 1; }

// --- a check of this device

void checkAtlas(Diorama& b, std::span<const Figure> shown, int rows) {
  Quality& q = b.quality;
  if (q.atlasChecked || shown.empty() || !b.view.atlas) return;
  q.atlasChecked = true;
  const host::ImageData atlas = b.view.atlas->read();
  auto count = [&](int x0, int y0, int w, int h, int step) {
    int seen = 0;
    for (int y = y0; y < y0 + h; y += step)
      for (int x = x0; x < x0 + w; x += step) seen += atlas.at(x, y).a > 127;
    return seen;
  };
  const Figure& first = shown.front();
  // Samples every second pixel of the first figure's slot, at most 80 × 48 = 3840 hits, and every
  // fourth pixel of the rows above the slots.
  const int people = count(first.sx, first.sy, SLOT_W, SLOT_H, 2), stray = count(0, 0, atlas.width(), rows, 4);
  const std::string text = *format("VOXEL check: %d chars, slot px %d, stray px %d", shown.size(), people, stray);
  b.mod.info("%s", text);
  if (people > 0) return;
  showNotice(b, text + " (sprites not captured)", 12);
  b.mod.reportError(text);
}

}  // namespace voxel
