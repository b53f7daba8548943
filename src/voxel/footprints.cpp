/*
 * Follows walkers from step to step and lays prints that fade. `update` finds each walker's track
 * from the step before, `follow` decides whether it has really moved, and `walk` adds up the
 * distance and chooses the print. `build` then draws the prints, with wakes in a shape of their
 * own. Another map drops all prints and tracks.
 */
#include "voxel/footprints.hpp"

#include <cmath>

namespace voxel {

namespace {

struct Rule {
  double life;
  Tone tone;
};
constexpr Rule RULES[] = {
    // in the order of `Kind`
    {14, {.38, .26, .15, .65}},
    {18, {.22, .22, .25, .72}},
    {3.5, {.16, .2, .3, .6}},
    {1.6, {1, 1, 1, .95}},
};

// Smaller movements are ignored, since a gliding camera makes every position jitter.
constexpr double STEP = 4, TELEPORT = 12, FASTEST = 240;  // px; `FASTEST`: px per second
// Seconds for which feet still leave wet prints after the last step in water or on wet ground.
constexpr double WET_FEET = 1.6;

}  // namespace

void Footprints::reset() {
  prints.clear();
  tracks_.clear();
}

void Footprints::walk(Track& track, double dx, double dy, GroundAt groundAt, bool ash) {
  const double length = std::hypot(dx, dy);
  // Limits a sudden jump to what the fastest walker could cover since the last counted step, plus
  // 4 px: 10 px after 1/60 second count as 8.
  const double counts = std::min(length, FASTEST * (time_ - track.steppedAt) + STEP);
  track.walked += counts;
  track.path += counts;
  track.steppedAt = time_;

  const Walker& who = track.who;
  // On water, a walker that makes no wakes counts as standing on nothing: it leaves no print and
  // its feet stay dry.
  const Ground seen = groundAt(who.x, who.y), ground = seen == Ground::Water && !who.wakes ? Ground::None : seen;
  const bool swims = ground == Ground::Water;
  if (swims || ground == Ground::Wet) track.wet = WET_FEET;
  const double spacing = swims ? 5 : who.bike ? 4 : 8, pause = swims || who.bike ? 1 / 61. : 1 / 16.;  // one per frame, or per step
  if (track.walked < spacing || time_ - track.printedAt < pause) return;
  // The rest carries over to the next print, but at most one spacing of it: 20 px walked at a
  // spacing of 8 leave 8, not 12. This happens even where the ground takes no print.
  track.walked = std::min(track.walked - spacing, spacing);
  track.printedAt = time_;

  // The first match wins, so sand goes before ash and ash before wet feet. Walkers without `sand`
  // can still leave the other two on sand.
  std::optional<Kind> kind;
  if (swims)
    kind = Kind::Wake;
  else if (ground == Ground::Sand && who.sand)
    kind = Kind::Sand;
  else if (ash && (ground == Ground::Open || ground == Ground::Sand))
    kind = Kind::Ash;
  else if (track.wet > 0 && (ground == Ground::Open || ground == Ground::Sand))
    kind = Kind::Wet;
  if (!kind) return;

  // Left and right of the path in turn, 2.2 px away or about 3.5 when swimming; tyre marks lie on
  // the path itself.
  const double aside = who.bike ? 0 : (track.rightFoot ? 1 : -1) * (swims ? 1.6 : 1) * 2.2;
  // `follow` passes on only movements of at least `STEP`, so `length` is never 0 here.
  const Vector along{dx / length, dy / length};
  prints.push_back({{who.x - along.y * aside, who.y - 1 + along.x * aside, who.floor}, along, *kind, who.bike});
  track.rightFoot = !track.rightFoot;
  ++laid_;
}

void Footprints::follow(Track& track, GroundAt groundAt, bool ash) {
  const double dx = track.who.x - track.x, dy = track.who.y - track.y, length = std::hypot(dx, dy);
  // The old position is kept, so slow movement adds up until it reaches 4 px.
  if (length < STEP) return;
  track.x = track.who.x;
  track.y = track.who.y;
  // After a jump of 12 px or more the track continues from the new place, without prints in
  // between.
  if (length < TELEPORT && track.who.moving) walk(track, dx, dy, groundAt, ash);
}

void Footprints::update(double dt, std::string_view map, std::span<const Walker> walkers, GroundAt groundAt, bool ash) {
  constexpr size_t MOST = 360;
  dt = std::min(dt, AirStep::LONGEST);
  time_ += dt;
  if (map_ != map) {
    map_ = map;
    reset();
  }

  // Only walkers present in this step get a track again; the others are forgotten with `last_`.
  // After a change of map both start out empty, so everyone begins anew.
  std::swap(tracks_, last_);
  tracks_.clear();
  for (const Walker& who : walkers) {
    const auto known =
        std::ranges::find_if(last_, [&](const Track& track) { return track.who.id == who.id && track.who.number == who.number; });
    if (known == last_.end()) {
      tracks_.push_back({.who = who, .x = who.x, .y = who.y, .steppedAt = time_});
      continue;
    }
    Track& track = tracks_.emplace_back(*known);
    track.who = who;
    follow(track, groundAt, ash);
    track.wet = std::max(0., track.wet - dt);
  }

  // About once a second, takes stock of the prints laid and of the walker with the longest path,
  // then counts from zero.
  if (time_ - countedAt_ >= 1) {
    rate = std::exchange(laid_, 0);
    countedAt_ = time_;
    top = {};
    for (Track& track : tracks_) {
      if (track.path > top.path) top = {track.who, track.path};
      track.path = 0;
    }
  }
  std::erase_if(prints, [dt](Print& print) { return (print.age += dt) >= RULES[size_t(print.kind)].life; });
  // New prints are added at the end, so this removes the oldest.
  if (prints.size() > MOST) prints.erase(prints.begin(), prints.end() - MOST);
}

void Footprints::build(Shape& shown, Shape& wakes) const {
  constexpr double TEXELS = 8;
  shown.clear();
  wakes.clear();
  for (const Print& print : prints) {
    const Rule& rule = RULES[size_t(print.kind)];
    const bool wake = print.kind == Kind::Wake;
    const double k = print.age / rule.life;
    const double length = wake ? 2.5 + 5 * k : print.tire ? 2.8 : 2.2, width = wake ? 1.8 + 3 * k : print.tire ? .9 : 1.4;
    Tone tone = rule.tone;
    // Wakes fade from the start, other prints only in the last 40% of their life: one in sand,
    // which lasts 14 seconds, is at half strength after 11.2.
    tone.a *= wake ? 1 - k : std::min(1., (1 - k) / .4);
    const Vector middle = print.at + Vector{0, 0, wake ? 1 : .3};
    // Both are measured from the middle, so a footprint is 4.4 px long and 2.8 px wide.
    const Vector along = print.along * length, across = Vector{-print.along.y, print.along.x} * width;
    (wake ? wakes : shown)
        .quad(cornerAt(middle - along - across, 0, 0, tone), cornerAt(middle - along + across, TEXELS, 0, tone),
              cornerAt(middle + along + across, TEXELS, TEXELS, tone), cornerAt(middle + along - across, 0, TEXELS, tone));
  }
}

}  // namespace voxel
