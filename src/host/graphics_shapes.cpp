/*
 * Turns rectangles, ellipses, arcs, lines and polygons into quads in the queue. Drawing calls
 * refill the shared `path` and then fill or stroke it; only a filled rectangle without rounding
 * goes out directly as one stretched texel. `stroke` and `fillConvex` first run `findNormals`,
 * which also tidies `path`, because `band` reads points and normals by the same index. Points keep
 * the caller's units until `corner` applies the matrix.
 */
#include <numbers>

#include "host/graphics_impl.hpp"

namespace host {
namespace {

constexpr float TURN = 2 * std::numbers::pi_v<float>;

}  // namespace

Vertex Graphics::Impl::corner(float x, float y, float alpha) const {
  auto [tx, ty] = now.matrix(x, y);
  return {tx, ty, .5f, .5f, {now.color.r, now.color.g, now.color.b, now.color.a * alpha}};
}

float Graphics::Impl::pixel() {
  const Matrix& m = now.matrix;
  float density = now.target ? now.target->density() : screen().height > 0 ? float(screen().rows) / screen().height : 1;
  // The root of the determinant is the mean scale of both axes: stretching by 4 and by 1 at
  // density 1 gives 2, so a pixel is half a unit. A flattened matrix has determinant 0; the clamp
  // then gives 1000 units instead of a division by zero.
  float scale = std::sqrt(std::abs(m.xx * m.yy - m.xy * m.yx)) * density;
  return 1 / std::clamp(scale, 1e-3f, 1e3f);
}

void Graphics::Impl::addArc(float x, float y, float rx, float ry, float from, float to, int segments) {
  // Without a count from the caller, pieces grow with the root of the radius in pixels: 100 px
  // gives 70 for a whole turn and 18 for a quarter.
  float share = std::min(1.f, std::abs(to - from) / TURN), smooth = 7 * std::sqrt(std::max(std::abs(rx), std::abs(ry)) / pixel());
  if (segments <= 0) segments = int(std::ceil(std::min(std::max(12.f, smooth), 400.f) * share));  // min and max in this order also stop NaN
  segments = std::clamp(segments, 1, 4096);
  for (int i = 0; i <= segments; ++i) {
    float angle = from + (to - from) * float(i) / float(segments);
    path.push_back({x + rx * std::cos(angle), y + ry * std::sin(angle)});
  }
}

// Where each point of the path moves when the line grows wider: outwards on a clockwise path.
void Graphics::Impl::findNormals(bool closed) {
  // Points closer than 1/256 px merge, since `across` divides by the distance between neighbours.
  // A closed path also drops an end that repeats its start, as a full ellipse has.
  auto same = [near = pixel() / 256](const Point& a, const Point& b) { return std::abs(a.x - b.x) + std::abs(a.y - b.y) < near; };
  path.erase(std::unique(path.begin(), path.end(), same), path.end());
  if (closed && path.size() > 1 && same(path.front(), path.back())) path.pop_back();
  size_t count = path.size();
  normals.assign(count, {});
  auto across = [&](size_t from) -> Point {  // across the piece of the path that starts there
    const Point &a = path[from % count], &b = path[(from + 1) % count];
    float length = std::hypot(b.x - a.x, b.y - a.y);
    return {(b.y - a.y) / length, (a.x - b.x) / length};
  };
  for (size_t i = 0; count > 1 && i < count; ++i) {
    // At the ends of an open path both pieces are the same one, so the line ends square.
    Point before = across(closed ? i + count - 1 : std::max<size_t>(i, 1) - 1), after = across(closed ? i : std::min(i, count - 2));
    // Dividing by 1 + cosine puts the corner where both shifted edges meet: at a right angle the
    // cosine is 0 and the normal is 1.41 long. The floor of .25 keeps it below about 2.83.
    float reach = std::max(1 + before.x * after.x + before.y * after.y, .25f);  // a very sharp corner stays short
    normals[i] = {(before.x + after.x) / reach, (before.y + after.y) / reach};
  }
}

void Graphics::Impl::band(const Surface& texel, bool closed, float from, float to, float alphaFrom, float alphaTo) {
  // Needs two points or more: an empty open path would wrap the count of pieces around.
  size_t count = path.size(), pieces = closed ? count : count - 1;
  Vertex* vertex = quads(texel, pieces);
  if (!vertex) return;
  auto at = [&](size_t i, float offset, float alpha) {
    return corner(path[i].x + normals[i].x * offset, path[i].y + normals[i].y * offset, alpha);
  };
  for (size_t i = 0; i < pieces; ++i) {
    size_t next = (i + 1) % count;
    *vertex++ = at(i, from, alphaFrom);
    *vertex++ = at(next, from, alphaFrom);
    *vertex++ = at(next, to, alphaTo);
    *vertex++ = at(i, to, alphaTo);
  }
}

void Graphics::Impl::stroke(bool closed, bool wantSoft) {
  findNormals(closed);
  if (path.size() < 2) return;
  float half = now.lineWidth / 2, fade = pixel() / 2;
  if (!wantSoft || !softens()) {
    half = std::max(half, fade);  // thinner lines would have gaps
    return band(*white, closed, -half, half, 1, 1);
  }
  // With a width of 4 and pixels of 1, alpha is 1, inner 1.5 and outer 2.5: each fade has the true
  // edge in its middle. A width of .5 gets paler instead of thinner: alpha .5, inner 0, outer 1,
  // and the two fades meet on the path.
  float alpha = std::min(half / fade, 1.f), inner = std::max(half - fade, 0.f), outer = std::max(half, fade) + fade;
  band(*soft, closed, -outer, -inner, 0, alpha);
  if (inner > 0) band(*soft, closed, -inner, inner, alpha, alpha);
  band(*soft, closed, inner, outer, alpha, 0);
}

void Graphics::Impl::fillConvex() {
  findNormals(true);
  size_t count = path.size();
  if (count < 3) return;
  bool fades = softens();
  // The body shrinks by half a pixel and the rim drawn last fades across the true edge, so the
  // shape keeps its size.
  float fade = fades ? pixel() / 2 : 0;
  // A fan of n points has n - 2 triangles: 5 points take 2 quads, the second with its last corner
  // doubled.
  Vertex* vertex = quads(fades ? *soft : *white, (count - 1) / 2);
  if (!vertex) return;
  auto at = [&](size_t i) { return corner(path[i].x - normals[i].x * fade, path[i].y - normals[i].y * fade); };
  for (size_t i = 1; i + 1 < count; i += 2) {  // two triangles of the fan are one quad
    *vertex++ = at(0);
    *vertex++ = at(i);
    *vertex++ = at(i + 1);
    *vertex++ = at(std::min(i + 2, count - 1));
  }
  if (fades) band(*soft, true, -fade, fade, 1, 0);
}

// Ear clipping: cuts off one corner after the other that contains no other point.
void Graphics::Impl::fillPolygon() {
  if (path.size() < 3) return;
  // Each cut yields one triangle and removes one corner, so n points fill exactly n - 2 quads.
  Vertex* vertex = quads(*white, path.size() - 2);
  if (!vertex) return;
  auto side = [&](int a, int b, int c) {
    return (path[b].x - path[a].x) * (path[c].y - path[a].y) - (path[b].y - path[a].y) * (path[c].x - path[a].x);
  };
  corners.clear();
  float area = 0;
  for (int i = 0; i < int(path.size()); ++i) {
    corners.push_back(i);
    area += side(0, i, (i + 1) % int(path.size()));
  }
  // The sum is twice the signed area; its sign lets outlines of either direction pass the same
  // tests.
  float sign = area < 0 ? -1.f : 1.f;
  auto free = [&](int a, int b, int c) {
    if (side(a, b, c) * sign < 0) return false;
    return std::ranges::none_of(corners, [&](int p) {
      if (path[p] == path[a] || path[p] == path[b] || path[p] == path[c]) return false;
      return side(a, b, p) * sign >= 0 && side(b, c, p) * sign >= 0 && side(c, a, p) * sign >= 0;
    });
  };
  for (size_t at = 0, refused = 0; corners.size() > 2;) {
    size_t count = corners.size();
    int a = corners[(at + count - 1) % count], b = corners[at % count], c = corners[(at + 1) % count];
    // After a full round without a cut the corner goes anyway, so the loop ends and all the
    // reserved room is written.
    if (refused < count && !free(a, b, c)) {  // all refused: the outline crosses itself
      ++at;
      ++refused;
      continue;
    }
    for (int i : {a, b, c, c}) *vertex++ = corner(path[i].x, path[i].y);
    corners.erase(corners.begin() + ptrdiff_t(at % count));
    refused = 0;
  }
}

void Graphics::rectangle(bool filled, Rect rect, float radius) {
  auto [x, y, w, h] = rect;
  if (filled && radius <= 0) return impl_->picture(*impl_->white, {0, 0, 1, 1}, {w, 0, 0, h, x, y});
  auto& path = impl_->path;
  path.clear();
  // At most half the shorter side: 30 on a rectangle of 40 by 100 becomes 20.
  radius = std::min({radius, std::abs(w) / 2, std::abs(h) / 2});
  if (radius > 0) {
    impl_->addArc(x + w - radius, y + radius, radius, radius, -TURN / 4, 0, 0);
    impl_->addArc(x + w - radius, y + h - radius, radius, radius, 0, TURN / 4, 0);
    impl_->addArc(x + radius, y + h - radius, radius, radius, TURN / 4, TURN / 2, 0);
    impl_->addArc(x + radius, y + radius, radius, radius, TURN / 2, TURN * 3 / 4, 0);
  } else {
    path.insert(path.end(), {{x, y}, {x + w, y}, {x + w, y + h}, {x, y + h}});
  }
  if (filled)
    impl_->fillConvex();
  else
    impl_->stroke(true, radius > 0);
}

void Graphics::ellipse(bool filled, float x, float y, float rx, float ry, int segments) {
  impl_->path.clear();
  // One negative radius would turn the path anticlockwise, with its normals pointing inwards.
  impl_->addArc(x, y, std::abs(rx), std::abs(ry), 0, TURN, segments);
  if (filled)
    impl_->fillConvex();
  else
    impl_->stroke(true, true);
}

void Graphics::arc(bool filled, float x, float y, float radius, float from, float to, int segments) {
  impl_->path.clear();
  if (filled) impl_->path.push_back({x, y});
  impl_->addArc(x, y, std::abs(radius), std::abs(radius), std::min(from, to), std::max(from, to), segments);
  // A sector of more than half a turn is not convex.
  if (!filled) return impl_->stroke(false, true);
  if (std::abs(to - from) > TURN / 2)
    impl_->fillPolygon();
  else
    impl_->fillConvex();
}

void Graphics::line(std::span<const float> points) {
  auto& path = impl_->path;
  path.clear();
  bool slanted = false;
  for (size_t i = 0; i + 1 < points.size(); i += 2) {
    path.push_back({points[i], points[i + 1]});
    // Only a piece that changes both x and y asks for soft edges: {0, 0, 10, 0, 10, 10} stays
    // hard.
    slanted |= i > 0 && points[i] != points[i - 2] && points[i + 1] != points[i - 1];
  }
  if (path.size() > 1) impl_->stroke(false, slanted);
}

void Graphics::polygon(bool filled, std::span<const float> points) {
  auto& path = impl_->path;
  path.clear();
  for (size_t i = 0; i + 1 < points.size(); i += 2) path.push_back({points[i], points[i + 1]});
  if (path.size() > 2) {
    if (filled)
      impl_->fillPolygon();
    else
      impl_->stroke(true, true);
  }
}

}  // namespace host
