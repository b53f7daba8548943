// Text that the diorama draws over a finished frame: statistics, the progress of a build, and notices.
#include "voxel/overlays.hpp"

#include "voxel/diorama.hpp"

namespace voxel {
namespace {

// Floats, so that the centring and scaling below divide without integer truncation.
struct Window {
  float w = 0, h = 0;
};

// --- statistics

class Lines {
 public:
  // Starts a new line, which later calls of append extend.
  template <class... V>
  void add(std::string_view text, const V&... values) {
    lines_.push_back(*format(text, values...));
  }
  // Needs an earlier add, because back() on an empty vector is undefined.
  template <class... V>
  void append(std::string_view text, const V&... values) {
    lines_.back() += *format(text, values...);
  }
  const std::vector<std::string>& all() const { return lines_; }

 private:
  std::vector<std::string> lines_;
};

// Rounds down, so 0.999 shows as 99 and 100 appears only when the share is complete.
int percent(double share) { return int(std::floor(share * 100)); }

// Picks the first state that applies: the whole map is on screen, one is being built, one is kept
// but not in use, or there is none. A running job therefore hides a kept map.
void wholeLine(const Diorama& b, Lines& lines) {
  const WholeMaps& wholes = b.wholes;
  const auto kept = wholes.kept.find(b.framing.map);
  if (b.land.built && b.land.built->whole) {
    const WholeMap& whole = *b.land.built->whole;
    lines.add("whole map: in use, pieces %d/%d, built in %d ms", b.scene.stats().piecesDrawn, b.scene.stats().pieces, std::floor(whole.ms));
    if (whole.seen) lines.append(", tiles seen %d%%", percent(*whole.seen));
  } else if (wholes.job) {
    lines.add("whole map: building (%d ms so far)", std::floor(wholes.job->work * 1000));
  } else if (kept != wholes.kept.end()) {
    const CellRect &view = b.framing.cells, &cells = kept->second->built.cells;
    lines.add("whole map: built, view outside it (view %d..%d %d..%d, built %d..%d %d..%d)", view.x0, view.x1, view.y0, view.y1, cells.x0,
              cells.x1, cells.y0, cells.y1);
  } else {
    lines.add("whole map: no");
    if (!wholes.why.empty() && wholes.why != " ") lines.append(" (%s)", wholes.why);
  }
  // Joins whichever line was chosen above.
  if (!b.framing.unsettled.empty())
    lines.append("  (seam: waiting for the picture -- %s, %.1f s)", b.framing.unsettled, b.now() - b.framing.unsettledSince);
}

void nearLine(const Diorama& b, Lines& lines) {
  const WholeMaps& wholes = b.wholes;
  size_t corners = 0;
  // Summed over the kept maps and shown in thousands, rounded down: 1999 corners read as 1k.
  for (const auto& [map, whole] : wholes.kept) corners += whole->corners;
  lines.add("near: kept %d maps (%dk verts), built %d", wholes.kept.size(), corners / 1000, wholes.nearDone);
  // Only a job for a neighbour is named here; with another job running, the line falls through to
  // "off" or to the next candidate.
  if (wholes.job && wholes.job->neighbour()) {
    lines.append(", building %s %d ms", wholes.job->map(), std::floor(wholes.job->work * 1000));
    if (!wholes.nearPaused.empty()) lines.append(" (paused: %s)", wholes.nearPaused);
  } else if (!b.settings.nearMaps) {
    lines.append(", off");
  } else if (!wholes.nearNote.empty()) {
    lines.append(", next %s", wholes.nearNote);
  }
  if (!wholes.nearLast.empty()) lines.append("  last: %s", wholes.nearLast);
  // A pre-build in progress comes before the result of the last one, and the bare setting shows
  // only when there is neither.
  if (const auto& pre = wholes.pre)
    lines.append("  pre: %s %d/%d %.1f s", pre->first ? "start" : "warp", pre->done, pre->total, b.now() - pre->begun);
  else if (!wholes.preLast.empty())
    lines.append("  pre last: %s", wholes.preLast);
  else if (b.settings.prebuild)
    lines.append("  pre: on");
  // The pace is kept in seconds and shown in milliseconds, as 0 until one is known.
  lines.append("  hitches %d/30s  frame %.1f ms", b.quality.hitches.size(), b.quality.pace.value_or(0) * 1000);
}

void gridPart(const HeightGrid& grid, const Settings& chosen, Lines& lines) {
  // Indexed by the value of treeStyle, so the order must follow that enum.
  static constexpr std::string_view STYLES[] = {"CLASSIC", "ROUNDED", "ROUNDED+"};
  const HeightGrid::Counts& counts = grid.counts;
  // The direction shown is that of the first roof only; the empty case is tested first because
  // front() needs an element.
  lines.append("  cave %d/0  roofs %d %s  gaps %d  ptree %d/%d/%d", counts.caveMounds, grid.roofs.size(),
               grid.roofs.empty()            ? "-"
               : grid.roofs.front().eastWest ? "ew"
                                             : "ns",
               counts.gapFills, counts.patternTrees, counts.patternCand, counts.crownCells);
  lines.append("  trees %s %d", STYLES[int(chosen.treeStyle)], counts.crownVoxels);
}

void artPart(Diorama& b, Lines& lines) {
  lines.append("  art t%d s%d", b.land.fromTiles, b.land.fromScreen);
  for (const auto& [pair, check] : b.art) {
    // Also keeps the division below from dividing by zero.
    if (!check.samples) continue;
    // The best match as a share of the samples: 45 of 50 gives 90%. "sw" marks pairs that matched
    // more often when swapped, and a bad verdict adds the number of samples.
    lines.append(" %s:%d%%%s", b.maps.names.name(pair).substr(0, 14), 100 * check.best() / check.samples,
                 check.swapped > check.same ? "sw" : "");
    if (check.verdict() == ArtCheck::Verdict::Bad) lines.append("(%d)", check.samples);
  }
}

void lightPart(const HeightGrid& grid, Lines& lines) {
  if (!grid.lights.empty()) {
    // Doors are counted apart and subtracted from the total: 10 lights with 3 doors print 7 before
    // the slash and 3 after it.
    const auto doors = std::ranges::count(grid.lights, true, &Light::door);
    lines.append("  lights %d(t%d a%d)/%d", grid.lights.size() - size_t(doors), grid.counts.lampsByTile, grid.counts.lampsByArt, doors);
  }
  if (!grid.counts.exitNote.empty())
    lines.append("  exit %d (%s) void %d", grid.counts.exitFloors, grid.counts.exitNote, grid.counts.voidFlat);
  if (const auto& room = grid.room)
    lines.append("  room h%d d%d w%d s%d f%d e%d", room->wall, room->back, room->walls, room->sides, room->things, room->edges);
}

// Adds lines of its own, unlike the parts below that extend the map line. Each needs its setting
// as well as something to report: a cave, or active falls.
void airLines(const Diorama& b, const gen3::MapDef& def, Lines& lines) {
  const Air& air = b.air;
  if (b.settings.caveFx && isCave(def))
    lines.add("cavefx m%d d%d r%d", air.caves.motes.size(), air.caves.drops.size(), air.caves.rings.size());
  if (b.settings.falls && air.falls.isActive())
    lines.add("falls %d m%d s%d f%d", air.falls.falls.size(), air.falls.mist.size(), air.falls.spray.size(), air.falls.froth.size());
}

std::string nameOf(const Footprints::Walker& who) {
  using enum Footprints::Walker::Kind;
  switch (who.kind) {
    case Player:
      return "player";
    case Follower:
      return "follower";
    case Visitor:
      return "wild" + std::to_string(who.number);
    default:
      // A walker of another kind is shown by its number, such as o5, or as "?" when the number is
      // 0.
      return who.number ? "o" + std::to_string(who.number) : "?";
  }
}

void printPart(const Air& air, Lines& lines) {
  const auto wakes = std::ranges::count(air.prints.prints, Footprints::Kind::Wake, &Footprints::Print::kind);
  lines.append("  prints %d +%d w%d mv%d fx%d wk%d", air.prints.prints.size(), air.prints.rate, air.walkers, air.walking, air.effects,
               wakes);
  // Shown only once the top walker has covered some distance. The path is rounded to the nearest
  // pixel, so 12.5 reads 13, while the position is rounded down.
  if (const auto& [who, path] = air.prints.top; path > 0)
    lines.append("  top %s %dpx %s @%d,%d", nameOf(who), std::floor(path + .5), who.moving ? "mv" : "st", std::floor(who.x),
                 std::floor(who.y));
  lines.append("  smoke %d/%d v%d", air.smoke.stacks.size(), air.smoke.puffs.size(), air.smoke.seen);
}

void skyPart(Diorama& b, const gen3::MapDef& def, Lines& lines) {
  // Indexed by the kind of precipitation, so the names must stay in the enum's order.
  static constexpr std::string_view WEATHERS[] = {"rain", "storm", "downpour", "snow", "ash"};
  if (const auto falling = precipitationOn(b, &def)) lines.append("  wx %s", WEATHERS[int(*falling)]);
  // The hour carries its minutes as a fraction: 13.75 prints as 13:45.
  if (const DayNight* day = dayOf(b, &def))
    lines.append("  time %02d:%02d %s", std::floor(day->hour), std::floor(std::fmod(day->hour, 1) * 60), day->sun ? "sun" : "night");
}

void mapLine(Diorama& b, const gen3::MapDef& def, Lines& lines) {
  const auto green = b.outdoors.green(def);
  // This add must come first, since the parts called below append to its line. The green share is
  // rounded, so .347 reads 35%, and "?" means that it is unknown.
  lines.add("map type %d  kind %s  env %s  water/grass %s  outdoor %s", def.mapType, def.kind, def.environment,
            green ? std::to_string(int(std::floor(*green * 100 + .5))) + "%" : "?", b.outdoors(&def) ? "true" : "false");
  if (b.land.grid) gridPart(*b.land.grid, b.settings, lines);
  const Critters& critters = b.air.critters;
  lines.append("  blink %d  crit %d/%d f%d", b.scene.stats().blinks, critters.flies.size(), critters.birds.size(), critters.flocks);
  artPart(b, lines);
  printPart(b.air, lines);
  if (b.land.grid && b.land.grid->hasWater) lines.append("  refl %d", b.scene.stats().reflections);
  if (b.land.grid) lightPart(*b.land.grid, lines);
  skyPart(b, def, lines);
}

// The first line is always present; the others need a current map. Each function that appends
// follows an add of its own or of its caller, so reordering these calls keeps the fragments on the
// right lines.
Lines statsLines(Diorama& b) {
  const FrameState& frameState = b.frameState;
  Lines lines;
  lines.add("FPS %d  cap %.1f  3d %.1f  bg %.1f  avg %.1f ms  %s %dx%d%s", std::floor(frameState.timer.fps()), frameState.captureMs,
            frameState.renderMs, b.job ? frameState.buildMs : 0, frameState.averageMs.value_or(0), b.preset().name, b.framing.width,
            b.framing.height, frameState.half ? " 1/2" : "");
  if (const gen3::MapDef* def = b.game.map.def.get()) {
    airLines(b, *def, lines);
    wholeLine(b, lines);
    nearLine(b, lines);
    mapLine(b, *def, lines);
  }
  return lines;
}

void drawStats(Diorama& b, const Window& window) {
  const Lines lines = statsLines(b);
  const host::Font& font = *b.g.font();
  float widest = 0;
  std::string text;
  for (const std::string& line : lines.all()) {
    widest = std::max(widest, font.width(line));
    text += line + '\n';
  }
  // Whole steps keep the font even, but a line too wide for the window shrinks everything. At
  // width 1080 the scale is 3; a line of 500 would take 1500, more than 1056, so the scale becomes
  // 2.112. The box then ends at 1072.
  float scale = std::max(1.f, std::floor(window.w / 360));
  if (widest * scale > window.w - 24) scale = (window.w - 24) / widest;
  b.g.setColor({0, 0, 0, .7f});
  b.g.rectangle(true, {4, 4, widest * scale + 12, font.height() * scale * float(lines.all().size()) + 8});
  b.g.setColor({1, 1, .4f, 1});
  b.g.print(text, 10, 8, scale);
}

// --- the waiting screen

void drawWaiting(Diorama& b, const Window& window) {
  // Needs a pre-build to exist; drawOverlays calls this only while isPrebuilding holds.
  const PreBuild& pre = *b.wholes.pre;
  const host::Font& font = *b.g.font();
  auto centred = [&](const std::string& text, float width, float y, float scale) {
    b.g.print(text, std::floor((window.w - width * scale) / 2), y, scale);
  };
  b.g.setColor({.03f, .04f, .07f, .82f});
  b.g.rectangle(true, {0, 0, window.w, window.h});
  const float scale = std::max(1.f, std::floor(std::min(window.w, window.h) / 270));

  // At least 1, because the share below divides by it. The map being built counts as the current
  // one, capped so that 5 done of 5 does not read 6/5.
  const int total = std::max(1, pre.total), now = std::min(pre.done + 1, total);
  auto line = [&](int dots) { return *format("Building 3D world%s  %d/%d", std::string(size_t(dots), '.'), now, total); };
  const float y = std::floor(window.h * .42f);
  b.g.setColor({});
  // Centred by the width with three dots, so the text stays still while the dots cycle from one to
  // three, changing three times a second.
  centred(line(1 + int(std::floor(b.now() * 3)) % 3), font.width(line(3)), y, scale);

  // The running job counts as part of a map, taking 1.5 s of work as a full one. With 2 of 4 done
  // and .75 s of work the bar stands at 2.5/4, or .625. The cap of .9 keeps a slow map from
  // looking finished before it is counted as done.
  const double part = b.wholes.job ? std::min(.9, b.wholes.job->work / 1.5) : 0, share = std::min(1., (pre.done + part) / total);
  const float width = std::floor(std::min(window.w * .5f, 160 * scale)), x = std::floor((window.w - width) / 2);
  const float top = y + font.height() * scale + 4 * scale, high = 3 * scale;
  b.g.setColor({1, 1, 1, .25f});
  b.g.rectangle(true, {x, top, width, high});
  b.g.setColor({.55f, .85f, 1, 1});
  b.g.rectangle(true, {x, top, std::floor(width * float(share)), high});

  const std::string hint = "B: skip (keeps building in the background)";
  b.g.setColor({1, 1, 1, .7f});
  centred(hint, font.width(hint), top + high + 6 * scale, std::max(1.f, scale - 1));
}

// --- notices

void drawNotice(Diorama& b, const Window& window) {
  const host::Font& font = *b.g.font();
  const std::string& text = b.health.notice;
  const float scale = std::max(1.f, std::floor(std::min(window.w, window.h) / 360)), most = window.w - 16;
  // A text wider than the window allows is wrapped, and the box grows by whole lines. In a window
  // of 376 by 360 the scale is 1 and 360 remain for text, so a notice 500 wide gets a box of 376
  // and two lines.
  const float wide = font.width(text) * scale, box = std::min(wide, most) + 16, x = std::floor((window.w - box) / 2),
              y = std::floor(window.h * .06f);
  b.g.setColor({0, 0, 0, .75f});
  b.g.rectangle(true, {x, y, box, font.height() * scale * std::ceil(wide / most) + 12}, 6);
  b.g.setColor({});
  b.g.translate(x + 8, y + 6);
  b.g.scale(scale, scale);
  // The wrapping width is divided by the scale because the text is laid out in coordinates that
  // are already scaled.
  b.g.printf(text, 0, 0, (box - 16) / scale, host::Align::Center);
}

}  // namespace

void drawOverlays(Diorama& b, bool again) {
  const auto [w, h] = b.renderer.viewport.dimensions();
  const Window window{float(w), float(h)};
  // Gives each overlay the same starting state, whatever the frame or the previous overlay left
  // set, and saves the state around it. The result of guard is dropped, so the next overlay is
  // tried whatever it reports.
  auto over = [&](void (*draw)(Diorama&, const Window&)) {
    const host::SavedAll saved(b.g);
    b.g.origin();
    b.g.setScissor({});
    b.g.setShader({});
    b.g.setBlend(host::Blend::Alpha);
    (void)guard([&] { draw(b, window); });
  };
  // A repeated call leaves out only the statistics. The order sets the layers: a notice lies over
  // the waiting screen, which covers the statistics.
  if (!again && b.settings.perf && isActive(b)) over(drawStats);
  if (isPrebuilding(b)) over(drawWaiting);
  if (!b.health.notice.empty() && b.now() < b.health.noticeUntil) over(drawNotice);
}

}  // namespace voxel
