// Chooses the scene's resolution, and copies its picture to where the world is shown.
#include <cmath>

#include "gen3/field/field.hpp"
#include "gen3/field/field_move_show.hpp"
#include "voxel/diorama.hpp"

namespace voxel {

// Dividing both sides by the square root of pixels over budget brings their product back to about
// the budget: 1600 by 1200 with a budget of 480000 gives 2, so 800 by 600. Up to a factor of 1.15,
// about 32% too many pixels, the picture stays at full size. Sides are rounded up, so a partly
// used last pixel is kept.
render::Size renderSize(const Settings& chosen, const Preset& preset, const Camera& camera) {
  const double w = camera.width, h = camera.height;
  auto divided = [&](double by) { return render::Size{int(std::ceil(w / by)), int(std::ceil(h / by))}; };
  switch (chosen.resolution) {
    case Settings::Resolution::Auto: {
      const double over = std::sqrt(w * h / preset.budget);
      return divided(over > 1.15 ? over : 1);
    }
    case Settings::Resolution::Half:
      return divided(2);
    case Settings::Resolution::Pixel:
      // The lower bound of 1 keeps a camera scale below 1 from making the picture larger than the
      // view.
      return divided(std::max(1., camera.scale));
    default:
      return divided(1);
  }
}

static SceneFrame describeScene(Diorama& b, const Frame& frame, const Camera& camera) {
  constexpr Colour UNDER_SKY{.58f, .62f, .76f}, IN_A_ROOM{.72f, .68f, .66f};
  const Land& land = b.land;
  const HeightGrid* grid = land.grid.get();
  const Settings& chosen = b.settings;
  const gen3::MapDef* def = frame.map.def.get();
  // The seen rectangle is in map coordinates; the cull rectangle below takes off the land's shift
  // to match the grid, then adds a margin that is twice as wide on the low y side.
  const WorldRect seen = b.framing.seen;
  SceneFrame out{
      .camera = camera,
      .time = b.now(),
      .fog = {.start = float(1.25 * camera.dist), .end = float(2.8 * camera.dist)},
      .shadowTint = b.outdoors(def) ? UNDER_SKY : IN_A_ROOM,
      .light = chosen.sunShadows,
      .ground = b.view.ground,
      .atlas = b.view.atlas,
      .overlay = b.renderer.worldCanvas(),
      .groundX = float(frame.captured.corner.x),
      .groundY = float(frame.captured.corner.y),
      .atlasY = float(frame.captured.h),
      .shiftX = float(land.shiftX),
      .shiftY = float(land.shiftY),
      .cull = WorldRect{seen.x1 - land.shiftX - 32, seen.y1 - land.shiftY - 64, seen.x2 - land.shiftX + 32, seen.y2 - land.shiftY + 32},
      .parters = frame.parters,
      .water = grid && grid->hasWater,
      .foam = chosen.waves && grid && grid->hasWater,
      .falls = chosen.falls && grid && !grid->falls.empty(),
      .reflect = chosen.reflect,
      .shadows = chosen.shadows,
      .xray = chosen.xray,
      .waterZ = float(WATER)};
  if (const auto dark = b.darkness()) out.dark = SceneFrame::Dark{float(frame.focus.x), float(frame.focus.y), float(*dark), chosen.caveFx};
  fillAir(b, frame, out);
  return out;
}

// For a picture that was drawn smaller, or gets a blur in the distance.
static void copyToFinal(Diorama& b, const Ref<host::Canvas>& from, const Ref<host::Shader>& blur) {
  static constexpr std::array<float, 4> RADII = {0, 1.25f, 1, .8f};  // by view level: a lower camera sees further
  const Ref<host::Canvas>& to = b.frameState.final;
  const host::SavedAll saved(b.g);
  b.g.origin();
  b.g.setScissor({});
  b.g.setColor({});
  // Replace overwrites whatever the final canvas held from an earlier frame, so it needs no
  // clearing.
  b.g.setBlend(host::Blend::Replace);
  b.g.setTarget(to);
  if (blur) {
    blur->send("uTexel", {1.f / float(from->width()), 1.f / float(from->height())});
    // The radius is a share of the source height, so the blur looks equally strong at each
    // resolution. At view level 2, a height of 1000 gives 6 and a height of 500 gives 3, which
    // covers the same part of the picture once scaled up.
    blur->send("uRadius", {.006f * float(from->height()) * RADII[size_t(b.settings.level)]});
    blur->send("uStart", {.42f});
  }
  b.g.setShader(blur);
  b.g.draw(from, 0, 0, {.sx = float(to->width()) / float(from->width()), .sy = float(to->height()) / float(from->height())});
}

// The creature that crosses the screen when it uses a move on the map is copied from the flat picture.
static void drawFieldMoveAnimation(Diorama& b) {
  gen3::Field* field = gen3::Field::of(b.game);
  const Ref<host::Canvas>&world = b.renderer.worldCanvas(), &to = b.frameState.final;
  if (!field || !field->moveShow->isActive() || !world) return;
  const host::SavedAll saved(b.g);
  b.g.origin();
  b.g.setScissor({});
  b.g.setShader({});
  b.g.setColor({});
  b.g.setBlend(host::Blend::Alpha);
  b.g.setTarget(to);
  // Scaling comes before the shift, so the shift counts in pixels of the world canvas. A 400 by
  // 300 canvas centres the 240 by 160 area at 80, 70; shown at 1200 by 900, that is 240, 210.
  b.g.scale(float(to->width()) / float(world->width()), float(to->height()) / float(world->height()));
  b.g.translate(std::floor(float(world->width() - 240) / 2), std::floor(float(world->height() - 160) / 2));
  // A failure in the game's own drawing is only logged, so the finished landscape is still shown.
  if (auto drawn = guard([&] { field->moveShow->draw(world->width()); }); !drawn)
    Logger::warn("a creature's move does not show: %s", drawn.error());
}

Result<bool> drawPicture(Diorama& b, Frame& frame) {
  const Ref<host::Canvas>& world = b.renderer.worldCanvas();
  const double w = world->width(), h = world->height();
  b.scene.setOverlay({frame.focus.x - w / 2, frame.focus.y - h / 2, frame.focus.x + w / 2, frame.focus.y + h / 2}, frame.focus.z);

  FrameState& frameState = b.frameState;
  // A copy, because the size and scale are changed below for the drawing only.
  Camera camera = frame.camera;
  const int wide = int(camera.width), high = int(camera.height);
  const render::Size size = renderSize(b.settings, b.preset(), camera);
  b.framing.width = size.w;
  b.framing.height = size.h;
  const bool smaller = size.w != wide || size.h != high;
  const Ref<host::Shader> blur = b.settings.blur && b.preset().blur ? b.scene.blurShader() : nullptr;
  // A smaller picture goes to its own canvas, blurred or not. At full size the blur still needs a
  // separate source, as it cannot read the canvas it writes to; without blur the scene is drawn
  // straight into the final one.
  Ref<host::Canvas>& kept = smaller ? frameState.small : blur ? frameState.sharp : frameState.final;
  if (!fitCanvas(b, frameState.final, wide, high) || !fitCanvas(b, kept, size.w, size.h)) return fail("no canvas for the picture");
  const Ref<host::Canvas> target = kept;
  camera.width = size.w;
  camera.height = size.h;
  // The scale must shrink with the height to keep the same view: 3 at a height of 1200 becomes 1.5
  // at 600. The camera is solved again only after all three values are set.
  camera.scale *= double(size.h) / high;
  camera.solve();

  SceneFrame scene = describeScene(b, frame, camera);
  scene.target = target;
  if (!b.scene.render(scene)) return fail("no depth buffer");
  if (target != frameState.final) copyToFinal(b, target, blur);
  // This must follow the copy, which would otherwise paint over the creature.
  drawFieldMoveAnimation(b);
  b.health.failures = 0;
  // The exchange sets the flag as it reads it, so the notice appears only with the first picture
  // that succeeds.
  if (!std::exchange(b.live.announced, true)) showNotice(b, "VOXEL VIEW: " + std::string(Settings::LEVELS[size_t(b.settings.level)]), 3);
  return true;
}

}  // namespace voxel
