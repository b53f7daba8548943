/*
 * Builds forms from balls, limbs and closed outlines, and turns them into shaded pixels. A form is
 * a list of parts, and everything rests on its depth at a point: zero or more is inside, and the
 * value tells roughly how far the edge is. Moving, turning and joining return new forms and leave
 * the old one alone. A sketch asks for the depth at each pixel within the bounds, then paints,
 * marks or patterns it over what earlier calls left. done comes last and settles the empty pixels.
 */
#include "practice/art/draw_forms.hpp"

#include <numbers>

#include "practice/brush.hpp"

namespace practice {
namespace {

constexpr int STEPS = 5;  // of a curve between two dots

// The curve from b to c; a and d steer it. A corner has no way on.
Dot between(const Dot& a, const Dot& b, const Dot& c, const Dot& d, double t, bool corners) {
  // The four weights blend the two ends and their directions. At t 0 only b counts, at t 1 only c;
  // halfway, b and c weigh 0.5 each and the directions 0.0625 and -0.0625.
  double t2 = t * t, t3 = t2 * t, out = 0.5 * (t3 - 2 * t2 + t), in = 0.5 * (t3 - t2), from = 2 * t3 - 3 * t2 + 1, to = 3 * t2 - 2 * t3;
  // A corner drops the pull of its neighbours on its own side. This holds only for closed curves,
  // because in a limb r is the radius.
  if (corners && b.r != 0) out = 0;
  if (corners && c.r != 0) in = 0;
  return {from * b.x + to * c.x + out * (c.x - a.x) + in * (d.x - b.x), from * b.y + to * c.y + out * (c.y - a.y) + in * (d.y - b.y),
          b.r + (c.r - b.r) * t};
}

// Replaces each span between two dots with STEPS points. An open curve needs at least one dot,
// since the last one is read at the end.
Dots curve(const Dots& dots, bool closed) {
  Dots made;
  int count = int(dots.size());
  // Neighbours past the ends wrap round on a closed curve; on an open one the end dot is repeated.
  auto at = [&](int i) { return dots[size_t(closed ? (i + count) % count : std::clamp(i, 0, count - 1))]; };
  for (int i = 0; i < (closed ? count : count - 1); ++i)
    for (int step = 0; step < STEPS; ++step) made.push_back(between(at(i - 1), at(i), at(i + 1), at(i + 2), double(step) / STEPS, closed));
  // Each span stops one step short of its end, so an open curve still lacks its last dot: three
  // dots give 2 * 5 + 1 = 11 points. A closed one runs back to its start.
  if (!closed) made.push_back(dots.back());
  return made;
}

// The distance to a stretch between two dots, and how far along it the nearest point lies, from 0
// to 1.
struct Near {
  double far, along;
};
Near nearest(const Dot& a, const Dot& b, double x, double y) {
  double dx = b.x - a.x, dy = b.y - a.y, length = dx * dx + dy * dy;
  // length is squared, as the projection needs. Two equal dots would divide by zero, so t stays 0
  // there and the distance is taken from a.
  double t = length > 0 ? std::clamp(((x - a.x) * dx + (y - a.y) * dy) / length, 0., 1.) : 0;
  return {std::hypot(x - a.x - t * dx, y - a.y - t * dy), t};
}

}  // namespace

Form ball(double x, double y, double rx, double ry, double tilt) {
  Form form;
  // The first dot is the middle and the second holds the two radii, which code that moves dots
  // must respect. With ry at zero or below, the ball is round.
  form.parts_.push_back({Form::Part::Ball, {{x, y}, {rx, ry > 0 ? ry : rx}}, tilt * std::numbers::pi / 180});
  return form;
}

Form limb(const Dots& dots) {
  Form form;
  form.parts_.push_back({Form::Part::Limb, curve(dots, false)});
  return form;
}

Form shape(const Dots& dots) {
  Form form;
  form.parts_.push_back({Form::Part::Area, curve(dots, true)});
  return form;
}

// The outline goes up one side and back down the other. It is widest at 35 percent of the length,
// and the tip is its one sharp corner.
Form leaf(double x, double y, double angle, double length, double width) {
  double way = angle * std::numbers::pi / 180, dx = std::cos(way), dy = std::sin(way);
  auto at = [&](double along, double aside, double corner = 0) {
    return Dot{x + dx * along - dy * aside, y + dy * along + dx * aside, corner};
  };
  return shape({at(0, width * 0.6), at(length * 0.35, width), at(length * 0.7, width * 0.55), at(length, 0, 1),
                at(length * 0.7, width * -0.55), at(length * 0.35, -width), at(0, -width * 0.6)});
}

Form box(double left, double top, double right, double bottom) {
  // Pixels count by their middles, so half a pixel is added on each side: 23 to 30 becomes 22.5 to
  // 30.5 and fills eight columns.
  left -= 0.5;
  top -= 0.5;
  right += 0.5;
  bottom += 0.5;
  return shape({{left, top, 1}, {right, top, 1}, {right, bottom, 1}, {left, bottom, 1}});
}

double Form::depth(const Part& part, double x, double y) {
  const Dots& dots = part.dots;
  if (part.kind == Part::Ball) {
    double dx = x - dots[0].x, dy = y - dots[0].y, c = std::cos(part.tilt), s = std::sin(part.tilt), rx = dots[1].x, ry = dots[1].y;
    double across = (dx * c + dy * s) / rx, down = (dy * c - dx * s) / ry, far = std::hypot(across, down),
           steep = std::hypot(across / rx, down / ry);
    // Estimates the distance to the edge of an ellipse; for a circle it is exactly the radius
    // minus the distance from the middle. In the middle itself steep is 0, so the smaller radius
    // is used.
    return steep > 0 ? (1 - far) * far / steep : std::min(rx, ry);
  }
  if (part.kind == Part::Group) return depth(part.parts, x, y);
  double deep = -1e9;
  if (part.kind == Part::Limb) {
    for (size_t i = 0; i + 1 < dots.size(); ++i) {
      Near near = nearest(dots[i], dots[i + 1], x, y);
      // The radius changes evenly between two dots, and the deepest stretch wins. A limb with a
      // single dot has no stretch and so stays empty.
      deep = std::max(deep, dots[i].r + (dots[i + 1].r - dots[i].r) * near.along - near.far);
    }
    return deep;
  }
  bool inside = false;
  for (size_t i = 0; i < dots.size(); ++i) {
    const Dot &a = dots[i], &b = dots[(i + 1) % dots.size()];
    deep = std::max(deep, -nearest(a, b, x, y).far);
    // Each crossing to the right of the point flips inside. Comparing with > on both ends counts a
    // shared dot once and rules out level edges, where the division would fail.
    if ((a.y > y) != (b.y > y) && x < a.x + (y - a.y) / (b.y - a.y) * (b.x - a.x)) inside = !inside;
  }
  return inside ? -deep : deep;
}

// Works through the parts in order: + takes the greater depth, - and & the smaller one. The start
// is far outside, so the first part must be a +, or nothing is left.
double Form::depth(const std::vector<Part>& parts, double x, double y) {
  double deep = -1e9;
  for (const Part& part : parts) {
    double here = depth(part, x, y);
    deep = part.how == '+' ? std::max(deep, here) : std::min(deep, part.how == '-' ? -here : here);
  }
  return deep;
}

double Form::depth(double x, double y) const { return depth(parts_, x, y) - 0.12; }  // keeps a round form from ending in a single pixel

// A single part joins the list directly. Several are wrapped in a group so that they are worked
// out among themselves first: in a & (b + c), a flat list would add c without cutting it.
Form Form::with(const Form& other, char how) const {
  Form form = *this;
  if (other.parts_.size() == 1)
    form.parts_.push_back(other.parts_[0]);
  else
    form.parts_.push_back({Part::Group, {}, 0, how, other.parts_});
  form.parts_.back().how = how;
  return form;
}

// Visits nested parts too. Of a ball it hands over only the middle, since its second dot holds
// radii that must not be moved or mirrored.
template <class Move>
void Form::each(std::vector<Part>& parts, Move move) {
  for (Part& part : parts) {
    each(part.parts, move);
    move(part, part.kind == Part::Ball ? std::span(part.dots).first(1) : std::span(part.dots));
  }
}

Form Form::mirrored(double axis) const {
  Form form = *this;
  each(form.parts_, [&](Part& part, std::span<Dot> dots) {
    // A mirror image leans the other way, so the tilt changes sign along with the dots.
    part.tilt = -part.tilt;
    for (Dot& dot : dots) dot.x = 2 * axis - dot.x;
  });
  return form;
}

Form Form::moved(double x, double y) const {
  Form form = *this;
  each(form.parts_, [&](Part&, std::span<Dot> dots) {
    for (Dot& dot : dots) {
      dot.x += x;
      dot.y += y;
    }
  });
  return form;
}

Form Form::turned(double degrees, double x, double y) const {
  Form form = *this;
  double turn = degrees * std::numbers::pi / 180, c = std::cos(turn), s = std::sin(turn);
  each(form.parts_, [&](Part& part, std::span<Dot> dots) {
    part.tilt += turn;
    // The new dot is complete before it replaces the old one, so both sums still read the old x
    // and y. With y growing downward, a positive angle turns clockwise on the screen.
    for (Dot& dot : dots) dot = {x + (dot.x - x) * c - (dot.y - y) * s, y + (dot.x - x) * s + (dot.y - y) * c, dot.r};
  });
  return form;
}

void Form::scale(std::vector<Part>& parts, double by) {
  for (Part& part : parts) {
    scale(part.parts, by);
    // Here the radii of a ball must grow too, so each is not used. r grows only in limbs; in an
    // outline it merely marks a corner.
    for (Dot& dot : part.dots) dot = {dot.x * by, dot.y * by, part.kind == Part::Limb ? dot.r * by : dot.r};
  }
}

Form Form::scaled(double by) const {
  Form form = *this;
  scale(form.parts_, by);
  return form;
}

Form::Bounds Form::bounds() const {
  double left = 1e9, top = 1e9, right = -1e9, bottom = -1e9;
  // each hands out dots that can be changed, so it gets a copy.
  std::vector<Part> parts = parts_;
  each(parts, [&](Part& part, std::span<Dot> dots) {
    // Cutting and taking away can only make a form smaller, so such parts are skipped; the bounds
    // may be too large.
    if (part.how != '+') return;
    for (const Dot& dot : dots) {
      double r = part.kind == Part::Ball ? std::max(part.dots[1].x, part.dots[1].y) : part.kind == Part::Limb ? dot.r : 0;
      left = std::min(left, dot.x - r);
      right = std::max(right, dot.x + r);
      top = std::min(top, dot.y - r);
      bottom = std::max(bottom, dot.y + r);
    }
  });
  return {int(std::floor(left)), int(std::floor(top)), int(std::ceil(right)), int(std::ceil(bottom))};
}

void Sketch::paint(const Form& form, const Coat& coat) {
  constexpr int BEYOND = 8;  // as far as light and shadow reach in from outside the picture
  Form::Bounds bounds = form.bounds();
  bounds = {std::max(bounds.left, -BEYOND), std::max(bounds.top, -BEYOND), std::min(bounds.right, picture.width + BEYOND),
            std::min(bounds.bottom, picture.height + BEYOND)};
  int wide = bounds.right - bounds.left + 1;
  // Also keeps max_element below from reading an empty list when the form lies outside the picture
  // or has no parts.
  if (wide <= 0 || bounds.bottom < bounds.top) return;
  std::vector<double> depths;
  for (int y = bounds.top; y <= bounds.bottom; ++y)
    for (int x = bounds.left; x <= bounds.right; ++x) depths.push_back(form.depth(x, y));
  auto deep = [&](int x, int y) {
    if (x < bounds.left || x > bounds.right || y < bounds.top || y > bounds.bottom) return -1.;
    return depths[size_t(y - bounds.top) * size_t(wide) + size_t(x - bounds.left)];
  };
  double most = *std::max_element(depths.begin(), depths.end());
  // Thin forms have no room for the full width of light and shadow.
  int glint = int(std::lround(std::min(coat.glintWidth, most * 0.5))), dusk = int(std::lround(std::min(coat.duskWidth, most * 0.7)));
  // The rim has to be judged by what was there before this form; the picture itself already holds
  // some of its new pixels.
  const Picture below = picture;
  for (int y = bounds.top; y <= bounds.bottom; ++y) {
    for (int x = bounds.left; x <= bounds.right; ++x) {
      if (deep(x, y) < 0 || !picture.inside(x, y)) continue;
      bool rim = false, open = false;
      for (auto [i, j] : {std::pair{-1, 0}, {1, 0}, {0, -1}, {0, 1}}) {
        if (deep(x + i, y + j) >= 0) continue;
        rim = true;
        // Beside an empty pixel or the border of the picture the rim takes the edge shade, beside
        // something already painted the seam shade.
        if (!below.inside(x + i, y + j) || below.at(x + i, y + j) == NOTHING) open = true;
      }
      // Light comes from the upper left: a pixel is in shadow if the form runs out dusk pixels
      // down and to the right of it. Where both tests hold, shadow wins.
      uint8_t shade = deep(x + dusk, y + dusk) < 1 ? coat.dusk : deep(x - glint, y - glint) < 1 ? coat.glint : coat.base;
      if (rim) shade = open ? coat.edge : coat.seam;
      picture.set(x, y, shade);
      picture.setDye(x, y, uint8_t(coat.dyed()));
    }
  }
}

void Sketch::mark(const Form& form, uint8_t shade) {
  Form::Bounds bounds = form.bounds();
  for (int y = bounds.top; y <= bounds.bottom; ++y)
    for (int x = bounds.left; x <= bounds.right; ++x)
      if (picture.inside(x, y) && picture.at(x, y) < 3 && form.depth(x, y) >= 0) {
        picture.set(x, y, shade);
        // Shade 0 also takes the pale dye, or the mark would keep the dye of the coat beneath it.
        if (shade == 0) picture.setDye(x, y, uint8_t(Dye::Pale));
      }
}

void Sketch::pattern(const Form& form, std::string_view rows, int x, int y) {
  if (rows.starts_with('\n')) rows.remove_prefix(1);
  // The first row alone sets the width. With a single row, find returns npos, and min falls back
  // to the length of the text.
  Picture tile(int(std::min(rows.find('\n'), rows.size())), 1 + int(std::count(rows.begin(), rows.end(), '\n')), NOTHING);
  stamp(tile, 0, 0, rows);
  Form::Bounds bounds = form.bounds();
  // In C++ the remainder of a negative number is negative or zero, so the size is added first: -1
  // in a tile of 5 gives column 4.
  auto wrapped = [](int value, int size) { return (value % size + size) % size; };
  for (int j = bounds.top; j <= bounds.bottom; ++j) {
    for (int i = bounds.left; i <= bounds.right; ++i) {
      uint8_t shade = tile.at(wrapped(i - x, tile.width), wrapped(j - y, tile.height));
      if (shade != NOTHING && picture.inside(i, j) && picture.at(i, j) < 3 && form.depth(i, j) >= 0) picture.set(i, j, shade);
    }
  }
}

void Sketch::line(const Dots& dots, uint8_t shade) {
  std::vector<std::pair<int, int>> way;
  Dots bent = curve(dots, false);
  for (size_t i = 0; i + 1 < bent.size(); ++i) {
    // About three samples for each pixel of length, so that rounding leaves no gaps; repeated
    // pixels are dropped below.
    double steps = std::max(1., std::ceil(std::hypot(bent[i + 1].x - bent[i].x, bent[i + 1].y - bent[i].y) * 3));
    for (double step = 0; step <= steps; ++step) {
      double t = step / steps;
      std::pair<int, int> at(std::lround(bent[i].x + (bent[i + 1].x - bent[i].x) * t),
                             std::lround(bent[i].y + (bent[i + 1].y - bent[i].y) * t));
      if (!way.empty() && way.back() == at) continue;
      // No steps with a corner: they make a line look knotted.
      if (way.size() > 1 && std::abs(way[way.size() - 2].first - at.first) == 1 && std::abs(way[way.size() - 2].second - at.second) == 1)
        way.pop_back();
      way.push_back(at);
    }
  }
  // Drawn only now, because pixels could still be taken out of the way while it was being traced.
  for (auto [x, y] : way) picture.set(x, y, shade);
}

void Sketch::put(int x, int y, std::string_view rows, std::optional<Dye> dye) {
  // Stamping on an empty picture first shows which pixels the rows really touch, so only those get
  // a shade and a dye.
  Picture drawn(picture.width, picture.height, NOTHING);
  stamp(drawn, x, y, rows);
  for (int j = 0; j < drawn.height; ++j)
    for (int i = 0; i < drawn.width; ++i)
      if (uint8_t shade = drawn.at(i, j); shade != NOTHING) {
        picture.set(i, j, shade);
        if (dye || shade == 0) picture.setDye(i, j, uint8_t(dye.value_or(Dye::Pale)));  // the white of an eye
      }
}

// Reads from the untouched picture and writes to a copy, so a changed pixel cannot affect its
// neighbours.
Picture Sketch::done() const {
  Picture made = picture;
  for (int y = 0; y < picture.height; ++y) {
    for (int x = 0; x < picture.width; ++x) {
      if (picture.at(x, y) == NOTHING) made.set(x, y, 0);
      // Empty pixels have become 0 as well, so a white pixel next to one, or at the border, turns
      // to 1 and the figure keeps its outline.
      if (picture.at(x, y) != 0) continue;
      for (auto [i, j] : {std::pair{-1, 0}, {1, 0}, {0, -1}, {0, 1}})
        if (!picture.inside(x + i, y + j) || picture.at(x + i, y + j) == NOTHING) made.set(x, y, 1);
    }
  }
  return made;
}

}  // namespace practice
