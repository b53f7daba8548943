/*
 * Draws the running game's map into two canvases for the diorama: the ground, and an atlas that
 * gives people slots of their own. `capture` moves pitch and yaw one step, sizes the pictures by
 * what `cameraAt` would see, then draws the field twice, the second time diverting actors into the
 * slots. Size, angles and focus persist in `b.view`, so one frame's result feeds the next.
 * `groundInClearAir` needs a finished capture, whose ground it redraws without weather.
 */
#include "voxel/capture.hpp"

#include <cmath>
#include <numbers>

#include "gen3/field/collision.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_view.hpp"
#include "gen3/video/ow_sprites.hpp"
#include "voxel/diorama.hpp"

namespace voxel {

// Keeps the canvas while it is alive and has the right size. The old reference is dropped before
// the new canvas is requested, so this one does not keep both in memory. The result is the
// caller's own `canvas` and can be null, which `beginCanvas` checks.
const Ref<host::Canvas>& fitCanvas(Diorama& b, Ref<host::Canvas>& canvas, int w, int h) {
  if (!canvas || !canvas->alive() || canvas->width() != w || canvas->height() != h) {
    canvas = {};
    canvas = b.g.newCanvas({.width = w, .height = h});
  }
  return canvas;
}

std::optional<Vector> playerFocus(const Diorama& b) {
  if (!b.game.player) return {};
  return Vector{b.game.player->px + 8, b.game.player->py + 8};
}

// --- the camera

static double towards(double from, double to, double step) { return from + std::clamp(to - from, -step, step); }

// Indoors the camera looks from further south, to show the walls and the fronts of furniture.
static void tiltCamera(Diorama& b) {
  constexpr double SPEED = 90;  // degrees per second
  const Settings& chosen = b.settings;
  double pitch = Settings::PITCH[size_t(chosen.level)];
  if (pitch > 0 && b.game.map.def && !b.outdoors(b.game.map.def.get())) pitch = std::min(pitch + 10, 65.);
  b.view.pitch = towards(b.view.pitch, pitch, SPEED * b.frameState.elapsed);
  b.view.leaning = b.view.pitch != pitch;
  const double yaw = chosen.level > 0 ? chosen.yaw : 0;
  // Each call covers 12% of the remaining angle but at least .4 degrees, so the turn slows down
  // and still arrives: 20 degrees to go give a step of 2.4, 2 degrees give .4.
  b.view.yaw = towards(b.view.yaw, yaw, std::max(.4, .12 * std::abs(yaw - b.view.yaw)));
}

// How much closer the camera moves indoors, so that the room fills the picture.
double indoorZoom(Diorama& b, double width, double height, double scale) {
  const gen3::MapDef* def = b.game.map.def.get();
  if (b.settings.indoorZoom == Settings::IndoorZoom::Off || !def || b.outdoors(def)) return 1;
  const gen3::LayoutNative* cells = def->midLayout.get();
  if (!cells || cells->trueWidth <= 0 || cells->trueHeight <= 0) return 1;
  // A tilted view shortens the floor's depth by the cosine of the pitch; the lower limit keeps a
  // steep tilt from inflating the zoom.
  const double leant = std::max(.55, std::cos(b.view.pitch * std::numbers::pi / 180));
  // The room may take 94% of the width and 85% of the height, and the tighter one decides: a room
  // 160 px wide in a picture of 480 at scale 1 allows 2.82.
  const double wide = .94 * width / (CELL * cells->trueWidth * scale), high = .85 * height / (CELL * cells->trueHeight * scale * leant);
  return std::clamp(std::min(wide, high), 1., 3.);
}

Camera cameraAt(Diorama& b, const Vector& focus) {
  const render::Size size = b.renderer.frameRects();
  Camera camera{.focus = focus, .pitch = b.view.pitch, .yaw = b.view.yaw, .width = double(size.w), .height = double(size.h)};
  camera.scale = std::max(1, b.renderer.worldScale()) * b.settings.zoom;
  const double closer = indoorZoom(b, camera.width, camera.height, camera.scale);
  camera.scale *= closer;
  // A factor above 1 also implies that `def` and `midLayout` exist, because `indoorZoom` returns 1
  // without them.
  if (closer > 1) {  // the room stays in the picture, instead of the player in its centre
    const double room = b.game.map.def->midLayout->trueWidth * CELL, half = camera.width / (2 * camera.scale);
    // A room narrower than the view is centred; otherwise the view stops at its walls. With a room
    // of 320 px and a half view of 120, x stays within 120 to 200.
    camera.focus.x = room <= 2 * half ? room / 2 : std::clamp(focus.x, half, room - half);
  }
  return camera.solve();
}

// --- the pictures

struct PictureSize {
  int w = 0, h = 0;
  double south = 0;  // px south of the player
};

// What the camera sees and a margin for the next frames, most of it in the north, where the camera looks.
static PictureSize pictureSize(Diorama& b) {
  constexpr double MARGIN = 7 * CELL, LEAN = 48;
  constexpr int STEP = 64, MOST = 4096, SLOTS = Capture::SLOT_ROWS * SLOT_H;
  // The corner of this frame is known only after the field was drawn, so the size is based on the
  // focus of the last capture, or on the player at first.
  Vector focus = b.view.focus ? *b.view.focus : playerFocus(b).value_or(Vector{});
  focus.z = b.framing.floor.value_or(0);
  const WorldRect seen = cameraAt(b, focus).visibleRect(40 * b.settings.heightScale, b.preset().view);
  // The wider side counts twice, since `capture` puts the focus in the middle of the picture's
  // width.
  const double half = std::max(focus.x - seen.x1, seen.x2 - focus.x) + MARGIN;
  const double north = focus.y - seen.y1 + MARGIN + LEAN, south = seen.y2 - focus.y + MARGIN;
  auto whole = [](double px) { return int(std::ceil(px / STEP)) * STEP; };
  const int most = std::min(b.g.maxTextureSize(), MOST);
  // Grows at once but shrinks only below 60%: from 1024, a wish for 640 changes nothing, while 576
  // is taken.
  auto kept = [](int wanted, int now) { return wanted > now || wanted < .6 * now ? wanted : now; };  // avoids a new size in every frame
  // The height leaves room for the slot rows, which the atlas adds below a picture of this height.
  return {kept(std::min(whole(2 * half), most), b.view.w), kept(std::min(whole(north + south), most - SLOTS), b.view.h), south};
}

// Resets the drawing state, so that nothing set by the game affects the picture, and leaves the
// canvas as the target. Callers hold a `host::SavedAll` around it.
static bool beginCanvas(Diorama& b, Ref<host::Canvas>& canvas, int wide, int high, host::Color colour) {
  if (!fitCanvas(b, canvas, wide, high)) return false;
  b.g.origin();
  b.g.setScissor({});
  b.g.setShader({});
  b.g.setBlend(host::Blend::Alpha);
  b.g.setColorMask(true, true, true, true);
  b.g.setColor({});
  b.g.setTarget(canvas);
  b.g.clear(colour);
  return true;
}

Ref<host::Canvas> groundInClearAir(Diorama& b, const CapturedFrame& captured) {
  gen3::Field* field = gen3::Field::of(b.game);
  const host::SavedAll saved(b.g);
  Ref<host::Canvas> clear;
  if (!field || !beginCanvas(b, clear, captured.w, captured.h, {0, 0, 0, 1})) return b.view.ground;
  const auto corner = field->view->take({.w = captured.w, .h = captured.h, .panY = captured.pan, .weather = false});
  // Another corner would shift this ground against the captured people, so the ground with weather
  // is kept then.
  return corner == captured.corner ? clear : b.view.ground;
}

Result<> capture(Diorama& b) {
  gen3::Field* field = gen3::Field::of(b.game);
  if (!field) return fail("no field camera this frame");
  Capture& view = b.view;
  tiltCamera(b);
  const PictureSize extent = pictureSize(b);
  const int w = view.w = extent.w, h = view.h = extent.h;
  // Shifts the picture north, so that only `south` px lie below the focus: h 640 and south 200
  // give a pan of -120.
  const int pan = -int(std::floor(h / 2. - std::min(extent.south, h / 2.)));
  const host::SavedAll saved(b.g);
  const Colour sky = skyOf(b, b.game.map.def.get()).bottom;
  if (!beginCanvas(b, view.ground, w, h, {sky.r, sky.g, sky.b, 1})) return fail("no canvas for the ground");
  // The game's weather is left out where the diorama draws precipitation itself, or it would
  // appear twice.
  const auto corner = field->view->take({.w = w, .h = h, .panY = pan, .weather = !precipitationOn(b, b.game.map.def.get())});
  if (!corner) return fail("no field camera this frame");

  CapturedFrame captured{.corner = *corner, .w = w, .h = h, .pan = pan};
  if (!beginCanvas(b, view.atlas, std::max(w, Capture::SLOT_COLUMNS * SLOT_W), h + Capture::SLOT_ROWS * SLOT_H, {0, 0, 0, 0}))
    return fail("no canvas for the people");
  auto swimsUnderBridge = [&](const gen3::FieldActor& actor) {
    constexpr int WATER_LEVEL = 1, ANY_LEVEL = 15;
    const int cx = int(std::floor((actor.x + CELL / 2.f) / CELL)), cy = int(std::floor((actor.y + CELL / 2.f) / CELL));
    return actor.elevation == WATER_LEVEL && field->collision->elevationAt(cx, cy) == ANY_LEVEL;
  };
  // Called for an actor with its place in the picture; returns where to draw it instead. Only
  // actors that get a slot enter `people`, so an index there is also the slot's number.
  auto stand = [&](const gen3::FieldActor& actor, float x, float y) {
    constexpr float AWAY = -8192;
    // Recorded before the check below, so visitors are listed even if they get no slot.
    if (actor.kind == gen3::FieldActor::Kind::Mod) captured.visitors.push_back({actor.index, actor.x, actor.y});
    const int slot = int(captured.people.size());
    // With all slots taken, or under a bridge, the actor is drawn far outside the canvas.
    if (slot == Capture::SLOT_COLUMNS * Capture::SLOT_ROWS || swimsUnderBridge(actor)) return std::pair(AWAY, AWAY);
    const int sx = slot % Capture::SLOT_COLUMNS * SLOT_W, sy = h + slot / Capture::SLOT_COLUMNS * SLOT_H;
    gen3::OwSprites* sprites = b.game.owSprites;
    const gen3::OwSprite* sprite = sprites && !actor.draw && actor.graphicsId >= 0 ? sprites->getDraw(actor.graphicsId) : nullptr;
    captured.people.push_back({.x = x + corner->x,
                               .y = y + corner->y - double(Capture::FOOT_INSET),
                               .sx = sx,
                               .sy = sy,
                               .width = sprite ? sprite->width : 0,
                               .height = sprite ? sprite->height : 0,
                               .effect = actor.kind == gen3::FieldActor::Kind::Effect});
    return std::pair(float(sx + FOOT_X), float(sy + FOOT_Y));
  };
  // Must follow the first `take`, whose corner `stand` adds to turn picture positions into map
  // positions.
  field->view->take({.w = w, .h = h, .panY = pan, .stand = stand});

  // Undoes the pan: with h 640 and pan -120 the focus lies 440 px below the corner, 200 above the
  // lower edge. Set only on success, so a failed capture keeps the previous focus and people.
  view.focus = Vector{corner->x + w / 2., corner->y + h / 2. - pan};
  view.captured = std::move(captured);
  return {};
}

}  // namespace voxel
