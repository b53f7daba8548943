/*
 * Prepares what the scene is drawn from: shaders, a depth buffer that the driver accepts, and the
 * meshes of the layers. Results of the device checks are remembered, so `trouble` can be asked
 * repeatedly at little cost once they have succeeded. Small layers are refilled in place, while
 * the landscape is uploaded completely before it replaces the old one, either as a single mesh or
 * as pieces.
 */
#include "voxel/scene.hpp"

#include "voxel/scene_impl.hpp"
#include "voxel/scene_shader.hpp"

namespace voxel {

using Format = host::DepthBuffer::Format;

Scene::Scene(host::Graphics& g) : g_(g), pictures_(std::make_unique<Pictures>(g)) {}
Scene::~Scene() = default;

// --- checking the device

bool Scene::compile() {
  // Compiles once, whatever the result, so a failure is not retried. Both shaders share one
  // source, and the LAND definition selects the variant for the ground.
  if (!std::exchange(asked_, true))
    for (auto [shader, head] : {std::pair(&land_, "#define LAND\n"), {&things_, ""}}) {
      auto made = g_.newShader(head + std::string(SCENE_SHADER));
      if (made)
        *shader = *made;
      else
        shaderError_ = made.error();
    }
  return land_ && things_;
}

Ref<host::Shader> Scene::blurShader() {
  if (!std::exchange(blurAsked_, true))
    if (auto made = g_.newShader(BLUR_SHADER)) blur_ = *made;
  return blur_;
}

// Reports the first obstacle in the order shader, mesh, depth. The depth test binds a small
// canvas, hence the saved graphics state; it is repeated until some format has worked.
std::optional<Scene::Trouble> Scene::trouble() {
  if (!compile()) return Trouble{"shader", "shader failed: " + shaderError_};
  if (!meshes_) meshes_ = bool(g_.newMesh(4, true));
  if (!*meshes_) return Trouble{"mesh", "mesh format rejected: the driver takes none"};
  if (!format_) {
    const host::SavedAll saved(g_);
    deepen(g_.newCanvas({.width = 16, .height = 16}), depth_);
  }
  if (!format_ || depthFailed_) return Trouble{"depth", "no depth buffer (the driver refuses it)"};
  return {};
}

// A driver may reject a depth format only in combination with the canvas, so both are bound once as a test, without drawing.
bool Scene::deepen(const Ref<host::Canvas>& canvas, Ref<host::DepthBuffer>& depth) {
  if (!canvas) return false;
  const auto [width, height] = canvas->pixelSize();
  // The buffer is kept while it is alive and matches the canvas exactly; a resized canvas needs a
  // new one.
  if (depth && depth->alive() && depth->width() == width && depth->height() == height) return true;
  // The format that worked last goes first, so that normally a single attempt is enough.
  std::array<Format, 5> formats = {format_.value_or(Format::Bits24), Format::Bits24, Format::Bits16, Format::Bits24Stencil8,
                                   Format::Float32};
  g_.setScissor(host::Rect{});
  for (Format format : formats) {
    depth = g_.newDepthBuffer(width, height, format);
    if (!depth) continue;
    g_.setTarget(canvas, depth);
    g_.clear({});
    if (!depth->alive()) continue;
    format_ = format;
    return true;
  }
  depth = {};
  return false;
}

// --- layers

void Scene::fill(Layer layer, const Shape& shape) {
  // The count is cleared first, so an empty shape or a failed allocation leaves the layer empty,
  // while its mesh is kept for later frames.
  Entry& entry = at(layer);
  entry.count = 0;
  if (shape.empty()) return;
  // Grows with half as much again in reserve, so that a slowly growing layer does not need a new
  // mesh each time: 100 corners reserve 150, and 40 reserve the minimum of 64.
  if (!entry.mesh || entry.mesh->capacity() < shape.corners.size())
    entry.mesh = g_.newMesh(std::max<size_t>(64, shape.corners.size() * 3 / 2), true);
  if (!entry.mesh) return;
  entry.mesh->setVertices(0, shape.corners);
  entry.mesh->setIndices(shape.triangles);
  entry.count = shape.corners.size();
}

size_t Scene::count(Layer layer) const { return layers_[size_t(layer)].count; }

void Scene::setActors(std::span<const Figure> people, const CardStyle& style) {
  stats_.blinks += makeCards(people, style, cards_, shadows_);
  fill(Layer::Actors, cards_);
  fill(Layer::Shadows, shadows_);
}

// Texture coordinates are the position minus (u, v). The backdrop passes 0, so its texels follow
// the map's px; the overlay passes its own corner, so its picture begins there.
static Shape flat(const WorldRect& r, double z, uint8_t grey, double u, double v) {
  auto corner = [&](double x, double y) {
    return host::MeshVertex{
        .x = float(x), .y = float(y), .z = float(z), .u = float(x - u), .v = float(y - v), .r = grey, .g = grey, .b = grey};
  };
  Shape shape;
  shape.quad(corner(r.x1, r.y1), corner(r.x2, r.y1), corner(r.x2, r.y2), corner(r.x1, r.y2));
  return shape;
}

void Scene::setBackdrop(const WorldRect& ground) { fill(Layer::Backdrop, flat(ground, -3, 235, 0, 0)); }
void Scene::setOverlay(const WorldRect& place, double height) { fill(Layer::Overlay, flat(place, height, 255, place.x1, place.y1)); }

// --- the landscape

Ref<host::Mesh> Scene::upload(const Shape& shape, const Tick& tick) {
  // Vertices go up in portions with a tick after each, so the caller can act in between: 5000
  // corners make portions of 2048, 2048 and 904. Indices follow once all vertices are in place.
  constexpr size_t CHUNK = 2048;
  Ref<host::Mesh> mesh = g_.newMesh(shape.corners.size());
  if (!mesh) return {};
  const std::span corners(shape.corners);
  for (size_t first = 0; first < corners.size(); first += CHUNK) {
    mesh->setVertices(first, corners.subspan(first, std::min(CHUNK, corners.size() - first)));
    if (tick) tick();
  }
  mesh->setIndices(shape.triangles);
  return mesh;
}

// An empty shape is valid and removes the landscape. The layer and the pieces are touched only
// after the upload has succeeded, which keeps the old landscape on failure.
bool Scene::setTerrain(const Shape& shape, const Tick& tick) {
  Entry next{.count = shape.corners.size()};
  if (next.count > 0) next.mesh = upload(shape, tick);
  if (next.count > 0 && !next.mesh) return false;
  at(Layer::Terrain) = std::move(next);
  inPieces_ = false;
  pieces_.clear();
  return true;
}

Piece Scene::makePiece(const Shape& shape, const WorldRect& bounds, const Tick& tick) {
  return {shape.empty() ? nullptr : upload(shape, tick), bounds};
}

void Scene::setPieces(std::vector<Piece> pieces) {
  inPieces_ = true;
  pieces_ = std::move(pieces);
}

void Scene::setLight(Ref<host::Surface> image, const WorldRect& place) {
  light_ = std::move(image);
  lightPlace_ = place;
}

}  // namespace voxel
