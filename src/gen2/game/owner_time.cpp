// A frame: what runs in real time, then as many logic steps as its time and the speed allow.
#include "gen2/game/owner.hpp"
#include "gen2/session/save.hpp"
#include "host/host.hpp"
#include "render/conversation.hpp"
#include "sound/sound.hpp"

namespace gen2 {

using events::Hook;

std::string_view Owner::speedLock() const {
  if (linkSession.truthy() || (linkNet && !linkNet->closed)) return "link";
  return stack->fixedSpeed() ? "minigame" : "";
}

// A speed from the options or from the launch is used as it is; only a mod's answer has to be one of the speed levels.
double Owner::logicSpeed() {
  if (!speedLock().empty()) return 1;
  if (speedOverride) return std::max(1.0, *speedOverride);
  return ::owner::askedSpeed(*this, [&] { return std::max(1.0, options->get("speed").number(1)); });
}

void Owner::update(double dt) {
  core::Pacing& pacing = services.pacing;
  pacing.writes.tick();
  if (services.chip) services.chip->pumpEffects();
  pacing.profiler.push("music");
  host::Audio* audio = services.host ? services.host->audio() : nullptr;
  time_.realTime(dt, [&] {
    if (music) music->update(data);
    if (audio) audio->advance(735);  // 735 samples, a frame; only scripted runs use it
    if (isMapLoaded()) overworld()->tickMapNameSign();
  });
  pacing.profiler.pop("music");
  if (renderer_) {
    renderer_->tilt.update(dt);
    renderer_->pipelines.update(dt);
  }
  if (phase == "boot" || isMapLoaded()) time_.run(dt);
  if (loader && ++frames_ % 4 == 0) loader->collectStep();
}

void Owner::step(double dt) {
  const Ref<Object> kept = world;  // kept alive: the story's last script releases the world from within
  ++logicStep;
  if (runtime.wantsHook(Hook::InputStep)) {
    const Value arguments[] = {Ref<Object>(this), dt};
    runtime.call(
        Hook::InputStep, [](Args) { return Results(); }, arguments);
  }
  autoInput.step(*input);
  input->step();
  const bool select = selected();
  static constexpr std::string_view CHORD[] = {"a", "b", "start", "select"};
  if (std::all_of(std::begin(CHORD), std::end(CHORD), [&](std::string_view button) { return input->isDown(button); })) {
    input->reset();
    if (services.touch) services.touch->reset();
    return softReset();
  }
  if (World* here = overworld(); here && here->map) here->tickFrameClocks();
  if (unionPresence) unionPresence();  // at the title too: it lets go of the others
  const bool stopped = stack->stopsWorld();
  stack->update(dt);
  if (stopped) return;
  for (const auto& talk : std::vector(dialogues)) talk->step();
  if (stack->stopsWorld()) return;
  if (phase != "play" || !isMapLoaded()) return;

  Save::tickPlayTime(*save);
  World& here = *overworld();
  const bool start = input->wasPressed("start");
  if (here.acceptsMenuInput()) {
    const bool startWaited = std::exchange(startHeld_, false), selectWaited = std::exchange(selectHeld_, false);
    if (start || (startWaited && input->isDown("start"))) return openStartMenu();
    if (select || (selectWaited && input->isDown("select"))) return useSelectItem();
  } else {
    startHeld_ |= start;
    selectHeld_ |= select;
  }
  here.pollInput(*input);
  if (input->wasPressed("a")) here.interact();
  here.step();
}

}  // namespace gen2
