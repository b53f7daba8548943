// The chosen skin, its current page, and where all of it lies on a surface.
#include "core/frame_window.hpp"
#include "touch/touch_skin_parts.hpp"

namespace touch {

// --- one page on a surface

SkinBox pageBox(const SkinPage* page, const SkinBox& surface) {
  // Works in two steps: first the area that the page's aspect allows on the surface, then the
  // page's rect as fractions of that area. Without a page the whole surface is the box.
  if (!page) return surface;
  SkinBox area = surface;
  // A full-screen page is stretched over the surface unless its aspect comes from the
  // configuration or from its picture.
  bool fitted = !page->fullScreen || page->aspectFromCfg || page->aspectFromImage;
  if (fitted && page->aspect > 0 && surface.h > 0) {
    // The surface is wider than the page, so the height is used in full and the sides are left
    // over. At 1000 by 500 with aspect 1 the area is 500 wide and, without an anchor, starts at x
    // 250.
    if (surface.w / surface.h > page->aspect) {
      area.w = surface.h * page->aspect;
      double slack = surface.w - area.w;
      area.x += page->anchor == Anchor::Right ? slack : page->anchor == Anchor::Left ? 0 : slack / 2;
    } else {
      // Here the width is used in full. At 400 by 800 with aspect 0.8 the area is 500 high and 300
      // is left over; below aspect 1 and without an anchor, all of that goes above it.
      area.h = surface.w / page->aspect;
      double slack = surface.h - area.h;
      bool low =
          page->anchor == Anchor::Bottom || (page->anchor != Anchor::Top && page->aspect < 1);  // tall pages hold controls for the thumbs
      area.y += low ? slack : page->anchor == Anchor::Top ? 0 : slack / 2;
    }
  }
  const SkinBox& rect = page->rect;
  return {area.x + rect.x * area.w, area.y + rect.y * area.h, rect.w * area.w, rect.h * area.h};
}

// Position and ranges are fractions of the page box. The ranges reach from the centre to an edge,
// so they are half sizes.
ControlGeometry controlGeometry(const SkinPage& page, const SkinControl& control, const SkinBox& surface) {
  SkinBox box = pageBox(&page, surface);
  return {box.x + control.x * box.w, box.y + control.y * box.h, control.rangeX * box.w, control.rangeY * box.h};
}

bool hits(const SkinPage& page, const SkinControl& control, const SkinBox& surface, double px, double py, bool held) {
  ControlGeometry place = controlGeometry(page, control, surface);
  // A control already held is tested with its ranges multiplied by rangeMod, so a factor above 1
  // lets the finger stray past the edge before it lets go.
  double wider = held ? control.rangeMod : 1, dx = px - place.x, dy = py - place.y;
  // Each side has its own reach. A rangeX of 50, held with rangeMod 1.5 and reachRight 2, extends
  // 150 to the right but 75 to the left if reachLeft is 1.
  double x = place.rangeX * wider * (dx < 0 ? control.reachLeft : control.reachRight);
  double y = place.rangeY * wider * (dy < 0 ? control.reachUp : control.reachDown);
  // Written as a negation so that NaN is refused along with zero, by which the ellipse test would
  // divide.
  if (!(x > 0 && y > 0)) return false;
  if (control.sector && !sectorHit(control.sector, dx, dy)) return false;
  if (control.radial) return dx * dx / (x * x) + dy * dy / (y * y) <= 1;
  return std::fabs(dx) <= x && std::fabs(dy) <= y;
}

// The two scales are independent, so the picture is stretched to fill: 100 by 50 into 200 by 200
// gives 2 and 4.
std::optional<std::pair<double, double>> imageFit(double iw, double ih, double w, double h) {
  if (!(iw > 0 && ih > 0)) return {};
  return std::pair(w / iw, h / ih);
}

// Picks the largest of the four strips around the page box. Those above and below take the full
// width, those beside it the full height. Strips of 1 unit or less, or of negative size where the
// box sticks out, do not count; on a tie the earlier one stays.
static std::optional<SkinViewport> remainder(const SkinBox& box, const SkinBox& surface) {
  double right = surface.x + surface.w, bottom = surface.y + surface.h;
  const SkinBox strips[] = {{surface.x, surface.y, surface.w, box.y - surface.y},
                            {surface.x, box.y + box.h, surface.w, bottom - box.y - box.h},
                            {surface.x, surface.y, box.x - surface.x, surface.h},
                            {box.x + box.w, surface.y, right - box.x - box.w, surface.h}};
  const SkinBox* best = nullptr;
  for (const SkinBox& strip : strips)
    if (strip.w > 1 && strip.h > 1 && (!best || strip.w * strip.h > best->w * best->h)) best = &strip;
  if (!best) return {};
  return SkinViewport{*best};
}

std::optional<SkinViewport> pageViewport(const SkinPage* page, const SkinBox& surface) {
  if (!page) return {};
  SkinBox box = pageBox(page, surface);
  // A viewport of the page's own takes precedence over the remaining space.
  if (!page->viewport) return page->screenRemainder ? remainder(box, surface) : std::nullopt;
  const SkinBox& part = *page->viewport;
  SkinViewport view{{box.x + part.x * box.w, box.y + part.y * box.h, part.w * box.w, part.h * box.h}, page->viewportFill};
  if (!(view.w > 0 && view.h > 0)) return {};
  // A page box at the bottom leaves room above it: a picture at the top of the box takes that room, too.
  bool deck = box.y - surface.y > 0.5 && box.y + box.h >= surface.y + surface.h - 0.5;
  // On a surface of 400 by 800 with a box from y 300 to the bottom, a view at y 300 with height
  // 200 becomes y 0 with height 500. Its lower edge stays where it was.
  if (deck && view.y - box.y <= std::max(2.0, box.h * 0.01)) {
    view.h += view.y - surface.y;
    view.y = surface.y;
  }
  return view;
}

// --- the chosen skin

std::shared_ptr<Skin> TouchSkin::setActive(std::shared_ptr<Skin> skin) {
  // Pages count from 1. The index starts over because the old one may not exist in the new skin.
  active = std::move(skin);
  pageIndex = 1;
  return active;
}

// An empty id switches skins off. On an error the skin chosen before stays active.
Result<std::shared_ptr<Skin>> TouchSkin::select(std::string_view id) {
  if (id.empty()) return setActive(nullptr);
  auto entry = find(id);
  if (!entry) return fail("no skin " + std::string(id));
  auto skin = load(entry->root, entry->id);
  if (!skin) return skin;
  (*skin)->source = entry->source;
  return setActive(*skin);
}

// An empty or negative rectangle removes the override, and surface() goes back to the window's
// size.
void TouchSkin::setSurface(const SkinBox& rect) {
  surfaceRect.reset();
  if (rect.w > 0 && rect.h > 0) surfaceRect = rect;
}

SkinBox TouchSkin::surface() const {
  if (surfaceRect) return *surfaceRect;
  auto mode = window_.mode();
  return mode ? SkinBox{0, 0, double(mode->width), double(mode->height)} : SkinBox{0, 0, 0, 0};
}

void TouchSkin::syncOrientation(double w, double h) {
  if (!autoOrient || !active || active->pages.empty() || !(w > 0 && h > 0)) return;
  // A square surface counts as portrait.
  Orient wanted = w > h ? Orient::Landscape : Orient::Portrait;
  size_t at = pageIndex >= 1 && size_t(pageIndex) <= active->pages.size() ? size_t(pageIndex) - 1 : 0;
  Orient lock = pageOrient(&active->pages[at]);
  // A page without an orientation fits any surface and stays. Otherwise the first page of the
  // wanted orientation is taken, and if there is none the current page remains.
  if (lock == wanted || lock == Orient::None) return;
  for (size_t i = 0; i < active->pages.size(); ++i) {
    if (pageOrient(&active->pages[i]) != wanted) continue;
    pageIndex = int(i) + 1;
    return;
  }
}

// More than a getter: it may change pageIndex to suit the surface. A page chosen by setPage can
// therefore be exchanged here for one of the other orientation while autoOrient is on. The pointer
// is valid as long as the skin and its list of pages are not changed.
SkinPage* TouchSkin::page() {
  if (!active || active->pages.empty()) return nullptr;
  SkinBox on = surface();
  syncOrientation(on.w, on.h);
  bool there = pageIndex >= 1 && size_t(pageIndex) <= active->pages.size();
  return &active->pages[there ? size_t(pageIndex) - 1 : 0];
}

SkinPage* TouchSkin::setPage(double position) {
  if (!active || active->pages.empty() || !std::isfinite(position)) return page();
  // Wraps around in both directions. With 3 pages, 4 gives page 1, 0 gives page 3 and 2.7 gives
  // page 2; fmod keeps the sign, so a negative rest needs the count added.
  double count = double(active->pages.size()), at = std::fmod(std::floor(position) - 1, count);
  pageIndex = int(at < 0 ? at + count : at) + 1;
  return page();
}

// An unknown name leaves the page as it is. A match is returned directly, without the orientation
// check that page() makes.
SkinPage* TouchSkin::setPage(std::string_view name) {
  if (!active) return nullptr;
  for (size_t i = 0; i < active->pages.size(); ++i) {
    if (active->pages[i].name != name) continue;
    pageIndex = int(i) + 1;
    return &active->pages[i];
  }
  return page();
}

SkinPage* TouchSkin::nextPage(std::string_view target) { return target.empty() ? setPage(double(pageIndex) + 1) : setPage(target); }

std::optional<SkinViewport> TouchSkin::viewport(const SkinBox& on) { return pageViewport(page(), on); }

std::optional<std::pair<double, double>> TouchSkin::screenCenter(const SkinBox& on, const SkinPage* of) {
  auto view = pageViewport(of ? of : page(), on);
  if (!view) return {};
  return std::pair(view->x + view->w / 2, view->y + view->h / 2);
}

bool TouchSkin::hasViewport() {
  const SkinPage* now = page();
  return now && (now->viewport || now->screenRemainder);
}

// A page with no controls counts as decorative, since all_of is true for an empty range.
bool TouchSkin::decorativeOnly() {
  const SkinPage* now = page();
  return now && std::all_of(now->controls.begin(), now->controls.end(), [](const SkinControl& control) { return control.decorative; });
}

}  // namespace touch
