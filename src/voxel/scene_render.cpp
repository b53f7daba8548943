// Draws one frame of the diorama, from the sky to the overlays.
#include "voxel/scene_impl.hpp"

namespace voxel {
namespace {

using Show = host::DepthTest::Show;
constexpr host::DepthTest SOLID{Show::NearOrEqual, true}, THIN{Show::NearOrEqual, false}, HIDDEN{Show::Behind, false}, ALWAYS{};

host::Color opaque(Colour c) { return {c.r, c.g, c.b, 1}; }

}  // namespace

// Returns false, before anything is drawn, if `compile` fails, the target or the ground is
// missing, or `deepen` fails for the target. Otherwise the order matters: the sky lies beneath the
// land, the reflection is finished before the water reads it, and effects are split into those
// under people and those over them.
bool Scene::render(const SceneFrame& frame) {
  if (!compile() || !frame.target || !frame.ground) return false;
  const host::SavedAll saved(g_);
  depthFailed_ = !deepen(frame.target, depth_);
  if (depthFailed_) return false;
  // State left by earlier drawing is reset before the clear, since a leftover scissor or colour
  // mask would also limit what the clear and the sky can reach.
  g_.origin();
  g_.setScissor({});
  g_.setColorMask(true, true, true, true);
  g_.setColor({});
  g_.setBlend(host::Blend::Alpha);
  g_.setShader({});
  g_.setTarget(frame.target, depth_);
  g_.clear(opaque(frame.sky.bottom));
  drawSky(frame);

  // Must come before `reflect`, which draws with these uniforms. It leaves the reflection switched
  // off, so the finished one is sent separately below.
  sendFrame(frame);
  const bool mirrored = frame.reflect && frame.water && hasTerrain() && reflect(frame);
  // `reflect` makes its own canvas the target. The frame's target has to be back in place before
  // the land shader may sample that canvas.
  g_.setTarget(frame.target, depth_);
  land_->send("uRefl", mirrored ? Ref<host::Surface>(reflection_) : Ref<host::Surface>(pictures_->white()));
  // Without a mirror image the strength is 0, so the white surface bound in its place does not
  // show on the water.
  land_->send("uReflOn", {mirrored ? frame.reflectStrength : 0});
  drawLand(frame);
  drawEffects(frame, false);
  if (frame.atlas) drawActors(frame);
  drawEffects(frame, true);
  if (frame.overlay) {
    // The overlay keeps its own colours, so the day's tint and desaturation are neutral for this
    // last draw. `sendFrame` sets them again for the next frame.
    things_->send("uTint", {1, 1, 1});
    things_->send("uDesat", {0});
    showThings(frame.overlay, .02f);
    drawLayer(Layer::Overlay, frame.overlay, ALWAYS);
  }
  return true;
}

void Scene::drawLayer(Layer layer, const Ref<host::Surface>& image, const host::DepthTest& depth) {
  if (const Entry& entry = at(layer); entry.count > 0) g_.draw(entry.mesh, image, depth);
}

// --- shader uniforms

void Scene::send(std::string_view name, std::initializer_list<float> values) {
  land_->send(name, values);
  things_->send(name, values);
}
void Scene::send(std::string_view name, const Ref<host::Surface>& image) {
  land_->send(name, image);
  things_->send(name, image);
}

void Scene::sendFrame(const SceneFrame& frame) {
  const Camera& camera = frame.camera;
  // Length of the camera's backward direction on the ground plane. Dividing by it gives the unit
  // normal of upright cards: (3, 4) has length 5 and becomes (.6, .8). Looking straight down the
  // length is about 0, so a fixed direction is sent instead of a division by nearly nothing.
  const double level = std::hypot(camera.back.x, camera.back.y);
  for (const Ref<host::Shader>& shader : {land_, things_}) {
    shader->send("uView", camera.view());
    shader->send("uProj", camera.projection(true));
  }
  if (level > 1e-6)
    send("uBillN", {float(camera.back.x / level), float(camera.back.y / level)});
  else
    send("uBillN", {0, 1});
  // At least 1, because the vertex shader divides by it.
  send("uKRef", {float(std::max(1., camera.dist))});

  send("uFog", {frame.fog.colour.r, frame.fog.colour.g, frame.fog.colour.b, frame.fog.strength});
  send("uFogRange", {frame.fog.start, frame.fog.end});
  send("uShadow", {frame.shadowTint.r, frame.shadowTint.g, frame.shadowTint.b});
  send("uTint", {frame.tint.r, frame.tint.g, frame.tint.b});
  send("uDesat", {frame.desat});
  send("uNight", {frame.night});
  const auto dark = frame.dark.value_or(SceneFrame::Dark{});
  // The shader divides by the radius, hence the minimum of 1. The last value switches the darkness
  // on, so the defaults sent without a dark circle darken nothing.
  send("uDark", {dark.x, dark.y, std::max(dark.radius, 1.f), frame.dark ? 1.f : 0});
  send("uDarkWarm", {dark.warm ? 1.f : 0});
  // Wrapped while still a double, so that the float keeps fine steps however long the program
  // runs: 1234.5 is sent as 234.5.
  send("uTime", {float(std::fmod(frame.time, 1000))});
  send("uWaterZ", {frame.waterZ});
  send("uScreen", {float(frame.target->width()), float(frame.target->height())});

  send("uCloud", Ref<host::Surface>(frame.clouds.strength > 0 ? pictures_->clouds() : pictures_->white()));
  send("uCloudK", {1 / frame.clouds.size});
  send("uCloudXY", {frame.clouds.x, frame.clouds.y});
  // Cloud shadows start switched off for both shaders, which keeps them out of the reflection.
  // `drawLand` turns them on for the terrain, and `drawActors` for the solid pass over people.
  send("uCloudOn", {0});
  // A light surface that is no longer alive is given up before it could be bound below, and the
  // loss is counted.
  if (light_ && !light_->alive()) {
    setLight({});
    ++stats_.lostLights;
  }
  send("uLight", light_ ? light_ : Ref<host::Surface>(pictures_->white()));
  // The light's rectangle is stored relative to the unshifted land, while the shader works in
  // positions of the current map. With x1 = 100 and a shift of -20 it starts at 80.
  const WorldRect& lit = lightPlace_;
  if (light_)
    send("uLightRect", {float(lit.x1) + frame.shiftX, float(lit.y1) + frame.shiftY, float(lit.x2 - lit.x1), float(lit.y2 - lit.y1)});
  land_->send("uRefl", Ref<host::Surface>(pictures_->white()));  // the reflection is being drawn, so it cannot be read
  land_->send("uReflOn", {0});
}

void Scene::showLand(const SceneFrame& frame) {
  g_.setShader(land_);
  land_->send("uOrigin", {frame.groundX, frame.groundY});
  land_->send("uSize", {float(frame.ground->width()), float(frame.ground->height())});
}

// Selects the shader for cards and effects. `uSize` must belong to the image drawn next, since the
// shader divides texel positions by it, so call this again whenever the image changes.
void Scene::showThings(const Ref<host::Surface>& image, float cutout) {
  g_.setShader(things_);
  things_->send("uSize", {float(image->width()), float(image->height())});
  things_->send("uCutout", {cutout});
}

// --- the land

bool Scene::hasTerrain() const { return inPieces_ ? !pieces_.empty() : count(Layer::Terrain) > 0; }

// Serves both the mirrored pass and the main one; the caller chooses the target and `uMirror`
// beforehand. The piece counts are restarted on each call, so after a frame they describe the main
// pass and not the sum of both.
void Scene::drawTerrain(const SceneFrame& frame) {
  showLand(frame);
  land_->send("uShift", {frame.shiftX, frame.shiftY});
  land_->send("uWindV", {frame.wind});
  land_->send("uLit", {frame.light && light_ ? 1.f : 0});
  if (!inPieces_) drawLayer(Layer::Terrain, frame.ground, SOLID);
  stats_.pieces = int(pieces_.size());
  stats_.piecesDrawn = 0;
  for (const Piece& piece : pieces_) {
    // Without a cull rectangle a piece is compared with its own bounds and so passes. Touching
    // edges count as visible: a piece from 0 to 64 is still drawn when the view begins at 64.
    const WorldRect &b = piece.bounds, seen = frame.cull.value_or(b);
    if (!piece.mesh || b.x2 < seen.x1 || b.x1 > seen.x2 || b.y2 < seen.y1 || b.y1 > seen.y2) continue;
    g_.draw(piece.mesh, frame.ground, SOLID);
    ++stats_.piecesDrawn;
  }
}

void Scene::drawLand(const SceneFrame& frame) {
  // Built land hides the flat ground, even where its water is lower.
  showLand(frame);
  // The flat backdrop is already in place on the map, so it gets no shift, and neither lamps nor
  // parted grass. `drawTerrain` sends its own shift and light afterwards.
  land_->send("uShift", {0, 0});
  land_->send("uLit", {0});
  land_->send("uPartOn", {0});
  drawLayer(Layer::Backdrop, frame.ground, ALWAYS);

  constexpr size_t MOST = 12;
  if (!frame.parters.empty()) {
    // The shader loops over 12 slots whatever the number of parters, so the whole array is filled:
    // 3 parters leave 9 slots with default values, and those after the twelfth are ignored.
    std::array<float, MOST * 4> points;
    for (size_t i = 0; i < MOST; ++i) {
      const SceneFrame::Parter p = i < frame.parters.size() ? frame.parters[i] : SceneFrame::Parter{};
      std::ranges::copy(std::array{p.x, p.y, p.radius, p.weight}, &points[i * 4]);
    }
    land_->send("uPartV", points);
    land_->send("uPartOn", {1});
  }
  land_->send("uCloudOn", {frame.clouds.strength});
  land_->send("uStars", {frame.sky.stars});
  // Foam reads its distance to the shore from the light surface's alpha, so it is switched off
  // where there is no light to read.
  land_->send("uFoam", {frame.foam && frame.light && light_ ? 1.f : 0});
  land_->send("uFalls", {frame.falls ? 1.f : 0});
  drawTerrain(frame);
}

// Draws everything mirrored at the water's surface, at half the resolution.
bool Scene::reflect(const SceneFrame& frame) {
  // Half of a target one pixel wide would be 0, hence the minimum of 1. The canvas is kept between
  // frames and made anew when the size changes.
  const int w = std::max(1, frame.target->width() / 2), h = std::max(1, frame.target->height() / 2);
  if (!reflection_ || reflection_->width() != w || reflection_->height() != h)
    reflection_ = g_.newCanvas({.width = w, .height = h, .filter = host::Filter::Linear});
  const bool deep = deepen(reflection_, reflectionDepth_);
  g_.setScissor({});
  // The caller then falls back to plain water, and `uMirror` has not been touched yet.
  if (!deep) return false;
  g_.setTarget(reflection_, reflectionDepth_);
  // Cleared to transparent because the water mixes the reflection in by its alpha: where nothing
  // was mirrored, the water keeps its own colour.
  g_.clear({0, 0, 0, 0});
  send("uMirror", {1});
  drawTerrain(frame);
  if (frame.atlas) {
    showThings(frame.atlas, .5f);
    drawLayer(Layer::Actors, frame.atlas, SOLID);
  }
  // Both shaders share this setting with the main pass, which would come out upside down if it
  // stayed at 1.
  send("uMirror", {0});
  ++stats_.reflections;
  return true;
}

// --- people

void Scene::drawActors(const SceneFrame& frame) {
  // An alpha limit of .5 gives sprites hard edges, so their empty corners do not enter the depth
  // buffer.
  showThings(frame.atlas, .5f);
  things_->send("uSlot", {frame.atlasY, float(SLOT_H), float(FOOT_Y)});
  // Ghosts are drawn before the solid pass, while the depth buffer does not yet hold the people
  // themselves. Afterwards, parts of a person lying behind other parts would pass the test for
  // hidden things too.
  if (frame.xray) {  // hidden people show through as ghosts
    things_->send("uActors", {2});
    g_.setColor({.55f, .65f, .9f, .45f});
    drawLayer(Layer::Actors, frame.atlas, HIDDEN);
    g_.setColor({});
  }
  things_->send("uActors", {1});
  things_->send("uCloudOn", {frame.clouds.strength});
  drawLayer(Layer::Actors, frame.atlas, SOLID);
  // Effects use the same shader, so clouds and the handling of people are switched off again once
  // people are drawn.
  things_->send("uCloudOn", {0});
  things_->send("uActors", {0});
}

// --- effects

void Scene::drawEffects(const SceneFrame& frame, bool over) {
  struct Row {
    Layer layer;
    const Ref<host::Image>& (Pictures::*picture)();
    // The shader discards pixels with an alpha below this: .01 drops the empty ones, and -1 keeps
    // them all.
    float cutout;
    float lift, desat;  // how far the day's tint is lightened, and how much of its desaturation applies
    host::DepthTest depth;
    bool over = true;  // drawn after people
    host::Blend blend = host::Blend::Alpha;
  };
  // Foam, smoke and snow are lightened, or at night they would have the colour of the ground behind them.
  static constexpr Row ROWS[] = {
      {Layer::Prints, &Pictures::print, .01f, 0, 1, THIN, false},
      {Layer::Wakes, &Pictures::print, .01f, .55f, 1, ALWAYS, false},
      {Layer::Shadows, &Pictures::shadow, .01f, 0, 1, THIN, false},
      {Layer::Chimneys, &Pictures::white, -1, 0, 1, SOLID},
      {Layer::Puffs, &Pictures::puff, -1, .6f, .4f, THIN},
      {Layer::Weather, &Pictures::white, -1, .45f, .5f, THIN},
      {Layer::Birds, &Pictures::white, -1, 0, 1, THIN},
      {Layer::Flies, &Pictures::glow, -1, 1, 0, THIN, true, host::Blend::Add},
      {Layer::CaveAir, &Pictures::glow, -1, 1, 0, THIN},
      {Layer::FallSpray, &Pictures::glow, -1, 1, 0, THIN},
  };
  // Moves a tint towards white by the share `lift`: .4 with a lift of .55 becomes .4 + .6 × .55 =
  // .73. A lift of 0 keeps the day's tint, and 1 ignores it, as for things that glow.
  auto lifted = [](float tint, float lift) { return tint + (1 - tint) * lift; };
  for (const Row& row : ROWS) {
    if (row.over != over || count(row.layer) == 0 || (row.layer == Layer::Shadows && !frame.shadows)) continue;
    const Ref<host::Image>& picture = (*pictures_.*row.picture)();
    if (!picture) continue;
    const Colour tint = frame.tint;
    things_->send("uTint", {lifted(tint.r, row.lift), lifted(tint.g, row.lift), lifted(tint.b, row.lift)});
    things_->send("uDesat", {frame.desat * row.desat});
    showThings(picture, row.cutout);
    g_.setBlend(row.blend);
    drawLayer(row.layer, picture, row.depth);
  }
  // The loop leaves the values of its last row behind. People are drawn between the two calls and
  // need normal blending and the day's own tint.
  g_.setBlend(host::Blend::Alpha);
  things_->send("uTint", {frame.tint.r, frame.tint.g, frame.tint.b});
  things_->send("uDesat", {frame.desat});
}

}  // namespace voxel
