// The skin studio's preview: a page on the simulated display, with handles to move and resize its items.
#include <cmath>

#include "launcher/skin_studio.hpp"

namespace launcher {

using touch::SkinBox;
using touch::SkinControl;

// The side of a handle in drawing units; its size on the page therefore depends on how large the
// page is shown.
static constexpr float HANDLE = 12;
static constexpr double DISPLAY = 2;  // long side / short side, as on common phones

static Rect rectOf(const SkinBox& box) { return {float(box.x), float(box.y), float(box.w), float(box.h)}; }

static SkinBox boxOf(const SkinControl& control) {
  return {control.x - control.rangeX, control.y - control.rangeY, 2 * control.rangeX, 2 * control.rangeY};
}

// Page coordinates are fractions of the page box: with the page at 100 and 400 wide, 0.25 lands at
// 200.
Rect SkinStudio::shown(const SkinBox& part) {
  SkinBox on = touch::pageBox(&page(), surface_);
  return rectOf({on.x + part.x * on.w, on.y + part.y * on.h, part.w * on.w, part.h * on.h});
}

// Without a path nothing is drawn. A path whose picture did not load gets a frame with its name,
// so that the gap can be seen.
static void drawArt(Paint& paint, const touch::SkinArt& art, const std::string& path, Rect box) {
  if (path.empty()) return;
  if (art && art->surface) {
    host::Graphics& g = paint.graphics();
    // The graphics calls below bypass the painter's own units, so position and size are multiplied
    // by its scale.
    float k = paint.scale();
    g.setColor({1, 1, 1, paint.alpha});
    return g.draw(art->surface, box.x * k, box.y * k,
                  {.sx = box.w * k / float(art->surface->width()), .sy = box.h * k / float(art->surface->height())});
  }
  Type type{11};
  paint.ring(box, 3, 1, FAILURE);
  paint.text(paint.cut(path, type, box.w - 8), box.x + box.w / 2, box.y + box.h / 2 + 4, type, FAILURE, Align::Centre);
}

void SkinStudio::canvas(View& view, Rect area) {
  // A page without a set orientation is upright when it is narrower than high.
  bool upright =
      touch::pageOrient(&page()) == touch::Orient::Portrait || (touch::pageOrient(&page()) == touch::Orient::None && page().aspect < 1);
  // The largest display that fits: an upright one in an area of 400 by 600 gets a width of
  // min(400, 300) = 300 and a height of 600.
  double width = std::min<double>(area.w, upright ? area.h / DISPLAY : area.h * DISPLAY),
         height = upright ? width * DISPLAY : width / DISPLAY;
  // Must be set before handles() and the spots below, which convert their boxes with it.
  surface_ = {area.x + (area.w - width) / 2, area.y + (area.h - height) / 2, width, height};
  Rect window = ui.layout.toWindow(rectOf(surface_));
  skins_.setSurface({window.x, window.y, window.w, window.h});

  // Comes before the items, so that a handle is hit before the control beneath it.
  handles(view);
  auto all = items();
  for (size_t i = all.size(); i-- > 0;) {  // topmost first, in the order in which they are hit
    spot(view, "spot:" + std::to_string(i + 1), boxOf(page().controls[all[i].lead]), [this, i](double x, double y) {
      // The item must be chosen first, because place() changes whatever is chosen.
      chooseItem(i);
      SkinBox box = *chosenBox();
      place({x - box.w / 2, y - box.h / 2, box.w, box.h});
    });
  }
  // Added after the controls, so a control lying over the game's picture is hit first.
  if (page().viewport)
    spot(view, "screen", *page().viewport, [this](double x, double y) {
      chosen_ = Chosen::Screen;
      SkinBox box = *page().viewport;
      place({x - box.w / 2, y - box.h / 2, box.w, box.h});
    });

  // Wraps the backdrop set so far, which is painted first. The callback reads the page when it
  // paints, not when the view is built.
  view.backdrop = [this, under = std::move(view.backdrop)](Paint& paint) {
    if (under) under(paint);
    Rect display = rectOf(surface_);
    paint.box({display.x - 8, display.y - 8, display.w + 16, display.h + 16}, 14, BLACK);
    paint.clip(display);
    paint.fill(display, rgb(0x55585f));
    if (auto picture = touch::pageViewport(&page(), surface_)) {
      paint.fill(rectOf(*picture), rgb(0x9bb08a));
      paint.text(S("Game"), float(picture->x + picture->w / 2), float(picture->y + picture->h / 2) + 5, {14, true}, INK, Align::Centre);
    }
    drawArt(paint, page().image, page().imagePath, shown({}));
    for (const SkinControl& control : page().controls) {
      Rect box = shown(boxOf(control));
      drawArt(paint, control.image, control.imagePath, box);
      // The sectors of a pad share one box, so the ring of the first stands for them.
      if (control.sector > 1) continue;
      float round = control.radial ? std::min(box.w, box.h) / 2 : 3;
      paint.ring(box, round, 1, faded(WHITE, control.decorative ? 0.25f : 0.7f));
      Type type{11, true};
      // The binding is written only where neither the page nor the control has a picture to show.
      if (page().imagePath.empty() && control.imagePath.empty() && !control.decorative && control.sector == 0)
        paint.text(paint.cut(control.spec, type, box.w), box.x + box.w / 2, box.y + box.h / 2 + 4, type, WHITE, Align::Centre);
    }
    if (auto box = chosenBox()) paint.ring(shown(*box), 3, 2, accent);
    paint.unclip();
  };
}

// The game's picture and all controls move alike: freely by pointer, by a thousandth with the arrow keys.
void SkinStudio::spot(View& view, const std::string& id, const SkinBox& box, std::function<void(double x, double y)> moveTo) {
  Control c{.id = id, .box = shown(box), .style = Control::Style::Spot};
  c.on = ui.carried() == id;
  c.moveTo = [this, id, box, moveTo = std::move(moveTo)](float x, float y) {
    Rect now = shown(box), whole = shown({});
    double dx = x - now.x - now.w / 2, dy = y - now.y - now.h / 2;
    // When carried by keys, only the direction counts: a shift of 5 units to the right becomes
    // 0.001, and one below 0.001 counts as none.
    if (ui.carried() == id) {
      dx = std::abs(dx) < 1e-3 ? 0 : std::copysign(0.001, dx);
      dy = std::abs(dy) < 1e-3 ? 0 : std::copysign(0.001, dy);
    } else {
      // A pointer's shift becomes a fraction of the page: 30 units on a page 300 wide give 0.1.
      // The lower bound of 1 prevents a division by zero.
      dx /= std::max(whole.w, 1.f);
      dy /= std::max(whole.h, 1.f);
    }
    moveTo(box.x + box.w / 2 + dx, box.y + box.h / 2 + dy);
  };
  view.controls.push_back(std::move(c));
}

void SkinStudio::handles(View& view) {
  auto box = chosenBox();
  if (!box) return;
  Rect whole = shown({});
  double w = HANDLE / std::max(whole.w, 1.f), h = HANDLE / std::max(whole.h, 1.f);
  static constexpr double LEAST = 0.01;
  // The lower right corner stays fixed. With x 0.2 and width 0.3, a drag to 0.6 stops at 0.49,
  // which leaves the least width of 0.01.
  spot(view, "corner:1", {box->x - w / 2, box->y - h / 2, w, h}, [this, box = *box](double x, double y) {
    double left = std::min(x, box.x + box.w - LEAST), top = std::min(y, box.y + box.h - LEAST);
    place({left, top, box.x + box.w - left, box.y + box.h - top});
  });
  // Arrows that come to the handles would never get to what they belong to.
  view.controls.back().below = chosen_ == Chosen::Screen ? "screen" : "spot:" + std::to_string(item_ + 1);
  // Here the upper left corner stays fixed, and the least size applies again.
  spot(view, "corner:2", {box->x + box->w - w / 2, box->y + box->h - h / 2, w, h}, [this, box = *box](double x, double y) {
    place({box.x, box.y, std::max(x - box.x, LEAST), std::max(y - box.y, LEAST)});
  });
  view.front = [this](Paint& paint) {
    // Asked again when painting, since the choice may have changed after the view was built.
    auto box = chosenBox();
    if (!box) return;
    Rect at = shown(*box);
    for (auto [x, y] : {std::pair(at.x, at.y), {at.x + at.w, at.y + at.h}})
      paint.box({x - HANDLE / 2, y - HANDLE / 2, HANDLE, HANDLE}, 3, accent);
  };
}

// Empty when the page is chosen, when the item no longer exists, or when the page has no viewport.
std::optional<SkinBox> SkinStudio::chosenBox() {
  if (chosen_ == Chosen::Screen) return page().viewport;
  auto all = items();
  if (chosen_ != Chosen::Control || item_ >= all.size()) return {};
  return boxOf(page().controls[all[item_].lead]);
}

void SkinStudio::place(SkinBox box) {
  // A box 0.2 wide may start between -0.1 and 0.9, which keeps its centre between 0 and 1.
  box.x = std::clamp(box.x, -box.w / 2, 1 - box.w / 2);  // the centre must stay on the page
  box.y = std::clamp(box.y, -box.h / 2, 1 - box.h / 2);
  if (chosen_ == Chosen::Screen) {
    page().viewport = box;
    return;
  }
  // Needs a valid chosen item; the callers choose one or check for it first.
  Item item = items()[item_];
  // The controls of a pad and its art get the same centre and range, which items() relies on to
  // recognise the art.
  for (size_t i = item.first; i < item.first + item.count; ++i) {
    SkinControl& control = page().controls[i];
    control.x = box.x + box.w / 2;
    control.y = box.y + box.h / 2;
    control.rangeX = box.w / 2;
    control.rangeY = box.h / 2;
  }
}

}  // namespace launcher
