// A frame: as many logic steps as its time and the speed allow, then what runs in real time, and the picture.
#include "base/guard.hpp"
#include "gen1/game/owner.hpp"
#include "gen1/game/stack_queries.hpp"
#include "host/host.hpp"
#include "sound/sound.hpp"

namespace gen1 {

using events::Hook;

// Turns elapsed time into logic steps and the stack of screens into a picture. update hands dt to
// time_, while logicSpeed names the speed, which a lock pins to 1; music, tilt and pipelines are
// updated apart from the steps. step reads input, serves a link, updates the stack and adds to the
// play time. draw works between the viewport's begin and finish: drawFrame passes what the stack
// asks for to the renderer, draws the visible screens from bottom to top and ends with the colour
// zones from zonesOfFrame.
std::string_view Owner::speedLock() {
  if (linkSession.truthy() || (linkNet && !linkNet->closed)) return "link";
  return StackQueries(*stack).fixedSpeed() ? "minigame" : "";
}

// The player's speed for the kind of screen that is on top.
Value Owner::speedOption() const {
  const std::string key = core::GameSpeed::optionKey(StackQueries(*stack).speedCategory());
  const Value& level = options->get(std::string_view(key));
  return level.isNone() ? Value(core::GameSpeed::DEFAULT) : level;
}

// A lock comes first, then speedOverride, then what askedSpeed decides; the player's own speed is
// handed to it as a callback and worked out only if called. The override and the player's level
// are both clamped to the ladder.
double Owner::logicSpeed() {
  const core::GameSpeed& ladder = services.pacing.speed;
  if (!speedLock().empty()) return 1;
  if (speedOverride) return ladder.clamp(*speedOverride);
  return ::owner::askedSpeed(*this, [&] { return double(ladder.clamp(speedOption())); });
}

void Owner::update(double dt) {
  core::Pacing& pacing = services.pacing;
  pacing.writes.tick();
  if (services.chip) services.chip->pumpEffects();
  time_.run(dt);
  pacing.profiler.push("music");
  host::Audio* audio = services.host ? services.host->audio() : nullptr;
  time_.realTime(dt, [&] {
    if (music) music->update(data);
    if (audio) audio->advance(735);  // 735 samples, a frame; only scripted runs use it
  });
  pacing.profiler.pop("music");
  if (renderer_) {
    renderer_->tilt.update(dt);
    renderer_->pipelines.update(dt);
  }
  // The remainder is 0 on frames 4, 8, 12 and so on, so collectStep runs on one frame in four.
  // Without a loader the count does not advance.
  if (!loader || ++frames_ % 4) return;
  pacing.profiler.push("gc");
  loader->collectStep();
  pacing.profiler.pop("gc");
}

// While the edition's own input object holds the seat it is stepped directly. Otherwise the
// occupant's `step` function is called with the seat itself as its argument, and an occupant
// without one is left alone.
void Owner::stepInput() {
  if (inputSeat.object() == input.get()) return input->step();
  if (Value own = inputSeat["step"]; own.isFunction()) runtime.run(own, std::span(&inputSeat, 1));
}

void Owner::step(double dt) {
  ++logicStep;
  // The hook runs before stepInput, so what a handler does to the input can still count in this
  // step.
  if (runtime.wantsHook(Hook::InputStep)) {
    const Value arguments[] = {Ref<Object>(this), dt};
    runtime.call(
        Hook::InputStep, [](Args) { return Results(); }, arguments);
  }
  stepInput();
  // The soft reset is asked for only while the edition's own input holds the seat. It ends the
  // step early: neither the stack nor playTime moves on.
  if (inputSeat.object() == input.get() && input->softResetStep()) {
    input->reset();
    if (services.touch) services.touch->reset();
    return returnToTitle();
  }
  if (auto net = linkNet; net && !net->closed && net->update)
    if (auto done = guard(net->update); !done) return breakLink(done.error(), false);
  // Tested again because the link's update above may have ended it. During a link an error from a
  // screen breaks the link and the game goes on; without one it passes to the caller.
  if (linkSession.truthy() || linkNet) {
    if (auto done = guard([&] { stack->update(dt); }); !done) return breakLink(done.error(), true);
  } else {
    stack->update(dt);
  }
  if (unionPresence) unionPresence();
  // Adds the dt of each completed step, so play time follows logic time and not the clock.
  save->set("playTime", save->get("playTime").number() + dt);
}

// Centres a screen of the handheld's size on a wide surface; a zone across its whole width is widened to the new edges.
static void centerClassicZones(render::Zones& zones, float offset) {
  // With a WIDTH of 160 and an offset of 40, a zone at x 0 that is 160 wide becomes 240 wide, and
  // one at x 16 moves to 56 and keeps its width.
  for (render::Zone& zone : zones) {
    if (zone.rect.x == 0 && zone.rect.w == render::Renderer::WIDTH)
      zone.rect.w += 2 * offset;
    else
      zone.rect.x += offset;
  }
}

void Owner::draw() {
  if (renderer_) {
    renderer_->viewport.begin(1);
    drawFrame(*renderer_);
    renderer_->viewport.finish(Ref<Object>(this));
  }
  if (services.touch) services.touch->draw();
}

void Owner::drawFrame(render::Renderer& r) {
  const StackQueries queries(*stack);
  const auto& states = stack->states;
  const size_t base = stack->visibleBase(), drawFrom = queries.drawBase(base);
  auto isWorld = [&](size_t i) { return i < states.size() && states[i]->isOverworld; };
  const bool worldBelow = isWorld(base), worldDrawn = isWorld(drawFrom);

  const core::ScreenState* wide = queries.wideBattle();
  Framing size = wide ? StackQueries::framingOf(*wide) : Framing();
  const bool wideSurface = size.uiWidth > 0;
  if (!wideSurface && !states.empty()) size = StackQueries::framingOf(*states.back());
  r.setUISize(size.uiWidth ? size.uiWidth : render::Renderer::WIDTH, size.uiHeight ? size.uiHeight : render::Renderer::HEIGHT);
  // Half of the extra width, rounded down to whole units: with a WIDTH of 160, a surface of 256
  // gives 48 and one of 255 gives 47. It stays 0 unless a wide battle sets the size.
  const float offset = wideSurface ? std::floor(float(r.uiSize().w - render::Renderer::WIDTH) / 2) : 0;

  r.uiFill = queries.fillScale();
  r.battleDim = queries.worldBgBattleDim();
  r.extendedWorldBand = queries.extendedWorldHUD();
  r.uiWorldHold = r.battleDim.has_value();
  r.uiCentered = !dynamicUI(*save);
  r.uiAnchorHold = queries.uiAnchorsHeld();
  r.surround = queries.surround();
  bool shift = !r.uiCentered && !r.uiAnchorHold && queries.uiShiftRight(drawFrom);
  if (shift && runtime.wantsHook(Hook::RenderCompose)) {
    r.uiAnchorHold = true;  // a mod that composes the window itself expects the picture in the middle
    shift = false;
  }
  r.beginFrame(uiCanvasTransparent(worldBelow, worldDrawn, wide));
  r.uiShiftRight = shift;

  auto isWide = [](const core::ScreenState& state) { return StackQueries::framingOf(state).isWideBattleLayout; };
  for (size_t i = drawFrom; i < states.size(); ++i) {
    Ref<core::ScreenState> state = states[i];
    if (!stack->renderVisible(state.get())) continue;
    // Wide layouts place themselves on the whole surface; other screens are moved to its middle
    // below.
    if (offset == 0 || !r.graphics || isWide(*state)) {
      state->draw();
      continue;
    }
    host::Saved moved(*r.graphics);
    r.graphics->translate(offset, 0);
    // The mark offset is kept by the palettes, apart from the graphics' translation, so it is set
    // back by hand after drawing; the next screen would inherit it otherwise.
    r.palettes.setMarkOffset(offset);
    state->draw();
    r.palettes.setMarkOffset(0);
  }

  std::span<const render::Zone> zones = zonesOfFrame(offset);
  std::span<const render::Zone> worldZones;
  if (auto* look = worldDrawn ? dynamic_cast<ScreenLook*>(states[drawFrom].get()) : nullptr) worldZones = look->sgbWorldZones();
  const auto& frame = r.endFrame(zones, worldZones);
  if (runtime.wantsHook(Hook::RenderHud)) render::askMods(runtime, r.graphics, Hook::RenderHud, {Ref<Object>(this), frame});
}

// The topmost visible screen with zones of its own decides.
std::span<const render::Zone> Owner::zonesOfFrame(float offset) {
  std::span<const render::Zone> zones;
  const auto& states = stack->states;
  for (size_t i = states.size(); i-- > 0;) {
    auto* look = dynamic_cast<ScreenLook*>(states[i].get());
    auto own = look && stack->renderVisible(states[i].get()) ? look->sgbPalettes() : std::nullopt;
    if (!own) continue;
    zones = *own;
    if (offset != 0 && !look->framing().isWideBattleLayout) {
      // The span belongs to the screen, so the zones are copied before they are moved. zones_ is a
      // member and keeps the returned span valid after this method ends.
      zones_.assign(zones.begin(), zones.end());
      centerClassicZones(zones_, offset);
      zones = zones_;
    }
    break;
  }
  if (!runtime.wantsHook(Hook::RenderZones)) return zones;
  const Value arguments[] = {Ref<Object>(this), zones.empty() ? Value() : render::valueOf(zones)};
  Value changed = runtime.call(
      Hook::RenderZones, [](Args a) { return Results(argument(a, 1)); }, arguments)[0];
  auto [w, h] = renderer_->uiSize();
  // `zones` may point into zones_ itself; that is no problem here because its contents went into
  // `arguments` before this overwrites them.
  zones_ = render::zonesOf(changed, float(w), float(h));
  return zones_;
}

}  // namespace gen1
